/*
 * Answers questions about folders, files and the running application, mostly by passing them on to
 * the host. Files are looked for in two places: AssetsExtraPath prefers a copy under SANDBOX_ROOT
 * and otherwise names the place under STREAMINGASSET_ROOT. A reboot is a quit with one more flag,
 * and both flags are static, so they still stand after the call that set them.
 */
#include "core/putil.h"

#include "host/codecs/compression.h"
#include "host/device/call_stack.h"
#include "host/device/host_paths.h"
#include "host/device/log.h"
#include "host/physics/physics_settings.h"
#include "host/scene/application.h"

#include <filesystem>

namespace Draxen::Utility
{

namespace fs = std::filesystem;

const std::string& PUtil::persistentDataPath()
{
    return HostPaths::persistentDataPath();
}

const std::string& PUtil::streamingAssetsPath()
{
    return HostPaths::streamingAssetsPath();
}

const std::string& PUtil::temporaryCachePath()
{
    return HostPaths::temporaryCachePath();
}

std::string PUtil::SANDBOX_ROOT()
{
    return persistentDataPath() + "/res";
}

std::string PUtil::AssetsExtraPath(const std::string& path, bool& inSandBox)
{
    // An absolute `path` replaces the root in both joins, so it comes back as it was given.
    const fs::path downloaded = fs::path(SANDBOX_ROOT()) / path;
    inSandBox = fs::is_regular_file(downloaded);
    return (inSandBox ? downloaded : fs::path(STREAMINGASSET_ROOT()) / path).string();
}

std::string PUtil::GetFilePath(const std::string& absPath)
{
    bool inSandBox;
    return AssetsExtraPath(absPath, inSandBox);
}

bool PUtil::CheckFileExists(const std::string& filePath)
{
    std::error_code unreachable;
    return fs::is_regular_file(filePath, unreachable);
}

void PUtil::DeleteFile(const std::string& filePath)
{
    // `remove` would also take an empty folder; the check limits this to regular files, and a
    // missing one is no error.
    if (CheckFileExists(filePath)) fs::remove(filePath);
}

bool PUtil::CheckDirectoryExists(const std::string& dirPath)
{
    std::error_code unreachable;
    return fs::is_directory(dirPath, unreachable);
}

void PUtil::CreateDirectory(const std::string& dirPath)
{
    if (!CheckDirectoryExists(dirPath)) fs::create_directories(dirPath);
}

std::optional<std::string> PUtil::GetParentDirectory(const std::string& filePath)
{
    // Works on the text of the path alone: "/a/b/../c" gives "/a", while "/" has no relative part
    // and gives none.
    const fs::path path = fs::absolute(filePath).lexically_normal();
    return path.has_relative_path() ? std::optional(path.parent_path().string()) : std::nullopt;
}

std::string PUtil::GetPlatformName()
{
    if (Application::platform == "Android") return "android";
    if (Application::platform == "OpenHarmony") return "openharmony";
    return Application::platform == "iOS" ? "ios" : "windows";
}

void PUtil::QuitGame()
{
    // Set before the request, so that whatever runs during Quit already sees it.
    isGameShutdown = true;
    Application::Quit();
}

void PUtil::RebootGame(int)
{
    Log::Write(LogType::Message, "Try Reboot Game");
    RebootFlag = true;
    QuitGame();
}

bool PUtil::IsDebugBuild()
{
    return Application::isDebugBuild;
}

void PUtil::EnablePhysicsSimulation(bool enabled)
{
    PhysicsSettings::autoSimulation = enabled;
}

std::string PUtil::GetCallStackInfo(int skipFrames, int frameIndex)
{
    const std::vector<std::string> frames = CallStack(skipFrames + 1);
    // `at` throws for an index past the last frame, and for a negative one, which the cast makes
    // huge.
    return frames.empty() ? "InvalidCallStackInfo" : frames.at(static_cast<size_t>(frameIndex));
}

Value PUtil::GetCommandLineArgs()
{
    return {};
}

std::string PUtil::BytesCompress(std::string_view bytes)
{
    return Compression::ToZlib(bytes);
}

std::string PUtil::UnCompressBytes(std::string_view compressed)
{
    return Compression::FromZlib(compressed);
}

}
