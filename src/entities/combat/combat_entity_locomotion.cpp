/*
 * Chooses and drives the animation that goes with movement on foot, in flight and on a mount.
 * StartMoveAnim is the way in: it hands the order to a vehicle or a partner where there is one,
 * then takes the first of riding, flying, sprinting, diving and running that applies. Flight sets
 * its parameters on the wing and the body, riding on the mount, the rider and the passengers, so
 * that they change together. OnChangeSpeed adapts the playback speed afterwards, so that the steps
 * fit the distance covered.
 */
#include "entities/combat/combat_entity.h"

#include "app/app_facade.h"
#include "app/const/entities.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "entities/kinds/creatures/entity_vehicle.h"
#include "entities/managers/entity_manager.h"
#include "host/scene/transform.h"
#include "movement/motor/player_motor_view.h"

namespace Draxen::Entites
{

using Game::ANIM_TYPE;
using Game::AnimatorView;

// The values are sent to the animators as the integer FLY_MOVE_DIR_HASH. Their order must match
// the conditions set up there: 0 level, 1 up, 2 down.
enum FlyDir { FLY_LEVEL, FLY_UP, FLY_DOWN };

// ---- On foot

void CombatEntity::StartMoveAnim()
{
    // In these two cases someone else leads: the partner in a double flight, or the rider, who
    // sets the passengers' parameters in CheckMultiPlayerHorseAnimBool.
    if (doubleFly || onMultiplayerHorse) return;
    if (vehicleForbidMoveAnim) {
        if (const auto vehicle = GetVehicleEntity()) StartMoveAnimOf(*vehicle);
        // Returns even if no vehicle was found, because the body itself mustn't run while it is
        // carried.
        return;
    }
    // Comes before the check of the view, so the partner starts to move even when this entity has
    // no body yet.
    ProcessInteractiveEntMove();

    const auto view = animatorView();
    if (!view) return;
    // The first match wins, so a rider who also counts as sprinting gets the riding animation.
    // Without a horse animator a rider starts nothing.
    if (isInRide()) {
        if (modelView->horseAnim) StartRideMove();
    } else if (isFly()) {
        StartFlyMove(Vector3::Zero);
    } else if (isInSprint) {
        StartSprintMove();
    } else if (isInDiving()) {
        StartDivingMoveAni();
    } else {
        view->StartMove(GroundMoveAnimSpeed());
        SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_RUN);
    }
}

// Two partners may be tied to each other, and each start passes the order on. The flags on both
// sides break the circle: A starts B, B turns back to A, finds the flags set and returns. They
// must be cleared afterwards, or neither could pass on a start again.
void CombatEntity::StartMoveAnimOf(CombatEntity& other)
{
    if (other.id == id || forbidReStartMove || other.forbidReStartMove) return;
    forbidReStartMove = other.forbidReStartMove = true;
    other.StartMoveAnim();
    forbidReStartMove = other.forbidReStartMove = false;
}

bool CombatEntity::NeedKeepAnimSpeed() const
{
    return isInRide() || followNpcWalk || inInteractiveAction || isSwimming() ||
           (inVehicle && vehicleControllerType == GameConst::VEHICLE_CONTROL_FLY);
}

// Matches the clip to the ground. A clip made for speed 4 on a model of scale 1.5 covers 6, so at
// a move speed of 3 it plays at 0.5. A clip speed of 0 gives 1 instead of a division by zero.
float CombatEntity::GroundMoveAnimSpeed() const
{
    const float clipSpeed = (inCombat ? combatRunAnimSpeed : normalRunAnimSpeed) * modelScale;
    return NeedKeepAnimSpeed() || clipSpeed == 0 ? 1 : moveSpeed / clipSpeed;
}

void CombatEntity::OnChangeSpeed()
{
    const auto view = animatorView();
    if (!view) return;
    if (isInRide()) {
        float speed = 1;
        if (modelView->horseAnim) {
            const float clipSpeed = isRideBoost ? modelView->rideAnimSpeedBoost : modelView->rideAnimSpeed;
            // The playback speed doesn't fall below the one for the full riding speed. With a
            // maximum of 10 and a clip speed of 5, a move speed of 8 still gives 2, while 12 gives
            // 2.4.
            if (clipSpeed != 0) speed = std::max(moveSpeed, isRideBoost ? rideBoostMaxSpeed : rideMaxSpeed) / clipSpeed;
            modelView->SetVehicleAnimSpeed(speed, ANIM_TYPE::HORSE);
        }
        // The rider gets the mount's speed so that both stay in rhythm; it is 1 if there is no
        // horse animator or its clip speed is 0.
        view->OnChangeSpeed(speed);
    } else if (isInSprint || isFly() || isSwimming()) {
        ChangeAnimSpeed(1);
    } else if (view->isRunning && !NeedKeepAnimSpeed()) {
        // Only a running body is adapted. One that stands would otherwise play its idle clip at a
        // speed meant for steps.
        ChangeAnimSpeed(GroundMoveAnimSpeed());
    }
}

void CombatEntity::StartSprintMove()
{
    const auto view = animatorView();
    if (!view) return;
    view->StartMove(1);
    // 0 clears the choice of the last stop, which StopSprintMove had left at 1 or 2.
    SetAnimatorInt(AnimatorView::SPRINT_STOP_ANIM_HASH, 0);
    SetAnimatorTrigger(AnimatorView::DODGE_END_HASH, false);
    SetAnimatorBool(AnimatorView::SPRINT_HASH, true);
    SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_RUN);
}

void CombatEntity::StopSprintMove(bool reset)
{
    // Sends 2 if the motor asks for a stop animation and 1 if it doesn't or there is no motor. The
    // choice is made only while isInSprint is still set, so this has to run before the flag is
    // cleared.
    if (isInSprint) SetAnimatorInt(AnimatorView::SPRINT_STOP_ANIM_HASH, motorView() && motorView()->NeedSprintStopAnim() ? 2 : 1);
    SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_IDLE);
}

// ---- Flight

void CombatEntity::StartFlyMove(Vector3 delta)
{
    // Set before the model is checked, since UpdateInteractiveAction reads it to decide whether a
    // partner should keep moving.
    isFlyMoveAnimOn = true;
    if (!modelView) return;
    const float rise = interactiveActionEnt ? 0 : delta.y;
    // Small vertical changes count as level, which keeps the animation from flickering: 0.05 is
    // level, 0.3 up and -0.3 down. With a partner the rise is taken as 0, so the pair stays level.
    const int dir = rise > 0.1f ? FLY_UP : rise < -0.1f ? FLY_DOWN : FLY_LEVEL;
    if (modelView->wingAnim) {
        modelView->SetVehicleAnimInteger(AnimatorView::FLY_MOVE_DIR_HASH, dir, ANIM_TYPE::WING);
        modelView->SetVehicleAnimBool(AnimatorView::FLY_MOVING_HASH, true, ANIM_TYPE::WING);
    }
    if (const auto view = animatorView()) {
        // A body that floats or sits in a vehicle shows its ordinary move animation; the flight
        // parameters are for one that flies by itself.
        if (CheckFloatingState() || inVehicle) {
            view->SetBool(AnimatorView::ANIM_MOVE_HASH, true);
        } else {
            view->SetInt(AnimatorView::FLY_MOVE_DIR_HASH, dir);
            view->SetBool(AnimatorView::FLY_MOVING_HASH, true);
        }
    }
    modelView->SetWarpClothMaterialByIndex(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_RIDE, false, true, false);
    SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_FLYING);
}

void CombatEntity::StopFlyMove()
{
    isFlyMoveAnimOn = false;
    // Stands before the check of the model, so the sound ends even if the body has already gone.
    StopFlySound();
    if (!modelView) return;
    if (isFly() && modelView->wingAnim) {
        modelView->SetVehicleAnimBool(AnimatorView::FLY_MOVING_HASH, false, ANIM_TYPE::WING);
        modelView->SetVehicleAnimInteger(AnimatorView::FLY_MOVE_DIR_HASH, FLY_LEVEL, ANIM_TYPE::WING);
    }
    if (const auto view = animatorView(); view && isFly()) {
        view->SetBool(AnimatorView::FLY_MOVING_HASH, false);
        view->SetInt(AnimatorView::FLY_MOVE_DIR_HASH, FLY_LEVEL);
        if (inVehicle) view->SetBool(AnimatorView::ANIM_MOVE_HASH, false);
    }
    SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_IDLE);
}

void CombatEntity::ChangeFlyAnimDir(int wingDir, int entityDir, float weight)
{
    isFlyMoveAnimOn = true;
    ProcessInteractiveEntMove();

    // A weight between the bounds is treated as level for both. With a limit of 0.7, 0.6 is level;
    // 0.8 keeps the directions, and the wing then gets 0.8 but the body the full 1. A weight of
    // exactly 0.5 isn't level.
    const bool nearlyLevel = weight > 0.5f && weight < flyUpDownWeightLimit;
    if (nearlyLevel) wingDir = entityDir = FLY_LEVEL;
    if (modelView && modelView->wingAnim) {
        modelView->SetVehicleAnimBool(AnimatorView::FLY_MOVING_HASH, true, ANIM_TYPE::WING);
        if (wingDir != FLY_LEVEL) modelView->SetVehicleAnimFloat(AnimatorView::FLY_UPDOWN_WEIGHT_HASH, weight, ANIM_TYPE::WING);
        modelView->SetVehicleAnimInteger(AnimatorView::FLY_MOVE_DIR_HASH, wingDir, ANIM_TYPE::WING);
    }
    if (const auto view = animatorView()) {
        view->SetBool(AnimatorView::FLY_MOVING_HASH, true);
        if (entityDir != FLY_LEVEL)
            view->SetFloat(AnimatorView::FLY_UPDOWN_WEIGHT_HASH, weight > flyUpDownWeightLimit ? 1 : weight);
        view->SetInt(AnimatorView::FLY_MOVE_DIR_HASH, entityDir);
    }
}

void CombatEntity::ChangeBoostAnim(bool boost, bool boostEnd)
{
    if (modelView && modelView->wingAnim) {
        modelView->SetVehicleAnimBool(AnimatorView::BOOST_HASH, boost, ANIM_TYPE::WING);
        modelView->SetVehicleAnimTrigger(AnimatorView::BOOST_END_HASH, boostEnd, ANIM_TYPE::WING);
    }
    if (const auto view = animatorView()) {
        view->SetBool(AnimatorView::BOOST_HASH, boost);
        view->SetTrigger(AnimatorView::BOOST_END_HASH, boostEnd);
        view->ChangeFlyBoost(boost, this);
    }
}

void CombatEntity::ChangeFlyShow(bool start, std::string_view wingAnim)
{
    if (const auto view = animatorView()) {
        view->SetBool(AnimatorView::FLY_SHOW_HASH, start);
        // Only the start forces clips to play. The end just clears the parameter and leaves the
        // way out to the animators' own transitions.
        if (start) {
            ForcePlayAnimation(AnimatorView::FLY_SHOW_HASH, 0, 0);
            SetForbidAnim(true);
        }
    }
    if (modelView && modelView->wingAnim) {
        modelView->SetVehicleAnimBool(AnimatorView::FLY_SHOW_HASH, start, ANIM_TYPE::WING);
        if (start) PlayVehicleAnim(wingAnim);
    }
}

void CombatEntity::SetDoubleFly(bool together, CombatEntity* npcEnt)
{
    ChangeAnimSpeed(1);
    // Holds back StartMoveAnim on both entities, so the same call with false is needed to release
    // them.
    doubleFly = together;
    if (npcEnt && npcEnt->IsLive()) npcEnt->doubleFly = together;
}

// ---- Riding

/// Of the mount, its rider and the passengers.
void CombatEntity::SetRideAnimBool(int hash, bool value)
{
    // The callers have checked modelView; this line relies on it.
    modelView->SetVehicleAnimBool(hash, value, ANIM_TYPE::HORSE);
    SetAnimatorBool(hash, value);
    CheckMultiPlayerHorseAnimBool(hash, value);
}

void CombatEntity::StartRideMove()
{
    if (!isInRide() || !modelView) return;
    SetRideAnimBool(AnimatorView::RIDE_MOVING_HASH, true);
    modelView->SetVehicleAnimSpeed(1, ANIM_TYPE::HORSE);
    ChangeAnimSpeed(1);
    PlayRideSound();
    SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_RIDE);
}

void CombatEntity::StopRideMove()
{
    if (isInRide() && modelView) {
        // Written before the moving flag goes down, so the choice of stop is in place when the
        // animator leaves the moving state.
        SetRideAnimBool(AnimatorView::RIDE_STOP_ANIM_HASH, rideSpeed.Length() > rideStopAnimLimit || isRideBoost);
        SetRideAnimBool(AnimatorView::RIDE_MOVING_HASH, false);
        modelView->SetVehicleAnimSpeed(1, ANIM_TYPE::HORSE);
    }
    // Outside the condition, so the sound also ends when the rider has already dismounted.
    StopRideSound();
}

void CombatEntity::CheckRideStopAnim()
{
    const auto motor = motorView();
    if (!isInRide() || !modelView || !motor || !motor->rideNavStopAnim) return;
    const bool fast = motor->speed() > rideStopAnimLimit;
    SetRideAnimBool(AnimatorView::RIDE_STOP_ANIM_HASH, fast || isRideBoost);
    // A fast stop lets the mount run on a little in the direction it faces instead of halting on
    // the spot.
    if (fast && modelView->horseAnim) rideSpeed = positionAgent->forward() * rideBoostNavStopSpeed;
}

void CombatEntity::ChangeRideBoostAnim(bool boost)
{
    if (modelView && modelView->horseAnim) modelView->SetVehicleAnimBool(AnimatorView::BOOST_HASH, boost, ANIM_TYPE::HORSE);
    const auto view = animatorView();
    if (!view) return;
    // In flight the body's boost is set by ChangeBoostAnim, so it is left alone here.
    if (!isFly()) view->SetBool(AnimatorView::BOOST_HASH, boost);
    CheckMultiPlayerHorseAnimBool(AnimatorView::BOOST_HASH, boost);
}

void CombatEntity::CheckMultiPlayerHorseAnimBool(int hash, bool value)
{
    for (const auto& [passengerId, bone] : multiplayerHorseDict) {
        const auto passenger = AppFacade::entityManager->GetCombatEntity(passengerId);
        // Passengers are kept by id and looked up each time; one that has left the scene is passed
        // over.
        if (!passenger) continue;
        passenger->SetAnimatorBool(hash, value);
        passenger->ChangeAnimSpeed(1);
    }
}

}
