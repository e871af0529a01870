/*
 * Takes the view through photograph mode: aiming by gyroscope and drags, switching between the two
 * view types, and leaving again while other camera modes are open. The first test is one long
 * chain on a single view, so each part builds on the distance, type and angles left by the one
 * before. The later parts open a second mode before or during the photograph and close the two in
 * different orders. The distance at the end shows whether a mode has handed back a value that
 * belonged to another.
 */
#include "camera/view/modes_fixture.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"

TEST_F(ModesTest, APhotographSwitchesViewsAndAimsByTheDevice)
{
    SystemInfo::current().hasGyroscope = true;
    // A device tilted by 90 degrees looks level. Pitch is 90 minus the tilt, so the later tilts of
    // 60 and 75 give 30 and 15.
    DeviceInput::gyro().attitude = Quaternion::Euler(90, 0, 0);
    view->OnLeaveCloseShot.Clear();  // this player has no model to show closely
    lua->DoString("cameras:EnterPhotographMode(array {2, 1, 70, 20, 45, 1, 20, 2, 6, 2, 4, 0.8, 60})");
    Frames(1);
    EXPECT_NEAR(view->currentDistance, 6, 0.001f);
    EXPECT_TRUE(cameras->IsInScreen({20, 1.5f, 30}));
    EXPECT_FALSE(cameras->IsInScreen({20, 1.5f, 0}));
    EXPECT_FALSE(view->IsTooFarOrNearAtCameraDiscern({20, 1.5f, 30}));
    EXPECT_TRUE(view->IsTooFarOrNearAtQuestDiscern({20, 1.5f, 30}));
    input->InGameCameraDrag({10, 0});
    input->InGamePhotographYDrag({10, 500});
    Frames(0.5f);
    input->InGamePhotographRightZDrag({0, 20});
    Frames(0.5f);
    // A pitch a little below zero can read as almost 360, which would spoil the distance
    // comparison. Adding the difference between the signed and the raw pitch brings it near 0:
    // 359.99 + (-0.01 - 359.99) = -0.01.
    EXPECT_AT(view->transform().eulerAngles() + Vector3::Right * (Pitch() - view->pitch()), 0, 30, 10);
    // The vertical drag of 500 is held to a height of 2.
    EXPECT_EQ(view->cameraYOffsetHeight, 2);

    // The four numbers are enough to restore the framing after it has been cleared: the roll goes
    // from 10 to 0 and back to 10, and the height is 2 again.
    const Vector4 framing = cameras->GetPhotographCameraFreeOffset();
    view->ClearFreeCamera();
    Frames(1);
    EXPECT_NEAR(view->transform().eulerAngles().z, 0, 0.1f);
    view->UpdatePhotographCameraFreeOffset(framing.x, framing.y, framing.z, framing.w);
    Frames(1);
    EXPECT_NEAR(view->transform().eulerAngles().z, 10, 0.1f);
    EXPECT_EQ(view->cameraYOffsetHeight, 2);

    view->SwitchCameraView(CameraViewType::FPD);
    DeviceInput::gyro().attitude = Quaternion::Euler(60, 0, 0);
    Frames(1);
    EXPECT_NEAR(Pitch(), 30, 0.1f);
    view->OnCapturePictureShow(true);  // the picture just taken covers the view
    DeviceInput::gyro().attitude = Quaternion::Euler(75, 0, 0);
    Frames(1);
    // The device has moved to a tilt of 75, but the view holds its pitch of 30 while the picture
    // is shown. It takes up the new tilt once the picture is gone.
    EXPECT_NEAR(Pitch(), 30, 0.1f);
    view->OnCapturePictureShow(false);
    Frames(1);
    EXPECT_NEAR(Pitch(), 15, 0.1f);
    // The field of view is read after each of these calls without a frame in between, so each
    // takes effect within the call.
    view->UpdatePhotographCameraDistance(1.5f);
    EXPECT_EQ(camera->fieldOfView, 70);
    view->UpdatePhotographCameraFOV(50, 10, 25);
    EXPECT_EQ(camera->fieldOfView, 25);
    view->UpdatePhotographCameraDistance(1);
    EXPECT_EQ(camera->fieldOfView, 50);
    view->SwitchCameraView(CameraViewType::TPD);
    EXPECT_NEAR(view->targetDistance, 6, 0.001f);
    // The views change every 0.1 s, which may be before the last change has settled. A distance
    // picked up halfway must not replace the 6 that belongs to the third-person view.
    for (const auto type : {CameraViewType::FPD, CameraViewType::TPD, CameraViewType::FPD, CameraViewType::TPD}) {
        Frames(0.1f);
        view->SwitchCameraView(type);
    }
    EXPECT_NEAR(view->targetDistance, 6, 0.001f);
    for (int quick = 0; quick < 3; ++quick) {
        const float before = view->yaw();
        input->InGameCameraDrag({80, 0});
        Frames(1 / 30.0f);
        // DeltaAngle gives the signed turn, so the check also holds when the yaw passes from 360
        // to 0.
        EXPECT_GT(Mathx::DeltaAngle(before, view->yaw()), 0) << quick;
    }
    // A drag the other way must reverse the turn within 0.1 s, even if some of the earlier turn is
    // still to come.
    input->InGameCameraDrag({-10, 0});
    const float turned = view->yaw();
    Frames(0.1f);
    EXPECT_LT(Mathx::DeltaAngle(turned, view->yaw()), 0) << "back at once";
    const float yaw = Yaw();
    for (int quick = 0; quick < 2; ++quick) input->InGameCameraDrag({0, -100});
    Frames(1);
    EXPECT_NEAR(Pitch(), 60, 0.1f);
    // Tipping past the vertical would swing the heading half round, so an unchanged yaw shows that
    // the pitch stopped at its limit of 60.
    EXPECT_NEAR(Yaw(), yaw, 0.1f) << "never over the top";

    view->SwitchCameraView(CameraViewType::FPD);
    view->SwitchCameraView(CameraViewType::FPD);
    lua->DoString("cameras:EnterPhotographMode(array {2, 7, 70, 20, 45, 1, 20, 2, 6, 2, 4, 0.8, 60})");  // shows the screen
    view->SwitchCameraView(CameraViewType::TPD);
    EXPECT_NEAR(view->targetDistance, 6, 0.001f);

    view->OutPhotographMode();
    Frames(1);
    EXPECT_NEAR(view->currentDistance, 8, 0.001f);
    EXPECT_EQ(camera->fieldOfView, 45);
    EXPECT_EQ(view->cameraYOffsetHeight, 0);

    // Here the insight camera opens first and closes inside the photograph, so closing it must not
    // bring back the distance from before. In the next block the photograph ends first, and
    // closing the insight camera must lead to 8 and not to the photograph's 1.
    view->EnterInsightCamera(0, 0, 5, 0.1f);
    lua->DoString("cameras:EnterPhotographMode(array {1, 1, 70, 20, 45, 1, 20, 2, 6, 2, 4, 0.8, 60})");
    view->QuitInsightCamera(0.1f);
    Frames(1);
    EXPECT_NEAR(view->currentDistance, 1, 0.001f) << "still in first person";
    view->EnterInsightCamera(0, 0, 5, 0.1f);
    view->OutPhotographMode();
    view->QuitInsightCamera(0.1f);
    Frames(1);
    EXPECT_NEAR(view->currentDistance, 8, 0.001f);

    lua->DoString("cameras:EnterPhotographMode(array {1, 1, 70, 20, 45, 1, 20, 2, 6, 2, 4, 0.8, 60})");
    view->SetRotAndDist(0, 0, 0, 5, true, false, 0);
    view->OutPhotographMode();
    view->ResetRotAndDist();
    Frames(1);
    EXPECT_NEAR(view->currentDistance, 8, 0.001f) << "not in his head";

    lua->DoString("cameras:EnterPhotographMode(array {1, 1, 70, 20, 45, 1, 20, 2, 6, 2, 4, 0.8, 60})");
    Frames(1);
    view->ChangeFlyCombat(true, 0.1f, 0, 2, 90, 5, 2, 9);
    view->OutPhotographMode();
    Frames(1);
    view->ChangeFlyCombat(false, 0.1f, 0, 0, 0, 0, 0, 0);
    Frames(1);
    EXPECT_NEAR(view->currentDistance, 8, 0.001f) << "nor after a fight";

    view->BeginMonsterScaleCamera(18, 0);
    lua->DoString("cameras:EnterPhotographMode(array {1, 1, 70, 20, 45, 1, 20, 2, 6, 2, 4, 0.8, 60})");
    view->ExitMonsterScaleCamera();
    view->SwitchCameraView(CameraViewType::TPD);
    EXPECT_EQ(view->targetDistance, 15) << "the boss has gone";
    view->OutPhotographMode();
    Frames(1);

    lua->DoString("cameras:EnterPhotographMode(array {2, 1, 70, 20, 45, 1, 20, 2, 6, 2, 4, 0.8, 60})");
    view->EnterInsightCamera(0, 0, 5, 0.1f);
    view->OutPhotographMode();
    view->QuitInsightCamera(0.1f);
    Frames(1);
    EXPECT_NEAR(view->currentDistance, 8, 0.001f) << "not the photograph's";

    lua->DoString("cameras:EnterPhotographMode(array {2, 1, 70, 20, 45, 1, 20, 2, 6, 2, 4, 0.8, 60})");
    EXPECT_TRUE(Huawei::HuaweiRTCore::enterPhotographMode);
    // The view is destroyed without OutPhotographMode having been called, yet the static flag must
    // not stay set. The fixture's destructor calls UninitCameraView once more after this.
    cameras->UninitCameraView();
    DestroyNow(&view->gameObject());
    EXPECT_FALSE(Huawei::HuaweiRTCore::enterPhotographMode);
}

TEST_F(ModesTest, ATimedPhotographKeepsItsHeading)
{
    SystemInfo::current().hasGyroscope = true;
    DeviceInput::gyro().attitude = Quaternion::Euler(90, 0, 0);
    // The view starts at a yaw of 135 while the device's attitude has no heading of its own.
    // Taking that attitude as absolute would turn the view away from 135.
    cameras->SetCameraConfig(true, true, 0, 135, 0, 8);
    lua->DoString("cameras:EnterPhotographMode(array {1, 4, 70, 20, 45, 1, 20, 2, 6, 2, 4, 0.8, 60})");
    Frames(1);
    EXPECT_NEAR(Yaw(), 135, 0.1f);
}
