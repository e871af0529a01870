/*
 * Tells the type system the names and fields of the animated effect records, and converts the two
 * bloom thresholds between gamma and linear values. There is one `Describe` overload per record,
 * told apart by the builder's type, so the records need no describing function of their own.
 * `Registered` at the end lists the records and is constructed with the program's static objects.
 * A new field needs a line in the overload of its record, and a new record also needs an entry in
 * that list.
 */
#include "render/postprocess/post_process_animation_adapter.h"

#include "host/object/describe.h"
#include "render/postprocess/effects/color_utilities.h"

namespace Draxen::PostProcessing::PostProcessAnimationAdapter
{

// The record keeps the gamma value, which is also what is saved. The linear one is worked out at
// each call, so the two can't get out of step.
float BloomModel::thresholdLinear() const
{
    return ColorUtilities::GammaToLinear(threshold);
}

// Converts back to gamma before storing, so that `thresholdLinear` then returns the value that was
// set, apart from rounding.
void BloomModel::SetThresholdLinear(float value)
{
    threshold = ColorUtilities::LinearToGamma(value);
}

// Works on a value of its own: changing one threshold leaves the other as it was.
float BloomModel::thresholdLinearFar() const
{
    return ColorUtilities::GammaToLinear(thresholdFar);
}

void BloomModel::SetThresholdLinearFar(float value)
{
    thresholdFar = ColorUtilities::LinearToGamma(value);
}

// The names are strings of their own: renaming a C++ member or namespace doesn't change them, and
// they have to stay the same for values already saved under them.
void Describe(TypeBuilder<DepthOfFieldModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.DepthOfFieldModel");
    t.Saved("enabled", &DepthOfFieldModel::enabled);
    t.Saved("exEffect", &DepthOfFieldModel::exEffect);
    t.Saved("viewCOC", &DepthOfFieldModel::viewCOC);
    t.Saved("focusDistance", &DepthOfFieldModel::focusDistance);
    t.Saved("aperture", &DepthOfFieldModel::aperture);
    t.Saved("focalLength", &DepthOfFieldModel::focalLength);
    t.Saved("nearFieldDensity", &DepthOfFieldModel::nearFieldDensity);
    t.Saved("farFieldDensity", &DepthOfFieldModel::farFieldDensity);
    t.Saved("blurStrength", &DepthOfFieldModel::blurStrength);
}

void Describe(TypeBuilder<OutlineModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.OutlineModel");
    t.Saved("enabled", &OutlineModel::enabled);
    t.Saved("edgeColor", &OutlineModel::edgeColor);
    t.Saved("nonEdgeColor", &OutlineModel::nonEdgeColor);
    t.Saved("sampleRange", &OutlineModel::sampleRange);
    t.Saved("depthThreshold", &OutlineModel::depthThreshold);
    t.Saved("depthArea", &OutlineModel::depthArea);
}

void Describe(TypeBuilder<WaveModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.WaveModel");
    t.Saved("enabled", &WaveModel::enabled);
    t.Saved("distanceFactor", &WaveModel::distanceFactor);
    t.Saved("timeFactor", &WaveModel::timeFactor);
    t.Saved("totalFactor", &WaveModel::totalFactor);
    t.Saved("waveWidth", &WaveModel::waveWidth);
    t.Saved("waveSpeed", &WaveModel::waveSpeed);
    t.Saved("progress", &WaveModel::progress);
}

void Describe(TypeBuilder<RadialBlurModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.RadialBlurModel");
    t.Saved("enabled", &RadialBlurModel::enabled);
    t.Saved("blurStrength", &RadialBlurModel::blurStrength);
    t.Saved("sampleDistance", &RadialBlurModel::sampleDistance);
    t.Saved("colorImpact", &RadialBlurModel::colorImpact);
    t.Saved("radiusMask", &RadialBlurModel::radiusMask);
    t.Saved("movingCenter", &RadialBlurModel::movingCenter);
}

// `offsetR` and `offsetG` are saved apart from the four components of `rgbOffset`; there is no
// third value of that kind.
void Describe(TypeBuilder<ChromaticAberrationModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.ChromaticAberrationModel");
    t.Saved("enabled", &ChromaticAberrationModel::enabled);
    t.Saved("progress", &ChromaticAberrationModel::progress);
    t.Saved("strength", &ChromaticAberrationModel::strength);
    t.Saved("rgbOffset", &ChromaticAberrationModel::rgbOffset);
    t.Saved("offsetR", &ChromaticAberrationModel::offsetR);
    t.Saved("offsetG", &ChromaticAberrationModel::offsetG);
}

// `userLut` is a reference to a texture, unlike the plain values beside it, and may be empty.
void Describe(TypeBuilder<LutModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.LutModel");
    t.Saved("enabled", &LutModel::enabled);
    t.Saved("userLut", &LutModel::userLut);
    t.Saved("blend", &LutModel::blend);
}

// `PostProcessAnimation` gives this record to its own stencil object, not to settings in the
// volume. The layer takes the same type in `AskForStencil`.
void Describe(TypeBuilder<StencilModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.StencilModel");
    t.Saved("enabled", &StencilModel::enabled);
    t.Saved("stencilRef", &StencilModel::stencilRef);
    t.Saved("stencilReadMask", &StencilModel::stencilReadMask);
}

// The linear thresholds are left out, since they follow from `threshold` and `thresholdFar`;
// saving them too would give two sources for one value.
void Describe(TypeBuilder<BloomModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.BloomModel");
    t.Saved("enabled", &BloomModel::enabled);
    t.Saved("fastMode", &BloomModel::fastMode);
    t.Saved("intensity", &BloomModel::intensity);
    t.Saved("threshold", &BloomModel::threshold);
    t.Saved("thresholdFar", &BloomModel::thresholdFar);
    t.Saved("startMultiBloom", &BloomModel::startMultiBloom);
    t.Saved("thresholdFarScale", &BloomModel::thresholdFarScale);
    t.Saved("softKnee", &BloomModel::softKnee);
    t.Saved("radius", &BloomModel::radius);
    t.Saved("antiFlicker", &BloomModel::antiFlicker);
    t.Saved("hackBrightness", &BloomModel::hackBrightness);
    t.Saved("hackRadius", &BloomModel::hackRadius);
}

// These six fields match what `SunShafts::OverrideWithAnimation` copies. A field added here
// doesn't reach the effect until it is copied there too.
void Describe(TypeBuilder<SunShaftsModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.SunShaftsModel");
    t.Saved("enabled", &SunShaftsModel::enabled);
    t.Saved("sunColor", &SunShaftsModel::sunColor);
    t.Saved("sunThreshold", &SunShaftsModel::sunThreshold);
    t.Saved("sunShaftBlurRadius", &SunShaftsModel::sunShaftBlurRadius);
    t.Saved("sunShaftIntensity", &SunShaftsModel::sunShaftIntensity);
    t.Saved("maxRadius", &SunShaftsModel::maxRadius);
}

// `PostProcessAnimation` has no field for this record or for the two after it, so that component
// doesn't carry their values to an effect.
void Describe(TypeBuilder<ColorFilterModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.ColorFilterModel");
    t.Saved("enabled", &ColorFilterModel::enabled);
    t.Saved("color", &ColorFilterModel::color);
    t.Saved("brightness", &ColorFilterModel::brightness);
    t.Saved("contrast", &ColorFilterModel::contrast);
    t.Saved("saturation", &ColorFilterModel::saturation);
    t.Saved("strength", &ColorFilterModel::strength);
}

void Describe(TypeBuilder<DissolveConvertModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.DissolveConvertModel");
    t.Saved("enabled", &DissolveConvertModel::enabled);
    t.Saved("edgeColor", &DissolveConvertModel::edgeColor);
    t.Saved("edgeNoiseTex", &DissolveConvertModel::edgeNoiseTex);
    t.Saved("maskUV", &DissolveConvertModel::maskUV);
    t.Saved("masklength", &DissolveConvertModel::masklength);
    t.Saved("maskledge", &DissolveConvertModel::maskledge);
    t.Saved("maskedgeStrength", &DissolveConvertModel::maskedgeStrength);
    t.Saved("position", &DissolveConvertModel::position);
}

void Describe(TypeBuilder<ScreenCrushModel>& t)
{
    t.Name("Host.PostProcessing.PostProcessAnimationAdapter.ScreenCrushModel");
    t.Saved("enabled", &ScreenCrushModel::enabled);
}

// The overloads above must be declared before this point, because constructing `registered` is
// what puts them to use.
static const Registered<DepthOfFieldModel, OutlineModel, WaveModel, RadialBlurModel, ChromaticAberrationModel, LutModel,
                        StencilModel, BloomModel, SunShaftsModel, ColorFilterModel, DissolveConvertModel, ScreenCrushModel>
    registered;

}
