/*
 * Checks that clocks with a month on them don't make motion or input coarser. Second() plays about
 * three seconds of animation, fading, waiting and clicking and returns what could be seen as one
 * list of numbers. The test takes such a list, moves the clocks on, takes another and compares the
 * two entry by entry.
 */
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/animation/tweens/tween.h"
#include "host/scene/routine.h"
#include "host/scene/time.h"
#include "support/ui_test.h"

using namespace host;

namespace
{

// That is 2592000 seconds, where neighbouring floats lie 0.25 apart. A time kept as a float on the
// way would show as jerks.
constexpr double Month = 30 * 24 * 3600.0;

struct Clicks : Component, IPointerClick {
    std::vector<float> counts;
    void OnPointerClick(PointerEvent& event) override { counts.push_back(static_cast<float>(event.clickCount)); }
};

struct Waiter : Component {
    bool isOver = false;
    Routine Wait()
    {
        co_await WaitSeconds{0.5f};
        isOver = true;
    }
};

class LongPlay : public UiTest
{
protected:
    LongPlay()
    {
        // Time follows the stepped frames instead of the machine, so that both runs see equal
        // times. The destructor has to switch it back for the tests after this one.
        TimeSource::UseFrames(Clock::UnixEpoch);
        clip = New<AnimationClip>();
        clip->wrapMode = WrapMode::Loop;
        // Goes from 0 to 10 in one second, so x is ten times the fraction of the loop that has
        // passed.
        clip->SetCurve("", "Transform", "localPosition.x", AnimationCurve::Linear(0, 0, 1, 10));
        player = Add("walker")->AddComponent<ClipPlayer>();
        player->AddClip(clip.Get(), "walk");
        player->Play("walk");
        button = Add("button", {100, 100});
        clicks = button->gameObject().AddComponent<Clicks>();
    }
    ~LongPlay() override
    {
        DestroyNow(clip.Get());
        TimeSource::UseMachine();
    }

    /// What there is to see of a second: a loop, a fade and a pause in each frame, and two pairs of clicks.
    std::vector<float> Second()
    {
        std::vector<float> seen;
        const Held<Tween> fade = TweenEngine::To(&button->transform(), Call(&button->transform(), &Transform::localScale),
                                                 Call(&button->transform(), &Transform::SetLocalScale), Vector3::Zero, 1);
        fade->Play();
        const Ref<Waiter> waiter = Add("waiter")->AddComponent<Waiter>();
        waiter->StartRoutine(waiter->Wait());
        for (int i = 0; i < 60; ++i) {
            FrameLoop::Step(1 / 60.0f);
            seen.push_back(player->transform().localPosition().x);
            seen.push_back(button->transform().localScale().x);
            // Stored as 0 or 1. It turns at half a second, about the thirtieth of the 60 frames,
            // so a wait that is late shows as a difference of 1.
            seen.push_back(waiter->isOver);
        }
        // The fade has brought the scale to zero. The button needs its size back for the taps and
        // for the fade of the next call.
        button->transform().SetLocalScale(Vector3::One);
        for (int pair = 0; pair < 2; ++pair) {
            for (int i = 0; i < 2; ++i) InputDriver::Tap(button->gameObject());
            FrameLoop::RunFor(1);
        }
        seen.insert(seen.end(), clicks->counts.begin(), clicks->counts.end());
        // Without this the second list would also hold the first run's clicks and be longer.
        clicks->counts.clear();
        return seen;
    }

    Ref<AnimationClip> clip;
    Ref<ClipPlayer> player;
    Ref<Image> button;
    Ref<Clicks> clicks;
};

}

TEST_F(LongPlay, AfterAMonthLooksLikeTheFirstDay)
{
    ClipState& walk = *player->State("walk");
    walk.time = 0;
    const std::vector<float> first = Second();
    // The loop's clocks and the time source are kept apart, so both are moved by the same amount.
    for (double* const clock : {&Time::time, &Time::unscaledTime, &Time::fixedTime, &Time::fixedUnscaledTime}) *clock += Month;
    TimeSource::Advance(Month);
    // A month is a whole number of the clip's one-second loops, so it starts at the same place as
    // time 0.
    walk.time = Month;
    const std::vector<float> later = Second();
    ASSERT_EQ(first.size(), later.size());
    for (size_t i = 0; i < first.size(); ++i) EXPECT_NEAR(first[i], later[i], 0.01f) << i;
}
