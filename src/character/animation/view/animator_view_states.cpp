/*
 * Turns a character's movement, combat and skill events into animator changes, nearly all of which
 * reach the one `driver` that plays them. State changes by `PlayAnimation` pass through
 * `PlayAnimationInternal`, which refuses layer 0 while `forbidAnim()` holds and records the speed
 * in `skillSpeed`. `isRunning` and `isInSkill` are the shared state: movement leaves the speed
 * alone during a skill, and the end of a skill picks the disengage weights again from the
 * movement. Movement, combat and engage changes are also passed to the weapons.
 */
#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_driver.h"
#include "character/animation/view/animator_view.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "core/game_log.h"
#include "entities/combat/combat_entity.h"
#include "entities/player/entity_player.h"
#include "host/animation/animator.h"

namespace Draxen::Game
{

static constexpr int AnyLayer = DZ::Animations::PlayableController::AnyLayer;

// ---- Parameters and layers

void AnimatorView::SetTrigger(NameOrHash param, bool value)
{
    // This only logs, and only for a trigger given as a bare hash. The trigger still goes to the
    // driver below.
    if (value && forbidAnim() && usePlayable() && param.hash == RIDE_END_HASH && param.name.empty())
        GameLog::Warn("在坐骑状态播放动画{0}", param.hash);
    driver->SetTrigger(param.hash, value);
}

void AnimatorView::SetBool(NameOrHash param, bool value)
{
    driver->SetBool(param.hash, value);
}

void AnimatorView::SetFloat(NameOrHash param, float value)
{
    driver->SetFloat(param.hash, value);
}

void AnimatorView::SetInt(NameOrHash param, int value)
{
    driver->SetInt(param.hash, value);
}

bool AnimatorView::GetBool(NameOrHash param) const
{
    return driver->GetBool(param.hash);
}

int AnimatorView::GetLayerIndex(std::string_view name) const
{
    return driver->GetLayerIndex(name);
}

bool AnimatorView::HaveLayer(int index) const
{
    return driver->HaveLayer(index);
}

void AnimatorView::SetLayerWeight(int index, float weight)
{
    driver->SetLayerWeight(index, weight);
}

float AnimatorView::GetLayerWeight(int index) const
{
    return driver->GetLayerWeight(index);
}

void AnimatorView::SetDisengageLayer()
{
    // Without an owner the choice rests on `isRunning` alone. An owner who is not at ease gets 0
    // and 0, one who runs or jumps 0 and 1, and one standing at ease 1 and 0.
    const auto entity = Owner();
    if (entity && !entity->IsAtEase())
        SetDisengageWeights(0, 0);
    else if (isRunning || (entity && entity->IsJumping()))
        SetDisengageWeights(0, 1);
    else
        SetDisengageWeights(1, 0);
}

void AnimatorView::SetDisengageWeights(float idle, float run)
{
    // The two weights are set as a pair, so one missing layer (a negative index) leaves both
    // untouched.
    if (disengageIdleLayer < 0 || disengageRunLayer < 0) return;
    SetLayerWeight(disengageIdleLayer, idle);
    SetLayerWeight(disengageRunLayer, run);
}

// ---- States

void AnimatorView::PlayAnimation(NameOrHash state, int layer, float transitionDuration, float speed)
{
    PlayAnimationInternal(state, layer, transitionDuration, 0, speed);
}

void AnimatorView::PlayAnimationInternal(NameOrHash state, int layer, float transitionDuration, float offset, float speed)
{
    // Only layer 0 is guarded; other layers still play. The early return comes before the speed
    // changes, so a refused animation cannot alter the speed of the running one.
    if (layer == 0 && forbidAnim()) {
        if (state.name.empty())
            GameLog::Warn("在坐骑/死亡/飞行状态播放动画（哈希值）{0}", state.hash);
        else
            GameLog::Warn("在坐骑/死亡/飞行状态播放动画（名称）{0}", state.name);
        return;
    }
    // Kept for `OnSkillAnimEnd` and `GetSkillAnimStateInfo`. Every accepted play overwrites it,
    // not just those of skills.
    skillSpeed = speed;
    ChangeAnimSpeed(speed);
    driver->CrossFade(state, transitionDuration, layer, offset);
}

// Stricter than the check in `PlayAnimationInternal`: it takes no layer, so its callers are
// refused on every layer.
bool AnimatorView::Refuses(TextValue what) const
{
    if (forbidAnim()) GameLog::Warn("在坐骑/死亡/飞行状态播放动画{0}", what);
    return forbidAnim();
}

void AnimatorView::PlayAction(std::string_view state)
{
    if (!Refuses(state)) driver->Play(state, AnyLayer);
}

void AnimatorView::PlayActionHash(int hash, int layer)
{
    if (!Refuses(hash)) driver->Play(hash, layer);
}

void AnimatorView::CrossFade(std::string_view state, float duration)
{
    if (!Refuses(state)) driver->CrossFade(state, duration, AnyLayer, 0);
}

void AnimatorView::PlayInFixedTime(int hash, int layer, float fixedTime)
{
    driver->PlayInFixedTime(hash, layer, fixedTime);
}

// The order is the priority, as the first match wins: a dead rider gets the riding pose, not the
// dying one. An empty result means that no special posture applies.
static std::optional<int> PostureOf(const Entites::MovableEntity& entity)
{
    if (entity.isInRide()) return RideFlyModelLoader::RiderPose(entity);
    if (entity.ShowsFlight()) return AnimatorNames::FLY_IDLE_HASH;
    if (entity.isInDiving()) return AnimatorNames::DIVING_IDLE_HASH;
    if (entity.InDeadState()) return AnimatorNames::DIE_HASH;
    if (entity.isSwimming()) return AnimatorNames::ANIM_SWIM_HASH;
    if (entity.CheckFloatingState()) return AnimatorNames::FLY_IDLE_HASH;
    return std::nullopt;
}

void AnimatorView::UpdateParamValues()
{
    const auto entity = Owner();
    if (!entity) return;
    // Only ever sets the flag here; leaving combat is reported through `OnCombatChanged`.
    if (const auto fighter = entity.As<Entites::CombatEntity>(); fighter && fighter->InCombat())
        SetBool(ANIM_IN_COMBAT_HASH, true);
    // The posture belongs on layer 0, where a plain `PlayAnimation` is dropped while
    // `forbidAnim()` holds, so it goes through `ForcePlay`.
    if (const std::optional<int> posture = PostureOf(*entity)) ForcePlay([&] { PlayAnimation(*posture, 0, 0, 1); });
    if (entity->isSwimming()) LockPose(PoseLock::Swim, true);  // he was in the water before he had this body
    if (entity->isInDiving()) LockPose(PoseLock::Dive, true);
    if (entity->InDeadState() && entity.As<Entites::EntityPlayer>()) LockPose(PoseLock::Dead, true);
    if (entity->inVehicle) SetBool(VEHICLE_FLY_HASH, entity->isFly());
}

void AnimatorView::SetForbidAnim(bool forbid)
{
    // Allowing animations again drops every lock, including those for swimming, diving and death.
    // Forbidding adds the `Scripts` lock and leaves the others.
    if (!forbid) poseLocks.reset();
    poseLocks[static_cast<size_t>(PoseLock::Scripts)] = forbid;
}

void AnimatorView::LockPose(PoseLock by, bool on)
{
    poseLocks[static_cast<size_t>(by)] = on;
    // Releasing any lock also releases the one set by `SetForbidAnim(true)`. With `Scripts`,
    // `Swim` and `Dive` set, unlocking `Swim` leaves only `Dive`.
    if (!on) poseLocks.reset(static_cast<size_t>(PoseLock::Scripts));
}

std::optional<std::string> AnimatorView::GetCurStateClipName(int layer) const
{
    return driver->CurrentClipName(layer);
}

std::optional<std::string> AnimatorView::GetClipNameByState(std::string_view state) const
{
    return playableController ? playableController->GetClipNameByState(state) : std::nullopt;
}

Vector4 AnimatorView::GetAnimPosAndRot() const
{
    if (!anim) return {};
    const Vector3 position = anim->bodyPosition();
    // The fourth component is the body's Euler angle about y, not part of a quaternion.
    return {position.x, position.y, position.z, anim->bodyRotation().EulerAngles().y};
}

// ---- Movement and combat

void AnimatorView::StartMove(float moveAnimSpeed)
{
    SetMoving(true, moveAnimSpeed);
}

void AnimatorView::StopMove()
{
    SetMoving(false, 1);
}

void AnimatorView::SetMoving(bool moving, float speed)
{
    // Returns before `isRunning` changes, so a move reported too early is not remembered.
    if (!usePlayable() && !(anim && anim->IsInitialized())) return;
    if (!isInSkill) ChangeAnimSpeed(speed);
    SetBool(ANIM_MOVE_HASH, moving);
    // Must be set before `SetDisengageLayer`, which reads it to choose between the idle and the
    // run layer.
    isRunning = moving;
    SetDisengageLayer();
    SetWeaponAnimBool(ANIM_MOVE_HASH, moving);
}

void AnimatorView::OnChangeSpeed(float moveAnimSpeed)
{
    if (isRunning && !isInSkill && anim && anim->IsInitialized()) ChangeAnimSpeed(moveAnimSpeed);
}

void AnimatorView::OnCombatChanged(bool inCombat, bool isPlayer, bool hasWeapon)
{
    SetBool(ANIM_IN_COMBAT_HASH, inCombat);
    // The body has its flag by now; a non-player without a weapon needs nothing more.
    if (!isPlayer && !hasWeapon) return;
    if (inCombat) SetTrigger(QUIT_DISENGAGE_HASH, false);
    SetWeaponAnimBool(ANIM_IN_COMBAT_HASH, inCombat);
}

void AnimatorView::OnEnterEngage(bool hasWeapon)
{
    SwitchTriggers(QUIT_ENGAGE_HASH, ENGAGE_HASH, hasWeapon);
}

void AnimatorView::OnQuitEngage(bool hasWeapon)
{
    SwitchTriggers(ENGAGE_HASH, QUIT_ENGAGE_HASH, hasWeapon);
}

void AnimatorView::SwitchTriggers(int reset, int set, bool hasWeapon)
{
    // The opposite trigger is withdrawn first, so that a pending one cannot undo the change just
    // requested.
    SetTrigger(reset, false);
    SetTrigger(set, true);
    if (!hasWeapon) return;
    SetWeaponAnimTrigger(reset, false);
    SetWeaponAnimTrigger(set, true);
}

// ---- Skills

void AnimatorView::PlaySkillAnim(int skillAnimHash, float transitionDuration, float speed, bool mask)
{
    // Layer 0 means that skills have no layer of their own. An empty state cannot be played over
    // the base layer, so it becomes a break, and any other skill first withdraws a break still
    // pending.
    if (skillLayerAll == 0) {
        if (skillAnimHash == emptyHash) return BreakSkillAnim(0);
        SetTrigger(SKILL_BREAK_TRIGGER_HASH, false);
    }
    isInSkill = true;
    SetDisengageWeights(0, 0);
    if (mask && skillLayerMask >= 1) {
        SetLayerWeight(skillLayerMask, 1);
        PlayAnimation(skillAnimHash, skillLayerMask, transitionDuration, speed);
        inMaskSkillAnim = true;
    } else {
        // Ends a masked skill first, which gives the weight back to `skillLayerAll` before the new
        // skill plays there.
        BreakMaskSkillAnim();
        SimplePlaySkillAnim(skillAnimHash, transitionDuration, speed);
    }
}

void AnimatorView::BreakSkillAnim(float transitionDuration)
{
    // A skill layer is emptied by fading to the empty state, while the base layer leaves the skill
    // by trigger. When frozen, neither happens, but the skill still counts as ended.
    if (!freeze && skillLayerAll != 0) SimplePlaySkillAnim(emptyHash, transitionDuration, 1);
    if (!freeze && skillLayerAll == 0) SetTrigger(SKILL_BREAK_TRIGGER_HASH, true);
    OnSkillAnimEnd();
}

void AnimatorView::BreakMaskSkillAnim()
{
    if (!inMaskSkillAnim) return;
    PlayAnimation(emptyHash, skillLayerMask, 0, 1);
    SwitchSkillLayer(false);
    inMaskSkillAnim = false;
}

void AnimatorView::OnSkillAnimEnd()
{
    // Resets the speed only if the last play changed it: after 1.5 it returns to 1, after 1
    // nothing is called.
    if (std::exchange(skillSpeed, 1.0f) != 1) ChangeAnimSpeed(1);
    SetDisengageLayer();
    isInSkill = false;
}

void AnimatorView::SwitchSkillLayer(bool mask)
{
    // Asking for the mask is not enough: without a masked skill running, the weights become 0 for
    // the mask layer and 1 for the full one.
    const bool upperBodyOnly = mask && inMaskSkillAnim;
    SetLayerWeight(skillLayerMask, upperBodyOnly ? 1 : 0);
    SetLayerWeight(skillLayerAll, upperBodyOnly ? 0 : 1);
}

void AnimatorView::SimplePlaySkillAnim(int skillAnimHash, float transitionDuration, float speed)
{
    PlayAnimation(skillAnimHash, skillLayerAll, transitionDuration, speed);
}

void AnimatorView::SetSkillAnimationInFixedTime(int skillAnimHash, float normalizedTime, float speed)
{
    // Jumps without a fade, passing `normalizedTime` as the offset. Does nothing when skills share
    // layer 0.
    if (skillLayerAll != 0) PlayAnimationInternal(skillAnimHash, skillLayerAll, 0, normalizedTime, speed);
}

std::optional<SkillAnimStateInfo> AnimatorView::GetSkillAnimStateInfo() const
{
    // On layer 0 the current state could be any base animation, so no skill state is reported.
    if (skillLayerAll == 0) return std::nullopt;
    const DZ::Animations::AnimatorStateInfo state = driver->CurrentState(skillLayerAll);
    return SkillAnimStateInfo{state.nameHash, state.normalizedTime, skillSpeed};
}

void AnimatorView::SetMaskMoveAnim(float moveAnimType)
{
    SetBool(ANIM_MOVE_HASH, true);
    SetBool(MASK_MOVING_HASH, true);
    SetFloat(MASK_MOVE_HASH, moveAnimType);
}

}
