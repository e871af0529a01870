/*
 * Switches the main player in and out of flight, hovering, swimming and diving, and turns the
 * buttons and keys for up and down into a single direction for each of them. A change of state
 * hands over to the base class, with the old mode's inputs or weights reset around it, and then
 * tells the camera. Parameters from the scripts are passed on to the motor view and the camera.
 * Swimming also moves the name plate and slows the camera for a while, which delayed steps undo.
 */
#include "app/app_facade.h"
#include "app/const/entities.h"
#include "app/const/time.h"
#include "app/coroutine_manager.h"
#include "camera/camera_manager.h"
#include "character/animation/view/animator_view.h"
#include "entities/player/entity_main_player.h"
#include "movement/freewalk/free_walk_manager.h"
#include "movement/motor/player_motor_view.h"
#include "movement/slot_cursor.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Entites
{

using Game::AnimatorView;

// ---- Up and down

static VerticalBtnState ButtonOrKey(VerticalBtnState button, float keyAxis)
{
    using enum VerticalBtnState;
    // A button hides the axis even when they disagree: Down with an axis of 1 gives Down. The
    // limits themselves don't count, so an axis of 0.5 gives None and 0.6 gives Up.
    if (button != None) return button;
    return keyAxis > 0.5f ? Up : keyAxis < -0.5f ? Down : None;
}

VerticalBtnState EntityMainPlayer::flyVertSt() const
{
    return ButtonOrKey(flyVertBtnSt, flyVertKeyValue);
}

VerticalBtnState EntityMainPlayer::floatVertSt() const
{
    // Hovering has a button of its own but shares the key axis with flight.
    return ButtonOrKey(floatVertBtnSt, flyVertKeyValue);
}

VerticalBtnState EntityMainPlayer::divingVertSt() const
{
    using enum VerticalBtnState;
    // Only the sign matters in the end: a button value of -1 with a key value of 1 gives Down, and
    // the key is heard only while the button value is 0.
    const int value = diveYBtnValue != 0 ? diveYBtnValue : inputDiveVertValue;
    return value > 0 ? Up : value < 0 ? Down : None;
}

// ---- Flight

void EntityMainPlayer::ChangeFloatingState(bool state)
{
    EntityPlayer::ChangeFloatingState(state);
    // Cleared on entry and on exit, so a press held through the change doesn't carry over into the
    // next hover.
    floatVertBtnSt = VerticalBtnState::None;
    BoardPlatform();
}

void EntityMainPlayer::ChangeFlyCombatState(bool state)
{
    EntityPlayer::ChangeFlyCombatState(state);
    BoardPlatform();
}

void EntityMainPlayer::ChangeFlyState(bool fly)
{
    // A repeated call must stop here, or it would reset the speed and tell the camera of the same
    // start or end twice.
    if (fly == isFly()) return;
    EntityPlayer::ChangeFlyState(fly);
    if (fly) {
        materialId = tempMaterialId = 0;
        if (!inVehicle) flyForbidMove = true;
        // The camera isn't told of the start while he floats, whereas the end below is reported in
        // either case.
        if (!CheckFloatingState()) AppFacade::cameraManager->OnFlyStart();
        return;
    }
    ResetFlySpeed();
    flyVertBtnSt = VerticalBtnState::None;
    LevelAgent();
    AppFacade::cameraManager->OnFlyEnd();
    if (playerMotorView) playerMotorView->OnStopFly();
    BoardPlatform();
}

void EntityMainPlayer::InitFlyParams(LuaJitArrAccess* luaParams)
{
    constexpr int FIRST_OWN_SLOT = 33;

    // Without a motor view nothing at all is read, and the player's own values below keep what
    // they had.
    if (!playerMotorView) return;
    int index = 1;
    playerMotorView->InitFlyParams(luaParams, index);
    AppFacade::cameraManager->InitFlyParams(luaParams, index);
    // The player's own eight values begin at this fixed slot, wherever the two readers before have
    // stopped. Their order here is the order in the script's array.
    index = FIRST_OWN_SLOT;  // without a view the camera reads nothing
    SlotCursor::Over(luaParams, index)
        .Read(flyHeight, gyroMinX, gyroUpMaxY, gyroDownMinY, gyroDownMaxY, gyroX, gyroY, flyUpDownWeightLimit);
}

void EntityMainPlayer::SetFlyProperty(LuaJitArrAccess* luaParams)
{
    // Without a motor view the values are dropped; nothing here keeps them for a later one.
    if (playerMotorView) playerMotorView->SetFlyProperty(luaParams);
}

void EntityMainPlayer::SetFlySound(std::string_view fSound, std::string_view boostSound, std::string_view boostSnapshot)
{
    flySound = fSound;
    boostFlySound = boostSound;
    boostFlySnapshot = boostSnapshot;
}

void EntityMainPlayer::SetForbidHighFly(bool forbid, float heightLimit, float lerp)
{
    forbidHighFly = forbid;
    if (playerMotorView) playerMotorView->OnChangeForbidHighFly(forbid, heightLimit, lerp);
}

bool EntityMainPlayer::InRideFlyMoving() const
{
    constexpr float MIN_SPEED = 0.01f;

    // On a mount its speed alone decides. Otherwise he must be flying, and a flight along a
    // navigation counts as moving even at speed 0.
    if (isInRide()) return rideSpeed.Length() > MIN_SPEED;
    return isFly() && (IsInFlyNaving() || forwardFlySpeed.Length() > MIN_SPEED);
}

// ---- Swimming. The delayed steps test the state again, so that only the last of quick changes shows.

void EntityMainPlayer::ChangeSwimState(bool swim, bool transition, bool fromJump, float offset)
{
    // Stored before the test below, so a call that repeats the state can still bring a new offset.
    swimOffset = offset;
    if (swim == isSwimming() || isTornDown()) return;
    if (swim && fromJump) {
        // Out of a jump the plate follows the head bone for 400 ms, until the delayed step sets
        // the height for swimming. The other way in lowers the head node at once.
        updateToplogoHeight = true;
        After(400, Call(this, &EntityMainPlayer::SetToSwimToplogoHeight, offset));
    } else if (swim) {
        AddHeadNodeY(-offset);
        AppFacade::cameraManager->SetCameraDelay(GameConst::SWIM_CAMERA_SPEED);
        After(500, Call(this, &EntityMainPlayer::ResetSwimCameraDelay));
    } else if (!isJumping) {
        // Leaving the water on foot. If he leaves it by a jump, the plate goes on following the
        // head bone and the camera's delay isn't touched.
        AppFacade::cameraManager->SetCameraDelay(GameConst::SWIM_CAMERA_SPEED);
        After(500, Call(this, &EntityMainPlayer::ResetOutSwimCameraDelay));
        updateToplogoHeight = false;
        ResetHeadNode();
    } else if (isInSurfing) {
        ResetHeadNode();  // the end of a surfer's jump leaves his name where it is
    }

    EntityPlayer::ChangeSwimState(swim, transition, fromJump, offset);
    if (swim) ForceToVoxelPos(true);
    // Tested again, because the calls since the first test may have torn him down.
    if (!isTornDown()) AppFacade::coroutineManager->BeginEntityCoroutine(OnChangeSwimCamera(swim), Id());
}

Routine EntityMainPlayer::OnChangeSwimCamera(bool swim)
{
    co_await GameConst::WAIT_SEC_DOT_ONE_HALF;
    // If he goes in and out within the wait, the first routine finds the state changed and stays
    // silent, and only the second tells the camera.
    if (isSwimming() == swim) AppFacade::cameraManager->OnChangeSwimState();
}

void EntityMainPlayer::SetToSwimToplogoHeight(float offset)
{
    if (!isJumping) updateToplogoHeight = false;
    ResetSwimToplogo(offset);
}

void EntityMainPlayer::ResetSwimCameraDelay()
{
    if (isSwimming() || isInRide() || isInSurfing) AppFacade::cameraManager->ResetCameraDelay();  // his jumps leave it
}

void EntityMainPlayer::ResetOutSwimCameraDelay()
{
    // If he jumps or swims again by now, the delay stays, except on a mount or while surfing,
    // where it is reset regardless.
    if ((!isJumping && !isSwimming()) || isInRide() || isInSurfing) AppFacade::cameraManager->ResetCameraDelay();
}

float EntityMainPlayer::GetCurrentWaterSurface() const
{
    float surface = 0, bottom = 0;
    // Callers must compare with NOT_FOUND before they use the height, as 0 may be a real surface.
    return AppFacade::voxelManager->GetWaterSurface(GetPositionVec3(), surface, bottom) ? surface : NOT_FOUND;
}

// ---- Diving

void EntityMainPlayer::ChangeDivingState(bool dive, bool jumpPrepare)
{
    if (dive == isInDiving()) return;
    // Both weights start from 0 on entry and on exit, so no blend is left over from the last dive.
    // The test above keeps a repeated call from wiping weights in use.
    SetDivingDirAniWeight(0);
    SetDivingGoAniWeight(0);
    EntityPlayer::ChangeDivingState(dive, jumpPrepare);
    if (!FreeWalk::FreeWalkManager::FREE_WALK_MODE) AppFacade::cameraManager->OnChangeDivingState();
}

void EntityMainPlayer::InitDivingParams(LuaJitArrAccess* luaParams)
{
    if (playerMotorView) playerMotorView->InitDivingParams(luaParams);
}

void EntityMainPlayer::SetDivingDirAniWeight(float weight)
{
    SetAnimatorFloat(AnimatorView::DIVING_DIR_WEIGHT_HASH, weight);
}

void EntityMainPlayer::SetDivingGoAniWeight(float weight)
{
    SetAnimatorFloat(AnimatorView::DIVING_GO_WEIGHT_HASH, weight);
}

}
