/*
 * Keeps loaded sprite atlases and decides when they can be unloaded, by counting how many of their
 * sprites are in use. `atlasCache` holds the atlases by bundle, while `spriteMap` leads from a
 * sprite's id to its atlas and its valid mark. Both `spriteMap` and `atlasUnloadQueue` point at
 * entries of `atlasCache`, so those must not move and have to be erased last. An atlas with no
 * valid sprite waits in the queue until a sprite or the atlas itself is asked for, or until
 * `UnloadAtlas` removes it.
 */
#include "ui/framework/ui_sprite_atlas_manager.h"

#include "app/app_facade.h"
#include "core/engine/asset_bundle_ex.h"
#include "core/game_log.h"
#include "host/render/textures/sprite.h"
#include "host/ui/sprite_atlas.h"
#include "resources/pack_const.h"
#include "resources/resources_manager.h"
#include "ui/hud/minimap/ui_mini_map_manager.h"
#include "ui/hud/plates/text/head_text_mesh.h"

namespace Draxen::Manager
{

void UISpriteAtlasManager::Setup()
{
    // Removing first leaves a single subscription, even if `Setup` runs twice.
    AtlasRegistry::requested.Remove(this);
    AtlasRegistry::requested.Add(this, &UISpriteAtlasManager::OnAtlasRequested);
}

void UISpriteAtlasManager::OnResetInstance()
{
    AtlasRegistry::requested.Remove(this);
}

void UISpriteAtlasManager::GetAtlasBundlePath(std::string_view atlasName, std::string& bundleName, std::string& assetName)
{
    bundleName = Format("GUI/atlas/{0}", atlasName);
    // Example: "common" gives the bundle "GUI/atlas/common" and the asset
    // "GUI/atlas/common/common" plus the extension.
    assetName = Format("GUI/atlas/{0}/{0}{1}", atlasName, Pack::PackConst::SPRITE_ATLAS_EXT);
}

UISpriteAtlasManager::AtlasInfo* UISpriteAtlasManager::LoadAtlas(std::string_view bundleName, std::string_view assetName)
{
    // The bundle alone is the key, so `assetName` plays no part once an atlas is cached. A failed
    // load isn't recorded and is tried again by the next call.
    if (const auto cached = atlasCache.find(bundleName); cached != atlasCache.end()) return &cached->second;
    const auto sa = AppFacade::resManager->LoadAsset<SpriteAtlas>(bundleName, assetName, LoadSessionKey::InvalidKey);
    return sa ? &RegisterAtlas(bundleName, sa) : nullptr;
}

UISpriteAtlasManager::AtlasInfo& UISpriteAtlasManager::RegisterAtlas(std::string_view bundleName, const Ref<SpriteAtlas>& sa)
{
    AtlasInfo& atlas = atlasCache[std::string(bundleName)];
    atlas = {sa};
    AtlasRegistry::Register(sa.Get());
    for (const Ref<Sprite>& sprite : sa->sprites()) {
        SpriteInfo& info = spriteMap[sprite.Id()];
        info.atlasInfo = &atlas;
        // A sprite may have been marked by `OnSpriteLoaded` before its atlas was known. Example:
        // if 2 of 3 sprites are already valid, the count starts at 2 and the atlas isn't queued.
        atlas.validCount += info.valid;
    }
    if (atlas.validCount == 0) atlasUnloadQueue.push_back(&atlas);  // until somebody takes a sprite
    return atlas;
}

void UISpriteAtlasManager::OnAtlasRequested(std::string_view atlasName, Callback<void(SpriteAtlas*)> answer)
{
    std::string bundleName, assetName;
    GetAtlasBundlePath(atlasName, bundleName, assetName);
    if (AtlasInfo* atlas = LoadAtlas(bundleName, assetName)) {
        // The atlas itself is now in use though no sprite has been counted, so it must leave the
        // queue or the next `UnloadAtlas` would take it.
        std::erase(atlasUnloadQueue, atlas);
        answer(atlas->sa.Get());
    }
}

Ref<Sprite> UISpriteAtlasManager::LoadSprite(std::string_view bundleName, std::string_view assetName, std::string_view spriteName)
{
    const AtlasInfo* atlas = LoadAtlas(bundleName, assetName);
    return atlas ? TakeSprite(*atlas, spriteName) : nullptr;
}

bool UISpriteAtlasManager::IsSpriteInAtlasAfterAtlasLoaded(std::string_view bundleName, std::string_view assetName,
                                                           std::string_view spriteName)
{
    // Loads the atlas if need be but takes no sprite, so a newly queued atlas stays queued.
    const AtlasInfo* atlas = LoadAtlas(bundleName, assetName);
    return atlas && atlas->sa->Find(spriteName);
}

void UISpriteAtlasManager::LoadSpriteAsync(std::string_view bundleName, std::string_view assetName, std::string_view spriteName,
                                           int64_t& taskId, Callback<void(Ref<Sprite>)> callback)
{
    taskId = 0;
    // With a cached atlas the callback runs before this method returns, and `taskId` stays 0.
    if (const auto cached = atlasCache.find(bundleName); cached != atlasCache.end())
        return callback(TakeSprite(cached->second, spriteName));
    AppFacade::resManager->LoadAssetAsync(
        bundleName, assetName, TypeOf<SpriteAtlas>(), taskId,
        Call(this, &UISpriteAtlasManager::OnAtlasLoaded, std::string(bundleName), std::string(spriteName), std::move(callback)),
        LoadSessionKey::InvalidKey);
}

void UISpriteAtlasManager::OnAtlasLoaded(const std::string& bundleName, const std::string& spriteName,
                                         const Callback<void(Ref<Sprite>)>& callback, Ref<Object> asset)
{
    const auto sa = asset.As<SpriteAtlas>();
    if (!sa) return;
    const auto cached = atlasCache.find(bundleName);  // by another load meanwhile
    // Registering the bundle a second time could queue the same entry twice, so an atlas that is
    // already cached is used instead.
    callback(TakeSprite(cached == atlasCache.end() ? RegisterAtlas(bundleName, sa) : cached->second, spriteName));
}

Ref<Sprite> UISpriteAtlasManager::TakeSprite(const AtlasInfo& atlas, std::string_view spriteName)
{
    const Ref<Sprite> sprite = atlas.sa->Find(spriteName);
    AppFacade::resManager->OnAssetLoaded({}, {}, sprite);
    return sprite;
}

void UISpriteAtlasManager::OnSpriteLoaded(Sprite* sprite)
{
    if (!AtlasRegistry::CanBind(sprite)) return;
    SpriteInfo& info = spriteMap[sprite->Id()];
    // Counts sprites, not loads: a second load of the same sprite finds the mark set and adds 0.
    const bool isNew = !std::exchange(info.valid, true);
    // With no atlas registered yet, the mark alone is kept, for `RegisterAtlas` to count.
    if (!info.atlasInfo) return;
    info.atlasInfo->validCount += isNew;
    std::erase(atlasUnloadQueue, info.atlasInfo);
}

void UISpriteAtlasManager::OnSpriteUnload(Sprite* sprite)
{
    const auto known = AtlasRegistry::CanBind(sprite) ? spriteMap.find(sprite->Id()) : spriteMap.end();
    if (known == spriteMap.end()) return;
    const bool wasValid = std::exchange(known->second.valid, false);
    AtlasInfo* atlas = known->second.atlasInfo;
    if (!atlas) return;
    // Subtracts 1 only if the sprite was marked, so a repeated unload doesn't lower the count
    // again.
    atlas->validCount -= wasValid;
    // An entry may be queued only once, since `UnloadAtlas` erases it and a second pointer to it
    // would dangle.
    if (atlas->validCount < 1 && std::ranges::find(atlasUnloadQueue, atlas) == atlasUnloadQueue.end())
        atlasUnloadQueue.push_back(atlas);
}

void UISpriteAtlasManager::UnloadAtlas()
{
    // Being queued is enough here, as the count isn't read again. Atlases queued during the loop
    // wait for the next call.
    for (const AtlasInfo* atlas : std::exchange(atlasUnloadQueue, {})) {
        // Keeps hold of the atlas, because `atlas` points into the cache and is invalid once its
        // entry is erased below.
        const Ref<SpriteAtlas> sa = atlas->sa;
        for (const Ref<Sprite>& sprite : sa->sprites()) spriteMap.erase(sprite.Id());
        std::erase_if(atlasCache, [atlas](const auto& cached) { return &cached.second == atlas; });
        AtlasRegistry::Forget(sa->name);
        for (const Ref<Texture2D>& texture : sa->textures()) {
            // The users of the texture are told before it is unloaded.
            TopLogos::HeadTextMesh::OnTextureUnloaded(texture);
            if (AppFacade::uiMiniMapManager) AppFacade::uiMiniMapManager->OnTextureUnloaded(texture);
            AssetBundleEx::UnloadAsset(texture.Get());
        }
    }
}

void UISpriteAtlasManager::ForceRequestAtlas()
{
    if (EnableForceRequestAtlas) AtlasRegistry::RequestMissing();
}

void UISpriteAtlasManager::CheckAllAtlasInfo() const
{
    for (const auto& [bundleName, atlas] : atlasCache) {
        // `at` relies on each sprite of a cached atlas having a record, which `RegisterAtlas`
        // makes and `UnloadAtlas` erases along with the atlas.
        const auto isValid = [this](const Ref<Sprite>& sprite) { return spriteMap.at(sprite.Id()).valid; };
        const auto count = std::ranges::count_if(atlas.sa->sprites(), isValid);
        if (count == atlas.validCount) continue;
        GameLog::DevError("UISpriteAtlasManager.CheckAtlasInfo error, validCount mismatch, {0} {1} != {2}", bundleName,
                          atlas.validCount, count);
    }
}

}
