/*
 * Places an entity from the values in its shared array, then gives it a model root, a head node
 * and an effect generator. The array has to be set before PreInitialize, which reads it.
 */
#include "entities/kinds/entity_empty.h"

#include "app/app_facade.h"
#include "effects/manager/effect_generator.h"
#include "effects/manager/effect_manager.h"
#include "entities/managers/entity_utility.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityEmpty::PreInitialize()
{
    Vector4 place = shareMem.posAndRot();
    // Only the height is replaced, and before place is used, so that the agent and serverPos start
    // from the same corrected position.
    if (shareMem.stick()) place.y = GetPositionHeight(place.x, place.y, place.z, RAYCAST_LENGTH);
    SetAgentPositionAndRotation(place);
    serverPos = place;
    SetAgentLocalScale(Vector3::One * shareMem.modelScale());
    modelRoot = Utility::EntityUtility::CreateModelRoot(positionAgent.Get(), shareMem.layer());
    CreateHeadNode();
}

void EntityEmpty::CreateViewComponents()
{
    effectGeneratorId = AppFacade::effectManager->CreateGenerator(Id())->ownerId;
}

void EntityEmpty::Describe(TypeBuilder<EntityEmpty>& t)
{
    t.Name("Draxen.Entites.EntityEmpty").Base<MovableEntity>();
    t.Constructor<GameObject*>();
    t.Method("PreInitialize", &EntityEmpty::PreInitialize);
    t.Method("SetShareMemArr", &EntityEmpty::SetShareMemArr);
}

static const Registered<EntityEmpty> registered;

}
