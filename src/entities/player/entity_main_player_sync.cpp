/*
 * Carries the position from the logic core to the player's object and back, measures his speed,
 * and handles skill state, masked skill animation and facing. DetectGround and onBornInNewSpace
 * take the place from clientWorldData, while SetLogicWorldPos writes a place into both
 * clientWorldData and the core. Entering a skill without a move mask holds position updates back
 * through skillLockFrame. During a masked skill, UpdateSkillMaskAnim has to be called repeatedly
 * to keep the animation layer in step with the stick.
 */
#include "app/app_facade.h"
#include "app/const/entities.h"
#include "character/animation/view/animator_view.h"
#include "entities/managers/filter_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/navigation/nav_agent.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/checks/move_util.h"
#include "movement/freewalk/free_walk_manager.h"
#include "movement/motor/player_motor_view.h"
#include "render/pipeline/static_render_manager.h"
#include "script/logic/core_dll.h"
#include "script/logic/core_manager.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Entites
{

using Core::CoreManager;

// ---- The logic's position

void EntityMainPlayer::SetLogicControlFlag(bool control)
{
    // Only the change from on to off drops the filter data; setting the flag to what it already is
    // clears nothing.
    if (const auto me = AppFacade::me(); me && logicControl && !control) AppFacade::filterManager->ClearFilterData(me->id);
    logicControl = control;
}

bool EntityMainPlayer::NeedUpdateActorPos() const
{
    // The comparison is strict: a skill entered in logic frame 120 lets the position be updated
    // again from frame 121 on.
    return (ForceActorPos() || (logicControl && !IsCarried())) && CoreManager::logicFrame > skillLockFrame;
}

void EntityMainPlayer::DetectGround()
{
    constexpr float SNAP_DISTANCE = 0.5f;

    if (FreeWalk::FreeWalkManager::FREE_WALK_MODE) return;
    // serverPos keeps the logic's place as it came; only the local copy is moved to the ground.
    Vector4 pos = serverPos = clientWorldData.GetPositionAndRot();
    if (!isJumping && !isFreeFall() && stick && !isInDodge && !InFreeFly()) {
        const float ground = GetPositionHeight(pos.x, pos.y, pos.z, RAYCAST_LENGTH);
        // Small differences between logic and ground are evened out, larger ones are left as real
        // height. At a height of 10, ground at 10.3 draws the player up to it, but ground at 10.6
        // does not.
        if (std::abs(ground - pos.y) < SNAP_DISTANCE) pos.y = ground;
    }
    SetAgentPositionAndRotation(pos);
}

void EntityMainPlayer::onBornInNewSpace()
{
    if (AppFacade::staticRenderMgr) AppFacade::staticRenderMgr->BackToNormalState();
    AppFacade::voxelManager->onBornInNewSpace();
    // Has to come before the position is read, or he would be placed by the data from before the
    // change of space.
    UpdateClientWorldData();
    SetAgentPositionAndRotation(clientWorldData.GetPositionAndRot());
}

void EntityMainPlayer::OnLeaveSpace()
{
    if (const Ref<NavAgent> agent = MotorNavAgent()) agent->SetEnabled(false);
    AppFacade::voxelManager->OnLeaveSpace();
}

void EntityMainPlayer::ForceSyncPosition(Vector4 pos)
{
    EntityPlayer::ForceSyncPosition(pos);
    RebasePlatformOffset();
    // After the base class has moved him, so that the leap is not taken for speed: 100 units in
    // 0.02 seconds would read as 5000.
    ResetCurrentSpeed();
    AppFacade::voxelManager->NotifyMainPlayerMove(GetPositionVec3());
    if (!isJumping) return;
    OnJumpEnd();
    actionEndSpecialJump();
}

void EntityMainPlayer::SetLogicWorldPos(Vector3 pos, float angle)
{
    const auto [x, y, z] = AppFacade::voxelManager->ChangePos2VoxelPos(pos);
    // A negative angle is brought round by one turn before it is cut into steps, so -90 counts as
    // 270. Adding a single turn is enough only for angles down to -360.
    const int dir = Mathx::ToInt(std::floor((angle < 0 ? angle + 360 : angle) / ActorRenderData::DEGREES_PER_STEP));
    clientWorldData.x = x, clientWorldData.y = y, clientWorldData.z = z;  // the logic reports only its own moves
    clientWorldData.dir = static_cast<uint8_t>(dir);
    Core::CoreDll::SetPlayerWorldPos(x, y, z, dir);
    AppFacade::filterManager->ClearFilterData(id);  // or he would go on to where the logic had him before
}

bool EntityMainPlayer::InMoveGuide() const
{
    return clientWorldData.doing_ctrl_run_attack_skill_flag == 1 ||
           clientWorldData.doing_type == GameConst::DOING_CTRL_DIR_ATTACK;
}

void EntityMainPlayer::ResetCurrentSpeed()
{
    currentPlayerSpeed = 0;
    lastPlayerPosition = GetPositionVec3();
    lastPlayerPositionTime = static_cast<float>(Time::realtimeSinceStartup());
}

void EntityMainPlayer::UpdateCurrentSpeed(float now)
{
    if (inLoadingFlag || !positionAgent) {
        currentPlayerSpeed = 0;
    } else if (now != lastPlayerPositionTime) {
        const Vector3 position = positionAgent->position();
        currentPlayerSpeed = Vector3::Distance(position, lastPlayerPosition) / (now - lastPlayerPositionTime);
        lastPlayerPosition = position;
        lastPlayerPositionTime = now;
    }
}

// ---- Skills

void EntityMainPlayer::EnterSkillState(bool maskMove)
{
    EntityPlayer::EnterSkillState(maskMove);
    // A skill that allows moving sets no lock, so the logic's position continues to be applied in
    // the same frame.
    if (!maskMove) skillLockFrame = CoreManager::logicFrame;
}

void EntityMainPlayer::ChangeBulletTime(bool start, float speed)
{
    bulletTime = start;
    // The speed given counts only at the start; the end always goes back to 1.
    ChangeSkillSpeed(start ? speed : 1);
    ForbidPosSync(start);
    if (start && playerMotorView) playerMotorView->GoOnFromHere();
}

/// The clip plays on the layers of the upper and of the whole body, so that either can take over at any moment.
void EntityMainPlayer::PlaySkillMaskAnim(int skillAnimHash, float transitionDuration, float speed)
{
    EntityPlayer::PlaySkillMaskAnim(skillAnimHash, transitionDuration, speed);
    const auto view = animatorView();
    if (!view) return;
    view->SimplePlaySkillAnim(skillAnimHash, transitionDuration, speed);
    // Starts out as if the stick were pushed. If it is not, the next UpdateSkillMaskAnim switches
    // over.
    inSkillMaskMove = true;
    view->SwitchSkillLayer(true);
}

void EntityMainPlayer::UpdateSkillMaskAnim()
{
    // Goes on only when stick and layer disagree, so the view is told of changes and not called
    // every time.
    if (!inMaskSkillAnim || StickInputing() == inSkillMaskMove) return;
    inSkillMaskMove = !inSkillMaskMove;
    if (const auto view = animatorView()) view->SwitchSkillLayer(inSkillMaskMove);
}

void EntityMainPlayer::StopMaskMove()
{
    // The flag is cleared and tested in one go, so the layer is switched back only if the moving
    // one was on.
    if (inMaskSkillAnim && std::exchange(inSkillMaskMove, false)) {
        if (const auto view = animatorView()) view->SwitchSkillLayer(false);
    }
    EntityPlayer::StopMaskMove();
}

void EntityMainPlayer::RegLockIdAccess(LuaArrAccess* access)
{
    luaLockedIdAccess = access;
}

uint32_t EntityMainPlayer::lockedId() const
{
    const double locked = luaLockedIdAccess ? luaLockedIdAccess->GetDouble(1) : 0;
    // Lua numbers are doubles, and converting one outside the range of uint32_t is undefined in
    // C++. Negative, too large and NaN values all fail the test and give 0, as does a missing
    // access.
    return locked >= 0 && locked <= UINT32_MAX ? static_cast<uint32_t>(locked) : 0;
}

// ---- Moving and facing

void EntityMainPlayer::ForceStopMove()
{
    if (playerMotorView) playerMotorView->ForceStopMove();
}

bool EntityMainPlayer::CheckCanMoveTo(float length)
{
    constexpr float TOLERANCE = 0.5f;

    Vector3 direction = positionAgent->forward();
    float free = length;
    // free starts at the full length and is compared after the check. For a length of 5, a free
    // way of 4.6 is enough and one of 4.4 is not.
    return Utility::MoveUtil::CheckCanMoveTo(this, length, direction, free) && free >= length - TOLERANCE;
}

float EntityMainPlayer::GetFaceTo() const
{
    return positionAgent->eulerAngles().y;
}

void EntityMainPlayer::FaceToTarget(const Transform& target)
{
    SetAgentLookAt(target.position());
}

void EntityMainPlayer::DeltaFaceTo(float degrees)
{
    // Turns by degrees from the present facing and leaves the tilt on the other two axes as it is.
    SetAgentRotation(Quaternion::Euler(positionAgent->eulerAngles() + Vector3{0, degrees, 0}));
}

void EntityMainPlayer::SetRotateBeforeRoll()
{
    playerMotorView->SetRotate();
}

float EntityMainPlayer::GetJoyStickRotation() const
{
    return playerMotorView->GetRotate();
}

}
