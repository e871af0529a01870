// The servers' login queues.

#include "platform/account/server_list_updater.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/object/json_fields.h"
#include "platform/account/service_query.h"

namespace Draxen::Manager
{

static int StatusFor(const QueueStatusInfo& queue)
{
    switch (queue.server_status) {
        case QueueStatusInfo::Busy:
        case QueueStatusInfo::AlmostFull: return ServerInfo::Busy;
        case QueueStatusInfo::Full: return ServerInfo::Full;
        default: return ServerInfo::Normal;
    }
}

Routine ServerListUpdater::GetRemoteServerStatus(std::string url)
{
    const auto read = [this](const std::string& text) {
        const Json answer = Json::Parse(text);
        if (const Json* items = answer.Find("items"); items && !items->IsNull())
            FilterValidServerStatus(JsonFields::Read<QueueStatusModel>(answer).items);
        else
            GameLog::DevError("RefreshServerStatusImpl Error, invalid json text {0}", text);
    };
    co_await Ask({.url = url,
                  .defeatsCaches = true,
                  .attempts = MAX_RETRY_TIMES,
                  .read = read,
                  .urlLabel = "uniqueServerListUrl",
                  .failed = {.pattern = "RefreshServerStatusImpl Error {0}, {1}", .isForDevelopers = true},
                  .unreadable = {.pattern = "RefreshServerStatusImpl Error {0}\n{1}\n{2}", .isForDevelopers = true}});
}

void ServerListUpdater::FilterValidServerStatus(const Queues& entries)
{
    if (entries.empty()) return;
    Queues kept;
    for (const Held<QueueStatusInfo>& entry : entries) {
        if (!entry) continue;
        const auto server = std::ranges::find_if(serverList, [&](const auto& s) { return s->serverId == entry->host_id; });
        if (server == serverList.end()) continue;
        ServerInfo& info = **server;
        info.followsQueue |= info.status == ServerInfo::Auto;
        if (!info.followsQueue) continue;
        info.status = StatusFor(*entry);
        kept.push_back(entry);
    }
    queueStatusInfos = std::move(kept);
}

void ServerListUpdater::RefreshQueueServerStatus(std::string url, bool updateRemote, int count, int currentServerId)
{
    if (updateRemote)
        Begin(RefreshServerStatusImpl(std::move(url), count, currentServerId));
    else
        UpdateRecommendQueueServerStatus(count, currentServerId);
}

Routine ServerListUpdater::RefreshServerStatusImpl(std::string url, int count, int currentServerId)
{
    co_await GetRemoteServerStatus(url);
    UpdateRecommendQueueServerStatus(count, currentServerId);
}

void ServerListUpdater::UpdateRecommendQueueServerStatus(int count, int currentServerId)
{
    recommendedQueueStatusInfos.clear();
    std::ranges::sort(queueStatusInfos, [](const auto& a, const auto& b) { return QueueServerStatusCmp(*a, *b) < 0; });
    for (const Held<QueueStatusInfo>& entry : queueStatusInfos) {
        if (entry->server_status == QueueStatusInfo::Full) continue;
        if (entry->host_id == currentServerId)
            currentServerStatus = entry;
        else if (std::ssize(recommendedQueueStatusInfos) < count)
            recommendedQueueStatusInfos.push_back(entry);
    }
    AppFacade::instance().CallLuaFunc("dz.cmd.onQueueServerStatusUpdate", !queueStatusInfos.empty());
}

int ServerListUpdater::QueueServerStatusCmp(const QueueStatusInfo& a, const QueueStatusInfo& b)
{
    const auto order = std::tie(a.server_status, a.queue_size, a.host_id) <=> std::tie(b.server_status, b.queue_size, b.host_id);
    return order < 0 ? -1 : order > 0;
}

}
