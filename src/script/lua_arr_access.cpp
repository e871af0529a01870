/*
 * Chooses an accessor for the running virtual machine, ties it to a table given by its address,
 * and describes both classes to the scripts. `Init` has to set the kind of machine before an
 * accessor is made, and an accessor has to be pinned before it reads anything.
 */
#include "script/lua_arr_access.h"

#include "host/object/describe.h"
#include "script/binding/lua_stack.h"
#include "script/lua_arr_access_53.h"
#include "script/lua_jit_arr_access.h"
#include "script/lua_state.h"

#include <lua.hpp>

namespace LuaCSMemory
{

std::string LuaAdapterException::GenMessage(bool isNull, int index, uint32_t arrSize)
{
    return isNull ? "ptr is null" : "index error " + std::to_string(index) + " " + std::to_string(arrSize);
}

void LuaAdapterException::ThrowIfNeeded(bool isNull, int index, uint32_t arrSize)
{
    // A missing table is no error and passes silently; only a wrong index throws.
    if (!isNull) throw LuaAdapterException(GenMessage(isNull, index, arrSize));
}

Held<LuaArrAccess> LuaArrAccessAPI::CreateLuaShareAccess()
{
    if (IsLuajit) return Make<LuaJitArrAccess>();
    return Make<LuaArrAccess64>();
}

int LuaArrAccessAPI::PinFunction(int64_t TablePtr, LuaArrAccess* access)
{
    // A zero address or a missing accessor is ignored, and the accessor keeps its state. All other
    // failures throw before `OnPin`, so a refused table is never pinned.
    if (!TablePtr || !access) return 0;
    void* table = reinterpret_cast<void*>(TablePtr);
    lua_State* L = Draxen::LuaState::current()->L();
    const Draxen::KeepTop keep(L);
    if (!LuaJitArrAccess::PushTable(L, table)) throw LuaAdapterException("no shared table has this address");
    if (!dynamic_cast<LuaJitArrAccess*>(access)) throw LuaAdapterException("the accessor is for another virtual machine");
    LuaJitArrAccess::GuardTable(L);
    access->OnPin(table);
    return 0;
}

static std::optional<std::string> TextAt(const LuaArrAccess& array, int index)
{
    lua_State* L = Draxen::LuaState::current()->L();
    const Draxen::KeepTop keep(L);
    // A floor for accessors whose `GetObject` pushes nothing, as in the base class: the type check
    // then sees this nil and not some older value on the stack.
    lua_pushnil(L);
    array.GetObject(L, index);
    // Only real strings pass. The check is needed because `GetString` answers an empty string both
    // for empty text and for a slot without text.
    return lua_type(L, -1) == LUA_TSTRING ? std::optional(array.GetString(index)) : std::nullopt;
}

void LuaArrAccess::Describe(TypeBuilder<LuaArrAccess>& t)
{
    t.Name("LuaCSMemory.LuaArrAccess").Base<Shared>();
    t.Constructor<>();
    t.Method("OnGC", &LuaArrAccess::OnGC);
    t.Method("AutoDetectArch", &LuaArrAccess::AutoDetectArch);
    t.Method("GetString", &TextAt);  // nil for a slot without text
    t.Method("GetInt", &LuaArrAccess::GetInt);
}

void LuaArrAccessAPI::Describe(TypeBuilder<LuaArrAccessAPI>& t)
{
    t.Name("LuaCSMemory.LuaArrAccessAPI");
    t.Method("Init", &LuaArrAccessAPI::Init);
    t.Method("CreateLuaShareAccess", &LuaArrAccessAPI::CreateLuaShareAccess);
    t.Method("PinFunction", &LuaArrAccessAPI::PinFunction);
    t.Method("AddressOf", &LuaArrAccessAPI::AddressOf);
}

static const Registered<LuaArrAccess, LuaArrAccessAPI> registered;

}
