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

    // TODO(entities): die and revive, act with a partner, and take vehicles along
    virtual void UpdateEntityDeadState(bool state, float delay, float duration) {}
    virtual bool NeedKeepAnimSpeed() const { return false; }
    void UpdateInteractiveAction() {}
    void InitVehicleEnt(EntityVehicle* vehicle, std::string_view playerBone, Vector3 offset) {}
    void InitVehicleCopy(uint32_t vehicleId) {}
    void RemoveVehicleEnt() {}

    static void Describe(TypeBuilder<CombatEntity>& t);

    bool doubleFly = false;
    bool inCombat = false;
    bool isFlyCombat = false, isDivingCombat = false;
};

}
