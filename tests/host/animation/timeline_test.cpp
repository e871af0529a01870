/*
 * Plays timelines on a director in a test scene and compares the outcome with exact expectations.
 * Clips and mixers made from Teller write their callbacks into one shared string, so the order of
 * starts, plays, pauses and stops can be checked as plain text. A test builds tracks and clips
 * first, then advances with FrameLoop::Step or jumps with SetTime and Evaluate, and calls Heard to
 * read and empty the string. Other tests bind animators, run graphs inside graphs, and let hooks
 * stop, rebuild or destroy the director while it is calling them.
 */
#include "core/engine/pooled_copy.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/animation/timeline/timeline_tracks.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "support/animated_scene.h"
#include "support/captured_log.h"

using namespace host;

namespace
{

std::string heard;  // what behaviours were told, in order

// Reports its callbacks under its name. The two hooks run after the entry is written, so whatever
// a hook causes is told behind the callback that caused it.
struct Teller : PlayableBehaviour {
    std::string name;
    float volume = 0;
    // Off by default, since prepare and process come with each evaluation and would drown the
    // other entries.
    bool tellsFrames = false;
    Callback<void()> onPlay, onPause;

    static void Tell(const std::string& what) { heard += heard.empty() ? what : ' ' + what; }
    void OnGraphStart(Playable) override { Tell(name + ":start"); }
    void OnPlay(Playable, const FrameData&) override
    {
        Tell(name + ":play");
        onPlay();
    }
    void PrepareFrame(Playable, const FrameData&) override
    {
        if (tellsFrames) Tell(name + ":prepare");
    }
    void ProcessFrame(Playable, const FrameData&, Object* bound) override
    {
        if (tellsFrames) Tell(name + ":process" + (bound ? '(' + bound->GetName() + ')' : ""));
    }
    void OnPause(Playable, const FrameData&) override
    {
        Tell(name + ":pause");
        onPause();
    }
    void OnGraphStop(Playable) override { Tell(name + ":stop"); }
    void OnDestroyed(Playable) override { Tell(name + ":destroyed"); }
    static void Describe(TypeBuilder<Teller>& t)
    {
        t.Name("Test.Teller").Base<PlayableBehaviour>();
        // The name by which a clip's parameter curve finds the field.
        t.Saved("volume", &Teller::volume);
    }
};

struct TellerClip : ClipAsset {
    Teller prototype;
    // Kept so that a test can inspect the node made from this clip once the graph is built.
    Playable last;
    Playable CreatePlayable(PlayableGraph graph, GameObject&) override { return last = CreateScript(graph, prototype); }
};
// Names its mixer after the track, so in the expected strings T:play comes from a track and a:play
// from a clip.
struct TellerTrack : TimelineTrack {
    bool tellsFrames = false;
    Playable CreateMixer(PlayableGraph graph, GameObject&, int inputs) override
    {
        Teller mixer;
        mixer.name = name;
        mixer.tellsFrames = tellsFrames;
        // The mixer is filled in from the track at this moment, so a later change of tellsFrames
        // affects mixers made afterwards, not one that is already running.
        return CreateScript(graph, mixer, inputs);
    }
};
// Counts calls of OnStep, which animation events reach by the name given in Describe.
struct Walker : Component {
    int steps = 0;
    void OnStep() { ++steps; }
    static void Describe(TypeBuilder<Walker>& t)
    {
        t.Name("Test.Walker").Base<Component>();
        t.Method<Access::None>("OnStep", &Walker::OnStep);
    }
};
const Registered<Teller, Walker> registered;

struct TimelineTest : AnimatedScene {
    Ref<GameObject> stage = GameObject::Create("stage");
    Ref<TimelineDirector> director = stage->AddComponent<TimelineDirector>();
    Ref<TimelineAsset> timeline = Asset<TimelineAsset>();
    int stops = 0;

    TimelineTest()
    {
        heard.clear();
        director->asset = timeline;
        director->playOnStart = false;
        director->stopped.Add([this](TimelineDirector&) { ++stops; });
    }
    ~TimelineTest() override
    {
        // The stage goes first, and its director with it, while the tracks its graph was built
        // from still exist. The loop after it ends because DeleteTrack takes the front track out
        // of rootTracks.
        DestroyNow(stage.Get());
        while (!timeline->rootTracks.empty()) timeline->DeleteTrack(timeline->rootTracks.front().Get());
    }
    // Takes the end instead of the duration, so that neighbours can share a border, such as 0 to 1
    // and 1 to 2.
    Ref<TimelineClip> AddClip(const Ref<TimelineTrack>& track, std::string_view name, double start, double end)
    {
        const Ref<TimelineClip> clip = track->CreateClip<TellerClip>();
        clip->start = start;
        clip->duration = end - start;
        clip->asset.As<TellerClip>()->prototype.name = name;
        return clip;
    }
    // Reading also empties the string, so each comparison sees what was told since the last one.
    static std::string Heard() { return std::exchange(heard, {}); }
};

TEST_F(TimelineTest, TellsBehavioursOfTheirLifeInOrder)
{
    const Ref<TellerTrack> track = timeline->CreateTrack<TellerTrack>("T");
    AddClip(track, "a", 0, 1);
    AddClip(track, "b", 1, 2);

    // Play builds the graph, starts its nodes with the mixer before the clips, and lets the mixer
    // play. A clip waits for the first evaluation that finds it active.
    director->Play();
    EXPECT_EQ(Heard(), "T:start a:start b:start T:play");
    FrameLoop::Step(0.5f);
    EXPECT_EQ(Heard(), "a:play");
    EXPECT_EQ(director->time(), 0);  // the first evaluation shows the start
    FrameLoop::Step(0.5f);
    // The time stands at 0.5 now, and the step made during the pause must not move it.
    director->Pause();
    EXPECT_EQ(Heard(), "a:pause T:pause");
    FrameLoop::Step(0.5f);
    EXPECT_EQ(director->time(), 0.5);
    director->Play();
    EXPECT_EQ(Heard(), "T:play a:play");
    // The time reaches 1, where a gives way to b: a clip includes its start but not its end.
    FrameLoop::Step(0.5f);
    EXPECT_EQ(Heard(), "a:pause b:play");

    // The next step shows a time that was set without adding its own 0.5 seconds.
    director->SetTime(0.25);
    FrameLoop::Step(0.5f);
    EXPECT_EQ(director->time(), 0.25);  // exactly as written
    EXPECT_EQ(Heard(), "b:pause a:play");

    // The old graph is paused, stopped and destroyed in full before the new one starts. The new
    // clip does not play yet, as no evaluation has followed.
    director->RebuildGraph();
    EXPECT_EQ(Heard(), "T:pause a:pause T:stop a:stop b:stop T:destroyed a:destroyed b:destroyed T:start a:start b:start T:play");
    director->SetTime(1.5);
    FrameLoop::Step(0.5f);
    EXPECT_EQ(Heard(), "b:play");

    // 1.5 and 0.75 make 2.25, past the duration of 2, so the director stops, gives up its graph
    // and returns to 0.
    FrameLoop::Step(0.75f);  // the end
    EXPECT_EQ(Heard(), "T:pause b:pause T:stop a:stop b:stop T:destroyed a:destroyed b:destroyed");
    EXPECT_EQ(director->time(), 0);
    EXPECT_EQ(director->state(), PlayState::Stopped);
    EXPECT_FALSE(director->graph().IsValid());
    EXPECT_EQ(stops, 1);
    // Stopping a director that has already stopped must not raise the event again.
    director->Stop();
    EXPECT_EQ(stops, 1);
}

TEST_F(TimelineTest, BeginsByItselfForEachOwnerOfAPooledCopy)
{
    AddClip(timeline->CreateTrack<TellerTrack>("T"), "a", 0, 2);
    director->playOnStart = true;
    const Ref<GameObject> copy = Instantiate(stage.Get());
    Draxen::PooledCopy::Note(*copy);
    for (const char* owner : {"first", "next"}) {
        // Three steps show 0, 0.125 and 0.25, because the first evaluation adds nothing. The
        // second owner gets the same result only if the director begins afresh after being
        // shelved.
        for (int i = 0; i < 3; ++i) FrameLoop::Step(0.125f);
        EXPECT_EQ(copy->GetComponent<TimelineDirector>()->time(), 0.25) << owner;
        ASSERT_TRUE(Draxen::PooledCopy::Shelve(*copy, nullptr, true));
        FrameLoop::Step(0.125f);
        copy->SetActive(true);
    }
    DestroyNow(copy.Get());
}

TEST_F(TimelineTest, MakesTracksAgainAndAddsThemWhileItPlays)
{
    const Ref<TellerTrack> track = timeline->CreateTrack<TellerTrack>("T");
    const Ref<TimelineClip> clip = AddClip(track, "a", 0, 9);
    director->Play();
    FrameLoop::Step(0.1f);
    director->Pause();
    Heard();
    // The renewal waits for the next evaluation. That is why the new mixer is made with the
    // tellsFrames that is set after this call, and tells of prepare and process.
    director->RenewTrackOf(*clip->asset);
    track->tellsFrames = true;
    // The old nodes tell of no pause here, since Pause has paused them before.
    director->Evaluate();
    EXPECT_EQ(Heard(), "a:stop a:destroyed T:stop T:destroyed T:start a:start T:prepare T:process")
        << "nothing begins in a pause";
    track->tellsFrames = false;
    director->Play();

    const Ref<TellerTrack> late = timeline->CreateTrack<TellerTrack>("L");
    AddClip(late, "b", 0, 9);
    director->RenewTrack(*late);
    Heard();
    FrameLoop::Step(0.1f);
    // The four expected entries are 29 characters long, and what other nodes tell behind them does
    // not matter.
    EXPECT_EQ(Heard().substr(0, 29), "L:start b:start L:play b:play");
}

TEST_F(TimelineTest, BeginsByItselfOnlyWhenItComesWithItsTimeline)
{
    AddClip(timeline->CreateTrack<TellerTrack>("T"), "a", 0, 9);
    const Ref<GameObject> early = GameObject::Create("early"), late = GameObject::Create("late");
    early->SetActive(false);
    // The first director joins an inactive object and has its asset by the time that object is
    // activated. The second joins an active one and gets its asset afterwards, which does not
    // start it.
    const Ref<TimelineDirector> with = early->AddComponent<TimelineDirector>(), without = late->AddComponent<TimelineDirector>();
    with->asset = without->asset = timeline;
    early->SetActive(true);
    FrameLoop::Step(0.1f);
    EXPECT_EQ(with->state(), PlayState::Playing);
    EXPECT_EQ(without->state(), PlayState::Stopped);
    DestroyNow(early.Get());
    DestroyNow(late.Get());
}

TEST_F(TimelineTest, WhatBeginsAtTheEndOfATimelineLeavesNoGap)
{
    AddClip(timeline->CreateTrack<TellerTrack>("T"), "a", 0, 1);
    const Ref<TimelineDirector> next = GameObject::Create("next")->AddComponent<TimelineDirector>();
    next->asset = timeline;
    // The hook reads these two by reference, so the loop below decides in each round who follows
    // and whether it is paused at once.
    TimelineDirector* follower = director.Get();
    bool waits = false;
    director->stopped.Add([&](TimelineDirector&) {
        follower->Play();
        if (waits) follower->Pause();
    });
    director->Play();
    FrameLoop::Step(0.1f);
    // The first two rounds let the director follow itself, and the third starts another one. As
    // the follower already shows 0 in the step that ended the last run, the next step of 1 second
    // reaches the end again.
    for (TimelineDirector* const each : {director.Get(), director.Get(), next.Get()}) {
        follower = each;
        waits = each == next.Get();
        Heard();
        FrameLoop::Step(1);
        EXPECT_NE(Heard().ends_with("a:play"), waits) << "it shows in the same frame, unless it is paused at once";
        EXPECT_EQ(each->time(), 0);
    }
    // The fixture destroys the stage alone, so this object has to go here.
    DestroyNow(&next->gameObject());
}

TEST_F(TimelineTest, PreparesFromAboveAndProcessesFromBelow)
{
    const Ref<TellerTrack> first = timeline->CreateTrack<TellerTrack>("F"), second = timeline->CreateTrack<TellerTrack>("S");
    const Ref<TimelineTrack> muted = timeline->CreateTrack<TellerTrack>("M");
    first->tellsFrames = second->tellsFrames = true;
    muted->muted = true;
    AddClip(first, "a", 0, 1)->asset.As<TellerClip>()->prototype.tellsFrames = true;
    AddClip(muted, "m", 0, 1);
    director->Bind(first.Get(), body.Get());
    director->Play();
    Heard();
    FrameLoop::Step(0.1f);
    // F, its clip and S are all prepared before the first node is processed. The binding of F
    // reaches its clip too, S has none, and the clip of the muted track does not play.
    EXPECT_EQ(Heard(), "a:play F:prepare a:prepare S:prepare a:process(body) F:process(body) S:process");
}

TEST_F(TimelineTest, WeighsClipsAndWritesTheirParameters)
{
    const Ref<TellerTrack> track = timeline->CreateTrack<TellerTrack>("T");
    const Ref<TimelineClip> a = AddClip(track, "a", 0, 2), b = AddClip(track, "b", 1, 3);
    a->blendOut = b->blendIn = 1;
    a->easeIn = 0.5;
    b->clipIn = 10;
    b->timeScale = 2;
    b->parameters = {{"volume", AnimationCurve::Linear(10, 0, 12, 1)}};
    // At 0.25 a is halfway through its easeIn of 0.5. The clips overlap from 1 to 2, so at 1.25 b
    // has come in by a quarter and a keeps 0.75.
    for (const auto& [time, weightA, weightB] : {std::tuple(0.25, 0.5f, 0.0f), {1.25, 0.75f, 0.25f}, {2.5, 0.0f, 1.0f}}) {
        director->SetTime(time);
        director->Evaluate();
        // The root's input is the mixer of the track, whose inputs stand in the order in which the
        // clips were added.
        const Playable mixer = director->graph().Root(0).Input(0);
        EXPECT_FLOAT_EQ(mixer.InputWeight(0), weightA) << time;
        EXPECT_FLOAT_EQ(mixer.InputWeight(1), weightB) << time;
    }
    // b starts at its clipIn of 10 and runs at double speed: 10 + (1.5 - 1) * 2 is 11. Its curve
    // is read at this clip time, halfway between the keys at 10 and 12, so the volume is 0.5.
    director->SetTime(1.5);
    director->Evaluate();
    const Playable node = b->asset.As<TellerClip>()->last;
    EXPECT_EQ(node.time(), 11);
    EXPECT_EQ(director->graph().Root(0).Input(0).time(), 1.5);
    EXPECT_EQ(director->graph().Root(0).Input(0).duration(), 3);
    EXPECT_FLOAT_EQ(node.Behaviour<Teller>()->volume, 0.5f);
    // Evaluating by hand shows a time without beginning to play.
    EXPECT_EQ(director->state(), PlayState::Stopped);
}

TEST_F(TimelineTest, RunsAtTheSpeedOfItsRootAndEndsAsToldTo)
{
    AddClip(timeline->CreateTrack<TellerTrack>("T"), "a", 0, 2);
    director->endMode = EndMode::Loop;
    director->Play();
    FrameLoop::Step(0.5f);
    // At speed 3 a step of 0.5 moves the time by 1.5. The step after it would reach 3, which in a
    // timeline of 2 seconds loops round to 1.
    director->graph().Root(0).SetSpeed(3);
    FrameLoop::Step(0.5f);
    EXPECT_EQ(director->time(), 1.5);
    FrameLoop::Step(0.5f);
    EXPECT_EQ(director->time(), 1);
    director->endMode = EndMode::Hold;
    // 1 + 1.5 would be 2.5, but Hold keeps the time at the end while the director goes on playing.
    FrameLoop::Step(0.5f);
    EXPECT_EQ(director->time(), 2);
    EXPECT_EQ(director->state(), PlayState::Playing);
}

TEST_F(TimelineTest, SurvivesHooksThatEndIt)
{
    const Ref<TellerTrack> track = timeline->CreateTrack<TellerTrack>("T");
    const Ref<TimelineClip> a = AddClip(track, "a", 0, 1);
    Teller& teller = a->asset.As<TellerClip>()->prototype;
    // The hook runs inside the evaluation that begins the clip, so the graph is taken away while
    // it is still in use.
    teller.onPlay = [this] { director->Stop(); };
    director->Play();
    FrameLoop::Step(0.1f);
    EXPECT_EQ(stops, 1);
    EXPECT_EQ(director->time(), 0);

    // Interferes while the graph is being built. It either stops the director and throws, or has
    // the graph rebuilt and then returns a node for the graph it was first called with.
    struct Breaker : ClipAsset {
        Ref<TimelineDirector> director;
        bool rebuilds = false;
        Playable CreatePlayable(PlayableGraph graph, GameObject&) override
        {
            // The flag is cleared before the rebuild, because the rebuild asks this clip for a
            // playable again and would otherwise repeat without end. The inner call takes the
            // other way, stopping the director and throwing.
            if (std::exchange(rebuilds, false)) {
                director->RebuildGraph();
                return CreateMixer(graph, 0);
            }
            director->Stop();
            throw std::runtime_error("no content");
        }
    };
    const Ref<TimelineClip> broken = track->CreateClip<Breaker>();
    broken->asset.As<Breaker>()->director = director;
    {
        const CapturedLog log;
        director->Play();
        director->Evaluate();
        // The clip is asked for its playable by Play and again by Evaluate, so the exception is
        // logged twice.
        EXPECT_EQ(CapturedLog::Count(LogType::Exception, "no content"), 2);
        broken->asset.As<Breaker>()->rebuilds = true;
        // Leaves a track still to be built after the clip has replaced the graph in the middle of
        // building.
        timeline->CreateTrack<TellerTrack>("after");
        director->Play();
    }
    DestroyNow(broken.Get());

    teller.onPlay = [this] { director->RebuildGraph(); };
    director->Play();
    director->SetTime(0.5);
    FrameLoop::Step(0.1f);
    teller.onPlay = nullptr;
    teller.onPause = [this] { director->Pause(); };
    // This rebuild makes nodes with the new hook, and the step lets a begin. The second rebuild
    // then pauses a, whose hook pauses the director midway, and the new graph must not set it
    // playing again.
    director->RebuildGraph();
    FrameLoop::Step(0.1f);
    director->RebuildGraph();
    EXPECT_EQ(director->state(), PlayState::Paused);
    director->Play();

    teller.onPause = nullptr;
    // Destroys the object that carries the director while that director is evaluating.
    teller.onPlay = [this] { DestroyNow(stage.Get()); };
    director->RebuildGraph();
    FrameLoop::Step(0.1f);
    EXPECT_FALSE(stage);
}

TEST_F(TimelineTest, PlaysWhatLiesBelowATrackThatFails)
{
    struct Broken : TimelineTrack {
        Playable CreateMixer(PlayableGraph, GameObject&, int) override { throw std::runtime_error("no mixer"); }
    };
    const Ref<Broken> broken = timeline->CreateTrack<Broken>("B");
    // T lies below the broken track. The failure is logged once and costs that one mixer, while T
    // still starts and plays.
    AddClip(timeline->CreateTrack<TellerTrack>("T", broken.Get()), "a", 0, 1);
    const CapturedLog log;
    director->Play();
    EXPECT_EQ(Heard(), "T:start a:start T:play");
    EXPECT_EQ(CapturedLog::Count(LogType::Exception, "no mixer"), 1);
}

TEST_F(TimelineTest, PlacesTheAnimatorByTrackClipAndRootMotion)
{
    const auto dance = Move("hip", 0, 4);
    dance->SetCurve("", "Animator", "rootPosition.x", {{0, 0}, {1, 0}});
    dance->SetCurve("", "Animator", "rootPosition.y", {{0, 0}, {1, 0}});
    dance->SetCurve("", "Animator", "rootPosition.z", AnimationCurve::Linear(0, 0, 1, 2));
    const Ref<AnimationTrack> track = timeline->CreateTrack<AnimationTrack>("Animation");
    const Ref<TimelineClip> clip = track->CreateClip<AnimationClipAsset>();
    const auto played = clip->asset.As<AnimationClipAsset>();
    played->clip = dance;
    clip->duration = 1;
    track->offsetPosition = {10, 0, 0};
    played->position = {0, 0, 5};
    played->rotation = Quaternion::Euler(0, 90, 0);

    body->AddComponent<Animator>();
    director->Bind(track.Get(), body.Get());
    body->transform().SetParent(&stage->transform(), false);
    stage->transform().SetPosition({0, 100, 0});
    // Halfway, the dance has moved the root by 1 along z. The clip's turn of 90 degrees makes this
    // 1 along x, its position adds 5 in z, the track adds 10 in x and the parent 100 in y, which
    // gives (11, 100, 5).
    director->SetTime(0.5);
    director->Evaluate();
    EXPECT_EQ(body->transform().position(), Vector3(11, 100, 5));
    // The offsets apply to the root, so the hip is simply halfway from 0 to 4.
    EXPECT_FLOAT_EQ(X(hip), 2);
}

TEST_F(TimelineTest, LetsADanceBeginWhereTheOneBeforeEnded)
{
    const auto dance = Asset<AnimationClip>();
    // The dance begins away from its origin, so placing the second clip where the first ended is
    // not enough: its own starting point has to be cancelled out.
    dance->SetCurve("", "Animator", "rootPosition.x", AnimationCurve::Linear(0, 3, 1, 4));
    dance->SetCurve("", "Animator", "rootPosition.y", {{0, 0}, {1, 0}});
    dance->SetCurve("", "Animator", "rootPosition.z", AnimationCurve::Linear(0, 0, 1, 2));
    for (const auto& [axis, degrees] : {std::pair("x", 0.0f), {"y", 90.0f}, {"z", 0.0f}})
        dance->SetCurve("", "Animator", std::string("rootRotation.") + axis, AnimationCurve::Linear(0, 0, 1, degrees));

    Transform& dancer = body->transform();
    dancer.SetParent(&stage->transform(), false);
    stage->transform().SetPositionAndRotation({5, 0, 7}, Quaternion::Euler(0, 30, 0));
    const Ref<AnimationTrack> track = timeline->CreateTrack<AnimationTrack>("Animation");
    director->Bind(track.Get(), body->AddComponent<Animator>().Get());
    const auto add = [&](double start) {
        const Ref<TimelineClip> clip = track->CreateClip<AnimationClipAsset>();
        clip->asset.As<AnimationClipAsset>()->clip = dance;
        clip->start = start;
        clip->duration = 1;
        return clip;
    };
    const Ref<TimelineClip> first = add(0);
    first->duration += 0.2;
    // A moment before the dance ends, to get the pose that the second clip has to continue.
    director->SetTime(1 - 0.00001);
    director->Evaluate();
    const Matrix4 end = dancer.localToWorld();
    const Vector3 place = dancer.position(), direction = dancer.forward();

    const Ref<TimelineClip> second = add(1);
    // Moves the first clip out of the way during the evaluation, as it lasts until 1.2 and would
    // blend into the second. The rebuild lets the graph take in the clips as they are now.
    const auto showSecond = [&] {
        first->start += 100;
        director->RebuildGraph();
        director->SetTime(1.00001);
        director->Evaluate();
        first->start -= 100;
    };
    showSecond();
    // The dancer's matrix is above * offset * motion. While the second clip has no offset, motion
    // is above.Inverse() * dancer, and solving for the offset that leads to end gives this
    // product. In the stage's space the first dance ends near (4, 0, 2), turned by 90 degrees, and
    // the second begins near (3, 0, 0), so the clip's position becomes about (4, 0, 5).
    const Matrix4 above = stage->transform().localToWorld(), anchor = above.Inverse() * end * dancer.worldToLocal() * above;
    const auto played = second->asset.As<AnimationClipAsset>();
    played->position = anchor.TransformPoint({});
    // The forward direction describes the whole rotation here, because the dance and the stage
    // turn about y alone.
    played->rotation = Quaternion::LookRotation(anchor.TransformVector(Vector3::Forward));
    showSecond();
    EXPECT_LT(Vector3::Distance(dancer.position(), place), 0.001f);
    EXPECT_LT(Vector3::Distance(dancer.forward(), direction), 0.001f);
    // Rules out a match that comes from a dancer left standing at the stage's position.
    EXPECT_GT(Vector3::Distance(place, {5, 0, 7}), 1);
}

/// Animates by a graph of its own, which the timeline's clock drives.
struct Puppeteer : PlayableBehaviour {
    Ref<Animator> animator;
    Ref<AnimationClip> clip;
    PlayableGraph graph;
    // The clip time of the last frame, from which PrepareFrame works out the next step.
    float lastTime = 0;

    void OnPlay(Playable, const FrameData&) override
    {
        graph = PlayableGraph::Create();
        graph.SetTimeMode(GraphTime::Manual);
        Playable mixer = CreateMixer(graph, 2);
        mixer.Connect(0, CreateClip(graph, clip.Get()), 1);
        CreateAnimationOutput(graph, "output", animator.Get()).SetSource(mixer);
        // The smallest step above zero applies the first pose without visibly advancing the clip.
        graph.Evaluate(std::numeric_limits<float>::denorm_min());
    }
    void PrepareFrame(Playable node, const FrameData&) override
    {
        const float time = static_cast<float>(node.Input(0).time());
        // The inner graph is advanced by a difference, which is negative after a jump back: from
        // 0.7 to 0.3 it is -0.4.
        graph.Evaluate(time - std::exchange(lastTime, time));
    }
    void OnPause(Playable, const FrameData&) override { graph.Destroy(); }
};
struct PuppetTrack : TimelineTrack {
    Puppeteer prototype;
    Playable CreateMixer(PlayableGraph graph, GameObject&, int inputs) override { return CreateScript(graph, prototype, inputs); }
};

TEST_F(TimelineTest, AHookMayEndItsGraphAndBeginAnother)
{
    const Ref<TellerTrack> track = timeline->CreateTrack<TellerTrack>("T");
    PlayableGraph next;
    // Stop pauses the clip, whose hook destroys the very graph being stopped and creates another.
    // The rest of the stop must leave the new graph alone.
    AddClip(track, "a", 0, 2)->asset.As<TellerClip>()->prototype.onPause = [&] {
        director->graph().Destroy();
        next = PlayableGraph::Create();
    };
    director->Play();
    FrameLoop::Step(0.1f);
    director->Stop();
    EXPECT_TRUE(next.IsValid());
    next.Destroy();
}

TEST_F(TimelineTest, LetsMixersDriveGraphsOfTheirOwn)
{
    const Ref<PuppetTrack> track = timeline->CreateTrack<PuppetTrack>("Puppet");
    track->prototype.animator = body->AddComponent<Animator>();
    track->prototype.clip = Move("hip", 5, 15);
    // The hip moves by 10 a second from 5. With a clipIn of 0.2 the first frame shows 7, the next
    // one 12, and the jump to 0.1 shows clip time 0.3, which is 8.
    AddClip(track, "a", 0, 2)->clipIn = 0.2;
    director->Play();
    EXPECT_FLOAT_EQ(X(hip), 5);  // at once
    FrameLoop::Step(0.1f);
    EXPECT_FLOAT_EQ(X(hip), 7);
    FrameLoop::Step(0.5f);
    EXPECT_FLOAT_EQ(X(hip), 12);
    director->SetTime(0.1);
    FrameLoop::Step(0.1f);
    EXPECT_FLOAT_EQ(X(hip), 8);
    director->Stop();
    EXPECT_FLOAT_EQ(X(hip), 8);
}

TEST_F(TimelineTest, FinishesAnimationsThatEndBetweenTwoFrames)
{
    const Ref<AnimationTrack> track = timeline->CreateTrack<AnimationTrack>("Animation");
    const auto clip = Move("hip", 0, 10);
    clip->AddEvent({0.9f, "OnStep"});
    clip->AddEvent({1, "OnStep"});
    const Ref<TimelineClip> played = track->CreateClip<AnimationClipAsset>();
    played->asset.As<AnimationClipAsset>()->clip = clip;
    played->duration = 1;
    // Keeps the timeline going until 3, well past the end of the animation at 1.
    AddClip(timeline->CreateTrack<TellerTrack>("T"), "a", 0, 3);
    const Ref<Walker> walker = body->AddComponent<Walker>();
    director->Bind(track.Get(), body->AddComponent<Animator>().Get());
    director->Play();
    // These steps show 0, 0.4 and 0.8, and the one after the renewal lands on 1.2. No frame meets
    // the events at 0.9 and 1 or the final pose, yet they must not be lost.
    for (int i = 0; i < 3; ++i) FrameLoop::Step(0.4f);
    director->RenewTrack(*track);  // even so
    FrameLoop::Step(0.4f);
    EXPECT_FLOAT_EQ(X(hip), 10);
    EXPECT_EQ(walker->steps, 2);
    played->start = 2;  // then it ends with the timeline
    director->endMode = EndMode::Hold;
    // The clip now runs from 2 to 3. A step from 2.8 to the end brings both events again, and the
    // last step, held at 3, must not repeat them.
    for (int i = 0; i < 6; ++i) FrameLoop::Step(0.4f);
    EXPECT_EQ(walker->steps, 4);
}

TEST_F(TimelineTest, LeavesADoorOpenThatNothingElseMoves)
{
    const Ref<GameObject> doors[] = {Add("left", body), Add("right", body)};
    body->AddComponent<Animator>();
    for (const Ref<GameObject>& door : doors) {
        const Ref<AnimationTrack> track = timeline->CreateTrack<AnimationTrack>("Animation");
        const Ref<TimelineClip> clip = track->CreateClip<AnimationClipAsset>();
        clip->asset.As<AnimationClipAsset>()->clip = Move(door->name, 0, 3);
        clip->duration = 1;
        director->Bind(track.Get(), body.Get());
        director->Play();
        for (int i = 0; i < 8; ++i) FrameLoop::Step(0.25f);
        timeline->DeleteTrack(track.Get());
    }
    EXPECT_EQ(stops, 2);
    // The second run animates the right door alone, and the left one must keep what the first run
    // gave it.
    for (const Ref<GameObject>& door : doors) EXPECT_FLOAT_EQ(X(door), 3) << door->name;
}

TEST_F(TimelineTest, SharesTracksWithItsCopies)
{
    const Ref<TellerTrack> track = timeline->CreateTrack<TellerTrack>("T");
    AddClip(track, "a", 0, 3);
    // The copy refers to the same track objects but keeps a list of its own, so the group added
    // below does not appear in the original.
    const Ref<TimelineAsset> copy = Instantiate(timeline.Get());
    const Ref<GroupTrack> group = copy->CreateTrack<GroupTrack>("G");
    EXPECT_EQ(copy->rootTracks[0], track);
    EXPECT_EQ(timeline->rootTracks.size(), 1u);
    EXPECT_EQ(copy->outputTracks().size(), 1u);
    EXPECT_EQ(copy->duration(), 3);
    copy->DeleteTrack(group.Get());
    DestroyNow(copy.Get());
    EXPECT_TRUE(track);
}

// Tells when control begins and ends and which time it is given, cut to three characters, so that
// 0.500000 reads 0.5. Being disabled is counted apart from that.
struct Clockwork : Component, TimeControl {
    int vanished = 0;
    void OnDisable() override { ++vanished; }
    void OnControlStart() override { Teller::Tell("wound"); }
    void SetTime(double time) override { Teller::Tell(std::to_string(time).substr(0, 3)); }
    void OnControlStop() override { Teller::Tell("still"); }
};

// Puts three effects under one mixer. The target is resolved twice, as the component whose time is
// controlled and as the object to activate, while source is the template for an instance that is
// remembered in shown.
struct EffectClip : ClipAsset {
    ExposedRef target;
    Ref<GameObject> source, shown;
    Playable CreatePlayable(PlayableGraph graph, GameObject&) override
    {
        Playable node = CreateMixer(graph, 3);
        const auto control = target.Resolve<TimeControl>(graph);
        node.Connect(0, CreateTimeControl(graph, control), 1);
        node.Connect(1, CreateActivation(graph, target.Resolve<GameObject>(graph).Get(), PostPlayback::Revert), 1);
        node.Connect(2, TemplateInstance::Create(graph, *source, nullptr), 1);
        shown = node.Input(2).Behaviour<TemplateInstance>()->instance;
        return node;
    }
};

TEST_F(TimelineTest, ShowsThingsWhileTheirClipPlays)
{
    const Ref<TimelineClip> clip = timeline->CreateTrack<TimelineTrack>("Effects")->CreateClip<EffectClip>();
    const auto effect = clip->asset.As<EffectClip>();
    clip->start = 1;
    clip->duration = 1;
    effect->target.name = "clock";
    effect->source = hand;
    const Ref<Clockwork> clock = body->AddComponent<Clockwork>();
    director->SetReference("clock", body.Get());

    // Building the graph already creates the instance, but the clip starts at 1, so both objects
    // are hidden at first.
    director->Play();
    ASSERT_TRUE(effect->shown);
    EXPECT_FALSE(effect->shown->activeSelf());
    EXPECT_FALSE(body->activeSelf());  // nor is what it controls
    director->SetTime(1.5);
    FrameLoop::Step(0.1f);
    EXPECT_EQ(Heard(), "wound 0.5");
    director->Pause();
    EXPECT_EQ(Heard(), "still");
    EXPECT_TRUE(effect->shown->activeSelf());  // the picture stands still
    EXPECT_TRUE(body->activeSelf());
    director->SetTime(0.5);
    director->Evaluate();
    EXPECT_FALSE(effect->shown->activeSelf());
    EXPECT_FALSE(body->activeSelf());
    director->SetTime(1.5);
    director->Evaluate();
    // Counted while the clip shows the object, so the comparison after Stop reveals whether it was
    // switched off and on again in between.
    const int vanished = clock->vanished;
    director->Stop();
    EXPECT_TRUE(body->activeSelf());
    EXPECT_EQ(clock->vanished, vanished);  // it begins nothing again
    FrameLoop::Step(0.1f);
    EXPECT_FALSE(effect->shown);
}

}
