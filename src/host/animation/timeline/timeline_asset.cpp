/*
 * Holds the data side of a timeline: a tree of tracks, their clips, and the names by which clips
 * reach objects of the scene. Most of the work is recursion over that tree, to find the tracks
 * with an output, the latest end, or what to delete. Nothing here plays; a clip only tells its
 * weight at a given time, and an `ExposedRef` asks the director behind the graph for its object.
 */
#include "host/animation/timeline/timeline_asset.h"

#include "host/animation/timeline/timeline_director.h"
#include "host/object/describe.h"

namespace host
{

float TimelineClip::WeightAt(double time) const
{
    // A blend replaces the ease on its side and isn't added to it. With a start of 10, a `blendIn`
    // of 2 and an `easeIn` of 1, the weight at 11 is 0.5, unless the way out gives less.
    const double in = blendIn > 0 ? blendIn : easeIn, out = blendOut > 0 ? blendOut : easeOut;
    double weight = 1;
    if (in > 0) weight = std::min(weight, (time - start) / in);
    if (out > 0) weight = std::min(weight, (end() - time) / out);
    // Before the start or after the end a ramp turns negative, which counts as 0.
    return static_cast<float>(std::max(0.0, weight));
}

Ref<TimelineClip> TimelineTrack::AddClip(ClipAsset* asset)
{
    const Ref<TimelineClip> clip = New<TimelineClip>();
    clip->asset = asset;
    // An asset without an end of its own reports infinity; the clip then keeps its default length,
    // so that ends and the timeline's duration stay finite.
    if (asset && std::isfinite(asset->duration())) clip->duration = asset->duration();
    clips.push_back(clip);
    return clip;
}

static void DestroyTree(const Ref<TimelineTrack>& track)
{
    if (!track) return;
    // Goes from the bottom up: children first, then each clip's asset while the clip can still
    // name it, then the clip, and the track last.
    for (const Ref<TimelineTrack>& child : track->children) DestroyTree(child);
    for (const Ref<TimelineClip>& clip : track->clips) {
        if (clip && clip->asset) DestroyNow(clip->asset.Get(), true);
        if (clip) DestroyNow(clip.Get(), true);
    }
    DestroyNow(track.Get(), true);
}

static void Remove(std::vector<Ref<TimelineTrack>>& tracks, const Ref<TimelineTrack>& track)
{
    // A track doesn't know its parent, so it is looked for at every level.
    std::erase(tracks, track);
    for (const Ref<TimelineTrack>& other : tracks) {
        if (other) Remove(other->children, track);
    }
}

void TimelineAsset::DeleteTrack(TimelineTrack* track)
{
    // The track leaves the lists before it is destroyed, so none of them is left naming a
    // destroyed one.
    Remove(rootTracks, track);
    DestroyTree(track);
}

static void AddOutputs(const std::vector<Ref<TimelineTrack>>& tracks, std::vector<Ref<TimelineTrack>>& found)
{
    for (const Ref<TimelineTrack>& track : tracks) {
        if (!track) continue;
        if (track->hasOutput()) found.push_back(track);
        // Children are visited even where the track itself has no output, and they follow their
        // parent in the result.
        AddOutputs(track->children, found);
    }
}

std::vector<Ref<TimelineTrack>> TimelineAsset::outputTracks() const
{
    std::vector<Ref<TimelineTrack>> found;
    AddOutputs(rootTracks, found);
    return found;
}

double TimelineTrack::end() const
{
    double latest = 0;
    for (const Ref<TimelineClip>& clip : clips) {
        if (clip) latest = std::max(latest, clip->end());
    }
    return latest;
}

static double LatestEnd(const std::vector<Ref<TimelineTrack>>& tracks)
{
    // The search starts at 0, so a timeline without clips has a duration of 0.
    double latest = 0;
    for (const Ref<TimelineTrack>& track : tracks) {
        if (track) latest = std::max({latest, track->end(), LatestEnd(track->children)});
    }
    return latest;
}

double TimelineAsset::duration() const
{
    return LatestEnd(rootTracks);
}

Ref<Object> ExposedRef::Find(PlayableGraph graph) const
{
    bool found = false;
    const Ref<TimelineDirector> director = graph.resolver().As<TimelineDirector>();
    const Ref<Object> object = director ? director->Reference(name, found) : nullptr;
    // A name that the director knows but has set to null gives null; the fallback is only for a
    // name it doesn't know, or for a graph whose resolver is no director.
    return found ? object : fallback;
}

Ref<GameObject> ExposedRef::ObjectOf(const Ref<Object>& found)
{
    const auto component = found.As<Component>();
    return component ? Ref<GameObject>(&component->gameObject()) : found.As<GameObject>();
}

void ClipAsset::Describe(TypeBuilder<ClipAsset>& t)
{
    t.Name("Host.ClipAsset").Base<Named>();
}

void ClipParameter::Describe(TypeBuilder<ClipParameter>& t)
{
    t.Name("Host.ClipParameter");
    t.Saved("member", &ClipParameter::member);
    t.Saved("curve", &ClipParameter::curve);
}

void TimelineClip::Describe(TypeBuilder<TimelineClip>& t)
{
    t.Name("Host.TimelineClip").Base<Named>();
    t.Saved("start", &TimelineClip::start);
    t.Saved("duration", &TimelineClip::duration);
    t.Saved("clipIn", &TimelineClip::clipIn);
    t.Saved("timeScale", &TimelineClip::timeScale);
    t.Saved("easeIn", &TimelineClip::easeIn);
    t.Saved("easeOut", &TimelineClip::easeOut);
    t.Saved("blendIn", &TimelineClip::blendIn);
    t.Saved("blendOut", &TimelineClip::blendOut);
    t.Saved("asset", &TimelineClip::asset);
    t.Saved<Access::None>("parameters", &TimelineClip::parameters);
}

void TimelineTrack::Describe(TypeBuilder<TimelineTrack>& t)
{
    t.Name("Host.TimelineTrack").Base<Named>();
    t.Saved("muted", &TimelineTrack::muted);
    t.Saved("children", &TimelineTrack::children);
    t.Saved("clips", &TimelineTrack::clips);
}

void TimelineAsset::Describe(TypeBuilder<TimelineAsset>& t)
{
    t.Name("Host.TimelineAsset").Base<Named>();
    t.Saved("rootTracks", &TimelineAsset::rootTracks);
    t.Property("duration", &TimelineAsset::duration, nullptr);
}

void ExposedRef::Describe(TypeBuilder<ExposedRef>& t)
{
    t.Name("Host.ExposedRef");
    t.Saved("name", &ExposedRef::name);
    t.Saved("fallback", &ExposedRef::fallback);
}

static const Registered<ClipAsset, ClipParameter, TimelineClip, TimelineTrack, TimelineAsset, ExposedRef> registered;

}
