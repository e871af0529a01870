#pragma once

#include <string>

/// The sample game, booted once for many tests: it waits in a process of its own, of which each test gets a copy.
struct BootedGame {
    static void Begin();  // boots it, and from then on `isHere`
    static bool isHere();
    static void TakeOver(const std::string& folder);  // in a copy: the game goes on there, with the run's files as they were
    static void End();
};
