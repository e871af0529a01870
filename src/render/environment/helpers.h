#pragma once

#include "core/names.h"
#include "render/shader_values.h"

#include <array>

// Small steps that several renderers share.

namespace Draxen
{

Matrix4 MatrixOfRows(const std::array<Vector3, 4>& rows);  // its last column is 0
float TanOfHalfView(const Camera& camera);                 // of the vertical angle
bool IsStrictlyInside(Vector3 point, const Bounds& box);

}
