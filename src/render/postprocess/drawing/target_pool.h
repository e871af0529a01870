#pragma once

#include "core/names.h"
#include "host/render/materials/property_values.h"

namespace Draxen::PostProcessing
{

/// Hands out ids for temporary targets, the same ones after each `Reset`.
class TargetPool
{
public:
    TargetPool() { Get(); }

    PropertyId Get() { return Get(current++); }
    PropertyId Get(size_t i)
    {
        while (pool.size() <= i) pool.push_back(PropertyKey("_TargetPool" + std::to_string(pool.size())).id);
        return pool[i];
    }
    void Reset() { current = 0; }

private:
    std::vector<PropertyId> pool;
    size_t current = 0;
};

}
