/*
 * Lays out a device's folders below one folder of the run and hands out their paths. `Use` must
 * come first: it fills the shared `folders`, from which the other paths are derived and which are
 * empty until then.
 */
#include "host/device/host_paths.h"

#include "host/device/whole_file.h"

#include "host/object/describe.h"

#include <filesystem>

namespace host
{

namespace
{

struct Folders {
    std::string data, streamingAssets, persistentData, temporaryCache;
} folders;

}

void HostPaths::Use(std::string_view runFolder)
{
    // Made absolute, so that the paths still hold if the working directory changes later.
    const std::string run = std::filesystem::absolute(runFolder).lexically_normal().string();
    const std::string ofApplication = run + "/sdcard/Android/data/" + applicationId();
    folders = {run + "/app", run + "/app/assets", ofApplication + "/files", ofApplication + "/cache"};
    // `data` needs no entry of its own, as it is the parent of `streamingAssets`.
    for (const std::string& folder : {folders.streamingAssets, folders.persistentData, folders.temporaryCache}) {
        std::filesystem::create_directories(folder);
    }
    for (const std::string& folder : {folders.persistentData, folders.temporaryCache}) FileReplacement::RemoveLeftovers(folder);
}

const std::string& HostPaths::dataPath()
{
    return folders.data;
}

const std::string& HostPaths::streamingAssetsPath()
{
    return folders.streamingAssets;
}

const std::string& HostPaths::persistentDataPath()
{
    return folders.persistentData;
}

const std::string& HostPaths::temporaryCachePath()
{
    return folders.temporaryCache;
}

std::string HostPaths::desktopPath()
{
    // Cuts off "/app" to get back to the run's folder: "/tmp/run/app" gives "/tmp/run/Desktop".
    const std::string folder = folders.data.substr(0, folders.data.rfind('/')) + "/Desktop";
    std::filesystem::create_directories(folder);
    return folder;
}

std::string HostPaths::deviceTempPath()
{
    return folders.data.substr(0, folders.data.rfind('/')) + "/data/local/tmp";
}

std::string HostPaths::initArgsPath()
{
    return folders.persistentData + "/init_args";
}

const char* HostPaths::applicationId()
{
    return "com.draxen.qz31";
}

bool HostPaths::StaysBelow(std::string_view relativePath)
{
    // Judged by the text alone, so nothing has to exist. "a/../b" becomes "b" and passes;
    // "a/../../b" becomes "../b" and doesn't. The empty path passes. A zero character is refused
    // because system calls would end the path there.
    const std::filesystem::path path = std::filesystem::path(relativePath).lexically_normal();
    return relativePath.find('\0') == std::string_view::npos && path.is_relative() && (path.empty() || *path.begin() != "..");
}

static void Describe(TypeBuilder<HostPaths>& t)
{
    t.Name("Host.HostPaths");
    t.Property("streamingAssetsPath", &HostPaths::streamingAssetsPath, nullptr);
}

static const Registered<HostPaths> registered;

}
