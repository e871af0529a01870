/*
 * Connects the manager's shared assets with the resource loader: controllers of both kinds, clips,
 * masks and bindings. Lookups try the cache first and load only on a miss. Loading a clip and
 * holding it are separate steps, because a reference is counted only when the clip is added for an
 * owner. Host controllers are counted by path and unloaded with the last reference, unless a
 * preload still holds them. Masks and bindings have no count.
 */
#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "character/animation/data/clip_paths.h"
#include "character/animation/data/playable_mask_asset.h"
#include "character/animation/manager/playable_manager.h"
#include "core/engine/asset_bundle_ex.h"
#include "core/game_log.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/animator_controller.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

// ---- Controllers

void PlayableManager::AddCtrlCache(std::string_view ctrlPath, const ControllerData& ctrlConstant, bool isPlayer)
{
    assets->data.Add(ctrlPath, ctrlConstant, isPlayer);
}

void PlayableManager::AddAnimatorController(std::string_view path, const Ref<AnimatorController>& controller)
{
    const auto [entry, isNew] = assets->animCtrlCache.try_emplace(std::string(path), controller);
    // A path that is already known gains a reference and keeps its first controller.
    if (!isNew) entry->second.IncRef();
}

void PlayableManager::DeleteAnimatorController(std::string_view path, const Ref<AnimatorController>& controller)
{
    // Without a path there is no entry to count down and no bundle to unload, so only the
    // controller itself is unloaded below.
    if (path.empty()) {
        GameLog::Error("删除AnimatorController错误， lastBundlePath是null, {0}", controller ? controller->name : "");
    } else {
        const auto entry = assets->animCtrlCache.find(path);
        if (entry == assets->animCtrlCache.end()) return;
        entry->second.DecRef();
        // Only the release of the last reference goes on to unload; earlier ones and unknown paths
        // end here or above.
        if (entry->second.HasRef()) return;
        assets->animCtrlCache.erase(entry);
        // The preload still hands out this controller, so its bundle and asset must stay.
        if (HasPreloadAnimator(path)) return;
        Load::AssetBundles::AssetBundleManager::UnloadAssetBundleImmediately(path);
    }
    // The setting holds back only the asset; the bundle has been unloaded by now.
    if (!AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_FORBID_UNLOAD_CLIP))
        AssetBundleEx::UnloadAsset(controller.Get());
}

bool PlayableManager::HasAnimatorControllerCache(std::string_view path) const
{
    return HasPreloadAnimator(path) || assets->animCtrlCache.contains(path);
}

Ref<AnimatorController> PlayableManager::GetAnimatorControllerFromCache(std::string_view path) const
{
    // Preloaded controllers come first and need no counted entry, so a path can be found here
    // without ever having been added.
    if (const Ref<AnimatorController> preloaded = assets->preloads.FindAnimatorCtrl(path)) return preloaded;
    const auto entry = assets->animCtrlCache.find(path);
    return entry == assets->animCtrlCache.end() ? nullptr : entry->second.refObj();
}

// ---- Clips

Ref<AnimationClip> PlayableManager::GetOrLoadClip(std::string_view path, std::string_view name) const
{
    // The cache goes by name alone. Two clips of the same name in different bundles would count as
    // one, and the path matters only on a miss.
    const Ref<AnimationClip> cached = GetClipFromCache(name);
    return cached ? cached : AppFacade::resManager->LoadAsset<AnimationClip>(path, name, LoadSessionKey::InvalidKey);
}

void PlayableManager::LoadAnimationClipAsync(std::string_view bundleName, std::string_view clipName,
                                             Callback<void(Ref<Object>)> callback)
{
    // The id stays local, so a caller gets no handle on the running load.
    int64_t taskId = 0;
    AppFacade::resManager->LoadAssetAsync(bundleName, clipName, TypeOf<AnimationClip>(), taskId, std::move(callback),
                                          LoadSessionKey::InvalidKey);
}

void PlayableManager::AddClipCache(std::string_view name, const Ref<AnimationClip>& clip, ClipRefDict& clipRefDict)
{
    assets->clips.AddClipCache(name, clip, clipRefDict);
}

void PlayableManager::RemoveClipRef(const Ref<AnimationClip>& clip, ClipRefDict& clipRefDict, ClipCacheReason reason)
{
    assets->clips.RemoveClipRef(clip, clipRefDict, reason);
}

Ref<AnimationClip> PlayableManager::LoadSingleClip(std::string_view path, std::string_view name, ClipRefDict& clipRefDict)
{
    const Ref<AnimationClip> clip = GetOrLoadClip(path, name);
    // A failed load gives a null clip, which adds no reference; the caller then gets null and has
    // nothing to release.
    AddClipCache(name, clip, clipRefDict);
    return clip;
}

void PlayableManager::UnloadSingleClip(ClipRefDict& clipRefDict, const Ref<AnimationClip>& clip)
{
    // Releases are logged as PetDrawCard whoever the owner is, which matters when reading the
    // error for a surplus release.
    RemoveClipRef(clip, clipRefDict, ClipCacheReason::PetDrawCard);
}

void PlayableManager::CheckAndLoadOuterAction(std::string_view path, const std::string& clipName, Callback<void()> callback)
{
    // With the clip cached, the callback runs before this method returns, so callers must be ready
    // for that.
    if (GetClipFromCache(clipName)) return callback();
    // The loaded clip isn't added to the cache here. Until someone adds it, another call for the
    // same name starts another load.
    LoadAnimationClipAsync(DZ::Animations::ClipPaths::GetOuterClipRealPath(path, clipName), clipName,
                           [clipName, callback](Ref<Object> loaded) {
                               if (loaded.As<AnimationClip>() && loaded->GetName() == clipName) callback();
                           });
}

// ---- Masks and bindings

Ref<AvatarMask> PlayableManager::GetAvatarMask(std::string_view maskPath)
{
    // The test is whether an entry exists, not whether its mask does. A path without a mask is
    // therefore loaded and logged once, and later calls return null at once.
    if (const auto cached = assets->maskCache.find(maskPath); cached != assets->maskCache.end()) return cached->second;
    const auto asset = AppFacade::resManager->LoadAsset<DZ::Animations::PlayableMaskAsset>(maskPath, LoadSessionKey::InvalidKey);
    const Ref<AvatarMask> mask = asset ? asset->mask : nullptr;
    if (!mask) GameLog::Error("PlayableManager.GetAvatarMask maskAsset null {0}", maskPath);
    return assets->maskCache[std::string(maskPath)] = mask;
}

Ref<AnimationSetBindings> PlayableManager::GetBakedBindings(std::string_view path)
{
    // A null result is kept as well; after `RemoveBakedBindings` the next call loads the path
    // again.
    if (const auto cached = assets->bakedBindingsCache.find(path); cached != assets->bakedBindingsCache.end())
        return cached->second;
    const auto bindings = AppFacade::resManager->LoadAsset<AnimationSetBindings>(path, LoadSessionKey::InvalidKey);
    return assets->bakedBindingsCache[std::string(path)] = bindings;
}

}
