#pragma once

#include "host/render/shader_globals.h"
#include "world/i_render.h"

namespace Draxen
{

/// Loads the baked light of the streamed world.
class LightmapUtils
{
public:
    static void SetShaderParameter(int config) { host::ShaderGlobals::SetInt("draxen_LightmapConfig", config); }

    // TODO(world): load the lightmap and count the renderer among its users; unload it after the last one
    static Held<IRender> LoadAndApplyLightmapNoStream(Renderer* renderer, std::string_view texPath) { return nullptr; }
    static void UnloadLightmap(IRender* render, int lightmapIndex) {}
};

}
