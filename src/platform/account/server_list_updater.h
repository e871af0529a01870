#pragma once

#include "core/names.h"
#include "host/scene/routine.h"

#include <string>

namespace Draxen::Manager
{

/// The game servers that the login screen shows.
class ServerListUpdater : public Shared
{
public:
    static ServerListUpdater& instance();

    std::string OverrideRegionKey;  // of this package's own channel, empty for none

    Routine LoadAndroidChannelOverrideConfig();
};

}
