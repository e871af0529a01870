/*
 * Registers the event track and its clip; the track's `listener` isn't saved.
 */
#include "cutscene/tracks/event_tracks.h"

namespace Draxen::Timeline
{

void EventTrack::Describe(TypeBuilder<EventTrack>& t)
{
    t.Name("Draxen.Timeline.EventTrack").Base<CutsceneTrack>();
}

static const Registered<EventTrack, EventClip> registered;

}
