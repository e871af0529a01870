/*
 * Replaces a placeholder object by an instance of another template. Init, run on waking,
 * instantiates it beside the placeholder with the same rectangle, hands over name and children,
 * enters it in the cache if one has registered, and then destroys the placeholder. The steps rely
 * on that order: place and parent are read before the placeholder is detached, and the children
 * leave before it is destroyed.
 */
#include "ui/widgets/layout/ui_prefab_in_prefab.h"

#include "core/engine/game_object_ex.h"
#include "host/assets/copies_template.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "ui/effects/panels/gyro_light.h"
#include "ui/widgets/layout/find_objects_cache.h"

namespace Draxen::PrefabInPrefab
{

void UIPrefabInPrefab::OnAttached()
{
    LayoutElement::OnAttached();
    SetIgnoreLayout(true);
}

void UIPrefabInPrefab::Init()
{
    // The order of the tests matters: without a template `hasInit` stays false, so Init can be
    // called again once one is set.
    if (!prefab || std::exchange(hasInit, true)) return;
    const Ref<GameObject> instance = InstantiatePrefab();
    instance->name = name();
    MoveChildren(transform(), instance->transform(), false);  // a panel that unfolds has no size yet
    if (findObjectsCache) findObjectsCache->componentList.at(static_cast<size_t>(findObjectsCacheIndex)) = &instance->transform();
    gameObject().SetActive(false);          // or it would wake outside a hidden panel
    transform().SetParent(nullptr, false);  // who copies the parent now gets the instance alone
    DestroyLater(&gameObject());
}

Ref<GameObject> UIPrefabInPrefab::InstantiatePrefab()
{
    const RectTransform& own = rectTransform();
    const Ref<GameObject> instance = Instantiate(&*prefab, own.parent(), false);
    RectTransform& rect = *instance->AddComponent<RectTransform>();
    rect.SetSiblingIndex(own.siblingIndex());
    if (own.parent()) GameObjectEx::SetLayer(instance.Get(), own.parent()->gameObject().layer);
    rect.SetRotation(own.rotation());
    rect.SetLocalScale(own.localScale());
    rect.SetAnchorMax(own.anchorMax());
    rect.SetAnchorMin(own.anchorMin());
    rect.SetAnchoredPosition(own.anchoredPosition());
    rect.SetSizeDelta(own.sizeDelta());
    rect.SetPivot(own.pivot());
    // Set last, since anchors, size and pivot can each shift the local position; this also carries
    // over the depth.
    rect.SetLocalPosition(own.localPosition());
    checkShowSlotEffect(*instance);
    return instance;
}

void UIPrefabInPrefab::checkShowSlotEffect(const GameObject& instance) const
{
    // Looks at the instance's own object, not its children, and switches the halos off as well as
    // on.
    if (const Ref<GyroLight> light = instance.GetComponent<GyroLight>()) light->showHalos = showSlotEffect;
}

void UIPrefabInPrefab::RegisterFindObjectsCache(FindObjectsCache* cache, int index)
{
    findObjectsCache = cache;
    findObjectsCacheIndex = index;
}

void UIPrefabInPrefab::MoveChildren(Transform& from, Transform& to, bool keepWorld)
{
    // Backwards, since each move shortens the list being read; counting up would skip children.
    for (int i = from.childCount(); i-- > 0;) from.Child(i)->SetParent(&to, keepWorld);
}

void UIPrefabInPrefab::MoveComponents(GameObject& from, GameObject& to)
{
    std::vector<Ref<Component>> components;
    from.AddComponentsTo(components);
    for (const Ref<Component>& source : components) {
        // The target keeps its own place, and a copied placeholder could instantiate its template
        // once more.
        if (source.As<Transform>() || source.As<UIPrefabInPrefab>()) continue;
        const Ref<Component> copy = to.AddComponent(*source->Class());
        for (const Member* member : source->Class()->members()) {
            if (member->isStatic) continue;
            // A field is copied directly; anything else goes through Get and Set, and only if it
            // is saved. The source components stay on their object.
            if (member->role == Member::Role::Field)
                member->field->copy(member->In(copy.Get()), member->In(source.Get()));
            else if (member->saved)
                member->Set(copy.Get(), member->Get(source.Get()));
        }
    }
}

void UIPrefabInPrefab::Describe(TypeBuilder<UIPrefabInPrefab>& t)
{
    // The attribute's text must match the name of the saved member `prefab` below.
    t.Name("Draxen.PrefabInPrefab.UIPrefabInPrefab").Base<LayoutElement>().Attribute(CopiesTemplate{"prefab"});
    t.Saved("showSlotEffect", &UIPrefabInPrefab::showSlotEffect);
    t.Saved("prefab", &UIPrefabInPrefab::prefab);
    t.Method("Init", &UIPrefabInPrefab::Init);
    t.Method("InstantiatePrefab", &UIPrefabInPrefab::InstantiatePrefab);
    t.Method("checkShowSlotEffect", &UIPrefabInPrefab::checkShowSlotEffect);
    t.Method("RegisterFindObjectsCache", &UIPrefabInPrefab::RegisterFindObjectsCache);
    // Scripts can't choose `keepWorld`: through this entry the children keep their place in the
    // world.
    t.Method("MoveChildren", [](UIPrefabInPrefab&, Transform& from, Transform& to) { MoveChildren(from, to); });
    t.Method("MoveComponents", [](UIPrefabInPrefab&, GameObject& from, GameObject& to) { MoveComponents(from, to); });
}

static const Registered<UIPrefabInPrefab> registered;

}
