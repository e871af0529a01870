#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen
{

/// Leaves a glowing trail in the grass behind the main player.
class FlowmapComponent : public Shared
{
public:
    void OnDestroy() {}  // TODO(render/environment): release its effect and its textures
};

}
