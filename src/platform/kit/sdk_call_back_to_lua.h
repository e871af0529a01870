#pragma once

#include "app/app_facade.h"
#include "script/lua_utils.h"

namespace Draxen
{

/// Passes callbacks of the platform kit to the scripts' table "dz.global.SdkAdapter". Those that come before the scripts run are
/// dropped.
class SdkCallBackToLua : public Component
{
public:
    static void OnLoginDone(std::string_view krauthJson) { CallMethod("onLoginDone", krauthJson); }

    template <class... A>
    static void CallMethod(std::string_view func, const A&... args)
    {
        if (LuaUtils::initialized()) AppFacade::instance().CallLuaFunc("dz.global.SdkAdapter." + std::string(func), args...);
    }

    static void Describe(TypeBuilder<SdkCallBackToLua>& t);
};

}
