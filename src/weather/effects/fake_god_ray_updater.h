#pragma once

#include "weather/effects/under_water_particles.h"
#include "weather/weather_context.h"

namespace Draxen::Weather
{

/// Shows a `FakeGodRay`: after each picture of its camera it places the shafts and the floating particles again.
class FakeGodRayUpdater : public Component
{
public:
    Ref<FakeGodRay> fakeGodRay;
    bool usesParticles = false;  // the look that is built; change it after `ClearGodRay`

    Ref<GameObject> godRay() const { return godRay_; }  // the shafts
    void InitGodRayRending();
    void DisableGodRayRending();
    void ClearGodRay();

    void SetScreenParticlePaths(const std::vector<std::string>& paths);  // rebuilds them if these are others
    void ReleaseUnderWaterParticles() { cluster.Destroy(); }
    void OnEnterShelter() { underWaterPaticleEmit = false; }
    void OnLeaveShelter() { underWaterPaticleEmit = true; }

    static void Describe(TypeBuilder<FakeGodRayUpdater>& t);

protected:
    void OnPostRender() override;
    void OnDestroy() override;

private:
    void CreateGodRay();
    void PlaceQuad() const;
    void PlaceEmitter() const;
    void UpdateMaterialProps() const;
    void UpdateBrightness();
    void UpdateScreenParticles();

    bool godRayIsOn = false;
    Ref<Transform> lightTran;
    Ref<Camera> theCamera;

    std::string_view godRayPrefabPath;  // while it is loaded
    Ref<GameObject> godRay_;
    Ref<Material> material;  // the quad's own, or the particle renderer's shared one
    Ref<ParticleSystem> ps;
    Ref<ParticleRenderer> particleRenderer;
    float fadeScale = 0;  // 0 in the shade, 1 in the light

    UnderWaterParticleCluster cluster;
    bool underWaterPaticleEmit = !WeatherContext::isInShelter;
    float underWaterPaticleEmitRate = 1;
};

}
