#pragma once

#include "cutscene/tracks/track_frame.h"

namespace Draxen::Timeline
{

class TransformClip;

class TransformPlayable : public PlayableBehaviour
{
public:
    Ref<const TransformClip> clip;

    void OnPlay(Playable, const FrameData&) override { shown = 0; }
    void PrepareFrame(Playable node, const FrameData& frame) override;
    void OnPause(Playable node, const FrameData& frame) override;

private:
    void Place(float part);

    float shown = 0;                                         // of the way. Once there, the target is free again
    double start = std::numeric_limits<double>::infinity();  // on the timeline, once it moves
};

/// A straight move in world space.
class TransformClip : public ClipOf<TransformPlayable, Can::Nothing>
{
public:
    Ref<Transform> target;
    Vector3 from, to;
    bool faceDirector = false;  // it looks where it goes
    float start = 0;            // on the timeline; the move counts from the clip's own start
    float length = 0;

    void LetGo() { target = nullptr; }

    static void Describe(TypeBuilder<TransformClip>& t);

protected:
    void Fill(TransformPlayable& behaviour, PlayableGraph graph) override { behaviour.clip = this; }
};

using TransformTrack = SimpleTrack<"Draxen.Timeline.TransformTrack">;

}
