#include "update/dynamic_download_patch_manager.h"

#include "app/app_facade.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/putil.h"
#include "core/utils.h"
#include "net/http_manager.h"
#include "net/web_result_base.h"
#include "resources/resources_manager.h"
#include "update/config/json_record.h"
#include "update/config/update_config.h"
#include "update/download/web_file_request.h"
#include "update/dz_util.h"

namespace Draxen::Manager
{

using namespace Update;
using Request::WebFileRequest;
using Utility::PUtil;
using RequestResult = WebFileRequest::RequestResult;

namespace
{

struct Failure {
    DownloadResult code;
    const char* logText;
};

Failure FailureOf(RequestResult result)
{
    switch (result) {
        case RequestResult::ErrorSize: return {DownloadResult::ErrorSize, "download patch code：ErrorSize  "};
        case RequestResult::ErrorMD5: return {DownloadResult::ErrorMD5, "download patch code：ErrorMD5 "};
        case RequestResult::ErrorNetwork: return {DownloadResult::NetworkLost, "abort by networklost "};
        case RequestResult::ErrorSpaceNotEnough:
            return {DownloadResult::SpaceNotEnough, "download patch code：ErrorSpaceNotEnough "};
        default: return {DownloadResult::Error, "download patch code：Error "};
    }
}

const char* NameOf(RequestResult result)
{
    constexpr const char* Names[] = {"None",     "Ok",           "Error",        "ErrorDownload",       "ErrorSize",
                                     "ErrorMD5", "ErrorNetwork", "ErrorTimeout", "ErrorSpaceNotEnough", "Abort"};
    return Names[static_cast<size_t>(result)];
}

void RefuseBundle(const std::string& name)
{
    AppFacade::instance().CallLuaFunc("clientUtils.onDynamicPatchDownloadFail", name);
}

}

DynamicDownloadPatchManager::DynamicDownloadPatchManager() = default;
DynamicDownloadPatchManager::~DynamicDownloadPatchManager() = default;

std::vector<const Type*> DynamicDownloadPatchManager::GetDeps()
{
    return {&typeOf<HttpManager>, &typeOf<LuaManager>};
}

void DynamicDownloadPatchManager::Init()
{
    CurrentState = DownloadState::None;
}

/// The scripts that asked for the files end with the managers.
void DynamicDownloadPatchManager::Destroy()
{
    EndRequests();
    tasks.clear();
    reqRetryTimesMap.clear();
}

std::string DynamicDownloadPatchManager::PatchListFileName()
{
    return Format("image_patch_list_{0}_{1}_2022.json", PUtil::GetPlatformName(), GetBranchName());
}

std::optional<std::string> DynamicDownloadPatchManager::FormatPatchListFileUrl()
{
    const UpdateConfig& config = UpdateConfig::Instance();
    if (config.RemotePatchListRootUrl.empty()) return std::nullopt;
    return UpdateConfig::UncachedUrl(config.ListFileUrl(PatchListFileName()));
}

void DynamicDownloadPatchManager::DownloadDynamicPatchListInfo(bool reDownload)
{
    if (!reDownload && versionMapInfo) return;
    if (const std::optional<std::string> url = FormatPatchListFileUrl())
        AppFacade::httpManager->AsyncDownloadData(*url, Call(this, &DynamicDownloadPatchManager::OnListDownloaded, reDownload));
}

void DynamicDownloadPatchManager::OnListDownloaded(bool reDownload, Held<DraXen::Http::WebResultBase> answer)
{
    if (!answer->isSuccess) return;
    try {
        const std::string text = DecodeText(answer->result.value_or(""));
        const Json list = Trim(text).empty() ? Json() : Json::Parse(text);
        if (list.IsNull()) return;
        versionMapInfo.emplace();
        for (const auto& [name, record] : list.Members()) (*versionMapInfo)[name] = JsonFields::Read<VersionItem>(record);
    } catch (const JsonError& error) {
        GameLog::DevError("DownloadDynamicPatchListInfo error, {0}", error.what());
        versionMapInfo.reset();
        return;
    }
    AppFacade::instance().CallLuaFunc("clientUtils.onDynamicPatchListRefreshed", reDownload);
}

const VersionItem* DynamicDownloadPatchManager::FindRecord(std::string_view bundleName) const
{
    if (!versionMapInfo) return nullptr;
    const auto found = versionMapInfo->find(NoCase::Lower(bundleName));
    return found == versionMapInfo->end() ? nullptr : &found->second;
}

bool DynamicDownloadPatchManager::CheckFileValid(std::string_view bundleName, std::string_view md5) const
{
    const VersionItem* record = FindRecord(bundleName);
    return record && record->md5 == md5;
}

void DynamicDownloadPatchManager::AddPatchTask(std::string_view bundleName, std::string_view remoteUrl, bool isRenew)
{
    const std::string name = NoCase::Lower(bundleName);
    if (const VersionItem* record = FindRecord(name)) return AddPatchTask(name, remoteUrl, *record, "", {}, {}, isRenew);
    GameLog::Debug(versionMapInfo ? "不存在{0}的patch" : "动态patch的patch列表还未拉取", name);
    RefuseBundle(name);
}

void DynamicDownloadPatchManager::AddPatchTask(std::string_view bundleName, std::string_view remoteUrl, const VersionItem& item,
                                               std::string_view fileNameSuffix, Action downloadSucAction,
                                               Action downloadFailAction, bool isRenew)
{
    const std::string name = NoCase::Lower(bundleName), fileName = name + std::string(fileNameSuffix);
    if (!DzUtil::IsPathBelowFolder(name) || !DzUtil::IsPathBelowFolder(fileName) || item.size < 0) {
        GameLog::Error("AddPatchTask error, {0} of {1} bytes is no bundle", fileName, item.size);
        return RefuseBundle(name);
    }
    const auto task = Make<DownloadTask>();
    task->fileUrl = NoCase::Lower(std::string(remoteUrl) + DzUtil::FormatDynamicPatchFileName(name, item.timestamp));
    task->filePath = DzUtil::GetLoosePatchPath("bundles/" + fileName);
    task->md5 = item.md5;
    task->size = item.size;
    task->isRenew = isRenew;
    task->downloadSucAction = std::move(downloadSucAction);
    task->downloadFailAction = std::move(downloadFailAction);
    AddPatchTask(task);
}

void DynamicDownloadPatchManager::AddPatchTask(Held<DownloadTask> task)
{
    Utility::FileUtil::CreateParentDirectory(task->filePath);
    tasks.push_back(std::move(task));
}

void DynamicDownloadPatchManager::AddCustomDownloadTaskByBundleName(std::string_view bundleName, std::string_view remoteUrl,
                                                                    std::string md5, int32_t size, int32_t timestamp,
                                                                    std::string_view fileNameSuffix, Action downloadSucAction,
                                                                    Action downloadFailAction)
{
    AddPatchTask(bundleName, remoteUrl, {.timestamp = timestamp, .md5 = std::move(md5), .size = size}, fileNameSuffix,
                 std::move(downloadSucAction), std::move(downloadFailAction), true);
}

void DynamicDownloadPatchManager::AddCustomDownloadTask(std::string fileUrl, std::string filePath, std::string md5, int64_t size,
                                                        Action downloadSucAction, Action downloadFailAction)
{
    const auto task = Make<DownloadTask>();
    task->fileUrl = std::move(fileUrl);
    task->filePath = std::move(filePath);
    task->md5 = std::move(md5);
    task->size = size;
    task->offset = size > 0 ? 0 : -1;  // a range needs its end
    task->isRenew = false;
    task->downloadSucAction = std::move(downloadSucAction);
    task->downloadFailAction = std::move(downloadFailAction);
    AddPatchTask(task);
}

void DynamicDownloadPatchManager::AddTaskList(const DownloadTasks& list)
{
    for (const Held<DownloadTask>& task : list) {
        task->isComplete = false;
        task->state = DownloadState::None;
        tasks.push_back(task);
    }
}

void DynamicDownloadPatchManager::DeletePatch(const std::string& path)
{
    DZ::Utils::Utils::DeletePath(path);
}

void DynamicDownloadPatchManager::CommonUpdate()
{
    if (IsComplete || (activeReqs.IsEmpty() && tasks.empty())) return;
    UpdateRequests();
    StartRequests();
}

void DynamicDownloadPatchManager::UpdateRequests()
{
    for (const auto& [url, request] : activeReqs) {
        request->UpdateRequest();
        if (!request->isDone()) continue;
        request->Dispose();
        activeReqs.Remove(url);
        tokens.ReleaseToken();
        Guarded("DynamicDownloadPatchManager callback error",
                [&] { request->Result == RequestResult::Ok ? OnSuccess(*request) : OnFailure(*request); });
    }
}

void DynamicDownloadPatchManager::OnSuccess(const WebFileRequest& request)
{
    resultCode = DownloadResult::Success;
    reqRetryTimesMap.erase(request.FilePath);
    ResourcesManager::InvalidateBundleExistCache();
    AppFacade::instance().CallLuaFunc("clientUtils.onDynamicPatchDownloadFinished", request.FileUrl, request.FilePath,
                                      request.FileMD5);
    request.downloadSucAction(request.FileUrl, request.FilePath, request.FileMD5);
}

void DynamicDownloadPatchManager::OnFailure(const WebFileRequest& request)
{
    const Failure failure = FailureOf(request.Result);
    resultCode = failure.code;
    GameLog::Debug("{0}{1}", failure.logText, request.FilePath);
    if (const int retries = ++reqRetryTimesMap[request.FilePath]; retries <= maxRetryTimes) {
        GameLog::Debug("第{0}次重新下载patch--{1}", retries, request.FilePath);
        AddCustomDownloadTask(request.FileUrl, request.FilePath, request.FileMD5, request.FileSize, request.downloadSucAction,
                              request.downloadFailAction);
        tasks.back()->isRenew = request.isRenew;
        return;
    }
    reqRetryTimesMap.erase(request.FilePath);
    request.downloadFailAction(request.FileUrl, request.FilePath, NameOf(request.Result));
    AppFacade::instance().CallLuaFunc("clientUtils.onDynamicPatchDownloadFailByFilePath", request.FilePath);
}

void DynamicDownloadPatchManager::StartRequests()
{
    while (!IsComplete && !tasks.empty() && tokens.tokenCount > 0) {
        const Held<DownloadTask> task = tasks.front();
        tasks.pop_front();
        if (task->state != DownloadState::None || activeReqs.Contains(task->fileUrl)) continue;

        const auto request = Make<WebFileRequest>();
        const auto ranges = task.As<MultiRangeDownloadTask>();
        request->isDynamicPatch = true;
        request->Setup(*task, timeout, ranges ? ranges->mulitRange : "");
        request->StartRequest();
        task->state = DownloadState::Downloading;
        activeReqs.Add(task->fileUrl, request);
        tokens.GetToken();
    }
}

void DynamicDownloadPatchManager::SetUp(int speedType, int timeoutSeconds)
{
    timeout = timeoutSeconds;
    SetSpeed(speedType);
}

void DynamicDownloadPatchManager::EndRequests()
{
    for (const auto& [url, request] : activeReqs) {
        request->Abort();
        request->Dispose();
        tokens.ReleaseToken();
    }
    activeReqs.Clear();
}

void DynamicDownloadPatchManager::Stop()
{
    EndRequests();
    IsComplete = true;
    CurrentState = DownloadState::Stop;
    resultCode = DownloadResult::Stop;
}

void DynamicDownloadPatchManager::Describe(TypeBuilder<DynamicDownloadPatchManager>& t)
{
    using Self = DynamicDownloadPatchManager;
    t.Name("Draxen.Manager.DynamicDownloadPatchManager").Base<DZ::Core::BaseManager>();
    t.Constructor<>();
    t.Method("TryRefreshPatchList", &Self::TryRefreshPatchList);
    t.Method("AddPatchTask", Overload<void(std::string_view, std::string_view, bool)>(&Self::AddPatchTask), {Value::Of(false)});
    t.Method("AddPatchTask", &Self::AddCustomDownloadTask);
    t.Method("AddCustomDownloadTaskByBundleName", &Self::AddCustomDownloadTaskByBundleName);
    t.Method("AddCustomDownloadTask", &Self::AddCustomDownloadTask);
    t.Method("DeletePatch", &Self::DeletePatch);
    t.Method("CheckPatchListRecieved", &Self::CheckPatchListRecieved);
    t.Method("CheckFileValid", &Self::CheckFileValid);
}

static const Registered<DynamicDownloadPatchManager> registered;

}
