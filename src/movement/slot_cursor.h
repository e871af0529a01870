#pragma once

#include "core/names.h"
#include "script/lua_jit_arr_access.h"

namespace Draxen
{

/// Reads consecutive slots of a shared array, and advances the caller's index as it goes.
struct SlotCursor {
    const LuaCSMemory::LuaJitArrAccess& array;
    int& index;

    static SlotCursor Over(const LuaCSMemory::LuaJitArrAccess* array, int& index)
    {
        if (!array) throw std::invalid_argument("A shared array is needed");
        return {*array, index};
    }

    bool Bool() { return array.GetBool(Next()); }
    int Int() { return array.GetInt(Next()); }
    float Float() { return array.GetFloat(Next()); }
    Vector3 Vector() { return {Float(), Float(), Float()}; }
    std::string String() { return array.GetString(Next()); }

    /// Fills the fields in the order given. A slot without a number leaves its field as it was.
    void Read(std::same_as<float> auto&... fields)
    {
        const auto fill = [](float& field, float value) { field = std::isnan(value) ? field : value; };
        (fill(fields, Float()), ...);
    }

private:
    /// Scripts choose where to begin: behind the last number comes the first, and no array has either.
    int Next() { return std::exchange(index, static_cast<int>(static_cast<unsigned>(index) + 1)); }
};

}
