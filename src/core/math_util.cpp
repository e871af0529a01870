/*
 * Compares values component by component within a tolerance, and measures squared distances to and
 * between segments. The larger comparisons split into smaller ones down to single floats, where a
 * difference of exactly `eps` already fails.
 */
#include "core/math_util.h"

#include "host/scene/transform.h"

#include <limits>

namespace Draxen::Utility
{

bool MathUtil::Approximately(Vector2 a, Vector2 b, float eps)
{
    return Approximately(a.x, b.x, eps) && Approximately(a.y, b.y, eps);
}

bool MathUtil::Approximately(Vector3 a, Vector3 b, float eps)
{
    return Approximately(a.XY(), b.XY(), eps) && Approximately(a.z, b.z, eps);
}

bool MathUtil::Approximately(const Quaternion& a, const Quaternion& b, float eps)
{
    return Approximately(Vector3{a.x, a.y, a.z}, Vector3{b.x, b.y, b.z}, eps) && Approximately(a.w, b.w, eps);
}

bool MathUtil::Approximately(const Color& a, const Color& b, float eps)
{
    return Approximately(Vector3{a.r, a.g, a.b}, Vector3{b.r, b.g, b.b}, eps) && Approximately(a.a, b.a, eps);
}

bool MathUtil::ApproximatelyWithoutScale(const Transform& a, const Transform& b, float eps)
{
    return Approximately(a.position(), b.position(), eps) && Approximately(a.rotation(), b.rotation(), eps);
}

// For a segment from (0,0,0) to (4,0,0) and the point (1,2,0), e is 4 and f is 16, so the result
// is 5 - 16 / 16 = 4.
float TriggerUtil::SqrDistPoint2Segment(Vector3 sa, Vector3 sb, Vector3 c)
{
    const Vector3 ab = sb - sa, ac = c - sa;
    const float e = Vector3::Dot(ac, ab);
    // Also catches a segment without length, so f is above 0 at the division.
    if (e <= 0) return ac.SquaredLength();
    const float f = ab.SquaredLength();
    return e >= f ? (c - sb).SquaredLength() : ac.SquaredLength() - e * e / f;
}

// Returns the squared distance, not a point.
float TriggerUtil::ClosestPointSegment2Segment(Vector3 p1, Vector3 q1, Vector3 p2, Vector3 q2)
{
    // So small that practically only segments of length 0 count as points.
    constexpr float epsilon = std::numeric_limits<float>::denorm_min();
    const Vector3 d1 = q1 - p1, d2 = q2 - p2, r = p1 - p2;
    const float a = d1.SquaredLength(), e = d2.SquaredLength(), f = Vector3::Dot(d2, r);
    if (a <= epsilon && e <= epsilon) return r.SquaredLength();

    float s = 0, t = 0;  // how far along each segment
    if (a <= epsilon) {
        t = Mathx::Clamp01(f / e);
    } else {
        const float c = Vector3::Dot(d1, r);
        if (e <= epsilon) {
            s = Mathx::Clamp01(-c / a);
        } else {
            const float b = Vector3::Dot(d1, d2);
            const float denominator = a * e - b * b;
            // Parallel segments have no single nearest pair, so s starts at 0 and t follows from
            // it.
            s = denominator != 0 ? Mathx::Clamp01((b * f - c * e) / denominator) : 0;
            t = (b * s + f) / e;
            // Once t is held at an end, s must be found anew for that end point.
            if (t < 0) {
                t = 0;
                s = Mathx::Clamp01(-c / a);
            } else if (t > 1) {
                t = 1;
                s = Mathx::Clamp01((b - c) / a);
            }
        }
    }
    return (p1 + d1 * s - (p2 + d2 * t)).SquaredLength();
}

}
