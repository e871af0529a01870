#include "movement/checks/move_util.h"

#include "entities/movable_entity.h"
#include "host/physics/collision_scene.h"

namespace Draxen::Utility
{

bool MoveUtil::CheckDownRayCast(Entites::MovableEntity* entity, Vector3 pos, RayHit& hit, float rayLength)
{
    // TODO(movement/checks): take the higher of two probes
    const uint32_t layers = entity->isFly ? entity->GetFlyColliderLayer() : entity->GetMoveColliderLayer();
    return CollisionScene::CastRay(Ray(pos, Vector3::Down), hit, rayLength, layers, TriggerRule::Ignore);
}

}
