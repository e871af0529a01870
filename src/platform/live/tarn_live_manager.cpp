/*
 * Passes calls about live streaming straight on to the `GameToLive` singleton and keeps no state
 * of its own. Scripts reach it by the names given in `Describe`. `ResoreLive` isn't among those,
 * so it serves C++ callers.
 */
#include "platform/live/tarn_live_manager.h"

#include "host/object/describe.h"
#include "platform/live/game_to_live.h"

namespace Draxen::Manager
{

using Live::Adapter::GameToLive;

void TarnLiveManager::CloseTarnLiveAll()
{
    GameToLive::Inst().CloseLiveAll();
}

void TarnLiveManager::InitServernameAndRoleId(std::string_view servername, uint64_t roleId)
{
    GameToLive::Inst().InitServernameAndRoleId(servername, roleId);
}

void TarnLiveManager::ResoreLive()
{
    GameToLive::Inst().ResoreLive();
}

void TarnLiveManager::Describe(TypeBuilder<TarnLiveManager>& t)
{
    t.Name("Draxen.Manager.TarnLiveManager").Base<DZ::Core::BaseManager>();
    t.Method("OpenTarnLivePanel", &TarnLiveManager::OpenTarnLivePanel);
    t.Method("CloseTarnLiveAll", &TarnLiveManager::CloseTarnLiveAll);
    t.Method("InitServernameAndRoleId", &TarnLiveManager::InitServernameAndRoleId);
}

static const Registered<TarnLiveManager> registered;

}
