/*
 * Lets the client read, change and call into a table of the scripts. Each access pushes the table
 * through its LuaReference, works on the Lua stack and leaves it to KeepTop to restore the top.
 * Reading by name through operator[] can run metamethods, so PushField does it under
 * LuaState::Run, which turns a script error into a LuaException. Numeric indices, the RawGet
 * methods and the writes bypass metamethods.
 */
#include "script/lua_table.h"

#include "host/object/describe.h"
#include "script/binding/lua_stack.h"
#include "script/lua_exception.h"

#include <lua.hpp>

namespace Draxen
{

Value LuaTable::operator[](int index) const
{
    lua_State* L = Push();
    const KeepTop keep(L, 1);
    lua_rawgeti(L, -1, index);
    return ToValue(L, -1);
}

void LuaTable::PushField(std::string_view key) const
{
    LuaState& state = reference.state();
    lua_State* L = state.L();
    // The read is wrapped in a C function so that Run can protect it. Table and key arrive as
    // arguments 1 and 2, and lua_gettable replaces the key with the value.
    lua_pushcfunction(L, [](lua_State* L) {
        lua_gettable(L, 1);
        return 1;
    });
    Push();
    lua_pushlstring(L, key.data(), key.size());
    state.Run(2, 1);
}

Value LuaTable::operator[](std::string_view key) const
{
    lua_State* L = reference.state().L();
    const KeepTop keep(L);
    PushField(key);
    return ToValue(L, -1);
}

int LuaTable::Length() const
{
    lua_State* L = Push();
    const KeepTop keep(L, 1);
    // lua_objlen ignores __len, and for a table with holes it may stop at any element that is
    // followed by nil.
    return static_cast<int>(lua_objlen(L, -1));
}

std::vector<Value> LuaTable::ToArray() const
{
    std::vector<Value> items(Length());
    for (size_t i = 0; i < items.size(); ++i) items[i] = (*this)[static_cast<int>(i) + 1];
    return items;
}

std::vector<std::pair<Value, Value>> LuaTable::ToDictTable() const
{
    std::vector<std::pair<Value, Value>> entries;
    lua_State* L = Push();
    const KeepTop keep(L, 1);
    const int table = lua_gettop(L);
    // The pop takes the value and leaves the key, from which lua_next continues. The table needs
    // its absolute index because the top moves during the loop.
    for (lua_pushnil(L); lua_next(L, table); lua_pop(L, 1)) entries.emplace_back(ToValue(L, -2), ToValue(L, -1));
    return entries;
}

Value LuaTable::RawGetValue(std::string_view key) const
{
    lua_State* L = Push();
    const KeepTop keep(L, 1);
    lua_pushlstring(L, key.data(), key.size());
    lua_rawget(L, -2);
    return ToValue(L, -1);
}

namespace
{

const Value& Expect(Kind kind, const Value& value, std::string_view key)
{
    // The result refers to the argument itself, so it must not outlive the caller's value.
    if (value.kind != kind) {
        throw LuaException(std::string(kind == Kind::Number ? "number"
                                       : kind == Kind::Bool ? "boolean"
                                                            : "string") +
                           " expected in field '" + std::string(key) + "'");
    }
    return value;
}

}

std::string LuaTable::GetStringField(std::string_view name) const
{
    const Value value = (*this)[name];
    return value.kind == Kind::None ? std::string() : Expect(Kind::Text, value, name).text;
}

int LuaTable::RawGetInt(std::string_view key, int missing) const
{
    const Value value = RawGetValue(key);
    return value.kind == Kind::None ? missing : Mathx::ToInt(Expect(Kind::Number, value, key).number);
}

float LuaTable::RawGetFloat(std::string_view key, float missing) const
{
    const Value value = RawGetValue(key);
    return value.kind == Kind::None ? missing : static_cast<float>(Expect(Kind::Number, value, key).number);
}

bool LuaTable::RawGetBool(std::string_view key, bool missing) const
{
    const Value value = RawGetValue(key);
    // Nil alone gives `missing`; a stored false is a Bool and is answered as false.
    return value.kind == Kind::None ? missing : Expect(Kind::Bool, value, key).integer != 0;
}

void LuaTable::RawSet(std::string_view key, const Value& value)
{
    lua_State* L = Push();
    const KeepTop keep(L, 1);
    lua_pushlstring(L, key.data(), key.size());
    PushValue(L, value);
    // Key and value lie above the table, which puts it at -3.
    lua_rawset(L, -3);
}

void LuaTable::RawSet(int index, const Value& value)
{
    lua_State* L = Push();
    const KeepTop keep(L, 1);
    PushValue(L, value);
    lua_rawseti(L, -2, index);
}

Vector3 LuaTable::LuaArrayToVector3(Vector3 missing) const
{
    // Lua counts from 1, so component 0 comes from index 1. A table {5, nil, 7} with the default
    // (1, 2, 3) gives (5, 2, 7).
    for (int i = 0; i < 3; ++i) missing[i] = Get(i + 1, missing[i]);
    return missing;
}

Vector4 LuaTable::LuaArrayToVector4(Vector4 missing) const
{
    for (int i = 0; i < 4; ++i) missing[i] = Get(i + 1, missing[i]);
    return missing;
}

Value LuaTable::InvokeWith(std::string_view name, std::span<const Value> args) const
{
    LuaState& state = reference.state();
    lua_State* L = state.L();
    const KeepTop keep(L);
    PushField(name);
    // A field that is not a function is treated like an absent one, and KeepTop removes it.
    if (!lua_isfunction(L, -1)) return {};
    for (const Value& arg : args) PushValue(L, arg);
    state.Run(static_cast<int>(args.size()), 1);
    return ToValue(L, -1);
}

void LuaTable::Describe(TypeBuilder<LuaTable>& t)
{
    t.Name("Draxen.LuaTable").Base<Shared>();
}

static const Registered<LuaTable> registered;

}
