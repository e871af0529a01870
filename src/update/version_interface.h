#pragma once

#include "core/names.h"
#include "update/dz_types.h"

#include <string>

namespace Draxen::Update
{

/// What scripts may know and do about versions and packages. Most of it stands in its description and only passes calls on.
class VersionInterface
{
public:
    enum class VersionType : int {
        AppVersion,
        ResBaseVersion,
        ResVersion,
        MiscVersion,
        RemoteVersion,
        RemoteNextVersion,
        LocalVersion,
        ReleaseTestEnabled = 100
    };
    enum class CheckUpdateResult { Success, NeedUpdate, NetworkError, UpdateConfigError };
    enum class CheckNextPatchResult { None, CanDownload, Downloaded, NetworkError, UpdateConfigError };
    enum NamedMutexErrorCode { NM_OK, NM_ERROR_CREATE, NM_WAIT_FAILED, NM_RELEASE_FAILED };

    static constexpr char INVALID_VERSION[] = "0.0.0";
    static constexpr char forceUpdateCallbackFunc[] = "dz.cmd.versionForceUpdate", versionCheckFunc[] = "dz.cmd.versionRecheck";

    // "0.0.0" for one that isn't known.
    static std::string GetVersion(VersionType type);
    static std::string GetResVersion(std::string_view resType);

    static std::string GetBranchName();
    static bool IsDevBranch(std::string_view branchName) { return branchName == "trunk" || branchName == "rc"; }

    // These ask the server, and call a function of the scripts with the answer.
    static void CheckForceUpdate();
    static void CheckUpdate(bool doContinue);
    static void CheckNextPatchUpdate();
    static void GetPackageDownloadUrl(std::string channel);

    // What these have started reports to "clientUtils.onStartInstallResult".
    static StartInstallResult StartInstallResPack(std::string resType);
    static StartInstallResult StartInstallPatch(std::string resType);
    static StartInstallResult StartRefreshNextPatchList();
    static StartInstallResult StartDownloadNextPatch();

    static bool ConfirmUpdate();  // restarts the application
    static void LoadFileIndex(bool silent, bool needCache);
    static void EnableBackgroundDownload(bool enable);  // only the platform's downloader can

    static void EndAll();  // stops what these have begun, when the scripts end

    static void Describe(TypeBuilder<VersionInterface>& t);

private:
    static void DescribeSwitches(TypeBuilder<VersionInterface>& t);
    static void DescribePacks(TypeBuilder<VersionInterface>& t);
    static void DescribeFiles(TypeBuilder<VersionInterface>& t);
};

}
