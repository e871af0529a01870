#pragma once

#include "core/field_notes.h"
#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/value.h"
#include "host/scene/component.h"

#include <memory>

namespace Draxen
{

/// An attribute for a component that can't be put back: a copy with one is destroyed instead of lent out again.
struct NotPooled {};

/// Stands on a copy of a template that a pool lends out again and again. It knows what the copy was like before its first use:
/// its objects, their places, its components and their saved fields. Its components start again for each owner. One
/// with other state describes a method `OnShelved`, which is called last; where it has an `OnNoted`, it gets what that returned.
class PooledCopy : public Component
{
public:
    /// Before the first use. All components are awake then, also of parts that the template hides: what they add belongs to it.
    /// Only what copies a further template waits until it is shown.
    static void Note(GameObject& copy);

    /// How a copy goes back to its pool, below `shelf`. What was hung on it stays where the copy stood, what was added is
    /// destroyed, and the rest becomes as it was. False when the copy has lost a part or is `NotPooled`: it can't be lent out any
    /// more. Without `deactivate` only one that was never noted stays active: in others nothing may begin before the next owner
    /// has them.
    static bool Shelve(GameObject& copy, Transform* shelf, bool deactivate);

    static void Describe(TypeBuilder<PooledCopy>& t);

private:
    /// What an object of the copy was like.
    struct Node {
        int32_t component;  // the place of its transform in `components`, where its other components follow
        int32_t parent;     // its place among the nodes; -1 for the copy itself
        int32_t childCount, layer;
        uint32_t isActive;
        Vector3 position, scale;
        Quaternion rotation;
        Vector2 anchorMin, anchorMax, pivot, sizeDelta;  // of a rectangle
    };
    struct Reset {
        int32_t component;
        const Member* onShelved;
        bool operator==(const Reset&) const = default;
    };
    /// Shared by equal copies.
    struct Tree {
        std::vector<Node> nodes;    // the copy itself first
        std::vector<bool> enabled;  // of each component
        std::vector<Reset> resets;  // of the components that have one
    };

    Ref<Transform> TransformOf(const Node& node) const;
    void NoteTree(Tree& tree, Transform& at, int parent);
    static std::shared_ptr<const Tree> SharedTree(Tree tree);
    void EvictGuests(Transform* home) const;
    bool PutBack() const;

    std::shared_ptr<const Tree> tree;
    std::vector<Ref<Component>> components;
    std::vector<Value> states;  // for each of the resets
    FieldNotes fields;
};

}
