// The callbacks of the kit's Windows library. A desktop build hands them to that library's "Regist...Callback" functions.

#include "platform/kit/rer_e3d_callback_message.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/device/log.h"
#include "platform/hub_sdk_manager.h"
#include "platform/kit/const_prop.h"
#include "platform/kit/kr_order_info.h"
#include "update/download/download_proxy.h"

namespace KrHubSdk
{

namespace
{

using Draxen::Update::DownloadProxy;

constexpr struct LoginLine {
    int code;
    const char* text;
    bool isForDevelopers = false;
} loginLines[] = {
    {ConstProp::KR_LOGIN_CANCEL, "pc版hubsdk登录失败：用户取消登录", true},
    {ConstProp::KR_LOGIN_WRONG_PASSWD, "pc版hubsdk登录失败：用户名或密码错误"},
    {ConstProp::KR_LOGIN_NET_UNAVAILABLE, "pc版hubsdk登录失败：网络不可用"},
    {ConstProp::KR_LOGIN_SDK_SERV_ERR, "pc版hubsdk登录失败：服务器错误导致无法登陆"},
    {ConstProp::KR_LOGIN_NET_TIME_OUT, "pc版hubsdk登录失败：网络超时"},
    {ConstProp::KR_LOGIN_SDK_NOT_INIT, "pc版hubsdk登录失败：sdk还未初始化"},
    {ConstProp::KR_LOGIN_UNKNOWN_ERR, "pc版hubsdk登录失败：未知错误", true},
    {ConstProp::KR_LOGIN_NEED_GS_CONFIRM, "pc版hubsdk登录失败：需要游戏服二次确认"},
    {ConstProp::KR_LOGIN_NEED_RELOGIN, "pc版hubsdk登录失败：需要重新登录"},
    {ConstProp::KR_LOGIN_BIND_OK, "pc版hubsdk登录回调：绑定成功", true},
};

}

void RerE3dCallbackMessage::onInitFinshed(int code)
{
    AppFacade::hubSdkManager->OnInitSDKDone(code);
    if (code != ConstProp::KR_INIT_OK) GameLog::DevError("pc版hubsdk初始化失败! code = {0}", code);
}

void RerE3dCallbackMessage::onLoginFinish(int code)
{
    AppFacade::hubSdkManager->OnLoginDone(code);
    if (code == ConstProp::KR_LOGIN_OK) return;
    const auto line = std::ranges::find(loginLines, code, &LoginLine::code);
    if (line == std::end(loginLines))
        GameLog::Error("pc版hubsdk登录失败 code = {0}", code);
    else if (line->isForDevelopers)
        GameLog::DevError(line->text);
    else
        GameLog::Error(line->text);
}

void RerE3dCallbackMessage::onLogoutFinish(int code)
{
    AppFacade::hubSdkManager->OnLogoutDone(code);
    switch (code) {
        case ConstProp::KR_LOGOUT_OK: return;
        case ConstProp::KR_LOGOUT_FAILED: return GameLog::Error("pc版hubsdk登出回调：退出失败");
        case ConstProp::KR_LOGOUT_NOLOGIN: return GameLog::Error("pc版hubsdk登出回调：还未登录");
        case ConstProp::KR_LOGOUT_NEED_RELOGIN:
            return GameLog::Error("pc版hubsdk登出回调：由于token过期导致登录失效,需要cp重新登录");
        default: return GameLog::Error("pc版hubsdk登出回调：logout error");
    }
}

void RerE3dCallbackMessage::onCheckOrderCallback(int status, std::string_view reason)
{
    GameLog::Debug("hubSDK onCheckOrderCallback: status={0}, reason={1}", status, reason);
    OnOrderCheck(0, KrOrderInfo().ToJsonData().Set(KrOrderInfo::ORDER_STATUS, status).Set(KrOrderInfo::ORDER_ERR_REASON, reason));
}

void RerE3dCallbackMessage::onDownloadProgressCallback(std::string_view json)
{
    DownloadProxy::Instance().OnNotifyZentroProgress(json);
}

void RerE3dCallbackMessage::onDownloadFinishCallback(std::string_view json, std::string_view data)
{
    Log::Write(LogType::Message, Format("onDownloadFinishCallback {0}", json));
    DownloadProxy::Instance().OnNotifyZentroFinish(json);
}

}
