/*
 * Plays entity kinds in the running sample game, with its scripts, assets, physics, navigation and
 * camera. Most tests bring entities in through Lua, let time pass so that bodies, effects or
 * colliders can arrive, and then read the outcome from C++ or by a Lua expression. Globals set by
 * one Run stay for the next, which is how a test hands entities from step to step. Several tests
 * change an entity before its parts have loaded or while it is dead, since what arrives later must
 * still agree with its state.
 */
#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "core/text.h"
#include "entities/entity.h"
#include "entities/managers/entity_manager.h"
#include "host/navigation/nav_path.h"
#include "host/navigation/nav_world.h"
#include "host/particles/line_renderers.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/shadows/shadow_manager.h"
#include "support/sample_game.h"

#include <set>

using namespace host;
using Draxen::Entites::Entity;

namespace
{

class KindsTest : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        Play(1);
        // The entity enters the list before setUp, so its id is its place there: the first gets 1.
        // It is parked at a height of 100, away from the ground, until a test moves it.
        Run(R"(
            local entities = require "game.entities"
            made = {}
            function bring(kind, lookName, facts)
                local entity = Draxen.AppFacade.entityManager:LoadEntityModelSync(kind)
                made[#made + 1] = entity
                entities.setUp(entity, #made, lookName, facts)
                entity:SetAgentPos(Vector3(0, 100, 0))
                return entity
            end
            function removeAll()
                for _, entity in ipairs(made) do entity:OnDestroyEntity() end
            end)");
    }
    // Some tests destroy an entity themselves, so OnDestroyEntity has to bear a second call here.
    void TearDown() override { Run("removeAll()"); }
};

}

TEST_ALONE(KindsTest, EveryClassIsAKindWithATemplate)
{
    std::set<const Type*> classes, bases;
    for (const std::string_view kind : Draxen::Manager::EntityManager::KindNames()) {
        // Held for one round of the loop, so the entities don't pile up while the kinds are gone
        // through.
        const Held<Entity> entity = Draxen::AppFacade::entityManager->LoadEntityModelSync(std::string(kind));
        ASSERT_TRUE(entity) << kind << " has no template";
        EXPECT_TRUE(entity->positionAgent || kind == "DropItem") << "the template of " << kind << " lacks its position agent";
        classes.insert(entity->Class());
    }
    // A type that is the base of another needs no kind of its own. The entity classes left over,
    // from which nothing derives, must have turned up above.
    for (const Type* type : Type::All()) bases.insert(type->base);
    for (const Type* type : Type::All()) {
        if (!type->Is(TypeOf<Entity>()) || bases.contains(type)) continue;
        EXPECT_TRUE(classes.contains(type)) << "entity_manager_kinds.cpp has no kind for " << type->name;
    }
}

TEST_ALONE(KindsTest, ScriptsSizeWhatBlocksTheWay)
{
    // The cast runs from x = 50 towards 0, half a unit above the height at which bring parks
    // entities. A hit at distance 47 means a reach of 50 - 47 = 3, and no hit counts as 0.
    Run(R"(
        local missile = bring("Missile")
        missile:SetAgentPos(Vector3(0, 0, 0))
        --- How far it reaches from the middle, at the height of a knee.
        function reach()
            local hit = missile:CheckCollision(Vector3(50, 100.5, 0), Vector3(0, 100.5, 0))
            return hit.collider and 50 - hit.distance or 0
        end
        function resized(kind, resize, ...)
            local entity = bring(kind, "villager", kind == "AirDoor" and {0, 0, 0, 0, "effect/prefabs/npc/ef_wupin_01.prefab"})
            entity[resize](entity, ...)
            return entity
        end)");
    // A centred box reaches half its width, so 6 gives 3. The NpcCollBox is also shifted by 1,
    // which gives 1 + 6 / 2 = 4. The sphere of radius 2 is met 0.5 off its middle, at the root of
    // 4 - 0.25, about 1.94.
    const std::pair<const char*, float> cases[] = {
        {"'FakeNpc', 'SetColliderSize', 4, 2", 2},
        {"'FakeNpcBox', 'SetBoxColliderSize', Vector3(6, 4, 6)", 3},
        {"'NpcCollCapsule', 'SetCapsuleColliderAndObstacle', 2, 0, 1, 1", 3},
        {"'NpcCollBox', 'SetBoxColliderAndObstacle', 1, 0, 6, 6, 4", 4},
        {"'AirDoor', 'SetCollisionSize', 10, 4, 10", 5},
        {"'MiniGameObject', 'CreateBoxCollider', Vector3(6, 4, 6)", 3},
        {"'MiniGameObject', 'CreateSphereCollider', 2", 1.94f},  // it curves below its middle
    };
    for (const auto& [what, reach] : cases) {
        Run(Draxen::Format("entity = resized({0})", what));
        Play(FRAME);
        EXPECT_NEAR(Lua<float>("reach()"), reach, 0.05) << what;
        // Clears the line of the cast, or this entity would be measured again in the next case.
        Run("entity:SetAgentPos(Vector3(0, 0, 0))");
    }
}

TEST_ALONE(KindsTest, WaysLeadRoundAnNpcAsWideAsScriptsMakeIt)
{
    // Waits first, so that navigation can take in a barrier that has just come or gone.
    const auto wayPast = [] {
        Play(0.5);
        NavPath path;
        NavWorld::FindPath({3.4f, 0, -18.6f}, {3.4f, 0, -10.6f}, path);
        return path.Length();
    };
    for (const char* barrier : {"bring('NpcCollBox'):SetBoxColliderAndObstacle(0, 0, 5, 0.4, 2)",
                                "bring('NpcCollCapsule'):SetCapsuleColliderAndObstacle(0, 0, 5, 2)"}) {
        // The free way is straight, from z = -18.6 to -10.6, hence 8. In the second round this
        // also shows that the first barrier, moved up and away, no longer blocks.
        EXPECT_NEAR(wayPast(), 8, 0.1);
        Run(Draxen::Format("{0} made[#made]:SetAgentPos(Vector3(3.4, 0, -14.6))", barrier));
        EXPECT_GT(wayPast(), 9.5f) << barrier;
        Run("made[#made]:SetAgentPos(Vector3(0, 100, 0))");
    }
}

TEST_ALONE(KindsTest, AnAirDoorIsShownAsPassableAlsoWhenItsWallComesLater)
{
    // SetPassable is called before the effect holding the wall has loaded, so the door has to
    // remember it and apply it to the renderer once that comes.
    Run(R"(
        door = bring("AirDoor", "villager", {0, 0, 0, 0, "effect/prefabs/common/ef_1001_07.prefab"})
        door:SetPassable(true))");
    Play(0.5);
    const auto wall = Lua<Ref<Entity>>("door")->positionAgent->gameObject().InChildren<MeshRenderer>();
    ASSERT_TRUE(wall);
    EXPECT_EQ(wall->material()->GetFloat("_Passable"), 1);
}

TEST_ALONE(KindsTest, ABiteHangsACopyInTheJawAndHidesTheBitten)
{
    Run("wolf, sheep = bring('FakeNpc', 'villager'), bring('FakeNpc', 'villager')");
    // The bones appear with the loaded bodies, and the bite needs the jaw to hang the copy in.
    ASSERT_TRUE(PlayUntil("wolf:GetBone('Bip001 Head') and sheep:GetBone('Bip001 Head')"));
    Play(1);
    // The number of children before the bite is the measure for both the arrival of the copy and
    // its removal.
    Run("jaw = wolf:GetBone('Bip001 Head')  before = jaw.childCount  sheep:StartBitten(wolf, 'Bip001 Head')");
    ASSERT_TRUE(PlayUntil("jaw.childCount > before"));
    const auto sheep = Lua<Ref<Draxen::Entites::Entity>>("sheep");
    EXPECT_FALSE(sheep->isModelVisible);
    // This bite begins while the sheep is hidden by the first. A copy taken carelessly from the
    // hidden body would show nothing, hence the look for a Renderer below.
    Run("sheep:StartBitten(wolf, 'Bip001 Head')");
    Play(0.2);
    const auto copy = Lua<Ref<Transform>>("jaw:Find('ModelRoot(Clone)')");
    ASSERT_TRUE(copy);
    EXPECT_TRUE(copy->gameObject().InChildren<Renderer>()) << "one sees the bitten also in a second bite";
    EXPECT_LT(Lua<float>("Vector3.Distance(sheep:StopBitten(), jaw.position)"), 3);
    // The copy is counted out after a frame, not directly after StopBitten.
    Play(FRAME);
    EXPECT_TRUE(Lua<bool>("jaw.childCount == before"));
    EXPECT_TRUE(sheep->isModelVisible);

    // The camera goes with the bitten player, and sees the copy alone.
    const auto& cameras = Draxen::AppFacade::cameraManager;
    constexpr int PlayerLayer = Draxen::LayerDefine::LAYER_MAIN_PLAYER;
    // Kept to tell later whether the camera has left the player and come back to the same target.
    const Ref<Transform> own = cameras->GetCameraLootAtTrans();
    Run("dz.me:standAt(Vector4(0, 0, -10, 0)) dz.me.entity:StartBitten(wolf, 'Bip001 Head')");
    ASSERT_TRUE(PlayUntil("jaw.childCount > before"));
    // The wolf walks off, so the camera can be near the jaw just by following it.
    Run("wolf:SetAgentPos(Vector3(6, 0, -10))");
    Play(2);
    EXPECT_LT(Vector3::Distance(cameras->GetCameraFocusPos(), Lua<Vector3>("jaw.position")), 2);
    EXPECT_TRUE(cameras->IsLayerCulling(PlayerLayer));
    // In the last round no time passes before StopBitten, so the bite ends right after it was
    // asked for. That must leave neither a copy in the jaw nor the camera away from its player.
    for (const float seconds : {0.2f, 0.0f}) {
        Run("dz.me.entity:StartBitten(wolf, 'Bip001 Head')");
        EXPECT_NE(cameras->GetCameraLootAtTrans(), own) << "it stays with him through a second bite";
        Play(seconds);
    }
    Run("dz.me.entity:StopBitten()");
    Play(3);
    EXPECT_TRUE(Lua<bool>("jaw.childCount == before"));
    EXPECT_EQ(cameras->GetCameraLootAtTrans(), own);
    EXPECT_LT(Vector3::Distance(cameras->GetCameraFocusPos(), own->position()), 0.1f);
    EXPECT_FALSE(cameras->IsLayerCulling(PlayerLayer));

    // The wolf goes in the same step as the bite, so the copy finds no jaw to hang in, and the
    // sheep has to be visible again. A new wolf follows after the yield and must have its own
    // head.
    Run(R"(
        function dressed()
            local person = bring("Player", "gardener")
            person:CustomizedLoadResources(true)
            return person
        end
        wolf, sheep = dressed(), dressed()
        startRoutine(function()
            sheep:StartBitten(wolf, "Bip001 Head")
            wolf:OnDestroyEntity()  -- before the copy comes
            coroutine.yield()
            wolf = dressed()
        end))");
    Play(0.5f);
    EXPECT_TRUE(Lua<Ref<Entity>>("sheep")->isModelVisible);
    EXPECT_TRUE(Lua<Ref<Entity>>("wolf")->headNode()) << "the copy was never in the body that the next wolf has from the first";
}

TEST_ALONE(KindsTest, WhoHasSwumAndTurnsIntoADogHasTheNameAboveTheDog)
{
    // The pet wears the same dog record from the start and never swims, so its head node gives the
    // height that the changed people must match exactly.
    Run(R"(
        looks, actors = require "game.looks", require "game.actors"
        dog = {model = 60004, isAnimated = true}
        function height(actor) return actor.entity.headNode.localPosition.y end
        pet = actors.Actor("Pet", Vector4(6, 0, -15, 0), 1, dog)
        people = {actors.Actor("Ann", Vector4(5, 0, -15, 0), 1, {hair = 1}), actors.Actor("Bob", Vector4(4, 0, -15, 0), 1, {model = 30101})})");
    Play(2);
    // The change into a dog comes 0.3 seconds after they start swimming, and they leave the water
    // as dogs. An offset kept from the human body would show in the height of the head.
    Run("for _, person in ipairs(people) do person.entity:ChangeSwimState(true, false, false, 0.4) end");
    Play(0.3f);
    Run("for _, person in ipairs(people) do person.entity:ChangeModel(looks.record(dog)) end");
    Play(2);
    Run("for _, person in ipairs(people) do person.entity:ChangeSwimState(false, false, false, 0) end");
    for (const char* person : {"people[1]", "people[2]"})
        EXPECT_FLOAT_EQ(Lua<float>(Format("height({0})", std::string(person))), Lua<float>("height(pet)")) << person;
}

TEST_ALONE(KindsTest, APickupLiesOnTheSlopeAndOthersWhereTheLogicHasThem)
{
    // Returns a function rather than a number, so that the height can be read again later. The ids
    // are high enough for the entities to have a block with the place given here.
    Run(R"(
        function heightOf(kind, id)
            world.CreateActor(id, 11.4, 1.24, -16.1, 135)
            local entity = Draxen.AppFacade.entityManager:LoadEntityModelSync(kind)
            require("game.entities").setUp(entity, id, "villager")
            return function() return entity.positionAgent.position.y end
        end
        item, flag = heightOf("PickupObject", 30001), heightOf("Flag", 30002))");
    // The first round reads before any time has passed and the second after 0.2 seconds. The
    // pickup thus lies 0.4 below the logic's 1.24 from the start, and later updates don't lift it
    // back.
    for (int i = 0; i < 2; ++i) {
        EXPECT_NEAR(Lua<float>("item()"), 0.84f, 0.02f);
        EXPECT_NEAR(Lua<float>("flag()"), 1.24f, 0.01f);
        Play(0.2);
    }
}

TEST_ALONE(KindsTest, AMiniGamePieceHasOneTriggerOfItsLatestSize)
{
    Run("piece, manager = bring('MiniGameObject', 'villager'), Draxen.AppFacade.entityManager  before = "
        "manager:GetTriggerCount()");
    // The new size must replace the first trigger: one more than before, not two. Its destruction
    // then has to bring the count back.
    Run("piece:CreateTriggerCollider(Vector3(1, 1, 1)) piece:ModifyTriggerSize(Vector3(4, 4, 4))");
    EXPECT_EQ(Lua<int>("manager:GetTriggerCount() - before"), 1);
    Run("piece:OnDestroyEntity()");
    EXPECT_EQ(Lua<int>("manager:GetTriggerCount()"), Lua<int>("before"));
}

TEST_ALONE(KindsTest, AMiniGamePieceTellsWhetherItArrivedOrCouldNotSetOut)
{
    // The way is 10 long at a speed of 5, so one second brings the piece from z = -20 to about
    // -15, and neither callback has been heard yet.
    Run(R"(
        piece, heard = bring("MiniGameObject", "villager"), ""
        piece.actionNaviStopped = function() heard = heard .. "stopped " end
        piece.actionNaviFailed = function() heard = heard .. "failed " end
        piece:SetAgentPos(Vector3(0, 0, -20))
        piece:NaviToPosition(Vector3(0, 0, -10), 5))");
    Play(1);
    EXPECT_EQ(Lua<std::string>("heard"), "");
    Run("piece:StopNavi()");
    EXPECT_EQ(Lua<std::string>("heard"), "stopped ");
    const float stoppedAt = Lua<float>("piece.positionAgent.position.z");
    Play(0.5);
    EXPECT_NEAR(stoppedAt, -15, 1);
    EXPECT_EQ(Lua<float>("piece.positionAgent.position.z"), stoppedAt);
    // No way leads there. The failure is reported within the call itself, since no time passes
    // before the check.
    Run("piece:NaviToPosition(Vector3(500, 0, 500), 5)");
    EXPECT_EQ(Lua<std::string>("heard"), "stopped failed ");
}

TEST_ALONE(KindsTest, TheBlobUnderAnNpcGoesWithItsBody)
{
    Run("npc = bring('FakeNpc', 'gardener')");
    Play(1);
    // Kept as a pointer to the manager's own record, so the checks below see it change without
    // another search.
    const auto* shadow = Draxen::AppFacade::shadowManager->FindModel(Lua<Ref<Entity>>("npc")->modelView->instanceId());
    ASSERT_TRUE(shadow && shadow->isLowShadowEnable);
    Run("npc:UpdateEntityDeadState(true, 0.2, 0.1)");
    Play(0.5);
    EXPECT_FALSE(shadow->isLowShadowEnable);
    // The shadow has to be back at once; no time is played before the check.
    Run("npc:UpdateEntityDeadState(false, 0, 0)");
    EXPECT_TRUE(shadow->isLowShadowEnable);
}

TEST_ALONE(KindsTest, ARevivedNpcTakesUpWhatHasBegunOrEndedMeanwhile)
{
    // A fixed body and hair with wings or a mount added when asked for. The npc starts out flying,
    // so that the first round has something to end.
    Run(R"(npc = bring("FakeNpc", "gardener")
        function wear(look)
            look.body, look.hair = 1, 1
            npc:ChangeModel(require("game.looks").record(look))
        end
        npc:ChangeFlyState(true) wear {wings = 40002})");
    Play(2);
    // State and look change while the npc is dead, once by ending the flight and once by starting
    // a ride. Revived, it must take the pose of its present state and not the one it died in.
    for (const auto& [change, pose] : {std::pair("npc:ChangeFlyState(false) wear {}", "10004_idle"),
                                       std::pair("npc:ChangeRideState(true) wear {mount = 40001}", "10004_ride")}) {
        Run("npc:UpdateEntityDeadState(true, 0, 0)");
        Run(change);
        Play(1);
        Run("npc:UpdateEntityDeadState(false, 0, 0)");
        Play(1);
        EXPECT_EQ(Lua<Ref<Entity>>("npc")->modelView->animatorView()->GetCurStateClipName(0), pose);
    }
}

TEST_ALONE(KindsTest, WhoDivesAsSoonAsHeIsInTheWaterStaysUnderIt)
{
    Run("npc = bring('FakeNpc', 'gardener')");
    Play(1);
    // Both calls come in the same step, so the dive begins before the entry into the water is
    // over. After 4 seconds the goal must be dive_idle; the end of that entry must not bring back
    // a surface pose.
    Run("npc:ChangeSwimState(true, true, false, 0.3) npc:ChangeDivingState(true, false)");
    Play(4);
    EXPECT_EQ(Lua<Ref<Entity>>("npc")->modelView->animatorView()->playableController->GetGoalState(0), "dive_idle");
}

TEST_ALONE(KindsTest, WhoSetOffFromTheAirTakesOffFromTheGroundNextTime)
{
    Run("npc = bring('Npc', 'gardener')  npc:CustomizedLoadResources(true)");
    Play(1);
    // The npc is told to fly directly, the main player through its script object. In both commands
    // {0} becomes true or false.
    for (const auto& [flier, fly] :
         {std::pair("npc", "npc:StartFlyAnimImmediately({0}, false)"), std::pair("dz.me.entity", "dz.me:onSetFlyState({0})")}) {
        // The first flight sets out while floating. After landing, the second must use the ground
        // take-off again, so nothing may remain of how the first one began.
        Run(Draxen::Format("{0}:ChangeFloatingState(true)", flier));
        Run(Draxen::Format(fly, "true"));
        Play(2);
        Run(Draxen::Format("{0}:ChangeFloatingState(false)", flier));
        Run(Draxen::Format(fly, "false"));
        Play(1);
        Run(Draxen::Format(fly, "true"));
        Play(0.5);
        EXPECT_EQ(Lua<Ref<Entity>>(flier)->animatorView()->playableController->GetGoalState(0), "fly_start_ready") << flier;
    }
}

TEST_ALONE(KindsTest, AnOpenedBoxBurnsAwayAndAThrowShowsItsWay)
{
    Run("box = bring('TreasureBox', 'villager')");
    ASSERT_TRUE(PlayUntil("box:GetBone('villager')"));
    // The material is fetched before the box opens, and it is this shared one that must change.
    // With the arguments 1 and 0.5 the burning hasn't begun at 0.4 seconds and is complete by 1.1.
    Run("skin = box:GetBone('villager'):GetComponent('SkinnedMeshRenderer').sharedMaterial  box:OnEnterOpenedStatus(1, 0.5)");
    Play(0.4);
    EXPECT_FALSE(Lua<bool>("skin:IsKeywordEnabled('_BURNEFFECT_ON')"));
    Play(0.7);
    EXPECT_GE(Lua<float>("skin:GetVector('_DissolveParam').x"), 0.99f);

    Run("missile = bring('Missile')  missile:DrawThrowLine {Vector3(0, 0, 0), Vector3(1, 2, 0), Vector3(2, 0, 0)}");
    const Ref<LineRenderer> line = Lua<Ref<GameObject>>("missile.throwLineGo")->GetComponent<LineRenderer>();
    EXPECT_EQ(line->positionCount(), 3);
    // An empty list clears the line that is already there, and the same renderer goes on being
    // used.
    Run("missile:DrawThrowLine {}");
    EXPECT_EQ(line->positionCount(), 0);
}
