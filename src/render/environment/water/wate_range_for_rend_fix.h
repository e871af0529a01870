#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/scene/component.h"
#include "render/environment/water/water_range_manager.h"

namespace Draxen::UnderWaterSpace
{

/// Marks a rectangle of water surface, from its start until it is first disabled.
class WateRangeForRendFix : public Component
{
public:
    bool global = false;  // the water is everywhere: only its height counts
    Vector2 size{10, 10};
    Vector3 offset;  // to the middle of the surface

    static void Describe(TypeBuilder<WateRangeForRendFix>& t);

protected:
    void Start() override;
    void OnDisable() override { std::erase(WaterRangeManager::waterRangeDataList, waterRangeData); }

private:
    std::shared_ptr<WaterRange> waterRangeData;
};

}
