#pragma once

#include "core/singleton.h"

#include <string_view>

namespace Live::Game::IM
{

/// The centre of live streaming.
class ZhiBoMgr : public Draxen::Utility::Singleton<ZhiBoMgr>
{
public:
    static ZhiBoMgr& Inst() { return Instance(); }

    void Log(std::string_view text);  // a debug line with the module's tag
};

}
