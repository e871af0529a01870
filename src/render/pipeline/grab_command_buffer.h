#pragma once

#include "core/names.h"

namespace Draxen::CommandBuf
{

/// Copies the opaque picture of a camera for what is drawn after it.
class GrabCommandBuffer
{
public:
    static inline bool sceneGrabOn = false;
};

}
