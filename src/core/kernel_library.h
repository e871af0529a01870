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
    static void* Load360Dll() { return nullptr; }
    static void Launch360Game() {}
};

}
