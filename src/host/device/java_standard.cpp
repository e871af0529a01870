#include "host/device/host_paths.h"
#include "host/device/java.h"

#include <filesystem>

namespace host
{

namespace
{

namespace fs = std::filesystem;

std::optional<fs::path> AssetPath(const std::string& relative)
{
    if (!HostPaths::StaysBelow(relative)) return std::nullopt;
    return fs::path(HostPaths::streamingAssetsPath()) / relative;
}

int CopyAsset(const std::string& from, const std::string& to)
{
    const auto source = AssetPath(from);
    std::error_code error;
    if (!source || !fs::exists(*source, error)) return 1;
    fs::create_directories(fs::path(to).parent_path(), error);
    fs::copy(*source, to, fs::copy_options::recursive | fs::copy_options::overwrite_existing, error);
    return error ? 1 : 0;
}

/// Megabytes of the disk that the run folder lies on.
int Megabytes(uintmax_t fs::space_info::* kind)
{
    std::error_code error;
    const fs::space_info space = fs::space(HostPaths::persistentDataPath(), error);
    return error ? 0 : static_cast<int>(std::min<uintmax_t>(space.*kind >> 20, INT32_MAX));
}

}

void JavaHost::DefineStandard()
{
    Define("com.draxen.qz31.util.NativeInterface")
        .Method("isAssetExists", [](const std::string& path) { return AssetPath(path) && fs::is_regular_file(*AssetPath(path)); })
        .Method("copyFile", [](const std::string& from, const std::string& to) { return CopyAsset(from, to); });

    Define("com.draxen.plugin.DiskUtils")  // with and without the external storage: one disk here
        .Method("availableSpace", [](bool) { return Megabytes(&fs::space_info::available); })
        .Method("totalSpace", [](bool) { return Megabytes(&fs::space_info::capacity); })
        .Method("busySpace", [](bool) { return Megabytes(&fs::space_info::capacity) - Megabytes(&fs::space_info::free); });

    Define("com.draxen.RebootUtil").AcceptAll();
    Define("com.kerrow.krhubsdk.base.RerE3d").AcceptAll();
    Define("com.kerrow.krhubsdk.base.HubSdkUtils").AcceptAll();
    Define("com.draxen.qz31.ExtentFuncCallback").AcceptAll();
    Define("com.kerrow.androidcrashhandler.KRCrashWardenKit").AcceptAll();
    Define("com.kerrow.qz31.LagWardenHelper").AcceptAll();
    Define("com.draxen.qz31.krpush.KrPushManager").AcceptAll();

    const auto activity = Make<JavaInstance>(Define("android.app.Activity").AcceptAll().shared_from_this());
    Define("com.draxen.qz31.Player").StaticField("currentActivity", JavaObject(activity));
}

}
