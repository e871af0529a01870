/*
 * Drives the permission manager and the QR scan through a simulated Java host at SDK levels 32 and
 * 33. A test sets what the peer denies, has not yet asked or refuses to ask, selects the level,
 * makes the request and then plays time forward. The outcome shows in three places: the script
 * calls recorded by the base fixture, the message box on show and the number of times the scanner
 * was opened. Reading the recorded calls empties them, so the order of the checks matters.
 */
#include "platform_test.h"

#include "core/file_util.h"
#include "core/putil.h"
#include "host/kits/permission_peer.h"
#include "platform/device/user_permission_manager.h"
#include "platform/kit/rer_e3d.h"
#include "update/launcher/message_box_proxy.h"

using namespace Draxen;
using InitScene::ButtonEvent;
using InitScene::MessageBoxProxy;
using Key = Manager::UserPermissionManager::PermissionKey;

namespace
{

class Permissions : public PlatformTest
{
protected:
    static constexpr char Camera[] = "android.permission.CAMERA", Microphone[] = "android.permission.RECORD_AUDIO";

    static Manager::UserPermissionManager& permissions() { return *AppFacade::userPermissionManager; }
    // SDK_INT is defined before Init, so that the manager starts again under the new level; the
    // first test reads it back through the scripts.
    static void UseApiLevel(int level)
    {
        JavaHost::Define("android.os.Build$VERSION").StaticField("SDK_INT", level);
        permissions().Init();
    }
    // The first 0.2 seconds let the box appear, the second let the answer take effect, so a caller
    // can read Heard or Scans straight away. A failed ASSERT leaves this function alone: no button
    // is pressed, but the calling test goes on.
    static void Press(ButtonEvent button)
    {
        Play(0.2);
        ASSERT_TRUE(MessageBoxProxy::Instance().CheckShow());
        MessageBoxProxy::Instance().OnButtonEvent(button);
        Play(0.2);
    }
    // The count keeps growing through a test, so the checks compare it with a value taken before
    // the step.
    static int Scans() { return JavaHost::Count(Kit, "krPresentQRCodeScanner"); }
};

}

TEST_ALONE(Permissions, GroupsDependOnTheApiLevel)
{
    PermissionPeer::denied = {"android.permission.WRITE_EXTERNAL_STORAGE"};
    for (const int level : {32, 33}) {
        UseApiLevel(level);
        EXPECT_EQ(Lua<int>("Draxen.AppFacade.userPermissionManager:GetAndroidSDK_INT()"), level);
        // With this one permission denied, the six keys are refused at 32 and granted at 33, so at
        // 33 none of them may depend on it.
        for (const Key key :
             {Key::RecordAudio, Key::Album, Key::Camera, Key::CameraOrAlbum, Key::SaveAlbum, Key::HuaWeiPreDownload})
            EXPECT_EQ(permissions().HasPermission(key), level == 33) << static_cast<int>(key);
        EXPECT_TRUE(permissions().HasPermission(Key::Location) && permissions().HasPermission(Key::SCAN));
    }
    // pcall turns a script error into false, so this passes when the unknown key 99 raises an
    // error and fails when it is quietly answered.
    EXPECT_FALSE(Lua<bool>("pcall(function() Draxen.AppFacade.userPermissionManager:CanAskPermission(99, true) end)"));
}

TEST_ALONE(Permissions, TheAnswerReachesTheFeatureThatAsked)
{
    for (const int level : {32, 33}) {
        SCOPED_TRACE(level);
        UseApiLevel(level);
        const int before = Scans();
        PermissionPeer::denied = {Camera, Microphone};
        kit().ScanQRCodeWithAlbum();
        permissions().RequestPermission(Key::RecordAudio, true, true);
        EXPECT_EQ(HeardWithin(0.1), "onDenyPermission(8) onDenyPermission(1) onNoMicPermission()");
        // The camera is no longer denied when this late grant arrives, so a scan still waiting for
        // its answer would open the scanner here.
        PermissionPeer::denied.clear();
        permissions().OnGrant("108");
        EXPECT_EQ(Scans(), before) << "the denial has ended the scan";

        PermissionPeer::notAsked = {Camera};
        kit().ScanQRCodeWithImage("/code.png");
        EXPECT_EQ(Scans(), before);
        // The location check starts while the camera's answer is still open. Its own status is
        // heard first and the scanner's result second, so neither answer may end up with the other
        // feature.
        Run("Draxen.AppFacade.locationManager:CheckLbsAuthorization()");
        EXPECT_EQ(HeardWithin(0.2), "onLbsAuthorizationStatus(true) onScannerFinish(1|)");
        EXPECT_EQ(KrHubSdk::RerE3d::getPropStr("HUBSDK_QRCODE_FILE"), "hubsdk:/code.png");
    }
    // A grant whose text is no number must leave no call behind: the denial sent as JSON is the
    // one thing heard.
    permissions().OnGrant("camera");
    permissions().OnDeny(R"({"requestCode":104})");
    EXPECT_EQ(Heard(), "onDenyPermission(2)");
}

TEST_ALONE(Permissions, TheReasonComesBeforeTheSystemsDialog)
{
    // Putting the key into the text makes the box show which key the scan asked for.
    Run("permissionUtils.getReasonContent = function(key) return 'reason ' .. key end");
    for (const int level : {32, 33}) {
        UseApiLevel(level);
        const int before = Scans();
        PermissionPeer::notAsked = {Camera};
        kit().ScanQRCode();
        EXPECT_EQ(MessageBoxProxy::Instance().CurrentContext()->content, "reason 8");
        // The left button declines: nothing is heard, and the camera stays in notAsked, so the
        // system was not asked either.
        Press(ButtonEvent::LeftBtnClick);
        EXPECT_EQ(Heard(), "");
        EXPECT_FALSE(PermissionPeer::notAsked.empty());

        kit().ScanQRCode();
        Press(ButtonEvent::RightBtnClick);
        EXPECT_EQ(Scans(), before + 1);
        // Drops the calls of the granted scan, or the check for silence would fail at the next
        // level.
        Heard();
    }
    Run("permissionUtils.getReasonContent = function() return '' end");
    const int before = Scans();
    PermissionPeer::notAsked = {Camera};
    kit().ScanQRCode();
    // Destroy comes before any time is played, while the scan still waits.
    kit().Destroy();
    Play(0.2);
    EXPECT_EQ(Scans(), before) << "a restart has come before the player's answer";
}

TEST_ALONE(Permissions, WithoutTheDialogThePlayerIsSentToTheSettings)
{
    PermissionPeer::denied = {Microphone};
    PermissionPeer::canAsk = false;
    for (const int level : {32, 33}) {
        UseApiLevel(level);
        EXPECT_TRUE(permissions().CanAskPermission(Key::RecordAudio, true)) << "it was never asked for";
        permissions().RequestPermission(Key::RecordAudio, true, true);
        EXPECT_EQ(HeardWithin(0.2), "onDenyPermission(1)");
        // Two boxes come one after the other. onNoMicPermission is held back until the first is
        // closed, and after the second none may be left.
        Press(ButtonEvent::LeftBtnClick);  // the denial's box
        EXPECT_EQ(Heard(), "onNoMicPermission()");
        Press(ButtonEvent::LeftBtnClick);  // the request's
        EXPECT_FALSE(MessageBoxProxy::Instance().CheckShow());
    }
    Utility::FileUtil::WriteFile(
        Utility::PUtil::persistentDataPath() + "/patch_res/AssetsExtra/launch_bundle/permission_version.txt", "1");
    // With the version file in place the key counts as askable without another Init, although it
    // was denied and the peer's canAsk is still false.
    EXPECT_TRUE(permissions().CanAskPermission(Key::RecordAudio, true));
}
