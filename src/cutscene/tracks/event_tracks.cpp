#include "cutscene/tracks/event_tracks.h"

namespace Draxen::Timeline
{

void TimelineListenerPlayableBehavior::OnCreated(Playable node)
{
    if (listener) listener->OnCreated(node);
}

void TimelineListenerPlayableBehavior::OnGraphStart(Playable node)
{
    if (listener) listener->OnGraphStart(node);
}

void TimelineListenerPlayableBehavior::OnPlay(Playable node, const FrameData& frame)
{
    if (listener) listener->OnPlay(node, frame);
}

void TimelineListenerPlayableBehavior::PrepareFrame(Playable node, const FrameData& frame)
{
    if (listener) listener->PrepareFrame(node, frame);
}

void TimelineListenerPlayableBehavior::ProcessFrame(Playable node, const FrameData& frame, Object* bound)
{
    if (listener) listener->ProcessFrame(node, frame, bound);
}

void TimelineListenerPlayableBehavior::OnPause(Playable node, const FrameData& frame)
{
    if (listener) listener->OnPause(node, frame);
}

void TimelineListenerPlayableBehavior::OnGraphStop(Playable node)
{
    if (listener) listener->OnGraphStop(node);
}

void TimelineListenerPlayableBehavior::OnDestroyed(Playable node)
{
    if (listener) listener->OnDestroyed(node);
}

void EventTrack::Describe(TypeBuilder<EventTrack>& t)
{
    t.Name("Draxen.Timeline.EventTrack").Base<CutsceneTrack>();
}

void EventClip::Describe(TypeBuilder<EventClip>& t)
{
    t.Name("Draxen.Timeline.EventClip").Base<TimelineClipAsset>();
}

static const Registered<EventTrack, EventClip> registered;

}
