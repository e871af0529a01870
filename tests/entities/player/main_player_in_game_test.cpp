/*
 * Plays whole scenes with the main player in a running game and checks the animator flags,
 * positions, picks, routes and footprints that result. A test mostly drives him through Lua, where
 * dz.me is the actor that walks and flies and me his entity, lets time pass with Play or
 * PlayUntil, then reads the outcome from C++ or Lua. Several tests begin a second state while the
 * first is still going on and end them in crossed order, so the order of calls in their scripts is
 * the very thing under test.
 */
#include "player_in_game_fixture.h"

#include "app/const/entities.h"
#include "app/const/layer_define.h"
#include "app/const/physics.h"
#include "camera/view/camera_hit_check.h"
#include "camera/view/camera_view.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "core/engine/game_object_ex.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/main_player_config.h"
#include "entities/records/effect_mem_id.h"
#include "host/device/screen_info.h"
#include "host/particles/particle_system.h"
#include "host/physics/primitive_colliders.h"
#include "host/scene/game_object.h"
#include "movement/motor/player_motor_view.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"
#include "resources/caches/effect_cache.h"
#include "resources/resources_manager.h"
#include "support/taken_as_authored.h"

TEST_ALONE(PlayerInGameTest, StaysWhereHeIsWhenHeLeavesMovingPlatforms)
{
    Run("dz.me:start(dz.me.walkTo, Vector3(2, 0, -8))");
    Play(1);
    me->SetInMobileArea(true);
    Play(3);
    // Taken on the spot rather than from the target, so any jump back to a place remembered from
    // the start of the ride would show.
    const Vector3 here = me->GetPositionVec3();
    EXPECT_NEAR(here.z, -8, 0.3f);
    me->SetInMobileArea(false);
    Play(0.5);
    EXPECT_LT(Vector3::Distance(me->GetPositionVec3(), here), 0.1f);
}

TEST_ALONE(PlayerInGameTest, StandsUprightOnceWhatHasCoveredTheEndOfAFallOrFlightIsOver)
{
    // The scripts let one state end while another, such as floating, riding, a dodge or death,
    // still hides it. The second, for one, flies for two seconds, floats, ends the flight under
    // the floating and then ends the floating. An end that got lost under its cover would leave
    // him in the wrong clip.
    for (const char* script :
         {"me:PlayJumpAction(false, false) me:SetFreeFall(true) wait(0.5) me:SetFreeFall(false) me:OnJumpEnd()",
          "dz.me:onSetFlyState(true) wait(2) me:ChangeFloatingState(true) dz.me:onSetFlyState(false) wait(2) "
          "me:ChangeFloatingState(false)",
          "dz.me:onSetFlyState(true) me:PauseAnim() wait(0.5) me:ChangeFloatingState(true) dz.me:onSetFlyState(false) "
          "me:ResumeAnim() me:ChangeFloatingState(false)",
          "dz.me:onSetFlyState(true) wait(2) me:SetVehicleStatus(true, 0, 0) dz.me:onSetFlyState(false) wait(1) "
          "me:SetVehicleStatus(false, 0, 0)",
          "dz.me:onSetFlyState(true) wait(2) dz.me:holdStick(Vector3(1, 0, 0)) me:SetVehicleStatus(true, 0, 0) wait(0.5) "
          "dz.me:onSetFlyState(false) me:SetVehicleStatus(false, 0, 0) dz.me:holdStick(nil)",
          "me:ChangeFloatingState(true) dz.me:holdStick(Vector3(1, 0, 0)) wait(0.5) me:ChangeFloatingState(false) "
          "dz.me:holdStick(nil)",
          "me:ChangeFloatingState(true) dz.me:holdStick(Vector3(1, 0, 0)) wait(0.5) me:UpdateEntityDeadState(true, 0, 0) "
          "me:ChangeFloatingState(false) wait(0.1) dz.me:holdStick(nil) me:UpdateEntityDeadState(false, 0, 0) "
          "me:OnAliveAction()",
          "me:ChangeFloatingState(true) dz.me:holdStick(Vector3(1, 0, 0)) wait(0.5) me:ChangeFloatingState(false) "
          "me:DodgeJump() wait(0.1) dz.me:holdStick(nil) me:OnDodgeEnd(false)",
          "me:ChangeFloatingState(true) dz.me:holdStick(Vector3(1, 0, 0)) wait(0.5) me:SetFreeFall(true) "
          "me:ChangeFloatingState(false) wait(0.1) dz.me:holdStick(nil) wait(0.1) me:SetFreeFall(false)"}) {
        // The global ended is set last, so PlayUntil sits out every wait in the script; a local
        // would be out of its sight.
        Run(Format("ended = false startRoutine(function() {0} ended = true end)", script));
        ASSERT_TRUE(PlayUntil("ended"));
        Play(1);
        EXPECT_EQ(me->animatorView()->GetCurStateClipName(0), "10004_idle") << script;
    }
}

TEST_ALONE(PlayerInGameTest, WhoeverStopsDuringABlowOfTheArmsOrBesideAPartnerStandsOnceThatEnds)
{
    Run("foe = require('game.actors').Actor('Foe', Vector4(2, 0, -16, 0), 3, {hair = 2})");
    ASSERT_TRUE(PlayUntil("foe.isDressed"));
    const auto isRunning = [] {
        return Lua<Ref<Entites::MovableEntity>>("foe.entity")->animatorView()->GetBool(Game::AnimatorView::ANIM_MOVE_HASH);
    };
    for (const char* end : {"StopMaskMove", "StopSkillMaskTime"}) {
        Run("foe:place(Vector4(2, 0, -16, 0)) foe:start(foe.walkTo, Vector3(2, 0, -15))");
        Run("foe.entity:PlaySkillMaskAnim(-518604966, 0.1, 1)");
        ASSERT_TRUE(PlayUntil("foe.walk.hasArrived"));
        Play(0.05);  // he still glides there
        Run(Format("foe.entity:{0}()", end));
        Play(1);
        EXPECT_FALSE(isRunning()) << end;
    }
    // The foe now copies the player: the stick moves the player, yet it is the foe's flag that
    // rises and has to fall again.
    Run("me:StartDoubleInteractiveAction(foe.entity, true) dz.me:holdStick(Vector3(1, 0, 0))");
    Play(0.5);
    ASSERT_TRUE(isRunning());
    Run("me:StopDoubleInteractiveAction() dz.me:holdStick(nil)");
    Play(1);
    EXPECT_FALSE(isRunning());

    Run("me:StartDoubleInteractiveAction(foe.entity, true) dz.me:holdStick(Vector3(1, 0, 0))");
    Play(0.5);
    // The pair ends while he is mounted, so the move flag has to be settled by the time he gets
    // off.
    Run("me:SetMultiplayerHorse(foe.id, 'Bip001 Pelvis', 0, 0)");
    Play(0.5);
    Run("me:StopDoubleInteractiveAction() dz.me:holdStick(nil)");
    Play(0.5);
    Run("me:DeleteMultiplayerHorse(foe.id)");
    EXPECT_FALSE(isRunning()) << "he has got off";

    // His own goal is 26 units away, but as a partner he shows the player's standstill. The moment
    // the pair ends his flag must be up again, with no frame in between.
    Run("foe:start(foe.walkTo, Vector3(2, 0, 10)) me:StartDoubleInteractiveAction(foe.entity, true)");
    Play(0.5);
    EXPECT_FALSE(isRunning()) << "like the leader";
    Run("me:StopDoubleInteractiveAction()");
    EXPECT_TRUE(isRunning()) << "on his own way";
}

TEST_ALONE(PlayerInGameTest, ThereIsACameraAlsoWhereTheBodyIsMissing)
{
    Run("dz.me.look = {model = 99998} require('game.scene').change(require('game.scene').id, Vector4(10, 0, -20, 135))");
    Play(8);
    // The scene change makes a new player while the fixture still holds the former one; the
    // difference proves that the change took place.
    EXPECT_NE(AppFacade::me().Get(), me.Get());
    EXPECT_TRUE(AppFacade::cameraManager->GetCameraView());
}

TEST_ALONE(PlayerInGameTest, WhoeverElseFliesSomewhereHoversThere)
{
    Run("guest = require('game.actors').Actor('Guest', Vector4(2, 2, -16, 0), 3, {hair = 2, wings = 40002})");
    ASSERT_TRUE(PlayUntil("guest.isDressed"));
    Run("guest.entity:ChangeFlyState(true) world.SetDoing(guest.id, 3) guest:start(guest.walkTo, Vector3(2, 2, -14))");
    const auto isFlying = [] {
        return Lua<Ref<Entites::MovableEntity>>("guest.entity")->animatorView()->GetBool(Game::AnimatorView::FLY_MOVING_HASH);
    };
    Play(0.3);
    EXPECT_TRUE(isFlying());
    ASSERT_TRUE(PlayUntil("guest.walk.hasArrived"));
    Play(0.5);
    EXPECT_FALSE(isFlying());
}

TEST_ALONE(PlayerInGameTest, WhoeverHoldsTheStickMovesOnWhenFloatingOrABlowOfTheArmsEnds)
{
    for (const char* place : {"", "dz.me:forceSyncPosition(Vector4(-16, -1, 8, 0)) dz.me:enterDiving()"}) {
        Run(place);
        Run("dz.me:holdStick(Vector3(1, 0, 0))");
        for (const char* script : {"me:ChangeFloatingState(true) wait(0.3) me:ChangeFloatingState(false)",
                                   "me:PlaySkillMaskAnim(-518604966, 0.1, 1) wait(0.3) me:StopSkillMaskTime()"}) {
            Play(0.5);
            Run(Format("ended = false startRoutine(function() {0} ended = true end)", script));
            ASSERT_TRUE(PlayUntil("ended"));
            // Checked with no further Play after the script, since a later update could hide a
            // flag that had dropped for a moment.
            EXPECT_TRUE(me->animatorView()->GetBool(Game::AnimatorView::ANIM_MOVE_HASH)) << place << script;
        }
    }
}

TEST_ALONE(PlayerInGameTest, WhoeverDiesOnHisWayStaysWhereHeFalls)
{
    for (const char* way :
         {"dz.me:onSetFlyState(true)", "dz.me:onSetFlyState(true) me:ChangeFlyCombatState(true)", "me:ChangeFloatingState(true)",
          "dz.me:forceSyncPosition(Vector4(-16, -1, 8, 0)) dz.me:enterDiving()"}) {
        Run(way);
        // Lets the take-off or dive settle first, so the distance to start comes from the stick
        // alone.
        Play(2);
        const Vector3 start = me->GetPositionVec3();
        Run("dz.me:holdStick(Vector3(1, 0, 0))");
        Play(0.7);
        Run("me:UpdateEntityDeadState(true, 0, 0)");
        // Read before another frame runs, to catch where death met him. The 0.1 check shows he was
        // really moving; below he may drift less than 1 although the stick stays held for two more
        // seconds.
        const Vector3 fallen = me->GetPositionVec3();
        EXPECT_GT(Vector3::Distance(fallen, start), 0.1f) << way;
        Play(2);
        EXPECT_LT(Vector3::Distance(me->GetPositionVec3(), fallen), 1) << way;
        Run("dz.me:holdStick(nil) me:UpdateEntityDeadState(false, 0, 0) me:OnAliveAction()");
        Run("me:ChangeFlyCombatState(false) me:ChangeFloatingState(false) dz.me:setMode('walk')");
        Play(1);
    }
}

TEST_ALONE(PlayerInGameTest, WhoeverFliesRoundAnObstacleLiesLevelAlsoAfterAClimb)
{
    Run("dz.me:standAt(Vector4(0, 1, 0, 0)) dz.me:onSetFlyState(true)");
    Play(2);
    // A pitch of -28 looks upwards, so stick forward makes him climb; the check below wants more
    // than 11 degrees of it.
    Run("require('game.camera').setView{pitch = -28, yaw = 0} me.playerMotorView:HandleStickMove(Vector2(0, 1))");
    Play(0.6);
    EXPECT_GT(me->positionAgent->forward().y, 0.2f);
    Run("me.playerMotorView:HandleStickMove(Vector2(0, 0)) dz.me:start(dz.me.flyTo, Vector3(0, 1.5, 27))");
    Play(2);
    // He must still be on the searched way round the obstacle, or a level body would prove
    // nothing. The 0.01 below leaves about half a degree.
    EXPECT_TRUE(me->isSpaceNav);
    EXPECT_NEAR(me->positionAgent->forward().y, 0, 0.01f);
}

TEST_ALONE(PlayerInGameTest, TeardownLeavesNoObjectTemplateOrHook)
{
    ASSERT_TRUE(me->config && me->playerMotorView->cameraViewTrans && me->modelView->grounderView);
    const Ref<Object> parts[] = {me->gameObject.Get(), me->config.Get(), CameraManager::worldCamera().Get()};
    me->OnEnterCloseShot();
    // The hook holds the entity that holds the hook, a ring that could keep both alive until
    // teardown clears it.
    Run("local held = me  me.getSpaceNaviMaxDistance = function() return held and 1 end");

    Run("dz.me:remove() me:OnDestroyEntity()");
    Play(0.1);
    for (const Ref<Object>& part : parts) EXPECT_FALSE(part);
    EXPECT_FALSE(AppFacade::me() || Huawei::HuaweiRTCore::enterCloseShot);
    // The fixture still holds him, so his fields can be read after he is destroyed; his hooks have
    // to be empty.
    EXPECT_FALSE(me->getSpaceNaviMaxDistance || me->actionTriggerEnter || me->playerMotorView->checkStickMove);
    for (const char* path : {"adapter/actors/EntityConfig.prefab", "adapter/actors/CameraBody.prefab"})
        EXPECT_FALSE(AppFacade::resManager->TryGetFromCache(path, path, TypeOf<GameObject>(), -1)) << path;
    // pcall gives false when the call raises an error, so a script that still has him gets an
    // error, not a path.
    EXPECT_FALSE(Lua<bool>("pcall(me.HasPathTo, me, Vector3(0, 0, 0))"));
}

TEST_ALONE(PlayerInGameTest, PicksVisibleTargetsThenPetsAndTheGround)
{
    Run(R"(
        local access
        ids, access = share(20)
        me:SetHitIdsArray(access)
        near, far = bring("Npc", 20001, Vector3(4, 0, -15)), bring("Npc", 20002, Vector3(4, 0, -14))
        bring("Npc", 20003, Vector3(4, 0, -10))
        pet = bring("Pet", 20004, Vector3(4, 0, -17))
        me.actionClickMove = function(point) clicked = point end)");
    const auto pet = AppFacade::entityManager->GetEntity(20004);
    pet->positionAgent->gameObject().layer = 23;
    pet->positionAgent->gameObject().AddComponent<SphereCollider>()->SetRadius(1.5f);
    // From here the pet is nearest at 5 units, then near at 7, far at 8 and the last one at 12, so
    // the pet loses to visible characters by rank and not by distance.
    PlaceCamera({4, 1, -22});

    Run("near:SeModelVisibleIgnoreBlock(false)");
    EXPECT_EQ(Lua<int>("me:OnClickLockTarget(middle)"), 1);
    // The picked character lands in slot 2, while the pet below lands in slot 1.
    EXPECT_EQ(Lua<std::string>("table.concat(ids, ' ', 1, 3)"), "0 20002 0");
    EXPECT_EQ(Lua<int>("me:CheckClickGameNpc(middle)"), 20002);
    Run("far:SeModelVisibleIgnoreBlock(false)");
    EXPECT_EQ(Lua<int>("me:OnClickLockTarget(middle) and ids[1]"), 20004);

    // Two up and tilted by 45 degrees, the view meets the ground two units ahead, from z -22 to
    // -20.
    PlaceCamera({-4, 2, -22}, 45);
    me->isUsingSkill = true;
    EXPECT_FALSE(Lua<bool>("me:OnClickGameGround(middle) or clicked ~= nil"));
    me->isUsingSkill = false;
    EXPECT_LT(Vector3::Distance(Lua<Vector3>("me:OnClickGameGround(middle) and clicked"), {-4, 0, -20}), 0.01f);
    EXPECT_EQ(Lua<Vector3>("me:GetFlySkillEmptyPos(10)").z, -10);
}

TEST_ALONE(PlayerInGameTest, ACharacterKnowsWhereTheCameraSeesIt)
{
    Run("npc = bring('Npc', 20001, Vector3(0, 0, -10)) npc:CustomizedLoadResources(true)");
    ASSERT_TRUE(PlayUntil("npc:GetBone('Bip001 Head')"));
    const auto npc = Lua<Ref<Entites::MovableEntity>>("npc");
    const auto view = FindFirst<Game::CameraView>();
    // Both camera places are 6 units from him, within this range of 10. So when the checks turn
    // false from z -4, it is because he is behind the camera, not because he is far.
    view->cameraDiscernMax = view->questDiscernMax = 10;
    const auto lookFrom = [&](Vector3 position) {
        view->transform().SetPositionAndRotation(position, {});
        PlaceCamera(position);
    };

    lookFrom({0, 1, -16});
    EXPECT_TRUE(npc->CheckCameraDiscern());
    EXPECT_TRUE(npc->CheckQuestDiscern());
    EXPECT_TRUE(npc->InVisualField());
    EXPECT_NEAR(npc->GetEntityBounds().x, ScreenInfo::width / 2.0f, 5);
    const float offCentre = npc->GetDistanceToScreenCenter();
    npc->SetAgentPos({1, 0, -10});
    EXPECT_GT(npc->GetDistanceToScreenCenter(), offCentre + 20);

    lookFrom({0, 1, -4});
    EXPECT_FALSE(npc->CheckCameraDiscern() || npc->CheckQuestDiscern() || npc->InVisualField());
    EXPECT_EQ(npc->GetDistanceToScreenCenter(), -1);
}

TEST_ALONE(PlayerInGameTest, PicksTheNearestFurnitureAndListsThatJustBehindIt)
{
    Transform& home = GameObject::Create("HomeInstance(1)")->transform();
    // The number before the underscore is the id that comes back. The rug has none and is passed
    // over although it lies between; the table, 1.5 behind the chair, is listed, the bed, 8
    // behind, is not.
    for (const auto& [name, z] : {std::pair{"7_chair", -18.0f}, {"rug", -17.5f}, {"8_table", -16.5f}, {"9_bed", -10.0f}}) {
        const Ref<GameObject> piece = GameObject::Create(name);
        piece->transform().SetParent(&home);
        piece->transform().SetPosition({4, 1, z});
        piece->AddComponent<BoxCollider>();
    }
    PlaceCamera({4, 1, -22});
    std::vector<int> heard;
    me->actionClickHomeObject = [&](int picked, const std::vector<int>& inRange) {
        heard = inRange;
        heard.push_back(picked);
    };
    EXPECT_FALSE(Lua<bool>("pcall(me.OnClickHomeObject, me, middle, 1, -1, 2, 50)"));
    EXPECT_TRUE(Lua<bool>("me:OnClickHomeObject(middle, 1, 8, 2, 50)"));
    EXPECT_EQ(heard, (std::vector{8, 7}));

    // Scripts get the list with Count and an index from 0, unlike a Lua table; 7:1:8 means 7
    // picked, one in range, and that one is 8.
    Run("me.actionClickHomeObject = function(picked, inRange) told = picked .. ':' .. inRange.Count .. ':' .. inRange[0] end");
    Run("me:OnClickHomeObject(middle, 1, 8, 2, 50)");
    EXPECT_EQ(Lua<std::string>("told"), "7:1:8");
}

TEST_ALONE(PlayerInGameTest, PublishesItsWayAndCountsItsMarkers)
{
    Run(R"(
        local access
        way, access = share(61)
        me:RegNaviPathAccess(access)
        me:NaviTo(Vector3(0, 0, -9.5), false)
        me:RefreshNaviPathData())");
    // Points lie in threes from slot 1, with their number in slot 61: two points, so slot 6 is the
    // z of the second and slot 3 the z of the first.
    EXPECT_EQ(Lua<int>("way[61]"), 2);
    EXPECT_NEAR(Lua<float>("way[6]"), -9.5f, 0.01f);
    // The limit cuts 5 markers to 3, and an interval of 0 gives none instead of an endless row.
    for (const auto& [interval, maxCount, markers] : {std::tuple{2.0f, 20, 5}, {2.0f, 3, 3}, {7.5f, 20, 0}, {0.0f, 20, 0}}) {
        me->SetupPathPoint("", interval, maxCount);
        EXPECT_EQ(me->RefreshPathPointEffectList(), markers) << interval;
        me->UpdatePathPoint(false);
    }
    EXPECT_THROW(me->SetupPathPoint("", 1, -1), std::out_of_range);
    Play(1);
    Run("me:RefreshNaviPathData()");
    EXPECT_NEAR(Lua<float>("way[3]"), me->GetPositionVec3().z, 0.5f) << "only the way that is left";

    Run("me:PlayRouteSteps(Vector3(0, 0, -20), Vector3(0, 0, -10), {}, {}, 0, true)");
    EXPECT_EQ(log.Take("PlayRouteSteps"), 1);
}

TEST_ALONE(PlayerInGameTest, ARouteGetsAPrintAtEachWholeIntervalAfterItsStart)
{
    Load::EffectCache::Instance().Setup(100, &GameObject::Create("effects")->transform());
    const auto effect = Load::EffectCache::Instance().TryGet("npc/ef_wupin_01", true);
    ASSERT_TRUE(effect);
    GameObject& child = *GameObject::Create("prints");
    child.transform().SetParent(effect->target.Get());
    const auto prints = child.AddComponent<ParticleSystem>();
    auto& burst = prints->emission.bursts.emplace_back();
    // One particle for each request, so the particle count is the number of prints.
    burst.count = 1;
    burst.time = 1000;  // only on request
    TakeAsAuthored(*effect->targetObj);
    // Given back after the change, so the route below gets this same effect, with the counting
    // particles in it.
    Load::EffectCache::Instance().Return(effect);

    Run(Format(R"(
        local access
        slots, access = share(71)
        slots[{0}], slots[{1}] = "npc/ef_wupin_01", -1
        left = Draxen.Entites.EffectItemInfo.New()
        left.shareMem = access)",
               int{Entites::EffectMemId::path}, int{Entites::EffectMemId::layer}));
    Game::CameraHitCheck::HideMainPlayer();
    // Five units at an interval of 2 give prints at 2 and 4, none at the start.
    for (const auto& [ignoreMesh, count] : {std::pair{"false", 0}, {"true", 2}}) {  // there is no mesh here
        Run(Format("me:PlayRouteSteps(Vector3(40, 0, 0), Vector3(40, 0, 5), {{left}}, {{}}, 2, {0})", ignoreMesh));
        EXPECT_EQ(prints->particleCount(), count);
    }
    EXPECT_EQ(prints->gameObject().layer, LayerDefine::LAYER_MAIN_PLAYER) << "they show, although he himself is too near";
    Run("me:StopRouteSteps({left}, {})");
    EXPECT_FALSE(prints && prints->IsActiveAndEnabled());
}

TEST_ALONE(PlayerInGameTest, MeasuresWaysAndKeepsADungeonDashOnTheMesh)
{
    EXPECT_NEAR(me->GetNaviDist({0, 0, -20}, {0, 0, -10}), 10, 0.01f);
    EXPECT_GT(me->GetNaviDist({0, 0, 12}, {0, 0, 22}), 14);
    EXPECT_EQ(Lua<float>("me:CalcTargetNavDist(bring('FakeNpc', 20001, Vector3(-45, 0, -20)))"), EntityMainPlayer::NOT_FOUND);

    // Outside a dungeon the goal is kept even off the mesh; inside, the same dash ends short of z
    // -28.5.
    EXPECT_NEAR(me->GetMoveSkillPos({0, 0, -20}, {0, 0, -31, 0}).z, -31, 0.01f);
    me->inDungeon = true;
    EXPECT_GT(me->GetMoveSkillPos({0, 0, -20}, {0, 0, -31, 0}).z, -28.5f);
    EXPECT_TRUE(me->InSkillRange({0, 0, -20}, {0, 0.5f, -17}, 4));
    // With 3 along and 1.5 up the target is about 3.35 away, still under 4, so height has a limit
    // of its own.
    EXPECT_FALSE(me->InSkillRange({0, 0, -20}, {0, 1.5f, -17}, 4));
}

TEST_ALONE(PlayerInGameTest, StepsLeaveThePrintsOfTheirGroundButNoneInTheAir)
{
    // The returned table is empty, so the names asked for are the evidence. The character takes
    // the npc names, the player the others.
    Run(R"(
        Draxen.AppFacade.footstepsManager:InitFootstepsInfo {
            {index = 20, footLeftEffect = "left", footRightEffect = "right", npcLeftEffect = "paw", npcRightEffect = "claw"}}
        asked = ""
        npc = bring("Npc", 20001, Vector3(3, 0, -10))
        npc.hasFootSteps = true
        for _, walker in ipairs{me, npc} do
            walker.getFootStepInfo = function(effect)
                asked = asked .. effect .. " "
                return {}
            end
        end)");
    const auto npc = Lua<Ref<Entites::Entity>>("npc");
    for (Entites::Entity* walker : std::initializer_list<Entites::Entity*>{me.Get(), npc.Get()}) {
        walker->materialId = 20;
        for (const int right : {0, 1}) walker->PlayFootsteps(right);
    }
    EXPECT_EQ(Lua<std::string>("asked"), "left right paw claw ");

    Run("asked = '' me:SetSpecialFootsteps(true, 3, 'ski', 'ski')");
    // The flying round comes first and must leave asked empty, so there is no need to clear it
    // before the second.
    for (const bool flies : {true, false}) {
        me->ChangeFlyState(flies);
        me->PlayFootsteps(0);
        EXPECT_EQ(Lua<std::string>("asked"), flies ? "" : "ski ");
    }
}

TEST_ALONE(PlayerInGameTest, AMountPrintsWithTheFeetThatTouchTheGround)
{
    Run(R"(
        Draxen.AppFacade.footstepsManager:SetRideSpecialFootsteps(true, "hoof")
        me.getFootStepInfo = function() return {require("game.effects").describeLasting("leftPrint")} end
        me:InitRideFootBones {"HP_saddlebag", '40001_skeleton(Clone)'}
        dz.me:setRide(true))");
    Play(1);
    const auto prints = [this](int foot) {
        me->materialId = PhysxDef::DEFAULT;
        me->PlayFootsteps(foot);
        Play(FRAME);
        const Ref<GameObject> emitter = GameObject::Find("footprint(Clone)");
        return emitter ? emitter->InChildren<ParticleSystem>()->particleCount() : 0;
    };
    // Feet count from 1 in the order the bones were listed: the saddlebag hangs in the air, the
    // skeleton's root is on the ground.
    EXPECT_EQ(prints(1), 0);
    EXPECT_GT(prints(2), 0);
}

TEST_ALONE(PlayerInGameTest, ThePlateFollowsTheHeadOfWhoJumpsOutOfTheWater)
{
    Run("me:ChangeSwimState(true, true, false, 0.3)");
    Play(1);
    const float swimming = me->headNode()->position().y;
    me->clientWorldData.doing_type = GameConst::DOING_SWIM;
    me->PlayJumpAction(false, true);
    // One update by hand instead of Play, so the plate and the head are compared in the same pose.
    me->CommonUpdate();
    EXPECT_NEAR(me->headNode()->position().y, me->GetBone("Bip001 Head")->position().y + me->jumpToplogoOffset, 0.01f);
    me->OnJumpEnd();
    EXPECT_FALSE(me->updateToplogoHeight);
    // After the jump the plate must not fall back to the height it had while swimming.
    EXPECT_NE(me->headNode()->position().y, swimming);
}
