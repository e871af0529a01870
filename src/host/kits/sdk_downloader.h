#pragma once

#include "host/net/http_fetch.h"

#include <deque>

namespace host
{

class Json;

/// The platform kit's downloader, "extendFuncDL": it takes batches of files, fetches one file after the other and reports its
/// progress. The options of a batch, which only tune the speed, are ignored.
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
    struct Batch {
        std::string id, folder;
        std::vector<File> files;
        size_t next = 0;
        int64_t received = 0;  // bytes of the files before
    };

    void Execute(const std::string& text);
    static Batch ReadBatch(const Json& call);
    void Begin();
    void FetchNext();
    void OnFetched(AsyncOperation* operation);
    void Cancel();
    static int Store(const Batch& batch, const File& file, const HttpFetch& fetched);

    void Watch();  // over a large file
    void TellProgress();
    void TellFile(int code);
    void TellJob(const char* event);

    std::deque<Batch> batches;  // the first one is at work
    Held<HttpFetch> fetch;
    bool isWatching = false;
};

}
