/*
 * Feeds touches, keys and mouse buttons to InputDriver and checks what DeviceInput then tells the
 * game. The driver's events wait until FrameLoop::Step, which latches them as the state of one
 * frame. When a finger does more within a frame than one phase can tell, the rest is spread over
 * the following frames, while keys and other events needn't wait for it. This state is shared by
 * the whole process, so the tests that press something begin with Reset.
 */
#include "host/device/device_input.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"

using namespace host;

namespace
{

// Adds up the durations of the acceleration events that its fixed steps see. An event that is seen
// twice makes the sum too large, one that is missed makes it too small.
struct Pendulum : Component {
    float felt = 0;  // seconds of movement

    void FixedUpdate() override
    {
        for (const AccelerationEvent& event : DeviceInput::accelerationEvents()) felt += event.deltaTime;
    }
};

}

TEST(DeviceInputTest, LatchesOncePerFrame)
{
    InputDriver::Reset();
    InputDriver::TouchDown(0, {100, 50});
    InputDriver::TouchDown(1, {10, 10});
    InputDriver::Key(KeyCode::Escape, true);
    // The driver has been told of two fingers, but nothing shows before the next step.
    EXPECT_TRUE(DeviceInput::touches().empty());

    FrameLoop::Step(0.02f);
    ASSERT_EQ(DeviceInput::touches().size(), 2u);
    EXPECT_TRUE(DeviceInput::mouseDown(0));
    EXPECT_TRUE(DeviceInput::keyDown(KeyCode::Escape));

    // Moves are relative: 100 + 40 gives the 140 expected below.
    InputDriver::TouchMove(0, {40, 0});
    InputDriver::TouchUp(1);
    FrameLoop::Step(0.02f);
    EXPECT_EQ(DeviceInput::mousePosition(), (Vector2{140, 50}));
    // A lifted finger is still listed for the frame in which it ends, and drops out in the one
    // after.
    EXPECT_EQ(DeviceInput::touches()[1].phase, TouchPhase::Ended);
    EXPECT_FALSE(DeviceInput::mouseDown(0));
    // Escape is still held, but it went down a frame ago, so it counts for anyKey and not for
    // anyKeyDown.
    EXPECT_TRUE(DeviceInput::anyKey());
    EXPECT_FALSE(DeviceInput::anyKeyDown());

    InputDriver::TouchUp(0);
    InputDriver::Key(KeyCode::Escape, false);
    FrameLoop::Step(0.02f);
    EXPECT_EQ(DeviceInput::touches().size(), 1u);
    EXPECT_TRUE(DeviceInput::mouseUp(0));
    EXPECT_TRUE(DeviceInput::keyUp(KeyCode::Escape));
    FrameLoop::Step(0.02f);
    EXPECT_TRUE(DeviceInput::touches().empty());
    EXPECT_FALSE(DeviceInput::mouse(0) || DeviceInput::anyKey());
}

TEST(DeviceInputTest, AFingerMayLiftAndDragAgainWithinAFrame)
{
    InputDriver::Reset();
    InputDriver::TouchDown(0, {100, 50});
    FrameLoop::Step(0.02f);
    // These four events need four frames: Ended at 100, Began at 10, Moved at 10 + 15 = 25 and
    // Ended at 25. Merging them would lose either the lift or the place where the second drag
    // begins.
    InputDriver::TouchUp(0);
    InputDriver::TouchDown(0, {10, 10});
    InputDriver::TouchMove(0, {15, 0});
    InputDriver::TouchUp(0);
    // This comes after the drag and must win: the late frames of the finger may not pull the mouse
    // back from 70 to 25.
    InputDriver::MouseMove({70, 0});
    FrameLoop::Step(0.02f);
    EXPECT_EQ(DeviceInput::touches()[0].position, (Vector2{100, 50}));
    for (const auto& [x, phase] : {std::pair(10, TouchPhase::Began), {25, TouchPhase::Moved}, {25, TouchPhase::Ended}}) {
        FrameLoop::Step(0.02f);
        EXPECT_EQ(DeviceInput::touches()[0].position.x, x) << "it presses where it is put down, however slow the frames are";
        EXPECT_EQ(DeviceInput::touches()[0].phase, phase);
    }
    EXPECT_EQ(DeviceInput::mousePosition().x, 70) << "the mouse has gone on";
    FrameLoop::Step(0.02f);
    EXPECT_TRUE(DeviceInput::touches().empty());

    // A second press of a finger that is already down takes the place of the first, so one touch
    // remains, at 2.
    for (const float x : {1.0f, 2.0f}) {  // nobody has told that it lifted in between
        InputDriver::TouchDown(0, {x, 0});
        FrameLoop::Step(0.02f);
    }
    ASSERT_EQ(DeviceInput::touches().size(), 1u);
    EXPECT_EQ(DeviceInput::touches()[0].position.x, 2);
    InputDriver::TouchUp(0);
    InputDriver::TouchMove(0, {1, 0});
    FrameLoop::Step(0.02f);
    EXPECT_EQ(DeviceInput::touches()[0].phase, TouchPhase::Ended) << "a move afterwards doesn't put it down again";

    // The first and last tap happen within one frame, the middle one has a frame between press and
    // slide. With a slide of 9, a single step after the lift must already show the end, so no
    // backlog grows from tap to tap.
    for (int tap = 0; tap < 3; ++tap) {  // that slides a little
        InputDriver::TouchDown(0, {10, 10});
        if (tap == 1) FrameLoop::Step(0.2f);
        InputDriver::TouchMove(0, {9, 0});
        InputDriver::TouchUp(0);
        FrameLoop::Step(0.2f);
        EXPECT_EQ(DeviceInput::touches()[0].phase, TouchPhase::Ended) << "quick taps don't pile up";
    }
}

TEST(DeviceInputTest, WhatIsPressedAndLetGoWithinAFrameIsHeldInIt)
{
    InputDriver::Reset();
    // The first pass presses both and the second lets go of both, with no step in between. The
    // press is reported for one frame, and the release takes effect in the next.
    for (const bool pressed : {true, false}) {
        InputDriver::Key(KeyCode::S, pressed);
        InputDriver::Mouse(1, pressed);
    }
    FrameLoop::Step(0.02f);
    EXPECT_TRUE(DeviceInput::key(KeyCode::S) && DeviceInput::anyKey() && DeviceInput::mouse(1));
    FrameLoop::Step(0.02f);
    EXPECT_FALSE(DeviceInput::key(KeyCode::S) || DeviceInput::anyKey() || DeviceInput::mouse(1));
}

TEST(DeviceInputTest, TheMouseFollowsTheFirstFingerAlone)
{
    InputDriver::Reset();
    InputDriver::TouchDown(0, {100, 50});
    InputDriver::TouchDown(1, {10, 10});
    FrameLoop::Step(0.02f);
    InputDriver::TouchUp(0);
    FrameLoop::Step(0.02f);
    EXPECT_TRUE(DeviceInput::mouseUp(0));
    // Finger 1 stays down after finger 0 has gone, but it doesn't inherit the mouse: no new press,
    // and the position stays at 100.
    InputDriver::TouchMove(1, {5, 0});
    FrameLoop::Step(0.02f);
    EXPECT_FALSE(DeviceInput::mouseDown(0));
    EXPECT_EQ(DeviceInput::mousePosition(), (Vector2{100, 50}));

    InputDriver::TouchUp(1);
    // Finger 0 presses, drags by 10 and lifts; then finger 1 presses at the same place, drags by
    // 20 and stays. Since no other finger is down by then, finger 1 leads the mouse, to 100 + 20 =
    // 120.
    for (const int finger : {0, 1}) {  // one after the other, within a slow frame
        InputDriver::TouchDown(finger, {100, 50});
        InputDriver::TouchMove(finger, {10.0f * static_cast<float>(finger + 1), 0});
        if (finger == 0) InputDriver::TouchUp(finger);
    }
    InputDriver::Key(KeyCode::Escape, true);
    FrameLoop::Step(0.4f);
    EXPECT_TRUE(DeviceInput::keyDown(KeyCode::Escape)) << "only a finger waits for itself";
    // Gives the phases that had to wait the frames they need.
    for (int frame = 0; frame < 3; ++frame) FrameLoop::Step(0.4f);
    EXPECT_EQ(DeviceInput::mousePosition().x, 120);
    EXPECT_TRUE(DeviceInput::mouse(0));
    InputDriver::Reset();

    InputDriver::TouchDown(0, {100, 0});
    InputDriver::TouchMove(0, {50, 0});
    InputDriver::TouchUp(0);
    // If the release below overtook this waiting press, the button would stay down for good.
    InputDriver::Mouse(1, true);  // waits for that drag
    InputDriver::TouchDown(1, {500, 0});
    InputDriver::Mouse(1, false);
    for (int frame = 0; frame < 4; ++frame) FrameLoop::Step(0.2f);
    EXPECT_FALSE(DeviceInput::mouse(1)) << "its buttons keep their order, whichever finger leads";
    InputDriver::Reset();
}

TEST(DeviceInputTest, FixedStepsFeelEachMovementOnce)
{
    const Ref<Pendulum> pendulum = GameObject::Create("Pendulum")->AddComponent<Pendulum>();
    // This step takes in what was measured earlier, and the sum is set back to 0 after it.
    FrameLoop::Step(0.02f);  // from here on all that the device measures counts
    pendulum->felt = 0;
    // The frames differ in length, so fixed steps needn't fall one to a frame. Together they last
    // 0.1 seconds, which is what the pendulum must have felt.
    for (const float seconds : {0.05f, 0.004f, 0.006f, 0.02f, 0.02f}) FrameLoop::Step(seconds);
    EXPECT_NEAR(pendulum->felt, 0.1f, 1e-5f);
    // Otherwise the pendulum would go on running in the steps of later tests.
    DestroyNow(&pendulum->gameObject());
}
