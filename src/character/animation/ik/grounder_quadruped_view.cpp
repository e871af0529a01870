/*
 * Keeps a mount's feet on uneven ground and tilts its root to the slope. Initiate finds the bones,
 * builds one grounder for the back pair and one for the fore pair, and sets initiated last.
 * CommonUpdate then decides whether the mount moves and eases the weights, and CommonLateUpdate
 * uses them to pose spine, legs, feet and head before it turns the root. Where the data or the
 * quality level rules out leg solving, the root tilt alone remains. DestroyView gives back the
 * place in the count that Initiate took.
 */
#include "character/animation/ik/grounder_quadruped_view.h"

#include "app/app_facade.h"
#include "character/animation/ik/ik_solver_util.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "core/game_log.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"
#include "weather/weather_context.h"

#include <algorithm>
#include <unordered_map>

namespace Draxen::Game
{

using namespace IK;
using Quality::QuadIKLevel;

static constexpr float SteepestStep = 2;  // metres between fore and back feet

static bool IsLevel(QuadIKLevel level)
{
    return AppFacade::qualityManager && AppFacade::qualityManager->GetQuadIKLevel() == level;
}

/// Loads once for each model. A failure is remembered; data that a restart has destroyed is loaded again.
static Ref<QuadFootIKData> FootDataOf(int modelId)
{
    static std::unordered_map<int, Ref<QuadFootIKData>> quadFootDic;
    const auto [entry, isNew] = quadFootDic.try_emplace(modelId);
    Ref<QuadFootIKData>& data = entry->second;
    // A handle to a destroyed object tests as null but differs from an empty one. This tells it
    // from a failed load, which is not tried again.
    const bool wasDestroyed = !data && data != Ref<QuadFootIKData>();
    if (isNew || wasDestroyed) data = AppFacade::resManager->LoadAsset<QuadFootIKData>(FootIKData::PathOf(modelId), -1);
    return data;
}

bool GrounderQuadrupedView::IsOverSettingNum()
{
    return AppFacade::qualityManager && AppFacade::qualityManager->GetQuadIKNum() < quadIKTotalNum;
}

void GrounderQuadrupedView::Initiate(Transform* mountRoot, ModelView* rider, bool highQuality, int modelId)
{
    // This runs before isHighQuality changes, since StopCounting uses the old value to decide
    // whether the previous mount was counted.
    DestroyView();
    if (!mountRoot || IsLevel(QuadIKLevel::NO_IK) || (!highQuality && IsOverSettingNum())) return;
    if (const Ref<IKSettingData> settings = IKSolverUtil::GetIKSettingData(); settings && !settings->IsOpen(modelId)) return;
    footData = FootDataOf(modelId);
    if (!footData || !footData->isEnable || footData->legs.size() < LegCount) return;

    isHighQuality = highQuality;
    modelView = rider;
    rootTran = mountRoot;
    isEnableFourLeg = footData->isEnableLeg && IsLevel(QuadIKLevel::SIX_IK);
    pelvis = FindBone(*mountRoot, footData->pelvis);
    lastSpineBone = FindBone(*mountRoot, footData->lastSpineBone);
    head = FindBone(*mountRoot, footData->head);
    if (!pelvis || !lastSpineBone) {
        GameLog::DevError("Foot IK找不到对应的骨骼：{0},{1}", footData->pelvis, footData->lastSpineBone);
        return;
    }
    forefeetRoot = &GameObject::Create("IK Forefeet Root")->transform();
    forefeetRoot->SetParent(mountRoot, false);
    if (!InitiateFeet() || !IsReadyToInitiate()) return;

    pelvisPosition.animated = pelvis->localPosition();
    pelvisRotation.animated = pelvis->localRotation();
    if (head) headRotation.animated = head->localRotation();
    if (!isHighQuality) ++quadIKTotalNum;
    initiated = true;
    weight = 1;
}

bool GrounderQuadrupedView::InitiateFeet()
{
    std::array<Ref<Transform>, LegCount> feet;
    legSolvers.clear();
    for (size_t i = 0; i < LegCount; ++i) {
        const FootIKData::LegData& leg = footData->legs[i];
        feet[i] = FindBone(*rootTran, leg.isActivToe ? leg.toe : leg.foot);
        if (isEnableFourLeg) {
            IKSolverLeg& solver = *legSolvers.emplace_back(Make<IKSolverLeg>());
            IKSolverUtil::InitSolverLeg(rootTran.Get(), *rootTran, solver, leg, footData->bendUpdateMode);
            if (!solver.initiated()) return false;
        }
        if (!feet[i]) return false;
    }
    backGroundingSolver.Initiate(rootTran.Get(), std::span(feet).first(2), footData.Get());
    foreGroundingSolver.Initiate(forefeetRoot.Get(), std::span(feet).last(2), footData.Get());
    for (Grounding* grounding : {&backGroundingSolver, &foreGroundingSolver}) {
        grounding->raycastLayer = footData->layers;
        grounding->raycastType = Grounding::RAYCAST_TYPE::SPHERE;
    }
    return true;
}

bool GrounderQuadrupedView::IsReadyToInitiate()
{
    // The bones can vanish with the model, so the updates test them again each time. A failed test
    // takes the view down and clears footData, so callers must return at once.
    if (footData && pelvis && lastSpineBone && rootTran && IKSolverUtil::IsReadyToInitiateLegs(legSolvers)) return true;
    DestroyView();
    return false;
}

void GrounderQuadrupedView::StopCounting()
{
    if (initiated && !isHighQuality) --quadIKTotalNum;
}

void GrounderQuadrupedView::DestroyView()
{
    // Counting stops first because it reads initiated, which the next line clears. The exchange
    // stands before the root test so that the flag falls even when the root is gone.
    StopCounting();
    if (std::exchange(initiated, false) && rootTran) rootTran->SetLocalRotation(Quaternion::Identity);
    if (forefeetRoot) DestroyLater(&forefeetRoot->gameObject());
    forefeetRoot = nullptr;
    footData = nullptr;
    angle = 0;
}

void GrounderQuadrupedView::CommonUpdate()
{
    if (!initiated || !IsReadyToInitiate()) return;
    if (IsLevel(QuadIKLevel::NO_IK)) return DestroyView();

    const bool wasMoving = isMoving;
    // Changes in height alone don't count as movement. A rider whose clip isn't on the filter list
    // makes the mount count as moving even on the spot.
    isMoving = IsMoving(false) ||
               (modelView && !IKSolverUtil::IsInCurAnimatonByFilter(modelView->animatorView().Get(), footData->animationFilers));
    for (Grounding* grounding : {&backGroundingSolver, &foreGroundingSolver}) {
        grounding->raycastLayer = footData->layers | (Weather::WeatherContext::coverSnow() ? footData->waterLayers.value : 0);
        if (isMoving != wasMoving || (isMoving && footData->IsCastFrame())) grounding->isNeedUpdateRayCast = true;
        if (isEnableFourLeg) grounding->RequestFootCasts();
    }
    UpdateWeights();
}

void GrounderQuadrupedView::UpdateWeights()
{
    if (!isEnableFourLeg) {
        spineRotationWeight = 1;
        spinePositionWeight = 0;
        return;
    }
    const float step = Time::deltaTime * ikBeginSpeed;
    // Movement drops a weight to 0 at once, while standing brings it back by degrees: with a step
    // of 0.1 and a target of 1 it goes 0, 0.1, 0.19.
    const auto easeWhileStanding = [&](float& value, float target) { value = isMoving ? 0 : Mathx::Lerp(value, target, step); };
    for (size_t i = 0; i < LegCount; ++i) {
        IKSolverLeg& solver = *legSolvers[i];
        easeWhileStanding(solver.IKPositionWeight, footData->legs[i].positionWeight);
        easeWhileStanding(solver.IKRotationWeight, footData->legs[i].rotationWeight);
        if (!isMoving) solver.FixTransforms();
    }
    spineRotationWeight = Mathx::Lerp(spineRotationWeight, 1, step);
    easeWhileStanding(spinePositionWeight, 1);
}

void GrounderQuadrupedView::CommonLateUpdate()
{
    if (weight <= 0 || !initiated || !IsReadyToInitiate()) return;
    maxLegOffset = std::max(maxLegOffset, 0.0f);
    maxForeLegOffset = std::max(maxForeLegOffset, 0.0f);
    rootRotationWeight = Mathx::Clamp01(rootRotationWeight);
    maintainHeadRotationWeight = Mathx::Clamp01(maintainHeadRotationWeight);

    if (!isEnable) {
        for (const Held<IKSolverLeg>& solver : legSolvers) solver->LateUpdate();  // towards their last targets
    } else if (isEnableFourLeg) {
        SolveLegs();
    } else {
        foreGroundingSolver.UpdateRayCast();
        backGroundingSolver.UpdateRayCast();
    }
    RootRotation();
}

void GrounderQuadrupedView::SolveLegs()
{
    RestoreAnimatedPose();
    std::array<Quaternion, LegCount> animatedFeet;
    // The rotations are noted before BendSpine turns the pelvis, so that feet and head can be
    // brought back to them.
    for (size_t i = 0; i < LegCount; ++i) animatedFeet[i] = GroundedFoot(i).transform->rotation();
    const Quaternion animatedHead = head ? head->rotation() : Quaternion::Identity;

    UpdateForefeetRoot();
    backGroundingSolver.CommonUpdate();
    foreGroundingSolver.CommonUpdate();
    BendSpine();
    for (size_t i = 0; i < LegCount; ++i) {
        const Transform& foot = *GroundedFoot(i).transform;
        const Vector3 offset = GroundedFoot(i).IKPosition - foot.position();
        // The offset is measured from the foot's place after the bend and cut to its limit: 0.5 up
        // with a limit of 0.3 becomes 0.3 up.
        legSolvers[i]->IKPosition = foot.position() + offset.ClampLength(i < 2 ? maxLegOffset : maxForeLegOffset);
        legSolvers[i]->IKRotation = foot.rotation();
    }
    for (const Held<IKSolverLeg>& solver : legSolvers) solver->LateUpdate();
    // While it moves, spinePositionWeight is 0 and BendSpine leaves the pelvis as it was, so no
    // solved pose has to be noted.
    if (isMoving) return;

    for (size_t i = 0; i < LegCount; ++i) {
        const Grounding::Feet& foot = GroundedFoot(i);
        foot.transform->SetRotation(Quaternion::Slerp(Quaternion::Identity, foot.rotationOffset, weight) * animatedFeet[i]);
    }
    if (head) {
        head->SetRotation(
            Quaternion::Lerp(head->rotation(), animatedHead, maintainHeadRotationWeight * spineRotationWeight * weight));
        headRotation.solved = head->localRotation();
    }
    // Taken after the last change to the pelvis. If the bone still has this pose next time, the
    // animation didn't write it, and RestoreAnimatedPose can undo the solve.
    pelvisPosition.solved = pelvis->localPosition();
    pelvisRotation.solved = pelvis->localRotation();
}

void GrounderQuadrupedView::RestoreAnimatedPose()
{
    pelvis->SetLocalPosition(pelvisPosition.Unsolved(pelvis->localPosition()));
    // Rotation has one more case than Unsolved covers: if the animation has written it before and
    // the flying model's animator runs, an unchanged rotation is left alone.
    if (pelvisRotation.WasAnimated(pelvis->localRotation())) {
        isPelvisRotationAnimated = true;
        pelvisRotation.animated = pelvis->localRotation();
    } else if (!(isPelvisRotationAnimated && modelView && modelView->IsRideFlyModelAnimatorRuning())) {
        pelvis->SetLocalRotation(pelvisRotation.animated);
    }
    if (head) head->SetLocalRotation(headRotation.Unsolved(head->localRotation()));
}

void GrounderQuadrupedView::UpdateForefeetRoot()
{
    // The point lies in the root's plane, but at the full distance of the feet. For a level root,
    // feet 0.3 below and 0.4 ahead put it 0.5 ahead.
    const Vector3 toFeet = foreGroundingSolver.FeetCentre() - rootTran->position();
    forefeetRoot->SetPosition(rootTran->position() +
                              Vector3::ProjectOnPlane(toFeet, rootTran->up()).Normalized() * toFeet.Length());
}

void GrounderQuadrupedView::BendSpine()
{
    const Vector3 position = pelvis->position() + backGroundingSolver.pelvis.IKOffset * spinePositionWeight;
    const Vector3 spine = lastSpineBone->position() - position;
    // The spine's far end is raised by the difference between the grounders. Fore 0.1 and back
    // -0.1 give 0.2 on level roots, which tilts a level spine of length 1 by about 11 degrees at
    // full weight.
    const Vector3 rise =
        forefeetRoot->up() * foreGroundingSolver.pelvis.heightOffset - rootTran->up() * backGroundingSolver.pelvis.heightOffset;
    const Quaternion bend = Quaternion::FromTo(spine, spine + rise * spinePositionWeight);
    pelvis->SetPositionAndRotation(position,
                                   Quaternion::Lerp(Quaternion::Identity, bend, spineRotationWeight) * pelvis->rotation());
}

void GrounderQuadrupedView::RootRotation()
{
    const QuadFootIKData& data = *footData;
    if (rootRotationWeight <= 0 || data.rootRotationSpeed <= 0) return;
    const Vector3 slope = foreGroundingSolver.rootHit.point - backGroundingSolver.rootHit.point;
    Transform& root = *rootTran;
    if (!foreGroundingSolver.isRootHit || !backGroundingSolver.isRootHit || std::abs(slope.y) > SteepestStep) {
        root.SetLocalRotation(Quaternion::Lerp(root.localRotation(), Quaternion::Identity, weight));
        // The next tilt then starts from level and not from an outdated angle.
        angle = 0;
        return;
    }
    // Hits this close give no dependable direction, so the present tilt stays.
    if (slope.Length() < data.foreBackRootDistanceThresHold) return;

    const Quaternion level = Quaternion::LookRotation(Vector3::ProjectOnPlane(root.forward(), -gravity), -gravity);
    const Vector3 localSlope = level.Inverse() * slope;
    const float pitch = std::atan2(localSlope.y, localSlope.z) * Mathx::RadiansToDegrees * rootRotationWeight;
    // A slope of 1 up per 1 ahead is 45 degrees at full weight. With the default ranges it stays
    // 45 for a standing mount with solved legs and is cut to 30 otherwise.
    const float target = isEnableFourLeg && !isMoving
                             ? Mathx::Clamp(pitch, data.minRootRotation, data.maxRootRotation)
                             : Mathx::Clamp(pitch, -data.lowerRootRotationRange, data.lowerRootRotationRange);
    angle = Mathx::Lerp(angle, target, Time::deltaTime * data.rootRotationSpeed);
    // The tilt is built on the level heading and not on the present rotation, so it doesn't add up
    // from frame to frame.
    root.SetRotation(Quaternion::Lerp(root.rotation(), Quaternion::AngleAxis(-angle, root.right()) * level, weight));
    // Yaw and roll are left to the parent.
    root.SetLocalEulerAngles({root.localEulerAngles().x, 0, 0});
}

const Grounding::Feet& GrounderQuadrupedView::GroundedFoot(size_t leg) const
{
    // Legs 0 and 1 belong to the back grounder, 2 and 3 to the fore one, so leg 3 is its foot 1.
    return (leg < 2 ? backGroundingSolver : foreGroundingSolver).legs[leg % 2];
}

}
