#pragma once

#include "render/postprocess/post_process_animation_adapter.h"
#include "render/postprocess/settings/post_process_effect_settings.h"

namespace Draxen::PostProcessing
{

enum class AutoFocusMode : int { Near = 1, Mid, Far };
enum class KernelSize : int { Small, Medium, Large, VeryLarge };
using AutoFocusModeParameter = ParameterOverride<AutoFocusMode>;
using KernelSizeParameter = ParameterOverride<KernelSize>;

/// The depth of field of normal play: one blur at a reduced size, which the uber shader mixes in.
class DepthOfField : public PostProcessEffectSettings
{
public:
    BoolParameter exEffect{false};
    BoolParameter viewCoc{false};  // shows the circle of confusion
    FloatParameter focusDistance{10};
    FloatParameter lensAperture{1};  // kept in profiles, not applied
    AutoFocusModeParameter autoFocusMode{AutoFocusMode::Mid};
    IntParameter aperture{3};  // 0 to 7; 0 is off
    FloatParameter focalLength{50};
    FloatParameter nearFieldDensity{1}, farFieldDensity{1};
    BoolParameter autoFocus{false};  // the focal length follows the field of view
    KernelSizeParameter kernelSize{KernelSize::Small};
    FloatParameter blurStrength{2};  // the blur has this fraction of the picture's size, 2 to 3

    void SetBlurDensity(float density);  // overrides both
    bool IsEnabledAndSupported(const PostProcessRenderContext& context) const override;
    void OverrideWithAnimation(const PostProcessAnimationAdapter::DepthOfFieldModel& model);

    static void Describe(TypeBuilder<DepthOfField>& t);
};

}
