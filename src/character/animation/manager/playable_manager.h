#pragma once

#include "app/base_manager.h"
#include "character/animation/manager/animation_preloads.h"

namespace Draxen::Quality
{
enum class QualityLevel : int;
}

namespace Draxen::Manager
{

/// Evaluates all playable controllers, if need be within a time budget, and holds the animation assets that models share.
class PlayableManager : public DZ::Core::BaseManager
{
public:
    using PlayableController = DZ::Animations::PlayableController;
    using ControllerData = DZ::Animations::ControllerData;

    static constexpr float MAX_UPDATE_TIME = 0.0012f;    // seconds for one pass
    static constexpr int FRAME_INTERVALS[] = {2, 4, 8};  // of levels 1 to 3
    static constexpr int OVERTIME_RECOVER_FRAME = 10;    // frames within the budget before the level falls
    static constexpr int DEFAULT_CACHE_FREE_SIZE = 250;
    static inline int CACHE_FREE_SIZE = DEFAULT_CACHE_FREE_SIZE;  // with more clips, unreferenced ones are unloaded

    void CommonUpdate() override;
    void Destroy() override;

    // ---- Controllers. They may come and go during a pass.
    void AddPlayableController(PlayableController* controller);
    void DeletePlayableController(PlayableController* controller);  // also releases its cached data
    void OnApplyAnimationQuality(Quality::QualityLevel level);
    int controllerCount() const { return controllers.Count(); }

    int currentUpdateLODLevel = 0;  // at 0 all are evaluated in every frame
    double lastUpdateTime = 0;      // what the last time-limited pass took

    // ---- Baked controllers
    bool HasCtrlCache(std::string_view ctrlPath) const { return assets->data.Has(ctrlPath); }
    ControllerData GetCtrlCache(std::string_view ctrlPath) { return assets->data.Get(ctrlPath); }
    void AddCtrlCache(std::string_view ctrlPath, const ControllerData& ctrlConstant, bool isPlayer);  // a player's stays for good
    void DeleteCtrlCache(const ControllerData& ctrlConstant) { assets->data.Release(ctrlConstant.get()); }
    void ChangeCacheSize(int newSize) { assets->data.ChangeCacheSize(newSize); }

    // ---- The host's controllers
    void AddAnimatorController(std::string_view path, const Ref<AnimatorController>& controller);
    void DeleteAnimatorController(std::string_view path, const Ref<AnimatorController>& controller);
    bool HasAnimatorControllerCache(std::string_view path) const;
    bool HasPreloadAnimator(std::string_view path) const { return static_cast<bool>(assets->preloads.FindAnimatorCtrl(path)); }
    Ref<AnimatorController> GetAnimatorControllerFromCache(std::string_view path) const;  // adds no reference

    // ---- Clips. Each owner keeps a record of its references and releases every one.
    Ref<AnimationClip> GetClipFromCache(std::string_view name) const { return assets->clips.TryGetClipCache(name); }
    Ref<AnimationClip> GetOrLoadClip(std::string_view path, std::string_view name) const;  // adds no reference either
    static void LoadAnimationClipAsync(std::string_view bundleName, std::string_view clipName,
                                       Callback<void(Ref<Object>)> callback);
    void AddClipCache(std::string_view name, const Ref<AnimationClip>& clip, ClipRefDict& clipRefDict);
    void RemoveClipRef(const Ref<AnimationClip>& clip, ClipRefDict& clipRefDict, ClipCacheReason reason);
    Ref<AnimationClip> LoadSingleClip(std::string_view path, std::string_view name, ClipRefDict& clipRefDict);
    void UnloadSingleClip(ClipRefDict& clipRefDict, const Ref<AnimationClip>& clip);
    ClipRefCache& animClipCache() { return assets->clips; }

    /// Calls back once the outer clip can be played; never when it fails to load.
    void CheckAndLoadOuterAction(std::string_view path, const std::string& clipName, Callback<void()> callback);

    // ---- Masks and bindings. A missing one is remembered too.
    Ref<AvatarMask> GetAvatarMask(std::string_view maskPath);
    Ref<AnimationSetBindings> GetBakedBindings(std::string_view path);
    void RemoveBakedBindings(const std::string& path) { assets->bakedBindingsCache.erase(path); }

    // ---- Preloads: see `AnimationPreloads`
    void PreloadCtrl(std::string_view ctrlPath) { assets->preloads.PreloadCtrl(ctrlPath); }
    void RemovePreloadCtrl(std::string_view ctrlPath) { assets->preloads.RemovePreloadCtrl(ctrlPath); }
    void PreloadCtrlSkills(std::string_view ctrlPath) { assets->preloads.PreloadCtrlSkills(ctrlPath); }
    void RemovePreloadCtrlSkills(std::string_view ctrlPath) { assets->preloads.RemovePreloadCtrlSkills(ctrlPath); }
    void PreloadAnimatorCtrl(std::string_view ctrlPath) { assets->preloads.PreloadAnimatorCtrl(ctrlPath); }
    void RemovePreloadAnimatorCtrl(std::string_view ctrlPath) { assets->preloads.RemovePreloadAnimatorCtrl(ctrlPath); }
    void PreloadNormalClip(std::string_view clip) { assets->preloads.PreloadNormalClip(clip); }
    void PreloadPubgAnim(bool isPubg) { assets->preloads.PreloadPubgAnim(isPubg); }
    void ChangeRideFlyAnimCache(bool isRide, std::string_view animCtrl)
    {
        assets->preloads.ChangeRideFlyAnimCache(isRide, animCtrl);
    }
    void ClearRideFlyAnimCache() { assets->preloads.ClearRideFlyAnimCache(); }

    static void Describe(TypeBuilder<PlayableManager>& t);

private:
    /// All that `Destroy` forgets without unloading it.
    struct Assets {
        explicit Assets(PlayableManager& manager) : preloads(manager, data) {}

        ControllerDataCache data;
        ClipRefCache clips;
        AnimationPreloads preloads;
        NameMap<DZ::Utils::ReferenceCount<Ref<AnimatorController>>> animCtrlCache;
        NameMap<Ref<AvatarMask>> maskCache;
        NameMap<Ref<AnimationSetBindings>> bakedBindingsCache;
    };

    void UpdateAllControllers();
    void UpdateWithTimeLimit();
    void UpdateInTurns(int interval, double start);

    OrderedMap<const PlayableController*, Held<PlayableController>> controllers;
    int overtimeFrame = 0;  // of the last change of level
    std::unique_ptr<Assets> assets = std::make_unique<Assets>(*this);
};

}
