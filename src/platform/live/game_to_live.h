#pragma once

#include "core/singleton.h"

#include <string_view>

namespace Live::Adapter
{

/// The game's door into live streaming.
class GameToLive : public Draxen::Utility::Singleton<GameToLive>
{
public:
    static GameToLive& Inst() { return Instance(); }

    void RERE3DMessageBack(int code, std::string_view str);  // a message of the platform kit
};

}
