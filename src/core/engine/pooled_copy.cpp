#include "core/engine/pooled_copy.h"

#include "core/engine/game_object_ex.h"
#include "host/object/describe.h"

#include <unordered_set>

namespace Draxen
{

void PooledCopy::Note(GameObject& copy)
{
    const auto noted = GameObjectEx::GetOrAddComponent<PooledCopy>(copy);
    if (!noted->nodes.empty()) return;
    noted->NoteTree(copy.transform());
    noted->nodes.shrink_to_fit();  // a crowd has many
    copy.Collect(noted->components, true);
    for (const Ref<Component>& component : noted->components) {
        noted->enabled.push_back(component->enabled());
        noted->fields.Add(component, FieldNotes::Which::Saved);
    }
}

void PooledCopy::NoteTree(Transform& node)
{
    const GameObject& object = node.gameObject();
    nodes.push_back({.transform = &node,
                     .parent = node.parent(),
                     .childCount = node.childCount(),
                     .layer = object.layer,
                     .isActive = object.activeSelf(),
                     .position = node.localPosition(),
                     .scale = node.localScale(),
                     .rotation = node.localRotation()});
    for (Transform* child : node.children()) NoteTree(*child);
}

bool PooledCopy::Shelve(GameObject& copy, Transform* shelf, bool deactivate)
{
    const auto noted = copy.GetComponent<PooledCopy>();
    if (noted) noted->EvictGuests(copy.transform().parent());
    if (deactivate) copy.SetActive(false);
    copy.transform().SetParent(shelf, false);
    return !noted || noted->PutBack();
}

void PooledCopy::EvictGuests(Transform* home) const
{
    const auto isAsNoted = [](const Node& node) { return node.transform && node.transform->childCount() == node.childCount; };
    if (std::ranges::all_of(nodes, isAsNoted)) return;

    std::unordered_set<Ref<Transform>> own;
    for (const Node& node : nodes) own.insert(node.transform);
    for (const Node& node : nodes) {
        for (int i = node.transform ? node.transform->childCount() - 1 : -1; i >= 0; --i) {
            if (!own.contains(node.transform->Child(i))) node.transform->Child(i)->SetParent(home);
        }
    }
}

bool PooledCopy::PutBack() const
{
    for (const Node& node : nodes) {
        if (!node.transform || (node.parent.Id() && !node.parent && &node != &nodes[0])) return false;
    }
    for (const Ref<Component>& component : components) {
        if (!component) return false;
    }

    for (const Node& node : nodes) {
        Transform& transform = *node.transform;
        if (&node != &nodes[0]) {
            if (transform.parent() != node.parent.Get()) transform.SetParent(node.parent.Get(), false);
            transform.gameObject().SetActive(node.isActive);
        }
        transform.gameObject().layer = node.layer;
        transform.SetLocalPosition(node.position);
        transform.SetLocalRotation(node.rotation);
        transform.SetLocalScale(node.scale);
    }

    std::vector<Ref<Component>> present;
    gameObject().Collect(present, true);
    if (present != components) {
        const std::unordered_set<Ref<Component>> own(components.begin(), components.end());
        for (const Ref<Component>& component : present) {
            if (!own.contains(component)) DestroyNow(component.Get());
        }
    }
    fields.PutBack();
    for (size_t i = 0; i < components.size(); ++i) {
        components[i]->SetEnabled(enabled[i]);
        if (const Member* reset = components[i].TypeOf()->FindMember("OnShelved")) reset->Call(components[i].Get(), {});
    }
    return true;
}

void PooledCopy::Describe(TypeBuilder<PooledCopy>& t)
{
    t.Name("Draxen.PooledCopy").Base<Component>();
}

static const Registered<PooledCopy> registered;

}
