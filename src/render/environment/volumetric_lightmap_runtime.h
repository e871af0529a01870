#pragma once

#include "core/names.h"
#include "host/object/values.h"

namespace Draxen::VolumetricLightmap
{

/// The baked light at one point, as spherical harmonics.
struct VolumetricLightmapSH {
    Vector4 shAr, shBr, shAg, shBg, shAb, shBb;
    Vector3 shC;
};

/// Streams and samples the light that is baked into the space of a scene.
class VolumetricLightmapRuntime
{
public:
    // TODO(render/environment): be a component that is made on first use, and stream and sample the volumes
    static VolumetricLightmapRuntime& instance()
    {
        static VolumetricLightmapRuntime runtime;
        return runtime;
    }
    void UpdateStream(Vector3 position) {}
    bool SampleSH(Vector3 position, VolumetricLightmapSH& sh) { return false; }  // false outside the volumes
    bool SampleShadow(Vector3 position) { return false; }
};

}
