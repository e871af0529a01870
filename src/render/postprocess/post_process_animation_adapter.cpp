#include "render/postprocess/post_process_animation_adapter.h"

#include "host/object/describe.h"
#include "host/render/texture.h"
#include "render/postprocess/effects/color_utilities.h"

namespace Draxen::PostProcessing::PostProcessAnimationAdapter
{

float BloomModel::thresholdLinear() const
{
    return ColorUtilities::GammaToLinear(threshold);
}

void BloomModel::SetThresholdLinear(float value)
{
    threshold = ColorUtilities::LinearToGamma(value);
}

float BloomModel::thresholdLinearFar() const
{
    return ColorUtilities::GammaToLinear(thresholdFar);
}

void BloomModel::SetThresholdLinearFar(float value)
{
    thresholdFar = ColorUtilities::LinearToGamma(value);
}

void Describe(TypeBuilder<DepthOfFieldModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.DepthOfFieldModel");
    @SAVED DepthOfFieldModel enabled exEffect viewCOC focusDistance aperture focalLength nearFieldDensity farFieldDensity blurStrength
}

void Describe(TypeBuilder<OutlineModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.OutlineModel");
    @SAVED OutlineModel enabled edgeColor nonEdgeColor sampleRange depthThreshold depthArea
}

void Describe(TypeBuilder<WaveModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.WaveModel");
    @SAVED WaveModel enabled distanceFactor timeFactor totalFactor waveWidth waveSpeed progress
}

void Describe(TypeBuilder<RadialBlurModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.RadialBlurModel");
    @SAVED RadialBlurModel enabled blurStrength sampleDistance colorImpact radiusMask movingCenter
}

void Describe(TypeBuilder<ChromaticAberrationModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.ChromaticAberrationModel");
    @SAVED ChromaticAberrationModel enabled progress strength rgbOffset offsetR offsetG
}

void Describe(TypeBuilder<LutModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.LutModel");
    @SAVED LutModel enabled userLut blend
}

void Describe(TypeBuilder<StencilModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.StencilModel");
    @SAVED StencilModel enabled stencilRef stencilReadMask
}

void Describe(TypeBuilder<BloomModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.BloomModel");
    @SAVED BloomModel enabled fastMode intensity threshold thresholdFar startMultiBloom thresholdFarScale softKnee radius antiFlicker hackBrightness hackRadius
}

void Describe(TypeBuilder<SunShaftsModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.SunShaftsModel");
    @SAVED SunShaftsModel enabled sunColor sunThreshold sunShaftBlurRadius sunShaftIntensity maxRadius
}

void Describe(TypeBuilder<ColorFilterModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.ColorFilterModel");
    @SAVED ColorFilterModel enabled color brightness contrast saturation strength
}

void Describe(TypeBuilder<DissolveConvertModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.DissolveConvertModel");
    @SAVED DissolveConvertModel enabled edgeColor edgeNoiseTex maskUV masklength maskledge maskedgeStrength position
}

void Describe(TypeBuilder<ScreenCrushModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.ScreenCrushModel");
    @SAVED ScreenCrushModel enabled
}

static const Registered<DepthOfFieldModel, OutlineModel, WaveModel, RadialBlurModel, ChromaticAberrationModel, LutModel, StencilModel, BloomModel, SunShaftsModel, ColorFilterModel, DissolveConvertModel, ScreenCrushModel> registered;

}
