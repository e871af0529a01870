#pragma once

#include "core/names.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace KrHubSdk
{

struct KrOrderInfo;
struct QueryRankInfo;
struct ShareInfo;

/// Every call into the platform kit, a Java library of the phone. A failing call throws `JavaException`. Answers arrive later at
/// `RerE3dCallbackMessage`. The operations with empty bodies exist for the kit's other platforms.
class RerE3dImpl
{
public:
    static constexpr char SDK_JAVA_CLASS[] = "com.kerrow.krhubsdk.base.RerE3d";
    static constexpr char SDK_INIT_CLASS[] = "com.kerrow.krhubsdk.plugin.AndroidPlugin";
    static constexpr char SDK_JAVA_CLASS_ORDERINFO[] = "com.kerrow.krhubsdk.base.OrderInfo";
    static constexpr char SDK_JAVA_CLASS_HUBSDKUTILS[] = "com.kerrow.krhubsdk.base.HubSdkUtils";

    // ---- life cycle: properties and the callback module first, then `initZentro`, then `init`
    static void setCallbackModule(std::string_view module);  // the name of the scene object that receives the answers
    static void initZentro();
    static void init();
    static void exit();
    static void setDebugMode(bool v);
    static void handleOnPause();
    static void handleOnResume();
    static void importFunc() {}
    static void krRunLoop(float time) {}
    static void krShutDown() {}
    static void setSdk(std::string_view sdk) {}
    static void SetDebugLog(int code) {}
    static void SetWindowHandle() {}

    // ---- properties and queries
    static std::string getPropStr(std::string_view prop);                  // "getPropStr is Empty" for a missing one
    static std::optional<std::string> findPropStr(std::string_view prop);  // none when the kit answers with no text at all
    static void setPropStr(std::string_view prop, std::string_view val);
    static int getPropInt(std::string_view prop, int defaultVal);
    static void setPropInt(std::string_view prop, int val);
    static intptr_t getProp(std::string_view prop) { return 0; }
    static void setProp(std::string_view prop, intptr_t val) {}
    static void resetCommonProp();
    static std::string getUdid();
    static std::string getChannel();
    static std::string getAppChannel();
    static std::string getChannelByImsi();
    static std::string getPlatform();
    static std::string getSDKVersion(std::string_view channel);
    static bool hasFeature(std::string_view feature);
    static bool krHasPlatform(std::string_view platform);
    static bool krHasNotification();
    static bool IsEmulator();

    // ---- JSON commands, named by their "methodId"
    static void krExtendFunc(std::string_view jsonStr);
    static void krExtendFunc(std::string_view jsonStr, std::string_view args);  // with bytes
    static void SetExtendFuncCallback(std::string_view className);              // of the Java listener for the answers
    static void ZentroCall(std::string_view callInfo);                          // to the kit's downloader

    // ---- the account
    static void krLogin();
    static void krLogout();
    static void krSwitchAccount();
    static void krGuestBind();
    static bool hasLogin();
    static int getAuthType();
    static std::string getAuthTypeName();
    static void krGameLoginSuccess();
    static void setUserInfo(std::string_view prop, std::string_view val);
    static std::string getUserInfo(std::string_view prop);
    static void krUpLoadUserInfo();
    static void krDoSdkRealNameRegister();
    static void krAntiAddiction(std::string_view accessToken);

    // ---- friends and ranks
    static void krQueryMyAccount();
    static void krQueryFriendList();
    static void krQueryAvailablesInvitees();
    static void krApplyFriend(std::string_view accountId);
    static void krQueryRank(const QueryRankInfo& queryRank);
    static void krUpdateRank(std::string_view rankType, double score);

    // ---- payment
    static void regProduct(std::string_view pId, std::string_view pName, float pPrice, int eRatio);
    static void regProduct(std::string_view pId, std::string_view pName, float pPrice, int eRatio,
                           const std::map<std::string, std::string>* sdkPids);
    static void krCheckOrder(const KrOrderInfo& order);
    static void krCheckOrder(std::string_view pid, std::string_view orderId, std::string_view orderEtc,
                             std::string_view userData);
    static void krConsume(const KrOrderInfo& order);
    static std::string getPayChannel();
    static std::string getPayChannelByPid(std::string_view pid);
    static std::vector<KrOrderInfo> getCheckedOrders();  // always empty on Android
    static void removeCheckedOrders(std::string_view OrderID) {}
    static void RavexSetOptionBool(std::string_view key, bool value) {}

    // ---- sharing; `channel` is a KR_SHARE_TYPE of `ConstProp`
    static void krShare(const ShareInfo& shareInfo);
    static void krShareLink(int channel, std::string_view link);
    static void krShareLink(int channel, std::string_view link, std::string_view title, std::string_view text,
                            std::string_view imagepath, bool isRemote);
    static void krShareImage(int channel, std::string_view path, std::string_view title, std::string_view desc,
                             std::string_view text, std::string_view link);
    static void krShareVideo(int channel, std::string_view path, std::string_view text, std::string_view tag,
                             std::string_view extJson);
    static void krShareInvite(int channel, std::string_view title, std::string_view text);

    // ---- the kit's own panels
    static void krPresentQRCodeScanner(std::string_view extra, int requestCode);
    static void krCreateQRCode(std::string_view content, int width, int height, std::string_view path);
    static void krSetFloatBtnVisible(bool v);
    static void krShowDaren();
    static void krIsDarenUpdated();
    static void krShowCompactView(bool v);
    static void krOpenWebView(std::string_view url);
    static void krShowWeb(std::string_view url);
    static void krOpenGMView(std::string_view url);
    static void krOpenPauseView();
    static void krOpenExitView();
    static void krOpenManager();
    static void krGetAnnouncementInfo();

    // ---- analytics
    static int sendAnalyticsRecord(std::string_view strJson);  // 0 when the kit accepts it
    static void krCollectEvent(std::string_view eventId);
    static void trackEvent(std::string_view eventName, std::string_view jsonStr) {}
};

/// The platform kit as the game uses it.
class RerE3d : public RerE3dImpl
{
public:
    static void krOpenGMView(std::string_view url) {}  // `GMBridge` opens that page
};

JavaObject CurrentActivity();

}
