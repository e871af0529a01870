/*
 * Logs the number that arrives with a submitUpdateResult message, or an error if the text is no
 * integer; other methods are ignored silently.
 */
#include "platform/kit/hw_interface.h"

#include "core/game_log.h"

namespace Draxen::SDK
{

void HWInterface::OnHWMessage(std::string_view method, std::string_view param)
{
    if (method != "submitUpdateResult") return;
    if (const std::optional<int> result = ParseInt(param))
        GameLog::Debug("HWInterface.OnHWMessage submitUpdateResult {0}", *result);
    else
        GameLog::Error("HWInterface.OnHWMessage error submitUpdateResult \"{0}\" is no integer", param);
}

}
