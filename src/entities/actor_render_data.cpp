/*
 * Converts an actor's voxel coordinates and stepped yaw into world values.
 */
#include "entities/actor_render_data.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Entites
{

bool ActorRenderData::ToWorld(Vector3& position) const
{
    return AppFacade::voxelManager->ChangeVoxelPos2Pos(x, y, z, position.x, position.y, position.z);
}

Vector3 ActorRenderData::GetPosition() const
{
    // An unfilled copy holds zeros, which would pass for a real position.
    if (!initialized) throw std::runtime_error("ActorRenderData not initilized");
    Vector3 position;
    if (!ToWorld(position) && GameLog::ErrorEnabled()) GameLog::LogDevError("voxel change pos invalid!");
    return position;
}

Vector4 ActorRenderData::GetPositionAndRot() const
{
    const Vector3 position = GetPosition();
    // A dir of 64 gives 64 * 360 / 256 = 90 degrees.
    return {position.x, position.y, position.z, yaw()};
}

}
