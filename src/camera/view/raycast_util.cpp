/*
 * Guards the collision scene's casts against rays without a direction and turns their results into
 * camera distances. `Linecast` goes through `Raycast`, so two equal end points hit nothing.
 */
#include "camera/view/raycast_util.h"

#include "host/physics/collision_scene.h"

namespace Draxen::Game
{

bool RaycastUtil::Raycast(Vector3 origin, Vector3 direction, RayHit& hitInfo, float maxDistance, int layerMask)
{
    const Ray ray(origin, direction);
    return ray.direction != Vector3::Zero && CollisionScene::CastRay(ray, hitInfo, maxDistance, static_cast<uint32_t>(layerMask));
}

bool RaycastUtil::Linecast(Vector3 from, Vector3 to, RayHit& hitInfo, int layerMask)
{
    return Raycast(from, to - from, hitInfo, (to - from).Length(), layerMask);
}

bool RaycastUtil::SphereCast(Vector3 origin, float radius, Vector3 direction, RayHit& hitInfo, float maxDistance, int layerMask)
{
    const Ray ray(origin, direction);
    const auto layers = static_cast<uint32_t>(layerMask);
    if (ray.direction == Vector3::Zero) return false;
    if (CollisionScene::CastSphere(ray, radius, hitInfo, maxDistance, layers)) return true;
    if (!CollisionScene::CastRay(ray, hitInfo, maxDistance, layers)) return false;
    // The ray measures to the surface, but callers expect how far the sphere's centre may travel.
    // With a radius of 0.5, a hit at 2 becomes 1.5 and one at 0.3 becomes 0.
    hitInfo.distance = std::max(0.0f, hitInfo.distance - radius);
    return true;
}

}
