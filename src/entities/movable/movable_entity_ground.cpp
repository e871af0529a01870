/*
 * Finds the height and the material of the ground at a position. Voxels can answer for any entity,
 * and the main player on land is also checked against colliders by a ray cast downwards. The
 * height is returned, while the material from the voxel lookup stays in tempMaterialId, so
 * UpdateMaterialId and CheckMapSwim call a height method first and read that field straight after.
 */
#include "app/app_facade.h"
#include "app/const/entities.h"
#include "app/const/physics.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/ray_hit.h"
#include "host/scene/transform.h"
#include "movement/checks/move_util.h"
#include "movement/freewalk/free_walk_manager.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Entites
{

// How far the main player's voxel ground may lie from another height and still be believed.
static constexpr float SMALL_GAP = 0.5f, LARGE_GAP = 1.2f;

float MovableEntity::GetPositionHeight(float x, float y, float z, float rayLength)
{
    // Cleared up front because several paths below return without asking the voxels, and the last
    // query's material would otherwise stand.
    tempMaterialId = PhysxDef::DEFAULT;
    if (IsJumping()) {
        const auto* const player = dynamic_cast<const EntityMainPlayer*>(this);
        return player && player->inMobileArea ? y : GetVoxelViewPosition().y;
    }
    if (isFreeFall() || !stick || isInDodge || InFreeFly() || isInDiving() || CheckFlyCombatState()) return y;
    return GetMapHeight(x, y, z, rayLength, isMainPlayer());
}

float MovableEntity::GetMapHeight(float x, float y, float z, float rayLength, bool lerp)
{
    tempMaterialId = PhysxDef::DEFAULT;
    const Vector3 start{x, y + checkHeightOffset + 0.2f, z};
    if (!CheckMainPlayerHeight()) return FindVoxelGround(start, lerp).value_or(y);

    if (RayHit hit; Utility::MoveUtil::CheckDownRayCast(this, start, hit, rayLength)) {
        if (FreeWalk::FreeWalkManager::FREE_WALK_MODE) return hit.point.y;
        // The voxel lookup runs even if the collider's height wins, since it is what sets the
        // material.
        return ChooseGround(FindVoxelGround(start, false).value_or(y), hit.point.y);
    }
    const float ground = FindVoxelGround(start, lerp).value_or(y);
    // With y at 10, a voxel ground between 9.5 and 11.2 is taken; anything else is treated as
    // another floor and y stays.
    return ground - y < LARGE_GAP && y - ground < SMALL_GAP ? ground : y;
}

/// Also notes the material.
std::optional<float> MovableEntity::FindVoxelGround(Vector3 start, bool lerp)
{
    float height = 0;
    int customData = 0;
    if (!AppFacade::voxelManager->GetVoxelHeightAndCustomData(start, height, customData, lerp ? this : nullptr))
        return std::nullopt;
    tempMaterialId = VoxelManager::GetHitMaterial(customData);
    return height;
}

/// The collider is the more exact, unless the voxels know of a floor well above it.
float MovableEntity::ChooseGround(float voxelHeight, float colliderHeight) const
{
    const float gap = voxelHeight - colliderHeight;
    // With the collider at 10, voxels at 10.4 give 10 and voxels at 11 give 11. Voxels at 12 count
    // only if the agent is nearer to them: at 11.5 it gets 12, at 10.5 it gets 10.
    if (gap <= SMALL_GAP) return colliderHeight;
    if (gap < LARGE_GAP) return voxelHeight;
    if (!positionAgent) return colliderHeight;
    const float own = positionAgent->position().y;
    return std::abs(own - voxelHeight) < std::abs(own - colliderHeight) ? voxelHeight : colliderHeight;
}

bool MovableEntity::CheckMainPlayerHeight() const
{
    const int doing = clientWorldData.doing_type;
    const bool walksOnWater =
        clientWorldData.stand_on_water && (doing == GameConst::DOING_RUN_STAND || doing == GameConst::DOING_RUN);
    return isMainPlayer() && !isSwimming() && !walksOnWater;
}

void MovableEntity::UpdateMaterialId(Vector3 pos)
{
    GetPositionHeight(pos.x, pos.y, pos.z, MOVE_RAYCAST_LENGTH);
    materialId = tempMaterialId;
}

int MovableEntity::GetPositionMaterial(float x, float y, float z) const
{
    float height = 0;
    int customData = 0;
    if (!AppFacade::voxelManager->GetVoxelHeightAndCustomData({x, y + 1, z}, height, customData)) return PhysxDef::DEFAULT;
    return VoxelManager::GetHitMaterial(customData);
}

bool MovableEntity::CheckMapSwim(float x, float y, float z)
{
    // Called for the material it leaves behind; the height is dropped.
    GetMapHeight(x, y, z, MOVE_RAYCAST_LENGTH, false);
    return tempMaterialId == PhysxDef::WATER;
}

float MovableEntity::GetWaterDepth() const
{
    float depth = 0;
    return positionAgent && AppFacade::voxelManager->GetWaterDepth(positionAgent->position(), depth) ? depth : 0;
}

}
