/*
 * Looks up the watched room through the service and writes the debug log. The pointer to the live
 * info goes stale once the current room is replaced.
 */
#include "platform/live/zhi_bo_mgr.h"

#include "core/game_log.h"

namespace Live::Game::IM
{

ZhiBo::LiveInfo* ZhiBoMgr::CurrentLiveInfo() const
{
    return zhiboPlatform && zhiboPlatform->getCurrent() ? &zhiboPlatform->getCurrent()->liveInfo : nullptr;
}

void ZhiBoMgr::Log(std::string_view text)
{
    if (GameLog::DebugEnabled()) GameLog::Log("Live", text);
}

}
