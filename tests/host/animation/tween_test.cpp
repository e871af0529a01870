/*
 * Steps tweens through the frame loop and checks where a transform or a light stands at known
 * moments. Slide builds a linear tween along x whose passes and completions are counted in the
 * fixture, so the expected positions follow from elapsed time by plain arithmetic. Further tests
 * turn a transform, describe a tween by component and member names, and sample the ease functions
 * without a scene.
 */
#include "host/animation/tweens/tween_animation.h"
#include "host/object/describe.h"
#include "host/render/light.h"
#include "support/animated_scene.h"

using namespace host;

namespace
{

struct TweenTest : AnimatedScene {
    int steps = 0, completions = 0;

    Held<Tween> Slide(float to, float seconds)
    {
        Transform* t = &body->transform();
        const Held<Tween> tween = TweenEngine::To(t, Call(t, &Transform::localPosition), Call(t, &Transform::SetLocalPosition),
                                                  Vector3(to, 0, 0), seconds);
        tween->SetEase(static_cast<int>(TweenEase::Linear));
        tween->onStepComplete = [this] { ++steps; };
        tween->onComplete = [this] { ++completions; };
        return tween;
    }
};

TEST_F(TweenTest, StartsFromWhatItFindsAfterItsDelay)
{
    const Held<Tween> tween = Slide(10, 1);
    // Speed 2 shortens the delay as well. After 0.5 seconds the tween has run 1, of which 0.5 was
    // delay, so it is halfway. The start is read once the delay is over, which is why the move to
    // 2 counts.
    tween->SetDelay(0.5f);
    tween->SetSpeed(2);
    tween->Play();
    FrameLoop::Step(0.2f);
    body->transform().SetLocalPosition({2, 0, 0});
    FrameLoop::Step(0.3f);
    EXPECT_FLOAT_EQ(X(body), 2 + 8 * 0.5f);
    tween->Pause();
    FrameLoop::Step(0.3f);
    EXPECT_FLOAT_EQ(X(body), 6);
    tween->Play();
    FrameLoop::Step(0.3f);
    EXPECT_FLOAT_EQ(X(body), 10);
    EXPECT_EQ(completions, 1);
    EXPECT_FALSE(tween->IsPlaying());
    EXPECT_TRUE(tween->IsActive());
}

TEST_F(TweenTest, LoopsInThreeWays)
{
    for (const auto& [type, inTheThird, atTheEnd] :
         {std::tuple(TweenLoop::Restart, 5.0f, 10.0f), {TweenLoop::Yoyo, 5.0f, 0.0f}, {TweenLoop::Incremental, 25.0f, 40.0f}}) {
        body->transform().SetLocalPosition({});
        steps = completions = 0;
        const Held<Tween> tween = Slide(10, 1);
        tween->SetLoops(4, type);
        tween->Play();
        // Five half seconds end in the middle of the third pass: at 5, or at 20 + 5 when the
        // passes add up. The fourth Yoyo pass runs back and ends at 0.
        for (int i = 0; i < 5; ++i) FrameLoop::Step(0.5f);
        EXPECT_FLOAT_EQ(X(body), inTheThird);
        EXPECT_EQ(steps, 2);
        for (int i = 0; i < 5; ++i) FrameLoop::Step(0.5f);
        EXPECT_FLOAT_EQ(X(body), atTheEnd);
        EXPECT_EQ(steps, 4);
        EXPECT_EQ(completions, 1);
    }
}

TEST_F(TweenTest, IsThereAtOnceWithoutADuration)
{
    // A count of -1 must come to an end too when its passes take no time.
    for (const int loops : {1, -1}) {
        body->transform().SetLocalPosition({});
        const Held<Tween> tween = Slide(10, 0);
        tween->SetLoops(loops, TweenLoop::Restart);
        tween->Play();
        FrameLoop::Step(0.1f);
        EXPECT_FLOAT_EQ(X(body), 10);
        EXPECT_FALSE(tween->IsPlaying());
    }
}

TEST_F(TweenTest, GoesBackAndTellsWhenItIsThere)
{
    const Held<Tween> tween = Slide(10, 1);
    tween->PlayBackwards();  // it is there already
    EXPECT_FALSE(tween->IsPlaying());
    tween->PlayForward();
    FrameLoop::Step(1);
    tween->PlayBackwards();
    FrameLoop::Step(0.4f);
    EXPECT_FLOAT_EQ(X(body), 6);
    FrameLoop::Step(1);
    EXPECT_FLOAT_EQ(X(body), 0);
    // The way back counts as a pass but not as a completion.
    EXPECT_EQ(steps, 2);
    EXPECT_EQ(completions, 1);
    tween->Restart();
    tween->Complete();
    EXPECT_FLOAT_EQ(X(body), 10);
}

TEST_F(TweenTest, TellsOfEachPassOnceWhateverTheFrames)
{
    const Held<Tween> tween = Slide(10, 0.1f);
    tween->SetLoops(3, TweenLoop::Restart);
    tween->Play();
    // Frames need not end where a pass of 0.1 does, yet each pass has to be counted once.
    FrameLoop::RunFor(0.4f);
    EXPECT_EQ(steps, 3);
    EXPECT_EQ(X(body), 10);
    tween->PlayBackwards();
    FrameLoop::RunFor(0.4f);
    EXPECT_EQ(steps, 6);
    EXPECT_EQ(X(body), 0);
    EXPECT_EQ(completions, 1);
}

TEST_F(TweenTest, EndsSilentlyWithItsOwner)
{
    Ref<Tween> left;
    {
        const Held<Tween> tween = Slide(10, 1);
        tween->Play();
        left = tween;
    }
    FrameLoop::Step(0.1f);
    EXPECT_TRUE(left);  // the engine has it while it plays
    DestroyNow(body.Get());
    // Well beyond the tween's 1 second, so onComplete would have run if the tween had outlived its
    // owner.
    FrameLoop::Step(2);
    EXPECT_FALSE(left);
    EXPECT_EQ(completions, 0);
}

TEST_F(TweenTest, TurnsTheShortWayOrAsTold)
{
    Transform& t = body->transform();
    const auto turn = [&](RotateMode mode, Vector3 to) {
        t.SetLocalEulerAngles({0, 350, 0});
        const Held<Tween> tween = TweenEngine::Rotate(t, to, mode, 1);
        tween->SetEase(static_cast<int>(TweenEase::Linear));
        tween->Play();
        FrameLoop::Step(0.5f);
        tween->Kill();
        return t.localEulerAngles().y;
    };
    // From 350 the short way to 30 is 40 degrees, so halfway is 370, or 10. Beyond360 takes the
    // numbers as they are, and halfway from 350 down to 30 is 190. AddLocal has added 30 of its 60
    // by then, which gives 380, or 20.
    EXPECT_NEAR(turn(RotateMode::Shortest, {0, 30, 0}), 10, 0.01f);
    EXPECT_NEAR(turn(RotateMode::Beyond360, {0, 30, 0}), 190, 0.01f);
    EXPECT_NEAR(turn(RotateMode::AddLocal, {0, 60, 0}), 20, 0.01f);
}

TEST_F(TweenTest, IsDescribedByContent)
{
    const Ref<Light> light = body->AddComponent<Light>();
    const Ref<TweenAnimation> fade = body->AddComponent<TweenAnimation>();
    light->intensity = 4;
    fade->component = "Light";
    fade->member = "intensity";
    fade->end = {2, 0, 0, 0};
    fade->ease = static_cast<int>(TweenEase::Linear);
    fade->autoPlay = false;
    EXPECT_FALSE(fade->Created());
    // The tween comes into being with a frame, not when the component is added.
    FrameLoop::Step(0.1f);
    ASSERT_TRUE(fade->Created());
    fade->tween()->Restart(true);
    FrameLoop::Step(0.5f);
    EXPECT_FLOAT_EQ(light->intensity, 3);
    fade->ResetToEnd();
    EXPECT_FLOAT_EQ(light->intensity, 2);
    light->intensity = 6;
    // The tween now runs from 6 to 2, so it stands at 4 halfway, and Reset returns to 6 instead of
    // the first start.
    fade->ChangeStartValue();
    fade->Play();
    FrameLoop::Step(0.5f);
    EXPECT_FLOAT_EQ(light->intensity, 4);
    fade->Reset();
    EXPECT_FLOAT_EQ(light->intensity, 6);
}

TEST(TweenEaseTest, BeginsAndEndsExactly)
{
    // The loop relies on InOutBounce being the last ease, and one placed after it would not be
    // covered.
    for (int ease = 0; ease <= static_cast<int>(TweenEase::InOutBounce); ++ease) {
        const TweenEase e = static_cast<TweenEase>(ease);
        EXPECT_EQ(EaseAt(e, 0), 0);
        EXPECT_EQ(EaseAt(e, 1), 1);
        // Catches a curve that is exact at its ends but jumps right beside them.
        EXPECT_NEAR(EaseAt(e, 0.001f), 0, 0.05f) << ease;
        EXPECT_NEAR(EaseAt(e, 0.999f), 1, 0.05f) << ease;
    }
    EXPECT_FLOAT_EQ(EaseAt(TweenEase::InQuad, 0.5f), 0.25f);
    EXPECT_FLOAT_EQ(EaseAt(TweenEase::Default, 0.5f), 0.75f);
    EXPECT_FLOAT_EQ(EaseAt(static_cast<TweenEase>(99), 0.5f), 0.5f);
}

}
