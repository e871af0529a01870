/*
 * Starts the scripts' base library and gives it a table of C functions as its single argument.
 * Through these the scripts write to the log, ask about client objects and classes, register
 * functions for numbered messages and name their vector classes. The message functions reach the
 * registry through LuaState::current.
 */
#include "host/device/log.h"
#include "host/object/member.h"
#include "script/binding/lua_binder.h"
#include "script/binding/lua_stack.h"
#include "script/lua_state.h"
#include "script/message_registry.h"

#include <lua.hpp>

namespace Draxen
{

namespace
{

// What the scripts' base library needs from here.

int Print(lua_State* L)
{
    std::string line;
    for (int i = 1, count = lua_gettop(L); i <= count; ++i) {
        // Looked up for each value, so a tostring that scripts have replaced is the one used.
        lua_getglobal(L, "tostring");
        lua_pushvalue(L, i);
        lua_call(L, 1, 1);
        if (i > 1) line += '\t';
        // The text is null when a replaced tostring answers neither text nor number; appending
        // that would be undefined.
        if (const char* text = lua_tostring(L, -1)) line += text;
        lua_pop(L, 1);
    }
    Log::Write(LogType::Message, line, "lua");
    return 0;
}

int IsNull(lua_State* L)
{
    // A userdata that converts to no value counts as null, just like nil or an absent argument.
    const bool ended = lua_isuserdata(L, 1) && LuaBinder::ToValue(L, 1).kind == Kind::None;
    lua_pushboolean(L, lua_isnoneornil(L, 1) || ended);
    return 1;
}

/// Whether there is a class, and a member of it for scripts.
int Has(lua_State* L)
{
    const Type* const type = Type::Find(luaL_checkstring(L, 1));
    const char* const name = luaL_optstring(L, 2, nullptr);
    const Member* const member = type && name ? type->FindMember(name) : nullptr;
    // With a name the answer is about the member, and one without access counts as absent; without
    // a name it is about the class.
    lua_pushboolean(L, name ? member && member->access != Access::None : type != nullptr);
    return 1;
}

int RegisterMessage(lua_State* L)
{
    const int id = static_cast<int>(luaL_checkinteger(L, 1));
    const double sign = luaL_checknumber(L, 2);
    // Below 2 to the 53rd a double holds every whole number exactly, so the cast loses nothing.
    luaL_argcheck(L, sign >= 0 && sign < 0x1p53, 2, "it tells how the arguments lie in the message buffer");
    luaL_checktype(L, 3, LUA_TFUNCTION);
    LuaState::current()->messages().RegisterLuaMessage(L, 3, id, static_cast<MessageRegistry::Sign>(sign));
    return 0;
}

int UnregisterMessage(lua_State* L)
{
    LuaState::current()->messages().UnregisterLuaMessage(L, 2, static_cast<int>(luaL_checkinteger(L, 1)));
    return 0;
}

int TakeVectorClasses(lua_State* L)
{
    for (int i = 1; i <= 5; ++i) luaL_checktype(L, i, LUA_TTABLE);
    SetVectorClasses(L);
    return 0;
}

constexpr luaL_Reg Functions[] = {{"print", Print},
                                  {"isNull", IsNull},
                                  {"has", Has},
                                  {"registerMessage", RegisterMessage},
                                  {"unregisterMessage", UnregisterMessage},
                                  {"setVectorClasses", TakeVectorClasses},
                                  {nullptr, nullptr}};

}

void LuaState::Start()
{
    const KeepTop keep(L());
    // The chunk has to be on the stack before the table, as Run expects a function below its
    // arguments.
    LoadFile("base/init");
    lua_newtable(vm);
    luaL_register(vm, nullptr, Functions);
    Run(1, 0);
}

}
