/*
 * Publishes a rectangle of water in WaterRangeManager's list, computed once at start, so later
 * moves of the object do not change it; OnDisable removes that same entry by its pointer.
 */
#include "render/environment/water/wate_range_for_rend_fix.h"

#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen::UnderWaterSpace
{

void WateRangeForRendFix::Start()
{
    // Global water is written below as -1 by -1, so a bounded size must not be negative.
    if (!global) size = {std::abs(size.x), std::abs(size.y)};
    const Vector3 center = transform().position() + offset;
    const Vector2 extent = global ? -Vector2::One : size;
    waterRangeData = std::make_shared<WaterRange>(WaterRange{center.x, center.y, center.z, extent.x, extent.y});
    WaterRangeManager::waterRangeDataList.push_back(waterRangeData);
}

void WateRangeForRendFix::Describe(TypeBuilder<WateRangeForRendFix>& t)
{
    t.Name("Draxen.UnderWaterSpace.WateRangeForRendFix").Base<Component>();
    t.Saved("global", &WateRangeForRendFix::global);
    t.Saved("size", &WateRangeForRendFix::size);
    t.Saved("offset", &WateRangeForRendFix::offset);
}

static const Registered<WateRangeForRendFix> registered;

}
