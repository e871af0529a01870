#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::CommandBuf
{

/// Copies the opaque picture of a camera for what is drawn after it.
class GrabCommandBuffer : public Component
{
public:
    static inline bool sceneGrabOn = false;

    void SetForceGrab(bool isForceGrab, float size) {}  // TODO(render/pipeline): grab whatever the quality says
};

}
