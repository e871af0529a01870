/*
 * Lets code hook into a timeline in two ways. A listener set on the track goes to the mixer in
 * `Fill`, and the mixer passes its own hooks on with the same arguments. A clip instead calls its
 * `func` when it begins to play. The listener has to be set before `Fill` runs, as the mixer keeps
 * its own reference.
 */
#pragma once

#include "cutscene/tracks/track_frame.h"

namespace Draxen::Timeline
{

/// Forwards all its hooks to a listener.
class TimelineListenerPlayableBehavior : public PlayableBehaviour
{
public:
    Held<PlayableBehaviour> listener;

    void OnCreated(Playable node) override { Forward(&PlayableBehaviour::OnCreated, node); }
    void OnGraphStart(Playable node) override { Forward(&PlayableBehaviour::OnGraphStart, node); }
    void OnPlay(Playable node, const FrameData& frame) override { Forward(&PlayableBehaviour::OnPlay, node, frame); }
    void PrepareFrame(Playable node, const FrameData& frame) override { Forward(&PlayableBehaviour::PrepareFrame, node, frame); }
    void ProcessFrame(Playable node, const FrameData& frame, Object* bound) override
    {
        Forward(&PlayableBehaviour::ProcessFrame, node, frame, bound);
    }
    void OnPause(Playable node, const FrameData& frame) override { Forward(&PlayableBehaviour::OnPause, node, frame); }
    void OnGraphStop(Playable node) override { Forward(&PlayableBehaviour::OnGraphStop, node); }
    void OnDestroyed(Playable node) override { Forward(&PlayableBehaviour::OnDestroyed, node); }

private:
    // `type_identity_t` lets `Values` be deduced from the hook's signature alone. Deduced from the
    // arguments as well, `const FrameData&` and `FrameData` would conflict.
    template <class... Values>
    void Forward(void (PlayableBehaviour::*hook)(Values...), std::type_identity_t<Values>... values) const
    {
        // The hooks are virtual, so the listener's override runs. Without a listener nothing
        // happens.
        if (listener) (listener.Get()->*hook)(values...);
    }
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

using EventClip = SimpleClip<"Draxen.Timeline.EventClip", EventPlayable, Can::Nothing>;

}
