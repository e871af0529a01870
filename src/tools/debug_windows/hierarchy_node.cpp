/*
 * Builds a tree of named nodes from scene objects, then filters, sorts and draws it with the debug
 * GUI. AddTree copies the scene's hierarchy, CleanUp and Sort change that copy, and DrawGUI draws
 * its rows and reports a picked node, whose components DrawInspector shows. Nodes refer to live
 * objects that may be gone by then, so the methods that use a target test it first.
 */
#include "tools/debug_windows/hierarchy_node.h"

#include "core/text.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/ui/debug_gui.h"

namespace Draxen::Tools
{

namespace
{

constexpr char TAG_EXPEND[] = "↓", TAG_NOT_EXPEND[] = "→";

/// What the inspector lists, by the component's exact class.
constexpr struct {
    const Type* type;
    std::string_view member;
} propertyMap[] = {{&typeOf<Transform>, "localPosition"},
                   {&typeOf<Transform>, "localRotation"},
                   {&typeOf<Transform>, "localScale"},
                   {&typeOf<MeshFilter>, "sharedMesh"},
                   {&typeOf<MeshRenderer>, "sharedMaterials"},
                   {&typeOf<MeshRenderer>, "lightmapIndex"},
                   {&typeOf<MeshRenderer>, "lightmapScaleOffset"},
                   {&typeOf<MeshRenderer>, "lightmapColorDir"}};

std::string TextOf(const Value& value)
{
    if (const int count = FloatCount(value.kind); count > 0) {
        std::vector<std::string> numbers;
        for (int i = 0; i < count; ++i) numbers.push_back(ToText(value.floats[i]));
        return "(" + Join(numbers, ", ") + ")";
    }
    if (value.kind == Kind::Integer) return ToText(value.integer);
    // Whatever is neither floats nor an integer is read as an object reference, and shown by name
    // and class.
    const auto asset = value.OrDefault<Ref<Object>>();
    return asset ? Format("{0} ({1})", asset->GetName(), asset->Class()->ShortName()) : "<null>";
}

void DisplayValue(std::string_view name, const Value& value)
{
    if (value.kind != Kind::List) return DebugGui::Label(Format("    {0}: {1}", name, TextOf(value)));
    // A list gets one line for each element, such as sharedMaterials[0] and sharedMaterials[1]. An
    // empty list draws nothing.
    for (int i = 0; const Value& element : *value.list) DisplayValue(Format("{0}[{1}]", name, i++), element);
}

void DrawComponent(Component& component)
{
    const Type& type = component.Class()->Built();
    // A transform gets a plain label because it has no enabled state to switch. For the others, a
    // toggle that returns something else than it was given has been clicked.
    if (type.Is(typeOf<Transform>))
        DebugGui::Label(type.ShortName());
    else if (DebugGui::Toggle(component.enabled(), type.ShortName()) != component.enabled())
        component.SetEnabled(!component.enabled());

    for (const auto& listed : propertyMap) {
        if (listed.type != &type) continue;
        const Member* member = type.FindMember(listed.member);
        DisplayValue(listed.member, member ? member->Get(&component) : Value());
    }
}

}

HierarchyNode& HierarchyNode::Add(std::string_view childName)
{
    // The reference is good until the next Add to the same node, which may move the vector's
    // elements.
    return childern.emplace_back(HierarchyNode{std::string(childName)});
}

void HierarchyNode::AddTree(GameObject& object)
{
    HierarchyNode& node = Add(object.name);
    node.target = &object;
    // The recursion adds below `node` and not beside it, so the reference to it stays valid
    // throughout the loop.
    for (const Transform* child : object.transform().children()) node.AddTree(child->gameObject());
}

bool HierarchyNode::CleanUp(std::string_view text)
{
    // Children are cleaned first, so a node stays for a match further down. With "arm", the chain
    // body, arm, ring loses ring, while body stays because arm does. Erased nodes don't come back
    // for a wider search; the tree has to be built again.
    std::erase_if(childern, [text](HierarchyNode& child) { return !child.CleanUp(text); });
    return !childern.empty() || name.find(text) != name.npos;
}

Bounds HierarchyNode::CalculateBounds() const
{
    const Ref<Renderer> renderer = object() ? object()->GetComponent<Renderer>() : nullptr;
    return renderer ? renderer->bounds() : Bounds();
}

void HierarchyNode::Sort(Vector3 cameraPosition)
{
    std::multimap<float, HierarchyNode> byDistance;
    // Equal keys keep their order of insertion, so walking backwards reverses the nodes without a
    // renderer. Children A (none), C (4), B (none), D (1) come out as D, C, B, A. A child is
    // sorted and measured before it is moved into the map.
    for (auto child = childern.rbegin(); child != childern.rend(); ++child) {
        child->Sort(cameraPosition);
        const Bounds bounds = child->CalculateBounds();
        byDistance.emplace(bounds == Bounds() ? INFINITY : bounds.SquaredDistance(cameraPosition), std::move(*child));
    }
    childern.clear();
    for (auto& [distance, child] : byDistance) childern.push_back(std::move(child));
}

void HierarchyNode::DrawGUI(int indent, std::optional<HierarchyNode>& selected)
{
    constexpr float Width = 20;
    DebugGui::BeginRow();
    DebugGui::Space(static_cast<float>(indent) * Width);
    if (DebugGui::Button(expand ? TAG_EXPEND : TAG_NOT_EXPEND, Width)) expand = !expand;
    // The selection is a copy without the children, so it outlives a rebuild of the tree.
    if (DebugGui::Button("i", Width)) selected = HierarchyNode{name, target};
    // A node that is just a name shows as active. One whose object was destroyed shows as
    // inactive, and clicking either changes nothing.
    const bool isActive = !target || (object() && object()->activeSelf());
    if (DebugGui::Toggle(isActive, name) != isActive && object()) object()->SetActive(!isActive);
    DebugGui::EndRow();

    if (!expand) return;
    for (HierarchyNode& child : childern) child.DrawGUI(indent + 1, selected);
}

void HierarchyNode::DrawInspector() const
{
    const Ref<GameObject> inspected = object();
    if (!inspected) return;
    DebugGui::Label(Format("layer: {0}", inspected->layer));
    DebugGui::Label("tag: " + inspected->tag.text());
    std::vector<Ref<Component>> components;
    inspected->AddComponentsTo(components);
    for (const Ref<Component>& component : components) {
        if (component) DrawComponent(*component);
    }
}

}
