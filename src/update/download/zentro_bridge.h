#pragma once

#include "update/download/download_task.h"

#include <span>

namespace Draxen::Update
{

/// The calls to the platform kit's downloader.
class ZentroBridge
{
public:
    using Batch = std::span<const Held<DownloadTask>>;

    static constexpr int CALLBACK_INTERVAL = 500, CALLBACK_FINISH_INTERVAL = 500, CALLBACK_FINISH_COUNT = 20;
    static constexpr char PROJECT_ID[] = "qz31", OVERSEA_TYPE[] = "0";
    static inline int NormalThreadNum = 3, LowThreadNum = 1;

    // Both return the bytes that they have asked for.
    static int64_t StartDownloadBatch(std::string_view downloadID, DownloadType type, Batch tasks, int speedType);  // whole files
    static int64_t StartDownloadPatchBatch(std::string_view downloadID, Batch tasks);  // ranges, leaving out the empty ones

    static void ClearDownloadQueue();
    static void StopDownload();
    static void EnableBackgroundDownload(bool enable);
    static void SetDownloadSpeedType(int speedType);

    static Json CreateDownloadParam(std::string_view downloadID, DownloadType type, int speedType);  // all but the files
    static const char* GetZentroDownloadType(DownloadType type) { return type == DownloadType::List ? "list" : "patch"; }
};

}
