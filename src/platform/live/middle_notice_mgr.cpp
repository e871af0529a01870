/*
 * Queues notices in arrival order until someone fetches them; an empty message is dropped.
 */
#include "platform/live/middle_notice_mgr.h"

#include "host/scene/time.h"

namespace Demo::UGUI
{

void CMiddleNoticeMgr::Display(uint32_t messageId, std::string_view message)
{
    if (message.empty()) return;
    // The id doubles as the duration: id 5 lasts 5 seconds, while id 0 falls back to 3.
    const float duration = GetMessageAliveDuration(messageId);
    notices.push_back(
        {std::string(message), duration > 0 ? duration : 3, static_cast<float>(host::Time::realtimeSinceStartup())});
}

std::optional<NoticeData> CMiddleNoticeMgr::GetNotice()
{
    if (notices.empty()) return std::nullopt;
    NoticeData oldest = std::move(notices.front());
    notices.pop_front();
    return oldest;
}

}
