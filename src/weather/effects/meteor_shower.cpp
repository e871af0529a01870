/*
 * Emits meteors one by one from a particle effect that exists only around a shower. UpdateObject
 * does the frame's work in order: place the instance, switch it on or off, then count down and
 * emit. The renderer creates the instance inside Apply, and its load and unload events set and
 * clear particle_.
 */
#include "weather/effects/meteor_shower.h"

#include "host/object/describe.h"
#include "host/particles/particle_system.h"
#include "host/scene/random.h"
#include "weather/effects/weather_particle.h"
#include "weather/weather_system.h"

namespace Draxen::Weather
{

void MeteorShower::Start()
{
    renderer.emplace();
    renderer->root = &transform();
    renderer->SetParticlePath(prefabPath);
    renderer->onResourcesLoaded.Add(this, &MeteorShower::OnParticleLoaded);
    renderer->onResourcesWillUnload.Add(this, &MeteorShower::OnParticleWillUnloaded);
}

void MeteorShower::OnDestroy()
{
    if (renderer) renderer->ReleaseParticleResources();
    renderer.reset();
}

void MeteorShower::OnParticleLoaded(GameObject* effect)
{
    particle_ = effect->InChildren<ParticleSystem>();
}

void MeteorShower::UpdateObject(float deltaTime)
{
    if (!renderer) return;
    const bool isFiring = WeatherContext::meteorShower > 0;
    if (!isFiring) {  // the last meteors finish their flight
        if (!particle_) return;
        // The release raises the unload event, which nulls particle_, so the following idle frames
        // end at the check above.
        if (particle_->particleCount() == 0) return renderer->ReleaseParticleResources();
    }
    renderer->SetPosition(WeatherSystem::context().cameraPos + transform().position());
    renderer->Apply(WeatherParticle::wonderVisible ? 1 : 0);
    if (!particle_) return;
    if (isFiring) EmitMeteor(deltaTime);
    renderer->Update(deltaTime);
}

void MeteorShower::EmitMeteor(float deltaTime)
{
    time -= deltaTime;
    if (time > 0) return;
    bool burstIsOver = false;
    // A burst's first step only draws its size and waits a shotInterval. With a draw of 2, the
    // next two steps emit a meteor each, and the second brings shotNumber to 0 and waits a
    // breakInverval instead.
    if (shotNumber < 1) {
        shotNumber = Random::Range(shotCount.x, shotCount.y);
    } else {
        particle_->Emit(1);
        burstIsOver = --shotNumber == 0;
    }
    const Vector2 wait = burstIsOver ? breakInverval : shotInterval;
    time = Random::Range(wait.x, wait.y);
}

void MeteorShower::Describe(TypeBuilder<MeteorShower>& t)
{
    t.Name("Draxen.Weather.MeteorShower").Base<WeatherObject>();
    t.Saved("shotInterval", &MeteorShower::shotInterval);
    t.Saved("shotCount", &MeteorShower::shotCount);
    t.Saved("breakInverval", &MeteorShower::breakInverval);
}

static const Registered<MeteorShower> registered;

}
