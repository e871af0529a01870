#pragma once

#include "host/render/materials/property_values.h"

namespace host
{

struct ShaderValues;

/// How new pixels join those that are there. The numbers are those of the materials' properties, such as "_SrcBlend".
struct GlState {
    uint8_t blendOp = 0, sourceBlend = 1, targetBlend = 0;
    uint8_t alphaOp = 0, sourceAlphaBlend = 1, targetAlphaBlend = 0;
    uint8_t depthTest = 4, cull = 0, colorMask = 15;
    uint8_t writesDepth = 1;
    uint8_t stencilTest = 8, stencil = 0, stencilOp = 0, stencilReadMask = 255, stencilWriteMask = 255;

    void Set(PropertyId property, float value);  // others are left alone
    void Read(const ShaderValues& values);       // those that a material sets

    /// Tells OpenGL what differs from `before`, and everything without that.
    void Apply(const GlState* before) const;

    bool blends() const
    {
        return blendOp || alphaOp || sourceBlend != 1 || targetBlend || sourceAlphaBlend != 1 || targetAlphaBlend;
    }

    friend bool operator==(const GlState&, const GlState&) = default;
};

}
