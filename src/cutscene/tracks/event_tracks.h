#pragma once

#include "cutscene/tracks/track_frame.h"

namespace Draxen::Timeline
{

/// Forwards all its hooks to a listener.
class TimelineListenerPlayableBehavior : public PlayableBehaviour
{
public:
    Held<PlayableBehaviour> listener;

    void OnCreated(Playable node) override;
    void OnGraphStart(Playable node) override;
    void OnPlay(Playable node, const FrameData& frame) override;
    void PrepareFrame(Playable node, const FrameData& frame) override;
    void ProcessFrame(Playable node, const FrameData& frame, Object* bound) override;
    void OnPause(Playable node, const FrameData& frame) override;
    void OnGraphStop(Playable node) override;
    void OnDestroyed(Playable node) override;
};

/// Added to a timeline at run time, to forward its hooks to a listener or to call back at given times.
class EventTrack : public TrackOf<TimelineListenerPlayableBehavior>
{
public:
    Ref<PlayableBehaviour> listener;

    static void Describe(TypeBuilder<EventTrack>& t);

protected:
    void Fill(TimelineListenerPlayableBehavior& mixer, PlayableGraph) override { mixer.listener = listener.Get(); }
};

class EventPlayable : public PlayableBehaviour
{
public:
    Callback<void()> func;

    void OnPlay(Playable, const FrameData&) override { func(); }
};

class EventClip : public ClipOf<EventPlayable, Can::Nothing>
{
public:
    Callback<void()> func;

    static void Describe(TypeBuilder<EventClip>& t);

protected:
    void Fill(EventPlayable& behaviour, PlayableGraph) override { behaviour.func = func; }
};

}
