#pragma once

#include "entities/kinds/entity_sprite.h"

namespace Draxen::Entites
{

/// What characters board and ride on.
class EntityVehicle : public EntitySprite
{
public:
    using EntitySprite::EntitySprite;

    /// Moves to where the logic has put its rider.
    void ProcessOwnerMove(const ActorRenderData& actorRenderData)
    {
        clientWorldData = actorRenderData;
        AddActorPositionFilterData();
    }

    bool copyVehicle = false;  // it takes its rider's positions
};

}
