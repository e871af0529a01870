#pragma once

#include "cutscene/names.h"
#include "host/animation/playable.h"

#include <cmath>

namespace Draxen::StoryTelling
{

/// Lets through one tap, click, Space or Escape in each half second of a track's time, which a branch may lead back.
class PressGate
{
public:
    static constexpr double interval_min = 0.5;

    // Both use up this frame's press. They differ only at the very end of the interval.
    bool AcceptAfterInterval(double time) { return std::abs(time - lastControlTime) > interval_min && Take(time); }
    bool AcceptFromInterval(double time) { return std::abs(time - lastControlTime) >= interval_min && Take(time); }

private:
    bool Take(double time);

    double lastControlTime = 0;
    int lastFrame = -1;  // of the last press; a long frame shows the track several times
};

/// A clip that a press may not skip. The player may have pressed only to answer it.
class UnskippableBehaviour : public PlayableBehaviour
{
public:
    virtual double SkipLimit(double duration) const = 0;  // in the clip's own time; infinite when it may be skipped after all
};

void JumpToClipEnd(Playable clip);

}
