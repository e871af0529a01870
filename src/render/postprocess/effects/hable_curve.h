#pragma once

namespace Draxen::PostProcessing
{

/// A filmic tone curve of three power segments: toe, middle and shoulder. It rises from 0 to 1 at its white point.
class HableCurve
{
public:
    /// y = e ^ lnA * x ^ B, moved and mirrored.
    struct Segment {
        float offsetX = 0, offsetY = 0, scaleX = 1, scaleY = 1, lnA = 0, B = 1;

        float Eval(float x) const;
    };
    struct Shape {
        float toeStrength = 0, toeLength = 0.5f;                               // 0 to 1
        float shoulderStrength = 0, shoulderLength = 0.5f, shoulderAngle = 0;  // the length in stops, the others 0 to 1
        float gamma = 1;
    };

    float whitePoint = 1;
    float x0 = 0, x1 = 0;  // where the segments meet, in fractions of the white point
    Segment toe, mid, shoulder;

    explicit HableCurve(const Shape& shape);
    float Eval(float x) const;
};

}
