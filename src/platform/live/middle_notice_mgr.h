#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <string>

namespace Demo::UGUI
{

struct NoticeData {
    std::string text;
    float duration;   // seconds
    float reachTime;  // real time at which it was queued
    bool isAR = false;
};

/// The notices of live streaming that wait to be shown in the middle of the screen.
class CMiddleNoticeMgr
{
public:
    static void Display(uint32_t messageId, std::string_view message);
    static float GetMessageAliveDuration(uint32_t messageId) { return static_cast<float>(messageId); }
    static std::optional<NoticeData> GetNotice();  // takes the oldest
    static void Clear() { notices.clear(); }

private:
    static inline std::deque<NoticeData> notices;
};

}
