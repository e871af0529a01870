#pragma once

#include "entities/records/appearance_arrays.h"
#include "script/lua_jit_arr_access.h"

#include <optional>

// What the records' .cpp files share.

namespace Draxen::Entites
{

using Slots = LuaCSMemory::LuaJitArrAccess;

const AppearanceArrays& Arrays();  // those of the entity manager

/// A slot that packs booleans into the bits of an integer.
struct FlagWord {
    int bits;

    bool operator[](int bit) const { return bits >> bit & 1; }
};

/// The record, made with its defaults when there is none yet.
template <class Record>
Record& Ensure(std::optional<Record>& record)
{
    return record ? *record : record.emplace();
}

/// Inflates an item in place, and with `hang` its placement too. Without `hang` it keeps the placement that it has.
template <class Item>
void InflateItem(Item& item, bool hang)
{
    item.Inflate();
    if (hang) Ensure(item.hangData).Inflate();
}

template <class Item>
void AppendItem(std::vector<Item>& list, bool hang)
{
    Item item;
    InflateItem(item, hang);
    list.push_back(std::move(item));
}

Color GetColor(const Slots& slots, int first);
void SetFloats(Slots& slots, int first, std::initializer_list<float> values);

}
