/*
 * Builds a tone curve from three power segments and evaluates it. The constructor places the
 * joints, gives neighbouring segments the same height and slope there, and scales the result to
 * reach 1 at the white point.
 */
#include "render/postprocess/effects/hable_curve.h"

#include "host/maths/mathx.h"

#include <algorithm>

namespace Draxen::PostProcessing
{

using host::Mathx;

/// Fits the power curve from the origin that passes (x, y) with that slope.
static void Fit(HableCurve::Segment& segment, float x, float y, float slope)
{
    // The slope of the power curve at x is B * y / x, solved here for B. For (0.5, 0.25) and slope
    // 1, B is 2 and lnA is 0: y = x * x.
    segment.B = slope * x / y;
    segment.lnA = std::log(y) - segment.B * std::log(x);
}

float HableCurve::Segment::Eval(float x) const
{
    const float along = (x - offsetX) * scaleX;
    // The logarithm needs a positive argument; at or below the segment's origin the power counts
    // as 0.
    return (along > 0 ? std::exp(lnA + B * std::log(along)) : 0) * scaleY + offsetY;
}

HableCurve::HableCurve(const Shape& shape)
{
    constexpr float Tiny = 1e-5f;
    const float stops = std::max(shape.shoulderLength, 0.0f), angle = Mathx::Clamp01(shape.shoulderAngle);
    const float gamma = std::max(shape.gamma, Tiny);

    const float toeX = std::max(std::pow(Mathx::Clamp01(shape.toeLength), 2.2f) * 0.5f, Tiny);
    const float toeY = std::max((1 - Mathx::Clamp01(shape.toeStrength)) * toeX, Tiny);
    const float straight = (1 - Mathx::Clamp(shape.shoulderStrength, Tiny, 1 - Tiny)) * (1 - toeY);
    whitePoint = toeX + 1 - toeY + std::exp2(stops) - 1;
    x0 = toeX / whitePoint;
    x1 = (toeX + straight) / whitePoint;

    const float slope = whitePoint;  // it was 1 before x was divided by the white point
    const auto slopeAt = [&](float y) { return gamma * slope * std::pow(y, gamma - 1); };
    mid = {.offsetX = x0 - toeY / slope, .lnA = gamma * std::log(slope), .B = gamma};
    Fit(toe, x0, std::pow(toeY, gamma), slopeAt(toeY));
    // Mirrored on both axes, so this segment is fitted backwards from its end point and flattens
    // towards it.
    shoulder = {1 + whitePoint * 2 * angle * stops, std::pow(1 + 0.5f * angle * stops, gamma), -1, -1};
    Fit(shoulder, shoulder.offsetX - x1, shoulder.offsetY - std::pow(toeY + straight, gamma), slopeAt(toeY + straight));

    const float scale = 1 / shoulder.Eval(1);
    for (Segment* segment : {&toe, &mid, &shoulder}) segment->offsetY *= scale, segment->scaleY *= scale;
}

float HableCurve::Eval(float x) const
{
    const float along = x / whitePoint;
    return (along < x0 ? toe : along < x1 ? mid : shoulder).Eval(along);
}

}
