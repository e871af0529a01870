#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace Draxen
{

/// Mirrors the world in a plane, whose normal has length 1.
inline Matrix4 ReflectionMatrix(const Plane& plane)
{
    Matrix4 mirror = Matrix4::Identity;
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) mirror(row, column) -= 2 * plane.normal[row] * plane.normal[column];
        mirror(row, 3) = -2 * plane.distance * plane.normal[row];
    }
    return mirror;
}

}
