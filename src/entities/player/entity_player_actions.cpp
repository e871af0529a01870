/*
 * Starts and ends jumps, dodges, death and revival by driving animator states, triggers and pose
 * locks. A jump runs from PlayJumpAction through PrepareJump into one of four branches, and
 * SetJumpState records it and later sends the end trigger. Dodges begin in StartDodge and end in
 * OnDodgeEnd. The player's end triggers are cleared before the matching state is played, so that
 * one left over from earlier can't cut the new action short. On a mount, the horse and the
 * passengers are driven along with the rider.
 */
#include "entities/player/entity_player.h"

#include "app/app_facade.h"
#include "app/const/entities.h"
#include "camera/camera_manager.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "entities/managers/entity_manager.h"
#include "entities/managers/filter_manager.h"
#include "entities/player/entity_main_player.h"
#include "movement/motor/player_motor_view.h"

namespace Draxen::Entites
{

using Game::ANIM_TYPE;
using Game::AnimatorView;
using Game::PoseLock;

// ---- Jumps

void EntityPlayer::PlayJumpAction(bool second, bool fromSwim)
{
    PrepareJump();
    ChangeAnimSpeed(1);
    SetAnimatorTrigger(AnimatorView::JUMP_END_HASH, false);

    // The cast gives null for everyone but the main player, so the surfing and skiing branch is
    // his alone.
    const auto me = dynamic_cast<EntityMainPlayer*>(this);
    // On a board no jump state is played here, only the cloth changes; SetJumpState below still
    // marks him as jumping.
    if (me && (me->isInSurfing || me->isInSkiing)) {
        SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_RUN);
    } else if (isInRide()) {
        PlayRideJump();
    } else if (animatorView() && animatorView()->GetBool(AnimatorView::ANIM_IN_COMBAT_HASH)) {
        // Player and weapon play the same state with the same blend of 0.1, which keeps the two in
        // step.
        const int state = second ? AnimatorView::ANIM_JUMP02_COMBAT_HASH : AnimatorView::ANIM_JUMP_COMBAT_HASH;
        PlayAnimation(state, 0, 0.1f);
        PlayWeaponFullAnim(state, 0.1f);
    } else {
        PlayGroundJump(second, fromSwim);
        SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_RUN);
    }
    SetJumpState(true);
}

void EntityPlayer::PrepareJump()
{
    const auto me = dynamic_cast<EntityMainPlayer*>(this);
    // Other players only leave their swim state. What follows deals with navigation, filter data
    // and the camera, and is done for the main player alone.
    if (!me) {
        ChangeSwimState(false, false, false, 0);
        return;
    }
    if (NaviAgentActive()) StopMove();
    AppFacade::filterManager->ClearFilterData(id);
    // Meant for a jump out of the water, so surfing and riding are excluded even when the doing
    // type still says swimming.
    if (!me->isInSurfing && !isInRide() && InSwimDongType()) {
        AppFacade::cameraManager->SetCameraDelay(10);
        me->updateToplogoHeight = true;
    }
}

void EntityPlayer::PlayRideJump()
{
    if (!modelView) return;
    modelView->SetVehicleAnimTrigger(AnimatorView::JUMP_END_HASH, false, ANIM_TYPE::HORSE);
    modelView->PlayVehicleAnim(AnimatorView::JUMP_HASH, ANIM_TYPE::HORSE);
    // The horse has already jumped by now. A hash of 0 means there is no jump animation for the
    // people on it, so rider and passengers keep their pose.
    if (rideJumpAnimHash == 0) return;
    ForcePlayAnimation(rideJumpAnimHash, 0, 0);
    for (const auto& [passengerId, bone] : multiplayerHorseDict) {
        const auto passenger = AppFacade::entityManager->GetEntity(passengerId);
        // Passengers play their own variant of the jump, not the rider's. Seats whose entity can't
        // be found or isn't a player are passed over.
        if (passenger && passenger->isPlayer()) passenger->PlayAnimation(rideJumpHAnimHash, 0, 0);
    }
}

void EntityPlayer::PlayGroundJump(bool second, bool fromSwim)
{
    // The main player is judged by his stick or navigation, others by their doing type. The last
    // doing type counts too, so a run that has just been replaced by another doing still gives a
    // moving jump.
    const bool moving = isMainPlayer() ? StickInputing() || NaviAgentActive()
                                       : clientWorldData.doing_type == GameConst::DOING_RUN ||
                                             clientWorldData.last_doing_type == GameConst::DOING_RUN;
    // The order decides when several conditions hold: moving beats fromSwim, and fromSwim beats
    // second. Standing with both fromSwim and second set plays ANIM_JUMP_FROM_SWIM, while moving
    // with both set plays ANIM_JUMP02_MOVE_HASH.
    if (moving)
        PlayAnimation(second ? AnimatorView::ANIM_JUMP02_MOVE_HASH : AnimatorView::ANIM_JUMP_MOVE_HASH, 0, 0.1f);
    else if (fromSwim)
        PlayAnimation(AnimatorView::ANIM_JUMP_FROM_SWIM, 0, 0.1f);
    else if (second)
        PlayAnimation(AnimatorView::ANIM_JUMP02_NORMAL_HASH, 0, 0.3f);
    else
        PlayAnimation(AnimatorView::ANIM_JUMP_NORMAL_HASH, 0, 0.1f);
}

void EntityPlayer::SetJumpState(bool jumping)
{
    // Written before the animator is looked up, so IsJumping is right even for a player without a
    // view.
    isJumping = jumping;
    if (const auto view = animatorView()) {
        if (!jumping) {
            view->SetTrigger(AnimatorView::JUMP_END_HASH, true);
            SetWeaponTrigger(AnimatorView::JUMP_END_HASH, true);
            if (!isFreeFall()) StopFreeFallAnim();  // the pose of a fall that ended meanwhile
            if (isInRide()) EndRideJump();
        }
        view->SetDisengageLayer();
    }
    if (!isMainPlayer()) return;
    // The camera is told about both the start and the end of a jump, but it shakes at the end
    // only.
    if (!jumping) AppFacade::cameraManager->PlayCameraShake("jump_end", 1, 1);
    AppFacade::cameraManager->OnPlayJump(jumping);
}

void EntityPlayer::EndRideJump()
{
    modelView->SetVehicleAnimTrigger(AnimatorView::JUMP_END_HASH, true, ANIM_TYPE::HORSE);
    // The counterpart of the test in PlayRideJump: without a rider animation the passengers were
    // never sent into a jump, so only the horse needs the end trigger.
    if (rideJumpAnimHash == 0) return;
    for (const auto& [passengerId, bone] : multiplayerHorseDict) {
        if (const auto passenger = AppFacade::entityManager->GetEntity(passengerId))
            passenger->SetAnimatorTrigger(AnimatorView::JUMP_END_HASH, true);
    }
}

bool EntityPlayer::StickInputing() const
{
    return motorView() && motorView()->StickInputing();
}

bool EntityPlayer::InSwimDongType() const
{
    return clientWorldData.doing_type == GameConst::DOING_SWIM_STAND || clientWorldData.doing_type == GameConst::DOING_SWIM;
}

// ---- Dodges

void EntityPlayer::StopDodge()
{
    // Ends the sprint and asks the animator to leave the dodge. The isInDodge flag isn't touched
    // here; OnDodgeEnd clears it.
    isInSprint = false;
    SetAnimatorBool(AnimatorView::SPRINT_HASH, false);
    SetAnimatorTrigger(AnimatorView::DODGE_END_HASH, true);
}

void EntityPlayer::PlaySprintJump()
{
    if (!isMainPlayer()) ChangeSwimState(false, false, false, 0);
    ChangeAnimSpeed(1);
    StartDodge(AnimatorView::SPRINT_JUMP_HASH);
}

void EntityPlayer::PlayDodgeJump()
{
    StartDodge(AnimatorView::DODGE_JUMP_HASH);
}

void EntityPlayer::StartDodge(int stateHash)
{
    isInDodge = true;
    SetAnimatorTrigger(AnimatorView::DODGE_END_HASH, false);
    SetAnimatorTrigger(AnimatorView::DODGE_FALL_HASH, false);
    PlayAnimation(stateHash, 0, 0);
    SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_RUN);
}

void EntityPlayer::PlayDodgeCrash()
{
    StopMoveAnim();
    SetAnimatorTrigger(AnimatorView::DODGE_CRASH_END_HASH, false);
    PlayAnimation(AnimatorView::DODGE_CRASH_HASH, 0, 0);
    SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_RUN);
}

void EntityPlayer::OnDodgeEnd(bool crash)
{
    isInDodge = false;
    // A crash ends through the trigger that PlayDodgeCrash cleared, a normal dodge through the
    // fall trigger that StartDodge cleared.
    SetAnimatorTrigger(crash ? AnimatorView::DODGE_CRASH_END_HASH : AnimatorView::DODGE_FALL_HASH, true);
}

void EntityPlayer::ChangeSwimSprint(bool sprint)
{
    SetAnimatorBool(AnimatorView::BOOST_HASH, sprint);
}

// ---- Death

void EntityPlayer::UpdateEntityDeadState(bool state, float delay, float duration)
{
    CombatEntity::UpdateEntityDeadState(state, delay, duration);
    // The lock follows the state, so this call also releases it when the player is no longer dead.
    LockPose(PoseLock::Dead, state);
    // Coming back to life plays nothing here. PlayReborn shows a revival of its own, while
    // OnAliveAction returns him to his current activity.
    if (!state) return;
    SetAnimatorTrigger(AnimatorView::QUIT_DIE_HASH, false);
    ForcePlayAnimation(AnimatorView::DIE_HASH, 0, 0);
    SetWeaponTrigger(AnimatorView::QUIT_DIE_HASH, false);
    PlayWeaponFullAnim(AnimatorView::DIE_HASH, 0.1f);
}

void EntityPlayer::PlayReborn()
{
    LockPose(PoseLock::Dead, false);
    ForcePlayAnimation(AnimatorView::STATE_REBORN_HASH, 0, 0.1f);
    PlayWeaponFullAnim(AnimatorView::STATE_REBORN_HASH, 0.1f);
}

void EntityPlayer::OnAliveAction()
{
    LockPose(PoseLock::Dead, false);
    SetAnimatorTrigger(AnimatorView::QUIT_DIE_HASH, true);
    SetWeaponTrigger(AnimatorView::QUIT_DIE_HASH, true);
    if (const auto view = animatorView()) view->ForcePlay([&] { view->UpdateParamValues(); });  // he takes up what he was doing
    StandIfLanded();
    // Flying wins if both hold. The lock is taken last, after the parameters are refreshed and
    // StandIfLanded has run.
    if (isFly() || isInDiving()) LockPose(isFly() ? PoseLock::Fly : PoseLock::Dive, true);
}

}
