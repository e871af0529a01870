#pragma once

#include "host/animation/playable.h"
#include "host/maths/curve.h"
#include "host/scene/game_object.h"

#include <limits>
#include <optional>

namespace host
{

/// What a clip can do beyond being on or off.
struct ClipCaps {
    static constexpr int ClipIn = 4, Speed = 8, Blending = 16;

    int bits = 0;
};

/// What a timeline's clip plays. It makes its node whenever a graph is built.
class ClipAsset : public Named
{
public:
    virtual Playable CreatePlayable(PlayableGraph graph, GameObject& owner) { return CreateMixer(graph, 0); }
    virtual double duration() { return std::numeric_limits<double>::infinity(); }
    virtual std::optional<ClipCaps> Caps() { return {}; }  // none: it can blend

    static void Describe(TypeBuilder<ClipAsset>& t);
};

/// Writes a number of the clip's behaviour while it plays.
struct ClipParameter {
    std::string member;
    AnimationCurve curve;  // over the clip's own time

    static void Describe(TypeBuilder<ClipParameter>& t);
};

/// A stretch of a track, in seconds. Changes of its times count from the next evaluation on.
class TimelineClip : public Named
{
public:
    double start = 0, duration = 5;
    double clipIn = 0, timeScale = 1;
    double easeIn = 0, easeOut = 0;    // how long its weight rises and falls
    double blendIn = 0, blendOut = 0;  // the same where it overlaps another; they count first
    Ref<ClipAsset> asset;
    std::vector<ClipParameter> parameters;

    double end() const { return start + duration; }
    double LocalTime(double time) const { return (time - start) * timeScale + clipIn; }
    float WeightAt(double time) const;

    static void Describe(TypeBuilder<TimelineClip>& t);
};

class TimelineTrack : public Named
{
public:
    bool muted = false;  // from the next building of the graph on
    std::vector<Ref<TimelineTrack>> children;
    std::vector<Ref<TimelineClip>> clips;

    /// Lasts as long as its asset, or 5 seconds.
    template <class T>
    Ref<TimelineClip> CreateClip()
    {
        return AddClip(New<T>().Get());
    }
    Ref<TimelineClip> AddClip(ClipAsset* asset);
    double end() const;  // of its latest clip

    virtual Playable CreateMixer(PlayableGraph graph, GameObject& owner, int inputs) { return host::CreateMixer(graph, inputs); }
    virtual bool hasOutput() const { return true; }

    static void Describe(TypeBuilder<TimelineTrack>& t);
};

/// What a director plays. A copy has a list of its own, but the same tracks and clips.
class TimelineAsset : public Named
{
public:
    std::vector<Ref<TimelineTrack>> rootTracks;

    template <class T>
    Ref<T> CreateTrack(std::string_view name, TimelineTrack* parent = nullptr)
    {
        const Ref<T> track = New<T>();
        track->name = name;
        (parent ? parent->children : rootTracks).push_back(track);
        return track;
    }
    void DeleteTrack(TimelineTrack* track);                // with all below it and their clips
    std::vector<Ref<TimelineTrack>> outputTracks() const;  // those that play something, in order
    double duration() const;                               // the latest clip's end

    static void Describe(TypeBuilder<TimelineAsset>& t);
};

/// Names an object of the scene for a clip, which as an asset can't refer to one.
struct ExposedRef {
    std::string name;
    Ref<Object> fallback;  // where the director has nothing under the name

    template <class T>
    Ref<T> Resolve(PlayableGraph graph) const
    {
        const Ref<Object> found = Find(graph);
        if (const Ref<T> wanted = found.As<T>()) return wanted;
        const Ref<GameObject> object = ObjectOf(found);
        if constexpr (std::is_same_v<T, GameObject>)
            return object;
        else
            return object ? object->GetComponent<T>() : nullptr;
    }

    static void Describe(TypeBuilder<ExposedRef>& t);

private:
    Ref<Object> Find(PlayableGraph graph) const;
    static Ref<GameObject> ObjectOf(const Ref<Object>& found);  // itself, or that of a component
};

}
