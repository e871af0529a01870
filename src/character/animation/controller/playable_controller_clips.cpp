/*
 * Fills the controller's clip slots on demand, swaps clips for replacements by state name, and
 * decides whether the animator may use the baked bindings. A slot pairs a clip with a flag that
 * says whether it is the one wanted now. Replacing clips only clears flags and gives up idle
 * clips; the next request for the slot loads from the source that then applies. `HasClip` answers
 * such requests, and every clip that arrives goes into its slot through `SetClipLoad`. The
 * bindings follow the replacements, since they fit only the record's own clips.
 */
#include "app/app_facade.h"
#include "app/const/assets.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/controller/state_machine.h"
#include "character/animation/data/clip_paths.h"
#include "character/animation/data/playable_configure.h"
#include "character/animation/manager/playable_manager.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/scene/time.h"

namespace DZ::Animations
{

static constexpr std::string_view lowQualityMaskLayers[] = {"Expression Layer"};  // they get no clips at low quality

// ---- Slots

/// False when the clip has to be loaded in the background.
bool PlayableController::HasClip(uint32_t index, std::string_view stateName, int layerIndex, Ref<AnimationClip>& clip)
{
    // True with a null `clip` is also a final answer: the index has no slot, the layer is masked,
    // or an earlier load failed. The layer index itself isn't checked and must be valid.
    clip = nullptr;
    const std::string_view layerName = ctrlConstant->layers[static_cast<size_t>(layerIndex)].name;
    if (index >= animationClips.size() || (lowQuality && std::ranges::count(lowQualityMaskLayers, layerName))) return true;

    if (!animationClips[index].isUpToDate) {
        const ClipSource source = GetAnimationLoadInfo(index, stateName).source;
        const bool isCached = static_cast<bool>(AppFacade::playableManager->GetClipFromCache(source.name));
        // The order of the two tests matters: `syncLoadFirst` is used up only when the clip isn't
        // cached, so a cached clip doesn't spend the one load that may block.
        if (!isCached && !std::exchange(syncLoadFirst, false)) return false;
        LoadClipNow(index, source);
    }
    clip = animationClips[index].clip;
    return true;
}

PlayableController::LoadInfo PlayableController::GetAnimationLoadInfo(uint32_t index, std::string_view stateName) const
{
    // A replacement goes by the state alone, so `index` plays no part in it and all leaves of a
    // replaced blend tree get the same source.
    const auto replaced = replaceClipDict.find(stateName);
    if (replaced != replaceClipDict.end()) return {replaced->second, true};
    return {ctrlConstant->animationClips[index], false};
}

float PlayableController::ClipLength(uint32_t index) const
{
    // An outdated slot may still hold its old clip, and then gives that clip's length until the
    // next one arrives.
    const AnimationClip* const clip = index < animationClips.size() ? animationClips[index].clip.Get() : nullptr;
    return clip ? clip->length() : 0;
}

void PlayableController::SetClipLoad(uint32_t index, const Ref<AnimationClip>& clip, std::string_view name)
{
    if (index >= animationClips.size()) return;
    // A slot that is already up to date keeps its clip and the new one is dropped. Otherwise the
    // new clip is registered before the old one is released, so a clip that follows itself isn't
    // given up in between. A null clip also marks the slot, which keeps a failed load from being
    // tried again until `EmptySlot`.
    if (!animationClips[index].isUpToDate) {
        AppFacade::playableManager->AddClipCache(name, clip, clipRefDict);
        ReleaseClip(std::exchange(animationClips[index], {clip, true}).clip);
    }
    // Set for a null clip too, so a failed load also ends the wait in `ClipInitedOrTimeOut`.
    innerClipInited = clipInited = true;
}

void PlayableController::LoadClipNow(uint32_t index, const ClipSource& source)
{
    // Checked before loading, as a clip without a slot would never be released by this controller.
    if (index < animationClips.size())
        SetClipLoad(index, AppFacade::playableManager->GetOrLoadClip(source.bundle, source.name), source.name);
}

void PlayableController::ReleaseClip(const Ref<AnimationClip>& clip)
{
    if (AppFacade::playableManager)
        AppFacade::playableManager->RemoveClipRef(clip, clipRefDict, Draxen::Manager::ClipCacheReason::PlayableController);
}

/// A clip that still plays stays until the next one is loaded.
void PlayableController::EmptySlot(uint32_t index)
{
    if (index >= animationClips.size()) return;
    // The flag falls in either case, so the next request loads again. A clip kept because the
    // first layer shows it is released by `SetClipLoad` when its successor comes. In the
    // constructor there are no state machines yet, hence the test for an empty list.
    animationClips[index].isUpToDate = false;
    if (stateMachines.empty() || !stateMachines[0]->Shows(index)) ReleaseClip(std::exchange(animationClips[index].clip, nullptr));
}

void PlayableController::PreloadClips(bool forMainPlayer)
{
    if (!forMainPlayer) {
        // Nothing is loaded here; the flag makes `HasClip` load the first uncached clip within the
        // call, so the model has a pose early.
        syncLoadFirst = true;
        return;
    }
    isMainPlayer = true;
    const auto me = AppFacade::me();
    if (!me) return;
    for (size_t layer = 0; layer < ctrlConstant->layers.size(); ++layer) {
        const bool wantsAll = me->preloadAnimLayers.contains(ctrlConstant->layers[layer].name);
        for (const StateConstant& state : ctrlConstant->stateMachines[layer].states) {
            if (!wantsAll && !me->preloadAnimClips.contains(state.name)) continue;
            // The range test passes over nodes whose clip ID names no slot. Each load blocks, so
            // long preload lists cost time here.
            for (const BlendTreeNodeConstant& node : state.nodes()) {
                if (node.clipID < animationClips.size()) LoadClipNow(node.clipID, ctrlConstant->animationClips[node.clipID]);
            }
        }
    }
}

bool PlayableController::ClipInitedOrTimeOut() const
{
    constexpr double timeout = 3;  // seconds
    // Created at game time 100 and still without a clip, the controller reports true once the time
    // has passed 103.
    return clipInited || Draxen::Manager::GameManager::GameTime() - ctorTime > timeout;
}

// ---- Replacements

PlayableController::Replacements PlayableController::BuildReplaceClip(const ReplaceClipInfo* replaceInfo)
{
    Replacements replacements;
    if (!replaceInfo) return replacements;
    const ReplaceClipInfo& info = *replaceInfo;
    // The list is flat, three strings for each replacement: six give two replacements, seven
    // throw. A state named twice keeps its last entry. Callers build the result before they call
    // `Replace`, so a bad list leaves the present replacements alone.
    if (info.size() % 3 != 0) throw std::invalid_argument("a replacement clip needs a state, a path and a clip name");
    for (size_t i = 0; i < info.size(); i += 3)
        replacements[info[i]] = {ClipPaths::GetAnimationRealPath(info[i + 1], info[i + 2]), info[i + 2]};
    return replacements;
}

/// Empties the slots of the states replaced so far and of those replaced now. Only the first layer is searched.
void PlayableController::Replace(Replacements replacements)
{
    // These slots may hold replacement clips, so they are emptied even when the new set doesn't
    // name their states. Otherwise such a state would go on with the old replacement instead of
    // the record's clip.
    for (const uint32_t index : std::exchange(replaceClipClearSet, {})) EmptySlot(index);
    replaceClipDict = std::move(replacements);
    for (const StateConstant& state : BaseStates()) {
        if (!replaceClipDict.contains(state.name)) continue;
        for (const BlendTreeNodeConstant& node : state.nodes()) {
            if (!node.IsLeaf()) continue;
            EmptySlot(node.clipID);
            replaceClipClearSet.insert(node.clipID);
        }
    }
}

void PlayableController::ResetReplaceInfo(const ReplaceClipInfo* replaceInfo, bool noReset, bool loadAll, bool noResetBake)
{
    // The order counts: `Replace` marks the slots outdated, the forced load can then fill them,
    // and the reset starts the state again with what they hold. A null `replaceInfo` ends all
    // replacements.
    Replace(BuildReplaceClip(replaceInfo));
    if (loadAll) ForceLoadReplaceClips();
    if (!noReset) Reset();
    if (!bakedData) return;

    // Has to be set before `ReplacementsAllowBindings` reads it on the next line.
    inNoResetBakeReplace = noResetBake;
    if (!ReplacementsAllowBindings()) {
        UseBakedBindings(false);
    } else if (!outerClipPlaying()) {
        UseBakedBindings(true);
        // Switching bindings is followed by a late restart. Set in frame 100 this gives 104, and
        // the first evaluation with a frame count of 105 or more resets the state.
        clearReplaceResetFrame = Time::frameCount + 4;
    }
}

void PlayableController::ChangeAnimationClip(std::string_view state, std::string_view path, std::string_view clip)
{
    const ReplaceClipInfo info = {std::string(state), std::string(path), std::string(clip)};
    Replace(BuildReplaceClip(&info));
    // Only a state that is current in the first layer has to start again; another one picks up the
    // new clip when it is next entered.
    if (GetCurrentAnimatorStateInfo(0).IsName(state)) Play(state, AnyLayer, 0);
    UseBakedBindings(false);
}

/// Only where the state is a single clip; those of a blend tree load when it starts.
void PlayableController::ForceLoadReplaceClips()
{
    // Relies on `Replace` having just run: `SetClipLoad` would drop the clip for a slot that is
    // still up to date. Names that match no state of the first layer are passed over.
    const auto states = BaseStates();
    for (const auto& [name, source] : replaceClipDict) {
        const auto state = std::ranges::find(states, std::string_view(name), &StateConstant::name);
        if (state != states.end() && !state->nodes().empty()) LoadClipNow(state->nodes()[0].clipID, source);
    }
}

void PlayableController::ProcessClearReplaceReset(int frameCount)
{
    if (clearReplaceResetFrame == 0 || clearReplaceResetFrame >= frameCount) return;
    // Cleared first so that the reset happens once. `UpdateGraph` gets here only when it evaluates
    // the layers, so an outer clip that holds the model delays it.
    clearReplaceResetFrame = 0;
    Reset();
}

// ---- Baked bindings

void PlayableController::InitBakedBindings(bool hasReplacements)
{
    // With the option off `bakedData` stays null, which turns `UseBakedBindings` into a no-op and
    // ends `ResetReplaceInfo` before its part on bindings.
    if (!AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_BAKED_ANIM_BINDING)) return;
    constexpr size_t prefixLength = 9;  // what baking puts before a controller's name
    const std::string_view fullName = ctrlConstant->name;
    // `substr` throws when it starts past the end, so the start is capped: a name of 12 characters
    // leaves 3, one of 6 leaves none.
    const std::string_view name = fullName.substr(std::min(prefixLength, fullName.size()));
    if (!hasReplacements && PlayableConfigure::ControllerNeedBake(name))
        bakedData = AppFacade::playableManager->GetBakedBindings(Format(GameConst::BAKED_ANIM_BINDING, name));
    // Also assigned when null, which removes bindings the animator had before.
    if (animator) animator->bakedBindings = bakedData;
}

void PlayableController::UseBakedBindings(bool use)
{
    if (bakedData && animator) animator->bakedBindings = use ? bakedData : nullptr;
}

void PlayableController::OnStartTimelineAnimation()
{
    playingTimeline = true;
    UseBakedBindings(false);
}

void PlayableController::OnStopTimelineAnimation()
{
    playingTimeline = false;
    // `DestroyAll` disables the animator, so a timeline that stops after it doesn't bring the
    // bindings back.
    if (ReplacementsAllowBindings() && animator && animator->IsActiveAndEnabled()) UseBakedBindings(true);
}

}
