#pragma once

#include "core/field_notes.h"
#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Stands on a copy of a template that a pool lends out again and again. It knows what the copy was like before its first use:
/// its objects, their places, its components and their saved fields. A component with other state describes a method
/// `OnShelved`, which is called last.
class PooledCopy : public Component
{
public:
    /// Before the first use, once the copy has been active: components set themselves up then.
    static void Note(GameObject& copy);

    /// How a copy goes back to its pool, below `shelf`. What was hung on it stays where the copy stood, what was added is
    /// destroyed, and the rest becomes as it was. False when the copy has lost a part: it can't be lent out any more.
    static bool Shelve(GameObject& copy, Transform* shelf, bool deactivate);

    static void Describe(TypeBuilder<PooledCopy>& t);

private:
    struct Node {
        Ref<Transform> transform, parent;
        int childCount, layer;
        bool isActive;
        Vector3 position, scale;
        Quaternion rotation;
    };

    void NoteTree(Transform& node);
    void EvictGuests(Transform* home) const;
    bool PutBack() const;

    std::vector<Node> nodes;  // itself first
    std::vector<Ref<Component>> components;
    std::vector<bool> enabled;  // of each component
    FieldNotes fields;
};

}
