/*
 * Provides the small maths values that positions, rotations, boxes, matrices and colours are built
 * from, with the short arithmetic written inline and usable in constant expressions. The types are
 * plain data and share no mutable state: operators return new values, and what must last between
 * calls, such as a damping velocity, is held by the caller and passed by reference. Vectors are
 * the base layer; quaternions turn them, and a position, a rotation and a scale combine into a
 * matrix that moves points and boxes. Several operations expect unit-length normals, directions or
 * quaternions and do not check for it.
 */
#pragma once

#include <cmath>
#include <cstdint>

// Plain values of space and colour. Left-handed: x right, y up, z forward. Angles are degrees.
// `==` of floating-point values allows for rounding; compare the fields where every bit counts.

namespace host
{

// Vector2::WithZ names Vector3 as its return type before that struct exists, so the name has to be
// declared first.
struct Vector2;
struct Vector3;
struct Vector4;

/// Float helpers beyond <cmath>.
struct Mathx {
    static constexpr float Pi = 3.14159265f;
    static constexpr float DegreesToRadians = Pi / 180;
    static constexpr float RadiansToDegrees = 180 / Pi;
    // A GCC and Clang builtin, so other compilers need their own spelling here.
    static constexpr float Infinity = __builtin_inff();

    // The low bound is tested first, so with swapped bounds a value under `low` still gives `low`.
    // NaN fails both comparisons and comes back as NaN.
    static constexpr float Clamp(float value, float low, float high) { return value < low ? low : value > high ? high : value; }
    static constexpr float Clamp01(float value) { return Clamp(value, 0, 1); }
    // Holds t within 0 to 1, so Lerp(10, 20, 1.5) stops at 20, where LerpUnclamped carries on to
    // 25.
    static constexpr float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }
    static constexpr float LerpUnclamped(float a, float b, float t) { return a + (b - a) * t; }
    static float InverseLerp(float a, float b, float value);  // 0 when a equals b
    static float LerpAngle(float a, float b, float t);        // the short way round
    static float SmoothStep(float from, float to, float t);
    // Zero counts as positive and gives 1, so the result can be used as a factor without wiping
    // out the other operand.
    static constexpr float Sign(float value) { return value < 0 ? -1.0f : 1.0f; }

    static float MoveTowards(float current, float target, float maxDelta);
    static float MoveTowardsAngle(float current, float target, float maxDelta);
    // `velocity` is both read and written across calls: keep one variable per damped value and
    // hand the same one back each step.
    static float SmoothDamp(float current, float target, float& velocity, float smoothTime, float maxSpeed, float deltaTime);
    static float SmoothDampAngle(float current, float target, float& velocity, float smoothTime, float maxSpeed, float deltaTime);

    static float DeltaAngle(float from, float to);     // in (-180, 180]
    static float Repeat(float value, float length);    // in [0, length]
    static float PingPong(float value, float length);  // up to length and back
    static bool Approximately(float a, float b);       // relative 1e-6
    static float Perlin(float x, float y);             // about 0 to 1, 0.5 at whole numbers

    /// Drops the fraction. Numbers out of range give the nearest integer, NaN gives 0.
    static constexpr int ToInt(double value)
    {
        // Both range tests come before the cast because casting an out-of-range double to int is
        // undefined. The parameter is a double since it holds 2147483647 exactly, where a float
        // would round it to 2147483648.
        if (value >= 2147483647.0) return 2147483647;
        // Written as a subtraction because 2147483648 does not fit an int, so the plain negative
        // literal would have a wider type.
        if (value <= -2147483648.0) return -2147483647 - 1;
        // Only NaN differs from itself, and it passes both tests above, so it is caught here. The
        // cast cuts towards zero: -2.7 gives -2.
        return value == value ? static_cast<int>(value) : 0;
    }
    // nearbyint follows the current rounding mode, so halves go to even only while the default
    // mode is set: 2.5 gives 2 and 3.5 gives 4.
    static float Round(float value) { return std::nearbyint(value); }  // halves to even
    static int RoundToInt(float value) { return ToInt(std::nearbyint(value)); }
    // The floor is taken before ToInt, which alone would cut towards zero: -0.5 gives -1 here but
    // 0 from ToInt.
    static int FloorToInt(float value) { return ToInt(std::floor(value)); }
    static int CeilToInt(float value) { return ToInt(std::ceil(value)); }
    // A power of two has a single bit, which subtracting 1 clears: 8 & 7 is 0, while 12 & 11 is 8.
    // The test for a positive value comes first to reject zero, which would pass the bit test, and
    // to keep the smallest int from overflowing in the subtraction.
    static constexpr bool IsPowerOfTwo(int value) { return value > 0 && (value & (value - 1)) == 0; }
    static int NextPowerOfTwo(int value);  // itself when it is one
};

struct Vector2 {
    float x = 0, y = 0;

    // Only declared here, since a struct is incomplete inside its own body and cannot hold a
    // constexpr value of itself. The definitions follow once the vector types are complete.
    static const Vector2 Zero, One, Up, Down, Left, Right;

    // There is no range check: every index but 0 reaches y.
    constexpr float& operator[](int i) { return i == 0 ? x : y; }
    constexpr float operator[](int i) const { return i == 0 ? x : y; }
    // Cheaper than Length for comparing distances, as long as the other side is squared too.
    // Components beyond about 1.8e19 overflow to infinity.
    constexpr float SquaredLength() const { return x * x + y * y; }
    float Length() const { return std::sqrt(SquaredLength()); }
    Vector2 Normalized() const;
    Vector2 ClampLength(float longest) const;
    constexpr Vector3 WithZ(float z = 0) const;

    static constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
    static float Distance(Vector2 a, Vector2 b);
    static float Angle(Vector2 from, Vector2 to);
    static float SignedAngle(Vector2 from, Vector2 to);  // positive against the clock
    static Vector2 Lerp(Vector2 a, Vector2 b, float t);
    static Vector2 LerpUnclamped(Vector2 a, Vector2 b, float t);
    static Vector2 MoveTowards(Vector2 current, Vector2 target, float maxDistance);
    static Vector2 SmoothDamp(Vector2 current, Vector2 target, Vector2& velocity, float smoothTime, float maxSpeed,
                              float deltaTime);
    static constexpr Vector2 Scale(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
    static Vector2 Min(Vector2 a, Vector2 b), Max(Vector2 a, Vector2 b);
};

struct Vector3 {
    float x = 0, y = 0, z = 0;

    static const Vector3 Zero, One, Up, Down, Left, Right, Forward, Back;

    // Every index other than 0 and 1 reaches z, so a wrong index goes unnoticed.
    constexpr float& operator[](int i) { return i == 0 ? x : i == 1 ? y : z; }
    constexpr float operator[](int i) const { return i == 0 ? x : i == 1 ? y : z; }
    constexpr float SquaredLength() const { return x * x + y * y + z * z; }
    float Length() const { return std::sqrt(SquaredLength()); }
    Vector3 Normalized() const;  // the zero vector at length 1e-5 or below
    Vector3 ClampLength(float longest) const;
    constexpr Vector2 XY() const { return {x, y}; }
    // The z part lands in the result's y. This is the view from above, as y is up.
    constexpr Vector2 XZ() const { return {x, z}; }

    static constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
    // The order matters: Right with Up gives Forward, and swapping them gives Back. Parallel
    // vectors give zero, so check for that before normalizing the result.
    static constexpr Vector3 Cross(Vector3 a, Vector3 b)
    {
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    }
    static float Distance(Vector3 a, Vector3 b);
    static float Angle(Vector3 from, Vector3 to);
    static float SignedAngle(Vector3 from, Vector3 to, Vector3 axis);
    static Vector3 Project(Vector3 vector, Vector3 onto);
    static Vector3 ProjectOnPlane(Vector3 vector, Vector3 normal);
    static Vector3 Reflect(Vector3 direction, Vector3 normal);
    static Vector3 Lerp(Vector3 a, Vector3 b, float t);
    static Vector3 LerpUnclamped(Vector3 a, Vector3 b, float t);
    static Vector3 Slerp(Vector3 a, Vector3 b, float t);  // turns the direction and interpolates the length
    static Vector3 MoveTowards(Vector3 current, Vector3 target, float maxDistance);
    // The turn limit is named in radians, unlike the degrees used elsewhere; convert with
    // Mathx::DegreesToRadians.
    static Vector3 RotateTowards(Vector3 current, Vector3 target, float maxRadians, float maxLengthChange);
    static Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float maxSpeed,
                              float deltaTime);
    // Multiplies part by part. It has a name because `*` between two vectors is not defined,
    // leaving no confusion with Dot or Cross.
    static constexpr Vector3 Scale(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
    static Vector3 Min(Vector3 a, Vector3 b), Max(Vector3 a, Vector3 b);
};

struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;

    static const Vector4 Zero, One;

    constexpr float& operator[](int i) { return i == 0 ? x : i == 1 ? y : i == 2 ? z : w; }
    constexpr float operator[](int i) const { return i == 0 ? x : i == 1 ? y : i == 2 ? z : w; }
    constexpr float SquaredLength() const { return x * x + y * y + z * z + w * w; }
    float Length() const { return std::sqrt(SquaredLength()); }
    // Drops w without dividing by it: {2, 4, 6, 2} gives {2, 4, 6}.
    constexpr Vector3 XYZ() const { return {x, y, z}; }

    static constexpr float Dot(const Vector4& a, const Vector4& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
    static Vector4 Lerp(const Vector4& a, const Vector4& b, float t);
};

// Defined down here because returning a Vector3 needs the complete type.
constexpr Vector3 Vector2::WithZ(float z) const
{
    return {x, y, z};
}

constexpr Vector2 operator+(Vector2 a, Vector2 b)
{
    return {a.x + b.x, a.y + b.y};
}
constexpr Vector2 operator-(Vector2 a, Vector2 b)
{
    return {a.x - b.x, a.y - b.y};
}
constexpr Vector2 operator-(Vector2 v)
{
    return {-v.x, -v.y};
}
constexpr Vector2 operator*(Vector2 v, float f)
{
    return {v.x * f, v.y * f};
}
constexpr Vector2 operator*(float f, Vector2 v)
{
    return v * f;
}
// A zero divisor is not caught; at run time the parts become infinite or NaN.
constexpr Vector2 operator/(Vector2 v, float f)
{
    return {v.x / f, v.y / f};
}
// The compound forms are built on the plain operators, so a change there carries over. They return
// the left operand by reference.
constexpr Vector2& operator+=(Vector2& a, Vector2 b)
{
    return a = a + b;
}
constexpr Vector2& operator-=(Vector2& a, Vector2 b)
{
    return a = a - b;
}
constexpr Vector2& operator*=(Vector2& v, float f)
{
    return v = v * f;
}
constexpr Vector2& operator/=(Vector2& v, float f)
{
    return v = v / f;
}
// The limit is on the squared length, so vectors less than 1e-5 apart are equal. It does not grow
// with the values: from 128 up, neighbouring floats lie further apart than that and the test is in
// effect exact. Equality is not transitive either, so do not rely on it for hashing or sorting.
// NaN and infinite parts never compare equal, as their difference is NaN.
constexpr bool operator==(Vector2 a, Vector2 b)
{
    return (a - b).SquaredLength() < 1e-10f;
}

constexpr Vector3 operator+(Vector3 a, Vector3 b)
{
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
constexpr Vector3 operator-(Vector3 a, Vector3 b)
{
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
constexpr Vector3 operator-(Vector3 v)
{
    return {-v.x, -v.y, -v.z};
}
constexpr Vector3 operator*(Vector3 v, float f)
{
    return {v.x * f, v.y * f, v.z * f};
}
constexpr Vector3 operator*(float f, Vector3 v)
{
    return v * f;
}
constexpr Vector3 operator/(Vector3 v, float f)
{
    return {v.x / f, v.y / f, v.z / f};
}
constexpr Vector3& operator+=(Vector3& a, Vector3 b)
{
    return a = a + b;
}
constexpr Vector3& operator-=(Vector3& a, Vector3 b)
{
    return a = a - b;
}
constexpr Vector3& operator*=(Vector3& v, float f)
{
    return v = v * f;
}
constexpr Vector3& operator/=(Vector3& v, float f)
{
    return v = v / f;
}
// The same 1e-5 distance as for Vector2, taken over the three parts together and not for each one.
constexpr bool operator==(Vector3 a, Vector3 b)
{
    return (a - b).SquaredLength() < 1e-10f;
}

constexpr Vector4 operator+(const Vector4& a, const Vector4& b)
{
    return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w};
}
constexpr Vector4 operator-(const Vector4& a, const Vector4& b)
{
    return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w};
}
constexpr Vector4 operator-(const Vector4& v)
{
    return {-v.x, -v.y, -v.z, -v.w};
}
constexpr Vector4 operator*(const Vector4& v, float f)
{
    return {v.x * f, v.y * f, v.z * f, v.w * f};
}
constexpr Vector4 operator*(float f, const Vector4& v)
{
    return v * f;
}
constexpr Vector4 operator/(const Vector4& v, float f)
{
    return {v.x / f, v.y / f, v.z / f, v.w / f};
}
constexpr Vector4& operator+=(Vector4& a, const Vector4& b)
{
    return a = a + b;
}
constexpr Vector4& operator-=(Vector4& a, const Vector4& b)
{
    return a = a - b;
}
constexpr Vector4& operator*=(Vector4& v, float f)
{
    return v = v * f;
}
// Color comparison goes through this too, so changing the tolerance changes both.
constexpr bool operator==(const Vector4& a, const Vector4& b)
{
    return (a - b).SquaredLength() < 1e-10f;
}

// `inline` lets every source file include these definitions without clashing at link time, and
// constexpr makes them usable in constant expressions from here on.
inline constexpr Vector2 Vector2::Zero{0, 0}, Vector2::One{1, 1}, Vector2::Up{0, 1}, Vector2::Down{0, -1}, Vector2::Left{-1, 0},
    Vector2::Right{1, 0};
inline constexpr Vector3 Vector3::Zero{0, 0, 0}, Vector3::One{1, 1, 1}, Vector3::Up{0, 1, 0}, Vector3::Down{0, -1, 0},
    Vector3::Left{-1, 0, 0}, Vector3::Right{1, 0, 0}, Vector3::Forward{0, 0, 1}, Vector3::Back{0, 0, -1};
inline constexpr Vector4 Vector4::Zero{0, 0, 0, 0}, Vector4::One{1, 1, 1, 1};

// Whole-number coordinates compare exactly, unlike the float vectors. Sums and differences must
// stay within int, as signed overflow is undefined.
struct Vector2Int {
    int x = 0, y = 0;

    friend constexpr bool operator==(Vector2Int, Vector2Int) = default;
    friend constexpr Vector2Int operator+(Vector2Int a, Vector2Int b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vector2Int operator-(Vector2Int a, Vector2Int b) { return {a.x - b.x, a.y - b.y}; }
};

struct Vector3Int {
    int x = 0, y = 0, z = 0;

    friend constexpr bool operator==(Vector3Int, Vector3Int) = default;
    friend constexpr Vector3Int operator+(Vector3Int a, Vector3Int b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend constexpr Vector3Int operator-(Vector3Int a, Vector3Int b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
};

/// A rotation. `a * b` applies b first.
struct Quaternion {
    // The default w of 1 makes `{}` the identity rotation and not an all-zero value.
    // Matrix4::Translate and Matrix4::Scale count on this when they pass `{}` as the rotation.
    float x = 0, y = 0, z = 0, w = 1;

    static const Quaternion Identity;

    static Quaternion Euler(Vector3 degrees);  // pitch, yaw, roll: roll is applied first, yaw last
    static Quaternion Euler(float pitch, float yaw, float roll) { return Euler({pitch, yaw, roll}); }
    static Quaternion AngleAxis(float degrees, Vector3 axis);
    static Quaternion FromTo(Vector3 from, Vector3 to);  // the shortest turn
    /// Turns z to `forward` and y as near to `up` as that allows; identity for a zero direction.
    static Quaternion LookRotation(Vector3 forward, Vector3 up = Vector3::Up);

    Vector3 EulerAngles() const;  // each in [0, 360)
    void ToAngleAxis(float& degrees, Vector3& axis) const;
    // Negating the axis part undoes the rotation only for a unit quaternion; normalize first if
    // the length may have drifted.
    constexpr Quaternion Inverse() const { return {-x, -y, -z, w}; }
    // Long chains of products drift away from unit length through rounding, and Inverse, the
    // turning of vectors and `==` all assume it.
    Quaternion Normalized() const;

    // For unit quaternions this is the cosine of half the angle between them. q and -q are the
    // same rotation yet give -1.
    static constexpr float Dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
    static float Angle(const Quaternion& a, const Quaternion& b);
    static Quaternion Lerp(const Quaternion& a, const Quaternion& b, float t);
    static Quaternion LerpUnclamped(const Quaternion& a, const Quaternion& b, float t);
    static Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);
    static Quaternion SlerpUnclamped(const Quaternion& a, const Quaternion& b, float t);
    static Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float maxDegrees);
};

// Not commutative. A quarter turn about y is {0, 0.7071, 0, 0.7071}; multiplied by itself it gives
// {0, 1, 0, 0}, the half turn.
constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b)
{
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
// Gives the same as q * v * inverse(q) for a unit q, with two cross products in place of two full
// quaternion products. For a quarter turn about y and v = Forward, t is {1.414, 0, 0}, the w term
// adds {1, 0, 0} and the last cross adds {0, 0, -1}, which leaves Right.
constexpr Vector3 operator*(const Quaternion& q, Vector3 v)
{
    const Vector3 axis{q.x, q.y, q.z};
    const Vector3 t = 2 * Vector3::Cross(axis, v);
    return v + q.w * t + Vector3::Cross(axis, t);
}
// For unit quaternions this accepts angles up to about 0.16 degrees. It compares the values and
// not the rotations they stand for, so q and -q are unequal.
constexpr bool operator==(const Quaternion& a, const Quaternion& b)
{
    return Quaternion::Dot(a, b) > 0.999999f;
}

inline constexpr Quaternion Quaternion::Identity{0, 0, 0, 1};

// Holds the points where Dot(normal, point) + distance is 0, so `distance` is the negated offset
// along the normal: the plane y = 3 facing up has distance -3.
struct Plane {
    Vector3 normal;
    float distance = 0;

    static Plane Through(Vector3 point, Vector3 normal);
    static Plane Through(Vector3 a, Vector3 b, Vector3 c);  // clockwise as seen from the normal's side

    // A true distance only for a unit normal. With the plane y = 3 facing up, the point {0, 5, 0}
    // gives 5 - 3 = 2.
    constexpr float DistanceTo(Vector3 point) const
    {
        return Vector3::Dot(normal, point) + distance;
    }  // positive on the normal's side
    constexpr bool IsInFront(Vector3 point) const { return DistanceTo(point) > 0; }
    // Steps back along the normal by the signed distance, so it works from either side: {1, 5, 2}
    // lands on {1, 3, 2} for the plane y = 3.
    constexpr Vector3 ClosestPoint(Vector3 point) const { return point - normal * DistanceTo(point); }
};

struct Ray {
    Vector3 origin, direction = Vector3::Forward;

    Ray() = default;
    // Normalizing here lets At count in plain units of length. The field stays public, so code
    // that writes `direction` directly has to keep it at unit length.
    Ray(Vector3 origin, Vector3 direction) : origin(origin), direction(direction.Normalized()) {}

    constexpr Vector3 At(float distance) const { return origin + direction * distance; }
    /// The distance to the plane; false, with a negative one, when it lies behind, and with 0 when the ray runs along it.
    bool Hits(const Plane& plane, float& distance) const;
};

struct Matrix4;

/// A box along the axes.
struct Bounds {
    // `extents` is half the size. A default box is a point at the origin and not an empty box, so
    // start a union from the first real box or point.
    Vector3 center, extents;

    static Bounds Of(Vector3 center, Vector3 size) { return {center, size * 0.5f}; }
    // `min` must not exceed `max` in any part, or the extents turn negative. Corners {0, 0, 0} and
    // {4, 2, 2} give center {2, 1, 1} and extents {2, 1, 1}.
    static Bounds MinMax(Vector3 min, Vector3 max) { return {(min + max) * 0.5f, (max - min) * 0.5f}; }

    constexpr Vector3 min() const { return center - extents; }
    constexpr Vector3 max() const { return center + extents; }
    constexpr Vector3 size() const { return extents * 2; }

    void Include(Vector3 point);
    void Merge(const Bounds& other);
    Bounds Placed(const Matrix4& by) const;  // the smallest around it once it has been moved
    // Expand(2) adds 1 to each extent, so each side length grows by 2. A negative amount shrinks
    // the box and can push the extents below zero.
    void Expand(float amount) { extents += Vector3::One * (amount * 0.5f); }  // in all, half on each side
    bool Contains(Vector3 point) const;
    bool Intersects(const Bounds& other) const;
    bool Hits(const Ray& ray, float& distance) const;  // negative when the ray starts inside
    Vector3 ClosestPoint(Vector3 point) const;
    float SquaredDistance(Vector3 point) const;

    friend constexpr bool operator==(const Bounds& a, const Bounds& b) { return a.center == b.center && a.extents == b.extents; }
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    // Stores a corner and a size, so MinMax(1, 2, 5, 8) becomes {1, 2, 4, 6}. Swapped corners give
    // a negative size, and Contains is then false for every point.
    static constexpr Rect MinMax(float xMin, float yMin, float xMax, float yMax)
    {
        return {xMin, yMin, xMax - xMin, yMax - yMin};
    }

    constexpr float xMax() const { return x + width; }
    constexpr float yMax() const { return y + height; }
    constexpr Vector2 position() const { return {x, y}; }
    constexpr Vector2 size() const { return {width, height}; }
    constexpr Vector2 center() const { return {x + width / 2, y + height / 2}; }

    // The low edges belong to the rectangle and the high ones do not, so a point on the border of
    // two adjoining rectangles falls in just one. A rectangle of zero width or height contains
    // nothing.
    constexpr bool Contains(Vector2 p) const { return p.x >= x && p.x < xMax() && p.y >= y && p.y < yMax(); }
    // Strict comparisons: rectangles that only share an edge do not overlap.
    constexpr bool Overlaps(const Rect& r) const { return r.xMax() > x && r.x < xMax() && r.yMax() > y && r.y < yMax(); }
    Rect Including(const Rect& other) const;  // the smallest around both
    Vector2 ClosestPoint(Vector2 point) const;

    // Compares the four floats exactly, without the tolerance the vectors have.
    friend constexpr bool operator==(const Rect&, const Rect&) = default;
};

/// Column-major: element row + 4 * column; the last column moves. Multiplies column vectors.
struct Matrix4 {
    // A default matrix is all zero and not the identity; start from Identity when building one up
    // by multiplication.
    float m[16] = {};

    static const Matrix4 Identity;

    static Matrix4 Placement(Vector3 position, const Quaternion& rotation, Vector3 scale);
    // These three shortcuts fill the other parts with neutral values: `{}` is the zero position or
    // the identity rotation, while the scale has to be spelled out as One because `{}` would
    // flatten everything to zero.
    static Matrix4 Translate(Vector3 by) { return Placement(by, {}, Vector3::One); }
    static Matrix4 Rotate(const Quaternion& by) { return Placement({}, by, Vector3::One); }
    static Matrix4 Scale(Vector3 by) { return Placement({}, {}, by); }
    static Matrix4 LookAt(Vector3 from, Vector3 to, Vector3 up);
    // The world has z forward but this expects a view looking down -z, so the view matrix applied
    // before it has to turn z round.
    static Matrix4 Perspective(float verticalDegrees, float aspect, float zNear, float zFar);  // looks down -z, depth -1 to 1
    static Matrix4 Orthographic(float left, float right, float bottom, float top, float zNear, float zFar);

    constexpr float& operator()(int row, int column) { return m[row + 4 * column]; }
    constexpr float operator()(int row, int column) const { return m[row + 4 * column]; }
    // Elements of a row lie 4 apart in memory and those of a column side by side: Row(1) reads
    // m[1], m[5], m[9] and m[13].
    constexpr Vector4 Row(int i) const { return {m[i], m[i + 4], m[i + 8], m[i + 12]}; }
    constexpr Vector4 Column(int i) const { return {m[4 * i], m[4 * i + 1], m[4 * i + 2], m[4 * i + 3]}; }
    void SetRow(int i, const Vector4& row), SetColumn(int i, const Vector4& column);

    Matrix4 Inverse() const;  // all zero when there is none
    Matrix4 Transposed() const;
    float Determinant() const;
    constexpr Vector3 position() const { return {m[12], m[13], m[14]}; }
    Quaternion rotation() const;
    Vector3 scale() const;  // x is negative for a mirroring matrix

    // Leaves out the last column, so directions and offsets turn and scale but do not move. Under
    // uneven scale, surface normals need the inverse transpose instead.
    constexpr Vector3 TransformVector(Vector3 v) const
    {
        return {m[0] * v.x + m[4] * v.y + m[8] * v.z, m[1] * v.x + m[5] * v.y + m[9] * v.z,
                m[2] * v.x + m[6] * v.y + m[10] * v.z};
    }
    // Takes the bottom row to be 0, 0, 0, 1 and never computes w. Perspective matrices need
    // ProjectPoint.
    constexpr Vector3 TransformPoint(Vector3 p) const { return TransformVector(p) + position(); }  // for placements
    Vector3 ProjectPoint(Vector3 p) const;                                                         // divides by w
};

// With column vectors the right-hand matrix acts first: (a * b) * v equals a * (b * v).
Matrix4 operator*(const Matrix4& a, const Matrix4& b);
Vector4 operator*(const Matrix4& m, const Vector4& v);
bool operator==(const Matrix4& a, const Matrix4& b);

// The outer braces are for the struct and the inner ones for its array; the ones sit at m[0],
// m[5], m[10] and m[15].
inline constexpr Matrix4 Matrix4::Identity{{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};

struct Color32;

/// Parts from 0 to 1, brighter ones allowed.
struct Color {
    // The default alpha is 0 but the constructor's is 1, so Color() equals Clear while Color(0, 0,
    // 0) equals Black.
    float r = 0, g = 0, b = 0, a = 0;

    static const Color White, Black, Gray, Clear, Red, Green, Blue, Yellow, Cyan, Magenta;

    constexpr Color() = default;
    constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}
    // Implicit, since each byte has a matching float. The way back is explicit because it clamps
    // and rounds.
    constexpr Color(Color32 bytes);

    static Color FromHsv(float hue, float saturation, float value);  // each 0 to 1
    void ToHsv(float& hue, float& saturation, float& value) const;
    Color Linear() const, Gamma() const;  // from gamma to linear space, and back
    // The weights add up to 1, so white stays 1 and pure green gives 0.587. Alpha plays no part.
    constexpr float Grayscale() const { return 0.299f * r + 0.587f * g + 0.114f * b; }
    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }

    static Color Lerp(const Color& a, const Color& b, float t);
    static Color LerpUnclamped(const Color& a, const Color& b, float t);
};

struct Color32 {
    uint8_t r = 0, g = 0, b = 0, a = 0;

    constexpr Color32() = default;
    constexpr Color32(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    explicit Color32(const Color& color);  // clamped and rounded

    friend constexpr bool operator==(Color32 a, Color32 b) { return a.r == b.r && a.g == b.g && a.b == b.b && a.a == b.a; }
};

// Dividing by 255 and not 256 makes a full byte exactly 1; 51 becomes 0.2.
constexpr Color::Color(Color32 c) : r(c.r / 255.0f), g(c.g / 255.0f), b(c.b / 255.0f), a(c.a / 255.0f) {}
// Nothing is clamped and alpha is added like the rest, so the sum of two opaque colours has an
// alpha of 2.
constexpr Color operator+(const Color& a, const Color& b)
{
    return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a};
}
constexpr Color operator-(const Color& a, const Color& b)
{
    return {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a};
}
constexpr Color operator*(const Color& a, const Color& b)
{
    return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
}
// Alpha is scaled too: White * 0.5f is half transparent. Follow with WithAlpha to dim a colour and
// keep it opaque.
constexpr Color operator*(const Color& c, float f)
{
    return {c.r * f, c.g * f, c.b * f, c.a * f};
}
// Borrows the Vector4 tolerance of 1e-5, far below one byte step of about 0.0039, so colours from
// different bytes stay unequal.
constexpr bool operator==(const Color& a, const Color& b)
{
    return Vector4{a.r, a.g, a.b, a.a} == Vector4{b.r, b.g, b.b, b.a};
}

// Three-part values take the default alpha of 1; Clear spells out its 0. Yellow is not {1, 1, 0}
// and does not compare equal to it.
inline constexpr Color Color::White{1, 1, 1}, Color::Black{0, 0, 0}, Color::Gray{0.5f, 0.5f, 0.5f}, Color::Clear{0, 0, 0, 0},
    Color::Red{1, 0, 0}, Color::Green{0, 1, 0}, Color::Blue{0, 0, 1}, Color::Yellow{1, 0.92156863f, 0.015686275f},
    Color::Cyan{0, 1, 1}, Color::Magenta{1, 0, 1};

/// A set of layers, one bit each.
struct LayerMask {
    int value = 0;

    // Converts from and to int without a cast, so the bit operators work on it directly. The
    // number is a set of bits and not a layer index: 3 means layers 0 and 1, while layer 3 alone
    // is 1 << 3.
    constexpr LayerMask(int value = 0) : value(value) {}
    constexpr operator int() const { return value; }
    // Masking with 31 keeps the shift within the 32 bits, as a longer one is undefined; layer 32
    // thus reads bit 0. With value 5, layer 2 gives 5 >> 2 = 1 and is in the set, while layer 1
    // gives 2, whose lowest bit is 0.
    constexpr bool Contains(int layer) const { return (static_cast<uint32_t>(value) >> (layer & 31) & 1) != 0; }
};

}
