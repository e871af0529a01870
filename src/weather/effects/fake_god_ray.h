#pragma once

#include "host/maths/values.h"
#include "host/scene/component.h"
#include "weather/names.h"

#include <vector>

namespace Draxen::Weather
{

class FakeGodRayUpdater;

/// On the weather's camera: the shafts of light and the floating particles under water. It holds their look, which the
/// underwater layer writes; a `FakeGodRayUpdater` shows them.
class FakeGodRay : public Component
{
public:
    bool useParticleGodRay = false;  // an emitter of shafts instead of one quad
    float godRayBrightness = 0.25f, godRaySunColorAmount = 0.2f;
    Color godRayColor{0.8662f, 0.9696f, 0.9716f};
    Ref<Texture> godRayMainTexture, godRayMaskTexture;
    float godRayDistortionSpeed = 0.05f, godRayDistortion = 0;
    float fadeMaxHeight = 0, fadeMinHeight = 0;  // the camera's heights of full and of no brightness
    LayerMask raycastLayers;                     // what shelters from the light; empty: what blocks the lens flare

    // ---- Only for the particle look
    float godRayWidth = 2.8f, godRayLength = 12, godRayDensityPerQuad = 0.5f;
    float particleEmitterHoverOffset = 6;   // ahead of the camera
    float particleEmitterHoverHeight = 4;   // above that point
    float particleEmitterMaxHeight = 8.8f;  // in the world
    float particleEmitterRadius = 4.5f, particlePivotY = 0.04f;

    void SetGodRayEnable(bool enable);  // they stay off where the quality has no underwater particles
    bool godRayOn() const { return godRayOn_; }
    bool godRayVisiable() const { return godRayVisiable_; }
    void SetGodRayVisiable(bool visible);  // switches the present shafts' renderers
    Ref<GameObject> GetGodRayGO() const;
    void SetScreenParticlePaths(const std::vector<std::string>& paths) const;  // ignored until they were first switched on
    void OnEnterShelter() const;
    void OnLeaveShelter() const;
    void ReleaseResources();  // switches them off and destroys what they have built

    static void Describe(TypeBuilder<FakeGodRay>& t);

protected:
    void Update() override;
    void OnDestroy() override;

private:
    void InitGodRayRending();

    bool godRayOn_ = false, godRayVisiable_ = true;
    Ref<FakeGodRayUpdater> updater;
};

}
