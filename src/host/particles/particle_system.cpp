#include "host/particles/particle_system.h"

#include "host/object/describe.h"
#include "host/object/prefetch.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

#include <algorithm>

namespace host
{

// Rates, speeds and counts come from content. These keep the work of one frame finite.
static constexpr int MostParticles = 100'000, MostRounds = 100, MostBurstCycles = 100;

void ParticleSystem::OnEnable()
{
    all.push_back(this);
    if (main.autoPlay) Play(false);
}

void ParticleSystem::OnDisable()
{
    std::erase(all, this);
    Stop(false, true);
}

template <class F>
void ParticleSystem::Each(bool withChildren, F&& act)
{
    act(*this);
    if (!withChildren) return;
    std::vector<Ref<ParticleSystem>> systems;
    gameObject().Collect(systems, true);
    for (const Ref<ParticleSystem>& system : systems) {
        if (system.Get() != this) act(*system);
    }
}

void ParticleSystem::Play(bool withChildren)
{
    Each(withChildren, [](ParticleSystem& system) {
        if (system.state_ == ParticleState::Playing || !system.IsActiveAndEnabled()) return;
        system.lastPosition = system.transform().position();
        if (system.state_ == ParticleState::Stopped) {
            system.time_ = system.due = system.dueByDistance = 0;
            const uint32_t seed = system.autoRandomSeed ? static_cast<uint32_t>(system.Id()) : system.randomSeed;
            system.random = seed * 2654435761u + 1;
        }
        system.state_ = ParticleState::Playing;
    });
}

void ParticleSystem::Pause(bool withChildren)
{
    Each(withChildren, [](ParticleSystem& system) {
        if (system.state_ == ParticleState::Playing) system.state_ = ParticleState::Paused;
    });
}

void ParticleSystem::Stop(bool withChildren, bool clear)
{
    Each(withChildren, [clear](ParticleSystem& system) {
        system.state_ = ParticleState::Stopped;
        if (clear) system.particles.clear();
    });
}

void ParticleSystem::Clear(bool withChildren)
{
    Each(withChildren, [](ParticleSystem& system) { system.particles.clear(); });
}

Bounds ParticleSystem::bounds() const
{
    if (particles.empty()) return {main.worldSpace ? transform().position() : Vector3::Zero, {}};
    Bounds all{particles.front().position, {}};
    float largest = 0;
    for (const Particle& particle : particles) {
        all.Include(particle.position);
        largest = std::max({largest, particle.startSize.x, particle.startSize.y, particle.startSize.z});
    }
    all.Expand(largest);
    return all;
}

int ParticleSystem::ReadParticles(std::span<Particle> to) const
{
    const size_t count = std::min(to.size(), particles.size());
    std::copy_n(particles.begin(), count, to.begin());
    return static_cast<int>(count);
}

void ParticleSystem::WriteParticles(std::span<const Particle> from)
{
    particles.assign(from.begin(), from.end());
}

Color ParticleSystem::ColorOf(const Particle& particle) const
{
    if (!colorOverLifetime.enabled || particle.startLifetime <= 0) return particle.startColor;
    const float age = 1 - particle.remainingLifetime / particle.startLifetime;
    return particle.startColor * colorOverLifetime.color.Evaluate(age, particle.chance);
}

// ---- emission

/// Every system has numbers of its own, so that others don't disturb it.
float ParticleSystem::Chance()
{
    random = random * 1664525 + 1013904223;
    return static_cast<float>(random >> 8) / 16777215.0f;
}

void ParticleSystem::Emit(const EmitParams& params, int count)
{
    if (!IsActiveAndEnabled()) return;
    const int most = std::clamp(main.maxParticles, 0, MostParticles);
    count = std::clamp(count, 0, most);
    if (const int surplus = static_cast<int>(particles.size()) + count - most; count > 0 && surplus > 0) {
        if (main.ringBufferMode == RingBufferMode::Disabled)
            count -= surplus;
        else
            particles.erase(particles.begin(), particles.begin() + surplus);
    }
    for (int i = 0; i < count; ++i) Add(params);
}

/// Leaves the fraction in `amount`.
void ParticleSystem::EmitWhole(float& amount)
{
    if (!std::isfinite(amount)) amount = 0;
    if (amount < 1) return;
    Emit(Mathx::FloorToInt(amount));
    amount -= std::floor(amount);
}

void ParticleSystem::Add(const EmitParams& params)
{
    const float when = time_ / Duration();
    Particle particle;
    particle.chance = Chance();

    Vector3 out = Vector3::Forward;
    Vector3 start;
    if (shape.enabled) {
        const float height = Chance() * 2 - 1, angle = Chance() * 2 * Mathx::Pi, away = std::cbrt(Chance());
        const float flat = std::sqrt(std::max(1 - height * height, 0.0f));
        const Quaternion turn = Quaternion::Euler(shape.rotation);
        out = turn * Vector3{flat * std::cos(angle), flat * std::sin(angle), height};
        start = shape.position + out * (shape.radius * away);
    }
    if (main.worldSpace) {
        out = transform().TransformDirection(out);
        start = transform().TransformVector(start);
    }
    if (params.position)
        particle.position = *params.position + (params.applyShapeToPosition ? start : Vector3::Zero);
    else
        particle.position = main.worldSpace ? transform().position() + start : start;
    particle.velocity = params.velocity.value_or(out * main.startSpeed.Evaluate(when, Chance()));
    particle.rotation.z = params.rotation.value_or(main.startRotation.Evaluate(when, Chance()) * Mathx::RadiansToDegrees);
    if (main.startRotation3D && !params.rotation) {
        particle.rotation.x = main.startRotationX.Evaluate(when, Chance()) * Mathx::RadiansToDegrees;
        particle.rotation.y = main.startRotationY.Evaluate(when, Chance()) * Mathx::RadiansToDegrees;
    }
    if (params.rotation3D) particle.rotation = *params.rotation3D;
    const float size = main.startSize.Evaluate(when, Chance());
    particle.startSize = Vector3::One * params.startSize.value_or(size);
    if (main.startSize3D && !params.startSize)
        particle.startSize = {size, main.startSizeY.Evaluate(when, Chance()), main.startSizeZ.Evaluate(when, Chance())};
    if (params.startSize3D) particle.startSize = *params.startSize3D;
    particle.startColor = params.startColor.value_or(main.startColor.Evaluate(when, Chance()));
    particle.startLifetime = params.startLifetime.value_or(main.startLifetime.Evaluate(when, Chance()));
    particle.remainingLifetime = particle.startLifetime;
    particles.push_back(particle);
}

// ---- time

void ParticleSystem::UpdateAll()
{
    const auto prepare = [](const ParticleSystem* system) {
        Prefetch(system);
        Prefetch(&system->transform());
    };
    WalkAhead(all, prepare, [](ParticleSystem* system) { system->Advance(Time::deltaTime * system->main.simulationSpeed); });
}

void ParticleSystem::Advance(float seconds)
{
    if (state_ == ParticleState::Paused || !(seconds > 0)) return;
    if (!particles.empty()) Age(seconds);
    if (state_ == ParticleState::Playing) EmitDue(seconds);
}

void ParticleSystem::Age(float seconds)
{
    for (Particle& particle : particles) {
        if (particle.remainingLifetime <= 0) continue;
        Vector3 velocity = particle.velocity;
        if (velocityOverLifetime.enabled) {
            const float age = 1 - particle.remainingLifetime / particle.startLifetime;
            velocity +=
                {velocityOverLifetime.x.Evaluate(age, particle.chance), velocityOverLifetime.y.Evaluate(age, particle.chance),
                 velocityOverLifetime.z.Evaluate(age, particle.chance)};
        }
        particle.position += velocity * seconds;
        particle.rotation += particle.angularVelocity * seconds;
        particle.remainingLifetime -= seconds;
    }
    if (main.ringBufferMode == RingBufferMode::PauseUntilReplaced) return;
    std::erase_if(particles, [](const Particle& particle) { return particle.remainingLifetime <= 0; });
}

void ParticleSystem::EmitDue(float seconds)
{
    const float duration = Duration();
    if (!main.loop && time_ >= duration) {
        if (particles.empty()) state_ = ParticleState::Stopped;
        return;
    }
    const Vector3 position = transform().position();
    if (emission.enabled && position != lastPosition) {
        dueByDistance +=
            emission.rateOverDistance.Evaluate(time_ / duration, Chance()) * Vector3::Distance(position, lastPosition);
        EmitWhole(dueByDistance);
    }
    lastPosition = position;

    for (int round = 0; round < MostRounds && seconds > 0 && (main.loop || time_ < duration); ++round) {
        const float from = time_ < duration ? time_ : 0;  // the next round
        const float now = std::min(seconds, duration - from);
        seconds -= now;
        time_ = seconds > 0 ? duration : from + now;
        if (emission.enabled) EmitBetween(from, time_);
    }
}

void ParticleSystem::EmitBetween(float from, float to)
{
    const float when = from / Duration();
    due += emission.rateOverTime.Evaluate(when, Chance()) * (to - from);
    EmitWhole(due);
    for (const ParticleBurst& burst : emission.bursts) {
        const float interval = std::max(burst.interval, 0.01f);
        const int64_t first = std::max(Mathx::FloorToInt((from - burst.time) / interval), 0);
        for (int64_t cycle = first; cycle < first + MostBurstCycles && (burst.cycles == 0 || cycle < burst.cycles); ++cycle) {
            const float at = burst.time + static_cast<float>(cycle) * interval;
            if (at >= to) break;
            if (at >= from) Emit(Mathx::RoundToInt(burst.count.Evaluate(when, Chance())));
        }
    }
}

void ParticleSystem::Describe(TypeBuilder<ParticleSystem>& t)
{
    t.Name("Host.ParticleSystem").Base<Component>().RunsWhileEditing();
    t.Saved("main", &ParticleSystem::main);
    t.Saved("emission", &ParticleSystem::emission);
    t.Saved("shape", &ParticleSystem::shape);
    t.Saved("colorOverLifetime", &ParticleSystem::colorOverLifetime);
    t.Saved("velocityOverLifetime", &ParticleSystem::velocityOverLifetime);
    t.Saved("customData", &ParticleSystem::customData);
    t.Saved("randomSeed", &ParticleSystem::randomSeed);
    t.Saved("autoRandomSeed", &ParticleSystem::autoRandomSeed);
    t.Property("state", &ParticleSystem::state, nullptr);
    t.Property("particleCount", &ParticleSystem::particleCount, nullptr);
    t.Method("Play", &ParticleSystem::Play, {Value::Of(true)});
    t.Method("Pause", &ParticleSystem::Pause, {Value::Of(true)});
    t.Method("Stop", &ParticleSystem::Stop, {Value::Of(true), Value::Of(false)});
    t.Method("Clear", &ParticleSystem::Clear, {Value::Of(true)});
    t.Method("Emit", Overload<void(int)>(&ParticleSystem::Emit));
}

static const Registered<ParticleSystem> registered;

static const int hook = FrameLoop::AddHook(FramePoint::BeforeRender, -20, &ParticleSystem::UpdateAll);

}
