#pragma once

#include "core/names.h"

#include <cstdint>
#include <string>

namespace Draxen
{

/// Functions of "kernel32.dll" and the game launcher's library, which only desktop builds have: here both are missing.
class KernelLibrary
{
public:
    static bool TerminateProcess(void*, uint32_t) { return false; }
    static void* GetModuleHandle(const std::string&) { return nullptr; }
    static void* LoadLibrary(const std::string&) { return nullptr; }
    static void* GetProcAddress(void*, const std::string&) { return nullptr; }
    static bool FreeLibrary(void*) { return false; }

    static void* Load360Dll()
    {
        void* const loaded = GetModuleHandle("360GameLauncher.dll");
        return loaded ? loaded : LoadLibrary("360GameLauncher.dll");
    }
    /// False without the launcher's library.
    static bool Launch360Game()
    {
        using Launch360GameDelegate = int32_t (*)();
        void* const launcher = Load360Dll();
        if (!launcher) return false;
        if (const auto open = reinterpret_cast<Launch360GameDelegate>(GetProcAddress(launcher, "QH_Open360Game"))) open();
        return true;
    }
};

}
