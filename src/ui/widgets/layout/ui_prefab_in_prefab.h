#pragma once

#include "core/names.h"
#include "host/ui/layout/layout_element.h"

namespace Draxen
{
class FindObjectsCache;
}

namespace Draxen::PrefabInPrefab
{

/// Stands in a template for another one, whose instance takes its name, place and children. Layouts pass it over.
class UIPrefabInPrefab : public LayoutElement
{
public:
    bool showSlotEffect = false;  // the halos of the instance's light
    Ref<GameObject> prefab;

    void Init();  // once; destroys its own object
    Ref<GameObject> InstantiatePrefab();
    void checkShowSlotEffect(const GameObject& instance) const;
    void RegisterFindObjectsCache(FindObjectsCache* cache, int index);                // that slot gets the instance
    static void MoveChildren(Transform& from, Transform& to, bool keepWorld = true);  // the last one first
    static void MoveComponents(GameObject& from, GameObject& to);

    static void Describe(TypeBuilder<UIPrefabInPrefab>& t);

protected:
    void OnAttached() override;
    void Awake() override { Init(); }

private:
    bool hasInit = false;
    Ref<FindObjectsCache> findObjectsCache;
    int findObjectsCacheIndex = -1;
};

}
