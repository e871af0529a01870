/*
 * Passes the game's calls on to live streaming: role data into the shared settings, kit messages
 * to the broadcast singleton and then the scripts, and a restore request onto the event bus.
 */
#include "platform/live/game_to_live.h"

#include "app/app_facade.h"
#include "platform/live/broadcast_manager.h"
#include "platform/live/event_manager.h"
#include "platform/live/live_setting.h"
#include "platform/live/live_to_game.h"

namespace Live::Adapter
{

using namespace Engine::Broadcast;

void GameToLive::InitServernameAndRoleId(std::string_view servername, uint64_t roleId)
{
    // Both values are static and are read when a Tarn stream is requested, so set them before
    // playing one.
    LiveSetting::Servername = servername;
    LiveSetting::Uid = roleId;
}

void GameToLive::RERE3DMessageBack(int code, std::string_view str)
{
    TarnBroadcastLive::Inst().OnHubsdkOnExtendFuncCall(code, str);
    AppFacade::instance().CallLuaFunc("dz.cmd.onGetMsgFromHubsdkTarn", code, str);
}

void GameToLive::CloseLiveAll()
{
    LiveToGame::Inst().OpenGameMusic();
    BroadcastManager::StopTarnbBroiadcastLive();
}

void GameToLive::ResoreLive()
{
    Engine::Main::EventManager::Broadcast(Engine::Main::EnumEventType::OnRestore);
}

}
