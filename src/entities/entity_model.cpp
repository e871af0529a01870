/*
 * Links an entity to its model and to the views that hang on it. Most calls pass straight to the
 * model view and do nothing while there is none, while visibility and the ray tracing flag are
 * also stored in the entity. The root is created first, then InitModelRelatedViews sets the model
 * view up under it, and OnSkeletonLoaded finishes the work that needs bones.
 */
#include "app/app_facade.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "cutscene/loan.h"
#include "effects/manager/effect_generator.h"
#include "entities/entity.h"
#include "entities/managers/entity_utility.h"
#include "entities/records/view_info_entity.h"
#include "host/scene/game_object.h"
#include "ui/hud/plates/top_logo_manager.h"

namespace Draxen::Entites
{

// ---- Views

Ref<Game::AnimatorView> Entity::animatorView() const
{
    return modelView ? modelView->animatorView() : nullptr;
}

Ref<Game::AnimatorEventView> Entity::animatorEventView() const
{
    return modelView ? modelView->animatorEventView() : nullptr;
}

Ref<Game::ShaderView> Entity::shaderView() const
{
    return modelView ? modelView->shaderView.Get() : nullptr;
}

Ref<Game::SkeletonView> Entity::skeletonView() const
{
    return modelView ? modelView->skeletonView.Get() : nullptr;
}

void Entity::SetIsRayTracingTarget(bool isTarget)
{
    isRayTracingTarget_ = isTarget;
    if (modelView) modelView->isRayTracingTarget = isTarget;
}

// The game object must exist by now, since its layer is read for the new root.
void Entity::CreateModelRoot()
{
    modelRoot = Utility::EntityUtility::CreateModelRoot(positionAgent.Get(), gameObject->layer);
}

// Both the model view and the model root must be set before this call, as neither is checked.
// Visibility comes from the stored flag, so a SetModelVisible call made before there was a model
// takes effect here. Shadow casting starts switched off.
void Entity::InitModelRelatedViews()
{
    modelView->Initialize(modelRoot.Get());
    modelView->SetModelVisible(isModelVisible);
    InitEffectGenerator();
    shaderView()->InitShaderView(modelView.Get());
    SetShadowCastingOn(false);
}

void Entity::InitEffectGenerator()
{
    if (const auto generator = GetEffectGenerator()) generator->Setup(positionAgent.Get(), transform.Get());
}

void Entity::UpdateModelScale(Vector3 scale)
{
    if (!modelRoot) return;
    modelRoot->SetLocalScale(scale);
    Timeline::Loan<Timeline::LocalPlace>::Settle(modelRoot, &Timeline::LocalPlace::Place::scale);
    // Comes after the new scale is set, because the radius has to fit the resized model.
    if (modelView) modelView->UpdateLowShadowRadius();
}

void Entity::OnSkeletonLoaded()
{
    const Held<Entity> self = this;  // the script may destroy it and let go of it
    // Applies the outline stored in the entity, which covers one that was entered before the
    // skeleton was there. With no outline mode set it does nothing.
    UpdateOutlineParam();
    actionSkeletonLoaded();
    // The flag is read after the callback, since the script may have torn the entity down in it,
    // and a name plate must not be tied to such an entity.
    if (!isTornDown_) UpdateTopLogoNode();
}

void Entity::UpdateTopLogoNode()
{
    if (AppFacade::toplogoManager) AppFacade::toplogoManager->UpdateTopLogoNode(id, headNode().Get(), *this);
}

// ---- The model

void Entity::ChangeModel(ViewInfoEntity* info)
{
    if (!modelView) return;
    // The outline goes while the old model is still there. Leaving it also clears the stored mode,
    // so OnSkeletonLoaded does not put it on the new model.
    CheckExitOutlineMode();
    modelView->ChangeModel(info);
}

void Entity::SetModelVisible(bool visible)
{
    // Stored even without a model view, for InitModelRelatedViews to apply later.
    isModelVisible = visible;
    if (modelView) modelView->SetModelVisible(visible);
    if (visible)
        ShowEffect();
    else if (const auto generator = GetEffectGenerator())
        generator->HideAllEffects();
}

// ---- What it rides and wears

void Entity::ChangeRideFly(ViewInfoEntity* info)
{
    // Null is passed both for no info and for an info without a ride. Otherwise the pointer leads
    // into the info itself, so the info must outlive its use.
    if (modelView) modelView->ChangeRideFly(info && info->rideFlyInfo ? &*info->rideFlyInfo : nullptr);
}

void Entity::ChangeVehicle(ViewInfoEntity* info)
{
    if (modelView) modelView->ChangeVehicle(info && info->vehicleInfo ? &*info->vehicleInfo : nullptr);
}

void Entity::ChangeAddon(ViewInfoEntity* info)
{
    // Null only when there is no info at all, as the addon part is a plain member and not
    // optional.
    if (modelView) modelView->ChangeAddon(info ? &info->addonInfo : nullptr);
}

void Entity::ResetDecorationSetting(int appearanceId)
{
    if (!modelView || !viewInfo) return;
    // Only the first decoration with this appearance id is reset. An id that is not in the list
    // changes nothing.
    for (const auto& item : viewInfo->decorationInfo) {
        if (item.appearanceId != appearanceId) continue;
        modelView->ResetDecorationSetting(appearanceId, item);
        return;
    }
}

// ---- Weapons

void Entity::SetWeaponVisible(int equipId, bool state)
{
    if (modelView) modelView->SetWeaponVisible(equipId, state);
}

void Entity::ChangeWeaponState(int weaponId, bool state)
{
    if (modelView) modelView->ChangeWeaponState(weaponId, state);
}

void Entity::ChangeWeaponNode(int weaponId, std::string_view node)
{
    if (modelView) modelView->ActionChangeWeaponNode(weaponId, node);
}

// ---- Bones

Ref<Transform> Entity::SkeletonHeadNode() const
{
    const auto skeleton = skeletonView();
    return skeleton ? skeleton->headNode : nullptr;
}

Ref<Transform> Entity::GetBone(std::string_view bone) const
{
    const auto skeleton = skeletonView();
    return skeleton ? skeleton->GetBone(bone) : nullptr;
}

// The offset is in world axes: a bone at (1, 3, 2) with the agent at (1, 1, 2) gives (0, 2, 0). A
// missing bone gives zero, which looks the same as a bone right at the agent.
Vector3 Entity::GetBoneOffset(std::string_view bone) const
{
    const Ref<Transform> found = GetBone(bone);
    return found ? found->position() - positionAgent->position() : Vector3::Zero;
}

}
