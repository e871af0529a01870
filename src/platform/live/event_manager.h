#pragma once

#include "host/object/callback.h"
#include "platform/live/zhi_bo_mgr.h"

#include <any>
#include <map>

namespace Live::Engine::Main
{

/// With the arguments of each. Texts are `std::string`.
enum class EnumEventType : int {
    OnZhuboPortraitReady,                   // the address
    OnHelperWebImageReady,                  // text
    OnZhuboStationListUpdate,               // int
    OnRecvMsgFrom,                          // text, text
    OnZhuboFollowListUpdate,                // int
    OnFollowingUpdate,                      // int, int64_t
    OnLittleCardPreviewAreaShowListSearch,  // text
    OnLittleCardPreviewAreaShowListAll,
    OnLittleCarPreviewAreaShoListLabel,  // text
    OnLeaveListEnterLiveWnd,
    OnPlayerSizeChange,  // int
    OnFollowingFailed,   // int, int64_t, text
    OnHYGetInfoData,     // int, text
    OnHYLogout,          // int
    OnRestore,
    OnBlackListUpdate,
    OnAddBlackList,  // int, int64_t
};

/// The event bus of live streaming. A broadcast calls each handler that was registered when it began, once; one that throws or
/// takes other arguments is logged.
class EventManager
{
public:
    template <class... A>
    static void AddListener(EnumEventType type, Callback<void(A...)> handler)
    {
        handlers[type].emplace_back(std::move(handler));
    }

    template <class... A>
    static void RemoveListener(EnumEventType type, const Callback<void(A...)>& handler)
    {
        std::vector<std::any>& list = handlers[type];
        const auto found = std::ranges::find_if(list, [&](const std::any& entry) {
            const auto* same = std::any_cast<Callback<void(A...)>>(&entry);
            return same && *same == handler;
        });
        if (found != list.end()) list.erase(found);
    }

    template <class... A>
    static void Broadcast(EnumEventType type, A... args)
    {
        for (const std::any& entry : std::vector(handlers[type]))
            Game::IM::ZhiBoMgr::Logged([&] { std::any_cast<const Callback<void(A...)>&>(entry)(args...); });
    }

private:
    static inline std::map<EnumEventType, std::vector<std::any>> handlers;
};

}
