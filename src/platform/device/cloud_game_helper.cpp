#include "platform/device/cloud_game_helper.h"

#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "app/const/services.h"
#include "app/coroutine_manager.h"
#include "core/date.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/utils.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "host/net/http_client.h"
#include "host/object/describe.h"
#include "host/object/no_case.h"
#include "host/scene/time.h"
#include "net/pictures/pictures.h"
#include "platform/account/server_records.h"
#include "resources/requests/web_request.h"
#include "update/config/json_record.h"
#include "update/config/update_config.h"

namespace Draxen::Manager
{

namespace
{

constexpr int ApiTimeOut = 100'000;  // milliseconds
constexpr float ConfigWaitTime = 5;  // seconds

/// None for a missing file, and for an unreadable one, which is logged behind the prefix.
std::optional<std::string> ReadHostFile(const std::string& path, std::string_view prefix)
{
    try {
        if (std::optional<std::string> bytes = ReadWholeFile(path)) return DecodeText(std::move(*bytes));
    } catch (const std::exception& error) {
        GameLog::Error("{0}{1}", prefix, error.what());
    }
    return std::nullopt;
}

HttpRequest ApiRequest(const char* method, std::string_view session, std::string_view path, std::string contentType,
                       std::string body)
{
    return {.method = method,
            .url = Format("{0}/cloud/api/{1}/{2}", std::string_view(GameConst::CLOUD_GAME_API_DOMAIN), session, path),
            .headers = {{"Content-Type", std::move(contentType)}},
            .body = std::move(body),
            .timeoutMs = ApiTimeOut};
}

std::string FormWithPicture(Texture2D& texture, std::string_view boundary)
{
    const std::string form = Format(
        "\r\n--{0}\r\nContent-Disposition: form-data; name=\"file\"; filename=\"ZVK_{1}.png\"\r\n"
        "Content-Type: application/octet-stream\r\n\r\n",
        boundary, FormatDate(Clock::Now(), "yyyyMMddHHmmss"));
    return form + Pictures::AsText(Pictures::Readable(texture)->EncodeToPng()) + Format("\r\n--{0}--\r\n", boundary);
}

}

std::optional<CloudGameHelper::PlayerInfo> CloudGameHelper::playerInfo;

std::string CloudGameHelper::GetPlayerInfoPath()
{
    return HostPaths::deviceTempPath() + "/player_info.json";
}

std::string CloudGameHelper::GetSessionUUIDPath()
{
    return HostPaths::deviceTempPath() + "/session_uuid";
}

std::string CloudGameHelper::GetWebSocketPath()
{
    return HostPaths::deviceTempPath() + "/callback_url";
}

void CloudGameHelper::StartInitGloudGameEnv()
{
    AppFacade::coroutineManager->BeginCoroutine(StartInitGloudGameEnvImpl());
}

Routine CloudGameHelper::StartInitGloudGameEnvImpl()
{
    playerInfo.reset();
    LoadPlayerInfo();
    sessionUUID = ReadHostFile(GetSessionUUIDPath(), "LoadSessionUUID ").value_or("");
    co_await GetHubSDKState();

    constexpr const char* stateNames[] = {"None", "Error", "NotUse", "Use"};
    const PlayerInfo player = playerInfo.value_or(PlayerInfo());
    AppFacade::instance().CallLuaFunc("dz.cmd.onCloudGameEnvInit", sessionUUID, player.playerId, player.loginChannel,
                                      stateNames[static_cast<int>(hubSDKState)], player.roomId);
}

bool CloudGameHelper::LoadPlayerInfo()
{
    try {
        const auto loaded = Update::ParseRecord<PlayerInfo>(ReadHostFile(GetPlayerInfoPath(), "LoadPlayerInfo ").value_or(""));
        if (!loaded) return false;
        playerInfo = loaded;
    } catch (const JsonError& error) {
        GameLog::Error("LoadPlayerInfo {0}", error.what());
        return false;
    }
    UpdateEnv();
    return true;
}

void CloudGameHelper::UpdateEnv()
{
    const std::string gameId = GetProp(PropType::GameId);
    env = NoCase::Lower(gameId).find("-dev") != std::string::npos ? EnvType::Dev : EnvType::Release;
    if (!gameId.empty()) GameLog::Debug("UpdateEnv {0}", env);
}

Routine CloudGameHelper::GetHubSDKState()
{
    const std::string url = Update::UpdateConfig::Instance().GetHubSDKConfigUrl();
    const auto request = Make<Load::WebRequest>(url, ConfigWaitTime);
    co_await AppFacade::asyncManager->StartRequest(request);
    const std::string text = request->state() == Load::WebRequest::RequestState::Success ? request->text() : "";
    request->Dispose();
    try {
        const auto config = Update::ParseRecord<SdkConfigInfo>(text);
        hubSDKState = !config ? HubSDKState::Error : config->useSdk ? HubSDKState::Use : HubSDKState::NotUse;
    } catch (const JsonError& error) {
        GameLog::Error("{0}\n{1}\n{2}", url, text, error.what());
    }
}

std::string CloudGameHelper::GetProp(PropType propType)
{
    const PlayerInfo player = playerInfo.value_or(PlayerInfo());
    switch (propType) {
        case PropType::Env: return env;
        case PropType::GameId: return player.gameId;
        case PropType::PlayerId: return player.playerId;
        case PropType::LoginChannel: return player.loginChannel;
        case PropType::SessionId: return sessionUUID;
    }
    return {};
}

void CloudGameHelper::SetUpdateActive(bool active)
{
    if (watch) AppFacade::coroutineManager->EndCoroutine(std::exchange(watch, {}));
    if (active) watch = AppFacade::coroutineManager->BeginCoroutine(WatchPlayerInfo());
}

Routine CloudGameHelper::WatchPlayerInfo()
{
    for (co_await NextFrame{};; co_await WaitRealSeconds{1}) {
        std::error_code isMissing;
        const auto written = std::filesystem::last_write_time(GetPlayerInfoPath(), isMissing);
        if (isMissing || written == playerInfoTime) continue;
        playerInfoTime = written;
        if (LoadPlayerInfo()) Guarded("", [] { AppFacade::instance().CallLuaFunc("dz.cmd.onPlayerInfoChange"); });
    }
}

bool CloudGameHelper::HasSession()
{
    if (sessionUUID.empty()) GameLog::Error("SessionUUID is null");
    return !sessionUUID.empty();
}

void CloudGameHelper::ReqEventTracking(int eventType, std::string_view payload)
{
    if (!HasSession()) return;
    GameLog::Debug("ReqEventTracking {0} {1}", eventType, payload);
    HttpRequest request = ApiRequest("PUT", sessionUUID, "event-tracking", "application/x-www-form-urlencoded",
                                     Format("event={0}&payload={1}", eventType, DZ::Utils::Utils::UrlEncode(payload)));
    request.usesProxy = false;
    GameLog::Debug(HttpClient::Send(request).body);
    AppFacade::instance().CallLuaFunc("dz.cmd.onRetEventTracking");
}

void CloudGameHelper::ReqShareImage(Texture2D* texture)
{
    if (!HasSession()) return;
    if (!texture) return GameLog::Error("ReqShareImage texture is null");
    GameLog::Debug("ReqImageShare {0} height {1}", texture->width(), texture->height());
    const std::string boundary = "----FormBoundary" + NoCase::Lower(Format("{0:X}", Clock::Now()));
    const HttpRequest request = ApiRequest("POST", sessionUUID, "share", "multipart/form-data; boundary=" + boundary,
                                           FormWithPicture(*texture, boundary));
    bool isShared = true;
    try {
        GameLog::Debug("ReqImageShare {0}", HttpClient::Send(request).body);
    } catch (const HttpError& error) {
        const bool wasSent = error.response.status != 0 || error.timedOut;
        if (!wasSent) throw;
        GameLog::Error("ReqImageShare {0}", error.what());
        isShared = false;
    }
    AppFacade::instance().CallLuaFunc("dz.cmd.onRetImageShare", isShared);
}

std::string CloudGameHelper::GetWSUrlDomain()
{
    webSocketUrlDomain = ReadHostFile(GetWebSocketPath(), "").value_or(webSocketUrlDomain);
    return webSocketUrlDomain;
}

void CloudGameHelper::OnWSMessage(std::string_view eventType, std::string_view data)
{
    AppFacade::instance().CallLuaFunc("dz.cmd.onCloudGameWSMessage", eventType, data);
}

void CloudGameHelper::PlayerInfo::Describe(TypeBuilder<PlayerInfo>& t)
{
    t.Name("Draxen.Manager.CloudGameHelper.PlayerInfo");
    t.Saved<Access::None>("playerId", &PlayerInfo::playerId);
    t.Saved<Access::None>("loginChannel", &PlayerInfo::loginChannel);
    t.Saved<Access::None>("gameId", &PlayerInfo::gameId);
    t.Saved<Access::None>("roomId", &PlayerInfo::roomId);
}

static const Registered<CloudGameHelper::PlayerInfo> registered;

}
