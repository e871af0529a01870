#pragma once

#include "core/containers/ordered_map.h"
#include "core/singleton.h"
#include "host/scene/routine.h"
#include "update/config/version.h"

namespace Draxen::Update
{

struct ChannelVersion;
struct ChannelVersionInfo;
struct VersionInfo;

/// The versions of the application, of what is installed beside it, and of what the server offers to it.
class VersionManager : public Utility::TSingleton<VersionManager>
{
public:
    enum class ErrorCode { Success, GetRemoteVersion };

    /// In the order of recording, which is that of mounting. A version that a file spoils is recorded as none.
    using VersionsByType = OrderedMap<std::string, std::optional<Version>>;

    void Reset();  // forgets the local and the remote versions, but for the recommended ones
    void DumpVersionInfo(std::string_view msg) const;

    // ---- the application
    std::optional<Version> AppVersion;
    std::string AppBranchName, AppBuildNumber;
    std::optional<Version> AppResPackVersion, AppReviewResPackVersion;

    Routine LoadAppVersionInfo();
    Routine LoadAppVersion();
    Routine LoadAppBuiltinResTypes();

    std::vector<std::string> GetBuiltinResTypes() const;
    bool IsBuiltinResType(std::string_view resType) const;
    Version GetBuiltinResTypeVersion(std::string_view resType) const;  // "0.0.0" when there is none
    Version GetAppBaseResPackVersion() const;

    // ---- what is installed
    std::optional<Version> LocalVersion;
    std::optional<std::string> LocalBranchName;
    std::string LocalBuildNumber;
    VersionsByType ResVersions;

    void LoadLocalVersion() { LoadSandBoxVersion(); }
    bool LoadSandBoxVersion();
    bool SaveVersion() const;  // when it fails, the file stays as it was

    // These ignore none and empty texts.
    void UpdateVersion(std::optional<Version> newVersion);
    void UpdateBranchName(std::string_view branchName);
    void UpdateBuildNumber(std::string_view buildNumber);
    void UpdateResVersion(std::string_view resType, std::optional<Version> newVersion);

    std::optional<Version> GetResVersion(std::string_view resType) const { return ResVersions.Get(std::string(resType)); }
    std::vector<std::string> GetInstalledResType() const;
    bool RemoveResVersion(std::string_view resType);
    void RemoveResTypeVersion(std::string_view resType);  // also from the file, saving nothing else

    // ---- patches to the application itself
    void UpdateAndroidBinaryVersion(std::optional<Version> newVersion) const;
    std::optional<Version> GetAndroidBinaryVersion() const;
    std::optional<Version> GetWindowsBinaryPatchVersion() const;
    std::string GetLocalBinaryVersion() const;

    // ---- the server
    ErrorCode LastErrorCode = ErrorCode::Success;
    std::optional<Version> RemoteVersion, RemoteResPackVersion, RemotePackageVersion;
    std::optional<Version> RemoteReviewVersion, RemoteReviewAppVersion, RemoteReviewResPackVersion;
    std::optional<Version> RemoteRecommendVersion, RemoteRecommendResPackVersion;
    std::optional<Version> RemoteMinVersion, RemoteNextVersion;
    bool UseTempVersion = false;

    Routine GetRemoteVersion();  // sets `LastErrorCode`
    void ClearErrorCode() { LastErrorCode = ErrorCode::Success; }

    /// Takes the entry that applies to this application: its channel's, the temporary track's or the general one.
    bool CreateRemoteVersion(const VersionInfo& info);
    void CheckVersionTemp(const VersionInfo& info);
    const ChannelVersion* FindChannelVersion(const VersionInfo& info) const;
    static std::string GetChannel();

    bool IsRecommendMode() const;
    bool IsReviewMode() const;  // this build is the one that a shop reviews
    bool IsMinVersionValid() const;
    std::optional<Version> GetRemoteVersionItem() const;  // the one to update to
    std::optional<Version> GetRemoteAppVersionItem() const;

private:
    bool ReadRemoteVersionFile(const std::string& path);
    void TakeDerivedVersions(const ChannelVersionInfo& source);

    VersionsByType builtinResVersions;
    bool useBuiltinResVersion = false;  // otherwise "base" alone is built in
};

}
