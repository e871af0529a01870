#pragma once

#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

/// The passes of the blend shader.
enum class OITBlendType : int {
    LinkedList,
    AdaptiveTransparency4,
    AdaptiveTransparency8,
    HybirdTransparency4,
    HybirdTransparency8,
    DebugPixelsOverdraw,
    DebugPixelsOverflow
};
using OITBlendTypeParameter = ParameterOverride<OITBlendType>;

/// Order-independent transparency: transparent shaders append to a list for each pixel, and the lists are blended afterwards.
class OIT : public PostProcessEffectSettings
{
public:
    OITBlendTypeParameter blendType{OITBlendType::LinkedList};
    IntParameter bufferLayerCount{4};  // fragments for each pixel, 1 to 10

    static bool IsSupported();
    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override { return enabled && IsSupported(); }

    static void Describe(TypeBuilder<OIT>& t);
};

}
