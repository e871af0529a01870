#pragma once

#include "core/names.h"
#include "host/object/describe.h"

namespace Draxen
{

/// A list that scripts read by `list.Count` and `list[0]`. A plain vector reaches them as a table that counts from 1.
/// Each kind of list is `Registered` once, with its `Name`.
template <class T>
struct ScriptList : Shared {
    explicit ScriptList(std::vector<T> items) : items(std::move(items)) {}

    static const char* const Name;

    std::vector<T> items;

    static void Describe(TypeBuilder<ScriptList>& t)
    {
        t.Name(Name).template Base<Shared>();
        t.Property("Count", [](const ScriptList& list) { return static_cast<int>(list.items.size()); }, nullptr);
        t.Method("get_Item", [](const ScriptList& list, int index) { return list.items.at(static_cast<size_t>(index)); });
    }
};

using IntList = ScriptList<int>;
template <>
const char* const IntList::Name;

using TextList = ScriptList<std::string>;
template <>
const char* const TextList::Name;

using Vector3List = ScriptList<Vector3>;
template <>
const char* const Vector3List::Name;

}
