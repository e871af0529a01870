#pragma once

#include "entities/combat_entity.h"

namespace Draxen::Entites
{

/// A character that no player controls.
class EntitySprite : public CombatEntity
{
public:
    using CombatEntity::CombatEntity;

    // From the states of its controller.
    void EnterState(float animLength)
    {
        if (hasSpecialIdle) actionEnterSpecialIdle(animLength);
    }
    void ExitState()
    {
        if (hasSpecialIdle) actionExitSpecialIdle();
    }

    bool hasSpecialIdle = false;
    Callback<void(float)> actionEnterSpecialIdle;
    Callback<void()> actionExitSpecialIdle;
};

}
