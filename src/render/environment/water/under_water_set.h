#pragma once

namespace Draxen::UnderWaterSpace
{

/// Says whether the view camera is under water.
class UnderWaterSet
{
public:
    static inline bool isUnderWater = false;  // TODO(render/environment): be a component that clears it when it starts
};

}
