#pragma once

#include "entities/combat_entity.h"

namespace Draxen::Entites
{

/// A character that no player controls.
class EntitySprite : public CombatEntity
{
public:
    using CombatEntity::CombatEntity;
};

}
