#pragma once

#include "core/names.h"
#include "host/maths/shapes.h"
#include "host/object/object.h"

namespace Draxen::Home::TerrainEdit
{

/// What a stroke on the ground is made with.
class TerrainBrush : public Shared
{
public:
    TerrainBrush(Ref<Texture> texture, float size, float strength) : texture(texture), size(size), strength(strength) {}
    ~TerrainBrush() override;

    Ref<Texture> texture;  // its footprint, a load of its own
    float size;            // of a side, in the world's units
    float strength;

    static Held<TerrainBrush> GetDefaultBrush();  // shared until nobody holds it

private:
    inline static Ref<TerrainBrush> defaultBrush;
};

/// Where a picture lies on the ground: the place (u, v) of a brush or mask is `origin + u * axisU + v * axisV` in the terrain's
/// space, along x and z.
struct BrushTransform {
    Vector2 origin, axisU, axisV;

    /// Around a place that runs from 0 to 1 over the terrain.
    static BrushTransform Around(Vector3 terrainSize, Vector2 terrainUv, Vector2 size, float degrees = 0);

    Rect bounds() const;
    Vector2 UvOfStep(Vector2 step) const;  // how far a step on the terrain leads in the picture
    Vector2 UvOf(Vector2 point) const { return UvOfStep(point - origin); }
};

}
