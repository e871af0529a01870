/*
 * Connects a freshly loaded skeleton with level of detail, scaling, sorting and shadows, and keeps
 * the model's shadow settings current afterwards. EventSkeletonLoaded is the entry: it seats the
 * body, informs listeners, then measures the model and registers it. Registrations are keyed by
 * instanceId. RefreshLowShadow derives the low shadow from the stored wish and the present state,
 * so it has to run again when either changes. A new animator goes through OnAnimatorChanged, which
 * restores what the old one had been told.
 */
#include "character/model/model_view.h"

#include "app/app_facade.h"
#include "character/animation/ik/grounder_view.h"
#include "character/animation/ik/ilookat_view.h"
#include "character/animation/view/animator_event_view.h"
#include "character/animation/view/animator_view.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "character/model/attachments/weapon_model_loader.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/lod_view.h"
#include "character/model/skeleton_view.h"
#include "character/physique/character_component_manager.h"
#include "character/pose/custom_pose_view.h"
#include "character/render/shader_view.h"
#include "entities/managers/entity_lod_manager.h"
#include "entities/managers/instance_sort_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animator.h"
#include "host/render/skinned_mesh_renderer.h"
#include "render/shadows/shadow_manager.h"

namespace Draxen::Game
{

static bool MaySkipFrames(LODType type)
{
    // For these four types frame skipping gets switched off; for the others the current mode is
    // left untouched.
    return type != LODType::HDLod && type != LODType::NoLod && type != LODType::MainPlayer && type != LODType::UIAvatar;
}

void ModelView::EventSkeletonLoaded()
{
    if (rideFlyModel) rideFlyModel->SeatLateBody();
    UpdateMainPlayerShadow();
    if (customPoseView) customPoseView->OnSkeletonChange();  // a listener may pose the new one
    eventSkeletonLoaded.Raise();
    // A listener may have ended the model during the event, and an ended model must not be
    // registered below.
    if (!ended()) CutsceneEventSkeletonLoaded();
}

void ModelView::CutsceneEventSkeletonLoaded()
{
    constexpr float SmallestWithShadow = 0.5f, LargestWithShadow = 30;

    const Ref<Entites::MovableEntity> owner = entity();
    const bool isPlayer = owner && owner->isPlayer();
    if (isPlayer) owner->InitDefaultHeadHeight();

    float xzRadius = 0;
    // The call returns the overall radius and fills xzRadius, the horizontal one, through its
    // reference.
    float radius = physiqueModel->GetRadius(xzRadius);
    const Ref<Transform> root = skeletonView->skeletonRoot;
    // Half the distance from root to head is the least radius accepted. With the head 1.8 from the
    // root and a measured 0.6, the result is 0.9.
    if (root && skeletonView->headNode)
        radius = std::max(radius, (skeletonView->headNode->position() - root->position()).Length() / 2);
    AppFacade::entityLodMgr->SetModelRadius(this, radius);
    if (!MaySkipFrames(lodView->lodType)) SetAnimSkipFrame(SkipFrameMode::NotSkip);
    if (const auto events = animatorEventView()) events->modelView = this;

    // Scaling is registered for players and for models without an entity id. While carried, riding
    // or flying, the scale's offset is switched off right after registering.
    if (const auto components = AppFacade::characterComponentManager; components && root && (isPlayer || entityId == 0)) {
        components->RegistSkeletonScale(instanceId(), physiqueId, root.Get(), root.Get());
        const bool isOffGround = IsCarried() || (owner && (owner->isInRide() || owner->isFly()));
        if (isOffGround) components->SetSkeletonScaleOffsetEnable(instanceId(), false);
    }
    // Models in the UI stop here, before sorting and shadows, but have their radius and scaling by
    // now.
    if (showInUI) return;
    if (AppFacade::instanceSortManager) AppFacade::instanceSortManager->RegistSortData(instanceId(), modelRoot.Get());
    // The overall radius decides, both limits included, while the horizontal one is what gets
    // registered. A radius of 0.4 gives no shadow entry here; 0.9 does.
    if (AppFacade::shadowManager && radius >= SmallestWithShadow && radius <= LargestWithShadow) RegisterShadow(xzRadius);
}

/// Gives the new animator view what the former one knew: the bones to leave alone, and the views that follow it.
void ModelView::OnAnimatorChanged()
{
    ProtectBonesFromAnimator();
    if (lookAtView) RegistOnClipChangeEvent(Call(lookAtView.Get(), &IK::ILookatView::OnAnimationClipChangeCallBack));
    if (grounderView) grounderView->animatorView = animatorView();
}

/// The face and the body's modification pose these bones.
void ModelView::ProtectBonesFromAnimator()
{
    constexpr int WriteNothing = 0;
    const Ref<AnimatorView> view = animatorView();
    if (!view) return;

    bool hasAny = false;
    for (const Ref<Transform>& bone : {skeletonView->headBnRoot, skeletonView->GetBone(SkeletonView::BOSOM_L_NAME),
                                       skeletonView->GetBone(SkeletonView::BOSOM_R_NAME)}) {
        // Not every skeleton has all three bones; missing ones are skipped.
        if (!bone) continue;
        view->AddAnimatorNotBindingTransform(bone.Get(), ANIMATOR_TYPE::CHARACTER);
        view->SetAnimatorTransformWriteMode(ANIMATOR_TYPE::CHARACTER, bone.Get(), WriteNothing);
        hasAny = true;
    }
    // The modes are collected in the loop and applied once, and not at all if no bone was found.
    if (hasAny) view->ApplyAnimatorWriteMode(ANIMATOR_TYPE::CHARACTER);
}

void ModelView::RegisterShadow(float xzRadius)
{
    Manager::ShadowManager& shadows = *AppFacade::shadowManager;
    const Ref<Entites::MovableEntity> owner = entity();
    const int id = instanceId();
    // The shadow follows the entity's position, or the model root if there is no entity. The
    // manager switches casting through the callback.
    shadows.RegisteShadowModel(id, (owner ? owner->positionAgent : modelRoot).Get(), Call(this, &ModelView::SetShadowCasting));
    shadows.SetModelRadius(id, xzRadius);
    // One combined body mesh stands for the whole physique; without it each renderer is added
    // separately.
    if (physiqueModel->bodySkinMesh) {
        shadows.AddModelRenderer(id, physiqueModel->bodySkinMesh.Get());
    } else {
        for (const Ref<Renderer>& renderer : physiqueRenderers()) shadows.AddModelRenderer(id, renderer.Get());
    }
    RefreshLowShadow();
    shadows.SetForceRealTimeShadow(id, owner && owner->GetForceRealTimeShadow(), false);
}

void ModelView::SetLowShadow(bool on)
{
    useLowShadow = on;
    RefreshLowShadow();
}

void ModelView::RefreshLowShadow() const
{
    if (!AppFacade::shadowManager) return;
    const Ref<Entites::MovableEntity> owner = entity();
    const bool isOffGround = owner && (owner->ShowsFlight() || owner->isSwimming());
    const bool isSeen = IsVisible(false) && !(shaderView && shaderView->isDissolving());
    // The wish and the state must both allow it. With useLowShadow on, a walking, visible
    // character has the low shadow and a swimming one does not. The wish itself is not altered, so
    // the next refresh on land brings the shadow back.
    AppFacade::shadowManager->SetLowShadowEnable(instanceId(), useLowShadow && !isOffGround && isSeen);
}

void ModelView::SetMainPlayer()
{
    // Has to be set before the call below, which returns at once for other models.
    isMainPlayer = true;
    forceSyncLoad = true;
    UpdateMainPlayerShadow();
}

void ModelView::UpdateMainPlayerShadow()
{
    // Runs both when the model becomes the main player's and when its skeleton loads, since either
    // may happen first.
    if (!isMainPlayer) return;
    if (const auto sorter = AppFacade::instanceSortManager) {
        sorter->RegistSortData(instanceId(), modelRoot.Get());
        sorter->SetMainPlayerInstanceId(instanceId());
    }
    if (const auto shadows = AppFacade::shadowManager) {
        const auto me = AppFacade::me();
        shadows->RegisteShadowModel(instanceId(), (me ? me->positionAgent : modelRoot).Get(),
                                    Call(this, &ModelView::SetShadowCasting));
        // A fixed radius that holds until RegisterShadow or UpdateLowShadowRadius replaces it with
        // the measured one.
        shadows->SetModelRadius(instanceId(), 1);
        RefreshLowShadow();
    }
}

void ModelView::SetShadowCasting(bool on)
{
    if (shaderView) shaderView->SetShadowCastingOn(on);
    // Weapons have a loader of their own and are told separately from the shader view.
    if (weaponModel) weaponModel->SetSWForceRealTimeShadow(on);
}

void ModelView::UpdateLowShadowRadius()
{
    float xzRadius = 0;
    // Only the horizontal radius matters here, so the returned overall one is dropped.
    physiqueModel->GetRadius(xzRadius);
    if (AppFacade::shadowManager) AppFacade::shadowManager->SetModelRadius(instanceId(), xzRadius);
}

}
