#pragma once

#include "app/base_manager.h"
#include "host/kits/java.h"

#include <map>

namespace Draxen::Manager
{

/// Asks the player for groups of Android permissions, and passes the answer on to the feature that needs the group.
class UserPermissionManager : public DZ::Core::BaseMonoManager
{
public:
    enum class PermissionKey : int {
        RecordAudio = 1,
        Album,
        Camera,
        CameraOrAlbum,
        SaveAlbum,
        Location,
        HuaWeiPreDownload,
        SCAN
    };
    enum class RequestCode : int {
        Camera = 100,
        Album,
        CameraOrAlbum,
        SaveAlbum,
        RecordAudio = 105,
        Location,
        HuaWeiPreDownload,
        SCAN
    };
    /// The pages of the system's settings.
    enum PermissionMessageType : int {
        PermissionMessageTypeCamera = 1,
        PermissionMessageTypePhotoLibrary,
        PermissionMessageTypeNotification,
        PermissionMessageTypeAudio,
        PermissionMessageTypeLocation,
        PermissionMessageTypeAddressBook,
        PermissionMessageTypeCalendar,
        PermissionMessageTypeReminder
    };

    void Init() override;

    bool HasPermission(PermissionKey key) const;
    bool CheckHasPermission(std::string_view permission) const;
    bool CheckAndRequestPermission(PermissionKey key);  // false: it has asked, and the answer comes later
    /// With `showReason` the player may first read the scripts' reason; cancelling there gives no answer at all. Without
    /// `callback` a granted camera isn't opened.
    void RequestPermission(PermissionKey key, bool callback, bool showReason);
    void DoReqPermission(PermissionKey key, bool callback);
    bool CanAskPermission(PermissionKey key, bool needCheckRequest) const;  // the system would still show its dialog

    int GetAndroidSDK_INT() const { return apiLevel; }  // 0 when unknown
    void GoToAppPermissionSetting(int tag);
    void GoToIosAppPermissionSetting(int tag) {}
    static PermissionKey GetPermissionKeyByRequestCode(RequestCode requestCode);

    // Messages of the permission plug-in.
    void OnGrant(std::string_view requestCode);
    void OnDeny(std::string_view json);
    void OnRational(std::string_view text);
    void OnResult(std::string_view text);

    static void Describe(TypeBuilder<UserPermissionManager>& t);

private:
    const std::vector<std::string>& PermissionsOf(PermissionKey key) const;
    Routine ShowReasonBox(PermissionKey key, bool callback, std::string reason);
    Routine ShowDenyPermissionSetBox(Callback<void()> action);

    JavaObject permissionJo;
    std::map<PermissionKey, JavaObject> androidRequestObject;  // of the groups that have been asked for
    int apiLevel = 0;
    bool androidcallback = true;  // of the latest request
};

}
