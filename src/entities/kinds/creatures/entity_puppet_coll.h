#pragma once

#include "entities/kinds/creatures/entity_puppet.h"

namespace Draxen::Entites
{

/// A character that blocks the way, by a collider and by an obstacle on the navigation mesh.
class EntityPuppetColl : public EntityPuppet
{
public:
    using EntityPuppet::EntityPuppet;

    void SetCapsuleColliderAndObstacle(float offsetX, float offsetZ, float radius, float height);
    void SetBoxColliderAndObstacle(float offsetX, float offsetZ, float sizeX, float sizeZ, float height);

    static void Describe(TypeBuilder<EntityPuppetColl>& t);
};

}
