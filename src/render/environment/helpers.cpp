#include "render/environment/helpers.h"

#include "host/render/camera.h"
#include "host/render/graphics.h"
#include "host/render/textures/render_texture.h"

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
    return std::tan(camera.fieldOfView * Mathx::DegreesToRadians / 2);
}

bool IsStrictlyInside(Vector3 point, const Bounds& box)
{
    const Vector3 offset = point - box.center;
    return std::abs(offset.x) < box.extents.x && std::abs(offset.y) < box.extents.y && std::abs(offset.z) < box.extents.z;
}

void ClearTexture(RenderTexture& texture, const Color& color)
{
    const Ref<RenderTexture> before = RenderTexture::active();
    RenderTexture::SetActive(&texture);
    Graphics::Clear(true, true, color);
    RenderTexture::SetActive(before.Get());
}

}
