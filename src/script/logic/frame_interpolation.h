#pragma once

namespace Draxen::Utility
{

/// The clock of the logic frames: smooths the times at which they arrive. All times are milliseconds.
class FrameInterpolation
{
public:
    static inline float FK = 0.95f;     // weight of the old interval
    static inline float DiffInter = 2;  // how far the smoothed interval may be off the fixed one
    static inline float FixFrameInterval = 66;
    static inline double FrameInterval = 66;
    static inline double FrameTickTime = 0;  // of the latest frame; never goes back
    static inline int FPS = 15;
    static inline float DelayTick = 80;
    static inline float ScaleDeltaFrame = 0.9f;

    static void Init(int nFPS);
    static double GetTickTime();
    static void UpdateFrameInterval();
};

}
