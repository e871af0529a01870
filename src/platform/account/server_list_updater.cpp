/*
 * Gets the list of game servers and tells the Lua scripts when it is there. A load asks the remote
 * address first and stores a usable answer in the sandbox file; failing that, it reads this file,
 * which is filled from the application's own list if need be. Requests run as coroutines that
 * Begin starts and remembers, so that EndAll can stop them. The lists are static and shared with
 * the scripts, and loads therefore run one after another.
 */
#include "platform/account/server_list_updater.h"

#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "app/const/services.h"
#include "app/coroutine_manager.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/utils.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "platform/account/service_query.h"
#include "platform/hub_sdk_manager.h"
#include "resources/requests/build_in_file_loader.h"
#include "update/config/global_update_config.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/language.h"

namespace Draxen::Manager
{

namespace
{

using Servers = ServerListUpdater::Servers;
using Update::UpdateConfig;
using Update::VersionManager;
using Utility::FileUtil;

std::string SandboxFile()
{
    return UpdateConfig::Instance().SandboxServerListFile;
}

/// A missing or damaged list is replaced by the application's own.
Routine EnsureSandboxFile()
{
    // A missing file counts as empty text and so takes the same way as a damaged one. A stored
    // list that still names servers is kept, as it may be newer than the built-in one.
    if (!ServerListInfo::Parse(FileUtil::ReadText(SandboxFile()).value_or("")).payload.empty()) co_return;
    co_await FileUtil::CopyBuiltinFile(UpdateConfig::Instance().AppServerListFile, SandboxFile());
}

// Works on its own copy, so the caller's list keeps its order. The sort is stable: servers that
// compare as equal stay in the order in which the list named them.
Servers Sorted(Servers servers, int (*compare)(const ServerInfo&, const ServerInfo&))
{
    std::ranges::stable_sort(servers, [compare](const auto& a, const auto& b) { return compare(*a, *b) < 0; });
    return servers;
}

// Built from constants alone, so it needs neither the network nor a list file.
Held<ServerInfo> ReviewServer()
{
    const auto server = Make<ServerInfo>();
    server->gameIp = GameConst::REVIEW_MODE_BACK_UP_IP;
    server->gamePort = GameConst::REVIEW_MODE_BACK_UP_PORT;
    server->serverId = GameConst::REVIEW_MODE_BACK_UP_SERVER_ID;
    server->serverName = ServerListUpdater::GetReviewBackUpServerName();
    server->region = Make<ServerInfo::ServerRegion>();
    server->region->regionId = GameConst::REVIEW_MODE_BACK_UP_REGION_ID;
    server->region->name = ServerListUpdater::GetReviewBackUpRegionName();
    server->keyType = 1;
    return server;
}

}

// The updater is made on the first call and kept. The status is checked on each call instead,
// because it is a field that others can set to null.
ServerListUpdater& ServerListUpdater::instance()
{
    static const Held<ServerListUpdater> updater = Make<ServerListUpdater>();
    if (!currentServerStatus) currentServerStatus = Make<QueueStatusInfo>();
    return *updater;
}

// Drops the finished requests first, or the list would grow with each one started. A routine
// started without Begin would be missed by EndAll.
RoutineRef ServerListUpdater::Begin(Routine request)
{
    std::erase_if(requests, [](const RoutineRef& running) { return running.finished(); });
    return requests.emplace_back(AppFacade::coroutineManager->BeginCoroutine(std::move(request)));
}

void ServerListUpdater::EndAll()
{
    // The list is emptied before the first routine ends, so the loop runs over a list of its own
    // even if ending one changes `requests`.
    for (const RoutineRef& request : std::exchange(requests, {})) AppFacade::coroutineManager->EndCoroutine(request);
}

Routine ServerListUpdater::LoadAndroidChannelOverrideConfig()
{
    // Cleared up front, so a load that fails at any of the steps below leaves no key from an
    // earlier one.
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
        // If parsing or the lookup throws, the assignment hasn't happened and the key is still
        // empty.
        GameLog::DevError("LoadAndroidChannelOverrideConfig invalid content {0}", text);
    }
    if (!OverrideRegionKey.empty()) Log::Write(LogType::Message, " LoadAndroidChannelOverrideConfig " + OverrideRegionKey);
}

/// This region always uses the kit, so there is nothing to download.
void ServerListUpdater::StartDownloadSdkConfig()
{
    AppFacade::instance().CallLuaFunc("dz.cmd.onSdkConfigLoadDone", true);
    HubSdkManager::useSdk = true;
}

// The release test goes before review mode, and both go before the configured address. That one
// may be empty, which DownloadServerList takes as having no remote list.
std::string ServerListUpdater::GetServerListURL() const
{
    if (UpdateConfig::Instance().IsReleaseTestEnabled) return std::string(Update::GlobalUpdateConfig::RELEASE_TEST_SERVER_LIST);
    if (VersionManager::Instance().IsReviewMode()) return std::string(Update::GlobalUpdateConfig::REVIEW_SERVER_LIST);
    return UpdateConfig::Instance().RemoteServerListUrl;
}

void ServerListUpdater::StartDownloadList(std::string serverStatusUrl, bool doContinue)
{
    // The new load gets the handle of the one before it, and its own handle takes that place. With
    // three calls in a row, the third waits for the second and the second for the first.
    listLoad = Begin(DownloadServerList(std::move(serverStatusUrl), doContinue, listLoad));
}

/// Loads take turns, so that the scripts find the list that they are told of.
Routine ServerListUpdater::DownloadServerList(std::string serverStatusUrl, bool doContinue, RoutineRef previous)
{
    while (!previous.finished()) co_await NextFrame{};
    serverList.clear();
    // Stays empty unless an answer was accepted, and so decides below between the remote and the
    // local list.
    std::optional<ServerListInfo> remote;
    // The order matters: an answer is parsed and checked before it replaces the stored file, so an
    // error page can't destroy the last good list. A blank answer isn't an error and passes as a
    // list without servers. The captured `remote` lives in the coroutine's frame and therefore
    // outlasts the waiting.
    const auto read = [&remote](const std::string& text) {
        ServerListInfo list = ServerListInfo::Parse(text);
        if (list.payload.empty() && !Trim(text).empty()) throw JsonError("it lists no server");  // some error page
        FileUtil::WriteFile(SandboxFile(), text);
        remote = std::move(list);
    };
    if (const std::string url = GetServerListURL(); !url.empty()) {  // a build without one has only the local list
        co_await Ask({.url = url,
                      .defeatsCaches = true,
                      .attempts = MAX_RETRY_TIMES,
                      .read = read,
                      .urlLabel = "uniqueServerListUrl",
                      .failed = {RequestFailed},
                      .unreadable = {"The answer of {0} is of no use: {2}"}});
        if (!remote) GameLog::Error("The remote server list can't be had; the local one is shown");
    }
    if (remote) {
        // The payload is copied, not moved, since RefreshRecommendServerList reads it below.
        serverList = Sorted(remote->payload, serverCmp);
        // Waited for before the scripts are told, so the status request is over by the time they
        // look at the list.
        co_await GetRemoteServerStatus(serverStatusUrl);
        RefreshRecommendServerList(&*remote);
    } else {
        co_await LoadServerList();
    }
    // The first flag is true only for a remote list; doContinue is handed through unchanged.
    AppFacade::instance().CallLuaFunc("dz.cmd.onServerListLoaded", remote.has_value(), doContinue);
}

void ServerListUpdater::StartCopyServerListFromStreamingAssets()
{
    // Started through Begin, so EndAll can stop the copying too.
    Begin(CopyServerListFromStreamingAssets());
}

Routine ServerListUpdater::CopyServerListFromStreamingAssets()
{
    co_await EnsureSandboxFile();
    // Sent also when the stored list was good and nothing had to be copied.
    AppFacade::instance().CallLuaFunc("dz.cmd.onCopyServerListFromStreamingAssetsDone");
}

Routine ServerListUpdater::LoadServerList()
{
    // Must be finished before the file is read below; on a first start there may be no file yet.
    // In review mode the list consists of the one built-in server, whatever the file says.
    co_await EnsureSandboxFile();
    if (VersionManager::Instance().IsReviewMode())
        serverList = {ReviewServer()};
    else if (const std::optional<std::string> text = FileUtil::ReadText(SandboxFile()))
        serverList = Sorted(ServerListInfo::Parse(*text).payload, serverCmp);
    else
        GameLog::Error("LoadServerList can't read {0}", SandboxFile());
}

// Null empties the recommended list.
void ServerListUpdater::RefreshRecommendServerList(const ServerListInfo* list)
{
    Servers recommended = list ? list->payload : Servers();
    // Either mark is enough: a server with tag 0 and recommend 1 stays, one with 0 and 0 goes.
    // Only the copy is thinned out, not the list passed in.
    std::erase_if(recommended, [](const auto& server) { return server->tag != 1 && server->recommend != 1; });
    recommendServerList = Sorted(std::move(recommended), recommendServerCmp);
}

// Negative puts `a` first. Normal servers come before all others, and within each group the
// earlier opening time comes first: of two normal ones that open at 100 and 200, the first gives
// -1. Other statuses aren't told apart.
int ServerListUpdater::serverCmp(const ServerInfo& a, const ServerInfo& b)
{
    const bool aIsNormal = a.status == ServerInfo::Normal, bIsNormal = b.status == ServerInfo::Normal;
    if (aIsNormal != bIsNormal) return aIsNormal ? -1 : 1;
    // The comparison at the end yields 1 for a later time and 0 for an equal one, which leaves the
    // order to the stable sort.
    return a.openTime < b.openTime ? -1 : a.openTime > b.openTime;
}

std::string ServerListUpdater::GetReviewBackUpRegionName()
{
    return std::string(Language::GAME_CONST_REIVEW_REGION_NAME);
}

std::string ServerListUpdater::GetReviewBackUpServerName()
{
    return std::string(Language::GAME_CONST_REVIEW_SERVER_NAME);
}

// Static fields such as serverList are given by plain address, those of the object such as
// randomNameList by member pointer; a field that changes from one kind to the other needs its line
// changed too. The instance has no setter, so it can only be read.
void ServerListUpdater::Describe(TypeBuilder<ServerListUpdater>& t)
{
    t.Name("Draxen.Manager.ServerListUpdater").Base<Shared>();
    t.Property<Access::Read>("instance", &instance, nullptr);
    t.Field("serverList", &serverList);
    t.Field("recommendServerList", &recommendServerList);
    t.Field("roleList", &roleList);
    t.Field("randomNameList", &ServerListUpdater::randomNameList);
    t.Field("usedNameList", &ServerListUpdater::usedNameList);
    t.Field("recommendedQueueStatusInfos", &recommendedQueueStatusInfos);
    t.Field("currentServerStatus", &currentServerStatus);
    t.Method("GetServerListURL", &ServerListUpdater::GetServerListURL);
    t.Method("StartCopyServerListFromStreamingAssets", &ServerListUpdater::StartCopyServerListFromStreamingAssets);
    t.Method("StartDownloadSdkConfig", &ServerListUpdater::StartDownloadSdkConfig);
    t.Method("StartDownloadList", &ServerListUpdater::StartDownloadList);
    t.Method("RefreshQueueServerStatus", &ServerListUpdater::RefreshQueueServerStatus);
    t.Method("StartDownloadRoleList", &ServerListUpdater::StartDownloadRoleList);
    t.Method("StartRequestRandomNames", &ServerListUpdater::StartRequestRandomNames);
    t.Method("StartRequestUsedNames", &ServerListUpdater::StartRequestUsedNames);
    t.Method("StartUpdateAccoutId", &ServerListUpdater::StartUpdateAccoutId);
}

static const Registered<ServerListUpdater> registered;

}
