/*
 * Passes the blended underwater settings on to the light shafts and to the shader globals for
 * caustics. ApplyValue first switches the shafts on or off, and goes on only if the weather is an
 * underwater one. It then fills the shafts from one of two groups of settings, for quads or for
 * particles, and finally sets the caustics, which don't depend on the shafts being there.
 */
#include "weather/layers/under_water_component.h"

#include "host/render/materials/shader_globals.h"
#include "host/render/textures/texture.h"
#include "render/environment/water/under_water_set.h"
#include "render/property_id.h"
#include "weather/effects/fake_god_ray.h"

namespace Draxen::Weather
{

void UnderWaterComponent::ApplyValue(float amount)
{
    FakeGodRay* rays = context->fakeGodRay.Get();
    // Comes before the early return, so that the shafts also go off when the underwater weather
    // ends. Both flags must hold: the weather's and the one from UnderWaterSet.
    if (rays) rays->SetGodRayEnable(WeatherContext::underWater && UnderWaterSpace::UnderWaterSet::isUnderWater);
    if (!WeatherContext::underWater) return;
    if (rays) {
        // The choice is kept as a number, so the look switches outright at the middle: 0.4 gives
        // quads, 0.6 particles.
        rays->useParticleGodRay = current.settings.useParticleGodRay > 0.5f;
        if (rays->useParticleGodRay)
            ApplyParticleLook(*rays);
        else
            ApplyQuadLook(*rays);
        rays->SetScreenParticlePaths(current.settings.screenParticlePaths);
    }
    ApplyCaustics();
}

// Writes many of the same fields as ApplyParticleLook, so only one of the two may run in a step;
// otherwise the later would win.
void UnderWaterComponent::ApplyQuadLook(FakeGodRay& rays)
{
    const UnderWaterSettings& s = current.settings;
    rays.godRayBrightness = s.fakeGodRayBrightness;
    rays.godRaySunColorAmount = s.fakeGodRaySunColorAmount;
    rays.godRayColor = s.fakeGodRayColor;
    rays.godRayMainTexture = fakeGodRayTex.Get(s.fakeGodRayMainTexturePath);
    rays.godRayMaskTexture = fakeGodRayMask.Get(s.fakeGodRayMaskTexturePath);
    rays.godRayDistortionSpeed = s.fakeGodRayDistortionSpeed;
    rays.godRayDistortion = s.fakeGodRayDistortion;
    rays.fadeMaxHeight = s.fakeGodRayFadeMaxHeight;
    rays.fadeMinHeight = s.fakeGodRayFadeMinHeight;
}

void UnderWaterComponent::ApplyParticleLook(FakeGodRay& rays)
{
    const UnderWaterSettings& s = current.settings;
    // Size, density and, further down, the pivot and emitter values belong to this look alone; the
    // quad look leaves them as they are.
    rays.godRayWidth = s.particleGodRayWitdh;
    rays.godRayLength = s.particleGodRayLength;
    rays.godRayDensityPerQuad = s.particleGodRayDensityPerQuad;
    rays.godRayBrightness = s.particleGodRayBrightness;
    rays.godRaySunColorAmount = s.particleGodRaySunColorAmount;
    rays.godRayColor = s.particleGodRayColor;
    rays.godRayMainTexture = particleGodRayTex.Get(s.particleGodRayMainTexturePath);
    rays.godRayMaskTexture = particleGodRayMask.Get(s.particleGodRayMaskTexturePath);
    rays.godRayDistortionSpeed = s.particleGodRayDistortionSpeed;
    rays.godRayDistortion = s.particleGodRayDistortion;
    rays.fadeMaxHeight = s.particleGodRayFadeMaxHeight;
    rays.fadeMinHeight = s.particleGodRayFadeMinHeight;
    rays.particlePivotY = s.particleGodRayPivotY;
    rays.particleEmitterHoverOffset = s.particleGodRayEmitterHoverOffset;
    rays.particleEmitterHoverHeight = s.particleGodRayEmitterHoverHeight;
    rays.particleEmitterMaxHeight = s.particleGodRayEmitterMaxHeight;
    rays.particleEmitterRadius = s.particleGodRayEmitterRadius;
}

void UnderWaterComponent::ApplyCaustics() const
{
    const UnderWaterSettings& s = current.settings;
    // Normalized so that only the heading counts, then spread over the last components of the
    // three vectors: (0, -2, 0) becomes (0, -1, 0) and puts 0, -1 and 0 there.
    const Vector3 dir = s.causticsLightDir.Normalized();
    ShaderGlobals::SetVector("_CausticsGlobalParams1"_id, {s.causticsScale, s.causticsIntensity, s.causticsFadeDistance, dir.x});
    ShaderGlobals::SetVector("_CausticsGlobalParams2"_id,
                             {s.causticsUsesMainLight, s.causticsRimIntensity, s.causticsShadowIntensity, dir.y});
    const Color& color = s.causticsColor;
    ShaderGlobals::SetVector("_CausticsGlobalParams3"_id, {color.r, color.g, color.b, dir.z});
}

}
