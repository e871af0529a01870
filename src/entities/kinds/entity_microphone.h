#pragma once

#include "entities/kinds/modelled_entity.h"

namespace Draxen::Entites
{

/// A microphone. Its model is shifted so that the node "HP_instrument" lies on the entity's pivot.
class EntityMicrophone : public ModelledEntity
{
public:
    using ModelledEntity::ModelledEntity;

    void UpdateModelScale(Vector3 scale) override;

    static void Describe(TypeBuilder<EntityMicrophone>& t);

private:
    void OnModelSkeletonLoaded() override;
    void UpdateModelPos();
};

}
