#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "update/download/download_task.h"
#include "update/patches/patch_list_info.h"

#include <deque>
#include <map>
#include <optional>

namespace DraXen::Http
{
class WebResultBase;
}

namespace Draxen::Request
{
class WebFileRequest;
}

namespace Draxen::Manager
{

/// Downloads single files that are wanted during play, a few at a time, and checks their size and MD5.
class DynamicDownloadPatchManager : public DZ::Core::BaseManager
{
public:
    using DownloadTask = Update::DownloadTask;
    /// Is given the address, the path, and the MD5 after a success or the name of the error after a failure.
    using Action = DownloadTask::Action;

    static constexpr int maxRetryTimes = 3;

    Update::DownloadState CurrentState = Update::DownloadState::None;
    Update::DownloadResult resultCode = Update::DownloadResult::None;  // of the request that ended last
    bool IsComplete = false;                                           // stopped for good

    DynamicDownloadPatchManager();
    ~DynamicDownloadPatchManager() override;

    std::vector<const Type*> GetDeps() override;
    void Init() override;
    void Destroy() override;
    void CommonUpdate() override;

    // ---- the server's list of bundles
    void TryRefreshPatchList(bool reDownload) { DownloadDynamicPatchListInfo(reDownload); }
    void DownloadDynamicPatchListInfo(bool reDownload);
    static std::string PatchListFileName();
    static std::optional<std::string> FormatPatchListFileUrl();  // none without a configuration
    static std::string GetBranchName() { return "hmt"; }
    static std::string GetPatchBundleNameWithLang(std::string bundleName) { return bundleName; }
    bool CheckPatchListRecieved() const { return versionMapInfo.has_value(); }
    bool CheckFileValid(std::string_view bundleName, std::string_view md5) const;

    // ---- the queue. A task for an address that is being downloaded when its turn comes is dropped.
    void AddPatchTask(std::string_view bundleName, std::string_view remoteUrl, bool isRenew = false);  // by the list
    void AddPatchTask(std::string_view bundleName, std::string_view remoteUrl, const Update::VersionItem& item,
                      std::string_view fileNameSuffix, Action downloadSucAction, Action downloadFailAction, bool isRenew);
    void AddPatchTask(Held<DownloadTask> task);
    void AddCustomDownloadTaskByBundleName(std::string_view bundleName, std::string_view remoteUrl, std::string md5, int32_t size,
                                           int32_t timestamp, std::string_view fileNameSuffix, Action downloadSucAction,
                                           Action downloadFailAction);
    void AddCustomDownloadTask(std::string fileUrl, std::string filePath, std::string md5, int64_t size, Action downloadSucAction,
                               Action downloadFailAction);
    void AddTaskList(const Update::DownloadTasks& list);
    void DeletePatch(const std::string& path);

    void SetUp(int speedType, int timeoutSeconds);
    void SetSpeed(int speedType) { tokens.SetSpeed(speedType, CurrentState); }
    void Stop();

    static void Describe(TypeBuilder<DynamicDownloadPatchManager>& t);

private:
    void OnListDownloaded(bool reDownload, Held<DraXen::Http::WebResultBase> answer);
    const Update::VersionItem* FindRecord(std::string_view bundleName) const;

    void UpdateRequests();
    void StartRequests();
    void OnSuccess(const Request::WebFileRequest& request);
    void OnFailure(const Request::WebFileRequest& request);
    void EndRequests();

    static inline Update::RequestTokens tokens{"DynamicDownloadPatchManager", Update::RequestTokens::LowRequestToken};

    std::optional<std::map<std::string, Update::VersionItem>> versionMapInfo;  // by lower-case bundle name
    std::deque<Held<DownloadTask>> tasks;
    OrderedMap<std::string, Held<Request::WebFileRequest>> activeReqs;  // by address
    std::map<std::string, int> reqRetryTimesMap;                        // by path
    int timeout = 30;                                                   // seconds without data
};

}
