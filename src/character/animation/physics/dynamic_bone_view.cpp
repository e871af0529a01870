/*
 * Sorts a model's chains by kind and works out which of them run. The setters store a flag or a
 * level and restart a countdown, and switching off also disables chains right away. `LateUpdate`
 * then takes one kind per call and sets the render root, wind and enabled state of its chains from
 * what was stored. `Initialize` has to come first, since the countdown doesn't start without it,
 * and it works again only after `DestroyView`.
 */
#include "character/animation/physics/dynamic_bone_view.h"

#include "app/app_facade.h"
#include "character/model/model_nodes.h"
#include "render/quality/quality_manager.h"

// Which chains there are, and which of them run.

namespace Draxen::DynamicBone
{

static constexpr std::string_view HAIR_BONE_KEY = "Hair", PELVIS_BONE_KEY = "Pelvis";

// Hair is tested first, so a name that holds both keys counts as hair. `HEAD` and `ADDON` never
// come from a name; chains get those kinds through `AddDynamicBoneToDic`.
static int TypeByName(std::string_view name)
{
    if (name.find(HAIR_BONE_KEY) != name.npos) return DYNAMIC_BONE_TYPE::HAIR;
    return name.find(PELVIS_BONE_KEY) != name.npos ? DYNAMIC_BONE_TYPE::LOWER_BODY : DYNAMIC_BONE_TYPE::UPPER_BODY;
}

static void Disable(DynamicBoneBuiltin& chain)
{
    chain.SetEnabled(false);
}

void DynamicBoneView::Initialize(Transform* modelRoot, const Chains& allDynamicBones, const Colliders& allColliders)
{
    if (isInitiliaze || !modelRoot) return;
    // Every flag starts out set, so until a switch is used only quality, the white list and the
    // simulated cloth can hold a chain back.
    allowedByState = allowedByCloth = followsWind = TypeFlags().set();
    ownColliders = allColliders;
    for (const auto& chain : allDynamicBones) {
        if (chain) Take(*chain, TypeByName(chain->name()));
    }
    isInitiliaze = true;
    isAlreadySetupLinkCollision = false;
}

void DynamicBoneView::Take(DynamicBoneBuiltin& chain, int type)
{
    ListOf(type).push_back(&chain);
    // Keeps the tuning from the first time the chain was taken. Taking it again, after an outfit
    // has changed it, doesn't overwrite these values.
    authored.try_emplace(&chain, chain);
}

void DynamicBoneView::DestroyView()
{
    // Has to come before `authored` is cleared, because it restores the chains from there. The
    // chains are likewise disabled while the lists still hold them.
    UnloadDynamicBoneProperty();
    authored.clear();
    ForEachChain(Type::ALL, Disable);
    chains = {};
    allowedByState = allowedByCloth = followsWind = {};
    isInitiliaze = false;
}

void DynamicBoneView::AddDynamicBoneToDic(DynamicBoneBuiltin* chain, int type)
{
    if (!isInitiliaze || !chain || !IsType(type)) return;
    for (Chains& list : chains) std::erase(list, Ref(chain));  // `Initialize` may have found it on the skeleton
    Take(*chain, type);
    DelayUpdateDynamicBone(true, type);
}

void DynamicBoneView::RemoveDynamicBoneFromDic(DynamicBoneBuiltin* chain, int type)
{
    if (!isInitiliaze || !chain || !IsType(type)) return;
    // The chain is reset whether or not it is in the list of `type`, and its authored tuning is
    // forgotten as well.
    ResetAndDisableDynamicBone(*chain);
    for (int kind = 0; kind <= Type::TYPE_END; ++kind) {
        if (type == Type::ALL || type == kind) std::erase(ListOf(kind), Ref<DynamicBoneBuiltin>(chain));
    }
    authored.erase(chain);
}

void DynamicBoneView::ResetAndDisableDynamicBone(DynamicBoneBuiltin& chain)
{
    Disable(chain);
    chain.exclusions.clear();
    chain.linkCollisionList.clear();
    chain.SetMaterialProperty(nullptr);
}

// Replaces the hair list with the given chains whose names mark them as hair. It queues no pass,
// so the new chains keep their enabled state until something else starts one.
void DynamicBoneView::UpdateHairDynamicList(const Chains& hairDynamicBones)
{
    ListOf(Type::HAIR).clear();
    for (const auto& chain : hairDynamicBones) {
        if (chain && TypeByName(chain->name()) == Type::HAIR) Take(*chain, Type::HAIR);
    }
}

void DynamicBoneView::RelocateDynamicBoneCollider(Transform* root, Transform* skeletonRoot)
{
    if (!root) return;
    for (const auto& chain : Game::ComponentsBelow<DynamicBoneBuiltin>(root->gameObject(), Game::Search::All)) {
        ResetAndDisableDynamicBone(*chain);
        if (skeletonRoot) chain->RelocateColliders(*skeletonRoot);
    }
}

int DynamicBoneView::GetTotalDynamicBoneCount() const
{
    int count = 0;
    ForEachChain(Type::ALL, [&](const DynamicBoneBuiltin&) { ++count; });
    return count;
}

DynamicBoneView::Chains DynamicBoneView::LiveChains(std::initializer_list<int> types) const
{
    Chains live;
    for (const int type : types) ForEachChain(type, [&](DynamicBoneBuiltin& chain) { live.push_back(&chain); });
    return live;
}

Ref<Transform> DynamicBoneView::GetRenerRootByType(int type) const
{
    if (type == Type::HEAD && headTransform) return headTransform;
    if (type == Type::HAIR && hairTransform) return hairTransform;
    return bodyTransform;
}

// Stores the flag of one kind and queues a pass, or does nothing if the flag already has that
// value. For `ALL` no flag changes: the chains are only disabled at once when `isActive` is false,
// and then judged by the flags as they stand.
void DynamicBoneView::Switch(TypeFlags& flags, bool isActive, int type)
{
    if (!IsType(type)) return;
    if (type != Type::ALL) {
        // This is a bitset's reference object, not a copy, so the assignment below writes into
        // `flags`.
        auto flag = flags[static_cast<size_t>(type)];
        if (flag == isActive) return;
        flag = isActive;
    }
    DelayUpdateDynamicBone(!isActive, type);
}

void DynamicBoneView::SetAllDynamicBoneEnable(bool isActive)
{
    // Overwrites what was set for single kinds, and doesn't heed the ride white list.
    allowedByState = isActive ? TypeFlags().set() : TypeFlags();
    DelayUpdateDynamicBone(!isActive, Type::ALL);
}

void DynamicBoneView::SetDynamicBoneEnableByState(bool isActive, int type)
{
    // An outfit on the ride white list can't be switched off by state: a call with false sets the
    // flag to true.
    Switch(allowedByState, isActive || isInRideWhiteList, type);
}

void DynamicBoneView::SetDynamicBoneEnableByCloth(bool isActive, int type)
{
    Switch(allowedByCloth, isActive, type);
}

void DynamicBoneView::SetDynamicBoneGlobalWindEnableByType(bool isActive, int type)
{
    Switch(followsWind, isActive, type);
}

void DynamicBoneView::SetDynamicBoneEnableIgnoreQuality(bool isActive)
{
    if (std::exchange(isForceEnableIgnoreQuality, isActive) != isActive) DelayUpdateDynamicBone(!isActive, Type::ALL);
}

bool DynamicBoneView::SetDynamicBoneEnableByQuality(bool isActive)
{
    // The value is stored even when there are no chains yet, so those added later are judged by
    // it.
    if (std::exchange(isEnableByQuality_, isActive) != isActive && GetTotalDynamicBoneCount() > 0)
        DelayUpdateDynamicBone(!isActive, Type::ALL);
    return true;
}

void DynamicBoneView::RefreshDynamicBoneStateByCloth(bool state)
{
    if (std::exchange(dynamicBoneEnableByWarpCloth, state) == state) return;
    // Listed chains of the lower body follow at once, in both directions. The other body chains
    // wait for the pass queued below.
    ForEachChain(Type::LOWER_BODY, [&](DynamicBoneBuiltin& chain) {
        if (whiteList.contains(chain.name())) chain.SetEnabled(state);
    });
    DelayUpdateDynamicBone(false, Type::ALL);
}

void DynamicBoneView::UpdateLODState(LODLevel level, LODType lodType, int type)
{
    curLodLevel = level;
    curLodType = lodType;
    DelayUpdateDynamicBone(false, type);
}

bool DynamicBoneView::IsHighQualityLODType() const
{
    using enum LODType;
    return curLodType == HDLod || curLodType == NoLod || curLodType == MainPlayer || curLodType == UIAvatar;
}

void DynamicBoneView::SetAllDynamicBoneSkipFrame(int skipFrame)
{
    if (!isInitiliaze) return;
    // The least is 1. A value of 3 stays 3 on an ordinary model but becomes 1 on one with a high
    // quality LOD type.
    if (IsHighQualityLODType() || skipFrame < 2) skipFrame = 1;
    ForEachChain(Type::ALL, [&](DynamicBoneBuiltin& chain) { chain.skipFrame = skipFrame; });
}

void DynamicBoneView::DelayUpdateDynamicBone(bool isDisableImmdeiate, int type)
{
    if (!isInitiliaze || !IsType(type)) return;
    if (isDisableImmdeiate) ForEachChain(type, Disable);
    // `type` limits only what is disabled now. The countdown restarts for all kinds, even if it
    // was halfway: 5, 4, 3, 2, 1 over five working calls of `LateUpdate`, and then 0 for idle.
    pendingType = Type::TYPE_END;
}

void DynamicBoneView::LateUpdate()
{
    // While a needed transform is missing the countdown stands still, so no kind loses its turn.
    if (!isInitiliaze || pendingType < Type::TYPE_START || !bodyTransform) return;
    if (needAllThreeTypeTransform && (!headTransform || !hairTransform)) return;
    UpdateDynamicBoneState(pendingType);
    // Compares the kind just handled, then counts down. Linking the lower body's panels turns
    // their link collision on, so the switches are written again for all chains right after that
    // turn.
    if (pendingType-- == Type::LOWER_BODY) RefreshCollisionSwitch();
}

bool DynamicBoneView::IsAllowedByQuality() const
{
    if (!AppFacade::qualityManager) return true;
    switch (AppFacade::qualityManager->GetDynamicBoneQualityLevel()) {
        using enum Quality::DynamicBoneQualityLevel;
        case LEVEL_0_NO: return false;
        case LEVEL_1_ONLY_LOD0:
            return curLodLevel == LODLevel::LODLevelHD || curLodLevel == LODLevel::LODLevel0 || IsHighQualityLODType();
        default: return true;
    }
}

void DynamicBoneView::UpdateDynamicBoneState(int type)
{
    if (!IsType(type)) return;
    SetupHighQualityCollision();
    const auto kind = static_cast<size_t>(type);
    // Forcing passes over the state and cloth flags as well as quality. Body chains must still be
    // on the white list and have no simulated cloth in their place.
    const bool allowed = isForceEnableIgnoreQuality ||
                         (allowedByState[kind] && allowedByCloth[kind] && isEnableByQuality_ && IsAllowedByQuality());

    std::erase_if(chains[kind], [](const auto& chain) { return !chain; });
    for (const auto& chain : chains[kind]) {
        // The white list check also writes the chain's exclusions, and is reached only when the
        // kind is allowed.
        const bool runs = allowed && (!IsOfBody(type) ||
                                      (IsContaintInFashionWhiteList(chain->name(), chain.Get()) && dynamicBoneEnableByWarpCloth));
        chain->avatarRenderRoot = GetRenerRootByType(type);
        chain->affectedByGlobalWind = followsWind[kind];
        chain->SetEnabled(runs);
        if (type == Type::HAIR) chain->RebuildParticles();
        if (runs) chain->UpdateCollidersRaw();
    }
}

}
