/*
 * Starts the script environment once and passes the chosen protocol key to the core manager.
 */
#include "script/lua_utils.h"

#include "app/app_facade.h"
#include "app/const/files.h"
#include "app/lua_manager.h"
#include "host/assets/packed_files.h"
#include "host/device/log.h"
#include "script/logic/core_manager.h"

namespace Draxen
{

void LuaUtils::SignLuaScriptAsInited()
{
    if (isInitialized) return;
    AppFacade::luaManager->LoadLuaEnv();
    AppFacade::coreManager->CoreReady();
    AppFacade::luaManager->LuaStartUp();
    // Set last, so a start that throws is run again from the beginning by the next call.
    isInitialized = true;
}

void LuaUtils::SetProtocolKey(int keyType)
{
    // Each value but 1 selects the development key.
    const std::string_view path =
        keyType == 1 ? Const::GameConst::PROTOCOL_KEY_RELEASE_DZ_PATH : Const::GameConst::PROTOCOL_KEY_DEV_DZ_PATH;
    const auto key = KwolFileUtil::ReadAllText(path);
    if (key)
        AppFacade::coreManager->SetRSAKey(*key);
    else
        Log::Write(LogType::Error, "Protocol Key Not Exists " + std::string(path));
}

}
