#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Draxen::Update
{

/// The groups of resources that the client itself knows.
struct ResType {
    static constexpr char BASE_RES[] = "base", BASE_1[] = "base_1";
    static constexpr char EXT_RES_PREFIX[] = "ext", EXT_0[] = "ext_0", EXT_1[] = "ext_1";
    static constexpr char EXT_2[] = "ext_2";           // data, which the data-patch filter skips
    static constexpr char UPDATE_RES_DZ[] = "update";  // the package that receives patched files
    static constexpr char PATCH[] = "patch", LANGUAGE[] = "language";
    static constexpr char BIN_PATCH[] = "bin", COMPRESS_BIN_PATCH[] = "cbin";  // the application's own files

    static inline std::vector<std::pair<std::string, std::string>> LANGUAGE_BASE_RES;  // locales and their language packs

    static bool IsBinary(std::string_view resType) { return resType == BIN_PATCH || resType == COMPRESS_BIN_PATCH; }
};

/// A part of a package as it is, or an archive to unpack.
struct FileType {
    static constexpr char DZ_FILE[] = "dz", ZIP_FILE[] = "zip", BZIP_FILE[] = "bzip";
};

/// All resources, or the reduced set.
struct ResCategory {
    static constexpr char None[] = "none", Main[] = "main", Lite[] = "lite";
};

/// The flow whose progress the launcher shows.
enum class ResFlowState {
    None,
    Downloading,
    Checking,
    Applying,
    Deploying,
    RepairCheck,
    ProcessNextPatch,
    ProcessOldPatch,
    ResPreDownloadUnzip,
    ResPreDownloadDeploy,
    ExtractBinaryPatch,
    Defragment,
    ResOp,
    DzRepair,
};

/// Scripts know these by number.
enum class DzErrorCode {
    Ok,
    SpaceNotEnough,
    ErrorSize,
    ErrorMD5,
    NetworkLost,
    StopDownload,
    DisableDownload,        // the player has declined the download
    DisableCellarDownload,  // or the use of mobile data
    UnknownDownloadError,
    ApplyDzPatchError,
    ApplyZipPatchError,
    UnzipError,
    MoveFileError,
    LocalFileIndexNotFound,
    InvalidRemoteVersion,
    PackageResIndexError,
    InvalidResType,
    BuiltinResPack,
};

enum class ResTypeValidState { Error, Valid, Invalid };

/// What scripts are told when they ask for an install, and while it runs.
enum class StartInstallResult {
    Success,  // it has started
    AlreadyExists,
    ResPackNotExists,
    InvalidResType,
    RefreshResPackListError,
    ResPackDownloadError,
    ResPackMD5CheckError,
    ResPackDeployError,
    RefreshPatchListError,
    PatchDownloadError,
    PatchMD5CheckError,
    PatchApplyError,
    ResPackNotInstalled,
    ResPackHasNoUpdate,
    ResPackListAlreadyExists,
    PatchListAlreadyExists,
    InstallStop,
    ResPackRegisterError,
    NextPatchDownloaded,
    RefreshNextPatchListError,
    NextPatchDownloadError,
    NextResPackListAlreadyExists,

    StartDownloadResPack = 1000,
    FinishDownloadResPack,
    StartCheckResPackMD5,
    FinishCheckResPackMD5,
    StartDeployResPack,
    FinishDeployResPack,
    StartDownloadPatch,
    FinishDownloadPatch,
    StartDownloadNextPatch,
    FinishDownloadNextPatch,
};

/// The figures of an install that scripts may ask for: bytes, bytes a second, seconds.
enum class UpdatePropEnum : int {
    ResPackDownloadTotalSize,
    ResPackCurrentDownloadSize,
    ResPackCurrentDownloadSpeed,
    ResPackMD5CheckTotalSize,
    ResPackMD5CheckCurrentSize,
    ResPackDeployTotalSize,
    ResPackCurrentDeploySize,
    PatchDownloadTotalSize = 10,
    PatchCurrentDownloadSize,
    PatchCurrentDownloadSpeed,
    PatchMD5CheckTotalSize,
    PatchMD5CheckCurrentSize,
    PatchApplyTotalSize,
    PatchCurrentApplySize,
    ResPackCurrentDownloadRemainTime,
    PatchCurrentDownloadRemainTime,
    ResPackRemainDownloadTotalSize,
    NextPatchDownloadTotalSize,
    NextPatchCurrentDownloadSize,
    NextPatchCurrentDownloadSpeed,
};

}
