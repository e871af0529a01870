/*
 * Frees memory in answer to a request flag or a direct call. When autoMemoryCleanUp is set,
 * CommonUpdate may first let ShouldEarlyOut weigh the memory in use, then ForceFreeOnce clears the
 * caches picked by the bits of lowMemoryOptions and can start a coroutine of further releases.
 */
#include "app/mem_gc_manager.h"

#include "app/app_facade.h"
#include "app/const/time.h"
#include "app/coroutine_manager.h"
#include "core/putil.h"
#include "host/device/system_info.h"
#include "host/object/describe.h"
#include "host/scene/application.h"
#include "net/pictures/texture_manager.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/resources_manager.h"
#include "world/streaming/stream_utils.h"

namespace Draxen::Manager
{

void MemGCManager::Init()
{
    autoMemoryCleanUp = false;
    Application::lowMemory.Add(this, &MemGCManager::OnApplicationLowMemory);
}

void MemGCManager::Destroy()
{
    Application::lowMemory.Remove(this);
}

void MemGCManager::CommonUpdate()
{
    if (!autoMemoryCleanUp) return;
    // The shift by 20 turns bytes into megabytes. Returning here leaves autoMemoryCleanUp set, so
    // the test is repeated at the next update until usage reaches the limit.
    if (lowMemoryOptions & EarlyOut && ShouldEarlyOut(static_cast<int>(SystemInfo::usedMemory() >> 20))) return;
    ForceFreeOnce();
    autoMemoryCleanUp = false;
}

bool MemGCManager::ShouldEarlyOut(int appMemory)
{
    // Megabytes: on a device with less than the first, the client may use up to the second.
    static constexpr struct {
        int device, client;
    } limits[] = {{1024, 700}, {2048, 1300}, {3072, 1700}, {4096, 1900}, {999999999, 2800}};
    for (const auto& limit : limits) {
        // The first row larger than the device's memory decides: 3000 MB falls under 3072, so 1500
        // in use returns true and 1800, past the limit of 1700, returns false.
        if (SystemInfo::current().memoryMB < limit.device) return appMemory < limit.client;
    }
    return false;
}

void MemGCManager::ForceFreeOnce()
{
    Utility::PUtil::ClearMemory();
    ClearCache(lowMemoryOptions);
    if (lowMemoryOptions & EightTimesGC) StartEightTimesGCCollect();
}

void MemGCManager::ClearCache(int opt)
{
    if (opt & ClearStreamUtils) JobStream::StreamUtils::lruCache.Clear();
    if (opt & ClearTexMgr && AppFacade::textureManager) AppFacade::textureManager->DestroyNoUseTexture(true);
    if (opt & ClearABCache) Load::AssetBundles::AssetBundleManager::ClearCache();
    if (opt & ClearResCache && AppFacade::resManager) {
        AppFacade::resManager->ClearUnusedAssets();
        AppFacade::resManager->ClearCache();
    }
}

void MemGCManager::StartEightTimesGCCollect()
{
    // Just one series runs at a time; a start during it is ignored.
    if (!eightTimesGC.finished() || !AppFacade::coroutineManager) return;
    eightTimesGC = AppFacade::coroutineManager->BeginCoroutine(EightTimesGCCollect());
}

Routine MemGCManager::EightTimesGCCollect()
{
    for (int i = 0; i < 8; ++i) {
        // Waiting first spreads the releases out, so even the first comes after a wait and not at
        // once.
        co_await GameConst::WAIT_SEC_ONE;
        SystemInfo::ReturnFreeMemory();
    }
}

void MemGCManager::Describe(TypeBuilder<MemGCManager>& t)
{
    t.Name("Draxen.Manager.MemGCManager").Base<DZ::Core::BaseManager>();
    t.Method("SetLowMemoryOptions", &MemGCManager::SetLowMemoryOptions);
    t.Method("ClearCache", &MemGCManager::ClearCache);
    t.Method("StartEightTimesGCCollect", &MemGCManager::StartEightTimesGCCollect);
}

static const Registered<MemGCManager> registered;

}
