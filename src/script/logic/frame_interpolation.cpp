/*
 * Gives each logic frame a smoothed time. `Init` derives the regular interval from the frame rate,
 * and each update blends in the interval just measured and moves the frame time forward.
 */
#include "script/logic/frame_interpolation.h"

#include "script/logic/core_manager.h"

namespace Draxen::Utility
{

void FrameInterpolation::Init(int nFPS)
{
    FPS = nFPS;
    FixFrameInterval = 1000.0f / static_cast<float>(nFPS);
    FrameInterval = FixFrameInterval;
    FrameTickTime = 0;
}

double FrameInterpolation::GetTickTime()
{
    return static_cast<double>(Core::CoreManager::logicTickTime);
}

void FrameInterpolation::UpdateFrameInterval()
{
    const double now = GetTickTime();
    const double passed = now - FrameTickTime;
    // Measured against the interval before smoothing. With a last frame at 1000, an interval of
    // 66.67 and now at 1070, late is 3.33 and the frame is placed at 1066.67.
    double late = passed - FrameInterval;

    const double smoothed = FrameInterval * FK + passed * (1 - FK);
    if (std::abs(smoothed - FixFrameInterval) < DiffInter) FrameInterval = smoothed;

    // A frame that comes about when it should takes its regular place, any other one the real time.
    for (int i = 0; i < 30; ++i) {
        // Frame times may run ahead of the real time. With the last one at 1000 and now at 990,
        // late starts at -76.67 and now is no step forward; two reductions bring it to -62.1,
        // which gives 1052.1.
        const double time = std::abs(late) > FrameInterval ? now : now - late;
        if (time > FrameTickTime) {
            FrameTickTime = time;
            return;
        }
        late *= ScaleDeltaFrame;
    }
}

}
