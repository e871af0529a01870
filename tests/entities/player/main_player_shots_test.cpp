/*
 * Puts the player of a running game through boss shots, close shots and the photograph mode, and
 * checks both what these change and what is given back afterwards. Scripts begin things through
 * Run, Play lets time pass, and the checks then read the camera, time scale, layers and materials.
 * Much of that state is global, so a test has to see the end of a shot as well as its middle.
 */
#include "player_in_game_fixture.h"

#include "app/const/layer_define.h"
#include "camera/virtual/virtual_camera_base.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "character/animation/ik/ilookat_view.h"
#include "character/face/separable_sss.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/model_view.h"
#include "core/engine/game_object_ex.h"
#include "entities/managers/entity_manager.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/clip_player.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"
#include "render/quality/quality_manager.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"

TEST_ALONE(PlayerInGameTest, WhoStandsInTheCamerasWayIsHiddenUntilThePlayerGoes)
{
    Run("npc = bring('Npc', 20001, Vector3(4, 0, -15))");
    const auto npc = AppFacade::entityManager->GetMovableEntity(20001);
    const int layer = npc->positionAgent->gameObject().layer;
    // Comes before he is moved, so that the logic doesn't pull him out of the camera's way again.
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
    // The view the shot has to give back: its z of -20 and its field of view of 50 are looked for
    // at the end.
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
    // The place (3, 0, -10) and the numbers 0, 1, -3, as the later tests pass them, add up to this
    // point.
    EXPECT_EQ(rig->localPosition(), (Vector3{3, 1, -13}));
    EXPECT_EQ(CameraManager::worldCamera()->fieldOfView, 30);
    Play(0.5);
    EXPECT_TRUE(IsShotOver());
    // The rig may still be on its way, but below -15 it has left the shot's -13 for the virtual
    // camera's -20.
    EXPECT_LT(rig->localPosition().z, -15);
    EXPECT_EQ(CameraManager::worldCamera()->fieldOfView, 50);

    // Three numbers are too few for a shot. The call has to raise an error and leave nothing of a
    // shot running.
    EXPECT_FALSE(Lua<bool>("pcall(me.SetCameraShow, me, me, arrays.lend {30, 0.5, 0.2})"));
    EXPECT_TRUE(IsShotOver());
}

TEST_ALONE(PlayerInGameTest, TheClipOfABossShotPlaysToItsEndAndLeavesTheCamera)
{
    const Transform& camera = CameraManager::worldCamera()->transform();
    const auto clip = New<AnimationClip>();
    // Goes from 0 to 20 within a second, so an x between 18 and 20 means that the clip has reached
    // its end or nearly so.
    clip->SetCurve("", "Transform", "localPosition.x", AnimationCurve::Linear(0, 0, 1, 20));
    ComponentEx::GetOrAddComponent<ClipPlayer>(*CameraManager::worldCamera())->AddClip(clip.Get(), "fall");
    // The tenth slot names the clip and has to match the name given to AddClip.
    Run("shot, access = arrays.of {30, 0.1, 1, 0, 1, -3, 0, 0, 0, 'fall', 0.5, 0.2, 0.1, 0.3, 0.1} "
        "me:SetCameraShow(bring('FakeNpc', 20001, Vector3(3, 0, -10)), access)");
    Play(2);
    EXPECT_NEAR(camera.localPosition().x, 19, 1);
    Play(0.5);
    EXPECT_EQ(Time::timeScale, 1);
    // The clip moves the camera itself, not its parent, so an offset left here would shift
    // whatever view comes next.
    EXPECT_EQ(camera.localPosition(), Vector3::Zero);
}

TEST_ALONE(PlayerInGameTest, ASecondBossShotEndsTheFirst)
{
    StartBossShot();
    Play(0.75);
    Run("dz.me.entity:SetCameraShow(bring('FakeNpc', 20002, Vector3(3, 0, -10)), select(2, arrays.of {30, 0.5, 0.2, 0, 1, -3, 0, "
        "0, 0, '', 0.5, 0.2, 0.1, 0.3, 0.1}))");
    Play(0.75);  // the first one would have ended by now
    // The first shot began 1.5 ago and would be over after 1.25. If its end still came, it would
    // give back the camera view and the dynamic bones in the middle of the second shot.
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
    // Lets a little time pass, in case a step of the shot was left waiting and changes the world
    // after all.
    Play(0.1);
    EXPECT_TRUE(IsShotOver());
}

TEST_ALONE(PlayerInGameTest, ACloseShotTellsTheScriptsAndIsUndone)
{
    me->OnEnterCloseShot();
    EXPECT_TRUE(me->lookAtView()->lookCamera && Huawei::HuaweiRTCore::enterCloseShot);
    me->OnExitCloseShot();
    EXPECT_FALSE(me->lookAtView()->lookCamera || Huawei::HuaweiRTCore::enterCloseShot);
    // The product is 1 only if both counts are 1, so a script told twice fails this as well.
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.onEnterNearModeAnim'].times * notedCalls['dz.cmd.onOutNearModeAnim'].times"), 1);
}

TEST_ALONE(PlayerInGameTest, HairThatComesDuringACloseShotIsInThePlayersOwnShadowMap)
{
    auto& shadows = AppFacade::qualityManager->current->resolutionShadow;
    shadows.characterShadowQuality = Quality::CharacterShadowQualityLevel::EXTRA_MAP;
    shadows.extraShadowMapResolution = Quality::ShadowQualityLevel::LEVEL_5_128;
    // He starts without hair, so that the part checked below is loaded wholly within the close
    // shot.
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
        // Looked up after each change, which may bring another renderer. A look without a face
        // leaves only the global flag to check.
        const Ref<SkinnedMeshRenderer> face = me->modelView->GetFacePartSkinnedMeshRenderer();
        EXPECT_TRUE(!face || face->sharedMaterial()->IsShaderPassEnabled("Always")) << look;
    }
    me->OnExitCloseShot();
    EXPECT_FALSE(Face::SeparableSSS::SSSon);
}

TEST_ALONE(PlayerInGameTest, HairIsSortedWheneverItComesAndAgainAfterACloseShot)
{
    // Sets the option, gives it a few frames and tells whether the hair is sorted. No hair counts
    // as not sorted.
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

    // Works apart from the option that sorts() sets: the photograph sorts with that one off, and
    // leaving it ends the sorting.
    AppFacade::qualityManager->current->charMeshTex.closeShotTriangleSortOn = true;
    me->OnEnterPhotographMode();
    EXPECT_TRUE(sorts(false)) << "the photograph still sorts all of him";
    me->OnExitPhotographMode();
    EXPECT_FALSE(sorts(false));
}

TEST_ALONE(PlayerInGameTest, TheNearCameraKeepsOffTheMount)
{
    EXPECT_FALSE(me->EnterCloseShotWithRide());
    Run("dz.me:setRide(true)");
    Play(1);
    EXPECT_FALSE(me->EnterCloseShotWithRide());
    // The mount alone was refused above. It takes a node of this name below the horse to let the
    // near camera in.
    const Ref<GameObject> guard = GameObject::Create("NearCameraCollider");
    guard->transform().SetParent(&me->modelView->horseAnim->transform());
    // Inactive at first, so that only entering the close shot can have switched it on.
    guard->SetActive(false);
    EXPECT_TRUE(me->EnterCloseShotWithRide());
    EXPECT_TRUE(guard->activeSelf() && guard->layer == LayerDefine::LAYER_CAMERA_COLLISION);
    me->ExitCloseShotWithRide();
    EXPECT_FALSE(guard->activeSelf());
}
