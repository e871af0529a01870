#pragma once

#include "host/maths/curve.h"

namespace host
{

/// A number of a particle system: fixed, drawn between two, along a curve, or between two curves.
struct ParticleValue {
    enum Mode : int { Constant, Curve, TwoCurves, TwoConstants };

    Mode mode = Constant;
    float constantMin = 0, constant = 0;  // the first only between two
    AnimationCurve curveMin, curve;
    float multiplier = 1;  // of the curves

    ParticleValue(float constant = 0) : constant(constant) {}
    ParticleValue(float min, float max) : mode(TwoConstants), constantMin(min), constant(max) {}
    ParticleValue(float multiplier, AnimationCurve curve) : mode(Curve), curve(std::move(curve)), multiplier(multiplier) {}

    float Evaluate(float time, float chance) const;  // both from 0 to 1
    float Highest() const;
    float scale() const;  // what its curves are multiplied by, or the fixed number itself
    void SetScale(float scale);

    static void Describe(TypeBuilder<ParticleValue>& t);
};

/// A colour of a particle system, likewise.
struct ParticleColor {
    enum Mode : int { Constant, OverTime, TwoConstants, TwoGradients, Random };

    Mode mode = Constant;
    Color colorMin = Color::White, color = Color::White;
    Gradient gradientMin, gradient;

    ParticleColor(Color color = Color::White) : color(color) {}
    ParticleColor(Color min, Color max) : mode(TwoConstants), colorMin(min), color(max) {}
    ParticleColor(Gradient gradient) : mode(OverTime), gradient(std::move(gradient)) {}

    Color Evaluate(float time, float chance) const;

    static void Describe(TypeBuilder<ParticleColor>& t);
};

}
