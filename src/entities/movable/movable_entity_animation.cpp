/*
 * Carries changes of movement over to the animator: its flags, triggers and clips, the wings of a
 * vehicle and the cloth material. StopMoveAnim is the common end of a move, and ResumeOwnMoveAnim
 * chooses between it and StartMoveAnim by asking IsUnderway. Functions that fetch the animator
 * view themselves leave out its part when there is none.
 */
#include "app/const/entities.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "entities/kinds/creatures/entity_vehicle.h"
#include "host/scene/time.h"

namespace Draxen::Entites
{

using Game::ANIM_TYPE;
using Game::AnimatorView;

static constexpr float FALL_DELAY_AFTER_FLOATING = 0.2f;  // seconds

// ---- Moving

void MovableEntity::StopMoveAnim()
{
    // A passenger keeps his pose: nothing below runs, not even the overridable stops.
    if (onMultiplayerHorse) return;
    if (const auto vehicle = vehicleForbidMoveAnim ? GetVehicleEntity() : nullptr) vehicle->StopMoveAnim();
    if (const auto view = animatorView()) view->StopMove();
    StopFlyMove();
    StopRideMove();
    StopSprintMove(false);
    StopDivingMoveAni();
    // Must follow StopDivingMoveAni, which sets the idle cloth even for a rider.
    SetClothMaterial(isInRide() ? GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_RIDE
                                : GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_IDLE);
}

bool MovableEntity::IsUnderway() const
{
    const bool isMovedByLogic = clientWorldDataPtr && clientWorldDataPtr->doing_type == GameConst::DOING_RUN;
    // The main player counts only while navigating. Another entity also counts while the logic has
    // it running, or while it follows an NPC with its agent enabled.
    return isInNaving || (!isMainPlayer() && (isMovedByLogic || (isFollowNpc && IsNavAgentEnabled())));
}

void MovableEntity::ResumeOwnMoveAnim()
{
    IsUnderway() ? StartMoveAnim() : StopMoveAnim();
}

void MovableEntity::TryStopFlyMoveAnim()
{
    if (!IsInFlyNaving()) StopMoveAnim();
}

void MovableEntity::SetMaskMoveAnim(float moveAnimType)
{
    const auto view = animatorView();
    if (!view) return;
    view->SetMaskMoveAnim(moveAnimType);
    if (!IsHovering()) return;
    modelView->SetVehicleAnimBool(AnimatorView::FLY_MOVING_HASH, true, ANIM_TYPE::WING);
    modelView->SetVehicleAnimBool(AnimatorView::MASK_MOVING_HASH, true, ANIM_TYPE::WING);
    modelView->SetVehicleAnimFloat(AnimatorView::MASK_MOVE_HASH, moveAnimType, ANIM_TYPE::WING);
}

void MovableEntity::SetMaskMoveStop()
{
    SetAnimatorBool(AnimatorView::ANIM_MOVE_HASH, false);
    if (!modelView) return;
    // The wings are cleared without asking IsHovering, so a mask move begun while hovering can
    // still be ended after the hovering has.
    modelView->SetVehicleAnimBool(AnimatorView::FLY_MOVING_HASH, false, ANIM_TYPE::WING);
    modelView->SetVehicleAnimBool(AnimatorView::MASK_MOVING_HASH, false, ANIM_TYPE::WING);
}

void MovableEntity::SetMoveDir(int dir)
{
    SetAnimatorInt(AnimatorView::MOVE_DIR_HASH, dir);
}

// ---- Diving

void MovableEntity::StartDivingMoveAni()
{
    SetAnimatorBool(AnimatorView::ANIM_MOVE_HASH, true);
    SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_RUN);
}

void MovableEntity::StopDivingMoveAni()
{
    // StopMoveAnim calls this without asking for a dive, so the flag is cleared on land too.
    SetAnimatorBool(AnimatorView::ANIM_MOVE_HASH, false);
    SetClothMaterial(GameConst::WARP_CLOTH_MATERIAL_TYPE_INDEX_IDLE);
}

void MovableEntity::SetDivingUpMoveAni(bool enable)
{
    SetAnimatorBool(AnimatorView::DIVING_UP_HASH, enable);
}

void MovableEntity::SetDivingDownMoveAni(bool enable)
{
    SetAnimatorBool(AnimatorView::DIVING_DOWN_HASH, enable);
}

void MovableEntity::ForceQuitDivingAni()
{
    PlayAnimation(AnimatorView::DIVING_IDLE_HASH, 0, 0);
    SetAnimatorBool(AnimatorView::DIVING_END_HASH, true);
}

// ---- Falling and sliding

void MovableEntity::PlayFreeFallAnim()
{
    const auto view = animatorView();
    // A fall within 0.2 seconds of changeFloatingTime isn't shown: after a change at 10, a call at
    // 10.1 is dropped and one at 10.3 plays.
    if (!view || onMultiplayerHorse || Time::time - changeFloatingTime < FALL_DELAY_AFTER_FLOATING) return;
    // An end trigger left from an earlier fall could otherwise end this one at once.
    view->SetTrigger(AnimatorView::FREE_FALL_END_HASH, false);
    const bool inCombat = view->GetBool(AnimatorView::ANIM_IN_COMBAT_HASH);
    PlayAnimation(inCombat ? AnimatorView::ANIM_FREE_FALL_COMBAT_HASH : AnimatorView::ANIM_FREE_FALL_NORMAL_HASH, 0, 0);
}

void MovableEntity::StopFreeFallAnim()
{
    if (!IsJumping()) SetAnimatorTrigger(AnimatorView::FREE_FALL_END_HASH, true);
}

void MovableEntity::PlayIceSlideAnim(bool start)
{
    // The end clip is left out in water or in a fall, where it would replace their pose.
    if (start)
        PlayAnimation(AnimatorView::ICE_SLIDE_HASH, 0, 0);
    else if (!isSwimming() && !isFreeFall())
        PlayAnimation(AnimatorView::ICE_SLIDE_END_HASH, 0, 0);
}

// ---- The animator

void MovableEntity::BreakSkillAnim()
{
    if (const auto view = animatorView()) view->BreakSkillAnim(0);
}

void MovableEntity::BreakSkillWithTransition(float transitionDuration)
{
    if (const auto view = animatorView()) view->BreakSkillAnim(transitionDuration);
}

void MovableEntity::ChangeAnimatorCullMode(int mode)
{
    if (const auto view = animatorView()) view->SetAnimatorCullMode(static_cast<AnimatorCulling>(mode));
}

}
