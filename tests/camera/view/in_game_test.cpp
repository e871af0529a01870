/*
 * Plays a sample game and checks the follow camera inside it: scripts, player, scenes, water and
 * quality settings take part. Each test drives the game with Lua chunks through Run or with direct
 * calls on the manager and the view, lets time pass with Play, then reads the view's state or the
 * lens position. Lua globals set by one Run are used by later ones in the same test. The view is
 * fetched anew from the manager each time, because a change of scene replaces it.
 */
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/device/device_input.h"
#include "host/device/system_info.h"
#include "host/scene/transform.h"
#include "render/environment/water/under_water_set.h"
#include "render/postprocess/post_process_quality.h"
#include "render/quality/custom_detail_quality.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"
#include "support/allocations.h"
#include "support/sample_game.h"
#include "ui/framework/input_manager.h"

using namespace Draxen;

class CameraInGame : public SampleGame
{
protected:
    static Ref<Game::CameraView> View() { return AppFacade::cameraManager->GetCameraView(); }
    // The key in notedCalls is the full name, so callers pass only what follows dz.cmd. The count
    // is never reset here: a true result means called at some time, not called just now.
    static bool WasCalled(std::string_view name) { return Lua<bool>(Format("notedCalls['dz.cmd.{0}'].times > 0", name)); }

    // Checks a camera from the outside: it stands about 8 from a point 1.5 above the player, it is
    // the world camera, and it still answers a drag. The ASSERT leaves only this helper, so a
    // calling test goes on after the failure.
    static void ExpectWorkingCamera()
    {
        ASSERT_TRUE(PlayUntil("dz.me"));
        Play(2);
        const Vector3 eyes = AppFacade::me()->positionAgent->position() + Vector3::Up * 1.5f;
        EXPECT_NEAR(Vector3::Distance(View()->transform().position(), eyes), 8, 0.6f);
        EXPECT_EQ(Manager::CameraManager::worldCamera(), View()->targetCamera);
        const float yaw = View()->yaw();
        AppFacade::inputManager->InGameCameraDrag({20, 0});
        Play(0.2);
        // DeltaAngle keeps the check valid across the wrap: a yaw going from 355 to 6 still counts
        // as 11.
        EXPECT_NEAR(Mathx::DeltaAngle(yaw, View()->yaw()), 11, 2);
    }
};

TEST_ALONE(CameraInGame, FollowsTheStrollWithoutAllocating)
{
    Play(1);
    // Calls the camera's update by hand, so the allocation count covers one move and one update
    // rather than whatever else a whole frame does.
    const auto stroll = [](float metres) {
        AppFacade::me()->positionAgent->Translate({0, 0, metres});
        AppFacade::cameraManager->CommonUpdate();
    };
    stroll(0.1f);  // voxels are unpacked where somebody first asks for them
    stroll(-0.1f);
    // Counting starts here. The steps of 0.1 and -0.1 have brought him back to his start, so the
    // measured step covers ground he has already walked.
    const Allocations allocations;
    stroll(0.1f);
    EXPECT_EQ(allocations.count(), 0u);
    EXPECT_TRUE(View()->cameraMoving);
    EXPECT_EQ(View()->FOVCurve.length(), 4);
}

TEST_ALONE(CameraInGame, ALandingAndABoostShakeIt)
{
    Run("dz.me:standAt(Vector4(0, 0, -10, 0)) dz.me.entity:OnJumpEnd()");
    Play(0.2);
    // The shake is read from the local position, so the follow movement of the view doesn't blur
    // the result.
    EXPECT_LT(View()->cameraTransform->localPosition().y, -0.05f);
    Run("dz.me:onSetFlyState(true)");
    // The stick goes to (0, 0, 1) and then to (1, 0, 1): a boost straight ahead and one at a slant
    // must both pull the camera back.
    for (const int sideways : {0, 1}) {
        Play(3);
        // Three seconds let the landing, or the boost of the round before, die away. The
        // comparison is exact because a shake must leave no remainder behind.
        EXPECT_EQ(View()->cameraTransform->localPosition(), Vector3::Zero);
        Run(Format("dz.me.entity:ChangeBoostState(true) dz.me:holdStick(Vector3({0}, 0, 1))", sideways));
        Play(0.3);
        EXPECT_LT(View()->cameraTransform->localPosition().z, -0.1f);
        Run("dz.me.entity:ChangeBoostState(false) dz.me:holdStick(nil)");
    }
}

TEST_ALONE(CameraInGame, KeepsUpWithARiderWhoHasJumpedOutOfTheWater)
{
    // The global me is kept for the Run calls below. He leaves the water in the middle of the
    // jump, and the landing has to end the delay mode all the same.
    Run("dz.me:setRide(true) me = dz.me.entity  me:ChangeSwimState(true, true, false, 0.3) me:PlayJumpAction(false, false)");
    Run("me:ChangeSwimState(false, true, false, 0.3)");
    Play(0.6);
    Run("me:OnJumpEnd()");
    Play(0.6);
    EXPECT_FALSE(View()->inCameraDelayMode);
    // The same landing call must not end a delay that a script has asked for.
    Run("Draxen.AppFacade.cameraManager:SetCameraDelay(3) me:OnJumpEnd()");
    Play(0.6);
    EXPECT_TRUE(View()->inCameraDelayMode) << "a script's";
}

TEST_ALONE(CameraInGame, LooksAtADiverWhereHeLies)
{
    ASSERT_TRUE(PlayUntil("require('game.scene').isShown()"));
    // A fixed shot from high up, pitched by 60, stands in while the pitch towards the player is
    // computed. The result must come from the follow camera's own geometry and not from this shot.
    View()->SetFixCameraParams(0, 30, 0, 60, 0, 0, 45);
    Transform& player = *AppFacade::me()->positionAgent;
    player.SetPosition(player.position() + Vector3::Up * 20);
    Run("dz.me:enterDiving()");
    // The x of the result is a pitch in degrees. DeltaAngle from 0 gives it a sign, so 353 reads
    // as -7.
    EXPECT_NEAR(Mathx::DeltaAngle(0, View()->GetCameraTargetPosition().x), -7, 1) << "the height of the shot doesn't count";
    View()->SetCameraUnFix();
    Run("require('game.camera').setView()");
    Play(2);
    // The look-at height sinks from the usual 1.5 to 0.5 for somebody who lies in the water.
    EXPECT_NEAR(View()->targetY, 0.5f, 0.05f);
    // No time is played after this line, so the height has to be back as soon as setView returns.
    Run("dz.me:quitDiving() require('game.camera').setView()");
    EXPECT_NEAR(View()->targetY, 1.5f, 0.02f);
    // With the camera pushed this close, the pitch used for a diver must turn positive, which
    // means looking down at him.
    View()->lastCameraDistance = 2;  // before a wall
    Run("dz.me:enterDiving()");
    EXPECT_GT(Mathx::DeltaAngle(0, View()->GetCameraTargetPosition().x), 0) << "he isn't seen from below";
}

TEST_ALONE(CameraInGame, GoesOnLookingAtThePlayersHeadInAnotherBody)
{
    // The target is given by bone name. The new model brings its own bones, so the name has to be
    // looked up again in the new body.
    Run("Draxen.AppFacade.cameraManager:ChangeCameraTarget('Bip001 Head') dz.me:dress {model = 30101}");
    Play(0.2);
    // Asserted first, because two null references would pass the comparison below as equal.
    ASSERT_TRUE(View()->tempTraget.Find());
    EXPECT_EQ(View()->tempTraget.Find(), AppFacade::me()->GetBone("Bip001 Head"));
}

TEST_ALONE(CameraInGame, ComesBackToThePlayerOnceAnotherWhomItLookedAtHasLeft)
{
    Run("ann = require('game.actors').Actor('Ann', Vector4(5, 0, -15, 0), 1, {hair = 1})");
    Play(1);
    // This time a transform is handed over instead of a name, and it belongs to the body that the
    // next line replaces. The camera must move on to the bone of the same name in the new one.
    Run("Draxen.AppFacade.cameraManager:ChangeCameraLookAt(ann.entity:GetBone('Bip001 Head'))");
    Run("ann.entity:ChangeModel(require('game.looks').record {model = 30101})");
    Play(0.2);
    ASSERT_TRUE(View()->lookAtTransform);
    EXPECT_EQ(View()->lookAtTransform, Lua<Ref<Transform>>("ann.entity:GetBone('Bip001 Head')"));
    // Model 0 gives a body without that bone, so the look-at point falls back to the actor's own
    // agent.
    Run("ann.entity:ChangeModel(require('game.looks').record {model = 0})");
    Play(0.2);
    EXPECT_EQ(View()->lookAtTransform, Lua<Ref<Transform>>("ann.entity.positionAgent")) << "it has no head";
    Run("ann:remove()");
    // Two frames are enough: the return to the player's look-at point may not wait for a blend.
    Play(2 * FRAME);
    EXPECT_EQ(View()->lookAtTransform, View()->originLookAtTransform);
}

TEST_ALONE(CameraInGame, FramesAnotherInANewBodyTooAndStandsStillOnceHeHasLeft)
{
    // The distance is taken to a fixed point 1.6 above Ann's place, not to her bone, so that it
    // can still be measured after she has been removed.
    Run(R"(ann = require('game.actors').Actor('Ann', Vector4(5, 0, -15, 0), 1, {hair = 1})
        lens, framing = Draxen.Manager.CameraManager.worldCamera.transform, Draxen.Game.RotationFollowCamera()
        function away() return Vector3.Distance(lens.position, Vector3(5, 1.6, -15)) end)");
    Play(1);
    Run(R"(framing:Prepare(ann.entity:GetBone('Bip001 Head'), Vector2(), Vector2(), 3, 40)
        Draxen.AppFacade.cameraManager:PushVirtualCamera(framing, 0, 0, 0))");
    // The order matters, since the model can only change while she is there. After her removal the
    // shot must keep its distance of 3 from where her head was.
    for (const char* change : {"ann.entity:ChangeModel(require('game.looks').record {model = 30101})", "ann:remove()"}) {
        Run(change);
        Play(0.2);
        EXPECT_NEAR(Lua<float>("away()"), 3, 0.5) << change;
    }
}

TEST_ALONE(CameraInGame, ShowsThePlayerFromTheFrontWhenItIsNearUntilItZoomsOutOrHeGoes)
{
    // Puts the lens into the body's local space, where a positive z is in front of him whichever
    // way he faces.
    Run(R"(dz.me:standAt(Vector4(0, 0, -10, 0))
        function isInFront()
            local lens = Draxen.Manager.CameraManager.worldCamera.transform.position
            return dz.me.body.transform:InverseTransformPoint(lens).z > 0
        end)");
    Play(1);
    // Zooms in frame by frame until the close-up begins. The limit of 90 frames ends the loop
    // where it is refused, so callers check inNearMode themselves.
    const auto zoomIn = [] {
        for (int i = 0; i < 90 && !View()->inNearMode; ++i) {
            AppFacade::inputManager->InGameCameraZoom(-2);
            Play(FRAME);
        }
        Play(1);
    };
    Run("require('game.controls').show()");
    zoomIn();
    // The close-up looks back at him from the front. Were the key read against that lens, he would
    // set off towards -z; he has to go towards +z, as with the camera behind him.
    InputDriver::Key(KeyCode::W, true);
    Play(0.15);
    EXPECT_FALSE(View()->inNearMode);
    EXPECT_NEAR(AppFacade::me()->positionAgent->forward().z, 1, 0.01f) << "he sets off by the usual view";
    InputDriver::Key(KeyCode::W, false);

    // A value unlike the 5 and 8 used below, so that the check after ExitSocialPlatform can tell
    // his own distance from those.
    View()->targetDistance = 7;
    View()->EnterSocialPlatform(5);
    zoomIn();
    Run("require('game.camera').beginPhotograph()");
    Play(0.1);
    EXPECT_LT(View()->currentDistance, 3) << "it glides";
    View()->OutPhotographMode();
    Play(2);
    // The close-up is left once just after the script's request and once when that move has had a
    // second to settle. Either way the requested 5 wins until ResetRotAndDist brings back 8.
    for (const double wait : {0.1, 1.0}) {
        zoomIn();
        View()->SetRotAndDist(0, 0, 0, 5, true, false, 0);
        Play(wait);
        View()->NewOutNearMode(true);
        Play(1);
        EXPECT_NEAR(View()->currentDistance, 5, 0.01f) << "a script has asked for it";
        View()->ResetRotAndDist();
        Play(2);
        EXPECT_NEAR(View()->currentDistance, 8, 0.01f);
    }
    View()->ExitSocialPlatform();
    EXPECT_EQ(View()->targetDistance, 7) << "his own, from before all that";

    // Each entry is a Lua chunk that must end the close-up: zoom, stick, ride, forced position,
    // walk, photograph, a set view and a change of scene.
    const char* const waysOut[] = {"Draxen.AppFacade.inputManager:InGameCameraZoom(2)",
                                   "dz.me.motor:HandleStickMove(Vector2(0, 1))",
                                   "dz.me:setRide(true)",
                                   "dz.me:forceSyncPosition(Vector4(0, 0, -10, 0))",
                                   "startRoutine(function() dz.me:walkTo(Vector3(0, 0, 0)) end)",
                                   "require('game.camera').beginPhotograph()",
                                   "require('game.camera').setView(require('game.camera').view())",
                                   "require('game.scene').change(101)"};
    for (const char* wayOut : waysOut) {
        zoomIn();
        // Both the flag and the real place of the lens are checked, so a flag that changes without
        // the camera following is noticed.
        EXPECT_TRUE(View()->inNearMode && Lua<bool>("isInFront()")) << wayOut;
        Run(wayOut);
        Play(2);
        EXPECT_FALSE(View()->inNearMode || Lua<bool>("isInFront()")) << wayOut;
        EXPECT_GT(View()->currentDistance, 3.3f) << wayOut;
        // Undoes what some of the ways leave behind, such as a held stick, the ride or photograph
        // mode, so that the next round can zoom in.
        Run("dz.me:holdStick(nil) dz.me:setRide(false) Draxen.AppFacade.cameraManager:OutPhotographMode()");
    }
    EXPECT_TRUE(WasCalled("onEnterNearModeAnim") && WasCalled("onOutNearModeAnim"));

    Run("dz.me:standAt(Vector4(0, 0, 12.5, 180))");  // drags would lead into the wall behind him
    zoomIn();
    EXPECT_FALSE(View()->inNearMode);
    // The counterpart to the wall: sloping ground around him must not refuse the close-up.
    Run("dz.me:standAt(Vector4(14, 0.95, -19, 0))");  // on the side of the hill
    zoomIn();
    EXPECT_TRUE(View()->inNearMode);
}

TEST_ALONE(CameraInGame, AShotStaysWhenTheCloseUpOrPhotographBehindItEnds)
{
    // Runs the four pairings of close-up or photograph with fixed or quest shot. Both shots use
    // the same place, angles and lens of 30, but the quest call takes the lens first and the fixed
    // one takes it last.
    for (const bool inDialogue : {false, true}) {
        for (const bool photographs : {false, true}) {
            photographs ? Run("require('game.camera').beginPhotograph()") : View()->NewEnterNearMode();
            Play(0.5);
            AppFacade::me()->isInDialogue = inDialogue;
            inDialogue ? View()->InitQuestCameraParams(30, 3, 4, -16, 0, 90, 0, 0)
                       : View()->SetFixCameraParams(3, 4, -16, 0, 90, 0, 30);
            Play(0.2);
            // Ends the mode lying behind the shot. Its way back must move neither the camera nor
            // the lens while the shot is on.
            photographs ? View()->OutPhotographMode() : View()->NewOutNearMode(true);
            Play(0.2);
            // The two digits in the message name the pairing: 10 is a quest shot over a close-up.
            EXPECT_LT(Vector3::Distance(View()->transform().position(), {3, 4, -16}), 0.01f) << inDialogue << photographs;
            EXPECT_EQ(AppFacade::cameraManager->GetCurrentFOV(), 30) << inDialogue << photographs;
            AppFacade::me()->isInDialogue = false;
            View()->SetCameraUnFix();
            Play(2);
            EXPECT_EQ(AppFacade::cameraManager->GetCurrentFOV(), 45);
        }
    }
}

TEST_ALONE(CameraInGame, TellsTheScriptsOfASteepPhotograph)
{
    // Set before the photograph begins, so that the mode finds a gyroscope from its start.
    SystemInfo::current().hasGyroscope = true;
    DeviceInput::gyro().attitude = Quaternion::Euler(90, 0, 0);
    Run("require('game.camera').beginPhotograph() Draxen.AppFacade.cameraManager:SwitchCameraView(1)");
    Play(0.2);
    EXPECT_NEAR(Lua<float>("notedCalls['dz.cmd.onCameraDistanceChanged'].fraction"), 35.0f / 60, 0.001f);
    EXPECT_FALSE(WasCalled("onCameraPitchWaring"));
    // Going from 90 to 60 tilts the device by 30 degrees, which is enough to set off the warning
    // that stayed silent before.
    DeviceInput::gyro().attitude = Quaternion::Euler(60, 0, 0);
    Play(0.2);
    EXPECT_TRUE(Lua<bool>("notedCalls['dz.cmd.onCameraPitchWaring'].isOn"));

    // With bloom switched off in the quality settings, only photograph mode keeps it available.
    // Leaving the mode must take it away at once, without a frame in between.
    AppFacade::qualityManager->current->classicPostProcess.bloomOpen = false;
    EXPECT_TRUE(PostProcessing::PostProcessQuality::BloomModel::avaliable);
    View()->OutPhotographMode();
    EXPECT_FALSE(PostProcessing::PostProcessQuality::BloomModel::avaliable) << "a simple picture glows only in photographs";
    // Here the photograph is ended by the change of scene instead of OutPhotographMode, and bloom
    // must not stay on.
    Run("require('game.camera').beginPhotograph() require('game.scene').change(101)");
    Play(2);
    EXPECT_FALSE(PostProcessing::PostProcessQuality::BloomModel::avaliable) << "the scene has changed in one";
}

TEST_ALONE(CameraInGame, APondIsSeenClearlyFromTheAirAlsoByADiver)
{
    // The player is moved below the surface while the camera behind him stays above it: the effect
    // depends on the lens, not on the diver.
    Run("dz.me:standAt(Vector4(-16, 0, 8, 270)) dz.me:enterDiving() dz.me:forceSyncPosition(Vector4(-14, -0.75, 8, 270))");
    Play(1);
    EXPECT_TRUE(AppFacade::me()->isInDiving());
    EXPECT_FALSE(UnderWaterSpace::UnderWaterSet::isUnderWater);

    View()->SetFixCameraParams(-14, 9, 0, 30, 0, 0, 45);
    // Checked without playing a frame, so the forced move itself must not switch the effect on
    // from the player's new depth.
    Run("dz.me:forceSyncPosition(Vector4(30, -5, 30, 0))");
    EXPECT_FALSE(UnderWaterSpace::UnderWaterSet::isUnderWater) << "the fixed shot is not, wherever he was moved";
}

TEST_ALONE(CameraInGame, ANewPlayerALoginAndARestartEachLeaveAWorkingCamera)
{
    ExpectWorkingCamera();
    AppFacade::cameraManager->GetCameraView()->LoadCameraShakeClip("adapter/ani/rise.anim", "rise");
    ASSERT_TRUE(View()->shakeAni->State("rise"));
    // Held across the change of scene to see that the old view is really destroyed: the reference
    // then tests as false.
    const Ref<Game::CameraView> first = View();

    // Left running on purpose. The mode's flag sits in the manager, which outlives the view, so a
    // new view alone would not clear it.
    Run("Draxen.AppFacade.cameraManager:StartSlgMode(Vector3(0, 0, 0), Vector3(60, 0, 0), 20, 10, 30, 1)");
    Run("require('game.scene').change(101)");
    ExpectWorkingCamera();
    EXPECT_FALSE(first || AppFacade::cameraManager->isSlgMode);

    // Leaves a disabled view and a forced water effect behind, which the login and the restart
    // each have to clear.
    const auto disturb = [] {
        Run("Draxen.AppFacade.cameraManager:SetCameraViewEnable(false)");
        Run("Draxen.AppFacade.cameraManager:SetCameraUnderWaterEffectStatus(true)");
    };
    Run("require('game.scene').change(6)");
    disturb();
    AppFacade::cameraManager->OnBackToLogin();
    ExpectWorkingCamera();

    disturb();
    Run("Draxen.AppFacade.cameraManager:StartSlgMode(Vector3(0, 0, 0), Vector3(60, 0, 0), 20, 10, 30, 1)");
    View()->NewEnterNearMode();
    Run("Draxen.CommonInterface.ChangeToGameClean()");
    Play(5);
    ExpectWorkingCamera();
    // Both flags belong to the manager and have to be reset there by the restart.
    EXPECT_FALSE(AppFacade::cameraManager->forceUnderWaterEffect || AppFacade::cameraManager->isSlgMode);
}
