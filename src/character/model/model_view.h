#pragma once

#include "app/base_manager.h"
#include "character/animation/names.h"
#include "character/model/kept_bone.h"
#include "entities/lod_types.h"
#include "host/maths/values.h"
#include "host/object/event.h"

#include <array>

namespace Draxen::DynamicBone
{
class DynamicBoneView;
}
namespace Draxen::Entites
{
class ModelInfo;
struct AddonItemInfo;
struct DecorationItemInfo;
struct FoxPartItemInfo;
struct InstrumentInfo;
struct RideFlyInfo;
struct VehicleInfo;
struct WeaponItemInfo;
}
namespace Draxen::FacialAnimation
{
class FacialAnimationComponent;
enum class Category : int;
enum class MaskType : int;
}
namespace Draxen::IK
{
class IKSolverHand;
class ILookatView;
}
namespace Draxen::NPC
{
class NPCCombineView;
}

namespace Draxen::Game
{

class BodyModifyView;
class ChangeCloth;
class CustomPoseView;
class DollFollowerView;
class EffectView;
class FacialConstraintView;
class FacialView;
class GrounderQuadrupedView;
class GrounderView;
enum class EffectAppearanceLODType : int;

enum class ANIM_TYPE : int { HORSE, WING };

/// Hears when a model in the interface mounts or dismounts.
class IRideChange
{
public:
    virtual ~IRideChange() = default;
    virtual void OnRideChange(bool isEnd) = 0;
};

/// Sits on the root of a character's model and owns all that presents it. It hands each part of an appearance record to that
/// part's loader, and all loads run in order on its queue. Loaders and views are made when first needed; an operation on one
/// that doesn't exist does nothing.
class ModelView : public DZ::Core::DZBehaviour
{
public:
    static constexpr std::string_view physiqueKey = "physique";

    // ---- Life: these in this order, then `SetupLod` and `ChangeModel`. The owner calls `DestroyAllModel` before destroying it.
    ModelView();
    void SetShowInUI(bool show, IRideChange* rideChangeHandler);
    void CreateDependencyView(Transform* root, uint32_t ownerId, bool lowShadow);
    void Initialize(Transform* root);
    void DestroyAllModel(bool destroyAllEffects);  // it can take another record afterwards

    int instanceId() const { return Id(); }  // its key in the managers of the world
    int modelRootLayer() const;
    Ref<Animator> animator() const;
    Ref<AnimatorView> animatorView() const;
    Ref<AnimatorEventView> animatorEventView() const;
    const std::vector<Ref<Renderer>>& physiqueRenderers() const;
    Held<EffectGenerator> GetEffectGenerator() const;

    void CheckCreateEffectView();
    Ref<DollFollowerView> CreateDollFollowerModelView(uint32_t ownerId);
    void DestoryDollFollowerView();
    Ref<CustomPoseView> GetCustomPoseView();  // made on first use

    // ---- Visibility
    bool isVisible() const { return isCustomVisible && !isInLoading; }
    bool IsVisible(bool isRideFly) const { return isVisible() && (isRideFly || !showOnlyRideFly); }
    void SetModelVisible(bool visible);
    void SetShowOnlyRideFly(bool only);
    void RefreshModelVisible(bool allowHideEffects);
    void RefreshNoneBodyModelVisible(bool allowHideEffects);
    void RefreshRideFlyVisible();
    void SetRideFlyVisible(bool visible);  // also what is ridden later

    // ---- Change of model. A null record or an empty list removes that part.
    bool ChangeModel(Entites::ViewInfoEntity* viewInfo);  // false for an NPC without render data
    void ChangeBodyAndAnim(const Entites::ViewInfoEntity& viewInfo);
    void ChangePhysiqueAndAnim(const Entites::ViewInfoEntity& viewInfo);
    void ChangeModelPart(const Entites::ViewInfoEntity& viewInfo);
    void ChangeAnimator(const Entites::ViewInfoEntity* viewInfo, Entites::CombatEntity* entity);
    void ChangeBeardModel(int beardPhysiqueId, int beardModelID, const Vector4& beardColor);
    void ChangeRideFly(const Entites::RideFlyInfo* rideFlyInfo);
    void ChangeVehicle(const Entites::VehicleInfo* vehicleInfo);
    void ChangeWeapon(const std::vector<Entites::WeaponItemInfo>* weaponsInfo);
    void ChangeAddon(const std::vector<Entites::AddonItemInfo>* addonInfo);
    void ChangeDecotarion(const std::vector<Entites::DecorationItemInfo>* decorationInfo);
    void ChangeInstrument(const Entites::InstrumentInfo* instrumentInfo);
    void ChangeFoxEar(const Entites::FoxPartItemInfo* foxEarInfo, const Entites::ModelInfo* modelInfo);
    void ChangeFoxTail(const Entites::FoxPartItemInfo* foxTailInfo);

    bool IsChangeModel(int modelId, int modelSubId) const;  // it holds a body, and another one
    bool CheckNeedReparentEffect(const Entites::ViewInfoEntity& viewInfo) const;
    void SetOnRidePhysic(bool isOnRide, bool isOnFly);
    void LoadVehicleEnt(Callback<void()> action);  // runs after all loads that are queued now
    void ImmediatelyRunAllLoadTask();
    Routine WaitClipTask();  // until two frames after the first clips are there
    Routine WaitWingTask();
    void ManualUpdateWing();

    // ---- Skeleton and shadows
    void CutsceneEventSkeletonLoaded();  // registers the model with the managers of the world
    void SetMainPlayer();
    void UpdateMainPlayerShadow();
    void SetShadowCasting(bool on);
    void UpdateLowShadowRadius();
    void SetLowShadow(bool on);
    void RefreshLowShadow() const;  // none while it is hidden or dissolves, and under who flies or swims

    // ---- Body modification
    void SetBodyFatSlimType(int type);  // from 1
    void InitBodyModifyView(bool needInitRibbon);
    void AddVisiblityForSkinnedMesh(SkinnedMeshRenderer* mesh);  // the animator runs on while it is visible

    // ---- Each frame
    void PutBack();  // what moves after the animation, before that shows its pose
    void RegsitAnimatorLateCallBack(const Callback<void()>& callback);  // once, and last
    void UnResgitAnimatorLateCallBack(const Callback<void()>& callback);

    void InitHandIK(std::string_view handName, std::string_view foreArmName, std::string_view upperArmName, bool leftHand);
    bool IsHandIKInit(bool leftHand) const { return static_cast<bool>(hands[leftHand ? 0 : 1].solver); }
    void SetHandIKTarget(Vector3 position, const Quaternion& rotation, bool leftHand);
    void SetHandIKTarget(Transform* target, bool leftHand);  // followed until it is null
    void SetHandIKBendMode(int bendMode, bool leftHand);
    void SetHandIKWeight(float positionWeight, float rotationWeight, bool leftHand);

    Ref<GrounderView> CreateGrounderView();
    bool IsGrounderViewEnable() const;
    Ref<GrounderQuadrupedView> CreateAndInitGrounderQuadView();  // null where the quality settings allow none
    void DestroyGrounderQuadView();
    bool IsRideFlyModelAnimatorRuning() const;

    // ---- Passed to the animator view
    void PlayAnimation(int animHash, int layer, float transitionDuration, float speed);
    void ManualUpdateAnimator();
    void RebindAnimator(ANIMATOR_TYPE type);
    void SetAnimSkipFrame(SkipFrameMode skipFrameMode);
    void SetAnimCullingMode(AnimatorCulling cullingMode);
    void RegistOnClipChangeEvent(Callback<void()> callback);
    void UnRegistOnClipChangeEvent(Callback<void()> callback);
    bool CheckAniLoaded() const;
    bool CheckInnerAniLoaded() const;

    // ---- Dynamic bones. Types are those of `DYNAMIC_BONE_TYPE`.
    void SetUsePhysic(bool dynamicBones, bool cloth);
    void CreateDynamicBoneView(bool isForceCreate);  // unless forced, only for a skeleton that has some
    void DelayUpdateDynamicBoneState(int type);
    void OnClothEnableChangeCallBack();
    void UpdateHairDynamicBoneList(const std::vector<Ref<DynamicBoneBuiltin>>& bones);
    void AddDyanmicBoneByType(DynamicBoneBuiltin* bone, int type);
    void AddDyanmicBoneByType(Transform* root, int type);
    void RemoveDynamicBoneFromDic(DynamicBoneBuiltin* bone, int type);
    void RelocateDynamicBoneCollider(Transform* root);
    void AddOrRemoveColliderToPhysic(Transform* root, bool isAdd);

    void SetDynamicBoneActiveWithQuality(bool isActive);
    void SetDynamicBoneActiveWithQuality(bool isActive, int type);
    void SetDynamicBoneActiveIgnoreQuality(bool isActive);
    void SetDynamicBoneHairActive(bool isActive);
    void SetDynamicBoneInWater(bool inWater);
    void SetDynamicBoneInDance(bool inDance);
    void SetDynamicBoneForceLinkeCollision(bool enable);
    void SetDynamicBoneSkipFrame(int skipFrame);
    void SetAllDynamicBoneGlobalWindEnable(bool enable);
    void SetDynamicBoneGlobalWindEnable(bool enable, int type);
    void ResetDynamicSimulation();

    // ---- Cloth of body and hair, where it may be simulated. Colliders are the body's only.
    void ForceSetWarpClothEnable(bool enable, bool forceSetToServerConfig, bool autoRefresh);
    void SetWarpClothMaterialByIndex(int index, bool ignoreMainplayerCheck, bool autoUpdate, bool forceSetMat);
    void SetWarpClothStableLevel(int level, bool ignoreMainplayerCheck);
    void AdjustCubeColliderParamByBoneName(std::string_view boneName, Vector3 center, Vector3 size, Vector3 rotate,
                                           float frictionScale, std::string_view simName, bool ignoreMainplayerCheck);
    void AdjustSphereColliderParamByBoneName(std::string_view boneName, Vector3 center, float radius, int priority,
                                             float pinchRadius, std::string_view simName, bool ignoreMainplayerCheck);
    void DisableColliderByBoneName(std::string_view boneName, std::string_view simName, bool ignoreMainplayerCheck);
    void DisableAllCubeColliders(bool ignoreMainplayerCheck);
    void RecoverAllCubeColliders(bool ignoreMainplayerCheck);
    void RecoverAllSphereColliders(bool ignoreMainplayerCheck);
    void RecoverAllSimObjWarpCloth(bool ignoreMainplayerCheck);

    // ---- Face
    Ref<FacialView> CreateFacialView();
    bool InitFacialView(int combineTextureSize, bool isDefaultMakeup, bool isDefaultBone);  // false: it waits for the face
    void SetFacialMode() { isFacialMode = true; }
    void SetHumanEarVisible(bool visible);

    void CreateFacialConstraintView();
    void ClearFacialConstrainView();
    void UpdateFacialConstrainViewData();
    void SetFacialAnimationConstraintActive(bool active);

    void CreateFacialAnimationComponent();
    /// A negative `loopOffset` plays it once.
    void PlayFacialAnimation(std::string_view name, FacialAnimation::Category category, float loopOffset, float crossDuration);
    void PlayFacialAnimationSpecificFrame(std::string_view name, FacialAnimation::Category category, float frameTime);
    void StopFacialAnimation(FacialAnimation::MaskType mask);
    void PlayGameFacial(std::string_view name, bool isLoop);
    void StopGameFacial();
    void UpdateFacialViewAnimationEyeball();

    bool HaveMouthLayerActive() const;
    void SetMouthLayerActive(bool active);
    void LLMouthAnim(int type);
    void DisableEyeballZWrite(bool disable);
    void SetEyeballLayer(int layer);
    void SetZhayanAnimation(float crossFadeTime);  // the blink

    // ---- NPCs that are combined from parts
    bool SetNPCCombineDefaultModel(Entites::ViewInfoEntity& viewInfo);  // fills in the parts that the record leaves open
    void InitilializeNPCFace(int modelId, int modelSubId, const std::vector<Ref<Renderer>>& renderers);
    void ChangeNPCFaceAlbedoTex(int modelID, int subID, int albedoTexId, int eyebrowTexId, const Vector4& eyebrowHSV);
    void RemoveNPCFaceTexture();
    void UpdateNPCFaceRoot(LODLevel level);
    void OnFaceMeshChanged();
    void GetNpcDefaultHairColor(int modelId, int modelSubId);  // into the shared array of hair colours
    Color GetNPCSkinColor(int modelId, int modelSubId) const;
    void UpdateCombineNPCBodyAdditionBone();
    void UpdateNPCEyeballFacialAnimationRotateOffset();

    // ---- Colours and render switches. Those without arguments read the shared arrays.
    void SetHairColor(const Entites::ViewInfoEntity* viewInfo);
    void RefreshHair();
    void SetSkinColor(const Entites::ViewInfoEntity* viewInfo);  // from then on an NPC's default doesn't apply
    void SetSkinColorInner(const Color& color, float specIntensity);
    void ChangeFoxColor();
    void ChangeAddonFoxColor();
    void ChangeBodyEffectColor();
    void SetBodyColorSwift(bool enable);
    void ApplyBodySwift(int index, bool enable, float speed, std::vector<Color> colorList, int dyeArea, int lerpType);
    void SetSSSStencilPassEnabled(bool enabled);
    void SetSSSComponentEnabled(bool enabled);
    void DebugTransParentsDepth(bool value);
    void SetEntityUpdateWhenOffscreen();

    Ref<ChangeCloth> changeCloth();  // of an outfit with two variants
    void ChangeFashionColor(bool defaultColor, float duration);
    void SetClothTexture(std::string_view url1, std::string_view url2, std::string_view url3, bool clothNumber);
    void SetChangeClothProp(const Color& color, float edgeLength, float tiling, float duration);
    void SetAnim(const AnimationCurve& curve);
    void TurnOffChangeCloth();

    // ---- Attachments
    void ChangeAddonState(int addonId, bool state, bool keepPos);
    void ChangeAddonVisible(int addonId, bool visible);
    Ref<Transform> GetAddonTrans(int addonId) const;
    int GetAddonCount() const;

    void ChangeDecorationVisible(int decorationId, bool visible);
    std::vector<Ref<FloatDecorationView>> GetAllFloatDecoration() const;
    Ref<Transform> GetDecorationTransform(int appearanceId) const;
    Ref<Transform> ChangeDecorationHang(int appearanceId, std::string_view hangRoot);
    void ResetDecorationSetting(int appearanceId, const Entites::DecorationItemInfo& info);
    void SetFoxAnimation(float value);

    void ChangeWeaponState(int weaponId, bool state);
    void SetWeaponVisible(int equipId, bool state);
    void ActionChangeWeaponNode(int weaponId, std::string_view node);
    Ref<Transform> GetWeaponTransform(int weaponId) const;
    bool HasWeapon() const;
    void RestoreSecondWeaponPosition(Vector3 position);
    void SetSecondaryWeaponAttachStatus(int index, bool attach);

    Ref<Transform> GetInstrumentTransform() const;
    Ref<Transform> GetFlyRideTransform() const;

    // ---- Animation of mount and wings. Without a type: the wings, or else the mount.
    Ref<DZ::Animations::PlayableController> GetVehicleController(ANIM_TYPE type) const;
    Ref<Animator> GetVehicleAnim(ANIM_TYPE type) const { return type == ANIM_TYPE::HORSE ? horseAnim : wingAnim; }
    void SetRideAnimSpeed(float speed, float speedBoost);
    void SetVehicleAnimTrigger(int triggerHash, bool value, ANIM_TYPE type);
    void SetVehicleAnimBool(int nameHash, bool value, ANIM_TYPE type);
    void SetVehicleAnimInteger(int nameHash, int value, ANIM_TYPE type);
    void SetVehicleAnimFloat(int nameHash, float value, ANIM_TYPE type);
    void SetVehicleAnimLayerWeight(int layer, float weight, ANIM_TYPE type);
    void SetVehicleAnimSpeed(float speed, ANIM_TYPE type);
    void PlayVehicleAnim(int stateHash, ANIM_TYPE type);
    void PlayVehicleAnim(std::string_view stateName, ANIM_TYPE type);
    void PlayRideFlyAnim(std::string_view stateName);
    void UpdateVehicleAnim();

    // ---- Level of detail
    void SetupLod(LODType type);
    int GetLodLevel() const;
    void SetDecorationCulled(bool culled);
    void SetHairForceLodHD(bool forceHD);
    void SetHairUltraMode(bool on);

    // ---- Queries. "In all type" falls back to the renderers of a whole model.
    Ref<SkinnedMeshRenderer> GetFacePartSkinnedMeshRenderer() const;
    Ref<SkinnedMeshRenderer> GetBodyPartSkinnedMeshRenderer() const;
    Ref<SkinnedMeshRenderer> GetFacePartSkinnedMeshRendererInAllType() const;
    Ref<SkinnedMeshRenderer> GetBodyPartSkinnedMeshRendererInAllType() const;
    bool IsFaceRendererVisible() const;
    bool IsBodyRendererVisible() const;
    Bounds GetBounds() const;
    bool CheckHeadUnderWater();  // false in the call that finds the head
    static Vector3 GetHeadOffset(const Entites::ViewInfoEntity* viewInfo);

    static void Describe(TypeBuilder<ModelView>& t);

    // ---- Whose it is
    Ref<Transform> modelRoot;
    uint32_t entityId = 0;  // 0 without an entity
    int effectGeneratorId = 0;
    int physiqueId = 0;  // of the last record; a clone of the main player loads another body
    bool isMainPlayer = false;
    bool showInUI = false;
    Ref<IRideChange> RideChangeHandler;

    // ---- State and switches
    bool forceSyncLoad = false;  // `ChangeModel` returns with the model complete
    bool isInLoading = false;    // another body is on its way
    bool isCustomVisible = true, isEffectVisible = true, showOnlyRideFly = false;
    bool isAnimated = false;  // the body gets a new pose in this frame
    bool isFacialMode = false;
    bool isRayTracingTarget = false;
    bool forceDisableLookAt = false;
    bool receiveAnimEventInUI = false;
    int firstClipLoaded = 0;  // the frame in which `WaitClipTask` ends; 0 until the clips are there

    // ---- Events
    Event<> eventSkeletonLoaded, eventBodyLoaded, eventFaceLoaded, eventHairLoaded, eventEyeballLoaded, eventAddonLoaded;
    Event<> eventFinishTask;  // all that one `ChangeModel` queued has run
    Callback<void()> eventRideFlyModelLoaded, eventRideFlyModelUpLoaded, eventRefreshModelVisible;
    Callback<void(int)> eventPlayFootstepsInUI;

    // ---- Loaders
    Held<TaskQueuedScheduler> queue;
    const Held<PhysiqueModelLoader> physiqueModel;
    Held<AvatarPartModelLoader> bodyPartModel, facePartModel, eyeballPartModel, beardPartModel;
    Held<HairPartModelLoader> hairPartModel;
    Held<RideFlyModelLoader> rideFlyModel;
    Held<VehicleModelLoader> vehicleModel;
    Held<WeaponModelLoader> weaponModel;
    Held<InstrumentModelLoader> instrumentModel;
    Held<AddonModelLoader> addonModel;
    Held<DecorationModelLoader> decorationModel;
    Held<FoxPartModelLoader> foxEarModel, foxTailModel;

    // ---- Views
    Held<SkeletonView> skeletonView;
    Held<ShaderView> shaderView;
    Held<LODView> lodView;
    Held<EffectView> effectView;
    Held<FacialView> facialView;
    Held<FacialConstraintView> facialConstraintView;
    Held<FacialAnimation::FacialAnimationComponent> facialAnimationComponent;
    Held<BodyModifyView> bodyModifyView;
    Held<NPC::NPCCombineView> npcCombineView;
    Held<DynamicBone::DynamicBoneView> dynamicBoneView;
    Held<DollFollowerView> dollFollowerView;
    Held<IK::ILookatView> lookAtView;  // set by the look-at manager
    Held<GrounderView> grounderView;
    Held<GrounderQuadrupedView> grounderQuadView;

    // ---- Mount and wings, written by their loader
    Ref<Animator> horseAnim, wingAnim;
    Ref<DZ::Animations::PlayableController> horseController, wingController;
    std::string mountAssetName;
    bool isInRide = false, isRideFlyMoving = false;
    float rideAnimSpeed = 6, rideAnimSpeedBoost = 12;
    float rideHangUpOffset = 0;

protected:
    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    struct Hand {
        Held<IK::IKSolverHand> solver;
        KeptNode target;
    };

    Hand& HandOf(bool left) { return hands[left ? 0 : 1]; }

    // Life
    Ref<Entites::MovableEntity> entity() const;
    std::array<AvatarPartModelLoader*, 5> partLoaders() const;  // null for those that don't exist
    bool IsCarried() const { return isMounted || isInVehicle; }
    void LeaveWorld();
    void DestroyAttachments();  // but the ride and the instrument, which know at once what is asked for
    void DestroyBodyViews();

    // Change of model
    bool DoChangeModel(const Entites::ViewInfoEntity& viewInfo);
    void ChangeAttachments(const Entites::ViewInfoEntity& viewInfo);
    void InitPartModel();
    void LoadPartModel(const Entites::ModelInfo& modelInfo, LODType lodType);
    template <class Loader>
    void CreateLoader(Held<Loader>& field, Held<Loader> loader);
    void OnBodyLoadsDone();
    void OnRideFlyLoadsDone(bool isWing);
    void OnChangeDone(bool needReparentEffect);

    // Skeleton
    void EventSkeletonLoaded();
    void OnAnimatorChanged();
    void ProtectBonesFromAnimator();
    void RegisterShadow(float xzRadius);

    // Reactions to loaded parts
    void OnBodyModelChange();
    void OnFaceModelChanged();
    void OnHairModelChanged();
    void OnEyeballModelChanged();
    void OnBeardModelChange();
    void OnVehicleModelChange();
    void OnVehicleModelUnload();
    void OnAddonModelChange() { eventAddonLoaded.Raise(); }
    void OnFoxEarModelLoaded();
    void OnFoxTailModelLoaded();
    void OnDecorationModelLoaded(const Entites::DecorationItemInfo& decoration);
    void OnDecorationModelUnload(const Entites::DecorationItemInfo& decoration);
    void RefreshFoxPartsUnder(const Entites::DecorationItemInfo& decoration);
    void ScaleCollidersWithBody();

    // Physics
    void DestroyDynamicBoneView();
    void LoadDynamicBoneProperty(int physique, int bodyId, int hairId);
    void SetDynamicBoneRenderRoots();

    // Face and NPC
    void OnFaceBoneChange();
    void OnFaceBlendShapeChange(int index, float weight);
    void OnFacialAnimationStop();
    void OnFacialAnimationFadeout(float interval);
    void DestroyFacialConstraintView();
    void SetEyesOfFacialAnimation(Vector3 leftOffset, Vector3 rightOffset);
    void SetDefaultEyesOfFacialAnimation();
    NPC::NPCCombineView& CreateNPCCombineView();
    void ForgetNPC();
    void SetNPCFaceMaterials();
    void SetNPCEyeballMaterials();

    // Colours and level of detail
    void SetFurColorFromHair(const Entites::ModelInfo& modelInfo);
    void RefreshSkinColor();
    void OnLODChanged(bool syncLoad);
    void OnWeaponLODChanged(bool syncLoad);
    void OnDecorationLODChanged(bool syncLoad);
    void OnRideFlyLODChanged(bool syncLoad);
    void TellEffectsOfLod(EffectAppearanceLODType type) const;

    std::array<Hand, 2> hands;  // left, right
    Event<> animatorLateUpdateCallBack;
    Held<CustomPoseView> customPoseView;
    Ref<ChangeCloth> changeCloth_;
    Ref<Transform> headboneTransform;
    bool useLowShadow = false;
    bool isCreatePhysicDynamicBone = true;
    bool isNeedFacialConstrainView = false;
    bool existDecoration = false;
    bool isMounted = false, isInVehicle = false;  // by the latest records, also while that loads
};

}
