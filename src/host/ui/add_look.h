#pragma once

#include "host/object/describe.h"

namespace host
{

/// Describes a saved field of a graphic whose change by name shows at once.
template <auto Field, class T>
void AddLook(TypeBuilder<T>& t, const char* name)
{
    using Look = std::remove_cvref_t<decltype(std::declval<T&>().*Field)>;
    const auto get = [](const T& graphic) { return graphic.*Field; };
    const auto set = [](T& graphic, const Look& look) { graphic.*Field = look, graphic.MarkAll(); };
    t.SavedProperty(name, Field, get, set);
}

}
