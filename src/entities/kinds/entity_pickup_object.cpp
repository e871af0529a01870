/*
 * Puts the thing on the ground before it makes the model root and head node, and answers with the
 * skeleton's head node once there is a skeleton view.
 */
#include "entities/kinds/entity_pickup_object.h"

#include "character/model/skeleton_view.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityPickupObject::PreInitialize()
{
    Vector4 place = clientWorldData.GetPositionAndRot();
    // Only the height is replaced; x, z and the rotation stay as the logic gave them.
    place.y = GetPositionHeight(place.x, place.y, place.z, RAYCAST_LENGTH);
    SetAgentPositionAndRotation(place);
    CreateModelRoot();
    CreateHeadNode();
}

Ref<Transform> EntityPickupObject::headNode() const
{
    return skeletonView() ? skeletonView()->headNode : MovableEntity::headNode();
}

void EntityPickupObject::Describe(TypeBuilder<EntityPickupObject>& t)
{
    t.Name("Draxen.Entites.EntityPickupObject").Base<MovableEntity>();
    t.Constructor<GameObject*>();
    t.Method("LoadDefaultResources", &EntityPickupObject::LoadDefaultResources);
    t.Method("PreInitialize", &EntityPickupObject::PreInitialize);
}

static const Registered<EntityPickupObject> registered;

}
