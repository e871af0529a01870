/*
 * Holds a reference to a script function and calls it in the state which that reference belongs
 * to.
 */
#pragma once

#include "script/lua_state.h"

namespace Draxen
{

/// A function of the scripts, held by the client.
class LuaFunction : public ScriptHandle
{
public:
    LuaFunction(lua_State* L, int position) : reference(L, position) {}

    template <class... A>
    Value Call(const A&... args) const
    {
        // C++ has no arrays of size zero, so one spare element is added; the count passed on
        // leaves it out.
        const Value list[sizeof...(A) + 1] = {Value::Of(args)...};
        return reference.state().Call(*this, {list, sizeof...(A)});
    }
    void Invoke(const Value* args, int count, Value& result) override;

    lua_State* Push() const { return reference.Push(); }

private:
    LuaReference reference;
};

}
