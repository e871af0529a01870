#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen::GraphicUtility::SwimWave
{

/// Spreads waves on the water around the swimming main player.
class SwimWave : public Shared
{
public:
    void Destroy() {}  // TODO(render/utility): release its material and its textures
};

}
