/*
 * Runs a RigBrain by hand in an animated test scene and checks the camera state it hands out and
 * the axes that turn a camera. The brain does not update itself, so the fixture's Update steps the
 * frame loop first and the brain second. The onPush and onPop hooks keep the latest state and a
 * trace of calls for comparison.
 */
#include "host/animation/rigs/rig_axis.h"
#include "host/animation/rigs/rig_brain.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "support/animated_scene.h"

using namespace host;

namespace
{

struct Orbit : RigStage {
    RigAxis axis{.minimum = -180, .maximum = 180, .wraps = true, .maxSpeed = 100, .input = "Mouse X"};
    int Stage() const override { return Aim; }
    void MutateCameraState(RigCameraState& state, float deltaTime) override
    {
        axis.Update(deltaTime);
        state.rawOrientation = Quaternion::Euler(0, axis.value, 0);
    }
};

struct RigTest : AnimatedScene {
    Ref<RigBrain> brain = body->AddComponent<RigBrain>();
    RigCameraState state;
    std::string calls;

    RigTest()
    {
        brain->defaultBlendTime = 1;
        brain->updatesItself = false;
        brain->onPush = [this](const RigCameraState& s) { state = s, calls += '+'; };
        brain->onPop = [this] { calls += '-'; };
    }
    // getInput is static, so a function installed by one test would otherwise reach the tests that
    // follow.
    ~RigTest() override { RigAxis::getInput = nullptr; }
    void Update(float seconds)
    {
        FrameLoop::Step(seconds);
        brain->ManualUpdate();
    }
};

TEST_F(RigTest, HandsOverTheBestCameraAndBlendsToTheNext)
{
    Update(0.1f);
    const Ref<RigCamera> near = hip->AddComponent<RigCamera>(), far = hand->AddComponent<RigCamera>();
    hand->transform().SetPosition({10, 0, 0});
    far->SetEnabled(false);
    Update(0.1f);
    EXPECT_TRUE(near->IsLive());
    EXPECT_FLOAT_EQ(state.position().x, 0);
    EXPECT_FLOAT_EQ(state.shotQuality, 0);
    far->priority = 20;
    far->SetEnabled(true);
    // The blend takes 1 second from x 0 to x 10, so after 0.5 seconds it shows 5.
    Update(0.5f);
    EXPECT_FLOAT_EQ(state.position().x, 5);
    Update(0.5f);
    EXPECT_FLOAT_EQ(state.position().x, 10);
    Time::timeScale = 0;
    DestroyNow(far.Get());
    Update(0.5f);
    EXPECT_FLOAT_EQ(state.position().x, 5) << "also when the first one has ended, and in a pause";
    Time::timeScale = 1;
    near->SetEnabled(false);
    Update(0.1f);
    // One sign for each Update: no camera, four frames with one, and none again.
    EXPECT_EQ(calls, "-++++-");
}

TEST_F(RigTest, MovesItsAxesByInput)
{
    hip->AddComponent<RigCamera>();
    hip->AddComponent<Orbit>();
    RigAxis::getInput = [](std::string_view name) { return name == "Mouse X" ? 0.5f : 0; };
    Update(1);  // it has just become live
    Update(1);
    // Input 0.5 at a maxSpeed of 100 turns 50 degrees a second.
    EXPECT_NEAR(state.orientation().EulerAngles().y, 50, 0.01f);
    for (int i = 0; i < 3; ++i) Update(1);
    EXPECT_NEAR(state.orientation().EulerAngles().y, 200, 0.01f);

    RigAxis axis{.value = 170, .minimum = -180, .maximum = 180, .wraps = true};
    RigRecentering back{.enabled = true, .waitTime = 1, .recenteringTime = 0};
    back.Run(axis, 0.9f, -170);
    EXPECT_FLOAT_EQ(axis.value, 170);
    // Together 1.1 seconds exceed the waitTime, and a recenteringTime of 0 jumps to the target at
    // once.
    back.Run(axis, 0.2f, -170);
    EXPECT_FLOAT_EQ(axis.value, -170);
}

}
