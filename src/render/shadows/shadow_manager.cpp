/*
 * Decides which registered models get a real-time shadow, a blob or nothing, and creates the
 * receivers that show them. Each late update refreshes the globals, runs the selection, and then
 * updates the receivers, all working on the same per-model data. Quality settings come in through
 * an event, are copied into fields, and are pushed from there to two shared materials. Receivers
 * are created under a per-frame budget, so a model may wait several passes for its shadow.
 */
#include "render/shadows/shadow_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/const/res_const.h"
#include "app/game_manager.h"
#include "character/lighting/character_shadow_data.h"
#include "entities/managers/instance_sort_manager.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/quality_settings.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "movement/freewalk/free_walk_manager.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/quality/quality_manager.h"
#include "render/shader_values.h"
#include "render/shared_assets.h"
#include "world/streaming/stream_manager.h"

namespace Draxen::Manager
{

using enum ShadowReceiverType;

std::vector<const Type*> ShadowManager::GetDeps()
{
    return {&typeOf<LightSystem::LightManager>, &typeOf<Quality::QualityManager>, &typeOf<GameManager>,
            &typeOf<JobStream::StreamManager>,  &typeOf<InstanceSortManager>,     &typeOf<ResourcesManager>};
}

// Only subscribes; the defaults in the header hold until UpdateShadowQuality first runs. Destroy
// removes the subscription by the same key, this.
void ShadowManager::Init()
{
    if (AppFacade::qualityManager)
        AppFacade::qualityManager->onShadowQualiyChanged.Add(this, &ShadowManager::UpdateShadowQuality);
}

void ShadowManager::Destroy()
{
    if (AppFacade::qualityManager) AppFacade::qualityManager->onShadowQualiyChanged.Remove(this);
    DestroyCharacterCustomShadow();
    DestroyOwned(shadowMapReceiverParent);

    // Allows again what scripts have forbidden: the next session's expect it.
    isForbidUseShadowMapPlane = false;
    // The loaded materials are static and outlive this manager, so the keyword has to be set back
    // on them as well as the field.
    SetShadowMapDecalNormalClip(true);
    DisableSoftShadow(false);
}

void ShadowManager::CommonLateUpdate()
{
    // Has to come before the selection, which spends this budget on new receivers.
    curInitShadowCount = 0;
    if (!models.IsEmpty()) {
        UpdateShadowGlobal();
        UpdateShadowState();
        UpdateShadowReceiver();
    }
    UpdateCustomShadow();
}

// ---- Models

void ShadowManager::RegisteShadowModel(int instanceId, Transform* root, Callback<void(bool)> setShadowCasting)
{
    // Adds the model if the id is new. Registering a known id again replaces its root and callback
    // but keeps its renderers and receivers.
    ShadowReceiverData& model = models[instanceId];
    model.shadowParent = root;
    model.shadowCastingChangeCallBack = std::move(setShadowCasting);
}

void ShadowManager::UnregisteShadowModel(int instanceId)
{
    // Without this test the index operator below would add an entry for an unknown id.
    if (!models.Contains(instanceId)) return;
    ShadowReceiverData model = std::move(models[instanceId]);
    models.Remove(instanceId);
    model.blob.Destroy();
    model.box.Destroy();
}

void ShadowManager::ClearAllCache()
{
    for (auto& [id, model] : models) RemoveShadows(model);
    models.Clear();
}

void ShadowManager::AddModelRenderer(int instanceId, Renderer* renderer)
{
    ShadowReceiverData* const model = models.Find(instanceId);
    if (!model || !renderer) return;
    // A renderer is listed once however often it is added.
    if (std::ranges::count(model->rendererList, Ref<Renderer>(renderer)) == 0) model->rendererList.push_back(renderer);
    model->UpdateModelValid();
}

void ShadowManager::RemoveModelRenderer(int instanceId, Renderer* renderer)
{
    ShadowReceiverData* const model = models.Find(instanceId);
    if (!model || !renderer) return;
    std::erase(model->rendererList, Ref<Renderer>(renderer));
    model->UpdateModelValid();
}

void ShadowManager::SetModelRadius(int instanceId, float radius)
{
    ShadowReceiverData* const model = models.Find(instanceId);
    if (!model) return;
    model->entityRadius = radius;
    model->ResetRootMove();  // also below somebody who grows where he stands
    model->UpdateModelValid();
}

void ShadowManager::SetShadowStrength(int instanceId, float strength)
{
    ShadowReceiverData* const model = models.Find(instanceId);
    if (!model) return;
    model->shadowStrength = strength;
    model->UpdateShadowStrength();
}

// The member pointer picks which permission to change, so one body serves both public setters.
// Allowing only sets the flag, and the next selection pass acts on it; forbidding takes effect at
// once.
void ShadowManager::Allow(int instanceId, bool ShadowReceiverData::* shadow, bool enable)
{
    ShadowReceiverData* const model = models.Find(instanceId);
    if (!model) return;
    model->*shadow = enable;
    if (!enable) model->DisableShadowReceiver();
}

// Without forceSync the shadow comes with a later selection pass. With it, the receiver is made
// now and does not count against the frame's budget.
void ShadowManager::SetForceRealTimeShadow(int instanceId, bool enable, bool forceSync)
{
    ShadowReceiverData* const model = models.Find(instanceId);
    if (!model) return;
    model->forceRealTimeShadow = enable;
    if (!enable)
        model->DisableShadowReceiver();
    else if (forceSync)
        GiveRealTimeShadow(*model, true);
}

// ---- Settings

void ShadowManager::UpdateShadowQuality()
{
    using Quality::LowShadowQuality;
    const Ref<Quality::QualityManager> quality = AppFacade::qualityManager;
    if (!quality) return;
    isDepthDecal = quality->GetLowShadowQuality() == LowShadowQuality::DEPTH_DECAL;
    enableLowShadowPlane = quality->GetLowShadowQuality() != LowShadowQuality::NO;
    shadowMapDecalLevel = quality->GetShadowMapDecalSoftShadowLevel();
    shadowLimit = quality->GetEntityShadowLimit();
    shadowMapDecalMaxSoftness = quality->GetShadowMapDecalMaxSoftness();
    shadowMapDecalMinSoftness = quality->GetShadowMapDecalMinSoftness();
    entityLengthMul = quality->GetShadowMapDecalLengthMul();
    entityLengthOtherMul = quality->GetShadowMapDecalLengthOtherMul();

    // The shadow map plane needs the quality setting, the game config and the absence of both free
    // walk mode and a ban by script.
    const bool usePlane = quality->GetUseShadowMapDecalPlane() && AppFacade::gameManager &&
                          AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_SHADOW_MAP_DECAL) &&
                          !FreeWalk::FreeWalkManager::FREE_WALK_MODE && !isForbidUseShadowMapPlane;
    // Refreshes the scenery only when the answer has changed. The new value is stored first, so
    // GetUseShadowMapDecalPlane already returns it during the refresh.
    if (std::exchange(isUseShadowMapPlane, usePlane) != usePlane && AppFacade::jobStreamManager)
        AppFacade::jobStreamManager->RefreshAssetShadowReceiver();
    UpdateMaterial();
    // A blob of another kind lies at another height.
    for (auto& [id, model] : models) enableLowShadowPlane ? model.ResetRootMove() : model.Remove(plane);
}

void ShadowManager::SetForbidUseShadowMapPlane(bool forbid)
{
    if (std::exchange(isForbidUseShadowMapPlane, forbid) != forbid) UpdateShadowQuality();
}

bool ShadowManager::GetUseShadowMapDecalPlane()
{
    return AppFacade::shadowManager && AppFacade::shadowManager->isUseShadowMapPlane;
}

void ShadowManager::SetShadowMapDecalNormalClip(bool enable)
{
    isEnableNormalClip = enable;
    UpdateMaterial();
}

void ShadowManager::UpdateMaterial()
{
    // Either material may still be unloaded. LoadMaterial calls this method again after loading,
    // so settings made earlier are not lost.
    if (loadLowShadowMaterial) SwitchKeyword(*loadLowShadowMaterial, "_DEPTH", isDepthDecal);
    if (!loadShadowMapMaterial) return;
    SwitchKeyword(*loadShadowMapMaterial, "_NORMALCLIP_ON", isEnableNormalClip);
    // Indexed by the numeric value of the level, so the order must match that enum: 1 gives 12
    // samples and 2 gives 8. An out-of-range value, also a negative one, which turns huge in the
    // cast, leaves the material as it is.
    static constexpr float sampleCounts[] = {36, 12, 8, 4, 1};
    if (const size_t level = static_cast<size_t>(shadowMapDecalLevel); level < std::size(sampleCounts))
        loadShadowMapMaterial->SetFloat("_ShadowSampleCount"_id, sampleCounts[level]);
}

void ShadowManager::UpdateShadowMapDecalSoftness(float softness)
{
    if (loadShadowMapMaterial) loadShadowMapMaterial->SetFloat("_ShadowSoftness"_id, softness);
}

void ShadowManager::UpdateShadowDistance(float distance, bool needUpdateDecalSoftness)
{
    QualitySettings::shadowDistance = distance;
    const Ref<ShadowManager> self = AppFacade::shadowManager;
    // The distance is already applied here; only the softness needs the managers.
    if (!needUpdateDecalSoftness || !self || !AppFacade::qualityManager || !AppFacade::qualityManager->current) return;
    const auto& range = AppFacade::qualityManager->current->resolutionShadow;
    // With a range of 20 to 60, a distance of 30 gives 0.25, and softness limits of 1 and 3 then
    // give 1.5. An empty or reversed range takes the middle.
    const float share = range.shadowDistanceMax > range.shadowDistanceMin
                            ? Mathx::InverseLerp(range.shadowDistanceMin, range.shadowDistanceMax, distance)
                            : 0.5f;
    self->UpdateShadowMapDecalSoftness(Mathx::Lerp(self->shadowMapDecalMinSoftness, self->shadowMapDecalMaxSoftness, share));
}

void ShadowManager::UpdateShadowNearPlaneOffset(float offset)
{
    QualitySettings::shadowNearPlaneOffset = offset;
}

// ---- Who gets which shadow

void ShadowManager::UpdateShadowState()
{
    // Works on every third frame; in between, models keep the shadow they have.
    if (!mainLight || Time::frameCount % SHADOW_STATE_UPDATE_INTERVAL != 0 || !AppFacade::instanceSortManager) return;
    const bool shadowsOn = QualitySettings::shadows != ShadowMode::Off;
    // Forced models are served before the sorted list, so they get first call on the creation
    // budget, do not count towards shadowLimit, and are handled even when that list is empty.
    for (auto& [id, model] : models) {
        if (shadowsOn && model.isModelValid && model.forceRealTimeShadow) GiveRealTimeShadow(model, false);
    }

    shadowDistance = QualitySettings::shadowDistance;
    const auto& nearestFirst = AppFacade::instanceSortManager->GetCurSortInstanceIdList();
    if (nearestFirst.empty()) return;
    const Ref<Game::CharacterShadowData> data = GetShadowData();
    // A factor of 0.5 and a shadow distance of 40 give a reach of 20. The test below compares
    // squares, here with 400, and so needs no root.
    const float reach = (data ? data->SCENE_SHADOWMAP_FCUT : 0.5f) * shadowDistance;
    // Takes the first entry, the nearest one, as the main player.
    const float playerHeight = nearestFirst.front().position.y;
    int chosen = 0;
    for (const InstanceSortManager::SortData& entry : nearestFirst) {
        ShadowReceiverData* const model = models.Find(entry.instanceId);
        // Forced models were dealt with above, and passing them on could replace their shadow with
        // a blob.
        if (!model || model->forceRealTimeShadow) continue;
        // In horizontal mode with the player at height 5, a model at 3.9 loses its shadows, while
        // one at exactly 4 keeps its chance.
        if (!model->isModelValid || (shadowsOn && shadowHorizontalModel && playerHeight - entry.position.y > 1)) {
            RemoveShadows(*model);
        } else if (shadowsOn && chosen < shadowLimit && entry.squareDistanceToMainPlayer < reach * reach &&
                   model->enableRealTimeShadow) {
            GiveRealTimeShadow(*model, false);
            // Counts even if the budget left this model without a box for now, so a farther one
            // does not take its place.
            ++chosen;
        } else {
            // Reached by models beyond the limit or the reach, by those not allowed a real-time
            // shadow, and by the rest when shadows are off.
            GiveLowShadow(*model);
        }
    }
}

void ShadowManager::RemoveShadows(ShadowReceiverData& model)
{
    model.Remove(plane);
    model.Remove(shadowMap);
}

void ShadowManager::GiveRealTimeShadow(ShadowReceiverData& model, bool forceSync)
{
    model.Remove(plane);
    // A box that is still wanted and intact is kept, which makes repeated calls cheap.
    if (model.box && isUseShadowMapPlane && model.box.HasValidAssets()) return;
    // A box that gets this far is either no longer wanted or has lost its assets, so it goes
    // before a new one is tried.
    if (model.box) model.Remove(shadowMap);
    if (isUseShadowMapPlane) {
        TryToGetOneShadowReceiver(model, shadowMap, forceSync);
        // The budget was spent, so casting is not switched on without a box to receive it. A later
        // pass tries again.
        if (!model.box) return;
    }
    model.hasRealTimeShadow = true;
    model.SetShadowCasting(true);
}

// Whatever the outcome, the real-time shadow goes first. An intact blob that is still wanted
// stays; otherwise it is removed, and made anew only if wanted and the model still has a root.
void ShadowManager::GiveLowShadow(ShadowReceiverData& model)
{
    model.Remove(shadowMap);
    const bool isWanted = enableLowShadowPlane && model.isLowShadowEnable;
    if (model.blob && isWanted && model.blob.HasValidAssets()) return;
    model.Remove(plane);
    if (isWanted && model.shadowParent) TryToGetOneShadowReceiver(model, plane, false);
}

void ShadowManager::LoadMaterial(Ref<Material>& material, std::string_view path)
{
    // A material with the error shader is unloaded and fetched again. The exchange empties the
    // caller's reference in the same step, so the next test falls through to the load.
    if (material && material->NameContains(ERROR_SHADER_NAME)) SharedAssets::Unload(std::exchange(material, nullptr));
    if (material) return;
    material = SharedAssets::Load<Material>(path);
    // A freshly loaded material does not have the current settings yet.
    UpdateMaterial();
}

// Mesh and material are set as shared ones, not copied, so what UpdateMaterial changes shows on
// the receivers already made.
static Ref<MeshRenderer> NewReceiver(std::string_view name, Transform* parent, const Ref<Mesh>& mesh,
                                     const Ref<Material>& material)
{
    const Ref<GameObject> object = GameObject::Create(name);
    object->transform().SetParent(parent, false);
    object->AddComponent<MeshFilter>()->sharedMesh = mesh;
    const Ref<MeshRenderer> renderer = object->AddComponent<MeshRenderer>();
    renderer->SetSharedMaterial(material.Get());
    return renderer;
}

void ShadowManager::TryToGetOneShadowReceiver(ShadowReceiverData& model, ShadowReceiverType type, bool forceSync)
{
    // With a maximum of 3, the counts 0 to 3 pass and the next request returns with nothing made.
    // Callers therefore have to check for the receiver or try again in a later pass.
    if (!forceSync) {
        if (curInitShadowCount > maxInitShadowCount) return;
        ++curInitShadowCount;
    }
    model.updateCount = 0;
    model.isRendererActive = true;  // a new receiver is shown; its placement may hide it
    model.ResetRootMove();
    if (!loadShareCubeMesh) loadShareCubeMesh = SharedAssets::Load<Mesh>(ResShadowConst::CUBE_MESH);

    if (type == plane) {
        LoadMaterial(loadLowShadowMaterial, ResShadowConst::LOW_SHADOW_MATERIAL);
        // The blob hangs below the model's root and moves with it, whereas the box further down
        // goes under a common parent and has to be placed separately.
        model.blob = {NewReceiver(SHADOW_LOW_RECEIVE_NAME, model.shadowParent.Get(), loadShareCubeMesh, loadLowShadowMaterial)};
        return;
    }
    LoadMaterial(loadShadowMapMaterial, ResShadowConst::SHADOW_MAP_MATERIAL);
    // Created with the first box and shared by later ones. It is static and survives scene loads,
    // so Destroy has to release it.
    if (!shadowMapReceiverParent) {
        shadowMapReceiverParent = GameObject::Create("ShadowMapReceiverParent");
        Scenes::KeepAcrossLoads(shadowMapReceiverParent.Get());
    }
    model.box = {
        NewReceiver(SHADOW_MAP_RECEIVE_NAME, &shadowMapReceiverParent->transform(), loadShareCubeMesh, loadShadowMapMaterial)};
    // A new box has no ground found for it yet. The strength is applied after the box exists,
    // since the new renderer does not carry the model's stored value.
    model.isHitGround = false;
    model.UpdateShadowStrength();
}

// The strings are the names the methods are registered under, so renaming a method in C++ must not
// change them unless their callers change too.
void ShadowManager::Describe(TypeBuilder<ShadowManager>& t)
{
    t.Name("Draxen.Manager.ShadowManager").Base<DZ::Core::BaseManager>();
    t.Method("UnregisteShadowModel", &ShadowManager::UnregisteShadowModel);
    t.Method("SetShadowStrength", &ShadowManager::SetShadowStrength);
    t.Method("SetForceRealTimeShadow", &ShadowManager::SetForceRealTimeShadow);
    t.Method("SetForbidUseShadowMapPlane", &ShadowManager::SetForbidUseShadowMapPlane);
    t.Method("SetShadowMapDecalNormalClip", &ShadowManager::SetShadowMapDecalNormalClip);
    t.Method("UpdateShadowNearPlaneOffset", &ShadowManager::UpdateShadowNearPlaneOffset);
    t.Method("UpdateShadowDistance", &ShadowManager::UpdateShadowDistance);
    t.Method("UpdateShadowMapDecalSoftness", &ShadowManager::UpdateShadowMapDecalSoftness);
    t.Method("DisableSoftShadow", &ShadowManager::DisableSoftShadow);
    t.Method("SetNotCustomSoftShadowSampleByLevel", &ShadowManager::SetNotCustomSoftShadowSampleByLevel);
    t.Method("UpdateDefaultShadow", &ShadowManager::UpdateDefaultShadow);
}

// Nothing reads this object; constructing it at program start is its whole use.
static const Registered<ShadowManager> registered;

}
