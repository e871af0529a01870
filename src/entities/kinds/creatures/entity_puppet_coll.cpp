/*
 * Sizes what makes a character block the way, either as a capsule or as a box. Each method sets
 * the collider and the navigation obstacle on the position agent together, and passes over
 * whichever of them the agent lacks.
 */
#include "entities/kinds/creatures/entity_puppet_coll.h"

#include "host/navigation/nav_baker.h"
#include "host/object/describe.h"
#include "host/physics/primitive_colliders.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityPuppetColl::SetCapsuleColliderAndObstacle(float offsetX, float offsetZ, float radius, float height)
{
    // Half the height as centre puts the foot at the agent's level: a height of 2 gives y = 1,
    // from 0 to 2.
    const Vector3 centre{offsetX, height / 2, offsetZ};
    if (const auto capsule = positionAgent->gameObject().GetComponent<CapsuleCollider>()) {
        capsule->SetRadius(radius);
        capsule->SetHeight(height);
        capsule->SetCenter(centre);
    }
    if (const auto obstacle = positionAgent->gameObject().GetComponent<NavObstacle>()) {
        // The obstacle gets half the collider's radius, 0.25 for 0.5, so paths may pass closer
        // than the collider reaches.
        obstacle->radius = radius / 2;
        obstacle->height = height;
        obstacle->center = centre;
    }
}

void EntityPuppetColl::SetBoxColliderAndObstacle(float offsetX, float offsetZ, float sizeX, float sizeZ, float height)
{
    const Vector3 centre{offsetX, height / 2, offsetZ}, size{sizeX, height, sizeZ};
    if (const auto box = positionAgent->gameObject().GetComponent<BoxCollider>()) {
        box->SetSize(size);
        box->SetCenter(centre);
    }
    if (const auto obstacle = positionAgent->gameObject().GetComponent<NavObstacle>()) {
        obstacle->size = size;
        obstacle->center = centre;
    }
}

void EntityPuppetColl::Describe(TypeBuilder<EntityPuppetColl>& t)
{
    t.Name("Draxen.Entites.EntityPuppetColl").Base<EntityPuppet>();
    t.Constructor<GameObject*>();
    t.Method("SetBoxColliderAndObstacle", &EntityPuppetColl::SetBoxColliderAndObstacle);
    t.Method("SetCapsuleColliderAndObstacle", &EntityPuppetColl::SetCapsuleColliderAndObstacle);
}

static const Registered<EntityPuppetColl> registered;

}
