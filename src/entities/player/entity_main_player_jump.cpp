/*
 * Moves the player vertically on the client, in special jumps, free falls and on moving platforms.
 * Each update works out a step from speed and gravity, probes for ground by ray and then by
 * voxels, and either lands or shifts the agent through SetAgentHeight. The platform is kept as an
 * id and an offset, and every height change updates that offset. Entering or leaving the mobile
 * area decides who brings him down: on leaving, a running jump or fall is ended here.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/model/skeleton_view.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/checks/move_util.h"
#include "movement/motor/player_motor_view.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Entites
{

using Utility::MoveUtil;

static constexpr float MAX_LIFT = 1.2f;  // ground or a platform that is higher above the feet doesn't catch them
// Feet land this far above the deck, while the offset is measured from the deck itself. A deck at
// 10 gives a height of 10.01 and an offset of 0.
static constexpr float PLATFORM_CLEARANCE = 0.01f;
static constexpr float MAX_GAP = 0.2f;  // whoever comes to a platform higher above its deck falls

std::optional<EntityMainPlayer::Ground> EntityMainPlayer::VoxelGround(Vector3 origin, float length)
{
    float height = 0;
    int customData = 0;
    if (!AppFacade::voxelManager->GetVoxelHeightAndCustomData(origin, height, customData)) return std::nullopt;
    if (origin.y - height >= length || height - origin.y >= MAX_LIFT) return std::nullopt;
    return Ground{height, VoxelManager::GetHitMaterial(customData)};
}

void EntityMainPlayer::SetAgentHeight(float y, bool updateMaterialId)
{
    const Vector3 pos = positionAgent->position();
    // The agent moves first because the logic position below is read back from it.
    SetAgentPosition({pos.x, y, pos.z}, updateMaterialId);
    UpdatePlatformOffsetY(y);
    if (logicControl) SetLogicWorldPos(positionAgent->position(), positionAgent->eulerAngles().y);
}

// ---- The special jump

void EntityMainPlayer::SetSpecialJump(float jumpStartSpeed, float gravity)
{
    jumpSpeed = jumpStartSpeed;
    jumpGravity = gravity;
}

void EntityMainPlayer::UpdateJump()
{
    // Falling speed in a jump is capped by the free fall maximum, so SetMobileAreaFreeFallParam
    // affects jumps too. Speed 5 with gravity 20 over 0.05 s becomes 4, a step of 0.2.
    jumpSpeed = std::max(jumpSpeed - jumpGravity * Time::deltaTime, -freeFallMaxSpeed);
    const float step = jumpSpeed * Time::deltaTime;
    if (isFly()) {
        OnJumpEnd();
        actionEndSpecialJump();
    } else if (jumpSpeed > 0) {
        Rise(step);
    } else {
        Descend(step);
    }
}

void EntityMainPlayer::Rise(float step)
{
    if (MoveUtil::CheckJumpUpMove(this, step)) SetAgentHeight(positionAgent->position().y + step, false);
    const Ref<Transform> platform = PlatformAgent();
    if (!platform) return;
    const float deck = platform->position().y, height = positionAgent->position().y;
    // A deck passed on the way up catches him: feet at 10 and a deck at 10.8 put him at 10.81.
    if (height < deck && deck - height < MAX_LIFT) LandJump(deck + PLATFORM_CLEARANCE, deck);
}

void EntityMainPlayer::Descend(float step)
{
    constexpr float PROBE_START = 0.001f, MIN_PROBE_LENGTH = 0.002f;

    const Vector3 origin = positionAgent->position() + Vector3::Up * PROBE_START;
    // At the top of the jump the step can be 0, so a minimum length keeps the probe reaching just
    // below the feet.
    const float length = std::max(-step, MIN_PROBE_LENGTH);
    RayHit hit;
    const std::optional<Ground> ground = MoveUtil::DoubleDownRayCast(this, origin, hit, length, false)
                                             ? Ground{hit.point.y, hit.materialId}
                                             : VoxelGround(origin, length);
    if (ground) tempMaterialId = ground->materialId;
    const float height = ground ? ground->height : positionAgent->position().y + step;

    // The deck wins when it lies above the ground found, or above where the step would end.
    // Falling 0.3 from 10 with a deck at 9.8 lands at 9.81, not 9.7.
    if (const Ref<Transform> platform = PlatformAgent(); platform && platform->position().y > height)
        LandJump(platform->position().y + PLATFORM_CLEARANCE, platform->position().y);
    else if (ground)
        LandJump(height, height);
    else
        SetAgentHeight(height, false);
}

void EntityMainPlayer::LandJump(float height, float offsetHeight)
{
    OnJumpEnd();
    SetAgentHeight(height, true);
    // Replaces the offset that SetAgentHeight has just stored, which still included the clearance.
    UpdatePlatformOffsetY(offsetHeight);
    actionEndSpecialJump();
}

void EntityMainPlayer::ForceJumpEnd()
{
    EntityPlayer::OnJumpEnd();
}

void EntityMainPlayer::OnJumpEnd()
{
    ForceJumpEnd();
    if (isInSurfing || isInRide()) return;
    ResetHeadNode();
    updateToplogoHeight = false;
    After(500, Call(this, &EntityMainPlayer::ResetJumpCamera));
}

void EntityMainPlayer::ResetJumpCamera()
{
    // A new jump may have begun during the delay, and its camera must not be reset.
    if (!isJumping) AppFacade::cameraManager->ResetCameraDelay();
}

void EntityMainPlayer::UpdateToplogoHeight()
{
    if (const Ref<Transform> head = GetBone(Game::SkeletonView::HEAD_BONE_NAME))
        SetHeadNodeHeight(jumpToplogoOffset + head->position().y - positionAgent->position().y);
}

// ---- Free fall

void EntityMainPlayer::SetMobileAreaFreeFallParam(float gravity, float maxFallSpeed)
{
    freeFallGravity = gravity > 0 ? gravity : FREE_FALL_GRAVITY;
    freeFallMaxSpeed = maxFallSpeed > 0 ? maxFallSpeed : FREE_FALL_MAX_SPEED;
}

bool EntityMainPlayer::FreeFallPreCheck() const
{
    return !isSwimming() && !InFreeFly() && !forbidFreeFall && !isJumping && !isFreeFall();
}

void EntityMainPlayer::CheckMobileFreeFall()
{
    const Vector3 pos = positionAgent->position();
    CheckFreeFall(pos.x, pos.y, pos.z, -1);
}

void EntityMainPlayer::CheckFreeFall(float x, float y, float z, float checkLength)
{
    if (!FreeFallPreCheck()) return;
    const Vector3 origin{x, y + checkHeightOffset, z};
    // The ray starts above the feet, so a length passed in must include checkHeightOffset; zero or
    // less selects the default.
    const float length = checkLength > 0 ? checkLength : checkHeightOffset + FREE_FALL_CHECK_LENGTH;
    if (RayHit hit; MoveUtil::CheckDownRayCast(this, origin, hit, length)) return;
    float height = 0;
    int customData = 0;
    if (AppFacade::voxelManager->GetVoxelHeightAndCustomData(origin, height, customData) && origin.y - height <= length) return;

    freeFallSpeed = 0;
    if (isInRide()) {
        Mark(Mode::FreeFall, true);
    } else if (animatorView()) {
        SetFreeFall(true);
        actionSpecialFreeFall(true);
    }
    RebasePlatformOffset();
}

void EntityMainPlayer::UpdateFreeFall()
{
    constexpr float PROBE_START = 0.2f;

    const float seconds = Time::deltaTime;
    // Uses the speed from before this update: 4 with gravity 10 over 0.1 s drops 0.45, and the
    // speed then becomes 5.
    const float drop = freeFallSpeed * seconds + freeFallGravity * seconds * seconds / 2;
    const Vector3 pos = positionAgent->position(), origin = pos + Vector3::Up * PROBE_START;
    RayHit hit;
    const std::optional<Ground> ground = MoveUtil::CheckDownRayCast(this, origin, hit, drop + PROBE_START)
                                             ? Ground{hit.point.y, hit.materialId}
                                             : VoxelGround(origin, drop + PROBE_START);
    if (ground) {
        tempMaterialId = ground->materialId;
        SetAgentHeight(ground->height, true);
        return LandFreeFall();
    }
    SetAgentHeight(pos.y - drop, false);
    freeFallSpeed = std::min(freeFallMaxSpeed, freeFallSpeed + freeFallGravity * seconds);
}

void EntityMainPlayer::LandFreeFall()
{
    Mark(Mode::FreeFall, false);
    freeFallSpeed = 0;
    actionSpecialFreeFall(false);
    StopFreeFallAnim();
}

// ---- Moving platforms

Ref<Transform> EntityMainPlayer::PlatformAgent() const
{
    // Looked up by id on each call, with 0 for no platform, so callers must handle null once the
    // entity is gone.
    const Ref<Entity> platform = platformEntId != 0 ? AppFacade::entityManager->GetEntity(platformEntId) : nullptr;
    return platform ? platform->positionAgent : nullptr;
}

void EntityMainPlayer::EnterMobilePlatform(Entity* platform)
{
    if (!platform || !platform->positionAgent || !positionAgent) return;
    // Must be stored before BoardPlatform, which finds the platform by this id.
    platformEntId = platform->id;
    platformOffset = positionAgent->position() - platform->positionAgent->position();
    platformOffset.y = std::max(platformOffset.y, 0.0f);  // from below it is lifted onto the platform
    actionEnterMobilePlatform(platformEntId, platformOffset);
    BoardPlatform();
}

/// From here on the client moves him: the logic, which brings him down elsewhere, doesn't know the deck.
void EntityMainPlayer::BoardPlatform()
{
    if (!IsCarried() || !PlatformAgent()) return;
    if (playerMotorView) playerMotorView->GoOnFromHere();
    const Vector3 pos = GetPositionVec3();
    CheckFreeFall(pos.x, pos.y, pos.z, checkHeightOffset + MAX_GAP);
}

void EntityMainPlayer::ExitMobilePlatform(Entity* platform)
{
    // Leaving a platform other than the current one is ignored, so entering B before leaving A
    // keeps B.
    if (platform && platform->id == platformEntId) actionExitMobilePlatform(std::exchange(platformEntId, 0));
}

void EntityMainPlayer::SetInMobileArea(bool inArea)
{
    // The new flag must be in place before the rebase, which reads it.
    const bool wasInArea = std::exchange(inMobileArea, inArea);
    RebasePlatformOffset();
    if (inArea && !wasInArea) BoardPlatform();
    if (!wasInArea || inArea) return;  // from here on the logic brings him down
    if (isFreeFall()) LandFreeFall();
    if (!isJumping) return;
    OnJumpEnd();
    actionEndSpecialJump();
}

void EntityMainPlayer::RebasePlatformOffset()
{
    const Ref<Transform> platform = inMobileArea ? PlatformAgent() : nullptr;
    if (platform) platformOffset = GetPositionVec3() - platform->position();
}

void EntityMainPlayer::UpdatePlatformOffsetY(float newY)
{
    // Only the height changes here; the sideways offset stays as last measured.
    if (const Ref<Transform> platform = PlatformAgent()) platformOffset.y = newY - platform->position().y;
}

}
