#pragma once

#include "app/base_manager.h"
#include "script/names.h"

#include <unordered_map>

namespace Draxen::Game
{
class DungeonFogMechanism;
class DungeonMechanism;
}

namespace Draxen::Manager
{

/// Passes the states that scripts set to the mechanisms of a scene, and remembers them for those that load later.
class MechanismManager : public DZ::Core::BaseManager
{
public:
    void Destroy() override { RemoveCachedData(); }

    void RegisterMechanism(Game::DungeonMechanism* mechanism);  // it gets what is remembered for its id
    void UnregisterMechanism(Game::DungeonMechanism* mechanism);
    void RegisterFogMechanism(Game::DungeonFogMechanism* mechanism);
    void UnregisterFogMechanism(Game::DungeonFogMechanism* mechanism);

    void OnStateChanged(int id, int state, LuaTable* param, bool isInit);
    void OnInverseChanged(int id, bool inverse);
    void OnFogSmoothChanged(bool smooth);  // not remembered
    void RemoveCachedData();

    static void Describe(TypeBuilder<MechanismManager>& t);

private:
    struct State {
        int value = 0;
        Held<LuaTable> param;
    };

    std::unordered_map<int, std::vector<Ref<Game::DungeonMechanism>>> mechanisms;  // by id; no list is ever removed
    std::vector<Ref<Game::DungeonFogMechanism>> fogMechanisms;
    std::unordered_map<int, State> states;
    std::unordered_map<int, bool> inverseFlags;
};

}
