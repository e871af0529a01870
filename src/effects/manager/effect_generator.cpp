#include "effects/manager/effect_generator.h"

#include "resources/effect_cache.h"

namespace Draxen::Game
{

void EffectGenerator::OnEffectItemLoaded(const Held<Load::EffectItem>& item, const Held<EffectData>& effectData)
{
    if (item && item->target && effectData) effectData->effectItem = item;
}

}
