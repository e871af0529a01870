// The answers to the kit's JSON commands, and the requests of the GM page.

#include "platform/kit/rer_e3d_callback_message.h"

#include "app/app_facade.h"
#include "audio/voice/kr_voice_manager.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"
#include "net/pictures/pic_edit_manager.h"
#include "platform/device/location_manager.h"
#include "platform/hub_sdk_manager.h"
#include "platform/kit/gm_bridge.h"
#include "platform/kit/json_members.h"
#include "platform/kit/sdk_login_manager.h"
#include "platform/live/game_to_live.h"
#include "tools/qa/quillon_manager.h"

namespace KrHubSdk
{

namespace
{

using Draxen::GMBridge;
using Draxen::Entites::EntityMainPlayer;
using Draxen::Entites::MainPlayerHooks;
using Draxen::SDK::HubSdk::SdkLoginManager;

/// A request of the GM page that the main player carries out.
constexpr struct GMCommand {
    std::string_view methodId, action;
    std::string_view key, secondKey = {};  // of the action's arguments
    bool passesJson = false;               // the argument as it is written, of whatever kind
} gmCommands[] = {
    {"gmInterfaceOpen", "onInterfaceOpen", "interface_no", "openInfo"},
    {"InterfaceOpen", "onInterfaceOpen", "interface_no", "openInfo"},
    {"gmLiveroomOpen", "openLiveRoom", "liveroom_type", "liveroom_no"},
    {"gmQuickShop", "onQuickShop", "ID"},
    {"gmFriendAdd", "onFriendAdd", "friend_no"},
    {"FriendAdd", "onFriendAdd", "friend_no"},
    {"gmUnionAdd", "onUnionAdd", "union_no"},
    {"UnionAdd", "onUnionAdd", "union_no"},
    {"Autopathfind", "onAutopathfind", "npc_no"},
    {"gmAutopathfind", "onAutopathfind", "npc_no"},
    {.methodId = "gmCopathfind", .action = "onAutopathfind", .key = "navId", .passesJson = true},
};

enum class Topic { Unknown, Ignored, Location, GMPage, WebView, AntiAddiction, Picture, Voice, Token, Live, NetworkProbe };

Topic TopicOf(std::string_view methodId)
{
    static const std::pair<Topic, std::vector<std::string_view>> topics[] = {
        {Topic::Ignored, {"hubSDKPermissionDenied"}},
        {Topic::Location, {"regeo", "getLocation"}},
        {Topic::GMPage, {"gmshare", "gmShare", "Share", "share"}},
        {Topic::WebView, {"krwebviewClickTips", "KRWebViewClose", "KRWebViewOpenURL"}},
        {Topic::AntiAddiction, {"didReachAasTimeout", "getRealnameStatus", "showRealnameDialog"}},
        {Topic::Picture, {"openCamera", "openAlbum", "saveAlbum"}},
        {Topic::Voice,
         {"krGetVoiceAmplitude", "krVoiceInit", "onRecordFinish", "onUploadFinish", "onDownloadFinish", "onPlaybackFinish",
          "onTranslateFinish"}},
        {Topic::Token, {"genToken"}},
        {Topic::Live, {"tarnVideoLiveConvertor", "getUserTicket"}},
        {Topic::NetworkProbe, {"quillonOnQuillonServer"}},
    };
    if (std::ranges::count(gmCommands, methodId, &GMCommand::methodId)) return Topic::GMPage;
    for (const auto& [topic, ids] : topics) {
        if (std::ranges::count(ids, methodId)) return topic;
    }
    return Topic::Unknown;
}

/// A copy of an action of the main player, which the action may replace. Empty, with a warning, while there is none.
template <class Action>
Action PlayerAction(Action MainPlayerHooks::* field, std::string_view name)
{
    const Ref<EntityMainPlayer> me = AppFacade::me();
    if (me && (*me).*field) return (*me).*field;
    GameLog::Warn("hubSDK {0} is dropped: no main player takes it", name);
    return {};
}

template <class Action, class... A>
void LeavePageFor(Action MainPlayerHooks::* field, std::string_view name, const A&... args)
{
    const Action action = PlayerAction(field, name);
    if (!action) return;
    GMBridge::CloseWebView();
    action(name, args...);
}

void Run(const GMCommand& command, const Json& json)
{
    const Json* first = json.Find(command.key);
    if (!first) return;
    if (command.secondKey.empty()) {
        LeavePageFor(&EntityMainPlayer::actionGMBridgeFunc1, command.action,
                     command.passesJson ? first->Write() : first->AsText());
    } else if (const Json* second = json.Find(command.secondKey)) {
        LeavePageFor(&EntityMainPlayer::actionGMBridgeFunc2, command.action, first->AsText(), second->AsText());
    }
}

void OnPicture(std::string_view methodId, const Json& json)
{
    if (methodId == "openCamera") AppFacade::picEditManager->OnOpenCameraCallback(json);
    if (methodId == "openAlbum") AppFacade::picEditManager->OnOpenAlbumCallback(json);
    if (methodId == "saveAlbum") AppFacade::picEditManager->OnSaveAlbumCallback(json);
}

void OnLocation(std::string_view methodId, const Json& json)
{
    if (methodId == "getLocation" && json.Find("location")) AppFacade::locationManager->OnReqLocationCallback(json);
    if (methodId == "regeo" && json.Find("result")) AppFacade::locationManager->OnReqReGEOCallback(json);
}

void OnAntiAddiction(std::string_view methodId, const Json& json)
{
    if (methodId == "didReachAasTimeout") {
        PlayerAction(&EntityMainPlayer::actionGMBridgeFunc1, "onReachAasTimeout")("onReachAasTimeout", "");
    } else if (methodId == "getRealnameStatus" || methodId == "showRealnameDialog") {
        const int status = json[methodId == "getRealnameStatus" ? "status" : "result"].AsInt();
        AppFacade::instance().CallLuaFunc("dz.cmd.onGetAuthenticationStatus", status != 0);
    }
}

/// While the launcher runs, nothing of the game is there to take an answer.
bool IsTakenByPreLogin(std::string_view jsonstr)
{
    SdkLoginManager& preLogin = SdkLoginManager::Instance();
    if (preLogin.EnablePreLogin) preLogin.OnExtendFuncCallback(jsonstr);
    return preLogin.EnablePreLogin;
}

}

void RerE3dCallbackMessage::OnExtendFuncCallback(std::string_view jsonstr)
{
    const Json json = Json::Parse(jsonstr);
    const std::string& methodId = json["methodId"].AsText();
    const Topic topic = TopicOf(methodId);
    if (topic != Topic::Live && IsTakenByPreLogin(jsonstr)) return;  // a broadcast outlives the managers
    switch (topic) {
        case Topic::Ignored: return;
        case Topic::Location: return OnLocation(methodId, json);
        case Topic::GMPage: return OnGMBridgeExtendFuncCall(json);
        case Topic::WebView: return AppFacade::hubSdkManager->OnKRWebViewCallback(methodId);
        case Topic::AntiAddiction: return OnAntiAddiction(methodId, json);
        case Topic::Picture: return OnPicture(methodId, json);
        case Topic::Voice: return OnExtendFuncCall(0, json);
        case Topic::Token: return OnRequestGMToken();
        case Topic::Live: return Live::Adapter::GameToLive::Inst().RERE3DMessageBack(1, jsonstr);
        case Topic::NetworkProbe: return OnQuillonFuncCall(0, json);
        case Topic::Unknown: return AppFacade::instance().CallLuaFunc("dz.cmd.onAndroidExtendFuncCallback", jsonstr);
    }
}

void RerE3dCallbackMessage::OnPCExtendFuncCallback(std::string_view jsonstr)
{
    if (IsTakenByPreLogin(jsonstr) || jsonstr.empty()) return;
    try {
        const Json json = Json::Parse(jsonstr);
        switch (TopicOf(json["methodId"].AsText())) {
            case Topic::GMPage:
            case Topic::Picture: return OnGMBridgeExtendFuncCall(json);
            case Topic::Voice: return AppFacade::hubSdkManager->OnExtendFuncCall(json);
            case Topic::Token: return OnRequestGMToken();
            case Topic::NetworkProbe: return OnQuillonFuncCall(0, json);
            default: return AppFacade::instance().CallLuaFunc("dz.cmd.onPcExtendFuncCallback", jsonstr);
        }
    } catch (const std::exception& error) {
        GameLog::Error("{2}pc hubSDK OnPCExtendFuncCallback Error Message = {0}, jsonstr = {1}", error.what(), jsonstr, Tag);
    }
}

void RerE3dCallbackMessage::OnExtendFuncCall(int code, const Json& json)
{
    if (!json.Find("methodId") || !json.Find("result")) return;
    const std::string& methodId = json["methodId"].AsText();
    const Json& result = json["result"];
    const bool success = result.Find("success") && result["success"].AsBool();
    const int errorCode = result.Find("errorCode") ? result["errorCode"].AsInt() : -1;
    const std::string errorMsg = OptionalText(result, "errorMsg");
    const std::string voiceFilePath = OptionalText(result, "voiceFilePath");
    const std::string key = OptionalText(result, "key");

    const auto voice = AppFacade::krVoiceManager;
    if (methodId == "onRecordFinish")
        voice->onRecordFinishedExtend(success, errorCode, voiceFilePath, static_cast<float>(result.Double("duration")), errorMsg);
    else if (methodId == "onUploadFinish")
        voice->onUploadFinishedExtend(success, errorCode, key, OptionalText(result, "filePath"), errorMsg);
    else if (methodId == "onDownloadFinish")
        voice->onDownloadFinishedExtend(success, errorCode, key, voiceFilePath, errorMsg);
    else if (methodId == "onPlaybackFinish")
        voice->onPlayFinishedExtend(success, errorCode, voiceFilePath, errorMsg);
    else if (methodId == "onTranslateFinish")
        voice->onTranslateFinishedExtend(errorCode, key, OptionalText(result, "translatedText"), errorMsg);
    else if (TopicOf(methodId) != Topic::Voice)
        AppFacade::instance().CallLuaFunc("dz.cmd.onExtendFuncCall", code, json.Write());
}

void RerE3dCallbackMessage::OnGMBridgeExtendFuncCall(const Json& json)
{
    const std::string text = json.Write();
    GameLog::Debug("hubSDK OnGMBridgeExtendFuncCall: {0}", text);
    if (!json.Find("methodId")) return;
    const std::string_view methodId = json["methodId"].AsText();
    if (const auto command = std::ranges::find(gmCommands, methodId, &GMCommand::methodId); command != std::end(gmCommands))
        Run(*command, json);
    else if (TopicOf(methodId) == Topic::Picture)
        OnPicture(methodId, json);
    else
        AppFacade::instance().CallLuaFunc("dz.cmd.onGMBridgeExtendFuncCall", text);
}

void RerE3dCallbackMessage::OnAntiAdditionCall(int code, const Json& json)
{
    GameLog::Debug("hubSDK OnAntiAdditionCall: code={0}, data={1}", code, json.Write());
    OnAntiAddiction(json["methodId"].AsText(), json);
}

void RerE3dCallbackMessage::OnQuillonFuncCall(int code, const Json& json)
{
    GameLog::Debug("hubSDK OnQuillonFuncCall: code={0}, data={1}", code, json.Write());
    if (const Json* result = json.Find("result")) AppFacade::quillonManager->OnQuillonServer(result->Write());
}

void RerE3dCallbackMessage::OnRequestGMToken()
{
    AppFacade::instance().CallLuaFunc("dz.cmd.onRequestToken");
}

}
