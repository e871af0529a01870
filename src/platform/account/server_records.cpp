#include "platform/account/server_records.h"

#include "app/const/services.h"
#include "core/text.h"
#include "host/object/describe.h"

#include <unordered_set>

namespace Draxen::Manager
{

namespace
{

enum Column {
    RegionId,
    RegionName,
    KeyType,
    Status,
    Tag,
    Recommend,
    CurrentStatus,
    ServerId,
    ServerName,
    OpenTime,
    GameAddr,
    PromptTitle,
    PromptContent,
    ColumnCount
};

std::vector<std::string_view> ColumnsOf(std::string_view line)
{
    constexpr std::string_view separator = GameConst::SERVER_LIST_SPLIT_KEY[0];
    std::vector<std::string_view> columns;
    for (size_t end; (end = line.find(separator)) != line.npos; line.remove_prefix(end + separator.size()))
        columns.push_back(line.substr(0, end));
    columns.push_back(line);
    return columns;
}

Held<ServerInfo> ReadServer(const std::vector<std::string_view>& columns)
{
    const auto number = [&](Column column) { return ParseInt(columns[column]).value_or(0); };
    const auto server = Make<ServerInfo>();
    server->region = Make<ServerInfo::ServerRegion>();
    server->region->regionId = number(RegionId);
    server->region->name = columns[RegionName];
    server->keyType = number(KeyType);
    server->status = number(Status);
    server->tag = number(Tag);
    server->recommend = number(Recommend);
    server->currentStatus = number(CurrentStatus);
    server->serverId = number(ServerId);
    server->serverName = columns[ServerName];
    server->openTime = ParseLong(columns[OpenTime]).value_or(0);
    if (!columns[GameAddr].empty()) server->gameAddr = Split(columns[GameAddr], ',');
    server->maintainPrompt = Make<ServerInfo::MaintainPrompt>();
    server->maintainPrompt->title = columns[PromptTitle];
    server->maintainPrompt->content = columns[PromptContent];
    return server;
}

}

ServerListInfo ServerListInfo::Parse(std::string_view text)
{
    ServerListInfo list;
    std::unordered_set<int> ids;
    for (const std::string& line : Split(Replace(text, "\r", "\n"), '\n')) {
        const std::vector<std::string_view> columns = ColumnsOf(line);
        if (columns.size() < ColumnCount) continue;
        const Held<ServerInfo> server = ReadServer(columns);
        if (ids.insert(server->serverId).second) list.payload.push_back(server);
    }
    return list;
}

void ServerInfo::ServerRegion::Describe(TypeBuilder<ServerRegion>& t)
{
    t.Name("Draxen.Manager.ServerInfo.ServerRegion").Base<Shared>();
    t.Constructor<>();
    t.Field("regionId", &ServerRegion::regionId);
    t.Field("name", &ServerRegion::name);
}

void ServerInfo::MaintainPrompt::Describe(TypeBuilder<MaintainPrompt>& t)
{
    t.Name("Draxen.Manager.ServerInfo.MaintainPrompt").Base<Shared>();
    t.Constructor<>();
    t.Field("title", &MaintainPrompt::title);
    t.Field("content", &MaintainPrompt::content);
}

void ServerInfo::Describe(TypeBuilder<ServerInfo>& t)
{
    t.Name("Draxen.Manager.ServerInfo").Base<Shared>();
    t.Constructor<>();
    t.Field("currentStatus", &ServerInfo::currentStatus);
    t.Field("gameAddr", &ServerInfo::gameAddr);
    t.Field("gameIp", &ServerInfo::gameIp);
    t.Field("gamePort", &ServerInfo::gamePort);
    t.Field("maintainPrompt", &ServerInfo::maintainPrompt);
    t.Field("serverName", &ServerInfo::serverName);
    t.Field("tag", &ServerInfo::tag);
    t.Field("region", &ServerInfo::region);
    t.Field("openTime", &ServerInfo::openTime);
    t.Field("serverId", &ServerInfo::serverId);
    t.Field("status", &ServerInfo::status);
    t.Field("recommend", &ServerInfo::recommend);
    t.Field("keyType", &ServerInfo::keyType);
}

void QueueStatusInfo::Describe(TypeBuilder<QueueStatusInfo>& t)
{
    t.Name("Draxen.Manager.QueueStatusInfo").Base<Shared>();
    t.Saved("host_id", &QueueStatusInfo::host_id);
    t.Saved<Access::None>("queue_size", &QueueStatusInfo::queue_size);
    t.Saved<Access::None>("server_status", &QueueStatusInfo::server_status);
}

void QueueStatusModel::Describe(TypeBuilder<QueueStatusModel>& t)
{
    t.Name("Draxen.Manager.QueueStatusModel");
    t.Saved<Access::None>("items", &QueueStatusModel::items);
}

void RoleInfo::Describe(TypeBuilder<RoleInfo>& t)
{
    t.Name("Draxen.Manager.RoleInfo").Base<Shared>();
    t.Constructor<>();
    t.Saved("gbId", &RoleInfo::gbId);
    t.Saved("rolename", &RoleInfo::rolename);
    t.Saved("username", &RoleInfo::username);
    t.Saved("lv", &RoleInfo::lv);
    t.Saved("physique", &RoleInfo::physique);
    t.Saved("school", &RoleInfo::school);
    t.Saved("gender", &RoleInfo::gender);
    t.Saved("loginTime", &RoleInfo::loginTime);
    t.Saved("createTime", &RoleInfo::createTime);
    t.Saved("hostId", &RoleInfo::hostId);
}

void RoleListInfo::Describe(TypeBuilder<RoleListInfo>& t)
{
    t.Name("Draxen.Manager.RoleListInfo");
    t.Saved<Access::None>("err", &RoleListInfo::err);
    t.Saved<Access::None>("content", &RoleListInfo::content);
}

void SdkConfigInfo::Describe(TypeBuilder<SdkConfigInfo>& t)
{
    t.Name("Draxen.Manager.SdkConfigInfo");
    t.Saved<Access::None>("useSdk", &SdkConfigInfo::useSdk);
}

static const Registered<ServerInfo, ServerInfo::ServerRegion, ServerInfo::MaintainPrompt, QueueStatusInfo, QueueStatusModel,
                        RoleInfo, RoleListInfo, SdkConfigInfo>
    registered;

}
