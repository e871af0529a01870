#pragma once

#include "core/names.h"

namespace Draxen::Utility
{

/// Lets the scripts switch logs and reporters while the game runs.
class DebugController
{
public:
    static void SetDebugLevel(int lvl);              // stack traces in the log: 0 none, 1 of the client, 2 full
    static bool SetDebugLevelGlobal(float hitRate);  // the log stays on in `hitRate` percent of the calls
    static void SetCrashWardenActive(bool active);
    static void SetCrashWardenConfig(bool active, int numLimit);
    static void SetLagWardenActive(bool active);
    static void InitGdbAttach();  // a native debugger is for emulators only
    static void CloseMTLPanel() {}

    static void Describe(TypeBuilder<DebugController>& t);
};

}
