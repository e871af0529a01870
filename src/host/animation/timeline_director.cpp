/*
 * Runs a timeline on a component. `Play` builds a graph with one mixer for each track below a
 * common root and begins it; each frame `UpdateAll` lets the playing directors advance their time,
 * and `Show` brings clips, poses and mixers to that time. Behaviours and hooks called on the way
 * may stop, rebuild or replay the same director. Methods therefore hold the plan in a local
 * pointer and compare it with the member after such calls, giving up when the two differ. The
 * static list `running` holds the directors that have turns.
 */
#include "host/animation/timeline_director.h"

#include "host/animation/animation_clip.h"
#include "host/animation/animation_order.h"
#include "host/animation/animator.h"
#include "host/animation/graph_nodes.h"
#include "host/animation/timeline_tracks.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/object/member_path.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"

namespace host
{

/// The graph of one playing, and which node stands for what. Hooks may end it: whoever calls them holds it and looks again.
struct TimelineDirector::Plan {
    // One entry for each clip of the track, in the same order, so the index is also the mixer
    // input. `node` stays `None` when the clip has made nothing.
    struct Clip {
        Ref<TimelineClip> clip;
        uint32_t node = GraphNodes::None;
        std::vector<MemberPath> parameters;  // of the clip, in their order
        // Whether `Show` has begun the clip and not yet ended it. Comparing this with `Covers`
        // tells which clips begin or end in a step.
        bool isActive = false;
    };
    struct Track {
        Ref<TimelineTrack> track;
        uint32_t mixer;
        // An index and not a pointer, because `bindings` may grow while the graph lives. Entries
        // are only appended, so it stays right.
        size_t binding;  // its place among the director's
        std::vector<Clip> clips;
        bool isAnimation = false;
        GraphNodes::Output output;
    };

    std::shared_ptr<GraphNodes> nodes = GraphNodes::Create();
    // Its initialiser uses `nodes`, which must stay declared before it.
    uint32_t root = nodes->Add(GraphNodes::Node::Kind::Mixer, 0);
    std::vector<Track> tracks;
    bool hasBegun = false;

    /// Whether the clip shows at this time. One that ends with the timeline still does at its very end.
    static bool Covers(const Clip& clip, double time, double length)
    {
        if (!clip.clip || clip.node == GraphNodes::None || time < clip.clip->start) return false;
        // A clip from 2 to 5 covers 2 and 4.99. It covers 5 only if the timeline is 5 long; in one
        // of 8, a clip that begins at 5 takes over without overlap.
        return time < clip.clip->end() || (time == length && clip.clip->end() == length);
    }
    void AddClip(Track& track, const Ref<TimelineClip>& clip, GameObject& owner) const;
    void SetPlaying(const Clip& clip, bool playing) const
    {
        nodes->Each(clip.node, [&](uint32_t node) { nodes->SetPlaying(node, playing); });
    }
    void Place(Clip& clip, double from, double to) const;
    void PlaceMixer(Track& track, double time, double length) const;
    void WritePose(Track& track, Ref<Object> bound) const;
    void FinishAnimation(Track& track, const Clip& ending, double from, Ref<Object> bound) const;
};

TimelineDirector::~TimelineDirector() = default;

// ---- building

void TimelineDirector::Build()
{
    EndGraph();  // one that a closing hook may have built
    const auto made = std::make_shared<Plan>();
    made->nodes->director = this;
    graph_ = made->nodes->handle();
    // Set before any track is built, so that a `Stop` called from a clip finds this plan and ends
    // it, and the loops below notice.
    plan = made;
    const GraphNodes::Busy keep(*made->nodes);
    if (asset) BuildTracks(*made, asset->rootTracks);
    if (plan != made) made->nodes->End();  // a clip has stopped or rebuilt everything meanwhile
}

void TimelineDirector::BuildTracks(Plan& made, const std::vector<Ref<TimelineTrack>>& tracks)
{
    for (size_t i = 0; i < tracks.size() && plan.get() == &made; ++i) {
        const Ref<TimelineTrack> track = tracks[i];
        // This skips the children as well, so muting a group leaves out everything in it.
        if (!track || track->muted) continue;
        // A group has no mixer of its own. Its children's mixers go directly below the root, in
        // depth-first order.
        if (track->hasOutput()) BuildTrack(made, track);
        BuildTracks(made, track->children);
    }
}

void TimelineDirector::BuildTrack(Plan& made, const Ref<TimelineTrack>& track)
{
    GraphNodes& nodes = *made.nodes;
    // An unbound track gets an entry too, so `Show` can index `bindings` without a check.
    const size_t binding = PlaceFor(track.Get());
    // A copy, since code of the track or its clips may change the list while it is walked, and the
    // mixer has been given this count.
    const auto clips = track->clips;
    Playable mixer;
    Log::Guard([&] { mixer = track->CreateMixer(graph_, gameObject(), static_cast<int>(clips.size())); });
    const uint32_t node = nodes.Place(mixer);
    if (node == GraphNodes::None) return;

    Plan::Track entry{track, node, binding, {}, track.As<AnimationTrack>() != nullptr, {}};
    for (size_t i = 0; i < clips.size() && plan.get() == &made; ++i) made.AddClip(entry, clips[i], gameObject());
    nodes.At(node).duration = track->end();
    const int place = static_cast<int>(made.tracks.size());
    // The root grows only for tracks that have a mixer, so inputs and `tracks` share their
    // numbering. If the second of three makes none, the third becomes input 1.
    nodes.SetInputCount(made.root, place + 1);
    nodes.Connect(made.root, place, mixer);
    nodes.At(made.root).inputs.back().weight = 1;
    entry.output = {nodes.At(node).id, mixer, nullptr, true};
    made.tracks.push_back(std::move(entry));
}

void TimelineDirector::Plan::AddClip(Track& track, const Ref<TimelineClip>& clip, GameObject& owner) const
{
    const int input = static_cast<int>(track.clips.size());
    // Added before anything can fail, so that a clip without a node still takes up its input and
    // those after it keep theirs.
    Clip& entry = track.clips.emplace_back();
    entry.clip = clip;
    if (!clip || !clip->asset) return;
    Playable node;
    Log::Guard([&] { node = clip->asset->CreatePlayable(nodes->handle(), owner); });
    if (!nodes->Connect(track.mixer, input, node)) return;
    entry.node = nodes->Place(node);
    node.SetDuration(clip->duration);
    const auto* behaviour = node.Behaviour<PlayableBehaviour>();
    // An empty path stands in when there is no behaviour, which keeps the paths in step with the
    // clip's parameters.
    for (const ClipParameter& parameter : clip->parameters)
        entry.parameters.push_back(behaviour ? TypeOf(behaviour)->Path(parameter.member) : MemberPath());
}

void TimelineDirector::EndGraph()
{
    // The member is cleared before the nodes end. A hook that calls `Play` meanwhile builds a new
    // graph, and one that calls `Stop` finds nothing left to end.
    const std::shared_ptr<Plan> old = std::exchange(plan, nullptr);
    if (old) old->nodes->End();
}

void TimelineDirector::RebuildGraph()
{
    // The speed lives in the root node and would be lost with the old graph. Without a valid root
    // it counts as 1.
    const double speed = graph_.Root(0).IsValid() ? graph_.Root(0).speed() : 1;
    EndGraph();
    Build();
    graph_.Root(0).SetSpeed(speed);
    // In the other states the new graph waits until `Play` or `Evaluate` begins it.
    if (state_ == PlayState::Playing) Begin();
}

// ---- playing

void TimelineDirector::Start()
{
    if (playOnStart && asset) Play();
}

void TimelineDirector::OnDestroy()
{
    Stop();
}

void TimelineDirector::Join()
{
    const Ref<TimelineDirector> self = this;
    // A director that was paused is still in the list and keeps its place in the order.
    if (std::find(running.begin(), running.end(), self) == running.end()) running.push_back(self);
}

void TimelineDirector::SetTime(double time)
{
    time_ = time;
    isTimeSet = true;
}

/// Behaviours read the weights and times of their clips as soon as they hear of anything.
void TimelineDirector::Begin()
{
    const std::shared_ptr<Plan> now = plan;
    // Each plan begins once. The flag is set before any hook runs, so a nested call returns here.
    if (!now || std::exchange(now->hasBegun, true)) return;
    GraphNodes& nodes = *now->nodes;
    const GraphNodes::Busy keep(nodes);
    nodes.isPlaying = state_ == PlayState::Playing;
    const double length = duration();
    for (Plan::Track& track : now->tracks) {
        for (Plan::Clip& clip : track.clips) {
            // From and to are the same, so the first placing spans no time and cannot count as
            // reaching a clip's end.
            if (Plan::Covers(clip, time_, length)) now->Place(clip, time_, time_);
        }
        now->PlaceMixer(track, time_, length);
    }
    nodes.StartGraph();
    // Only the mixers start here. The clips are still inactive and are begun by the first `Show`.
    for (size_t i = 0; i < now->tracks.size() && plan == now; ++i) nodes.SetPlaying(now->tracks[i].mixer, true);
}

void TimelineDirector::Play()
{
    if (state_ == PlayState::Playing) return;
    const bool resumes = state_ == PlayState::Paused;
    state_ = PlayState::Playing;
    Join();
    // Makes the first `Advance` show the starting time itself: a fresh start with a step of 0.02
    // shows 0 and then 0.02. A resumed one goes on with its next step at once.
    if (!resumes) isTimeSet = true;
    if (!plan) Build();
    const std::shared_ptr<Plan> now = plan;
    // A plan that has already begun comes from a pause or from an `Evaluate` while stopped. Its
    // nodes need only be set playing again.
    if (!now || !now->hasBegun) {
        Begin();
        return;
    }
    now->nodes->isPlaying = true;
    const GraphNodes::Busy keep(*now->nodes);
    for (Plan::Track& track : now->tracks) {
        now->nodes->SetPlaying(track.mixer, true);
        for (const Plan::Clip& clip : track.clips) {
            // Inactive clips are left to `Show`, which sets them playing when their time comes.
            if (clip.isActive) now->SetPlaying(clip, true);
        }
        // A hook may have paused, stopped or rebuilt the director, and the remaining tracks must
        // then not be set playing.
        if (plan != now || state_ != PlayState::Playing) return;
    }
}

void TimelineDirector::Pause()
{
    if (state_ != PlayState::Playing) return;
    // Changed before any node is told, so hooks see the new state, and the check in the loop can
    // tell if one of them resumes.
    state_ = PlayState::Paused;
    const std::shared_ptr<Plan> now = plan;
    if (!now) return;  // between two graphs
    const GraphNodes::Busy keep(*now->nodes);
    now->nodes->isPlaying = false;
    for (Plan::Track& track : now->tracks) {
        for (const Plan::Clip& clip : track.clips) {
            // The clips keep `isActive`, so `Play` can resume them and `Show` does not begin them
            // a second time.
            if (clip.isActive) now->nodes->Each(clip.node, [&](uint32_t node) { now->nodes->Pause(node); });
        }
        now->nodes->Pause(track.mixer);
        if (plan != now || state_ != PlayState::Paused) return;
    }
}

void TimelineDirector::Stop()
{
    // Set first, so that hooks run by the ending graph already see the director stopped and may
    // start it again. A second `Stop` finds it stopped and does not raise the event.
    const bool wasPlaying = std::exchange(state_, PlayState::Stopped) != PlayState::Stopped;
    std::erase(running, Ref<TimelineDirector>(this));
    isTimeSet = isDeferred = false;
    EndGraph();
    if (state_ != PlayState::Stopped) return;  // a hook has begun anew
    time_ = 0;
    // Raised last, when graph and time are already reset, so that a listener can call `Play` at
    // once.
    if (wasPlaying) Log::Raise(stopped, *this);
}

void TimelineDirector::Evaluate()
{
    // Cleared before anything runs, so that a time set by a hook during this evaluation still
    // holds for the next one.
    isTimeSet = isDeferred = false;
    if (!plan) Build();
    Begin();
    // Building or beginning may have run a hook that stopped the director, and `Show` needs a
    // plan.
    if (plan) Show(time_, time_, 0);
}

void TimelineDirector::Advance(double seconds)
{
    if (!plan || !plan->hasBegun || state_ != PlayState::Playing) {
        // Here the seconds count as they are, without the root's speed, and the end mode is not
        // applied. A time that has been set is shown unchanged.
        if (!isTimeSet) time_ += seconds;
        Evaluate();
        return;
    }
    const double from = time_, step = seconds * graph_.Root(0).speed(), length = duration();
    // A time that has been set replaces this step: after `SetTime(3)` and steps of 0.02, the
    // frames show 3 and then 3.02.
    const bool isSeek = std::exchange(isTimeSet, false);
    isDeferred = false;
    double to = isSeek ? time_ : time_ + step;
    // Playing backwards never counts as reaching the end, so it can start from there: at length 5,
    // a step of -0.1 leads from 5 to 4.9.
    const bool ends = to >= length && step >= 0;
    // With length 5, a step of 0.3 from 4.9 leads to 5.2 and wraps to 0.2. A length of 0 would
    // make `fmod` return NaN, so it takes the branch below.
    if (ends && endMode == EndMode::Loop && length > 0)
        to = std::fmod(to, length);
    else if (ends)
        to = length;
    time_ = to;
    // After a seek, a wrap or a backward step the frame starts where it ends, at 0.2 in the wrap
    // above, because clocks are placed from an earlier time to a later one.
    const bool isWhole = Show(to, isSeek || to < from ? to : from, static_cast<float>(step));
    // Stops only if no hook has replaced the graph, changed the state or set a new time. With
    // `Hold` the state stays `Playing`, and later frames show the end again.
    if (isWhole && ends && endMode == EndMode::Stop && state_ == PlayState::Playing && !isTimeSet) Stop();
}

void TimelineDirector::UpdateAll()
{
    static std::vector<Ref<TimelineDirector>>& turns = *new std::vector<Ref<TimelineDirector>>;
    // Walks a copy, because hooks that call `Play` or `Stop` change `running`. A director that
    // joins during this update has its first turn in the next.
    turns = running;
    for (const Ref<TimelineDirector>& director : turns) {
        if (!director || !director->IsActiveAndEnabled()) continue;
        if (director->state_ == PlayState::Playing && director->timeMode == DirectorTime::GameTime)
            director->Advance(Time::deltaTime);
        else if (director->isDeferred)
            director->Evaluate();
    }
    // Paused directors stay listed; only stopped or vanished ones go.
    std::erase_if(running, [](const Ref<TimelineDirector>& d) { return !d || d->state_ == PlayState::Stopped; });
}

// ---- one evaluation

/// Sets the clocks of the clip's nodes, which have come from the time `from` of the timeline.
void TimelineDirector::Plan::Place(Clip& clip, double from, double to) const
{
    // Clamped to the clip's start, so a clip that begins within the step does not get a previous
    // time from before it.
    const double before = clip.clip->LocalTime(std::max(from, clip.clip->start)), now = clip.clip->LocalTime(to);
    // With an end at 5, a step from 4.9 to 5 reaches it, but one from 5 to 5 does not, so the end
    // is passed once.
    const bool ends = from < clip.clip->end() && to >= clip.clip->end();
    nodes->Each(clip.node, [&](uint32_t node) {
        GraphNodes::Node& n = nodes->At(node);
        n.previousTime = before;
        n.time = now;
        if (ends && n.clip && !n.clip->Loops()) n.time = std::nextafter(now, now + 1);  // past an event at the very end
    });
    PlayableBehaviour* const behaviour = nodes->At(clip.node).behaviour.Get();
    for (size_t i = 0; behaviour && i < clip.parameters.size() && i < clip.clip->parameters.size(); ++i) {
        const float value = clip.clip->parameters[i].curve.Evaluate(static_cast<float>(now));
        // A curve yields a single float, so members made of more than one are left alone.
        if (clip.parameters[i].floatCount() == 1) clip.parameters[i].SetFloats(behaviour, &value);
    }
}

/// Mixers have the clock of the timeline. Their inputs get the weights of the clips.
void TimelineDirector::Plan::PlaceMixer(Track& track, double time, double length) const
{
    nodes->At(track.mixer).time = time;
    auto& inputs = nodes->At(track.mixer).inputs;
    for (size_t i = 0; i < track.clips.size() && i < inputs.size(); ++i) {
        const Clip& clip = track.clips[i];
        if (!Covers(clip, time, length)) {
            // Clips that do not show still hold an input, which must not keep the weight of an
            // earlier frame.
            inputs[i].weight = 0;
            continue;
        }
        const auto caps = clip.clip->asset ? clip.clip->asset->Caps() : std::nullopt;
        // Without caps an asset counts as blending. With caps that lack the bit, the clip has
        // weight 1 throughout.
        const bool blends = !caps || (caps->bits & ClipCaps::Blending);
        inputs[i].weight = blends ? clip.clip->WeightAt(time) : 1;
    }
}

void TimelineDirector::Plan::WritePose(Track& track, Ref<Object> bound) const
{
    const auto animation = track.track.As<AnimationTrack>();
    if (!animation) return;
    // Looked up each time a pose is written, so a new binding takes effect without rebuilding the
    // graph.
    track.output.animator = AnimationTrack::AnimatorOf(bound);
    const RootPlace offset{animation->offsetPosition, animation->offsetRotation};
    for (const Clip& clip : track.clips) {
        const auto played = clip.isActive && clip.clip ? clip.clip->asset.As<AnimationClipAsset>() : nullptr;
        if (played) nodes->At(clip.node).rootOffset = offset * RootPlace{played->position, played->rotation};
    }
    nodes->RaiseEvents(track.output);
    nodes->WritePose(track.output);
}

/// An animation mostly ends between two frames. Its last pose and its last events count all the same.
void TimelineDirector::Plan::FinishAnimation(Track& track, const Clip& ending, double from, Ref<Object> bound) const
{
    for (Clip& clip : track.clips) {
        // The other clips stay at `from`. Their whole step is still to come, when `Show` places
        // them again.
        if (clip.isActive && clip.clip) Place(clip, from, &clip == &ending ? clip.clip->end() : from);
    }
    WritePose(track, bound);
}

/// False when a hook has ended the graph meanwhile.
bool TimelineDirector::Show(double time, double from, float deltaTime)
{
    // Callers make sure that there is a plan. The local pointer keeps it alive even if a hook ends
    // the graph.
    const std::shared_ptr<Plan> now = plan;
    GraphNodes& nodes = *now->nodes;
    const GraphNodes::Busy keep(nodes);
    const double length = duration();
    nodes.At(now->root).time = time;

    // All endings, over all tracks, come before any beginning. Where one clip ends at 5 and
    // another begins there, the first hears of its end before the second starts.
    for (Plan::Track& track : now->tracks) {
        for (Plan::Clip& clip : track.clips) {
            if (!clip.isActive || Plan::Covers(clip, time, length)) continue;
            // Holds for a step from 4.9 to 5.1 over an end at 5. A seek has `from` equal to `time`
            // and so never passes an end.
            if (track.isAnimation && clip.clip && from < clip.clip->end() && time >= clip.clip->end())
                now->FinishAnimation(track, clip, from, bindings[track.binding].object);
            // Cleared before the behaviours hear of it, so a nested evaluation does not end the
            // clip again.
            clip.isActive = false;
            now->SetPlaying(clip, false);
            if (plan != now) return false;
        }
    }
    for (Plan::Track& track : now->tracks) {
        for (Plan::Clip& clip : track.clips) {
            if (clip.isActive || !Plan::Covers(clip, time, length)) continue;
            clip.isActive = true;
            // Placed before it is set playing, so its behaviours read the right time as soon as
            // they begin.
            now->Place(clip, from, time);
            now->SetPlaying(clip, true);
            if (plan != now) return false;
        }
    }
    for (Plan::Track& track : now->tracks) {
        for (Plan::Clip& clip : track.clips) {
            // Places the clips that go on from the last frame, and again those that
            // `FinishAnimation` has held back at `from`.
            if (clip.isActive && clip.clip) now->Place(clip, from, time);
        }
        now->PlaceMixer(track, time, length);
    }

    nodes.Prepare(now->root, {deltaTime, 1});
    if (plan != now) return false;
    for (Plan::Track& track : now->tracks) {
        if (track.isAnimation) now->WritePose(track, bindings[track.binding].object);
    }
    // Goes by index and looks the binding up anew each time, since a behaviour may bind something
    // and so move the list's storage.
    for (size_t i = 0; i < now->tracks.size() && plan == now; ++i)
        nodes.Process(now->tracks[i].mixer, {deltaTime, 1}, bindings[now->tracks[i].binding].object.Get());
    return plan == now;
}

// ---- what it refers to

size_t TimelineDirector::PlaceOf(const TimelineTrack* track) const
{
    size_t place = 0;
    while (place < bindings.size() && bindings[place].track.Get() != track) ++place;
    // A track that is not listed yields the size of the list, which callers take as not found.
    return place;
}

size_t TimelineDirector::PlaceFor(TimelineTrack* track)
{
    const size_t place = PlaceOf(track);
    if (place == bindings.size()) bindings.push_back({track, nullptr});
    return place;
}

void TimelineDirector::Bind(TimelineTrack* track, Object* object)
{
    if (track) bindings[PlaceFor(track)].object = object;
}

Ref<Object> TimelineDirector::Binding(const TimelineTrack* track) const
{
    // Null is not searched for, as it would match an entry whose track reference is empty.
    const size_t place = track ? PlaceOf(track) : bindings.size();
    return place < bindings.size() ? bindings[place].object : nullptr;
}

void TimelineDirector::SetReference(std::string_view name, Object* object)
{
    for (NamedReference& named : references) {
        if (named.name != name) continue;
        // Setting null keeps the entry: the name is still found, with no object behind it.
        named.object = object;
        return;
    }
    references.push_back({std::string(name), object});
}

Ref<Object> TimelineDirector::Reference(std::string_view name, bool& found) const
{
    for (const NamedReference& named : references) {
        // `found` tells a name that was set to nothing from one that was never set, as both return
        // null.
        if (named.name == name) return found = true, named.object;
    }
    return found = false, nullptr;
}

void NamedReference::Describe(TypeBuilder<NamedReference>& t)
{
    t.Name("Host.TimelineReference");
    t.Saved("name", &NamedReference::name);
    t.Saved("object", &NamedReference::object);
}

void BoundTrack::Describe(TypeBuilder<BoundTrack>& t)
{
    t.Name("Host.TimelineBinding");
    t.Saved("track", &BoundTrack::track);
    t.Saved("object", &BoundTrack::object);
}

void TimelineDirector::Describe(TypeBuilder<TimelineDirector>& t)
{
    t.Name("Host.TimelineDirector").Base<Component>();
    t.Saved("asset", &TimelineDirector::asset);
    t.Saved("playOnStart", &TimelineDirector::playOnStart);
    t.Saved("endMode", &TimelineDirector::endMode);
    t.Saved("timeMode", &TimelineDirector::timeMode);
    t.Saved<Access::None>("bindings", &TimelineDirector::bindings);
    t.Saved<Access::None>("references", &TimelineDirector::references);
    t.Property("time", &TimelineDirector::time, &TimelineDirector::SetTime);
    t.Property("duration", &TimelineDirector::duration, nullptr);
    t.Method("Play", &TimelineDirector::Play);
    t.Method("Pause", &TimelineDirector::Pause);
    t.Method("Stop", &TimelineDirector::Stop);
    t.Method("Evaluate", &TimelineDirector::Evaluate);
}

static const Registered<NamedReference, BoundTrack, TimelineDirector> registered;

// Only the initialiser matters: it enters `UpdateAll` into the frame loop while statics are set
// up.
static const int hook = FrameLoop::AddHook(FramePoint::Animation, AnimationOrder::Directors, &TimelineDirector::UpdateAll);

}
