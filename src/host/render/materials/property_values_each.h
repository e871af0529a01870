/*
 * Visits the stored values in place, handing out each array as a view into the shared `arrayData`,
 * so `see` must not set, remove or clear values meanwhile.
 */
#pragma once

#include "host/render/materials/property_values.h"

namespace host
{

template <class F>
void PropertyValues::ForEach(F&& see) const
{
    for (const auto& entry : floats) see(entry.id, entry.value);
    for (const auto& entry : vectors) see(entry.id, entry.value);
    for (const auto& entry : textures) see(entry.id, entry.value);
    for (const auto& entry : buffers) see(entry.id, entry.value);
    for (const auto& entry : arrays)
        see(entry.id, std::span<const float>(arrayData).subspan(entry.value.first, entry.value.count));
}

}
