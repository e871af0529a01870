#pragma once

#include "app/base_manager.h"
#include "entities/lod_types.h"
#include "host/object/event.h"
#include "render/quality/custom_detail_quality.h"

namespace Draxen::Quality
{

/// Holds the quality settings that the scripts choose for the device, answers everybody's questions from them and pushes them
/// to where they act. Before the first apply the queries give cautious answers of their own, not the records' defaults.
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

    const CustomDetailQuality& settings() const;  // `current`, or the records' defaults before the first apply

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
    void SetSuperScreenResolution(float superScale);
    void OnGUIFullScreenEnter();  // the world isn't drawn behind a full-screen panel
    void OnGUIFullScreenExit();
    void SetFps(int fps);                                // only stores it: the scripts limit the frame rate
    void SetFreeWalkQuality(int platform, int quality);  // a platform above 3 keeps the current one
    static void LimitFpsForPowerSave(int frameRate);

    // ---- the main light's shadows
    ShadowQualityLevel curShadowQuality = ShadowQualityLevel::LEVEL_0_4096;
    float shadowDistanceMul = 1;
    bool isUpdateShadowDistanceByCamera = true;
    void InitShadowLevel();  // the scripts apply their shadow settings anew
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
    void OnApplyClothQuality();
    void RefreshApplyAnimatorLOD();
    void OnApplyCacheSize(int instanceSize, int effectCacheSize, int meshSize, int textureSize, int streamCapacity,
                          int entityGoCacheSize, int assetBundleCacheSize, bool cacheTextureBundle, int animClipCacheSize);

    // ---- device and screen
    bool IsEmulator() const;
    int GetEditorSimDeviceMem() const { return 0; }
    bool CheckResolutionLevel(ResolutionLevel level) const;
    static bool GetIfUVnoiseOn();
    static bool GetIfClearColorOn();

    // ---- characters
    EffectLevelLimit GetMainPlayerEffectLevelLimit() const;
    EffectLevelLimit GetMainPlayerEffectMaterialLimit() const;
    bool GetUIAvatarHDHairEnable() const;
    bool GetZOVICloseCameraEnable() const;
    bool GetZOVIHighQualityCollision() const;

    // ---- shadows
    float GetShadowMapDecalMaxSoftness() const;
    float GetShadowMapDecalMinSoftness() const;
    float GetShadowMapDecalLengthMul() const;
    float GetShadowMapDecalLengthOtherMul() const;
    CharacterSoftShadowLevel GetShadowMapDecalSoftShadowLevel() const;
    LowShadowQuality GetLowShadowQuality() const;
    bool GetUseShadowMapDecalPlane() const;
    int GetEntityShadowLimit() const;
    bool GetEnableCharacterExtraShadow() const;
    ShadowQualityLevel GetCharacterExtraShadowResolution() const;
    ShadowQualityLevel GetZOVIShadowResolution() const;
    static int GetShadowResolutionByLevel(ShadowQualityLevel level);  // texels a side; -1 for none
    CharacterSoftShadowLevel GetCloseSoftShadowLevel() const;
    CharacterSoftShadowLevel GetFarSoftShadowLevel() const;

    // ---- scene, effects and sound
    int GetShowModePointLightCount() const;
    int GetNativePointLightCount() const;
    bool HideSmallGameObject() const;
    float HideSmallGameObjectDistance() const;
    bool LowDeviceMode() const;
    int GetMaxSoundEffectCount() const;
    int GetMaxAttachedSoundEffectCount() const;

    // ---- animation, dynamic bones and cloth
    bool GetIsOpenFootIK() const;
    QuadIKLevel GetQuadIKLevel() const;
    int GetQuadIKNum() const;
    bool GetAnimatorSkipFrameEnableLerp() const;
    DynamicBoneQualityLevel GetDynamicBoneQualityLevel() const;
    int GetEntityDynamicBoneCount() const;
    int GetClotheEntityCount() const;
    int GetClotheEntityHighCollisionCount() const;
    bool GetClothEnablePreUpdateSimulation() const;
    bool GetClothEnableGroundCollision() const;
    PhysicRopeQualityLevel GetRopeQualityLevel() const;
    int GetSkinQualityByLodLevel(LODLevel lod) const;  // bones per vertex; 0 is automatic
    int GetDynamicSkipFrameByLodLevel(LODLevel lod) const;
    bool GetClothEnableVirtualParticle(uint32_t particles) const;
    bool GetClothEnableContinueCollision(uint32_t particles) const;
    int GetClothSolverFrequency(uint32_t particles) const;
    int GetClothSolverFrequencyInUI(uint32_t particles) const;

    static void Describe(TypeBuilder<QualityManager>& t);

private:
    CustomDetailQuality& Applied(std::string_view operation);  // `current`; throws before the first apply

    static void DescribeQueries(TypeBuilder<QualityManager>& t);
    static void DescribeResolution(TypeBuilder<QualityManager>& t);
    static void DescribeShadows(TypeBuilder<QualityManager>& t);
    static void DescribePostProcessing(TypeBuilder<QualityManager>& t);
    static void DescribeScene(TypeBuilder<QualityManager>& t);
    static void DescribePlugins(TypeBuilder<QualityManager>& t);

    Ref<Light> mainLight;
    bool isInZOVIShadow = false, isInDialogShadow = false;
};

}
