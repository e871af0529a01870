/*
 * Builds a tree of the objects in all scenes and draws it in two immediate-mode windows. The tree
 * is a snapshot: Refresh empties `root` and fills it again, and OnGui draws what the last refresh
 * left there. The nodes are handed `selected` as they draw, and the inspector window appears while
 * that holds a node whose target still exists. SetupGUI looks up the overlay and turns the world
 * camera on, both at the start and again on later use.
 */
#include "tools/debug_windows/runtime_hierarchy.h"

#include "camera/camera_manager.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/scenes.h"
#include "host/ui/debug_gui.h"

namespace Draxen::Tools
{

using Manager::CameraManager;

namespace
{

constexpr int HierarchyWindow = 114514, InspectorWindow = 114515;
constexpr Rect TopStrip{0, 0, 10000, 20};

/// The loaded ones, then that of the objects which outlive them.
std::vector<Ref<Scene>> AllScenes()
{
    std::vector<Ref<Scene>> scenes;
    for (int i = 0; i < Scenes::count(); ++i) scenes.push_back(Scenes::At(i));
    // The scene of the kept objects has no index of its own, so a temporary object is moved there
    // and asked for its scene.
    const Ref<GameObject> probe = GameObject::Create("DontDestroyGo_TMP");
    Scenes::KeepAcrossLoads(probe.Get());
    scenes.push_back(probe->scene());
    // At once, because Refresh lists the roots of this scene next and the probe would be among
    // them.
    DestroyNow(probe.Get());
    return scenes;
}

// Returns the state after this pass, so a caller notices a click by comparing it with `on`.
bool ToggleButton(bool on, const std::string& label)
{
    return DebugGui::Toggle(on, on ? "✓ " + label : label, 0, &DebugGui::skin().button);
}

}

RuntimeHierarchy::RuntimeHierarchy()
{
    const auto width = static_cast<float>(ScreenInfo::width / 4), height = static_cast<float>(ScreenInfo::height / 3);
    dragRoot = {0, 0, width, height};
    // Starts where the hierarchy window ends, so the two open side by side.
    dragSelected = {width, 0, width, height};
}

void RuntimeHierarchy::Awake()
{
    Scenes::KeepAcrossLoads(&gameObject());
    SetupGUI();
}

void RuntimeHierarchy::SetupGUI()
{
    // A mask that is already set is kept. Without a parent or a sibling of that name it stays
    // null, and DrawHierarchy leaves out the overlay button.
    if (!mask && transform().parent()) {
        if (const Ref<Transform> sibling = transform().parent()->Find("Mask")) mask = &sibling->gameObject();
    }
    if (const Ref<Camera> camera = CameraManager::worldCamera()) camera->SetEnabled(true);
}

void RuntimeHierarchy::Refresh()
{
    root = {};
    SetupGUI();
    for (const Ref<Scene>& scene : AllScenes()) {
        HierarchyNode& node = root.Add(scene->name);
        std::vector<Ref<GameObject>> objects;
        scene->Roots(objects);
        for (const Ref<GameObject>& object : objects) node.AddTree(*object);
    }
    root.Add("StaticSceneNodes");
    // Needs the finished tree, so it follows the last Add; the sorting then works on its result.
    root.CleanUp(searchString);
    if (const Ref<Camera> camera = CameraManager::worldCamera(); camera && sortByDistance)
        root.Sort(camera->transform().position());
}

void RuntimeHierarchy::OnGui()
{
    DebugGui::SetScale(2);
    GuiSkin& skin = DebugGui::skin();
    for (GuiStyle* style : {&skin.window, &skin.button, &skin.toggle, &skin.label, &skin.textField}) style->fontSize = 14;
    dragRoot = DebugGui::Window(HierarchyWindow, dragRoot, Call(this, &RuntimeHierarchy::DrawHierarchy), "Hierarchy");
    // The object may have been destroyed since it was selected, and then the window is left out.
    if (selected && selected->target)
        dragSelected = DebugGui::Window(InspectorWindow, dragSelected, Call(this, &RuntimeHierarchy::DrawInspector), "Inspector");
    DebugGui::SetScale(1);
}

void RuntimeHierarchy::DrawHierarchy(int)
{
    searchString = DebugGui::TextField(searchString);
    DebugGui::BeginRow();
    if (DebugGui::Button("Refresh")) Refresh();
    sortByDistance = ToggleButton(sortByDistance, "Sort by distance");
    // The two states differ only in the pass in which the button is clicked.
    if (mask && ToggleButton(mask->activeSelf(), "Overlay") != mask->activeSelf()) {
        SetupGUI();
        mask->SetActive(!mask->activeSelf());
    }
    const bool isClosed = DebugGui::Button("X", 20);
    DebugGui::EndRow();
    // The row is already closed here, which keeps the layout calls paired. The destruction has to
    // wait because OnGui is still running on this component.
    if (isClosed) return DestroyLater(this);

    scrollRoot = DebugGui::BeginScroll(scrollRoot);
    for (HierarchyNode& scene : root.childern) scene.DrawGUI(0, selected);
    scrollRoot = DebugGui::EndScroll(scrollRoot);
    DebugGui::DragWindow(TopStrip);
}

void RuntimeHierarchy::DrawInspector(int)
{
    DebugGui::BeginRow();
    DebugGui::Label(selected->name);
    if (DebugGui::Button("X", 20)) selected.reset();
    DebugGui::EndRow();
    // The X button may just have emptied the selection, and the code below reads it.
    if (!selected) return;

    scrollSelected = DebugGui::BeginScroll(scrollSelected);
    selected->DrawInspector();
    scrollSelected = DebugGui::EndScroll(scrollSelected);
    DebugGui::DragWindow(TopStrip);
}

void RuntimeHierarchy::Describe(TypeBuilder<RuntimeHierarchy>& t)
{
    t.Name("Draxen.Tools.RuntimeHierarchy").Base<Component>();
    t.Saved<Access::None>("mask", &RuntimeHierarchy::mask);
}

static const Registered<RuntimeHierarchy> registered;

}
