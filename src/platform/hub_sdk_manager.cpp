#include "platform/hub_sdk_manager.h"

#include "app/app_facade.h"
#include "app/build_settings.h"
#include "app/coroutine_manager.h"
#include "core/engine/game_object_ex.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "core/utils.h"
#include "host/object/describe.h"
#include "host/object/through.h"
#include "platform/account/server_list_updater.h"
#include "platform/device/cloud_game_helper.h"
#include "platform/device/sdk_device_info.h"
#include "platform/kit/const_prop.h"
#include "platform/kit/hub_sdk_config.h"
#include "platform/kit/rer_e3d.h"
#include "platform/kit/rer_e3d_callback_message.h"
#include "platform/kit/sdk_login_manager.h"
#include "update/config/version_manager.h"

namespace Draxen
{

using KrHubSdk::ConstProp;
using KrHubSdk::RerE3d;
using KrHubSdk::RerE3dCallbackMessage;
using SDK::HubSdk::SdkLoginManager;

namespace
{

constexpr BuildSetting ACCOUNT_DOMAIN_SUFFIX{"ACCOUNT_DOMAIN_SUFFIX"};  // begins with "."

std::optional<std::string> SdkuidOf(std::string_view authJson)
{
    try {
        return Json::Parse(authJson)["sdkuid"].AsText();
    } catch (const JsonError&) {
        return std::nullopt;
    }
}

}

Held<SDK::SdkDeviceInfo> HubSdkManager::deviceInfo;

void HubSdkManager::Init()
{
    if (isSDKInited) return GameLog::Debug("HubSdkManager.Init already inited");
    SetSDKCallback();
    SetSDKConfigBeforeSDKInit();
    InitSDK();
    if (DZ::Utils::Utils::IsAliYunGame()) {
        if (const int code = InitAliPipe()) GameLog::Error("aliPiepClient 初始化失败 code:{0}", code);
    }
    isSDKInited = true;
}

void HubSdkManager::Destroy()
{
    EndDelayedLogin();
    Manager::ServerListUpdater::instance().EndAll();
    Manager::CloudGameHelper::SetUpdateActive(false);
    RerE3d::krLogout();
    OnGetScanPermission(false);  // a scan that waits for it doesn't go on in the launcher
    ClearWebViewMsgAct();        // a function of the scripts, which end with the managers
}

void HubSdkManager::SetSDKCallback()
{
    deviceInfo = Make<SDK::SdkDeviceInfo>();
    callBack = GameObjectEx::GetOrAddComponent<RerE3dCallbackMessage>(gameObject());
}

void HubSdkManager::SetSDKConfigBeforeSDKInit()
{
    HubSdkConfigHMT.SetSDKConfigBeforeSDKInit(name());
}

void HubSdkManager::InitSDK()
{
    RerE3d::initZentro();
    GameLog::Debug("hubSDK 开始初始化");
    isInitFinished = false;
    RerE3d::init();
    SetWindowHandle();
}

void HubSdkManager::OnInitSDKDone(int code)
{
    if (code == ConstProp::KR_INIT_OK) OnInitSDKSuccess();
}

void HubSdkManager::OnInitSDKSuccess()
{
    GameLog::Debug("hubSDK 初始化成功!");
    isInitFinished = true;
    AdjustAntiAddictionPosition("2", "1", "0", "0");
}

void HubSdkManager::SetTestBillUrl()
{
    HubSdkConfigHMT.SetTestBillUrl();
}

void HubSdkManager::SetPublishBillUrl()
{
    HubSdkConfigHMT.SetPublishBillUrl();
}

void HubSdkManager::SetVkstUrl()
{
    HubSdkConfigHMT.SetVkstUrl();
}

void HubSdkManager::InitSdkLocationToken(std::string_view token)
{
    RerE3d::setPropStr(ConstProp::X_LBS_TOKEN, token);
    GameLog::Debug("hubSDK the location service's token is set");
}

void HubSdkManager::SetHUBSDKLanguage(std::string_view langugeCode)
{
    if (!langugeCode.empty()) RerE3d::setPropStr(ConstProp::KR_LANGUAGE_CODE, langugeCode);
}

std::string HubSdkManager::GetHUBSDKLanguage()
{
    return RerE3d::getPropStr(ConstProp::KR_LANGUAGE_CODE);
}

void HubSdkManager::TryLogin()
{
    if (!isInitFinished) return GameLog::Debug("TryLogin:尝试登录失败，因为hubSDK还没有初始化完！");
    if (RerE3d::hasFeature(ConstProp::MODE_NEED_UNITED_LOGIN))
        DelayLogin();
    else
        Login();
}

void HubSdkManager::DelayLogin()
{
    if (!delayedLogin.finished()) return;
    delayedLogin = AppFacade::coroutineManager->BeginMonoCoroutine(InnerDelayLogin(), this);
}

void HubSdkManager::EndDelayedLogin()
{
    if (delayedLogin) AppFacade::coroutineManager->EndCoroutine(std::exchange(delayedLogin, {}), this);
}

Routine HubSdkManager::InnerDelayLogin()
{
    co_await WaitRealSeconds{1};  // also in a pause
    Login();
}

void HubSdkManager::Login()
{
    if (!isInitFinished) return GameLog::Debug("尝试登录失败，因为hubSDK还没有初始化完！");
    GenLog(ConstProp::LogType::SDKLogin, ConstProp::LogStatus::Start, false);
    GameLog::Debug("hubSDK 开始登录！");
    RerE3d::krLogin();
}

void HubSdkManager::OnLoginDone(int code)
{
    if (SdkLoginManager::Instance().EnablePreLogin) return SdkLoginManager::Instance().OnLoginDone(code);
    if (code == ConstProp::KR_LOGIN_OK && !HasLogin()) code = ConstProp::KR_LOGIN_CANCEL;  // it has logged out meanwhile
    if (code == ConstProp::KR_LOGIN_OK && !OnLoginSuccess()) code = ConstProp::KR_LOGIN_UNKNOWN_ERR;
    const int status = code == ConstProp::KR_LOGIN_OK ? ConstProp::LogStatus::Success : ConstProp::LogStatus::Fail;
    GenLog(ConstProp::LogType::SDKLogin, status, false);
    try {
        AppFacade::instance().CallLuaFunc("dz.cmd.OnLoginDone", code);
    } catch (const std::exception& error) {
        GameLog::Error("dz.cmd.OnLoginDone call error:{0}", error.what());
    }
}

bool HubSdkManager::OnLoginSuccess()
{
    GameLog::Debug("hubSDK 登录成功");
    const std::string authJson = RerE3d::getPropStr(ConstProp::KRAUTH_JSON);  // holds the session: never log it
    const std::string sdkuid = SdkuidOf(authJson).value_or("");
    if (sdkuid.empty()) {
        GameLog::Error("hubSDK the login's KRAUTH_JSON has no sdkuid");
        return false;
    }
    const std::string postfix = GetPostfix(), guestId = GetOriginGuestUID();
    const std::string account = sdkuid + postfix, guestAccount = guestId.empty() ? "" : guestId + postfix;
    GameLog::Debug("hubSDK account {0}, former guest account {1}", account, guestAccount);
    AppFacade::instance().CallLuaFunc("dz.cmd.onSdkLoginDoneCallback", authJson, guestAccount, account);
    return true;
}

void HubSdkManager::Logout()
{
    GameLog::Debug("hubSDK 开始退出!");
    EndDelayedLogin();
    RerE3d::krLogout();
}

void HubSdkManager::OnLogoutDone(int code)
{
    if (SdkLoginManager::Instance().EnablePreLogin) return SdkLoginManager::Instance().OnLogoutDone(code);
    if (code != ConstProp::KR_LOGOUT_OK && code != ConstProp::KR_LOGOUT_NEED_RELOGIN) return;
    GameLog::Debug("退出成功");
    AppFacade::instance().CallLuaFunc("dz.cmd.onSdkLogoutDone");
}

bool HubSdkManager::HasLogin()
{
    return RerE3d::hasLogin();
}

std::string HubSdkManager::GetSdkuid()
{
    return SdkuidOf(RerE3d::getPropStr(ConstProp::KRAUTH_JSON)).value_or("sdkuid_error");
}

std::string HubSdkManager::GetOriginGuestUID()
{
    const std::string id = RerE3d::getPropStr(ConstProp::ORIGIN_GUEST_UID);
    return id == "getPropStr is Empty" ? "" : id;
}

std::string HubSdkManager::GetPostfix()
{
    return Format("@{0}.{1}{2}", RerE3d::getPlatform(), GetChannel(), std::string_view(ACCOUNT_DOMAIN_SUFFIX));
}

std::string HubSdkManager::GetEngineVersion()
{
    const auto& versions = Update::VersionManager::Instance();
    const std::string version =
        versions.LocalVersion ? versions.LocalVersion->ToString() : std::string(Update::Version::INVALID_VERSION);
    const std::string branch = versions.LocalBranchName.value_or("");
    return branch.empty() ? version : Format("{0}_{1}_{2}", branch, Utility::PUtil::GetPlatformName(), version);
}

std::string HubSdkManager::GetUdid()
{
    return RerE3d::getPropStr(ConstProp::UDID);
}

std::string HubSdkManager::GetChannel()
{
    return RerE3d::getChannel();
}

std::string HubSdkManager::GetAppChannel()
{
    return RerE3d::getAppChannel();
}

std::string HubSdkManager::GetSDKVersion()
{
    return RerE3d::getSDKVersion(GetChannel());
}

std::string HubSdkManager::GetAuthTypeName()
{
    return RerE3d::getAuthTypeName();
}

int HubSdkManager::IsNewPlayer()
{
    return RerE3d::getPropInt(ConstProp::IS_NEW_PLAYER, 1);
}

bool HubSdkManager::IsEmulator()
{
    return RerE3d::IsEmulator();
}

void HubSdkManager::SetSDKDebugLog(int code)
{
    RerE3d::SetDebugLog(code);
}

void HubSdkManager::Describe(TypeBuilder<HubSdkManager>& t)
{
    t.Name("HubSdkManager").Base<DZ::Core::BaseMonoManager>();
    t.Field("deviceInfo", &deviceInfo);
    t.Method("InitSDK", &HubSdkManager::InitSDK);
    t.Method("InitSdkLocationToken", &HubSdkManager::InitSdkLocationToken);
    t.Method("IsInitFinished", &HubSdkManager::IsInitFinished);
    t.Method("SetTestBillUrl", &HubSdkManager::SetTestBillUrl);
    t.Method("SetPublishBillUrl", &HubSdkManager::SetPublishBillUrl);
    t.Method("SetHUBSDKLanguage", &HubSdkManager::SetHUBSDKLanguage);
    t.Method("GetHUBSDKLanguage", &HubSdkManager::GetHUBSDKLanguage);
    t.Method("TryLogin", &HubSdkManager::TryLogin);
    t.Method("Logout", &HubSdkManager::Logout);
    t.Method("SwitchAccount", Through<HubSdkManager, &RerE3d::krSwitchAccount>());
    t.Method("GuestBind", Through<HubSdkManager, &RerE3d::krGuestBind>());
    t.Method("GetUdid", &HubSdkManager::GetUdid);
    t.Method("GetChannel", &HubSdkManager::GetChannel);
    t.Method("GetAppChannel", &HubSdkManager::GetAppChannel);
    t.Method("GetSDKVersion", &HubSdkManager::GetSDKVersion);
    t.Method("GetEngineVersion", &HubSdkManager::GetEngineVersion);
    t.Method("GetPlatform", Through<HubSdkManager, &RerE3d::getPlatform>());
    t.Method("GetAuthType", Through<HubSdkManager, &RerE3d::getAuthType>());
    t.Method("IsEmulator", &HubSdkManager::IsEmulator);
    t.Method("HasFeature", Through<HubSdkManager, &RerE3d::hasFeature>());
    t.Method("HasPlatform", Through<HubSdkManager, &RerE3d::krHasPlatform>());
    t.Method("HasNotification", Through<HubSdkManager, &RerE3d::krHasNotification>());
    t.Method("GetPropStr", Through<HubSdkManager, &RerE3d::getPropStr>());
    t.Method("SetPropStr", Through<HubSdkManager, &RerE3d::setPropStr>());
    t.Method("GetPropInt", Through<HubSdkManager, &RerE3d::getPropInt>());
    t.Method("SetPropInt", Through<HubSdkManager, &RerE3d::setPropInt>());
    t.Method("GetProp", Through<HubSdkManager, &RerE3d::getProp>());
    t.Method("SetProp", Through<HubSdkManager, &RerE3d::setProp>());
    t.Method("TrackEvent", Through<HubSdkManager, &RerE3d::trackEvent>());
    t.Method("SendDataToAliPipe", &HubSdkManager::SendDataToAliPipe);
    t.Method("GetCommandArg", &HubSdkManager::GetCommandArg);
    DescribeRecords(t);
    DescribeAccount(t);
    DescribePanels(t);
}

static const Registered<HubSdkManager> registered;

}
