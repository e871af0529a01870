#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen::Load
{
class EffectItem;
}

namespace Draxen::Game
{

/// One effect of a generator.
class EffectData : public Shared
{
public:
    Held<Load::EffectItem> effectItem;  // what shows it, from the effect cache
};

/// Plays the effects of one owner: an entity, or a character in the interface.
class EffectGenerator : public Shared
{
public:
    int ownerId = 0;

    /// The effect cache brings what it was asked for; none when it couldn't be made.
    void OnEffectItemLoaded(const Held<Load::EffectItem>& item, const Held<EffectData>& effectData);
};

}
