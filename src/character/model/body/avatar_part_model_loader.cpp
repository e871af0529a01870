/*
 * Swaps the mesh of one body part on a character's skeleton through three queued tasks: load the
 * template, clone it, then load the mesh for the current detail level. ChangeModel records the
 * latest request and pushes the tasks; the load and create callbacks compare their task with that
 * record and drop it when it was overtaken. DestroyPartObject and CreatePartModelObject then trade
 * the old part for the new one within one call. Bones, cloth and colours are left to helpers that
 * work on this object's renderer. Initialize must come first, since the other methods use
 * modelView, cloth and colors unchecked.
 */
#include "character/model/body/avatar_part_model_loader.h"

#include "app/app_facade.h"
#include "character/animation/physics/dynamic_bone_type.h"
#include "character/model/appearance_effects.h"
#include "character/model/body/part_cloth.h"
#include "character/model/body/part_colors.h"
#include "character/model/body/part_tasks.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/lod_mesh_info.h"
#include "character/model/lod_view.h"
#include "character/model/model_nodes.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/model/tasks/lod_mesh_load_task.h"
#include "character/model/tasks/task_queued_scheduler.h"
#include "character/render/shader_view.h"
#include "core/engine/transform_ex.h"
#include "core/game_log.h"
#include "effects/manager/effect_generator.h"
#include "entities/managers/entity_cache_manager.h"
#include "entities/records/effect_item_info.h"
#include "host/device/log.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "render/shadows/shadow_manager.h"

namespace Draxen::Game
{

using DynamicBone::DYNAMIC_BONE_TYPE;

// Both "body" and an unknown key end as Body, so a misspelt key raises no error here.
static ModelPart PartOfKey(std::string_view key)
{
    if (key == "face") return ModelPart::Head;
    if (key == "hair") return ModelPart::Hair;
    if (key == "eyeball") return ModelPart::Eye;
    return key == "beard" ? ModelPart::beard : ModelPart::Body;
}

void AvatarPartModelLoader::Initialize(ModelView* owner)
{
    modelView = owner;
    currentLODLevel = modelView->lodView->lodLevel;
    cloth = Make<PartCloth>(this);
    colors = Make<PartColors>(this);
}

void AvatarPartModelLoader::ChangeModel(bool forceSync, std::string_view key, int physiqueId, int newModelId,
                                        std::string_view effect, LODType lodType)
{
    using Loader = AvatarPartModelLoader;
    // lastModelId keeps its value on this path; it is the raised removal count that turns the
    // queued tasks away.
    if (newModelId == 0) return Destroy();

    const auto load =
        Make<AvatarPartModelLoadTask>(forceSync, key, physiqueId, newModelId, effect, forceHD ? LODType::HDLod : lodType);
    load->removalsBefore = removals;
    const auto create = Make<CreatePartModelTask>(load, modelView->modelRoot);
    // Pushed empty, because the LODMeshInfo that describes its meshes sits on a clone that doesn't
    // exist yet. OnLodMeshWillLoad fills it when its turn comes.
    const auto mesh = Make<LodMeshLoadTask>();
    forceSyncLoad = forceSync;
    lastModelId = newModelId;
    lastEffect = effect;
    isTakenOff = false;

    TaskQueuedScheduler& queue = *modelView->queue;
    queue.PushTask(load, Call(this, &Loader::OnPartModelWillLoad, load), Call(this, &Loader::OnPartModelLoaded, load));
    queue.PushTask(create, Call(this, &Loader::OnPartModelWillCreate, create), Call(this, &Loader::OnPartModelCreated, create));
    queue.PushTask(mesh, Call(this, &Loader::OnLodMeshWillLoad, mesh), Call(this, &Loader::OnLodMeshLoaded, mesh));
}

// The id alone can't tell a request from its repeat after a removal. Ask for model 7 at count 0,
// remove it, which makes the count 1, and ask for 7 again: both tasks carry id 7, but only the
// second carries count 1 and passes.
bool AvatarPartModelLoader::IsWanted(const AvatarPartModelLoadTask& task) const
{
    return task.modelId == lastModelId && task.removalsBefore == removals;
}

// Answers false for an overtaken request and also for an asset that is already on the skeleton.
bool AvatarPartModelLoader::OnPartModelWillLoad(const Held<AvatarPartModelLoadTask>& task) const
{
    return IsWanted(*task) && task->assetName != assetName;
}

void AvatarPartModelLoader::OnPartModelLoaded(const Held<AvatarPartModelLoadTask>& task)
{
    if (!IsWanted(*task)) return task->Destroy();
    // A wanted load that brought no model still takes the old part down, so the former model isn't
    // left standing in for the new one.
    if (!task->modelObj) DestroyPartObject();
}

bool AvatarPartModelLoader::OnPartModelWillCreate(const Held<CreatePartModelTask>& task)
{
    // A declined task is destroyed on the spot, an accepted one at the end of OnPartModelCreated.
    if (task->ownerTask->modelObj && IsWanted(*task->ownerTask)) return true;
    task->Destroy();
    return false;
}

void AvatarPartModelLoader::OnPartModelCreated(const Held<CreatePartModelTask>& task)
{
    try {
        // Checked once more, as a newer request or a removal may have come since the clone was
        // begun.
        if (IsWanted(*task->ownerTask)) CreatePartModelObject(*task);
    } catch (const std::exception& error) {
        GameLog::Error("a part's model failed: {0}", Log::TextOf(error));
    }
    // Outside the try block, so the task is destroyed after a failed creation too.
    task->Destroy();
}

void AvatarPartModelLoader::CreatePartModelObject(CreatePartModelTask& task)
{
    DestroyPartObject();  // not before, or the wearer would lack it for some frames
    const AvatarPartModelLoadTask& load = *task.ownerTask;
    const auto sourceSkin = load.modelObj ? load.modelObj->InChildren<SkinnedMeshRenderer>(true) : nullptr;
    // The old part is already gone at this point, so returning here leaves the slot empty with
    // modelId 0, and the clone stays with its task.
    if (!task.instanceObj || !sourceSkin) return;

    // Taken out of the task, which OnPartModelCreated destroys right after this method.
    modelObj = std::exchange(task.instanceObj, nullptr);
    modelObj->name = load.assetName;
    modelObj->layer = modelView->modelRootLayer();
    skinnedMeshRenderer = modelObj->GetComponent<SkinnedMeshRenderer>();
    BindToSkeleton(task, *sourceSkin);

    modelId = load.modelId;
    assetName = load.assetName;
    bundlePath = load.bundlePath;
    // DestroyPartObject gives this count back through the stored bundlePath, so the path mustn't
    // change while the part is shown.
    AppFacade::entityCacheManager->IncreaseIndirectRefCount(bundlePath);
    lodMeshInfo = modelObj->GetComponent<LODMeshInfo>();
    if (lodMeshInfo && modelView->isMainPlayer) lodMeshInfo->EnableMeshCache();
    // Has to be set before the next calls: the registration passes it on, and the refresh looks
    // for Head.
    modelPart = PartOfKey(load.key);
    modelView->shaderView->RegisterRenderer(skinnedMeshRenderer.Get(), modelPart);
    RefreshSkinnedMeshRenderByLodInfo();
    if (load.key == "body" || load.key == "hair") PlayAppearanceEffect(load.effect);

    eventModelObjectChanged.Raise();
    // A handler of the event may have let go of the model.
    if (!modelView) return;
    if (modelPart == ModelPart::Hair) modelView->DelayUpdateDynamicBoneState(DYNAMIC_BONE_TYPE::HAIR);
    if (modelPart == ModelPart::Body) {
        modelView->DelayUpdateDynamicBoneState(DYNAMIC_BONE_TYPE::UPPER_BODY);
        modelView->DelayUpdateDynamicBoneState(DYNAMIC_BONE_TYPE::LOWER_BODY);
    }
    // BindToSkeleton has switched the object on, so a part hidden earlier must be hidden again.
    SetModelVisible(isRootVisible);
}

// Works in a fixed order. The part's own bones join the skeleton first, then the skin is bound to
// the skeleton by name unless AddBoneToSkeleton has already finished that, and the cloth objects
// come last because they copy their bones from the bound skin. Without a skeleton the part hangs
// under the model's root and keeps its own bones.
void AvatarPartModelLoader::BindToSkeleton(CreatePartModelTask& task, const SkinnedMeshRenderer& sourceSkin)
{
    AvatarPartModelLoadTask& load = *task.ownerTask;
    const Ref<Transform> skeletonRoot = modelView->skeletonView->skeletonRoot;
    PlaceUnder(modelObj->transform(), (skeletonRoot ? skeletonRoot : modelView->modelRoot).Get());
    modelObj->SetActive(true);
    for (const Ref<GameObject>& simObj : task.clothSimObjs) TransformEx::ResetValue(simObj->transform());

    const bool isBound = bones.AddBoneToSkeleton(*modelView, load, sourceSkin, *skinnedMeshRenderer);
    cloth->SetUp(task.clothSimObjs);
    if (!isBound && skeletonRoot) {
        load.skm = skinnedMeshRenderer;
        load.rootBoneChanged = skinnedMeshRenderer->RebindRootBone(*skeletonRoot);
        load.bonesChanged = skinnedMeshRenderer->RebindBones(*skeletonRoot);
    }
    cloth->BindBones(task.clothSimObjs, load.modelObj->transform());
}

void AvatarPartModelLoader::PlayAppearanceEffect(const std::string& effect)
{
    const Held<EffectGenerator> generator = modelView->GetEffectGenerator();
    if (!generator) return;
    // Removing before adding keeps a single subscription, however often the part is replaced.
    generator->eventCanGetEffectTrans.Remove(colors.Get());
    generator->eventCanGetEffectTrans.Add(colors.Get(), &PartColors::OnCanGetEffectTrans);
    // The old effect is stopped even when the new name is empty, so a part without an effect ends
    // the one before it.
    if (!shownEffect.empty()) generator->StopEffect(std::exchange(shownEffect, {}), true);
    if (effect.empty()) return;

    for (const auto& item : AppearanceEffects::OfAppearance(effect, -1, true, EffectAppearanceLODType::Body))
        generator->PlayEffect(effect, item.Get(), true, false);
    shownEffect = effect;
}

void AvatarPartModelLoader::Destroy()
{
    // Makes each task that is still queued fail IsWanted, including those for the same model.
    ++removals;
    isTakenOff = true;
    DestroyPartObject();
}

void AvatarPartModelLoader::DestroyPartObject()
{
    // Emptied before the meshes are destroyed; a mesh task that finishes later finds no matching
    // info and is dropped.
    if (const auto meshes = std::exchange(lodMeshInfo, nullptr)) {
        meshes->Destroy(true);
        meshes->ReleaseMeshCache();
    }
    // The renderer leaves the shadow manager and the shader view while it still exists, and only
    // then is the object destroyed. modelPart still names the old part here, which is how a head
    // is told to give up its face texture.
    if (modelObj) {
        if (AppFacade::shadowManager)
            AppFacade::shadowManager->RemoveModelRenderer(modelView->instanceId(), skinnedMeshRenderer.Get());
        modelView->shaderView->UnregisterRenderer(skinnedMeshRenderer.Get());
        if (modelPart == ModelPart::Head) modelView->RemoveNPCFaceTexture();
        DetachAndDestroy(modelObj->transform());
    }
    if (AppFacade::entityCacheManager) AppFacade::entityCacheManager->DecreaseIndirectRefCount(bundlePath);
    assetName.clear();
    bundlePath.clear();
    // The added bones go after the object whose skin was bound to them.
    bones.ClearPreAddTransformList(*modelView);
    modelId = 0;
    modelObj = nullptr;
    skinnedMeshRenderer = nullptr;
    colors->ReleaseDecalTextures();
    cloth->Forget();
    eventModelObjectChanged.Raise();
}

void AvatarPartModelLoader::SetModelVisible(bool visible)
{
    // Kept even without an object, so a part that arrives later takes it over.
    isRootVisible = visible;
    if (modelObj) modelObj->SetActive(visible);
}

std::vector<Ref<Material>> AvatarPartModelLoader::RuntimeMaterials() const
{
    std::vector<Ref<Material>> materials = modelView->shaderView->GetRuntimeMaterials(skinnedMeshRenderer.Get());
    // Callers rely on this filter and dereference the shader of each material without a check.
    std::erase_if(materials, [](const Ref<Material>& material) { return !material || !material->shader(); });
    return materials;
}

void AvatarPartModelLoader::SetForceLodHD(bool force, bool forceSync, std::string_view key)
{
    // The flag is stored before ChangeModel reads it, which replaces the requested detail with
    // HDLod while it is on. Setting the value it already has requests nothing.
    if (std::exchange(forceHD, force) == force) return;
    if (!force && isTakenOff) return;  // what is put on next comes in the ordinary detail
    ChangeModel(forceSync, key, modelView->physiqueId, lastModelId, lastEffect, modelView->lodView->lodType);
}

void AvatarPartModelLoader::OnLODChanged(bool syncLoad)
{
    currentLODLevel = modelView->lodView->lodLevel;
    // With a mesh to load, the cloth is refreshed in OnLodMeshLoaded; without one it must be done
    // here, as the new level may still switch the simulation on or off.
    if (const auto task = lodMeshInfo ? lodMeshInfo->CreateLoadTask(currentLODLevel, syncLoad) : nullptr)
        modelView->queue->PushTask(task, nullptr, Call(this, &AvatarPartModelLoader::OnLodMeshLoaded, task));
    else
        cloth->RefreshClothSimEnable(true);
}

bool AvatarPartModelLoader::OnLodMeshWillLoad(const Held<LodMeshLoadTask>& task)
{
    // A part without detail meshes is already complete, so listeners and cloth are told now and
    // nothing is loaded.
    if (!lodMeshInfo) {
        eventModelMeshChanged.Raise();
        cloth->RefreshClothSimEnable(true);
        return false;
    }
    // Asked for only now, so a level that changed while the part was loading is the one that gets
    // loaded.
    const Held<LodMeshLoadTask> wanted = lodMeshInfo->CreateLoadTask(currentLODLevel, forceSyncLoad);
    if (wanted) task->MoveTask(*wanted);
    return static_cast<bool>(wanted);
}

void AvatarPartModelLoader::OnLodMeshLoaded(const Held<LodMeshLoadTask>& task)
{
    RefreshSkinnedMeshRenderByLodInfo();
    // Comparing the info objects catches a part that was replaced, not just one that was removed.
    if (!lodMeshInfo || task->info != lodMeshInfo) return task->Destroy();  // its part has gone meanwhile

    lodMeshInfo->ApplyLoadTask(task, true);
    ShaderView& shaderView = *modelView->shaderView;
    shaderView.SetRendererLod(skinnedMeshRenderer.Get(), currentLODLevel);
    shaderView.SetRendererSubmeshLod(skinnedMeshRenderer.Get(), true, lodMeshInfo->GetLodSubmeshMask(currentLODLevel));
    eventModelMeshChanged.Raise();
    cloth->RefreshClothSimEnable(true);
}

void AvatarPartModelLoader::RefreshSkinnedMeshRenderByLodInfo()
{
    if (!skinnedMeshRenderer) return;
    // A part without detail meshes keeps the skin quality of level 0, however far away the model
    // is.
    const LODLevel level = lodMeshInfo ? currentLODLevel : LODLevel::LODLevel0;
    skinnedMeshRenderer->quality = SkinQualityOf(level);
    if (modelPart == ModelPart::Head) modelView->UpdateNPCFaceRoot(level);
}

}
