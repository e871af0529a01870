/*
 * Carries one variant of a placed asset from request to visible instance and back. The loader's
 * callbacks move its state and report the outcome to the owning asset, which then calls InitTarget
 * to gather the renderers and RefreshRenderState to set them for a shader level. That order
 * matters, as the refresh returns at once while the renderer list is empty. OnDestroy takes the
 * instance down again and leaves the variant ready for another load.
 */
#include "world/streaming/asset_lod.h"

#include "app/app_facade.h"
#include "character/instancing/anim_instancing_mgr.h"
#include "core/game_log.h"
#include "host/particles/wind.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "render/environment/trees/speed_tree_wind_manager.h"
#include "render/shader_values.h"
#include "render/shadows/shadow_manager.h"
#include "world/lightmaps/lightmap_utils.h"
#include "world/streaming/asset_object.h"
#include "world/streaming/crossfade_manager.h"
#include "world/streaming/fsm_system.h"
#include "world/streaming/material_group.h"
#include "world/streaming/stream_manager.h"
#include "world/streaming/stream_utils.h"

namespace Draxen::JobStream
{

using enum AsyncState;
using Gazon::SpeedTreeWindManager;
using Stream::StreamConst;

static std::string_view NameOf(AsyncState state)
{
    constexpr std::array names{"AS_INIT", "AS_LOAD_ASSET", "AS_INSTANTIATE", "AS_DONE", "AS_CANCELED"};
    return names.at(static_cast<size_t>(state));
}

static bool AreCrowdsInstanced()
{
    return AppFacade::animInstancingManager && AppFacade::animInstancingManager->IsUseInstancing();
}

AssetLod::AssetLod(AssetObject& owner, int level, int assetId) : IAsyncHandler(assetId), assetObj(owner), level(level) {}

AssetLod::~AssetLod() = default;

void AssetLod::Enter(AsyncState next)
{
    // The state being left goes to the front and the oldest of the ten drops out, so the error
    // text in OnInstantiateDone reads backwards in time.
    std::shift_right(lastState.begin(), lastState.end(), 1);
    lastState.front() = std::exchange(asyncState, next);
}

std::string AssetLod::LastStateStr() const
{
    std::string text;
    for (const AsyncState state : lastState) text.append(NameOf(state)).append(", ");
    return text;
}

void AssetLod::OnAssetLoadStart()
{
    loadId = 0;
    Enter(AS_LOAD_ASSET);
}

void AssetLod::OnAssetLoadDone(GameObject*)
{
    loadId = asyncId = 0;
    // Set before the copy is requested, because a copy delivered within that request is accepted
    // only in this state.
    Enter(AS_INSTANTIATE);
}

void AssetLod::OnAssetLoadFailed(GameObject*)
{
    // Back to the start state first, since a load is accepted only from there or after a cancel.
    Enter(AS_INIT);
    assetObj.OnAssetAsyncFailed(*this);
}

void AssetLod::OnInstantiateStart(int instId)
{
    asyncId = instId;
    Enter(AS_INSTANTIATE);
}

void AssetLod::OnInstantiateDone(GameObject* instance)
{
    if (target && target.Get() != instance) {
        if (AppFacade::jobStreamManager->enableDupplicateError) {
            GameLog::Error("onInstantiate errror, dupplicate!!! {0}  {1}  {2}  {3}  {4}  {5}", target->name, asyncId, loadId,
                           NameOf(assetObj.state()), NameOf(asyncState), LastStateStr());
        }
        DestroyLater(target.Get());
    }
    // The new instance has had no level applied, so the old number must not make
    // RefreshRenderState skip it.
    shaderLv = StreamConst::INVALID_SHADER_LV;
    target = instance;
    asyncId = 0;
    Enter(AS_DONE);
    assetObj.OnAssetAsyncDone(*this);
}

void AssetLod::OnInstantiateFailed(GameObject* instance)
{
    asyncId = 0;
    target = instance;
    Enter(AS_INIT);
    assetObj.OnAssetAsyncFailed(*this);
}

void AssetLod::OnCanceled()
{
    loadId = asyncId = 0;
    target = nullptr;
    Enter(AS_CANCELED);
    assetObj.OnAssetAsyncCanceled();
}

bool AssetLod::IsCrowd() const
{
    return !assetObj.meta.animInsName.empty();
}

bool AssetLod::NameContains(std::string_view text) const
{
    return target && target->NameContains(text);
}

uint32_t AssetLod::GetMeshRenderId(int index) const
{
    // For object 5, level 1 and renderer 3 this gives 327680 + 4096 + 3 = 331779. An index of 4096
    // or more would run into the level's bits.
    return static_cast<uint32_t>(assetObj.id) << 16 | static_cast<uint32_t>(level) << 12 | static_cast<uint32_t>(index);
}

void AssetLod::InitTarget()
{
    if (!target) return;
    const Stream::AssetInfo& meta = assetObj.meta;
    std::vector<Ref<Renderer>> renderers;
    target->Collect(renderers, true);
    renders_.clear();
    for (size_t i = 0; i < renderers.size(); ++i) {
        Renderer& renderer = *renderers[i];
        // The plant flags pair with the renderers by position in the collected list, and renderers
        // past the end of the flags count as no plants.
        const bool isPlant = i < meta.plant.size() && meta.plant[i];
        renders_.push_back(Make<IRender>(&renderer, renderer.receiveShadows && !isPlant));
        RegisterTree(renderer);
        LightmapUtils::SetupLightmapParameters(*this, static_cast<int>(i));
        if (meta.terrain) renderer.shadingRate = ShadingRate::TwoByOne;
    }
    if (IsCrowd() && AreCrowdsInstanced()) {
        instancingItem = Make<AnimationInstancing::AnimInstancingItem>();
        instancingItem->Init(*target, meta.animInsName, {});
    }
}

/// All trees of a material sway by one wind, written into that material.
void AssetLod::RegisterTree(Renderer& renderer)
{
    const Ref<SwayingTree> tree = renderer.gameObject().GetComponent<SwayingTree>();
    if (!tree) return;
    const Held<Stream::MaterialGroup> group = Stream::MaterialGroup::Get(renderer.sharedMaterial().Get());
    // Only a registration that returned true is remembered, so DestroyRenders unregisters exactly
    // those.
    if (SpeedTreeWindManager::RegisterAutoUpdate(tree->wind.Get(), group.Get())) registeredTrees.emplace_back(tree->wind, group);
    DestroyLater(tree.Get());
    renderer.SetPropertyBlock(nullptr);
}

void AssetLod::OnDestroy()
{
    // The fade ends while the renderers still exist, and its callback is dropped so that the owner
    // hears nothing of a fade cut short.
    InterruptCrossFade();
    DestroyRenders();
    DestroyLater(std::exchange(target, nullptr).Get());
    asyncState = AS_INIT;
}

void AssetLod::DestroyRenders()
{
    if (instancingItem) std::exchange(instancingItem, nullptr)->Unregister();
    for (const auto& [wind, group] : registeredTrees) SpeedTreeWindManager::UnregisterAutoUpdate(wind.Get(), group.Get());
    registeredTrees.clear();
    // The lightmap id is worked out from the position in the list, so the unloading has to come
    // before the list is cleared.
    for (int i = 0; i < std::ssize(renders_); ++i)
        LightmapUtils::UnloadLightmap(renders_[static_cast<size_t>(i)].Get(), LightmapUtils::GetLightmapId(*this, i));
    renders_.clear();
}

void AssetLod::SetVisible(bool visible)
{
    for (const Held<IRender>& render : renders_) {
        if (render->target) render->target->LeaveOut(Renderer::Covered, !visible);
    }
}

void AssetLod::RefreshRenderState(int shaderLevel)
{
    // An empty variant returns before the level is stored, so the same level still takes effect
    // once there are renderers.
    if (shaderLevel == shaderLv || IsEmpty()) return;
    shaderLv = shaderLevel;
    for (int i = 0; i < std::ssize(renders_); ++i) {
        Renderer* renderer = renders_[static_cast<size_t>(i)]->target.Get();
        if (!renderer) continue;
        StreamUtils::SetStreamRenderId(*renderer, GetMeshRenderId(i));
        SwitchKeyword(*renderer, "_LOD2", shaderLv >= 2);
        renderer->shadowCastingMode = ShadowCasting::Off;
        RefreshLightmap(i);
    }
    if (!instancingItem) return;
    // Saved and put back around the refresh, so that the crowd item keeps its skinning data.
    const auto clock = instancingItem->GetGPUSKinData();
    instancingItem->RefreshRenderState(assetObj.meta.animInsName);
    instancingItem->SetGPUSKinData(clock);
}

void AssetLod::RefreshLightmap(int index)
{
    IRender& render = *renders_[static_cast<size_t>(index)];
    const int lightmapId = LightmapUtils::GetLightmapId(*this, index);
    render.SetReceiveShadows(EnableReceiveShadow());
    if (EnableLightmap())
        LightmapUtils::LoadAndApplyLightmap(&render, lightmapId);
    else
        LightmapUtils::UnloadLightmap(&render, lightmapId);
    LightmapUtils::SetupLightmapParameters(*this, index);
}

bool AssetLod::EnableLightmap() const
{
    // Levels 0 and 1 keep the lightmap; terrain, or an asset with the terrain shader, keeps it at
    // any level.
    return shaderLv <= 1 || assetObj.meta.terrain || assetObj.meta.terrainShader;
}

bool AssetLod::EnableReceiveShadow() const
{
    return shaderLv == 0 && !Manager::ShadowManager::GetUseShadowMapDecalPlane();
}

void AssetLod::OnLightmapSetChanged()
{
    // Passes the old level while the field turns invalid: at level 1 the call gets 1, finds a
    // different value stored and applies everything again.
    if (!IsEmpty()) RefreshRenderState(std::exchange(shaderLv, StreamConst::INVALID_SHADER_LV));
}

void AssetLod::RefreshShadowQuality()
{
    for (const Held<IRender>& render : renders_) render->SetReceiveShadows(EnableReceiveShadow());
}

void AssetLod::StartCrossFade(bool fadeIn, Callback<void()> done)
{
    CrossFadeUtils::StartCrossFade(this, fadeIn);
    crossFadeFinishAction = std::move(done);
}

void AssetLod::InterruptCrossFade()
{
    CrossFadeUtils::FinishCrossFade(this);
    crossFadeFinishAction = nullptr;
}

void AssetLod::FinishCrossFade()
{
    CrossFadeUtils::FinishCrossFade(this);
    // The field is emptied before the call, since the owner's reaction may start or interrupt
    // another fade on this variant. AsyncToLoadedCrossFade gives a null callback to the variant
    // that does not report.
    std::exchange(crossFadeFinishAction, nullptr)();
}

}
