/*
 * Keeps the latest state and inverse flag for each mechanism id and passes every change on to the
 * mechanisms registered under that id. A change is stored first and told second, so a mechanism
 * that registers during the round reads the new value from the maps instead of missing it. Fog
 * mechanisms stand in one list without ids and are told of nothing but the smooth switch.
 * RemoveCachedData forgets the stored values and leaves the registrations as they are.
 */
#include "entities/managers/mechanism_manager.h"

#include "host/object/describe.h"
#include "script/lua_table.h"
#include "world/mechanisms/dungeon_mechanism.h"

#include <algorithm>

namespace Draxen::Manager
{

using Game::DungeonFogMechanism;
using Game::DungeonMechanism;

template <class T>
static void RemoveFirst(std::vector<Ref<T>>& list, T* mechanism)
{
    // One entry goes per call, so a mechanism that was registered twice stays listed once.
    if (const auto found = std::ranges::find(list, Ref<T>(mechanism)); found != list.end()) list.erase(found);
}

/// Tells those that are registered now and still are at their turn. One that joins meanwhile is told by its registration.
template <class T, class F>
static void TellEach(const std::vector<Ref<T>>& list, F&& tell)
{
    // The loop runs over a copy because a mechanism may register or unregister others from inside
    // the call. The search in the live list then skips those that have left: with A, B and C
    // listed, if A's call unregisters B, only A and C are told.
    for (const Ref<T>& mechanism : std::vector(list)) {
        if (mechanism && std::ranges::find(list, mechanism) != list.end()) tell(*mechanism);
    }
}

void MechanismManager::RegisterMechanism(DungeonMechanism* mechanism)
{
    const int id = mechanism->mechanismId;
    mechanisms[id].emplace_back(mechanism);
    if (const auto flag = inverseFlags.find(id); flag != inverseFlags.end()) mechanism->SetInverse(flag->second);
    if (const auto found = states.find(id); found != states.end()) {
        const State state = found->second;  // holds the table through the call
        mechanism->DoEvent(state.value, state.param.Get(), true);
    }
}

void MechanismManager::UnregisterMechanism(DungeonMechanism* mechanism)
{
    if (const auto list = mechanisms.find(mechanism->mechanismId); list != mechanisms.end()) RemoveFirst(list->second, mechanism);
}

void MechanismManager::RegisterFogMechanism(DungeonFogMechanism* mechanism)
{
    fogMechanisms.emplace_back(mechanism);
}

void MechanismManager::UnregisterFogMechanism(DungeonFogMechanism* mechanism)
{
    RemoveFirst(fogMechanisms, mechanism);
}

void MechanismManager::OnStateChanged(int id, int state, LuaTable* param, bool isInit)
{
    const Held<LuaTable> table = param;
    states[id] = {state, table};
    // The list's reference stays good even if a call registers a new id, since unordered_map
    // doesn't move its elements when it grows.
    TellEach(mechanisms[id], [&](DungeonMechanism& mechanism) { mechanism.DoEvent(state, table.Get(), isInit); });
}

void MechanismManager::OnInverseChanged(int id, bool inverse)
{
    inverseFlags[id] = inverse;
    TellEach(mechanisms[id], [&](DungeonMechanism& mechanism) { mechanism.SetInverse(inverse); });
}

void MechanismManager::OnFogSmoothChanged(bool smooth)
{
    TellEach(fogMechanisms, [&](DungeonFogMechanism& mechanism) { mechanism.SetFogSmooth(smooth); });
}

void MechanismManager::RemoveCachedData()
{
    states.clear();
    inverseFlags.clear();
}

void MechanismManager::Describe(TypeBuilder<MechanismManager>& t)
{
    t.Name("Draxen.Manager.MechanismManager").Base<DZ::Core::BaseManager>();
    t.Method("OnStateChanged", &MechanismManager::OnStateChanged);
    t.Method("OnInverseChanged", &MechanismManager::OnInverseChanged);
    t.Method("OnFogSmoothChanged", &MechanismManager::OnFogSmoothChanged);
    t.Method("RemoveCachedData", &MechanismManager::RemoveCachedData);
}

static const Registered<MechanismManager> registered;

}
