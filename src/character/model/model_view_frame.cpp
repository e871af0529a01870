/*
 * Runs a character model's work for each frame and passes animation, hand and foot calls on to the
 * views that carry them out. Update puts back what the solvers and body changes did, then gives
 * the look-at and the grounders their early step. LateUpdate follows in the same frame and solves
 * the rest in a fixed order, ending with the registered callbacks. The flag isAnimated is set in
 * Update and read again in LateUpdate, so Update has to run first. Many of the views are optional,
 * and a call meant for a missing one does nothing.
 */
#include "character/model/model_view.h"

#include "app/app_facade.h"
#include "character/animation/doll_follower_view.h"
#include "character/animation/ik/grounder_quadruped_view.h"
#include "character/animation/ik/grounder_view.h"
#include "character/animation/ik/ik_solver_hand.h"
#include "character/animation/ik/ilookat_view.h"
#include "character/animation/view/animator_view.h"
#include "character/face/facial_view.h"
#include "character/face/sculpting/facial_constraint_view.h"
#include "character/facial/facial_animation_component.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/skeleton_view.h"
#include "character/physique/body_modify_view.h"
#include "entities/movable/movable_entity.h"
#include "host/animation/animator.h"
#include "render/quality/quality_manager.h"

namespace Draxen::Game
{

void ModelView::Update()
{
    const Animator* body = physiqueModel->animator().Get();
    // True only if the body has an animator that is enabled, not culled and about to animate.
    // LateUpdate uses the stored result instead of testing again, so the early and late steps of
    // the grounders rest on the same answer.
    isAnimated = body && body->enabled() && !body->IsCulled() && body->WillAnimate();
    // Comes before the early return, so that bones are put back even in frames in which the
    // grounders are skipped.
    PutBack();
    if (lookAtView && !forceDisableLookAt && lookAtView->enabled()) lookAtView->CommonUpdate();
    // Models in the UI and models whose animator stands still get the look-at above but no
    // grounders.
    if (showInUI || !isAnimated) return;
    if (grounderView) grounderView->CommonUpdate();
    if (grounderQuadView) grounderQuadView->CommonUpdate();
}

void ModelView::PutBack()
{
    for (const Hand& hand : hands) {
        if (hand.solver) hand.solver->PutBack();
    }
    if (lookAtView) lookAtView->PutBack();
    if (bodyModifyView) bodyModifyView->PutBack();
}

void ModelView::LateUpdate()
{
    if (const auto doll = dollFollowerView) doll->CommonLateUpdate();  // its scripts may drop it meanwhile
    if (lookAtView && !forceDisableLookAt && lookAtView->enabled()) lookAtView->CommonLateUpdate();
    if (facialAnimationComponent) facialAnimationComponent->CommonUpdate();
    if (facialConstraintView) facialConstraintView->Update();

    for (const bool isLeft : {true, false}) {
        // A followed transform is read anew each frame, before the solver runs, so the hand aims
        // at where the target is now. If it can't be found, the solver keeps the last position and
        // rotation it was given.
        if (const auto target = HandOf(isLeft).target.Find()) SetHandIKTarget(target->position(), target->rotation(), isLeft);
        if (const auto& solver = HandOf(isLeft).solver) solver->LateUpdate();
    }
    if (!showInUI && isAnimated) {
        if (grounderView) grounderView->CommonLateUpdate();
        if (grounderQuadView) grounderQuadView->CommonLateUpdate();
    }
    if (facialView) facialView->LateUpdate();
    // The callbacks come after the look-at, hands, grounders and face, so they find the pose those
    // left. The offset below is refreshed last, after anything the callbacks changed.
    animatorLateUpdateCallBack.Raise();
    if (bodyModifyView) bodyModifyView->RefreshRibboneOffset();
}

void ModelView::RegsitAnimatorLateCallBack(const Callback<void()>& callback)
{
    // Taking the callback out first means that registering it twice still leaves one entry, which
    // LateUpdate raises once.
    animatorLateUpdateCallBack.Remove(callback);
    animatorLateUpdateCallBack.Add(callback);
}

void ModelView::UnResgitAnimatorLateCallBack(const Callback<void()>& callback)
{
    animatorLateUpdateCallBack.Remove(callback);
}

// ---- Hands

void ModelView::InitHandIK(std::string_view handName, std::string_view foreArmName, std::string_view upperArmName, bool leftHand)
{
    Hand& hand = HandOf(leftHand);
    // A repeated call keeps the solver, with its weights and target, and only sets its side and
    // chain again.
    if (!hand.solver) hand.solver = Make<IK::IKSolverHand>();
    hand.solver->curHandType = leftHand ? IK::IKSolverHand::HandType::LeftHand : IK::IKSolverHand::HandType::RightHand;
    const SkeletonView& bones = *skeletonView;
    // The chain runs from the upper arm to the hand, the reverse of the parameter order. The
    // skeleton view must exist by now.
    hand.solver->SetChain(bones.GetBone(upperArmName).Get(), bones.GetBone(foreArmName).Get(), bones.GetBone(handName).Get(),
                          bones.skeletonRoot.Get());
}

void ModelView::SetHandIKTarget(Vector3 position, const Quaternion& rotation, bool leftHand)
{
    // Calls for a hand that isn't set up are dropped, not kept for later. While the hand follows a
    // transform, LateUpdate overwrites the values set here.
    if (!IsHandIKInit(leftHand)) return;
    HandOf(leftHand).solver->IKPosition = position;
    HandOf(leftHand).solver->IKRotation = rotation;
}

void ModelView::SetHandIKTarget(Transform* target, bool leftHand)
{
    // Only remembers the transform; its position reaches the solver in the next LateUpdate.
    if (IsHandIKInit(leftHand)) HandOf(leftHand).target = target;
}

void ModelView::SetHandIKBendMode(int bendMode, bool leftHand)
{
    // The number is cast as it is, so it must be that of a BendModifier value.
    if (IsHandIKInit(leftHand)) HandOf(leftHand).solver->bendModifier = static_cast<IK::IKSolverHand::BendModifier>(bendMode);
}

void ModelView::SetHandIKWeight(float positionWeight, float rotationWeight, bool leftHand)
{
    if (!IsHandIKInit(leftHand)) return;
    HandOf(leftHand).solver->IKPositionWeight = positionWeight;
    HandOf(leftHand).solver->IKRotationWeight = rotationWeight;
}

// ---- Feet

Ref<GrounderView> ModelView::CreateGrounderView()
{
    if (!grounderView) grounderView = Make<GrounderView>();
    // Tested apart from the creation, so that a view that exists but isn't initiated is set up
    // again with the current skeleton, animator and physique.
    if (!grounderView->IsInitiated()) grounderView->Initiate(skeletonView->skeletonRoot.Get(), animatorView().Get(), physiqueId);
    return grounderView;
}

bool ModelView::IsGrounderViewEnable() const
{
    return grounderView && grounderView->IsIKEnable();
}

Ref<GrounderQuadrupedView> ModelView::CreateAndInitGrounderQuadView()
{
    if (!AppFacade::qualityManager || AppFacade::qualityManager->GetQuadIKLevel() == Quality::QuadIKLevel::NO_IK) return nullptr;
    const Ref<Entites::MovableEntity> owner = entity();
    // The main player is exempt from the limit on the number of these views. A model without an
    // entity counts as any other character.
    if (!(owner && owner->isMainPlayer()) && GrounderQuadrupedView::IsOverSettingNum()) return nullptr;
    if (!rideFlyModel) return nullptr;

    if (!grounderQuadView) grounderQuadView = Make<GrounderQuadrupedView>();
    // The old setup is torn down before each new one, since the mount's transform and model ID may
    // differ from last time. The object itself is reused.
    grounderQuadView->DestroyView();
    grounderQuadView->Initiate(GetFlyRideTransform().Get(), this, isMainPlayer, rideFlyModel->GetModelID());
    return grounderQuadView;
}

void ModelView::DestroyGrounderQuadView()
{
    // The object stays, so that CreateAndInitGrounderQuadView can initiate it again.
    if (grounderQuadView) grounderQuadView->DestroyView();
}

bool ModelView::IsRideFlyModelAnimatorRuning() const
{
    return rideFlyModel && rideFlyModel->IsHorseAnimatorRuning();
}

// ---- The animator view

void ModelView::PlayAnimation(int animHash, int layer, float transitionDuration, float speed)
{
    if (const auto view = animatorView()) view->PlayAnimation(animHash, layer, transitionDuration, speed);
}

void ModelView::ManualUpdateAnimator()
{
    // An extra animator step outside Update needs the same clearing of solver results first, or it
    // would start from bones they have moved.
    PutBack();
    if (const auto view = animatorView()) view->ManualUpdateAnimator();
}

void ModelView::RebindAnimator(ANIMATOR_TYPE type)
{
    // Put back before the rebind, so that the animator doesn't bind to a pose the solvers changed.
    // The offset is refreshed after it, as at the end of LateUpdate.
    PutBack();
    if (const auto view = animatorView()) view->RebindAnimator(type);
    if (bodyModifyView) bodyModifyView->RefreshRibboneOffset();
}

void ModelView::SetAnimSkipFrame(SkipFrameMode skipFrameMode)
{
    if (const auto view = animatorView()) view->SetAnimatorSkipFrameMode(skipFrameMode);
}

void ModelView::SetAnimCullingMode(AnimatorCulling cullingMode)
{
    if (const auto view = animatorView()) view->SetAnimatorCullMode(cullingMode);
}

void ModelView::RegistOnClipChangeEvent(Callback<void()> callback)
{
    // Without an animator view the callback is dropped, not saved for a view that comes later.
    if (const auto view = animatorView()) view->RegistOnClipChangeEvent(std::move(callback));
}

void ModelView::UnRegistOnClipChangeEvent(Callback<void()> callback)
{
    if (const auto view = animatorView()) view->UnRegistOnClipChangeEvent(callback);
}

bool ModelView::CheckAniLoaded() const
{
    return animatorView() && animatorView()->CheckFirstClipLoaded();
}

bool ModelView::CheckInnerAniLoaded() const
{
    return animatorView() && animatorView()->CheckInnerClipLoaded();
}

}
