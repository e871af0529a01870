#pragma once

#include <string>

/// The sample game, booted once for many tests: it waits in a process of its own, of which each test gets a copy.
struct BootedGame {
    static void Begin();  // boots it, and from then on `isHere`
    static bool isHere();
    static void TakeOver(const std::string& folder);  // in a copy, whose test expects the run's files in this folder
    static void Renew();                              // gives the run its first files again, for the next copy
    static void End();

    static bool Serve(const char* fixture);
    static bool Serves(const std::string& test);  // "Suite.Name"
};

/// Below a fixture that derives from `SampleGame`: all its tests share one start of the game. Not for one that changes anything
/// before `SampleGame::SetUp`.
#define SHARES_START(Fixture) static const bool Fixture##SharesStart = BootedGame::Serve(#Fixture)
