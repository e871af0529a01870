/*
 * Evaluates a number or a colour of a particle system by its mode: fixed, between two, along a
 * curve or gradient, or between two of those. The caller brings both time and chance; nothing is
 * drawn here, so equal arguments give equal results.
 */
#include "host/particles/particle_values.h"

#include "host/object/describe.h"

#include <algorithm>

namespace host
{

float ParticleValue::Evaluate(float time, float chance) const
{
    switch (mode) {
        case Constant: return constant;
        // Constants of 2 and 6 with a chance of 0.25 give 3.
        case TwoConstants: return Mathx::Lerp(constantMin, constant, chance);
        case Curve: return curve.Evaluate(time) * multiplier;
        case TwoCurves: return Mathx::Lerp(curveMin.Evaluate(time), curve.Evaluate(time), chance) * multiplier;
    }
    return 0;
}

// With curves the search starts at 0, so the result is never negative, and a curve without keys
// gives 0.
float ParticleValue::Highest() const
{
    if (mode == Constant) return constant;
    if (mode == TwoConstants) return std::max(constantMin, constant);
    float highest = 0;
    for (const CurvePoint& key : curve.keys()) highest = std::max(highest, key.value * multiplier);
    return highest;
}

Color ParticleColor::Evaluate(float time, float chance) const
{
    switch (mode) {
        case Constant: return color;
        case TwoConstants: return Color::Lerp(colorMin, color, chance);
        case OverTime: return gradient.Evaluate(time);
        case TwoGradients: return Color::Lerp(gradientMin.Evaluate(time), gradient.Evaluate(time), chance);
        // Here chance picks the place on the gradient and time plays no part.
        case Random: return gradient.Evaluate(chance);
    }
    return color;
}

float ParticleValue::scale() const
{
    return mode == Constant || mode == TwoConstants ? constant : multiplier;
}

void ParticleValue::SetScale(float scale)
{
    if (mode == Constant || mode == TwoConstants) {
        constant = scale;
        // Keeps the lower bound from passing the upper: 2 to 6 set to 1 becomes 1 to 1, while set
        // to 4 it becomes 2 to 4.
        constantMin = std::min(constantMin, scale);
    } else {
        multiplier = scale;
    }
}

void ParticleValue::Describe(TypeBuilder<ParticleValue>& t)
{
    t.Name("Host.ParticleValue");
    t.Saved("mode", &ParticleValue::mode);
    t.Saved("constantMin", &ParticleValue::constantMin);
    t.Saved("constant", &ParticleValue::constant);
    t.Saved("curveMin", &ParticleValue::curveMin);
    t.Saved("curve", &ParticleValue::curve);
    t.Saved("multiplier", &ParticleValue::multiplier);
}

void ParticleColor::Describe(TypeBuilder<ParticleColor>& t)
{
    t.Name("Host.ParticleColor");
    t.Saved("mode", &ParticleColor::mode);
    t.Saved("colorMin", &ParticleColor::colorMin);
    t.Saved("color", &ParticleColor::color);
    t.Saved("gradientMin", &ParticleColor::gradientMin);
    t.Saved("gradient", &ParticleColor::gradient);
}

static const Registered<ParticleValue, ParticleColor> registered;

}
