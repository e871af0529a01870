/*
 * Hands one set of cache limits to the effect, instance, texture, mesh, stream, entity, asset
 * bundle and animation clip caches.
 */
#include "app/app_facade.h"
#include "app/game_manager.h"
#include "character/animation/manager/playable_manager.h"
#include "entities/managers/entity_cache_manager.h"
#include "render/quality/quality_manager.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/caches/effect_cache.h"
#include "resources/caches/instance_cache.h"
#include "resources/resources_manager.h"
#include "world/streaming/stream_utils.h"

namespace Draxen::Quality
{

// AppFacade::gameManager must already exist, because its transform becomes the root given to the
// effect and instance caches. The resource and entity managers may still be null; their limits are
// then skipped, not kept for later.
void QualityManager::OnApplyCacheSize(int instanceSize, int effectCacheSize, int meshSize, int textureSize, int streamCapacity,
                                      int entityGoCacheSize, int assetBundleCacheSize, bool cacheTextureBundle,
                                      int animClipCacheSize)
{
    using Load::AssetBundles::AssetBundleManager;
    // The 64-bit type keeps the texture product below from overflowing int: a textureSize of 4096
    // gives 4,294,967,296 bytes.
    constexpr int64_t Megabyte = 1 << 20;
    Transform* const root = &AppFacade::gameManager->transform();
    Load::EffectCache::Instance().Setup(effectCacheSize, root);
    Load::InstanceCache::Instance().Setup(instanceSize, root);
    if (const auto resources = AppFacade::resManager; resources && resources->textureCache) {
        resources->textureCache->SetMaxCacheSize(textureSize * Megabyte);
        // Unlike the texture limit, this one is passed on without scaling by Megabyte.
        resources->meshCache->SetMaxCacheSize(meshSize);
    }
    JobStream::StreamUtils::lruCapacity = streamCapacity;
    if (AppFacade::entityCacheManager) AppFacade::entityCacheManager->Setup(entityGoCacheSize);
    AssetBundleManager::MaxAssetBundleCache = assetBundleCacheSize;
    AssetBundleManager::cacheTexureBundle = cacheTextureBundle;
    Manager::PlayableManager::CACHE_FREE_SIZE = animClipCacheSize;
}

}
