#include "cutscene/tracks/story/press_gate.h"

#include "cutscene/tracks/track_frame.h"
#include "host/device/device_input.h"
#include "host/scene/time.h"

namespace Draxen::StoryTelling
{

bool PressGate::Take(double time, bool isOver)
{
    const int frame = Time::frameCount;
    // Nobody skips anything in a pause of the whole game, nor by pressing "continue".
    if (Time::deltaTime == 0 || frame - std::exchange(askedFrame, frame) > 1) lastFrame = frame;
    if (!isOver && time >= lastControlTime) return false;
    lastControlTime = -std::numeric_limits<double>::infinity();
    const bool isReleased = DeviceInput::mouseUp(0) || DeviceInput::keyUp(KeyCode::Space) || DeviceInput::keyUp(KeyCode::Escape);
    if (!isReleased || std::exchange(lastFrame, frame) == frame) return false;
    lastControlTime = time;
    return true;
}

static double SkipLimit(Playable timeline)
{
    double limit = std::numeric_limits<double>::infinity();
    for (int track = 0; track < timeline.inputCount(); ++track) {
        for (const auto& input : Inputs<UnskippableBehaviour>(timeline.Input(track))) {
            const double left = input.behaviour.SkipLimit(input.duration()) - input.time();
            if (input.weight > 0) limit = std::min(limit, timeline.time() + std::max(0.0, left));
        }
    }
    return limit;
}

/// Other tracks may have jumped for the same press, which leads to the farthest end, or to a branch of the story before it.
void JumpToClipEnd(Playable clip)
{
    const Ref<TimelineDirector> director = DirectorOf(clip.graph());
    const Playable timeline = clip.graph().Root(0);
    const double now = timeline.time(), end = std::min(now + clip.duration() - clip.time(), SkipLimit(timeline));
    if (!director || director->time() < now) return;
    Seek(*director, std::max(director->time(), end));
    director->DeferEvaluate();
}

}
