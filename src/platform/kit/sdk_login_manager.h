#pragma once

#include "core/singleton.h"

#include <string_view>

namespace Draxen::SDK::HubSdk
{

/// The login that is possible before the game has started.
class SdkLoginManager : public Utility::TSingleton<SdkLoginManager>
{
public:
    bool EnablePreLogin = false;  // the kit's answers come here, where they are only logged

    void OnLoginDone(int code);
    void OnLogoutDone(int code);
    void OnExtendFuncCallback(std::string_view jsonstr);
};

}
