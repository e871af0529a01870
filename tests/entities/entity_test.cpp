/*
 * Checks the base entity from spawn to teardown. Positions flow from the logic's world into an
 * entity's block, from there into its own copy when flags allow, and to the scene agent when a
 * move is applied; a script can watch the agent through a shared array. Several tests work through
 * Lua, since scripts hold entities and hooks too. The weather and the audio tables are statics, so
 * what a test writes there concerns other entities as well.
 */
#include "support/entity_test.h"
#include "entities/records/view_info_entity.h"

#include "app/const/entities.h"
#include "app/const/physics.h"
#include "entities/triggers.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "render/utility/render_with_outline.h"
#include "weather/weather_context.h"

using namespace Draxen;
using Entites::ActorRenderData;

TEST_F(EntityTest, OnlyActorsOfTheLogicGetABlock)
{
    // The two ids lie on either side of the border: 10000 gets a block and 9999 doesn't, so
    // reading a position from the latter throws instead of giving a default.
    const auto prop = Spawn<Entity>(9999), actor = Spawn<Entity>(10000, {21, 0, 7});
    EXPECT_FALSE(prop->clientWorldDataPtr);
    EXPECT_THROW(prop->clientWorldData.GetPosition(), std::runtime_error);
    EXPECT_EQ(actor->clientWorldData.GetPosition(), Vector3(21, 0, 7));
    EXPECT_EQ(actor->name(), "10000");
    EXPECT_EQ(entities->GetEntity(9999).Get(), prop.Get());
    EXPECT_EQ(Spawn<EntityMainPlayer>(1)->name(), "shell");

    // Writes the new place into the actor's block. The agent is checked after ForceToVoxelPos has
    // applied it, with the heading of 90 in w.
    lua->DoString("world.Place(10000, 30, 0, 8, 90)");
    Play(0.2f);
    actor->ForceToVoxelPos(true);
    EXPECT_EQ(actor->GetPositionVec3(), Vector3(30, 0, 8));
    EXPECT_NEAR(actor->GetPositionVec4().w, 90, 0.01);
}

TEST_F(EntityTest, TheBlockIsCopiedInFullOnlyWhenAFlagSaysSo)
{
    const auto entity = Spawn<Entity>(10000);
    // A full copy is made for force_pos at 2, set_pos_flag or doing_skill_flag. A force_pos of 1
    // doesn't cause one, but is what ForceActorPos reports.
    const std::pair<ActorRenderData, bool> cases[] = {
        {{}, false},
        {{.force_pos = 1}, false},
        {{.doing_ctrl_run_attack_skill_flag = 1}, false},
        {{.force_pos = 2}, true},
        {{.set_pos_flag = 1}, true},
        {{.doing_skill_flag = 1}, true},
    };
    // A fresh x for each case keeps an earlier copy from passing for the present one: the fourth
    // case writes 4, which the copy can't hold yet.
    int x = 0;
    for (const auto& [flags, isCopied] : cases) {
        *entity->clientWorldDataPtr = flags;
        entity->clientWorldDataPtr->x = ++x;
        entity->UpdateClientWorldData();
        EXPECT_EQ(entity->clientWorldData.x == x, isCopied) << "case " << x;
        EXPECT_EQ(entity->ForceActorPos(), flags.force_pos == 1);
    }

    const auto player = Spawn<EntityMainPlayer>(10001);
    // No copy flag is set here, so the ordinary entity keeps its old doing_type while the main
    // player takes over the new one regardless.
    for (Entity* each : std::initializer_list<Entity*>{entity.Get(), player.Get()}) {
        *each->clientWorldDataPtr = {.doing_type = GameConst::DOING_SWIM};
        each->UpdateClientWorldData();
        EXPECT_EQ(each->clientWorldData.doing_type == GameConst::DOING_SWIM, each->isMainPlayer());
    }
}

TEST_F(EntityTest, MovesReachTheScriptsArrayAndOutliveTheAgent)
{
    const auto entity = Spawn<Entity>(1);
    Expose("entity", entity);
    // A heading of -90 given with a position is stored as 270, but given alone it stays -90. In
    // Lua 0 / 0 is NaN and 1 / 0 infinite; such a move is refused whole, so the valid 5 for y
    // stays out too. Seen from (1, 2, 3), the point (5, 40, 3) lies along +X, hence 90.
    lua->DoString(R"(
        local access
        place, access = share(4)
        entity:RegPosAccess(access)
        entity:SetAgentPositionAndRotation(Vector4(1, 2, 3, -90))
        assert(place[1] == 1 and place[2] == 2 and place[3] == 3 and math.abs(place[4] - 270) < 0.01)
        entity:SetAgentEulerAngles(-90)
        assert(place[4] == -90)

        entity:SetAgentPos(Vector3(0 / 0, 5, 5))
        entity:SetAgentEulerAngles(1 / 0)
        assert(place[2] == 2 and place[4] == -90)

        entity:SetAgentLookAt(Vector3(5, 40, 3))
        assert(math.abs(place[4] - 90) < 0.01))");
    EXPECT_EQ(log.Take("The pos Vector3 contains Infinity or NaN value"), 1);
    EXPECT_EQ(log.Take("The eulerAngles vector contains Infinity or NaN value"), 1);
    // The point looked at was 38 higher; the agent must turn about the vertical axis alone and not
    // tilt.
    EXPECT_EQ(entity->positionAgent->up(), Vector3::Up);

    // The waiting material takes effect through SetAgentPositionAndRotation, not through
    // SetAgentPos.
    entity->tempMaterialId = PhysxDef::GRASS;
    entity->SetAgentPos({4, 5, 6});
    EXPECT_FALSE(entity->OnGrass());
    entity->SetAgentPositionAndRotation({7, 8, 9}, Quaternion::Identity);
    EXPECT_TRUE(entity->OnGrass());

    // With the agent gone a move is dropped, and the entity goes on reporting the last pose it
    // had.
    DestroyNow(&entity->positionAgent->gameObject());
    entity->SetAgentPositionAndRotation(Vector4{1, 1, 1, 1});
    EXPECT_EQ(entity->GetPositionVec4(), Vector4(7, 8, 9, 0));
}

TEST_F(EntityTest, TeardownLeavesNothingAndLaterCallsDoNoHarm)
{
    Ref<MovableEntity> entity = Spawn(10000);
    // The fixture's list would otherwise keep the entity alive and spoil the last check of this
    // test.
    spawned.clear();
    GiveModel(*entity);
    entity->effectGeneratorId = effects->CreateGenerator(77) ? 77 : 0;
    // The tilt gives the revert something to turn back, so that teardown meets a routine still
    // waiting.
    entity->SetAgentEulerAngles(Vector3{80, 0, 0});
    entity->DoSpaceNaviRotRevert();
    const Ref<Transform> agent = entity->positionAgent;
    Expose("entity", entity);
    // The hooks capture the local, so the entity holds functions that hold the entity. Teardown
    // has to let go of them, or this circle keeps it alive. The last call comes after teardown and
    // must register no trigger.
    lua->DoString(R"(
        local entity = entity
        entity:CreateSphereTrigger(1, 2, 0)
        for _, hook in ipairs {"actionSkeletonLoaded", "actionEffectLoaded", "actionSecondWeaponChanged", "canSpaceNavMove",
                               "getFootStepInfo", "getWeaponFollowArgs", "getRideToplogoOffset", "getRideFootBottomOffset",
                               "actionChangeFlyMode", "actionChangeRideMode", "actionSpaceNaviFailed", "eventVehicleTaskFinished"} do
            entity[hook] = function() return entity end
        end
        entity:OnDestroyEntity()
        entity:CreateSphereTrigger(1, 2, 0))");
    EXPECT_FALSE(entities->GetEntity(10000));
    EXPECT_FALSE(effects->GetGenerator(77));
    EXPECT_FALSE(entity->clientWorldDataPtr);
    EXPECT_EQ(entities->GetTriggerCount(), 0);

    const Quaternion tilt = agent->rotation();
    // Had the revert outlived its entity, the agent would leave the noted tilt here. The agent
    // still exists at this point and goes during the Play below.
    Routines::ResumeWaiting();
    EXPECT_EQ(agent->rotation(), tilt);
    lua->DoString("world.Place(10000, 30, 0, 8, 90)");  // would write the freed block
    Play(0.2f);
    EXPECT_FALSE(agent);
    EXPECT_FALSE(Entites::Live(entity));

    lua->DoString("world.RemoveActor(10000)");
    // Takes over the id, so that the second OnDestroyEntity of the dead entity can be seen to
    // leave the successor registered.
    const auto successor = Spawn(10000);
    // A dead entity answers queries with neutral values, while SetAgentPos and SetProxy raise
    // errors, hence the pcall. Lua frees an object with a finalizer in a later cycle than the one
    // that finalizes it, so a single collection might not do.
    lua->DoString(R"(
        assert(entity.name == "" and entity:GetOutClipFrame() == 1 and entity:GetAllEffectsByKey("x") == nil)
        assert(not entity:CheckAniLoaded() and entity.headNode == nil)
        entity:SetModelVisible(false)
        entity:ChangeFlyState(true)
        entity:ChangeFlyState(false)
        assert(not pcall(entity.SetAgentPos, entity, Vector3(1, 1, 1)))
        assert(not pcall(entity.SetProxy, entity, 10000, nil))
        entity:OnDestroyEntity()
        entity = nil
        collectgarbage() collectgarbage() collectgarbage())");
    EXPECT_EQ(entities->GetEntity(10000).Get(), successor.Get());
    EXPECT_FALSE(entity) << "a hook keeps it alive";
}

TEST_F(EntityTest, TheMainPlayerIsGoneWithItsSceneObject)
{
    const auto player = Spawn<EntityMainPlayer>(1);
    EXPECT_TRUE(AppFacade::me());
    DestroyNow(player->gameObject.Get());
    EXPECT_FALSE(AppFacade::me());
    EXPECT_FALSE(entities->GetEntity(1));
}

TEST_F(EntityTest, TriggersHaveTheirShapes)
{
    const auto entity = Spawn<Entity>(1, Vector3::Zero);
    const Ref<Transform> door = AddNode("door", *entity->transform);
    door->SetLocalEulerAngles({0, 90, 0});
    door->SetLocalScale({2, 2, 2});

    struct Case {
        Held<Game::TriggerBase> trigger;
        Vector3 inside, outside;
    };
    // The first radius of 0.05 is raised to 0.1. The third capsule is lower than it is wide and
    // becomes a ball of radius 1, which (0.8, 0.8) misses at a distance of 1.13. The door doubles
    // its box to 4, 4, 2 and turns it, so it reaches 2 along z but 1 along x. The offset (5, 1, 0)
    // lifts its box by 1 without shifting it sideways.
    const Case cases[] = {
        {entity->CreateSphereTrigger(0, 0.05f, 1), {0.1f, 1, 0}, {0.11f, 1, 0}},
        {entity->CreateCapsuleTrigger(1, 0.5f, 2, 0), {0, 1.25f, 0}, {0, -1.26f, 0}},
        {entity->CreateCapsuleTrigger(2, 1, 0.5f, 0), {0, 1, 0}, {0.8f, 0.8f, 0}},
        {entity->CreateBoxTrigger(3, door.Get(), {2, 2, 1}, 0), {0, 0, 1.9f}, {1.1f, 0, 0}},
        {entity->CreateBoxTriggerWithOffset(4, nullptr, {2, 2, 2}, {5, 1, 0}), {0, 2, 0}, {5, 1, 0}},
        {entity->CreateBoxTrigger(5, door.Get(), {2, 2, 2}, 1), {0, -0.005f, 0}, {0, -0.015f, 0}},  // stands on its floor
    };
    for (const auto& [trigger, inside, outside] : cases) {
        EXPECT_TRUE(trigger->CheckIntersect(inside)) << trigger->userData;
        EXPECT_FALSE(trigger->CheckIntersect(outside)) << trigger->userData;
    }

    entity->SetAgentPos({10, 0, 0});
    EXPECT_TRUE(cases[0].trigger->CheckIntersect({10, 1, 0}));
    // The fourth trigger hangs on the door's transform and turns invalid with it.
    DestroyNow(&door->gameObject());
    EXPECT_FALSE(cases[3].trigger->IsValid());

    const auto collider = entity->positionAgent->gameObject().AddComponent<SphereCollider>();
    entity->ResizeTriggerRadius(0.05f);
    EXPECT_EQ(collider->radius(), 0.1f);
}

TEST_F(EntityTest, AnOutlineCanBeLeftAndEnteredWithinAFrame)
{
    const auto entity = Spawn<Entity>(1);
    GiveModel(*entity);
    // Looks the component up afresh at each call, since it comes and goes during the test.
    const auto outline = [&] { return entity->gameObject->GetComponent<Utility::RenderWithOutline>(); };
    // The alpha of 0.3 isn't kept; the color is stored opaque.
    entity->EnterOutlineMode(GameConst::MODEL_OUTLINE_OBJECT, {1, 0, 0, 0.3f}, 1, 0.1f);
    EXPECT_EQ(entity->outlineColor, Color(1, 0, 0, 1));

    // The outline goes with the old model, and a new one is asked for before a frame has passed.
    // Removing the old one must not take the new one along.
    entity->ChangeModel(Make<Entites::ViewInfoEntity>().Get());
    EXPECT_FALSE(outline());
    entity->gameObject->SetActive(false);  // it shows again with its outline
    entity->EnterOutlineMode(GameConst::MODEL_OUTLINE_OBJECT, Color::White, 1, 0.1f);
    entity->gameObject->SetActive(true);
    Play();
    EXPECT_TRUE(outline());
    const auto model = entity->modelRoot->gameObject().AddComponent<MeshRenderer>();
    model->SetSharedMaterial(New<Material>().Get());
    entity->OnSkeletonLoaded();
    EXPECT_EQ(model->materialCount(), 2) << "it was asked for before the model came";
    entity->EnterOutlineMode(GameConst::MODEL_OUTLINE_CHARACTER, Color::White, 1, 0.1f);
    EXPECT_FALSE(outline()) << "the other kind takes its place";
    log.Take("Load shader error");  // no shaders are loaded here
}

TEST_F(EntityTest, PointsOfTheBodyLieBetweenFeetAndHead)
{
    const auto npc = Spawn(1, {20, 1, 20});
    const auto player = Spawn<EntityMainPlayer>(2, {20, 1, 20});
    EXPECT_EQ(npc->GetLockedCenterHeight(), 0);
    EXPECT_EQ(npc->GetCenterHeight(0), 1);

    GiveModel(*npc);
    GiveModel(*player);
    // The feet are at 1 and the head is 1.8 above them, so -1 gives 2.8 and 2 gives the feet. The
    // locked point lies halfway up for the npc, 1 + 0.5 * 1.8 = 1.9, and at 0.6 for the main
    // player, 1 + 0.6 * 1.8 = 2.08.
    EXPECT_FLOAT_EQ(npc->GetCenterHeight(-1), 2.8f);
    EXPECT_FLOAT_EQ(npc->GetCenterHeight(2), 1);
    EXPECT_FLOAT_EQ(npc->GetLockedCenterHeight(), 1.9f);
    EXPECT_FLOAT_EQ(player->GetLockedCenterHeight(), 2.08f);
    EXPECT_EQ(npc->GetBoneOffset("head"), Vector3(0, 1.8f, 0));
    EXPECT_EQ(npc->GetBoneOffset("tail"), Vector3::Zero);
}

TEST_F(EntityTest, WaterIsIceUnderSnowButNotInAShelter)
{
    using Weather::WeatherContext;
    const auto entity = Spawn(1);
    entity->UpdateMaterialId({50, 0, 20});
    WeatherContext::snowCoverAmount = 1;
    EXPECT_TRUE(entity->OnIce() && !entity->OnWater());
    WeatherContext::isInShelter = true;
    EXPECT_TRUE(!entity->OnIce() && entity->OnWater());
    // These are statics and outlive the test, so both go back to no shelter and no snow.
    WeatherContext::isInShelter = false;
    WeatherContext::snowCoverAmount = 0;
}

TEST_F(EntityTest, TheLastGoodAudioTablesHoldForAll)
{
    Expose("entity", Spawn<Entity>(1));
    // A complete call replaces both tables instead of adding to them, so "hoof" is gone after the
    // second. The third lacks a table and the fourth has one of the wrong shape; neither may leave
    // its half behind.
    lua->DoString(R"(
        entity:InitAnimAudio({[1] = "hoof"}, {horse = {[1] = 2}})
        entity:InitAnimAudio({[3] = "paw", [4] = "growl"}, {wolf = {[3] = 4}})
        entity:InitAnimAudio({[5] = "wing"}, nil)
        assert(not pcall(entity.InitAnimAudio, entity, {[6] = "fin"}, {fish = true})))");
    EXPECT_EQ(Entity::audioIndexDict, (std::unordered_map<int, std::string>{{3, "paw"}, {4, "growl"}}));
    ASSERT_EQ(Entity::prefabAnimAudioDict.size(), 1u);
    EXPECT_EQ(Entity::prefabAnimAudioDict["wolf"][3], 4);
}
