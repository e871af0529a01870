/*
 * Calls the held script function with an argument array, in its own state.
 */
#include "script/lua_function.h"

namespace Draxen
{

void LuaFunction::Invoke(const Value* args, int count, Value& result)
{
    result = reference.state().Call(*this, {args, static_cast<size_t>(count)});
}

}
