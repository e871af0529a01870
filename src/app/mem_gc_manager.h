#pragma once

#include "app/base_manager.h"
#include "host/scene/routine.h"

namespace Draxen::Manager
{

/// Frees memory when the device runs short of it. The scripts choose what goes.
class MemGCManager : public DZ::Core::BaseManager
{
public:
    enum LowMemoryOptions : int32_t {
        PrintLog = 1,
        EarlyOut = 16,  // not while the client needs little memory for such a device
        ClearStreamUtils = 32,
        ClearABCache = 64,
        ClearResCache = 128,
        EightTimesGC = 256,
        ClearTexMgr = 512,
    };
    static constexpr int LOW_MEM_GC_INTERVAL = 30;  // seconds

    void Init() override;
    void Destroy() override;
    void CommonUpdate() override;

    void SetLowMemoryOptions(int opt) { lowMemoryOptions = opt; }
    void ClearCache(int opt);
    void StartEightTimesGCCollect();

    static bool ShouldEarlyOut(int appMemory);  // megabytes

    static void Describe(TypeBuilder<MemGCManager>& t);

private:
    void OnApplicationLowMemory() { autoMemoryCleanUp = true; }
    void ForceFreeOnce();
    Routine EightTimesGCCollect();

    bool autoMemoryCleanUp = false;  // a clean-up is due
    int lowMemoryOptions = 0;
    RoutineRef eightTimesGC;
};

}
