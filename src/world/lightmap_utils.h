#pragma once

#include "host/render/shader_globals.h"

namespace Draxen
{

/// Loads the baked light of the streamed world.
class LightmapUtils
{
public:
    static void SetShaderParameter(int config) { host::ShaderGlobals::SetInt("draxen_LightmapConfig", config); }
};

}
