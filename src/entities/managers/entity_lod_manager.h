#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "entities/lod_types.h"
#include "entities/managers/lod_settings.h"
#include "entities/names.h"

#include <limits>

namespace Draxen::Manager
{

/// Chooses the detail of character models by their distance from the world camera. Each frame visits a slice of the models,
/// so that each is looked at about twice a second.
class EntityLodManager : public DZ::Core::BaseManager
{
public:
    static constexpr float defaultModelRadius = 1;
    static constexpr float updateInterval = 0.5f;  // seconds
    static constexpr int TOTAL_BUCKET_COUNT = 100, COMMON_UPDATE_MAX_BUCKET = 20;
    static constexpr float highLodModeDisFactor = 1.5f, highLodModeDisMinLod1 = 8, highLodModeDisMinLod2 = 12;
    static constexpr const char* lodSettingsPath = "Adapter/Prefabs/LODSettings.asset";

    void Init() override;
    void Destroy() override;
    void CommonUpdate() override;
    void ForceUpdate();  // after a camera jump: the near models in front of the camera, with their loads, at once

    // ---- Which assets have variants. Without the settings none has.
    void LoadLodSettings();
    bool CheckLODActive(LODType type, std::string_view assetName) const;
    bool CheckItemLODActive(LODType type, int accessory, std::string_view assetName) const;
    std::string GetLODAssetName(LODType type, std::string_view assetName) const;
    std::string GetLODAssetName(LODType type, bool loadInCharacter, int accessory, std::string_view assetName) const;
    const LODSettings::ColliderMesh* GetColliderMesh(std::string_view assetName) const;
    float GetBodyRadius(std::string_view assetName) const;

    // ---- Models
    void RegisterEntity(Game::ModelView* modelView, LODType lodType);
    void UnregisterEntity(const Game::ModelView* modelView);
    void RefreshEntityLod(const Game::ModelView* modelView, bool syncLoad);
    void SetModelRadius(const Game::ModelView* modelView, float radius);  // a larger model keeps its detail longer
    void SetRideFlyRadius(const Game::ModelView* modelView, float radius);
    bool GetDecorationCulled(const Game::ModelView* modelView) const;

    // ---- Modes. Levels follow with the next visits.
    void SetNearMode(Game::ModelView* modelView, bool on);  // the main player in full detail at any distance
    void EnterHighLODMode() { isHighLodMode = true; }       // longer distances, for cutscenes
    void ExitHighLODMode() { isHighLodMode = false; }
    void EnterLodActive(bool islodactive);  // false forces full detail; one earlier value is remembered
    void ExitLodActive() { isLodActive = cacheLodActive; }

    static void Describe(TypeBuilder<EntityLodManager>& t);

private:
    static constexpr float Never = std::numeric_limits<float>::infinity();

    /// The distances from which levels 1 and 2 are used.
    struct Thresholds {
        float lod1, lod2 = Never;

        bool Keep(LODLevel level, float distance) const;
        LODLevel Choose(LODLevel current, float distance) const;
        Thresholds Raised(float leastLod2) const;  // for the high-detail mode
    };
    struct Distances {
        Thresholds body, rideFly, weapon, decoration;
    };
    struct Pass {
        bool syncLoad = false;
        bool discardBack = false;  // skips what is behind the camera
        float range = Never;
    };
    struct EntityLod;

    void RefreshLodSettings();
    Held<EntityLod> Find(const Game::ModelView* modelView) const;
    void Remove(int modelId);

    void UpdateAllEntityLod(int bucketCount, const Pass& pass);
    void UpdateEntityLod(EntityLod& entity, const Pass& pass);
    static bool MeasureDistance(EntityLod& entity, const Pass& pass);
    Distances DistancesOf(LODType type) const;
    void UpdateEntityModelLod(EntityLod& entity, bool syncLoad);
    void UpdateDecorationCull(EntityLod& entity);

    void UpdateFurMaterialLod(EntityLod& entity);
    static void RefreshFurMaterialHDLod(EntityLod& entity);
    LODLevel ChooseFurLevel(EntityLod& entity);
    bool HasFurLod0(const EntityLod& entity) const;
    bool TryAddFurLod0(EntityLod& entity);
    bool TryFreeFurLod0(float distance);

    Ref<LODSettings> settings;
    OrderedMap<int, Held<EntityLod>> entities;     // by the model view's id
    std::vector<Held<EntityLod>> furLod0Entities;  // those with full-detail fur
    int updateBucketStart = 0;
    bool isLodActive = true, cacheLodActive = false;
    bool isHighLodMode = false;
    bool isNearMode = false;

    // until the quality settings arrive
    Distances mainPlayerDistances{{6, 20}, {6, 20}, {15}, {10}};
    Distances otherPlayerDistances{{0, 15}, {0, 15}, {15}, {10}};
    Distances npcDistances = otherPlayerDistances;
    float decorationCullDis = 15;
    Thresholds furDistances{8, 15};
    int furLod0MaxCount = 1;
    bool nearModeHDHair = true;
};

}
