#pragma once

#include "core/names.h"

namespace Draxen::JobStream
{

/// Loads the streamed parts of the world.
class LoadSystem
{
public:
    static inline int ASYNC_TASK_LIMIT = 300;  // loads in flight
};

}
