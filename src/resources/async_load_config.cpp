/*
 * Swaps five global loading limits for generous ones and later puts the old values back. These sit
 * in one static backup, whose flag tells whether a swap is in force, so both calls can be
 * repeated, and a restore without a speed-up does nothing.
 */
#include "resources/async_load_config.h"

#include "host/scene/application.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/instantiate/instantiate_queue_multi_frame.h"
#include "world/streaming/load_system.h"

namespace Draxen::Utility
{

using Game::InstantiateQueueMultiFrame;
using JobStream::LoadSystem;
using Load::AssetBundles::AssetBundleManager;

static constexpr int HighPriority = 4;

AsyncLoadConfig AsyncLoadConfig::bkup;

void AsyncLoadConfig::SpeedUp()
{
    // Without this a second call in a row would save the raised values, such as 2000, as the old
    // ones, and the real limits would be lost.
    Restore();
    bkup.backgroundLoadingPriority = std::exchange(Application::backgroundLoadingPriority, HighPriority);
    bkup.streamAsyncLimit = std::exchange(LoadSystem::ASYNC_TASK_LIMIT, 2000);
    bkup.bundleAsyncLimit = std::exchange(AssetBundleManager::MaxBundleLoadingRequest, 2000);
    bkup.assetAsyncLimit = std::exchange(AssetBundleManager::MaxAssetLoadingRequest, 2000);
    bkup.instantiateMultiFrame = std::exchange(InstantiateQueueMultiFrame::ENABLE_MULTI_FRAME, false);
    bkup.isSpedUp = true;
}

void AsyncLoadConfig::Restore()
{
    if (!bkup.isSpedUp) return;
    Application::backgroundLoadingPriority = bkup.backgroundLoadingPriority;
    LoadSystem::ASYNC_TASK_LIMIT = bkup.streamAsyncLimit;
    AssetBundleManager::MaxBundleLoadingRequest = bkup.bundleAsyncLimit;
    AssetBundleManager::MaxAssetLoadingRequest = bkup.assetAsyncLimit;
    InstantiateQueueMultiFrame::ENABLE_MULTI_FRAME = bkup.instantiateMultiFrame;
    bkup.isSpedUp = false;
}

}
