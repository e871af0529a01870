/*
 * Passes orders for outer clips, skills and playback speed to the body's animator view, and to
 * what must keep step with it: the add-on's controller for pauses and frame jumps, the effect
 * generator for speed and freezes. View, controller and generator can each be absent; an order
 * skips the one that is, and a query answers with a fixed default. A skill runs from
 * EnterSkillState to OnSkillAnimEnd, which returns the entity to idle, also when a new body is
 * loaded.
 */
#include "entities/combat/combat_entity.h"

#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_view.h"
#include "effects/manager/effect_generator.h"
#include "entities/player/entity_player.h"

namespace Draxen::Entites
{

using Game::AnimatorView;

// ---- Outer actions

void CombatEntity::StopOuterAction()
{
    if (const auto view = animatorView()) view->StopOuterAction();
}

// The add-on is paused, resumed and moved by frames together with the body, else the two clips
// would drift apart. It is reached even when there is no view.
void CombatEntity::PauseAnim()
{
    if (const auto view = animatorView()) view->PauseAnim();
    if (addonController) addonController->Pause();
}

void CombatEntity::ResumeAnim()
{
    if (const auto view = animatorView()) view->ResumeAnim();
    if (addonController) addonController->Resume();
}

void CombatEntity::JumpOuterFrame(int frameCount)
{
    if (const auto view = animatorView()) view->JumpOuterFrame(frameCount);
    if (addonController) addonController->JumpOuterCipFrame(frameCount);
}

bool CombatEntity::InOuterAction() const
{
    return animatorView() && animatorView()->InOuterAction();
}

int CombatEntity::GetOutClipStatus() const
{
    return animatorView() ? animatorView()->GetOutClipStatus() : -1;
}

// Without a view the speed is 1, so a caller that multiplies or divides by it sees no change.
float CombatEntity::GetOuterAnimSpeed() const
{
    return animatorView() ? static_cast<float>(animatorView()->GetOuterAnimSpeed()) : 1;
}

// InOuterAction is true only with a view, so the view can be used unchecked here. -1 covers both
// cases, no view and no running outer action, and can't be mistaken for frame 0.
int CombatEntity::GetOuterFrame() const
{
    return InOuterAction() ? animatorView()->GetOutClipFrame() : -1;
}

double CombatEntity::GetOuterTime() const
{
    return InOuterAction() ? animatorView()->GetOutClipTime() : -1;
}

// ---- Skills

void CombatEntity::EnterSkillState(bool maskMove)
{
    ChangeState(ENTITY_STATE::SKILL);
}

void CombatEntity::OnSkillAnimEnd()
{
    constexpr int BACK_TO_START = -9999;  // frames

    const Held<CombatEntity> self = this;  // scripts may destroy it from their callback
    if (const auto view = animatorView()) view->OnSkillAnimEnd();
    // The view has been told by now in whatever state the entity is; the change to idle and the
    // callback belong to a skill only.
    if (!IsSkillState()) return;
    ChangeState(ENTITY_STATE::IDLE);
    if (const auto player = dynamic_cast<EntityPlayer*>(this)) {
        JumpOuterFrame(BACK_TO_START);
        // Comes last: a script that starts the next skill from this callback would otherwise be
        // thrown back to idle.
        player->actionSkillAnimEnd();
    }
}

void CombatEntity::OnAnimatorLoaded()
{
    MovableEntity::OnAnimatorLoaded();
    OnSkillAnimEnd();  // the clip that would tell it has gone with the former body
}

void CombatEntity::PlaySkillAnim(int skillAnimHash, float transitionDuration, float speed)
{
    const auto view = animatorView();
    if (isSwimming() || !view) return;
    view->PlaySkillAnim(skillAnimHash, transitionDuration, speed, false);
    QuitEngage();
}

void CombatEntity::PlaySkillMaskAnim(int skillAnimHash, float transitionDuration, float speed)
{
    const auto view = animatorView();
    if (isSwimming() || !view) return;
    inMaskSkillAnim = true;
    view->PlaySkillAnim(skillAnimHash, transitionDuration, speed, true);
    QuitEngage();
}

// Keeps the entity's flag, the view's flag and the animator's parameter equal. Set them through
// here, since a change to one alone would leave the others behind.
void CombatEntity::SetMaskMoving(bool moving)
{
    inMaskSkillAnim = moving;
    const auto view = animatorView();
    if (view) view->inMaskSkillAnim = moving;
    SetAnimatorBool(AnimatorView::MASK_MOVING_HASH, moving);
    // Once the mask ends, the move parameter is taken from the view again, so an entity still
    // running goes on running. Diving is left out.
    if (view && !moving && !isInDiving()) SetAnimatorBool(AnimatorView::ANIM_MOVE_HASH, view->isRunning);
}

void CombatEntity::StopSkillMaskTime()
{
    if (const auto view = animatorView()) view->BreakMaskSkillAnim();
    SetMaskMoving(false);
}

void CombatEntity::InitSkillYDir(float yDir, int versionId)
{
    skillYDir = yDir;
    skillYDirVersionId = versionId;
}

// The field keeps the angle as given while the effects get its complement: 30 is stored as 30 and
// sent as 60. InitSkillYDir only stores.
void CombatEntity::AdjustSkillYDir(float yDir)
{
    skillYDir = yDir;
    SetEffectSkillYDir(90 - yDir);
}

// ---- Speed

void CombatEntity::ChangeAnimSpeed(float speed)
{
    if (const auto view = animatorView()) view->ChangeAnimSpeed(speed);
}

void CombatEntity::ChangeSkillSpeed(float speed)
{
    ChangeAnimSpeed(speed);
    if (const auto effects = GetEffectGenerator()) effects->ChangeEffectSpeed(speed);
}

void CombatEntity::RestoreSkillSpeed()
{
    ChangeAnimSpeed(1);
    if (const auto effects = GetEffectGenerator()) effects->RestoreEffectSpeed();
}

// Takes its length at the start, whereas StartFrameFreeze has none and needs StopFrameFreeze to
// end it.
void CombatEntity::FrameFreeze(float duration)
{
    if (const auto view = animatorView()) view->FrameFreeze(duration);
    if (const auto effects = GetEffectGenerator()) effects->FrameFreeze(duration);
}

void CombatEntity::StartFrameFreeze()
{
    if (const auto view = animatorView()) view->StartFrameFreeze();
    if (const auto effects = GetEffectGenerator()) effects->StartFrameFreeze();
}

void CombatEntity::StopFrameFreeze()
{
    if (const auto view = animatorView()) view->StopFrameFreeze();
    if (const auto effects = GetEffectGenerator()) effects->StopFrameFreeze();
}

}
