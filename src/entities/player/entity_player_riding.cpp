/*
 * Handles what a player rides: the animation speeds of a mount, the passengers on it, and
 * vehicles. Seats live in multiplayerHorseDict, from passenger id to bone name, with optional
 * offsets in a second table; a seat must exist before its offset is accepted.
 * UpdateMultiplayerHorse then copies the rider's movement flags to the passengers and puts them on
 * their bones until the seat is deleted. Passengers are looked up by id each time, so one who
 * can't be found is passed over.
 */
#include "entities/player/entity_player.h"

#include "app/app_facade.h"
#include "app/const/entities.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "entities/managers/entity_manager.h"
#include "host/animation/animator.h"
#include "host/scene/transform.h"
#include "movement/slot_cursor.h"

namespace Draxen::Entites
{

using Game::AnimatorView;

/// Rider and passengers must be posed in the same frames, also off screen.
static void AnimateAlways(MovableEntity& entity)
{
    entity.SetAnimatorSkipFrameMode(static_cast<int>(SkipFrameMode::ForceNotSkip));
    entity.ChangeAnimatorCullMode(static_cast<int>(AnimatorCulling::AlwaysAnimate));
}

// ---- Mounts

void EntityPlayer::SetRideProperty(LuaJitArrAccess* luaParams)
{
    // Script arrays count from 1.
    int index = 1;
    // The class name in the call turns off virtual dispatch, so an override of the other overload
    // isn't run from here.
    EntityPlayer::SetRideProperty(luaParams, index);
}

void EntityPlayer::SetRideProperty(LuaJitArrAccess* luaParams, int& index)
{
    // The order of the fields is the order of the slots in the script's array; swapping two would
    // swap their values without an error.
    SlotCursor::Over(luaParams, index)
        .Read(recordRideAnimSpeed, recordRideAnimSpeedBoost, rideStopAnimLimit, rideMaxSpeed, rideBoostMaxSpeed);
    UpdateRideAnimSpeed();
}

void EntityPlayer::UpdateRideAnimSpeed()
{
    // The speeds stay in their fields, so a call made before there is a model can simply be
    // repeated later.
    if (modelView) modelView->SetRideAnimSpeed(recordRideAnimSpeed, recordRideAnimSpeedBoost);
}

void EntityPlayer::SetRideJumpAnim(std::string_view anim, bool multi)
{
    // An empty name removes the jump animation for rider and passengers; PlayRideJump and
    // EndRideJump take 0 as none.
    if (anim.empty()) {
        rideJumpAnimHash = rideJumpHAnimHash = 0;
        return;
    }
    rideJumpAnimHash = NameHash(anim);
    // The passengers' animation is named after the rider's: "jump" for him gives "jump_h" for
    // them.
    if (multi) rideJumpHAnimHash = NameHash(std::string(anim) + "_h");
}

void EntityPlayer::PlayFlyInterActiveAction(std::string_view action)
{
    if (const auto view = ReadyAnimatorView()) view->ForcePlay([&] { view->PlayAction(action); });
    // Set after the action has been started, so the ban can't hold back the action itself.
    SetForbidAnim(true);
}

// ---- Passengers

void EntityPlayer::SetMultiplayerHorse(uint32_t entId, std::string_view bone, float offset, float footBottomOffset)
{
    const auto passenger = AppFacade::entityManager->GetMovableEntity(entId);
    // A player seated on himself would be moved to his own bone on every update.
    if (passenger.Get() == this) return;
    // The seat is recorded even if the passenger can't be found yet; the update places him as soon
    // as he can.
    multiplayerHorseDict[entId] = bone;
    if (!passenger) return;
    passenger->SetMultiplayerHorseToplogo(true, offset);
    passenger->SetMultiplayerHorseFootBottom(true, footBottomOffset);
}

void EntityPlayer::SetMultiplayerHorseOffset(uint32_t entId, Vector3 posOffset, Vector3 rotateOffset)
{
    if (multiplayerHorseDict.Contains(entId)) multiplayerHorseOffsetDict[entId] = {posOffset, rotateOffset};
}

void EntityPlayer::DeleteMultiplayerHorse(uint32_t entId)
{
    // Remembered here because the seat is gone by the time the animation flags are reset.
    const bool wasSeated = multiplayerHorseDict.Remove(entId);
    multiplayerHorseOffsetDict.Remove(entId);
    const auto passenger = AppFacade::entityManager->GetMovableEntity(entId);
    if (!passenger) return;
    // This mount's seat is already removed, so a match means another mount carries him now. His
    // position and flags then belong to that one and must not be reset.
    for (const auto& [id, entity] : AppFacade::entityManager->GetEntityDict()) {
        const auto* const other = dynamic_cast<MovableEntity*>(entity.Get());
        if (other && other->multiplayerHorseDict.Contains(entId)) return;  // he has changed mounts
    }
    passenger->ForceToVoxelPos(false);
    if (wasSeated) {  // the mount may run on without him
        passenger->SetAnimatorBool(AnimatorView::RIDE_MOVING_HASH, false);
        passenger->SetAnimatorBool(AnimatorView::BOOST_HASH, false);
    }
    passenger->SetMultiplayerHorseToplogo(false, 0);
    passenger->SetMultiplayerHorseFootBottom(false, 0);
}

void EntityPlayer::DeleteAllMultiplayerHorse()
{
    for (const auto& [passengerId, bone] : multiplayerHorseDict) DeleteMultiplayerHorse(passengerId);
}

void EntityPlayer::UpdateMultiplayerHorse()
{
    if (multiplayerHorseDict.IsEmpty()) return;
    AnimateAlways(*this);  // new bodies have animators of their own
    if (modelView && modelView->horseAnim) {
        modelView->horseAnim->skipFrame = SkipFrameMode::ForceNotSkip;
        modelView->horseAnim->culling = AnimatorCulling::AlwaysAnimate;
    }
    const Ref<AnimatorView> pose = animatorView();
    for (const auto& [passengerId, boneName] : multiplayerHorseDict) {
        const auto passenger = AppFacade::entityManager->GetMovableEntity(passengerId);
        if (!passenger) continue;
        AnimateAlways(*passenger);
        // Without an animator on the rider the passenger keeps his last moving flag; the boost
        // flag comes from the entity and is set regardless.
        if (pose) passenger->SetAnimatorBool(AnimatorView::RIDE_MOVING_HASH, pose->GetBool(AnimatorView::RIDE_MOVING_HASH));
        passenger->SetAnimatorBool(AnimatorView::BOOST_HASH, isRideBoost);
        const Ref<Transform> bone = GetBone(boneName);
        if (!bone) {
            // Without its bone the seat stays, and the passenger is sent to his voxel position
            // until a later update finds the bone.
            passenger->ForceToVoxelPos(false);
            continue;
        }
        Vector3 position = bone->position();
        Quaternion rotation = bone->rotation();
        if (const auto* offset = multiplayerHorseOffsetDict.Find(passengerId)) {
            // The offset is in the bone's space: with the bone turned 90 degrees about y, an
            // offset of (0, 0, 1) moves him by (1, 0, 0). The position must be worked out first,
            // as the next line changes the rotation.
            position += rotation * offset->posOffset;
            rotation = rotation * Quaternion::Euler(offset->rotateOffset);
        }
        passenger->SetAgentPositionAndRotation(position, rotation);
    }
}

// ---- Vehicles

void EntityPlayer::SetVehicleStatus(bool inside, int controlType, float targetY)
{
    inVehicle = inside;
    vehicleControllerType = controlType;
    if (!inside) return StandIfLanded();
    // A fall still playing when he gets in would otherwise go on inside the vehicle.
    if (isFreeFall()) StopFreeFallAnim();
    SetAnimatorBool(AnimatorView::VEHICLE_FLY_HASH, isFly());
}

bool EntityPlayer::InDivingVehicle() const
{
    return inVehicle && vehicleControllerType == GameConst::VEHICLE_CONTROL_DIVING;
}

void EntityPlayer::OnLoadVehicle(float speedP, float speedB, Vector3 scale)
{
    if (modelView) UpdateModelScale(scale);
    // Both speeds must be above zero; with 6 and 0 the run speeds stay as they were. The same pair
    // is passed twice, and x stands for the whole scale.
    if (speedP > 0 && speedB > 0) SetRunAnimSpeed(speedP, speedB, speedP, speedB, scale.x);
}

}
