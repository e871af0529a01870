/*
 * Defines the float vectors of two, three and four components and the integer ones of two and
 * three, on which the rest of the maths builds. They are plain aggregates that start at zero and
 * are filled with braces. Short operations are constexpr and defined here; the longer ones are
 * only declared. The order of definitions matters: members that need another type in full, and
 * constants of the struct's own type, are defined after the structs.
 */
#pragma once

#include "host/maths/mathx.h"

namespace host
{

// WithZ below names this type as its result before it is defined.
struct Vector3;

struct Vector2 {
    float x = 0, y = 0;

    // Only declared here, since a struct is incomplete inside its own body; the values follow
    // further down as inline constexpr.
    static const Vector2 Zero, One, Up, Down, Left, Right;

    // There is no range check: any index other than 0 means y.
    constexpr float& operator[](int i) { return i == 0 ? x : y; }
    constexpr float operator[](int i) const { return i == 0 ? x : y; }
    // Enough for comparing lengths, and cheaper than Length because it needs no root.
    constexpr float SquaredLength() const { return x * x + y * y; }
    float Length() const { return std::sqrt(SquaredLength()); }
    Vector2 Normalized() const;
    Vector2 ClampLength(float longest) const;
    constexpr Vector3 WithZ(float z = 0) const;

    // Positive when the vectors point less than 90 degrees apart, 0 at right angles, negative
    // beyond.
    static constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
    static float Distance(Vector2 a, Vector2 b);
    static float Angle(Vector2 from, Vector2 to);
    static float SignedAngle(Vector2 from, Vector2 to);  // positive against the clock
    static Vector2 Lerp(Vector2 a, Vector2 b, float t);
    static Vector2 LerpUnclamped(Vector2 a, Vector2 b, float t);
    static Vector2 MoveTowards(Vector2 current, Vector2 target, float maxDistance);
    // `velocity` is the state of the motion: the caller keeps it between steps and passes the same
    // variable again. It is set to zero when a step in positive time would pass the target.
    static Vector2 SmoothDamp(Vector2 current, Vector2 target, Vector2& velocity, float smoothTime, float maxSpeed,
                              float deltaTime);
    // Multiplies component by component; the `*` operators below take a number on one side.
    static constexpr Vector2 Scale(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
    static Vector2 Min(Vector2 a, Vector2 b), Max(Vector2 a, Vector2 b);
};

struct Vector3 {
    float x = 0, y = 0, z = 0;

    static const Vector3 Zero, One, Up, Down, Left, Right, Forward, Back;

    // Any index other than 0 and 1 means z. Loops over the axes, such as the one in Bounds::Hits,
    // rely on this access.
    constexpr float& operator[](int i) { return i == 0 ? x : i == 1 ? y : z; }
    constexpr float operator[](int i) const { return i == 0 ? x : i == 1 ? y : z; }
    constexpr float SquaredLength() const { return x * x + y * y + z * z; }
    float Length() const { return std::sqrt(SquaredLength()); }
    Vector3 Normalized() const;  // the zero vector at length 1e-5 or below
    Vector3 ClampLength(float longest) const;
    Vector3 Perpendicular() const;  // any of length 1 at right angles to it
    constexpr Vector2 XY() const { return {x, y}; }
    // Seen from above: the y of the result holds z, and the height is dropped.
    constexpr Vector2 XZ() const { return {x, z}; }

    static constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
    // At right angles to both arguments, and zero when they are parallel. Swapping them flips the
    // sign: Right and Up give Forward, Up and Right give Back.
    static constexpr Vector3 Cross(Vector3 a, Vector3 b)
    {
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    }
    static float Distance(Vector3 a, Vector3 b);
    static float Angle(Vector3 from, Vector3 to);
    static float SignedAngle(Vector3 from, Vector3 to, Vector3 axis);
    static Vector3 Project(Vector3 vector, Vector3 onto);
    static Vector3 ProjectOnPlane(Vector3 vector, Vector3 normal);
    static Vector3 Lerp(Vector3 a, Vector3 b, float t);
    static Vector3 LerpUnclamped(Vector3 a, Vector3 b, float t);
    // Takes t clamped to 0 to 1, unlike LerpUnclamped.
    static Vector3 Slerp(Vector3 a, Vector3 b, float t);  // turns the direction and interpolates the length
    static Vector3 MoveTowards(Vector3 current, Vector3 target, float maxDistance);
    // The turn is limited in radians, although Angle returns degrees. Direction and length move
    // independently, each within its own limit.
    static Vector3 RotateTowards(Vector3 current, Vector3 target, float maxRadians, float maxLengthChange);
    static Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float maxSpeed,
                              float deltaTime);
    static constexpr Vector3 Scale(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
    // Works per component, so the result may equal neither argument: the smaller of (1, 5, 0) and
    // (2, 3, 0) is (1, 3, 0). Bounds uses this to find corners.
    static Vector3 Min(Vector3 a, Vector3 b), Max(Vector3 a, Vector3 b);
};

// Serves as a row or column of Matrix4. For a transformed point w is 1, which lets the last
// column, the position, take effect; with 0 it would drop out.
struct Vector4 {
    float x = 0, y = 0, z = 0, w = 0;

    static const Vector4 Zero, One;

    constexpr float& operator[](int i) { return i == 0 ? x : i == 1 ? y : i == 2 ? z : w; }
    constexpr float operator[](int i) const { return i == 0 ? x : i == 1 ? y : i == 2 ? z : w; }
    constexpr float SquaredLength() const { return x * x + y * y + z * z + w * w; }
    float Length() const { return std::sqrt(SquaredLength()); }
    // Drops w without dividing by it; ProjectPoint does that division itself.
    constexpr Vector3 XYZ() const { return {x, y, z}; }

    static constexpr float Dot(const Vector4& a, const Vector4& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
    static Vector4 Lerp(const Vector4& a, const Vector4& b, float t);
};

// Stands here because returning a Vector3 requires its full definition.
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
// The divisor isn't checked, so callers such as Normalized test the length first.
constexpr Vector2 operator/(Vector2 v, float f)
{
    return {v.x / f, v.y / f};
}
// Returns the left operand itself, so that assignments can be chained.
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
// Equal means closer than 1e-5, as the squared distance is compared with 1e-10. This isn't
// transitive: a may equal b and b equal c while a and c differ. A NaN component makes vectors
// unequal, even to themselves.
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
// The tolerance applies to the whole distance and doesn't grow with the values, so it is strict
// for large coordinates and loose for tiny ones.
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
// Matrix4 compares its columns with this, so its equality inherits the same tolerance.
constexpr bool operator==(const Vector4& a, const Vector4& b)
{
    return (a - b).SquaredLength() < 1e-10f;
}

inline constexpr Vector2 Vector2::Zero{0, 0}, Vector2::One{1, 1}, Vector2::Up{0, 1}, Vector2::Down{0, -1}, Vector2::Left{-1, 0},
    Vector2::Right{1, 0};
// Up, Right and Forward are the positive y, x and z axes. Quaternion turns these three to read off
// its Euler angles.
inline constexpr Vector3 Vector3::Zero{0, 0, 0}, Vector3::One{1, 1, 1}, Vector3::Up{0, 1, 0}, Vector3::Down{0, -1, 0},
    Vector3::Left{-1, 0, 0}, Vector3::Right{1, 0, 0}, Vector3::Forward{0, 0, 1}, Vector3::Back{0, 0, -1};
inline constexpr Vector4 Vector4::Zero{0, 0, 0, 0}, Vector4::One{1, 1, 1, 1};

// For whole-number coordinates; unlike the float vectors it compares exactly.
struct Vector2Int {
    int x = 0, y = 0;

    friend constexpr bool operator==(Vector2Int, Vector2Int) = default;
    // Sums and differences must fit an int, since signed overflow is undefined.
    friend constexpr Vector2Int operator+(Vector2Int a, Vector2Int b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vector2Int operator-(Vector2Int a, Vector2Int b) { return {a.x - b.x, a.y - b.y}; }
};

struct Vector3Int {
    int x = 0, y = 0, z = 0;

    friend constexpr bool operator==(Vector3Int, Vector3Int) = default;
    friend constexpr Vector3Int operator+(Vector3Int a, Vector3Int b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend constexpr Vector3Int operator-(Vector3Int a, Vector3Int b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
};

inline Vector2 Vector2::Normalized() const
{
    const float length = Length();
    // The bound also covers the zero vector, so a caller can detect a missing direction by a
    // squared length of 0.
    return length > 1e-5f ? *this / length : Zero;
}
// Marked inline because every source file that includes this header gets the definition. AngleAxis
// and LookRotation test the result for zero to catch unusable input.
inline Vector3 Vector3::Normalized() const
{
    const float length = Length();
    return length > 1e-5f ? *this / length : Zero;
}

}
