#pragma once

#include "entities/kinds/modelled_entity.h"

namespace Draxen::Entites
{

/// A thing that lies on the ground below its logic position until it is picked up.
class EntityPickupObject : public ModelledEntity
{
public:
    using ModelledEntity::ModelledEntity;

    void PreInitialize() override;
    Ref<Transform> headNode() const override;

    static void Describe(TypeBuilder<EntityPickupObject>& t);
};

}
