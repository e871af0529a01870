#pragma once

#include <cstdint>

namespace host
{

/// The frame's times in seconds. `FrameLoop` sets them; they are constant between two of its steps.
/// Inside a fixed step `deltaTime` and `time` are the step's.
class Time
{
public:
    inline static float deltaTime = 0, unscaledDeltaTime = 0;
    inline static float fixedDeltaTime = 0.02f, fixedUnscaledDeltaTime = 0.02f;
    inline static double time = 0, unscaledTime = 0;  // moments stay exact after days of play
    inline static double fixedTime = 0, fixedUnscaledTime = 0;
    inline static float timeScale = 1;
    inline static int frameCount = 0;

    /// Game time since a scene last replaced the others.
    static float sinceSceneLoad() { return static_cast<float>(time - sceneStart); }
    inline static double sceneStart = 0;

    /// Real time since the start, from any thread. In a deterministic run it advances with the frames only.
    static double realtimeSinceStartup();
};

/// The date, in 100 ns ticks since the year 1. It follows the same source as `Time::realtimeSinceStartup`.
class Clock
{
public:
    static constexpr int64_t TicksPerSecond = 10'000'000;
    static constexpr int64_t UnixEpoch = 621'355'968'000'000'000;

    static int64_t Now(), UtcNow();
    static void Sleep(int milliseconds);  // blocks the thread; in a deterministic run only for a moment
};

/// Where real time comes from: the machine's clock, or the frames alone, so that equal runs give equal results.
class TimeSource
{
public:
    static void UseMachine();
    static void UseFrames(int64_t startUtcTicks);
    static void Advance(double seconds);  // by `FrameLoop`; moves only the frames' clock
    static bool followsFrames();
};

}
