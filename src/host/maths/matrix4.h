/*
 * Declares a 4 x 4 float transform that can be built from position, rotation and scale or as a
 * projection, then multiplied, inverted and applied. The small accessors index the flat array
 * directly, and the heavier work is only declared here. TransformVector, TransformPoint and
 * ProjectPoint differ in how much of the matrix they use: the 3 x 3 part, that plus the position,
 * or all of it.
 */
#pragma once

#include "host/maths/quaternion.h"

namespace host
{

/// Column-major: element row + 4 * column; the last column moves. Multiplies column vectors.
struct Matrix4 {
    // A default matrix is all zero, not Identity; Perspective and a failed Inverse depend on that.
    float m[16] = {};

    static const Matrix4 Identity;

    static Matrix4 Placement(Vector3 position, const Quaternion& rotation, Vector3 scale);
    // An empty quaternion has w = 1 and so means no rotation.
    static Matrix4 Translate(Vector3 by) { return Placement(by, {}, Vector3::One); }
    static Matrix4 Rotate(const Quaternion& by) { return Placement({}, by, Vector3::One); }
    static Matrix4 Scale(Vector3 by) { return Placement({}, {}, by); }
    static Matrix4 LookAt(Vector3 from, Vector3 to, Vector3 up);
    static Matrix4 Perspective(float verticalDegrees, float aspect, float zNear, float zFar);  // looks down -z, depth -1 to 1
    static Matrix4 Orthographic(float left, float right, float bottom, float top, float zNear, float zFar);

    // Indices aren't checked and must be 0 to 3; (0, 3) is m[12], the x of the position.
    constexpr float& operator()(int row, int column) { return m[row + 4 * column]; }
    constexpr float operator()(int row, int column) const { return m[row + 4 * column]; }
    constexpr Vector4 Row(int i) const { return {m[i], m[i + 4], m[i + 8], m[i + 12]}; }
    constexpr Vector4 Column(int i) const { return {m[4 * i], m[4 * i + 1], m[4 * i + 2], m[4 * i + 3]}; }
    void SetRow(int i, const Vector4& row), SetColumn(int i, const Vector4& column);

    Matrix4 Inverse() const;  // all zero when there is none
    Matrix4 Transposed() const;
    float Determinant() const;
    constexpr Vector3 position() const { return {m[12], m[13], m[14]}; }
    Quaternion rotation() const;
    Vector3 scale() const;  // x is negative for a mirroring matrix

    constexpr Vector3 TransformVector(Vector3 v) const
    {
        return {m[0] * v.x + m[4] * v.y + m[8] * v.z, m[1] * v.x + m[5] * v.y + m[9] * v.z,
                m[2] * v.x + m[6] * v.y + m[10] * v.z};
    }
    // Ignores the bottom row, so it suits matrices where that is 0, 0, 0, 1.
    constexpr Vector3 TransformPoint(Vector3 p) const { return TransformVector(p) + position(); }  // for placements
    Vector3 ProjectPoint(Vector3 p) const;                                                         // divides by w
};

Matrix4 operator*(const Matrix4& a, const Matrix4& b);
Vector4 operator*(const Matrix4& m, const Vector4& v);
bool operator==(const Matrix4& a, const Matrix4& b);

inline constexpr Matrix4 Matrix4::Identity{{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};

}
