#pragma once

#include "core/names.h"
#include "host/animation/timeline/timeline_asset.h"

// Plays a whole dance timeline as one clip of another timeline.
namespace Draxen::Dancer
{

/// In a dance timeline: turns the time of the clip that plays it into its own.
class DanceCurveTrack : public TimelineTrack
{
public:
    AnimationCurve curve;

    static void Describe(TypeBuilder<DanceCurveTrack>& t);
};

/// Evaluates the dance by a director of its own, which exists while the clip plays.
class DanceDirectorBehaviour : public PlayableBehaviour
{
public:
    Ref<TimelineAsset> danceTimeline;
    Ref<Animator> target;

    void OnPlay(Playable node, const FrameData& frame) override;
    void ProcessFrame(Playable node, const FrameData& frame, Object* bound) override;
    void OnPause(Playable, const FrameData&) override { DestroyDirector(); }
    void OnDestroyed(Playable) override { DestroyDirector(); }

private:
    void DestroyDirector();

    Ref<TimelineDirector> director;
    Ref<DanceCurveTrack> curveTrack;
};

class DanceDirectorClip : public ClipAsset
{
public:
    Ref<TimelineAsset> danceTimeline;

    Playable CreatePlayable(PlayableGraph graph, GameObject& owner) override;
    double duration() override { return danceTimeline ? danceTimeline->duration() : 1; }
    std::optional<ClipCaps> Caps() override { return ClipCaps{ClipCaps::ClipIn}; }

    static void Describe(TypeBuilder<DanceDirectorClip>& t);
};

/// Hands the track's animator to its clips.
class DanceDirectorMixer : public PlayableBehaviour
{
public:
    Ref<Animator> target;

    void OnGraphStart(Playable node) override;
};

class DanceDirectorTrack : public TimelineTrack
{
public:
    Playable CreateMixer(PlayableGraph graph, GameObject& owner, int inputs) override;

    static void Describe(TypeBuilder<DanceDirectorTrack>& t);
};

}
