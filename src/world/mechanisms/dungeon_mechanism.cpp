/*
 * Gives mechanisms their life cycle: they prepare themselves, register with the mechanism manager,
 * and unregister before they clear up. The subclasses hook into these steps and needn't override
 * Awake or OnDestroy. The fog kind adds a registration of its own, and the visible kind switches
 * its game object on and off.
 */
#include "world/mechanisms/dungeon_mechanism.h"

#include "app/app_facade.h"
#include "core/engine/pooled_copy.h"
#include "core/game_log.h"
#include "entities/managers/mechanism_manager.h"
#include "host/object/describe.h"
#include "world/mechanisms/mechanism_helpers.h"

namespace Draxen::Game
{

void DungeonMechanism::Awake()
{
    // Init comes first because registering may bring an event at once, and DoEvent needs what Init
    // has collected.
    Init();
    AfterInit();
}

void DungeonMechanism::OnDestroy()
{
    // Unregistering precedes Clear, so the manager no longer holds the object while its references
    // are dropped.
    BeforeClear();
    Clear();
    DZBehaviour::OnDestroy();
}

void DungeonMechanism::AfterInit()
{
    if (AppFacade::mechanismManager) AppFacade::mechanismManager->RegisterMechanism(this);
}

void DungeonMechanism::BeforeClear()
{
    if (AppFacade::mechanismManager) AppFacade::mechanismManager->UnregisterMechanism(this);
}

void DungeonMechanism::WarnOfMissingTarget() const
{
    GameLog::Warn("机关未指定目标：{0}", name());
}

void DungeonFogMechanism::AfterInit()
{
    DungeonMechanism::AfterInit();
    if (AppFacade::mechanismManager) AppFacade::mechanismManager->RegisterFogMechanism(this);
}

void DungeonFogMechanism::BeforeClear()
{
    // Undoes the steps of AfterInit in reverse order.
    if (AppFacade::mechanismManager) AppFacade::mechanismManager->UnregisterFogMechanism(this);
    DungeonMechanism::BeforeClear();
}

void DungeonVisibleMechanism::Init()
{
    gameObject().SetActive(InitShow);
}

void DungeonVisibleMechanism::DoEvent(int, LuaTable* param, bool)
{
    // Without "isShow" the object appears, even if InitShow had hidden it.
    gameObject().SetActive(EventParams(param).Bool("isShow", true));
}

void DungeonMechanism::Describe(TypeBuilder<DungeonMechanism>& t)
{
    t.Name("Draxen.Game.DungeonMechanism").Base<DZBehaviour>();
    t.Attribute(NotPooled{});  // a new one is told the state of its id
    t.Saved("mechanismId", &DungeonMechanism::mechanismId);
    t.Saved("inverse", &DungeonMechanism::inverse);
}

void DungeonFogMechanism::Describe(TypeBuilder<DungeonFogMechanism>& t)
{
    t.Name("Draxen.Game.DungeonFogMechanism").Base<DungeonMechanism>();
}

void DungeonVisibleMechanism::Describe(TypeBuilder<DungeonVisibleMechanism>& t)
{
    t.Name("Draxen.Game.DungeonVisibleMechanism").Base<DungeonMechanism>();
    t.Saved("InitShow", &DungeonVisibleMechanism::InitShow);
}

static const Registered<DungeonMechanism, DungeonFogMechanism, DungeonVisibleMechanism> registered;

}
