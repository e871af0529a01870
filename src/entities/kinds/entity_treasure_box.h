#pragma once

#include "entities/kinds/modelled_entity.h"

namespace Draxen::Entites
{

/// A treasure box, which dissolves once it is open.
class EntityTreasureBox : public ModelledEntity
{
public:
    using ModelledEntity::ModelledEntity;

    void OnEnterOpenedStatus(float delay, float duration);
    Ref<Transform> headNode() const override;

    static void Describe(TypeBuilder<EntityTreasureBox>& t);
};

}
