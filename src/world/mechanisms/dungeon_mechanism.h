#pragma once

#include "app/base_manager.h"
#include "script/names.h"

namespace Draxen::Game
{

/// An object of a scene that follows a state which the game logic sets.
class DungeonMechanism : public DZ::Core::DZBehaviour
{
public:
    // TODO(world/mechanisms): register with the mechanism manager, and show the state
    virtual void DoEvent(int state, LuaTable* param, bool isInit) {}
    virtual void SetInverse(bool inverse) {}

    int mechanismId = 0;
};

/// Fog as a mechanism.
class DungeonFogMechanism : public DungeonMechanism
{
public:
    void SetFogSmooth(bool smooth) {}  // TODO(world/mechanisms): blend or jump to the next state
};

}
