#pragma once

#include "core/names.h"

#include <cstdint>
#include <string>

namespace Live
{

/// Who the player is, as the live kit and the video player are told.
class LiveSetting
{
public:
    static constexpr int Client_type = 1335, GameTypeForTarnBroadcastLive = 7001;
    static constexpr char src[] = "vlmb", GameNameForTarnBroadcastLive[] = "vlmb";

    static inline uint64_t Uid = 0;  // the role
    static inline std::string Servername;

    static std::string Udid();
    static std::string Channel();
    static std::string Device_id();
    static std::string AccountId();
    static std::string Ezk();  // the account, or an anonymous one of this device
    static std::string Desc();
    static std::string TarnMsgSDK();  // where the chat service's address is looked up
};

}
