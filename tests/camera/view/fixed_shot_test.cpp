/*
 * Tests what place and lens the camera shows while a fixed shot holds it, and what it goes back to
 * or blends into once the shot ends. Shots start through the view or through Lua, Frames lets time
 * pass, and place and field of view are compared between such steps. View, player and virtual
 * cameras live through a whole test, so the loops clear the virtual cameras they pushed before the
 * next pass.
 */
#include "camera/view/camera_hit_check.h"
#include "camera/view/modes_fixture.h"

TEST_F(ModesTest, AFixedShotBlendsAndHoldsAlsoOverAVirtualCamera)
{
    const auto vcam = Push({0, 9, 0}, 0);
    Frames();
    view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 50);
    // Processing the virtual cameras alone does not move the view yet: it still shows 0, 9, 0
    // until the next frame brings the shot.
    cameras->vcProcessor().ForceProcess();
    EXPECT_AT(Place(), 0, 9, 0);
    Frames(0.1f);
    EXPECT_AT(Place(), 1, 2, 3);

    me->positionAgent->SetEulerAngles({0, 90, 0});
    lua->DoString(
        "cameras:SetFixCamera {smooth = true, relative = true, angle = Vector3(0, 90, 0), focus = Vector3(1, 2, 5), fov = 70}");
    // Half a second is midway: z goes from 3 to 13 and stands at 8, the lens from 50 to 70 and
    // stands at 60.
    Frames(0.5f);
    EXPECT_AT(Place(), 1, 2, 8);
    EXPECT_NEAR(camera->fieldOfView, 60, 0.01f);
    cameras->vcProcessor().ForceProcess();
    Frames(1);
    EXPECT_AT(Place(), 1, 2, 13);
    cameras->SetCameraFov(25);
    Frames();
    EXPECT_EQ(camera->fieldOfView, 25);
    Expose("view", view);
    EXPECT_EQ(lua->DoString("return view.fixEndFov").As<float>(), 70);
}

TEST_F(ModesTest, AfterAFixedShotTheViewHasItsOwnLensAgain)
{
    view->SetEvaluateFovByDistanceOn(false);
    for (const bool underAnother : {false, true}) {
        view->StopAdjustCameraFov(35);
        const auto vcam = underAnother ? Push({0, 9, 0}, 0) : nullptr;
        Frames();
        view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 50);
        // A second shot over the first must not take 50 for the view's own lens, which is still
        // 35.
        view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 60);
        Frames();
        EXPECT_EQ(camera->fieldOfView, 60);
        cameras->ClearVirtualCamera();
        underAnother ? view->ResetCameraStatus() : view->SetCameraUnFix();
        Frames();
        // Either frame may bring the change, but lens and place have to agree: both the shot's or
        // both no longer.
        EXPECT_EQ(camera->fieldOfView == 60, Vector3::Distance(Place(), {1, 2, 3}) < 0.01f)
            << "place and lens change in one frame";
        Frames();
        EXPECT_EQ(camera->fieldOfView, 35);
    }
    view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 60);
    Frames();
    view->SetCameraUnFix();
    view->ResetCamera(true, false);
    Frames();
    EXPECT_EQ(camera->fieldOfView, 35) << "also where the view cuts back at once";

    view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 50);
    view->SetSceneCameraFov(40);
    view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 50);
    view->OnFlyEnd();
    EXPECT_EQ(camera->fieldOfView, 50) << "who lands leaves the shot as it is";
    view->SetCameraUnFix();
    Frames();
    EXPECT_EQ(camera->fieldOfView, 40) << "what the scene has asked for meanwhile";

    me->isInDialogue = true;
    ShowQuest({.fov = 30});
    Frames();
    lua->DoString("cameras:SetFixCamera {}");
    me->isInDialogue = false;
    view->SetCameraUnFix();
    Frames();
    EXPECT_EQ(camera->fieldOfView, 40) << "not the dialogue's";
    ShowQte({.fov = 20}, true);
    Frames();
    EXPECT_EQ(camera->fieldOfView, 40) << "nor the event's";
    ShowQte({.fov = 20, .seconds = 0.3f}, true);
    Frames();
    view->ResetCamera(true, false);
    Frames(0.5f);
    EXPECT_EQ(camera->fieldOfView, 40) << "also when the player was moved in the middle of it";
    me->isInDialogue = true;
    Frames();
    // Asked for after the dialogue began but before its shot, so a lens remembered at the
    // dialogue's start would give 40 instead.
    view->StopAdjustCameraFov(50);
    ShowQuest({.fov = 20});
    Frames();
    me->isInDialogue = false;
    Frames();
    EXPECT_EQ(camera->fieldOfView, 50) << "also where the dialogue has begun before its shot";
    ShowQuest({.fov = 20, .seconds = 2});
    // Five steps of 0.2 take one second of the shot's two, so it is broken off and resumed while
    // still under way.
    for (const bool talks : {false, true, false, true, false}) {
        me->isInDialogue = talks;
        Frames(0.2f);
    }
    EXPECT_EQ(camera->fieldOfView, 50) << "also when one dialogue breaks off a shot and the next goes on with it";
}

TEST_F(ModesTest, WhatFollowsAFixedShotInTheSameFrameBeginsWithItsLens)
{
    view->SetEvaluateFovByDistanceOn(false);
    const std::function<void()> followers[] = {
        [&] { lua->DoString("cameras:OnChangeViewMode(parameters {smooth = true, distance = 4})"); },
        [&] { lua->DoString("cameras:SetFixCamera {smooth = true, fov = 25}"); },
        [&] { lua->DoString("cameras:SetFixCamera {}"); },
        [&] { ShowQte({.fov = 20, .seconds = 1}, true); },
        [&] { Push({0, 9, 0}, 1); },
    };
    for (const auto& begin : followers) {
        view->SetFixCameraParams(1, 2, 3, 0, 90, 0, 20);
        Frames();
        view->SetCameraUnFix();
        begin();
        Frames();
        // The tolerance allows for the first step of a blend; the loop variable is a reference
        // into the array, so the difference prints the follower's index.
        EXPECT_NEAR(camera->fieldOfView, 20, 1) << &begin - followers;
        cameras->ClearVirtualCamera();
        view->SetCameraUnFix();
        Frames(2);
        EXPECT_EQ(camera->fieldOfView, 45) << &begin - followers;
    }
}

TEST_F(ModesTest, AVirtualCameraAfterAFixedShotBlendsInFromThere)
{
    for (const bool replacesAnother : {false, true}) {
        if (replacesAnother) Push({0, 9, 0}, 0);
        Frames();
        view->SetFixCameraParams(10, 9, 0, 0, 0, 0, 50);
        Frames();
        EXPECT_AT(cameras->vcProcessor().GetCurrentCameraState().position, 10, 9, 0);
        cameras->ClearVirtualCamera();
        // Pushed while the shot still holds, so the blend must start at x 10 and not at the
        // cleared camera's 0; half of its one second later x is about 5.
        Push({0, 9, 0}, 1);
        view->SetCameraUnFix();
        Frames(0.5f);
        EXPECT_NEAR(Place().x, 5, 0.5f);
        EXPECT_NEAR(camera->fieldOfView, 40, 1);
        cameras->ClearVirtualCamera();
        Frames(1);
    }
}

TEST_F(ModesTest, ARigThatComesOrGoesInAFixedShotBlendsFromThere)
{
    const auto rig = AddRig({0, 9, 0});
    // The first pass takes the rig away during the shot; the second brings it back, with a pushed
    // camera holding the same place until then.
    for (const bool comes : {false, true}) {
        if (comes) Push({0, 9, 0}, 0);
        Frames(3);
        EXPECT_AT(Place(), 0, 9, 0);
        view->SetFixCameraParams(10, 9, 0, 0, 0, 0, 50);
        Frames();
        cameras->ClearVirtualCamera();
        rig->SetEnabled(comes);
        view->SetCameraUnFix();
        Frames();
        EXPECT_AT(Place(), 10, 9, 0);
    }
    rig->SetEnabled(false);
}

TEST_F(ModesTest, AFixedShotShowsThePlayerAndDoesNotKeepAShakesOffset)
{
    cameras->SetShakeRatio(1, false);
    cameras->PlayCameraShake(Clip("ShakeTarget", {2, 4, 0}, {2, 4, 0}).Get());
    view->StopCurveShake();
    EXPECT_TRUE(view->cameraShaking);
    Frames(0.2f);
    CameraHitCheck::HideMainPlayer();
    view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 50);
    Frames();
    EXPECT_EQ(me->positionAgent->gameObject().layer, LayerDefine::LAYER_MAIN_PLAYER);
    me->SetAgentPos({500, 0, 20});
    cameras->ResetCameraViewPosition();
    EXPECT_AT(camera->transform().position(), 1, 2, 3);
    EXPECT_EQ(me->positionAgent->gameObject().layer, LayerDefine::LAYER_MAIN_PLAYER);

    view->PlayMinigameCameraMove(nullptr, nullptr, 0);
    view->SetCameraUnFix();
    Frames(0.1f);
    view->ResetMinigameCameraMove(0);
    Frames();
    // With the player at 500, 0, 20 the view stands 1.5 above and 8 behind; a leftover shake
    // offset of 2, 4 would show as 502 and 5.5.
    EXPECT_AT(Place(), 500, 1.5f, 12);
}

TEST_F(ModesTest, ADragDuringAFixedShotTurnsThePlayersOwnView)
{
    for (const float side : {1.0f, -1.0f}) {
        view->SetFixCameraParams(1, 2, 3, 20, 135 * side, 0, 50);
        Frames(0.2f);
        input->InGameCameraDrag({60 * side, 0});
        view->SetCameraUnFix();
        Frames(1);
        // Sixty pixels turn 30 degrees, added to the player's own yaw: 0 to 30, then back to 0.
        // Counted from the shot's 135 it would be 165.
        EXPECT_NEAR(Yaw(), side > 0 ? 30 : 0, 0.1f);
        EXPECT_NEAR(view->pitch(), 0, 0.1f) << "the shot's tilt stays with the shot";
    }
    for (const float pixels : {60, 10}) {
        view->SetFixCameraParams(1, 2, 3, 20, 135, 0, 50);
        me->positionAgent->SetEulerAngles({0, -90, 0});
        view->ResetCamera(false, false);  // as the scripts do when he has been moved
        Frames(0.2f);
        // Two drags forth and one back leave one: -90 plus 30 is -60. The second pass runs in the
        // mode entered below, where 10 pixels turn as far as 60 did before.
        for (const float way : {1, 1, -1}) input->InGameCameraDrag({way * pixels, 0}), Frames();
        view->SetCameraUnFix();
        Frames(2);
        EXPECT_NEAR(Yaw(), -60, 0.1f);
        EXPECT_NEAR(view->pitch(), 0, 0.1f);
        lua->DoString("cameras:EnterPhotographMode(array {2, 1, 70, 20, 45, 1, 20, 2, 6, 2, 4, 0.8, 60})");
    }
}
