#include "platform/account/server_list_updater.h"

#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "core/game_log.h"
#include "core/utils.h"
#include "host/device/log.h"
#include "host/object/json.h"
#include "resources/build_in_file_loader.h"

namespace Draxen::Manager
{

using DZ::Utils::GameLog;

ServerListUpdater& ServerListUpdater::instance()
{
    static const Held<ServerListUpdater> updater = Make<ServerListUpdater>();
    return *updater;
}

Routine ServerListUpdater::LoadAndroidChannelOverrideConfig()
{
    OverrideRegionKey.clear();
    const std::string path = DZ::Utils::Utils::streamingAssetsUrl() + "/override_channel.json";
    const auto loader = Make<Load::BuildInFileLoader>(path);
    co_await AppFacade::asyncManager->StartRequest(loader);
    if (loader->state() != Load::BuildInFileLoader::RequestState::Success) co_return;
    const std::string text = loader->text();
    if (text.empty()) {
        GameLog::DevError("LoadAndroidChannelOverrideConfig empty content {0}", path);
        co_return;
    }
    try {
        OverrideRegionKey = Json::Parse(text).Text("region_key");
    } catch (const JsonError&) {
        GameLog::DevError("LoadAndroidChannelOverrideConfig invalid content {0}", text);
    }
    if (!OverrideRegionKey.empty()) Log::Write(LogType::Message, " LoadAndroidChannelOverrideConfig " + OverrideRegionKey);
}

}
