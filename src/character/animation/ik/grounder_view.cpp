/*
 * Fits the main player's legs to uneven ground once he has stood still for a moment, and lets go
 * at once when he moves. CommonUpdate picks the weight and has the leg bones put back;
 * CommonLateUpdate then measures the ground through groundSolver, shifts the pelvis, runs the leg
 * solvers and restores the rotation of the feet. legSolvers, legs, groundSolver.legs and
 * footData->legs share one index per leg. preWeight holds the weight of the last late pass, so
 * both calls do their work once more after the weight falls to 0.
 */
#include "character/animation/ik/grounder_view.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/animation/ik/ik_solver_util.h"
#include "character/animation/view/animator_view.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

using namespace IK;

namespace
{

constexpr float JustStopped = 1.1f, Standing = 1, Settled = 0.2f;  // marks of the falling timer
constexpr float CameraShare = 0.8f;                                // of the pelvis offset

// Start is sent when the weight leaves 0, Follow on each solved frame, and Stop when the weight is
// back at 0 or the view is destroyed while grounded.
enum CameraPhase { Start, Stop, Follow };

void TellCamera(float offset, CameraPhase phase)
{
    if (AppFacade::cameraManager) AppFacade::cameraManager->SetCameraFootIKOffset(offset, phase);
}

}

void GrounderView::Initiate(Transform* skeletonTran, AnimatorView* animator, int physicsID)
{
    if (AppFacade::qualityManager && !AppFacade::qualityManager->GetIsOpenFootIK()) return;
    const Ref<IKSettingData> settings = IKSolverUtil::GetIKSettingData();
    if (!settings || !settings->IsOpen(physicsID)) return;
    if (!footData) footData = AppFacade::resManager->LoadAsset<FootIKData>(FootIKData::PathOf(physicsID), -1);
    if (!footData || !footData->isEnable || footData->legs.size() < 2 || !skeletonTran) return;

    animatorView = animator;
    rootTran = skeletonTran;
    pelvis = FindBone(*skeletonTran, footData->pelvis);
    // DestroyView gives back the footData loaded above, which a plain return would keep.
    if (!pelvis) return DestroyView();
    legSolvers.clear();
    for (const FootIKData::LegData& leg : footData->legs) {
        IKSolverLeg& solver = *legSolvers.emplace_back(Make<IKSolverLeg>());
        solver.rootLeftDir = IKSolverLeg::RootCheckDir::Z_DIR;
        IKSolverUtil::InitSolverLeg(pelvis.Get(), *skeletonTran, solver, leg, footData->bendUpdateMode);
    }
    if (!CheckIsEnable()) return;

    pelvisPosition.animated = pelvis->localPosition();
    InitiateGrounding();
    groundSolver.raycastLayer = footData->layers;
    LegIKUpdateProperty();
    // Set last: while it is false, both updates return before they touch footData or
    // groundSolver.legs.
    initiated = true;
}

void GrounderView::InitiateGrounding()
{
    std::vector<Ref<Transform>> feet;
    legs.clear();
    for (const Held<IKSolverLeg>& solver : legSolvers) {
        feet.push_back(solver->lastBone().transform);
        legs.push_back({feet.back(), Quaternion::Identity});
    }
    groundSolver.Initiate(rootTran.Get(), feet, footData.Get());
}

void GrounderView::DestroyView()
{
    initiated = false;
    weight = 0;
    if (std::exchange(preWeight, 0.0f) > 0) TellCamera(0, Stop);
    if (footData && AppFacade::resManager) AppFacade::resManager->UnloadAsset(footData, true, -1);
    footData = nullptr;
}

bool GrounderView::CheckIsEnable()
{
    if (!rootTran) return false;
    if (IKSolverUtil::IsReadyToInitiateLegs(legSolvers)) return true;
    DestroyView();
    return false;
}

void GrounderView::LegIKUpdateProperty()
{
    if (footData->isRayCastEveryFrame) groundSolver.RequestFootCasts();
    bool hasToeChanged = false;
    for (size_t i = 0; i < legSolvers.size(); ++i) {
        IKSolverLeg& solver = *legSolvers[i];
        const FootIKData::LegData& leg = footData->legs.at(i);
        hasToeChanged |= solver.isActiveToe != leg.isActivToe;
        solver.isDrawDebugLine = footData->isEnableDebug;
        IKSolverUtil::UpdateSolverLegPara(solver, leg);
    }
    // With a toe switched, lastBone is another bone, and groundSolver would go on measuring the
    // old one.
    if (hasToeChanged) InitiateGrounding();
}

// Also runs the timer: -1 while he moves, 1.1 on the first still frame, then falling until it is
// at 0.2 or below, where it stops and asks for no more casts. Down to 1 he still counts as moving,
// which gives him about 0.1 s to settle.
bool GrounderView::IsPlayerMoving()
{
    float& timer = updateRayCastTimer;
    // The clamp keeps a long frame from passing for movement: 0.3 less 0.5 s gives 0, not -0.2.
    if (timer > Settled) timer = std::max(timer - Time::deltaTime, 0.0f);  // below 0 he moves
    const Ref<Entites::EntityMainPlayer> me = AppFacade::me();
    if (!me || !me->Idle() || me->isFly() || me->isInRide() || IsMoving(false)) {
        timer = -1;
        return true;
    }
    if (timer < -0.9f) timer = JustStopped;
    if (timer >= JustStopped || (timer > Settled && footData->IsCastFrame())) {
        // This only sets flags; the rays go out in groundSolver.CommonUpdate, which runs while the
        // weight is above 0.
        groundSolver.RequestFootCasts();
        isUpdateRayCast = true;
    }
    return timer < 0 || timer > Standing;
}

// True when the hits of the first two feet differ in height by an amount within both limits. With
// limits of 0.05 and 0.4, hits at 1.0 and 1.2 pass, while 1.0 and 1.02 count as level.
bool GrounderView::IsOnStep() const
{
    const float step = std::abs(groundSolver.legs[0].GetRayCastPoint().y - groundSolver.legs[1].GetRayCastPoint().y);
    return step >= footData->raycastSmallYDiffThreaHold && step <= footData->raycastLargeYDiffThreaHold;
}

void GrounderView::CommonUpdate()
{
    if (!initiated || !isEnable) return;
    const bool isAllowed = !AppFacade::qualityManager || (AppFacade::qualityManager->GetIsOpenFootIK() && footData->isEnable);
    const bool isMoving = IsPlayerMoving();
    const bool isWanted =
        isAllowed && !isMoving && IKSolverUtil::IsInCurAnimatonByFilter(animatorView.Get(), footData->animationFilers);
    // Eases in but cuts out: with frames of 0.02 s and a lerpSpeed of 5 the weight goes 0, 0.1,
    // 0.19, yet drops to 0 in one frame.
    weight = isWanted ? Mathx::Lerp(weight, 1, Time::deltaTime * footData->lerpSpeed) : 0;
    // After a request the old hits are out of date, so the step test is left to CommonLateUpdate,
    // which makes it on the new ones.
    if (!std::exchange(isUpdateRayCast, false) && !IsOnStep()) weight = 0;
    if ((weight <= 0 && preWeight <= 0) || !CheckIsEnable()) return;

    groundSolver.raycastLayer = footData->layers;
    for (const Held<IKSolverLeg>& solver : legSolvers) {
        if (solver->isFixTransforms) solver->FixTransforms();
    }
}

void GrounderView::CommonLateUpdate()
{
    if (!initiated || !isEnable || (preWeight <= 0 && weight <= 0) || !CheckIsEnable()) return;
    if (weight > 0) {
        // OnPreSolverUpdate adds its offset to the current position, so last frame's must come off
        // first or the offsets would pile up.
        pelvis->SetLocalPosition(pelvisPosition.Unsolved(pelvis->localPosition()));
        for (Grounding::Feet& foot : groundSolver.legs) {
            // An old lastPosition would read as a great speed and send the foot cast far ahead of
            // him.
            if (preWeight <= 0) foot.lastPosition = foot.transform->position();  // he may have been put here
        }
        groundSolver.CommonUpdate();
        if (!IsOnStep()) weight = 0;
    }
    if ((weight > 0) != (preWeight > 0)) TellCamera(0, weight > 0 ? Start : Stop);
    preWeight = weight;
    if (weight <= 0) return;

    OnPreSolverUpdate();
    for (const Held<IKSolverLeg>& solver : legSolvers) solver->LateUpdate();
    OnPostSolverUpdate();
}

void GrounderView::OnPreSolverUpdate()
{
    for (size_t i = 0; i < legs.size(); ++i) {
        IKSolverLeg& solver = *legSolvers[i];
        solver.IKRotation = legs[i].footRotation = legs[i].foot->rotation();
        solver.IKRotationWeight = footData->legs[i].rotationWeight * weight;
        solver.IKPosition = groundSolver.legs[i].IKPosition;
        solver.IKPositionWeight = footData->legs[i].positionWeight * weight;
    }
    // The foot targets are in world space and were taken before this shift, so the legs bend as
    // the hips sink. An offset of -0.2 at weight 0.5 lowers the pelvis by 0.1 and sends -0.08 to
    // the camera.
    const Vector3 offset = groundSolver.pelvis.IKOffset * weight;
    pelvis->SetPosition(pelvis->position() + offset);
    TellCamera(offset.y * CameraShare, Follow);
}

void GrounderView::OnPostSolverUpdate()
{
    // Turning the bones above has carried the feet along, so they get their earlier rotation back.
    for (const Leg& leg : legs) leg.foot->SetRotation(leg.footRotation);
    pelvisPosition.solved = pelvis->localPosition();
}

}
