#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/ref.h"

#include <optional>
#include <string>
#include <vector>

namespace Draxen::Tools
{

/// A row of the hierarchy window: a scene object, or just a name above others.
struct HierarchyNode {
    std::string name;
    std::optional<Ref<GameObject>> target;  // it may have been destroyed since
    bool expand = false;
    std::vector<HierarchyNode> childern;

    HierarchyNode& Add(std::string_view childName);
    void AddTree(GameObject& object);

    /// Keeps only the nodes below whose name, or a name below them, has the text. Returns whether this one would stay.
    bool CleanUp(std::string_view text);
    /// On every level: the nearest renderer first, then those without one, reversed.
    void Sort(Vector3 cameraPosition);

    void DrawGUI(int indent, std::optional<HierarchyNode>& selected);
    void DrawInspector() const;  // the object's components

private:
    Ref<GameObject> object() const { return target.value_or(nullptr); }
    Bounds CalculateBounds() const;
};

}
