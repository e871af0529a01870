#include "platform/kit/rer_e3d_callback_message.h"

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "host/scene/application.h"
#include "platform/hub_sdk_manager.h"
#include "platform/kit/const_prop.h"
#include "platform/kit/json_members.h"
#include "platform/kit/kr_order_info.h"
#include "platform/kit/rer_e3d.h"
#include "platform/kit/social_records.h"
#include "platform/live/game_to_live.h"
#include "platform/live/zhi_bo_mgr.h"
#include "update/download/download_proxy.h"

namespace KrHubSdk
{

namespace
{

using Draxen::Update::DownloadProxy;
using Receiver = RerE3dCallbackMessage;

void Trace(std::string_view handler, int code, TextValue payload)
{
    GameLog::Debug("hubSDK {0}: code={1}, data={2}", handler, code, payload);
}

void TraceAccounts(std::string_view handler, int code, const Json& list)
{
    std::string lines;
    for (const AccountInfo& account : AccountInfo::ListFromJsonData(list)) lines += '\n' + account.toJsonData().Write();
    Trace(handler, code, lines);
}

struct Message {
    std::string_view type;
    int code;
    const Json& data;

    // These write the message to the debug log and return its data.
    const std::string& TracedText() const
    {
        Trace(type, code, data.AsText());
        return data.AsText();
    }
    bool TracedBool() const
    {
        Trace(type, code, data.AsBool());
        return data.AsBool();
    }
};

void Ignore(const Message&) {}

void OnlyTrace(const Message& m)
{
    m.TracedText();
}

void OnLeaveSdk(const Message& m)
{
    m.TracedText();
    AppFacade::instance().CallLuaFunc("dz.cmd.onLeaveSdk");
}

void OnExitView(const Message& m)
{
    m.TracedText();
    RerE3d::exit();
    Application::Quit();
}

void OnShare(const Message& m)
{
    if (m.TracedBool()) AppFacade::instance().CallLuaFunc("dz.cmd.onShareSuccess");
}

void OnProtocolFinish(const Message& m)
{
    if (m.code >= ConstProp::KR_COMPACT_CONFIRM && m.code <= ConstProp::KR_COMPACT_NOT_NEED_SHOW)
        AppFacade::instance().CallLuaFunc("dz.cmd.onSdkProtocolFinish");
}

void OnWebViewNativeCall(const Message& m)
{
    if (Json::Parse(m.TracedText()).Text("action") == "finish")
        AppFacade::instance().CallLuaFunc("dz.cmd.onSdkQuestionnaireFinish");
}

void OnTarnLive(const Message& m)
{
    Live::Game::IM::ZhiBoMgr::Inst().Log(Format("OnTarnLive:{0} {1}", m.code, MethodIdOf(m.data.AsText())));
    Live::Adapter::GameToLive::Inst().RERE3DMessageBack(m.code, m.data.AsText());
}

void TellScripts(std::string_view function, const Message& m)
{
    AppFacade::instance().CallLuaFunc(function, m.code, m.TracedText());
}

constexpr struct Route {
    std::string_view type;
    void (*handle)(const Message&);
} routes[] = {
    {ConstProp::CALLBACKTYPE_OnFinishInit, [](const Message& m) { Receiver::OnFinishInit(m.code, m.data.AsText()); }},
    {ConstProp::CALLBACKTYPE_OnLoginDone, [](const Message& m) { Receiver::OnLoginDone(m.code, m.data.AsText()); }},
    {ConstProp::CALLBACKTYPE_OnLogoutDone, [](const Message& m) { Receiver::OnLogoutDone(m.code, m.data.AsText()); }},
    {ConstProp::CALLBACKTYPE_OnLeaveSdk, OnLeaveSdk},
    {ConstProp::CALLBACKTYPE_OnOrderCheck, [](const Message& m) { Receiver::OnOrderCheck(m.code, m.data); }},
    {ConstProp::CALLBACKTYPE_OnContinue, OnlyTrace},
    {ConstProp::CALLBACKTYPE_OnExitView, OnExitView},
    {ConstProp::CALLBACKTYPE_OnIsDarenUpdated, [](const Message& m) { m.TracedBool(); }},
    {ConstProp::CALLBACKTYPE_OnShare, OnShare},
    {ConstProp::CALLBACKTYPE_OnExtendFuncCall, [](const Message& m) { Receiver::OnExtendFuncCall(m.code, m.data); }},
    {ConstProp::CALLBACKTYPE_OnProtocolFinish, OnProtocolFinish},
    {ConstProp::CALLBACKTYPE_DL_OnProgress,
     [](const Message& m) { DownloadProxy::Instance().OnNotifyZentroProgress(m.data.AsText()); }},
    {ConstProp::CALLBACKTYPE_DL_OnFinish,
     [](const Message& m) { DownloadProxy::Instance().OnNotifyZentroFinish(m.data.AsText()); }},
    {ConstProp::CALLBACKTYPE_OnWebViewNativeCall, OnWebViewNativeCall},
    {ConstProp::CALLBACKTYPE_OnCreateQRCodeDone, [](const Message& m) { TellScripts("dz.cmd.onCreateQRCodeDone", m); }},
    {ConstProp::CALLBACKTYPE_OnCodeScannerFinish, [](const Message& m) { TellScripts("dz.cmd.onScannerFinish", m); }},
    {ConstProp::CALLBACKTYPE_OnFinishedScanQRCode, OnlyTrace},
    {ConstProp::CALLBACKTYPE_OnGMBridgeJsCall, [](const Message& m) { Receiver::OnGMBridgeExtendFuncCall(m.data); }},
    {ConstProp::CALLBACKTYPE_OnAntiAdditionCall, [](const Message& m) { Receiver::OnAntiAdditionCall(m.code, m.data); }},
    {ConstProp::CALLBACKTYPE_OnTarnLive, OnTarnLive},
    {ConstProp::CALLBACKTYPE_OnQuillonCall, [](const Message& m) { Receiver::OnQuillonFuncCall(m.code, m.data); }},
    {ConstProp::CALLBACKTYPE_OnGuestBindFail, [](const Message& m) { TellScripts("dz.cmd.onGuestBindFail", m); }},
    {ConstProp::CALLBACKTYPE_OnLbsAuthorization, Ignore},
    {ConstProp::CALLBACKTYPE_OnQueryMyAccount, Ignore},
    {ConstProp::CALLBACKTYPE_OnGetReGEO, Ignore},
    {ConstProp::CALLBACKTYPE_OnQueryFriendList, Ignore},
    {ConstProp::CALLBACKTYPE_OnGetLocation, Ignore},
    {ConstProp::CALLBACKTYPE_OnApplyFriend, Ignore},
    {ConstProp::CALLBACKTYPE_OnQueryAvailablesInvitees, Ignore},
    {ConstProp::CALLBACKTYPE_OnQueryRank, Ignore},
};

}

void RerE3dCallbackMessage::OnSdkMsgCallback(std::string_view jsonstr)
{
    const Json json = Json::Parse(jsonstr);
    const Message message{json["callbackType"].AsText(), json["code"].AsInt(), json["data"]};
    const auto route = std::ranges::find(routes, message.type, &Route::type);
    if (route == std::end(routes)) return AppFacade::instance().CallLuaFunc("dz.cmd.onSdkMsgCallback", jsonstr);
    try {
        route->handle(message);
    } catch (const JsonSyntaxError& error) {  // of a JSON text inside the message
        GameLog::Error("OnSdkMsgCallback failed {0}, jsonstr = {1}", error.what(), jsonstr);
    }
}

void RerE3dCallbackMessage::OnFinishInit(int code, std::string_view msg)
{
    AppFacade::hubSdkManager->OnInitSDKDone(code);
    if (code != ConstProp::KR_INIT_OK) GameLog::DevError("{2}hubSDK hubSDK初始化失败: code={0}, msg={1}", code, msg, Tag);
}

void RerE3dCallbackMessage::OnLoginDone(int code, std::string_view msg)
{
    AppFacade::hubSdkManager->OnLoginDone(code);
    if (code != ConstProp::KR_LOGIN_OK) GameLog::DevError("{2}hubSDK hubSDK登录失败: code={0}, msg={1}", code, msg, Tag);
}

void RerE3dCallbackMessage::OnLogoutDone(int code, std::string_view msg)
{
    AppFacade::hubSdkManager->OnLogoutDone(code);
    if (code != ConstProp::KR_LOGOUT_OK) Trace("OnLogoutDone", code, msg);
}

/// Only the game server grants a purchase, once the billing service has told it.
void RerE3dCallbackMessage::OnOrderCheck(int code, const Json& jsonOrder)
{
    const KrOrderInfo order = KrOrderInfo::FromJsonData(jsonOrder);
    GameLog::Debug(
        "{6}hubSDK 支付结束客户端回调(不可信，看服务器是否成功收到计费回调), "
        "OnOrderCheck: code={0} order={1} status={2}, product = {3} + {4} + {5},",
        code, order.orderId, NameOf(order.orderStatus), order.productId, order.productCount, order.productCurrentPrice, Tag);
    if (order.orderStatus == OrderStatus::OS_SDK_CHECKING || order.orderStatus == OrderStatus::OS_SDK_CHECK_OK) return;
    GameLog::DevError("{1}hubSDK 支付结束客户端回调显示失败（不可信，看服务器是否成功收到计费回调）, errReason {0}.",
                      order.orderErrReason, Tag);
    AppFacade::luaManager->CallFunction("clientUtils.chargeOrderFailed");
}

void RerE3dCallbackMessage::OnQueryFriendList(int code, const Json& list)
{
    TraceAccounts("OnQueryFriendList", code, list);
}

void RerE3dCallbackMessage::OnQueryAvailablesInvitees(int code, const Json& list)
{
    TraceAccounts("OnQueryAvailablesInvitees", code, list);
}

void RerE3dCallbackMessage::OnQueryRank(int code, const Json& list)
{
    TraceAccounts("OnQueryRank", code, list);
}

void RerE3dCallbackMessage::OnApplyFriend(int code, bool result)
{
    Trace("OnApplyFriend", code, result);
}

void RerE3dCallbackMessage::OnReceivedNotification(int code, bool result)
{
    Trace("OnReceivedNotification", code, result);
}

void RerE3dCallbackMessage::Describe(TypeBuilder<RerE3dCallbackMessage>& t)
{
    t.Name("KrHubSdk.RerE3dCallbackMessage").Base<Component>();
    t.Method<Access::None>("OnSdkMsgCallback", &RerE3dCallbackMessage::OnSdkMsgCallback);
    t.Method<Access::None>("OnExtendFuncCallback", &RerE3dCallbackMessage::OnExtendFuncCallback);
}

static const Registered<RerE3dCallbackMessage> registered;

}
