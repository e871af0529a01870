/*
 * Reads and writes numbers directly in the array of a Lua 5.3 table, without going through the Lua
 * API. Each access finds its slot first, then handles the number and the type tag right behind it.
 * One template serves both widths.
 */
#include "script/lua_arr_access_53.h"

#include "host/maths/values.h"

namespace LuaCSMemory
{

namespace
{

// Lua 5.3 marks the variant of a number above the basic type: 3 is a float, and 3 + 16 = 19 an
// integer.
constexpr uint32_t LUA_TNUMFLT = 3, LUA_TNUMINT = 19;

// Copies bytes instead of casting the pointer, because slots of 12 bytes leave every second 8-byte
// number off its natural alignment.
template <class T>
T Read(const std::byte* place)
{
    T value;
    std::memcpy(&value, place, sizeof value);
    return value;
}

bool IsInteger(const std::byte* tag)
{
    return Read<uint32_t>(tag) == LUA_TNUMINT;
}

}

template <class Integer, class Float, int SlotSize>
std::byte* LuaArrAccess53<Integer, Float, SlotSize>::Slot(int index) const
{
    if (!TableRawPtr) return nullptr;
    if (index < 1 || static_cast<uint32_t>(index) > TableRawPtr->sizearray)
        LuaAdapterException::ThrowIfNeeded(false, index, TableRawPtr->sizearray);
    // Indices start at 1: with 12-byte slots, index 3 lies 24 bytes in. With `sizearray` 10,
    // indices 0 and 11 have thrown before this point.
    return TableRawPtr->array + (index - 1) * SlotSize;
}

template <class Integer, class Float, int SlotSize>
double LuaArrAccess53<Integer, Float, SlotSize>::GetDouble(int index) const
{
    const std::byte* slot = Slot(index);
    if (!slot) return 0;
    return IsInteger(slot + sizeof(Integer)) ? static_cast<double>(Read<Integer>(slot)) : Read<Float>(slot);
}

template <class Integer, class Float, int SlotSize>
int LuaArrAccess53<Integer, Float, SlotSize>::GetInt(int index) const
{
    const std::byte* slot = Slot(index);
    if (!slot) return 0;
    if (IsInteger(slot + sizeof(Integer))) return static_cast<int>(Read<Integer>(slot));  // the low 32 bits
    return Mathx::ToInt(Read<Float>(slot));
}

template <class Integer, class Float, int SlotSize>
void LuaArrAccess53<Integer, Float, SlotSize>::SetInt(int index, int value)
{
    std::byte* slot = Slot(index);
    if (!slot) return;
    const Integer integer = value;
    std::memcpy(slot, &integer, sizeof integer);
    // The tag must follow the value. In a slot that held a float, the old tag would make the new
    // integer's bits be read as a float.
    std::memcpy(slot + sizeof integer, &LUA_TNUMINT, sizeof LUA_TNUMINT);
}

template <class Integer, class Float, int SlotSize>
void LuaArrAccess53<Integer, Float, SlotSize>::SetDouble(int index, double value)
{
    std::byte* slot = Slot(index);
    if (!slot) return;
    const Float number = static_cast<Float>(value);
    std::memcpy(slot, &number, sizeof number);
    std::memcpy(slot + sizeof number, &LUA_TNUMFLT, sizeof LUA_TNUMFLT);
}

// The member functions are defined only in this source file, so both variants must be instantiated
// here or users of the header wouldn't link. The slot sizes are number plus 4-byte tag: 8 + 4 and
// 4 + 4.
template class LuaArrAccess53<int64_t, double, 12>;
template class LuaArrAccess53<int32_t, float, 8>;

std::string LuaArrAccess64::ToString() const
{
    return "LuaTablePin64 " + std::to_string(reinterpret_cast<uintptr_t>(TableRawPtr));
}

std::string LuaArrAccess32::ToString() const
{
    return "LuaTablePin32 " + std::to_string(reinterpret_cast<uintptr_t>(TableRawPtr));
}

}
