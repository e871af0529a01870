#pragma once

#include "host/object/object.h"
#include "script/lua_exception.h"
#include "script/names.h"

struct lua_State;

namespace LuaCSMemory
{

class LuaAdapterException : public Draxen::LuaException
{
public:
    using LuaException::LuaException;

    static std::string GenMessage(bool isNull, int index, uint32_t arrSize);
    static void ThrowIfNeeded(bool isNull, int index, uint32_t arrSize);
};

/// Reads and writes the array part of a Lua table where it lies. The client's end of an array that it shares with the scripts:
/// slots have their Lua index. Without a table reads answer nothing and writes do nothing. This base never has one.
class LuaArrAccess : public Shared
{
public:
    virtual std::string ToString() const { return "LuaArrAccess Unknown Type"; }
    virtual void OnPin(void* TablePtr) {}
    virtual void OnGC() {}
    virtual void AutoDetectArch() {}
    virtual bool IsValid() const { return false; }
    virtual std::string GetString(int index) const { return {}; }  // empty for a slot without text
    virtual void SetString(int index, std::string_view value) {}
    virtual uint32_t GetArrayCapacity() const { return 0; }
    virtual int GetInt(int index) const { return 0; }
    virtual void SetInt(int index, int value) {}
    virtual double GetDouble(int index) const { return 0; }
    virtual void SetDouble(int index, double value) {}
    virtual bool GetBool(int index) const { return false; }
    virtual void SetBool(int index, bool value) {}
    virtual void SetObject(lua_State* L, int index) {}        // takes the value from the top of the stack
    virtual void GetObject(lua_State* L, int index) const {}  // pushes the value

    static void Describe(TypeBuilder<LuaArrAccess>& t);
};

/// How scripts make an accessor and pin it to a table.
class LuaArrAccessAPI
{
public:
    static inline bool IsLuajit = false;

    static void Init(bool IsJit) { IsLuajit = IsJit; }
    static Held<LuaArrAccess> CreateLuaShareAccess();
    static int PinFunction(int64_t TablePtr, LuaArrAccess* access);
    /// The address that `PinFunction` takes. The table must be kept until its accessor has been told by `OnGC`.
    static int64_t AddressOf(const Draxen::LuaTable& table);

    static void Describe(TypeBuilder<LuaArrAccessAPI>& t);
};

}
