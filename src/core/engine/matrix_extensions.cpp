/*
 * Gets each quaternion part's size from the matrix diagonal and its sign from off-diagonal
 * differences. Clamping at 0 keeps rounding errors from reaching the square root as negatives.
 */
#include "core/engine/matrix_extensions.h"

namespace Draxen
{

Quaternion MatrixExtensions::QuaternionFromMatrix(const Matrix4& m)
{
    const float x = m(0, 0), y = m(1, 1), z = m(2, 2);
    const auto part = [](float square, float sign) {
        const float length = std::sqrt(std::max(0.0f, square)) / 2;
        return sign < 0 ? -length : length;
    };
    return {part(1 + x - y - z, m(2, 1) - m(1, 2)), part(1 - x + y - z, m(0, 2) - m(2, 0)),
            part(1 - x - y + z, m(1, 0) - m(0, 1)), part(1 + x + y + z, 1)};
}

}
