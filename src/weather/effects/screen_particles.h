/*
 * Divides screen effects between a base that controls timing, shelter and emission, and subclasses
 * that supply the placement and the full rate. After Init, an Apply sets the amount and the
 * inherited Update calls both hooks while the effect is on.
 */
#pragma once

#include "weather/effects/particle_renderers.h"
#include "weather/models/rain_model.h"

namespace Draxen::Weather
{

/// Drops or flakes on the screen: an effect right in front of the camera that emits nothing in a shelter.
class ScreenParticles : public ParticleRendererBase
{
public:
    static constexpr float particleDistanceToCamera = 5;

    void Init(const WeatherContext& weatherContext);
    bool Apply(float amount) override;
    bool PrepareParticleResources() override;
    // Takes effect with the next Apply or Update, and only on new particles.
    void OnEnterShelter() { rainShelterStrength = 0; }
    void OnLeaveShelter() { rainShelterStrength = 1; }

protected:
    ScreenParticles(std::string_view path, std::vector<std::string_view> emitterPaths);

    // Called once an instance and a camera are known to exist, so overrides use both without a
    // check.
    virtual void UpdateParticlePosition(const Transform& camera) = 0;
    virtual float FullRate() const = 0;  // of each emitter
    void PlaceBefore(Vector3 eye, const Transform& camera) const;

    const WeatherContext* context = nullptr;

private:
    // Final, so that subclasses can't change the order of placement before rate.
    void UpdateTransform(float deltaTime) final;
    void UpdateParticlesRate() const;

    // Views, not copies: the strings must outlive this object, as literals do.
    std::vector<std::string_view> emitterPaths;
    std::vector<Ref<ParticleSystem>> emitters;
    float particleAmount = 0, rainShelterStrength = 1;
};

/// Their rate depends on the angle between the view and the rain.
class RainScreenParticles : public ScreenParticles
{
public:
    RainScreenParticles();

    using ScreenParticles::Apply;
    // This would hide the base's Apply, which its body calls, without the using line above.
    void Apply(const RainModel& model, float amount);

private:
    void UpdateParticlePosition(const Transform& camera) override;
    float FullRate() const override { return cameraAngleStrength * screenDropRate; }

    Vector3 rainDownDir = Vector3::Down;
    float screenDropRate = 0, screenDropRateBackReduce = 1;
    float cameraAngleStrength = 1;
};

class SnowScreenParticles : public ScreenParticles
{
public:
    static constexpr float screenDropRate = 5;

    SnowScreenParticles();

private:
    void UpdateParticlePosition(const Transform& camera) override;
    // The same from any angle: an amount of 0.5 outside a shelter gives 2.5.
    float FullRate() const override { return screenDropRate; }
};

}
