#pragma once

#include "entities/combat_entity.h"

namespace Draxen::Entites
{

/// The character of a player.
class EntityPlayer : public CombatEntity
{
public:
    using CombatEntity::CombatEntity;

    bool isPlayer() const override { return true; }
    void UpdateRideAnimSpeed() {}  // TODO(entities/player): tell the model view
};

}
