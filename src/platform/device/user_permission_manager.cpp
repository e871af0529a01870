#include "platform/device/user_permission_manager.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/object/json.h"
#include "net/pictures/mobile_camera_manager.h"
#include "platform/device/location_manager.h"
#include "platform/device/notification_push_manager.h"
#include "platform/hub_sdk_manager.h"
#include "update/dz_manager.h"
#include "update/language.h"
#include "update/launcher/message_box_proxy.h"

namespace Draxen::Manager
{

namespace
{

using Key = UserPermissionManager::PermissionKey;
using Code = UserPermissionManager::RequestCode;
using InitScene::MessageBoxProxy;
using Update::DzManager;
using Utility::PUtil;

constexpr int MediaPermissionsLevel = 33;  // from this API level on, the storage permissions are split by kind of media

constexpr char RECORD_AUDIO[] = "android.permission.RECORD_AUDIO";
constexpr char CAMERA[] = "android.permission.CAMERA";
constexpr char WRITE_EXTERNAL_STORAGE[] = "android.permission.WRITE_EXTERNAL_STORAGE";
constexpr char READ_EXTERNAL_STORAGE[] = "android.permission.READ_EXTERNAL_STORAGE";
constexpr char READ_MEDIA_IMAGES[] = "android.permission.READ_MEDIA_IMAGES";
constexpr char READ_MEDIA_VIDEO[] = "android.permission.READ_MEDIA_VIDEO";
constexpr char READ_MEDIA_AUDIO[] = "android.permission.READ_MEDIA_AUDIO";

struct Group {
    Key key;
    Code requestCode;
    std::vector<std::string> permissions, permissions33;
    void (*granted)();
    void (*denied)();
};

void Nothing() {}

void DenyPictures()
{
    AppFacade::mobileCameraManager->OnDenyPhtonPermission();
}

// clang-format off
const Group groups[] = {
    {Key::RecordAudio, Code::RecordAudio, {RECORD_AUDIO, WRITE_EXTERNAL_STORAGE}, {RECORD_AUDIO, READ_MEDIA_AUDIO},
     Nothing, [] { AppFacade::instance().CallLuaFunc("dz.cmd.onNoMicPermission"); }},
    {Key::Album, Code::Album, {WRITE_EXTERNAL_STORAGE, READ_EXTERNAL_STORAGE}, {READ_MEDIA_IMAGES, READ_MEDIA_VIDEO},
     [] { AppFacade::mobileCameraManager->OpenPhtonWithPermission(); }, DenyPictures},
    {Key::Camera, Code::Camera, {CAMERA, WRITE_EXTERNAL_STORAGE}, {CAMERA},
     [] { AppFacade::mobileCameraManager->OpenCameraWithPermission(); }, DenyPictures},
    {Key::CameraOrAlbum, Code::CameraOrAlbum,
     {CAMERA, WRITE_EXTERNAL_STORAGE, READ_EXTERNAL_STORAGE}, {CAMERA, READ_MEDIA_IMAGES, READ_MEDIA_VIDEO},
     [] { AppFacade::mobileCameraManager->PickImageWithPermission(); }, DenyPictures},
    {Key::SaveAlbum, Code::SaveAlbum, {WRITE_EXTERNAL_STORAGE}, {},
     [] { AppFacade::mobileCameraManager->SaveImageToAlbumWithPermission(); }, Nothing},
    {Key::Location, Code::Location, {}, {},
     [] { AppFacade::locationManager->OnCheckLbsAuthorization(true); }, Nothing},
    {Key::HuaWeiPreDownload, Code::HuaWeiPreDownload, {WRITE_EXTERNAL_STORAGE}, {},
     [] { DzManager::Instance().OnGetStoragePermission(true); }, [] { DzManager::Instance().OnGetStoragePermission(false); }},
    {Key::SCAN, Code::SCAN, {CAMERA}, {CAMERA},
     [] { AppFacade::hubSdkManager->OnGetScanPermission(true); }, [] { AppFacade::hubSdkManager->OnGetScanPermission(false); }},
};
// clang-format on

const Group& GroupOf(Key key)
{
    const auto group = std::ranges::find(groups, key, &Group::key);
    if (group == std::end(groups)) throw std::invalid_argument(Format("there is no permission key {0}", static_cast<int>(key)));
    return *group;
}

const Group* FindGroup(Code requestCode)
{
    const auto group = std::ranges::find(groups, requestCode, &Group::requestCode);
    return group == std::end(groups) ? nullptr : group;
}

void Trace(std::string_view text)
{
    if (GameLog::DebugEnabled()) GameLog::Log("UserPermissionManager", text);
}

bool IsNewPermissionVersion()
{
    const bool exists =
        PUtil::CheckFileExists(PUtil::persistentDataPath() + "/patch_res/AssetsExtra/launch_bundle/permission_version.txt");
    Trace(Format("checkIsNewPermissionVersion {0}", exists));
    return exists;
}

}

void UserPermissionManager::Init()
{
    androidRequestObject.clear();
    permissionJo = JavaObject("com.draxen.qz31.userPermission.UserPermission");
    permissionJo.Call("init");
    permissionJo.Call("setGameObjectName", name());
    permissionJo.Call("setGrantFuncName", "OnGrant");
    permissionJo.Call("setDenyFuncName", "OnDeny");
    permissionJo.Call("setRationalFuncName", "OnRational");
    permissionJo.Call("setResultFuncName", "OnResult");
    try {
        apiLevel = JavaObject("android.os.Build$VERSION").GetStatic<int>("SDK_INT");
    } catch (const JavaException&) {
        Trace("Failed to get android version info");
    }
    if (apiLevel >= MediaPermissionsLevel) Trace("change android permission dict to lvl33");
}

const std::vector<std::string>& UserPermissionManager::PermissionsOf(PermissionKey key) const
{
    return apiLevel >= MediaPermissionsLevel ? GroupOf(key).permissions33 : GroupOf(key).permissions;
}

bool UserPermissionManager::HasPermission(PermissionKey key) const
{
    return std::ranges::all_of(PermissionsOf(key),
                               [this](const std::string& permission) { return CheckHasPermission(permission); });
}

bool UserPermissionManager::CheckHasPermission(std::string_view permission) const
{
    return permissionJo.Call<bool>("has", permission);
}

bool UserPermissionManager::CheckAndRequestPermission(PermissionKey key)
{
    if (HasPermission(key)) return true;
    RequestPermission(key, true, true);
    return false;
}

void UserPermissionManager::RequestPermission(PermissionKey key, bool callback, bool showReason)
{
    const std::string reason =
        showReason ? AppFacade::instance().InvokeLua<std::string>("permissionUtils.getReasonContent", key) : "";
    if (reason.empty())
        DoReqPermission(key, callback);
    else
        AppFacade::coroutineManager->BeginCoroutine(ShowReasonBox(key, callback, reason), this);
}

void UserPermissionManager::DoReqPermission(PermissionKey key, bool callback)
{
    androidcallback = callback;
    if (!androidRequestObject.contains(key))
        androidRequestObject[key] = permissionJo.Call<JavaObject>("request", key, PermissionsOf(key));
    androidRequestObject[key].Call("ask", GroupOf(key).requestCode);
    if (!CanAskPermission(key, true)) AppFacade::coroutineManager->BeginCoroutine(ShowDenyPermissionSetBox({}), this);
}

bool UserPermissionManager::CanAskPermission(PermissionKey key, bool needCheckRequest) const
{
    if (needCheckRequest && HasPermission(key)) return true;
    const auto request = androidRequestObject.find(key);
    return request == androidRequestObject.end() || IsNewPermissionVersion() || request->second.Call<bool>("canAsk");
}

Routine UserPermissionManager::ShowReasonBox(PermissionKey key, bool callback, std::string reason)
{
    const auto answer = MessageBoxProxy::Instance().Ask({.title = Language::REQ_PERMISSION_TITLE,
                                                         .content = reason,
                                                         .leftBtnLabel = Language::BTN_CANCEL,
                                                         .rightBtnLabel = Language::BTN_OK});
    co_await answer;
    if (answer->isRightButtonClicked) DoReqPermission(key, callback);
}

Routine UserPermissionManager::ShowDenyPermissionSetBox(Callback<void()> action)
{
    const auto advice = AppFacade::instance().InvokeLua<std::string>("permissionUtils.getSetReasonContent");
    const auto answer = MessageBoxProxy::Instance().Ask(
        {.title = Language::REQ_PERMISSION_TITLE, .content = advice, .leftBtnLabel = Language::BTN_OK});
    co_await answer;
    if (answer->isLeftButtonClicked || answer->isRightButtonClicked) action();
}

void UserPermissionManager::GoToAppPermissionSetting(int tag)
{
    if (tag == PermissionMessageTypeNotification) AppFacade::notificationPushManager->GoToNotificationSetting();
}

Key UserPermissionManager::GetPermissionKeyByRequestCode(RequestCode requestCode)
{
    const Group* group = FindGroup(requestCode);
    return group ? group->key : Key::Album;
}

void UserPermissionManager::OnGrant(std::string_view requestCode)
{
    Trace(Format("OnGrant {0}", requestCode));
    const Group* group = FindGroup(static_cast<Code>(ParseInt(requestCode).value_or(0)));
    if (group && (group->key != Key::Camera || androidcallback)) group->granted();
}

void UserPermissionManager::OnDeny(std::string_view json)
{
    Log::Write(LogType::Message, json);
    Trace(Format("OnDeny {0}", json));
    const auto requestCode = static_cast<Code>(Json::Parse(json).Int("requestCode"));
    const Key key = GetPermissionKeyByRequestCode(requestCode);
    AppFacade::instance().CallLuaFunc("dz.cmd.onDenyPermission", key);

    const Group* group = FindGroup(requestCode);
    void (*const denied)() = group ? group->denied : Nothing;
    if (CanAskPermission(key, false))
        denied();
    else
        AppFacade::coroutineManager->BeginCoroutine(ShowDenyPermissionSetBox(denied), this);
}

void UserPermissionManager::OnRational(std::string_view text)
{
    Trace(Format("OnRational {0}", text));
}

void UserPermissionManager::OnResult(std::string_view text)
{
    Trace(Format("OnResult {0}", text));
}

void UserPermissionManager::Describe(TypeBuilder<UserPermissionManager>& t)
{
    t.Name("Draxen.Manager.UserPermissionManager").Base<DZ::Core::BaseMonoManager>();
    t.Method("CanAskPermission", &UserPermissionManager::CanAskPermission);
    t.Method("CheckHasPermission", &UserPermissionManager::CheckHasPermission);
    t.Method("GetAndroidSDK_INT", &UserPermissionManager::GetAndroidSDK_INT);
    t.Method("GoToAppPermissionSetting", &UserPermissionManager::GoToAppPermissionSetting);
    t.Method("GoToIosAppPermissionSetting", &UserPermissionManager::GoToIosAppPermissionSetting);
    t.Method<Access::None>("OnGrant", &UserPermissionManager::OnGrant);
    t.Method<Access::None>("OnDeny", &UserPermissionManager::OnDeny);
    t.Method<Access::None>("OnRational", &UserPermissionManager::OnRational);
    t.Method<Access::None>("OnResult", &UserPermissionManager::OnResult);
}

static const Registered<UserPermissionManager> registered;

}
