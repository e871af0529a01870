#include "cutscene/tracks/story/press_gate.h"

#include "cutscene/tracks/track_frame.h"
#include "host/device/device_input.h"

namespace Draxen::StoryTelling
{

bool PressGate::Take(double time)
{
    const bool isReleased = DeviceInput::mouseUp(0) || DeviceInput::keyUp(KeyCode::Space) || DeviceInput::keyUp(KeyCode::Escape);
    if (isReleased) lastControlTime = time;
    return isReleased;
}

/// Other tracks may have jumped for the same press, which leads to the farthest end, or to a branch of the story before it.
void JumpToClipEnd(Playable clip)
{
    const Ref<TimelineDirector> director = DirectorOf(clip.graph());
    const double now = clip.graph().Root(0).time();
    if (!director || director->time() < now) return;
    Seek(*director, std::max(director->time(), now + clip.duration() - clip.time()));
    director->DeferEvaluate();
}

}
