/*
 * Runs the follow camera through simulated frames and checks where it ends up, how it turns and
 * zooms, and how far it lets overlapping moves disturb each other. The tests share the fixture's
 * view, camera manager, input, player and Lua state, so later steps in a test build on the pose
 * left by earlier ones. A step usually changes the player, the input or a camera setting, lets
 * Frames run some seconds, and compares position, angles, distance or field of view. The starting
 * pose is 8 m behind a player at (20, 0, 20), 1.5 m up with yaw 0, which gives the recurring (20,
 * 1.5, 12).
 */
#include "app/const/game_config.h"
#include "camera/view/camera_socket_sping_solver.h"
#include "camera/view/view_test.h"
#include "movement/motor/player_motor_view.h"
#include "support/movement_mode.h"

using FollowTest = ViewTest;

TEST_F(FollowTest, TrailsThePlayerAndComesToRest)
{
    EXPECT_AT(Place(), 20, 1.5f, 12);
    EXPECT_FALSE(view->cameraWillMoving);
    // The player steps 4 m aside. After 0.1 s the camera has covered 1.6 m, which is 0.08 s of
    // travel at 20 a second, so one frame of 0.02 s passed before it set off.
    me->SetAgentPos({24, 0, 20});
    Frames(0.1f);
    EXPECT_TRUE(view->cameraMoving);
    EXPECT_NEAR(Place().x, 21.6f, 0.01f);  // one frame to notice, then 20 a second
    Frames(0.5f);
    EXPECT_AT(Place(), 24, 1.5f, 12);
    EXPECT_FALSE(view->cameraWillMoving);
}

TEST_F(FollowTest, RestsWhereverItLooks)
{
    // Twelve poses, each disturbed by a small drag, must all come to rest within a second.
    // Negative pitches matter because Euler angles can report -25 as 335, and a comparison that
    // misses this would never see the camera arrive.
    for (const float pitch : {-25, 0, 40}) {
        for (const float yaw : {0, 100, 200, 300}) {
            cameras->SetCameraConfig(false, true, pitch, yaw, 0, 8);
            Frames(1);
            input->InGameCameraDrag({10, 3});
            Frames(1);
            EXPECT_FALSE(view->cameraWillMoving) << pitch << " " << yaw;
        }
    }
}

TEST(SocketSpring, MovesAlongTheCamerasAxes)
{
    // At yaw 90 the camera's forward is world +x and its right is world -z. The steps are (1, 2,
    // 3) * 2 * 0.5 = 1 right, 2 up and 3 forward, each short of the 10 m to go. In the world that
    // is x = 3, y = 2 and z = 1, the last because the target lies to the camera's left.
    EXPECT_AT(CameraSocketSpingSolver::Calculate({}, {10, 10, 10}, 90, {1, 2, 3}, 2, 0.5f), 3, 2, 1);
    // Zero speeds mean no lag on that axis, not standing still: the target is reached in one step.
    EXPECT_AT(CameraSocketSpingSolver::Calculate({}, {10, 10, 10}, 90, {}, 1, 0.5f), 10, 10, 10);
}

TEST_F(FollowTest, DragsTurnWithinTheirLimits)
{
    input->InGameCameraDragStart(nullptr);
    // A drag straight after the start is dropped, so the yaw must still be 0 after the wait. The
    // drags below count only because 0.2 s have passed.
    input->InGameCameraDrag({60, 0});  // too early
    Frames(0.2f);
    EXPECT_NEAR(Yaw(), 0, 0.01f);
    // Drags in one direction add up before the camera has moved: 60 + 60 at half a degree per unit
    // make the 60 degrees expected below.
    input->InGameCameraDrag({60, 0});
    input->InGameCameraDrag({60, 0});
    EXPECT_TRUE(view->IsCameraDragging());
    Frames(0.5f);
    EXPECT_NEAR(Yaw(), 60, 0.1f);

    // The first drag aims at 60 + 50 = 110. The reversed one discards that and counts from the
    // camera's present yaw: 60 - 10 = 50. Counting from the old target would give 100.
    input->InGameCameraDrag({100, 0});
    input->InGameCameraDrag({-20, 0});  // reversed: from where the camera is
    Frames(0.5f);
    EXPECT_NEAR(Yaw(), 50, 0.1f);
    // Together these ask for 300 degrees to the left, but the target stays at most 179.9 from the
    // camera. Past 180 the shortest way would lead round the other side. 50 - 179.9 is -129.9,
    // which Euler angles report as 230.1.
    input->InGameCameraDrag({-300, 0});
    input->InGameCameraDrag({-300, 0});
    EXPECT_NEAR(view->targetRotation.EulerAngles().y, 50 - 179.9f + 360, 0.1f);
    Frames(2);
    // The target is set by hand, 20 degrees to the right of the camera. A drag of -6 must give 3
    // degrees left of the camera itself, not 20 - 3 = 17 to its right.
    view->targetRotation = Quaternion::Euler(0, Yaw() + 20, 0);  // the camera is on its way
    input->InGameCameraDrag({-6, 0});
    EXPECT_NEAR(Mathx::DeltaAngle(Yaw(), view->targetRotation.EulerAngles().y), -3, 0.1f) << "against its way";
    Frames(2);
    input->InGameCameraDrag({6, 0});
    // Here the new drag agrees with the way the camera is going but opposes the last drag. That
    // alone must also restart the count from the camera, giving -3 and not -23.
    view->targetRotation = Quaternion::Euler(0, Yaw() - 20, 0);
    input->InGameCameraDrag({-6, 0});
    EXPECT_NEAR(Mathx::DeltaAngle(Yaw(), view->targetRotation.EulerAngles().y), -3, 0.1f) << "against the last drag";
    // The vertical drag is large enough to reach the upper tilt limit of 60. The sideways drag
    // after it must carry that pitch along unchanged.
    input->InGameCameraDrag({0, -400});
    Frames(1);
    input->InGameCameraDrag({100, 0});
    EXPECT_NEAR(view->targetRotation.EulerAngles().x, 60, 0.1f) << "turning doesn't tilt the view";
    input->InGameCameraDragEnd();

    cameras->SetCameraConfig(true, true, 0, 0, 0, -999);
    view->BeginFloatScaleCamera();
    // Ten units give 5 degrees, and the same call again returns 5 and not 10, so the returned
    // value doesn't add up over calls.
    EXPECT_NEAR(view->FloatRotateCamera(10, 0), 5, 0.01f);
    EXPECT_NEAR(view->FloatRotateCamera(10, 0), 5, 0.01f);
}

TEST_F(FollowTest, AfterATeleportADragTurnsAsFarAsBefore)
{
    // The curve halves a drag's effect as speed goes from 0 to 10. A drag of 60 turns 30 degrees
    // at rest. If the jump to x = 100 were taken for speed, the factor would drop to 0.5 and the
    // turn to 15.
    view->speedDragCurve = AnimationCurve::Linear(0, 1, 10, 0.5f);
    Frames(0.5f);
    me->positionAgent->SetPosition({100, 0, 0});
    cameras->ResetCameraViewPosition();
    Frames(0.5f);
    input->InGameCameraDrag({60, 0});
    Frames(0.5f);
    EXPECT_NEAR(Yaw(), 30, 0.1f);
}

TEST_F(FollowTest, ZoomsIntoTheNearModeAndOut)
{
    bool isAvailable = false;
    // The callback reads the local by reference, so flipping isAvailable further down changes the
    // answer without installing it again.
    me->checkNearModeAvailable = [&] { return isAvailable; };
    view->OnEnterCloseShot.Clear();  // this player has no model to show closely
    view->OnLeaveCloseShot.Clear();
    // Forty notches, one per frame, are enough to run into the limit from any distance used here.
    // The two seconds after them let the zoom coast to its end.
    const auto zoomIn = [&] {
        for (int i = 0; i < 40; ++i) {
            input->InGameCameraZoom(-1);
            Frames();
        }
        Frames(2);
    };
    zoomIn();
    // Without the near mode, zooming in stops at 3.3, and exactly there.
    EXPECT_EQ(view->currentDistance, 3.3f);
    view->ResetDistance(4);
    // This zoom is still coasting when the distance is forced to 2, nearer than the 3.3 limit,
    // with 8 as its goal. The leftover zoom must not stop the return at the limit, hence the long
    // wait before the check.
    input->InGameCameraZoom(-1);
    view->currentDistance = 2;  // as a wall leaves it
    view->targetDistance = 8;
    Frames(200);
    EXPECT_NEAR(view->currentDistance, 8, 0.001f) << "the zoom that was coasting doesn't end the way back";
    EXPECT_FALSE(view->inNearMode);

    isAvailable = true;
    view->ResetDistance(8);
    input->InGameCameraZoom(-1);
    Frames();
    // ResetDistance has to cancel the coasting zoom. Otherwise the next frame would move the
    // distance off 2, or take it for the player zooming into the near mode, which is available by
    // now.
    view->ResetDistance(2);  // by a script, while the zoom coasts
    Frames();
    EXPECT_EQ(view->currentDistance, 2);
    EXPECT_FALSE(view->inNearMode) << "nobody zooms any more";
    zoomIn();
    EXPECT_TRUE(view->inNearMode);
    EXPECT_EQ(camera->nearClip, 0.2f);
    const float near = view->currentDistance;
    cameras->OutNearMode();
    // Since the distance isn't touched here, the growth checked below can only come from
    // OutNearMode. The near clip plane has to return to 0.3 along with it.
    view->ResetCamera(true, false);  // which puts only the rotation back
    Frames(2);
    EXPECT_GT(view->currentDistance, near + 4);
    EXPECT_EQ(camera->nearClip, 0.3f);
}

TEST_F(FollowTest, NewParametersAreGlidedToAndBadOnesAreErrors)
{
    input->InGameCameraZoom(1);  // they end the zoom
    // The glide lasts one second, so half a second in everything is halfway: distance 8 to 4 gives
    // 6, field of view 45 to 55 gives 50, and yaw 0 to 90 gives 45. A zoom still running would
    // push the distance off 6.
    lua->DoString("cameras:OnChangeViewMode(parameters {smooth = true, yaw = 90, distance = 4, fov = 55})");
    Frames(0.5f);
    EXPECT_NEAR(view->currentDistance, 6, 0.01f);
    EXPECT_NEAR(camera->fieldOfView, 50, 0.01f);
    EXPECT_NEAR(Yaw(), 45, 0.1f);
    Frames(0.6f);
    EXPECT_FALSE(view->changeViewMode);
    // At yaw 90 the camera looks along +x, so 4 m behind the player is x = 20 - 4 = 16.
    EXPECT_AT(Place(), 16, 1.5f, 20);
    EXPECT_EQ(view->currentSavedDistance(), 4);
    // Yaw and distance are already as asked, so there is nothing to glide. The field of view must
    // then be applied directly and not be lost with the skipped movement.
    lua->DoString("cameras:OnChangeViewMode(parameters {smooth = true, yaw = 90, distance = 4, fov = 65})");
    Frames(0.1f);
    EXPECT_EQ(camera->fieldOfView, 65);  // also when there is no way to go
    lua->DoString("cameras:OnChangeViewMode(parameters {smooth = true, yaw = 0, distance = 4, fov = 55})");
    Frames(0.3f);
    // A teleport ends the glide started 0.3 s before: position and field of view both show their
    // final values, here z = 20 - 4 = 16 and 55, without the remaining 0.7 s.
    me->SetAgentPos({120, 0, 20});  // somewhere else, where the new view shows at once
    cameras->ResetCameraViewPosition();
    Frames(0.1f);
    EXPECT_AT(Place(), 120, 1.5f, 16);
    EXPECT_EQ(camera->fieldOfView, 55);
    me->SetAgentPos({20, 0, 20});
    // In Lua 0 / 0 is NaN, which fails every ordinary comparison and would slip through a simple
    // range check. The distance has to stay at 4.
    lua->DoString("cameras:OnChangeViewMode(parameters {yaw = 90, distance = 0 / 0})");
    EXPECT_EQ(view->currentDistance, 4) << "a distance that is no number was taken";

    for (const char* call : {"OnChangeViewMode(array {false, 1003, 720})", "OnChangeViewMode(parameters {count = 4})",
                             "OnChangeViewMode(parameters {count = -1})", "SetFixCamera {angle = 'north'}",
                             "SetFOVCurveParam {far = 'wide'}", "EnterPhotographMode(array {2, 1, 70})"}) {
        // The extra parentheses cut pcall's results down to the success flag. Each call must raise
        // a Lua error and leave the pose as it was, so that no half-applied parameters show in the
        // next frame.
        EXPECT_FALSE(lua->DoString(Format("return (pcall(function() cameras:{0} end))", call)).As<bool>()) << call;
        Frames();
        EXPECT_AT(Place(), 16, 1.5f, 20) << call;
    }
    view->SetEvaluateFovByDistanceOn(true);
    // The table maps distance to field of view. At distance 12 the curve must give exactly 70. The
    // curve holds two keys although the script names one.
    lua->DoString("cameras:SetFOVCurveParam {[12] = 70}");
    cameras->ResetVehicleCameraDist(12);
    Frames(0.1f);
    EXPECT_EQ(camera->fieldOfView, 70);
    EXPECT_EQ(view->FOVCurve.length(), 2);
}

TEST_F(FollowTest, InTheFlatLayoutThePitchFollowsTheDistance)
{
    // The curve rises 5 degrees per metre, so distance 4 gives a pitch of 20 and the 55 in the
    // parameters plays no part yet. Distance 12 lies beyond curveDistance, and there the 55
    // applies.
    view->twoPFiveEulerCurve = AnimationCurve::Linear(0, 0, 10, 50);
    lua->DoString("cameras:OnChangeViewMode(parameters {layout = 1002, curveDistance = 10, pitch = 55, distance = 4})");
    Frames(1);
    EXPECT_NEAR(Pitch(), 20, 0.1f);
    cameras->SetCameraConfig(false, true, -999, -999, -999, 12);
    Frames(2);
    EXPECT_NEAR(Pitch(), 55, 0.1f);
}

TEST_F(FollowTest, TurnsWithAMovingWorld)
{
    CameraView::movableWorldActive = true;
    // A camera at rest turns with the world: yaw 0 becomes 40. It must also count as having
    // arrived, or it would chase its old direction.
    CameraView::SetMovableWorldRotation(Quaternion::Euler(0, 40, 0));
    Frames(0.5f);
    EXPECT_NEAR(Yaw(), 40, 0.1f);
    EXPECT_FALSE(view->cameraWillMoving);

    // Directions in the world stay so.
    const auto faces = [&](float yaw) {
        Frames(1.5f);
        EXPECT_NEAR(Yaw(), yaw, 0.1f);
    };
    view->SetYaw(100);
    faces(100);
    view->ResetToMainPlayerForward(10);
    faces(10);
    view->SetRotAndDist(0, 15, 0, 8, false, true, 0);
    faces(15);
    lua->DoString("cameras:OnChangeViewMode(parameters {behind = true, smooth = true})");
    faces(0);
    // The photograph view looks the player in the face, hence 180 for a player who faces 0.
    view->ResetPhotographCamera();
    faces(180);
}

TEST_F(FollowTest, TurnsToATargetAndAlongANavigation)
{
    // The point is 1 m aside at 20 m ahead of the player, only a few degrees off the middle, so no
    // turn starts.
    view->SetCameraAutoRatate(21, 1.5f, 40);
    EXPECT_FALSE(view->needAutoRotate);  // framed well enough
    // This point lies due right of the player, at yaw 90. The turn ends about 9 degrees short,
    // once the target is near enough to the middle.
    view->SetCameraAutoRatate(40, 1.5f, 20);
    Frames(3);
    EXPECT_FALSE(view->needAutoRotate);
    EXPECT_NEAR(Yaw(), 81, 1.5f);

    // Navigation waits before it turns: nothing moves in the first 0.9 s. It then stops 28 degrees
    // from the player's heading instead of right behind him.
    cameras->OnNaviStart();
    Frames(0.9f);
    EXPECT_NEAR(Yaw(), 81, 1.5f);
    Frames(1);
    EXPECT_NEAR(Yaw(), 28, 2);

    // A drag of 100 adds 50 degrees to the 28, and navigation leaves the result alone as long as
    // the player's heading stays the same.
    input->InGameCameraDrag({100, 0});
    Frames(3);
    EXPECT_NEAR(Yaw(), 78, 2);  // until the player turns
    view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 50);
    // The heading changes while a fixed shot is showing. Navigation must still notice it
    // afterwards and settle 28 degrees from the new heading: -10 + 28 = 18.
    me->positionAgent->SetEulerAngles({0, -10, 0});
    Frames(0.5f);
    view->SetCameraUnFix();
    Frames(3);
    EXPECT_NEAR(Yaw(), 18, 2);
}

TEST_F(FollowTest, KeepsThePlayersTiltWhateverHasShownBeforeATurnOrADrag)
{
    // Each entry takes over the camera with a tilt or hold of its own, then gives it back. None of
    // those tilts may become the player's.
    const struct {
        const char* name;
        std::function<void()> begin, end;
    } others[] = {
        {"a fixed shot", [&] { view->SetFixCameraParams(20, 2, 20, 80, -80, 0, 50); }, [&] { view->SetCameraUnFix(); }},
        {"the map", [&] { view->StartSlgMode({}, {80, 135, 0}, 9, 5, 20, 1); }, [&] { view->EndSlgMode(); }},
        {"a dialogue", [&] { me->isInDialogue = true, view->InitQuestCameraParams(40, 1, 2, 3, 60, 135, 0, 0.3f); },
         [&] { me->isInDialogue = false; }},
        {"a script's pose", [&] { view->SetRotAndDist(50, -90, 0, 8, true, false, 0); }, [&] { view->ResetRotAndDist(); }},
        {"a dash", [&] { view->OnStartDodgeDash(); }, [&] { view->OnStopDodgeDash(0); }},
    };
    // The turn aims at a point level with the camera and to the player's left, so it has no reason
    // of its own to change the tilt for good.
    const std::function<void()> nothing = [] {}, turn = [&] { view->SetCameraAutoRatate(-40, 1.5f, 20); };
    // The turn or drag comes before, during or after the takeover. The last order drags one way
    // and then back, because a reversed drag restarts from the camera's present pose, which at
    // that moment may still carry the other view's tilt.
    const struct {
        std::function<void()> before, during, after;
    } orders[] = {
        {turn, nothing, nothing},
        {nothing, turn, nothing},
        {nothing, nothing, turn},
        {[&] { cameras->OnNaviStart(); }, nothing, nothing},
        {nothing, nothing, [&] { input->InGameCameraDrag({-2, 0}), input->InGameCameraDrag({20, 0}); }},
    };
    view->SetPitch(5);
    for (const auto& [name, begin, end] : others) {
        for (const auto& [before, during, after] : orders) {
            before();
            begin();
            Frames(1.5f);
            during();
            end();
            // This pause is far too short for the camera to get back, so what follows meets it on
            // the way, at a pitch that belongs to neither view.
            Frames(0.05f);
            after();
            Frames(4);
            EXPECT_NEAR(Pitch(), 5, 0.1f) << name;
            // Navigation and yaw are cleared between the 25 combinations. The pitch is left as it
            // is, so a tilt lost in one shows up in those after it as well.
            cameras->OnNaviStop();
            view->SetYaw(0);
        }
    }
}

TEST_F(FollowTest, AJumpsTiltEndsInTimeBehindAShotAndInALongFrame)
{
    for (const bool shows : {false, true}) {
        cameras->onStartDodgeJumpCamera(1, 30, 0.1f);
        Frames(1);
        EXPECT_NEAR(Pitch(), 30, 0.1f);
        cameras->onResetDodgeJumpCamera(0.3f);
        if (shows) view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 50);
        // The tilt takes 0.3 s to go. Either it runs out entirely behind a fixed shot of 0.5 s, or
        // one single frame of 0.4 s steps over its end. Both must leave the pitch at 0.
        shows ? Frames(0.5f) : FrameLoop::Step(0.4f);
        view->SetCameraUnFix();
        Frames(1);
        EXPECT_NEAR(Pitch(), 0, 0.1f) << shows;
    }
    cameras->onStartDodgeJumpCamera(1, 30, 0.1f);
    Frames(1);
    cameras->onResetDodgeJumpCamera(0.3f);
    // The turn starts while the 30 degree tilt is still fading. It must not take the half-faded
    // tilt for the pitch to keep.
    view->SetCameraAutoRatate(40, 1, 20);
    Frames(4);
    EXPECT_NEAR(Pitch(), 0, 0.1f) << "also when it turns to somebody";
}

TEST_F(FollowTest, InAFlightCombatATurnStaysOnItsSideOfTheLevel)
{
    SetMode(*me, MovementMode::Fly, true);
    for (const bool keepsSide : {false, true}) {
        SetServerSwitch(GameConfig::CONFIG_ENABLE_NEW_FLY_COMBAT_MODE, keepsSide);
        cameras->SetCameraConfig(true, true, 5, 0, 0, 8);
        // The target is 40 m away and 12 - 1.5 = 10.5 m above the camera's height, so looking at
        // it needs atan(10.5 / 40) = 14.7 degrees upwards, a pitch of -14.7. With the switch on, a
        // camera that began at 5, looking down, stops at 0.1, just before the level.
        view->SetCameraAutoRatate(60, 12, 20);
        Frames(3);
        EXPECT_NEAR(Yaw(), 85, 6);
        EXPECT_NEAR(Pitch(), keepsSide ? 0.1f : -14.7f, 0.5f);
    }
}

TEST_F(FollowTest, TheHeightFollowsWhatThePlayerDoes)
{
    const auto settlesAt = [&](float height) {
        Frames(2);
        EXPECT_NEAR(Place().y, height, 0.02f);
    };
    // All three calls can end a seated pose. Each has to return to the height that suits what the
    // player is doing, whichever of them comes.
    const std::function<void()> releases[] = {[&] { cameras->OnChangeVehicle(false, 0); },
                                              [&] { view->InteractiveActionFixing(0); }, [&] { view->ResetCameraTarget(); }};
    const auto comesBackTo = [&](float height) {
        settlesAt(height);
        for (const auto& release : releases) {
            view->InteractiveActionFixing(1);
            release();
            // The second seat is taken before the camera has left the first. A height stored at
            // this moment would be one from halfway, and the last release would return to that.
            view->InteractiveActionFixing(1);  // from seat to seat
            settlesAt(1);
            release();
            settlesAt(height);
        }
        view->InteractiveActionFixing(0);
    };
    SetMode(*me, MovementMode::Dive, true);
    // An offset of 1 takes the usual 1.5 down to 0.5.
    me->diveYOffset = 1;
    cameras->OnFlyEnd();  // he dives out of a flight
    cameras->OnChangeDivingState();
    Frames(0.4f);
    // The late swim event arrives in the middle of the descent. Below 1 shows that the camera is
    // already well on its way, and the event must not turn it back.
    cameras->OnChangeSwimState();  // which he did before
    EXPECT_LT(view->targetY, 1);
    settlesAt(0.5f);
    comesBackTo(0.5f);
    view->luaTargetY = 2;
    cameras->OnChangeDivingState();
    lua->DoString("cameras:OnChangeViewMode(parameters {})");  // a view with another height
    EXPECT_EQ(view->targetY, 0.5f);
    settlesAt(0.5f);
    cameras->OnChangeRideState();  // his mount leaves late
    settlesAt(0.5f);
    // The height is knocked off on purpose, so the ride event has to work out the diver's 0.5
    // afresh, even during a dialogue.
    view->targetY = 2.5f;
    me->isInDialogue = true;
    cameras->OnChangeRideState();  // or as he talks to somebody
    settlesAt(0.5f);
    me->isInDialogue = false;
    SetMode(*me, MovementMode::Dive, false);
    SetMode(*me, MovementMode::Swim, true);
    me->swimOffset = 3;
    cameras->OnChangeDivingState();
    // The swim offset of 3 is more than the whole height of 1.5, yet the view ends at 0.37 and not
    // below the player's feet.
    comesBackTo(0.37f);
    SetMode(*me, MovementMode::Swim, false);
    cameras->OnChangeSwimState();
    SetMode(*me, MovementMode::Ride, true);
    // The mount's offset of 1 is added to the usual 1.5. Events from swimming, diving or flying
    // must not replace this 2.5 while the player is still riding.
    me->getRideCameraOffset = [] { return 1.0f; };
    cameras->OnChangeRideState();
    comesBackTo(2.5f);
    cameras->OnChangeSwimState();  // his horse leaves the water
    settlesAt(2.5f);
    cameras->OnChangeDivingState();
    settlesAt(2.5f);
    SetMode(*me, MovementMode::Fly, true);
    lua->DoString("cameras:OnChangeViewMode(parameters {})");  // it flies
    settlesAt(2.5f);
    SetMode(*me, MovementMode::Fly, false);
    cameras->OnFlyEnd();  // it has landed
    settlesAt(2.5f);
    SetMode(*me, MovementMode::Ride, false);
    view->OnChangeInstrumentOffset(true, 0);
    SetMode(*me, MovementMode::Fly, true);
    cameras->OnFlyStart();
    Frames(0.4f);
    // The rise of a flight starts late: after 0.4 s the height is still 1.5. It ends at 1.5 times
    // the standing height, 1.5 * 1.5 = 2.25.
    EXPECT_EQ(view->targetY, 1.5f);
    comesBackTo(2.25f);
    // Events for states the player isn't in are sent through member pointers. They must leave the
    // height of the flight as it is.
    for (const auto change : {&CameraView::OnChangeRideState, &CameraView::OnChangeDivingState}) {
        ((*view).*change)();
        settlesAt(2.25f);
    }
    SetMode(*me, MovementMode::Fly, false);
    // In the near mode the end of a flight doesn't lower the view. The change is held over and
    // takes effect when the near mode ends.
    view->inNearMode = true;
    cameras->OnFlyEnd();
    settlesAt(2.25f);
    view->inNearMode = false;
    settlesAt(1.5f);
    SetMode(*me, MovementMode::Fly, true);
    cameras->OnFlyStart();
    Frames(0.55f);
    // The new view looks at 1 m, so a flight now settles at 1 * 1.5 = 1.5. Keeping the old goal
    // would give 2.25.
    lua->DoString("local view = parameters {}  kept[41] = 1  cameras:OnChangeViewMode(view)");  // another height as he rises
    settlesAt(1.5f);
}

TEST_F(FollowTest, TheHeightCanBeHeldAndIsGivenBack)
{
    // Each pair holds the height and gives it back. The instrument adds 0.5 to 1.5, and the foot
    // offset takes 0.3 off it. The 9 written in between must not become the base of that foot
    // offset. The saddle is a node 4 m above the player.
    const struct {
        std::function<void()> hold, release;
        float height;
    } holders[] = {
        {[&] { cameras->OnChangeVehicle(true, 3); }, [&] { cameras->OnChangeVehicle(false, 0); }, 3},
        {[&] { view->InteractiveActionFixing(1); }, [&] { view->InteractiveActionFixing(0); }, 1},
        {[&] { view->OnChangeInstrumentOffset(false, 0.5f); }, [&] { view->OnChangeInstrumentOffset(true, 0); }, 2},
        {[&] { cameras->SetCameraFootIKOffset(0, 0), view->targetY = 9, cameras->SetCameraFootIKOffset(-0.3f, 2); },
         [&] { cameras->SetCameraFootIKOffset(0, 1); }, 1.2f},
        {[&] { view->ChangeCameraTarget(AddNode("saddle", *me->positionAgent, {0, 4, 0}).Get()); },
         [&] { view->ResetCameraTarget(); }, 4},
    };
    for (const auto& [hold, release, height] : holders) {
        hold();
        Frames(4);
        EXPECT_NEAR(Place().y, height, 0.02f);
        release();
        Frames(1);
        EXPECT_NEAR(Place().y, 1.5f, 0.02f);
    }

    view->OnChangeInstrumentOffset(false, 0.5f);
    lua->DoString("local view = parameters {}  kept[41] = 1  cameras:OnChangeViewMode(view)");  // looks at 1 m
    // The instrument's 0.5 is added to the new view's 1 m, and releasing it must land on that 1 m
    // and not on the 1.5 from before the view changed.
    EXPECT_EQ(view->targetY, 1.5f);
    view->OnChangeInstrumentOffset(true, 0);
    EXPECT_EQ(view->targetY, 1);
    lua->DoString("cameras:OnChangeViewMode(parameters {})");

    // Who sits down keeps that height when something else ends late.
    me->swimOffset = 0.3f;
    SetMode(*me, MovementMode::Swim, true);
    cameras->OnChangeSwimState();
    // The mode ends without its event, which is then delivered only after the player has sat down.
    // That makes the swim event in the list below a late one.
    SetMode(*me, MovementMode::Swim, false);
    cameras->OnChangeVehicle(true, 3);
    const std::function<void()> ends[] = {[&] { cameras->OnChangeSwimState(); },
                                          [&] { cameras->OnChangeRideState(); },
                                          [&] { cameras->OnFlyEnd(); },
                                          [&] { cameras->onResetDodgeJumpCamera(0); },
                                          [&] { view->OnChangeInstrumentOffset(true, 0); },
                                          [&] { lua->DoString("cameras:OnChangeViewMode(parameters {})"); }};
    // The ends run one after another on the same seat, so the index in the message tells which of
    // them first lost the height of 3.
    for (size_t i = 0; i < std::size(ends); ++i) {
        ends[i]();
        Frames(1);
        EXPECT_NEAR(view->targetY, 3, 0.02f) << i;
    }
    cameras->OnChangeVehicle(false, 0);
    EXPECT_EQ(view->targetY, 1.5f);
}

TEST_F(FollowTest, WhenTheFeetLeaveAStepTheHeightIsTheLatest)
{
    // A foot offset of -0.1 is in force while the height changes, then goes. The result must be
    // the new height, not the one from when the step began. The tolerance of 0.05 is half the
    // offset, so an offset left behind would fail.
    const auto onAStep = [&](auto change, float height = 1.5f) {
        cameras->SetCameraFootIKOffset(0, 0);
        cameras->SetCameraFootIKOffset(-0.1f, 2);
        change();
        Frames(2);
        cameras->SetCameraFootIKOffset(0, 1);
        Frames(1);
        EXPECT_NEAR(view->targetY, height, 0.05f);
    };
    onAStep([&] { cameras->OnChangeVehicle(true, 3); }, 3);
    onAStep([&] { cameras->OnChangeVehicle(false, 0); });
    onAStep([&] { view->OnChangeInstrumentOffset(false, 0.5f); }, 2);
    onAStep([&] { view->OnChangeInstrumentOffset(true, 0); });
    onAStep([&] { cameras->onStartDodgeJumpCamera(2, 0, 0); }, 3);
    onAStep([&] { cameras->onResetDodgeJumpCamera(0); });
    // Starting from a wrong height of 3 shows that the change itself brings back 1.5. Without it
    // the check could pass because nothing had happened.
    view->targetY = 3;
    onAStep([&] { view->ResetCameraTarget(); });
    view->targetY = 3;
    onAStep([&] { lua->DoString("cameras:OnChangeViewMode(parameters {})"); });
    view->targetY = 3;
    onAStep([&] { cameras->OnFlyEnd(); });
}

TEST_F(FollowTest, AScriptSteersInThePlayersPlace)
{
    me->positionAgent->SetEulerAngles({0, 90, 0});
    // The yaw of 0 counts from the player's heading here, so the camera ends at 90. The drag of
    // 100 has no effect while the script holds the view.
    view->SetRotAndDist(30, 0, 0, 5, true, true, 4);
    input->InGameCameraDrag({100, 0});
    Frames(2);
    EXPECT_NEAR(Yaw(), 90, 0.1f);
    EXPECT_NEAR(Pitch(), 30, 0.1f);
    EXPECT_EQ(view->currentDistance, 5);
    view->ResetRotAndDist();
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 12);

    GiveModel(*me);
    // Following a bone puts the camera on the bone itself with no distance behind it, hence z =
    // 20. The head is 1.8 m up.
    view->SetFollowBone("head");
    Frames(0.1f);
    EXPECT_AT(Place(), 20, 1.8f, 20);
    const auto skeleton = me->modelView->skeletonView;
    // The followed bone disappears and the view has to survive a second without it. It must then
    // find the new bone of the same name, 2 m up, without being told.
    DestroyLater(&skeleton->headNode->gameObject());  // he changes his body
    Frames(1);
    skeleton->headNode = AddNode("head", *skeleton->skeletonRoot, {0, 2, 0});
    Frames(0.1f);
    EXPECT_AT(Place(), 20, 2, 20);
    SetServerSwitch(GameConfig::CONFIG_ENABLE_MAIN_CAMERA_MULTI_OCCLUSION, true);
    Box({30, 0, 20}, {1, 40, 40});  // he goes behind a wall
    // The wall stands between the old and the new place. The camera must go with the bone and not
    // be stopped by the occlusion test.
    me->SetAgentPos({40, 0, 20});
    Frames(0.1f);
    EXPECT_AT(Place(), 40, 2, 20);
    me->SetAgentPos({20, 0, 20});
    Frames();
    view->ResetRotAndDist();
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 12);

    // The first call sets yaw 90 and distance 5 without taking the view over. The next two do take
    // it over, and one reset must undo both: back to x = 20 - 5 = 15, not to the 6 m pose in
    // between.
    view->SetRotAndDist(0, 90, 0, 5, false, false, 0);  // only aims
    view->SetRotAndDist(0, 0, 0, 6, true, false, 0);
    view->SetRotAndDist(0, 0, 0, 7, true, false, 0);
    view->ResetRotAndDist();
    Frames(1);
    EXPECT_AT(Place(), 15, 1.5f, 20);

    view->SetRotAndDist(0, 0, 0, 5, false, false, 3);  // only turns
    Frames(4);
    input->InGameCameraDrag({60, 0});
    Frames(0.2f);
    EXPECT_NEAR(Yaw(), 30, 0.5f) << "the player drags at the script's speed";

    Frames(1);
    // The camera already has this yaw, so the script's turn is over before it starts. A drag
    // afterwards must still get its full 30 degrees, from 30 to 60.
    view->SetRotAndDist(0, 30, 0, 5, false, false, 3);  // is there already
    Frames(1);
    input->InGameCameraDrag({60, 0});
    Frames(0.2f);
    EXPECT_NEAR(Yaw(), 60, 0.5f);
}

TEST_F(FollowTest, ItCanBeAimedAtOnceOrByGoals)
{
    // The camera goes in front of the player and looks back at him: z = 20 + 4, with no frame
    // needed.
    view->SetFaceToCamera(4);
    EXPECT_AT(Place(), 20, 1.5f, 24);
    view->ResetToMainPlayerForward(90);
    // The platform's distance of 6 is only borrowed. Leaving returns to the 4 from before, so x
    // goes from 20 - 6 to 20 - 4.
    view->EnterSocialPlatform(6);
    Frames(1);
    EXPECT_AT(Place(), 14, 1.5f, 20);
    view->ExitSocialPlatform();
    Frames(1);
    EXPECT_AT(Place(), 16, 1.5f, 20);
    view->SetPitch(350);
    EXPECT_NEAR(Pitch(), -10, 0.01f);
    view->SetCameraPosition({20, 1.5f, 10}, Vector3::Zero);
    // The pose given by hand becomes the one the camera follows from, here 10 m behind, so it must
    // not drift back to the earlier yaw and distance.
    view->ResetToCurrent();
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 10);

    view->SetSceneCameraFov(60);
    EXPECT_EQ(cameras->GetCurrentFOV(), 60);
    view->StopAdjustCameraFov(50);
    EXPECT_EQ(cameras->GetCurrentFOV(), 50);
    // Zero gives up the scene's value and returns to the view's own 45.
    view->SetSceneCameraFov(0);
    EXPECT_EQ(cameras->GetCurrentFOV(), 45);
    lua->DoString("cameras:OnChangeViewMode(parameters {fov = -1})");  // keeps what the camera has
    EXPECT_EQ(cameras->GetCurrentFOV(), 45);
    // The view set above has no field of view of its own, so giving up the scene's 60 now leaves
    // the camera at 60 and not at 45.
    view->SetSceneCameraFov(60);
    view->SetSceneCameraFov(0);
    EXPECT_EQ(cameras->GetCurrentFOV(), 60);
}

TEST_F(FollowTest, ScriptsLimitTheDistanceRaiseTheTargetAndCallTheCameraBack)
{
    lua->DoString("cameras:SetDistanceScale(1, 0.7) cameras:ScaleCamera(1)");
    // The zoom is repeated because it has to reach its outer limit, which the scale lowers from 15
    // to 15 * 0.7 = 10.5.
    for (int i = 0; i < 4; ++i) Frames(0.5f), view->ScaleCamera(1);
    Frames(1);
    EXPECT_NEAR(view->GetCurrentDistance(), 15 * 0.7f, 0.01f);
    lua->DoString("cameras:SetDistanceScale(1, 1)");
    view->ScaleCamera(-1);
    view->ResetCamera(true, true);
    Frames(1);
    // The exact comparison matters: the inward zoom was still coasting when the reset came, and
    // any remainder of it would move the distance off the default.
    EXPECT_EQ(view->GetCurrentDistance(), view->defaultDistance) << "the zoom has ended";

    GiveModel(*me);
    const float head = me->GetBone("head")->position().y;
    // A bone that doesn't exist leaves the target as it was, so the view stays at the head.
    lua->DoString("cameras:ChangeCameraTarget('head') cameras:ChangeCameraTarget('tail')");  // which he hasn't got
    Frames(2);
    EXPECT_NEAR(Place().y, head, 0.02f);
    // Guards the check above: if the model's head were at the usual 1.5, it would pass without the
    // target having changed.
    EXPECT_GT(std::abs(head - 1.5f), 0.1f);
    view->ResetCameraTarget();

    me->positionAgent->SetEulerAngles({0, 90, 0});
    lua->DoString("cameras:ResetCamera(false, true)");
    Frames(2);
    EXPECT_AT(Place(), 12, 1.5f, 20);
    lua->DoString("cameras:ResetCamera(true, true)");
    // No frame runs in between, so this shows that a reset at once from the right pose doesn't
    // make the camera jump.
    EXPECT_AT(Place(), 12, 1.5f, 20);
}

TEST_F(FollowTest, ABossAJumpAndADelayChangeHowItFollows)
{
    view->BeginMonsterScaleCamera(18, 20);
    Frames(1.5f);
    EXPECT_EQ(view->currentDistance, 18);
    EXPECT_NEAR(Pitch(), 20, 0.1f);
    view->SetRotAndDist(0, 0, 0, 6, true, false, 0);  // a script shows how it falls
    // The fight ends while a script has the view, and the script saved a distance of 18. Handing
    // back must not restore that: the distance ends at 15, the player's usual limit.
    view->ExitMonsterScaleCamera();
    view->ResetRotAndDist();
    Frames(1);
    EXPECT_EQ(view->currentDistance, 15);

    cameras->OnPlayJump(true);
    // During a jump a gradual change of distance is ignored, while the two immediate ones below,
    // to 9 and then to 8, still apply.
    cameras->SetCameraConfig(false, true, 0, 0, 0, 8);
    Frames(1);
    EXPECT_NEAR(view->currentDistance, 15, 0.001f);
    cameras->ResetVehicleCameraDist(9);
    Frames();
    EXPECT_EQ(view->currentDistance, 9);
    cameras->SetCameraConfig(true, true, 0, 0, 0, 8);
    Frames();
    EXPECT_EQ(view->currentDistance, 8);
    cameras->OnPlayJump(false);
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 12);

    view->SetAreaRecommandDistance(5);
    Frames(0.5f);
    // A pause in the middle of the approach must not break it off. The distance still reaches 5
    // afterwards.
    Time::timeScale = 0;
    Frames(0.1f);
    Time::timeScale = 1;
    Frames(8);
    EXPECT_NEAR(view->currentDistance, 5, 0.01f);
    cameras->ResetVehicleCameraDist(8);
    view->SetAreaRecommandDistance(5);
    Frames(0.5f);
    // This breaks off the approach to 5. When 12 is recommended next, the distance must grow from
    // 8 at once and not first continue inwards.
    cameras->SetCameraConfig(false, true, 0, 0, 0, 8);
    Frames(1);
    view->SetAreaRecommandDistance(12);
    Frames(0.1f);
    EXPECT_GT(view->currentDistance, 8) << "the way in that was broken off is over";
    cameras->SetCameraConfig(false, true, 0, 0, 0, 8);
    Frames(1);

    cameras->SetCameraDelay(2);
    me->SetAgentPos({24, 0, 20});
    Frames(1);
    // With the delay the camera covers 2 of the 4 m in a second, where it would otherwise have
    // arrived within a quarter of one.
    EXPECT_NEAR(Place().x, 22, 0.05f);
    cameras->ResetCameraDelay();
    Frames(1);
    EXPECT_AT(Place(), 24, 1.5f, 12);
}

TEST_F(FollowTest, FlightBoostsAndFights)
{
    SetMode(*me, MovementMode::Fly, true);
    // Entering a boost widens the view from 35 to 60 in half a second. The curve by distance is
    // switched on as well and must not interfere with it.
    view->enterBoostFOVCurve = AnimationCurve::Linear(0, 35, 0.5f, 60);
    view->SetEvaluateFovByDistanceOn(true);
    view->EnterFlyBoostMove();
    Frames(1);
    EXPECT_NEAR(camera->fieldOfView, 60, 0.01f);
    view->StopAdjustCameraFov(30);
    Frames(0.1f);
    EXPECT_EQ(camera->fieldOfView, 30);
    view->SetEvaluateFovByDistanceOn(false);
    view->ExitFlyBoostMove();
    Frames(7);
    EXPECT_NEAR(camera->fieldOfView, 45, 0.01f);

    const auto motor = static_cast<PlayerMotorView*>(me->motorView().Get());
    // From here the boost goes the usual way: the stick is pushed, the state changes, and the
    // motor's update passes it on to the view.
    motor->HandleStickMove({0, 1});
    for (const bool boosts : {true, false}) {
        me->ChangeBoostState(boosts);
        me->flyShow = !boosts;  // it may end in any kind of flight
        motor->CommonUpdate();
        Frames(7);
        EXPECT_NEAR(camera->fieldOfView, boosts ? 60 : 45, 0.01f);
    }
    motor->HandleStickMove({});
    me->flyShow = false;

    // With an empty curve there is nothing to play, so the field of view has to stay at 45.
    view->enterBoostFOVCurve = {};
    view->EnterFlyBoostMove();
    Frames(0.1f);
    EXPECT_NEAR(camera->fieldOfView, 45, 0.01f);

    view->ChangeFlyCombat(false, 0.5f, 0, 0, 0, 0, 0, 0);  // there was none
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 12);
    // The player's shoulder view: 2 m to the side, 3 m up and 5 m back, which gives (22, 3, 20 -
    // 5).
    view->ChangeFlyCombat(true, 1, 2, 3, 90, 5, 2, 9);
    Frames(1.5f);
    EXPECT_AT(Place(), 22, 3, 15);
    view->ChangeFlyCombat(true, 1, 2, 3, 90, 7, 2, 9);
    Frames(1.5f);
    const auto foe = AddNode("foe", *me->positionAgent, {0, 0, 9});
    view->ChangeCameraLookAt(foe.Get());
    Frames(0.1f);
    // Looking at a node must leave the node where it is: the foe is still 9 m ahead of the player.
    EXPECT_AT(foe->position(), 20, 0, 29);
    view->RestoreCameraLookAt();
    view->ResetDistance(4);  // the player has zoomed
    view->ChangeFlyCombat(false, 1, 0, 0, 0, 0, 0, 0);
    Frames();
    // The way out starts from the 4 m the player has zoomed to, not from the fight's 7. It then
    // ends at the 8 m from before the fight.
    EXPECT_NEAR(view->currentDistance, 4, 0.2f);
    Frames(1.5f);
    EXPECT_AT(Place(), 20, 1.5f, 12);

    view->ExitFlyBoostMove();  // and lands before the picture is back to normal
    SetMode(*me, MovementMode::Fly, false);
    cameras->OnFlyEnd();
    Frames(2);
    view->SetEvaluateFovByDistanceOn(true);
    lua->DoString("cameras:SetFOVCurveParam {[8] = 70}");
    // A boost that was cut short by landing must not keep its hold on the field of view: at
    // distance 8 the curve's 70 has to show. The boost below, outside a flight, must let go in the
    // same way.
    Frames();
    EXPECT_EQ(camera->fieldOfView, 70);
    view->EnterFlyBoostMove();  // of a vehicle
    view->ExitFlyBoostMove();
    lua->DoString("cameras:SetFOVCurveParam {[8] = 60}");
    Frames();
    EXPECT_EQ(camera->fieldOfView, 60);

    view->currentDistance = 2;  // on the way back from a photograph
    view->ChangeFlyCombat(true, 1, 2, 3, 90, 5, 2, 9);
    Frames(1.5f);
    view->ChangeFlyCombat(false, 1, 0, 0, 0, 0, 0, 0);
    // The script takes over while the way out of the fight is still running. Its 6 m must win, and
    // its reset must lead to the normal 8 m and not to a distance from halfway.
    view->SetRotAndDist(0, 0, 0, 6, true, false, 2);
    Frames(2);
    EXPECT_AT(Place(), 20, 1.5f, 14);
    view->ResetRotAndDist();
    Frames(2);
    EXPECT_AT(Place(), 20, 1.5f, 12);

    view->ChangeFlyCombat(true, 1, 2, 3, 90, 5, 2, 9);
    Frames(0.5f);
    view->ResetCamera(true, false);
    Frames();
    // Halfway through the one second from 8 to 5 the distance is 6.5. Resetting only the rotation
    // must not restart or finish that glide, but the teleport after it does finish it.
    EXPECT_NEAR(view->currentDistance, 6.5f, 0.2f);  // it goes on from there
    cameras->ResetCameraViewPosition();              // he is put elsewhere
    Frames(0.1f);
    EXPECT_NEAR(view->currentDistance, 5, 0.01f);
    // A duration of 0 must also work while the camera is still moving, and lead back to the
    // starting pose.
    view->ChangeFlyCombat(false, 0, 0, 0, 0, 0, 0, 0);  // at once, while the camera is on its way
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 12);
}

TEST_F(FollowTest, WhateverElseMovesItTheCameraDoesntLeapAsAFlightCombatBeginsOrEnds)
{
    const std::function<void()> meanwhile[] = {
        [] {},
        [&] { lua->DoString("cameras:OnChangeViewMode(parameters {smooth = true})"), Frames(0.9f); },
        [&] { view->OnStartDodgeDash(), view->OnStopDodgeDash(0.1f); },
        [&] { view->SetFixCameraParams(20, 9, 0, 0, 0, 0, 45), Frames(1), view->SetCameraUnFix(), Frames(3 * FRAME); },
        [&] { view->SetRotAndDist(0, 0, 0, 8, false, false, 0.5f), Frames(0.5f); },  // slowly
    };
    // Each value of begins is sent five times in a row, so the call is also tested when the fight
    // is already on or already over.
    for (const bool begins : {true, false, true, false}) {
        for (size_t i = 0; i < std::size(meanwhile); ++i) {
            SCOPED_TRACE(i);
            meanwhile[i]();
            view->ChangeFlyCombat(begins, 1, 0, 1.5f, 90, 3, 2, 9);
            float farthest = 0;
            for (float seconds = 0; seconds < 3; seconds += FRAME) {
                // Comparing within half a frame makes this run once although the seconds are a
                // rounded float sum. At 0.96 s the one second glide is just about to end, so the
                // platform's 12 m cuts into its last steps.
                if (std::abs(seconds - 0.96f) < FRAME / 2) view->EnterSocialPlatform(12);
                if (std::abs(seconds - 1.5f) < FRAME / 2) view->ExitSocialPlatform();
                const Vector3 before = Place();
                Frames();
                farthest = std::max(farthest, Vector3::Distance(before, Place()));
            }
            // The largest step of a single frame counts, not the way as a whole: the camera may
            // travel several metres, but never half a metre at once.
            EXPECT_LT(farthest, 0.5f);
            EXPECT_EQ(view->currentDistance, begins ? 3 : 8);
        }
    }
}

TEST_F(FollowTest, MovesWaitInAPause)
{
    const std::function<void()> moves[] = {
        [&] { view->ChangeFlyCombat(true, 1, 2, 3, 90, 4, 2, 9); },
        [&] { view->ChangeFlyCombat(false, 1, 0, 0, 0, 0, 0, 0); },
        [&] {
            lua->DoString("cameras:OnChangeViewMode(parameters {smooth = true, yaw = 90})");
            Frames(0.3f);
            view->EnterSocialPlatform(4);
        },
    };
    for (const auto& begin : moves) {
        // The loop variable is a reference into the array, so the difference of the pointers is
        // the index of the move.
        SCOPED_TRACE(&begin - moves);
        begin();
        Frames(0.3f);
        Time::timeScale = 0;
        // One frame runs before the position is taken, so a step already due doesn't count as
        // movement in the pause. After that the position must stay exactly equal.
        Frames();
        const Vector3 before = Place();
        Frames(1);
        EXPECT_EQ(Place(), before);
        Time::timeScale = 1;
        Frames(2);
        // The move has to go on and finish after the pause, not merely stop for it.
        EXPECT_EQ(view->currentDistance, view->targetDistance);
    }
}

TEST_F(FollowTest, ADashHoldsTheCameraAndHandsItBack)
{
    view->OnStartDodgeDash();
    Frames();
    EXPECT_AT(Place(), 20, 0, 20);
    // Stands for the dash moving the camera by its local position. With the view at the player's
    // (20, 0, 20), that makes (20, 1.5, 17) in the world, where the view must take over without a
    // leap.
    camera->transform().SetLocalPosition({0, 1.5f, -3});
    view->OnStopDodgeDash(0.5f);
    Frames();
    EXPECT_AT(Place(), 20, 1.5f, 17);
    Frames(1.5f);
    EXPECT_FALSE(view->forbidChangeCamera);
    // Checks the camera's own world position, so a local offset left over from the dash would show
    // here as well.
    EXPECT_AT(camera->transform().position(), 20, 1.5f, 12);
}
