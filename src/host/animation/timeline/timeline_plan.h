#pragma once

#include "host/animation/graph_nodes.h"
#include "host/animation/timeline/timeline_tracks.h"
#include "host/object/member_path.h"

#include <optional>

namespace host
{

/// The graph of one playing, and which node stands for what. Hooks may end it, so their callers hold it and check it again.
struct TimelinePlan {
    struct Clip {
        Ref<TimelineClip> clip;
        uint32_t node = GraphNodes::None;
        std::vector<MemberPath> parameters;  // of the clip, in their order
        bool isActive = false;
    };
    struct Track {
        uint32_t mixer;
        size_t binding;                 // its place among the director's
        Ref<AnimationTrack> animation;  // itself, if it is one
        GraphNodes::Output output;
        std::vector<Clip> clips;
    };

    std::shared_ptr<GraphNodes> nodes = GraphNodes::Create();
    uint32_t root = nodes->Add(GraphNodes::Node::Kind::Mixer, 0);
    std::vector<Track> tracks;
    std::vector<Ref<TimelineTrack>> stale;  // that have changed since, or are new
    bool hasBegun = false;

    /// Whether the clip shows at this time. One that ends with the timeline still does at its very end.
    static bool Covers(const Clip& clip, double time, double length)
    {
        if (!clip.clip || clip.node == GraphNodes::None || time < clip.clip->start) return false;
        return time < clip.clip->end() || (time == length && clip.clip->end() == length);
    }
    std::optional<Track> MakeTrack(const Ref<TimelineTrack>& track, size_t binding, GameObject& owner) const;
    void AddClip(Track& track, const Ref<TimelineClip>& clip, GameObject& owner) const;
    void SetPlaying(const Clip& clip, bool playing) const
    {
        nodes->Each(clip.node, [&](uint32_t node) { nodes->SetPlaying(node, playing); });
    }
    /// Sets the clocks of the clip's nodes, which have come from the time `from` of the timeline.
    void Place(Clip& clip, double from, double to) const;
    void PlaceTrack(Track& track, double time, double length) const;  // before its first frame
    void ShowTrack(Track& track, double time, double length) const;   // as one that pauses: nothing of it begins
    /// Mixers have the clock of the timeline. Their inputs get the weights of the clips.
    void PlaceMixer(Track& track, double time, double length) const;

    // of animation tracks
    void WritePose(Track& track, Ref<Object> bound) const;
    /// An animation mostly ends between two frames. Its last pose and its last events count all the same.
    void FinishAnimation(Track& track, const Clip& ending, double from, Ref<Object> bound) const;
};

}
