#include "app/lua_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

Value LuaManager::Call(std::string_view, std::span<const Value>)
{
    return {};
}

void LuaManager::Describe(TypeBuilder<LuaManager>& t)
{
    t.Name("Draxen.Manager.LuaManager").Base<DZ::Core::BaseManager>();
}

static const Registered<LuaManager> registered;

}
