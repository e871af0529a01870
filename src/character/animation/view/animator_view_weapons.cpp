/*
 * Keeps the animators and controllers of a character's weapons in slots chosen by weapon id, and
 * forwards parameters and animations to them. `SetWeaponAnim` fills a slot, the methods ending in
 * `ByWeaponId` look it up again, and the ones for both hands call these for each id in `Hands`.
 * Parameters and cross-fades by hash reach only weapons registered with `fullAnim`; for others the
 * call is silently skipped. `DestroyWeaponAnim` empties the slots.
 */
#include "character/animation/controller/controller_util.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "entities/movable/movable_entity.h"
#include "host/animation/animator.h"

namespace Draxen::Game
{

static constexpr int Hands[] = {0, 1};  // their weapon ids

/// The hundreds of an id select one model of a hand's weapon. All other weapons share a slot.
ANIMATOR_TYPE AnimatorView::GetAnimWeaponKeyByWeaponId(int weaponId)
{
    // 300 gives `WEAPON1`, 201 gives `WEAPON2` and 105 gives `WEAPON0`. Negative ids are caught
    // first because their remainder is zero or negative: -100 would otherwise pass for `WEAPON1`.
    if (weaponId < 0 || weaponId % 100 > 1) return ANIMATOR_TYPE::WEAPON0;
    return weaponId % 100 == 0 ? ANIMATOR_TYPE::WEAPON1 : ANIMATOR_TYPE::WEAPON2;
}

void AnimatorView::SetWeaponAnim(int weaponId, PlayableController* weaponController, Animator* weaponAnim, bool inCombat,
                                 bool fullAnim)
{
    // Must come before the combat flag is set below, since that call finds the controller through
    // this slot.
    SlotOf(GetAnimWeaponKeyByWeaponId(weaponId)) = {weaponAnim, weaponController, fullAnim};
    if (weaponAnim) {
        // The main player's weapons update on every frame; others follow the character's current
        // skip mode.
        weaponAnim->skipFrame = isMainPlayer ? SkipFrameMode::NotSkip : curSkipFrameMode;
        // An animator set to `NeverCull` keeps that setting.
        if (weaponAnim->culling != AnimatorCulling::NeverCull) weaponAnim->culling = curCullingMode;
    }
    SetWeaponAnimBoolByWeaponId(weaponId, ANIM_IN_COMBAT_HASH, inCombat);
}

void AnimatorView::DestroyWeaponAnim()
{
    for (const ANIMATOR_TYPE type : {ANIMATOR_TYPE::WEAPON0, ANIMATOR_TYPE::WEAPON1, ANIMATOR_TYPE::WEAPON2}) {
        // The animator is only forgotten here, while the controller is handed over for
        // destruction.
        SlotOf(type).animator = nullptr;
        DZ::Animations::ControllerUtil::DestroyPlayable(SlotOf(type).controller);
    }
}

AnimatorView::PlayableController* AnimatorView::FullBodyWeapon(int weaponId) const
{
    const Slot& slot = Slots(GetAnimWeaponKeyByWeaponId(weaponId)).front();
    // Null for an empty slot as well as for a weapon without `fullAnim`, so callers need just one
    // test.
    return slot.fullAnim ? slot.controller.Get() : nullptr;
}

// ---- One weapon

void AnimatorView::SetWeaponAnimBoolByWeaponId(int weaponId, int hash, bool value)
{
    if (PlayableController* weapon = FullBodyWeapon(weaponId)) weapon->SetBool(hash, value);
}

void AnimatorView::SetWeaponAnimTriggerByWeaponId(int weaponId, int hash, bool value)
{
    // A false value withdraws a trigger that has not been consumed yet.
    if (PlayableController* weapon = FullBodyWeapon(weaponId)) value ? weapon->SetTrigger(hash) : weapon->ResetTrigger(hash);
}

void AnimatorView::SetWeaponAnimIntByWeaponId(int weaponId, int hash, int value)
{
    if (PlayableController* weapon = FullBodyWeapon(weaponId)) weapon->SetInteger(hash, value);
}

void AnimatorView::SetWeaponAnimFloatByWeaponId(int weaponId, int hash, float value)
{
    if (PlayableController* weapon = FullBodyWeapon(weaponId)) weapon->SetFloat(hash, value);
}

void AnimatorView::PlayWeaponAnimByWeaponId(int weaponId, std::string_view state)
{
    // Looks up the controller by type rather than through `FullBodyWeapon`, so `fullAnim` is not
    // tested here, unlike in the overload that takes a hash.
    if (const auto weapon = GetPlayableControllerByType(GetAnimWeaponKeyByWeaponId(weaponId)))
        weapon->Play(state, PlayableController::AnyLayer, PlayableController::KeepPlaying);
}

void AnimatorView::PlayWeaponAnimByWeaponId(int weaponId, int hash, float transitionDuration)
{
    if (PlayableController* weapon = FullBodyWeapon(weaponId))
        weapon->CrossFade(hash, transitionDuration, PlayableController::AnyLayer, PlayableController::KeepPlaying);
}

// ---- Both hands

void AnimatorView::SetWeaponAnimBool(int hash, bool value)
{
    // Ids 0 and 1 map to `WEAPON1` and `WEAPON2`, so a weapon in the shared `WEAPON0` slot is not
    // reached by these loops.
    for (const int hand : Hands) SetWeaponAnimBoolByWeaponId(hand, hash, value);
}

void AnimatorView::SetWeaponAnimTrigger(int hash, bool value)
{
    for (const int hand : Hands) SetWeaponAnimTriggerByWeaponId(hand, hash, value);
}

void AnimatorView::SetWeaponAnimInt(int hash, int value)
{
    for (const int hand : Hands) SetWeaponAnimIntByWeaponId(hand, hash, value);
}

void AnimatorView::SetWeaponAnimFloat(int hash, float value)
{
    for (const int hand : Hands) SetWeaponAnimFloatByWeaponId(hand, hash, value);
}

void AnimatorView::SetWeaponAnimValue(ParameterType type, int hash, float floatVal, bool boolVal)
{
    switch (type) {
        case ParameterType::Float: return SetWeaponAnimFloat(hash, floatVal);
        // Integers arrive in `floatVal` too and are converted here; `boolVal` serves both flags
        // and triggers.
        case ParameterType::Int: return SetWeaponAnimInt(hash, Mathx::ToInt(floatVal));
        case ParameterType::Bool: return SetWeaponAnimBool(hash, boolVal);
        case ParameterType::Trigger: return SetWeaponAnimTrigger(hash, boolVal);
    }
}

void AnimatorView::PlayWeaponAnim(std::string_view state)
{
    for (const int hand : Hands) PlayWeaponAnimByWeaponId(hand, state);
}

void AnimatorView::PlayWeaponAnim(int hash, float transitionDuration)
{
    for (const int hand : Hands) PlayWeaponAnimByWeaponId(hand, hash, transitionDuration);
}

// ---- Wings

void AnimatorView::ChangeFlyBoost(bool boost, Entites::MovableEntity* entity)
{
    // The wings are animated by the entity's model view, not by this animator, so without an
    // entity or a model view the call does nothing.
    if (entity && entity->modelView) entity->modelView->SetVehicleAnimLayerWeight(wingBoostLayer, boost ? 1 : 0, ANIM_TYPE::WING);
}

}
