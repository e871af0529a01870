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

void JumpToClipEnd(Playable clip)
{
    const Ref<TimelineDirector> director = DirectorOf(clip.graph());
    if (!director) return;
    Seek(*director, director->time() + clip.duration() - clip.time());
    director->DeferEvaluate();
}

}
