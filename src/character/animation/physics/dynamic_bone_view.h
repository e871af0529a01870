#pragma once

#include "character/animation/physics/dynamic_bone_type.h"
#include "entities/lod_types.h"
#include "entities/names.h"
#include "host/object/name_map.h"
#include "host/physics/dynamic_bone.h"

#include <array>
#include <bitset>
#include <map>
#include <unordered_map>
#include <vector>

namespace Draxen::DynamicBone
{

/// Decides which of a model's dynamic bones run, and tunes them to its outfit and to what it does.
/// Switching off works at once; switching on waits for `LateUpdate`, which looks at one kind of chain each time.
/// A `type` is a `DYNAMIC_BONE_TYPE`; an operation given another number does nothing.
class DynamicBoneView : public Shared
{
public:
    using Chains = std::vector<Ref<DynamicBoneBuiltin>>;
    using Colliders = std::vector<Ref<DynamicBoneCollider>>;

    bool isInitiliaze = false;

    void Initialize(Transform* modelRoot, const Chains& allDynamicBones, const Colliders& allColliders);
    void DestroyView();
    void LateUpdate();

    // ---- Chains
    void AddDynamicBoneToDic(DynamicBoneBuiltin* chain, int type);
    void RemoveDynamicBoneFromDic(DynamicBoneBuiltin* chain, int type);
    void UpdateHairDynamicList(const Chains& hairDynamicBones);
    static void RelocateDynamicBoneCollider(Transform* root, Transform* skeletonRoot);
    static void ResetAndDisableDynamicBone(DynamicBoneBuiltin& chain);
    int GetTotalDynamicBoneCount() const;

    // ---- What the chains are drawn with. None runs before the body is known.
    void SetHeadTransform(const Ref<Transform>& node) { headTransform = node; }
    void SetBodyTransform(const Ref<Transform>& node) { bodyTransform = node; }
    void SetHairTransform(const Ref<Transform>& node) { hairTransform = node; }
    void SetNeedAllThreeTypeTransform(bool need) { needAllThreeTypeTransform = need; }
    Ref<Transform> GetRenerRootByType(int type) const;

    // ---- Switches
    void SetAllDynamicBoneEnable(bool isActive);
    void SetDynamicBoneEnableByState(bool isActive, int type);
    void SetDynamicBoneEnableByCloth(bool isActive, int type);
    void SetDynamicBoneGlobalWindEnableByType(bool isActive, int type);
    void SetDynamicBoneEnableIgnoreQuality(bool isActive);
    bool SetDynamicBoneEnableByQuality(bool isActive);  // always returns true
    bool isEnableByQuality() const { return isEnableByQuality_; }
    void RefreshDynamicBoneStateByCloth(bool state);  // false while the body's cloth is simulated
    void UpdateLODState(LODLevel level, LODType lodType, int type);
    bool IsHighQualityLODType() const;
    void SetAllDynamicBoneSkipFrame(int skipFrame);
    void DelayUpdateDynamicBone(bool isDisableImmdeiate, int type);
    void UpdateDynamicBoneState(int type);

    // ---- The outfit
    void LoadDynamicBoneProperty(int physique, int bodyId, int hairId, Game::SkeletonView* skeletonView);
    void UnloadDynamicBoneProperty();
    void LoadDynamicBoneCollider(int physique, int bodyId, int hairId, Game::SkeletonView* skeletonView,
                                 Transform* skeletonRoot = nullptr);
    void ClearWhiteFashionDynamicBone();
    void AddWhiteFashionDynamicBone(const std::string& name, std::vector<std::string> excludeNames);
    void SetHaveEnableList(bool value) { haveEnableSet = value; }
    bool IsContaintInFashionWhiteList(std::string_view name, DynamicBoneBuiltin* chain) const;  // gives the chain its exclusions

    // ---- What the model does
    void SetInUIState(bool value) { isUIState = value; }  // counts from the next load
    void SetInWater(bool inWater, bool forceRefresh);
    void ForceRefreshInWaterState();
    void SetInDance(bool inDance);

    // ---- Collision
    void SetHighCollision(bool enable);
    bool isHighCollision() const { return isHighCollision_; }
    void SetEnableLinkCollision(bool enable);
    void RefreshCollisionSwitch();
    void SetupHighQualityCollision();
    void AddCollider(Transform* parentTran, const std::vector<int>& types);  // those of a seat, for one
    void RemoveCollider(Transform* parentTran, const std::vector<int>& types);
    void SetColliderScale(float scale, const std::vector<std::string>& colldierFilter);  // not of those whose names hold a filter

private:
    using Type = DYNAMIC_BONE_TYPE;
    using TypeFlags = std::bitset<Type::TYPE_END + 1>;

    static bool IsType(int type) { return Type::ALL <= type && type <= Type::TYPE_END; }
    static bool IsOfBody(int type) { return type == Type::UPPER_BODY || type == Type::LOWER_BODY; }
    Chains& ListOf(int type) { return chains[static_cast<size_t>(type)]; }
    Chains LiveChains(std::initializer_list<int> types) const;

    /// Visits the live chains of one kind, or of all.
    template <class Visit>
    void ForEachChain(int type, Visit visit) const
    {
        for (size_t kind = 0; kind < chains.size(); ++kind) {
            if (type != Type::ALL && static_cast<size_t>(type) != kind) continue;
            for (const Ref<DynamicBoneBuiltin>& chain : chains[kind]) {
                if (chain) visit(*chain);
            }
        }
    }

    void Take(DynamicBoneBuiltin& chain, int type);

    void Switch(TypeFlags& flags, bool isActive, int type);
    bool IsAllowedByQuality() const;
    void ChangeColliders(const Colliders& changed, const std::vector<int>& types,
                         void (DynamicBoneBuiltin::*change)(DynamicBoneCollider*));

    std::array<Chains, Type::TYPE_END + 1> chains;                            // by kind
    std::unordered_map<Ref<DynamicBoneBuiltin>, DynamicBoneTuning> authored;  // as each chain came
    Colliders ownColliders;
    std::map<int32_t, Colliders> outsideColliders;  // by the id of the object that brought them
    Ref<Transform> bodyTransform, headTransform, hairTransform;
    bool needAllThreeTypeTransform = false;

    TypeFlags allowedByState, allowedByCloth, followsWind;
    bool isForceEnableIgnoreQuality = false, isEnableByQuality_ = true;
    bool dynamicBoneEnableByWarpCloth = true;
    LODLevel curLodLevel = LODLevel::LODLevel0;
    LODType curLodType = LODType::NoLod;
    int pendingType = 0;  // the next that `LateUpdate` looks at, counting down; 0 for none

    int physiqueId = 0, bodyModelId = 0;
    std::string colliderDataName;
    NameMap<std::vector<std::string>> whiteList;  // the body's chains that may run, with the bones that each leaves out
    bool haveEnableSet = false;
    bool isInRideWhiteList = false;
    bool isUIState = false, isInWater = false, isInDance = false;

    bool isHighCollision_ = false;
    bool isEnableLinkCollison = false;  // by the outfit
    bool isForceLinkCollision = false;
    bool isAlreadySetupLinkCollision = false;
};

}
