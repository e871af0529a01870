/*
 * Does the maths of numbers, vectors, rotations, boxes, rectangles, matrices and colours, and
 * describes some of these types field by field. The vector classes share the templates at the top,
 * while LookRotation and Matrix4::rotation meet in FromAxes. Angles are in degrees unless a name
 * says radians. A direction too short to normalise becomes zero or the identity, not NaN. Nothing
 * is kept between calls: the damping functions hold their state in the caller's velocity, which
 * has to be passed in again at the next step.
 */
#include "host/object/values.h"

#include "host/object/describe.h"

#include <algorithm>

namespace host
{

namespace
{

/// A spring that reaches the target without passing it, in a step of any length.
template <class V>
V Spring(V current, V change, V& velocity, float smoothTime, float deltaTime)
{
    const float omega = 2 / smoothTime;
    const float x = omega * deltaTime;
    // Stands in for e^-x: at x = 1 it is 1 / 2.715 = 0.3683, where e^-1 is 0.3679. It stays
    // between 0 and 1, so a long step damps more instead of blowing up.
    const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    const V pull = (velocity + change * omega) * deltaTime;
    velocity = (velocity - pull * omega) * decay;
    // From 10 to 0 at rest, with smoothTime 1 and deltaTime 0.5, pull is 10, the result 20 *
    // 0.3683 = 7.37 and the velocity -7.37.
    return current - change + (change + pull) * decay;
}

template <class V>
V SmoothDampVector(V current, V target, V& velocity, float smoothTime, float maxSpeed, float deltaTime)
{
    smoothTime = std::max(0.0001f, smoothTime);
    // Cutting the distance limits the speed: the spring then aims at a nearer point on the way to
    // the target.
    const V change = (current - target).ClampLength(maxSpeed * smoothTime);
    const V next = Spring(current, change, velocity, smoothTime, deltaTime);
    // Once the step has passed the target, what lies beyond it points the same way as the path to
    // it, and the product is positive.
    if (V::Dot(target - current, next - target) <= 0) return next;
    if (deltaTime > 0) velocity = {};
    return target;  // it would have passed it
}

template <class V>
V MoveVectorTowards(V current, V target, float maxDistance)
{
    const V way = target - current;
    const float length = way.Length();
    // A length of 0 can't be divided by. A negative maxDistance skips the shortcut and moves away
    // from the target.
    return length == 0 || (maxDistance >= 0 && length <= maxDistance) ? target : current + way * (maxDistance / length);
}

template <class V>
float AngleBetween(V from, V to)
{
    const float lengths = std::sqrt(from.SquaredLength() * to.SquaredLength());
    if (lengths < 1e-15f) return 0;
    // Rounding can push the cosine just past 1, where acos gives NaN.
    return std::acos(Mathx::Clamp(V::Dot(from, to) / lengths, -1, 1)) * Mathx::RadiansToDegrees;
}

float GradientAt(int cellX, int cellY, float x, float y)
{
    uint32_t hash = static_cast<uint32_t>(cellX) * 0x8da6b343u ^ static_cast<uint32_t>(cellY) * 0xd8163841u;
    hash = (hash ^ hash >> 15) * 0x2c1b3c6du;
    hash ^= hash >> 13;
    // Three bits of the hash pick one of eight slopes: which axis counts in full and which by
    // half, and the two signs. At the corner itself, where x and y are 0, the result is 0.
    const float u = hash & 1 ? x : y, v = hash & 1 ? y : x;
    return (hash & 2 ? -u : u) + (hash & 4 ? -v : v) * 0.5f;
}

constexpr float Fade(float t)
{
    // Level at both ends in slope and curvature, so that no seam shows between cells: 0, 0.5 and 1
    // give 0, 0.5 and 1.
    return t * t * t * (t * (t * 6 - 15) + 10);
}

float ToLinear(float c)
{
    // The sRGB curve: 0.5 gives about 0.214. Negative input takes the straight part, so pow gets
    // no negative base.
    return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f);
}
float ToGamma(float c)
{
    return c <= 0.0031308f ? c * 12.92f : 1.055f * std::pow(c, 1 / 2.4f) - 0.055f;
}

Vector3 AnyPerpendicular(Vector3 v)
{
    // Expects a unit vector. Near the x axis Right would be almost parallel to it and the cross
    // product too short, so Up takes over.
    return Vector3::Cross(std::abs(v.x) < 0.9f ? Vector3::Right : Vector3::Up, v).Normalized();
}

/// The rotation whose axes are the columns given, which stand at right angles.
Quaternion FromAxes(Vector3 x, Vector3 y, Vector3 z)
{
    const float trace = x.x + y.y + z.z;
    // Each case divides by a component that is large there, as w nears 0 towards a half turn. The
    // half turn about y has the axes (-1, 0, 0), (0, 1, 0), (0, 0, -1): the trace is -1, the third
    // case applies, s is 0.25 and y becomes 1.
    if (trace > 0) {
        const float s = 0.5f / std::sqrt(trace + 1);
        return {(y.z - z.y) * s, (z.x - x.z) * s, (x.y - y.x) * s, 0.25f / s};
    }
    if (x.x > y.y && x.x > z.z) {
        const float s = 0.5f / std::sqrt(1 + x.x - y.y - z.z);
        return {0.25f / s, (y.x + x.y) * s, (z.x + x.z) * s, (y.z - z.y) * s};
    }
    if (y.y > z.z) {
        const float s = 0.5f / std::sqrt(1 + y.y - x.x - z.z);
        return {(y.x + x.y) * s, 0.25f / s, (z.y + y.z) * s, (z.x - x.z) * s};
    }
    const float s = 0.5f / std::sqrt(1 + z.z - x.x - y.y);
    return {(z.x + x.z) * s, (z.y + y.z) * s, 0.25f / s, (x.y - y.x) * s};
}

float PositiveDegrees(float radians)
{
    const float degrees = radians * Mathx::RadiansToDegrees;
    // Adding one turn is enough, since asin and atan2 stay within half a turn: -90 becomes 270.
    const float positive = degrees < 0 ? degrees + 360 : degrees;
    return positive >= 360 ? 0 : positive;  // a tiny negative angle rounds up to the full turn
}

}

float Mathx::InverseLerp(float a, float b, float value)
{
    // Equal ends would divide by 0. They may also run downwards: between 10 and 0, 7.5 gives 0.25.
    return a == b ? 0 : Clamp01((value - a) / (b - a));
}

float Mathx::LerpAngle(float a, float b, float t)
{
    // Takes the short way and doesn't wrap: halfway from 350 to 10 is 360.
    return a + DeltaAngle(a, b) * Clamp01(t);
}

float Mathx::SmoothStep(float from, float to, float t)
{
    // from and to are results, not limits of t: 0 and 10 at 0.25 give 10 * 0.15625 = 1.5625.
    t = Clamp01(t);
    t = t * t * (3 - 2 * t);
    return to * t + from * (1 - t);
}

float Mathx::MoveTowards(float current, float target, float maxDelta)
{
    return std::abs(target - current) <= maxDelta ? target : current + Sign(target - current) * maxDelta;
}

float Mathx::MoveTowardsAngle(float current, float target, float maxDelta)
{
    const float delta = DeltaAngle(current, target);
    // Within the limit the target comes back as given. Otherwise the aim is the equal angle
    // nearest by: 350 towards 10 by 5 heads for 370 and gives 355.
    return -maxDelta < delta && delta < maxDelta ? target : MoveTowards(current, current + delta, maxDelta);
}

float Mathx::SmoothDamp(float current, float target, float& velocity, float smoothTime, float maxSpeed, float deltaTime)
{
    smoothTime = std::max(0.0001f, smoothTime);
    const float change = Clamp(current - target, -maxSpeed * smoothTime, maxSpeed * smoothTime);
    const float next = Spring(current, change, velocity, smoothTime, deltaTime);
    // The two tests agree when the step has reached or passed the target; otherwise the spring
    // goes on.
    if ((target > current) != (next > target)) return next;
    // A step of length 0 gets here when current equals target, and it must not stop the motion.
    if (deltaTime > 0) velocity = 0;
    return target;  // it would have passed it
}

float Mathx::SmoothDampAngle(float current, float target, float& velocity, float smoothTime, float maxSpeed, float deltaTime)
{
    // Aims at the equal angle nearest to current, so the result can leave the range from 0 to 360.
    return SmoothDamp(current, current + DeltaAngle(current, target), velocity, smoothTime, maxSpeed, deltaTime);
}

float Mathx::DeltaAngle(float from, float to)
{
    const float delta = Repeat(to - from, 360);
    // Lies above -180 and goes up to 180: from 350 to 10 is 20, from 10 to 350 is 340 - 360 = -20.
    return delta > 180 ? delta - 360 : delta;
}

float Mathx::Repeat(float value, float length)
{
    // floor makes negative values wrap upwards: -30 in 360 gives 330. The clamp takes up rounding,
    // though a tiny negative value can still give length itself. length must be above 0.
    return Clamp(value - std::floor(value / length) * length, 0, length);
}

float Mathx::PingPong(float value, float length)
{
    // With length 3, the value 4 gives 3 - |4 - 3| = 2.
    return length - std::abs(Repeat(value, length * 2) - length);
}

bool Mathx::Approximately(float a, float b)
{
    constexpr float nearZero = 1.1e-44f;
    // The tolerance is a millionth of the larger number. nearZero keeps it above 0, so that two
    // zeros pass the strict comparison; 1e-10 and 0 don't.
    return std::abs(b - a) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), nearZero);
}

float Mathx::Perlin(float x, float y)
{
    const float floorX = std::floor(x), floorY = std::floor(y);
    const int cellX = ToInt(floorX), cellY = ToInt(floorY);
    // Added as unsigned, because adding 1 to the largest int would overflow.
    const int nextX = static_cast<int>(cellX + 1u), nextY = static_cast<int>(cellY + 1u);
    x -= floorX, y -= floorY;
    const float low = LerpUnclamped(GradientAt(cellX, cellY, x, y), GradientAt(nextX, cellY, x - 1, y), Fade(x));
    const float high = LerpUnclamped(GradientAt(cellX, nextY, x, y - 1), GradientAt(nextX, nextY, x - 1, y - 1), Fade(x));
    // At whole coordinates the mix is 0 and the result 0.5. In the centre of a cell a corner gives
    // at most 0.75, which 0.66 turns into 0.995.
    return 0.5f + LerpUnclamped(low, high, Fade(y)) * 0.66f;
}

int Mathx::NextPowerOfTwo(int value)
{
    // Values up to 1 give 1, 5 gives 8 and 8 stays 8. The search ends at 1 << 30, as another shift
    // would leave the range of int; larger values get that power too.
    int power = 1;
    while (power < value && power < 1 << 30) power <<= 1;
    return power;
}

Vector2 Vector2::Normalized() const
{
    const float length = Length();
    return length > 1e-5f ? *this / length : Zero;
}

Vector2 Vector2::ClampLength(float longest) const
{
    // Comparing squares spares a root, and a vector of length 0 doesn't reach the division.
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
    // Positive when turning from x towards y: (1, 0) to (0, 1) gives +90.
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

Vector3 Vector3::Normalized() const
{
    const float length = Length();
    // AngleAxis and LookRotation test for this exact zero to catch input without a direction.
    return length > 1e-5f ? *this / length : Zero;
}

Vector3 Vector3::ClampLength(float longest) const
{
    return SquaredLength() > longest * longest ? *this / Length() * longest : *this;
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
    // The axis settles just the sign; the size is the plain angle between the two, not one
    // measured around the axis.
    return Angle(from, to) * Mathx::Sign(Dot(axis, Cross(from, to)));
}

Vector3 Vector3::Project(Vector3 vector, Vector3 onto)
{
    const float squared = onto.SquaredLength();
    return squared < 1e-30f ? Zero : onto * (Dot(vector, onto) / squared);
}

Vector3 Vector3::ProjectOnPlane(Vector3 vector, Vector3 normal)
{
    return vector - Project(vector, normal);
}
Vector3 Vector3::Reflect(Vector3 direction, Vector3 normal)
{
    // The normal must have length 1. (1, -1, 0) against (0, 1, 0) has the product -1 and becomes
    // (1, 1, 0).
    return direction - normal * (2 * Dot(direction, normal));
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
    if (lengthA < 1e-5f || lengthB < 1e-5f) return LerpUnclamped(a, b, t);
    const float radians = Angle(a, b) * Mathx::DegreesToRadians;
    // Direction and length change separately: halfway from (2, 0, 0) to (0, 4, 0) points 45
    // degrees between them with length 3.
    return RotateTowards(a / lengthA, b / lengthB, radians * t, 0) * Mathx::LerpUnclamped(lengthA, lengthB, t);
}

Vector3 Vector3::MoveTowards(Vector3 current, Vector3 target, float maxDistance)
{
    return MoveVectorTowards(current, target, maxDistance);
}

Vector3 Vector3::RotateTowards(Vector3 current, Vector3 target, float maxRadians, float maxLengthChange)
{
    const float lengthNow = current.Length(), lengthThen = target.Length();
    if (lengthNow < 1e-5f || lengthThen < 1e-5f) return MoveTowards(current, target, maxLengthChange);

    const Vector3 from = current / lengthNow, to = target / lengthThen;
    const float angle = Angle(from, to);
    const float turn = std::min(maxRadians * Mathx::RadiansToDegrees, angle);
    // Opposite directions have a cross product near 0, which is no axis; a perpendicular one
    // stands in.
    const Vector3 axis = angle > 179.9f ? AnyPerpendicular(from) : Cross(from, to);
    // A completed turn gives the target direction itself, without the rounding of a rotation.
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

Quaternion Quaternion::Euler(Vector3 degrees)
{
    const Vector3 half = degrees * (Mathx::DegreesToRadians / 2);
    const Quaternion pitch{std::sin(half.x), 0, 0, std::cos(half.x)};
    const Quaternion yaw{0, std::sin(half.y), 0, std::cos(half.y)};
    const Quaternion roll{0, 0, std::sin(half.z), std::cos(half.z)};
    // The rightmost turns first: roll about z, pitch about x, then yaw about y. EulerAngles takes
    // them apart by this order, so the two have to change together.
    return yaw * pitch * roll;
}

Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis)
{
    const float half = degrees * Mathx::DegreesToRadians / 2;
    const Vector3 n = axis.Normalized();
    if (n.SquaredLength() == 0) return Identity;
    const float s = std::sin(half);
    return {n.x * s, n.y * s, n.z * s, std::cos(half)};
}

Quaternion Quaternion::FromTo(Vector3 from, Vector3 to)
{
    from = from.Normalized();
    to = to.Normalized();
    const float dot = Vector3::Dot(from, to);
    // For opposite directions both the cross product and 1 + dot are near 0, so a half turn about
    // a perpendicular axis is used.
    if (dot < -0.999999f) return AngleAxis(180, AnyPerpendicular(from));
    const Vector3 axis = Vector3::Cross(from, to);
    // Adding 1 to the cosine halves the angle once normalised: (1, 0, 0) to (0, 1, 0) gives (0, 0,
    // 1, 1), scaled to (0, 0, 0.707, 0.707), a quarter turn about z.
    return Quaternion{axis.x, axis.y, axis.z, 1 + dot}.Normalized();
}

Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up)
{
    const Vector3 z = forward.Normalized();
    if (z.SquaredLength() == 0) return Identity;
    const Vector3 x = Vector3::Cross(up, z).Normalized();
    // An up that is zero or runs along forward can't fix the roll, so the shortest turn serves.
    if (x.SquaredLength() == 0) return FromTo(Vector3::Forward, z);
    // up needn't be at right angles to forward, because the up axis is rebuilt from the other two.
    return FromAxes(x, Vector3::Cross(z, x), z);
}

Vector3 Quaternion::EulerAngles() const
{
    const Quaternion q = Normalized();
    const Vector3 right = q * Vector3::Right, up = q * Vector3::Up, forward = q * Vector3::Forward;
    // By the order in Euler, forward is (sin yaw * cos pitch, -sin pitch, cos yaw * cos pitch),
    // while right.y and up.y are the sine and cosine of roll times cos pitch.
    const float sinPitch = Mathx::Clamp(-forward.y, -1, 1);
    float yaw, roll;
    if (std::abs(sinPitch) > 0.999999f) {  // straight up or down yaw and roll turn the same way: all of it is yaw
        yaw = std::atan2(-right.z, right.x);
        roll = 0;
    } else {
        yaw = std::atan2(forward.x, forward.z);
        roll = std::atan2(right.y, up.y);
    }
    return {PositiveDegrees(std::asin(sinPitch)), PositiveDegrees(yaw), PositiveDegrees(roll)};
}

void Quaternion::ToAngleAxis(float& degrees, Vector3& axis) const
{
    const Quaternion q = Normalized();
    const Vector3 v{q.x, q.y, q.z};
    const float length = v.Length();
    // The length isn't negative, so the half angle lies from 0 to 180 and the result from 0 to
    // 360; a negative w gives more than 180.
    degrees = 2 * std::atan2(length, q.w) * Mathx::RadiansToDegrees;
    axis = length > 0 ? v / length : Vector3::Right;
}

Quaternion Quaternion::Normalized() const
{
    const float length = std::sqrt(Dot(*this, *this));
    return length > 1e-5f ? Quaternion{x / length, y / length, z / length, w / length} : Identity;
}

float Quaternion::Angle(const Quaternion& a, const Quaternion& b)
{
    // q and -q are the same rotation, hence the absolute value. Turns under about 0.16 degrees
    // count as 0, which also keeps a product rounded past 1 away from acos.
    const float dot = std::abs(Dot(a, b));
    return dot > 0.999999f ? 0 : std::acos(dot) * 2 * Mathx::RadiansToDegrees;
}

Quaternion Quaternion::Lerp(const Quaternion& a, const Quaternion& b, float t)
{
    return LerpUnclamped(a, b, Mathx::Clamp01(t));
}

Quaternion Quaternion::LerpUnclamped(const Quaternion& a, const Quaternion& b, float t)
{
    const float s = Dot(a, b) < 0 ? -t : t;  // the short way
    const float r = 1 - t;
    return Quaternion{a.x * r + b.x * s, a.y * r + b.y * s, a.z * r + b.z * s, a.w * r + b.w * s}.Normalized();
}

Quaternion Quaternion::Slerp(const Quaternion& a, const Quaternion& b, float t)
{
    return SlerpUnclamped(a, b, Mathx::Clamp01(t));
}

Quaternion Quaternion::SlerpUnclamped(const Quaternion& a, const Quaternion& b, float t)
{
    const float dot = Dot(a, b);
    const float cosine = std::abs(dot);
    // For nearly equal rotations the sine below comes close to 0 and the divisions grow inexact;
    // the straight mix hardly differs there.
    if (cosine > 0.9995f) return LerpUnclamped(a, b, t);
    const float angle = std::acos(cosine), sine = std::sin(angle);
    const float r = std::sin((1 - t) * angle) / sine;
    // A negative product flips the sign of b, which leads the short way round.
    const float s = std::sin(t * angle) / (dot < 0 ? -sine : sine);
    return {a.x * r + b.x * s, a.y * r + b.y * s, a.z * r + b.z * s, a.w * r + b.w * s};
}

Quaternion Quaternion::RotateTowards(const Quaternion& from, const Quaternion& to, float maxDegrees)
{
    const float angle = Angle(from, to);
    // For rotations 90 degrees apart a limit of 30 gives t = 1/3. An angle of 0 must not reach the
    // division.
    return angle == 0 ? to : SlerpUnclamped(from, to, std::min(1.0f, maxDegrees / angle));
}

Plane Plane::Through(Vector3 point, Vector3 normal)
{
    normal = normal.Normalized();
    // The second number is what brings points on the plane to 0: the normal (0, 1, 0) through (0,
    // 2, 0) stores -2.
    return {normal, -Vector3::Dot(normal, point)};
}

Plane Plane::Through(Vector3 a, Vector3 b, Vector3 c)
{
    // The order of the points decides which way the normal faces; points on one line leave it
    // zero.
    return Through(a, Vector3::Cross(b - a, c - a));
}

bool Ray::Hits(const Plane& plane, float& distance) const
{
    const float approach = -Vector3::Dot(direction, plane.normal);
    if (std::abs(approach) < 1e-6f) {
        distance = 0;
        return false;
    }
    // From 5 above the plane straight down, approach is 1 and the distance 5. A plane behind the
    // origin gives a negative distance, still written, and false.
    distance = plane.DistanceTo(origin) / approach;
    return distance > 0;
}

// What the box covered before stays covered, so start from a box at the first point, not at an
// arbitrary centre.
void Bounds::Include(Vector3 point)
{
    *this = MinMax(Vector3::Min(min(), point), Vector3::Max(max(), point));
}

Bounds Bounds::Placed(const Matrix4& by) const
{
    const auto reach = [&](int row) {
        // Absolute factors find the farthest corner along an axis; the position column is left out
        // because extents are sizes. A cube with extents 0.5 turned 45 degrees about y reaches
        // 0.707 along x.
        return std::fabs(by(row, 0)) * extents.x + std::fabs(by(row, 1)) * extents.y + std::fabs(by(row, 2)) * extents.z;
    };
    return {by.TransformPoint(center), {reach(0), reach(1), reach(2)}};
}

void Bounds::Merge(const Bounds& other)
{
    *this = MinMax(Vector3::Min(min(), other.min()), Vector3::Max(max(), other.max()));
}

bool Bounds::Contains(Vector3 point) const
{
    const Vector3 d = point - center;
    return std::abs(d.x) <= extents.x && std::abs(d.y) <= extents.y && std::abs(d.z) <= extents.z;
}

bool Bounds::Intersects(const Bounds& other) const
{
    const Vector3 d = other.center - center, reach = extents + other.extents;
    // They overlap when on all three axes the centres are no farther apart than both extents
    // together; touching counts.
    return std::abs(d.x) <= reach.x && std::abs(d.y) <= reach.y && std::abs(d.z) <= reach.z;
}

bool Bounds::Hits(const Ray& ray, float& distance) const
{
    float enter = -Mathx::Infinity, leave = Mathx::Infinity;
    for (int i = 0; i < 3; ++i) {
        const float low = min()[i] - ray.origin[i], high = max()[i] - ray.origin[i];
        // A ray parallel to this pair of sides has to start between them; dividing could give 0 /
        // 0.
        if (ray.direction[i] == 0) {
            if (low > 0 || high < 0) return false;
            continue;
        }
        const float a = low / ray.direction[i], b = high / ray.direction[i];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    if (enter > leave || leave < 0) return false;
    // Negative when the origin is inside: from x = 3 along x, in a box from 2 to 4, it is -1.
    distance = enter;
    return true;
}

Vector3 Bounds::ClosestPoint(Vector3 point) const
{
    return Vector3::Min(Vector3::Max(point, min()), max());
}

float Bounds::SquaredDistance(Vector3 point) const
{
    return (ClosestPoint(point) - point).SquaredLength();
}

Rect Rect::Including(const Rect& other) const
{
    return MinMax(std::min(x, other.x), std::min(y, other.y), std::max(xMax(), other.xMax()), std::max(yMax(), other.yMax()));
}

Vector2 Rect::ClosestPoint(Vector2 point) const
{
    return {std::min(std::max(point.x, x), xMax()), std::min(std::max(point.y, y), yMax())};
}

Matrix4 Matrix4::Placement(Vector3 position, const Quaternion& rotation, Vector3 scale)
{
    const Vector3 x = rotation * Vector3::Right * scale.x;
    const Vector3 y = rotation * Vector3::Up * scale.y;
    const Vector3 z = rotation * Vector3::Forward * scale.z;
    // Listed column by column: three scaled axes, then the position.
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

Matrix4 Matrix4::LookAt(Vector3 from, Vector3 to, Vector3 up)
{
    return Placement(from, Quaternion::LookRotation(to - from, up), Vector3::One);
}

Matrix4 Matrix4::Perspective(float verticalDegrees, float aspect, float zNear, float zFar)
{
    const float scale = 1 / std::tan(verticalDegrees * Mathx::DegreesToRadians / 2);
    Matrix4 result;
    result(0, 0) = scale / aspect;
    result(1, 1) = scale;
    // The view looks along -z, with near and far at -1 and 1. For 1 and 3 the two numbers are -2
    // and -3: z = -1 gives (2 - 3) / 1 = -1, and z = -3 gives (6 - 3) / 3 = 1.
    result(2, 2) = -(zFar + zNear) / (zFar - zNear);
    result(2, 3) = -2 * zFar * zNear / (zFar - zNear);
    result(3, 2) = -1;
    return result;
}

Matrix4 Matrix4::Orthographic(float left, float right, float bottom, float top, float zNear, float zFar)
{
    // Near and far stand the other way round than the sides because the view looks along -z; for
    // the same reason sum.z keeps its sign below.
    const Vector3 size{right - left, top - bottom, zNear - zFar};
    const Vector3 sum{right + left, top + bottom, zFar + zNear};
    Matrix4 result = Identity;
    for (int i = 0; i < 3; ++i) result(i, i) = 2 / size[i];
    result.SetColumn(3, {-sum.x / size.x, -sum.y / size.y, sum.z / size.z, 1});
    return result;
}

void Matrix4::SetRow(int i, const Vector4& row)
{
    for (int column = 0; column < 4; ++column) (*this)(i, column) = row[column];
}

void Matrix4::SetColumn(int i, const Vector4& column)
{
    for (int row = 0; row < 4; ++row) (*this)(row, i) = column[row];
}

namespace
{

/// The 2 x 2 determinants of the two upper and of the two lower rows, by pairs of columns.
struct Minors {
    float upper[6], lower[6];

    explicit Minors(const Matrix4& a)
    {
        static constexpr int pairs[6][2] = {{0, 1}, {0, 2}, {0, 3}, {1, 2}, {1, 3}, {2, 3}};
        for (int i = 0; i < 6; ++i) {
            const auto [p, q] = pairs[i];
            upper[i] = a(0, p) * a(1, q) - a(0, q) * a(1, p);
            lower[i] = a(2, p) * a(3, q) - a(2, q) * a(3, p);
        }
    }

    float Determinant() const
    {
        // A pair of columns from the upper rows meets the two columns it leaves over in the lower
        // ones, so index i goes with 5 - i. The minus signs mark odd column orders.
        return upper[0] * lower[5] - upper[1] * lower[4] + upper[2] * lower[3] + upper[3] * lower[2] - upper[4] * lower[1] +
               upper[5] * lower[0];
    }
};

}

float Matrix4::Determinant() const
{
    return Minors(*this).Determinant();
}

Matrix4 Matrix4::Inverse() const
{
    const Minors minors(*this);
    const auto& [u, l] = minors;
    const float determinant = minors.Determinant();
    // Tests for an exact 0, so a tiny determinant still gives a result, with very large elements.
    if (determinant == 0) return {};

    const Matrix4& a = *this;
    Matrix4 result;
    // These are the cofactors, already transposed. The first two of a row use the lower minors and
    // the last two the upper ones, since a cofactor leaves out its own row.
    result.SetRow(0, {a(1, 1) * l[5] - a(1, 2) * l[4] + a(1, 3) * l[3], -a(0, 1) * l[5] + a(0, 2) * l[4] - a(0, 3) * l[3],
                      a(3, 1) * u[5] - a(3, 2) * u[4] + a(3, 3) * u[3], -a(2, 1) * u[5] + a(2, 2) * u[4] - a(2, 3) * u[3]});
    result.SetRow(1, {-a(1, 0) * l[5] + a(1, 2) * l[2] - a(1, 3) * l[1], a(0, 0) * l[5] - a(0, 2) * l[2] + a(0, 3) * l[1],
                      -a(3, 0) * u[5] + a(3, 2) * u[2] - a(3, 3) * u[1], a(2, 0) * u[5] - a(2, 2) * u[2] + a(2, 3) * u[1]});
    result.SetRow(2, {a(1, 0) * l[4] - a(1, 1) * l[2] + a(1, 3) * l[0], -a(0, 0) * l[4] + a(0, 1) * l[2] - a(0, 3) * l[0],
                      a(3, 0) * u[4] - a(3, 1) * u[2] + a(3, 3) * u[0], -a(2, 0) * u[4] + a(2, 1) * u[2] - a(2, 3) * u[0]});
    result.SetRow(3, {-a(1, 0) * l[3] + a(1, 1) * l[1] - a(1, 2) * l[0], a(0, 0) * l[3] - a(0, 1) * l[1] + a(0, 2) * l[0],
                      -a(3, 0) * u[3] + a(3, 1) * u[1] - a(3, 2) * u[0], a(2, 0) * u[3] - a(2, 1) * u[1] + a(2, 2) * u[0]});
    for (float& element : result.m) element /= determinant;
    return result;
}

Matrix4 Matrix4::Transposed() const
{
    Matrix4 result;
    for (int i = 0; i < 4; ++i) result.SetRow(i, Column(i));
    return result;
}

Quaternion Matrix4::rotation() const
{
    const Vector3 size = scale();
    const Vector3 x = Column(0).XYZ() / size.x, y = Column(1).XYZ() / size.y, z = Column(2).XYZ() / size.z;
    // A size of 0 spoils the divisions above, but their results are then dropped for the identity.
    return size.x == 0 || size.y == 0 || size.z == 0 ? Quaternion::Identity : FromAxes(x, y, z);
}

Vector3 Matrix4::scale() const
{
    const Vector3 x = Column(0).XYZ(), y = Column(1).XYZ(), z = Column(2).XYZ();
    // Negative for a mirrored matrix. The sign goes to x whichever axis was mirrored: (1, -2, 1)
    // reads back as (-1, 2, 1), and rotation then flips x to get axes that form a true rotation.
    const float side = Mathx::Sign(Vector3::Dot(Vector3::Cross(x, y), z));
    return {x.Length() * side, y.Length(), z.Length()};
}

Vector3 Matrix4::ProjectPoint(Vector3 p) const
{
    const Vector4 projected = *this * Vector4{p.x, p.y, p.z, 1};
    return projected.XYZ() / projected.w;
}

Matrix4 operator*(const Matrix4& a, const Matrix4& b)
{
    Matrix4 result;
    // Column i of the product is a applied to column i of b, so a * b applies b first.
    for (int i = 0; i < 4; ++i) result.SetColumn(i, a * b.Column(i));
    return result;
}

Vector4 operator*(const Matrix4& m, const Vector4& v)
{
    return m.Column(0) * v.x + m.Column(1) * v.y + m.Column(2) * v.z + m.Column(3) * v.w;
}

bool operator==(const Matrix4& a, const Matrix4& b)
{
    for (int i = 0; i < 4; ++i) {
        if (!(a.Column(i) == b.Column(i))) return false;
    }
    return true;
}

Color Color::FromHsv(float hue, float saturation, float value)
{
    const float sector = Mathx::Repeat(hue, 1) * 6;
    const auto part = [&](float offset) {
        // For hue 0, k is 5, 3 and 1 and the clamped factor 0, 1 and 1: red stays at value, green
        // and blue fall to value * (1 - saturation).
        const float k = std::fmod(offset + sector, 6.0f);
        return value - value * saturation * Mathx::Clamp01(std::min(k, 4 - k));
    };
    return {part(5), part(3), part(1)};
}

void Color::ToHsv(float& hue, float& saturation, float& value) const
{
    value = std::max(r, std::max(g, b));
    const float range = value - std::min(r, std::min(g, b));
    saturation = value == 0 ? 0 : range / value;
    if (range == 0) {
        hue = 0;
        return;
    }
    const float sector = value == r ? (g - b) / range : value == g ? 2 + (b - r) / range : 4 + (r - g) / range;
    // Between magenta and red the sector is negative: (1, 0, 0.5) gives -0.5, so the hue is 5.5 /
    // 6 = 0.917.
    hue = (sector < 0 ? sector + 6 : sector) / 6;
}

Color Color::Linear() const
{
    // Alpha isn't a brightness and passes without the curve.
    return {ToLinear(r), ToLinear(g), ToLinear(b), a};
}
Color Color::Gamma() const
{
    return {ToGamma(r), ToGamma(g), ToGamma(b), a};
}
Color Color::Lerp(const Color& a, const Color& b, float t)
{
    return LerpUnclamped(a, b, Mathx::Clamp01(t));
}
Color Color::LerpUnclamped(const Color& a, const Color& b, float t)
{
    return a + (b - a) * t;
}

Color32::Color32(const Color& color)
{
    // Clamped before the cast, which would wrap: 1.5 gives 255, and 0.2 gives 51.
    const auto byte = [](float part) { return static_cast<uint8_t>(Mathx::RoundToInt(Mathx::Clamp01(part) * 255)); };
    *this = {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

// The others travel as plain numbers.

static void Describe(TypeBuilder<Vector2Int>& t)
{
    // Content and scripts go by the names given here, so renaming a field cuts it off from what
    // they hold.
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

static void Describe(TypeBuilder<Bounds>& t)
{
    t.Name("Host.Bounds");
    t.Saved("center", &Bounds::center);
    t.Saved("extents", &Bounds::extents);
}

static void Describe(TypeBuilder<Rect>& t)
{
    t.Name("Host.Rect");
    t.Saved("x", &Rect::x);
    t.Saved("y", &Rect::y);
    t.Saved("width", &Rect::width);
    t.Saved("height", &Rect::height);
}

static void Describe(TypeBuilder<Color32>& t)
{
    t.Name("Host.Color32");
    t.Saved("r", &Color32::r);
    t.Saved("g", &Color32::g);
    t.Saved("b", &Color32::b);
    t.Saved("a", &Color32::a);
}

template <int Column>
static void DescribeColumn(TypeBuilder<Matrix4>& t, const char* name)
{
    // The column is a template parameter, so the two functions need no capture. Reading gives a
    // copy; writing replaces the whole column.
    t.SavedProperty(name, [](const Matrix4& m) { return m.Column(Column); }, [](Matrix4& m, Vector4 to) { m.SetColumn(Column, to); });
}

static void Describe(TypeBuilder<Matrix4>& t)
{
    t.Name("Host.Matrix4");
    // The names fit a matrix from Placement, whose columns are the three axes and the position.
    DescribeColumn<0>(t, "right");
    DescribeColumn<1>(t, "up");
    DescribeColumn<2>(t, "forward");
    DescribeColumn<3>(t, "position");
}

static const Registered<Vector2Int, Vector3Int, Bounds, Rect, Color32, Matrix4> registered;

}
