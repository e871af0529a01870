/*
 * Adds a player's own diving to that of CombatEntity: motor moves for preparing, sprinting and
 * choking, the flags for low air and choking, and a search for a place to surface. The overrides
 * call the base class first, and a sprint it refuses goes no further. Moves go through
 * PlayerMotor, so a player without that motor changes only flags and animation.
 */
#include "entities/player/entity_player.h"

#include "app/app_facade.h"
#include "character/animation/view/animator_view.h"
#include "core/game_log.h"
#include "host/scene/transform.h"
#include "movement/motor/player_motor_view.h"
#include "script/lua_table.h"
#include "script/voxels/voxel_data.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Entites
{

using Game::AnimatorView;

Ref<Game::PlayerMotorView> EntityPlayer::PlayerMotor() const
{
    return motorView().As<Game::PlayerMotorView>();
}

void EntityPlayer::OnPrepareDiving()
{
    CombatEntity::OnPrepareDiving();
    if (const auto motor = PlayerMotor()) motor->StartDivingPrepareMove();
}

void EntityPlayer::ResetDivingParas()
{
    CombatEntity::ResetDivingParas();
    // Cleared directly, because SetDivingAirLess and SetDivingChocking ignore calls once the
    // player isn't diving.
    isDivingAirLess = isDivingChock = false;
    SetAnimatorBool(AnimatorView::DIVING_AIR_LESS_HASH, false);
}

bool EntityPlayer::SetDivingSprint(bool sprint)
{
    if (!CombatEntity::SetDivingSprint(sprint)) return false;
    // Only the start of a sprint needs a move; ending one still returns true but leaves the motor
    // alone.
    if (const auto motor = PlayerMotor(); motor && sprint) motor->StartDivingSprintMove();
    return true;
}

void EntityPlayer::SetDivingAirLess(bool airLess)
{
    // Calls outside a dive and repeats of the current value are ignored, so the animator is
    // written only on a change.
    if (!isInDiving() || airLess == isDivingAirLess) return;
    SetAnimatorBool(AnimatorView::DIVING_AIR_LESS_HASH, airLess);
    isDivingAirLess = airLess;
}

void EntityPlayer::SetDivingChocking(bool chocking, bool needChockingMove)
{
    if (!isInDiving() || chocking == isDivingChock) return;
    isDivingChock = chocking;
    SetAnimatorTrigger(AnimatorView::DIVING_AIR_CHOCK_DYING_HASH, true);

    const auto motor = PlayerMotor();
    if (!motor || !chocking || !needChockingMove) return;
    const Vector3 pos = positionAgent->position();
    float reachable = 0, surface = 0;
    // With no place to float to, both heights become the current one: at y = 12 the move gets 12
    // and 12, so there is nothing to rise.
    if (!AppFacade::voxelManager->GetDiveFloatPos(pos, reachable, surface)) reachable = surface = pos.y;
    motor->StartDivingChockFloatMove(reachable, surface);
}

void EntityPlayer::CheckExitDivingRoomPos(LuaTable* paras)
{
    constexpr float MAX_PROBES = 10000;

    const auto motor = PlayerMotor();
    if (!motor || !paras) return;
    const float distance = motor->diving.divingRoomCheckDistance, interval = motor->diving.divingRoomCheckInterval;
    const Vector3 start = paras->RawGet("startPos", Vector3::Zero);
    const Vector3 dir = paras->RawGet("dir", Vector3::Zero).Normalized();
    // Written ahead of the search, so that each return below without a find leaves false.
    paras->RawSet("hasResult", Value::Of(false));
    // Limits the number of probes: 50 with an interval of 0.001 would take 50000 and is refused.
    // The negated form also catches an interval that is zero, negative or not a number.
    if (distance > 0 && !(interval > 0 && distance / interval <= MAX_PROBES))
        return GameLog::Error("CheckExitDivingRoomPos: the check interval {0} is too small", interval);

    const auto voxels = AppFacade::voxelManager;
    // The start point is probed too, the far end isn't: distance 5 with interval 2 probes at 0, 2
    // and 4.
    for (float along = 0; along < distance; along += interval) {
        const Vector3 point = start + dir * along;
        int minLayer = 0, maxLayer = 0, customData = 0;
        // A failed check ends the whole search instead of moving on to the next point.
        if (!voxels->CheckVoxelExistAtPoint(point, minLayer, maxLayer, customData)) return;
        float reachable = 0, surface = 0;
        if (voxels->IsInWater(point, false, false) && voxels->GetDiveFloatPos(point, reachable, surface) &&
            reachable >= point.y + VoxelRuntime::VoxelDefineData::MaxCharacterHeight) {
            // The direction has length 1, so the target lies one unit past the probe: a hit at 4
            // gives a target at 5.
            paras->RawSet("targetPos", Value::Of(point + dir));
            paras->RawSet("waterSurface", Value::Of(surface));
            paras->RawSet("hasResult", Value::Of(true));
            return;
        }
    }
}

}
