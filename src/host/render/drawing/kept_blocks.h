#pragma once

#include "host/render/materials/property_values.h"

namespace host
{

/// Copies of property blocks, known by their numbers until the next `Clear`. Their storage serves again and again.
class KeptBlocks
{
public:
    int Keep(const PropertyValues* block);  // -1 for none and for an empty one
    const PropertyValues* Find(int number) const { return number < 0 ? nullptr : &blocks[static_cast<size_t>(number)]; }
    void Clear() { count = 0; }

private:
    std::vector<PropertyValues> blocks;
    size_t count = 0;
};

}
