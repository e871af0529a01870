/*
 * Small calculations on matrices, camera angles and boxes.
 */
#include "render/environment/helpers.h"

#include "host/render/camera.h"

namespace Draxen
{

Matrix4 MatrixOfRows(const std::array<Vector3, 4>& rows)
{
    Matrix4 matrix;
    for (int row = 0; row < 4; ++row) matrix.SetRow(row, AsVector4(rows[row]));
    return matrix;
}

float TanOfHalfView(const Camera& camera)
{
    // The field of view is in degrees: 90 gives the tangent of 45, which is 1.
    return std::tan(camera.fieldOfView * Mathx::DegreesToRadians / 2);
}

bool IsStrictlyInside(Vector3 point, const Bounds& box)
{
    const Vector3 offset = point - box.center;
    // A point on a face counts as outside.
    return std::abs(offset.x) < box.extents.x && std::abs(offset.y) < box.extents.y && std::abs(offset.z) < box.extents.z;
}

}
