/*
 * Fades two sets of renderers against each other by feeding opposite alpha and dither values to
 * their shaders. StartCrossFade gathers the renderers below both roots, Update lowers
 * `transparency` from 1 to 0, and DoFade passes each new value on. The two lists double as the
 * state: a fade is under way only while both have entries, and FinishCrossFade ends it by emptying
 * them.
 */
#include "effects/components/scene/manual_cross_fade.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/property_id.h"
#include "render/shader_values.h"
#include "world/render_ex.h"

namespace Draxen
{

using Renderers = std::vector<Ref<Renderer>>;
static constexpr float FullLevel = 15;

static void Show(const Renderers& renderers, float alpha, float ditherLevel, float givesWay, bool fades = true)
{
    for (const Ref<Renderer>& renderer : renderers) {
        if (!renderer) continue;
        SwitchKeyword(*renderer, ManualCrossFade::CROSSFADE_ALPHATEST_FADE_ON, fades);
        renderer->EditBlock().SetFloat("_VertexAlpha"_id, alpha);
        IRenderEx::SetCustomProps(*renderer, RenderCustomProps::CROSSFADE | RenderCustomProps::GIVES_WAY,
                                  {ditherLevel, givesWay});
    }
}

void ManualCrossFade::StartCrossFade()
{
    FinishCrossFade();
    prefabRootFrom->Collect(oldMatsFrom);
    prefabRootTo->Collect(oldMatsTo);
    prefabRootFrom->SetActive(true);
    prefabRootTo->SetActive(true);
    transparency = 1;
    DoFade();
}

void ManualCrossFade::Update()
{
    // Clamped so that it lands on exactly 0, which the test for the end below relies on.
    transparency = Mathx::Clamp01(transparency - Time::deltaTime);
    DoFade();
    if (transparency == 0) FinishCrossFade();
}

void ManualCrossFade::DoFade() const
{
    if (!isFading()) return;
    // Whole steps from 0 to 15, rounded down. At 0.5 the old side gets 7 and the new one 15 - 7 =
    // 8, so the two always add up to 15.
    const float level = std::floor(transparency * FullLevel);
    Show(oldMatsFrom, transparency, level, 1);
    Show(oldMatsTo, 1 - transparency, FullLevel - level, 0);
}

void ManualCrossFade::FinishCrossFade()
{
    if (!isFading()) return;
    // The exchange empties each list, and that makes isFading() false for later calls.
    for (Renderers* side : {&oldMatsFrom, &oldMatsTo})  // opaque again, also when it is cut short or shows them later
        Show(std::exchange(*side, {}), 1, FullLevel, 0, false);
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
