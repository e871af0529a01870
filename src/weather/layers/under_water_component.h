/*
 * Declares the layer that hands the blended underwater settings to the context's light shafts and
 * to the caustics shaders.
 */
#pragma once

#include "weather/layers/weather_component.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

/// Sets up the light shafts and the caustics while the camera is under water.
class UnderWaterComponent : public WeatherComponent<UnderWaterModel>
{
public:
    void ApplyValue(float amount) override;

private:
    void ApplyQuadLook(FakeGodRay& rays);
    void ApplyParticleLook(FakeGodRay& rays);
    void ApplyCaustics() const;

    // Each look has a texture and a mask at paths of its own, hence one pair of caches for each.
    CachedAsset<Texture2D> fakeGodRayTex{current.settings.fakeGodRayMainTexturePath};
    CachedAsset<Texture2D> fakeGodRayMask{current.settings.fakeGodRayMaskTexturePath};
    CachedAsset<Texture2D> particleGodRayTex{current.settings.particleGodRayMainTexturePath};
    CachedAsset<Texture2D> particleGodRayMask{current.settings.particleGodRayMaskTexturePath};
};

}
