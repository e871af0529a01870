#pragma once

#include "script/lua_arr_access.h"

namespace LuaCSMemory
{

/// The head of a table of a Lua 5.3 virtual machine.
struct LuaTableRawDef {
    void* next;
    uint32_t bytes;
    uint32_t sizearray;
    std::byte* array;  // the slot of index 1
};

/// What the accessors for Lua 5.3 share; they differ in the width of numbers.
template <class Integer, class Float, int SlotSize>
class LuaArrAccess53 : public LuaArrAccess
{
public:
    void OnPin(void* TablePtr) override { TableRawPtr = static_cast<LuaTableRawDef*>(TablePtr); }
    void OnGC() override { TableRawPtr = nullptr; }
    bool IsValid() const override { return TableRawPtr; }
    uint32_t GetArrayCapacity() const override { return TableRawPtr ? TableRawPtr->sizearray : 0; }
    int GetInt(int index) const override;
    void SetInt(int index, int value) override;
    double GetDouble(int index) const override;
    void SetDouble(int index, double value) override;

    LuaTableRawDef* TableRawPtr = nullptr;

private:
    std::byte* Slot(int index) const;  // none without a table
};

class LuaArrAccess64 final : public LuaArrAccess53<int64_t, double, 12>
{
public:
    std::string ToString() const override;
};

class LuaArrAccess32 final : public LuaArrAccess53<int32_t, float, 8>
{
public:
    std::string ToString() const override;
};

}
