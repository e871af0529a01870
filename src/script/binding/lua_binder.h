#pragma once

#include "host/object/value.h"
#include "script/names.h"

struct lua_State;

namespace Draxen
{

/// Shows scripts every described class under its dotted name, and the objects of these classes.
class LuaBinder
{
public:
    /// Makes the modules and classes known. What a class has is gathered when a script first touches it.
    static void Bind(LuaState& state);

    /// Each living object has one userdata. It refers to an `Object` and holds a `Shared`.
    static void Push(lua_State* L, Referable* object);
    static Value ToValue(lua_State* L, int position);        // none for what has ended
    static const Type* ClassAt(lua_State* L, int position);  // of a class table
    static bool ReadObject(lua_State* L, int position, const Holds& holds, Value& value);

    // For messages: "number", "Draxen.Entites.Entity", "function(string, number)".
    static std::string KindName(lua_State* L, int position);
    static std::string KindName(const Holds& holds);

    /// The line of a script that is calling the client now, as "village:12". Empty while none is. Only for the main thread.
    static std::string CallingLine();
};

}
