#include "platform/live/game_to_live.h"

#include "app/app_facade.h"

namespace Live::Adapter
{

void GameToLive::RERE3DMessageBack(int code, std::string_view str)
{
    // TODO(platform/live): hand it to TarnBroadcastLive::OnHubsdkOnExtendFuncCall first
    AppFacade::instance().CallLuaFunc("dz.cmd.onGetMsgFromHubsdkTarn", code, str);
}

}
