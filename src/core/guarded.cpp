/*
 * Logs an exception's text behind the prefix, if the level admits `DevError`.
 */
#include "core/guarded.h"

#include "core/game_log.h"
#include "host/device/log.h"

namespace host
{

void LogFailure(const char* prefix, const std::exception& error)
{
    DZ::Utils::GameLog::DevError("{0}{1}", prefix, Log::TextOf(error));
}

}
