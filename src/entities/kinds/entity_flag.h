#pragma once

#include "entities/kinds/modelled_entity.h"

namespace Draxen::Entites
{

/// A flag, which falls to the ground once its skeleton is there.
class EntityFlag : public ModelledEntity
{
public:
    using ModelledEntity::ModelledEntity;

    static void Describe(TypeBuilder<EntityFlag>& t);

private:
    void OnModelSkeletonLoaded() override;
};

}
