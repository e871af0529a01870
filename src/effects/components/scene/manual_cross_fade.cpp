#include "effects/components/scene/manual_cross_fade.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/property_id.h"
#include "world/render_ex.h"

namespace Draxen
{

using Renderers = std::vector<Ref<Renderer>>;

static void Enlist(GameObject& root, Renderers& renderers)
{
    root.Visit(false, [&](GameObject& object) { object.AddComponentsTo(renderers); });
    for (const Ref<Renderer>& renderer : renderers) {
        if (renderer) renderer->EnableKeyword(ManualCrossFade::CROSSFADE_ALPHATEST_FADE_ON);
    }
}

static void Dismiss(Renderers& renderers)
{
    for (const Ref<Renderer>& renderer : std::exchange(renderers, {})) {
        if (renderer) renderer->DisableKeyword(ManualCrossFade::CROSSFADE_ALPHATEST_FADE_ON);
    }
}

static void Show(const Renderers& renderers, float alpha, float ditherLevel, float givesWay)
{
    for (const Ref<Renderer>& renderer : renderers) {
        if (!renderer) continue;
        renderer->EditBlock().Clear();
        renderer->EditBlock().SetFloat("_VertexAlpha"_id, alpha);
        IRenderEx::SetCustomProps(*renderer, RenderCustomProps::CROSSFADE | RenderCustomProps::GIVES_WAY,
                                  {ditherLevel, givesWay});
    }
}

void ManualCrossFade::StartCrossFade()
{
    FinishCrossFade();
    Enlist(*prefabRootFrom, oldMatsFrom);
    Enlist(*prefabRootTo, oldMatsTo);
    prefabRootFrom->SetActive(true);
    prefabRootTo->SetActive(true);
    transparency = 1;
    DoFade();
}

void ManualCrossFade::Update()
{
    transparency = Mathx::Clamp01(transparency - Time::deltaTime);
    DoFade();
    if (transparency == 0) FinishCrossFade();
}

void ManualCrossFade::DoFade() const
{
    constexpr float FullLevel = 15;
    if (!isFading()) return;
    const float level = std::floor(transparency * FullLevel);
    Show(oldMatsFrom, transparency, level, 1);
    Show(oldMatsTo, 1 - transparency, FullLevel - level, 0);
}

void ManualCrossFade::FinishCrossFade()
{
    if (!isFading()) return;
    Dismiss(oldMatsFrom);
    Dismiss(oldMatsTo);
    if (prefabRootFrom) prefabRootFrom->SetActive(false);
}

void ManualCrossFade::Describe(TypeBuilder<ManualCrossFade>& t)
{
    t.Name("ManualCrossFade").Base<Component>();
    t.Saved("prefabRootFrom", &ManualCrossFade::prefabRootFrom);
    t.Saved("prefabRootTo", &ManualCrossFade::prefabRootTo);
    t.Saved("transparency", &ManualCrossFade::transparency);
}

static const Registered<ManualCrossFade> registered;

}
