#pragma once

#include "app/base_manager.h"
#include "entities/lod_types.h"
#include "host/object/event.h"
#include "render/quality/custom_detail_quality.h"

namespace Draxen::Quality
{

/// Holds the quality settings that the scripts choose for the device, answers everybody's questions from them and pushes them
/// to where they act. Until the first apply it answers from cautious ones.
class QualityManager : public DZ::Core::BaseManager
{
public:
    Held<CustomDetailQuality> current;  // none before the first apply; each apply replaces it whole
    int curPlatformLevel = -1;          // 0 PC, 1 super, 2 high, 3 low; -1 until the scripts set it
    int curQualityLevel = -1;           // 0 to 5, 6 custom; -1 until the scripts set it

    bool isVRSOn = false;  // variable-rate shading

    Event<> onQualityChanged, charLodRefreshEvent, onTriangleSortChanged, onShadowQualiyChanged;
    Event<> onApplyScreenSpaceReflectionLevel;
    Event<bool> onApplyScreenSpaceReflectionLevelWithSwitch;

    std::vector<const Type*> GetDeps() override;
    void Destroy() override;  // the scripts' modes and panels end with them

    const CustomDetailQuality& settings() const { return current ? *current : cautious(); }

    // ---- from the scripts. Malformed settings throw and leave `current` as it was; an apply pushes nothing anywhere.
    void ApplyQuality(Held<LuaTable> table);
    void ApplyQualityNew(Held<LuaCSMemory::LuaJitArrAccess> array);
    void SetUserCharCount(Held<LuaTable> table);
    void SetPlatform(int level) { curPlatformLevel = level; }
    void ChangeQualityLevel(int level) { curQualityLevel = level; }
    void InitAction();  // listens to the window and to full-screen panels; may be called again
    void LoadShader(std::string_view name);

    // ---- to the scripts
    void InitQuality();
    void UpdateFpsLimit();
    void EnableCustomShadow(bool enable);
    bool GetEnableCharacterShadowAlwaysOn() const;

    // ---- notices
    void OnCustomQualityApply() { onQualityChanged.Raise(); }
    void OnApplyCharacterLodDistance() { charLodRefreshEvent.Raise(); }
    void OnTriangleSortChanged() { onTriangleSortChanged.Raise(); }
    void OnShadowQualityChanged() { onShadowQualiyChanged.Raise(); }
    void OnApplyScreenSpaceReflectionLevel(bool on);

    // The appliers below skip a service that is missing. Those that read or write `current` throw before the first apply.
    // A level is an integer for the scripts; appliers that only pass a value on exist only in the description.

    // ---- resolution and frame rate. Heights are the lines of the scene's targets.
    static inline float screenDPI = -1;  // an override, for `GetScreenDPI` only
    float GetDPI() const;
    float GetScreenDPI() const;
    bool CheckIsAndroidPad() const;
    float CalScreenResolution(float targetPpi, float devicePpi, float screenHeight) const;
    float GetResolutionMinLimit(float targetPpi) const;
    float GetScreenResolution() const;
    float GetCharacterScreenResolution() const;  // for close-ups
    void OnApplyResolutionLevel(float height);
    void InitResolutionLevel() { OnApplyResolutionLevel(GetScreenResolution()); }
    void SetCharacterScreenResolution() { OnApplyResolutionLevel(GetCharacterScreenResolution()); }
    void ResetResolutionLevel(ResolutionLevel level);
    void SetPPIScale(float scale);
    void SetSuperScreenResolution(float superScale);  // until one of those above applies
    void OnGUIFullScreenEnter();                      // the world isn't drawn behind a full-screen panel
    void OnGUIFullScreenExit();
    void SetFps(int fps);                                // only stores it: the scripts limit the frame rate
    void SetFreeWalkQuality(int platform, int quality);  // a platform above 3 keeps the current one
    static void LimitFpsForPowerSave(int frameRate);

    // ---- the main light's shadows
    ShadowQualityLevel curShadowQuality = ShadowQualityLevel::LEVEL_0_4096;
    float shadowDistanceMul = 1;
    bool isUpdateShadowDistanceByCamera = true;
    void InitShadowLevel();  // the scripts apply their shadow settings again
    void OnApplyShadowQuality();
    void OnMainLightChanged(Light* light);  // ignores null
    void SetInDialogueShadow(bool inDialog);
    void SetInZOVIShadow(bool inZOVI);  // on the stage that displays a character
    void UpdateShadowDistanceWithCameraDistance(float distance, float min, float max);

    // ---- post-processing
    bool SupportMSAA(bool allowEditor) const;
    void OnApplyAAQuality(AAQualityLevel level);  // for the moment: it doesn't store the level
    void OnApplyAAQuality(int level);             // stores it too
    void InitAAQuality();                         // back to the stored level
    void OnApplyBloomQuality(BloomQualityLevel level, bool open);
    void OnApplyAOQuality(int level);
    void OnDepthSamplingStateChanged();
    void OnApplyFallbackDepthResolve(bool enabled);
    void OnApplyVRS(bool on);

    // ---- scene, characters and caches
    void OnApplyWaterMat(int level);
    void OnApplyCloudscapeQualityLevel(int level);
    void OnApplyWeatherQuality();
    void RefreshApplyAnimatorLOD();
    void OnApplyCacheSize(int instanceSize, int effectCacheSize, int meshSize, int textureSize, int streamCapacity,
                          int entityGoCacheSize, int assetBundleCacheSize, bool cacheTextureBundle, int animClipCacheSize);

    // ---- device and screen
    bool IsEmulator() const;
    int GetEditorSimDeviceMem() const { return 0; }
    bool CheckResolutionLevel(ResolutionLevel level) const { return level == settings().resolutionScreen.resolution; }
    static bool GetIfUVnoiseOn();
    static bool GetIfClearColorOn();

    // ---- characters
    EffectLevelLimit GetMainPlayerEffectLevelLimit() const { return settings().charMeshTex.mainPlayerEffectLevelLimit; }
    EffectLevelLimit GetMainPlayerEffectMaterialLimit() const { return settings().charMeshTex.mainPlayerEffectMaterialLimit; }
    bool GetUIAvatarHDHairEnable() const { return settings().charMeshTex.UIAvatarHDHair; }
    bool GetZOVICloseCameraEnable() const { return settings().charMeshTex.zoviCloseCamera; }
    bool GetZOVIHighQualityCollision() const { return settings().charMeshTex.zoviHighQualityCollision; }

    // ---- shadows
    float GetShadowMapDecalMaxSoftness() const { return settings().resolutionShadow.shadowMapDecalMaxSoftness; }
    float GetShadowMapDecalMinSoftness() const { return settings().resolutionShadow.shadowMapDecalMinSoftness; }
    float GetShadowMapDecalLengthMul() const { return settings().resolutionShadow.shadowMapDecalLengthMul; }
    float GetShadowMapDecalLengthOtherMul() const { return GetShadowMapDecalLengthMul(); }
    CharacterSoftShadowLevel GetShadowMapDecalSoftShadowLevel() const;
    LowShadowQuality GetLowShadowQuality() const { return settings().resolutionShadow.lowShadowQuality; }
    bool GetUseShadowMapDecalPlane() const { return settings().resolutionShadow.useShadowMapDecalPlane; }
    int GetEntityShadowLimit() const { return settings().resolutionShadow.shadowCastingOnEntityLimit; }
    bool GetEnableCharacterExtraShadow() const;
    ShadowQualityLevel GetCharacterExtraShadowResolution() const { return settings().resolutionShadow.extraShadowMapResolution; }
    ShadowQualityLevel GetZOVIShadowResolution() const { return settings().resolutionShadow.zoviShadowResolution; }
    static int GetShadowResolutionByLevel(ShadowQualityLevel level);  // texels a side; -1 for none
    CharacterSoftShadowLevel GetCloseSoftShadowLevel() const { return settings().resolutionShadow.closeSoftShadowLevel; }
    CharacterSoftShadowLevel GetFarSoftShadowLevel() const { return settings().resolutionShadow.farSoftShadowLevel; }

    // ---- scene, effects and sound
    int GetShowModePointLightCount() const { return settings().sceneMat.showModeLightCount; }
    int GetNativePointLightCount() const { return settings().sceneMat.pixelLightCount; }
    bool HideSmallGameObject() const { return settings().sceneCount.runHideSmall; }
    float HideSmallGameObjectDistance() const { return HideSmallGameObject() ? settings().sceneCount.hideSmallDistance : 0; }
    bool LowDeviceMode() const { return settings().effect.lowDeviceMode; }
    int GetMaxSoundEffectCount() const { return settings().other.maxSoundEffectCount; }
    int GetMaxAttachedSoundEffectCount() const { return settings().other.maxAttachedSoundCount; }

    // ---- animation, dynamic bones and cloth
    bool GetIsOpenFootIK() const { return settings().charAnim.isOpenFootIK; }
    QuadIKLevel GetQuadIKLevel() const { return settings().charAnim.quadIKLevel; }
    int GetQuadIKNum() const { return settings().charAnim.quadIKNum; }
    bool GetAnimatorSkipFrameEnableLerp() const;
    DynamicBoneQualityLevel GetDynamicBoneQualityLevel() const { return settings().charAnim.dynamicBoneQuality; }
    int GetEntityDynamicBoneCount() const { return settings().charAnim.dynamicBoneEntityCount; }
    int GetClotheEntityCount() const { return settings().charAnim.clothEntityCount; }
    int GetClotheEntityHighCollisionCount() const { return settings().charAnim.dynamicBoneHighCollisionEntityCount; }
    bool GetClothEnablePreUpdateSimulation() const { return settings().charAnim.clothUsePreUpdateSimulation; }
    bool GetClothEnableGroundCollision() const { return settings().charAnim.clothEnableGroundCollision; }
    PhysicRopeQualityLevel GetRopeQualityLevel() const { return settings().charAnim.ropeQuality; }
    int GetSkinQualityByLodLevel(LODLevel lod) const;  // bones per vertex; 0 is automatic
    int GetDynamicSkipFrameByLodLevel(LODLevel lod) const;
    bool GetClothEnableVirtualParticle(uint32_t particles) const;
    bool GetClothEnableContinueCollision(uint32_t particles) const;
    int GetClothSolverFrequency(uint32_t particles) const;
    int GetClothSolverFrequencyInUI(uint32_t particles) const;

    static void Describe(TypeBuilder<QualityManager>& t);

private:
    CustomDetailQuality& Applied(std::string_view operation);  // `current`; throws before the first apply
    static const CustomDetailQuality& cautious();

    static void DescribeQueries(TypeBuilder<QualityManager>& t);
    static void DescribeResolution(TypeBuilder<QualityManager>& t);
    static void DescribeShadows(TypeBuilder<QualityManager>& t);
    static void DescribePostProcessing(TypeBuilder<QualityManager>& t);
    static void DescribeScene(TypeBuilder<QualityManager>& t);
    static void DescribePlugins(TypeBuilder<QualityManager>& t);

    Ref<Camera> blackenedCamera;  // the interface's, behind a full-screen panel
    Ref<Light> mainLight;
    bool isInZOVIShadow = false, isInDialogShadow = false;
};

}
