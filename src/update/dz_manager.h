#pragma once

#include "core/singleton.h"
#include "host/object/callback.h"
#include "host/scene/routine.h"
#include "update/download/download_task.h"
#include "update/dz_types.h"
#include "update/index/md5_index.h"
#include "update/packs/res_list_info.h"
#include "update/patches/patch_list_info.h"
#include "update/patches/res_index.h"
#include "update/update_routine_state.h"

#include <atomic>
#include <map>
#include <optional>
#include <string>

namespace Draxen::InitScene
{
class InitUIView;
class UpdaterModel;
}

namespace Draxen::Request
{
class MD5CheckerRequest;
}

namespace Draxen::Update
{

class DownloadProxyRequest;

/// The door to packs and patches: what is mounted, what the server offers, what each file holds, and the flow that runs.
/// Its routines report failure by `currentRoutineState` and the last error; `silent` ones show no box.
class DzManager : public Utility::TSingleton<DzManager>, public DownloadStopHandler
{
public:
    static constexpr int64_t SIZE_PER_DZ = 104857600;  // of one part of a package

    // In the writable folder.
    static constexpr char DOWNLOAD_DIR[] = "temp";
    static constexpr char PATCH_DIR[] = "patch";  // checked packs that wait to be deployed
    static constexpr char LOCAL_RES_DIR[] = "res";
    static constexpr char LOCAL_PATCH_RES_DIR[] = "patch_res", LOCAL_PATCH_RES_OLD_DIR[] = "patch_res_old";
    static constexpr char LOCAL_BIN_PATCH_DIR[] = "bin_patch";
    static constexpr char LOCAL_DZ_DZ_LIST_FILE_NAME[] = "local_dz_list.json";
    static constexpr char HOTFIX_EXT[] = ".new";

    // ---- state and progress (dz_manager.cpp)
    enum class ActionType { None = 0, Check = 1, Defragment = 2, Repair = 3, ResOp = 101 };

    ResFlowState FlowState = ResFlowState::None;
    UpdateRoutineState currentRoutineState = UpdateRoutineState::Continue;
    ActionType CurrentActionType = ActionType::None;
    bool IsStopFlagActive = false;
    bool IsCarrierDownloadEnable = false;
    bool SilentMode = false;
    bool HasConfirmResPatch = false;   // the player has agreed to the download
    bool AllResPackInstalled = false;  // a bundle that is missing then is an error

    // Bytes, or entries for the actions of the packed file system.
    int64_t totalDownloadSize = 0;
    std::atomic<int64_t> currentDownloadSize = 0;  // during a download, of the finished files
    int64_t deployThreadTotalDeploySize = 0, deployThreadCurrentDeploySize = 0;
    int preDownloadResPackProcessIndex = 0, preDownloadResPackCount = 0;
    float preDownloadResPackPartProgress = 1;
    Held<DownloadProxyRequest> currentReq;

    DzManager();
    ~DzManager() override;

    void SetLastError(DzErrorCode code) { lastErrorCode = code; }
    DzErrorCode GetLastError() const { return lastErrorCode; }
    void ClearLastError() { lastErrorCode = DzErrorCode::Ok; }
    static DzErrorCode ErrorOf(DownloadResult result);

    void SetStopFlag(bool active) { IsStopFlagActive = active; }
    bool NeedStop() override { return IsStopFlagActive; }
    void SetCarrierDownloadEnable(bool enable) { IsCarrierDownloadEnable = enable; }
    void SetSilentMode(bool silent) { SilentMode = silent; }
    void SetDownloadSpeed(std::string_view resType, int speedType);
    int GetDownloadSpeed(std::string_view resType) const;

    void RegisterUI(InitScene::InitUIView* view);  // the launcher, which shows what goes on
    void UnRegisterUI();
    void OnUpdateUI(InitScene::UpdaterModel& model) const;

    void OnGetStoragePermission(bool granted) {}  // TODO(update): end the wait for the permission
    void ClearFuncResMissingGuard() {}            // TODO(update/packs): report missing packages once more

    // ---- mounting (dz_manager_mounting.cpp); the package mounted last wins
    bool UpdateDzError = false;  // the client needs a repair
    bool IsDzReady = false;
    int UpdateDzId = -1;  // the package of the updates, -1 while it isn't mounted

    void InitDZ(bool force);  // everything that the game reads; with `force` from the start
    void LoadRWFileSystem();  // only what the update writes to
    void LoadBuiltinFileSystem();
    void AddDz(const std::string& resType);         // one that was installed during play
    int AddFileSystem(const std::string& resType);  // `FS_PKG_V1` for a package without an id, and for none
    int AddFileSystemUpdate();
    bool RemoveFileSystem(int id);
    void UnloadAllDzs();

    static std::optional<PackFiles> LoadLocalDzList();
    static bool SaveLocalDzList(PackFiles items, bool reset);
    static void RemoveLocalDzListItem(std::string_view resType);
    static bool CheckLocalDzSize();  // the listed parts of version-1 packages are there

    Routine CopyBuiltinFilesFromAppToSandbox();
    Routine CopyBuiltinFilesFromAppToSandbox(std::string resType);

    enum class HotfixState { None = 1, Dz = 2, Patch = 3 };  // where a hot fix was put: the update package, or a loose file
    /// Moves a downloaded hot fix of the bundle into place, when one is waiting.
    HotfixState TryUseHotfix(std::string_view assetBundleName, const std::string& patchBundlePath);
    void ClearHotfix();

    // ---- single files (dz_manager_download.cpp)
    /// Is told `Continue` when the file has arrived, which it may reject by false, and `Break` when the download is given up.
    using DownloadFileCallback = Callback<bool(UpdateRoutineState)>;
    /// Fetches a list or an index. After three attempts the player retries or quits, unless it is silent.
    Routine DownloadFile(DownloadType type, std::string url, std::string filePath, std::string md5, int32_t size, bool silent,
                         std::string errorTips, DownloadFileCallback callback);

    // ---- the server's lists, and versions (dz_manager_lists.cpp)
    using ResTypes = std::vector<std::string>;  // each once, in the list's order

    std::optional<ResListInfo> CurrentResPackListInfo;
    std::optional<ResVersionItem> CurrentResPackVersionItem;  // packs stay on it while the server lists it
    std::optional<ResVersionItem> LatestResPackVersionItem;
    std::map<std::string, std::string, std::less<>> ResTypeMapping;
    std::optional<PatchListInfo> CurrentPatchListInfo, NextPatchListInfo;
    bool dataPatchFilterEnable = false;

    Routine TryRefreshResPackListAsync(bool silent);
    const std::vector<ResVersionItem>& GetResPackVersionList() const;  // of the current category
    bool FindCurrentResVersionItem();
    bool RefreshResPackVersionInfo();
    std::string GetCachedResTypeVersion();
    void SaveResTypeVersion(const std::string& version);

    std::optional<ResTypes> GetValidResTypes(bool includeBuiltin);
    std::optional<ResTypes> GetVersionValidResTypes(std::string_view version, bool includeBuiltin) const;
    static ResTypes GetResPackVersionResTypes(const ResVersionItem& item);
    ResTypeValidState IsResTypeValid(std::string_view resType) const;
    bool IsResCategoryValid(std::string_view category) const;
    int64_t GetResPackSize(std::string_view category) const;
    static int64_t GetTotalSize(const PackFiles& files);

    void FilterDataPatch(std::string_view resType);
    std::string CheckResUpdate(std::string_view resType, std::string_view version);  // the first outdated type, or empty
    void UpdateResTypeVersionToLatest(std::string_view targetResType);               // empty for all
    ResTypes GenerateResTypeMapping() const;
    void TryUpgradeResVersions();

    // ---- what each file holds on this device (dz_manager_file_index.cpp)
    using PendingSums = OrderedMap<std::string, std::string>;

    static constexpr int MinFlushFileCount = 200;  // a download commits after as many files, or bytes
    static constexpr int64_t MinFlushFileSize = 10485760;

    bool FileIndexLoaded() const { return fileIndex->isLoaded; }
    Routine InitLocalFileIndex(bool silent);  // from the indexes of the built-in types
    Routine LoadLocalFileIndex(bool silent, bool needCache);
    void UpdateFileIndex(const std::string& path, const std::string& md5, bool flush);  // `flush` is for the database
    void UpdateMultiFileIndex(const Md5ByPath& sums);
    bool FlushFileIndex();  // returns whether it is stored
    void UpdateFileIndexWhenUpdateConfigRecv();
    void ClearFileIndexCache() { fileIndex->Clear(); }
    void ReleaseIndex();
    static void ClearLocalIndex();  // the local copies of the server's indexes

    std::optional<std::string> GetFileMd5ByFilePath(const std::string& path) const;
    int GetFileIndexCount();
    Md5ByPath GetAllFileIndex();
    static bool CheckFileIndexValid();
    static bool CheckFileIndexExist();
    void CheckSqliteDataCorrect() const;

    bool FlushToUpdatedFileIndexToDB();
    Routine FlushToUpdateFileIndexToDBFrameByFrame();

    // ---- what the packs hold (dz_manager_pack_index.cpp)
    const Held<Md5Index> resTypeFileIndex = Make<Md5Index>();  // of the type that was loaded last
    const Held<Md5Index> resPackFileIndex = Make<Md5Index>();  // of the built-in types and of version-1 packs

    Routine LoadResTypeFileIndex(std::string resType);
    Routine LoadLocalResPackFileIndex(bool silent);
    bool FlushResPackFileIndex();  // returns whether it is stored
    Routine TryInitResPackFileIndex();
    Routine TryReGenerateResPackFileIndex();
    Routine UpdateResTypeFileIndex(std::string resType, bool silent);  // records an installed type's files
    Routine ClearResPackFileIndex(std::string resType);                // forgets those of an uninstalled one
    static void ClearResPackFileRes(std::string_view resType);         // deletes its loose files

    // ---- the server's indexes (dz_manager_res_index.cpp); `nextPatch` means the version announced for a later start
    bool EnableCompressBinary = true;

    /// Works out what is to be downloaded, for one type or, when it is empty, for all installed ones.
    Routine RefreshResIndex(bool nextPatch, std::string resType, bool silent);
    Routine TryRefreshPatchListAsync(bool nextPatch, bool silent, bool force);
    Routine LoadPackageResIndex(bool nextPatch, bool silent);
    Routine LoadPatchResIndex(bool nextPatch, bool silent);
    void CombineResIndex(const std::string& resType);
    Routine DiffResIndex(bool nextPatch);

    static const std::vector<VersionItem>& GetPatchVersionList(const PatchListInfo& list);  // of the current category
    const VersionItem* GetPatchVersionItem(bool nextPatch, std::string_view version) const;
    int32_t GetPatchVersionTimestamp(bool nextPatch, std::string_view version) const;
    int64_t GetPatchResIndexTotalSize() const;                              // of the built-in types
    bool IsInResBlackList(const std::string& path) const { return false; }  // TODO(update/packs): ask the black list

    // ---- what a patch downloads (dz_manager_patch_tasks.cpp)
    void GenerateMixedCombineDownloadTasks(bool nextPatch);  // chooses between ranges and whole data files
    const PatchDataInfo* GetPatchDataInfo(bool nextPatch, std::string_view version, int32_t index) const;
    int64_t GetPatchDownloadSize(std::string_view resType) const;
    int64_t GetValidPatchDownloadSize() const;  // by ranges, without the application's files
    int32_t GetPatchReward() const;
    std::string GetPatchUpdateConfirmContent(int64_t& totalSize) const;

    // ---- downloading and applying it (dz_manager_patch_download.cpp, dz_manager_patch_commit.cpp)
    Routine DoResPatch(bool nextPatch, std::string resType, bool silent);  // after `RefreshResIndex`
    int GenerateUnusedFileCount();
    Routine RemoveUnusedFiles();
    Routine DoResOp();  // may leave only some of the packages mounted
    void OnQuit();      // keeps what an unfinished download has got

protected:
    void OnCreateInstance() override;

private:
    bool IsBroken() const { return currentRoutineState == UpdateRoutineState::Break; }
    void Fail(DzErrorCode code);
    Routine FailLocalIndex(bool silent, std::string errorText);

    void InitExtResPackDZ(std::string_view targetResType);
    bool TakeIntoUpdatePackage(const std::string& path, const std::string& source);

    bool OnResListDownloaded(UpdateRoutineState state);
    bool HasResPackVersions(const char* caller) const;
    const ResVersionItem* FindResVersionItem(std::string_view version) const;
    ResTypeVersionCache& VersionCache();
    bool IsFilteredOut(std::string_view resType) const { return dataPatchFilterEnable && resType == ResType::EXT_2; }

    void LoadFileIndexFromDB();
    bool WriteFileIndexToDB() const;
    void UpdateFileIndexWhenIndexLoadedFromFile(bool needCache);
    std::vector<PendingSums> SplitToUpdateFileIndex();
    void KeepFilesOfPack(const std::string& resType, Md5ByPath& sums);
    void PostInstallResPack(const std::string& resType) {}  // TODO(update/packs): record the type's version and files

    void RemoveFromFileIndex(const std::vector<std::string>& paths);

    Routine DownloadListFile(std::string url, std::string filePath, std::string md5, int32_t size, bool silent,
                             Callback<bool()> accept);
    Routine GetRemotePatchBaseVersion(bool nextPatch, bool silent);
    Routine FailRemoteIndex(bool silent, DzErrorCode code);

    Routine GenerateDownloadTask(bool nextPatch, ResIndexes items);
    void AddTasksOfDataFile(bool nextPatch, const ResIndexes& files);
    std::string DataFileName(bool nextPatch, const ResIndex& entry) const;
    DownloadTasks ResourceTasks() const;

    Routine DownloadPatch(bool nextPatch, std::string targetResType, bool silent);
    Routine ConfirmPatch();
    Routine AllowCarrier();
    Routine DownloadBinaryPatch(bool nextPatch, bool silent);
    Routine DownloadResTypePatch(bool nextPatch, DownloadTasks tasks, bool updateIndex, bool silent);
    Routine DownloadRound(bool nextPatch, bool updateIndex);
    void TakeFinishedTasks(bool nextPatch);
    Routine OfferRetry(DownloadResult result, bool silent);

    void OnDownloadTaskFinish(bool nextPatch, Held<DownloadTask> finishedTask);  // null forces the commit
    void CommitTasks(const DownloadTasks& tasks);
    bool FlushPatchedFiles();
    void MarkUpToDate(std::string_view resType);  // only once the packages and the file index are stored
    Routine ProcessResOpDelete(std::vector<std::string> paths);
    Routine ProcessResOpDuplicate(std::vector<std::string> paths);

    static inline DzErrorCode lastErrorCode = DzErrorCode::Ok;

    Ref<InitScene::InitUIView> initUI;
    Held<Request::MD5CheckerRequest> md5Checker;
    std::map<std::string, int, std::less<>> speedConfig;
    std::map<std::string, int, std::less<>> addedDz;  // package ids by resource type
    std::optional<ResTypeVersionCache> resTypeVersionCache;

    const Held<Md5Index> fileIndex = Make<Md5Index>();
    PendingSums toUpdateFileIndex;  // not yet in the database
    bool IsInFlushingFileIndexToDB = false;

    const Held<ResIndexTable> packageResIndex = Make<ResIndexTable>();  // all files of the base version
    const Held<ResIndexTable> patchResIndex = Make<ResIndexTable>();    // what has changed since
    const Held<ResIndexTable> combineResIndex = Make<ResIndexTable>();
    std::optional<VersionItem> remotePatchBaseVersionItem;
    std::vector<ResOpItem> resOpItems;
    std::string resOpsWaitFor;  // the next version, when they came with its index
    std::vector<std::string> filesToDelete;

    OrderedMap<std::string, ResIndexes, NoCase, NoCase> downloadTasks;  // by resource type
    DownloadTasks mixedCombineTasks;
    int64_t nextPatchDownloadFinishedSize = 0, binaryTaskSize = 0;

    // Of the running patch download.
    DownloadTasks pendingTasks;
    DownloadNetwork patchNetwork = DownloadNetwork::EnableWifi;
    DownloadResult roundResult = DownloadResult::None;
    int flushCounter = 0;
    int64_t flushSize = 0;
    bool hasCommitFailed = false;
};

}
