#pragma once

#include "cutscene/names.h"

namespace Draxen::StoryTelling
{

/// Lets through one tap, click, Space or Escape in each half second of a track's time.
class PressGate
{
public:
    static constexpr double interval_min = 0.5;

    // Both use up this frame's press. They differ only at the very end of the interval.
    bool AcceptAfterInterval(double time) { return time - lastControlTime > interval_min && Take(time); }
    bool AcceptFromInterval(double time) { return time - lastControlTime >= interval_min && Take(time); }

private:
    bool Take(double time);

    double lastControlTime = 0;
};

void JumpToClipEnd(Playable clip);

}
