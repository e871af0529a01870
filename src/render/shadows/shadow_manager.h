#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "render/quality/quality_levels.h"
#include "render/shadows/shadow_receiver_data.h"

namespace Draxen::Game
{
class CharacterShadowData;
}

namespace Draxen::Manager
{

/// Gives the nearest characters real-time shadows, up to the quality's limit, and the others a blob; lays both on the ground.
/// One character can also have a shadow map of its own.
class ShadowManager : public DZ::Core::BaseManager
{
public:
    static constexpr char SHADOW_MAP_RECEIVE_NAME[] = "shadowMapReceivePlane",
                          SHADOW_LOW_RECEIVE_NAME[] = "shadowLowReceivePlane";
    static constexpr char ERROR_SHADER_NAME[] = "ErrorShader";
    static constexpr char CHARACTER_SOFT_SHADOW_SOFTNESS[] = "DRAXEN_CHARACTER_SOFT_SHADOW_SOFTNESS";
    static constexpr char SCENE_SOFT_SHADOW_SOFTNESS[] = "DRAXEN_SCENE_SOFT_SHADOW_SOFTNESS";
    static constexpr int SHADOW_STATE_UPDATE_INTERVAL = 3, LOW_SHADOW_UPDATE_INTERVAL = 15;  // frames

    std::vector<const Type*> GetDeps() override;
    void Init() override;
    void Destroy() override;
    void CommonLateUpdate() override;

    // ---- Models, by the id of their view. An unknown one is ignored.
    void RegisteShadowModel(int instanceId, Transform* root, Callback<void(bool)> setShadowCasting);
    void UnregisteShadowModel(int instanceId);
    void ClearAllCache();
    void AddModelRenderer(int instanceId, Renderer* renderer);
    void RemoveModelRenderer(int instanceId, Renderer* renderer);
    void SetModelRadius(int instanceId, float radius);
    void SetShadowStrength(int instanceId, float strength);  // negative for the material's own
    void SetRealTimeShadowEnable(int instanceId, bool on) { Allow(instanceId, &ShadowReceiverData::enableRealTimeShadow, on); }
    void SetLowShadowEnable(int instanceId, bool on) { Allow(instanceId, &ShadowReceiverData::isLowShadowEnable, on); }
    void SetForceRealTimeShadow(int instanceId, bool enable, bool forceSync);  // outside the limit; `forceSync` is at once
    const ShadowReceiverData* FindModel(int instanceId) const { return models.Find(instanceId); }

    // ---- Settings
    void UpdateShadowQuality();
    void SetMaxShadowInitCount(int count) { maxInitShadowCount = count; }
    void SetShadowHorizontalMode(bool on) { shadowHorizontalModel = on; }  // those below the main player get none
    void SetForbidUseShadowMapPlane(bool forbid);
    static bool GetUseShadowMapDecalPlane();  // then the scenery receives no shadows itself
    void SetShadowMapDecalNormalClip(bool enable);
    void UpdateShadowMapDecalSoftness(float softness);
    static void UpdateShadowDistance(float distance, bool needUpdateDecalSoftness);
    static void UpdateShadowNearPlaneOffset(float offset);

    // ---- The one character with a shadow map of its own
    static void InitCharacterCustomShadow(int instanceId, const std::vector<Ref<Renderer>>& renderers, Transform* target,
                                          int physiqueId, bool npcLayer);
    static void DestroyCharacterCustomShadow();
    static void EndCustomShadowOf(int instanceId);  // if it is that model's

    // ---- Softness, for all shaders
    static void SetNotCustomSoftShadowSampleByLevel(bool isFarSoftness);
    void DisableSoftShadow(bool value);
    static void UpdateDefaultShadow();
    static void UpdateCharacterShadowSoftness(float value);
    static Ref<Game::CharacterShadowData> GetShadowData();  // null when the asset is missing
    static float GetShadowSoftnessMul();

    static void Describe(TypeBuilder<ShadowManager>& t);

private:
    void Allow(int instanceId, bool ShadowReceiverData::* shadow, bool enable);

    // Selection
    void UpdateShadowState();
    void GiveRealTimeShadow(ShadowReceiverData& model, bool forceSync);
    void GiveLowShadow(ShadowReceiverData& model);
    static void RemoveShadows(ShadowReceiverData& model);
    void TryToGetOneShadowReceiver(ShadowReceiverData& model, ShadowReceiverType type, bool forceSync);
    void LoadMaterial(Ref<Material>& material, std::string_view path);
    void UpdateMaterial();

    // Placement
    void UpdateShadowGlobal();
    void UpdateShadowReceiver();
    void PlaceBox(ShadowReceiverData& model, bool hasLongShadow);
    void PlaceBlob(ShadowReceiverData& model);
    float GetMaxExtendLengthByDir(Vector3 extents) const;

    static void UpdateCustomShadow();

    OrderedMap<int, ShadowReceiverData> models;
    Ref<Light> mainLight;
    Vector3 shadowDir, projectShadowDir;  // the latter along the ground
    Quaternion boxRotation;
    float shadowDistance = 0;
    int curInitShadowCount = 0, maxInitShadowCount = 3;  // receivers created in a frame: one more than the maximum
    bool shadowHorizontalModel = false;
    bool isForbidUseShadowMapPlane = false, isEnableNormalClip = true;

    // From the quality settings.
    int shadowLimit = 0;
    bool isUseShadowMapPlane = false, enableLowShadowPlane = true, isDepthDecal = false;
    Quality::CharacterSoftShadowLevel shadowMapDecalLevel{};
    float shadowMapDecalMinSoftness = 0, shadowMapDecalMaxSoftness = 0;
    float entityLengthMul = 3, entityLengthOtherMul = 2;  // of the main player's and forced boxes; of the others

    inline static Ref<Mesh> loadShareCubeMesh;
    inline static Ref<Material> loadLowShadowMaterial, loadShadowMapMaterial;
    inline static Ref<GameObject> shadowMapReceiverParent;
};

}
