/*
 * Checks who controls the picture when virtual cameras, rigs, scripted moves and map cameras take
 * over from the player's own view, and what is left when they go. Tests typically push a camera,
 * step frames, pop it and step again, then read the place and field of view. A blend time of 0
 * switches straight over, while a timed linear blend is often stopped halfway so that the midpoint
 * shows where it began. Cameras created in Lua are kept in Lua globals, which later strings in the
 * same test use again.
 */
#include "camera/view/modes_fixture.h"
#include "camera/virtual/explore/super_free_camera.h"

TEST_F(ModesTest, InAPauseStackBlendsGoOnWhileGameTimeMovesWait)
{
    // The move goes from x 20 to x 30 in one second, so it has reached 25 when game time stops.
    ShowQte({.place = {30, 1.5f, 12}, .seconds = 1}, true);
    Frames(0.5f);
    Time::timeScale = 0;
    const auto vcam = Push({0, 9, 0}, 0.5f);
    // The camera blend of 0.5 s finishes although the time scale is 0. After the pop the picture
    // returns to x 25, so the move has not gone on meanwhile.
    Frames(0.6f);
    EXPECT_AT(Place(), 0, 9, 0);
    EXPECT_EQ(camera->fieldOfView, 30);
    cameras->PopVirtualCamera(vcam.Get(), 0.5f, Orbit::Linear, Utility::Easing::Linear);
    Frames(0.6f);
    EXPECT_AT(Place(), 25, 1.5f, 12);
    EXPECT_EQ(camera->fieldOfView, 45);
}

TEST_F(ModesTest, AfterAJumpOfThePlayerAVirtualCameraBlendsInFromThere)
{
    me->SetAgentPos({90, 0, 20});
    cameras->ResetCameraViewPosition();
    // The new camera shares x 90 with the player's new place. A blend that began at the old place
    // near x 20 would show at once in x.
    Push({90, 1.5f, 30}, 1);
    Frames();
    EXPECT_NEAR(Place().x, 90, 0.01f);
}

TEST_F(ModesTest, AVirtualCameraBlendsInFromWhereTheViewWasPutInTheSameFrame)
{
    view->SetEvaluateFovByDistanceOn(false);
    Frames();
    // Turning the view by 180 degrees puts it 8 on the other side of the player, at z 28. No frame
    // runs before the push, so the blend has to start from a pose that has not been shown yet.
    lua->DoString("cameras:OnChangeViewMode(parameters {yaw = 180})");
    view->StopAdjustCameraFov(80);
    Push({20, 1.5f, 28}, 1);
    EXPECT_AT(cameras->vcProcessor().GetCertainCameraState().position, 20, 1.5f, 28);
    Frames();
    EXPECT_AT(Place(), 20, 1.5f, 28);
    // The slack of 2 leaves room for the first frame of the one-second blend to another field of
    // view.
    EXPECT_NEAR(camera->fieldOfView, 80, 2);
}

TEST_F(ModesTest, ARigThatGoesWhileAVirtualCameraBlendsOutTowardsItLeavesNoJump)
{
    const auto rig = AddRig({0, 9, 0});
    const auto vcam = Push({40, 9, 0}, 0);
    Frames(3);
    cameras->PopVirtualCamera(vcam.Get(), 1, Orbit::Linear, Utility::Easing::Linear);
    Frames(0.5f);
    const Vector3 before = Place();
    // Half of a linear blend from x 40 to the rig at x 0 is x 20.
    EXPECT_NEAR(before.x, 20, 2);
    rig->SetEnabled(false);
    Frames();
    // Simply aiming the half-done blend at the view's own place (20, 1.5, 12) would put the camera
    // near (30, 5.25, 6), some 12 away. The limit of 3 catches such a jump.
    EXPECT_LT(Vector3::Distance(Place(), before), 3);
}

TEST_F(ModesTest, UnderAVirtualCameraScriptsChangeTheViewsOwnPose)
{
    view->SetEvaluateFovByDistanceOn(false);
    const auto vcam = Push({0, 9, 0}, 0);
    Frames();
    // These calls work on the view beneath the virtual camera, so the picture keeps its place and
    // field of view. What they leave, including the field of view of 50, shows only after the pop.
    view->PlayMinigameCameraMove(nullptr, nullptr, 0);
    Frames(0.1f);
    view->ResetMinigameCameraMove(0);
    Frames(0.1f);
    cameras->SetCameraFov(50);
    EXPECT_AT(Place(), 0, 9, 0);
    EXPECT_EQ(camera->fieldOfView, 30);
    cameras->PopVirtualCamera(vcam.Get(), 0, Orbit::Linear, Utility::Easing::Linear);
    Frames();
    EXPECT_AT(Place(), 20, 1.5f, 12);
    EXPECT_EQ(camera->fieldOfView, 50);

    me->isInDialogue = true;
    view->SetYaw(90);
    const auto next = Push({0, 9, 0}, 0);
    Frames();
    // The yaw of 90 was set before the push and 30 is added while the other camera shows. The sum
    // of 120 appears once that camera is popped.
    view->AdjustCameraRot(30, 0, 3);
    Frames();
    cameras->PopVirtualCamera(next.Get(), 0, Orbit::Linear, Utility::Easing::Linear);
    Frames();
    EXPECT_NEAR(Yaw(), 120, 0.01f);
}

TEST_F(ModesTest, ADragTurnsTheViewWhileAFreeCameraOnlyWaits)
{
    const auto waiting = Make<SuperFreeCamera>();
    // With a weight of 0 this camera is on the stack but does not take the picture, so the drag
    // still reaches the player's view. A drag of 60 turns it by 30 degrees.
    waiting->SetCameraWeight(0);
    cameras->PushVirtualCamera(waiting.Get(), 0, Orbit::Linear, Utility::Easing::Linear);
    Frames(0.2f);
    input->InGameCameraDrag({60, 0});
    Frames(1);
    EXPECT_NEAR(Yaw(), 30, 0.1f);
}

TEST_F(ModesTest, WhatFollowsAVirtualCameraInTheSameTickBeginsWhereThatShowed)
{
    view->shakeAni->AddClip(Clip("", {-10, 9, -20}, {-10, 9, -20}).Get(), "move");
    Expose("view", view);
    // Each move ends at (10, 9, 0) after one second. The fixed camera looks at z 8 from 8 behind,
    // and the clip's (-10, 9, -20) is an offset from the player at (20, 0, 20). The dialogue flag
    // is not cleared again, so the entry that sets it stands last.
    const std::function<void()> moves[] = {
        [&] { lua->DoString("cameras:SetFixCamera {smooth = true, angle = Vector3(0, 0, 0), focus = Vector3(10, 9, 8)}"); },
        [&] { ShowQte({.place = {10, 9, 0}, .seconds = 1}, true); },
        [&] { view->PlayCameraAnim("move", 1); },
        [&] { lua->DoString("view:PlayMinigameCameraMove(nil, {position = Vector3(10, 9, 0)}, 1)"); },
        [&] { me->isInDialogue = true, ShowQuest({.place = {10, 9, 0}, .seconds = 1}); },
    };
    for (const auto& begin : moves) {
        const auto vcam = Push({0, 9, 0}, 0);
        Frames();
        cameras->PopVirtualCamera(vcam.Get(), 0, Orbit::Linear, Utility::Easing::Linear);
        begin();
        // Before any frame has run the picture is still where the popped camera left it. Halfway
        // to x 10 is then x 5.
        EXPECT_AT(Place(), 0, 9, 0);
        Frames(0.5f);
        EXPECT_AT(Place(), 5, 9, 0);
        cameras->SetCameraFov(20);
        // All three resets run in every round, whichever move was begun, so the next round starts
        // from the view's own pose.
        view->ResetCameraAnim(0);  // to where the view itself stood
        view->ResetMinigameCameraMove(0);
        view->ResetCameraStatus();
        Frames(0.1f);
        EXPECT_AT(Place(), 20, 1.5f, 12);
    }
}

TEST_F(ModesTest, AMapCameraFollowsThePlayerToItsEdgesAndGivesThePerspectiveBack)
{
    lua->DoString(R"(
        map = Draxen.Game.SquareRangeCamera.New()
        map:InitCameraConfig {posLeftBottom = Vector2(0, 0), posRightTop = Vector2(30, 30), minHeight = 10, maxHeight = 50}
        map:ControlCamera(true, true, true)
        map:SetFixCamera(Vector3(0, 20, 0), Quaternion.Euler(90, 0, 0), 45)
        map:SetIsOrthographic(true, 12)
        id = cameras:PushVirtualCamera(map, 0, 0, 0))");
    const auto shows = [&](Vector3 place) {
        Frames(0.4f);
        EXPECT_AT(Place(), place.x, place.y, place.z);
    };
    shows({0, 20, 0});
    lua->DoString("cameras:OnChangeViewMode(parameters {})");
    EXPECT_TRUE(camera->orthographic && camera->orthographicSize == 12) << "also when the player's own view is set";
    // Height runs from 10 to 50, so 0.75 gives 10 + 0.75 * 40 = 40.
    lua->DoString("map:CameraZoomToPercent(0.75) map:SetFollowPlayer(true)");
    shows({20, 40, 20});
    me->SetAgentPos({99, 0, 25});
    // The player's x of 99 is held to the right edge at 30, while his z of 25 lies within the
    // bounds. Once following is off, the camera stays there although he walks back.
    shows({30, 40, 25});
    lua->DoString("map:SetFollowPlayer(false)");
    me->SetAgentPos({20, 0, 20});
    shows({30, 40, 25});

    // Another may come in front for a while.
    lua->DoString(R"(
        close = Draxen.Game.VirtualCameraBase.New()
        close:UpdateCameraState(Vector3(1, 2, 3), Vector3(0, 0, 0), 30, 1)
        close:ControlCamera(true, true, true)
        cameras:PushVirtualCamera(close, 0, 0, 0)
        cameras:ImproveImportanceOfCamera(id, 1))");
    // The map camera was pushed first, but its raised importance puts it ahead of the newer one
    // until that is reset. The projection changes along with the camera that is shown.
    shows({30, 40, 25});
    EXPECT_TRUE(camera->orthographic);
    lua->DoString("cameras:ResetImportanceOfCamera(id)");
    shows({1, 2, 3});
    EXPECT_FALSE(camera->orthographic);
    lua->DoString("cameras:PopVirtualCamera(close, 0, 0, 0)");
    Frames(0.1f);
    EXPECT_TRUE(camera->orthographic);
    // The map camera stays on the stack after the first ending. The second one therefore activates
    // it again, so that the pop also starts from a map that is in use.
    for (const char* const end : {"map:Deactive()", "map:Active() cameras:PopVirtualCamera(map, 0, 0, 0)"}) {
        lua->DoString(end);
        Frames(2);
        EXPECT_AT(Place(), 20, 1.5f, 12);
        EXPECT_FALSE(camera->orthographic) << end;
    }
    for (const char* const end : {"cameras:PopVirtualCamera(map, 0, 0, 0)", "cameras:ClearVirtualCamera()"}) {
        lua->DoString("cameras:PushVirtualCamera(map, 0, 0, 0)");
        lua->DoString(end);
        EXPECT_FALSE(camera->orthographic) << "at once, as the view may be switched off: " << end;
    }
}

TEST_F(ModesTest, AHomeCameraThatIsQuitFliesBackAndFollowsAgainOnceItIsMoved)
{
    lua->DoString(R"(
        home = Draxen.Game.HomeVirtualCamera.New()
        home:InitCameraConfig {isFollowPlayer = true}
        home:ControlCamera(true, true, true)
        cameras:PushVirtualCamera(home, 0, 0, 0)
        home:UseCurrentAsBegin())");
    const Vector3 before = Place();
    for (const float duration : {0.5f, 1.0f}) {
        lua->DoString(Format("home:EnterHomeCamera(Vector3(0, 20, 0), Vector3(90, 0, 0), 45, {0})", duration));
        Frames(2);
        // The place given is relative to the followed player, so (0, 20, 0) lands above him at
        // (20, 20, 20).
        EXPECT_AT(Place(), 20, 20, 20);
        lua->DoString("home:QuitHomeCamera()");
        Frames(duration + 1);
        EXPECT_AT(Place(), before.x, before.y, before.z);
        lua->DoString("home:SetFixCamera(Vector3(0, 8, -18), Quaternion.Euler(0, 0, 0), 45)");
        Frames();
        // While following, x and z come from the player and only the height of 8 is taken from the
        // place given. The z of -18 leaves no trace.
        EXPECT_AT(Place(), 20, 8, 20);
        lua->DoString("home:UseCurrentAsBegin()");
    }
}
