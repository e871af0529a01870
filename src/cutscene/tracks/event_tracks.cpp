#include "cutscene/tracks/event_tracks.h"

namespace Draxen::Timeline
{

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
