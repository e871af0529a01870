#pragma once

#include "entities/movable/movable_entity.h"

namespace Draxen::Entites
{

/// The set-up of the small movable kinds: a motor, and the model of the record without a low shadow.
class ModelledEntity : public MovableEntity
{
public:
    using MovableEntity::MovableEntity;

    void CreateViewComponents() override;
    void InitializeViewComponents() override;
    void LoadDefaultResources() override;
};

}
