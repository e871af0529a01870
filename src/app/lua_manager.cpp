#include "app/lua_manager.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "script/core_dll.h"
#include "script/lua_state.h"

namespace Draxen::Manager
{

Value LuaManager::Call(std::string_view, std::span<const Value>)
{
    return {};
}

int LuaManager::RegisterCore(std::string_view path)
{
    GameLog::Debug("RegisterCore {0}", path);
    return Core::CoreDll::CoreInit(LuaState::current() ? LuaState::current()->L() : nullptr, path, "");
}

void LuaManager::EnableUserOuterScript()
{
    if (LuaState* const state = LuaState::current()) state->SetGlobal("USER_OUTER_SCRIPT", Value::Of(true));
}

void LuaManager::Describe(TypeBuilder<LuaManager>& t)
{
    t.Name("Draxen.Manager.LuaManager").Base<DZ::Core::BaseManager>();
}

static const Registered<LuaManager> registered;

}
