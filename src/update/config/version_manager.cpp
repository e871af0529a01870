#include "update/config/version_manager.h"

#include "core/game_log.h"
#include "host/device/log.h"

namespace Draxen::Update
{

static constexpr char BaseResType[] = "base";

static std::vector<std::string> TypesOf(const VersionManager::VersionsByType& versions)
{
    std::vector<std::string> types;
    for (const auto& [resType, version] : versions) types.push_back(resType);
    return types;
}

void VersionManager::Reset()
{
    LocalVersion.reset();
    LocalBranchName.reset();
    LocalBuildNumber.clear();
    ResVersions.Clear();
    RemoteVersion = RemoteResPackVersion = RemotePackageVersion = std::nullopt;
    RemoteReviewVersion = RemoteReviewAppVersion = RemoteReviewResPackVersion = std::nullopt;
    RemoteMinVersion = RemoteNextVersion = std::nullopt;
}

void VersionManager::DumpVersionInfo(std::string_view msg) const
{
    std::string line(msg);
    line += Format(" AppVersion {0} AppBranchName {1} AppBuildNumber {2}", TextOf(AppVersion), AppBranchName, AppBuildNumber);
    line += Format(" LocalVersion {0} BranchName {1} BuildNumber {2} ", TextOf(LocalVersion), LocalBranchName.value_or(""),
                   LocalBuildNumber);
    line += " ResVersionEx ";
    for (const auto& [resType, version] : ResVersions) line += Format("{0}={1}", resType, TextOf(version));
    line += Format(" RemoteVersion {0} RemoteReviewVersion {1} RemoteMinVersion {2}", TextOf(RemoteVersion),
                   TextOf(RemoteReviewVersion), TextOf(RemoteMinVersion));
    line += Format(" RemoteResPackVersion {0} RemoteReviewResPackVersion {1} RemoteNextVersion {2}", TextOf(RemoteResPackVersion),
                   TextOf(RemoteReviewResPackVersion), TextOf(RemoteNextVersion));
    Log::Write(LogType::Message, line);
}

std::vector<std::string> VersionManager::GetBuiltinResTypes() const
{
    return useBuiltinResVersion ? TypesOf(builtinResVersions) : std::vector<std::string>{BaseResType};
}

bool VersionManager::IsBuiltinResType(std::string_view resType) const
{
    return useBuiltinResVersion ? builtinResVersions.Contains(std::string(resType)) : resType == BaseResType;
}

Version VersionManager::GetBuiltinResTypeVersion(std::string_view resType) const
{
    if (useBuiltinResVersion) return builtinResVersions.Get(std::string(resType)).value_or(Version());
    return resType == BaseResType ? GetAppBaseResPackVersion() : Version();
}

Version VersionManager::GetAppBaseResPackVersion() const
{
    if (AppReviewResPackVersion && AppReviewResPackVersion->IsValid()) return *AppReviewResPackVersion;
    return AppResPackVersion.value_or(Version());
}

void VersionManager::UpdateVersion(std::optional<Version> newVersion)
{
    if (newVersion) LocalVersion = newVersion;
}

void VersionManager::UpdateBranchName(std::string_view branchName)
{
    if (!branchName.empty()) LocalBranchName = std::string(branchName);
}

void VersionManager::UpdateBuildNumber(std::string_view buildNumber)
{
    if (!buildNumber.empty()) LocalBuildNumber = buildNumber;
}

void VersionManager::UpdateResVersion(std::string_view resType, std::optional<Version> newVersion)
{
    if (!resType.empty() && newVersion) ResVersions.Set(std::string(resType), newVersion);
}

std::vector<std::string> VersionManager::GetInstalledResType() const
{
    return TypesOf(ResVersions);
}

bool VersionManager::RemoveResVersion(std::string_view resType)
{
    const std::string name(resType);
    if (ResVersions.Remove(name)) GameLog::Debug("VersionManager.RemoveResVersion {0}", name);
    return true;
}

}
