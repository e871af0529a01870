#pragma once

#include <memory>
#include <vector>

namespace Draxen::UnderWaterSpace
{

/// A rectangle of water surface. Without a size along x it has no bounds.
struct WaterRange {
    float centerX = 0, height = 0, centerZ = 0, sizeX = 0, sizeZ = 0;
};

/// Knows where the water of the scene is.
class WaterRangeManager
{
public:
    inline static std::vector<std::shared_ptr<WaterRange>> waterRangeDataList;  // shared with the components that mark them
};

}
