#pragma once

#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

/// Adds one bounce of light from what is on the screen.
class SSGI : public PostProcessEffectSettings
{
public:
    BoolParameter onlyGlobalIllumination{false};
    FloatParameter intensity{0.3f};
    Vector4Parameter downsampleLevel{{8, 8, 4, 2}};  // the divisor of the size at each `ssgiQualityLevel`
    BoolParameter blur{true};
    IntParameter blurIterator{5};  // at most 16
    BoolParameter taa{true};       // gathers the light over time

    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override;

    static void Describe(TypeBuilder<SSGI>& t);
};

}
