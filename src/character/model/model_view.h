#pragma once

#include "app/base_manager.h"
#include "entities/names.h"
#include "host/object/values.h"

namespace Draxen::Entites
{
struct AddonItemInfo;
struct DecorationItemInfo;
struct RideFlyInfo;
struct VehicleInfo;
}

namespace Draxen::Game
{

enum class ANIM_TYPE : int { HORSE, WING };

/// Sits on the root of a character's model and owns all that presents it.
class ModelView : public DZ::Core::DZBehaviour
{
public:
    int instanceId() const { return Id(); }  // its key in the managers of the world

    // TODO(character/model): take both from the physique loader
    Ref<AnimatorView> animatorView() const;
    Ref<AnimatorEventView> animatorEventView() const { return animatorEventView_; }
    Held<AnimatorView> animatorView_;
    Ref<AnimatorEventView> animatorEventView_;

    // TODO(character/model): load, show and destroy the parts
    void Initialize(Transform* root);
    bool ChangeModel(Entites::ViewInfoEntity* viewInfo) { return false; }
    void DestroyAllModel(bool destroyAllEffects) {}
    void SetModelVisible(bool visible) { isCustomVisible = visible; }
    bool IsVisible(bool ignoreHiding) const { return isCustomVisible; }
    bool CheckAniLoaded() const { return false; }
    bool CheckInnerAniLoaded() const { return false; }
    Bounds GetBounds() const { return {}; }
    static Vector3 GetHeadOffset(Entites::ViewInfoEntity* viewInfo) { return {}; }
    void SetShadowCasting(bool on) {}
    void UpdateLowShadowRadius() {}
    void RefreshGPUSkinning() {}

    // TODO(character/model): pass these to the loaders of mount, vehicle, add-ons, decorations and weapons
    void ChangeRideFly(const Entites::RideFlyInfo* rideFlyInfo) {}
    void SetRideFlyVisible(bool visible) {}
    void SetVehicleAnimBool(int nameHash, bool value, ANIM_TYPE type) {}
    void SetVehicleAnimFloat(int nameHash, float value, ANIM_TYPE type) {}
    void SetVehicleAnimLayerWeight(int layer, float weight, ANIM_TYPE type) {}
    void ChangeVehicle(const Entites::VehicleInfo* vehicleInfo) {}
    void ChangeAddon(const std::vector<Entites::AddonItemInfo>* addonInfo) {}
    void ChangeAddonState(int addonId, bool state, bool keepPos) {}
    void ChangeAddonVisible(int addonId, bool visible) {}
    Ref<Transform> GetAddonTrans(int addonId) const { return nullptr; }
    void ChangeDecorationVisible(int decorationId, bool visible) {}
    void ResetDecorationSetting(int appearanceId, const Entites::DecorationItemInfo& info) {}
    void SetWeaponVisible(int equipId, bool state) {}
    void ChangeWeaponState(int weaponId, bool state) {}
    void SetSecondaryWeaponAttachStatus(int index, bool attach) {}
    void ActionChangeWeaponNode(int weaponId, std::string_view node) {}

    // TODO(character/model): pass the level of detail to the loaders, and run their tasks
    void SetDecorationCulled(bool culled) {}
    void SetHairForceLodHD(bool forceHD) {}
    void ImmediatelyRunAllLoadTask() {}

    // TODO(character/model): keep a solver for each hand
    bool IsHandIKInit(bool leftHand) const { return false; }
    void InitHandIK(std::string_view handName, std::string_view foreArmName, std::string_view upperArmName, bool leftHand) {}
    void SetHandIKBendMode(int bendMode, bool leftHand) {}
    void SetHandIKTarget(Transform* target, bool leftHand) {}
    void SetHandIKTarget(Vector3 position, const Quaternion& rotation, bool leftHand) {}
    void SetHandIKWeight(float positionWeight, float rotationWeight, bool leftHand) {}

    // TODO(character/model): switch the dynamic bones and the cloth
    void SetDynamicBoneActiveWithQuality(bool isActive) {}
    void SetDynamicBoneHairActive(bool isActive) {}
    void SetDynamicBoneInWater(bool inWater) {}
    void SetWarpClothMaterialByIndex(int index, bool ignoreMainplayerCheck, bool autoUpdate, bool forceSetMat) {}

    static void Describe(TypeBuilder<ModelView>& t);

    Ref<Transform> modelRoot;
    Held<ShaderView> shaderView;
    Held<SkeletonView> skeletonView;
    Held<LODView> lodView;
    Ref<Animator> wingAnim;
    int physiqueId = 0;
    bool isCustomVisible = true;
    bool forceSyncLoad = false;
    bool receiveAnimEventInUI = false;
    Callback<void(int)> eventPlayFootstepsInUI;
    bool isRayTracingTarget = false;
};

}
