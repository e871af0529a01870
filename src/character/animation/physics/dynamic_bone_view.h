#pragma once

#include "character/animation/physics/dynamic_bone_type.h"
#include "entities/lod_types.h"
#include "entities/names.h"
#include "host/object/object.h"

namespace Draxen::DynamicBone
{

/// Decides which of a model's dynamic bones run.
class DynamicBoneView : public Shared
{
public:
    // TODO(character/animation/physics): switch the chains and their collision
    void Initialize(Transform* modelRoot, const std::vector<Ref<DynamicBoneBuiltin>>& bones,
                    const std::vector<Ref<DynamicBoneCollider>>& colliders)
    {
        isInitiliaze = true;
    }
    void DestroyView() {}
    void SetInUIState(bool inUI) {}
    void SetHeadTransform(Transform* node) {}
    void SetBodyTransform(Transform* node) {}
    void SetHairTransform(Transform* node) {}
    void SetNeedAllThreeTypeTransform(bool need) {}
    void DelayUpdateDynamicBone(bool disableAtOnce, int type) {}
    void UpdateLODState(LODLevel level, LODType lodType, int type) {}
    void SetAllDynamicBoneEnable(bool enable) {}
    void SetDynamicBoneEnableByState(bool enable, int type) {}
    void SetDynamicBoneEnableByCloth(bool enable, int type) {}
    void SetDynamicBoneEnableIgnoreQuality(bool enable) {}
    void SetDynamicBoneGlobalWindEnableByType(bool enable, int type) {}
    void SetAllDynamicBoneSkipFrame(int frames) {}
    void SetInWater(bool inWater, bool forceRefresh) {}
    void ForceRefreshInWaterState() {}
    void SetInDance(bool inDance) {}
    void SetEnableLinkCollision(bool enable) {}
    void RefreshDynamicBoneStateByCloth(bool enable) {}
    void AddDynamicBoneToDic(DynamicBoneBuiltin* bone, int type) {}
    void RemoveDynamicBoneFromDic(DynamicBoneBuiltin* bone, int type) {}
    void UpdateHairDynamicList(const std::vector<Ref<DynamicBoneBuiltin>>& bones) {}
    void AddCollider(Transform* root, const std::vector<int>& types) {}
    void RemoveCollider(Transform* root, const std::vector<int>& types) {}
    void RelocateDynamicBoneCollider(Transform* root, Transform* skeletonRoot) {}
    void LoadDynamicBoneProperty(int physiqueId, int bodyId, int hairId, Game::SkeletonView* skeletonView) {}
    void LoadDynamicBoneCollider(int physiqueId, int bodyId, int hairId, Game::SkeletonView* skeletonView) {}
    void SetColliderScale(float scale, const std::vector<std::string>& filters) {}
    void LateUpdate() {}
    bool SetDynamicBoneEnableByQuality(bool isActive)
    {
        enabledByQuality = isActive;
        return true;
    }
    void SetHighCollision(bool enable) { highCollision = enable; }

    bool isInitiliaze = false;
    bool enabledByQuality = true;
    bool highCollision = false;
};

}
