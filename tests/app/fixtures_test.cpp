/*
 * Tests two helpers of the tests themselves: ScopedManager, which puts a manager into AppFacade
 * and restores the former one at the end of its block, and CleanLog, which fails a test for logged
 * errors that it did not take.
 */
#include "support/scoped_manager.h"

#include "app/coroutine_manager.h"
#include "app/mem_gc_manager.h"
#include "support/clean_log.h"

#include <gtest/gtest-spi.h>

using namespace Draxen;

TEST(Fixtures, AScopedManagerStandsInTheFacadeUntilItsEnd)
{
    const Ref<Manager::MemGCManager> before = AppFacade::memGCManager;
    Ref<Manager::CoroutineManager> component;
    {
        const ScopedManager<Manager::MemGCManager> memory(AppFacade::memGCManager, false);
        const ScopedManager<Manager::CoroutineManager> routines(AppFacade::coroutineManager);
        EXPECT_EQ(AppFacade::memGCManager.Get(), &*memory);
        component = AppFacade::coroutineManager;
        EXPECT_TRUE(component);
    }
    EXPECT_EQ(AppFacade::memGCManager, before);
    // The component died with its scope, although this reference to it remains.
    EXPECT_FALSE(component);
}

TEST(Fixtures, ACleanLogFailsWithFaultsThatWereNotTaken)
{
    const auto logTwoErrors = [] {
        const CleanLog log;
        for (const char* text : {"foreseen", "surprise"}) Log::Write(LogType::Error, text);
        Log::Write(LogType::Warning, "harmless");
        log.Take("foreseen");
    };
    // Expects exactly one failure, so neither the taken error nor the warning may add another.
    EXPECT_NONFATAL_FAILURE(logTwoErrors(), "surprise");
}
