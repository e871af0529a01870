#include "update/download/zentro_bridge.h"

#include "app/const/services.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/object/json.h"
#include "platform/kit/rer_e3d.h"
#include "update/config/update_config.h"

namespace Draxen::Update
{

using KrHubSdk::RerE3d;

namespace
{

Json FileEntry(const DownloadTask& task)
{
    return Json::Object({{"targeturl", task.fileUrl}, {"filepath", task.LocalFilePath()}});
}

void SetRange(Json& file, int64_t first, int64_t size)
{
    file.Set("first", first);
    file.Set("last", first + size);  // behind the last byte
}

void SetOptions(Json options)
{
    RerE3d::ZentroCall(Json::Object({{"methodId", "downloadsetoptions"}, {"options", std::move(options)}}).Write());
}

}

Json ZentroBridge::CreateDownloadParam(std::string_view downloadID, DownloadType type, int speedType)
{
    Json call = Json::Object({{"methodId", "download"},
                              {"downloadid", downloadID},
                              {"projectid", PROJECT_ID},
                              {"wifionly", "false"},
                              {"oversea", OVERSEA_TYPE},
                              {"type", GetZentroDownloadType(type)},
                              {"callback_interval", CALLBACK_INTERVAL},
                              {"callback_finish_interval", CALLBACK_FINISH_INTERVAL},
                              {"callback_finish_count", CALLBACK_FINISH_COUNT},
                              {"rootpath", Utility::PUtil::persistentDataPath()},
                              {"isrenew", "false"},
                              {"logopen", "false"}});
    if (type == DownloadType::List) return call;

    call.Set("threadnum", ToText(type == DownloadType::ResPack && speedType == LowSpeed ? LowThreadNum : NormalThreadNum));
    if (type != DownloadType::Patch) return call;

    const bool merges = UpdateConfig::Instance().EnableMergeMode();
    call.Set("mergemode", merges ? "true" : "false");
    if (merges) {
        call.Set("mergespace", 262144);
        call.Set("mergemax", 2097152);
    }
    return call;
}

int64_t ZentroBridge::StartDownloadBatch(std::string_view downloadID, DownloadType type, Batch tasks, int speedType)
{
    if (tasks.empty()) {
        GameLog::RLog("StartDownloadBatch tasks.Count == 0 || from > to");
        return 0;
    }
    Json files = Json::List();
    int64_t size = 0;
    for (const Held<DownloadTask>& task : tasks) {
        Json file = FileEntry(*task);
        if (type == DownloadType::ResPack && task->size > 0)
            SetRange(file, 0, task->size);
        else
            file.Set("size", task->size);
        file.Set("hash", task->md5.empty() ? "NotMD5" : task->md5);
        files.Add(std::move(file));
        size += task->size;
    }

    Json call = CreateDownloadParam(downloadID, type, speedType);
    call.Set("downfile", std::move(files));
    const std::string text = call.Write();
    GameLog::Debug("Zentro {0} size {1} {2}", tasks.size(), size, text);
    RerE3d::ZentroCall(text);
    return size;
}

int64_t ZentroBridge::StartDownloadPatchBatch(std::string_view downloadID, Batch tasks)
{
    if (tasks.empty()) {
        GameLog::RLog("StartDownloadPatchBatch tasks.Count == 0 || from > to");
        return 0;
    }
    Json files = Json::List();
    int64_t size = 0;
    for (const Held<DownloadTask>& task : tasks) {
        if (task->size <= 0) continue;
        Json file = FileEntry(*task);
        SetRange(file, task->offset, task->size);
        file.Set("hash", task->md5);
        files.Add(std::move(file));
        size += task->size;
    }
    if (size == 0) return 0;

    GameLog::Debug("Zentro {0} size {1}", files.size(), size);
    Json call = CreateDownloadParam(downloadID, DownloadType::Patch, NormalSpeed);
    call.Set("downfile", std::move(files));
    RerE3d::ZentroCall(call.Write());
    return size;
}

void ZentroBridge::ClearDownloadQueue()
{
    RerE3d::ZentroCall(R"({"methodId":"downloadqueueclear"})");
}

void ZentroBridge::StopDownload()
{
    RerE3d::ZentroCall(R"({"methodId":"downloadcancel"})");
}

void ZentroBridge::EnableBackgroundDownload(bool enable)
{
    GameLog::Debug("Zentro EnableBackgroundDownload {0}", enable);
    SetOptions(Json::Object({{"backgroundalive", enable}}));
}

void ZentroBridge::SetDownloadSpeedType(int speedType)
{
    GameLog::Debug("Zentro SetDownloadSpeedType {0}", speedType);
    if (speedType == LowSpeed)
        SetOptions(Json::Object({{"netlimit", UpdateConfig::Instance().GetZentroLowSpeed()}, {"mode", "low"}}));
    else
        SetOptions(Json::Object({{"netlimit", GameConst::ZentroNormalSpeed}, {"mode", "high"}}));
}

}
