/*
 * Tests whether a point lies in an authored circle or polygon, building the collision shape on
 * first use and keeping it until SetColliderDirty or a forced call asks for another.
 */
#include "weather/area_object.h"

#include "host/object/describe.h"
#include "script/voxels/voxel_data.h"

namespace Draxen::Weather
{

void AreaObject::PrepareCollider(bool force)
{
    if (trigger && !force && !colliderDirty) return;
    switch (shape) {
        case AreaShape::Circle: trigger = std::make_unique<Area::Circle>(position, radius); break;
        case AreaShape::Polygon: trigger = std::make_unique<Area::Polygon>(position, polygon); break;
        // An unknown shape leaves no trigger, so InArea answers false and comes through here again
        // on the next query.
        default: trigger.reset();
    }
    colliderDirty = false;
}

bool AreaObject::InArea(Vector3 point)
{
    // Goes first, so a point outside the band doesn't cause a build.
    if (height > 0.01f && !VoxelRuntime::VoxelDefineData::IsAtHeight(point.y, position.y, height)) return false;
    PrepareCollider(false);
    return trigger && trigger->OverlapPoint(point);
}

void AreaObject::Describe(TypeBuilder<AreaObject>& t)
{
    t.Name("Draxen.Weather.AreaObject").Base<DataAsset>();
    t.Saved("shape", &AreaObject::shape);
    t.Saved("position", &AreaObject::position);
    t.Saved("radius", &AreaObject::radius);
    t.Saved("polygon", &AreaObject::polygon);
    t.Saved("height", &AreaObject::height);
}

static const Registered<AreaObject> registered;

}
