/*
 * Keeps an effect in front of the camera and sets how much it emits. Apply stores the amount and
 * lets the base create or switch the instance; Update then places it and renews the rate through
 * UpdateTransform. Init has to come before both, because it supplies the parent and the context.
 */
#include "weather/effects/screen_particles.h"

#include "app/const/res_const.h"
#include "host/particles/particle_system.h"
#include "host/render/camera.h"
#include "weather/weather_context.h"

namespace Draxen::Weather
{

ScreenParticles::ScreenParticles(std::string_view path, std::vector<std::string_view> emitterPaths)
    : emitterPaths(std::move(emitterPaths))
{
    // Only stores the path. Nothing is loaded until an Apply wants the effect on.
    SetParticlePath(path);
}

void ScreenParticles::Init(const WeatherContext& weatherContext)
{
    context = &weatherContext;
    root = context->root;
}

bool ScreenParticles::Apply(float amount)
{
    particleAmount = amount;
    if (!ParticleRendererBase::Apply(amount)) return false;
    // Lets a new amount act at once instead of at the next Update.
    UpdateParticlesRate();
    return true;
}

bool ScreenParticles::PrepareParticleResources()
{
    if (!ParticleRendererBase::PrepareParticleResources()) return false;
    emitters.clear();
    // A path that isn't found leaves a null entry, which the rate update skips.
    for (const std::string_view path : emitterPaths) emitters.push_back(FindPart<ParticleSystem>(*particleObj, path));
    return true;
}

void ScreenParticles::UpdateTransform(float deltaTime)
{
    if (!particleObj) return;
    // The position comes first, because for rain it also sets the cameraAngleStrength that
    // FullRate reads next.
    if (context->camera) UpdateParticlePosition(context->camera->transform());
    UpdateParticlesRate();
}

void ScreenParticles::UpdateParticlesRate() const
{
    for (const Ref<ParticleSystem>& emitter : emitters) {
        // Each emitter gets the whole product: an amount of 0.5 and a full rate of 20 give 10 in
        // the open and 0 in a shelter.
        if (emitter) emitter->emission.SetRateOverTimeMultiplier(particleAmount * rainShelterStrength * FullRate());
    }
}

void ScreenParticles::PlaceBefore(Vector3 eye, const Transform& camera) const
{
    // Needs an instance, which UpdateTransform checks for.
    particleObj->transform().SetPositionAndRotation(eye + camera.forward() * particleDistanceToCamera, camera.rotation());
}

RainScreenParticles::RainScreenParticles()
    : ScreenParticles(ResSceneConst::WEATHER_RAIN_SCREEN_PARTICLE_PATH, {"ALL/flow0", "ALL/flow1"})
{}

void RainScreenParticles::Apply(const RainModel& model, float amount)
{
    rainDownDir = model.settings.rotation * Vector3::Down;
    screenDropRate = model.settings.screenDropRate;
    screenDropRateBackReduce = model.settings.screenDropRateBackReduce;
    // Comes last, since it works out the rates from the settings stored above.
    Apply(amount);
}

void RainScreenParticles::UpdateParticlePosition(const Transform& camera)
{
    PlaceBefore(camera.position(), camera);
    const float against = 0.5f - 0.5f * Vector3::Dot(camera.forward(), rainDownDir);
    cameraAngleStrength = Mathx::Lerp(1, screenDropRateBackReduce, against);
}

SnowScreenParticles::SnowScreenParticles() : ScreenParticles(ResSceneConst::WEATHER_SNOW_SCREEN_PARTICLE_PATH, {"ALL/flow1"}) {}

void SnowScreenParticles::UpdateParticlePosition(const Transform& camera)
{
    PlaceBefore(context->cameraPos, camera);
}

}
