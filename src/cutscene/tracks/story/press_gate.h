#pragma once

#include "cutscene/names.h"
#include "host/animation/playable.h"

namespace Draxen::StoryTelling
{

/// Lets through one tap, click, Space or Escape in each half second of a track's time. To be asked in each frame.
class PressGate
{
public:
    static constexpr double interval_min = 0.5;

    // Both use up this frame's press. They differ only at the very end of the interval.
    bool AcceptAfterInterval(double time) { return Take(time, time - lastControlTime > interval_min); }
    bool AcceptFromInterval(double time) { return Take(time, time - lastControlTime >= interval_min); }

private:
    bool Take(double time, bool isOver);

    double lastControlTime = 0;  // far back once its interval is over
    int lastFrame = -1;          // of the last press; a long frame shows the track several times
    int askedFrame = -1;
};

/// A clip that a press may not skip. The player may have pressed only to answer it.
class UnskippableBehaviour : public PlayableBehaviour
{
public:
    virtual double SkipLimit(double duration) const = 0;  // in the clip's own time; infinite when it may be skipped after all
};

void JumpToClipEnd(Playable clip);

}
