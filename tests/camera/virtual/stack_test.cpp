/*
 * Tests the stack itself: which camera it shows, how it blends from one to the next, and what it
 * bears while a pass is running. Simple cameras that differ in x make the outcome readable from
 * `position().x`, with the view's own 0 for an empty stack. Blends are checked part way, where the
 * number tells the path taken, and in places again after their end. The later tests put an input
 * module and live rigs on the same stack.
 */
#include "camera/virtual/explore/super_free_camera.h"
#include "camera/virtual/rigs/combine_rig_camera.h"
#include "camera/virtual/rigs/rig_look_through.h"
#include "camera/virtual/virtual_camera_dialogue.h"
#include "host/device/device_input.h"
#include "stack_fixture.h"
#include "support/allocations.h"

using Orbit = BlendState::Orbit;

TEST_F(StackTest, TheHighestPriorityWinsAndThenTheLatestPush)
{
    const auto first = CameraAt(1), second = CameraAt(2);
    const int firstId = stack->PushVirtualCamera(first.Get(), 0);
    Play(FRAME);
    Push(second);
    // Its weight of 0 adds nothing, so the camera below shows although this one came later.
    Push(CameraAt(3, 0));
    Play(FRAME);
    EXPECT_EQ(position().x, 2);
    stack->ImproveImportanceOfVirtualCamera(firstId, 1);
    Play(FRAME);
    EXPECT_EQ(position().x, 1);

    // `Once` takes one more state, the 5, and then keeps it when the camera moves on to 6.
    stack->CameraUpdateMode(firstId, static_cast<int>(CameraUpdateMode::Once));
    for (const float x : {5.0f, 6.0f}) {
        first->UpdateCameraState({x, 2, 0}, Vector3::Zero, 60, 1);
        Play(FRAME);
        EXPECT_EQ(position().x, 5);
    }

    stack->PopVirtualCamera(firstId, 0);
    stack->PopVirtualCamera(firstId, 9);  // a free frame starts no blend
    Play(FRAME);
    EXPECT_EQ(position().x, 2);
    // The freed frame is used again under its old id, with the raised priority gone, so an id kept
    // after a pop may name another camera.
    EXPECT_EQ(stack->PushVirtualCamera(CameraAt(4).Get(), 0), firstId);
    EXPECT_EQ(stack->frames()[0].priority, 0);

    const Allocations allocations;
    stack->ProcessVirtualCamera(view.Get());
    EXPECT_EQ(allocations.count(), 0u);
    EXPECT_EQ(position().x, 4);
}

TEST_F(StackTest, ASecondPassOfAFrameLeavesNothingOfTheFirst)
{
    const auto whole = Push(CameraAt(8));
    Play(FRAME);
    stack->PopVirtualCamera(whole.Get(), 0);
    const auto turning = CameraAt(9);
    turning->UpdateCameraState({9, 2, 0}, Vector3{0, 90, 0}, 60, 1);
    turning->ControlCamera(false, true, false);
    Push(turning);
    // The first pass left x = 8 and a field of view of 60. The new camera drives the rotation
    // alone, so both must fall back to the view's own values within the same frame.
    stack->ForceProcess();
    EXPECT_AT(position(), 0, 2, 0);
    EXPECT_NEAR(yaw(), 90, 0.01f);
    EXPECT_EQ(fov(), 40);
}

TEST_F(StackTest, BlendsTakeTheirPathAndEndOnTheViewsOwnPose)
{
    const struct {
        Orbit orbit;
        Vector3 atAQuarter;
    } cases[] = {{Orbit::Linear, {2, 2, 0}},
                 {Orbit::EaseInOut, {1.25f, 2, 0}},
                 {Orbit::ArrowForward, {2, 2, -8 * 1.383f * 0.75f * 0.25f}},
                 {Orbit(1), {8, 2, 0}}};
    for (const auto& [orbit, atAQuarter] : cases) {
        const auto camera = CameraAt(8);
        stack->PushVirtualCamera(camera.Get(), 2, orbit);
        // A quarter of the 2 seconds has passed. Linear gives 8 * 0.25 = 2, while easing gives 8 *
        // (3 * 0.0625 - 2 * 0.015625) = 1.25. Orbit 1 doesn't blend and is at 8 already.
        Play(0.5f);
        EXPECT_AT(position(), atAQuarter);
        Play(1.6f);
        stack->PopVirtualCamera(camera.Get(), 1);
        Play(0.5f);
        EXPECT_AT(position(), 4, 2, 0);
        EXPECT_NEAR(fov(), 50, 0.01f);
        Play(0.6f);
        EXPECT_FALSE(stack->isProcessing());
        EXPECT_EQ(fov(), 40);
    }
}

TEST_F(StackTest, InAPauseBlendsGoOnWhileGameTimeMovesWait)
{
    const auto dialogue = Make<VirtualCameraDialogue>();
    dialogue->RelayOn(Node({4, 0, 0}));
    dialogue->UpdateCameraState({0, 2, 0}, Vector3::Zero, 60, 1);
    dialogue->ControlCamera(true, true, false);
    stack->PushVirtualCamera(dialogue.Get(), 1);
    // The blend runs on through the pause and ends in it, but this turn waits for game time: one
    // of its two seconds later brings 15 of the 30 degrees.
    dialogue->AdjustRot(30, 2, true);
    Time::timeScale = 0;
    Play(1.1f);
    EXPECT_AT(position(), 4, 2, 0);
    EXPECT_EQ(fov(), 40);
    EXPECT_NEAR(yaw(), 0, 0.01f);

    Time::timeScale = 1;
    Play(1);
    EXPECT_NEAR(yaw(), 15, 0.01f);
    dialogue->StopAdjustRot();
    Play(FRAME);
    EXPECT_NEAR(yaw(), 0, 0.01f);

    dialogue->ControlCamera(true, true, true);
    // The move is an offset, so y goes from 2 to 4, while the field of view goes from the camera's
    // 60 to the 20 named here and passes 40 half way.
    dialogue->AdjustPos({0, 2, 0}, 1);
    dialogue->AdjustFov(20, 1);
    Play(0.5f);
    EXPECT_AT(position(), 4, 3, 0);
    EXPECT_NEAR(fov(), 40, 0.01f);
    Play(2);
    EXPECT_AT(position(), 4, 4, 0);
    dialogue->StopAdjustPos();
    dialogue->AdjustFov(-1, 1);
    Play(FRAME);
    EXPECT_AT(position(), 4, 2, 0);
    EXPECT_EQ(fov(), 60);

    Time::timeScale = 0;
    for (const float x : {7.0f, 8.0f}) {
        Push(CameraAt(x));
        Play(FRAME);
        EXPECT_EQ(position().x, x);
    }
}

TEST_F(StackTest, ATickMayPopPushClearAndForceAPass)
{
    const auto pressC = [&](std::function<void(SuperFreeCamera&)> script) {
        const Ref<SuperFreeCamera> free = Push<SuperFreeCamera>();  // only the stack holds it
        free->RegisterClose([=] { script(*free); });
        InputDriver::Key(KeyCode::C, true);
        Play(FRAME);
        InputDriver::Reset();
    };
    // The camera asks for a pass inside the pass, then drops the stack's hold on itself, and the
    // twenty pushes make the stack grow while it is being walked.
    pressC([&](SuperFreeCamera& self) {
        stack->ForceProcess();
        stack->PopVirtualCamera(&self, 0);
        self.Dispose();
        for (int i = 0; i < 20; ++i) Push(CameraAt(7));
    });
    EXPECT_EQ(position().x, 7);
    pressC([&](SuperFreeCamera&) { stack->ClearStack(); });
    Play(FRAME);
    EXPECT_EQ(position().x, 0);
    EXPECT_FALSE(HearsInput());
}

TEST_F(StackTest, WhatTakesOverDuringAPassBlendsFromWhatIsShown)
{
    const auto free = Push<SuperFreeCamera>();
    free->SetCameraStatePos({8, 2, 0});
    // The pop comes from the camera's own tick, and the blend must still start at the shown 8 and
    // not at the view's 0.
    free->RegisterClose([&] { stack->PopVirtualCamera(free.Get(), 1); });
    Play(FRAME);
    InputDriver::Key(KeyCode::C, true);
    Play(FRAME);
    InputDriver::Reset();
    EXPECT_NEAR(position().x, 8, 0.5f);
    Play(1.1f);

    stack->CombineRig();
    stack->rigCamera->RefreshRigBlendTime(1);
    Push(CameraAt(6));
    Play(FRAME);
    Node({20, 2, 0})->gameObject().AddComponent<RigCamera>()->shotQuality = 1;
    Play(2 * FRAME);
    EXPECT_NEAR(position().x, 6, 0.8f);

    Play(1.1f);
    stack->ClearStack();
    const int front = stack->PushVirtualCamera(CameraAt(16).Get(), 0);
    // A live rig has priority 1, so 2 puts this camera in front. Half way back from 16 to the
    // rig's 20 is 18.
    stack->ImproveImportanceOfVirtualCamera(front, 2);
    Play(FRAME);
    stack->PopVirtualCamera(front, 1);  // back to the rig
    Play(0.5f);
    EXPECT_NEAR(position().x, 18, 0.2f);
}

TEST_F(StackTest, ABlendGoesOnWhenTheDevicesClockIsSetBack)
{
    Play(1);
    stack->PushVirtualCamera(CameraAt(8).Get(), 2);
    Play(0.5f);
    TimeSource::UseFrames(Clock::UnixEpoch);
    Play(0.5f);
    EXPECT_NEAR(position().x, 4, 0.2f);
}

TEST_F(StackTest, NothingIsShownOnceTheViewHasEnded)
{
    auto other = Make<StillView>();
    const Ref<GameObject> eye = &other->camera->gameObject();
    Push(CameraAt(7));
    stack->ProcessVirtualCamera(other.Get());
    EXPECT_TRUE(stack->isProcessing());
    other = nullptr;
    DestroyLater(eye.Get());
    EXPECT_FALSE(stack->isProcessing());
    EXPECT_EQ(stack->GetCurrentCameraState().weight, 0);
}

TEST_F(StackTest, AnInputModuleSumsDragsAndTiltsAndHandsOnEachZoomOnce)
{
    const auto module = Make<CameraInputModule>();
    Vector3 heard;
    module->horizontal.Add([&](float x) { heard.x = x; });
    module->zoom.Add([&](float z) { heard.z = z; });
    module->ControlSensity({5, 5, 100, 100}, 50);
    module->enableDrag = module->enableGyro = true;
    const auto camera = Push(CameraAt(0));
    camera->BindInput(module.Get());

    input->InGameCameraDrag({10, 0});
    input->InGameCameraZoom(1);
    input->InGameCameraZoom(2);
    DeviceInput::gyro() = {true, Quaternion::Euler(0, 10, 0)};  // only the reference
    Play(FRAME);
    // x is a running total, to which the tilt adds below, while the zoom is the sum of this frame
    // and falls back to 0.
    EXPECT_AT(heard, 1, 0, 3);
    DeviceInput::gyro().attitude = Quaternion::Euler(0, -20, 0);
    Play(FRAME);
    EXPECT_AT(heard, 2, 0, 0);
    stack->PopVirtualCamera(camera.Get(), 0);
    // What happens off the stack must be forgotten: neither this tilt nor the zoom shows when the
    // camera returns.
    DeviceInput::gyro().attitude = Quaternion::Euler(0, 90, 0);
    input->InGameCameraZoom(5);
    Play(2 * FRAME);
    Push(camera);
    Play(FRAME);
    EXPECT_AT(heard, 2, 0, 0);
    DeviceInput::gyro() = {};
    camera->Dispose();
    EXPECT_FALSE(HearsInput());
}

TEST_F(StackTest, ALiveRigBlendsInAtItsQualityReadsInputOnceAndBlendsBack)
{
    stack->CombineRig();
    // A second call must not make the rig hear the input twice.
    stack->CombineRig();
    stack->rigCamera->RefreshRigBlendTime(1);
    const auto rig = Node({})->gameObject().AddComponent<RigCamera>();
    rig->follow = Node({10, 2, 0});
    rig->lookAt = Node({10, 2, 5});
    rig->shotQuality = 1;
    const auto aim = rig->gameObject().AddComponent<RigLookThrough>();
    aim->calculatedFov = 90;
    aim->heightAxis.value = 2;
    // The first frame makes the rig live and half a second of blending follows. The aim ends 2 /
    // tan 45 = 2 behind its subject, so half way is x = 5 and z = -1.
    Play(0.52f);
    EXPECT_AT(position(), 5, 2, -1);
    const int id = stack->PushVirtualCamera(CameraAt(3).Get(), 0);
    Play(0.6f);
    EXPECT_AT(position(), 10, 2, -2);
    stack->ImproveImportanceOfVirtualCamera(id, 1);
    Play(FRAME);
    EXPECT_EQ(position().x, 3);
    stack->PopVirtualCamera(id, 0);

    aim->damping = 1;
    Play(2 * FRAME);
    EXPECT_EQ(stack->rigCamera->GetPriority(), 1);
    const auto other = Node({})->gameObject().AddComponent<RigCamera>();
    other->priority = rig->priority + 1;
    Play(FRAME);
    for (const Ref<Transform>& followed : {rig->follow, rig->lookAt})
        followed->SetPosition(followed->position() + Vector3{20, 0, 0});
    other->SetEnabled(false);
    Play(1.1f);
    EXPECT_AT(position(), 30, 2, -2) << "it doesn't come from where it was last live";

    input->InGameCameraZoom(1);
    Play(0.2f);
    EXPECT_NEAR(aim->compositionAxis.value, 0.04f, 0.001f);

    rig->SetEnabled(false);
    Play(0.5f);
    EXPECT_TRUE(stack->isProcessing());
    Play(0.6f);
    EXPECT_FALSE(stack->isProcessing());

    const ScopedManager<Manager::InputManager> afterARestart{AppFacade::inputManager, false};
    // A new input manager has taken over, so the call must subscribe to that one.
    stack->CombineRig();
    afterARestart->InGameCameraZoom(3);
    EXPECT_EQ(stack->rigCamera->GetInputAxis("Scroll"), 3);
}
