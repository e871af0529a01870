#pragma once

#include "app/base_manager.h"
#include "host/object/value.h"

namespace Draxen::Manager
{

/// Owns the Lua virtual machine: starts the scripts, ticks them and calls their functions.
class LuaManager : public DZ::Core::BaseManager
{
public:
    Value Call(std::string_view funcName, std::span<const Value> args);  // none before the scripts have started

    /// Joins the native logic to the scripts' virtual machine. 0 means failure.
    int RegisterCore(std::string_view path);
    void EnableUserOuterScript();

    static void Describe(TypeBuilder<LuaManager>& t);
};

}
