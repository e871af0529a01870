/*
 * Gives textures and splines their own rules for blending and copying, and describes the parameter
 * classes to the type system. A description takes its class name from `parameterName`, so the
 * names have to stand above the registration that uses them. Spline samples are kept per frame,
 * which is why these functions pass on `Time::frameCount`.
 */
#include "render/postprocess/settings/parameter_override.h"

#include "host/render/textures/texture.h"
#include "host/scene/time.h"
#include "render/postprocess/settings/describe_effect.h"

namespace Draxen::PostProcessing
{

void ParameterValues::Interp(Ref<Texture>& value, const Ref<Texture>& from, const Ref<Texture>& to, float t)
{
    // With a texture on one side only, that one is taken whatever `t` is: none to A at 0 gives A,
    // and so does A to none at 1. With two, A to B gives A at 0 and B at 0.01.
    value = to && (t > 0 || !from) ? to : from;
}

void ParameterValues::Interp(Spline& value, const Spline& from, const Spline& to, float t)
{
    // `Mix` fills only the samples and leaves the curve of `value` as it was. At the end of a
    // blend the whole spline is taken instead.
    if (t == 1)
        Copy(value, to);
    else
        value.Mix(from, to, t, Time::frameCount);
}

void ParameterValues::Copy(Spline& value, const Spline& from)
{
    from.Cache(Time::frameCount);  // the source keeps its samples from frame to frame, the copy would take them again
    value = from;
}

void ParameterBase::Describe(TypeBuilder<ParameterBase>& t)
{
    t.Name("Host.PostProcessing.ParameterOverride");
    t.Saved("overrideState", &ParameterBase::overrideState);
}

template <>
constexpr const char* parameterName<BoolParameter> = "Host.PostProcessing.BoolParameter";
template <>
constexpr const char* parameterName<IntParameter> = "Host.PostProcessing.IntParameter";
template <>
constexpr const char* parameterName<FloatParameter> = "Host.PostProcessing.FloatParameter";
template <>
constexpr const char* parameterName<ColorParameter> = "Host.PostProcessing.ColorParameter";
template <>
constexpr const char* parameterName<Vector2Parameter> = "Host.PostProcessing.Vector2Parameter";
template <>
constexpr const char* parameterName<Vector3Parameter> = "Host.PostProcessing.Vector3Parameter";
template <>
constexpr const char* parameterName<Vector4Parameter> = "Host.PostProcessing.Vector4Parameter";
template <>
constexpr const char* parameterName<TextureParameter> = "Host.PostProcessing.TextureParameter";
template <>
constexpr const char* parameterName<TransformParameter> = "Host.PostProcessing.TransformParameter";
template <>
constexpr const char* parameterName<SplineParameter> = "Host.PostProcessing.SplineParameter";

// Each class after `ParameterBase` needs a name above, or the assertion in its `Describe` stops
// the build.
static const Registered<ParameterBase, BoolParameter, IntParameter, FloatParameter, ColorParameter, Vector2Parameter,
                        Vector3Parameter, Vector4Parameter, TextureParameter, TransformParameter, SplineParameter>
    registered;

}
