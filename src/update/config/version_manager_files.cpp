#include "app/const/branches.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/net/http_fetch.h"
#include "update/config/json_record.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/config/version_records.h"
#include "update/dz_util.h"

namespace Draxen::Update
{

using Utility::FileUtil;

namespace
{

constexpr char AndroidBinaryVersionFile[] = "bin_patch/binary_patch.txt";

/// The branch of desktop builds goes by the name of the one it follows.
std::string BranchName(std::string_view name)
{
    return std::string(name == GameConst::BRANCH_RELEASE_WIN ? "release" : name);
}

Held<HttpFetch> FetchAppFile(const std::string& url)
{
    const auto fetch = Make<HttpFetch>(url);
    fetch->Send();
    return fetch;
}

void WriteLocalVersionFile(LocalVersionExInfo& info)
{
    ReplaceFileDurably(UpdateConfig::Instance().SandboxVersionFile, JsonFields::Write(info).Write());
}

std::optional<Version> ReadVersionText(std::string_view name)
{
    const auto text = FileUtil::ReadText(UpdateConfig::SandboxPath(name));
    return text ? Version::Create(Trim(*text)) : std::nullopt;
}

}

Routine VersionManager::LoadAppVersionInfo()
{
    co_await LoadAppVersion();
    co_await LoadAppBuiltinResTypes();
    DzUtil::CheckStreamingAssetsV1();
}

Routine VersionManager::LoadAppVersion()
{
    AppVersion.reset();
    const std::string file = UpdateConfig::Instance().AppVersionFile;
    const auto fetch = FetchAppFile(file);
    co_await fetch;
    if (fetch->result != HttpFetch::Result::Success) {
        GameLog::Error("WebRequestError: {0}\n{1}", file, fetch->error);
        co_return;
    }
    try {
        const auto info = ParseRecord<VersionInfo>(fetch->data);
        if (!info) throw JsonError("the document is empty");
        AppVersion = Version::Create(info->version);
        AppBranchName = BranchName(info->branch_name);
        AppBuildNumber = info->build_number;
        AppResPackVersion = Version::OrInvalid(info->res_pack_version);
        AppReviewResPackVersion = Version::OrInvalid(info->review_res_pack_version);
    } catch (const JsonError& error) {
        GameLog::Error("ParseException: {0}\n{1}", file, error.what());
    }
}

Routine VersionManager::LoadAppBuiltinResTypes()
{
    builtinResVersions.Clear();
    useBuiltinResVersion = false;
    const std::string file = UpdateConfig::Instance().AppBuiltinResTypeFile;
    const auto fetch = FetchAppFile(file);
    co_await fetch;
    if (fetch->result != HttpFetch::Result::Success) {
        GameLog::DevError("LoadAppBuiltinResTypes not exists {0}", file);
        co_return;
    }
    if (fetch->data.empty()) {
        GameLog::DevError("LoadAppBuiltinResTypes empty content {0}", file);
        co_return;
    }
    try {
        const auto model = ParseRecord<BuiltinResTypeModel>(fetch->data);
        if (!model) co_return;
        for (const auto& [resType, version] : model->res_types) {
            if (!builtinResVersions.TryAdd(resType, Version::Create(version)))
                GameLog::DevError("LoadAppBuiltinResTypes invalid content {0}", fetch->data);
        }
        useBuiltinResVersion = true;
    } catch (const JsonError&) {
        GameLog::DevError("LoadAppBuiltinResTypes invalid content {0}", fetch->data);
    }
}

bool VersionManager::LoadSandBoxVersion()
{
    const std::string& file = UpdateConfig::Instance().SandboxVersionFile;
    if (!Utility::PUtil::CheckFileExists(file)) return false;
    LocalVersion.reset();
    ResVersions.Clear();
    try {
        const auto info = ParseRecord<LocalVersionExInfo>(ReadWholeFile(file).value_or(""));
        if (!info) return false;
        LocalVersion = Version::Create(info->version);
        LocalBranchName = BranchName(info->branch_name);
        LocalBuildNumber = info->build_number;
        for (const auto& [resType, version] : info->res_versions) {
            if (!ResVersions.TryAdd(resType, Version::Create(version)))
                GameLog::Error("VersionManager.LoadSandBoxVersionEx error, Duplicate resType {0}", resType);
        }
        return true;
    } catch (const std::exception& error) {
        GameLog::Error("VersionManager.LoadVersion Error {0}", Log::TextOf(error));
        return false;
    }
}

bool VersionManager::SaveVersion() const
{
    if (!LocalVersion) {
        GameLog::Error("VersionManager.SaveVersion Error, CurrentVersion or ResBaseVersion is null");
        return false;
    }
    LocalVersionExInfo info{LocalVersion->ToString(), LocalBranchName.value_or(""), LocalBuildNumber};
    for (const auto& [resType, version] : ResVersions) info.res_versions.push_back({resType, TextOf(version)});
    try {
        WriteLocalVersionFile(info);
        return true;
    } catch (const std::exception& error) {
        GameLog::Error("SaveVersion {0}", Log::TextOf(error));
        return false;
    }
}

void VersionManager::RemoveResTypeVersion(std::string_view resType)
{
    if (resType.empty()) return;
    const std::string name(resType);
    ResVersions.Remove(name);
    try {
        auto info = ParseRecord<LocalVersionExInfo>(ReadWholeFile(UpdateConfig::Instance().SandboxVersionFile).value_or(""));
        if (!info) return;
        std::erase_if(info->res_versions, [&](const ResVersion& entry) { return entry.res_type == name; });
        WriteLocalVersionFile(*info);
    } catch (const std::exception& error) {
        GameLog::Error("VersionManager.RemoveResTypeVersion Error {0}", Log::TextOf(error));
    }
}

void VersionManager::UpdateAndroidBinaryVersion(std::optional<Version> newVersion) const
{
    if (!newVersion) return;
    const std::string path = UpdateConfig::SandboxPath(AndroidBinaryVersionFile);
    FileUtil::CreateParentDirectory(path);
    ReplaceFileDurably(path, newVersion->Package().ToString());
}

std::optional<Version> VersionManager::GetAndroidBinaryVersion() const
{
    return ReadVersionText(AndroidBinaryVersionFile);
}

std::optional<Version> VersionManager::GetWindowsBinaryPatchVersion() const
{
    return ReadVersionText(UpdateConfig::WINDOWS_BINARY_PATCH_INFO_FILE_NAME);
}

std::string VersionManager::GetLocalBinaryVersion() const
{
    if (!AppVersion) return std::string(Version::INVALID_VERSION);
    const auto patched = GetAndroidBinaryVersion();
    return TextOf(patched && patched->Compare(*AppVersion) > 0 ? patched : AppVersion);
}

}
