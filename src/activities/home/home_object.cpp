#include "activities/home/home_object.h"

#include "core/engine/game_object_ex.h"
#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

namespace Draxen::Home
{

void HomeObject::Update(Ref<GameObject> object, bool onlyBounds)
{
    if (!onlyBounds || renderers.empty()) {
        SetVisible(true);  // renderers that leave the list must not stay hidden
        obj = object;
        renderers.clear();
        if (obj) obj->Collect(renderers);
    }
    autoValid = CalcBounds();
    SetValid(userValid);
}

bool HomeObject::CalcBounds()
{
    bool found = false;
    bounds = {};
    for (const Ref<MeshRenderer>& renderer : renderers) {
        if (!renderer) continue;
        if (std::exchange(found, true))
            bounds.Merge(renderer->bounds());
        else
            bounds = renderer->bounds();
    }
    return found;
}

void HomeObject::SetValid(bool valid)
{
    userValid = valid;
    if (isValid()) return;
    SetVisible(true);
    queryIds.fill(QUERY_INVALID);
}

void HomeObject::SetVisible(bool show)
{
    if (visible == show) return;
    visible = show;
    if (!show) std::ranges::copy_if(renderers, std::back_inserter(hidden), [](const auto& r) { return r && r->enabled(); });
    for (const Ref<MeshRenderer>& renderer : hidden) {
        if (renderer) renderer->SetEnabled(show);
    }
    if (show) hidden.clear();
    if (obj && obj->activeInHierarchy())  // else it would wake later, and show the original
        GameObjectEx::GetOrAddComponent<CoveredFurniture>(*obj)->hidden = hidden;
}

void CoveredFurniture::Awake()
{
    for (const Ref<MeshRenderer>& renderer : std::exchange(hidden, {})) {
        if (renderer) renderer->SetEnabled(true);
    }
}

void CoveredFurniture::Describe(TypeBuilder<CoveredFurniture>& t)
{
    t.Name("Draxen.Home.CoveredFurniture").Base<Component>();
    t.Saved("hidden", &CoveredFurniture::hidden);
}

static const Registered<CoveredFurniture> registered;

}
