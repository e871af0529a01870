#pragma once

#include "weather/effects/particle_renderers.h"
#include "weather/effects/weather_object.h"

namespace Draxen::Weather
{

/// Fires meteors in bursts while the scripts have a shower running. Its position is the effect's offset from the camera.
class MeteorShower : public WeatherObject
{
public:
    Vector2 shotInterval{0, 0.2f};  // seconds before each meteor
    Vector2Int shotCount{2, 4};     // meteors of a burst, without the upper end
    Vector2 breakInverval{2, 5};    // seconds after a burst

    Ref<ParticleSystem> particle() const { return particle_; }  // null between showers

    void UpdateObject(float deltaTime) override;

    static void Describe(TypeBuilder<MeteorShower>& t);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    void OnParticleLoaded(GameObject* effect);
    void OnParticleWillUnloaded(GameObject* effect) { particle_ = nullptr; }
    void EmitMeteor(float deltaTime);

    std::optional<WeatherParticleRenderer> renderer;  // from the start on
    Ref<ParticleSystem> particle_;
    int shotNumber = 0;  // left in this burst
    float time = 0;      // seconds until the next step
};

}
