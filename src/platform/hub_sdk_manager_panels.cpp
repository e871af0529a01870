// What the kit shows by itself: the scanner, sharing, its web view and its panels.

#include "platform/hub_sdk_manager.h"

#include "app/app_facade.h"
#include "app/game_manager.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/object/through.h"
#include "net/pictures/pictures.h"
#include "platform/account/web_pages.h"
#include "platform/device/user_permission_manager.h"
#include "platform/kit/const_prop.h"
#include "platform/kit/rer_e3d.h"
#include "platform/kit/rer_e3d_callback_message.h"

namespace Draxen
{

using KrHubSdk::ConstProp;
using KrHubSdk::RerE3d;
using Utility::PUtil;

// Opens the kit's scanner, sharing, web view and panels. Many methods pass their arguments to one
// RerE3d call, while others build a JSON command with a "methodId" and send it through
// KrExtendFunc. A scan can take two rounds: Scan stores its source and path before it asks for the
// permission, and OnGetScanPermission uses them to start the same scan again. The web view shares
// a callback with its caller: OpenURL checks whether one is registered, and OnKRWebViewCallback
// runs it.
void HubSdkManager::ScanQRCode()
{
    Scan(ScanSource::Camera, "", "");
}

void HubSdkManager::ScanQRCodeWithAlbum()
{
    // The album is asked for with a constant of the kit in the place of a file.
    Scan(ScanSource::Album, "", ConstProp::HUBSDK_QRCODE_FILE_ALBUM);
}

// The path is taken by value because OnGetScanPermission passes scanQrCodePath itself, and Scan
// writes to that member.
void HubSdkManager::ScanQRCodeWithImage(std::string imagePath)
{
    // The member keeps the bare path and the kit gets it with the prefix, so a resumed scan adds
    // the prefix just once: "/a/b.png" is stored as it is and goes out as "hubsdk:/a/b.png".
    Scan(ScanSource::Image, imagePath, "hubsdk:" + imagePath);
}

void HubSdkManager::Scan(ScanSource source, std::string path, std::string_view file)
{
    // Both are stored before the permission check, because a missing permission ends the method
    // there and nothing else is left to resume from. A newer scan overwrites them, so the answer
    // resumes the latest one.
    scanQrCodeType = source;
    scanQrCodePath = std::move(path);
    if (!AppFacade::userPermissionManager->CheckAndRequestPermission(Manager::UserPermissionManager::PermissionKey::SCAN)) return;
    // Written for camera scans too, so that the property does not keep the file of an earlier
    // scan.
    RerE3d::setPropStr(ConstProp::HUBSDK_QRCODE_FILE, file);
    RerE3d::krPresentQRCodeScanner("", 0);
}

void HubSdkManager::OnGetScanPermission(bool hasPermission)
{
    // A refusal forgets the scan, so a later grant does not open the scanner by itself.
    if (!hasPermission) {
        scanQrCodeType = ScanSource::None;
        scanQrCodePath.clear();
    } else if (scanQrCodeType == ScanSource::Camera) {
        // Resuming goes through the public method again, so Scan repeats the permission check, and
        // this time goes on to the scanner if it passes.
        ScanQRCode();
    } else if (scanQrCodeType == ScanSource::Album) {
        ScanQRCodeWithAlbum();
    } else if (scanQrCodeType == ScanSource::Image && !scanQrCodePath.empty()) {
        ScanQRCodeWithImage(scanQrCodePath);
    }
}

void HubSdkManager::CreateQRCode(std::string_view content, int width, int height)
{
    // The file name is fixed, so each new code is asked for under the same name.
    RerE3d::krCreateQRCode(content, width, height, "qrcode.png");
}

// The kit takes a picture as a path, so the texture is made readable, encoded as PNG and written
// to one fixed file. The kit is called only after that write succeeded.
void HubSdkManager::ImageShare(int channel, Texture2D& texture, std::string_view title, std::string_view desc,
                               std::string_view text, std::string_view link)
{
    const std::string path = PUtil::persistentDataPath() + "/imageshare.png";
    // After a failure the file still holds the picture that was shared before.
    if (!Utility::FileUtil::WriteFile(path, Pictures::AsText(Pictures::Readable(texture)->EncodeToPng()))) return;
    RerE3d::krShareImage(channel, path, title, desc, text, link);
}

void HubSdkManager::LinkShare(int channel, std::string_view link)
{
    // A space ends a field, so no field may contain one: in "u My title p" the title is "My" and
    // the text is "title".
    std::vector<std::string> fields = Split(link, ' ');
    // Makes the four indexes below valid for whatever the caller sent. "u t" gets an empty text
    // and image path, and fields after the fourth are dropped.
    fields.resize(4);
    LinkShare(channel, fields[0], fields[1], fields[2], fields[3], false);
}

void HubSdkManager::LinkShare(int channel, std::string_view url, std::string_view title, std::string_view text,
                              std::string_view imagePath, bool isRemote)
{
    RerE3d::krShareLink(channel, url, title, text, imagePath, isRemote);
}

void HubSdkManager::OpenURL(std::string_view url, bool immersiveMode, bool forcePortrait)
{
    // The flag is turned round for the kit: immersiveMode true gives navigationBarVisible 0, and
    // false gives 1.
    Json command = Json::Object({{"methodId", "KRWebViewOpenURL"},
                                 {"URLString", url},
                                 {"additionalUserAgent", WebPages::gameUserAgent},
                                 {"navigationBarVisible", immersiveMode ? 0 : 1}});
    // Clicks are asked for only if a callback is registered at this moment, so RegistWebViewMsgAct
    // has to come before OpenURL.
    if (krWebViewCallbackAct) command.Set("isCallBackWhenClickWebview", 1);
    // The member is left out when portrait is not forced, while the request to restore the
    // orientation goes along in both cases.
    if (forcePortrait) command.Set("orientation", 1);
    command.Set("shouldRestoreOrientation", 1);
    KrExtendFunc(command.Write());
}

void HubSdkManager::HideWebView()
{
    KrExtendFunc(R"({"methodId":"KRWebViewControl","action":"hidden"})");
}

void HubSdkManager::OnKRWebViewCallback(std::string_view callbackMethodId)
{
    krWebViewCallbackAct(callbackMethodId);
}

void HubSdkManager::OpenQuestionnaire(std::string_view url, std::string_view extraInfo)
{
    // extraInfo must be finished query text and url must not have a query yet: "u" and "a=1&b=2"
    // give "u?a=1&b=2".
    RerE3d::krOpenWebView(Format("{0}?{1}", url, extraInfo));
}

void HubSdkManager::SetCompactUrl(std::string_view url)
{
    RerE3d::setPropStr(ConstProp::KR_COMPACT_URL, url);
}

std::string HubSdkManager::CalWebLoginToken(std::string_view str)
{
    return WebPages::LoginToken(str);
}

void HubSdkManager::ShowFloatBtn()
{
    RerE3d::krSetFloatBtnVisible(true);
}

void HubSdkManager::HideFloatBtn()
{
    RerE3d::krSetFloatBtnVisible(false);
}

void HubSdkManager::OpenPauseView()
{
    RerE3d::krOpenPauseView();
}

void HubSdkManager::OpenManager()
{
    RerE3d::krOpenManager();
}

void HubSdkManager::OpenExitView()
{
    // useSdk is tested first, so the kit is not asked about its features when it is not in use.
    if (useSdk && RerE3d::hasFeature(ConstProp::MODE_EXIT_VIEW)) {
        RerE3d::krOpenExitView();
    } else if (Manager::GameManager::WantsToQuitEvent()) {
        // Reached only when WantsToQuitEvent answers true; otherwise the game keeps running. The
        // kit exits before the game does.
        RerE3d::exit();
        PUtil::QuitGame();
    }
}

void HubSdkManager::ShowDaren()
{
    RerE3d::krShowDaren();
}

void HubSdkManager::KrExtendFunc(std::string_view json)
{
    RerE3d::krExtendFunc(json);
}

void HubSdkManager::KrExtendFunc(std::string_view json, std::string_view args)
{
    RerE3d::krExtendFunc(json, args);
}

void HubSdkManager::OnExtendFuncCall(const Json& json)
{
    callBack->OnExtendFuncCall(0, json);
}

// No platform is chosen here: one command carries the iOS and the Android targets together.
void HubSdkManager::JumpToThirdApp(std::string_view iosApp, std::string_view androidApp, std::string_view androidPackage)
{
    KrExtendFunc(
        Json::Object({{"methodId", "toApp"}, {"android", androidApp}, {"ios", iosApp}, {"package", androidPackage}}).Write());
}

void HubSdkManager::FinishJfKrauth()
{
    KrExtendFunc(R"({"methodId":"finishJfKrauth","isJfKrauth":true})");
}

void HubSdkManager::QexChannelAuthResult(std::string_view token, int code)
{
    // The token can be any text, so the JSON writer does the quoting. The fixed commands can be
    // plain literals.
    KrExtendFunc(Json::Object({{"methodId", "qexChannelAuthResult"}, {"token", token}, {"code", code}}).Write());
}

void HubSdkManager::DescribePanels(TypeBuilder<HubSdkManager>& t)
{
    using View = std::string_view;
    t.Method("ScanQRCode", &HubSdkManager::ScanQRCode);
    t.Method("CreateQRCode", &HubSdkManager::CreateQRCode);
    t.Method("VideoShare", Through<HubSdkManager, &RerE3d::krShareVideo>());
    t.Method("ImageShare", &HubSdkManager::ImageShare);
    // Two methods share this name, so the signature has to be spelled out to pick one.
    // KrExtendFunc needs the same.
    t.Method("LinkShare", Overload<void(int, View)>(&HubSdkManager::LinkShare));
    t.Method("LinkShare", Overload<void(int, View, View, View, View, bool)>(&HubSdkManager::LinkShare));
    t.Method("InviteShare", Through<HubSdkManager, &RerE3d::krShareInvite>());
    t.Method("OpenURL", &HubSdkManager::OpenURL);
    t.Method("HideWebView", &HubSdkManager::HideWebView);
    t.Method("RegistWebViewMsgAct", &HubSdkManager::RegistWebViewMsgAct);
    t.Method("ClearWebViewMsgAct", &HubSdkManager::ClearWebViewMsgAct);
    t.Method("OpenQuestionnaire", &HubSdkManager::OpenQuestionnaire);
    t.Method("SetCompactUrl", &HubSdkManager::SetCompactUrl);
    t.Method("CalWebLoginToken", &HubSdkManager::CalWebLoginToken);
    t.Method("OpenManager", &HubSdkManager::OpenManager);
    t.Method("OpenExitView", &HubSdkManager::OpenExitView);
    t.Method("IsDarenUpdated", Through<HubSdkManager, &RerE3d::krIsDarenUpdated>());
    // This method and the four after it have empty bodies, but registering them lets callers by
    // name still find them.
    t.Method("StartAntiAddictionTime", &HubSdkManager::StartAntiAddictionTime);
    t.Method("StopAntiAddictionTime", &HubSdkManager::StopAntiAddictionTime);
    t.Method("ShowAntiAddictionWindow", &HubSdkManager::ShowAntiAddictionWindow);
    t.Method("ShowAuthenticationWindow", &HubSdkManager::ShowAuthenticationWindow);
    t.Method("ShowCompactView", &HubSdkManager::ShowCompactView);
    t.Method("KrExtendFunc", Overload<void(View)>(&HubSdkManager::KrExtendFunc));
    t.Method("KrExtendFunc", Overload<void(View, View)>(&HubSdkManager::KrExtendFunc));
    t.Method("JumpToThirdApp", &HubSdkManager::JumpToThirdApp);
    t.Method("FinishJfKrauth", &HubSdkManager::FinishJfKrauth);
    t.Method("QexChannelAuthResult", &HubSdkManager::QexChannelAuthResult);
}

}
