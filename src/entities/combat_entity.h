#pragma once

#include "entities/movable_entity.h"

namespace Draxen::Entites
{

/// An entity that carries weapons and plays skills.
class CombatEntity : public MovableEntity
{
public:
    using MovableEntity::MovableEntity;

    virtual void StopFlySound() {}  // TODO(entities): stop the loop and its snapshot
};

}
