#include "core/putil.h"

#include "app/app_facade.h"
#include "app/build_settings.h"
#include "app/const/scripts.h"
#include "app/lua_manager.h"
#include "core/code_patches.h"
#include "core/engine/asset_bundle_ex.h"
#include "core/game_log.h"
#include "core/utils.h"
#include "host/codecs/compression.h"
#include "host/codecs/crypto.h"
#include "host/device/call_stack.h"
#include "host/device/host_paths.h"
#include "host/device/log.h"
#include "host/net/http_fetch.h"
#include "host/object/describe.h"
#include "host/physics/physics_settings.h"
#include "host/scene/application.h"
#include "script/logic/core_dll.h"
#include "script/lua_arr_access.h"
#include "script/lua_table.h"
#include "tools/log/client_log.h"
#include "tools/tool_settings.h"
#include "update/language.h"

#include <filesystem>

namespace Draxen::Utility
{

namespace fs = std::filesystem;

namespace
{

using ToolSettings::CHIRPA_URL;
constexpr char CHIRPA_FORMAT[] = "{0}/sendchirpa?receiver={1}&msg={2}";

}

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
    const fs::path downloaded = fs::path(SANDBOX_ROOT()) / path;
    inSandBox = fs::is_regular_file(downloaded);
    return (inSandBox ? downloaded : fs::path(STREAMINGASSET_ROOT()) / path).string();
}

std::string PUtil::GetFilePath(const std::string& absPath)
{
    bool inSandBox;
    return AssetsExtraPath(absPath, inSandBox);
}

std::string PUtil::GetLuaRootPath()
{
    return std::string(Const::LuaConst::luaResDir);
}

bool PUtil::CheckFileExists(const std::string& filePath)
{
    std::error_code unreachable;
    return fs::is_regular_file(filePath, unreachable);
}

void PUtil::DeleteFile(const std::string& filePath)
{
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

void PUtil::ClearMemory()
{
    if (AppFacade::luaManager) AppFacade::luaManager->DoGC();
    AssetBundleEx::UnloadUnusedAssets();
}

void PUtil::EnablePhysicsSimulation(bool enabled)
{
    PhysicsSettings::autoSimulation = enabled;
}

void PUtil::UpdateLogLevel(bool enableLogBelowError)
{
    GameLog::UpdateLogLevel(enableLogBelowError);
    Core::CoreDll::LogSetLevel(static_cast<Core::CLogType>(enableLogBelowError ? 0 : 3));
}

std::string PUtil::GetCallStackInfo(int skipFrames, int frameIndex)
{
    const std::vector<std::string> frames = CallStack(skipFrames + 1);
    return frames.empty() ? "InvalidCallStackInfo" : frames.at(static_cast<size_t>(frameIndex));
}

Value PUtil::GetCommandLineArgs()
{
    return {};
}

std::string PUtil::FormatByteSize(int64_t bytes)
{
    if (bytes < KILO_BYTES) return "1KB";
    if (bytes >= MEGA_BYTES) return Format(Const::Language::DOWNLOAD_SIZE_M, static_cast<float>(bytes) / MEGA_BYTES);
    return Format(Const::Language::DOWNLOAD_SIZE_K, (bytes + KILO_BYTES - 1) / KILO_BYTES);
}

std::string PUtil::BytesCompress(std::string_view bytes)
{
    return Compression::ToZlib(bytes);
}

std::string PUtil::UnCompressBytes(std::string_view compressed)
{
    return Compression::FromZlib(compressed);
}

void PUtil::LoadPatchFromLuaHotfix(std::string_view patch)
{
    Update::CodePatches::Load(Compression::FromGzip(patch));
}

void PUtil::SetCommonArrAccess(Held<LuaCSMemory::LuaArrAccess> access)
{
    luaArrAccess = std::move(access);
}

void PUtil::LogCombatInfo(std::string_view message, bool active)
{
    Game::ClientLog::Instance().SaveCombatLogToFile(message, active);
}

void PUtil::SendChirpa(std::string_view receiver, std::string_view msg)
{
    if (receiver.empty() || msg.empty() || CHIRPA_URL.empty()) return;
    const std::string text = DZ::Utils::Utils::UrlEncode(Crypto::ToBase64(msg));
    for (const std::string& id : Split(receiver, '|')) {
        if (!id.empty())
            SendHttpRequest(Format(CHIRPA_FORMAT, std::string_view(CHIRPA_URL), DZ::Utils::Utils::UrlEncode(id), text));
    }
}

void PUtil::SendHttpRequest(std::string_view url)
{
    if (!url.empty()) Make<HttpFetch>(url)->Send();
}

void PUtil::SendSkillNameErrors(const LuaTable& errors, const LuaTable& npcIds, std::string_view chirpa)
{
    for (const LuaTable* table : {&errors, &npcIds}) {
        for (const Value& id : table->ToArray()) id.As<int>();  // a wrong one is the caller's error
    }
    SendChirpa(chirpa, "");  // the report has no text
}

void PUtil::Describe(TypeBuilder<PUtil>& t)
{
    t.Name("Draxen.Utility.PUtil");
    t.Property("persistentDataPath", &PUtil::persistentDataPath, nullptr);
    t.Property("temporaryCachePath", &PUtil::temporaryCachePath, nullptr);
    t.Method("GetLuaRootPath", &PUtil::GetLuaRootPath);
    t.Method("ClearMemory", &PUtil::ClearMemory);
    t.Method("ClearGfxCache", &PUtil::ClearGfxCache);
    t.Method("SetResizableWindowAndApply", &PUtil::SetResizableWindowAndApply);
    t.Method("GetCommandLineArgs", &PUtil::GetCommandLineArgs);
    t.Method("QuitGame", &PUtil::QuitGame);
    t.Method("RebootGame", &PUtil::RebootGame);
    t.Method("UpdateLogLevel", &PUtil::UpdateLogLevel);
    t.Method("LogCombatInfo", &PUtil::LogCombatInfo);
    t.Method("LoadPatchFromLuaHotfix", &PUtil::LoadPatchFromLuaHotfix);
    t.Method("SetCommonArrAccess", &PUtil::SetCommonArrAccess);
    t.Method("EnablePhysicsSimulation", &PUtil::EnablePhysicsSimulation);
    t.Method("PauseGame", &PUtil::PauseGame);
    t.Method("SendSkillNameErrors", &PUtil::SendSkillNameErrors);
    t.Method("CheckFileExists", &PUtil::CheckFileExists);
    t.Method("DeleteFile", &PUtil::DeleteFile);
    t.Method("CheckDirectoryExists", &PUtil::CheckDirectoryExists);
    t.Method("CreateDirectory", &PUtil::CreateDirectory);
    t.Method("GetParentDirectory", &PUtil::GetParentDirectory);
    t.Method("IsDebugBuild", &PUtil::IsDebugBuild);
    t.Method("MakeCrash", &PUtil::MakeCrash);
    DescribeScene(t);
}

static const Registered<PUtil> registered;

}
