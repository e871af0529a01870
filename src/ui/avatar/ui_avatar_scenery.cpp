/*
 * Furnishes the avatar's stage with a scene from a prefab and plays particles and animation clips
 * on its nodes. There is one scene at a time: a new load removes the former one, and
 * `scenery.generation` lets a late asynchronous arrival notice that it is out of date. Nodes are
 * looked up by name below `scenery.root`, and nothing happens when they are missing. Graphs and
 * clips outlive `UnloadStaticModel`; `DestroyUsedPlayGraph` and `UnloadUsedAnimationClip` clear
 * them separately.
 */
#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "character/animation/manager/playable_manager.h"
#include "character/appearance/npc_combine_view.h"
#include "character/model/model_nodes.h"
#include "core/engine/transform_ex.h"
#include "effects/components/scene/lightmap_loader_no_stream.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/particles/particle_system.h"
#include "host/render/camera.h"
#include "host/render/skinned_mesh_renderer.h"
#include "render/environment/clouds/cloud_render_pipeline.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"
#include "ui/avatar/avatar_helpers.h"
#include "ui/avatar/ui_avatar.h"

namespace Draxen::GUIs
{

// An empty path just removes the present scene.
void UIAvatar::LoadStaticModel(std::string_view path)
{
    UnloadStaticModel();
    if (path.empty()) return;
    if (const Ref<GameObject> prefab = SharedAssets::Load<GameObject>(path)) PlaceStaticScene(prefab);
}

void UIAvatar::LoadStaticModelAsync(std::string_view path, Callback<void()> action)
{
    UnloadStaticModel();
    if (path.empty()) return;
    // The generation is noted after `UnloadStaticModel` has raised it. If this request notes 4 and
    // another load makes it 5, the late asset is unloaded again and `action` isn't called; the
    // same goes for an avatar that is gone by then.
    const auto onArrival = [avatar = Ref<UIAvatar>(this), generation = scenery.generation, action](Ref<Object> asset) {
        const Ref<GameObject> prefab = asset.As<GameObject>();
        if (!prefab || !avatar || avatar->scenery.generation != generation) return SharedAssets::Unload(asset);
        avatar->PlaceStaticScene(prefab);
        action();
    };
    int64_t taskId = 0;
    AppFacade::resManager->LoadAssetAsync(path, TypeOf<GameObject>(), taskId, onArrival, Manager::LoadSessionKey::InvalidKey);
}

void UIAvatar::PlaceStaticScene(Ref<GameObject> prefab)
{
    // Stored before the model is tested, so that `UnloadStaticModel` can release the prefab even
    // if it was never placed.
    scenery.prefab = prefab;
    if (!model_) return;
    scenery.root = &Manager::ResourcesManager::ResInstantiate(prefab)->transform();
    Game::PlaceUnder(*scenery.root, model_.Get());
    TransformEx::ChangeLayersRecursively(*scenery.root, LayerDefine::LAYER_UI_3D_MODEL);
}

void UIAvatar::UnloadStaticModel()
{
    // Raised even when no scene is there, because a request may still be under way. The instance
    // is then destroyed before the prefab it was made from is unloaded.
    ++scenery.generation;
    DestroyNode(scenery.root);
    SharedAssets::Unload(std::exchange(scenery.prefab, nullptr));
}

void UIAvatar::ChangStaticModelLightMap(bool isNight)
{
    const auto loader = scenery.root ? scenery.root->gameObject().GetComponent<Utility::LightmapLoaderNoStream>() : nullptr;
    if (!loader) return;
    // The mode is changed while the component is off, so that it starts afresh with the new
    // lightmaps when it is switched on.
    loader->SetEnabled(false);
    loader->SetLightmapMode(isNight ? LightmapMode::Night : LightmapMode::Day);
    loader->SetEnabled(true);
}

template <class T>
std::vector<Ref<T>> UIAvatar::ComponentsOfNode(std::string_view nodeName) const
{
    const Ref<Transform> node = scenery.root ? scenery.root->Find(nodeName) : nullptr;
    // A missing scene or node gives an empty list, so callers can loop without a test.
    return node ? Game::ComponentsBelow<T>(node->gameObject(), Game::Search::Active) : std::vector<Ref<T>>();
}

void UIAvatar::PlayTargetNodeParticles(std::string_view nodeName)
{
    for (const Ref<ParticleSystem>& particles : ComponentsOfNode<ParticleSystem>(nodeName)) particles->Play();
}

void UIAvatar::StopTargetNodeParticles(std::string_view nodeName)
{
    for (const Ref<ParticleSystem>& particles : ComponentsOfNode<ParticleSystem>(nodeName)) {
        particles->Stop();
        // `Stop` only ends the emission; particles already in the air would live on without this.
        particles->Clear();
    }
}

void UIAvatar::PlayTargetNodeAni(std::string_view nodeName, std::string_view clipPath, std::string_view clipName, float speed)
{
    const Ref<Transform> node = scenery.root ? scenery.root->Find(nodeName) : nullptr;
    const Ref<Animator> animator = node ? node->gameObject().GetComponent<Animator>() : nullptr;
    if (!animator) return;

    Ref<AnimationClip> clip;
    for (const auto& [loaded, users] : scenery.clipRefDict) {
        // Compares the name alone and not `clipPath`, so clip names have to be unique among the
        // loaded clips.
        if (loaded && loaded->name == clipName) clip = loaded;
    }
    if (!clip) clip = AppFacade::playableManager->LoadSingleClip(clipPath, clipName, scenery.clipRefDict);

    PlayableGraph& graph = scenery.graphs[std::string(nodeName)];
    // Each node name has one graph. The old one must be destroyed before its handle is
    // overwritten, or it would go on driving the animator.
    if (graph.IsValid()) graph.Destroy();
    graph = PlayableGraph::Create(nodeName);
    Playable source = CreateClip(graph, clip.Get());
    source.SetSpeed(speed);
    CreateAnimationOutput(graph, nodeName, animator.Get()).SetSource(source);
    graph.SetTimeMode(GraphTime::GameTime);
    graph.Play();
}

void UIAvatar::PauseTargetPlayGraph(std::string_view nodeName)
{
    const auto found = scenery.graphs.find(nodeName);
    // Only the speed drops to 0, so the pose is held and the graph stays valid;
    // `PlayTargetNodeAni` builds a new one instead of resuming it.
    if (found != scenery.graphs.end() && found->second.IsValid()) found->second.Output(0).source().SetSpeed(0);
}

void UIAvatar::DestroyUsedPlayGraph()
{
    for (auto& [node, graph] : std::exchange(scenery.graphs, {})) {
        if (graph.IsValid()) graph.Destroy();
    }
}

void UIAvatar::UnloadUsedAnimationClip()
{
    if (!AppFacade::playableManager) return;
    // Walks over a copy, because `UnloadSingleClip` is handed the dictionary itself and removing
    // an entry there would upset the loop.
    for (const auto& [clip, users] : std::unordered_map(scenery.clipRefDict))
        AppFacade::playableManager->UnloadSingleClip(scenery.clipRefDict, clip);
}

void UIAvatar::SetAvatarFace(int modelId, int multiModelId, std::string_view nodeName)
{
    const auto skins = ComponentsOfNode<SkinnedMeshRenderer>(nodeName);
    if (skins.empty() || !modelView_) return;
    NPC::NPCCombineView::SetNPCRender(modelView_->instanceId(), modelId, multiModelId, {skins.begin(), skins.end()}, nullptr,
                                      true, nullptr);
}

void UIAvatar::UnLoadAvatarFace(int modelId, int multiModelId)
{
    // Uses the same instance id and model ids as `SetAvatarFace`, so both calls must be made with
    // the same `modelView_`.
    if (modelView_) NPC::NPCCombineView::UnloadNPCRender(modelView_->instanceId(), modelId, multiModelId, {}, false);
}

void UIAvatar::ShowUIAvatarCloud()
{
    CloudRenderPipeline::ShowUIAvatarCloud(avatarCamera_.Get());
}

void UIAvatar::HideUIAvatarCloud()
{
    CloudRenderPipeline::ShowUIAvatarCloud(nullptr);
}

}
