#pragma once

#include "host/render/materials/property_values.h"

namespace host
{

struct ShaderValues;

/// How new pixels join those that are there. The numbers are those of the materials' properties, such as "_SrcBlend".
struct GlState {
    enum Blend : uint8_t { Zero = 0, One = 1, SourceAlpha = 5, OneMinusSourceAlpha = 10 };
    enum Test : uint8_t { LessOrEqual = 4, Always = 8 };

    uint8_t blendOp = 0, sourceBlend = One, targetBlend = Zero;
    uint8_t alphaOp = 0, sourceAlphaBlend = One, targetAlphaBlend = Zero;
    uint8_t depthTest = LessOrEqual, cull = 0, colorMask = 15;
    uint8_t writesDepth = 1;
    uint8_t stencilTest = Always, stencil = 0, stencilOp = 0, stencilReadMask = 255, stencilWriteMask = 255;

    void Set(PropertyId property, float value);  // others are left alone
    void Read(const ShaderValues& values);       // those that a material sets

    /// Tells OpenGL what differs from `before`, and everything without that.
    void Apply(const GlState* before) const;

    bool blends() const
    {
        return blendOp || alphaOp || sourceBlend != One || targetBlend || sourceAlphaBlend != One || targetAlphaBlend;
    }

    friend bool operator==(const GlState&, const GlState&) = default;
};

}
