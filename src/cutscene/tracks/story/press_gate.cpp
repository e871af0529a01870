/*
 * Grants a release once the interval is over and at most once per frame, then starts the next
 * interval at the given time.
 */
#include "cutscene/tracks/story/press_gate.h"

#include "host/device/device_input.h"
#include "host/scene/time.h"

namespace Draxen::StoryTelling
{

bool PressGate::Take(double time, bool isOver)
{
    const int frame = Time::frameCount;
    // Nobody skips anything in a pause of the whole game, nor by pressing "continue".
    if (Time::deltaTime == 0 || frame - std::exchange(askedFrame, frame) > 1) lastFrame = frame;
    // A track set back before the last press, say from 8 to 3, opens the gate too.
    if (!isOver && time >= lastControlTime) return false;
    lastControlTime = -std::numeric_limits<double>::infinity();
    const bool isReleased = DeviceInput::mouseUp(0) || DeviceInput::keyUp(KeyCode::Space) || DeviceInput::keyUp(KeyCode::Escape);
    if (!isReleased || std::exchange(lastFrame, frame) == frame) return false;
    lastControlTime = time;
    return true;
}

}
