#pragma once

#include "core/names.h"

namespace Draxen::GraphicUtility
{

/// Draws triangles into masks for effects.
class DynamicMaskGenerator
{
public:
    static void DestroyStaticResources() {}  // TODO(render/utility): destroy what all generators share
};

}
