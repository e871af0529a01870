#pragma once

#include "host/object/ref.h"
#include "host/scene/component.h"
#include "weather/models/rain_model.h"
#include "weather/names.h"

#include <optional>

namespace Draxen::Weather
{

/// One set of falling rain, snow and mist. It stands ahead of the camera, or at a fixed point such as a window.
class RainParticles
{
public:
    static constexpr float rainParticleToCamera = 24;

    void Init(const WeatherContext& weatherContext);  // without its template, the set stays empty
    void Apply(const RainModel& model, float rainAmount, float snowAmount, float mistAmount);
    void SetRainPosition(std::optional<Vector3> point) { fixedPoint = point; }  // nothing: follow the camera
    void UpdateRuntime();

private:
    void UpdateRain(const RainSettings& s, float amount) const;
    void UpdateSnow(const RainSettings& s, float amount) const;
    void UpdateMist(const RainSettings& s, float amount) const;
    void UpdateParticlePosition();
    Vector3 SmoothDampPosition(Vector3 pos, float deltaTime);

    const WeatherContext* context = nullptr;
    Ref<GameObject> rainObj;
    Ref<ParticleSystem> rain, snow, mist;
    Ref<ParticleRenderer> rainRenderer, snowRenderer;
    bool isPlaying = false;
    std::optional<Vector3> fixedPoint;
    Vector3 rainPoint;  // where it is heading
    Vector3 currentVelocity;
};

/// Marks a window of an interior for the authoring tools. In the game it does nothing.
class PreviewRainPoint : public Component
{
public:
    static void Describe(TypeBuilder<PreviewRainPoint>& t);
};

}
