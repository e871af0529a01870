#include "platform/live/zhi_bo_mgr.h"

#include "core/game_log.h"

namespace Live::Game::IM
{

void ZhiBoMgr::Log(std::string_view text)
{
    if (GameLog::DebugEnabled()) GameLog::Log("Live", text);
}

}
