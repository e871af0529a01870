/*
 * Runs the player's sprints and dodges by keeping three parties in step: the base entity with its
 * animations, the motor that moves him, and the camera manager. InitDodgeParams must come first,
 * since its camera values are used when a dodge jump starts and again when it is reset. The wind
 * and current calls only convert and forward to the motor.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "entities/player/entity_main_player.h"
#include "movement/motor/player_motor_view.h"
#include "movement/slot_cursor.h"

namespace Draxen::Entites
{

using SpeedType = Game::PlayerMotorView::EnviromentMechanismSpeedType;

// ---- Sprint and dodge

void EntityMainPlayer::InitDodgeParams(LuaJitArrAccess* luaParams)
{
    int index = 1;
    playerMotorView->InitDodgeParams(luaParams, index);
    // The argument order is the slot order: target height, degree, time.
    SlotCursor::Over(luaParams, index).Read(dodgeTargetY, dodgeJumpCameraDegree, dodgeJumpCameraTime);
}

void EntityMainPlayer::StartSprint()
{
    EntityPlayer::StartSprint();
    playerMotorView->StartSprint(true);
    if (NavAgentActive()) StartMoveAnim();
}

void EntityMainPlayer::ResetDodge()
{
    // Clearing the flag while testing it makes a repeated call skip the roll and camera reset,
    // though sprinting is still stopped each time.
    if (std::exchange(isInDodge, false)) {
        playerMotorView->ResetRotateZ();
        AppFacade::cameraManager->onResetDodgeJumpCamera(dodgeJumpCameraTime);
    }
    StopSprintMove(true);
    playerMotorView->StopSprint();
}

void EntityMainPlayer::StopDodge()
{
    ResetDodge();
    EntityPlayer::StopDodge();
}

void EntityMainPlayer::SprintJump()
{
    if (NaviAgentActive()) StopMove();
    PlaySprintJump();
    playerMotorView->SprintJump();
}

void EntityMainPlayer::DodgeJump()
{
    PlayDodgeJump();
    playerMotorView->DodgeJump();
    AppFacade::cameraManager->onStartDodgeJumpCamera(dodgeTargetY, dodgeJumpCameraDegree, dodgeJumpCameraTime);
}

void EntityMainPlayer::DodgeCrash()
{
    PlayDodgeCrash();
    playerMotorView->DodgeCrash();
}

void EntityMainPlayer::OnDodgeEnd(bool crash)
{
    EntityPlayer::OnDodgeEnd(crash);
    playerMotorView->SetDodgeEnd();
    AppFacade::cameraManager->onResetDodgeJumpCamera(dodgeJumpCameraTime);
}

// ---- Currents and winds

void EntityMainPlayer::EnterEnvMechanism(Vector3 dir, float speed, int speedType, float maxSpeed, float minSpeed)
{
    // Without a motor the call is dropped, not kept for later.
    if (playerMotorView) playerMotorView->EnterEnvMechanism(dir, speed, SpeedType{speedType}, maxSpeed, minSpeed);
}

void EntityMainPlayer::ChangeEnvMechanismPara(Vector3 dir, float speed, int speedType, float maxSpeed, float minSpeed)
{
    if (playerMotorView) playerMotorView->ChangeEnvMechanismPara(dir, speed, SpeedType{speedType}, maxSpeed, minSpeed);
}

}
