/*
 * Checks the timed moves of the camera: how each starts, blends, ends, and behaves when it is
 * interrupted or overtaken by another. Durations and steps are chosen so that a test reads a move
 * halfway, at its end or after an overlong frame. Frames plays time in normal steps,
 * FrameLoop::Step makes a single big one, and CommonUpdate updates the camera alone. The time
 * scale is shared by the whole process, so tests that change it also bring it back to 1.
 */
#include "camera/camera_skill_curve.h"
#include "camera/view/modes_fixture.h"
#include "core/utils.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"

TEST_F(ModesTest, MovesOfNoDurationEndAtOnce)
{
    // A duration of 0 must not be divided by: a single update has to reach the end. At a yaw of 90
    // and a distance of 2 the camera stands at x 20 - 2 = 18.
    lua->DoString("cameras:SetFixCamera {smooth = true, smoothTime = 0, angle = Vector3(0, 90, 0), distance = 2, fov = 20}");
    cameras->CommonUpdate();
    EXPECT_AT(Place(), 18, 1.5f, 20);
    view->SetCameraUnFix();

    me->isInDialogue = true;
    ShowQuest({.place = {1, 2, 3}, .angles = {0, 350, 0}, .fov = 33});
    cameras->CommonUpdate();
    EXPECT_EQ(camera->fieldOfView, 33);
    // Mode 2 turns towards smaller angles: 350 is the same as -10, and 30 less gives -40.
    view->AdjustCameraRot(30, 0, 2);
    cameras->CommonUpdate();
    EXPECT_NEAR(Yaw(), -40, 0.01f);
    me->isInDialogue = false;

    view->SetTimeScale({}, 0, 0.2f, 90, true);
    cameras->CommonUpdate();
    EXPECT_EQ(Time::timeScale, 1);
    // The yaw has gone from 0 to -90, so the camera stands 8 on the other side of him, at x 28.
    EXPECT_AT(Place(), 28, 1.5f, 20);

    cameras->onStartDodgeJumpCamera(1, 30, 0);
    view->EnterInsightCamera(10, 1, 5, 0);
    cameras->CommonUpdate();
    EXPECT_NEAR(view->targetRotation.EulerAngles().x, 30, 0.01f);
    EXPECT_EQ(view->currentDistance, 5);
    EXPECT_EQ(view->insightScaleCameraSpeed, 0);
    EXPECT_EQ(view->cameraYOffsetHeight, 0);
}

// From 170 to 200 it is 30 degrees, with 185 in the middle. Written as -160, the target would lead
// the long way round and pass 5 halfway.
TEST_F(ModesTest, AMoveToAShotTurnsTheShortWayRound)
{
    view->SetYaw(170);
    ShowQte({.angles = {0, 200, 0}, .seconds = 1}, true);
    Frames(0.5f);
    EXPECT_NEAR(Mathx::DeltaAngle(Yaw(), 185), 0, 1);
}

TEST_F(ModesTest, SlowMotionDipsAndEndsAlsoWithTheView)
{
    view->SetTimeScale({20, 1.5f, 20, 0}, 2, 0.2f, 90, true);
    // Halfway through the move the speed is at its lowest, 0.2, and half of the 90 degrees are
    // done.
    Frames(1.66f);
    EXPECT_NEAR(Time::timeScale, 0.2f, 0.01f);
    EXPECT_NEAR(Yaw(), -45, 1);
    Frames(1.8f);
    EXPECT_FALSE(view->timeScaleMode);
    EXPECT_EQ(Time::timeScale, 1);

    view->SetTimeScale({}, 2, 0.2f, 90, true);
    Frames(1.66f);
    // One step beyond the whole curve must not carry the time scale above 1.
    FrameLoop::Step(3.5f);  // in the background
    cameras->CommonUpdate();
    EXPECT_LE(Time::timeScale, 1);
    view->StopTimeScale();

    // The scripts' pause comes before the slow motion here, so the newer call wins. Below it comes
    // during the curve, and then the pause wins until the scripts set 1 again.
    DZ::Utils::Utils::SetTimeScale(0);
    view->SetTimeScale({}, 1, 0.5f, 90, true);
    Frames(0.2f);
    EXPECT_GT(Time::timeScale, 0) << "the scripts' latest word counts";
    DZ::Utils::Utils::SetTimeScale(0);
    Frames(2);
    EXPECT_EQ(Time::timeScale, 0) << "their pause outlasts the curve";
    DZ::Utils::Utils::SetTimeScale(1);
    Frames(1);
    EXPECT_FALSE(view->timeScaleMode);

    view->SetTimeScale({}, 2, 0, 90, false);  // so it would never end
    // The reset ends the camera's part and frees the player, but leaves the speed at 0, so it has
    // to be set back separately.
    view->ResetCameraStatus();
    EXPECT_EQ(Time::timeScale, 0);
    EXPECT_FALSE(me->MoveLocked());
    DZ::Utils::Utils::SetTimeScale(1);
    EXPECT_EQ(Time::timeScale, 1);

    view->SetYaw(0);
    view->SetTimeScale({}, 0.2f, 1, 90, false);
    // One step of 0.3 overshoots the duration of 0.2, and the turn must stop at 90 degrees.
    FrameLoop::Step(0.3f);
    cameras->CommonUpdate();
    EXPECT_NEAR(Yaw(), -90, 0.1f) << "no further than asked for";

    view->SetTimeScale({}, 0.2f, 0.2f, 90, false);
    // The fixed shot hides the slow motion, whose curve still has to run out and give the speed
    // back.
    view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 45);
    Frames(1.1f);
    EXPECT_EQ(Time::timeScale, 1);
    EXPECT_AT(Place(), 1, 2, 3);

    view->SetTimeScale({}, 2, 0.2f, 90, false);
    // The view is removed in the middle of both a slow motion and a photograph. Their effects are
    // static values that outlive it, so it must restore them on its way out.
    view->isInPhotographMode = Huawei::HuaweiRTCore::enterPhotographMode = true;
    cameras->UninitCameraView();
    Frames();
    EXPECT_EQ(Time::timeScale, 1);
    EXPECT_FALSE(Huawei::HuaweiRTCore::enterPhotographMode);
}

TEST_F(ModesTest, AClipPlaysAroundThePlayerAndBlendsBack)
{
    me->positionAgent->SetEulerAngles({0, 90, 0});
    view->shakeAni->AddClip(Clip("", {0, 2, -2}, {0, 2, -4}).Get(), "move");
    view->PlayCameraAnim("move", 0.4f);
    Frames(0.2f);
    // Half of the blend is done. Turned by 90 degrees, the clip's start lies at (18, 2, 20), and
    // halfway from (20, 1.5, 12) that gives (19, 1.75, 16). The clip waits at its start until the
    // blend is over.
    EXPECT_AT(Place(), 19, 1.75f, 16);
    Frames(0.7f);
    // Of 0.9 seconds 0.4 went into the blend, so the clip is at 0.5 with an offset of 3: x is 17.
    EXPECT_AT(Place(), 17, 2, 20);
    EXPECT_NEAR(Yaw(), 90, 0.1f);
    FrameLoop::Step(1);  // past the clip's end
    cameras->CommonUpdate();
    Frames(1);
    // After its end the clip holds its last pose, 4 behind him, until it is reset.
    EXPECT_AT(Place(), 16, 2, 20);
    view->ResetCameraAnim(0.4f);
    Frames(0.5f);
    EXPECT_FALSE(view->isPlayingCameraAnim);
    EXPECT_AT(Place(), 20, 1.5f, 12);
}

TEST_F(ModesTest, TheWayToAClipEndsWhereItBeginsAlsoWhenThePlayerWalksOn)
{
    view->shakeAni->AddClip(Clip("", {0, 2, -2}, {0, 2, -2}).Get(), "move");
    view->PlayCameraAnim("move", 0.4f);
    float z = me->positionAgent->position().z;
    Vector3 last = Place();
    for (int frame = 0; frame < 40; ++frame, last = Place()) {
        // He walks on during the blend, so its goal has to move with him; otherwise the camera
        // would jump when the clip takes over. No frame may move it by 1 or more.
        me->positionAgent->SetPosition({20, 0, z += 0.1f});
        Frames();
        EXPECT_LT(Vector3::Distance(Place(), last), 1) << frame;
    }
}

TEST_F(ModesTest, AClipMayMoveTheEyeInsideTheHolder)
{
    // The curve's path is the camera's own name, so it moves the eye within the holder and not the
    // holder itself.
    view->shakeAni->AddClip(Clip(camera->name().c_str(), {0, 2, 0}, {0, 4, 0}).Get(), "move");
    view->PlayCameraAnim("move", 0);
    Frames(1);
    view->ResetCameraAnim(1);
    Vector3 last = camera->transform().position();
    for (int frame = 0; frame < 40; ++frame, last = camera->transform().position()) {
        // Forty steps of a thirtieth cover the whole second of the way back and its end, where a
        // leftover offset would show as a jump.
        Frames(1 / 30.0f);
        EXPECT_LT(Vector3::Distance(camera->transform().position(), last), 1) << frame;
    }
}

TEST_F(ModesTest, AMoveThatIsOnItsWayBackArrivesAlsoWhenAnotherBegins)
{
    view->shakeAni->AddClip(Clip("", {0, 2, -2}, {0, 2, -4}).Get(), "move");
    view->PlayCameraAnim("move", 0);
    Frames(0.1f);
    view->ResetCameraAnim(0.3f);
    Frames(0.1f);
    // The second move begins while the clip still has 0.2 seconds of its way back left. The clip
    // must finish all the same and clear its flag. Below the roles are swapped.
    view->PlayMinigameCameraMove(nullptr, nullptr, 0);
    Frames(0.4f);
    EXPECT_FALSE(view->isPlayingCameraAnim);
    EXPECT_AT(Place(), 0, 0, 0);
    view->ResetMinigameCameraMove(0.3f);
    Frames(0.1f);
    view->PlayCameraAnim("move", 0);
    Frames(0.1f);
    view->ResetCameraAnim(0.1f);
    Frames(1);
    EXPECT_FALSE(view->isPlayingMinigame);
    EXPECT_AT(Place(), 20, 1.5f, 12);

    view->EnterInsightCamera(5, 1, 4, 0.1f);
    Frames(1);
    const Vector3 aside = Place();
    // The look adds its 1 to the usual height of 1.5.
    EXPECT_NEAR(aside.y, 2.5f, 0.01f);
    // Placing the view anew must keep the running look's offset.
    cameras->ResetCameraViewPosition();
    EXPECT_AT(Place(), aside.x, aside.y, aside.z);
    view->QuitInsightCamera(0.1f);
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 12);
    view->EnterInsightCamera(5, 1, 4, 0.1f);
    Frames(0.05f);
    // Quits without duration while the way in is still being blended, so that blend must not go on
    // afterwards.
    view->QuitInsightCamera(0);
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 12);

    view->QuitInsightCamera(0.1f);  // there is none
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 12);
    // If a look took the camera's present place for its home, three unfinished returns would add
    // up to a lasting shift.
    for (int looks = 0; looks < 3; ++looks) {  // each before the camera is back from the last one
        view->EnterInsightCamera(0, 0, 4, 0.2f);
        Frames(0.3f);
        view->QuitInsightCamera(1);
        Frames(0.1f);
    }
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 12);
}

TEST_F(ModesTest, ShakesMoveTheCameraInsideTheHolder)
{
    // The ratio of 0.5 halves the clip's (2, 4, 0) to (1, 2, 0). The holder, which Place reads,
    // must not move.
    cameras->SetShakeRatio(0.5f, false);
    cameras->PlayCameraShake(Clip("ShakeTarget", {2, 4, 0}, {2, 4, 0}).Get());
    Frames(0.2f);
    EXPECT_AT(camera->transform().localPosition(), 1, 2, 0);
    EXPECT_AT(Place(), 20, 1.5f, 12);
    // Stopping only suspends the shake: the resume shows it again, and it ends for good when its
    // clip has run out.
    view->StopShake();
    Frames(0.1f);
    EXPECT_AT(camera->transform().localPosition(), 0, 0, 0);
    view->ResumeShake();
    Frames(0.1f);
    EXPECT_AT(camera->transform().localPosition(), 1, 2, 0);
    Frames(1);
    EXPECT_FALSE(view->cameraShaking);
    EXPECT_AT(camera->transform().localPosition(), 0, 0, 0);

    const auto curves = scenery.emplace_back(GameObject::Create("curves"))->AddComponent<CameraSkillCurve>();
    // Curve 7 is a constant 1 with a strength of 10, so the lens goes from 45 to 55 for as long as
    // it runs.
    curves->fovCurve = {{7}, {{AnimationCurve::Linear(0, 1, 1, 1), 10}}};
    cameras->SetCameraShakeCurve(curves.Get());
    for (const bool isCutOff : {false, true}) {
        view->StartFovShake(7, 0.5f);
        Frames(0.2f);
        EXPECT_EQ(cameras->GetCurrentFOV(), 55);
        if (isCutOff) view->StopFovShake();
        Frames(isCutOff ? 0.1f : 0.5f);
        EXPECT_EQ(cameras->GetCurrentFOV(), 45);
    }
    view->StartFovShake(99, 1);
    Frames(0.1f);
    EXPECT_EQ(cameras->GetCurrentFOV(), 45) << "an unknown curve doesn't bring the stopped one back";
}

TEST_F(ModesTest, ADialoguesMovesEndWithIt)
{
    const std::function<void()> moves[] = {[&] { view->AdjustCameraRot(90, 1, 3); },
                                           [&] { view->InitQuestCameraParams(40, 1, 2, 3, 60, 135, 0, 1); }};
    for (const auto& move : moves) {
        me->isInDialogue = true;
        move();
        Frames(0.5f);
        me->isInDialogue = false;
        // True only for the second move, so one dialogue ends into plain play and the other into a
        // talk with an NPC.
        me->isInNpcInteract = &move != moves;
        Frames(1);
        const Vector3 place = Place();
        const float yaw = Yaw();
        // The next dialogue must not pick up the half-finished move of the one before.
        me->isInDialogue = true;  // with somebody else
        Frames(0.1f);
        EXPECT_AT(Place(), place.x, place.y, place.z);
        EXPECT_NEAR(Yaw(), yaw, 0.01f);
        me->isInDialogue = false;
    }
    Frames(0.1f);
    const float yaw = Yaw();
    // The order is the reverse of the above: the turn is asked for one frame before the dialogue
    // begins, and then it has to be carried out in full.
    view->AdjustCameraRot(90, 1, 3);
    me->isInNpcInteract = false;
    Frames(FRAME);
    me->isInDialogue = true;
    Frames(1.1f);
    EXPECT_NEAR(Mathx::DeltaAngle(yaw, Yaw()), 90, 0.01f) << "asked for just before the dialogue";
}

TEST_F(ModesTest, AStoppedTurnIsAtItsEndAndAnEventLeavesTheCameraToOthers)
{
    me->isInDialogue = true;
    view->AdjustCameraRot(30, 1, 3);
    Frames(0.5f);
    EXPECT_NEAR(Yaw(), 15, 0.5f);
    // Stopping finishes the turn instead of freezing it: from about 15 the camera goes to the full
    // 30.
    view->StopAdjustCameraRot();
    Frames(1);
    EXPECT_NEAR(Yaw(), 30, 0.01f);
    me->isInDialogue = false;

    view->SetQteTimelineCameraMode(true);
    // Stands for whoever moves the camera during the event. The view must not overwrite this place
    // until the mode is switched off.
    view->transform().SetPosition({1, 2, 3});
    Frames(0.5f);
    EXPECT_AT(Place(), 1, 2, 3);
    view->SetQteTimelineCameraMode(false);
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 12);
}
