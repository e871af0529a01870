#pragma once

#include "host/object/callback.h"

namespace host
{

/// The places of a frame, in their order. At each one the frame's own work comes first, then the hooks.
enum class FramePoint : uint8_t {
    FrameStart,  // clocks, application events, finished operations
    Input,
    FixedStep,  // none to many times: `FixedUpdate`
    BeforeUpdate,
    Update,     // `Update`
    Animation,  // waiting routines
    BeforeLateUpdate,
    LateUpdate,    // `LateUpdate`
    BeforeRender,  // pending destructions
    Render,
    FrameEnd,  // routines that wait for it; what has ended is freed
};

/// Runs the frames: at each `FramePoint` the frame's own work, then the hooks.
class FrameLoop
{
public:
    static void Step(float seconds);
    static void RunFor(float seconds);  // frames of 0.02 s

    /// Hooks run by `order`, those of the host below 0, equal ones as added. The answer withdraws one.
    static int AddHook(FramePoint point, int order, Callback<void()> call);
    static void RemoveHook(int id);

private:
    static void AdvanceClocks(float seconds);
    static void RunFixedSteps();
    static void RunHooks(FramePoint point);
};

}
