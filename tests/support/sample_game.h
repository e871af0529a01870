#pragma once

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "support/clean_log.h"
#include "support/own_process.h"
#include "support/run_folder.h"

/// The whole client, booted and patched from the sample's site, with the sample's player in the first scene and the tour not
/// started. Any test program may use it, or a fixture derived from it, through `TEST_ALONE`. The test fails if an error is logged
/// that `log.Take` doesn't excuse.
class SampleGame : public testing::Test
{
public:
    /// All tests begin with copies of one game, booted once for the program. False in a fixture that changes files, settings or
    /// peers first: each of its tests boots a game of its own.
    static constexpr bool sharesStart = true;

protected:
    static constexpr float FRAME = 1 / 30.0f;

    /// Installs the game, which `SetUp` boots.
    SampleGame();
    void SetUp() override;

    static void Play(double seconds);
    /// Until a Lua expression holds. False when that takes more than a minute of game time.
    [[nodiscard]] static bool PlayUntil(std::string_view condition);

    template <class T>
    static T Lua(std::string_view expression)
    {
        return Draxen::AppFacade::luaManager->DoString<T>("return " + std::string(expression));
    }
    static void Run(std::string_view script) { Draxen::AppFacade::luaManager->DoString(script); }

    const CleanLog log;
    const RunFolder folder;
};
