/*
 * Tests an animator controller: parameters drive transitions between states, states blend clips,
 * and behaviours are told when a state is entered or left. The fixture builds one controller with
 * Idle and Run, whose clips hold hip at fixed places, so x alone shows how far a blend or fade has
 * got. Diary writes enters and exits into one shared text, which fixes their order. Tests that
 * need other states replace the layers and set the controller again.
 */
#include "host/animation/animator_controller.h"
#include "host/animation/name_hash.h"
#include "host/object/describe.h"
#include "support/animated_scene.h"
#include "support/captured_log.h"

using namespace host;

namespace
{

struct Diary : StateBehaviour {
    // Shared by all diaries, so that the words of different states appear in the order they
    // happened; the fixture has to clear it for each test.
    inline static std::string text;
    inline static Callback<void(Animator&)> onExit;
    std::string word;
    void OnEnter(Animator&, const PlayingState&, int) override { text += '+' + word + ' '; }
    void OnExit(Animator& animator, const PlayingState&, int) override
    {
        // Runs before the word is written, so a state change made in the callback notes its own
        // enters and exits first.
        onExit(animator);
        text += '-' + word + ' ';
    }
    static void Describe(TypeBuilder<Diary>& t)
    {
        t.Name("Test.Diary").Base<StateBehaviour>();
        t.Saved("word", &Diary::word);
    }
};
const Registered<Diary> registered;

struct ControllerTest : AnimatedScene {
    Ref<Animator> animator = body->AddComponent<Animator>();
    Ref<AnimatorController> controller = Asset<AnimatorController>();

    ControllerTest()
    {
        Diary::text.clear();
        // Each clip holds x at one value, 0, 10 or 20, so a blended x tells the weights directly.
        for (const float x : {0.0f, 10.0f, 20.0f}) {
            controller->clips.push_back(Move("hip", x, x));
            controller->clips.back()->isLooping = true;
        }
        controller->clips.push_back(nullptr);
        const Ref<Diary> ofIdle = Asset<Diary>(), ofRun = Asset<Diary>();
        ofIdle->word = "idle";
        ofRun->word = "run";
        using Kind = ControllerParameter::Kind;
        controller->parameters = {{"speed", Kind::Float}, {"go", Kind::Trigger}, {"tired", Kind::Bool}};
        ControllerState idle{.name = "Idle", .clips = {{0}}, .behaviours = {ofIdle}};
        idle.transitions = {{.to = "Run", .conditions = {{"go"}}, .duration = 0.5f}};
        // Clip 1 stands at speed 1 and clip 2 at speed 3, so a speed of 2 mixes 10 and 20 evenly
        // to 15.
        ControllerState run{.name = "Run", .clips = {{1, 1}, {2, 3}}, .blendParameter = "speed", .behaviours = {ofRun}};
        run.transitions = {{.to = "Idle", .conditions = {{"tired"}}, .hasExitTime = true, .exitTime = 2}};
        controller->layers = {{.name = "Base", .states = {idle, run}}, {.name = "Upper", .weight = 0.5f}};
        animator->SetController(controller.Get());
    }
};

TEST_F(ControllerTest, PassesFromStateToState)
{
    animator->SetFloat(NameHash("speed"), 2);
    FrameLoop::Step(0.1f);
    EXPECT_FLOAT_EQ(X(hip), 0);
    animator->SetTrigger(NameHash("go"));
    FrameLoop::Step(0.25f);
    // Half of the 0.5 second fade has passed: (0 + 15) / 2 = 7.5. The trigger is used up as the
    // fade begins, but Idle stays the current state until it ends.
    EXPECT_FLOAT_EQ(X(hip), 7.5f);  // half way into a run between the two clips
    EXPECT_FALSE(animator->GetBool(NameHash("go")));
    EXPECT_EQ(animator->CurrentState(0).nameHash, NameHash("Idle"));
    FrameLoop::Step(0.25f);
    EXPECT_FLOAT_EQ(X(hip), 15);
    EXPECT_EQ(animator->CurrentState(0).nameHash, NameHash("Run"));
    std::vector<ClipInfo> clips;
    animator->CurrentClips(0, clips);
    EXPECT_EQ(clips.size(), 2u);

    animator->SetBool(NameHash("tired"), true);
    // Run has been going for 0.5 since its fade began, so this brings it to 1.5 loops, short of
    // the exit time of 2; the next step reaches 2.1.
    FrameLoop::Step(1);
    EXPECT_EQ(animator->CurrentState(0).nameHash, NameHash("Run"));  // until two loops are over
    FrameLoop::Step(0.6f);
    FrameLoop::Step(0.1f);
    EXPECT_EQ(animator->CurrentState(0).nameHash, NameHash("Idle"));
    // The next state is entered when a fade begins and the old one is left when it ends, hence
    // +run before -idle.
    EXPECT_EQ(Diary::text, "+idle +run -idle +idle -run ");
    EXPECT_EQ(animator->Behaviours<Diary>().size(), 2u);
}

TEST_F(ControllerTest, LetsStatesGoElsewhereOrEndIt)
{
    FrameLoop::Step(0.1f);
    Diary::onExit = [](Animator& a) {
        // While Idle is being left, Run is already current, so Play goes back to Idle. Leaving Run
        // then finds Idle current, which ends the recursion.
        if (a.CurrentState(0).nameHash == NameHash("Run")) a.Play(NameHash("Idle"));
    };
    animator->Play(NameHash("Run"));
    EXPECT_EQ(animator->CurrentState(0).nameHash, NameHash("Idle"));
    // The controller is taken away in the middle of Play, which has to get through it and leave no
    // layers.
    Diary::onExit = [](Animator& a) { a.SetController(nullptr); };
    animator->Play(NameHash("Run"));
    EXPECT_EQ(animator->LayerCount(), 0);
    // The callback is static and would otherwise run in later tests.
    Diary::onExit = nullptr;
}

TEST_F(ControllerTest, TakesSpeedAndOffsetFromParameters)
{
    controller->clips = {Move("hip", 0, 10)};
    controller->parameters = {{"speed"}, {"cycleOffset"}};
    controller->layers = {
        {.states = {{.name = "Swim", .clips = {{0}}, .speedParameter = "speed", .offsetParameter = "cycleOffset"}}}};
    animator->SetController(controller.Get());
    animator->SetFloat(NameHash("speed"), 2);
    animator->SetFloat(NameHash("cycleOffset"), 0.3f);
    FrameLoop::Step(0.1f);
    // The state's own time is 0.1 * 2 = 0.2, and the offset of 0.3 is added just for the pose: 0.5
    // of the way to 10 is 5. The length of one second is reported as 0.5 at double speed.
    EXPECT_FLOAT_EQ(X(hip), 5);
    EXPECT_FLOAT_EQ(animator->CurrentState(0).normalizedTime, 0.2f);
    EXPECT_FLOAT_EQ(animator->CurrentState(0).length, 0.5f);
}

TEST_F(ControllerTest, GoesWhereItIsTold)
{
    FrameLoop::Step(0.1f);
    animator->Play(NameHash("Run"), -1, 0.5f);
    EXPECT_FLOAT_EQ(animator->CurrentState(0).normalizedTime, 0.5f);
    animator->CrossFade(NameHash("Idle"), 0.2f);
    FrameLoop::Step(0.1f);
    // Speed is 0, below the first threshold, so Run shows 10 alone, and half way to Idle that is
    // 5. At 0.15 of 0.2 a quarter is left, 2.5.
    EXPECT_FLOAT_EQ(X(hip), 5);
    animator->Advance(0.05f);
    EXPECT_FLOAT_EQ(X(hip), 2.5f);
    EXPECT_EQ(animator->LayerIndex("Upper"), 1);
    EXPECT_FLOAT_EQ(animator->LayerWeight(1), 0.5f);

    const CapturedLog log;
    for (int i = 0; i < 2; ++i) animator->Play(NameHash("Fly")), animator->SetBool(NameHash("wings"), true);
    // Each unknown name is reported once, however often it is used.
    EXPECT_EQ(CapturedLog::Count(LogType::Warning), 2);
}

}
