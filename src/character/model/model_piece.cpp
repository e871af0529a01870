/*
 * Connects a pooled instance with the model that wears it: skeleton, renderers, dynamic bones,
 * meshes by level, controller and rider. The steps note in the members what they took, and
 * `Release` works through these notes to undo it. Mesh loads end in `OnLodMeshLoaded`, possibly
 * after the release, so that method first checks whether the piece is still worn.
 */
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
#include "core/engine/pooled_copy.h"
#include "core/engine/transform_ex.h"
#include "effects/components/playback/anim_effect.h"
#include "host/animation/animator.h"
#include "host/particles/particle_system.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/skinned_mesh_renderer.h"
#include "render/shadows/shadow_manager.h"

namespace Draxen::Game
{

using DynamicBone::DYNAMIC_BONE_TYPE;
using DZ::Animations::PlayableController;

namespace
{

void SetMotionVectors(const Ref<Renderer>& renderer, ModelPiece::Motion motion)
{
    using enum ModelPiece::Motion;
    // In `Skinned` mode, renderers of other kinds keep the mode they came with.
    if (motion == Unchanged || (motion == Skinned && !renderer.As<SkinnedMeshRenderer>())) return;
    // Just the renderer's own object is searched for a particle system, so a mesh that has
    // particles on a child still gets vectors.
    const bool hasNone = motion == AllButParticles && renderer->gameObject().GetComponent<ParticleSystem>();
    renderer->motionVectorMode = hasNone ? MotionVectors::ForceNone : MotionVectors::FrameRateConversion;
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
    // Comes before the loader's steps change the instance, as `PooledCopy` has to put it back as
    // it came.
    PooledCopy::Note(instance);
}

// The wearer or the instance may be gone by now, so the steps that need them are guarded. Lists
// and flags are emptied as they are worked off, and a second call finds them empty.
void ModelPiece::Release()
{
    EndController();
    if (eventView) std::exchange(eventView, nullptr)->OnDestroyView();
    // These registrations are keyed by the instance's nodes and kept by the wearer, so both must
    // still exist to undo them.
    if (wearer && object) {
        UnseatRider();
        wearer->skeletonView->UnregisterSkeleton(&transform());
        for (const auto& chain : std::exchange(chains, {}))
            wearer->RemoveDynamicBoneFromDic(chain.Get(), DYNAMIC_BONE_TYPE::ADDON);
        if (std::exchange(hasColliders, false)) wearer->AddOrRemoveColliderToPhysic(&transform(), false);
    }
    ReleaseRenderers();
    if (object) {
        // `All` also reaches effects on nodes that have been switched off since.
        for (const auto& effect : ComponentsBelow<ParticleEffect::AnimEffect>(*object, Search::All)) effect->StopEffect();
    }
    ReleaseLodMeshes();
}

void ModelPiece::TakeModelLayer()
{
    TransformEx::ChangeLayersRecursively(transform(), wearer->modelRootLayer());
}

void ModelPiece::RegisterSkeleton()
{
    wearer->skeletonView->RegisterSkeleton(&transform());
}

void ModelPiece::BindSkinToWearer()
{
    const auto skins = ComponentsBelow<SkinnedMeshRenderer>(*object, Search::Active);
    const Ref<Transform> skeletonRoot = wearer->skeletonView->skeletonRoot;
    // Without an active skin or a skeleton root the skin keeps its own bones. It isn't tried again
    // later, so the wearer's skeleton has to be there before this step.
    if (skins.empty() || !skeletonRoot) return;
    skins[0]->RebindRootBone(*skeletonRoot);
    skins[0]->RebindBones(*skeletonRoot);
}

Ref<Transform> ModelPiece::FindHangBone(std::string_view name) const
{
    const SkeletonView& skeletons = *wearer->skeletonView;
    // After `RegisterSkeleton` a search by name can find this piece's own bones. Hanging the piece
    // on one of them would make a node its own ancestor.
    const auto isOutside = [this](const Ref<Transform>& bone) { return bone && !bone->IsChildOf(transform()); };
    if (const auto bone = skeletons.GetBoneInMainRoot(name); isOutside(bone)) return bone;
    // The main skeleton goes first, so a name that also occurs in another piece normally gives the
    // body's bone. The other pieces are asked when the main one has none or has it within this
    // piece.
    for (const Ref<Transform>& piece : skeletons.GetAllSubBone()) {
        if (const auto bone = skeletons.GetBoneInSpecificSubBone(piece.Get(), name); isOutside(bone)) return bone;
    }
    return nullptr;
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
    // `ReleaseRenderers` unregisters what is listed here, so renderers of a piece should be
    // registered through this method.
    renderers_.push_back(renderer);
    wearer->shaderView->RegisterRenderer(renderer.Get(), part);
}

void ModelPiece::SetRenderersEnabled(bool enabled)
{
    for (const Ref<Renderer>& renderer : renderers_) {
        if (renderer) renderer->SetEnabled(enabled);
    }
}

void ModelPiece::ReleaseRenderers()
{
    for (const Ref<Renderer>& renderer : std::exchange(renderers_, {})) {
        // A renderer may have been destroyed while it was listed; such an entry is skipped.
        if (!wearer || !renderer) continue;
        wearer->shaderView->UnregisterRenderer(renderer.Get());
        if (AppFacade::shadowManager) AppFacade::shadowManager->RemoveModelRenderer(wearer->instanceId(), renderer.Get());
    }
}

bool ModelPiece::AddChains(Search search)
{
    // Replaces the list by which `Release` removes the chains from the wearer, so this step is
    // meant to be taken once.
    chains = ComponentsBelow<DynamicBoneBuiltin>(*object, search);
    for (const auto& chain : chains) wearer->AddDyanmicBoneByType(chain.Get(), DYNAMIC_BONE_TYPE::ADDON);
    return !chains.empty();
}

void ModelPiece::AddColliders()
{
    // Tells `Release` that there are colliders to take back.
    hasColliders = true;
    wearer->AddOrRemoveColliderToPhysic(&transform(), true);
}

void ModelPiece::FindLodMeshes(Search search, bool filterCloth)
{
    filtersCloth = filterCloth;
    lodMeshes = ComponentsBelow<LODMeshInfo>(*object, search);
}

bool ModelPiece::AddLodLoads(GroupTask& group, LODLevel level, bool forceSync)
{
    // Set before the tasks are handed over, because `OnLodMeshLoaded` reads it when a load ends.
    lodLevel = level;
    for (const Ref<LODMeshInfo>& info : lodMeshes) {
        if (const auto task = info ? info->CreateLoadTask(level, forceSync) : nullptr)
            group.AddTask(task, nullptr, Keeping(this, &ModelPiece::OnLodMeshLoaded, task));
    }
    // The count includes tasks that others put into the group before.
    return group.Count() > 0;
}

void ModelPiece::PushLodLoads(LODLevel level, bool forceSync)
{
    lodLevel = level;
    for (const Ref<LODMeshInfo>& info : lodMeshes) {
        if (const auto task = info ? info->CreateLoadTask(level, forceSync) : nullptr)
            wearer->queue->PushTask(task, nullptr, Keeping(this, &ModelPiece::OnLodMeshLoaded, task));
    }
}

void ModelPiece::OnLodMeshLoaded(const Held<LodMeshLoadTask>& task)
{
    const Ref<LODMeshInfo> info = task->info;
    // Loads are made for entries of `lodMeshes` alone, so an empty list here means that
    // `ReleaseLodMeshes` has run.
    const bool isReleased = lodMeshes.empty();
    if (isReleased || !info) {
        // No `LODMeshInfo` takes this task over, so it has to be ended here.
        task->Destroy();
        // Whoever waits for the mesh still gets an answer while the piece is worn. After the
        // release nobody is called.
        if (!isReleased) onLodMeshLoaded(nullptr);
        return;
    }
    const Ref<Renderer> renderer = info->GetRenderer();
    // From here on `info` owns the load and ends it with the next one or in `ReleaseLodMeshes`.
    info->ApplyLoadTask(task, true);
    wearer->shaderView->SetRendererLod(renderer.Get(), lodLevel);
    wearer->shaderView->SetRendererSubmeshLod(renderer.Get(), filtersCloth, info->GetLodSubmeshMask(lodLevel));
    if (renderer) onLodMeshLoaded(renderer);
}

void ModelPiece::ReleaseLodMeshes()
{
    for (const Ref<LODMeshInfo>& info : std::exchange(lodMeshes, {})) {
        // False leaves the mesh reference on the renderer and just ends the load; the instance's
        // own state is for `PooledCopy` to restore.
        if (info) info->Destroy(false);
    }
}

Ref<PlayableController> ModelPiece::StartController(std::string_view ctrlPath, Animator* animator)
{
    // Runs before the check of the animator, so a null result for a missing animator also leaves
    // no old controller running.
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
    // A pooled instance may already carry this component from an earlier wearer, so the id and the
    // view are set anew.
    eventView = ComponentEx::GetOrAddComponent<AnimatorEventView>(animator);
    eventView->SetEntityId(wearer->entityId);
    eventView->modelView = wearer;
}

Ref<Transform> ModelPiece::SeatRider(Transform* seat, float scale, Vector3 position, Vector3 angles)
{
    const Ref<Transform> rider = wearer->physiqueModel->rider();
    // A seat inside the rider's own tree is refused as well, since seating him there would close a
    // loop of parents.
    if (!rider || !seat || seat->IsChildOf(*rider)) return nullptr;
    wearer->physiqueModel->SeatRider({seat, &transform(), scale, position, angles});
    return rider;
}

void ModelPiece::UnseatRider()
{
    wearer->physiqueModel->UnseatRider(transform());
}

}
