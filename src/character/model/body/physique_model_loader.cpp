/*
 * Queues the load of a model's body and wires up what hangs on it: skeleton, renderers, animator,
 * rider node and level of detail. ChangeModel pushes the tasks, and OnPhysiqueLoaded does the
 * wiring once the prefab has arrived. The shared state is loadTask: it names the wanted body from
 * the moment of the request, leads to the loaded piece through body(), and lets a late callback of
 * a replaced task be recognised. Mounts and vehicles stack their seats on the rider node, and
 * Destroy brings it home before the body goes.
 */
#include "character/model/body/physique_model_loader.h"

#include "app/app_facade.h"
#include "character/animation/view/animator_view.h"
#include "character/appearance/npc_combine_view.h"
#include "character/model/lod_view.h"
#include "character/model/model_piece.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/model/tasks/group_task.h"
#include "character/model/tasks/prefab_load_task.h"
#include "character/model/tasks/task_queued_scheduler.h"
#include "cutscene/loan.h"
#include "entities/managers/entity_lod_manager.h"
#include "entities/managers/entity_utility.h"
#include "entities/movable/movable_entity.h"
#include "entities/records/view_info_entity.h"
#include "host/animation/animator.h"
#include "host/render/skinned_mesh_renderer.h"
#include "render/quality/quality_manager.h"

namespace Draxen::Game
{

using Utility::EntityUtility;

class PhysiqueModelLoader::PhysiqueModelLoadTask : public PrefabLoadTask
{
public:
    PhysiqueModelLoadTask(bool sync, int modelId, int modelSubId, int folderId, LODType lodType)
        : modelId(modelId), modelSubId(modelSubId)
    {
        forceSync = sync;
        limitRunCount = !sync;
        // The bundle path is worked out from the asset name, so the name has to be settled first.
        assetName = AppFacade::entityLodMgr->GetLODAssetName(lodType, GetAssetName(modelId, modelSubId, folderId));
        bundlePath = GetBundlePath(modelId, assetName, folderId);
    }

    const int modelId, modelSubId;
};

int SkinQualityOf(LODLevel level)
{
    return AppFacade::qualityManager ? AppFacade::qualityManager->GetSkinQualityByLodLevel(level) : 0;
}

static ModelPart PartOfCombinedNpc(const Renderer& renderer)
{
    // The first match wins, so the order matters: "face_eyeball" becomes Eye and not Head, because
    // "eyeball" is tested before "face". A name that matches nothing counts as Body.
    if (renderer.NameContains("body")) return ModelPart::Body;
    if (renderer.NameContains("hair")) return ModelPart::Hair;
    if (renderer.NameContains("eyeball")) return ModelPart::Eye;
    return renderer.NameContains("face") ? ModelPart::Head : ModelPart::Body;
}

void PhysiqueModelLoader::ChangeModel(bool forceSync, LODType lodType, const Entites::ViewInfoEntity& viewInfo)
{
    TaskQueuedScheduler& queue = *modelView->queue;
    // Kept in a field, because OnLodMeshWillLoad and OnPhysiqueLoaded read it when their turn in
    // the queue comes.
    forceSyncLoad = forceSync;

    const int modelId = EntityUtility::GetModelId(viewInfo, viewInfo.isCloneMainPlayer);
    const int modelSubId = EntityUtility::GetModelSubId(viewInfo);
    const bool isNewBody = IsDifferentModel(modelId, modelSubId);
    if (isNewBody) {
        const int folderId = viewInfo.loadInCharacter ? viewInfo.folderId : PrefabLoadTask::ItemFolder;
        // Replaced at once and not on arrival: GetModelID answers with the new ids from here on,
        // and the callback of an older task no longer matches loadTask.
        loadTask = Make<PhysiqueModelLoadTask>(modelView->forceSyncLoad, modelId, modelSubId, folderId, lodType);
        queue.PushTask(loadTask, nullptr, Call(this, &PhysiqueModelLoader::OnPhysiqueLoaded, loadTask));
        // The group is pushed empty behind the body's task. OnLodMeshWillLoad fills it when it
        // starts, since the meshes to load are known only from the loaded piece.
        const auto meshes = Make<GroupTask>(false);
        queue.PushTask(meshes, Call(this, &PhysiqueModelLoader::OnLodMeshWillLoad, meshes), nullptr);
    }
    const bool isNewController = animatorLoader->LoadAnimatorController(queue, viewInfo, *modelView);
    // With the same body and the same controller nothing was queued, so no skeleton event is
    // raised either.
    if (!isNewBody && !isNewController) return;

    if (!forceSyncLoad) {
        modelView->firstClipLoaded = 0;
        queue.PushAsyncAction(modelView->WaitClipTask());
    }
    // Queued last, so that listeners hear of the skeleton after the tasks pushed above.
    queue.PushAction(Call(this, &PhysiqueModelLoader::RaiseSkeletonLoaded));
}

void PhysiqueModelLoader::ChangeAnimator(TaskQueuedScheduler& queue, const Entites::ViewInfoEntity& viewInfo)
{
    animatorLoader->LoadAnimatorController(queue, viewInfo, *modelView);
}

void PhysiqueModelLoader::OnPhysiqueLoaded(const Held<PhysiqueModelLoadTask>& task)
{
    // Another ChangeModel or a Destroy may have come while this task loaded. Its result is then
    // thrown away without touching the current body.
    if (task.Get() != loadTask.Get()) return task->Destroy();
    if (!task->modelObj) return Destroy();  // also forgets the controller's path, so that the same record can try again

    ModelPiece& piece = task->Wear(*modelView);
    // The whole body is the rider for now, which gives PlaceRider a node to place; FindAnimator
    // moves the role to the animator's node if there is one.
    rider_ = &piece.transform();
    PlaceRider({modelView->modelRoot});
    modelView->skeletonView->Init(&piece.transform());
    piece.FindLodMeshes(Search::Active, true);
    // Set before OnLODChanged below asks for meshes, so that the arrival of the face mesh isn't
    // missed.
    piece.onLodMeshLoaded = Call(this, &PhysiqueModelLoader::OnLodMeshLoaded);
    RegisterRenderers(piece);
    // Comes after RegisterRenderers, because it applies the visibility through renderers().
    FindAnimator(piece);

    modelView->InitilializeNPCFace(task->modelId, task->modelSubId, renderers());
    modelView->CreateDynamicBoneView(false);
    OnLODChanged(forceSyncLoad);
}

void PhysiqueModelLoader::RegisterRenderers(ModelPiece& piece)
{
    auto found = ComponentsBelow<Renderer>(*piece.object, Search::All);
    std::erase_if(found, [](const Ref<Renderer>& r) { return !r.As<MeshRenderer>() && !r.As<SkinnedMeshRenderer>(); });
    // Judged after the other kinds of renderer have been dropped, so only meshes count.
    const bool isCombinedNpc = NPC::NPCCombineView::IsCombineNPCRenderer(found);

    for (const Ref<Renderer>& renderer : found) {
        renderer->gameObject().layer = modelView->modelRootLayer();
        ModelPart part = ModelPart::Body;
        if (const auto skinned = renderer.As<SkinnedMeshRenderer>()) {
            if (skinned->NameContains("face")) {
                // Set for any body, combined or not. If several names match, the last one found
                // stays.
                faceSkinMesh = skinned;
                skinned->blendShapeNormalMode = NormalizePerVertex;
            }
            // Only a combined NPC is split into parts. Its "npc_hair" becomes Hair and
            // hairSkinMesh; on another body the same name stays Body.
            if (isCombinedNpc) part = PartOfCombinedNpc(*skinned);
            if (isCombinedNpc && skinned->NameContains("body")) bodySkinMesh = skinned;
            if (part == ModelPart::Hair) hairSkinMesh = skinned;
        }
        piece.RegisterRenderer(renderer, part);
    }
}

void PhysiqueModelLoader::FindAnimator(const ModelPiece& piece)
{
    // Searched before the body may be hidden: the animator may share its object with a renderer.
    const auto animators = ComponentsBelow<Animator>(*piece.object, Search::Active);
    // Applies a visibility that was set while there was no body to show or hide.
    SetModelVisible(isRootVisible);

    animatorLoader->SetAnimator(animators.empty() ? nullptr : animators.front());
    if (animator()) rider_ = &animator()->transform();
    // Read once rider_ is final: UnseatRider and Destroy return the rider to this parent.
    riderParent = rider_->parent();
}

void PhysiqueModelLoader::SeatRider(const Seat& seat)
{
    // A carrier that seats him again replaces its own seat on top instead of stacking a second
    // one. With the seats horse, boat, a new seat from the boat still leaves two. Needs a rider,
    // as PlaceRider dereferences it.
    if (!seats.empty() && seats.back().carrier == seat.carrier) seats.pop_back();
    PlaceRider(seats.emplace_back(seat));
}

void PhysiqueModelLoader::UnseatRider(const Transform& carrier)
{
    // Besides the seats of this carrier, those whose node is gone or no longer lies below the
    // model root are dropped, so he never falls back onto a stale one.
    const auto isLeft = [&](const Seat& seat) {
        return seat.carrier.Get() == &carrier || !seat.node || !seat.node->IsChildOf(*modelView->modelRoot);
    };
    // He is placed again only if a seat was dropped. From horse, boat, leaving the horse puts him
    // on the boat again; leaving the boat puts him back on the horse.
    if (std::erase_if(seats, isLeft) > 0 && rider_) PlaceRider(seats.empty() ? Seat{riderParent} : seats.back());
}

void PhysiqueModelLoader::PlaceRider(const Seat& seat)
{
    // Position and angles are local to the parent, so the node changes its parent first.
    PlaceUnder(*rider_, seat.node.Get(), seat.scale);
    rider_->SetLocalPosition(seat.position);
    rider_->SetLocalEulerAngles(seat.angles);
    Timeline::Loan<Timeline::PlaceInScene>::Settle(rider_);  // for a cutscene that moves him
    Timeline::Loan<Timeline::LocalPlace>::Settle(rider_);
}

void PhysiqueModelLoader::OnLODChanged(bool syncLoad)
{
    if (!modelView || !modelView->lodView) return;
    // Noted even without a body, so that one that arrives later starts at the current level.
    currentLODLevel = modelView->lodView->lodLevel;
    if (!body()) return;

    body()->PushLodLoads(currentLODLevel, syncLoad);
    for (const Ref<Renderer>& renderer : renderers()) {
        if (const auto skinned = renderer.As<SkinnedMeshRenderer>()) skinned->quality = SkinQualityOf(currentLODLevel);
    }
}

bool PhysiqueModelLoader::OnLodMeshWillLoad(const Held<GroupTask>& group)
{
    return body() && body()->AddLodLoads(*group, currentLODLevel, forceSyncLoad);
}

void PhysiqueModelLoader::OnLodMeshLoaded(Ref<Renderer> renderer)
{
    // Meshes other than the face are ignored. A null renderer passes and sets the face root back
    // to level 0.
    if (renderer && renderer.Get() != faceSkinMesh.Get()) return;
    modelView->UpdateNPCFaceRoot(renderer ? currentLODLevel : LODLevel::LODLevel0);
    modelView->OnFaceMeshChanged();
}

void PhysiqueModelLoader::Destroy()
{
    animatorLoader->DestroyAllModel();
    // Has to run while loadTask is still held, since body() reads the piece from it. The wearer
    // and the listeners are told while the body still exists.
    if (body()) {
        if (const auto owner = EntityUtility::GetWearer(*modelView)) owner->OnBodyUnloaded();
        eventSkeletonUnload.Raise();
        modelView->skeletonView->Clear();
        seats.clear();
        // A rider still on a seat leaves his carrier before the body is destroyed.
        if (rider_ && rider_->parent() != riderParent.Get()) PlaceRider({riderParent});
    }
    faceSkinMesh = bodySkinMesh = hairSkinMesh = nullptr;
    riderParent = nullptr;
    // The field is emptied before the task is destroyed, while the local copy remains for settling
    // the loan below.
    const Ref<Transform> leaving = std::exchange(rider_, nullptr);
    if (const auto task = std::exchange(loadTask, nullptr)) task->Destroy();
    if (leaving) Timeline::Loan<Timeline::PlaceInScene>::Settle(leaving);  // no cutscene brings it back to him
}

ModelPiece* PhysiqueModelLoader::body() const
{
    return loadTask ? loadTask->piece.Get() : nullptr;
}

int PhysiqueModelLoader::GetModelID() const
{
    // An expired load counts as no body, so ChangeModel sees a difference and loads the same id
    // again.
    return loadTask && !loadTask->expired ? loadTask->modelId : 0;
}

int PhysiqueModelLoader::GetModelSubID() const
{
    return loadTask && !loadTask->expired ? loadTask->modelSubId : 0;
}

Ref<AnimatorView> PhysiqueModelLoader::animatorView() const
{
    return animatorLoader->animatorView;
}

void PhysiqueModelLoader::SetModelVisible(bool visible)
{
    isRootVisible = visible;
    for (const Ref<Renderer>& renderer : renderers()) {
        if (renderer) renderer->gameObject().SetActive(visible);
    }
}

const std::vector<Ref<Renderer>>& PhysiqueModelLoader::renderers() const
{
    // Lets callers hold a reference and loop over nothing when there is no body.
    static const std::vector<Ref<Renderer>> none;
    return body() ? body()->renderers() : none;
}

Bounds PhysiqueModelLoader::GetBounds() const
{
    // Starts from the first mesh and not from a default box, which would stretch the result: a
    // single mesh from x 10 to 12 gives just 10 to 12.
    std::optional<Bounds> all;
    for (const Ref<Renderer>& renderer : renderers()) {
        if (!renderer) continue;
        if (all)
            all->Merge(renderer->bounds());
        else
            all = renderer->bounds();
    }
    return all.value_or(Bounds());
}

float PhysiqueModelLoader::GetRadius(float& xzRadius) const
{
    float radius = xzRadius = 0;
    for (const Ref<Renderer>& renderer : renderers()) {
        if (!renderer) continue;
        // Extents are half sizes: {3, 12, 4} gives a radius of 13 and an xzRadius of 5. Each
        // maximum is taken over single meshes, without their offsets from one another; with no
        // mesh both stay 0.
        const Vector3 extents = renderer->bounds().extents;
        radius = std::max(radius, extents.Length());
        xzRadius = std::max(xzRadius, Vector3{extents.x, 0, extents.z}.Length());
    }
    return radius;
}

}
