#pragma once

#include "core/names.h"
#include "host/object/no_case.h"
#include "host/scene/routine.h"
#include "update/index/md5_index.h"

#include <string>
#include <string_view>
#include <vector>

namespace Draxen::Update
{

/// Where packages lie, and what to do when they are broken.
class DzUtil
{
public:
    static std::string GetDzPrefix(std::string_view resType);
    static std::string GetDzRootPath(std::string_view resType);
    static std::string GetDzBasePath(std::string_view resType);                               // a part's number and ".dz" follow
    static std::string GetResTypeIndexPath(std::string_view resType, std::string_view name);  // "file_index" or "file_list"
    static std::string GetLoosePatchPath(std::string_view path);
    static std::string FormatLocalResPackFileName(std::string_view resType, int index, std::string_view fileType);
    static bool IsDzRes(std::string_view path);            // it belongs into a package; other files lie loose
    static bool IsPathBelowFolder(std::string_view path);  // neither outside its folder nor the folder itself
    static bool IsPlainName(std::string_view name);        // the same, and without a folder of its own

    // ---- the server's files; those of lists throw without a configuration
    static std::string FormatResListFileUrl();
    static std::string FormatPatchListFileUrl();
    static std::string FormatResPreDownloadManifestUrl();
    static std::string FormatResIndexFileUrl(std::string_view version, int32_t timestamp, bool v3);
    static std::string FormatBinaryResIndexFileUrl(std::string_view version, int32_t timestamp);
    static std::string FormatPatchDataFileUrl(std::string_view version, int32_t index, int32_t timestamp);
    static std::string FormatPatchDataFileName(std::string_view version, int32_t index, int32_t timestamp);
    static std::string FormatResPackFileName(std::string_view version, std::string_view resType, int32_t index, int32_t timestamp,
                                             std::string_view fileType);
    static std::string FormatDynamicPatchFileName(const std::string& bundleName, int32_t timestamp);
    static std::string GetPatchUrl(std::string_view fileName);

    // ---- the category of resources
    static inline std::string CurrentResCategory;  // empty until it is first read
    static const std::string& GetResCategory();
    static bool IsResCategorySelected();
    static bool IsLiteVersion();
    static void SetResCategory(std::string category);
    static void ForgetResCategory();  // as if none had ever been chosen
    static void ForceSwitchResCategory() { StartRepairClient(true); }

    // ---- packages
    static int CheckResTypeDzVersion(std::string_view resType);
    static bool AssertUpdateDzId();                                          // logs when the update package isn't mounted
    static NoCaseMap<std::string> ReadDzIndex(int id);                       // each file's MD5, by the MD5 of its lower-case path
    static std::vector<std::string> ReadFileList(std::string_view resType);  // its files that lie in "res", not in a package
    static void DropFilesMissingFromPack(int id, std::string_view resType, Md5ByPath& sums);  // or there with another sum
    static bool IsPatchFileExists(const std::string& path);
    static void RemovePatchFile(const std::string& path, bool dzOnly);
    static void RemoveInstalledFile(const std::string& path);  // a pack's loose one

    static inline bool IsStreamingAssetsV1 = false;  // the application has the old layout, with a file index
    static void CheckStreamingAssetsV1();

    // ---- boxes and repairs
    static bool CheckNetwork();  // true on mobile data
    static bool HasDiskSpaceFor(int64_t downloadSize);

    // These set the pack manager's routine state to `Break` when the download can't go on.
    static Routine RequestConfirmNetwork();
    static Routine RequestConfirmDownload(int64_t totalDownloadSize, int reward, std::string confirmContent);
    static Routine CheckDiskFreeSpace(int64_t totalDownloadSize);
    static std::string FormatCombineUpdateSize(int64_t baseSize, int64_t patchSize, int64_t ext0Size, int64_t langPackSize);

    static Routine ShowWaitMessage(std::string message);  // until the player has answered
    static Routine ShowForceRepair();                     // the game ends; its next start begins with a repair
    static Routine QuitForRepair();                       // the same, without a line in the log
    static void StartRepairClient(bool full);             // notes that repair

    // For platforms on which several clients can run.
    static int GetAppInstanceCount() { return 1; }
    static Routine ConfirmSlaveInstanceType(int instanceCount);
    static Routine ConfirmCloseAppInstance();
    static Routine ConfirmUpdateMutex();

    /// Deletes what updates have written. Without `fullClear` the patched files are kept aside, for the next update to take back.
    static Routine ClearLocalDzFiles(bool fullClear, bool needUnload);
    static Routine BackupPatchRes();
    static inline int backupPercentage = 0;

    static void CleanupUnzipCache(const std::string& targetDir);

    // ---- patches to the application itself (dz_util_binary.cpp); the engine's start-up loads them from "bin_patch"
    static constexpr char BinaryFormatV2[] = "2";

    static void DeleteBinaryPatch();
    static void ClearBinaryPatch();                  // and records that there is none
    static void UpdateAndroidPatchInfo(bool clear);  // ties the patch to the installed build, or to none
    static void ClearAndroidPatchInfo() { UpdateAndroidPatchInfo(true); }
    static bool IsAndroidPatchInfoValid();  // the patch that the engine took at this start is of the installed build
    static bool IsBinaryPatchCleared();     // as by a repair in this start
    static bool CopyIL2CPPManaged();
    static Routine QuitWithoutManagedData();  // after that copy has failed
    static void ClearAndroidIl2cppLoadSession();
    static std::string ReadAndroidBinaryFormatVersion();
    static void WriteAndroidBinaryFormatVersion(std::string_view version);
    static void SetOverwriteInstallFlag(bool active) { overwriteInstall = active; }
    static bool IsOverwriteInstall() { return overwriteInstall; }  // this build was installed over another one
    static Routine CheckAndroidBinaryUpdate();                     // offers the restart

    // ---- the native library that applies a difference to a folder of packages; these throw where it is missing
    enum PatchErrorCode {
        SUCCESS,
        ERROR,
        INVALID_ARGS,
        OPEN_FILE,
        READ_SECTION_ERROR,
        PROCESS_SECION_ERROR,
        READ_HEADER,
        MAGIC_CODE,
        VERSION,
        BZ_ERROR,
        SECTION_FLAG,
        OPEN_LOCAL_FILE_READ,
        OPEN_LOCAL_FILE_WRITE,
        APPLY_PATCH_SECTION,
    };
    using ProgressCallBack = void (*)(float progress);

    static void RegisterProgressCallBack(ProgressCallBack callback);
    static int ApplyPatch(const std::string& dzDir, const std::string& patchFilePath, const std::string& version);
    static int ApplyPatchEx(const std::string& dzDir, const std::string& patchFilePath, const std::string& version,
                            const std::string& targetDzPrefix);

private:
    static inline bool overwriteInstall = false;
};

}
