/*
 * Decides each frame whether a character may look at its target, and drives the IK view for the
 * head and the eyeball view for the eyes. Requests only set state; CommonUpdate puts the bones
 * back, picks the target and tests angle, boredom and animation, and CommonLateUpdate turns the
 * bones after the animation. isOn says that looking is requested, allowLookAt that it is happening
 * now, and isBeginStop that it is running out. Changes of allowLookAt go through TurnToTarget and
 * DisallowLookAt, which tell the listeners, except that a new request clears it silently.
 */
#include "character/animation/look_at_view.h"

#include "app/app_facade.h"
#include "character/animation/ik/ik_solver_util.h"
#include "character/animation/lookat_manager.h"
#include "character/animation/view/animator_view.h"
#include "character/face/facial_view.h"
#include "character/facial/facial_animation_component.h"
#include "character/facial/play_data.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/game_log.h"
#include "entities/combat/combat_entity.h"
#include "entities/managers/entity_manager.h"
#include "host/object/name_map.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"

#include <algorithm>

namespace Draxen::Game
{

static constexpr float INTERVAL_ANIMATION_CHECK = 0.4f, INTERVAL_MOVE_CHECK = 0.2f;  // seconds
// A squared distance, to save the root: it stands for a movement of 0.02.
static constexpr float DELTA_BODY_MOVE_SQR = 0.0004f;
static constexpr float ElevationMargin = 5;  // degrees that a target may rise or sink further once it is looked at

static NameMap<Ref<IK::LookAtData>> lookatDataDic;

static Ref<IK::LookAtData> LoadData(std::string_view name)
{
    Ref<IK::LookAtData>& data = lookatDataDic[std::string(name)];
    // A failed load leaves the entry null, so the next request for the name tries again and logs
    // again.
    if (!data) data = AppFacade::resManager->LoadAsset<IK::LookAtData>(Manager::LookatManager::GetLookatDataPath(name), -1);
    if (!data) GameLog::Error("没有lookat数据 {0} ", name);
    return data;
}

void LookAtView::Clear()
{
    lookatDataDic.clear();
}

// ---- Binding

void LookAtView::Initialize(host::Transform* modelRoot, ModelView* model, std::string_view name)
{
    // Must be set before Bind, which finds the skeleton through the model.
    modelView = model;
    Bind(modelRoot, name);
}

void LookAtView::Initialize(host::Transform* skeletonRoot, std::string_view name)
{
    skeletonRootTran = skeletonRoot;
    Bind(skeletonRoot, name);
}

void LookAtView::SetOfflineModeStuff(host::Transform* skeletonRoot, host::Transform* avatarRoot)
{
    // Bind needs the skeleton, and the eyeball view gets the avatar root in ReInitIKView, so call
    // this before binding.
    skeletonRootTran = skeletonRoot;
    avatarRootTran = avatarRoot;
}

Ref<Transform> LookAtView::GetSkeletonRootTransform() const
{
    // The model's own skeleton wins; the root given by hand serves only where there is no model or
    // it has no skeleton view.
    return modelView && modelView->skeletonView ? modelView->skeletonView->skeletonRoot : skeletonRootTran;
}

void LookAtView::Bind(host::Transform* root, std::string_view name)
{
    if (!GetSkeletonRootTransform()) return;
    transform = root;
    if (name.empty()) return;
    const Ref<IK::LookAtData> data = LoadData(name);
    // The same data again keeps the running look. Data that failed to load clears curData, which
    // makes the next CommonUpdate end the look.
    if (std::exchange(curData, data) != data && data) ReInitIKView();
}

void LookAtView::ReInitIKView()
{
    host::Transform* root = GetSkeletonRootTransform().Get();
    if (!IKView) IKView.emplace();
    IKView->Update();  // or the turn that the former data made would pass for the animated pose
    IKView->Init(curData.Get(), root);
    // An invalid chain leaves without an eyeball view being made. UpdateHead makes the same test,
    // which is why the methods below it can use that view without checking for null.
    if (!IKView->IsValid()) return;
    lookFrom = IKView->GetFirstBone();

    if (!lookatEyeballView) lookatEyeballView = Make<LookatEyeballView>();
    lookatEyeballView->SetEyeBallTransformBySkeleton(modelView ? modelView->skeletonView.Get() : nullptr, root,
                                                     avatarRootTran.Get());
    lookatEyeballView->SetLookatData(lookTo.Get(), lookFrom.Get(), curData.Get());
    lookatEyeballView->SetEnableLookToTarget(allowLookAt && isEyeFollowTarget(), true);
    lookatEyeballView->ResetAllEyeballLookAtImmediate();
}

void LookAtView::OnDestroyView()
{
    curData = nullptr;
    // Has to come before the reset, as the IK view holds the animated poses. It works without
    // curData because that view keeps its own reference.
    PutBack();
    IKView.reset();
    if (modelView) modelView->UnRegistOnClipChangeEvent(Call<IK::ILookatView>(this, &ILookatView::OnAnimationClipChangeCallBack));
    inDisableAnimation = false;
    if (lookatEyeballView) lookatEyeballView->DestroyView();
    DestroyLater(privateLookTargetObj.Get());
}

// ---- Requests

void LookAtView::SetLookAtEnable(bool value)
{
    // During a stop isOn is still true, so isBeginStop is tested as well; otherwise a new request
    // couldn't cancel the stop.
    if (!IKView || (value == isOn && !isBeginStop)) return;
    if (!value) {
        DisableLookAt();
        if (lookatEyeballView) lookatEyeballView->SetEnableLookToTarget(false, false);
        return;
    }
    if (!isOn) ResetBoneDataRotation();  // the head has moved since the last look
    isOn = true;
    // With allowLookAt cleared, the next TurnToTarget counts as a new beginning and enables the IK
    // again.
    allowLookAt = isBeginStop = false;
    curStopTimer = 0;
}

void LookAtView::DisableLookAt()
{
    // Has to come before isBeginStop is set, since DisallowLookAt(false) does nothing during a
    // stop.
    DisallowLookAt(false);
    curStopTimer = 0;
    isBeginStop = true;
}

void LookAtView::SetLookAtTarget(host::Transform* target, float blendSpeed)
{
    if (target) {
        SetLookAtEnable(true);
        // The IK view only tests this against 0: 0 or less turns smoothing off, and larger values
        // don't change the speed.
        if (IKView) IKView->customSpeed = blendSpeed;
    } else {
        DisableLookAt();
    }
    targetSelectedTran = target;
}

void LookAtView::SetLookAtCamera(host::Transform* camera)
{
    if (!camera) DisableLookAt();
    // Only stores the camera. It is followed while lookCamera is set, and the look itself still
    // needs SetLookAtEnable.
    targetCameraTran = camera;
    ForceIgnoreSmooth(false);
}

void LookAtView::ForceLookAt()
{
    if (!IKView || !curData) return;
    // Lasts until the next LateUpdate, where the bones take the full turn at once; UpdateHead only
    // supplies the target.
    IKView->forceProcess = true;
    UpdateHead();
}

void LookAtView::ForceIgnoreSmooth(bool ignore)
{
    if (IKView) IKView->SetIsImediate(ignore);
}

void LookAtView::ResetBoneDataRotation()
{
    if (IKView) IKView->ResetBoneDataRotation();
}

void LookAtView::SetZhayanAnimation(std::string_view name, float crossFadeTime)
{
    blinkClip = name;
    blinkFadeTime = crossFadeTime;
}

void LookAtView::PlayBlinkOnce()
{
    if (!isEyeFollowTarget() || blinkClip.empty() || !modelView) return;
    const auto face = modelView->facialAnimationComponent;
    // A blink would replace the facial animation that is playing, so it is left out.
    if (face && (face->isInCutscene || face->IsPlayingAnimation())) return;
    modelView->PlayFacialAnimation(blinkClip, FacialAnimation::Category::GAME_FACIAL, -1, std::max(blinkFadeTime, 0.0f));
}

void LookAtView::OnAnimationClipChangeCallBack()
{
    // Kept until the next clip change, so the frame updates needn't search the clip names.
    if (curData) inDisableAnimation = !PassesAnimationFilter();
}

// ---- Each frame

void LookAtView::CommonUpdate()
{
    const bool isHeadOn = !forbid && isOn && IKView && curData && lookFrom && GetSkeletonRootTransform();
    if (!isHeadOn) DisallowLookAt(false);

    // Called once a frame at most, because it advances a timer. It sees the target of the previous
    // frame, as UpdateHead chooses the new one further down.
    if (AreEyesBusy() || (isHeadOn && isHighQualityLookAt()))
        isTargetMoveOrBodyRotate = lookTo && IsTargetMoveOrBodyRotate(lookTo->position());
    if (AreEyesBusy()) lookatEyeballView->SetMoveCamOrRotateBodyState(isTargetMoveOrBodyRotate);

    // Before UpdateHead, so that angles are measured from the animated pose and not from last
    // frame's turn. It also runs with the head off, while the bones are still blending back.
    PutBack();
    if (!isHeadOn) return;
    UpdateHead();
    UpdateEyeDialtScale();
}

void LookAtView::PutBack()
{
    if (IKView) IKView->Update();
}

void LookAtView::CommonLateUpdate()
{
    // The head goes first because the eyes move with it. This runs even when looking is off, or
    // the blend back would stop.
    if (IKView) IKView->LateUpdate();
    if (AreEyesBusy()) lookatEyeballView->UpdateEyeBallLogic();
}

void LookAtView::UpdateHead()
{
    if (!IKView->IsValid()) return;
    if (isBeginStop) return ClosingUpdate();
    UpdateLookAtTarget();
    if (isHighQualityLookAt())
        HighQualityLookAtUpdate();
    else
        LowLookAtUpdate();
}

void LookAtView::ClosingUpdate()
{
    curStopTimer += Time::deltaTime;
    // The time matches the blend that DisallowLookAt started, so looking switches off when the
    // bones are back at rest.
    if (curStopTimer > curData->IKStopTime) isOn = isBeginStop = false;
}

void LookAtView::UpdateLookAtTarget()
{
    if (lookCamera) IKView->SetIsImediate(false);
    // Without a camera the selected target is used, even while lookCamera is set.
    lookTo = lookCamera && targetCameraTran ? targetCameraTran : targetSelectedTran.Find();
    lookatEyeballView->SettLookToTran(lookTo.Get());
}

void LookAtView::HighQualityLookAtUpdate()
{
    if (!lookTo) return DisallowLookAt(false);
    // All three are worked out before the decision because the last two advance timers, which a
    // short-circuit would hold up.
    const bool isInSight = CheckPassAngle();
    const bool isInterested = CheckIsOverHeadReturnTime();
    const bool isFree = CheckIsEnableByIdleOrAnimation();
    if (!isInSight || !isInterested || !isFree) return DisallowLookAt(!isFree);
    TurnToTarget();
}

void LookAtView::LowLookAtUpdate()
{
    const bool isInSight = lookTo && CheckPassAngle();
    // Passes true only when the target is in sight and the animation alone forbids looking.
    if (!isInSight || inDisableAnimation) return DisallowLookAt(isInSight);
    TurnToTarget();
}

void LookAtView::TurnToTarget()
{
    // The block runs once for each look; later frames only refresh the target position.
    if (!std::exchange(allowLookAt, true)) {
        IKView->EnableLookat();
        lookatEyeballView->SetEnableLookToTarget(isEyeFollowTarget(), false);
        onLookAtStateChanged.Raise(true);
        if (isHighQualityLookAt()) PlayBlinkOnce();
    }
    if (IKView && lookTo) IKView->RefreshTargetPos(lookTo->position());  // a listener may have ended either
}

void LookAtView::DisallowLookAt(bool immediate)
{
    // Outside a stop this acts only if a look is going on, so calling it every frame is cheap.
    // During a stop the blend is already running, and only an immediate call gets through.
    if (isBeginStop ? !immediate : !allowLookAt) return;
    onLookAtStateChanged.Raise(false);
    if (lookatEyeballView) lookatEyeballView->SetEnableLookToTarget(false, false);
    // Immediate means a time of 0, which the IK view takes as one second in place of IKStopTime.
    if (IKView) IKView->DisableLookat(immediate || !curData ? 0 : curData->IKStopTime);
    PlayBlinkOnce();
    allowLookAt = false;
}

void LookAtView::UpdateEyeDialtScale()
{
    if (!isEyeFollowTarget() || !lookTo || !modelView || !modelView->facialView) return;
    const float scale = IK::FactorAt(curData->eyeIrisScaleCurve, Vector3::Distance(lookTo->position(), lookFrom->position()));
    // A scale of 0 or less leaves the pupils as they are.
    if (scale > 0) modelView->facialView->SetPupilIrisByScale(scale);
}

// ---- May it look?

bool LookAtView::CheckPassAngle() const
{
    const Ref<host::Transform> body = GetSkeletonRootTransform();
    if (!body) return false;
    const Vector3 direction = (lookTo->position() - lookFrom->position()).Normalized();
    // Degrees above or below the body's level: a direction 70 degrees from up gives 20. With a
    // threshold of 18 that is too much to begin, but within the 23 allowed once looking.
    const float elevation = std::abs(Vector3::Angle(direction, body->up()) - 90);
    if (elevation > static_cast<float>(curData->upAngleThreadHold) + (allowLookAt ? ElevationMargin : 0)) return false;

    const bool isLeft = Vector3::Dot(body->up(), Vector3::Cross(direction, body->forward())) > 0;
    const float limitIn = isLeft ? curData->leftAngleInThreshold : curData->rightAngleInThreshold;
    const float limitOut = isLeft ? curData->leftAngleOutThreshold : curData->rightAngleOutThreshold;
    // The wider limit for a running look stops flicker at the edge. With 50 in and 120 out, a
    // target at 80 degrees doesn't start a look but keeps one going.
    return Vector3::Angle(direction, body->forward()) <= (allowLookAt ? limitOut : limitIn);
}

bool LookAtView::IsTargetMoveOrBodyRotate(Vector3 target)
{
    const Ref<host::Transform> body = GetSkeletonRootTransform();
    if (!body) return false;
    // Compares with the last stored position, not the last frame's, so slow drift adds up until it
    // counts.
    if ((target - preLookToPos).SquaredLength() < DELTA_BODY_MOVE_SQR && body->rotation() == preBodyRotation) return false;
    lookToMoveRecheckTimer += Time::deltaTime;
    // The reference is renewed only after more than 0.2 s of reported movement, so the result can
    // stay true for a moment after everything has stopped.
    if (lookToMoveRecheckTimer > INTERVAL_MOVE_CHECK) {
        lookToMoveRecheckTimer = 0;
        preLookToPos = target;
        preBodyRotation = body->rotation();
    }
    return true;
}

bool LookAtView::CheckIsOverHeadReturnTime()
{
    if (isTargetMoveOrBodyRotate) {
        lookToStayTimer = 0;
        hasHeadReturned = false;
    } else if (!hasHeadReturned) {
        lookToStayTimer += Time::deltaTime;
        // Each time the wait runs out the chance is drawn again, until the head returns; then it
        // stays back until the target or body moves.
        if (curData->headReturnTime != 0 && lookToStayTimer > curData->headReturnTime) {
            lookToStayTimer = 0;
            hasHeadReturned = Random::Value() < curData->headReturnProbility;
        }
    }
    return !hasHeadReturned;
}

bool LookAtView::CheckIsEnableByIdleOrAnimation()
{
    if (!modelView) return true;
    // After a failed test, looking stays off for 0.4 s without testing again, so brief idle
    // moments between clips don't make the head twitch.
    if (curDisableTimer > 0) {
        curDisableTimer -= Time::deltaTime;
        return false;
    }
    if (!inDisableAnimation && IsIdle()) return true;
    curDisableTimer = INTERVAL_ANIMATION_CHECK;
    return false;
}

bool LookAtView::IsIdle() const
{
    const auto entity = AppFacade::entityManager->GetMovableEntity(modelView->entityId);
    // Without an entity, the clip names alone decide.
    if (!entity) return PassesAnimationFilter();
    const auto* fighter = dynamic_cast<const Entites::CombatEntity*>(entity.Get());
    // For anything but a combat entity the cast gives null and the last condition is skipped.
    return (entity->Idle() || entity->INIT()) && !entity->isFly() && !(fighter && fighter->IsSpecIdleState());
}

bool LookAtView::PassesAnimationFilter() const
{
    return !modelView || IK::IKSolverUtil::IsInCurAnimatonByFilter(modelView->animatorView().Get(), curData->animationFilters);
}

}
