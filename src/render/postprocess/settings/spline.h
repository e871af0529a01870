#pragma once

#include "core/names.h"
#include "host/maths/curve.h"

#include <array>

namespace Draxen::PostProcessing
{

/// A grading curve, with its samples for the lookup texture.
class Spline
{
public:
    static constexpr int k_Precision = 128;
    static constexpr float k_Step = 1.0f / k_Precision;
    using Samples = std::array<float, k_Precision>;

    AnimationCurve curve;

    Spline() = default;
    /// `zeroValue` is its value while it has no keys. A looping one repeats over `range`.
    Spline(AnimationCurve curve, float zeroValue, bool loop, float range);

    /// Brings the samples and the loop up to date, at most once a frame.
    void Cache(int frame) const;
    const Samples& cachedData() const { return samples; }
    float Evaluate(float t) const;
    /// Takes the samples between those of two curves, for the rest of this frame. Either may be this one.
    void Mix(const Spline& from, const Spline& to, float t, int frame);
    uint32_t GetHash() const;

    static void Describe(TypeBuilder<Spline>& t);

private:
    bool Loops() const { return loop && curve.length() > 1; }

    bool loop = false;
    float zeroValue = 0, range = 1;

    mutable Samples samples{};
    mutable AnimationCurve loopingCurve, sampledCurve;
    mutable bool isSampled = false;  // `samples` are those of `sampledCurve`
    mutable int frameCount = -1;
};

}
