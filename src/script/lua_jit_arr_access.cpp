/*
 * Gives C++ direct access to the array part of script tables in the virtual machine's memory.
 * `AddressOf` notes a shared table in a weak registry table, `OnPin` records its address in an
 * accessor and in `pinned`, and strings and other objects take the way back through `PushTable`
 * and the Lua API. An address must not stay pinned after its table is gone, so the guard's
 * finalizer, the accessor's destructor and `UnpinAll` clear it. Slots read correctly only once
 * `LuaJitType` matches the encoding, which `SetEncoding` and `AutoDetectArch` work out.
 */
#include "script/lua_jit_arr_access.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "script/binding/lua_stack.h"
#include "script/lua_state.h"
#include "script/lua_table.h"

#include <lua.hpp>

#include <unordered_map>

namespace LuaCSMemory
{

using Draxen::KeepTop;
using Draxen::LuaState;

namespace
{

// Several accessors may pin the same table, hence the multimap.
std::unordered_multimap<const void*, LuaJitArrAccess*> pinned;  // by table
// Only the addresses of these two variables matter: as light userdata they make keys that no
// string or number of a script can equal.
char tablesKey;                                                 // of a registry table: shared tables by address, weakly
char guardKey;                                                  // of the guard in a pinned table or in its metatable

/// Pushes the guard that the table at the top of the stack has, or nil.
void PushGuard(lua_State* L)
{
    const int table = lua_gettop(L);
    lua_pushlightuserdata(L, &guardKey);
    lua_rawget(L, table);
    // Without a metatable nothing more is pushed, and the nil already on the stack is the result.
    // Otherwise the metatable's entry replaces that nil below, so one value is left either way.
    if (!lua_isnil(L, -1) || !lua_getmetatable(L, table)) return;
    lua_pushlightuserdata(L, &guardKey);
    lua_rawget(L, -2);
    lua_replace(L, table + 1);
    lua_pop(L, 1);
}

int OnGuardCollected(lua_State* L)
{
    luaL_checktype(L, 1, LUA_TUSERDATA);
    lua_getfenv(L, 1);
    lua_rawgeti(L, -1, 1);
    if (!lua_istable(L, -1)) return 0;
    const void* table = lua_topointer(L, -1);
    PushGuard(L);
    // If the table still has this very guard, both became unreachable together. A different guard
    // or none means that only the guard was dropped.
    const bool isTableCollected = lua_rawequal(L, 1, -1);
    lua_pop(L, 1);
    if (!isTableCollected) {  // the script has only replaced its metatable
        if (pinned.contains(table)) LuaJitArrAccess::GuardTable(L);
        return 0;
    }
    // `OnGC` erases the entry it is called through, which invalidates the iterator, so each round
    // searches anew.
    for (auto access = pinned.find(table); access != pinned.end(); access = pinned.find(table)) access->second->OnGC();
    return 0;
}

}

/// The guard and the table hold each other, so the table's memory lasts until the guard's finalizer has run. It hides in a new
/// metatable where it can: a new key would show in `pairs` and resize the array.
void LuaJitArrAccess::GuardTable(lua_State* L)
{
    const KeepTop keep(L);
    const int table = lua_gettop(L);
    PushGuard(L);
    // A table needs one guard however many accessors pin it.
    if (!lua_isnil(L, -1)) return;

    const bool hasMetatable = lua_getmetatable(L, table);
    if (!hasMetatable) {
        lua_newtable(L);
        lua_pushvalue(L, -1);
        lua_setmetatable(L, table);
    }
    // An existing metatable may serve other tables too, so in that case the guard goes into the
    // table itself.
    const int holder = hasMetatable ? table : lua_gettop(L);
    lua_pushlightuserdata(L, &guardKey);
    lua_newuserdata(L, 0);
    // Slot 1 refers back to the guarded table, which is how the finalizer finds it again.
    lua_createtable(L, 1, 1);  // its metatable and its environment
    lua_pushvalue(L, table);
    lua_rawseti(L, -2, 1);
    lua_pushcfunction(L, OnGuardCollected);
    lua_setfield(L, -2, "__gc");
    lua_pushvalue(L, -1);
    lua_setfenv(L, -3);
    lua_setmetatable(L, -2);
    lua_rawset(L, holder);
}

int64_t LuaArrAccessAPI::AddressOf(const Draxen::LuaTable& table)
{
    lua_State* L = table.Push();
    const KeepTop keep(L, 1);
    const int position = lua_gettop(L);
    void* address = const_cast<void*>(lua_topointer(L, position));

    lua_pushlightuserdata(L, &tablesKey);
    lua_rawget(L, LUA_REGISTRYINDEX);
    if (lua_isnil(L, -1)) {
        lua_newtable(L);
        lua_createtable(L, 0, 1);
        // Weak values let the collector take a shared table despite its entry here.
        lua_pushliteral(L, "v");
        lua_setfield(L, -2, "__mode");
        lua_setmetatable(L, -2);
        lua_pushlightuserdata(L, &tablesKey);
        lua_pushvalue(L, -2);
        lua_rawset(L, LUA_REGISTRYINDEX);
    }
    // Whether the registry table was found or just made, it is at the top here, so it is at -3
    // after the two pushes.
    lua_pushlightuserdata(L, address);
    lua_pushvalue(L, position);
    lua_rawset(L, -3);
    return reinterpret_cast<int64_t>(address);
}

bool LuaJitArrAccess::PushTable(lua_State* L, const void* address)
{
    lua_pushlightuserdata(L, &tablesKey);
    lua_rawget(L, LUA_REGISTRYINDEX);
    // Before the first `AddressOf` there is no registry table, and the nil just read serves as the
    // result.
    if (lua_isnil(L, -1)) return false;
    lua_pushlightuserdata(L, const_cast<void*>(address));
    lua_rawget(L, -2);
    lua_remove(L, -2);
    return lua_istable(L, -1);
}

// Otherwise `pinned` would keep a pointer to a destroyed accessor, and a finalizer or `UnpinAll`
// would call it.
LuaJitArrAccess::~LuaJitArrAccess()
{
    OnGC();
}

std::string LuaJitArrAccess::ToString() const
{
    return "LuaJitTablePin " + std::to_string(reinterpret_cast<uintptr_t>(TableRawPtr));
}

// Releasing the old table first keeps each accessor to one entry in `pinned`. Null only unpins.
void LuaJitArrAccess::OnPin(void* TablePtr)
{
    OnGC();
    TableRawPtr = static_cast<LuaJitGCtab*>(TablePtr);
    if (TablePtr) pinned.emplace(TablePtr, this);
}

// Makes no Lua calls, so it can run inside a finalizer. Only the accessor's own entry goes, as
// others may pin the same table; a second call does nothing.
void LuaJitArrAccess::OnGC()
{
    if (!TableRawPtr) return;
    const auto [first, last] = pinned.equal_range(TableRawPtr);
    const auto own = std::find_if(first, last, [this](const auto& pin) { return pin.second == this; });
    if (own != last) pinned.erase(own);
    TableRawPtr = nullptr;
}

// The loop ends because each `OnGC` erases an entry. That relies on `TableRawPtr` being changed by
// `OnPin` and `OnGC` alone, as it is the key of the search.
void LuaJitArrAccess::UnpinAll()
{
    while (!pinned.empty()) pinned.begin()->second->OnGC();
}

std::string LuaJitArrAccess::GetString(int index) const
{
    if (!Has(index)) return {};
    lua_State* L = LuaState::current()->L();
    const KeepTop keep(L);
    GetObject(L, index);
    // The type is checked first because `lua_tolstring` would convert a number; here a number
    // gives an empty string.
    if (lua_type(L, -1) != LUA_TSTRING) return {};
    size_t length;
    const char* text = lua_tolstring(L, -1, &length);
    return {text, length};
}

void LuaJitArrAccess::SetString(int index, std::string_view value)
{
    if (!Has(index)) return;
    lua_State* L = LuaState::current()->L();
    lua_pushlstring(L, value.data(), value.size());
    SetObject(L, index);
}

// Takes the value from the top of the stack. It is stored through the Lua API, unlike numbers and
// booleans, because the collector has to be told of objects written into a table.
void LuaJitArrAccess::SetObject(lua_State* L, int index)
{
    const KeepTop keep(L, 1);
    const int value = lua_gettop(L);
    if (!Has(index) || !PushTable(L, TableRawPtr)) return;
    lua_pushvalue(L, value);
    lua_rawseti(L, -2, index);
}

void LuaJitArrAccess::GetObject(lua_State* L, int index) const
{
    const int result = lua_gettop(L) + 1;
    // This nil is the result unless the slot can be read. The final `lua_settop` cuts off whatever
    // lies above it, so one value is pushed in both cases.
    lua_pushnil(L);
    if (Has(index) && PushTable(L, TableRawPtr)) {
        lua_rawgeti(L, -1, index);
        lua_replace(L, result);
    }
    lua_settop(L, result);
}

// Expects a pinned probe table with 32167, 9527.5 and -2000000 in slots 1 to 3. The fraction
// forces slot 2 to be a double, while the whole numbers may be stored as tagged integers, so both
// forms are tested.
bool LuaJitArrAccess::IsArchCorrect() const
{
    const double second = GetDouble(2);
    return GetInt(1) == 32167 && !std::isnan(second) && GetInt(2) == 9527 && std::fabs(second - 9527.5) < 0.00001 &&
           GetInt(3) == -2000000;
}

// Tries one encoding after another against the probe table. The settings are static and build on
// each other, so the order matters, and the first that fits stays in force for all accessors.
void LuaJitArrAccess::AutoDetectArch()
{
    const auto fits = [this](const char* message) {
        if (!IsArchCorrect()) return false;
        Log::Write(LogType::Message, message);
        return true;
    };
    if (fits("luajit with default arch")) return;
    if (!LuaJitType::GC64) {
        LuaJitType::LJ_TISNUM = 0xFFFEFFFF;
        if (fits("luajit with LJ64 + !GC64")) return;
    }
    LuaJitType::GC64 = true;
    LuaJitType::LJ_TISNUM = LuaJitType::LJ_TNUMX;
    if (fits("luajit with LJ64 + GC64")) return;
    LuaJitType::GC64 = false;
    if (fits("luajit with LJ32 + !GC64")) return;
    // From here `IsIntType` is false for every slot, so all numbers are read as doubles.
    LuaJitType::LJ_DUALNUM = false;
    if (fits("luajit with DUALNUM == false")) return;
    throw LuaAdapterException("unknown arch for lua jit, try to modify this function to support it");
}

void LuaJitArrAccess::SetEncoding(lua_State* L)
{
    const KeepTop keep(L);
    lua_createtable(L, 1, 0);
    lua_pushboolean(L, true);
    lua_rawseti(L, -2, 1);
    const auto* table = static_cast<const LuaJitGCtab*>(lua_topointer(L, -1));
    // Slot 1 holds true. With 17-bit tags that is 0xFFFEFFFFFFFFFFFF, which `Tag` shifts down to
    // 0xFFFFFFFD, just below `LJ_TFALSE`; any other pattern means 32-bit tags.
    LuaJitType::GC64 = table->array[1].u64 == 0xFFFEFFFFFFFFFFFF;
}

void LuaJitArrAccess::Describe(TypeBuilder<LuaJitArrAccess>& t)
{
    t.Name("LuaCSMemory.LuaJitArrAccess").Base<LuaArrAccess>();
    t.Constructor<>();
}

static const Registered<LuaJitArrAccess> registered;

}
