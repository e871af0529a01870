#pragma once

#include "support/own_process.h"

/// A process as it was before the program's first test, with everything loaded. Each `TEST_ALONE` runs in a copy of it, which is
/// there much sooner than a program that starts anew.
struct Nursery {
    static void Begin();
    static OwnProcess::Result Run(const std::string& test);  // "Suite.Name"
    static void End();
};
