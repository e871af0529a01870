#include "platform/live/broadcast_manager.h"

#include "core/text.h"
#include "host/kits/java.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "host/scene/time.h"
#include "platform/kit/const_prop.h"
#include "platform/kit/rer_e3d.h"
#include "platform/live/live_setting.h"
#include "platform/live/live_to_game.h"

namespace Live::Engine::Broadcast
{

using Game::IM::ZhiBoMgr;
using KrHubSdk::ConstProp;
using KrHubSdk::RerE3d;

namespace
{

constexpr float StartInterval = 30;  // seconds
constexpr char Tarnmethod[] = "tarnVideoLiveConvertor", Channel[] = "tarn_broadcast_live";

std::string WithoutTicket(Json message)
{
    if (Json* ticket = message.Find(message.Text("methodId") == "getUserTicket" ? "result" : "hubsdkTicket")) *ticket = "***";
    return message.Write();
}

void Execute(const Json& command)
{
    ZhiBoMgr::Inst().Log("broadcast execute:" + WithoutTicket(command));
    RerE3d::krExtendFunc(command.Write());
}

Json Function(const char* name)
{
    return Json::Object({{"func", name}, {"methodId", Tarnmethod}, {"channel", Channel}});
}

const char* getTickType()
{
    if (LiveSetting::Channel() != ConstProp::SDK_KERROW) return "0";
    const std::string login = RerE3d::getAuthTypeName();
    return login == ConstProp::AUTH_NAME_NATIVE ? "1" : login == "mobile" ? "7" : "0";
}

/// The kit writes its flags as numbers, as texts or as booleans.
bool IsOne(const Json& message, std::string_view name)
{
    const Json* value = message.Find(name);
    if (!value || value->IsNull()) return false;
    if (value->kind() == Json::Kind::Bool) return value->AsBool();
    if (value->kind() != Json::Kind::Text) return std::nearbyint(value->AsDouble()) == 1;
    const auto number = ParseInt(value->AsText());
    if (!number) throw JsonError(Format("\"{0}\" is no number", name));
    return number == 1;
}

}

float BroadcastManager::SecondsToWait()
{
    return lastSengMsgTime - static_cast<float>(Time::realtimeSinceStartup()) + StartInterval;
}

int BroadcastManager::ShowBroadcastLive(int liveType)
{
    if (!TarnBroadcastLiveEnabled()) return Unavailable;
    if (m_IsTarnBroadcastLiveStarted) return AlreadyStarted;
    if (SecondsToWait() > 0) return TooSoon;
    lastSengMsgTime = static_cast<float>(Time::realtimeSinceStartup());
    currentPlatform = static_cast<LivePlatform>(liveType);
    if (currentPlatform == LivePlatform::Tarn) TarnBroadcastLive::Inst().ShowBroadcastLive();
    return Accepted;
}

void BroadcastManager::ShowTarnBroadcastLive(LivePlatform livetype)
{
    Adapter::LiveToGame& game = Adapter::LiveToGame::Inst();
    const auto notice = [&](const char* key, int arg) { game.NoticeDisPlay(game.DoLocalString(key), arg); };
    switch (ShowBroadcastLive(static_cast<int>(livetype))) {
        case Unavailable: return notice("一键开播只支持ANDROID 5.0和IOS 11以上", 0);
        case AlreadyStarted: return notice("开播状态下不能重复开播", 0);
        case TooSoon: return notice("开播引擎切换和启动需要时间，请等待{0}秒后重试", static_cast<int>(SecondsToWait()) + 1);
    }
}

void BroadcastManager::StopTarnbBroiadcastLive()
{
    if (currentPlatform == LivePlatform::Tarn) TarnBroadcastLive::Inst().StopBroiadcastLive();
}

double BroadcastManager::GetSystemVersion()
{
    return JavaClass("android.os.Build$VERSION").GetStatic<int>("SDK_INT");
}

void TarnBroadcastLive::ShowBroadcastLive()
{
    BroadcastManager::m_IsTarnBroadcastLiveStarted = true;
    ticket = Ticket::None;
    if (LiveSetting::Channel() == ConstProp::SDK_KERROW)
        TarnBroadcastLiveGetUserTicket(Ticket::AskedToStart);
    else
        TarnBroadCastLiveOpen("");
}

void TarnBroadcastLive::StopBroiadcastLive()
{
    ticket = Ticket::Unwanted;
    RerE3d::krExtendFunc(Function("closeSDK").Write());
}

void TarnBroadcastLive::TarnBroadcastLiveGetUserTicket(Ticket use)
{
    Execute(Json::Object({{"methodId", "getUserTicket"}}));
    ticket = use;
}

void TarnBroadcastLive::TarnBroadCastLiveOpen(std::string_view userTicket)
{
    Execute(Json::Object(
        {{"methodId", Tarnmethod}, {"channel", Channel}, {"func", "updateTicketInfo"}, {"hubsdkTicket", userTicket}}));
    Execute(Json::Object({{"methodId", Tarnmethod},
                          {"channel", Channel},
                          {"func", "openSDK"},
                          {"gameType", std::to_string(LiveSetting::GameTypeForTarnBroadcastLive)},
                          {"gameName", LiveSetting::GameNameForTarnBroadcastLive},
                          {"urlScheme", ""},
                          {"ticketType", getTickType()},
                          {"ezk", LiveSetting::Ezk()}}));
}

void TarnBroadcastLive::UpLoadInfo()
{
    const Json role = Json::Object({{"server", LiveSetting::Servername},
                                    {"role_id", std::to_string(LiveSetting::Uid)},
                                    {"account_id", LiveSetting::AccountId()}});
    Execute(Function("setGameRoleInfo").Set("gameRoleInfo", role.Write()));
}

void TarnBroadcastLive::OnHubsdkOnExtendFuncCall(int, std::string_view jsonStr)
{
    ZhiBoMgr::Logged([&] {
        const Json message = Json::Parse(jsonStr);
        ZhiBoMgr::Inst().Log("Broadcast function：" + WithoutTicket(message));
        const std::string methodId = message.Text("methodId");
        if (methodId == Tarnmethod) {
            OnLiveMessage(message);
        } else if (methodId == "getUserTicket" && (ticket == Ticket::AskedToStart || ticket == Ticket::AskedToRenew)) {
            TarnBroadCastLiveOpen(message.Text("result"));
            ticket = Ticket::None;
        }
    });
}

void TarnBroadcastLive::OnLiveMessage(const Json& message)
{
    bool& isStarted = BroadcastManager::m_IsTarnBroadcastLiveStarted;
    const std::string func = message.Text("func");
    const bool isEvent = IsOne(message, "event"), isOn = IsOne(message, "state");
    if (!isEvent) {
        if (func != "openSDK") return;
        if (isOn)
            UpLoadInfo();
        else
            isStarted = false;
    } else if (func == "openLiveEvent" && isOn) {
        isStarted = true;
    } else if (func == "ticketExpiredEvent") {
        if (ticket != Ticket::Unwanted) TarnBroadcastLiveGetUserTicket(Ticket::AskedToRenew);
    } else if (func == "closeLiveEvent" || func == "closeSDKEvent") {
        isStarted = false;
        if (ticket == Ticket::AskedToRenew && func == "closeSDKEvent") ticket = Ticket::None;  // it would open the kit again
    } else if (func == "recordAudioStateEvent" && !isOn) {
        RerE3d::krExtendFunc(Function("restartAudioCapture").Write());
    }
}

void BroadcastManager::Describe(TypeBuilder<BroadcastManager>& t)
{
    t.Name("Live.Engine.Broadcast.BroadcastManager");
    t.Field<Access::Read>("currentPlatform", &currentPlatform);
    t.Field<Access::Read>("m_IsTarnBroadcastLiveStarted", &m_IsTarnBroadcastLiveStarted);
    t.Method("ShowBroadcastLive", &BroadcastManager::ShowBroadcastLive);
    t.Method("ShowTarnBroadcastLive", &BroadcastManager::ShowTarnBroadcastLive);
    t.Method("TarnBroadcastLiveEnabled", &BroadcastManager::TarnBroadcastLiveEnabled);
    t.Method("GetSystemVersion", &BroadcastManager::GetSystemVersion);
    t.Method("StopTarnbBroiadcastLive", &BroadcastManager::StopTarnbBroiadcastLive);
}

static const Registered<BroadcastManager> registered;

}
