/*
 * Drives the camera manager in the sample game and judges it by the world camera's position, field
 * of view and culling mask. Clips, fly shows, rigs and pushed cameras work through the stack of
 * the virtual camera processor, so frames have to pass between a request and its effect. Where
 * assets are loaded, their reference counts show whether they were given back.
 */
#include "camera/camera_manager.h"
#include "camera/camera_distance_area.h"
#include "camera/camera_skill_curve.h"
#include "camera/view/camera_view.h"
#include "camera/virtual/framing/player_displayer_camera.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/resources_manager.h"
#include "support/sample_game.h"
#include "ui/framework/input_manager.h"

using namespace Draxen;
using Manager::CameraManager;

/// The sample game, with its player standing at (0, 0, -10) and facing east.
class CameraManagerTest : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        Run("dz.me:standAt(Vector4(0, 0, -10, 90))");
        // A fatal failure in SetUp keeps the test's body from running, so no test starts without
        // the scene.
        ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
        Play(0.2);
    }

    static CameraManager& cameras() { return *AppFacade::cameraManager; }
    // Looked up anew at each call, since a change of scene brings another world camera.
    static Transform& eye() { return CameraManager::worldCamera()->transform(); }
    static Vector3 FromPlayer(const Transform& node) { return node.position() - AppFacade::me()->positionAgent->position(); }
    static auto Stacked()
    {
        // The stack can hold frames that are no longer valid, so just the valid ones are counted.
        return std::ranges::count(cameras().vcProcessor().frames(), true, &Game::OverrideStackFrame::isValid);
    }
    static bool IsHeld(std::string_view path)
    {
        // Loading the prefab adds a user of its own, so a count above 1 means that somebody else
        // holds it. The unload below balances the load and leaves the count as it was.
        auto prefab = AppFacade::resManager->LoadAsset<GameObject>(path, Manager::LoadSessionKey::InvalidKey);
        int users = 0;
        AppFacade::resManager->prefabCache->TryGetAssetRefCount(prefab, users);
        AppFacade::resManager->UnloadAsset(prefab, Manager::LoadSessionKey::InvalidKey);
        return users > 1;
    }
};

TEST_ALONE(CameraManagerTest, OwnersHideLayersAndTheLowestOneDictatesTheMask)
{
    // A reference into the present camera's mask, so it follows the changes below, but just until
    // the scene changes.
    LayerMask& mask = CameraManager::worldCamera()->cullingMask;
    const int origin = mask;
    // Layer 36 wraps round to 4 (36 - 32), so the bit with the value 16 goes. The owners 32 and -1
    // are out of range and change nothing.
    cameras().HideLayer(36, 1);
    cameras().HideLayer(0, 32);
    cameras().HideLayer(0, -1);
    EXPECT_EQ(mask, origin & ~16);
    EXPECT_TRUE(cameras().IsLayerCulling(4));
    // Owner 7 asks for the mask -2 and owner 3 for 48. The lower number wins, so the mask is 48,
    // though the request of owner 7 stays on record.
    cameras().ControlLayer(-2, 7);
    cameras().ControlLayer(48, 3);
    EXPECT_EQ(mask, 48);
    EXPECT_EQ(cameras().GetLayerControl(7), "control:True, layer:-2, hide:0,");
    cameras().UncontrolLayer(3);
    cameras().UncontrolLayer(7);
    // The owners are forgotten, but the mask itself still lacks layer 4 until something has it
    // worked out again, as ShowLayer(0, 0) does below.
    cameras().ClearHideLayers();
    EXPECT_EQ(mask, origin & ~16);
    EXPECT_EQ(cameras().GetLayerControl(1), "");

    // A lent mask goes again, unless a view has set another meanwhile.
    const auto stage = GameObject::Create("stage")->AddComponent<Camera>();
    stage->cullingMask = 512;
    cameras().LendCameraMask(stage);
    cameras().ShowLayer(0, 0);
    EXPECT_EQ(mask, 512);
    cameras().WithdrawCameraMask(stage);
    EXPECT_EQ(mask, origin);
    cameras().LendCameraMask(stage);
    mask = 7;
    // Setting the view again makes the camera's present mask of 7 the one to go back to, so the
    // withdrawal can't bring the older one back.
    cameras().SetCameraView(cameras().GetCameraView().Get());
    cameras().WithdrawCameraMask(stage);
    cameras().ShowLayer(0, 0);
    EXPECT_EQ(mask, 7);

    cameras().HideLayer(4, 1);
    Run("require('game.scene').change(101)");
    // One frame passes first, because the old scene may still count as shown right after the
    // request.
    Play(FRAME);
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
    EXPECT_TRUE(cameras().IsLayerCulling(4)) << "also in the next scene, which has another camera";
    cameras().ShowLayer(4, 1);
    EXPECT_EQ(CameraManager::worldCamera()->cullingMask, origin);
}

TEST_ALONE(CameraManagerTest, ClipsPlayOnceEachAndExpireOneInAFrame)
{
    // The first clip decides the picture although the second was asked for later: its offset of 5
    // and its own rise of 4 give (5, 4, 0).
    cameras().PlayVirtualCameraAnimation("adapter/ani/rise.anim", 0, {5, 0, 0}, {}, 1);
    cameras().PlayVirtualCameraAnimation("adapter/ani/show_flight.anim", 0, {}, {}, 0);
    Play(0.5);
    EXPECT_LT(Vector3::Distance(eye().position(), {5, 4, 0}), 0.01f);
    cameras().PlayVirtualCameraAnimation("adapter/ani/rise.anim", 0, {}, {}, 9);
    cameras().PlayVirtualCameraFlyShow(10004, "show_flight", "10004_idle", false);
    // Four requests have left two frames on the stack.
    EXPECT_EQ(Stacked(), 2);
    // Stops at the first expiry, or after 17 frames. The count has to fall to 1 and not to 0, and
    // the other clip needs one more frame to go.
    for (int frame = 0; frame < 17 && Stacked() == 2; ++frame) Play(FRAME);
    EXPECT_EQ(Stacked(), 1);
    Play(FRAME);
    EXPECT_FALSE(cameras().vcProcessor().isProcessing());
}

TEST_ALONE(CameraManagerTest, AShowFlightKeepsBesideThePlayerAndGivesBackWhatItLoaded)
{
    cameras().PlayVirtualCameraFlyShow(10004, "show_flight", "10004_show_flight", false);
    cameras().StopVirtualCameraFlyShow(10004, "show_flight", 0);  // while its second clip loads
    cameras().PlayVirtualCameraFlyShow(10004, "show_flight", "10004_show_flight", false);
    Play(0.5);
    // The player faces east, so -5 on x is five behind him.
    EXPECT_LT(Vector3::Distance(FromPlayer(eye()), {-5, 1, 0}), 0.01f);
    EXPECT_EQ(CameraManager::worldCamera()->fieldOfView, 35);
    int ends = 0;
    // The callback clears the cameras while they are being processed, so this also checks that the
    // end is reported once and the stack survives the change.
    AppFacade::me()->actionFlyShowCameraEnd = [&] { ++ends, cameras().OnBackToLogin(); };
    for (int tick = 0; tick < 40; ++tick) cameras().vcProcessor().ForceProcess();
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(Stacked(), 0);

    cameras().PlayVirtualCameraFlyShow(10004, "show_flight", "10004_idle", true);
    cameras().FlyShowWhaleEffect("show_flight", 0);
    Play(0.2);
    // The Ref turns empty when the object is destroyed, which the check after the show uses.
    const Ref<GameObject> tail = GameObject::Find("ef_10004_p_script_fly_02(Clone)");
    ASSERT_TRUE(tail);
    EXPECT_LT(Vector3::Distance(FromPlayer(tail->transform()), {4, 2, -3}), 0.01f);
    EXPECT_TRUE(GameObject::Find("20019_skeleton(Clone)"));
    EXPECT_TRUE(IsHeld("Character/20019/prefabs/20019_skeleton.prefab"));
    Play(1);
    EXPECT_FALSE(tail || GameObject::Find("20019_skeleton(Clone)") || GameObject::Find("FlyShowVirtualCameraSub"));
    EXPECT_FALSE(IsHeld("Character/20019/prefabs/20019_skeleton.prefab"));

    ends = 0;
    cameras().PlayVirtualCameraFlyShow(10004, "show_flight", "10004_show_flight", false);
    Play(1.2);
    EXPECT_EQ(ends, 1) << "also when the character's clip came late";
}

TEST_ALONE(CameraManagerTest, ARigTakesTheCameraAndItsTemplateGoesWithTheLastInstance)
{
    constexpr char path[] = "adapter/rigs/shoulder.prefab";
    // The blend takes 0.1 seconds, so the 0.2 seconds played below are enough to complete it.
    cameras().RefreshRigBlendTime(0.1f);
    const Ref<GameObject> first = cameras().LoadRig(path), second = cameras().LoadRig(path);
    Play(0.2);
    EXPECT_EQ(CameraManager::worldCamera()->fieldOfView, 38);
    cameras().UnloadRig(first.Get());
    EXPECT_TRUE(IsHeld(path));
    // The second rig is destroyed behind the manager's back. Unloading nothing in particular then
    // notices that no instance is left and lets the template go.
    DestroyNow(second.Get());
    cameras().UnloadRig(nullptr);
    EXPECT_FALSE(IsHeld(path));
    Play(0.2);
    EXPECT_FALSE(cameras().vcProcessor().isProcessing());

    cameras().LoadRig(path);
    Play(0.2);
    // Going back to the login has to release the rig as well, with no UnloadRig call.
    cameras().OnBackToLogin();
    Play(0.3);
    EXPECT_FALSE(IsHeld(path) || cameras().vcProcessor().isProcessing());
}

TEST_ALONE(CameraManagerTest, AreasRecommendADistanceFromTheFirstChangeOn)
{
    cameras().LoadCameraAreaConfig("Level/yard/yard_camera.asset");
    // The walk begins and ends at z = -10 with different answers, 0 and 4, because nothing is
    // recommended until the player has once changed areas.
    const struct {
        float z, recommended;
    } walk[] = {{-10, 0}, {-20, 12}, {-13, 7}, {-10, 4}};
    for (const auto& [z, recommended] : walk) {
        Run(Format("dz.me:forceSyncPosition(Vector4(0, 0, {0}, 0))", z));
        Play(0.6);
        EXPECT_EQ(cameras().GetCameraView()->areaRecommandDistance, recommended) << z;
    }
    cameras().UnloadCameraAreaConfig();
}

TEST_ALONE(CameraManagerTest, SkillCurvesRefuseBadRequestsAndRunTheirTime)
{
    const auto curves = GameObject::Create("curves")->AddComponent<Game::CameraSkillCurve>();
    // Keys and values are parallel lists, so the key 5 belongs to the one curve given.
    curves->curveDict = {{5}, {{.curveX = AnimationCurve::Linear(0, 0, 1, 1), .multipleX = 4}}};
    curves->fovCurve = {{5, 6}, {{AnimationCurve::Linear(0, 1, 1, 1), 10}}};
    // After half a second the curve is at 0.5. Times 4, times this ratio of 0.5 and times the
    // strength of 3 passed below, the shift on x is 3.
    cameras().shakeRatio = 0.5f;
    curves->PlaySkillShake(5, 1);
    Play(0.5);
    // A time of 0 is refused with a warning, and the shake that is already running goes on.
    curves->PlaySkillShake(5, 0);
    EXPECT_EQ(log.Count(LogType::Warning, "曲线ID: 5 时间 0"), 1);
    EXPECT_TRUE(curves->UpdateSkillShake(&curves->transform(), 3));
    EXPECT_NEAR(curves->transform().localPosition().x, 3, 0.001f);
    Play(0.6);
    EXPECT_FALSE(curves->UpdateSkillShake(&curves->transform(), 3) || curves->skillCurveShaking);

    // Two keys with one value don't match, so the curve isn't used until the lists are set right
    // below.
    curves->PlaySkillFov(5, 1);
    EXPECT_EQ(log.Take("there are 2 keys and 1 values"), 1);
    curves->fovCurve = {{5}, {{AnimationCurve::Linear(0, 1, 1, 1), 10}}};
    cameras().shakeLimitFovAndBlur = true;
    curves->PlaySkillFov(5, 1);
    EXPECT_FALSE(curves->fovShaking);
    cameras().shakeLimitFovAndBlur = false;
    curves->PlaySkillFov(5, 1);
    // The curve stays at 1 and its factor is 10, so 40 becomes 50; the shake ratio of 0.5 doesn't
    // reduce it.
    EXPECT_TRUE(curves->UpdateSkillFov(CameraManager::worldCamera().Get(), 40));
    EXPECT_EQ(CameraManager::worldCamera()->fieldOfView, 50);

    cameras().SetShakeRatio(1, true);
    cameras().Destroy();
    EXPECT_FALSE(cameras().shakeRatio != 0 || cameras().shakeLimitFovAndBlur) << "the next scripts choose anew";
}

TEST_ALONE(CameraManagerTest, ASquareRangeCameraFollowsThePlayerToItsEdge)
{
    // The camera stays in a Lua global and garbage is collected right after the push, so it has to
    // go on working after a collection.
    Run(R"(square = Draxen.Game.SquareRangeCamera.New()
           square:InitCameraConfig {posLeftBottom = Vector2(-4, -4), posRightTop = Vector2(4, 4), isFollowPlayer = true}
           square:ControlCamera(true, true, true)
           square:SetFixCamera(Vector3(3, 9, 3), Quaternion.Euler(90, 0, 0), 30)
           square:SetIsOrthographic(true, 6)
           Draxen.AppFacade.cameraManager:PushVirtualCamera(square, 0, 0, 0)
           collectgarbage())");
    Play(0.1);
    // The player stands at (0, 0, -10) and the square ends at -4, so the camera stops at z = -4.
    // Its height of 9 comes from the fixed camera.
    EXPECT_LT(Vector3::Distance(eye().position(), {0, 9, -4}), 0.01f);
    EXPECT_TRUE(CameraManager::worldCamera()->orthographic);
    // Without following, it stays where it is and doesn't go back to the fixed z of 3.
    Run("square:SetFollowPlayer(false) square:CameraZoom(0)");
    Play(0.5);
    EXPECT_NEAR(eye().position().z, -4, 0.01f);
}

TEST_ALONE(CameraManagerTest, TheCloseUpStepsThroughItsFramingsAndTurnsWithTheFinger)
{
    const Ref<Transform> framings = cameras().GetCameraView()->displayCameraSetting;
    Transform* const player = AppFacade::me()->positionAgent.Get();
    const auto closeUp = Make<Game::PlayerDisplayerCamera>();
    closeUp->Configure(77, player, {}, framings.Get());
    EXPECT_EQ(log.Take("77 has no close-range camera parameters"), 1);
    closeUp->Configure(10004, player, {0, 1, 0}, framings.Get());
    cameras().vcProcessor().PushVirtualCamera(closeUp.Get(), 0);
    // An index below zero must still end at a framing: one in front of the player, who faces east,
    // and 1.7 up.
    closeUp->SetCameraIndex(-3);
    Play(2);
    EXPECT_LT(Vector3::Distance(FromPlayer(eye()), {1, 1.7f, 0}), 0.01f);

    // Three zooms in a row end at framing 1, not at 3.
    for (const float zoom : {0.4f, 1.0f, 1.0f}) closeUp->ScaleCamera(zoom);
    EXPECT_EQ(closeUp->curCamIndex(), 1);
    Play(2);
    EXPECT_LT(Vector3::Distance(FromPlayer(eye()), {1.9f, 1.15f, 0}), 0.01f);
    // Choosing the present framing must not start its move afresh, so one frame later the camera
    // is still in place.
    closeUp->SetCameraIndex(1);  // again
    Play(FRAME);
    EXPECT_LT(Vector3::Distance(FromPlayer(eye()), {1.9f, 1.15f, 0}), 0.1f);
    Play(1);

    AppFacade::inputManager->InGameCameraDragStart(nullptr);
    AppFacade::inputManager->InGameCameraDrag({0, 999});  // too early
    Play(0.2);
    // A unit of dragging turns 0.26 degrees, so 180 / 0.26, about 692 units, is half a turn: x
    // goes from 1.9 to -1.9.
    AppFacade::inputManager->InGameCameraDrag({180 / 0.26f, 0});
    Play(FRAME);
    EXPECT_LT(FromPlayer(eye()).z, 0);  // through the seam, not back through 0
    Play(1);
    EXPECT_LT(Vector3::Distance(FromPlayer(eye()), {-1.9f, 1.15f, 0}), 0.01f);
    closeUp->RotateCamera(-180 / 0.26f);  // as the arrows beside it do
    Play(1);
    EXPECT_LT(Vector3::Distance(FromPlayer(eye()), {1.9f, 1.15f, 0}), 0.01f);

    cameras().vcProcessor().PopVirtualCamera(closeUp.Get(), 0);
    // Once popped, the close-up no longer hears the zoom, so its index stays.
    AppFacade::inputManager->InGameCameraZoom(-1);
    EXPECT_EQ(closeUp->curCamIndex(), 1);
}
