#pragma once

#include "core/singleton.h"

namespace Draxen::SDK::HubSdk
{

/// The login that is possible before the game has started.
class SdkLoginManager : public Utility::TSingleton<SdkLoginManager>
{
public:
    bool EnablePreLogin = false;
};

}
