#pragma once

#include "host/object/data_asset.h"
#include "movement/areas/shapes.h"

namespace Draxen::Weather
{

enum class AreaShape : int { Circle, Polygon };

/// An authored region of the ground plane, optionally limited to a band of heights.
class AreaObject : public DataAsset
{
public:
    AreaShape shape = AreaShape::Circle;
    Vector3 position;              // the circle's centre or the polygon's origin; y is the bottom of the band
    float radius = 100;            // metres
    std::vector<Vector2> polygon;  // x and z, from `position`
    float height = 0;              // of the band; 0.01 or less means any height

    void SetColliderDirty() { colliderDirty = true; }  // after changing the fields
    void PrepareCollider(bool force);
    bool InArea(Vector3 point);
    void Destroy() { trigger.reset(); }

    static void Describe(TypeBuilder<AreaObject>& t);

private:
    bool colliderDirty = true;
    std::unique_ptr<Area::IShape> trigger;
};

}
