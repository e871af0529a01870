#pragma once

#include "entities/movable/movable_entity.h"

namespace Draxen::Entites
{

/// What a group of monsters follows. It has no model.
class EntityMonsterLeader : public MovableEntity
{
public:
    using MovableEntity::MovableEntity;

    void CreateViewComponents() override { CreateDefaultMovableComponents(); }
    void InitializeViewComponents() override { InitDefaultMovableComponents(); }

    static void Describe(TypeBuilder<EntityMonsterLeader>& t);
};

}
