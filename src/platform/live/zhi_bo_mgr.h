#pragma once

#include "core/singleton.h"
#include "platform/live/zhi_bo.h"

#include <string_view>

namespace Live::Game::IM
{

/// The live platform in use, and the log of live streaming.
class ZhiBoMgr : public Draxen::Utility::Singleton<ZhiBoMgr>
{
public:
    enum class LivePlatform : int { Null, Tarn };

    static ZhiBoMgr& Inst() { return Instance(); }

    Held<ZhiBo> zhiboPlatform;  // null until a platform's service is plugged in
    LivePlatform currentLivePlatform = LivePlatform::Tarn;

    ZhiBo::LiveInfo* CurrentLiveInfo() const;  // of the room being watched; null without a service or a room
    void Log(std::string_view text);           // a debug line with the module's tag

    /// Runs a step. An error goes to `Log` and no further.
    template <class F>
    static void Logged(F&& step)
    {
        try {
            step();
        } catch (const std::exception& error) {
            Inst().Log(error.what());
        }
    }
};

}
