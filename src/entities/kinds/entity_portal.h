/*
 * Declares an entity that has a model but derives straight from Entity, so it gets no movable
 * components.
 */
#pragma once

#include "entities/entity.h"

namespace Draxen::Entites
{

/// A portal, shown by its record.
class EntityPortal : public Entity
{
public:
    using Entity::Entity;

    void CreateViewComponents() override;
    void InitializeViewComponents() override;
    void LoadDefaultResources() override;

    static void Describe(TypeBuilder<EntityPortal>& t);
};

}
