#pragma once

struct lua_State;

namespace host
{

/// Gives the scripts the global table `world`, through which they use the logic. They may put their own functions in it:
/// `onFrame(number)`, and for an actor that was sent somewhere `onArrive(id)` or `onBlocked(id)`.
void AddWorldModule(lua_State* L);

/// Calls a function that the scripts have put into `world`, if they have. Its error is logged.
void CallWorldHook(lua_State* L, const char* name, double argument);

}
