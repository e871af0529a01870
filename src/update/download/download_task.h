#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/object/object.h"

#include <string>
#include <vector>

namespace Draxen::Update
{

enum class DownloadType {
    List,     // small files whose size may be unknown
    ResPack,  // whole files of a resource pack
    Patch,    // byte ranges of data files
};

/// How neighbouring ranges of one data file become one request.
enum class TaskMergeMode { None, Block, MultiRange };

enum class DownloadState { None, Downloading, Error, Stop, Finish };

/// How a batch of downloads has ended.
enum class DownloadResult {
    None,
    Success,
    Error,
    ErrorSize,
    ErrorMD5,
    Stop,
    NetworkLost,
    SpaceNotEnough,
    NetworkChanged,         // to mobile data, which was not allowed
    Restart,                // it stalled, or the application was in the background
    DisableCellarDownload,  // the player refused mobile data
};
std::string_view NameOf(DownloadResult result);

enum class DownloadNetwork { EnableWifi, EnableCarrier };  // the second allows mobile data too

inline constexpr int NormalSpeed = 1, LowSpeed = 2;  // the speed types

/// The requests that one kind of manager may still start. All managers of that kind share them.
struct RequestTokens {
    static constexpr int NormalRequestToken = 3, LowRequestToken = 1;  // requests at a time

    const char* manager;  // for the log
    int tokenCount;       // the free ones

    void SetSpeed(int speedType, DownloadState state);  // only before the start
    bool GetToken();                                    // false when none is free
    void ReleaseToken();
};

/// One file to download, or one byte range of a remote file.
struct DownloadTask : Shared {
    using Action = Callback<void(std::string, std::string, std::string)>;

    std::string fileUrl, filePath;
    std::string md5;      // empty for no check
    int32_t offset = -1;  // -1 for the whole file
    int64_t size = 0;     // 0 when unknown
    bool isRenew = true;  // starts over; otherwise an existing file is checked and a partial one resumed
    int speedType = NormalSpeed;
    Action downloadSucAction, downloadFailAction;  // kept for the task's owner

    // Set by the web runner.
    bool isComplete = false;
    DownloadState state = DownloadState::None;

    std::string LocalFilePath() const;                                    // below the writable folder
    static int Comparison(const DownloadTask& x, const DownloadTask& y);  // by address, then by offset
};
using DownloadTasks = std::vector<Held<DownloadTask>>;

/// Neighbouring ranges as one block, with whatever lies between them.
struct MultiDownloadTask : DownloadTask {
    DownloadTasks subTask;
    int64_t taskSize = 0;  // of the parts alone
};

/// Several ranges in one request, answered as a multipart body.
struct MultiRangeDownloadTask : MultiDownloadTask {
    std::string mulitRange;  // "0-99,200-299"
};

/// Is asked every frame whether the download should stop.
class DownloadStopHandler
{
public:
    virtual ~DownloadStopHandler() = default;
    virtual bool NeedStop() = 0;
};

}
