#pragma once

#include "app/base_manager.h"
#include "host/object/json.h"
#include "host/scene/routine.h"

namespace KrHubSdk
{
class RerE3dCallbackMessage;
}

namespace Draxen
{

class LuaTable;
namespace SDK
{
class SdkDeviceInfo;
}

/// Owns the connection to the platform kit: login, analytics records, payment, sharing and the kit's own panels.
class HubSdkManager : public DZ::Core::BaseMonoManager
{
public:
    static inline bool isSDKInited = false;  // stays true when the game restarts
    static inline bool useSdk = false;
    static Held<SDK::SdkDeviceInfo> deviceInfo;
    Ref<KrHubSdk::RerE3dCallbackMessage> callBack;

    void Init() override;
    void Destroy() override;  // logs out

    // ---- starting the kit
    void SetSDKCallback();
    void SetSDKConfigBeforeSDKInit();
    void InitSDK();
    void SetWindowHandle() {}
    void OnInitSDKDone(int code);
    void OnInitSDKSuccess();
    bool IsInitFinished() const { return isInitFinished; }
    void SetTestBillUrl();
    void SetPublishBillUrl();
    void SetVkstUrl();
    void InitSdkLocationToken(std::string_view token);
    void SetHUBSDKLanguage(std::string_view langugeCode);
    std::string GetHUBSDKLanguage();

    // ---- login
    void TryLogin();
    void DelayLogin();
    void Login();
    void OnLoginDone(int code);
    bool OnLoginSuccess();  // false when the login has no "sdkuid"
    void Logout();
    void OnLogoutDone(int code);
    bool HasLogin();
    std::string GetSdkuid();          // "sdkuid_error" when there is none
    std::string GetOriginGuestUID();  // of an account that began as a guest's, else empty
    std::string GetPostfix();         // makes an account name of either id

    // ---- queries
    static std::string GetUdid();  // the device's id
    static std::string GetChannel();
    static std::string GetAppChannel();
    static std::string GetSDKVersion();
    static std::string GetEngineVersion();
    std::string GetAuthTypeName();
    int IsNewPlayer();
    bool IsEmulator();
    void SetSDKDebugLog(int code);

    // ---- analytics: each of these sends one record
    void GenLog(std::string_view logType);
    void GenLog(std::string_view logType, int status, bool timestamp);
    void GenLog(std::string_view logType, std::string_view gbId, int status, bool timestamp);
    void GenLogVKST(std::string_view logType, std::string_view jsonstr, bool timestamp);
    void GenInstall();
    void GenActivation();
    void GenDeviceCompatiblity(bool astc, bool linear);
    void UpdateClientLog(int updateStatus, int64_t totalSize) { GenUpdate(updateStatus, totalSize); }
    void GenUpdate(int updateStatus, int64_t totalSize);  // status 0 starts the clock for the later ones
    void GenUpdateSize(int updateStatus, int64_t size);
    void GenDownloadConfirm(int status, std::string_view confirmResType, int64_t totalSize);
    void GenInstallResPack(std::string_view resType, int status);
    void GenLoginUI();
    void GenIdentification();
    void GenLoad();  // with the time since `StartLoading`

    static int CurrentTimestamp();  // seconds since 1970
    void StartLoading();
    void SetInstallTime();
    void SetActivationTime();
    int GetInstallTime();
    int GetActivationTime();

    // ---- account, role and payment
    void SetAccountInfoToSDK(std::string_view loginJson, int aid, std::string_view sdkUid, std::string_view accessToken);
    void SetRoleInfoToSDK(std::string_view roleUID, int hostId);
    void UploadUserInfo(const LuaTable& infoTable);
    void UploadChargeInfo(const LuaTable& infoTable);
    void CheckOrder(std::string_view productId, std::string_view orderDesc, std::string_view userName, std::string_view serverId,
                    std::string_view uid, std::string_view aid, std::string_view jfExtInfo, std::string_view lv);
    void FinishedOrders();
    void ClearOrdersList();

    // ---- QR codes. A scan that lacks its permission asks for it and goes on in `OnGetScanPermission`.
    void ScanQRCode();
    void ScanQRCodeWithAlbum();
    void ScanQRCodeWithImage(std::string imagePath);
    void OnGetScanPermission(bool hasPermission);
    void CreateQRCode(std::string_view content, int width, int height);

    // ---- sharing
    void ImageShare(int channel, Texture2D& texture, std::string_view title, std::string_view desc, std::string_view text,
                    std::string_view link);
    void LinkShare(int channel, std::string_view link);  // address, title, text and image path, separated by spaces
    void LinkShare(int channel, std::string_view url, std::string_view title, std::string_view text, std::string_view imagePath,
                   bool isRemote);

    // ---- the kit's web view
    void OpenURL(std::string_view url, bool immersiveMode, bool forcePortrait);
    void HideWebView();
    void RegistWebViewMsgAct(Callback<void(std::string_view)> act) { krWebViewCallbackAct = std::move(act); }
    void ClearWebViewMsgAct() { krWebViewCallbackAct = {}; }
    void OnKRWebViewCallback(std::string_view callbackMethodId);
    void OpenQuestionnaire(std::string_view url, std::string_view extraInfo);
    void SetCompactUrl(std::string_view url);
    std::string CalWebLoginToken(std::string_view str);

    // ---- panels
    void ShowFloatBtn();
    void HideFloatBtn();
    void OpenPauseView();
    void OpenManager();
    void OpenExitView();
    void ShowDaren();

    // The kit of this region has none of these.
    void StartAntiAddictionTime() {}
    void StopAntiAddictionTime() {}
    void ShowAntiAddictionWindow() {}
    void ShowAuthenticationWindow() {}
    void AdjustAntiAddictionPosition(std::string_view gravityX, std::string_view gravityY, std::string_view x, std::string_view y)
    {}
    void AdjustRightAgePosition(int gravityX, int gravityY, int x, int y, int width, int height) {}
    void ShowCompactView(bool) {}
    void OpenGMView() {}

    // ---- JSON commands
    void KrExtendFunc(std::string_view json);
    void KrExtendFunc(std::string_view json, std::string_view args);  // with bytes
    void OnExtendFuncCall(const Json& json);
    void JumpToThirdApp(std::string_view iosApp, std::string_view androidApp, std::string_view androidPackage);
    void FinishJfKrauth();
    void QexChannelAuthResult(std::string_view token, int code);

    // ---- the data pipe of a cloud-gaming host
    int InitAliPipe();  // 0, or the library's error code
    void SendDataToAliPipe(const std::string& data);
    void OnGetAliPipeData(std::string_view data);
    std::string GetCommandArg();  // each argument of the process, followed by "$_$"

    static void Describe(TypeBuilder<HubSdkManager>& t);

private:
    enum class ScanSource { None, Album, Image, Camera };

    Routine InnerDelayLogin();
    void EndDelayedLogin();
    static void CollectEnvironment(Json& record);
    static void LogVKST(std::string_view action, Json record);
    void Scan(ScanSource source, std::string path, std::string_view file);

    static void DescribeRecords(TypeBuilder<HubSdkManager>& t);
    static void DescribeAccount(TypeBuilder<HubSdkManager>& t);
    static void DescribePanels(TypeBuilder<HubSdkManager>& t);

    bool isInitFinished = false;
    RoutineRef delayedLogin;
    int VKSTStartLoadSceneTime = 0, VKSTStartUpdateTime = 0;  // time stamps
    ScanSource scanQrCodeType = ScanSource::None;             // of the latest scan
    std::string scanQrCodePath;
    Callback<void(std::string_view)> krWebViewCallbackAct;
};

}
