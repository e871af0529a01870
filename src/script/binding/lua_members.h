#pragma once

#include "host/object/member.h"

struct lua_State;

// How scripts use the members of classes. For the sources of the binder.

namespace Draxen
{
using namespace host;

/// What the userdata of an object holds.
struct ScriptObject {
    const void* mark;  // tells it from the userdata of others
    const Type* type;
    Ref<Referable> object;
    Held<Shared> held;

    static inline char Mark;
    static ScriptObject* At(lua_State* L, int position);  // none for anything else
};

using LuaCall = int (*)(lua_State*);

/// The tables of one class, by their places on the stack.
struct ClassTables {
    lua_State* L;
    int withVectors;             // the Lua function that makes members whose vectors pass as numbers
    int methods;                 // with constants
    int getters[2], setters[2];  // of objects, and of the class itself

    void Add(const Member& member) const;

private:
    /// `params` and `result` name the vectors: 2, 3, 4, q or c, and "." for everything else.
    void Add(int table, const Member& member, LuaCall function, std::string_view params = {}, char result = '.') const;
    void AddMethod(const Member& member) const;
};

int CollectObject(lua_State* L);
int ObjectToText(lua_State* L);
int AddListener(lua_State* L);
int RemoveListener(lua_State* L);

}
