/*
 * Notes what a pooled copy is like before its first use and restores that when it comes back. Note
 * wakes the components, walks the hierarchy into a tree and keeps saved fields and states. Shelve
 * moves foreign objects out, deactivates the copy, hangs it below the shelf and lets PutBack
 * restore it. Equal copies share one constant tree; component references, states and fields belong
 * to each copy, matched to the tree by index.
 */
#include "core/engine/pooled_copy.h"

#include "core/engine/game_object_ex.h"
#include "host/assets/copies_template.h"
#include "host/object/describe.h"
#include "host/object/living_objects.h"
#include "host/scene/passes.h"
#include "host/scene/rect_transform.h"

#include <algorithm>
#include <cstring>
#include <unordered_set>

namespace Draxen
{

void PooledCopy::Note(GameObject& copy)
{
    // Added before the components are listed, so that it counts as the copy's own and PutBack
    // doesn't destroy it.
    const auto noted = GameObjectEx::GetOrAddComponent<PooledCopy>(copy);
    // The tree also marks a copy as noted; noting it again would record a used state.
    if (noted->tree) return;
    std::vector<Ref<Component>> parts;
    copy.Collect(parts, true);
    for (const Ref<Component>& part : parts) {
        if (part && !part.TypeOf()->Attribute<CopiesTemplate>()) Passes::Wake(*part);
    }
    Tree tree;
    noted->NoteTree(tree, copy.transform(), -1);
    for (const Ref<Component>& component : noted->components) {
        if (const Member* onShelved = component.TypeOf()->FindMember("OnShelved")) {
            const Member* const onNoted = component.TypeOf()->FindMember("OnNoted");
            noted->states.push_back(onNoted ? onNoted->Call(component.Get(), {}) : Value());
            // The size of `enabled` is this component's index, because its own entry is pushed
            // only afterwards.
            tree.resets.push_back({static_cast<int32_t>(tree.enabled.size()), onShelved});
        }
        tree.enabled.push_back(component->enabled());
        if (!component.As<Transform>()) noted->fields.Add(component, FieldNotes::Which::Saved);  // the nodes have their places
    }
    noted->tree = SharedTree(std::move(tree));
    noted->components.shrink_to_fit();  // a crowd has many
    noted->fields.ShrinkToFit();
}

void PooledCopy::NoteTree(Tree& tree, Transform& at, int parent)
{
    const GameObject& object = at.gameObject();
    const int place = static_cast<int>(tree.nodes.size());
    // A node is pushed before its children, so parents always precede them, and its component
    // index is taken before its components are appended.
    tree.nodes.push_back({.component = static_cast<int32_t>(components.size()),
                          .parent = parent,
                          .childCount = at.childCount(),
                          .layer = object.layer,
                          .isActive = object.activeSelf(),
                          .position = at.localPosition(),
                          .scale = at.localScale(),
                          .rotation = at.localRotation()});
    if (const RectTransform* const rect = object.rectTransform()) {
        Node& node = tree.nodes.back();
        node.anchorMin = rect->anchorMin();
        node.anchorMax = rect->anchorMax();
        node.pivot = rect->pivot();
        node.sizeDelta = rect->sizeDelta();
    }
    object.AddComponentsTo(components);
    for (Transform* child : at.children()) NoteTree(tree, *child, place);
}

/// The tree of an equal copy, if there is one.
std::shared_ptr<const PooledCopy::Tree> PooledCopy::SharedTree(Tree tree)
{
    // Trees are compared as raw bytes, where padding could make equal nodes differ. The 23 are 5
    // integers, 6 floats for position and scale, 4 for rotation and 8 for the rectangle.
    static_assert(sizeof(Node) == 23 * 4);  // no gaps between the fields
    static auto& known = *new std::vector<std::weak_ptr<const Tree>>;
    // The list holds weak pointers so that it keeps no tree alive. Dropping the expired ones first
    // lets the loop use each lock without a null test.
    std::erase_if(known, [](const auto& other) { return other.expired(); });
    for (const auto& other : known) {
        const auto same = other.lock();
        if (same->enabled == tree.enabled && same->resets == tree.resets && same->nodes.size() == tree.nodes.size() &&
            std::memcmp(same->nodes.data(), tree.nodes.data(), tree.nodes.size() * sizeof(Node)) == 0)
            return same;
    }
    const auto made = std::make_shared<const Tree>(std::move(tree));
    known.push_back(made);
    return made;
}

Ref<Transform> PooledCopy::TransformOf(const Node& node) const
{
    return static_cast<Transform*>(components[static_cast<size_t>(node.component)].Get());
}

bool PooledCopy::Shelve(GameObject& copy, Transform* shelf, bool deactivate)
{
    const auto noted = copy.GetComponent<PooledCopy>();
    // Guests leave first, while the copy still has its old parent to hand them to and before they
    // would be deactivated along with it.
    if (noted) noted->EvictGuests(copy.transform().parent());
    if (deactivate || noted) copy.SetActive(false);
    copy.transform().SetParent(shelf, false);
    // A copy that was never noted has nothing to restore and counts as fit.
    return !noted || noted->PutBack();
}

void PooledCopy::EvictGuests(Transform* home) const
{
    // The count alone isn't enough: if one of two children moved away and a guest came, it is
    // still 2, but the moved child's parent no longer matches.
    const auto isAsNoted = [&](const Node& node) {
        const auto transform = TransformOf(node);
        if (!transform || transform->childCount() != node.childCount) return false;
        return node.parent < 0 || transform->parent() == TransformOf(tree->nodes[static_cast<size_t>(node.parent)]).Get();
    };
    if (std::ranges::all_of(tree->nodes, isAsNoted)) return;

    std::unordered_set<Ref<Transform>> own;
    for (const Node& node : tree->nodes) own.insert(TransformOf(node));
    for (const Node& node : tree->nodes) {
        const auto transform = TransformOf(node);
        // Counts down because moving a child out shifts those after it. A null transform starts at
        // -1 and skips the loop.
        for (int i = transform ? transform->childCount() - 1 : -1; i >= 0; --i) {
            if (!own.contains(transform->Child(i))) transform->Child(i)->SetParent(home);
        }
    }
}

bool PooledCopy::PutBack() const
{
    // This runs before anything is changed, and the steps below follow the component references
    // without a null test.
    for (const Ref<Component>& component : components) {
        if (!component || IsDestroyedLater(*component) || component.TypeOf()->Attribute<NotPooled>()) return false;
    }

    for (const Node& node : tree->nodes) {
        Transform& transform = *TransformOf(node);
        if (IsDestroyedLater(transform.gameObject())) return false;
        // The copy itself keeps its place on the shelf and stays inactive; only the parts below it
        // get their parent and active state back.
        if (node.parent >= 0) {
            Transform* const parent = TransformOf(tree->nodes[static_cast<size_t>(node.parent)]).Get();
            if (transform.parent() != parent) transform.SetParent(parent, false);
            transform.gameObject().SetActive(node.isActive);
        }
        transform.gameObject().layer = node.layer;
        if (RectTransform* const rect = transform.gameObject().rectTransform()) {
            rect->SetAnchorMin(node.anchorMin);
            rect->SetAnchorMax(node.anchorMax);
            rect->SetPivot(node.pivot);
            rect->SetSizeDelta(node.sizeDelta);
        }
        // Set after the anchors, pivot and size, so that the noted position has the last word.
        transform.SetLocalPosition(node.position);
        transform.SetLocalRotation(node.rotation);
        transform.SetLocalScale(node.scale);
    }

    std::vector<Ref<Component>> present;
    present.reserve(components.size());
    gameObject().Collect(present, true);
    // The order counts too, so this also catches parts that merely changed places among their
    // siblings.
    if (present != components) {
        const std::unordered_set<Ref<Component>> own(components.begin(), components.end());
        for (const Ref<Component>& component : present) {
            if (!own.contains(component)) DestroyNow(component.Get());
        }
        // Moving each node to the end in noted order restores that order: A, B and C sent last in
        // turn end up as A, B, C.
        for (const Node& node : tree->nodes) {
            if (node.parent >= 0) TransformOf(node)->SetAsLastSibling();
        }
    }
    fields.PutBack();
    for (size_t i = 0; i < components.size(); ++i) {
        components[i]->SetEnabled(tree->enabled[i]);
        if (components[i]->hooks() & Hooks::Start) Passes::StartAgain(*components[i]);
    }
    // Note fills states and resets together, so one index serves both. This comes after fields and
    // enabled flags, so OnShelved finds the component already restored.
    for (size_t i = 0; i < states.size(); ++i) {
        const auto& [component, onShelved] = tree->resets[i];
        // Without a noted state the span is empty and OnShelved is called with no argument.
        const std::span state(&states[i], states[i].kind == Kind::None ? 0 : 1);
        onShelved->Call(components[static_cast<size_t>(component)].Get(), state);
    }
    return true;
}

void PooledCopy::Describe(TypeBuilder<PooledCopy>& t)
{
    t.Name("Draxen.PooledCopy").Base<Component>();
}

static const Registered<PooledCopy> registered;

}
