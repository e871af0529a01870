#pragma once

#include "host/object/value.h"

struct lua_State;

// Moves values between C++ and the Lua stack, for the sources of this room.

namespace Draxen
{
using namespace host;

void PushValue(lua_State* L, const Value& value);
/// Whatever stands there. Texts are copied, tables and functions become handles.
Value ToValue(lua_State* L, int position);
/// Reads what a parameter asks for; false when it is something else. Texts and objects are borrowed from the stack.
bool ReadValue(lua_State* L, int position, const Holds& holds, Value& value);
/// Tells which tables are the scripts' own Vector2, Vector3, Vector4, Quaternion and Color: the five arguments on the stack.
void SetVectorClasses(lua_State* L);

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
