/*
 * Defines the Java classes that the client finds on this device. JavaHost::DefineStandard runs at
 * the first Define or Find and again after a Reset, and gives each class either real answers or
 * AcceptAll, which yields defaults. File and disk questions are answered from the folders of
 * HostPaths, and the peers of the larger kits define their own classes. State such as the system
 * settings lives in the functions' captures, so a Reset starts it afresh.
 */
#include "host/device/host_paths.h"
#include "host/device/screen_info.h"
#include "host/kits/java.h"
#include "host/kits/permission_peer.h"
#include "host/kits/phone_album.h"
#include "host/kits/realtime_voice_peer.h"
#include "host/kits/recorder_peer.h"
#include "host/kits/sdk_downloader.h"
#include "host/kits/sdk_media_peer.h"
#include "host/kits/sdk_peer.h"
#include "host/kits/video_editor_peer.h"
#include "host/kits/video_peer.h"
#include "host/kits/voice_chat_peer.h"

#include <filesystem>

namespace host
{

namespace
{

namespace fs = std::filesystem;

std::optional<fs::path> AssetPath(const std::string& relative)
{
    // A path that StaysBelow refuses yields no value, and both callers treat that like a missing
    // file.
    if (!HostPaths::StaysBelow(relative)) return std::nullopt;
    return fs::path(HostPaths::streamingAssetsPath()) / relative;
}

int CopyAsset(const std::string& from, const std::string& to)
{
    const auto source = AssetPath(from);
    std::error_code error;
    if (!source || !fs::exists(*source, error)) return 1;
    fs::create_directories(fs::path(to).parent_path(), error);
    // The copy sets the error anew, so trouble with the parent folder counts only if the copy
    // fails as well. A folder is copied with all it contains, replacing files of the same name.
    fs::copy(*source, to, fs::copy_options::recursive | fs::copy_options::overwrite_existing, error);
    return error ? 1 : 0;
}

/// Megabytes of the disk that the run folder lies on.
int Megabytes(uintmax_t fs::space_info::* kind)
{
    std::error_code error;
    const fs::space_info space = fs::space(HostPaths::persistentDataPath(), error);
    // Shifting by 20 turns bytes into megabytes, so 5368709120 becomes 5120. The cap keeps a huge
    // disk within an int.
    return error ? 0 : static_cast<int>(std::min<uintmax_t>(space.*kind >> 20, INT32_MAX));
}

/// Java's own values: each keeps what it was made of as "value", and an array its items.
void DefineValues()
{
    for (const char* name : {"Object", "Integer", "Long", "Float", "Double", "String", "Boolean", "Byte"}) {
        JavaHost::Define(std::string("java.lang.") + name).Constructor([](JavaInstance& self, const Value& value) {
            self.fields["value"] = value;
        });
    }
    // Returns a reference into the list, so that "set" can write through it. An index below 0 or
    // past the last item throws out_of_range, which JavaSubstitute::Invoke hands to the client as
    // a JavaException.
    const auto itemAt = [](const JavaObject& array, int index) -> Value& {
        Value& items = array.instance->fields["items"];
        if (index < 0 || index >= static_cast<int>(items.list->size())) throw std::out_of_range(std::to_string(index));
        return (*items.list)[static_cast<size_t>(index)];
    };
    JavaHost::Define("java.lang.reflect.Array")
        .Method("newInstance",
                [](const JavaObject&, int length) {
                    JavaObject array("java.lang.reflect.Array");
                    // The element class is ignored and the items start as empty values. A negative
                    // length would turn into a huge size_t, so it counts as 0.
                    array.Set("items", std::vector<Value>(static_cast<size_t>(std::max(length, 0))));
                    return array;
                })
        .Method("set", [=](const JavaObject& array, int index, const Value& item) { itemAt(array, index) = item; })
        .Method("get", [=](const JavaObject& array, int index) { return itemAt(array, index); });
    JavaHost::Define("java.io.File")
        .Constructor([](JavaInstance& self, const std::string& path) { self.fields["path"] = Value::Of(path); })
        .Method("toString", [](JavaInstance& self) { return self.fields["path"]; });
    JavaHost::Define("java.lang.System").AcceptAll();          // "loadLibrary" always succeeds
    JavaHost::Define("java.lang.ProcessBuilder").AcceptAll();  // its processes do nothing and end at once
}

/// What Android itself has, as far as the client asks.
void DefineSystem()
{
    // An unknown call that wants an object gets another Activity, and that is how the window and
    // display come to answer "getMetrics".
    JavaHost::Define("android.app.Activity")  // also for its window and display
        .AcceptAll()
        .Method("runOnUiThread", [](const JavaObject& runnable) { runnable.Call("run"); })
        .Method("getMetrics",
                [](JavaObject metrics) {
                    // The handle is a copy but points to the client's own instance, so the client
                    // sees these fields.
                    metrics.Set("xdpi", ScreenInfo::dpi);
                    metrics.Set("ydpi", ScreenInfo::dpi);
                })
        .Method("getApplicationInfo",
                [] {
                    JavaObject info("android.content.pm.ApplicationInfo");
                    info.Set("nativeLibraryDir", HostPaths::dataPath() + "/lib");
                    return info;
                })
        .Method("getPackageName", [] { return std::string(HostPaths::applicationId()); })
        .Method("getCacheDir", [] { return JavaObject("java.io.File", HostPaths::temporaryCachePath()); });
    // These two need no members: without a constructor they can be made with no arguments, and
    // fields appear when they are set.
    JavaHost::Define("android.content.pm.ApplicationInfo");
    JavaHost::Define("android.util.DisplayMetrics");
    // This constructs the object at once, so the Activity must be defined before it.
    JavaHost::Define("com.draxen.qz31.Player").StaticField("currentActivity", JavaObject("android.app.Activity"));
    JavaHost::Define("android.os.Build$VERSION").StaticField("SDK_INT", 33);

    // Both functions share this map, so a value that was put is read back later. Asking for a name
    // that is not in it makes at() throw, which reaches the client as a JavaException.
    const auto settings = std::make_shared<std::map<std::string, int>>(std::map<std::string, int>{{"screen_brightness", 128}});
    JavaHost::Define("android.provider.Settings$System")
        .Method("getInt", [settings](const JavaObject&, const std::string& name) { return settings->at(name); })
        .Method("putInt", [settings](const JavaObject&, const std::string& name, int value) {
            (*settings)[name] = value;
            return true;
        });
}

}

// NeedStandard has already set its flag when it calls this, so each Define here goes straight to
// the class map.
void JavaHost::DefineStandard()
{
    Define("com.draxen.qz31.util.NativeInterface")
        .Method("isAssetExists", [](const std::string& path) { return AssetPath(path) && fs::is_regular_file(*AssetPath(path)); })
        .Method("copyFile", [](const std::string& from, const std::string& to) { return CopyAsset(from, to); });

    // Busy space is counted from the free space, which includes blocks reserved for privileged
    // users, while the available space leaves them out. With 100 MB in all, 30 free and 25
    // available, 70 are busy, and busy and available add up to 95.
    Define("com.draxen.plugin.DiskUtils")  // the flag asks for the external storage, which is the same disk here
        .Method("availableSpace", [](bool) { return Megabytes(&fs::space_info::available); })
        .Method("totalSpace", [](bool) { return Megabytes(&fs::space_info::capacity); })
        .Method("busySpace", [](bool) { return Megabytes(&fs::space_info::capacity) - Megabytes(&fs::space_info::free); });

    Define("com.draxen.qz31.util.PhoneTools")  // no SIM card is in, and the IMEI can't be read
        .Method("GetCountryCode", [] { return "HK"; })
        .Method("GetIMSI", [] { return ""; })
        .Method("GetIMEI", [] { return ""; });

    Define("com.draxen.qz31.krpush.KrPushManager").AcceptAll().Method("checkPermission", [] { return true; });
    JavaSubstitute& reviews = Define("com.kerrow.environment.EnvManager").AcceptAll();
    // The answer is code 200 whatever the text. A call with another number of arguments doesn't
    // fit and falls through to AcceptAll, which gives a default instead.
    for (const char* method : {"reviewNickname", "reviewNicknameV2"}) {
        reviews.Method(method, [](const std::string&) { return R"({"code":200})"; });
    }
    for (const char* method : {"reviewWords", "reviewWordsV2"}) {
        reviews.Method(method, [](const Value&, const Value&, const std::string&) { return R"({"code":200})"; });
    }

    // Kits that have no effect on this device: their calls are only recorded.
    for (const char* name :
         {"com.draxen.RebootUtil", "com.draxen.qz31.ExtentFuncCallback", "com.kerrow.androidcrashhandler.KRCrashWardenKit",
          "com.kerrow.qz31.LagWardenHelper", "com.kerrow.qz31.PostFileHelper", "com.kerrow.krhubsdk.base.HubSdkUtils",
          "com.kerrow.krhubsdk.base.OrderInfo", "org.fmod.FMOD", "com.kerrow.lumex.kallix.sdk.KALLIXEx",
          "com.kerrow.Player.TarnPlayerUtilsInterface"}) {
        Define(name).AcceptAll();
    }
    SdkPeer::Define();
    SdkDownloader::Define();
    const auto media = SdkMediaPeer::Define();
    PhoneAlbum::AnswerOn(*media);
    RecorderPeer::AnswerOn(*media);
    VideoEditorPeer::AnswerOn(*media);
    RecorderPeer::Define();
    VoiceChatPeer::Define();
    RealtimeVoicePeer::Define();
    VideoPeer::Define();
    VideoEditorPeer::Define();
    PermissionPeer::Define();
    DefineValues();
    DefineSystem();
}

}
