#pragma once

#include "host/scene/component.h"
#include "tools/debug_windows/hierarchy_node.h"

namespace Draxen::Tools
{

/// A window with the object trees of all scenes, to switch objects on a device, and a second one that inspects one of them.
class RuntimeHierarchy : public Component
{
public:
    // Both apply at the next refresh.
    inline static std::string searchString;
    inline static bool sortByDistance = false;

    Ref<GameObject> mask;  // an overlay that the window switches; its sibling "Mask" unless content names one

    RuntimeHierarchy();
    void Refresh();  // the selection stays
    const HierarchyNode& tree() const { return root; }

    static void Describe(TypeBuilder<RuntimeHierarchy>& t);

protected:
    void Awake() override;
    void OnGui() override;

private:
    void SetupGUI();
    void DrawHierarchy(int id);
    void DrawInspector(int id);

    HierarchyNode root;  // its children are the scenes
    std::optional<HierarchyNode> selected;
    Rect dragRoot, dragSelected;
    Vector2 scrollRoot, scrollSelected;
};

}
