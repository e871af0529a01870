/*
 * Tests the clip player on a small animated body by stepping the frame loop and reading where its
 * bones stand. The clips last 1 and move a bone evenly along x: "open" takes the hip from 0 to 10,
 * so its position shows the time of the clip, and "shake" holds it at 50, so the share of a fade
 * can be read off. The tests cover speed, events, loops, culling, fading, queues and waking.
 */
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "support/animated_scene.h"

using namespace host;

namespace
{

struct Bell : Component {
    int rings = 0;
    void OnRing() { ++rings; }
    static void Describe(TypeBuilder<Bell>& t)
    {
        t.Name("Test.Bell").Base<Component>();
        // Registered by name, because the clip events below name their method as text.
        t.Method<Access::None>("OnRing", &Bell::OnRing);
    }
};
const Registered<Bell> registered;

struct ClipPlayerTest : AnimatedScene {
    Ref<ClipPlayer> player = body->AddComponent<ClipPlayer>();

    ClipPlayerTest()
    {
        player->AddClip(Move("hip", 0, 10).Get(), "open");
        player->AddClip(Move("hip", 50, 50).Get(), "shake");
    }
};

TEST_F(ClipPlayerTest, PlaysToTheEndAndBack)
{
    EXPECT_FALSE(player->Play("close"));
    EXPECT_TRUE(player->Play("open"));
    FrameLoop::Step(0.6f);
    EXPECT_FLOAT_EQ(X(hip), 6);

    ClipState& open = *player->State("open");
    open.speed = 0;
    FrameLoop::Step(0.6f);
    EXPECT_TRUE(player->IsPlaying());
    open.speed = -1;  // only turns round
    FrameLoop::Step(0.2f);
    EXPECT_FLOAT_EQ(X(hip), 4);
    open.speed = 1;
    // From 0.4 this would reach 1.2, beyond the end: the hip stays at 10 while the time goes back
    // to 0.
    FrameLoop::Step(0.8f);
    EXPECT_FLOAT_EQ(X(hip), 10);
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_FLOAT_EQ(open.time, 0);

    // The time was reset to 0, so playing backwards has to be started from the end by hand.
    open.time = open.length();
    open.speed = -1;
    player->Play("open");
    FrameLoop::Step(0.5f);
    EXPECT_FLOAT_EQ(X(hip), 5);
    FrameLoop::Step(0.6f);
    EXPECT_FLOAT_EQ(X(hip), 0);
    EXPECT_FALSE(player->IsPlaying("open"));
}

TEST_F(ClipPlayerTest, RaisesEachEventOnceOnBothWays)
{
    const Ref<Bell> bell = body->AddComponent<Bell>();
    ClipState& open = *player->State("open");
    open.clip->AddEvent({0, "OnRing"});
    open.clip->AddEvent({1, "OnRing"});
    player->Play("open");
    // Six steps make 1.5, more than the clip lasts, so the events at 0 and at 1 have both been
    // passed, and neither may ring again.
    for (int i = 0; i < 6; ++i) FrameLoop::Step(0.25f);
    EXPECT_EQ(bell->rings, 2);
    open.time = 0.5f;
    open.speed = -1;
    player->Play("open");
    // Backwards from 0.5 only the event at 0 is passed, which makes the third ring.
    for (int i = 0; i < 3; ++i) FrameLoop::Step(0.25f);
    EXPECT_EQ(bell->rings, 3);
}

TEST_F(ClipPlayerTest, ALoopRunsAtItsSpeedAfterWeeks)
{
    ClipState& open = *player->State("open");
    open.clip->isLooping = true;
    // Floats of this size are 1 apart, so steps of 1/60 added to one would be lost. The 30 steps
    // make 0.5, which is 5 for the hip.
    open.time = 1e7;
    player->Play("open");
    for (int i = 0; i < 30; ++i) FrameLoop::Step(1 / 60.0f);
    EXPECT_NEAR(X(hip), 5, 0.01f);
}

TEST_F(ClipPlayerTest, StandsStillWhileNobodySeesIt)
{
    const Ref<MeshRenderer> renderer = body->AddComponent<MeshRenderer>();
    player->culling = ClipCulling::BasedOnRenderers;
    player->Play("open");
    FrameLoop::Step(0.5f);
    EXPECT_FALSE(renderer->isVisible());
    EXPECT_EQ(player->State("open")->time, 0);
}

TEST_F(ClipPlayerTest, FadesAndQueues)
{
    player->State("open")->clip->isLooping = true;
    player->Play("open");
    FrameLoop::Step(0.5f);
    player->CrossFade("shake", 1);
    FrameLoop::Step(0.25f);
    // A quarter of the fade has passed: "open" stands at 7.5 with weight 0.75 and "shake" at 50
    // with 0.25, together 18.125.
    EXPECT_FLOAT_EQ(X(hip), 7.5f * 0.75f + 50 * 0.25f);
    // The fade is over at 1.05. As "open" loops, only the fade can have ended it.
    FrameLoop::Step(0.8f);
    EXPECT_FALSE(player->IsPlaying("open"));

    player->Stop();
    player->State("open")->clip->isLooping = false;
    player->PlayQueued("shake", QueueMode::PlayNow);
    player->PlayQueued("open", QueueMode::CompleteOthers);
    FrameLoop::Step(0.5f);
    player->PlayQueued("shake", QueueMode::PlayNow);  // from its start
    EXPECT_EQ(player->State("shake")->time, 0);
    player->PlayQueued("open", QueueMode::CompleteOthers);
    // "shake" started again from 0 and needs this whole step; the 0.3 after it then belong to
    // "open" alone, hence 3.
    FrameLoop::Step(1);
    EXPECT_TRUE(player->IsPlaying("open"));
    FrameLoop::Step(0.3f);
    EXPECT_FLOAT_EQ(X(hip), 3);
}

TEST_F(ClipPlayerTest, LeavesWhatEarlierClipsHaveDone)
{
    player->AddClip(Move("hip/hand", 1, 2).Get(), "wave");
    player->Play("open");
    FrameLoop::Step(1);
    player->Play("wave");
    FrameLoop::Step(0.5f);
    EXPECT_FLOAT_EQ(X(hip), 10);
    player->CrossFade("shake", 1);
    FrameLoop::Step(0.25f);
    // No playing clip but "shake" moves the hip, so it gets the full 50 despite a weight of 0.25.
    // The hand goes on with "wave" alone, at 0.75.
    EXPECT_FLOAT_EQ(X(hip), 50);
    EXPECT_FLOAT_EQ(X(hand), 1.75f);
}

TEST_F(ClipPlayerTest, StandsStillWhileDisabledAndSamplesAtOnce)
{
    player->Play("open");
    player->SetEnabled(false);
    FrameLoop::Step(0.5f);
    EXPECT_FLOAT_EQ(X(hip), 0);
    player->State("open")->time = 0.7f;
    // Sets the pose without a frame, even while the player is disabled; once enabled, it plays on
    // from the 0.7 set here.
    player->Sample();
    EXPECT_FLOAT_EQ(X(hip), 7);
    player->SetEnabled(true);
    FrameLoop::Step(0.1f);
    EXPECT_FLOAT_EQ(X(hip), 8);
}

TEST_F(ClipPlayerTest, PlaysItsDefaultClipWhenItsObjectWakes)
{
    // Put to sleep first, since the default clip is started by waking. Its clip already has a
    // state, so there are still two afterwards.
    body->SetActive(false);
    player->defaultClip = player->State("shake")->clip;
    body->SetActive(true);
    EXPECT_TRUE(player->IsPlaying("shake"));
    EXPECT_EQ(player->states().size(), 2u);
}

}
