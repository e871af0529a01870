#include "update/download/zentro_request.h"

#include "core/game_log.h"
#include "host/object/json.h"
#include "platform/kit/const_prop.h"
#include "update/download/download_proxy_request.h"

namespace Draxen::Update
{

using KrHubSdk::ConstProp;

static bool IsJobFailure(std::string_view event)
{
    return event == ConstProp::DL_EVENT_DOWNLOAD_CONFIG_ERROR || event == ConstProp::DL_EVENT_DOWNLOAD_PARAMS_ERROR ||
           event == ConstProp::DL_EVENT_DOWNLOAD_NETWORK_LOST || event == ConstProp::DL_EVENT_DOWNLOAD_STORAGE_ERROR;
}

void ZentroRequest::Start()
{
    const ZentroBridge::Batch tasks = handler->tasks;
    for (size_t from = 0; from < tasks.size(); from += BATCH_SIZE) {
        Send(Format("{0}_{1}", handler->downloadID, from / BATCH_SIZE),
             tasks.subspan(from, std::min(BATCH_SIZE, tasks.size() - from)));
    }
    if (batchInfos.empty()) Complete(FinalResult());  // no report would ever end it
}

/// Only lists are followed without a size.
void ZentroRequest::Send(std::string batchID, ZentroBridge::Batch tasks)
{
    const int64_t size = type == DownloadType::Patch ? ZentroBridge::StartDownloadPatchBatch(batchID, tasks)
                                                     : ZentroBridge::StartDownloadBatch(batchID, type, tasks, speedType);
    const bool isList = type == DownloadType::List;
    if (size <= 0 && !isList) return;

    BatchInfo batch{std::move(batchID), size};
    for (const Held<DownloadTask>& task : tasks) {
        if (isList || task->size > 0) batch.files.emplace(task->LocalFilePath(), File{task});
    }
    batchInfos.push_back(std::move(batch));
}

void ZentroRequest::Stop(DownloadResult reason)
{
    ZentroBridge::ClearDownloadQueue();
    ZentroBridge::StopDownload();
    Complete(reason);
}

void ZentroRequest::OnNotifyZentroProgress(std::string_view dataStr)
{
    try {
        const int64_t bytes = Json::Parse(dataStr)["bytes"].AsLong();
        if (bytes < 0 || bytes > handler->TotalFileSize || (currentBatchInfo && bytes > currentBatchInfo->batchFileSize)) return;
        isProgressFired = true;
        currentSize = std::max(currentSize, bytes);
    } catch (const JsonError& error) {
        GameLog::DevError("OnNofityZentroProgress error {0} {1}", dataStr, error.what());
    }
}

void ZentroRequest::OnNotifyZentroFinish(std::string_view dataStr)
{
    try {
        const Json report = Json::Parse(dataStr);
        const std::string& kind = report["type"].AsText();
        if (kind == ConstProp::DL_FINISH_TYPE_TASK)
            OnNotifyZentroTaskFinish(report);
        else if (kind == ConstProp::DL_FINISH_TYPE_JOB)
            OnNotifyZentroJobFinish(report);
        else
            GameLog::DevError("OnNotifyZentroFinish error, invalid finish type {0}", dataStr);
    } catch (const JsonError& error) {
        GameLog::DevError("OnNotifyZentroFinish error {0} {1}", dataStr, error.what());
    }
}

void ZentroRequest::OnNotifyZentroTaskFinish(const Json& report)
{
    const std::string batchID = report.Text("downloadid"), filePath = report.Text("filepath");
    if (!filePath.empty()) OnTaskFinish(batchID, filePath, report["code"].AsInt());

    const Json* more = report.Find("tasks");
    if (!more || more->kind() != Json::Kind::List) return;
    for (const Json& file : more->Items()) OnTaskFinish(batchID, file.Text("filepath"), file["code"].AsInt());
}

void ZentroRequest::OnTaskFinish(std::string_view batchID, std::string_view filePath, int code)
{
    GameLog::Debug("OnTaskFinish {0} filePath {1} code {2}", batchID, filePath, code);
    if (!IsCurrent(batchID))
        return GameLog::DevError("OnTaskFinish invalid downloadId {0} filePath {1} code {2}", batchID, filePath, code);
    const auto found = currentBatchInfo->files.find(filePath);
    if (found == currentBatchInfo->files.end()) return;

    File& file = found->second;
    if (!std::exchange(file.isReported, true)) ++reportedFiles;
    if (code != Success) {
        lastErrorCode = code;
    } else if (!std::exchange(file.hasArrived, true)) {
        if (!isProgressFired) currentSize += file.task->size;
        handler->FireDownloadTaskFinish(file.task);
    }
}

void ZentroRequest::OnNotifyZentroJobFinish(const Json& report)
{
    const std::string event = report.Text("filename");
    const int code = report.Int("code");
    if (event == ConstProp::DL_EVENT_DOWNLOAD_START) {
        GameLog::Debug("OnNotifyZentroFinish job start dlCode {0} {1}", code, report.Write());
        OnBatchStart(report.Text("downloadid"));
    } else if (event == ConstProp::DL_EVENT_DOWNLOAD_END) {
        GameLog::Debug("OnNotifyZentroFinish job end dlCode {0} {1}", code, report.Write());
        OnBatchFinish(report.Text("downloadid"));
    } else if (code != 0 && IsJobFailure(event)) {
        Complete(DownloadResult::Error);
    }
}

void ZentroRequest::OnBatchStart(std::string_view batchID)
{
    const auto found = std::ranges::find(batchInfos, batchID, &BatchInfo::downloadID);
    currentBatchInfo = found == batchInfos.end() ? nullptr : &*found;
    if (!currentBatchInfo) GameLog::DevError("OnBatchStart error, invalid downloadID {0}", batchID);
    currentSize = 0;  // a stopped download may have reported late
    isProgressFired = false;
}

void ZentroRequest::OnBatchFinish(std::string_view batchID)
{
    if (!IsCurrent(batchID)) return GameLog::DevError("OnBatchFinish error, invalid downloadID {0}", batchID);
    if (!std::exchange(currentBatchInfo->finish, true)) finishedSize += currentBatchInfo->batchFileSize;
    currentSize = 0;
    isProgressFired = false;
    if (!IsComplete && std::ranges::all_of(batchInfos, &BatchInfo::finish)) Complete(FinalResult());
}

int ZentroRequest::GetTaskState() const
{
    if (reportedFiles < handler->tasks.size()) {
        GameLog::DevError("GetTaskState task count count < task count {0} {1}", reportedFiles, handler->tasks.size());
        return Unreported;
    }
    GameLog::Debug("GetTaskState Task State {0}", lastErrorCode);
    return lastErrorCode;
}

DownloadResult ZentroRequest::FinalResult() const
{
    switch (GetTaskState()) {
        case Success: return DownloadResult::Success;
        case WriteError: GameLog::Debug("OnNotifyZentroFinish failure write file error"); return DownloadResult::SpaceNotEnough;
        case NoSpace: GameLog::Debug("OnNotifyZentroFinish failure space not enough"); return DownloadResult::SpaceNotEnough;
        case Cancelled: GameLog::Debug("OnNotifyZentroFinish download cancel"); return DownloadResult::Stop;
        default: return DownloadResult::Error;
    }
}

}
