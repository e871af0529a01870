/*
 * Registers a component that has no behaviour of its own and only carries a saved time.
 */
#include "effects/components/playback/effect_vanish.h"

#include "host/object/describe.h"

namespace Draxen::Game
{

void EffectVanish::Describe(TypeBuilder<EffectVanish>& t)
{
    t.Name("Draxen.Game.EffectVanish").Base<Component>();
    t.Saved("vanishTime", &EffectVanish::vanishTime);
}

static const Registered<EffectVanish> registered;

}
