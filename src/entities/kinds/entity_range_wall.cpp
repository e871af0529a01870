/*
 * Raises four walls around a rectangle and gives each a trigger and, if a path is passed, an
 * effect. InitWall has to run first, since the other steps use the transforms it finds, and
 * SetShareMemArr must come before PreInitialize, which reads place and size from that array. One
 * template is loaded for all four walls, and each gets its own instance of it.
 */
#include "entities/kinds/entity_range_wall.h"

#include "app/const/entities.h"
#include "entities/triggers.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

static void LayOut(Transform& wall, Vector3 position, float length, float height, float yaw)
{
    wall.SetLocalPosition(position);
    wall.SetLocalScale({length, height, EntityRangeWall::WALL_THICK});
    wall.SetLocalEulerAngles({0, yaw, 0});
}

void EntityRangeWall::InitWall()
{
    frontWall = transform->Find("Front");
    backWall = transform->Find("Back");
    leftWall = transform->Find("Left");
    rightWall = transform->Find("Right");
}

void EntityRangeWall::PreInitialize()
{
    const Vector3 size = shareMem.size();
    Vector4 centre = shareMem.posAndRot();
    // The given point is at the foot of the fence, while the walls are placed by their middle: y 2
    // with a height of 6 gives 5.
    centre.y += size.y / 2;
    SetAgentPositionAndRotation(centre);

    // The side walls take size.z as their length, since the turn by 90 degrees lays their x axis
    // along z. With a size of (20, 5, 12) they stand at x -10 and 10 and are 12 long.
    LayOut(*leftWall, {-size.x / 2, 0, 0}, size.z, size.y, -90);
    LayOut(*rightWall, {size.x / 2, 0, 0}, size.z, size.y, 90);
    LayOut(*frontWall, {0, 0, size.z / 2}, size.x, size.y, 0);
    LayOut(*backWall, {0, 0, -size.z / 2}, size.x, size.y, 0);
}

void EntityRangeWall::InitializeComponents()
{
    // The box is measured in the wall's own scale, so 4 times the thickness of 0.5 makes it 2
    // deep.
    for (const auto& wall : {frontWall, backWall, leftWall, rightWall})
        CreateBoxTrigger(GameConst::TRIGGER_INVALID_RANGE, wall.Get(), {1, 1, WALL_TRIGGER}, 0);
}

void EntityRangeWall::CreateEntityObject(std::string_view rangeWallEffect)
{
    if (!rangeWallEffect.empty()) LoadTemplate(rangeWallEffect);
}

void EntityRangeWall::OnTemplateLoaded(const Ref<GameObject>& prefab)
{
    for (const auto& wall : {frontWall, backWall, leftWall, rightWall}) InstantiateUnder(prefab, wall.Get());
}

/// The effects are made 10 long and 5 high.
void EntityRangeWall::OnInstantiated(Ref<GameObject> instance)
{
    const Vector3 scale = instance->transform().localScale();
    // The wall's scale multiplies this one. Below a wall 20 long and 5 high, a scale of 1 becomes
    // 0.1 and 0.2, which the wall turns into 2 and 1.
    instance->transform().SetLocalScale({scale.x / 10, scale.y / 5, scale.z});
}

void EntityRangeWall::Describe(TypeBuilder<EntityRangeWall>& t)
{
    t.Name("Draxen.Entites.EntityRangeWall").Base<Entity>();
    t.Constructor<GameObject*>();
    t.Method("CreateEntityObject", &EntityRangeWall::CreateEntityObject);
    t.Method("InitializeComponents", &EntityRangeWall::InitializeComponents);
    t.Method("OnDestroyEntity", &EntityRangeWall::OnDestroyEntity);
    t.Method("PreInitialize", &EntityRangeWall::PreInitialize);
    t.Method("SetShareMemArr", &EntityRangeWall::SetShareMemArr);
}

static const Registered<EntityRangeWall> registered;

}
