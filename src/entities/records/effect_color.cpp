/*
 * Inflates effect colours and particle system names from two separate arrays.
 */
#include "entities/records/effect_color.h"

#include "entities/records/slots.h"

namespace Draxen::Entites
{

void EffectColor::Inflate()
{
    const Slots& slots = *Arrays().effectColorAcc;
    mainColor = slots.GetVector4(1);
    addColor = slots.GetVector4(5);
    fresnelColor = slots.GetVector4(9);
}

void NameList::Inflate()
{
    const Slots& slots = *Arrays().effectParticleNamesAcc;
    // Slot 1 holds the count, so nine names end at slot 10.
    const int count = std::min(slots.GetInt(1), MaxCount);
    names.clear();
    for (int i = 0; i < count; ++i) names.push_back(slots.GetString(2 + i));
}

}
