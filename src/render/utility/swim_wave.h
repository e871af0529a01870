#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen::GraphicUtility::SwimWave
{

/// Spreads waves on the water around the swimming main player.
class SwimWave : public Shared
{
public:
    // TODO(render/utility): keep the one instance, and spread its waves; without a transform it follows the main player
    static Held<SwimWave> GetInstanceOrCreate(Transform* follows) { return Make<SwimWave>(); }
    void Update() {}
    void Destroy() {}  // TODO(render/utility): release its material and its textures
};

}
