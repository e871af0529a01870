#pragma once

#include "host/object/value.h"

struct lua_State;

// Moves values between C++ and the Lua stack, for the sources of this room.

namespace Draxen
{
using namespace host;

void PushValue(lua_State* L, const Value& value);
Value OfScript(Held<ScriptHandle> handle);
/// Whatever stands there. Texts are copied, tables and functions become handles.
Value ToValue(lua_State* L, int position);
/// Reads what a parameter asks for; false when it is something else. Texts and objects are borrowed from the stack.
bool ReadValue(lua_State* L, int position, const Holds& holds, Value& value);

/// Turns the value's number into its integer, without the fraction; false when there is none.
inline bool ToInteger(Value& value)
{
    if (!(value.number > -9.2e18 && value.number < 9.2e18)) return false;
    value.integer = static_cast<int64_t>(value.number);
    return true;
}

/// Beyond this range a Lua number doesn't tell all integers apart: they pass as text, so that ids of one kind are of one type.
inline bool FitsNumber(int64_t integer)
{
    constexpr int64_t Last = int64_t{1} << 53;
    return integer >= -Last && integer <= Last;
}

/// Tells which tables are the scripts' own Vector2, Vector3, Vector4, Quaternion and Color: the five arguments on the stack.
void SetVectorClasses(lua_State* L);

void PushError(lua_State* L, const std::exception& error);
int RaiseError(lua_State* L);

/// While a script calls the client: the thread of the script.
class ScriptCall
{
public:
    explicit ScriptCall(lua_State* L) : before(std::exchange(innermost, L)) {}
    ~ScriptCall() { innermost = before; }
    ScriptCall(const ScriptCall&) = delete;

    static inline lua_State* innermost = nullptr;

private:
    lua_State* before;
};

/// A function as Lua takes it: its exceptions are Lua's errors.
template <int (*function)(lua_State*)>
int Safe(lua_State* L)
{
    try {
        const ScriptCall call(L);
        return function(L);
    } catch (const std::exception& e) {
        PushError(L, e);
    }
    return RaiseError(L);  // all locals have ended
}

/// Leaves the stack as it was, or as it was before `pushed` values.
class KeepTop
{
public:
    explicit KeepTop(lua_State* L, int pushed = 0);
    ~KeepTop();
    KeepTop(const KeepTop&) = delete;

private:
    lua_State* L;
    int top;
};

}
