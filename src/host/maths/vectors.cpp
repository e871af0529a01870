/*
 * Implements the longer vector operations: angles, projection, interpolation and limited steps
 * towards a target. Templates hold the logic that 2D and 3D vectors share, and the public methods
 * forward to them. The clamped interpolations limit t and pass on to the unclamped ones.
 * Vector3::RotateTowards is the core of turning and also serves Slerp; it borrows Quaternion,
 * whose own code uses Vector3 in return. The end describes the two integer vectors.
 */
#include "host/maths/vectors.h"

#include "host/maths/quaternion.h"
#include "host/object/describe.h"

namespace host
{

namespace
{

template <class V>
V SmoothDampVector(V current, V target, V& velocity, float smoothTime, float maxSpeed, float deltaTime)
{
    smoothTime = std::max(0.0001f, smoothTime);
    // Limiting the offset to maxSpeed * smoothTime bounds the pull of a distant target.
    const V change = (current - target).ClampLength(maxSpeed * smoothTime);
    const V next = Mathx::Spring(current, change, velocity, smoothTime, deltaTime);
    // Not positive means that `next` is still on the near side. From 0 to 10, a next of 8 gives 10
    // * -2 and is returned; a next of 11 gives 10 * 1 and falls through to the target.
    if (V::Dot(target - current, next - target) <= 0) return next;
    // A step of no time leaves the caller's velocity as it is.
    if (deltaTime > 0) velocity = {};
    return target;  // it would have passed it
}

template <class V>
V MoveVectorTowards(V current, V target, float maxDistance)
{
    const V way = target - current;
    const float length = way.Length();
    // Testing for length 0 first avoids dividing by it. A negative maxDistance skips the arrival
    // test and moves away from the target; 3 out of a distance of 10 covers 0.3 of the way.
    return length == 0 || (maxDistance >= 0 && length <= maxDistance) ? target : current + way * (maxDistance / length);
}

template <class V>
float AngleBetween(V from, V to)
{
    // One root of the product replaces two separate lengths.
    const float lengths = std::sqrt(from.SquaredLength() * to.SquaredLength());
    if (lengths < 1e-15f) return 0;
    // Rounding can take the cosine of parallel vectors slightly beyond 1, where acos gives NaN.
    return std::acos(Mathx::Clamp(V::Dot(from, to) / lengths, -1, 1)) * Mathx::RadiansToDegrees;
}

}

Vector2 Vector2::ClampLength(float longest) const
{
    // Comparing squares spares the root for short vectors, and keeps a zero vector away from the
    // division.
    return SquaredLength() > longest * longest ? *this / Length() * longest : *this;
}

float Vector2::Distance(Vector2 a, Vector2 b)
{
    return (a - b).Length();
}

float Vector2::Angle(Vector2 from, Vector2 to)
{
    return AngleBetween(from, to);
}

float Vector2::SignedAngle(Vector2 from, Vector2 to)
{
    // The sign comes from the 2D cross product: Right to Up gives 1 * 1 - 0 * 0 = 1, so +90.
    return Angle(from, to) * Mathx::Sign(from.x * to.y - from.y * to.x);
}

Vector2 Vector2::Lerp(Vector2 a, Vector2 b, float t)
{
    return LerpUnclamped(a, b, Mathx::Clamp01(t));
}

Vector2 Vector2::LerpUnclamped(Vector2 a, Vector2 b, float t)
{
    return a + (b - a) * t;
}

Vector2 Vector2::Min(Vector2 a, Vector2 b)
{
    return {std::min(a.x, b.x), std::min(a.y, b.y)};
}

Vector2 Vector2::Max(Vector2 a, Vector2 b)
{
    return {std::max(a.x, b.x), std::max(a.y, b.y)};
}

Vector2 Vector2::MoveTowards(Vector2 current, Vector2 target, float maxDistance)
{
    return MoveVectorTowards(current, target, maxDistance);
}

Vector2 Vector2::SmoothDamp(Vector2 current, Vector2 target, Vector2& velocity, float smoothTime, float maxSpeed, float deltaTime)
{
    return SmoothDampVector(current, target, velocity, smoothTime, maxSpeed, deltaTime);
}

Vector3 Vector3::ClampLength(float longest) const
{
    return SquaredLength() > longest * longest ? *this / Length() * longest : *this;
}

Vector3 Vector3::Perpendicular() const
{
    // Crossing with a nearly parallel vector would give almost nothing, so Up takes over once x is
    // large. The bound 0.9 presumes a vector of length 1, as the callers here pass.
    return Cross(std::abs(x) < 0.9f ? Right : Up, *this).Normalized();
}

float Vector3::Distance(Vector3 a, Vector3 b)
{
    return (a - b).Length();
}

float Vector3::Angle(Vector3 from, Vector3 to)
{
    return AngleBetween(from, to);
}

float Vector3::SignedAngle(Vector3 from, Vector3 to, Vector3 axis)
{
    // Only the side that `axis` points to matters, not its length. Forward to Right is +90 about
    // Up.
    return Angle(from, to) * Mathx::Sign(Dot(axis, Cross(from, to)));
}

Vector3 Vector3::Project(Vector3 vector, Vector3 onto)
{
    const float squared = onto.SquaredLength();
    // Dividing by the squared length means `onto` need not be normalised; one of almost no length
    // yields Zero.
    return squared < 1e-30f ? Zero : onto * (Dot(vector, onto) / squared);
}

Vector3 Vector3::ProjectOnPlane(Vector3 vector, Vector3 normal)
{
    return vector - Project(vector, normal);
}

Vector3 Vector3::Lerp(Vector3 a, Vector3 b, float t)
{
    return LerpUnclamped(a, b, Mathx::Clamp01(t));
}

Vector3 Vector3::LerpUnclamped(Vector3 a, Vector3 b, float t)
{
    return a + (b - a) * t;
}

Vector3 Vector3::Min(Vector3 a, Vector3 b)
{
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}

Vector3 Vector3::Max(Vector3 a, Vector3 b)
{
    return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

Vector3 Vector3::Slerp(Vector3 a, Vector3 b, float t)
{
    t = Mathx::Clamp01(t);
    const float lengthA = a.Length(), lengthB = b.Length();
    // A vector of almost no length has no direction to turn, so the blend is a straight line.
    if (lengthA < 1e-5f || lengthB < 1e-5f) return LerpUnclamped(a, b, t);
    const float radians = Angle(a, b) * Mathx::DegreesToRadians;
    // Turns unit vectors with no change of length allowed, then applies the blended length.
    // Lengths 2 and 4 at t = 0.5 give 3.
    return RotateTowards(a / lengthA, b / lengthB, radians * t, 0) * Mathx::LerpUnclamped(lengthA, lengthB, t);
}

Vector3 Vector3::MoveTowards(Vector3 current, Vector3 target, float maxDistance)
{
    return MoveVectorTowards(current, target, maxDistance);
}

Vector3 Vector3::RotateTowards(Vector3 current, Vector3 target, float maxRadians, float maxLengthChange)
{
    const float lengthNow = current.Length(), lengthThen = target.Length();
    // Without a usable direction on both sides only the length limit applies, as a straight move.
    if (lengthNow < 1e-5f || lengthThen < 1e-5f) return MoveTowards(current, target, maxLengthChange);

    const Vector3 from = current / lengthNow, to = target / lengthThen;
    const float angle = Angle(from, to);
    const float turn = std::min(maxRadians * Mathx::RadiansToDegrees, angle);
    // Near a half turn the cross product fades, and any perpendicular axis leads to the target.
    const Vector3 axis = angle > 179.9f ? from.Perpendicular() : Cross(from, to);
    // Returning `to` itself on arrival avoids rounding, and covers equal directions, whose cross
    // product is zero. AngleAxis takes degrees, hence the conversion of the limit above.
    const Vector3 direction = turn == angle ? to : Quaternion::AngleAxis(turn, axis) * from;
    return direction * Mathx::MoveTowards(lengthNow, lengthThen, maxLengthChange);
}

Vector3 Vector3::SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float maxSpeed, float deltaTime)
{
    return SmoothDampVector(current, target, velocity, smoothTime, maxSpeed, deltaTime);
}

Vector4 Vector4::Lerp(const Vector4& a, const Vector4& b, float t)
{
    return a + (b - a) * Mathx::Clamp01(t);
}

static void Describe(TypeBuilder<Vector2Int>& t)
{
    t.Name("Host.Vector2Int");
    t.Saved("x", &Vector2Int::x);
    t.Saved("y", &Vector2Int::y);
}

static void Describe(TypeBuilder<Vector3Int>& t)
{
    t.Name("Host.Vector3Int");
    t.Saved("x", &Vector3Int::x);
    t.Saved("y", &Vector3Int::y);
    t.Saved("z", &Vector3Int::z);
}

static const Registered<Vector2Int, Vector3Int> registered;

}
