#include "platform/device/cloud_game_helper.h"

#include "core/game_log.h"

namespace Draxen::Manager
{

void CloudGameHelper::ReqEventTracking(int, std::string_view)
{
    DZ::Utils::GameLog::Error("SessionUUID is null");
}

}
