/*
 * Reads position, scale and rotation out of a matrix, mostly from its columns.
 */
#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace Draxen
{

/// Takes a placement matrix apart.
class MatrixExtensions
{
public:
    static Vector3 ExtractPosition(const Matrix4& matrix) { return matrix.position(); }
    // Lengths carry no sign, so an axis scaled by -2 comes out as 2.
    static Vector3 ExtractScale(const Matrix4& m) { return {m.Column(0).Length(), m.Column(1).Length(), m.Column(2).Length()}; }
    // The third column is the forward direction, the second is up.
    static Quaternion ExtractRotation(const Matrix4& m) { return Quaternion::LookRotation(m.Column(2).XYZ(), m.Column(1).XYZ()); }
    static Quaternion QuaternionFromMatrix(const Matrix4& m);  // for matrices without scale
};

}
