#pragma once

#include "core/names.h"
#include "host/jobs/frame_system.h"

namespace Draxen::JobStream
{

/// Works off the state machine's lists, within a budget for each frame.
class LoadSystem : public FrameSystem
{
public:
    static inline int NON_BASE_SYNC_LOAD_LIMIT = 800;  // loads beyond the base layer that a request waits for
    static inline int ASYNC_TASK_LIMIT = 300;          // first loads in flight
    static constexpr int LOAD_TASK_PER_TICK = 10, UNLOAD_TASK_PER_TICK = 50, LOD_TASK_PER_TICK = 10;

    LoadSystem() : FrameSystem(FramePoint::Update, 1) {}  // after the position system
    void OnUpdate() override;
};

}
