/*
 * Holds the brush and the geometry that places a brush or mask on the ground.
 * BrushTransform::Around makes the frame, bounds gives the part of the terrain to open, and
 * UvOfStep leads back from the terrain into the picture.
 */
#include "activities/home/terrain/terrain_brush.h"

#include "activities/home/terrain/home_terrain_const.h"
#include "host/render/textures/texture.h"
#include "render/shared_assets.h"

namespace Draxen::Home::TerrainEdit
{

TerrainBrush::~TerrainBrush()
{
    SharedAssets::Unload(texture);
}

Held<TerrainBrush> TerrainBrush::GetDefaultBrush()
{
    Held<TerrainBrush> brush(defaultBrush ? defaultBrush.Get() : nullptr);
    if (!brush)
        brush = Make<TerrainBrush>(nullptr, HomeTerrainConst::DEFAULT_BRUSH_SIZE, HomeTerrainConst::DEFAULT_BRUSH_STRENGTH);
    if (!brush->texture) brush->texture = SharedAssets::Load<Texture2D>(HomeTerrainConst::DEFAULT_BRUSH_TEXTURE_PATH);
    defaultBrush = brush;
    return brush;
}

BrushTransform BrushTransform::Around(Vector3 terrainSize, Vector2 terrainUv, Vector2 size, float degrees)
{
    const float cos = std::cos(degrees * Mathx::DegreesToRadians), sin = std::sin(degrees * Mathx::DegreesToRadians);
    // At 90 degrees, u points along -z and v along +x.
    const Vector2 u = Vector2{cos, -sin} * size.x, v = Vector2{sin, cos} * size.y;
    // Half of each axis is taken off, so the picture's middle, (0.5, 0.5), falls on the given
    // place.
    return {Vector2::Scale(terrainSize.XZ(), terrainUv) - u / 2 - v / 2, u, v};
}

Rect BrushTransform::bounds() const
{
    // A rotated axis may point backwards, so its negative parts count towards the low corner and
    // its positive ones towards the high.
    const Vector2 low = origin + Vector2::Min(axisU, {}) + Vector2::Min(axisV, {});
    const Vector2 high = origin + Vector2::Max(axisU, {}) + Vector2::Max(axisV, {});
    return Rect::MinMax(low.x, low.y, high.x, high.y);
}

Vector2 BrushTransform::UvOfStep(Vector2 step) const
{
    const float area = axisU.x * axisV.y - axisU.y * axisV.x;
    // A picture without area has no inverse; zero avoids the division.
    if (area == 0) return {};
    return Vector2{step.x * axisV.y - step.y * axisV.x, axisU.x * step.y - axisU.y * step.x} / area;
}

}
