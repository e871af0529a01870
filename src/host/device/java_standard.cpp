/*
 * Answers in C++ the calls that the application makes to Java classes. `DefineStandard` registers
 * each class by its name, with lambdas for the methods whose answers matter: assets, disk space
 * and the platform kit. The kit's lambdas share one state, through which a login or a setting in
 * one call shows in the next, and report back by posting messages.
 */
#include "host/device/host_messages.h"
#include "host/device/host_paths.h"
#include "host/device/java.h"
#include "host/object/json.h"

#include <filesystem>

namespace host
{

namespace
{

namespace fs = std::filesystem;

std::optional<fs::path> AssetPath(const std::string& relative)
{
    // Keeps callers inside the assets; both asset methods go through here.
    if (!HostPaths::StaysBelow(relative)) return std::nullopt;
    return fs::path(HostPaths::streamingAssetsPath()) / relative;
}

int CopyAsset(const std::string& from, const std::string& to)
{
    const auto source = AssetPath(from);
    std::error_code error;
    // 0 means success and 1 failure, be it a refused path, a missing source or a failed copy.
    if (!source || !fs::exists(*source, error)) return 1;
    // The error of this step isn't looked at, since the copy below sets it anew and fails itself
    // when the folder is missing.
    fs::create_directories(fs::path(to).parent_path(), error);
    fs::copy(*source, to, fs::copy_options::recursive | fs::copy_options::overwrite_existing, error);
    return error ? 1 : 0;
}

/// Megabytes of the disk that the run folder lies on.
int Megabytes(uintmax_t fs::space_info::* kind)
{
    std::error_code error;
    const fs::space_info space = fs::space(HostPaths::persistentDataPath(), error);
    // A shift by 20 turns bytes into megabytes: 5368709120 gives 5120. The cap keeps a huge disk
    // from overflowing the int, and a failed query counts as 0.
    return error ? 0 : static_cast<int>(std::min<uintmax_t>(space.*kind >> 20, INT32_MAX));
}

/// The platform kit: it stores properties, logs in whoever asks, and answers by messages to the object that it was told.
void DefineSdk()
{
    struct Sdk {
        std::map<std::string, std::string> texts;
        std::map<std::string, int> numbers;
        std::string receiver;
        bool hasLogin = false;

        void Answer(const char* callbackType) const
        {
            // Until `setCallbackModule` has named a receiver, answers are dropped and not kept for
            // later.
            if (receiver.empty()) return;
            const Json message = Json::Object({{"callbackType", callbackType}, {"code", 0}, {"data", ""}});
            HostMessages::Post(receiver, "OnSdkMsgCallback", message.Write());
        }
    };
    // Each lambda holds a share, so the state lives as long as the definitions that use it.
    const auto sdk = std::make_shared<Sdk>();

    JavaHost::Define("com.kerrow.krhubsdk.base.RerE3d")
        .AcceptAll()
        .Method("setCallbackModule", [sdk](const std::string& module) { sdk->receiver = module; })
        .Method("setPropStr", [sdk](const std::string& prop, const std::string& value) { sdk->texts[prop] = value; })
        .Method("setPropInt", [sdk](const std::string& prop, int value) { sdk->numbers[prop] = value; })
        .Method("getPropStr",
                [sdk](const std::string& prop) {
                    const auto found = sdk->texts.find(prop);
                    // A missing text is answered with this sentence, not with an empty string,
                    // whereas a missing number gives the caller's own default.
                    return found == sdk->texts.end() ? std::string("getPropStr is Empty") : found->second;
                })
        .Method("getPropInt",
                [sdk](const std::string& prop, int otherwise) {
                    const auto found = sdk->numbers.find(prop);
                    return found == sdk->numbers.end() ? otherwise : found->second;
                })
        .Method("hasLogin", [sdk] { return sdk->hasLogin; })
        .Method("krLogin",
                [sdk] {
                    // The account is stored before the answer goes out, so that whoever reacts to
                    // the message can already read it. A logout leaves it in place and clears only
                    // `hasLogin`.
                    sdk->texts["KRAUTH_JSON"] = Json::Object({{"sdkuid", "headless"}}).Write();
                    sdk->hasLogin = true;
                    sdk->Answer("OnLoginDone");
                })
        .Method("krLogout", [sdk] {
            sdk->hasLogin = false;
            sdk->Answer("onLogoutDone");
        });
    // This other class uses the same state, so its answer goes to the receiver that was set
    // through the first one.
    JavaHost::Define(JavaHost::SdkPlugin).AcceptAll().Method("init", [sdk] { sdk->Answer("OnFinishInit"); });
}

}

void JavaHost::DefineStandard()
{
    // `isAssetExists` is true for files only, while `copyFile` also takes whole folders.
    Define("com.draxen.qz31.util.NativeInterface")
        .Method("isAssetExists", [](const std::string& path) { return AssetPath(path) && fs::is_regular_file(*AssetPath(path)); })
        .Method("copyFile", [](const std::string& from, const std::string& to) { return CopyAsset(from, to); });

    Define("com.draxen.plugin.DiskUtils")  // with and without the external storage: one disk here
        .Method("availableSpace", [](bool) { return Megabytes(&fs::space_info::available); })
        .Method("totalSpace", [](bool) { return Megabytes(&fs::space_info::capacity); })
        .Method("busySpace", [](bool) { return Megabytes(&fs::space_info::capacity) - Megabytes(&fs::space_info::free); });

    Define("com.draxen.RebootUtil").AcceptAll();
    DefineSdk();
    Define("com.kerrow.krhubsdk.base.HubSdkUtils").AcceptAll();
    Define("com.draxen.qz31.ExtentFuncCallback").AcceptAll();
    Define("com.kerrow.androidcrashhandler.KRCrashWardenKit").AcceptAll();
    Define("com.kerrow.qz31.LagWardenHelper").AcceptAll();
    Define("com.draxen.qz31.krpush.KrPushManager").AcceptAll();

    // The instance needs its class, so that is defined first. The static field then holds this one
    // activity.
    const auto activity = Make<JavaInstance>(Define("android.app.Activity").AcceptAll().shared_from_this());
    Define("com.draxen.qz31.Player").StaticField("currentActivity", JavaObject(activity));
}

}
