/*
 * Reads or changes the object behind a ray hit. Target turns a hit without a collider into null,
 * which the other functions check before use.
 */
#include "core/engine/raycast_hit_ex.h"

#include "host/physics/collider.h"
#include "host/physics/ray_hit.h"
#include "host/scene/game_object.h"

namespace Draxen
{

static GameObject* Target(const RayHit& hit)
{
    const Collider* collider = hit.collider.Get();
    return collider ? &collider->gameObject() : nullptr;
}

int RaycastHitEx::GetLayer(const RayHit& hit)
{
    const GameObject* target = Target(hit);
    // Layer 0 can also be a real object's layer, so it doesn't prove a miss.
    return target ? target->layer : 0;
}

void RaycastHitEx::SetLayer(const RayHit& hit, int layer)
{
    if (GameObject* target = Target(hit)) target->layer = layer;
}

bool RaycastHitEx::CompareTag(const RayHit& hit, std::string_view tag)
{
    const GameObject* target = Target(hit);
    // Without an object this is false even for an empty tag.
    return target && target->tag == tag;
}

std::string_view RaycastHitEx::GetTargetName(const RayHit& hit)
{
    const GameObject* target = Target(hit);
    return target ? std::string_view(target->name) : std::string_view();
}

}
