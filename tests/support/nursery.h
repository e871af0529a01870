#pragma once

#include "support/own_process.h"

/// Runs each `TEST_ALONE` in a copy of this process as it was before the first test, with everything loaded: that is there much
/// sooner than a program that starts anew. On an idle machine many copies run side by side, ahead of those who ask for them.
struct Nursery {
    static void Add(const testing::TestInfo& test, bool sharesStart);  // the latter begin with the game booted
    static void Begin();
    static OwnProcess::Result Await(const testing::TestInfo& test);
};
