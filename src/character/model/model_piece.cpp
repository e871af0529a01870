#include "character/model/model_piece.h"

#include "app/app_facade.h"
#include "character/animation/controller/controller_util.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/physics/dynamic_bone_type.h"
#include "character/animation/view/animator_event_view.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/lod_mesh_info.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/model/tasks/group_task.h"
#include "character/model/tasks/lod_mesh_load_task.h"
#include "character/model/tasks/task_queued_scheduler.h"
#include "character/render/shader_view.h"
#include "core/engine/game_object_ex.h"
#include "core/engine/transform_ex.h"
#include "effects/components/playback/anim_effect.h"
#include "host/animation/animator.h"
#include "host/animation/clip_player.h"
#include "host/particles/particle_system.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/skinned_mesh_renderer.h"
#include "render/shadows/shadow_manager.h"

#include <unordered_set>

namespace Draxen::Game
{

using DynamicBone::DYNAMIC_BONE_TYPE;
using DZ::Animations::PlayableController;

namespace
{

void SetMotionVectors(const Ref<Renderer>& renderer, ModelPiece::Motion motion)
{
    using enum ModelPiece::Motion;
    if (motion == Unchanged || (motion == Skinned && !renderer.As<SkinnedMeshRenderer>())) return;
    const bool hasNone = motion == AllButParticles && renderer->gameObject().GetComponent<ParticleSystem>();
    renderer->motionVectorMode = hasNone ? MotionVectors::ForceNone : MotionVectors::FrameRateConversion;
}

void AddNodes(Transform& node, std::vector<Ref<Transform>>& nodes)
{
    nodes.emplace_back(&node);
    for (Transform* child : node.children()) AddNodes(*child, nodes);
}

// These return a callback that gives an instance its present settings back.

Callback<void()> RestoreAnimator(const Ref<Animator>& animator)
{
    return [animator, enabled = animator->enabled(), speed = animator->speed, culling = animator->culling,
            skip = animator->skipFrame] {
        if (!animator) return;
        animator->SetEnabled(enabled);  // the end of its controller has switched it off
        animator->speed = speed;
        animator->culling = culling;
        animator->skipFrame = skip;
    };
}

Callback<void()> RestoreLayers(GameObject& root)
{
    std::vector<std::pair<Ref<GameObject>, int>> layers;
    root.Visit(true, [&](GameObject& node) { layers.emplace_back(&node, node.layer); });
    layers.shrink_to_fit();
    return [layers = std::move(layers)] {
        for (const auto& [node, layer] : layers)
            if (node) node->layer = layer;
    };
}

Callback<void()> RestoreBlendShapes(const Ref<SkinnedMeshRenderer>& skin)
{
    std::vector<float> weights(skin->sharedMesh ? skin->sharedMesh->blendShapes.size() : 0);
    for (size_t i = 0; i < weights.size(); ++i) weights[i] = skin->GetBlendShapeWeight(static_cast<int>(i));
    return [skin, weights = std::move(weights)] {
        const size_t count = skin && skin->sharedMesh ? skin->sharedMesh->blendShapes.size() : 0;
        for (size_t i = 0; i < count; ++i) skin->SetBlendShapeWeight(static_cast<int>(i), i < weights.size() ? weights[i] : 0);
    };
}

/// The callback of a mesh load. It holds the piece, which must still answer after its release.
template <class F>
Callback<void()> Keeping(ModelPiece* piece, F method, Held<LodMeshLoadTask> task)
{
    return [piece = Held(piece), method, task = std::move(task)] { (piece.Get()->*method)(task); };
}

}

ModelPiece::ModelPiece(ModelView& wearer, GameObject& instance) : object(&instance), wearer(&wearer)
{
    instance.SetActive(true);
    KeepSettings();
}

/// Remembers what the model's views change on the instance. `Release` restores it for the next wearer.
void ModelPiece::KeepSettings()
{
    for (const auto& animator : ComponentsBelow<Animator>(*object, Search::All)) settings.push_back(RestoreAnimator(animator));
    settings.push_back(RestoreLayers(*object));
    for (const auto& collider : ComponentsBelow<DynamicBoneCollider>(*object, Search::All)) {
        settings.emplace_back([collider, scale = collider->radiuScale] {
            if (collider) collider->radiuScale = scale;
        });
    }
    for (const auto& renderer : ComponentsBelow<Renderer>(*object, Search::All)) {
        settings.emplace_back([renderer, mask = renderer->excludedMaterialMask] {
            if (renderer) renderer->excludedMaterialMask = mask;
        });
    }
    for (const auto& skin : ComponentsBelow<SkinnedMeshRenderer>(*object, Search::All))
        settings.push_back(RestoreBlendShapes(skin));
}

void ModelPiece::KeepPlaces(const Transform& root)
{
    for (Transform* node : root.children()) {
        settings.emplace_back(
            [bone = Ref(node), position = node->localPosition(), rotation = node->localRotation(), scale = node->localScale()] {
                if (!bone) return;
                bone->SetLocalPosition(position);
                bone->SetLocalRotation(rotation);
                bone->SetLocalScale(scale);
            });
        KeepPlaces(*node);
    }
}

void ModelPiece::Release()
{
    EndController();
    if (eventView) std::exchange(eventView, nullptr)->OnDestroyView();
    if (wearer && object) {
        UnseatRider();
        wearer->skeletonView->UnregisterSkeleton(&transform());
        EvictGuests();
        ReleaseDynamicBones();
    }
    ReleaseSkin();
    ReleaseRenderers();
    if (object) {
        for (const auto& effect : ComponentsBelow<ParticleEffect::AnimEffect>(*object, Search::All)) effect->StopEffect();
        for (const auto& player : ComponentsBelow<ClipPlayer>(*object, Search::All)) player->Stop();
    }
    for (const auto& putBack : std::exchange(settings, {})) putBack();  // shapes are those of the mesh that is shown
    ReleaseLodMeshes();
}

void ModelPiece::TakeModelLayer()
{
    TransformEx::ChangeLayersRecursively(transform(), wearer->modelRootLayer());
}

void ModelPiece::RegisterSkeleton()
{
    AdmitGuests();
    wearer->skeletonView->RegisterSkeleton(&transform());
}

void ModelPiece::AdmitGuests()
{
    if (ownNodes.empty()) AddNodes(transform(), ownNodes);
}

/// What was hung on its bones stays with the model.
void ModelPiece::EvictGuests()
{
    const std::unordered_set<Ref<Transform>> own(ownNodes.begin(), ownNodes.end());
    for (const Ref<Transform>& node : std::exchange(ownNodes, {})) {
        for (int i = node ? node->childCount() - 1 : -1; i >= 0; --i) {
            if (!own.contains(node->Child(i))) node->Child(i)->SetParent(wearer->modelRoot.Get());
        }
    }
}

void ModelPiece::BindSkinToWearer()
{
    const auto skins = ComponentsBelow<SkinnedMeshRenderer>(*object, Search::Active);
    const Ref<Transform> skeletonRoot = wearer->skeletonView->skeletonRoot;
    if (skins.empty() || !skeletonRoot) return;
    boundSkin = {skins[0], skins[0]->rootBone, skins[0]->bones};
    skins[0]->RebindRootBone(*skeletonRoot);
    skins[0]->RebindBones(*skeletonRoot);
}

void ModelPiece::ReleaseSkin()
{
    BoundSkin skin = std::exchange(boundSkin, {});
    if (!skin.renderer) return;
    skin.renderer->rootBone = skin.ownRootBone;
    skin.renderer->bones = std::move(skin.ownBones);
}

Ref<Transform> ModelPiece::FindHangBone(std::string_view name) const
{
    const Ref<Transform> bone = wearer->skeletonView->GetBone(name);
    return bone && !bone->IsChildOf(transform()) ? bone : nullptr;
}

void ModelPiece::RegisterRenderers(ModelPart part, Search search, Motion motion)
{
    for (const Ref<Renderer>& renderer : ComponentsBelow<Renderer>(*object, search)) {
        RegisterRenderer(renderer, part);
        SetMotionVectors(renderer, motion);
    }
}

void ModelPiece::RegisterRenderer(const Ref<Renderer>& renderer, ModelPart part)
{
    renderers_.push_back(renderer);
    wearer->shaderView->RegisterRenderer(renderer.Get(), part);
}

void ModelPiece::SetRenderersEnabled(bool enabled)
{
    switchedRenderers = true;
    for (const Ref<Renderer>& renderer : renderers_) {
        if (renderer) renderer->SetEnabled(enabled);
    }
}

void ModelPiece::ReleaseRenderers()
{
    if (switchedRenderers) SetRenderersEnabled(true);
    for (const Ref<Renderer>& renderer : std::exchange(renderers_, {})) {
        if (!wearer || !renderer) continue;
        wearer->shaderView->UnregisterRenderer(renderer.Get());
        if (AppFacade::shadowManager) AppFacade::shadowManager->RemoveModelRenderer(wearer->instanceId(), renderer.Get());
    }
}

bool ModelPiece::AddChains(Search search)
{
    chains = ComponentsBelow<DynamicBoneBuiltin>(*object, search);
    for (const auto& chain : chains) wearer->AddDyanmicBoneByType(chain.Get(), DYNAMIC_BONE_TYPE::ADDON);
    return !chains.empty();
}

void ModelPiece::AddColliders()
{
    hasColliders = true;
    wearer->AddOrRemoveColliderToPhysic(&transform(), true);
}

void ModelPiece::ReleaseDynamicBones()
{
    for (const auto& chain : std::exchange(chains, {})) wearer->RemoveDynamicBoneFromDic(chain.Get(), DYNAMIC_BONE_TYPE::ADDON);
    if (std::exchange(hasColliders, false)) wearer->AddOrRemoveColliderToPhysic(&transform(), false);
}

void ModelPiece::FindLodMeshes(Search search, bool filterCloth)
{
    filtersCloth = filterCloth;
    for (const auto& info : ComponentsBelow<LODMeshInfo>(*object, search)) lodMeshes.push_back({info, info->GetMesh()});
}

bool ModelPiece::AddLodLoads(GroupTask& group, LODLevel level, bool forceSync)
{
    lodLevel = level;
    for (const LodMesh& mesh : lodMeshes) {
        if (const auto task = mesh.info ? mesh.info->CreateLoadTask(level, forceSync) : nullptr)
            group.AddTask(task, nullptr, Keeping(this, &ModelPiece::OnLodMeshLoaded, task));
    }
    return group.Count() > 0;
}

void ModelPiece::PushLodLoads(LODLevel level, bool forceSync)
{
    lodLevel = level;
    for (const LodMesh& mesh : lodMeshes) {
        if (const auto task = mesh.info ? mesh.info->CreateLoadTask(level, forceSync) : nullptr)
            wearer->queue->PushTask(task, nullptr, Keeping(this, &ModelPiece::OnLodMeshLoaded, task));
    }
}

void ModelPiece::OnLodMeshLoaded(const Held<LodMeshLoadTask>& task)
{
    const Ref<LODMeshInfo> info = task->info;
    const bool isReleased = lodMeshes.empty();
    if (isReleased || !info) {
        task->Destroy();
        if (!isReleased) onLodMeshLoaded(nullptr);
        return;
    }
    const Ref<Renderer> renderer = info->GetRenderer();
    info->ApplyLoadTask(task, true);
    wearer->shaderView->SetRendererLod(renderer.Get(), lodLevel);
    wearer->shaderView->SetRendererSubmeshLod(renderer.Get(), filtersCloth, info->GetLodSubmeshMask(lodLevel));
    if (renderer) onLodMeshLoaded(renderer);
}

void ModelPiece::ReleaseLodMeshes()
{
    for (const LodMesh& mesh : std::exchange(lodMeshes, {})) {
        if (!mesh.info) continue;
        mesh.info->Destroy(false);
        mesh.info->SetMesh(mesh.original);
    }
}

Ref<PlayableController> ModelPiece::StartController(std::string_view ctrlPath, Animator* animator)
{
    EndController();
    if (!animator) return nullptr;
    animator->SetEnabled(true);
    controller_ = DZ::Animations::ControllerUtil::InitPlayableByPath(ctrlPath, animator, graph);
    return controller_;
}

Ref<PlayableController> ModelPiece::controller() const
{
    return controller_;
}

void ModelPiece::EndController()
{
    DZ::Animations::ControllerUtil::DestroyPlayable(controller_);
}

void ModelPiece::ForwardAnimatorEvents(Animator& animator)
{
    eventView = ComponentEx::GetOrAddComponent<AnimatorEventView>(animator);
    eventView->SetEntityId(wearer->entityId);
    eventView->modelView = wearer;
}

Ref<Transform> ModelPiece::SeatRider(Transform* seat, float scale)
{
    const Ref<Transform> rider = wearer->physiqueModel->rider();
    if (!rider || !seat || seat->IsChildOf(*rider)) return nullptr;
    PlaceUnder(*rider, seat, scale);
    return rider;
}

void ModelPiece::UnseatRider()
{
    const Ref<Transform> rider = wearer->physiqueModel->rider();
    if (rider && rider->IsChildOf(transform())) wearer->physiqueModel->ReturnRider();
}

}
