/*
 * Builds an air wall from the model path in the scripts' shared array, and lets scripts change its
 * size and look. SetShareMemArr has to come before LoadDefaultResources, which reads the path from
 * that array. When the template has been instantiated, its objects are put on the wall layer. Size
 * and look go straight to the components present at the time of the call and aren't remembered for
 * later ones.
 */
#include "entities/kinds/entity_air_door.h"

#include "app/const/layer_define.h"
#include "core/game_log.h"
#include "host/navigation/nav_baker.h"
#include "host/object/describe.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityAirDoor::LoadDefaultResources()
{
    const std::string path = shareMem.modelPath();
    if (path.empty()) return GameLog::Warn("AirDoor没有配置modelPath");
    LoadTemplate(path);
}

void EntityAirDoor::OnInstantiated(Ref<GameObject> instance)
{
    // DropItemView has this layer in the mask that it casts its steps against.
    if (instance) instance->Visit(true, [](GameObject& object) { object.layer = LayerDefine::LAYER_AIR_WALL; });
}

void EntityAirDoor::SetPassable(bool passable)
{
    const auto renderer = positionAgent ? positionAgent->gameObject().InChildren<MeshRenderer>() : nullptr;
    if (renderer) renderer->sharedMaterial()->SetFloat("_Passable", passable ? 1 : 0);
}

void EntityAirDoor::SetCollisionSize(float x, float y, float z)
{
    if (!positionAgent) return;
    if (const auto box = positionAgent->gameObject().GetComponent<BoxCollider>()) box->SetSize({x, y, z});
    // Collider and obstacle get the same size, so that collisions and navigation agree on where
    // the wall is. Either may be absent without keeping the other from its size.
    if (const auto obstacle = positionAgent->gameObject().GetComponent<NavObstacle>()) obstacle->size = {x, y, z};
}

void EntityAirDoor::Describe(TypeBuilder<EntityAirDoor>& t)
{
    t.Name("Draxen.Entites.EntityAirDoor").Base<Entity>();
    t.Constructor<GameObject*>();
    t.Method("SetShareMemArr", &EntityAirDoor::SetShareMemArr);
    t.Method("UpdateModelScale", &EntityAirDoor::UpdateModelScale);
    t.Method("LoadDefaultResources", &EntityAirDoor::LoadDefaultResources);
    t.Method("OnDestroyEntity", &EntityAirDoor::OnDestroyEntity);
    t.Method("SetPassable", &EntityAirDoor::SetPassable);
    t.Method("SetCollisionSize", &EntityAirDoor::SetCollisionSize);
}

static const Registered<EntityAirDoor> registered;

}
