/*
 * Plays a timeline: it builds a plan of graph nodes from the asset's tracks, moves the time, and
 * shows the clips that cover it. `UpdateAll` gives running directors their turns, which lead
 * through `TakeTurn` and `Advance` to `Show`. Hooks of clips can stop, pause or rebuild the
 * director in the middle of nearly any step. Methods therefore hold the plan in a local pointer
 * and compare it with the member after calls that may run hooks, giving up once the two differ. A
 * plan must be built and begun before it is shown, and tracks marked as stale are renewed on the
 * way.
 */
#include "host/animation/timeline/timeline_director.h"

#include "host/animation/animation_order.h"
#include "host/animation/timeline/timeline_plan.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"

namespace host
{

// ---- building

void TimelineDirector::Build()
{
    EndGraph();  // one that a closing hook may have built
    // The local pointer keeps these nodes alive until the method returns, even if a hook puts
    // another plan in place.
    const auto made = std::make_shared<TimelinePlan>();
    made->nodes->director = this;
    graph_ = made->nodes->handle();
    plan = made;
    const GraphNodes::Busy keep(*made->nodes);
    onBuild();
    if (asset) BuildTracks(*made, asset->rootTracks);
    if (plan != made) made->nodes->End();  // a clip has stopped or rebuilt everything meanwhile
}

void TimelineDirector::BuildTracks(TimelinePlan& made, const std::vector<Ref<TimelineTrack>>& tracks)
{
    // Counting by index and reading the size each time lets the list change while clips make their
    // nodes.
    for (size_t i = 0; i < tracks.size() && plan.get() == &made; ++i) {
        const Ref<TimelineTrack> track = tracks[i];
        // Muting a track leaves out its children too, whereas one that merely has no output still
        // has them built.
        if (!track || track->muted) continue;
        if (track->hasOutput()) BuildTrack(made, track, made.tracks.size(), made.nodes->At(made.root).inputs.size());
        BuildTracks(made, track->children);
    }
}

/// Puts it at this place among the tracks and at this input of the root. False when it has no mixer, or a hook has ended the
/// graph.
bool TimelineDirector::BuildTrack(TimelinePlan& made, const Ref<TimelineTrack>& track, size_t place, size_t input)
{
    // `PlaceFor` adds an empty binding where there is none, so a built track has an index into the
    // bindings even if nothing was bound to it.
    std::optional<TimelinePlan::Track> entry = made.MakeTrack(track, PlaceFor(track.Get()), gameObject());
    if (!entry || plan.get() != &made) return false;
    GraphNodes& nodes = *made.nodes;
    auto& inputs = nodes.At(made.root).inputs;
    // A new track gets a further input at full weight; a renewed one takes over the input its old
    // mixer had.
    if (input == inputs.size()) inputs.emplace_back().weight = 1;
    nodes.Connect(made.root, static_cast<int>(input), nodes.Handle(entry->mixer));
    made.tracks.insert(made.tracks.begin() + static_cast<ptrdiff_t>(place), std::move(*entry));
    return true;
}

void TimelineDirector::RenewTrack(TimelineTrack& track)
{
    // Only notes the track, and only once however often it is asked. The rebuilding waits for the
    // next `Begin` or `Show`.
    if (plan && !std::ranges::count(plan->stale, Ref(&track))) plan->stale.push_back(&track);
}

void TimelineDirector::RenewTrackOf(const ClipAsset& asset)
{
    if (!plan) return;
    for (const TimelinePlan::Track& track : plan->tracks) {
        const Ref<TimelineTrack>& its = bindings[track.binding].track;
        const auto has = [&](const TimelinePlan::Clip& clip) { return clip.clip && clip.clip->asset.Get() == &asset; };
        if (its && std::ranges::any_of(track.clips, has)) RenewTrack(*its);
    }
}

void TimelineDirector::RenewStaleTracks(TimelinePlan& now)
{
    GraphNodes& nodes = *now.nodes;
    if (!now.stale.empty()) onBuild();
    // The list is emptied before the loop, so a track that a hook marks during it waits for the
    // next call.
    for (const Ref<TimelineTrack>& track : std::exchange(now.stale, {})) {
        if (!track || plan.get() != &now) continue;
        const auto isOld = [&](const TimelinePlan::Track& made) { return bindings[made.binding].track == track; };
        const auto old = std::ranges::find_if(now.tracks, isOld);
        // Old place and input are reused so that the track keeps its order among the others: the
        // second of three is second again. One that wasn't built before gets the end of both
        // lists, as the searches then yield their sizes.
        const auto place = static_cast<size_t>(old - now.tracks.begin());
        const auto& inputs = nodes.At(now.root).inputs;
        size_t input = inputs.size();
        if (old != now.tracks.end()) {
            const uint32_t mixer = old->mixer;
            old->output.End();
            // The input is found by its mixer's number, so this has to come before the mixer is
            // freed.
            input = static_cast<size_t>(std::ranges::find(inputs, mixer, &GraphNodes::Input::node) - inputs.begin());
            now.tracks.erase(old);
            nodes.FreeBelow(mixer);
        }
        // Before the plan has begun, nothing is started here, because `Begin` does that for all
        // the tracks together.
        if (plan.get() == &now && BuildTrack(now, track, place, input) && now.hasBegun) BeginTrack(now, place);
    }
}

/// One that is made in a pause is shown, but nothing of it begins.
void TimelineDirector::BeginTrack(TimelinePlan& now, size_t place)
{
    now.PlaceTrack(now.tracks[place], time_, duration());
    now.nodes->StartGraph();
    if (plan.get() != &now) return;
    if (state_ == PlayState::Paused)
        now.ShowTrack(now.tracks[place], time_, duration());
    else
        now.nodes->SetPlaying(now.tracks[place].mixer, true);
}

void TimelineDirector::EndGraph()
{
    // The member is cleared first, so a hook that runs during the ending finds no plan, and a
    // nested call returns at once. The local pointer keeps the tracks until their outputs have
    // ended.
    const std::shared_ptr<TimelinePlan> old = std::exchange(plan, nullptr);
    if (!old) return;
    old->nodes->End();
    for (const TimelinePlan::Track& track : old->tracks) track.output.End();
}

void TimelineDirector::RebuildGraph()
{
    if (const std::shared_ptr<TimelinePlan> old = plan) old->nodes->Stop();  // whoever has changed the speed gives it back
    // The speed lives in the root node and would be lost with the graph, so it is carried over. It
    // must be read after the stop and before the end.
    const double speed = graph_.Root(0).IsValid() ? graph_.Root(0).speed() : 1;
    EndGraph();
    Build();
    graph_.Root(0).SetSpeed(speed);
    // A paused director keeps the new graph unbegun until `Play` or an evaluation begins it.
    if (state_ == PlayState::Playing) Begin();
}

// ---- playing

void TimelineDirector::Start()
{
    if (playOnStart && hasComeWithAsset && asset) Play();
}

void TimelineDirector::Join()
{
    // A second entry would give the director two turns in a frame.
    if (std::ranges::count(running, Ref<TimelineDirector>(this))) return;
    running.push_back(this);
    begun.push_back(this);
}

double TimelineDirector::duration() const
{
    return asset ? asset->duration() : 0;
}

void TimelineDirector::SetTime(double time)
{
    time_ = time;
    // The next `Advance` goes to exactly this time instead of adding its step to it.
    isTimeSet = true;
}

/// Behaviours read the weights and times of their clips as soon as they hear of anything.
void TimelineDirector::Begin()
{
    const std::shared_ptr<TimelinePlan> now = plan;
    if (!now || now->hasBegun) return;
    GraphNodes& nodes = *now->nodes;
    const GraphNodes::Busy keep(nodes);
    RenewStaleTracks(*now);
    // Renewing may have run hooks, so the plan is checked again. The mark is set before anything
    // starts, so a hook that calls `Play` can't begin the same plan twice.
    if (plan != now || std::exchange(now->hasBegun, true)) return;
    nodes.isPlaying = state_ == PlayState::Playing;
    for (TimelinePlan::Track& track : now->tracks) now->PlaceTrack(track, time_, duration());
    nodes.StartGraph();
    for (size_t i = 0; i < now->tracks.size() && plan == now; ++i) nodes.SetPlaying(now->tracks[i].mixer, true);
}

void TimelineDirector::Play()
{
    if (state_ == PlayState::Playing) return;
    const bool resumes = state_ == PlayState::Paused;
    state_ = PlayState::Playing;
    Join();
    // A fresh start counts as a set time, so the first turn shows the starting moment itself; a
    // resumed one steps on from where it was.
    if (!resumes) isTimeSet = true;
    if (!plan) Build();
    const std::shared_ptr<TimelinePlan> now = plan;
    // A plan that is new or was rebuilt in a pause has to begin; the rest of this method only
    // wakes one that already has.
    if (!now || !now->hasBegun) return Begin();
    now->nodes->isPlaying = true;
    const GraphNodes::Busy keep(*now->nodes);
    for (TimelinePlan::Track& track : now->tracks) {
        now->nodes->SetPlaying(track.mixer, true);
        for (const TimelinePlan::Clip& clip : track.clips) {
            // The time may have been moved during the pause. A clip that no longer covers it isn't
            // woken, and the next `Show` ends it.
            if (clip.isActive && TimelinePlan::Covers(clip, time_, duration())) now->SetPlaying(clip, true);
        }
        if (plan != now || state_ != PlayState::Playing) return;
    }
}

void TimelineDirector::Pause()
{
    if (state_ != PlayState::Playing) return;
    // The director stays in the running list, so a deferred evaluation still gets its turn.
    state_ = PlayState::Paused;
    const std::shared_ptr<TimelinePlan> now = plan;
    if (!now) return;  // between two graphs
    const GraphNodes::Busy keep(*now->nodes);
    now->nodes->isPlaying = false;
    for (TimelinePlan::Track& track : now->tracks) {
        for (const TimelinePlan::Clip& clip : track.clips) {
            if (clip.isActive) now->nodes->Each(clip.node, [&](uint32_t node) { now->nodes->Pause(node); });
        }
        now->nodes->Pause(track.mixer);
        if (plan != now || state_ != PlayState::Paused) return;
    }
}

void TimelineDirector::Stop()
{
    // The state changes before the graph ends, so hooks see a stopped director, and one that plays
    // again is noticed below: its time is left alone and no stop is reported. Stopping twice
    // reports once.
    const bool wasPlaying = std::exchange(state_, PlayState::Stopped) != PlayState::Stopped;
    std::erase(running, Ref<TimelineDirector>(this));
    isTimeSet = isDeferred = false;
    EndGraph();
    if (state_ != PlayState::Stopped) return;  // a hook has begun again
    time_ = 0;
    if (wasPlaying) Log::Raise(stopped, *this);
}

void TimelineDirector::Evaluate()
{
    // The flags are cleared first, as this evaluation is what they ask for; a hook may then set
    // them anew.
    isTimeSet = isDeferred = false;
    if (!plan) Build();
    Begin();
    // Equal times and a step of 0 show the moment without any passing of time. This works while
    // stopped, too.
    if (plan) Show(time_, time_, 0);
}

void TimelineDirector::DeferEvaluate()
{
    // Setting the time to itself raises the flag that lets `UpdateAll` serve it even if it joins
    // during the pass. A stopped director gets one evaluation and then drops out of the list.
    SetTime(time_);
    isDeferred = true;
    Join();
}

void TimelineDirector::Advance(double seconds)
{
    if (!plan || !plan->hasBegun || state_ != PlayState::Playing) {
        // There is no begun graph to take the speed from, or it isn't playing, so the seconds
        // count as they are.
        if (!isTimeSet) time_ += seconds;
        return Evaluate();
    }
    const double from = time_, step = seconds * graph_.Root(0).speed(), length = duration();
    const bool isSeek = std::exchange(isTimeSet, false);
    isDeferred = false;
    double to = isSeek ? time_ : time_ + step;
    // Playing backwards doesn't end at the length, even from beyond it.
    const bool ends = to >= length && step >= 0;
    // At a length of 10, a step of 0.15 from 9.9 gives 10.05, which loops to about 0.05 and
    // otherwise halts at 10. The length is checked because `fmod` by 0 gives no number.
    if (ends && endMode == EndMode::Loop && length > 0)
        to = std::fmod(to, length);
    else if (ends)
        to = length;
    time_ = to;
    // After a seek, a loop's wrap or a step back, both times are the same, so no clip counts as
    // played through to its end.
    const bool isWhole = Show(to, isSeek || to < from ? to : from, static_cast<float>(seconds));
    // A hook that has paused the director or set another time during the last evaluation keeps it
    // from stopping.
    if (isWhole && ends && endMode == EndMode::Stop && state_ == PlayState::Playing && !isTimeSet) Stop();
}

/// A frame that took long passes no branch of a cutscene.
void TimelineDirector::TakeTurn(float seconds)
{
    constexpr float Longest = 0.1875f;  // at double speed, too, below the 0.4 seconds in which a branch usually acts
    if (!IsActiveAndEnabled()) return;
    if (state_ != PlayState::Playing || timeMode != DirectorTime::GameTime) {
        // A time set in a pause isn't shown by itself; that takes `DeferEvaluate` or `Evaluate`.
        if (isDeferred) Evaluate();
        return;
    }
    // A frame of 0.5 seconds becomes steps of 0.1875, 0.1875 and 0.125. If a hook sets the time,
    // the loop ends and the last call goes to that time, dropping what was left of the frame.
    for (; seconds > Longest && !isTimeSet && state_ == PlayState::Playing; seconds -= Longest) Advance(Longest);
    if (state_ == PlayState::Playing) Advance(seconds);
}

void TimelineDirector::UpdateAll()
{
    // Hooks change the running list while turns are taken, so the loop goes over a copy. The copy
    // is static to keep its memory, and on the heap so that no destructor runs at exit.
    static std::vector<Ref<TimelineDirector>>& turns = *new std::vector<Ref<TimelineDirector>>;
    turns = running;
    // Whoever began before this point is in the copy already; from here on the list gathers those
    // that begin during the pass.
    begun.clear();
    for (const Ref<TimelineDirector>& director : turns) {
        if (director) director->TakeTurn(Time::deltaTime);
    }
    for (const Ref<TimelineDirector>& director : std::exchange(begun, {})) {  // at once: they may follow one that has ended
        if (director && director->isTimeSet) director->TakeTurn(0);
    }
    // A deferred evaluation can leave a stopped director in the list, and destroyed ones leave
    // empty references.
    std::erase_if(running, [](const Ref<TimelineDirector>& d) { return !d || d->state_ == PlayState::Stopped; });
}

// ---- one evaluation

/// False when a hook has ended the graph meanwhile.
bool TimelineDirector::Show(double time, double from, float deltaTime)
{
    // Callers make sure that there is a plan. The order is fixed: clips that are over end first,
    // then new ones begin, then times and weights are placed, and only then does the graph run.
    const std::shared_ptr<TimelinePlan> now = plan;
    GraphNodes& nodes = *now->nodes;
    const GraphNodes::Busy keep(nodes);
    const double length = duration();
    nodes.At(now->root).time = time;

    for (TimelinePlan::Track& track : now->tracks) {
        for (TimelinePlan::Clip& clip : track.clips) {
            if (!clip.isActive || TimelinePlan::Covers(clip, time, length)) continue;
            // Going from 4.9 to 5.1 passes the end of a clip at 5, so its animation is finished
            // before the clip is switched off.
            if (track.animation && clip.clip && from < clip.clip->end() && time >= clip.clip->end())
                now->FinishAnimation(track, clip, from, bindings[track.binding].object);
            // Marked before the call, since a hook may look at the clip or evaluate again.
            clip.isActive = false;
            now->SetPlaying(clip, false);
            if (plan != now) return false;
        }
    }
    RenewStaleTracks(*now);  // after the last pose of what has ended
    if (plan != now) return false;
    const bool isPlaying = state_ == PlayState::Playing;
    for (TimelinePlan::Track& track : now->tracks) {
        for (TimelinePlan::Clip& clip : track.clips) {
            if (clip.isActive || !TimelinePlan::Covers(clip, time, length)) continue;
            clip.isActive = true;
            now->Place(clip, from, time);
            if (isPlaying && state_ == PlayState::Paused)  // by a clip that has begun before it, which waits with the others
                nodes.Each(clip.node, [&](uint32_t node) { nodes.SetShown(node, true); });
            else
                now->SetPlaying(clip, true);
            if (plan != now) return false;
        }
    }
    // Weights are settled for every active clip and mixer before the first `Prepare`, so no
    // behaviour sees a mix of old and new ones.
    for (TimelinePlan::Track& track : now->tracks) {
        for (TimelinePlan::Clip& clip : track.clips) {
            if (clip.isActive && clip.clip) now->Place(clip, from, time);
        }
        now->PlaceMixer(track, time, length);
    }

    nodes.Prepare(now->root, {deltaTime, 1});
    if (plan != now) return false;
    // Poses are written between the two passes, so `Process` comes after them and can still change
    // what they set.
    for (TimelinePlan::Track& track : now->tracks) {
        if (track.animation) now->WritePose(track, bindings[track.binding].object);
    }
    for (size_t i = 0; i < now->tracks.size() && plan == now; ++i)
        nodes.Process(now->tracks[i].mixer, {deltaTime, 1}, bindings[now->tracks[i].binding].object.Get());
    return plan == now;
}

// ---- what it refers to

size_t TimelineDirector::PlaceOf(const TimelineTrack* track) const
{
    // A result equal to the number of bindings means that there is none.
    size_t place = 0;
    while (place < bindings.size() && bindings[place].track.Get() != track) ++place;
    return place;
}

size_t TimelineDirector::PlaceFor(TimelineTrack* track)
{
    const size_t place = PlaceOf(track);
    // New entries go to the end, so the indices that built tracks hold stay right.
    if (place == bindings.size()) bindings.push_back({track, nullptr});
    return place;
}

void TimelineDirector::Bind(TimelineTrack* track, Object* object)
{
    if (track) bindings[PlaceFor(track)].object = object;
}

Ref<Object> TimelineDirector::Binding(const TimelineTrack* track) const
{
    const size_t place = track ? PlaceOf(track) : bindings.size();
    return place < bindings.size() ? bindings[place].object : nullptr;
}

void TimelineDirector::SetReference(std::string_view name, Object* object)
{
    // A known name is overwritten in place, which keeps names unique here; `Reference` takes the
    // first match.
    for (NamedReference& named : references) {
        if (named.name != name) continue;
        named.object = object;
        return;
    }
    references.push_back({std::string(name), object});
}

Ref<Object> TimelineDirector::Reference(std::string_view name, bool& found) const
{
    for (const NamedReference& named : references) {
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
    t.Method<Access::None>("OnShelved", &TimelineDirector::Stop);
}

static const Registered<NamedReference, BoundTrack, TimelineDirector> registered;

// Registered once while the program loads; this one hook serves the running directors together.
static const int hook = FrameLoop::AddHook(FramePoint::Animation, AnimationOrder::Directors, &TimelineDirector::UpdateAll);

}
