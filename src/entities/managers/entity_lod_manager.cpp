/*
 * Chooses the detail levels of registered models from their distance to the world camera, with
 * separate levels for body, ride, weapon, decoration and fur. Models are spread over buckets, of
 * which `CommonUpdate` visits the next few, while `ForceUpdate` goes through all of them at once.
 * A visit measures the distance, picks the levels, tells the model's LOD view what changed, and
 * then settles decoration culling and the limited places for full-detail fur. Thresholds follow
 * the quality settings by an event. The asset name queries rest on separate settings, which
 * `LoadLodSettings` must load first.
 */
#include "entities/managers/entity_lod_manager.h"

#include "app/app_facade.h"
#include "app/game_manager.h"
#include "camera/camera_manager.h"
#include "character/model/lod_view.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/random.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"
#include "update/dz_util.h"

#include <algorithm>

namespace Draxen::Manager
{

using Game::LODView;
using Game::ModelView;
using enum LODLevel;

// Widens the range of the current level at its thresholds, so that a model standing near one
// doesn't switch back and forth.
static constexpr float Hysteresis = 0.1f;
static constexpr float CameraJumpRange = 10;
// Nearer than this, a model is updated after a camera jump whatever its direction.
static constexpr float TooNearToBeBehind = 0.1f;
static constexpr float FurTakeoverMargin = 0.5f;                     // how much nearer a model must be to take a slot
static constexpr std::string_view FixedDetailScene = "01_ysd_hdfj";  // there the main player's levels never change

struct EntityLodManager::EntityLod : Shared {
    Ref<ModelView> modelView;
    LODType lodType = LODType::NoLod;
    int bucket = 0;

    float disToCamera = 0;
    float bodyRadiusDist = 1, rideflyRadiusDist = 1;  // factors of the distance

    LODLevel lodLevel = LODLevel0, rideflyLodLevel = LODLevel0, weaponLodLevel = LODLevel0, decorationLodLevel = LODLevel0;
    bool isDecorationCulled = false;
    // Compared with `HasFurNow` to notice fur that came or went since then.
    bool hasFurRenderer = false;  // at the last visit
    LODLevel furLodLevel = LODLevel0;

    float BodyDistance() const { return disToCamera * bodyRadiusDist; }
    bool HasFurNow() const { return modelView && modelView->shaderView && modelView->shaderView->hasFurRenderers(); }
    // Needs a live model view. The level is stored even while there is no shader view to tell.
    void SetFurLevel(LODLevel level)
    {
        furLodLevel = level;
        if (modelView->shaderView) modelView->shaderView->SetFurMaterialLOD(level);
    }
};

static bool HasReducedVariants(LODType type)
{
    // Relies on the order of the enum: the types from `MainPlayer` to `UIAvatar` count, both ends
    // included.
    return type >= LODType::MainPlayer && type <= LODType::UIAvatar;
}

static float DistanceFactor(float radius)
{
    // Up to the default radius of 1 the factor is 1. Radius 3 gives an extra of 2 and 5 / (4 + 5)
    // = 0.56, so a model at distance 18 is treated as if at 10. The floor of 0.05 is reached at a
    // radius of about 10.7.
    const float extra = std::max(radius - EntityLodManager::defaultModelRadius, 0.0f);
    return std::max(5 / (extra * extra + 5), 0.05f);
}

bool EntityLodManager::Thresholds::Keep(LODLevel level, float distance) const
{
    // With thresholds 6 and 20, level 0 stays below 6.1, level 1 between 5.9 and 20.1, and level 2
    // above 19.9. Other levels are never kept, so `Choose` picks a new one.
    switch (level) {
        case LODLevel0: return distance < lod1 + Hysteresis;
        case LODLevel1: return distance > lod1 - Hysteresis && distance < lod2 + Hysteresis;
        case LODLevel2: return distance > lod2 - Hysteresis;
        default: return false;
    }
}

LODLevel EntityLodManager::Thresholds::Choose(LODLevel current, float distance) const
{
    // The current level goes first, so at 6.05 with a threshold of 6 both level 0 and level 1
    // stay. Where `lod2` is left at infinity, as for weapons, level 2 is never chosen.
    if (Keep(current, distance)) return current;
    if (distance <= lod1) return LODLevel0;
    return distance >= lod2 ? LODLevel2 : LODLevel1;
}

EntityLodManager::Thresholds EntityLodManager::Thresholds::Raised(float leastLod2) const
{
    // Thresholds grow by half, but at least to a minimum. With 12 as `leastLod2`, {6, 20} becomes
    // {9, 30} and {0, 15} becomes {8, 22.5}.
    return {std::max(lod1 * highLodModeDisFactor, highLodModeDisMinLod1), std::max(lod2 * highLodModeDisFactor, leastLod2)};
}

void EntityLodManager::Init()
{
    // A cutscene or a close shot may have been cut off by a restart.
    isLodActive = true;
    cacheLodActive = isHighLodMode = isNearMode = false;

    if (AppFacade::cameraManager) AppFacade::cameraManager->cameraJumpEvent.Add(this, &EntityLodManager::ForceUpdate);
    if (AppFacade::qualityManager)
        AppFacade::qualityManager->charLodRefreshEvent.Add(this, &EntityLodManager::RefreshLodSettings);
}

void EntityLodManager::Destroy()
{
    // Takes back the subscriptions of `Init`, so that a later event doesn't reach a manager that
    // has shut down.
    if (AppFacade::cameraManager) AppFacade::cameraManager->cameraJumpEvent.Remove(this);
    if (AppFacade::qualityManager) AppFacade::qualityManager->charLodRefreshEvent.Remove(this);
}

void EntityLodManager::RefreshLodSettings()
{
    if (!AppFacade::qualityManager) return;
    const Quality::SetCharacterMeshTex& quality = AppFacade::qualityManager->settings().charMeshTex;
    mainPlayerDistances = {.body = {quality.mainPlayerLod1Distance, quality.mainPlayerLod2Distance},
                           .rideFly = {quality.mainPlayerRideFlyLOD1Distance, quality.mainPlayerRideFlyLOD2Distance},
                           .weapon = {quality.mainPlayerWeaponLOD1Distance},
                           .decoration = {quality.mainPlayerDecorationLOD1Distance}};
    otherPlayerDistances = {.body = {quality.otherPlayerLod1Distance, quality.otherPlayerLod2Distance},
                            .rideFly = {quality.rideFlyLOD1Distance, quality.rideFlyLOD2Distance},
                            .weapon = {quality.weaponLOD1Distance},
                            .decoration = {quality.decorationLOD1Distance}};
    // Copied after the other players' values are set, since NPCs share all of them except the body
    // distances.
    npcDistances = otherPlayerDistances;
    npcDistances.body = {quality.specialNpcLod1Distance, quality.specialNpcLod2Distance};
    decorationCullDis = quality.decorationCullDistance;
    furDistances = {quality.furShaderLOD1Distance, quality.furShaderLOD2Distance};
    furLod0MaxCount = quality.furShaderLod0MaxCount;
    nearModeHDHair = quality.UIAvatarHDHair;
}

void EntityLodManager::LoadLodSettings()
{
    settings = AppFacade::resManager->LoadAsset<LODSettings>(lodSettingsPath, LoadSessionKey::InvalidKey);
}

bool EntityLodManager::CheckLODActive(LODType type, std::string_view assetName) const
{
    if (!settings) return false;
    // The HD variant has its own list and is not used in the lite version.
    if (type == LODType::HDLod) return !Update::DzUtil::IsLiteVersion() && settings->HasHDLod(assetName);
    return HasReducedVariants(type) && settings->HasLod(assetName);
}

bool EntityLodManager::CheckItemLODActive(LODType type, int accessory, std::string_view assetName) const
{
    return settings && HasReducedVariants(type) && settings->HasItemLod(accessory, assetName);
}

std::string EntityLodManager::GetLODAssetName(LODType type, std::string_view assetName) const
{
    // An asset without a variant keeps its plain name, so the result can be loaded either way.
    if (!CheckLODActive(type, assetName)) return std::string(assetName);
    return std::string(assetName) + (type == LODType::HDLod ? "_lodhd" : "_lod");
}

std::string EntityLodManager::GetLODAssetName(LODType type, bool loadInCharacter, int accessory, std::string_view assetName) const
{
    // Accessory 0 loaded in a character goes by the general variant list and may get `_lodhd`. The
    // rest goes by the item list, which knows only `_lod`.
    if (accessory == 0 && loadInCharacter) return GetLODAssetName(type, assetName);
    return std::string(assetName) + (CheckItemLODActive(type, accessory, assetName) ? "_lod" : "");
}

const LODSettings::ColliderMesh* EntityLodManager::GetColliderMesh(std::string_view assetName) const
{
    return settings ? settings->GetColliderMesh(assetName) : nullptr;
}

float EntityLodManager::GetBodyRadius(std::string_view assetName) const
{
    // The 0 returned without settings is harmless as a model radius: `DistanceFactor` gives 1 for
    // it, as for the default radius.
    return settings ? settings->GetBodyRadius(assetName) : 0;
}

void EntityLodManager::RegisterEntity(ModelView* modelView, LODType lodType)
{
    // A second registration is ignored, so the model keeps the type it first came with.
    if (!modelView || Find(modelView)) return;
    const Held<EntityLod> entity = Make<EntityLod>();
    entity->modelView = modelView;
    entity->lodType = lodType;
    // A random bucket spreads the models over the frames, even if many register together.
    entity->bucket = Random::Range(0, TOTAL_BUCKET_COUNT);
    entities.Add(modelView->Id(), entity);
    // Sets the first levels now instead of at the next turn of the bucket.
    UpdateEntityLod(*entity, {});
}

void EntityLodManager::UnregisterEntity(const ModelView* modelView)
{
    if (modelView) Remove(modelView->Id());
}

void EntityLodManager::Remove(int modelId)
{
    // The fur place is freed first, while the map can still give the entity to search for. Working
    // by id also covers models that no longer exist.
    std::erase(furLod0Entities, entities.Get(modelId));
    entities.Remove(modelId);
}

Held<EntityLodManager::EntityLod> EntityLodManager::Find(const ModelView* modelView) const
{
    return modelView ? entities.Get(modelView->Id()) : nullptr;
}

void EntityLodManager::RefreshEntityLod(const ModelView* modelView, bool syncLoad)
{
    if (const Held<EntityLod> entity = Find(modelView)) UpdateEntityLod(*entity, {.syncLoad = syncLoad});
}

void EntityLodManager::SetModelRadius(const ModelView* modelView, float radius)
{
    // Only the factor changes here; the levels follow at the next visit.
    if (const Held<EntityLod> entity = Find(modelView)) entity->bodyRadiusDist = DistanceFactor(radius);
}

void EntityLodManager::SetRideFlyRadius(const ModelView* modelView, float radius)
{
    if (const Held<EntityLod> entity = Find(modelView)) entity->rideflyRadiusDist = DistanceFactor(radius);
}

bool EntityLodManager::GetDecorationCulled(const ModelView* modelView) const
{
    const Held<EntityLod> entity = Find(modelView);
    return entity && entity->isDecorationCulled;
}

void EntityLodManager::SetNearMode(ModelView* modelView, bool on)
{
    // Set before the refresh, which reads it. Leaving the mode makes no refresh here, so the
    // levels follow with the regular visits.
    isNearMode = on;
    if (!modelView) return;
    if (on) RefreshEntityLod(modelView, true);
    // Switching off ignores the setting, so that HD hair switched on earlier doesn't stay when the
    // setting has changed since.
    if (!on || nearModeHDHair) modelView->SetHairForceLodHD(on);
}

void EntityLodManager::EnterLodActive(bool islodactive)
{
    cacheLodActive = std::exchange(isLodActive, islodactive);
}

void EntityLodManager::CommonUpdate()
{
    // A frame of 1/30 s gives 6.67, rounded up to 7 buckets. From 0.1 s on, the cap of 20 holds,
    // so at very low frame rates a full round takes more than half a second.
    const int due = Mathx::CeilToInt(deltaTime() / updateInterval * TOTAL_BUCKET_COUNT);
    UpdateAllEntityLod(std::clamp(due, 0, COMMON_UPDATE_MAX_BUCKET), {});
}

void EntityLodManager::ForceUpdate()
{
    updateBucketStart = 0;
    UpdateAllEntityLod(TOTAL_BUCKET_COUNT, {.syncLoad = true, .discardBack = true, .range = CameraJumpRange});
}

void EntityLodManager::UpdateAllEntityLod(int bucketCount, const Pass& pass)
{
    const int first = std::exchange(updateBucketStart, (updateBucketStart + bucketCount) % TOTAL_BUCKET_COUNT);
    for (const auto& [modelId, entity] : entities) {
        // Counts from `first` around the ring. With `first` 95 and 10 buckets, bucket 3 gives 8
        // and is visited, while bucket 5 gives 10 and is left out.
        if ((entity->bucket - first + TOTAL_BUCKET_COUNT) % TOTAL_BUCKET_COUNT >= bucketCount) continue;
        if (entity->modelView)
            UpdateEntityLod(*entity, pass);
        else
            Remove(modelId);
    }
}

void EntityLodManager::UpdateEntityLod(EntityLod& entity, const Pass& pass)
{
    const LODType type = entity.lodType;
    if (type == LODType::MainPlayer && GameManager::currentSceneName.find(FixedDetailScene) != std::string::npos) return;
    // These types don't depend on distance; only newly arrived fur needs its level set.
    if (type == LODType::UIAvatar || type == LODType::HDLod) return RefreshFurMaterialHDLod(entity);
    if (type == LODType::NoLod || !MeasureDistance(entity, pass)) return;

    UpdateEntityModelLod(entity, pass.syncLoad);
    if (!entity.modelView) return;  // a synchronous load runs scripts, which may destroy it
    UpdateDecorationCull(entity);
    UpdateFurMaterialLod(entity);
    // Comes last, so that loads queued by the steps above are run as well.
    if (pass.syncLoad) entity.modelView->ImmediatelyRunAllLoadTask();
}

/// False for a model that the pass leaves out. Without a camera the last distance stays.
bool EntityLodManager::MeasureDistance(EntityLod& entity, const Pass& pass)
{
    const Ref<Camera> camera = CameraManager::worldCamera();
    if (!camera) return true;

    const ModelView& model = *entity.modelView;
    const bool hasSkeleton = model.skeletonView && model.skeletonView->skeletonRoot;
    // The model root stands in while there is no skeleton root.
    const Ref<Transform> root = hasSkeleton ? model.skeletonView->skeletonRoot : model.modelRoot;
    if (!root) return false;

    const Vector3 offset = root->position() - camera->transform().position();
    // Stored before the checks below, so a model that this pass leaves out still has a fresh
    // distance for the contest over fur places.
    entity.disToCamera = offset.Length();
    if (entity.disToCamera > pass.range) return false;
    // A negative product means that the model lies behind the plane through the camera.
    return !(pass.discardBack && entity.disToCamera > TooNearToBeBehind &&
             Vector3::Dot(offset, camera->transform().forward()) < 0);
}

EntityLodManager::Distances EntityLodManager::DistancesOf(LODType type) const
{
    // A copy, so raising it for the high-detail mode leaves the stored distances as they are.
    // Types other than main player and NPC use the distances of other players.
    Distances distances = type == LODType::MainPlayer ? mainPlayerDistances
                          : type == LODType::Npc      ? npcDistances
                                                      : otherPlayerDistances;
    if (isHighLodMode) {
        distances.body = distances.body.Raised(highLodModeDisMinLod2);
        distances.rideFly = distances.rideFly.Raised(highLodModeDisMinLod1);
    }
    return distances;
}

void EntityLodManager::UpdateEntityModelLod(EntityLod& entity, bool syncLoad)
{
    const auto update = [&](LODLevel& level, Thresholds thresholds, float distance, void (LODView::*tell)(LODLevel, bool)) {
        const LODLevel chosen = isLodActive ? thresholds.Choose(level, distance) : LODLevel0;
        // The level is stored before the model is told, so a nested update during a synchronous
        // load doesn't report it again. The view is checked each time, because an earlier report
        // may have destroyed it.
        if (std::exchange(level, chosen) != chosen && entity.modelView) (*entity.modelView->lodView.*tell)(chosen, syncLoad);
    };
    const Distances from = DistancesOf(entity.lodType);
    // A distance of 0 would not always do: with a first threshold of 0, level 1 is kept above
    // -0.1. An unscaled -1 lies below that and gives level 0.
    const float distance = isNearMode && entity.lodType == LODType::MainPlayer ? -1 : entity.disToCamera;
    update(entity.lodLevel, from.body, distance * entity.bodyRadiusDist, &LODView::OnLODChanged);
    update(entity.rideflyLodLevel, from.rideFly, distance * entity.rideflyRadiusDist, &LODView::OnRideFlyLODChanged);
    update(entity.weaponLodLevel, from.weapon, distance, &LODView::OnWeaponLODChanged);
    update(entity.decorationLodLevel, from.decoration, distance, &LODView::OnDecorationLODChanged);
}

void EntityLodManager::UpdateDecorationCull(EntityLod& entity)
{
    // The main player's decorations are never culled. Turning the levels off shows culled ones
    // again at the next visit.
    const bool mayCull = isLodActive && (entity.lodType == LODType::OtherPlayer || entity.lodType == LODType::Npc);
    const bool culled = mayCull && entity.BodyDistance() >= decorationCullDis;
    if (culled == entity.isDecorationCulled) return;
    entity.modelView->lodView->decorationCulled = culled;
    entity.modelView->SetDecorationCulled(culled);
    entity.isDecorationCulled = culled;
}

void EntityLodManager::UpdateFurMaterialLod(EntityLod& entity)
{
    const bool hasFur = entity.HasFurNow();
    const bool furChanged = std::exchange(entity.hasFurRenderer, hasFur) != hasFur;
    // Lost fur gives up its place at once, so that another model can take it.
    if (furChanged && !hasFur) {
        std::erase(furLod0Entities, &entity);
        return;
    }
    if (furChanged) entity.furLodLevel = LODLevel0;

    LODLevel level = entity.furLodLevel;
    // While levels are off, level 0 is set without taking a place. Distance alone would let such a
    // model keep it afterwards, so it has to compete here.
    const bool isOverBudget = hasFur && level == LODLevel0 && !HasFurLod0(entity);  // after a time without levels
    if (!isLodActive)
        level = LODLevel0;
    else if (furChanged || isOverBudget || !furDistances.Keep(level, entity.BodyDistance()))
        level = ChooseFurLevel(entity);
    if (furChanged || level != entity.furLodLevel) entity.SetFurLevel(level);  // new fur comes with the level of the last
}

void EntityLodManager::RefreshFurMaterialHDLod(EntityLod& entity)
{
    const bool hasFur = entity.HasFurNow();
    // Sets full detail without taking one of the limited places.
    if (std::exchange(entity.hasFurRenderer, hasFur) != hasFur && hasFur) entity.SetFurLevel(LODLevel0);
}

LODLevel EntityLodManager::ChooseFurLevel(EntityLod& entity)
{
    const float distance = entity.BodyDistance();
    if (distance < furDistances.lod1) return TryAddFurLod0(entity) ? LODLevel0 : LODLevel1;
    // Beyond the first threshold the place is given up, whichever of the two lower levels follows.
    std::erase(furLod0Entities, &entity);
    return distance < furDistances.lod2 ? LODLevel1 : LODLevel2;
}

bool EntityLodManager::HasFurLod0(const EntityLod& entity) const
{
    return std::ranges::any_of(furLod0Entities, [&](const Held<EntityLod>& holder) { return holder == &entity; });
}

/// A model without fur may take a free slot, but displaces no other.
bool EntityLodManager::TryAddFurLod0(EntityLod& entity)
{
    if (furLod0MaxCount < 1) return false;
    // Asked before the count, since a holder would otherwise be entered twice or have to displace
    // another.
    if (HasFurLod0(entity)) return true;
    const bool isFull = std::ssize(furLod0Entities) >= furLod0MaxCount;
    // The fur test must stand before `TryFreeFurLod0`, which already takes the place away when it
    // succeeds.
    if (isFull && !(entity.hasFurRenderer && TryFreeFurLod0(entity.BodyDistance()))) return false;
    furLod0Entities.emplace_back(&entity);
    return true;
}

/// Takes the slot from a holder without fur, or else from the farthest if that is clearly farther than `distance`.
bool EntityLodManager::TryFreeFurLod0(float distance)
{
    // A holder without fur loses nothing visible, so it goes first and needs no new level.
    auto loser = std::ranges::find_if(furLod0Entities, [](const Held<EntityLod>& holder) { return !holder->HasFurNow(); });
    if (loser == furLod0Entities.end()) {
        // The list can't be empty here: the caller comes only when it is full and at least one
        // place is allowed.
        loser =
            std::ranges::max_element(furLod0Entities, {}, [](const Held<EntityLod>& holder) { return holder->BodyDistance(); });
        // For a newcomer at 7, a holder at 7.4 stays and one at 7.6 drops to level 1 at once. The
        // margin keeps two models at similar distances from trading the place back and forth.
        if ((*loser)->BodyDistance() <= distance + FurTakeoverMargin) return false;
        (*loser)->SetFurLevel(LODLevel1);
    }
    furLod0Entities.erase(loser);
    return true;
}

void EntityLodManager::Describe(TypeBuilder<EntityLodManager>& t)
{
    t.Name("Draxen.Manager.EntityLodManager").Base<DZ::Core::BaseManager>();
    // The mode switches are published by name, so they can be called without this class's header.
    t.Method("EnterHighLODMode", &EntityLodManager::EnterHighLODMode);
    t.Method("ExitHighLODMode", &EntityLodManager::ExitHighLODMode);
    t.Method("EnterLodActive", &EntityLodManager::EnterLodActive);
    t.Method("ExitLodActive", &EntityLodManager::ExitLodActive);
}

static const Registered<EntityLodManager> registered;

}
