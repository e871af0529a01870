#pragma once

#include "host/render/renderer.h"

namespace Draxen
{
using namespace host;

/// Parts of a renderer's own vectors that `IRenderEx::SetCustomProps` writes. `GIVES_WAY` is 1 for what fades out while another
/// thing takes its place, which then fills its gaps.
struct RenderCustomProps {
    static constexpr int LIGHTMAP_CDSO = 3, CROSSFADE = 16, TREE_BILLBOARD = 32, GIVES_WAY = 64;
};

/// Steps on the renderers of the streamed world.
class IRenderEx
{
public:
    /// Bits 0 to 3 of the mask stand for x, y, z and w: each set one takes the next part of `v`.
    static Vector4 CalculateVector(int mask, Vector4 old, const Vector4& v)
    {
        for (int part = 0, next = 0; part < 4; ++part) {
            if (mask >> part & 1) old[part] = v[next++];
        }
        return old;
    }
    /// Bits 0 to 3 write the lightmap's colour direction, bits 4 to 7 the transform's parameters.
    static void SetCustomProps(Renderer& self, int mask, const Vector4& v)
    {
        if (mask & 0xF) self.lightmapColorDir = CalculateVector(mask, self.lightmapColorDir, v);
        if (mask & 0xF0) self.worldTransformParams = CalculateVector(mask >> 4, self.worldTransformParams, v);
    }

    /// The dither step of a renderer that has the fade keyword: 0 is gone, 15 fully visible.
    static void SetFade(Renderer& self, float step) { SetCustomProps(self, RenderCustomProps::CROSSFADE, {step}); }
    static float GetFade(const Renderer& self) { return self.worldTransformParams.x; }
};

}
