#include "app/const/entities.h"
#include "app/const/layer_define.h"
#include "app/const/physics.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_hit_check.h"
#include "camera/view/camera_view.h"
#include "camera/virtual/virtual_camera_base.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "character/animation/ik/ilookat_view.h"
#include "character/animation/view/animator_view.h"
#include "character/face/separable_sss.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "core/engine/game_object_ex.h"
#include "core/engine/transform_ex.h"
#include "core/text.h"
#include "entities/kinds/creatures/entity_vehicle.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "entities/player/main_player_config.h"
#include "entities/records/effect_mem_id.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/clip_player.h"
#include "host/device/screen_info.h"
#include "host/particles/particle_system.h"
#include "host/physics/collision_scene.h"
#include "host/physics/dynamic_bone.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/camera.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "movement/motor/player_motor_view.h"
#include "render/quality/custom_detail_quality.h"
#include "render/quality/quality_manager.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"
#include "resources/caches/effect_cache.h"
#include "resources/resources_manager.h"
#include "support/sample_game.h"
#include "support/taken_as_authored.h"

using namespace Draxen;
using namespace host;
using Entites::EntityMainPlayer;
using Game::ShaderView;
using Manager::CameraManager;

namespace
{

/// The sample's player stands still at (0, 0, -20), and is the scripts' `me`.
class PlayerInGameTest : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        Run(R"(
            dz.me:standAt(Vector4(0, 0, -20, 0))
            me, arrays = dz.me.entity, require "arrays"
            function bring(kind, id, place)
                world.CreateActor(id, place.x, place.y, place.z, 0)
                local entity = Draxen.AppFacade.entityManager:LoadEntityModelSync(kind)
                require("game.entities").setUp(entity, id, "villager")
                entity:SetAgentPos(place)
                return entity
            end)");
        Play(1);
        me = AppFacade::me().Get();
    }

    /// Looks along +z from there, and gives the scripts the screen's `middle`.
    void PlaceCamera(Vector3 position, float pitch = 0)
    {
        AppFacade::cameraManager->SetCameraViewEnable(false);
        const Ref<Camera> camera = CameraManager::worldCamera();
        camera->transform().SetPositionAndRotation(position, Quaternion::Euler(pitch, 0, 0));
        const Vector3 middle = camera->WorldToScreenPoint(position + camera->transform().forward());
        Run(Format("middle = Vector2({0}, {1})", middle.x, middle.y));
        CollisionScene::SyncPlacements();
    }

    /// Half a second each of approach and of darkness, the latter at a time scale of 0.5.
    void StartBossShot()
    {
        Run(R"(
            dz.global.ui:open(17002)
            local access
            shot, access = arrays.of {30, 0.5, 0.2, 0, 1, -3, 0, 0, 0, "", 0.5, 0.2, 0.1, 0.3, 0.1}
            me:SetCameraShow(bring("FakeNpc", 20001, Vector3(3, 0, -10)), access))");
    }
    bool IsShotOver()
    {
        return Time::timeScale == 1 && DynamicBoneSetting::enabled && !AppFacade::cameraManager->disableCameraView &&
               ShaderView::currentDarkWorldPriority == ShaderView::NONE && Lua<bool>("dz.global.ui:isShown(17002)");
    }

    Held<EntityMainPlayer> me;
};

}

TEST_ALONE(PlayerInGameTest, StaysWhereHeIsWhenHeLeavesMovingPlatforms)
{
    Run("dz.me:start(dz.me.walkTo, Vector3(2, 0, -8))");
    Play(1);
    me->SetInMobileArea(true);
    Play(3);
    const Vector3 here = me->GetPositionVec3();
    EXPECT_NEAR(here.z, -8, 0.3f);
    me->SetInMobileArea(false);
    Play(0.5);
    EXPECT_LT(Vector3::Distance(me->GetPositionVec3(), here), 0.1f);
}

TEST_ALONE(PlayerInGameTest, TheCameraKeepsTheHeightOfAVehicleWhenASprintOrDodgeEndsAboard)
{
    const auto height = [&] {
        Play(3);
        return CameraManager::worldCamera()->transform().position().y - me->GetPositionVec3().y;
    };
    const float onFoot = height();
    Run("me:SetVehicleStatus(true, 0, 2.5)");
    const float aboard = height();
    EXPECT_GT(aboard, onFoot + 0.5f);
    for (const char* start : {"me:StartSprint()", "me:SprintJump()", "me:DodgeJump()"}) {
        for (const char* end : {"me:StopDodge()", "me:OnDodgeEnd(false)"}) {
            Run(Format("me:SetVehicleStatus(false, 0, 0) {0} me:SetVehicleStatus(true, 0, 2.5) {1}", start, end));
            EXPECT_NEAR(height(), aboard, 0.01f) << start << end;
        }
    }
    Run("me:SetVehicleStatus(false, 0, 0) me:DodgeJump()");
    Play(0.2);
    Run("me:StopDodge()");
    EXPECT_NEAR(height(), onFoot, 0.01f);

    Run("Draxen.AppFacade.cameraManager:SetInteractiveActionCameraY(0.8)");
    const float seated = height();
    for (const char* start : {"me:StartSprint()", "me:SprintJump()", "me:DodgeJump()"}) {
        for (const char* end : {"me:StopDodge()", "me:OnDodgeEnd(false)"}) {
            Run(Format("{0} Draxen.AppFacade.cameraManager:SetInteractiveActionCameraY(0.8) {1}", start, end));
            EXPECT_NEAR(height(), seated, 0.01f) << start << end;
        }
    }
    Run("Draxen.AppFacade.cameraManager:SetInteractiveActionCameraY(0)");
    me->dodgeTargetY = 0.6f;
    Run("me:DodgeJump() me:SetVehicleStatus(true, 0, 0) me:StopDodge()");
    EXPECT_NEAR(height(), onFoot, 0.01f) << "a vehicle without a height of its own";

    Run("me:SetVehicleStatus(false, 0, 0) dz.me:onSetFlyState(true)");
    const float aloft = height();
    Run("me:DodgeJump() me:StopDodge()");
    EXPECT_NEAR(height(), aloft, 0.01f);
    Run("dz.me:onSetFlyState(false)");
    height();
    Run("me:DodgeJump() me:ChangeSwimState(true, false, true, 1) me:StopDodge()");
    Play(0.3);
    const float sinking = CameraManager::worldCamera()->transform().position().y - me->GetPositionVec3().y;
    EXPECT_GT(sinking, height()) << "no deeper than the water asks for";
}

TEST_ALONE(PlayerInGameTest, StandsUprightOnceWhatHasCoveredTheEndOfAFallOrFlightIsOver)
{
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
    Run("me:StartDoubleInteractiveAction(foe.entity, true) dz.me:holdStick(Vector3(1, 0, 0))");
    Play(0.5);
    ASSERT_TRUE(isRunning());
    Run("me:StopDoubleInteractiveAction() dz.me:holdStick(nil)");
    Play(1);
    EXPECT_FALSE(isRunning());

    Run("me:StartDoubleInteractiveAction(foe.entity, true) dz.me:holdStick(Vector3(1, 0, 0))");
    Play(0.5);
    Run("me:SetMultiplayerHorse(foe.id, 'Bip001 Pelvis', 0, 0)");
    Play(0.5);
    Run("me:StopDoubleInteractiveAction() dz.me:holdStick(nil)");
    Play(0.5);
    Run("me:DeleteMultiplayerHorse(foe.id)");
    EXPECT_FALSE(isRunning()) << "he has got off";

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
        Play(2);
        const Vector3 start = me->GetPositionVec3();
        Run("dz.me:holdStick(Vector3(1, 0, 0))");
        Play(0.7);
        Run("me:UpdateEntityDeadState(true, 0, 0)");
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
    Run("require('game.camera').setView{pitch = -28, yaw = 0} me.playerMotorView:HandleStickMove(Vector2(0, 1))");
    Play(0.6);
    EXPECT_GT(me->positionAgent->forward().y, 0.2f);
    Run("me.playerMotorView:HandleStickMove(Vector2(0, 0)) dz.me:start(dz.me.flyTo, Vector3(0, 1.5, 27))");
    Play(2);
    EXPECT_TRUE(me->isSpaceNav);
    EXPECT_NEAR(me->positionAgent->forward().y, 0, 0.01f);
}

TEST_ALONE(PlayerInGameTest, TeardownLeavesNoObjectTemplateOrHook)
{
    ASSERT_TRUE(me->config && me->playerMotorView->cameraViewTrans && me->modelView->grounderView);
    const Ref<Object> parts[] = {me->gameObject.Get(), me->config.Get(), CameraManager::worldCamera().Get()};
    me->OnEnterCloseShot();
    Run("local held = me  me.getSpaceNaviMaxDistance = function() return held and 1 end");

    Run("dz.me:remove() me:OnDestroyEntity()");
    Play(0.1);
    for (const Ref<Object>& part : parts) EXPECT_FALSE(part);
    EXPECT_FALSE(AppFacade::me() || Huawei::HuaweiRTCore::enterCloseShot);
    EXPECT_FALSE(me->getSpaceNaviMaxDistance || me->actionTriggerEnter || me->playerMotorView->checkStickMove);
    for (const char* path : {"adapter/actors/EntityConfig.prefab", "adapter/actors/CameraBody.prefab"})
        EXPECT_FALSE(AppFacade::resManager->TryGetFromCache(path, path, TypeOf<GameObject>(), -1)) << path;
    EXPECT_FALSE(Lua<bool>("pcall(me.HasPathTo, me, Vector3(0, 0, 0))"));
}

TEST_ALONE(PlayerInGameTest, WhoStandsInTheCamerasWayIsHiddenUntilThePlayerGoes)
{
    Run("npc = bring('Npc', 20001, Vector3(4, 0, -15))");
    const auto npc = AppFacade::entityManager->GetMovableEntity(20001);
    const int layer = npc->positionAgent->gameObject().layer;
    npc->ForbidPosSync(true);
    npc->SetAgentPos(CameraManager::worldCamera()->transform().position());
    Play(0.5);
    EXPECT_EQ(npc->positionAgent->gameObject().layer, LayerDefine::LAYER_HIDE_ENTITY);
    Run("dz.me:remove()");
    EXPECT_EQ(npc->positionAgent->gameObject().layer, layer);
}

TEST_ALONE(PlayerInGameTest, TheBossShotSlowsAndDarkensTheWorldAndGivesItBack)
{
    const Ref<Transform> rig = AppFacade::cameraManager->GetCameraParentTrans();
    const auto lastBlow = Make<Game::VirtualCameraBase>();
    lastBlow->UpdateCameraState({0, 2, -20}, Vector3::Zero, 50, 1);
    Game::VirtualCameraProcessor::master().PushVirtualCamera(lastBlow.Get(), 0);
    Play(0.1);
    StartBossShot();
    Play(0.25);
    EXPECT_EQ(Time::timeScale, 0.2f);
    EXPECT_FALSE(Lua<bool>("dz.global.ui:isShown(17002)"));
    Play(0.5);
    EXPECT_EQ(Time::timeScale, 0.5f);
    EXPECT_EQ(ShaderView::currentDarkWorldPriority, ShaderView::BLINDNESS);
    EXPECT_EQ(rig->localPosition(), (Vector3{3, 1, -13}));
    EXPECT_EQ(CameraManager::worldCamera()->fieldOfView, 30);
    Play(0.5);
    EXPECT_TRUE(IsShotOver());
    EXPECT_LT(rig->localPosition().z, -15);
    EXPECT_EQ(CameraManager::worldCamera()->fieldOfView, 50);

    EXPECT_FALSE(Lua<bool>("pcall(me.SetCameraShow, me, me, arrays.lend {30, 0.5, 0.2})"));
    EXPECT_TRUE(IsShotOver());
}

TEST_ALONE(PlayerInGameTest, TheClipOfABossShotPlaysToItsEndAndLeavesTheCamera)
{
    const Transform& camera = CameraManager::worldCamera()->transform();
    const auto clip = New<AnimationClip>();
    clip->SetCurve("", "Transform", "localPosition.x", AnimationCurve::Linear(0, 0, 1, 20));
    ComponentEx::GetOrAddComponent<ClipPlayer>(*CameraManager::worldCamera())->AddClip(clip.Get(), "fall");
    Run("shot, access = arrays.of {30, 0.1, 1, 0, 1, -3, 0, 0, 0, 'fall', 0.5, 0.2, 0.1, 0.3, 0.1} "
        "me:SetCameraShow(bring('FakeNpc', 20001, Vector3(3, 0, -10)), access)");
    Play(2);
    EXPECT_NEAR(camera.localPosition().x, 19, 1);
    Play(0.5);
    EXPECT_EQ(Time::timeScale, 1);
    EXPECT_EQ(camera.localPosition(), Vector3::Zero);
}

TEST_ALONE(PlayerInGameTest, ASecondBossShotEndsTheFirst)
{
    StartBossShot();
    Play(0.75);
    Run("dz.me.entity:SetCameraShow(bring('FakeNpc', 20002, Vector3(3, 0, -10)), select(2, arrays.of {30, 0.5, 0.2, 0, 1, -3, 0, "
        "0, 0, '', 0.5, 0.2, 0.1, 0.3, 0.1}))");
    Play(0.75);  // the first one would have ended by now
    EXPECT_TRUE(AppFacade::cameraManager->disableCameraView);
    EXPECT_FALSE(DynamicBoneSetting::enabled);
    Play(0.75);
    EXPECT_TRUE(IsShotOver());
}

TEST_ALONE(PlayerInGameTest, TeardownEndsTheBossShot)
{
    StartBossShot();
    Play(0.75);
    Run("dz.me:remove()");
    EXPECT_TRUE(IsShotOver());
    Play(0.1);
    EXPECT_TRUE(IsShotOver());
}

TEST_ALONE(PlayerInGameTest, ACloseShotTellsTheScriptsAndIsUndone)
{
    me->OnEnterCloseShot();
    EXPECT_TRUE(me->lookAtView()->lookCamera && Huawei::HuaweiRTCore::enterCloseShot);
    me->OnExitCloseShot();
    EXPECT_FALSE(me->lookAtView()->lookCamera || Huawei::HuaweiRTCore::enterCloseShot);
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.onEnterNearModeAnim'].times * notedCalls['dz.cmd.onOutNearModeAnim'].times"), 1);
}

TEST_ALONE(PlayerInGameTest, HairThatComesDuringACloseShotIsInThePlayersOwnShadowMap)
{
    auto& shadows = AppFacade::qualityManager->current->resolutionShadow;
    shadows.characterShadowQuality = Quality::CharacterShadowQualityLevel::EXTRA_MAP;
    shadows.extraShadowMapResolution = Quality::ShadowQualityLevel::LEVEL_5_128;
    Run("dz.me:dress {hair = 0}");
    Play(0.5);
    me->OnEnterCloseShot();
    Run("dz.me:dress {hair = 2}");
    Play(1);
    const Ref<SkinnedMeshRenderer> hair = me->modelView->hairPartModel->skinnedMeshRenderer;
    EXPECT_GT(hair->EditBlock().GetInt("_SoftShadowType"), 1);
    me->OnExitCloseShot();
    EXPECT_EQ(hair->EditBlock().GetInt("_SoftShadowType"), 0);
}

TEST_ALONE(PlayerInGameTest, SkinScattersLightDuringACloseShotWhateverHeChangesInto)
{
    me->OnEnterCloseShot();
    for (const char* look : {"{body = 2}", "{model = 30101}", "{body = 2, hair = 2}"}) {
        Run(Format("dz.me:dress {0}", look));
        Play(1.5);
        EXPECT_TRUE(Face::SeparableSSS::SSSon) << look;
        const Ref<SkinnedMeshRenderer> face = me->modelView->GetFacePartSkinnedMeshRenderer();
        EXPECT_TRUE(!face || face->sharedMaterial()->IsShaderPassEnabled("Always")) << look;
    }
    me->OnExitCloseShot();
    EXPECT_FALSE(Face::SeparableSSS::SSSon);
}

TEST_ALONE(PlayerInGameTest, HairIsSortedWheneverItComesAndAgainAfterACloseShot)
{
    const auto sorts = [&](bool setting) {
        AppFacade::qualityManager->current->charMeshTex.bigWorldHairTriangleSortOn = setting;
        Play(0.1);
        const Ref<SkinnedMeshRenderer> hair = me->modelView->hairPartModel->skinnedMeshRenderer;
        return hair && hair->triangleSort;
    };
    Run("dz.me:dress {hair = 0}");
    Play(0.5);
    EXPECT_FALSE(sorts(true));
    Run("dz.me:dress {hair = 2}");
    Play(1);
    EXPECT_TRUE(sorts(true));

    me->OnEnterCloseShot();
    me->OnExitCloseShot();
    EXPECT_TRUE(sorts(true));

    AppFacade::qualityManager->current->charMeshTex.closeShotTriangleSortOn = true;
    me->OnEnterPhotographMode();
    EXPECT_TRUE(sorts(false)) << "the photograph still sorts all of him";
    me->OnExitPhotographMode();
    EXPECT_FALSE(sorts(false));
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
    PlaceCamera({4, 1, -22});

    Run("near:SeModelVisibleIgnoreBlock(false)");
    EXPECT_EQ(Lua<int>("me:OnClickLockTarget(middle)"), 1);
    EXPECT_EQ(Lua<std::string>("table.concat(ids, ' ', 1, 3)"), "0 20002 0");
    EXPECT_EQ(Lua<int>("me:CheckClickGameNpc(middle)"), 20002);
    Run("far:SeModelVisibleIgnoreBlock(false)");
    EXPECT_EQ(Lua<int>("me:OnClickLockTarget(middle) and ids[1]"), 20004);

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
    EXPECT_EQ(Lua<int>("way[61]"), 2);
    EXPECT_NEAR(Lua<float>("way[6]"), -9.5f, 0.01f);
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
    burst.count = 1;
    burst.time = 1000;  // only on request
    TakeAsAuthored(*effect->targetObj);
    Load::EffectCache::Instance().Return(effect);

    Run(Format(R"(
        local access
        slots, access = share(71)
        slots[{0}], slots[{1}] = "npc/ef_wupin_01", -1
        left = Draxen.Entites.EffectItemInfo.New()
        left.shareMem = access)",
               int{Entites::EffectMemId::path}, int{Entites::EffectMemId::layer}));
    Game::CameraHitCheck::HideMainPlayer();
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

    EXPECT_NEAR(me->GetMoveSkillPos({0, 0, -20}, {0, 0, -31, 0}).z, -31, 0.01f);
    me->inDungeon = true;
    EXPECT_GT(me->GetMoveSkillPos({0, 0, -20}, {0, 0, -31, 0}).z, -28.5f);
    EXPECT_TRUE(me->InSkillRange({0, 0, -20}, {0, 0.5f, -17}, 4));
    EXPECT_FALSE(me->InSkillRange({0, 0, -20}, {0, 1.5f, -17}, 4));
}

TEST_ALONE(PlayerInGameTest, AVehicleThatHangsOnThePlayerAlwaysGetsItsModelBack)
{
    Run("cart = bring('Vehicle', 20001, Vector3(2, 0, -18))");
    Play(1);
    const auto cart = AppFacade::entityManager->GetEntity(20001);
    const Ref<Transform> model = cart->skeletonView()->skeletonRoot, body = me->skeletonView()->skeletonRoot;
    Run(Format("cart:ChangeVehicleLayer({0})", LayerDefine::LAYER_MAIN_PLAYER));
    const auto board = [&](const char* seat) {
        Run(Format("cart:VehicleLoadPlayer(me, '', '{0}', Vector3(0, 0, 0), true, false, false)", seat));
    };
    const auto leave = [&] {
        Game::CameraHitCheck::HideMainPlayer();
        Run("cart:VehicleUnloadPlayer(me.id, me, false)");
        Play(0.2);
        EXPECT_EQ(model->gameObject().layer, LayerDefine::LAYER_MAIN_PLAYER) << "it shows again, also without him";
        EXPECT_EQ(model->parent(), cart->modelRoot.Get());
        EXPECT_EQ(body->parent(), me->modelRoot.Get());
        EXPECT_FALSE(me->hasVehicleEnt);
    };

    for (const auto& [seat, seated] : {std::pair{"Bip001 Head", true}, {"no such bone", false}}) {
        board(seat);
        Play(0.2);
        EXPECT_EQ(model->parent(), me->modelRoot.Get());
        EXPECT_EQ(body->IsChildOf(*model) && me->hasVehicleEnt, seated);
        leave();
    }

    for (const double seconds : {0.5, 0.0}) {
        for (const char* withPlayer : {"true", "false", "true", "false"}) {
            Run(Format("cart:VehicleLoadPlayer(me, '', 'Bip001 Head', Vector3(0, 0, 0), {0}, false, false)", withPlayer));
            Play(seconds);
        }
        Play(0.5);
        EXPECT_LT(me->GetPositionVec3().y, 2) << "he stays on the cart, however he sits there";
        leave();
    }

    for (const char* withPlayer : {"true", "false"}) {
        for (const char* pulls : {"false", "true"})
            Run(Format("cart:VehicleLoadPlayer(me, 'Bip001 Head', 'Bip001 Head', Vector3(0, 0, 0), {0}, {1}, false)", withPlayer,
                       pulls));
        Play(0.2);
        EXPECT_LT(me->GetPositionVec3().y, 2) << "they don't carry each other";
        leave();
    }

    Run("wagon = bring('Vehicle', 20002, Vector3(-4, 0, -15))");
    for (const bool hangs : {true, false}) {
        Run(Format("cart:VehicleLoadPlayer(me, '', 'Bip001 Head', Vector3(0, 0, 0), {0}, false, false)",
                   hangs ? "true" : "false"));
        Run(R"(wagon:VehicleLoadPlayer(me, '', 'Bip001 Head', Vector3(0, 0, 0), true, false, false)
               cart:VehicleUnloadPlayer(me.id, me, true))");
        Play(0.2);
        EXPECT_EQ(model->parent(), cart->modelRoot.Get());
        EXPECT_EQ(me->vehicleEntityId, 20002u) << "he has changed from one to the other";
        EXPECT_FALSE(me->IsForbidPosSync()) << "that one moves with him";
        EXPECT_NEAR(me->GetPositionVec3().x, -4, 0.1f);
        Run("wagon:VehicleUnloadPlayer(me.id, me, false)");
        leave();
    }

    Run(R"(cart:VehicleLoadPlayer(me, '', 'Bip001 Head', Vector3(0, 0, 0), false, false, false)
           wagon:VehicleLoadPlayer(me, 'Bip001 Head', '', Vector3(0, 0, 0), true, true, false)
           cart:VehicleUnloadPlayer(me.id, me, false))");
    Play(0.2);
    EXPECT_TRUE(me->hasVehicleEnt && !me->vehicleForbidMoveAnim) << "he takes the wagon along on foot";
    me->SetAgentPos({1, 0, -20});  // as the logic does after his update
    AppFacade::entityManager->CommonLateUpdate();
    EXPECT_EQ(AppFacade::entityManager->GetEntity(20002)->GetPositionVec3(), me->GetPositionVec3());
    Run("wagon:VehicleUnloadPlayer(me.id, me, false)");

    Run("dz.me:setRide(true)");
    Play(0.2);
    const Ref<Transform> saddle = body->parent();
    board("Bip001 Head");
    Play(0.2);
    Run("cart:VehicleUnloadPlayer(me.id, me, false)");
    EXPECT_EQ(body->parent(), saddle.Get());
    board("Bip001 Head");
    for (const char* mounted : {"false", "true", "false"}) {
        Run(Format("dz.me:setRide({0})", mounted));
        Play(0.2);
    }
    EXPECT_TRUE(body->IsChildOf(*model)) << "he has dismounted in the cart";
    leave();

    me->modelView->forceSyncLoad = false;
    Run("dz.me:dress {hair = 2}");  // the boarding waits behind this load
    board("Bip001 Head");
    leave();

    TransformEx::ChangeLayersRecursively(*model, LayerDefine::LAYER_HIDE_ENTITY);  // it stands at the lens
    board("Bip001 Head");
    Play(1);
    EXPECT_EQ(model->gameObject().layer, cart->gameObject->layer) << "he sees what he rides";
    Run("dz.me:remove()");
    Play(0.1);
    ASSERT_TRUE(model);
    EXPECT_EQ(model->parent(), cart->modelRoot.Get());
}

TEST_ALONE(PlayerInGameTest, WhoSitsDownElsewhereStaysThereWhenHisFirstSeatIsLoaded)
{
    const auto addSeat = [](const char* place) {
        Run(
            Format("local seat = Host.GameObject.Create('seat') seat.transform.position = Vector3({0}) "
                   "seat:AddComponent('Draxen.StaticVehicle')",
                   place));
    };
    addSeat("3.5, 0, -18");
    Run("me:PlayOuterAction('', '10004_wave', true, true, 0, false) me:LoadStaticVehicle(1.5, 0, -22, '', '', true)");
    Run("me:LoadStaticVehicle(3.5, 0, -18, '', '', true)");
    addSeat("1.5, 0, -22");
    Play(2.5);
    EXPECT_EQ(Lua<Vector3>("me.positionAgent.position"), Vector3(3.5f, 0, -18));
}

TEST_ALONE(PlayerInGameTest, AVehicleThatIsRemovedLetsItsRidersGo)
{
    for (const bool withPlayer : {true, false}) {
        Run("cart = bring('Vehicle', 20001, Vector3(2, 0, -18))");
        Play(1);
        const Ref<Transform> body = me->skeletonView()->skeletonRoot;
        Run(Format("cart:VehicleLoadPlayer(me, '', 'Bip001 Head', Vector3(0, 0, 0), {0}, false, false)",
                   withPlayer ? "true" : "false"));
        Play(0.2);
        Run("cart:OnDestroyEntity()");
        Play(0.2);
        ASSERT_TRUE(body) << withPlayer;
        EXPECT_EQ(body->parent(), me->modelRoot.Get());
        EXPECT_FALSE(me->hasVehicleEnt || me->vehicleForbidMoveAnim || me->IsForbidPosSync());
    }
}

TEST_ALONE(PlayerInGameTest, StepsLeaveThePrintsOfTheirGroundButNoneInTheAir)
{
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
    EXPECT_EQ(prints(1), 0);
    EXPECT_GT(prints(2), 0);
}

TEST_ALONE(PlayerInGameTest, TheNearCameraKeepsOffTheMount)
{
    EXPECT_FALSE(me->EnterCloseShotWithRide());
    Run("dz.me:setRide(true)");
    Play(1);
    EXPECT_FALSE(me->EnterCloseShotWithRide());
    const Ref<GameObject> guard = GameObject::Create("NearCameraCollider");
    guard->transform().SetParent(&me->modelView->horseAnim->transform());
    guard->SetActive(false);
    EXPECT_TRUE(me->EnterCloseShotWithRide());
    EXPECT_TRUE(guard->activeSelf() && guard->layer == LayerDefine::LAYER_CAMERA_COLLISION);
    me->ExitCloseShotWithRide();
    EXPECT_FALSE(guard->activeSelf());
}

TEST_ALONE(PlayerInGameTest, ThePlateFollowsTheHeadOfWhoJumpsOutOfTheWater)
{
    Run("me:ChangeSwimState(true, true, false, 0.3)");
    Play(1);
    const float swimming = me->headNode()->position().y;
    me->clientWorldData.doing_type = GameConst::DOING_SWIM;
    me->PlayJumpAction(false, true);
    me->CommonUpdate();
    EXPECT_NEAR(me->headNode()->position().y, me->GetBone("Bip001 Head")->position().y + me->jumpToplogoOffset, 0.01f);
    me->OnJumpEnd();
    EXPECT_FALSE(me->updateToplogoHeight);
    EXPECT_NE(me->headNode()->position().y, swimming);
}
