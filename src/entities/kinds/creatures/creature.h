#pragma once

#include "entities/combat/combat_entity.h"

namespace Draxen::Entites
{

/// What characters and pets have in common: they follow where scripts lead them, and dissolve when they die.
class Creature : public CombatEntity
{
public:
    using CombatEntity::CombatEntity;

    void OnDestroyEntity() override;

    void NpcFollow(float speed, Vector3 pos, bool walk);
    void StopNpcFollow();
    void CheckSwimOnFollowStart() { isFollowNpc = true; }
    void ChangeAnimationClip(std::string_view state, std::string_view path, std::string_view clip);
    void ResetDissolve();
    void CustomizedUnloadResources();

protected:
    void StartDissolve(float delay, float duration);
    void StopDissolve();

    std::vector<RoutineRef> dissolves;  // those that still wait: a death may be reported twice
};

}
