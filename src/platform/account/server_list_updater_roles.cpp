// The signed requests about one account: its roles, names for them, and their move to another account.

#include "platform/account/server_list_updater.h"

#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "app/build_settings.h"
#include "core/game_log.h"
#include "core/utils.h"
#include "host/object/json_fields.h"
#include "platform/account/service_query.h"
#include "platform/hub_sdk_manager.h"
#include "resources/requests/web_request.h"

namespace Draxen::Manager
{

namespace
{

using DZ::Utils::Utils;
using Load::WebRequest;

constexpr BuildSetting ROLE_LIST_SALT{"ROLE_LIST_SALT"};

struct Parameter {
    const char* name;
    std::string value;
};

/// The name service signs each name with its value, in alphabetical order, and then the secret.
ServiceQuery NameQuery(const std::string& url, const std::string& key, const std::vector<Parameter>& parameters,
                       const std::string& secret)
{
    const std::string keyParameter = "access_key=" + key;
    std::string address = url + "?" + keyParameter, signedText = "access_key" + key;
    for (const auto& [name, value] : parameters) {
        address += Format("&{0}={1}", name, EscapeId(value));
        signedText += name + value;
    }
    return {.url = address,
            .headers = {{"Content-Type", "application/json"}, {"AUTH-TOKEN", Utils::GetMD5(signedText + secret)}},
            .secret = keyParameter,
            .failed = {.pattern = RequestFailed, .isForDevelopers = true}};
}

/// Empties `list`. An answer with names fills it and is announced to the scripts, while it is wanted.
Routine AskForNames(ServiceQuery query, std::optional<ServerListUpdater::Names>& list, const char* announcement,
                    std::function<bool()> isWanted = {})
{
    list.emplace();
    query.read = [&list, announcement, isWanted = std::move(isWanted)](const std::string& text) {
        if (isWanted && !isWanted()) return;
        const Json answer = Json::Parse(text);
        const Json* data = answer.Find("data");
        if (!data || data->IsNull()) return;
        ServerListUpdater::Names names;
        for (const Json& name : data->Items()) names.push_back(name.AsText());
        list = std::move(names);
        AppFacade::instance().CallLuaFunc(announcement);
    };
    return Ask(std::move(query));
}

const char* NameOf(WebRequest::RequestState state)
{
    constexpr const char* names[] = {"None", "NotStart", "Loading", "Success", "Error"};
    return names[static_cast<int>(state)];
}

}

void ServerListUpdater::StartDownloadRoleList(std::string roleListUrl, std::string oldAccountId, std::string accountId)
{
    const int request = ++latestRolesRequest;
    roleList.emplace();
    constexpr char Query[] = "accountId={0}&login_channel={1}&oldAccountId={2}&time={3}";
    const std::string channel = HubSdkManager::useSdk ? HubSdkManager::GetChannel() : "";
    const int time = HubSdkManager::CurrentTimestamp();
    const std::string signature =
        "signature=" + Utils::GetMD5(Format(Query, accountId, channel, oldAccountId, time) + std::string(ROLE_LIST_SALT));
    const std::string parameters = Format(Query, EscapeId(accountId), channel, EscapeId(oldAccountId), time);

    const auto read = [this, request](const std::string& text) {
        if (request != latestRolesRequest) return;
        RoleListInfo answer = JsonFields::Read<RoleListInfo>(Json::Parse(text));
        std::erase_if(answer.content, [](const auto& role) { return !role; });
        if (answer.err == 0) roleList = std::move(answer.content);
    };
    Begin(Ask({.url = Format("{0}?{1}&{2}", roleListUrl, parameters, signature),
               .read = read,
               .urlLabel = "uniqueRoleListUrl",
               .secret = signature,
               .failed = {RequestFailed},
               .unreadable = {"DownloadRoleList failed {0}\n{1}\n{2}"}}));
}

void ServerListUpdater::StartRequestRandomNames(std::string url, std::string key, std::string secret, int serverId, int gender,
                                                int tag, int domain, int count)
{
    std::vector<Parameter> parameters{{"gender", ToText(gender)}, {"max_result", ToText(count)}, {"server", ToText(serverId)}};
    if (tag < 0)
        parameters.insert(parameters.begin(), {"domain", ToText(domain)});
    else
        parameters.push_back({"tag", ToText(tag)});
    parameters.push_back({"traditional", "true"});

    ServiceQuery query = NameQuery(url, key, parameters, secret);
    query.urlLabel = "uniqueRandomNamesUrl";
    query.unreadable = {"RequestRandomNames failed {0}\n{1}\n{2}"};
    Begin(AskForNames(std::move(query), randomNameList, "dz.cmd.onRequestRandomNames"));
}

void ServerListUpdater::StartRequestUsedNames(std::string url, std::string key, std::string secret, std::string account)
{
    usedNamesAccount = account;
    ServiceQuery query = NameQuery(url, key, {{"account", account}}, secret);
    query.urlLabel = "uniqueUsedNamesUrl";
    query.unreadable = {.pattern = "RequestUsedNames failed {0}\n{1}\n{2}", .isForDevelopers = true};
    const auto isWanted = [this, account] { return account == usedNamesAccount; };
    Begin(AskForNames(std::move(query), usedNameList, "dz.cmd.onRequestUsedNames", isWanted));
}

void ServerListUpdater::StartUpdateAccoutId(std::string updateAccoutIdUrl, std::string oldAccountId, std::string newAccountId)
{
    Begin(UpdateAccountId(updateAccoutIdUrl, oldAccountId, newAccountId));
}

Routine ServerListUpdater::UpdateAccountId(std::string url, std::string oldAccountId, std::string newAccountId)
{
    const std::string body =
        R"({"oldAccountId":)" + Json(oldAccountId).Write() + R"(, "newAccountId":)" + Json(newAccountId).Write() + "}";
    bool isDone = false;
    for (int attempt = 0; attempt < MAX_RETRY_TIMES && !isDone; ++attempt) {
        const auto request = Make<WebRequest>(url, body, static_cast<float>(ServiceQuery::TimeOut));
        co_await AppFacade::asyncManager->StartRequest(request);
        isDone = request->state() == WebRequest::RequestState::Success;
        if (!isDone)
            GameLog::Error("loader.state is {0}\n 请求绑定账号失败，尝试重试，url:{1} ,json {2}\n", NameOf(request->state()), url,
                           body);
        request->Dispose();
    }
    AppFacade::instance().CallLuaFunc("dz.cmd.updateAccountId", isDone);
}

}
