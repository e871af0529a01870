/*
 * Turns the small numbers that materials use for blending, depth, culling, colors and stencil into
 * OpenGL calls. Numbers come in as floats, one at a time through `Set` or from a material's values
 * through `Read`, and both find the field in the same table of properties. `Apply` then looks up
 * OpenGL's names for the fields and sends the groups that differ from an earlier state. Only that
 * last step touches the device.
 */
#include "host/render/device/gl/gl_state.h"

#include "host/render/device/shader_values.h"
#include "host/render/materials/shader.h"

#include <epoxy/gl.h>
#include <algorithm>

namespace host
{

namespace
{

// A number beyond the table gets the first entry instead of reading past the end: 11 as a blend
// factor gives GL_ZERO.
template <size_t N>
GLenum Pick(const GLenum (&names)[N], uint8_t number)
{
    return names[number < N ? number : 0];
}

// A factor's place is the material's number, so the order must agree with `GlState::Blend`: 5 is
// GL_SRC_ALPHA, 10 is GL_ONE_MINUS_SRC_ALPHA.
GLenum Factor(uint8_t number)
{
    static constexpr GLenum names[] = {GL_ZERO,
                                       GL_ONE,
                                       GL_DST_COLOR,
                                       GL_SRC_COLOR,
                                       GL_ONE_MINUS_DST_COLOR,
                                       GL_SRC_ALPHA,
                                       GL_ONE_MINUS_SRC_COLOR,
                                       GL_DST_ALPHA,
                                       GL_ONE_MINUS_DST_ALPHA,
                                       GL_SRC_ALPHA_SATURATE,
                                       GL_ONE_MINUS_SRC_ALPHA};
    return Pick(names, number);
}

GLenum Operation(uint8_t number)
{
    static constexpr GLenum names[] = {GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_FUNC_REVERSE_SUBTRACT, GL_MIN, GL_MAX};
    return Pick(names, number);
}

GLenum Comparison(uint8_t number)
{
    static constexpr GLenum names[] = {GL_ALWAYS,  GL_NEVER,    GL_LESS,   GL_EQUAL, GL_LEQUAL,
                                       GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};
    return Pick(names, number);
}

GLenum StencilAction(uint8_t number)
{
    static constexpr GLenum names[] = {GL_KEEP, GL_ZERO, GL_REPLACE, GL_INCR, GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};
    return Pick(names, number);
}

void Switch(GLenum what, bool on)
{
    on ? glEnable(what) : glDisable(what);
}

}

namespace
{

struct Property {
    PropertyId id;
    uint8_t GlState::* field;
    uint8_t GlState::* alphaField = nullptr;  // also set by it

    void Write(GlState& state, float value) const
    {
        // Clamped before the cast, which would otherwise wrap 256 around to 0.
        state.*field = static_cast<uint8_t>(std::clamp(Mathx::ToInt(value), 0, 255));
        if (alphaField) state.*alphaField = state.*field;
    }
};

const std::vector<Property>& Properties()
{
    // The order matters to `Read`, which goes from top to bottom: "_SrcBlend" also sets the alpha
    // factor, and "_SrcBlendAlpha" must come later to replace it. The table is never deleted, so
    // it outlives other statics.
    static const auto& properties = *new std::vector<Property>{
        {PropertyKey("_BlendOp").id, &GlState::blendOp, &GlState::alphaOp},
        {PropertyKey("_SrcBlend").id, &GlState::sourceBlend, &GlState::sourceAlphaBlend},
        {PropertyKey("_DstBlend").id, &GlState::targetBlend, &GlState::targetAlphaBlend},
        {PropertyKey("_BlendOpAlpha").id, &GlState::alphaOp},
        {PropertyKey("_SrcBlendAlpha").id, &GlState::sourceAlphaBlend},
        {PropertyKey("_DstBlendAlpha").id, &GlState::targetAlphaBlend},
        {PropertyKey("_ZWrite").id, &GlState::writesDepth},
        {PropertyKey("_ZTest").id, &GlState::depthTest},
        {PropertyKey("_Cull").id, &GlState::cull},
        {PropertyKey("_ColorMask").id, &GlState::colorMask},
        {PropertyKey("_StencilComp").id, &GlState::stencilTest},
        {PropertyKey("_Stencil").id, &GlState::stencil},
        {PropertyKey("_StencilOp").id, &GlState::stencilOp},
        {PropertyKey("_StencilReadMask").id, &GlState::stencilReadMask},
        {PropertyKey("_StencilWriteMask").id, &GlState::stencilWriteMask},
        {PropertyKey("_StencilRef").id, &GlState::stencil},  // as post-processing calls them
        {PropertyKey("_ReadMask").id, &GlState::stencilReadMask},
    };
    return properties;
}

}

void GlState::Set(PropertyId id, float value)
{
    const auto found = std::ranges::find(Properties(), id, &Property::id);
    if (found != Properties().end()) found->Write(*this, value);
}

void GlState::Read(const ShaderValues& values)
{
    const GlState before = *this;
    for (const Property& property : Properties()) {
        if (const float* value = values.FindNumber(property.id)) property.Write(*this, *value);
    }
    // Zero for both factors would turn whatever is drawn black, so it counts as no choice and all
    // four factors return to what they were. The operations keep what was read.
    if (sourceBlend || targetBlend) return;
    sourceBlend = before.sourceBlend, targetBlend = before.targetBlend;  // only declared
    sourceAlphaBlend = before.sourceAlphaBlend, targetAlphaBlend = before.targetAlphaBlend;
}

void GlState::Apply(const GlState* before) const
{
    // Without `before` every group counts as different; with it, one changed field is enough to
    // send its whole group.
    const auto differs = [&](auto... fields) { return !before || ((this->*fields != before->*fields) || ...); };
    if (differs(&GlState::blendOp, &GlState::alphaOp)) glBlendEquationSeparate(Operation(blendOp), Operation(alphaOp));
    if (differs(&GlState::sourceBlend, &GlState::targetBlend, &GlState::sourceAlphaBlend, &GlState::targetAlphaBlend))
        glBlendFuncSeparate(Factor(sourceBlend), Factor(targetBlend), Factor(sourceAlphaBlend), Factor(targetAlphaBlend));
    // Compares the outcome rather than the fields: going from factors 5 and 10 to 1 and 1 changes
    // the factors, but blending simply stays on.
    if (!before || blends() != before->blends()) Switch(GL_BLEND, blends());
    if (differs(&GlState::depthTest)) glDepthFunc(Comparison(depthTest));
    if (differs(&GlState::writesDepth)) glDepthMask(writesDepth);
    if (differs(&GlState::cull)) {
        Switch(GL_CULL_FACE, cull != 0);
        glCullFace(cull == 1 ? GL_FRONT : GL_BACK);
    }
    // Red is the highest bit and alpha the lowest, so 15 writes all four and 14 leaves alpha
    // alone.
    if (differs(&GlState::colorMask)) glColorMask(colorMask & 8, colorMask & 4, colorMask & 2, colorMask & 1);
    if (!differs(&GlState::stencilTest, &GlState::stencil, &GlState::stencilOp, &GlState::stencilReadMask,
                 &GlState::stencilWriteMask)) {
        return;
    }
    // Tests 0 and 8 always pass and need no stencil by themselves. An operation does, as OpenGL
    // changes the stencil only while the test is on: 8 with operation 2 switches it on for
    // GL_REPLACE.
    Switch(GL_STENCIL_TEST, stencilTest % 8 || stencilOp);
    glStencilFunc(Comparison(stencilTest), stencil, stencilReadMask);
    glStencilOp(GL_KEEP, GL_KEEP, StencilAction(stencilOp));
    glStencilMask(stencilWriteMask);
}

}
