/*
 * Keeps a model's shadow and probe switches and copies them to its renderers. The setters store
 * the new state in lighting first and then refresh the renderers one by one, because the refresh
 * methods read it from there.
 */
#include "character/render/shader_view.h"

namespace Draxen::Game
{

static constexpr int ProbesOff = 0, BlendProbes = 1, BlendProbesAndSky = 2;

void ShaderView::SetShadowCastingOn(bool on)
{
    if (on == IsShadowCastingOn()) return;
    lighting.shadowCasting = on ? ShadowCasting::On : ShadowCasting::Off;
    RefreshAllRendererShadowCastingMode();
}

void ShaderView::RefreshAllRendererShadowCastingMode()
{
    ForEachRenderer([&](Renderer& renderer, const RendererInfo& info) { SetShadowCastingMode(renderer, info); });
}

/// A renderer that was authored without shadows never casts any, and one that is nothing but a shadow would be seen otherwise.
void ShaderView::SetShadowCastingMode(Renderer& renderer, const RendererInfo& info) const
{
    const ShadowCasting authored = info.originShadowCasting;
    if (authored == ShadowCasting::Off || authored == ShadowCasting::ShadowsOnly) return;
    // A renderer coming back from Off gets its authored mode instead of plain On, so a special
    // mode survives being switched off and on.
    const bool returns = IsShadowCastingOn() && renderer.shadowCastingMode == ShadowCasting::Off;
    renderer.shadowCastingMode = returns ? authored : lighting.shadowCasting;
}

void ShaderView::SetProbeActive(bool lightProbeActive, bool reflectionProbeActive)
{
    lighting.lightProbes = lightProbeActive;
    lighting.reflectionProbes = reflectionProbeActive;
    ForEachRenderer([&](Renderer& renderer, const RendererInfo&) { RefreshProbeActive(renderer); });
}

void ShaderView::RefreshProbeActive(Renderer& renderer) const
{
    // Both usages are 0 when off, but differ when on: light probes get 1, reflection probes 2.
    renderer.lightProbeUsage = lighting.lightProbes ? BlendProbes : ProbesOff;
    renderer.reflectionProbeUsage = lighting.reflectionProbes ? BlendProbesAndSky : ProbesOff;
}

void ShaderView::SetReciveShadowActive(bool active)
{
    lighting.receivesShadows = active;
    ForEachRenderer([&](Renderer& renderer, const RendererInfo& info) { RefreshReceiveShadowActive(renderer, info.part); });
}

void ShaderView::RefreshReceiveShadowActive(Renderer& renderer, ModelPart part) const
{
    // The Fly part receives no shadows even while the rest of the model does.
    renderer.receiveShadows = lighting.receivesShadows && part != ModelPart::Fly;
}

}
