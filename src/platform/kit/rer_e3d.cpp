#include "platform/kit/rer_e3d.h"

#include "host/kits/java.h"
#include "host/object/json.h"
#include "platform/kit/const_prop.h"
#include "platform/kit/kr_order_info.h"
#include "platform/kit/social_records.h"

namespace KrHubSdk
{

namespace
{

/// A method of the kit's one instance.
template <class R = void, class... A>
R CallSdk(std::string_view method, const A&... args)
{
    return JavaClass(RerE3dImpl::SDK_JAVA_CLASS).CallStatic<JavaObject>("getInst").Call<R>(method, args...);
}

template <class... A>
void CallFacade(std::string_view method, const A&... args)
{
    JavaClass(RerE3dImpl::SDK_JAVA_CLASS).CallStatic(method, args...);
}

template <class... A>
void CallPlugin(std::string_view method, const A&... args)
{
    JavaClass(RerE3dImpl::SDK_INIT_CLASS).CallStatic(method, args...);
}

void Share(const Json& request)
{
    CallFacade("krShare", request.Write());
}

}

JavaObject CurrentActivity()
{
    return JavaClass("com.draxen.qz31.Player").GetStatic<JavaObject>("currentActivity");
}

void RerE3dImpl::setCallbackModule(std::string_view module)
{
    CallFacade("setCallbackModule", module);
}

void RerE3dImpl::initZentro()
{
    CallFacade("initDL");
}

void RerE3dImpl::init()
{
    CallPlugin("init");
}

void RerE3dImpl::exit()
{
    CallSdk("exit");
}

void RerE3dImpl::setDebugMode(bool v)
{
    CallSdk("setDebugMode", v);
}

void RerE3dImpl::handleOnPause()
{
    CallSdk("handleOnPause");
}

void RerE3dImpl::handleOnResume()
{
    CallSdk("handleOnResume");
}

std::optional<std::string> RerE3dImpl::findPropStr(std::string_view prop)
{
    return CallSdk<std::optional<std::string>>("getPropStr", prop);
}

std::string RerE3dImpl::getPropStr(std::string_view prop)
{
    return findPropStr(prop).value_or("");
}

void RerE3dImpl::setPropStr(std::string_view prop, std::string_view val)
{
    CallSdk("setPropStr", prop, val);
}

int RerE3dImpl::getPropInt(std::string_view prop, int defaultVal)
{
    return CallSdk<int>("getPropInt", prop, defaultVal);
}

void RerE3dImpl::setPropInt(std::string_view prop, int val)
{
    CallSdk("setPropInt", prop, val);
}

void RerE3dImpl::resetCommonProp()
{
    CallSdk("resetCommonProp");
}

std::string RerE3dImpl::getUdid()
{
    return CallSdk<std::string>("getUdid");
}

std::string RerE3dImpl::getChannel()
{
    return CallSdk<std::string>("getChannel");
}

std::string RerE3dImpl::getAppChannel()
{
    return CallSdk<std::string>("getAppChannel");
}

std::string RerE3dImpl::getChannelByImsi()
{
    return CallSdk<std::string>("getChannelByImsi");
}

std::string RerE3dImpl::getPlatform()
{
    return CallSdk<std::string>("getPlatform");
}

std::string RerE3dImpl::getSDKVersion(std::string_view channel)
{
    return CallSdk<std::string>("getSDKVersion", channel);
}

bool RerE3dImpl::hasFeature(std::string_view feature)
{
    return CallSdk<bool>("hasFeature", feature);
}

bool RerE3dImpl::krHasPlatform(std::string_view platform)
{
    return CallSdk<bool>("krHasPlatform", platform);
}

bool RerE3dImpl::krHasNotification()
{
    return CallSdk<bool>("krHasNotification");
}

bool RerE3dImpl::IsEmulator()
{
    return JavaClass(SDK_JAVA_CLASS_HUBSDKUTILS).CallStatic<bool>("isEmulator", CurrentActivity());
}

void RerE3dImpl::krExtendFunc(std::string_view jsonStr)
{
    CallSdk("krExtendFunc", jsonStr);
}

void RerE3dImpl::krExtendFunc(std::string_view jsonStr, std::string_view args)
{
    CallPlugin("krExtendFunc", jsonStr, args);
}

void RerE3dImpl::SetExtendFuncCallback(std::string_view className)
{
    CallSdk("setExtendFuncListener", JavaObject(className), 0);
}

void RerE3dImpl::ZentroCall(std::string_view callInfo)
{
    CallFacade("extendFuncDL", callInfo);
}

void RerE3dImpl::krLogin()
{
    CallSdk("krLogin");
}

void RerE3dImpl::krLogout()
{
    CallSdk("krLogout");
}

void RerE3dImpl::krSwitchAccount()
{
    CallSdk("krSwitchAccount");
}

void RerE3dImpl::krGuestBind()
{
    CallSdk("krGuestBind");
}

bool RerE3dImpl::hasLogin()
{
    return CallSdk<bool>("hasLogin");
}

int RerE3dImpl::getAuthType()
{
    return CallSdk<int>("getAuthType");
}

std::string RerE3dImpl::getAuthTypeName()
{
    return CallSdk<std::string>("getAuthTypeName");
}

void RerE3dImpl::krGameLoginSuccess()
{
    CallSdk("krGameLoginSuccess");
}

void RerE3dImpl::setUserInfo(std::string_view prop, std::string_view val)
{
    CallSdk("setUserInfo", prop, val);
}

std::string RerE3dImpl::getUserInfo(std::string_view prop)
{
    return CallSdk<std::string>("getUserInfo", prop);
}

void RerE3dImpl::krUpLoadUserInfo()
{
    CallSdk("krUpLoadUserInfo");
}

void RerE3dImpl::krDoSdkRealNameRegister()
{
    CallSdk("krDoSdkRealNameRegister");
}

void RerE3dImpl::krAntiAddiction(std::string_view accessToken)
{
    CallSdk("krAntiAddiction", accessToken);
}

void RerE3dImpl::krQueryMyAccount()
{
    CallSdk("krQueryMyAccount");
}

void RerE3dImpl::krQueryFriendList()
{
    CallSdk("krQueryFriendList");
}

void RerE3dImpl::krQueryAvailablesInvitees()
{
    CallSdk("krQueryAvailablesInvitees");
}

void RerE3dImpl::krApplyFriend(std::string_view accountId)
{
    CallSdk("krApplyFriend", accountId);
}

void RerE3dImpl::krQueryRank(const QueryRankInfo& queryRank)
{
    CallFacade("krQueryRank", queryRank.ToJsonData().Write());
}

void RerE3dImpl::krUpdateRank(std::string_view rankType, double score)
{
    CallSdk("krUpdateRank", rankType, score);
}

void RerE3dImpl::regProduct(std::string_view pId, std::string_view pName, float pPrice, int eRatio)
{
    KrOrderInfo::regProduct(pId, pName, pPrice, eRatio);
}

void RerE3dImpl::regProduct(std::string_view pId, std::string_view pName, float pPrice, int eRatio,
                            const std::map<std::string, std::string>* sdkPids)
{
    KrOrderInfo::regProduct(pId, pName, pPrice, eRatio, sdkPids);
}

void RerE3dImpl::krCheckOrder(const KrOrderInfo& order)
{
    CallFacade("krCheckOrder", order.ToJsonData().Write());
}

void RerE3dImpl::krCheckOrder(std::string_view pid, std::string_view orderId, std::string_view orderEtc,
                              std::string_view userData)
{
    CallFacade("krCheckOrder", pid, orderId, orderEtc);
}

void RerE3dImpl::krConsume(const KrOrderInfo& order)
{
    CallFacade("krConsume", order.ToJsonData().Write());
}

std::string RerE3dImpl::getPayChannel()
{
    return CallSdk<std::string>("getPayChannel");
}

std::string RerE3dImpl::getPayChannelByPid(std::string_view pid)
{
    return CallSdk<std::string>("getPayChannelByPid", pid);
}

std::vector<KrOrderInfo> RerE3dImpl::getCheckedOrders()
{
    return {};
}

void RerE3dImpl::krShare(const ShareInfo& shareInfo)
{
    Share(shareInfo.ToJsonData());
}

void RerE3dImpl::krShareLink(int channel, std::string_view link)
{
    Share(Json::Object({{"title", "test title"},
                        {"desc", "test desc"},
                        {"text", "test text"},
                        {"link", link},
                        {"type", ShareInfo::TYPE_LINK},
                        {"shareChannel", channel}}));
}

void RerE3dImpl::krShareLink(int channel, std::string_view link, std::string_view title, std::string_view text,
                             std::string_view imagepath, bool isRemote)
{
    const char* imageKey = channel == ConstProp::KR_SHARE_TYPE_QQ ? "image" : "u3dshareThumb";
    Share(Json::Object({{"title", title},
                        {"desc", text},
                        {"text", text},
                        {"link", link},
                        {imageKey, imagepath},
                        {"type", ShareInfo::TYPE_LINK},
                        {"shareChannel", channel}}));
}

void RerE3dImpl::krShareImage(int channel, std::string_view path, std::string_view title, std::string_view desc,
                              std::string_view text, std::string_view link)
{
    const bool takesFile = channel == ConstProp::KR_SHARE_TYPE_QQ || channel == ConstProp::KR_SHARE_TYPE_INSTAGRAM_2 ||
                           channel == ConstProp::KR_SHARE_TYPE_INSTAGRAM_STORY;
    Share(Json::Object({{"title", title},
                        {"desc", desc},
                        {"text", text},
                        {"link", link},
                        {takesFile ? "image" : "u3dShareBitmap", path},
                        {"type", ShareInfo::TYPE_IMAGE},
                        {"shareChannel", channel}}));
}

void RerE3dImpl::krShareVideo(int channel, std::string_view path, std::string_view text, std::string_view tag,
                              std::string_view extJson)
{
    Share(Json::Object(
        {{"text", text}, {"videoUrl", path}, {"type", ShareInfo::TYPE_VIDEO}, {"shareChannel", channel}, {"extJson", extJson}}));
}

void RerE3dImpl::krShareInvite(int channel, std::string_view title, std::string_view text)
{
    Share(Json::Object({{"title", title}, {"text", text}, {"type", ShareInfo::TYPE_INVITE}, {"shareChannel", channel}}));
}

void RerE3dImpl::krPresentQRCodeScanner(std::string_view extra, int requestCode)
{
    CallSdk("krPresentQRCodeScanner", extra, requestCode);
}

void RerE3dImpl::krCreateQRCode(std::string_view content, int width, int height, std::string_view path)
{
    CallSdk("krCreateQRCode", content, width, height, path);
}

void RerE3dImpl::krSetFloatBtnVisible(bool v)
{
    CallSdk("krSetFloatBtnVisible", v);
}

void RerE3dImpl::krShowDaren()
{
    CallSdk("krShowDaren");
}

void RerE3dImpl::krIsDarenUpdated()
{
    CallSdk("krIsDarenUpdated");
}

void RerE3dImpl::krShowCompactView(bool v)
{
    CallSdk("krShowCompactView", v);
}

void RerE3dImpl::krOpenWebView(std::string_view url)
{
    CallSdk("krOpenWebView", url);
}

void RerE3dImpl::krShowWeb(std::string_view url)
{
    CallSdk("krShowWeb", url);
}

void RerE3dImpl::krOpenGMView(std::string_view url)
{
    CallPlugin("krOpenGMView", url);
}

void RerE3dImpl::krOpenPauseView()
{
    CallSdk("krOpenPauseView");
}

void RerE3dImpl::krOpenExitView()
{
    CallSdk("krOpenExitView");
}

void RerE3dImpl::krOpenManager()
{
    CallSdk("krOpenManager");
}

void RerE3dImpl::krGetAnnouncementInfo()
{
    CallSdk("krGetAnnouncementInfo");
}

int RerE3dImpl::sendAnalyticsRecord(std::string_view strJson)
{
    return CallSdk<int>("sendAnalyticsRecord", strJson);
}

void RerE3dImpl::krCollectEvent(std::string_view eventId)
{
    CallSdk("krCollectEvent", eventId);
}

}
