/*
 * Applies positions from the logic, the scripts and animations to the entity's agent. Logic data
 * goes either straight to the agent or through the filter manager, which smooths it; a direct jump
 * also clears the filter, so that older samples can't pull the entity back. For the main player a
 * jump has to be passed on to the motor, the camera and the voxel world as well.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/math_util.h"
#include "entities/kinds/creatures/entity_vehicle.h"
#include "entities/managers/filter_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/navigation/nav_agent.h"
#include "host/scene/transform.h"
#include "movement/motor/motor_view.h"
#include "render/quality/quality_manager.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Entites
{

static constexpr float CAMERA_RESET_DISTANCE = 4;  // the camera doesn't glide after a longer jump

// ---- From the logic

void MovableEntity::AddActorPositionFilterData()
{
    // While syncing is forbidden the entity takes no position from here; at most its data drives
    // the vehicle that copies its owner. The position flag stays as it is.
    if (IsForbidPosSync()) {
        const Ref<EntityVehicle> vehicle = hasVehicleEnt ? GetVehicleEntity() : nullptr;
        if (vehicle && vehicle->copyVehicle) vehicle->ProcessOwnerMove(clientWorldData);
        return;
    }

    Vector3 pos;
    const bool isInSpace = clientWorldData.ToWorld(pos);
    if (CheckExitForceActorPos()) return ForceSetPos(pos.x, pos.y, pos.z);
    if (!isInSpace) return;

    const int flag = clientWorldData.set_pos_flag;
    // A turn during a skill counts as news even with flag 0, or the entity would keep its old
    // direction until it next moved.
    const bool turnsSkill =
        clientWorldData.doing_skill_flag == 1 && !Utility::MathUtil::Approximately(clientWorldData.y_dir, skillYDir);
    if (flag == 2 || flag == 3)
        ForceSetPos(pos.x, pos.y, pos.z);
    else if (flag == 1 || turnsSkill)
        MoveFiltered(pos);
    // Clearing the flag keeps the same position from being applied again in the next round.
    clientWorldData.set_pos_flag = 0;
}

void MovableEntity::MoveFiltered(Vector3 pos)
{
    const float yaw = clientWorldData.yaw();
    if (modelView || !AppFacade::qualityManager->LowDeviceMode()) {
        AppFacade::filterManager->AddFilterData(this, pos, yaw, clientWorldData.y_dir * ActorRenderData::DEGREES_PER_STEP);
        return;
    }
    // A weak device doesn't smooth what nobody sees.
    SetAgentPositionAndRotation({pos.x, pos.y, pos.z, yaw});
    // Samples from the time when it was still smoothed would otherwise move it away from the place
    // just set.
    AppFacade::filterManager->ClearFilterData(id);
}

void MovableEntity::RefreshFilterTimeAndPos()
{
    if (IsJumping()) AppFacade::filterManager->RefreshTargetTimeAndPos(this);
}

void MovableEntity::ForbidPosSync(bool forbid)
{
    // The flag stops new samples, and clearing the filter drops those already queued.
    forbidPosSync = forbid;
    if (forbid) AppFacade::filterManager->ClearFilterData(id);
}

void MovableEntity::ForceSetPos(float x, float y, float z)
{
    // The old position must be read before the agent is moved, since the length of the jump is
    // measured from it below.
    const Vector3 before = GetPositionVec3(), pos{x, y, z};
    SetAgentPositionAndRotation({x, y, z, clientWorldData.yaw()});
    if (auto* const player = dynamic_cast<EntityMainPlayer*>(this)) {
        player->RebasePlatformOffset();
        if (const auto motor = motorView()) motor->GoOnFromHere();
        player->actionPosReset();
        // The callback before this may have torn the player down, and then the camera and the
        // voxels must not hear of him.
        if (isTornDown()) return;
        // Squares are compared to save the root: a jump of 5 gives 25 > 16 and resets the camera,
        // one of exactly 4 doesn't.
        if ((pos - before).SquaredLength() > CAMERA_RESET_DISTANCE * CAMERA_RESET_DISTANCE)
            AppFacade::cameraManager->ResetCameraViewPosition();
        AppFacade::voxelManager->NotifyMainPlayerMove(pos);
    }
    AppFacade::filterManager->ClearFilterData(id);
}

// ---- From the scripts and from animations

void MovableEntity::ForceSyncPosition(Vector4 pos)
{
    if (Utility::MathUtil::IsInfinityOrNaN(pos)) return SetAgentPositionAndRotation(pos);  // which refuses it and says so
    serverPos = pos;

    // An enabled navigation agent would pull the player back.
    const Ref<NavAgent> agent = isMainPlayer() ? MotorNavAgent() : nullptr;
    const bool wasNavigating = agent && agent->enabled();
    if (wasNavigating) {
        agent->ClearPath();
        agent->SetEnabled(false);
    }

    if (isFollowNpc) UpdateMaterialId(pos.XYZ());
    if (isInRide()) rideSpeed = Vector3::Zero;
    SetAgentPositionAndRotation(pos);

    // The path was cleared above, so the destination has to be set again. Away from the mesh the
    // agent stays disabled.
    if (wasNavigating && agent->onMesh()) {
        agent->SetEnabled(true);
        agent->SetDestination(motorView()->navDest);
    }
    if (isFreeFall()) SetFreeFall(false);
}

void MovableEntity::FaceTo(float w)
{
    if (!positionAgent) return;
    SetAgentEulerAngles(w);
    // A yaw that isn't finite must not get into the stored server position, from which it could
    // spread.
    if (std::isfinite(w)) SetServerPosAngle(w);
}

void MovableEntity::AnimPositionChange(Vector3 deltaPos)
{
    if (!positionAgent) return;
    // Tiny steps count as none, but the agent is still set, with its position unchanged.
    if (deltaPos.Length() <= 0.00001f) deltaPos = Vector3::Zero;
    // The height belongs to the fall; an animation may only shift the entity sideways meanwhile.
    if (isFreeFall()) deltaPos.y = 0;
    SetAgentPosition(positionAgent->position() + deltaPos, true);
}

void MovableEntity::LevelAgent()
{
    if (positionAgent) SetAgentEulerAngles(positionAgent->eulerAngles().y);
}

}
