#pragma once

#include "entities/kinds/modelled_entity.h"

namespace Draxen::Entites
{

/// A model whose skeleton root can carry a box collider.
class EntityBoxCollider : public ModelledEntity
{
public:
    using ModelledEntity::ModelledEntity;

    void RefreshBoxCollider(bool enable);

    static void Describe(TypeBuilder<EntityBoxCollider>& t);

private:
    void OnModelSkeletonLoaded() override { actionSkeletonLoaded(); }
};

}
