/*
 * Passes one playback speed to the particle systems and clip states collected from its object,
 * gathering both lists at the first real change and reusing them afterwards.
 */
#include "effects/components/playback/effect_variable_speed.h"

#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/particles/particle_system.h"
#include "host/scene/game_object.h"

namespace Draxen::Utility
{

void EffectVariableSpeed::SetSpeed(float speed)
{
    // The stored speed starts at 1, so a first call with 1 returns here and collects nothing.
    if (Mathx::Approximately(speed, speed_)) return;
    speed_ = speed;
    if (particles.empty() && animations.empty()) {  // with hidden ones, which a higher level of detail may show
        gameObject().Collect(particles, true);
        gameObject().Collect(animations, true);
    }
    for (const Ref<ParticleSystem>& system : particles) {
        if (system) system->main.simulationSpeed = speed;
    }
    // The speed belongs to each state, so a player with three clips gets it three times.
    for (const Ref<ClipPlayer>& player : animations) {
        if (!player) continue;
        for (ClipState& state : player->states()) state.speed = speed;
    }
}

void EffectVariableSpeed::Describe(TypeBuilder<EffectVariableSpeed>& t)
{
    t.Name("Draxen.Utility.EffectVariableSpeed").Base<Component>();
}

static const Registered<EffectVariableSpeed> registered;

}
