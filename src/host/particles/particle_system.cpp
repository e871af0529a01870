/*
 * Simulates particles: they are born from rates, distance travelled and bursts, then fly, turn and
 * age until their lifetime runs out. UpdateAll adds frame time to `waiting`, and CatchUp spends it
 * in one step through Advance, which moves the living first and then emits what is due. Methods
 * that read or change the particles or the state catch up first, or old time would be applied to
 * new conditions; bounds() widens its last result instead. New particles are appended, and
 * MakeRoom clears space from the front, where the oldest are.
 */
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
static constexpr float LongestWait = 0.25f, Gravity = 9.81f;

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
        // Time that waited belongs to the old state: a stopped system spends it on ageing its
        // particles and a paused one drops it, so neither emits for it once it plays.
        system.CatchUp();
        if (system.state_ == ParticleState::Playing || !system.IsActiveAndEnabled()) return;
        // Movement while it was paused or stopped must not count as distance travelled, or
        // rateOverDistance would emit for the whole jump at once.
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
        // state() catches up first, so time before the pause is still played. A stopped system is
        // left alone, and its particles go on ageing.
        if (system.state() == ParticleState::Playing) system.state_ = ParticleState::Paused;
    });
}

void ParticleSystem::Stop(bool withChildren, bool clear)
{
    Each(withChildren, [clear](ParticleSystem& system) {
        system.CatchUp();
        system.state_ = ParticleState::Stopped;
        if (clear) system.RemoveAll();
    });
}

void ParticleSystem::Clear(bool withChildren)
{
    Each(withChildren, [](ParticleSystem& system) {
        system.CatchUp();
        system.RemoveAll();
        system.lastPosition = system.transform().position();  // nothing comes for a jump that it is cleared after
    });
}

void ParticleSystem::RemoveAll()
{
    particles.clear();
    areBoundsStale = true;
}

Bounds ParticleSystem::bounds()
{
    if (particles.empty()) return {main.worldSpace ? transform().position() : Vector3::Zero, {}};
    // The box is rebuilt only after the particles have changed. There is no catching up here, so
    // that asking in each frame doesn't undo the waiting; the widening below stands for the time
    // still outstanding.
    if (std::exchange(areBoundsStale, false)) {
        seen = {particles.front().position, {}};
        float largest = 0, squared = 0;
        for (const Particle& particle : particles) {
            seen.Include(particle.position);
            largest = std::max({largest, particle.startSize.x, particle.startSize.y, particle.startSize.z});
            squared = std::max(squared, particle.velocity.SquaredLength());
        }
        seen.Expand(largest);
        fastest = std::sqrt(squared);
    }
    Bounds now = seen;
    now.Expand(2 * fastest * waiting);
    return now;
}

int ParticleSystem::ReadParticles(std::span<Particle> to)
{
    const std::span<const Particle> all = living().first(std::min(to.size(), living().size()));
    std::copy(all.begin(), all.end(), to.begin());
    return static_cast<int>(all.size());
}

void ParticleSystem::WriteParticles(std::span<const Particle> from)
{
    // Without this, time from before the call would move and age the new particles at the next
    // step.
    CatchUp();
    particles.assign(from.begin(), from.end());
    areBoundsStale = true;
}

float ParticleSystem::AgeOf(const Particle& particle)
{
    // A lifetime of 4 with 1 remaining gives 1 - 1 / 4 = 0.75. The clamp matters for particles
    // kept past their end by PauseUntilReplaced, whose remaining time may be below 0.
    return particle.startLifetime > 0 ? Mathx::Clamp01(1 - particle.remainingLifetime / particle.startLifetime) : 0;
}

Color ParticleSystem::ColorOf(const Particle& particle) const
{
    if (!colorOverLifetime.enabled) return particle.startColor;
    return particle.startColor * colorOverLifetime.color.Evaluate(AgeOf(particle), particle.chance);
}

Vector3 ParticleSystem::SizeOf(const Particle& particle) const
{
    if (!sizeOverLifetime.enabled) return particle.startSize;
    return particle.startSize * sizeOverLifetime.size.Evaluate(AgeOf(particle), particle.chance);
}

Vector3 ParticleSystem::VelocityOf(const Particle& particle, float age) const
{
    const auto& [isOn, x, y, z] = velocityOverLifetime;
    if (!isOn) return particle.velocity;
    const float chance = particle.chance;
    return particle.velocity + Vector3{x.Evaluate(age, chance), y.Evaluate(age, chance), z.Evaluate(age, chance)};
}

Vector3 ParticleSystem::PlaceBefore(const Particle& particle, float seconds) const
{
    Particle earlier = particle;
    // Runs Move backwards on a copy, no further than its birth: with a lifetime of 5, 4.5
    // remaining and 1 second asked for, it goes back 0.5.
    Move(earlier, -std::clamp(particle.startLifetime - particle.remainingLifetime, 0.0f, std::max(seconds, 0.0f)));
    return earlier.position;
}

// ---- emission

/// Every system has numbers of its own, so that others don't disturb it.
float ParticleSystem::Chance()
{
    random = random * 1664525 + 1013904223;
    // The low 8 bits, the least random ones of such a generator, are dropped; the other 24 fit a
    // float exactly and give 0 to 1, both ends included.
    return static_cast<float>(random >> 8) / 16777215.0f;
}

void ParticleSystem::Emit(const EmitParams& params, int count)
{
    if (!IsActiveAndEnabled()) return;
    CatchUp();
    count = MakeRoom(count);
    for (int i = 0; i < count; ++i) Add(params);
}

/// Returns how many there is room for, in the end.
int ParticleSystem::MakeRoom(int count)
{
    const int most = std::clamp(main.maxParticles, 0, MostParticles);
    count = std::clamp(count, 0, most);
    // With room for 100, 90 living and 20 wanted, the surplus is 10: without a ring buffer 10 may
    // come, with one the 10 oldest go and all 20 come. As count is at most `most`, the surplus
    // can't exceed the number living, which keeps the erase in range.
    const int surplus = static_cast<int>(particles.size()) + count - most;
    if (count == 0 || surplus <= 0) return count;
    if (main.ringBufferMode == RingBufferMode::Disabled) return std::max(count - surplus, 0);
    particles.erase(particles.begin(), particles.begin() + surplus);
    return count;
}

/// Leaves the fraction in `amount`. The particles have come one after the other within the last `seconds`.
void ParticleSystem::EmitWhole(float& amount, float seconds)
{
    if (!std::isfinite(amount)) amount = 0;
    if (amount < 1) return;
    const int count = MakeRoom(Mathx::FloorToInt(amount));
    // The whole part goes even when there was no room, so refused particles aren't made up for
    // later.
    amount -= std::floor(amount);
    // Three particles over 0.3 seconds get ages of 0.2, 0.1 and 0, the oldest first as the order
    // of the vector needs.
    for (int i = 0; i < count; ++i) AddEarlier(seconds * static_cast<float>(count - i - 1) / static_cast<float>(count));
}

/// One that has already lived for so long.
void ParticleSystem::AddEarlier(float seconds)
{
    Add({});
    // Add places it where the system is now, but in the world it has to start where the system was
    // then. In local space the particles travel with the system, so there is nothing to take back.
    if (main.worldSpace) particles.back().position -= pace * seconds;
    Move(particles.back(), seconds);
    if (particles.back().remainingLifetime <= 0 && main.ringBufferMode == RingBufferMode::Disabled) particles.pop_back();
}

/// Where a new particle starts and where it flies, in the space of the system.
void ParticleSystem::FindStart(Vector3& place, Vector3& direction)
{
    direction = Vector3::Forward;
    if (!shape.enabled) return;
    const Quaternion turn = Quaternion::Euler(shape.rotation);
    switch (shape.kind) {
        case ParticleShape::Cone: {
            // The root spreads the points evenly over the disc; a plain chance would crowd them at
            // the centre.
            const float around = Chance() * 2 * Mathx::Pi, away = std::sqrt(Chance());
            const Vector3 out{std::cos(around) * away, std::sin(around) * away, 0};
            place = out * shape.radius;
            // The tilt grows with the distance from the axis: at an angle of 45 a point halfway
            // out gets a slope of 0.5, one on the rim 1. The limit of 89 keeps the tangent finite.
            direction += out * std::tan(Mathx::Clamp(shape.angle, 0, 89) * Mathx::DegreesToRadians);
            break;
        }
        case ParticleShape::Box:
            place = Vector3::Scale(Vector3{Chance(), Chance(), Chance()} - Vector3::One * 0.5f, shape.size);
            break;
        default: {
            // An even height and an even turn cover the surface of the sphere evenly, and the cube
            // root does the same for its volume.
            const float height = Chance() * 2 - 1, around = Chance() * 2 * Mathx::Pi, away = std::cbrt(Chance());
            const float flat = std::sqrt(std::max(1 - height * height, 0.0f));
            direction = {flat * std::cos(around), flat * std::sin(around), height};
            place = direction * (shape.radius * away);
        }
    }
    place = shape.position + turn * place;
    direction = turn * direction.Normalized();
}

void ParticleSystem::Add(const EmitParams& params)
{
    const float when = time_ / Duration();
    Particle particle;
    particle.chance = Chance();

    Vector3 start, out;
    FindStart(start, out);
    if (main.worldSpace) {
        out = transform().TransformVector(out);
        start = transform().TransformVector(start);
    }
    if (params.position)
        particle.position = *params.position + (params.applyShapeToPosition ? start : Vector3::Zero);
    else
        particle.position = main.worldSpace ? transform().position() + start : start;
    // value_or has its argument evaluated even if the script gave a value, so a given velocity
    // doesn't shift the random numbers drawn after it.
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
    areBoundsStale = true;
}

// ---- time

void ParticleSystem::UpdateAll()
{
    const auto update = [](ParticleSystem* system) {
        system->waiting += Time::deltaTime * system->main.simulationSpeed;
        // Those that leave particles behind in the world need to know the whole way.
        if (system->main.worldSpace || system->waiting >= LongestWait) system->CatchUp();
    };
    WalkAhead(all, update, [](const ParticleSystem* system) { Prefetch(&system->waiting); });
}

void ParticleSystem::CatchUp()
{
    if (waiting != 0) Advance(std::exchange(waiting, 0.0f));
}

void ParticleSystem::Advance(float seconds)
{
    if (state_ == ParticleState::Paused || !(seconds > 0)) return;
    // Moving comes before emitting, as AddEarlier already gives new particles their share of the
    // step and they would fly it twice.
    if (!particles.empty()) {
        for (Particle& particle : particles) Move(particle, seconds);
        // Under PauseUntilReplaced the dead stay, held still by the first test in Move, until
        // MakeRoom pushes them out.
        if (main.ringBufferMode != RingBufferMode::PauseUntilReplaced)
            std::erase_if(particles, [](const Particle& particle) { return particle.remainingLifetime <= 0; });
        areBoundsStale = true;
    }
    if (state_ == ParticleState::Playing) EmitDue(seconds);
}

void ParticleSystem::Move(Particle& particle, float seconds) const
{
    if (particle.remainingLifetime <= 0) return;
    Vector3 fall = Vector3::Down * (main.gravity * Gravity * seconds);
    if (main.gravity != 0 && !main.worldSpace) fall = transform().InverseTransformDirection(fall);
    // Curves are read at the age in the middle of the step: a lifetime of 2 with 2 remaining and a
    // step of 1 gives 1 - 1.5 / 2 = 0.25.
    const float halfway = 1 - (particle.remainingLifetime - seconds / 2) / particle.startLifetime;
    // Adding half the gain in speed makes the fall exact for long steps too: from rest, 1 second
    // at a gravity of 1 falls 4.905 and ends at a speed of 9.81.
    particle.position += (VelocityOf(particle, halfway) + fall / 2) * seconds;
    particle.velocity += fall;
    particle.rotation += particle.angularVelocity * seconds;
    if (rotationOverLifetime.enabled) {
        const float turn = rotationOverLifetime.z.Evaluate(halfway, particle.chance) * Mathx::RadiansToDegrees * seconds;
        // The fraction of chance * 97 serves as a second number drawn from the first, so the
        // direction holds for life without a field of its own. With flipRotation at 0 none turn
        // the other way.
        particle.rotation.z += Mathx::Repeat(particle.chance * 97, 1) < main.flipRotation ? -turn : turn;
    }
    particle.remainingLifetime -= seconds;
}

void ParticleSystem::EmitDue(float seconds)
{
    const float duration = Duration();
    // A system that doesn't loop goes on Playing after its duration until its last particle is
    // gone, and only then stops.
    if (!main.loop && time_ >= duration) {
        if (particles.empty()) state_ = ParticleState::Stopped;
        return;
    }
    const Vector3 position = transform().position();
    if (time_ == 0) lastPosition = position;  // it may have been put there since it began
    // AddEarlier needs the pace of this step, so it is set before anything is emitted and before
    // lastPosition moves on.
    pace = (position - lastPosition) / seconds;
    if (emission.enabled && position != lastPosition) {
        dueByDistance +=
            emission.rateOverDistance.Evaluate(time_ / duration, Chance()) * Vector3::Distance(position, lastPosition);
        EmitWhole(dueByDistance, seconds);
    }
    lastPosition = position;

    // With a looping duration of 1, time_ at 0.9 and 0.3 seconds to spend, the first pass emits
    // from 0.9 to 1 and the second from 0 to 0.2. While seconds remain, time_ becomes the duration
    // itself, not a sum that rounding could leave just below it. What MostRounds cuts off is
    // dropped.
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
    EmitWhole(due, to - from);
    for (const ParticleBurst& burst : emission.bursts) {
        const float interval = std::max(burst.interval, 0.01f);
        // Starts near `from` instead of counting up from 0: with a burst time of 0, an interval of
        // 0.5 and a span from 0.9 to 1.1, first is 1; its 0.5 is skipped and cycle 2 fires at 1.0.
        const int64_t first = std::max(Mathx::FloorToInt((from - burst.time) / interval), 0);
        for (int64_t cycle = first; cycle < first + MostBurstCycles && (burst.cycles == 0 || cycle < burst.cycles); ++cycle) {
            const float at = burst.time + static_cast<float>(cycle) * interval;
            // A span includes its start but not its end, so a burst on the border of two steps
            // fires once.
            if (at >= to) break;
            if (at < from) continue;
            const int count = MakeRoom(Mathx::RoundToInt(burst.count.Evaluate(when, Chance())));
            for (int i = 0; i < count; ++i) AddEarlier(to - at);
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
    t.Saved("sizeOverLifetime", &ParticleSystem::sizeOverLifetime);
    t.Saved("rotationOverLifetime", &ParticleSystem::rotationOverLifetime);
    t.Saved("velocityOverLifetime", &ParticleSystem::velocityOverLifetime);
    t.Saved("textureSheet", &ParticleSystem::textureSheet);
    t.Saved("trails", &ParticleSystem::trails);
    t.Saved("customData", &ParticleSystem::customData);
    t.Saved("randomSeed", &ParticleSystem::randomSeed);
    t.Saved("autoRandomSeed", &ParticleSystem::autoRandomSeed);
    t.Property("state", &ParticleSystem::state, nullptr);
    t.Property("particleCount", &ParticleSystem::particleCount, nullptr);
    // The defaults repeat those in the header, since a pointer to a method doesn't carry them;
    // change both together.
    t.Method("Play", &ParticleSystem::Play, {Value::Of(true)});
    t.Method("Pause", &ParticleSystem::Pause, {Value::Of(true)});
    t.Method("Stop", &ParticleSystem::Stop, {Value::Of(true), Value::Of(false)});
    t.Method("Clear", &ParticleSystem::Clear, {Value::Of(true)});
    t.Method("Emit", Overload<void(int)>(&ParticleSystem::Emit));
}

static const Registered<ParticleSystem> registered;

static const int particlesHook = FrameLoop::AddHook(FramePoint::BeforeRender, -20, &ParticleSystem::UpdateAll);

}
