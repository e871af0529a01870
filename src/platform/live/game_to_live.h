#pragma once

#include "core/singleton.h"

#include <string_view>

namespace Live::Adapter
{

/// What the rest of the game calls of live streaming.
class GameToLive : public Draxen::Utility::Singleton<GameToLive>
{
public:
    static GameToLive& Inst() { return Instance(); }

    void InitServernameAndRoleId(std::string_view servername, uint64_t roleId);
    void RERE3DMessageBack(int code, std::string_view str);  // a message of the platform kit
    void CloseLiveAll();                                     // brings the game's sound back and stops a broadcast
    void ResoreLive();
};

}
