#pragma once

#include "core/singleton.h"

namespace Draxen
{

/// What the process needs once, before any manager exists.
class GameStartup : public Utility::Singleton<GameStartup>
{
public:
    void InitEngineSetting();
    void InitGameLog();
    void InitLuaEnv() {}  // the scripts' runtime knows no editor
    void InitCrashWarden();
    void InitGMBridge();
    void InitPhysx();
    void DealWithIPhoneX() {}
    void ToggleTLSFAllocator();
    void InitIphoneShaderBinary() {}
};

}
