#pragma once

#include "effects/manager/effect_appearance_lod_type.h"
#include "entities/names.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen::Game
{

/// Asks the scripts which effects belong to a part, a decoration or a weapon.
class AppearanceEffects
{
public:
    using Items = std::vector<Held<Entites::EffectItemInfo>>;

    static Items OfAppearance(std::string_view effectName, int appearanceId, bool isPart, EffectAppearanceLODType lodType);
    static Items OfWeapon(int baseEffectId, int effectSlotId, uint32_t entityId);
    static Items OfAnimation(int effectKey, int appearanceId);

    /// Plays them all under one new id, which it returns; -1 without items.
    static int PlayAsOne(EffectGenerator& generator, std::string_view key, const Items& items);
};

}
