#pragma once

#include "entities/movable_entity.h"

namespace Draxen::Entites
{

/// An entity that carries weapons and plays skills.
class CombatEntity : public MovableEntity
{
public:
    using MovableEntity::MovableEntity;

    bool InCombat() const { return inCombat; }
    virtual void OnEnterCombat() { inCombat = true; }  // TODO(entities): tell the animator view
    virtual void OnSkillAnimEnd() {}                   // TODO(entities): end the view's skill and leave the skill state
    virtual void StopFlySound() {}                     // TODO(entities): stop the loop and its snapshot

    // TODO(entities): pass these to the animator view
    void SetWeaponAnim(int weaponId, DZ::Animations::PlayableController* controller, Animator* anim, bool fullAnim) {}
    void OnInitAddon() {}
    void StopOuterAction() {}

    bool inCombat = false;
    bool isFlyCombat = false, isDivingCombat = false;
};

}
