/*
 * Runs one instance that holds rain, snow and mist as separate particle systems. Init creates it
 * switched off and must come first, because the later steps read the context. Apply switches the
 * whole set and writes the model's settings, scaled by the three amounts. UpdateRuntime then moves
 * the set towards its target point. A system that the template lacks is skipped.
 */
#include "weather/effects/rain_particles.h"

#include "app/const/res_const.h"
#include "host/object/describe.h"
#include "host/particles/particle_renderer.h"
#include "host/particles/particle_system.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/scene/time.h"
#include "weather/effects/particle_renderers.h"
#include "weather/weather_const.h"
#include "weather/weather_context.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

static ParticleValue Between(Vector2 range)
{
    return {range.x, range.y};
}

/// The particles live for a fall of about 60 metres.
static void SetFallSpeed(ParticleSystem& system, Vector2 speed)
{
    // Speeds of 20 and 30 give a typical 26 and a lifetime of about 2.3 seconds, in which the
    // slowest particle falls 46 metres and the fastest 69. A speed of 0 would divide by zero,
    // hence the check below.
    const float typical = Mathx::Lerp(speed.x, speed.y, 0.6f);
    system.main.startSpeed = Between(speed);
    system.main.startLifetime = typical > 0 ? 60 / typical : 0;
}

void RainParticles::Init(const WeatherContext& weatherContext)
{
    context = &weatherContext;
    // A second Init only renews the context.
    if (rainObj) return;
    rainObj =
        WeatherUtils::InstantiateObject(WeatherUtils::LoadResources<GameObject>(ResSceneConst::WEATHER_RAIN_PARTICLE_PATH).Get());
    if (!rainObj) return;

    rain = FindPart<ParticleSystem>(*rainObj, "ALL/rain");
    rainRenderer = FindPart<ParticleRenderer>(*rainObj, "ALL/rain");
    snow = FindPart<ParticleSystem>(*rainObj, "ALL/snow");
    snowRenderer = FindPart<ParticleRenderer>(*rainObj, "ALL/snow");
    mist = FindPart<ParticleSystem>(*rainObj, "ALL/mist");
    rainObj->SetActive(false);
}

void RainParticles::Apply(const RainModel& model, float rainAmount, float snowAmount, float mistAmount)
{
    // One amount above the threshold keeps the whole set active, while a system whose own amount
    // is 0 gets a rate of 0.
    const bool wasPlaying = std::exchange(isPlaying, rainAmount > 0.001f || snowAmount > 0.001f || mistAmount > 0.001f);
    if (!rainObj) return;
    if (isPlaying != wasPlaying) rainObj->SetActive(isPlaying);
    if (!isPlaying) return;

    // The systems are started only when the set comes on, and after it was activated above.
    for (const Ref<ParticleSystem>& system : {rain, snow, mist}) {
        if (system && !wasPlaying) system->Play(false);
    }
    rainObj->transform().SetRotation(model.settings.rotation);
    if (rain) UpdateRain(model.settings, rainAmount);
    if (snow) UpdateSnow(model.settings, snowAmount);
    if (mist) UpdateMist(model.settings, mistAmount);
}

void RainParticles::UpdateRain(const RainSettings& s, float amount) const
{
    SetFallSpeed(*rain, s.rainDropSpeed);
    rain->main.startColor = {s.rainDropColorMin, s.rainDropColorMax};
    // Faster drops live shorter, so the rate grows with the mean speed to keep about as many in
    // the air. A rate of 100 with speeds of 20 and 30 and an amount of 0.5 gives 100 * 2.5 * 0.5 =
    // 125.
    rain->emission.SetRateOverTimeMultiplier(s.rainDropRate * ((s.rainDropSpeed.x + s.rainDropSpeed.y) / 20) * amount);
    rain->velocityOverLifetime.x = rain->velocityOverLifetime.y = Between({-s.rainDropDirDisturb, s.rainDropDirDisturb});
    if (rainRenderer) rainRenderer->lengthScale = s.rainDropLength;
}

void RainParticles::UpdateSnow(const RainSettings& s, float amount) const
{
    SetFallSpeed(*snow, s.snowDropSpeed);
    snow->main.startSize = Between(s.snowDropSize);
    // Unlike that of rain, this rate ignores the speed, so faster snow is also thinner in the air.
    snow->emission.SetRateOverTimeMultiplier(s.snowDropRate * amount);
    if (const Ref<Material> material = WeatherUtils::GetRuntimeSharedMaterial(snowRenderer.Get())) {
        material->SetColor(Ids::TINT_COLOR, s.snowDropColor);
        material->SetFloat(Ids::BRIGHTNESS, s.snowDropBrightness);
    }
}

void RainParticles::UpdateMist(const RainSettings& s, float amount) const
{
    mist->main.startSpeed = Between(s.rainMistSpeed);
    mist->main.startColor = s.rainMistColor;
    mist->main.startSize = Between(s.rainMistSize);
    mist->emission.SetRateOverTimeMultiplier(s.rainMistRate * amount);
}

void RainParticles::UpdateRuntime()
{
    if (!isPlaying) return;
    // The target has to be current before the set is moved towards it.
    UpdateParticlePosition();
    if (rainObj) rainObj->transform().SetPosition(SmoothDampPosition(rainObj->transform().position(), Time::deltaTime));
}

void RainParticles::UpdateParticlePosition()
{
    if (fixedPoint) {
        rainPoint = *fixedPoint;
    } else if (context->camera) {
        // Only the level part of the view counts, so looking partly up or down doesn't bring the
        // rain nearer. Without a camera the last target stays.
        const Vector3 heading = Vector3::ProjectOnPlane(context->camera->transform().forward(), Vector3::Up).Normalized();
        rainPoint = context->cameraPos + heading * rainParticleToCamera;
    }
}

/// A turning camera drags the rain along; one that jumps takes it along at once.
Vector3 RainParticles::SmoothDampPosition(Vector3 pos, float deltaTime)
{
    constexpr float smoothTime = 0.2f;
    // Compares squares, so the limit is about 3.2 units: a gap of 3 gives 9 and is smoothed, a gap
    // of 4 gives 16 and is jumped.
    if ((pos - rainPoint).SquaredLength() > 10) return rainPoint;
    // SmoothDamp keeps its speed in currentVelocity from one frame to the next, which is why that
    // is a member.
    return Vector3::SmoothDamp(pos, rainPoint, currentVelocity, smoothTime, Mathx::Infinity, deltaTime);
}

void PreviewRainPoint::Describe(TypeBuilder<PreviewRainPoint>& t)
{
    t.Name("Draxen.Weather.PreviewRainPoint").Base<Component>();
}

static const Registered<PreviewRainPoint> registered;

}
