#pragma once

#include "host/scene/async_operation.h"

#include <deque>

namespace host
{

class Json;

/// The platform kit's downloader, "extendFuncDL": it takes batches of files, fetches many files of a batch at once and reports
/// its progress. The options of a batch, which only tune the speed, are ignored.
class SdkDownloader : public Shared
{
public:
    static void Define();

private:
    enum Code : int { Success = 0, NoConnection = 1, WrongSize = 2, WrongHash = 3, WriteError = 4, Cancelled = 12, Invalid = 14 };
    struct File {
        std::string url, path, hash;  // the path below the batch's folder
        int64_t first, size;          // 0 for an unknown size
    };
    class Download;
    struct Batch {
        std::string id, folder;
        std::deque<File> waiting;
        int64_t received = 0;  // bytes of complete files
    };

    void Execute(const std::string& text);
    static Batch ReadBatch(const Json& call);
    void Begin();
    void FetchMore();
    void OnStored(AsyncOperation* operation);
    void Cancel();

    void Watch();  // over large files
    void TellProgress();
    void TellFile(const File& file, int code);
    void TellJob(const char* event);

    std::deque<Batch> batches;              // the first one is at work
    std::vector<Held<Download>> downloads;  // those of the first batch that are on their way
    bool isWatching = false;
};

}
