#include "update/download/web_file_request_manager.h"

#include "core/game_log.h"
#include "core/guarded.h"
#include "host/device/log.h"
#include "update/download/download_proxy.h"
#include "update/download/merged_tasks.h"

#include <filesystem>
#include <system_error>

namespace Draxen::Update
{

using Request::WebFileRequest;
using RequestResult = WebFileRequest::RequestResult;

static DownloadResult BatchResultOf(RequestResult failure)
{
    switch (failure) {
        case RequestResult::ErrorSize: return DownloadResult::ErrorSize;
        case RequestResult::ErrorMD5: return DownloadResult::ErrorMD5;
        case RequestResult::ErrorNetwork: return DownloadResult::NetworkLost;
        case RequestResult::ErrorSpaceNotEnough: return DownloadResult::SpaceNotEnough;
        default: return DownloadResult::Error;
    }
}

WebFileRequestManager::WebFileRequestManager(DownloadProxyRequest& owner, int speedType, int timeout)
    : DownloadRunner(owner), timeout(timeout), tasks(owner.tasks)
{
    for (const Held<DownloadTask>& task : tasks) {
        task->state = DownloadState::None;
        task->isComplete = false;
    }
    const DownloadProxy& proxy = DownloadProxy::Instance();
    if (type == DownloadType::Patch)
        tasks = GetMergeTasks(std::move(tasks), proxy.WebRequestMegeMode, proxy.WebRequestMergeLimit);
    SetSpeed(speedType);
}

void WebFileRequestManager::Start()
{
    CurrentState = DownloadState::Downloading;
    StartTasks();
}

void WebFileRequestManager::StartTasks()
{
    for (; !abort && !IsComplete && processIndex < tasks.size(); ++processIndex) {
        const Held<DownloadTask>& task = tasks[processIndex];
        if (task->state != DownloadState::None) continue;
        if (!tokens.GetToken()) return;

        const auto request = Make<WebFileRequest>();
        const auto multiRange = task.As<MultiRangeDownloadTask>();
        request->Setup(*task, timeout, multiRange ? multiRange->mulitRange : "");
        request->StartRequest();
        task->state = DownloadState::Downloading;
        activeReqs.push_back({task, request});
    }
}

/// A listener to an arrival may stop the batch, which empties `activeReqs`.
void WebFileRequestManager::Tick()
{
    if (IsComplete || CheckComplete()) return;
    downloadingSize = 0;
    for (size_t i = 0; i < activeReqs.size();) {
        const Active active = activeReqs[i];
        Guarded("WebFileRequestManager.Tick ", [&] { active.request->UpdateRequest(); });
        if (active.request->isDone()) {
            activeReqs.erase(activeReqs.begin() + static_cast<ptrdiff_t>(i));
            Collect(active);
        } else {
            downloadingSize += active.ReceivedSize();
            ++i;
        }
    }
    StartTasks();
}

bool WebFileRequestManager::CheckComplete()
{
    if (!activeReqs.empty() || (!abort && processIndex < tasks.size())) return false;
    if (std::ranges::all_of(tasks, [](const auto& task) { return task->state == DownloadState::Finish; }))
        Complete(DownloadResult::Success);
    else
        Complete(resultCode == DownloadResult::None ? DownloadResult::Error : resultCode);
    return true;
}

void WebFileRequestManager::Collect(const Active& finished)
{
    const auto& [task, request] = finished;
    request->Dispose();
    task->isComplete = true;
    tokens.ReleaseToken();
    if (request->Result != RequestResult::Ok) {
        Fail(*task, BatchResultOf(request->Result));
        KeepWholeParts(finished);
    } else if (const auto merged = task.As<MultiDownloadTask>()) {
        Split(*merged);
    } else {
        Arrive(task);
    }
}

void WebFileRequestManager::Split(MultiDownloadTask& merged)
{
    merged.state = DownloadState::Finish;
    try {
        MergedFile file(merged, merged.filePath);
        for (const Held<DownloadTask>& part : merged.subTask) {
            if (IsComplete) return;
            if (file.Extract(*part))
                Arrive(part);
            else
                Fail(merged, DownloadResult::ErrorMD5);
        }
    } catch (const std::system_error& error) {
        GameLog::DevError("WebFileRequestManager.Split error {0}", error.what());
        Fail(merged, DownloadResult::SpaceNotEnough);
    }
}

/// A request for several ranges can't be resumed, so the next one only asks for those that this one hasn't brought.
void WebFileRequestManager::KeepWholeParts(const Active& ended)
{
    const auto merged = ended.task.As<MultiRangeDownloadTask>();
    const std::string partial = merged ? merged->filePath + WebFileRequest::TEMP_EXT : std::string();
    if (!merged || !std::filesystem::exists(partial)) return;
    Guarded("WebFileRequestManager.KeepWholeParts ", [&] {
        MergedFile file(*merged, partial);
        for (const Held<DownloadTask>& part : merged->subTask) {
            if (!file.Extract(*part)) return;
            Arrive(part);
        }
    });
}

void WebFileRequestManager::Arrive(const Held<DownloadTask>& task)
{
    task->isComplete = true;
    task->state = DownloadState::Finish;
    downloadedSize += task->size;
    handler->FireDownloadTaskFinish(task);
}

/// The last failure is the batch's result, but a lesser one doesn't hide why the batch was given up.
void WebFileRequestManager::Fail(DownloadTask& task, DownloadResult reason)
{
    task.state = DownloadState::Error;
    const bool isFatal = reason == DownloadResult::NetworkLost || reason == DownloadResult::SpaceNotEnough;
    if (isFatal || !abort) resultCode = reason;
    if (!isFatal) return;
    abort = true;
    const char* cause = reason == DownloadResult::NetworkLost ? "networklost" : "SpaceNotEnough";
    Log::Write(LogType::Message, Format("abort by {0} {1}", cause, task.filePath));
}

void WebFileRequestManager::Stop(DownloadResult)
{
    for (const Active& active : std::exchange(activeReqs, {})) {
        active.request->Abort();
        active.request->Dispose();
        tokens.ReleaseToken();
        KeepWholeParts(active);
    }
    CurrentState = DownloadState::Stop;
    Complete(DownloadResult::Stop);
}

bool WebFileRequestManager::IsCheckingFile(bool lastRequest) const
{
    return (!lastRequest || activeReqs.size() == 1) && std::ranges::any_of(activeReqs, &Active::IsChecking);
}

bool WebFileRequestManager::IsAllCheckingFile() const
{
    return !activeReqs.empty() && std::ranges::all_of(activeReqs, &Active::IsChecking);
}

/// The gaps of a block and the heads of a multipart body don't count.
int64_t WebFileRequestManager::Active::ReceivedSize() const
{
    const auto merged = task.As<MultiDownloadTask>();
    if (!merged) return request->GetDownloadSize();
    return static_cast<int64_t>(request->GetDownloadProgress() * static_cast<float>(merged->taskSize));
}

}
