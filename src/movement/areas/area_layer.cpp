/*
 * Decodes layers of areas from a shared script array and finds the area that holds a point. One
 * cursor walks the whole record, so every read must take its slots in the order in which they are
 * stored. An area's test joins its shape with an optional height band. Its list of entities is
 * only searched and shortened here; whoever casts against the layer adds to it.
 */
#include "movement/areas/area_layer.h"

#include "core/text.h"
#include "movement/slot_cursor.h"
#include "script/voxels/voxel_data.h"

#include <algorithm>

namespace Draxen::Area
{

namespace
{

enum AreaType : int { CIRCLE = 1, POLYGON = 2, SPHERE = 4, COLLIDER = 5 };

int ReadCount(SlotCursor& slots, std::string_view what)
{
    const int count = slots.Int();
    if (count < 0) throw std::invalid_argument(Format("The number of {0} is negative: {1}", what, count));
    return count;
}

std::unique_ptr<IShape> ReadPolygon(SlotCursor& slots)
{
    std::vector<Vector2> corners;
    for (int left = ReadCount(slots, "corners"); left > 0; --left) corners.push_back({slots.Float(), slots.Float()});
    // The corners are world x and z: the polygon stands at the origin, and the area's center
    // serves only for the height test.
    return std::make_unique<Polygon>(Vector3::Zero, std::move(corners));
}

std::unique_ptr<IShape> ReadCollider(SlotCursor& slots, Vector3 position)
{
    const auto type = static_cast<AreaColliderType>(slots.Int());
    const Vector3 euler = slots.Vector(), scale = slots.Vector();
    const std::string path = slots.String();
    Vector3 min, max;
    if (slots.Int() == 1) {
        min = slots.Vector();
        max = slots.Vector();
    }
    return ShapeCollider::Create(type, position, euler, scale, min, max, path);
}

Area ReadArea(SlotCursor& slots)
{
    Area area;
    const int type = slots.Int();
    area.areaId = slots.Int();
    area.center = slots.Vector();
    // The other types have no height slot and keep the default of -1, which turns the height test
    // off.
    if (type == CIRCLE || type == POLYGON) area.height = slots.Float();
    switch (type) {
        case CIRCLE: area.shape = std::make_unique<Circle>(area.center, slots.Float()); break;
        case POLYGON: area.shape = ReadPolygon(slots); break;
        case SPHERE: area.shape = std::make_unique<Sphere>(area.center, slots.Float()); break;
        case COLLIDER: area.shape = ReadCollider(slots, area.center); break;
        default: break;
    }
    return area;
}

}

bool Area::Overlap(Vector3 point) const
{
    return shape->OverlapPoint(point) && (height <= 0 || VoxelRuntime::VoxelDefineData::IsAtHeight(point.y, center.y, height));
}

bool Area::Contains(int entId) const
{
    return std::ranges::find(listners, entId) != listners.end();
}

bool Area::Remove(int entId)
{
    const auto found = std::ranges::find(listners, entId);
    if (found == listners.end()) return false;
    listners.erase(found);
    return true;
}

AreaLayer AreaLayer::Read(const LuaCSMemory::LuaJitArrAccess& array, int& slot)
{
    SlotCursor slots{array, slot};
    const int count = ReadCount(slots, "areas");
    AreaLayer layer;
    layer.layerId = slots.Int();
    layer.additive = slots.Int() == 1;
    // A collider that could not be made has had its slots read by then, so the next area still
    // starts in the right place.
    for (int i = 0; i < count; ++i)
        if (Area area = ReadArea(slots); area.shape) layer.areas.push_back(std::move(area));
    return layer;
}

// The order in the array decides where areas overlap. The pointer leads into `areas`, so it must
// not outlive the layer.
Area* AreaLayer::Cast(Vector3 point)
{
    for (Area& area : areas)
        if (area.Overlap(point)) return &area;
    return nullptr;
}

}
