/*
 * Drives the memory manager by hand with low memory warnings, frames and long updates, and looks
 * at what was cleaned: the garbage of the scripts, the shared template cache and the waiting
 * routines. A second test checks the memory limits by device. Both change static state (cache,
 * coroutine manager, clock, device memory) and put it back at their end.
 */
#include "app/mem_gc_manager.h"
#include "app/coroutine_manager.h"
#include "host/device/system_info.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "host/scene/waiting_routines.h"
#include "support/manager_test.h"
#include "support/running_scripts.h"
#include "world/streaming/stream_utils.h"

using namespace Draxen;
using Manager::MemGCManager;

TEST(MemGCManagerTest, CleansOnceForAllWarnings)
{
    RunningScripts game;
    game.Start();
    AppFacade::coroutineManager = game.holder->AddComponent<Manager::CoroutineManager>();
    Managed<MemGCManager> memory;
    memory->Init();
    // Tells whether a full collection has run since the previous call, because each call leaves a
    // new object that only a weak table holds. The first call finds no table and just sets the
    // probe.
    const auto collected = [&] {  // a full collection ends this object of the scripts
        return game.scripts->DoString<bool>(
            "local gone = weak and next(weak) == nil weak = setmetatable({{}}, {__mode = 'v'}) return gone");
    };
    collected();

    auto& templates = JobStream::StreamUtils::lruCache;
    templates.Set(1, nullptr);
    memory.Update(30);
    EXPECT_FALSE(collected());
    Application::ReportLowMemory();
    Application::ReportLowMemory();
    // Two warnings before this frame lead to one cleaning: the next update collects, the one after
    // it doesn't.
    FrameLoop::Step(0.1f);
    memory.Update(30);
    EXPECT_TRUE(collected());
    EXPECT_EQ(templates.Count(), 1);
    memory.Update(30);
    EXPECT_FALSE(collected());

    memory->SetLowMemoryOptions(MemGCManager::ClearStreamUtils | MemGCManager::EarlyOut);
    Application::ReportLowMemory();
    FrameLoop::Step(0.1f);
    memory.Update(30);  // such a small client may stay as it is
    EXPECT_EQ(templates.Count(), 1);
    memory->SetLowMemoryOptions(MemGCManager::ClearStreamUtils);
    memory.Update(30);  // still due
    EXPECT_EQ(templates.Count(), 0);

    // The routine waits for time to pass, so the clock follows the stepped frames until the
    // machine's clock is put back.
    TimeSource::UseFrames(Clock::UnixEpoch);
    // Other routines may be waiting already, so the counts below are compared with this one.
    const int routines = CountWaitingRoutines();
    memory->SetLowMemoryOptions(MemGCManager::EightTimesGC);
    Application::ReportLowMemory();
    FrameLoop::Step(0.1f);
    memory.Update(30);
    memory->StartEightTimesGCCollect();  // it runs already
    FrameLoop::Step(0.1f);
    EXPECT_EQ(CountWaitingRoutines(), routines + 1);
    for (int second = 0; second < 9; ++second) FrameLoop::Step(1);
    EXPECT_EQ(CountWaitingRoutines(), routines);
    TimeSource::UseMachine();

    memory->Destroy();
    templates.Set(1, nullptr);
    Application::ReportLowMemory();
    FrameLoop::Step(0.1f);
    memory.Update(30);
    EXPECT_EQ(templates.Count(), 1);
    templates.Clear();
    AppFacade::coroutineManager = nullptr;
}

TEST(MemGCManagerTest, LimitsFollowTheDevice)
{
    int& device = SystemInfo::current().memoryMB;
    const int before = device;
    struct Case {
        int device, limit;
    };
    // Both sides of each limit are tried: with 1023 MB, 699 may stay and 700 may not. One megabyte
    // more moves the limit to 1300.
    for (const Case& c : {Case{1023, 700}, {1024, 1300}, {3000, 1700}, {4096, 2800}}) {
        device = c.device;
        EXPECT_TRUE(MemGCManager::ShouldEarlyOut(c.limit - 1)) << c.device;
        EXPECT_FALSE(MemGCManager::ShouldEarlyOut(c.limit)) << c.device;
    }
    device = before;
}
