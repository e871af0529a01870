/*
 * Owns the per-model helpers that must act late in the frame, and passes script calls on to the
 * right one. Skeleton scales are keyed by instance id, hair highlights by the model itself, and
 * the ids of models with skin scattering form a plain set. Registration creates a helper,
 * CommonLateUpdate drives it each frame, and unregistration drops it, undoing a skeleton scale's
 * effect first. Setters for a model that was never registered do nothing.
 */
#include "character/physique/character_component_manager.h"

#include "camera/camera_manager.h"
#include "character/face/separable_sss.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/skinned_mesh_renderer.h"

namespace Draxen::Manager
{

using Game::HairDyeHightLightShowComp;
using Game::ModelView;
using Game::SkeletonScaleComp;

void CharacterComponentManager::CommonLateUpdate()
{
    for (auto& [id, scale] : skeletonScales) scale.LateUpdate();
    // An entry whose model reference tests false is dropped here instead of updated, so a model
    // that was never unregistered doesn't keep its highlight.
    for (auto& [model, highlight] : hairHighlights) {
        if (model)
            highlight->LateUpdate();
        else
            hairHighlights.Remove(model);
    }
}

// ---- Skeletons

void CharacterComponentManager::RegistSkeletonScale(int instanceId, int physiqueId, Transform* rootBone, Transform* skeletonRoot)
{
    // Both checks come before operator[], which would create an entry by itself. A refused
    // skeleton therefore leaves nothing behind in the map.
    if (SkeletonScaleComp::CanInitScale(physiqueId, rootBone, skeletonRoot) && !skeletonScales.Contains(instanceId))
        skeletonScales[instanceId].Init(physiqueId, rootBone, skeletonRoot);
}

void CharacterComponentManager::UnregistSkeletonScale(int instanceId)
{
    // The component holds the bones and the root's original position, so it must restore the
    // skeleton before the entry is removed.
    if (SkeletonScaleComp* scale = skeletonScales.Find(instanceId)) scale->DestroyComp();
    skeletonScales.Remove(instanceId);
}

void CharacterComponentManager::SetSkeletonScaleEnable(ModelView* modelView, bool enable)
{
    if (SkeletonScaleComp* scale = modelView ? skeletonScales.Find(modelView->instanceId()) : nullptr)
        scale->SetBoneScaleEnable(enable);
}

void CharacterComponentManager::SetSkeletonScaleOffsetEnable(ModelView* modelView, bool enable)
{
    if (modelView) SetSkeletonScaleOffsetEnable(modelView->instanceId(), enable);
}

void CharacterComponentManager::SetSkeletonScaleOffsetEnable(int instanceId, bool enable)
{
    if (SkeletonScaleComp* scale = skeletonScales.Find(instanceId)) scale->SetRootOffsetEnable(enable);
}

// ---- Hair

void CharacterComponentManager::RegistHairDyeHightLight(ModelView* modelView)
{
    if (!modelView || !modelView->hairPartModel || !modelView->hairPartModel->skinnedMeshRenderer) return;
    // The component is initialised before it enters the map, so CommonLateUpdate doesn't meet one
    // that has no renderer yet.
    auto highlight = std::make_unique<HairDyeHightLightShowComp>();
    highlight->Init(*modelView->hairPartModel->skinnedMeshRenderer, modelView->skeletonView->skeletonRoot.Get());
    hairHighlights.Set(modelView, std::move(highlight));
}

void CharacterComponentManager::UnregistHairDyeHightLight(ModelView* modelView)
{
    hairHighlights.Remove(modelView);
}

HairDyeHightLightShowComp* CharacterComponentManager::FindHighlight(ModelView* modelView)
{
    // Find gives a pointer to the owning unique_ptr, or null. The map keeps ownership, so the
    // returned pointer is only good until the entry is removed.
    const auto* found = hairHighlights.Find(modelView);
    return found ? found->get() : nullptr;
}

void CharacterComponentManager::SetHairDyeHightLightIndex(ModelView* modelView, int index)
{
    if (auto* highlight = FindHighlight(modelView)) highlight->SetShowIndex(index);
}

void CharacterComponentManager::SetHairDyeHightLightColor(ModelView* modelView, const Color& color)
{
    if (auto* highlight = FindHighlight(modelView)) highlight->SetHairHightLightColor(color);
}

// ---- Skin

void CharacterComponentManager::UnregistSSSModel(int instanceId)
{
    // With ids 7 and 9 registered, removing 7 does nothing more and removing 9 switches scattering
    // off. Removing 9 again erases nothing, so the camera isn't touched a second time.
    if (sssModelSet.erase(instanceId) > 0 && sssModelSet.empty())
        Face::SeparableSSS::RemoveSeparableSSS(CameraManager::worldCamera().Get());
}

void CharacterComponentManager::Describe(TypeBuilder<CharacterComponentManager>& t)
{
    using T = CharacterComponentManager;
    t.Name("Draxen.Manager.CharacterComponentManager").Base<DZ::Core::BaseManager>();
    t.Constructor<>();
    t.Method("RegistHairDyeHightLight", &T::RegistHairDyeHightLight);
    t.Method("SetHairDyeHightLightIndex", &T::SetHairDyeHightLightIndex);
    t.Method("UnregistHairDyeHightLight", &T::UnregistHairDyeHightLight);
    t.Method("SetSkeletonScaleOffsetEnable", Overload<void(ModelView*, bool)>(&T::SetSkeletonScaleOffsetEnable));
    t.Method("SetSkeletonScaleOffsetEnable", Overload<void(int, bool)>(&T::SetSkeletonScaleOffsetEnable));
}

static const Registered<CharacterComponentManager> registered;

}
