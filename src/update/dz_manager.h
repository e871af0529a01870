#pragma once

#include "app/const/files.h"
#include "core/singleton.h"
#include "host/object/callback.h"
#include "host/scene/routine.h"
#include "update/download/download_task.h"
#include "update/dz_types.h"
#include "update/index/md5_index.h"
#include "update/launcher/updater_model.h"
#include "update/packs/mark_set.h"
#include "update/packs/res_list_info.h"
#include "update/patches/patch_list_info.h"
#include "update/patches/res_index.h"
#include "update/update_routine_state.h"

#include <map>
#include <optional>
#include <set>
#include <string>

namespace Draxen::InitScene
{
class InitUIView;
}

namespace Draxen::Const::GameConst
{
enum class FuncType;
}

namespace Draxen::Load
{
struct SimpleRequestEnumeratorWithTimeout;
}

namespace Draxen::Request
{
class MD5CheckerRequest;
}

namespace Draxen::Update
{

class DownloadProxyRequest;
class PackWorker;
struct PreDownloadPlan;
struct RepairCheckResult;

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
    static constexpr char ASSETS_EXTRA_DIR[] = "AssetsExtra/";  // indexes put it before the paths of loose files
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
    bool SilentMode = false;                                      // patches show no box
    bool HasConfirmResPatch = false;                              // the player has agreed to a download in this process
    bool AllResPackInstalled = false;                             // a bundle that is missing then is an error
    bool ForceResUpdate = false, ForceRemoveUnusedFiles = false;  // what repairs and uninstalls ask of the next update

    // Bytes, or entries for the actions of the packed file system.
    int64_t totalDownloadSize = 0;    // of a pack only the files that were missing when its download began
    int64_t currentDownloadSize = 0;  // during a download, of the finished files
    int64_t deployThreadTotalDeploySize = 0, deployThreadCurrentDeploySize = 0;
    int preDownloadResPackProcessIndex = 0, preDownloadResPackCount = 0;
    float preDownloadResPackPartProgress = 1;
    Held<DownloadProxyRequest> currentReq;  // after a failure the last one, whose figures are still shown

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

    void ShowStage(InitScene::UpdaterStage stage) const;
    void ShowStep(InitScene::UpdaterModel::UPDATE_STATE state) const;  // in the launcher's download panel
    int64_t GetSizeProp(UpdatePropEnum prop, std::string_view resType) const;

    bool IsBroken() const { return currentRoutineState == UpdateRoutineState::Break; }
    void Fail(DzErrorCode code);
    void AbandonFlow();                // after an exception has ended it
    Routine RunGuarded(Routine step);  // an exception in it counts as its failure

    static void Log(const std::string& filePath, std::string_view text);  // appends a line

    // ---- mounting (dz_manager_mounting.cpp); the package mounted last wins
    bool UpdateDzError = false;  // the client needs a repair
    bool IsDzReady = false;
    int UpdateDzId = -1;  // the package of the updates, -1 while it isn't mounted

    static bool IsMaster() { return true; }  // a phone runs one client, and that may write to the packages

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
    static bool RemoveLocalDzListItem(std::string_view resType);  // false when the list can't be saved
    static bool CheckLocalDzSize();                               // the listed parts of version-1 packages are there

    Routine CopyBuiltinFilesFromAppToSandbox();
    Routine CopyBuiltinFilesFromAppToSandbox(std::string resType);

    enum class HotfixState { None = 1, Dz = 2, Patch = 3 };  // where a hot fix was put: the update package, or a loose file
    /// Moves a downloaded hot fix of the bundle into place, when one is waiting.
    HotfixState TryUseHotfix(std::string_view assetBundleName, const std::string& patchBundlePath);
    void ClearHotfix();

    // ---- single files (download/dz_manager_download.cpp)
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
    std::string CheckResUpdate(std::string_view resType, std::string_view version) const;  // the first outdated type, or empty
    void UpdateResTypeVersionToLatest(std::string_view targetResType);  // empty for all; `Break` when they can't be saved
    ResTypes GenerateResTypeMapping() const;
    void TryUpgradeResVersions();

    // ---- what each file holds on this device (index/dz_manager_file_index.cpp)
    using PendingSums = OrderedMap<std::string, std::string>;

    static constexpr int MinFlushFileCount = 200;  // a download commits after as many files, or bytes
    static constexpr int64_t MinFlushFileSize = 10485760;

    bool FileIndexLoaded() const { return fileIndex->isLoaded; }
    Routine InitLocalFileIndex(bool silent);  // from the indexes of the built-in types
    Routine LoadLocalFileIndex(bool silent, bool needCache);
    void UpdateFileIndex(const SharedText& path, const SharedText& md5, bool flush);  // `flush` is for the database
    void UpdateMultiFileIndex(const Md5ByPath& sums);
    bool FlushFileIndex();  // returns whether it is stored
    void UpdateFileIndexWhenUpdateConfigRecv();
    void ClearFileIndexCache() { fileIndex->Clear(); }
    void ReleaseIndex();
    void ForgetLocalRecords();      // after their files were deleted
    static void ClearLocalIndex();  // the local copies of the server's indexes

    std::optional<SharedText> GetFileMd5ByFilePath(const SharedText& path) const;
    int GetFileIndexCount();
    Md5ByPath GetAllFileIndex();
    static bool CheckFileIndexValid();
    static bool CheckFileIndexExist();
    void CheckSqliteDataCorrect() const;

    bool FlushToUpdatedFileIndexToDB();
    Routine FlushToUpdateFileIndexToDBFrameByFrame();

    // ---- what the packs hold (index/dz_manager_pack_index.cpp)
    const Held<Md5Index> resTypeFileIndex = Make<Md5Index>();  // of the type that was loaded last
    const Held<Md5Index> resPackFileIndex = Make<Md5Index>();  // of the built-in types and of version-1 packs

    Routine LoadResTypeFileIndex(std::string resType);
    Routine LoadLocalResPackFileIndex(bool silent);
    bool FlushResPackFileIndex();  // returns whether it is stored
    Routine TryInitResPackFileIndex();
    Routine TryReGenerateResPackFileIndex();
    Routine UpdateResTypeFileIndex(std::string resType, bool silent);  // records an installed type's files
    Routine ClearResPackFileIndex(std::string resType);                // forgets those of an uninstalled one
    void ClearResPackFileRes(std::string_view resType) const;          // then deletes its loose files, but not another pack's

    // ---- the server's indexes (patches/dz_manager_res_index.cpp); `nextPatch` means the version announced for a later start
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
    int64_t GetPatchResIndexTotalSize() const;  // of the built-in types

    // ---- what a patch downloads (patches/dz_manager_patch_tasks.cpp)
    void GenerateMixedCombineDownloadTasks(bool nextPatch);  // chooses between ranges and whole data files
    const PatchDataInfo* GetPatchDataInfo(bool nextPatch, std::string_view version, int32_t index) const;
    int64_t GetPatchDownloadSize(std::string_view resType) const;
    int64_t GetValidPatchDownloadSize() const;  // by ranges, without the application's files
    int32_t GetPatchReward() const;
    std::string GetPatchUpdateConfirmContent(int64_t& totalSize) const;

    // ---- downloading and applying it (patches/dz_manager_patch_download.cpp, dz_manager_patch_commit.cpp)
    Routine DoResPatch(bool nextPatch, std::string resType, bool silent);  // after `RefreshResIndex`
    int GenerateUnusedFileCount();
    Routine RemoveUnusedFiles();
    Routine DoResOp();  // may leave only some of the packages mounted
    void OnQuit();      // keeps what an unfinished download has got

    // ---- patches that are already on the device (patches/dz_manager_patch_reuse.cpp)
    static bool IsNextPatchDownload();  // the announced version has been fetched
    static bool HasNextPatch();         // such a fetch was begun
    static void SaveNextPatchVersion(bool start);
    static void ClearNextPatch();  // unless it is of the remote or the announced version
    static void ClearDownloads();  // once a whole update is through
    Routine StartRefreshNextPatchList();
    Routine StartDownloadNextPatch();
    static bool HasOldPatch();         // files put aside by a repair, or by the server's operations for a later one
    static void MarkOldPatch();        // as put aside by a repair
    static bool IsOldPatchOfRepair();  // so the next whole update removes it
    static void RemoveOldPatch();

    // After `RefreshResIndex`: these strike what they find intact from the download.
    Routine ProcessNextPatch();
    Routine ProcessOldPatch();

    // ---- the application's own files (patches/dz_manager_binary_patch.cpp)
    bool IsAndroidBinaryUpdated = false;  // in this process, which therefore has to end

    Routine InitBinaryFileIndex();
    Routine TryUpgradeAndroidBinaryFormat();
    Routine LoadBinaryResIndex(bool silent, std::string target);
    Routine ExtractBinaryPatch(ResIndexes items);
    bool DeployBinaryPatch(const ResIndexes& items);  // all of them or none

    // ---- a pack's way from the server over "temp" and "patch" to its place (packs/dz_manager_pack_download.cpp)
    /// `excludeFinish` leaves out the checked files, and `excludeDownload` then also those that wait for their check.
    PackFiles GetAllDownloadResPackFiles(std::string_view resType, bool excludeFinish, bool excludeDownload) const;
    PackFiles GetDownloadFinishResPackFiles(std::string_view resType) const;
    PackFiles GetDeployResPackFiles(std::string_view resType) const;
    int64_t GetMissingPackSize(std::string_view resType) const;  // still to download; 0 for an installed type

    void TryRestoreResPackFilesAsync(std::string_view resType);  // takes deployed parts back to "temp", to be checked again
    Routine TryDownloadResPackFilesAsync(std::string resType, bool silent, bool downloadConfirm);
    Routine TryCheckResPackFilesAsync(std::string resType);
    Routine DeployResPackFiles(std::string resType);

    // ---- installing (packs/dz_manager_pack_install.cpp)
    static bool IsResPackExists(std::string_view resType);
    bool CanInstallResPack(std::string_view resType) const { return IsResTypeValid(resType) == ResTypeValidState::Valid; }
    void SetResPackAllInstalled(bool installed) { AllResPackInstalled = installed; }

    // In play. The scripts hear of each step.
    Routine StartInstallResPack(std::string resType);
    Routine StartInstallPatch(std::string resType);
    static void ReportInstall(std::string_view resType, StartInstallResult code);

    // In the launcher.
    Routine StartInstallResPackForMicro(std::string resType, bool downloadConfirm);
    Routine StartInstallLanguageResPack(ResTypes resTypes, int64_t langPackSize);
    Routine InstallMarkedPacks();

    static bool IsFuncResInstalled(Const::GameConst::FuncType funcType);
    void OnFuncResMissing(Const::GameConst::FuncType funcType);  // tells the scripts, once for each feature
    void ClearFuncResMissingGuard() { funcResMissingGuard.clear(); }

    // ---- uninstalling, which waits for the next start (packs/dz_manager_pack_uninstall.cpp)
    enum class FashionState { Downloaded = 1, Undownloaded, DownloadWait, UninstallWait };

    // What is marked here stays so until the update after the uninstall is through. "update" stands for files that a repair has
    // dropped.
    MarkSet RespackUninstallCache{"uninstall_res_pack.txt"};
    MarkSet RespackInstallCache{GameConst::INSTALL_RES_PACK_FILE_NAME};
    MarkSet FashionUninstallCache{"uninstall_fashion.txt"};           // costume models that the player doesn't want
    MarkSet FashionUninstallSaveCache{"uninstall_fashion_save.txt"};  // and those that are gone

    DzErrorCode UninstallResPack(const std::string& resType);
    DzErrorCode CancelResPackUninstall(const std::string& resType);
    DzErrorCode MarkInstallResPack(const std::string& resType);
    DzErrorCode UninstallFashion(const std::string& modelId);
    DzErrorCode CancelFashionUninstall(const std::string& modelId);
    bool IsResPackUninstalled(std::string_view resType) const { return RespackUninstallCache.Contains(resType); }
    bool IsResPackToUninstall(std::string_view resType) const { return RespackUninstallCache.Contains(resType); }
    bool IsFashionToUninstall(std::string_view modelId) const { return FashionUninstallCache.Contains(modelId); }
    FashionState GetFashionState(std::string_view modelId) const;
    int IsFashionUninstallCacheChanged() const;  // -1 when a model is wanted back, else 1 when one is to go, else 0
    bool IsInResBlackList(std::string_view path) const;

    Routine ProcessResPackUninstall(bool fromRepair);
    void FinishUninstalls();  // once the update has removed and fetched what they left to it

    // ---- keeping packages healthy (packs/dz_manager_pack_repair.cpp)
    Routine DefragmentAsync();
    void Defragment() const;  // the same, within the call
    Routine DoDzRepair(ResTypes resTypes);

    /// Finds out which of the listed packs are still usable, and drops the others from the local records.
    Routine ProcessRepairCheck(Callback<void(const RepairCheckResult&)> callback);

    // ---- packs from an archive in the public download folder (packs/dz_manager_pre_download.cpp). The update doesn't look for
    // one, since it would have to ask every player for access to the phone's files.
    Routine ProcessPreDownloadResPack();  // `Skip` when there is nothing to do
    void OnGetStoragePermission(bool granted);

protected:
    void OnCreateInstance() override;

private:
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
    void TakeLateSums();
    void AddToIndexFile();
    std::vector<PendingSums> SplitToUpdateFileIndex();
    void KeepFilesOfPack(const std::string& resType, Md5ByPath& sums);

    void RemoveFromFileIndex(const std::vector<std::string>& paths);
    Routine AddToResPackFileIndex(ResTypes resTypes, std::string purpose);

    Routine DownloadListFile(std::string url, std::string filePath, std::string md5, int32_t size, bool silent,
                             Callback<bool()> accept);
    Routine GetRemotePatchBaseVersion(bool nextPatch, bool silent);
    Routine FailRemoteIndex(bool silent, DzErrorCode code);

    Routine GenerateDownloadTask(bool nextPatch, ResIndexes items);
    void AddTasksOfDataFile(bool nextPatch, const ResIndexes& files);
    std::string DataFileName(bool nextPatch, const ResIndex& entry) const;
    DownloadTasks ResourceTasks() const;

    void BeginDownload(DownloadType type);
    Routine DownloadPatch(bool nextPatch, std::string targetResType, bool silent);
    Routine ConfirmPatch();
    Routine AllowCarrier();
    Routine DownloadFiles(DownloadTasks tasks, bool nextPatch, bool updateIndex, bool silent);
    Routine DownloadRound(bool nextPatch, bool updateIndex);
    void TakeFinishedTasks(bool nextPatch);
    Routine OfferRetry(bool silent);

    void OnDownloadTaskFinish(bool nextPatch, Held<DownloadTask> finishedTask);  // null forces the commit
    DzErrorCode CommitTasks(const DownloadTasks& tasks);
    bool FlushPatchedFiles();
    void MarkUpToDate(std::string_view resType);  // only once the packages and the file index are stored
    Routine ProcessResOpDelete(std::vector<std::string> paths);
    Routine ProcessResOpDuplicate(std::vector<std::string> paths);

    Routine TakePreFetchedFile(Held<ResIndex> file);
    void TakeLooseFile(const ResIndex& file, const std::string& source);
    void TakeOldFile(const ResIndex& file, int oldUpdateDzId, const NoCaseMap<std::string>& oldIndex);
    Routine StrikeTakenFiles(std::string resType);
    int64_t SizeOfAllTasks() const;

    const char* BinaryResType() const { return EnableCompressBinary ? ResType::COMPRESS_BIN_PATCH : ResType::BIN_PATCH; }
    Routine IndexBinaryFiles(std::string version);
    Routine DownloadBinaryPatch(bool nextPatch, bool silent);

    PackFiles GetListedResPackFiles(std::string_view resType) const;
    Routine ConfirmResPack(std::string resType, bool downloadConfirm);
    Routine AskForCarrier();
    Routine Deploy(Callback<void(std::string)> logError);  // `deployedFiles`
    Routine Follow(Held<PackWorker> worker, Callback<void(std::string)> logError);

    void BeginInstall();
    void BeginPackInstall(const std::string& resType);
    bool GoesOn(std::string_view resType, StartInstallResult failure);
    Routine StartInstallResPackForMicroBuiltin(std::string resType, bool silent);
    Routine StartInstallResPackForMicroExt(std::string resType, bool downloadConfirm);
    void PostInstallResPack(const std::string& resType);

    void GenerateFashionBlackList();
    Routine RemoveResPack(std::string resType);

    Routine FollowAction(int id, Callback<bool()> isDone);
    Routine PostProcessDzRepair(ResTypes lostTypes, std::set<std::string> errorIds);

    Routine SkipProcess(Held<PreDownloadPlan> plan);
    Routine DownloadPreDownloadManifest(Held<PreDownloadPlan> plan);
    Routine ParseManifest(Held<PreDownloadPlan> plan);
    Routine CheckPreDownloadFiles(Held<PreDownloadPlan> plan);
    Routine UnzipPreDownloadFiles(Held<PreDownloadPlan> plan);
    Routine CheckPreDownloadResPackFiles(Held<PreDownloadPlan> plan);
    Routine DeployPreDownloadResPack(Held<PreDownloadPlan> plan);
    Routine BeginPreDownloadStep(InitScene::UpdaterModel::UPDATE_STATE state);

    static inline DzErrorCode lastErrorCode = DzErrorCode::Ok;

    Ref<InitScene::InitUIView> initUI;
    Held<Request::MD5CheckerRequest> md5Checker;
    std::map<std::string, int, std::less<>> speedConfig;
    std::map<std::string, int, std::less<>> addedDz;  // package ids by resource type
    std::optional<ResTypeVersionCache> resTypeVersionCache;

    const Held<Md5Index> fileIndex = Make<Md5Index>();
    PendingSums toUpdateFileIndex;  // not yet in the database, or in an index that isn't loaded
    bool IsInFlushingFileIndexToDB = false;

    Held<ResIndexTable> packageResIndex = Make<ResIndexTable>();      // all files of the base version
    const Held<ResIndexTable> patchResIndex = Make<ResIndexTable>();  // what has changed since
    const Held<ResIndexTable> combineResIndex = Make<ResIndexTable>();
    std::string targetVersion;  // of the refresh that runs; a check may learn of a newer one meanwhile
    std::optional<VersionItem> remotePatchBaseVersionItem;
    std::vector<ResOpItem> resOpItems;
    std::string resOpsWaitFor;  // the next version, when they came with its index
    std::vector<std::string> filesToDelete;

    OrderedMap<std::string, ResIndexes, NoCase, NoCase> downloadTasks;  // by resource type
    DownloadTasks mixedCombineTasks;
    int64_t nextPatchDownloadFinishedSize = 0, binaryTaskSize = 0;

    const Held<ResIndexTable> binaryResIndex = Make<ResIndexTable>();

    PackFiles deployedFiles;                // by the latest deploy
    std::vector<std::string> resBlackList;  // beginnings of paths
    ResTypes resTypeToUninstall;            // by a repair
    std::set<int> funcResMissingGuard;
    int64_t finishedDownloadSize = 0;  // of the packages that an action is through with
    Held<Load::SimpleRequestEnumeratorWithTimeout> permissionRequest;

    /// From the question to the player until all files are there or it is given up. Only one runs at a time.
    struct RunningDownload {
        DownloadType type = DownloadType::Patch;
        int speedType = NormalSpeed;
        DownloadNetwork allowedNetwork = DownloadNetwork::EnableWifi;
        DownloadTasks pendingTasks;
        DownloadResult roundResult = DownloadResult::None;
        int uncommittedFiles = 0;
        int64_t uncommittedSize = 0;
        DzErrorCode commitError = DzErrorCode::Ok;
    };
    RunningDownload download;

    /// For patches that are already on the device.
    struct RunningSearch {
        std::map<std::string, bool> isDataFileIntact;  // by path
        std::set<const ResIndex*> takenFiles;
    };
    RunningSearch search;
};

}
