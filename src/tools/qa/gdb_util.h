#pragma once

#include "core/names.h"

#include <string>
#include <vector>

namespace Draxen
{

/// What it takes to attach a native debugger to the game on a phone. This build starts none.
class GdbUtil
{
public:
    /// Looks among the application's libraries, then in its cache. What isn't found is empty.
    static bool FindBinaries(std::string& gdbServer, std::string& gdbStub);
    static JavaObject SpawnProcess(const std::vector<std::string>& args);
    static void Wait(const JavaObject& process);

    static void Start() {}
    static void Stop() {}
};

}
