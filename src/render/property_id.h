#pragma once

#include "core/names.h"
#include "host/render/materials/property_values.h"

namespace Draxen
{

template <size_t N>
struct PropertyNameLiteral {
    char text[N];

    constexpr PropertyNameLiteral(const char (&name)[N])
    {
        for (size_t i = 0; i < N; ++i) text[i] = name[i];
    }
};

/// `"_Radius"_id` is the id of that shader property or temporary target. Each name is looked up once.
template <PropertyNameLiteral name>
PropertyId operator""_id()
{
    static const PropertyId id = PropertyKey(name.text).id;
    return id;
}

}
