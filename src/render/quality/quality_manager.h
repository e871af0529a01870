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

    // ---- appliers
    void OnCustomQualityApply() { onQualityChanged.Raise(); }
    void OnApplyCharacterLodDistance() { charLodRefreshEvent.Raise(); }
    void OnTriangleSortChanged() { onTriangleSortChanged.Raise(); }
    void OnShadowQualityChanged() { onShadowQualiyChanged.Raise(); }
    void OnApplyScreenSpaceReflectionLevel(bool on);
    void SetFreeWalkQuality(int platform, int quality);  // a platform above 3 keeps the current one
    void InitShadowLevel();
    void OnApplyCacheSize(int instanceSize, int effectCacheSize, int meshSize, int textureSize, int streamCapacity,
                          int entityGoCacheSize, int assetBundleCacheSize, bool cacheTextureBundle, int animClipCacheSize);
    void RefreshApplyAnimatorLOD() {}  // TODO(render/quality): give `AnimatorLod` the current quality's values
    void OnApplyVRS(bool on);
    static void LimitFpsForPowerSave(int frameRate);
    // TODO(render/quality): fit the range of the shadows to the camera's distance
    void UpdateShadowDistanceWithCameraDistance(float distance, float min, float max) {}
    float GetScreenResolution() const { return 1080; }  // TODO(render/quality): the height at the resolution level

    void InitResolutionLevel() {}  // TODO(render/quality): limit the scene's resolution to that of the level
    void ResetResolutionLevel(ResolutionLevel level) {}              // TODO(render/quality): store another level and apply it
    void SetCharacterScreenResolution() {}                           // TODO(render/quality): raise it for a close shot
    void OnMainLightChanged(Light* light) {}                         // TODO(render/quality): give it the shadows of the quality
    void OnApplyAAQuality(AAQualityLevel level) {}                   // TODO(render/quality): switch the anti-aliasing
    void OnApplyBloomQuality(BloomQualityLevel level, bool open) {}  // TODO(render/quality): set the bloom
    void OnApplyAOQuality(int level) {}                              // TODO(render/quality): set the ambient occlusion
    void SetInZOVIShadow(bool inZOVI) {}                // TODO(render/quality): use the display stage's shadows meanwhile
    void SetSuperScreenResolution(float superScale) {}  // TODO(render/quality): limit the resolution, times this scale
    void OnGUIFullScreenEnter() {}                      // TODO(render/quality): lower the resolution behind a full-screen panel
    void OnGUIFullScreenExit() {}                       // TODO(render/quality): restore it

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
    static void DescribeQueries(TypeBuilder<QualityManager>& t);
};

}
