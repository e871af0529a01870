/*
 * Builds small state machines from JSON, steps them in frames of 0.125 seconds and compares what
 * they did as lines of text. A behaviour attached to the states writes each entry and exit into a
 * shared list, and the recorder joins these messages with the current state, its time and the
 * position of the hip. The hip stands still in each clip, so its position shows how much every
 * clip weighs. Parameters and requests are set between frames and take effect in the next
 * evaluation.
 */
#include "character/animation/behaviours/playable_machine_behaviour.h"
#include "support/allocations.h"
#include "support/animation_world.h"

using namespace DZ::Animations;
using namespace host;
using Lines = std::vector<std::string>;

namespace
{

Lines messages;
// Called at each entry of a recorded state, also when it is empty, so calling an empty Callback
// must do nothing. The fixture empties it before each test, because a callback left behind would
// refer to the locals of a finished one.
Callback<void()> onEnter;

// The state info can be asked for a name but is not asked to tell it, so the known names are tried
// in turn. A state with a new name shows up as "?" until it is added here.
std::string NameOf(const AnimatorStateInfo& state)
{
    for (const char* name : {"a", "b", "c", "d", "empty"}) {
        if (state.IsName(name)) return name;
    }
    return "?";
}

struct Recorder : PlayableMachineBehaviour {
    void OnStateEnter(Animator*, const AnimatorStateInfo& state, int) override
    {
        messages.push_back(Format("+{0}@{1}/{2}", NameOf(state), state.normalizedTime, state.length));
        onEnter();
    }
    void OnStateExit(Animator*, const AnimatorStateInfo& state, int) override { messages.push_back("-" + NameOf(state)); }
};

/// The clips of the states a, b, c and d hold the hip at 0, 8, 16 and 32; that of b lasts 2 seconds, the others 1.
struct StateMachineTest : AnimationWorld {
    StateMachineTest()
    {
        PlayableMachineBehaviourWrap::factories()["Recorder"] = [](const BehaviourArguments&) {
            return std::unique_ptr<PlayableMachineBehaviour>(new Recorder);
        };
        onEnter = nullptr;
        CacheClip("10004_a", 1, 0), CacheClip("10004_b", 2, 8), CacheClip("10004_c", 1, 16), CacheClip("10004_d", 1, 32);
    }

    // The transitions are JSON objects separated by commas, without the brackets. A clip is named
    // if it should differ from the state's own, which lets a state called b wait for another file.
    static std::string State(std::string_view name, std::string_view transitions = {}, std::string_view clip = {})
    {
        return Format(R"({{"name": "{0}", "motion": "10004_{1}", "behaviour": "Recorder", "transitions": [{2}]}})", name,
                      clip.empty() ? name : clip, transitions);
    }
    static std::string Layer(const Lines& states, std::string_view more = {})
    {
        return Format(R"({{"states": [{0}]{1}}})", Join(states, ","), more);
    }
    // Messages from starting the machine are dropped, so the first recorded line does not tell of
    // the entry into the default state.
    void StartLayers(const Lines& layers)
    {
        Start(R"({"name": "test", "parameters": {"go": "trigger", "on": "bool", "n": "int", "f": "float"}, "layers": [)" +
              Join(layers, ",") + "]}");
        messages.clear();
    }
    std::string Current(int layer = 0) const { return NameOf(controller->GetCurrentAnimatorStateInfo(layer)); }

    /// For each frame: the current state and its time, where the hip is, and the messages.
    Lines Record(int frames)
    {
        Lines lines;
        for (int i = 0; i < frames; ++i) {
            Frames(1);
            lines.push_back(
                Format("{0}@{1} x={2}", Current(), controller->GetCurrentAnimatorStateInfo(0).normalizedTime, X(hip)));
            // Taking the messages out leaves the list empty for the next frame. Messages from
            // frames that were stepped without recording appear in the first line recorded after
            // them.
            for (const std::string& message : std::exchange(messages, {})) lines.back() += " " + message;
        }
        return lines;
    }
};

}

TEST_F(StateMachineTest, AnExitTimeHandsItsOvershootToTheFadeAndToTheNextState)
{
    StartLayers({Layer({State("a", R"({"to": "b", "exitTime": 0.1875, "seconds": 0.25, "offset": 0.5})"), State("b")})});
    // Frame 2 reaches 0.25 and is 0.0625 seconds past the exit time. The fade has therefore run
    // for 0.0625 of 0.25 seconds, a quarter, which puts the hip at 8 / 4 = 2. State b, 2 seconds
    // long, starts at 0.5 + 0.0625 / 2 = 0.53125.
    EXPECT_EQ(Record(5), (Lines{"a@0.125 x=0", "a@0.25 x=2 +b@0.53125/2", "a@0.375 x=6", "b@0.65625 x=8 -a", "b@0.71875 x=8"}));
}

// State a takes 8 frames for a cycle. Exit time 0 is not met at the start but at the first wrap,
// in frame 8. For 0.5 the chance in frame 4 passes without its condition, and the next comes at
// 1.5, in frame 12. An exit time of 1.5 has its one chance in frame 12, so a condition that holds
// from frame 13 is too late.
TEST_F(StateMachineTest, ExitTimesComeInEachCycleUpToOneAndOnceAboveIt)
{
    const struct {
        float exitTime;
        int conditionFrom, firesIn;  // frames; 0 for never
    } cases[] = {{0, 0, 8}, {1, 0, 8}, {0.5f, 6, 12}, {1.5f, 0, 12}, {1.5f, 13, 0}};
    for (const auto& [exitTime, conditionFrom, firesIn] : cases) {
        StartLayers({Layer({State("a", Format(R"({{"to": "b", "exitTime": {0}, "when": ["on"]}})", exitTime)), State("b")})});
        int fired = 0;
        // 29 frames go beyond 2.5 and 3.5 cycles, where an exit time of 1.5 would fire if it came
        // round again.
        for (int frame = 1; frame < 30 && !fired; ++frame) {
            controller->SetBool("on", frame >= conditionFrom);
            Frames(1);
            if (Current() == "b") fired = frame;
        }
        EXPECT_EQ(fired, firesIn) << exitTime;
    }
}

TEST_F(StateMachineTest, ConditionsReadTheSlotOfTheirParametersType)
{
    // A number compared with an int loses its fraction: 2.7 counts as 2, so n == 2.7 holds and n <
    // 2.7 does not. Equality does not work for floats, nor negation for triggers. Several
    // conditions must all hold, and a transition with neither a condition nor an exit time does
    // not fire.
    const std::pair<const char*, bool> cases[] = {{R"("n == 2.7")", true},
                                                  {R"("n != 2")", false},
                                                  {R"("n > 1.9")", true},
                                                  {R"("n < 2.7")", false},
                                                  {R"("f > 0.5")", false},
                                                  {R"("f < 0.6")", true},
                                                  {R"("f == 0.5")", false},
                                                  {R"("!on")", true},
                                                  {R"("!go")", false},
                                                  {R"("on", "n > 0")", false},
                                                  {"", false}};
    for (const auto& [when, fires] : cases) {
        StartLayers({Layer({State("a", Format(R"({{"to": "b", "when": [{0}]}})", when)), State("b")})});
        // The int and the float written to n lie in separate slots. The conditions see the 2, and
        // the 9 can still be read back as a float.
        controller->SetInteger("n", 2), controller->SetFloat("n", 9), controller->SetFloat("f", 0.5f);
        Frames(1);
        EXPECT_EQ(Current(), fires ? "b" : "a") << when;
    }
    EXPECT_EQ(controller->GetFloat("n"), 9);
    EXPECT_EQ(controller->SetBool("nothing", true), GetSetValueResult::kParameterDoesNotExist);
}

// Both layers pass on the same trigger, which is cleared after the whole evaluation and not by the
// first layer that uses it. The second layer goes through the entry list, where b asks for a
// condition that does not hold, so the unconditional c is taken.
TEST_F(StateMachineTest, ATriggerServesAllLayersOfOneEvaluationAndTheEntryChooses)
{
    const std::string entry = R"(, "entry": [{"to": "b", "when": ["on"]}, {"to": "c"}])";
    StartLayers({Layer({State("a"), State("b")}, R"(, "anyState": [{"to": "b", "when": ["go"]}])"),
                 Layer({State("a", R"({"to": "@entry", "when": ["go"]})"), State("b"), State("c")}, entry)});
    controller->SetTrigger("go");
    Frames(1);
    EXPECT_EQ(Current(0) + Current(1), "bc");
    EXPECT_FALSE(controller->GetBool("go"));

    controller->SetTrigger("go");  // b may not pass into itself, which uses nothing up
    Frames(2);
    EXPECT_TRUE(controller->GetBool("go"));
}

TEST_F(StateMachineTest, TheRunningTransitionSaysWhoMayInterruptIt)
{
    // While a fades to b: the any-state list leads to a, that of a to c and that of b to d.
    const struct {
        // Brings its own quotes, because the text is pasted after "interruption": and may add the
        // key "ordered" behind the value.
        const char* options;
        int wishes;  // 1 any state, 2 ahead in the list of a, 3 behind in it and b
        const char* entered;
    } cases[] = {{R"("none")", 1, ""},
                 {R"("next")", 1, "+a"},
                 {R"("next")", 2, ""},
                 {R"("current")", 3, "+c"},
                 {R"("currentThenNext")", 3, "+c"},
                 {R"("nextThenCurrent")", 3, "+d"},
                 {R"("currentThenNext", "ordered": true)", 2, "+c"},
                 {R"("currentThenNext", "ordered": true)", 3, ""},
                 {R"("nextThenCurrent", "ordered": true)", 3, "+d"}};
    // With "ordered", the list of a counts just as far as the running transition. In
    // currentThenNext the search even ends there: wish 3 finds neither the c behind it nor the d
    // in the list of b. In nextThenCurrent the list of b comes first and d is found.
    for (const auto& [options, wishes, entered] : cases) {
        const std::string ofA = Format(R"({{"to": "c", "when": ["n == 2"]}}, {{"to": "b", "when": ["go"], "seconds": 1,
                                           "interruption": {0}}}, {{"to": "c", "when": ["n == 3"]}})",
                                       options);
        StartLayers({Layer({State("a", ofA), State("b", R"({"to": "d", "when": ["n == 3"]})"), State("c"), State("d")},
                           R"(, "anyState": [{"to": "a", "when": ["n == 1"]}])")});
        controller->SetTrigger("go");
        // Starts the fade and takes its "+b" away, so that the first message afterwards belongs to
        // the interruption.
        Record(1);
        controller->SetInteger("n", wishes);
        Frames(1);
        EXPECT_EQ(messages.empty() ? "" : messages[0].substr(0, 2), entered) << options << wishes;
    }
}

TEST_F(StateMachineTest, ACrossFadeOverATransitionFreezesTheCurrentStateAndYieldsToNoTransition)
{
    StartLayers({Layer({State("a", R"({"to": "b", "when": ["go"], "seconds": 0.5})"), State("b"), State("c"), State("d")},
                       R"(, "anyState": [{"to": "d", "when": ["on"], "seconds": 0.25}])")});
    controller->SetTrigger("go");
    EXPECT_EQ(Record(2), (Lines{"a@0.125 x=0 +b@0/2", "a@0.25 x=2"}));
    controller->CrossFadeInFixedTime("c", 0.5f, -1, 0.25f);
    controller->SetBool("on", true);
    // The new fade starts from a alone and b drops out without an exit message. With a at 0, the
    // shares 1/4, 2/4 and 3/4 of c give 4, 8 and 12. The any-state transition has been wanted
    // since the first of these frames, but has to wait until c has arrived.
    EXPECT_EQ(Record(8), (Lines{"a@0.375 x=4 +c@0.25/1", "a@0.375 x=8", "a@0.375 x=12", "c@0.625 x=16 -a", "c@0.75 x=16 +d@0/1",
                                "c@0.875 x=24", "d@0.25 x=32 -c", "d@0.375 x=32"}));
}

TEST_F(StateMachineTest, RequestsPlayRestartOrOnlySetTheTime)
{
    StartLayers({Layer({State("a"), State("b")})});
    controller->Play("b", -1, 0.5f);
    EXPECT_EQ(Record(1), Lines{"b@0.5 x=8 +b@0.5/2 -a"});
    controller->Play("b", -1, PlayableController::KeepPlaying);
    EXPECT_EQ(Record(1), Lines{"b@0.5625 x=8"});
    // Hash 0 stands for the current state, and a request for it with a time moves the time without
    // entering the state again: 0.5 of 2 seconds is 0.25.
    controller->PlayInFixedTime(0, -1, 0.5f);
    controller->Reset();  // leaves requests alone
    EXPECT_EQ(Record(1), Lines{"b@0.25 x=8"});
    // Without a waiting request, Reset starts the current state anew. It does not go back to a,
    // and b is entered without having been left.
    controller->Reset();
    EXPECT_EQ(Record(1), Lines{"b@0 x=8 +b@0/2"});
    for (const float noDuration : {-1.0f, NAN}) {
        controller->CrossFade("b", noDuration, 0);
        EXPECT_EQ(Record(1), Lines{"b@0 x=8 +b@0/2"}) << noDuration;
    }

    controller->SetSpeed(2);
    controller->CrossFade("a", 1, 0);  // b takes 1 second now, and the fade's own clock runs twice as fast too
    // The fade takes 1 / 2 = 0.5 seconds, four frames. State a weighs 1/4 and then 2/4, which
    // moves the hip from 8 to 6 and 4.
    EXPECT_EQ(Record(2), (Lines{"b@0.125 x=6 +a@0/0.5", "b@0.25 x=4"}));

    controller->Play("x", -1, 0), controller->Play(7, 0, 0), controller->Play("a", 1, 0);
    for (const char* text : {"Animator on body using controller test, state x could", "state(Hash) 7 could", "layer 1 is out"})
        EXPECT_EQ(log.Count(LogType::Warning, text), 1) << text;
}

// While the clip is missing, the machine stands still at the point where it would have started the
// fade. Without these waiting lines, the record has to equal that of a clip that was there,
// overshoot included.
TEST_F(StateMachineTest, AStateWhoseClipComesLateBehavesLikeOneWhoseClipWasThere)
{
    WriteClip("10004_late", 2, 8), WriteClip("10004_later", 2, 8);
    const auto run = [this](std::string_view clip, bool byRequest) {
        const char* toB = R"({"to": "b", "exitTime": 0.1875, "seconds": 0.5, "offset": 0.5})";
        StartLayers({Layer({State("a", byRequest ? "" : toB), State("b", "", clip)})});
        Frames(1);
        if (byRequest) controller->CrossFadeInFixedTime("b", 0.5f, 0, 1);
        loadsArrive = false;
        Lines lines = Record(4);
        loadsArrive = true;
        for (const std::string& line : Record(20)) lines.push_back(line);
        // The number of waiting frames depends on the load, so they are removed and merely noted.
        // In a run with the clip present the fade already shows in this frame, with x above 0, and
        // nothing is removed.
        const size_t waited = std::erase(lines, "a@0.25 x=0");
        lines.resize(8);
        return std::pair(lines, waited > 0);
    };
    EXPECT_EQ(run("late", false), std::pair(run("b", false).first, true));
    // Needs a file of its own, since the run before has already loaded the other one.
    EXPECT_EQ(run("later", true), std::pair(run("b", true).first, true));
}

TEST_F(StateMachineTest, ARequestReplacesOneWhoseClipIsStillOnItsWay)
{
    WriteClip("10004_tardy", 2, 8);
    StartLayers({Layer({State("a"), State("b", "", "tardy"), State("c")})});
    Frames(1);
    loadsArrive = false;
    controller->Play("b", 0, 0);
    Frames(1);
    controller->CrossFadeInFixedTime("c", 0.5f, 0, 0);
    Frames(1);
    loadsArrive = true;
    Lines lines;
    // State a stays current until the fade is over, so the loop also collects the waiting frames.
    // Their number is open, and just the last four lines are compared: c fades in from its start,
    // and b does not appear.
    for (int frame = 0; frame < 20 && Current() != "c"; ++frame) lines.push_back(Record(1)[0]);
    ASSERT_GE(lines.size(), 4u);
    EXPECT_EQ(Lines(lines.end() - 4, lines.end()),
              (Lines{"a@0.375 x=4 +c@0/1", "a@0.375 x=8", "a@0.375 x=12", "c@0.375 x=16 -a"}));
}

TEST_F(StateMachineTest, BlendTreesWeighTheirClipsWithoutAllocating)
{
    StartLayers({Layer({R"({"name": "a", "motion": {"blend": "f", "children": [{"at": 0, "clip": "10004_a"},
                            {"at": 1, "clip": "10004_b"}, {"at": 2, "clip": "10004_c"}]}})"}),
                 Layer({R"({"name": "empty", "transitions": [{"to": "d", "when": ["on"]}]})", State("d")})});
    // Values outside the range stick to the nearest end. At 0.25 the clips a and b weigh 0.75 and
    // 0.25, so the hip is at 2 and the length is 0.75 * 1 + 0.25 * 2 = 1.25. The second layer has
    // no motion and must not pull at the result.
    const float cases[][3] = {{-1, 0, 1}, {0.25f, 2, 1.25f}, {1.5f, 12, 1.5f}, {5, 16, 1}};
    for (const auto& [blend, x, length] : cases) {
        controller->SetFloat("f", blend);
        Frames(1);
        EXPECT_FLOAT_EQ(X(hip), x);
        EXPECT_FLOAT_EQ(controller->GetCurrentAnimatorStateInfo(0).length, length);
    }
    // Counts from here on, after the frames above have already run the same paths.
    const Allocations allocations;
    controller->UpdateGraph(Frame, 1);
    EXPECT_EQ(allocations.count(), 0u);
}

TEST_F(StateMachineTest, ALayerFadesInAndOutWithItsMotionAlsoAfterAnInterruption)
{
    StartLayers({Layer({State("a")}), Layer({R"({"name": "empty"})", State("c"), State("d")}, R"(, "weight": 0.5)"), Layer({})});
    const auto xs = [this](const char* state, int frames) {
        controller->CrossFadeInFixedTime(state, 0.25f, 1);
        std::vector<float> seen;
        for (int i = 0; i < frames; ++i) Frames(1), seen.push_back(X(hip));
        return seen;
    };
    // After one of two frames c weighs a half, and the layer's weight halves that again: 16 / 4 =
    // 4. Fading to d then starts from the empty state, not from the half-seen c: 32 / 4 = 8, then
    // 32 / 2 = 16.
    EXPECT_EQ(xs("c", 1), std::vector<float>{4});
    EXPECT_EQ(xs("d", 3), (std::vector<float>{8, 16, 16}));
    EXPECT_EQ(xs("empty", 1), std::vector<float>{8});
    Frames(2);
    EXPECT_EQ(controller->layerMixer.InputWeight(1), 0);
}

TEST_F(StateMachineTest, ABehaviourMayDestroyAndAddControllersDuringThePass)
{
    const std::string layer = Layer({State("a", R"({"to": "b", "when": ["!on"]})"), State("b")});
    StartLayers({layer, layer});
    PlayableGraph otherGraph, newGraph;
    // A copy, because the controller it comes from is destroyed before the new one is made from
    // it.
    const ControllerData data = controller->ctrlConstant;
    Held<PlayableController> other = ControllerUtil::InitPlayableWithCache(data, nullptr, otherGraph), added;
    // Runs in the middle of the manager's pass and removes the controller that is being evaluated,
    // one that is still listed, and adds a third. It clears itself first, since later entries into
    // b, also those of the new controller, must not repeat this.
    onEnter = [&] {
        onEnter = nullptr;
        ControllerUtil::DestroyPlayable(controller);
        ControllerUtil::DestroyPlayable(other);
        added = ControllerUtil::InitPlayableWithCache(data, nullptr, newGraph);
    };
    Frames(2);
    EXPECT_EQ(manager->controllerCount(), 1);
    EXPECT_TRUE(added->GetCurrentAnimatorStateInfo(1).IsName("b"));
    ControllerUtil::DestroyPlayable(added);
    // No clip may stay referenced, not even by the controller that was destroyed in the middle of
    // its evaluation.
    EXPECT_EQ(manager->animClipCache().aliveCount(), 0);
}
