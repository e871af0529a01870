/*
 * Switches an entity between flight, riding, swimming, diving and free fall, and brings its
 * animation, model, motor and head node into line. A change of one of these modes returns if the
 * mode already stands as asked; otherwise it sets the mode and runs the steps for entering or
 * leaving it. That order matters, since later steps such as StandIfLanded and RefreshBones read
 * the modes to decide what to show. Movement that belongs to flight or a ride is stopped before
 * its mode is cleared. Modes can overlap, so leaving one checks for others before it picks a pose.
 */
#include "app/app_facade.h"
#include "app/const/entities.h"
#include "app/coroutine_manager.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "entities/combat/combat_entity.h"
#include "host/scene/transform.h"
#include "movement/motor/player_motor_view.h"

namespace Draxen::Entites
{

using Game::ANIM_TYPE;
using Game::AnimatorView;
using Game::PoseLock;

// ---- Flight

void MovableEntity::ChangeFlyState(bool fly)
{
    if (fly == isFly()) return;
    if (!fly) StopFlyMove();
    MarkOffGround(Mode::Fly, fly);
    if (const auto view = animatorView()) view->SetDisengageLayer();
    if (fly)
        TakeOff();
    else
        Land();
    if (inVehicle) SetAnimatorBool(AnimatorView::VEHICLE_FLY_HASH, fly);
}

void MovableEntity::TakeOff()
{
    SetAnimatorBool(AnimatorView::ANIM_MOVE_HASH, false);
    // Fly is already marked, so a fall still in progress has to end here or both modes would stay
    // set.
    if (isFreeFall()) ExitFreeFall();
    BreakSkillAnim();
}

void MovableEntity::Land()
{
    LockPose(PoseLock::Fly, false);
    if (dynamic_cast<CombatEntity*>(this)) SetAnimatorBool(AnimatorView::BOOST_HASH, false);
    if (!inVehicle && modelView && !modelView->wingAnim) StandIfLanded();  // no wings do so as they go
    if (const auto motor = motorView()) motor->OnFlyStateChanged();
    if (isInNaving) StartMoveAnim();
    forwardFlySpeed = Vector3::Zero;
    if (isFlyBoost) ChangeBoostState(false);

    LevelAgent();
    // Entities other than the main player are put on the ground below them. GetPositionHeight
    // gives back the same y if, say, a fall or a dive is in progress, and the entity then stays at
    // its height.
    if (isMainPlayer() || !positionAgent) return;
    Vector3 pos = positionAgent->position();
    pos.y = GetPositionHeight(pos.x, pos.y, pos.z, RAYCAST_LENGTH);
    SetAgentPosition(pos, true);
}

void MovableEntity::StandIfLanded()
{
    const auto view = animatorView();
    // Leaving water, a dive or a ride also comes here, so an entity still in flight must be let
    // alone. After that, only a goal state starting with "fly_" is replaced by idle.
    if (isFly() || !view || !view->usePlayable()) return;
    if (view->playableController->GetGoalState(0).starts_with("fly_")) PlayAnimation(AnimatorView::IDLE_HASH, 0, 0);
}

void MovableEntity::ChangeBoostState(bool boost)
{
    // True only on the step from boosting to not boosting; a repeated false skips OnFlyBoostEnd
    // but still reaches the animation below.
    const bool ends = std::exchange(isFlyBoost, boost) && !boost;
    const auto motor = motorView();
    if (ends && motor) motor->OnFlyBoostEnd();
    ChangeBoostAnim(boost, ends && isMainPlayer() && motor && !motor->StickInputing());
}

bool MovableEntity::IsFlyingOrFlown() const
{
    return isFly() || (inVehicle && vehicleControllerType == GameConst::VEHICLE_CONTROL_FLY);
}

bool MovableEntity::CheckFlyCombatState() const
{
    return Is(Mode::FlyCombat) && animatorView();
}

bool MovableEntity::CheckFloatingState() const
{
    return Is(Mode::Float) && animatorView();
}

// ---- Riding

void MovableEntity::ChangeRideState(bool inRide)
{
    if (inRide == isInRide()) return;
    if (inRide)
        Mount();
    else
        Dismount();
}

void MovableEntity::Mount()
{
    SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_RIDE);
    Mark(Mode::Ride, true);
    SetAnimatorTrigger(AnimatorView::RIDE_END_HASH, false);  // of a ride that ended before its mount came
    if (isMainPlayer() && !startRideSound.empty()) PlayAudioBind(startRideSound);
}

void MovableEntity::Dismount()
{
    StopRideMove();
    SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_IDLE);
    Mark(Mode::Ride, false);
    LockPose(PoseLock::Ride, false);
    if (modelView && !modelView->isInRide) SetAnimatorTrigger(AnimatorView::RIDE_END_HASH, true);  // no mount does so as it goes
    if (!inVehicle && modelView && !modelView->wingAnim) StandIfLanded();  // wings that went before have left it to the mount
    rideSpeed = Vector3::Zero;
    if (isRideBoost) ChangeRideBoostState(false);
    if (modelView) {
        for (const int hash : {AnimatorView::RIDE_MOVING_HASH, AnimatorView::RIDE_STOP_ANIM_HASH, AnimatorView::SPE_IDLE_HASH})
            modelView->SetVehicleAnimBool(hash, false, ANIM_TYPE::HORSE);
    }
    // The handle is emptied before the coroutine is ended, so whatever runs during that call finds
    // none left to end.
    if (specialHorseIdleCoroutine)
        AppFacade::coroutineManager->EndEntityCoroutine(std::exchange(specialHorseIdleCoroutine, {}), Id());
}

void MovableEntity::ChangeRideBoostState(bool boost)
{
    isRideBoost = boost;
    ChangeRideBoostAnim(boost);
}

// ---- Swimming

void MovableEntity::ChangeSwimState(bool swim, bool transition, bool fromJump, float offset)
{
    if (swim == isSwimming()) return;
    MarkOffGround(Mode::Swim, swim);
    if (swim)
        EnterWater(transition, fromJump, offset);
    else
        LeaveWater();
}

void MovableEntity::EnterWater(bool transition, bool fromJump, float offset)
{
    if (const auto view = animatorView()) {
        // A swim end left pending from before would pull the entity out of the pose chosen below.
        view->SetTrigger(AnimatorView::SWIM_END_HASH, false);
        view->BreakSkillAnim(0);
        if (!isFly() && !modelView->isInRide && !InDeadState()) {
            if (transition)
                view->SetTrigger(AnimatorView::ANIM_SWIM_ENTER_TRIGGER, true);
            else if (fromJump)
                ForcePlayAnimation(AnimatorView::ANIM_JUMP_TO_SWIM_HASH, 0, 0.1f);
            else
                ForcePlayAnimation(AnimatorView::ANIM_SWIM_HASH, 0, 0);
        }
    }
    LockPose(PoseLock::Swim, true);
    swimOffset = offset;
    // With a default head height of 1.8 and an offset of 0.6 the node goes to 1.2; the main
    // player's is not moved here.
    if (!isMainPlayer()) AddHeadNodeY(-offset);
}

void MovableEntity::LeaveWater()
{
    LockPose(PoseLock::Swim, false);
    SetAnimatorTrigger(AnimatorView::ANIM_SWIM_ENTER_TRIGGER, false);  // it may still wait, and would lay him down on land
    SetAnimatorTrigger(AnimatorView::SWIM_END_HASH, true);
    StandIfLanded();
    if (!isMainPlayer()) ResetHeadNode();
}

void MovableEntity::ResetSwimToplogo(float offset)
{
    // Counts from the default height and not from the node's present place, so calling it again
    // with another offset doesn't add the two.
    if (isSwimming()) AddHeadNodeY(-offset);
}

// ---- Diving

void MovableEntity::ChangeDivingState(bool dive, bool jumpPrepare)
{
    if (dive == isInDiving()) return;
    MarkOffGround(Mode::Dive, dive);
    if (const auto view = animatorView()) view->SetDisengageLayer();
    if (dive)
        Dive(jumpPrepare);
    else
        Surface();
}

/// Swings the player's view down to about the height of the diver's chest, from where it stands once it has followed him.
static void DragCameraAfterDiver(const Transform& diver)
{
    constexpr float CHEST_HEIGHT = 1, DRAG_PER_UNIT = 50;
    const Ref<Game::CameraView> view = AppFacade::cameraManager->GetCameraView();
    if (!view) return;
    const float distance = std::min(view->targetDistance, view->lastCameraDistance);  // a wall may be behind him
    const float height = view->GetTargetY(distance) - (view->targetRotation * Vector3::Forward).y * distance;
    // With the view at height 6 and the diver at 3, the drag is (6 - 3 - 1) * 50 = 100; a view
    // below chest height gives a negative one.
    view->DragCamera({0, (height - diver.position().y - CHEST_HEIGHT) * DRAG_PER_UNIT});
}

void MovableEntity::Dive(bool jumpPrepare)
{
    if (isMainPlayer() && positionAgent) DragCameraAfterDiver(*positionAgent);
    // A dive with jumpPrepare set skips the preparation step here and goes straight to the idle
    // dive pose below.
    if (!jumpPrepare) OnPrepareDiving();
    if (const auto view = animatorView()) {
        for (const int hash : {AnimatorView::DIVING_END_HASH, AnimatorView::DIVING_AIR_LESS_HASH, AnimatorView::SPRINT_HASH,
                               AnimatorView::DIVING_UP_HASH, AnimatorView::SWIM_END_HASH})
            view->SetBool(hash, false);
        view->SetTrigger(AnimatorView::DIVING_AIR_CHOCK_DYING_HASH, false);
        view->SetTrigger(AnimatorView::ANIM_SWIM_ENTER_TRIGGER, false);  // it may still wait, as for an outer action
        if (!modelView->isInRide)
            ForcePlayAnimation(jumpPrepare ? AnimatorView::DIVING_IDLE_HASH : AnimatorView::DIVING_PREPARE_HASH, 0, 0);
    }
    LockPose(PoseLock::Dive, true);
}

void MovableEntity::Surface()
{
    LockPose(PoseLock::Dive, false);
    StandIfLanded();
    if (const auto motor = motorView().As<Game::PlayerMotorView>()) motor->EndDive();
    ResetDivingParas();
    isInDivingSprint = false;
    if (const auto view = animatorView()) {
        StopDivingMoveAni();
        view->SetBool(AnimatorView::SPRINT_HASH, false);
        // Diving is already unmarked, so a swimmer who came up still needs his swim pose; a mount,
        // death or being out of the water rules it out.
        if (isSwimming() && !modelView->isInRide && !InDeadState()) ForcePlayAnimation(AnimatorView::ANIM_SWIM_HASH, 0, 0);
    }
}

bool MovableEntity::SetDivingSprint(bool sprint)
{
    // The result tells whether anything changed, so a repeated call or one made outside a dive
    // gives false.
    if (!isInDiving() || sprint == isInDivingSprint) return false;
    isInDivingSprint = sprint;
    SetAnimatorBool(AnimatorView::SPRINT_HASH, sprint);
    return true;
}

bool MovableEntity::CheckDivingCombatState() const
{
    return isDivingCombat() && animatorView();
}

// ---- Falling

void MovableEntity::SetFreeFall(bool freeFall)
{
    if (freeFall == isFreeFall()) return;
    // Without an animator a fall is refused, and ExitFreeFall clears the mode instead of marking
    // it.
    if (!freeFall || !animatorView()) return ExitFreeFall();
    Mark(Mode::FreeFall, true);
    // The mode stays marked in a vehicle, on a mount or in flight, but the falling animation is
    // not played over those.
    if (!inVehicle && !isInRide() && !isFly()) PlayFreeFallAnim();
}

void MovableEntity::ExitFreeFall()
{
    Mark(Mode::FreeFall, false);
    StopFreeFallAnim();
}

// ---- What the modes do to the model

void MovableEntity::MarkOffGround(Mode mode, bool on)
{
    Mark(mode, on);
    if (!modelView) return;
    modelView->RefreshLowShadow();
    // Runs after Mark, because it reads the swim and dive modes just changed.
    RefreshBones();
}

bool MovableEntity::IsAtEase() const
{
    return !InDeadState() && !Is(Mode::SwimPose) && !ShowsFlight() && !isInDiving();
}

/// The hair always swings.
void MovableEntity::RefreshBones() const
{
    if (!modelView) return;
    modelView->SetDynamicBoneInWater(isSwimming() || isInDiving());
    modelView->SetDynamicBoneActiveWithQuality(!HoldsBonesStill());
    // Comes after the general switch, so that this setting is the last word on the hair.
    if (HoldsBonesStill()) modelView->SetDynamicBoneHairActive(true);
}

void MovableEntity::SetClothMaterial(int index)
{
    if (modelView) modelView->SetWarpClothMaterialByIndex(index, false, false, false);
}

}
