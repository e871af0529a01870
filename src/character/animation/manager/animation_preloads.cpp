/*
 * Loads animation assets ahead of use and gives them back by controller path. Baked controller
 * data goes into the shared preloadCtrlCache, the host's controllers into preloadAnimCtrl, and the
 * clips of both are counted per path in preloadClipRefDict, so that a removal returns just what
 * its path took. The ride and fly slots build on the baked controllers. Clips preloaded singly are
 * kept apart, without such a count.
 */
#include "character/animation/manager/animation_preloads.h"

#include "app/app_facade.h"
#include "app/const/assets.h"
#include "character/animation/controller/controller_util.h"
#include "character/animation/data/clip_paths.h"
#include "character/animation/data/controller_constant.h"
#include "character/animation/data/playable_configure.h"
#include "character/animation/manager/playable_manager.h"
#include "core/game_log.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator_controller.h"
#include "resources/resources_manager.h"

namespace Draxen::Manager
{

using namespace DZ::Animations;

static constexpr size_t SkillLayer = 1;

// ---- Baked controllers

void AnimationPreloads::PreloadCtrl(std::string_view ctrlPath)
{
    // A cached path counts as done, so repeated calls take no further clip references and one
    // removal is enough. PreloadCtrlSkills uses the same cache: whichever runs first for a path
    // decides which clips are held.
    if (data.preloadCtrlCache.contains(ctrlPath)) return;
    const ControllerData constant = PreloadData(ctrlPath);
    if (!constant) return;
    for (const ClipSource& source : constant->animationClips) HoldClip(ctrlPath, source);
}

void AnimationPreloads::RemovePreloadCtrl(std::string_view ctrlPath)
{
    ReleaseClips(ctrlPath);
    data.preloadCtrlCache.erase(std::string(ctrlPath));
}

void AnimationPreloads::PreloadCtrlSkills(std::string_view ctrlPath)
{
    if (data.preloadCtrlCache.contains(ctrlPath)) return;
    const ControllerData constant = PreloadData(ctrlPath);
    if (!constant) return GameLog::Error("找不到预加载动画Ctrl资源 {0}", ctrlPath);
    if (constant->stateMachines.size() <= SkillLayer) return;
    for (const StateConstant& state : constant->stateMachines[SkillLayer].states) {
        for (const BlendTreeNodeConstant& node : state.nodes()) {
            // Nodes whose ID lies outside the clip list are skipped. A clip shared by several
            // nodes is requested once for each.
            if (node.clipID < constant->animationClips.size()) HoldClip(ctrlPath, constant->animationClips[node.clipID]);
        }
    }
}

/// A controller without a skill layer stays.
void AnimationPreloads::RemovePreloadCtrlSkills(std::string_view ctrlPath)
{
    const auto found = data.preloadCtrlCache.find(ctrlPath);
    if (found == data.preloadCtrlCache.end() || found->second->stateMachines.size() > SkillLayer) RemovePreloadCtrl(ctrlPath);
}

void AnimationPreloads::PreloadPubgAnim(bool isPubg)
{
    // The exchange stores the new state and returns the old one, so a repeated request ends here.
    if (std::exchange(pubgLoaded, isPubg) == isPubg) return;
    for (const std::string_view name : PlayableConfigure::CharacterControllerList) {
        if (name.find(GameConst::PUBG_ANIM_POSTFIX) == name.npos) continue;
        const std::string bindingsPath = Format(GameConst::BAKED_ANIM_BINDING, name);
        const std::string ctrlPath =
            Format("{0}/{1}/ani/{2}.bytes", GameConst::RES_CHARACTER_ROOT, ClipPaths::ModelId(name), name);
        if (isPubg) {
            manager.GetBakedBindings(bindingsPath);
            PreloadData(ctrlPath);
        } else {
            manager.RemoveBakedBindings(bindingsPath);
            // Erasing the data is enough, as the branch above holds no clips for this path.
            data.preloadCtrlCache.erase(ctrlPath);
        }
    }
}

void AnimationPreloads::ChangeRideFlyAnimCache(bool isRide, std::string_view animCtrl)
{
    if (animCtrl.empty()) return;
    const std::string ctrlPath = Format(GameConst::ANIMATOR_BYTES_FMT_WEAPON, GameConst::RES_CHARACTER_ROOT, animCtrl);
    std::string& slot = isRide ? rideCacheCtrl : flyCacheCtrl;
    if (slot == ctrlPath) return;
    // With ride on A and fly on B, moving ride to B releases A. Moving ride on to C then finds
    // both slots equal and keeps B for fly. The check has to come before the slot is overwritten.
    if (rideCacheCtrl != flyCacheCtrl) RemovePreloadCtrl(slot);  // else the other one still needs it
    slot = ctrlPath;
    PreloadCtrl(ctrlPath);
}

void AnimationPreloads::ClearRideFlyAnimCache()
{
    RemovePreloadCtrl(std::exchange(rideCacheCtrl, {}));
    // If both slots had the same path, the first call has released it and this one finds nothing.
    RemovePreloadCtrl(std::exchange(flyCacheCtrl, {}));
}

/// Null for a missing asset.
ControllerData AnimationPreloads::PreloadData(std::string_view ctrlPath)
{
    // Data that is already loaded is shared instead of loaded again. A failed load leaves no
    // entry, so the next call tries again.
    const ControllerData constant = data.Has(ctrlPath) ? data.Get(ctrlPath) : ControllerUtil::LoadControllerData(ctrlPath);
    if (constant) data.preloadCtrlCache.emplace(ctrlPath, constant);
    return constant;
}

// ---- The host's controllers

void AnimationPreloads::PreloadAnimatorCtrl(std::string_view ctrlPath)
{
    if (FindAnimatorCtrl(ctrlPath)) return;
    const auto controller = AppFacade::resManager->LoadAsset<AnimatorController>(ctrlPath, LoadSessionKey::InvalidKey);
    if (!controller) return;
    const std::string path(ctrlPath);
    preloadAnimCtrl[path] = controller;
    for (const Ref<AnimationClip>& clip : controller->clips) {
        if (clip) manager.AddClipCache(clip->name, clip, preloadClipRefDict[path]);
    }
}

void AnimationPreloads::RemovePreloadAnimatorCtrl(std::string_view ctrlPath)
{
    // Baked controllers record their clips in the same dictionary, so clips are released only if a
    // host controller was held under this path.
    if (preloadAnimCtrl.erase(std::string(ctrlPath))) ReleaseClips(ctrlPath);
}

Ref<AnimatorController> AnimationPreloads::FindAnimatorCtrl(std::string_view ctrlPath) const
{
    const auto found = preloadAnimCtrl.find(ctrlPath);
    return found == preloadAnimCtrl.end() ? nullptr : found->second;
}

// ---- Clips

void AnimationPreloads::PreloadNormalClip(std::string_view clip)
{
    if (preloadClipCache.contains(clip)) return;
    const std::string bundle = ClipPaths::GetAnimationRealPath({}, clip);
    // The result is stored even if it is null, so a clip that failed to load isn't requested
    // again.
    preloadClipCache.emplace(clip, AppFacade::resManager->LoadAsset<AnimationClip>(bundle, clip, LoadSessionKey::InvalidKey));
}

void AnimationPreloads::HoldClip(std::string_view ctrlPath, const ClipSource& source)
{
    manager.LoadSingleClip(source.bundle, source.name, preloadClipRefDict[std::string(ctrlPath)]);
}

void AnimationPreloads::ReleaseClips(std::string_view ctrlPath)
{
    auto record = preloadClipRefDict.extract(std::string(ctrlPath));
    if (!record) return;
    // Loops over a copy, because RemoveClipRef receives the record itself and may change it. A
    // clip with a count of 3 is given back three times.
    for (const auto& [clip, count] : ClipRefDict(record.mapped())) {
        for (int i = 0; i < count; ++i) manager.RemoveClipRef(clip, record.mapped(), ClipCacheReason::Preload);
    }
}

}
