#include "platform/kit/sdk_login_manager.h"

#include "core/game_log.h"
#include "platform/kit/json_members.h"

namespace Draxen::SDK::HubSdk
{

void SdkLoginManager::OnLoginDone(int code)
{
    GameLog::Debug("SdkLoginManager.OnLoginDone {0}", code);
}

void SdkLoginManager::OnLogoutDone(int code)
{
    GameLog::Debug("SdkLoginManager.OnLogoutDone {0}", code);
}

void SdkLoginManager::OnExtendFuncCallback(std::string_view jsonstr)
{
    GameLog::Debug("SdkLoginManager.OnExtendFuncCallback {0}", KrHubSdk::MethodIdOf(jsonstr));
}

}
