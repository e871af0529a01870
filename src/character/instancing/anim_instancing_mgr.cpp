/*
 * Loads the scene data and the bakes on first need, keeps the registered items and drives their
 * frame. CommonLateUpdate resets the pool's counts, lets each item update itself, tests it against
 * the camera and writes the visible ones into their blocks, then draws the batches. That order
 * matters, as slots are claimed by counting up. AddInstance ties an item to its bake and blocks,
 * which the frame loop then relies on.
 */
#include "character/instancing/anim_instancing_mgr.h"

#include "app/app_facade.h"
#include "app/const/res_const.h"
#include "camera/camera_manager.h"
#include "core/engine/frustum_planes.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/device_caps.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"
#include "weather/weather_context.h"

namespace Draxen::AnimationInstancing
{

static constexpr int SessionKey = -1;
static constexpr size_t InstancingSizePerPackage = 100;
static constexpr int LargestPackage = 1 << 16;

// A failed load leaves the pointer null, so the next call tries again.
bool AnimInstancingMgr::initSizeData()
{
    if (animSizeData) return true;
    animSizeData = AppFacade::resManager->LoadAsset<AnimationSceneData>(ResAnimConst::ANIM_INSTANCING_ASSET, SessionKey);
    if (!animSizeData) return false;
    for (const SceneData& scene : animSizeData->sizeArray) {
        for (const prefabInstancingData& entry : scene.prefabInstancingArray) {
            int& capacity = instanceSizeDic[entry.prefabName + scene.sceneName];
            // Entries listed twice keep the larger count, 50 then 20 staying 50, and 100000 is cut
            // to 65536; the old capacity as lower bound also stops negative counts.
            capacity = std::clamp(entry.totalCount, capacity, LargestPackage);
        }
    }
    return true;
}

size_t AnimInstancingMgr::CapacityOf(const std::string& prefabName) const
{
    // Must join name and scene in the same order as initSizeData, or only the fallback size is
    // found.
    const auto found = instanceSizeDic.find(prefabName + AppFacade::resManager->sceneName);
    return found == instanceSizeDic.end() ? InstancingSizePerPackage : static_cast<size_t>(found->second);
}

bool AnimInstancingMgr::IsUseInstancing()
{
    // The order counts: with the switch off the asset is not loaded here, and animSizeData is read
    // only once it is there.
    return isActiveByServer && initSizeData() && animSizeData->isUsingAnimInstancing && DeviceCaps::current().instancing;
}

std::optional<prefabInstancingData> AnimInstancingMgr::FindPrefabNameBySceneAnimInstancingID(const std::string& id)
{
    if (!initSizeData() || id.empty()) return std::nullopt;
    for (const SceneData& scene : animSizeData->sizeArray) {
        if (scene.sceneName != AppFacade::resManager->sceneName) continue;
        const auto found = std::ranges::find(scene.prefabInstancingArray, id, &prefabInstancingData::prefabName);
        if (found != scene.prefabInstancingArray.end()) return *found;
    }
    return std::nullopt;
}

std::shared_ptr<const AnimationBake> AnimInstancingMgr::FindAnimationInfo(const std::string& bakePath)
{
    if (const auto found = bakes.find(bakePath); found != bakes.end()) return found->second;
    const auto file = AppFacade::resManager->LoadAsset<TextAsset>(bakePath, SessionKey);
    if (!file) return nullptr;
    // Reading ends before the map changes, so a file that throws leaves no entry behind; items
    // with the same path share one bake.
    return bakes.emplace(bakePath, std::make_shared<AnimationBake>(ReadAnimationBake(file->bytes()))).first->second;
}

void AnimInstancingMgr::AddInstance(AnimInstancingItem& item, const std::string& prefabName, const std::string& bakePath,
                                    bool withoutInstancing)
{
    initSizeData();
    // Without instancing the item joins the list only for its updates and wind changes, and the
    // pool gets nothing to draw.
    if (withoutInstancing) {
        items.emplace_back(&item);
        return;
    }
    const bool isSkinned = item.lodInfo.skinnedCount > 0;
    if (isSkinned && bakePath.empty()) return;
    const auto bake = isSkinned ? FindAnimationInfo(bakePath) : nullptr;
    if (bake) {
        item.bake = bake;
        item.gpuSkinData = {};
    }
    // A skinned item whose bake file is missing stays off the list, yet still gets its wind level
    // and FinishInit.
    if (bake || !isSkinned) {
        pool.AddMeshVertex(item.lodInfo, bake, item.curSceneData ? 1 : 4, CapacityOf(prefabName));
        items.emplace_back(&item);
    }
    item.OnWindLevelChanged(Weather::WeatherContext::windLevel, false);
    item.FinishInit();
}

void AnimInstancingMgr::ReleaseInstance(AnimInstancingItem& item)
{
    // Plain renderers follow the skinned ones in entries, so skipping skinnedCount leaves just
    // them. The item itself stays listed until RemoveInstance.
    for (const RenderEntry& entry : std::span(item.lodInfo.entries).subspan(item.lodInfo.skinnedCount)) {
        if (!entry.renderer) GameLog::Error("animInstancing: the object is null: {0}", item.goName);
    }
    pool.Release(item.lodInfo);
}

void AnimInstancingMgr::RemoveInstance(AnimInstancingItem& item)
{
    std::erase_if(items, [removed = &item](const auto& other) { return other.Get() == removed; });
}

void AnimInstancingMgr::CommonLateUpdate()
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    if (!camera) return;
    ApplyBoneMatrix(*camera, Time::deltaTime);
    pool.Render();
}

void AnimInstancingMgr::ApplyBoneMatrix(const Camera& camera, float deltaTime)
{
    Vector4 frustum[6];
    FrustumPlanes::FromCamera(camera, frustum);
    pool.ResetCounts();
    for (const auto& item : items) {
        // Comes before the culling test, so items out of view are updated too.
        item->UpdateAnimation(deltaTime, Weather::WeatherContext::windLevel);
        if (!item->IsUsingInstancing()) continue;
        const Bounds& bounds = item->lodInfo.bounds;
        const bool isInView = FrustumPlanes::Intersect(frustum, bounds.center, bounds.extents) != IntersectResult::Out;
        for (const RenderEntry& entry : item->lodInfo.entries) {
            if (!entry.block || !entry.worldTransform) continue;
            item->isVisible = isInView;
            item->UpdateVisible();
            if (isInView) item->WriteInstance(entry);
        }
    }
}

void AnimInstancingMgr::OnWindLevelChanged(WindLevel level)
{
    for (const auto& item : items) item->OnWindLevelChanged(level, false);
}

void AnimInstancingMgr::InitAllSceneData()
{
    for (const auto& item : items) item->InitSceneData();
}

void AnimInstancingMgr::OnSceneUnLoaded()
{
    pool.Clear();
    // The bake reader leaves its textures to the caller, so they are destroyed here before the map
    // lets go of them.
    for (const auto& [path, bake] : bakes) {
        for (const auto& texture : bake->boneTexture) DestroyLater(texture.Get());
    }
    bakes.clear();
    items.clear();
}

void AnimInstancingMgr::Describe(TypeBuilder<AnimInstancingMgr>& t)
{
    t.Name("Draxen.AnimationInstancing.AnimInstancingMgr").Base<DZ::Core::BaseManager>();
    t.Method("SetServerSwitch", &AnimInstancingMgr::SetServerSwitch);
}

static const Registered<AnimInstancingMgr> registered;

}
