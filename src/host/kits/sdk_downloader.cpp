/*
 * Takes download commands as JSON text, queues them in batches and works on the front batch alone.
 * A request that has its bytes hands them to a worker, which checks and stores them, and it
 * completes after that. Each completion is reported, then more files are begun. When nothing is
 * left, the batch's end is told, it leaves the queue and the next one begins. Reports take the
 * batch's id from the front of the queue, so a batch must stay there until its last report.
 */
#include "host/kits/sdk_downloader.h"

#include "host/codecs/crypto.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "host/jobs/workers.h"
#include "host/kits/java.h"
#include "host/kits/peer_clock.h"
#include "host/kits/sdk_peer.h"
#include "host/net/http_fetch.h"
#include "host/object/no_case.h"
#include "host/scene/time.h"

#include <filesystem>
#include <future>
#include <system_error>

namespace host
{

/// It is done when a worker has checked the file and put it in its place.
class SdkDownloader::Download : public HttpFetch
{
public:
    const File file;
    int64_t received = 0;  // bytes
    // Holds no state until BeginToStore, which is how IsReady knows whether the storing has begun.
    std::future<int> code;

    Download(File given, std::string folder) : HttpFetch(given.url), file(std::move(given)), folder(std::move(folder))
    {
        if (file.size <= 0) return;
        // The end of a range is inclusive: first 100 and size 50 ask for "bytes=100-149". With an
        // unknown size no range is asked for.
        const std::string last = std::to_string(file.first + file.size - 1);
        request.SetHeader("Range", "bytes=" + std::to_string(file.first) + "-" + last);
        request.largestBody = static_cast<size_t>(file.size);
    }

private:
    /// Where the frames are the clock, the next one waits for the worker, so that runs repeat.
    bool IsReady() override
    {
        if (!HttpFetch::IsReady()) return false;
        if (!code.valid()) BeginToStore();
        // With frames as the clock this is true at once, and the get() in OnStored then blocks
        // until the worker is done.
        return TimeSource::followsFrames() || code.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    }

    void BeginToStore()
    {
        Finish();  // reads it if its address is a local one
        // Must be read before the data is moved into the task below.
        received = std::ssize(data);
        // A packaged_task can't be copied, so it is shared to keep the lambda copyable. It owns
        // copies of what it needs and never touches this object, which may be gone after a cancel.
        const auto store =
            std::make_shared<std::packaged_task<int()>>([result = result, data = std::move(data), file = file, folder = folder] {
                return Store(result, data, file, folder);
            });
        code = store->get_future();
        Workers::Run([store] { (*store)(); });
    }

    // All checks come before the first write, so a refused file leaves the folder as it was. A
    // size of 0 or an empty hash skips that check.
    static int Store(Result result, const std::string& data, const File& file, const std::string& folder)
    {
        if (!HostPaths::StaysBelow(file.path)) return Invalid;
        if (result == Result::DataProcessingError) return WrongSize;
        if (result != Result::Success) return NoConnection;
        if (file.size > 0 && std::ssize(data) != file.size) return WrongSize;
        if (!file.hash.empty() && !NoCase::Equal(Crypto::ToHex(Md5::Of(data)), file.hash)) return WrongHash;
        try {
            const std::filesystem::path path = std::filesystem::path(folder) / file.path;
            std::filesystem::create_directories(path.parent_path());
            ReplaceFileDurably(path.string(), data);
            return Success;
        } catch (const std::system_error& error) {
            constexpr int NoSpace = 5;
            return error.code() == std::errc::no_space_on_device ? NoSpace : WriteError;
        }
    }

    const std::string folder;
};

void SdkDownloader::Define()
{
    const Held<SdkDownloader> downloader = Make<SdkDownloader>();
    JavaHost::Define(SdkPeer::ClassName).Method("extendFuncDL", [downloader](const std::string& text) {
        downloader->Execute(text);
    });
}

void SdkDownloader::Execute(const std::string& text)
{
    const Json call = Json::Parse(text);
    const std::string method = call.Text("methodId");
    if (method == "download") {
        batches.push_back(ReadBatch(call));
        if (batches.size() == 1) Begin();
    } else if (method == "downloadqueueclear" && !batches.empty()) {
        // The front batch is already at work and runs on; only those behind it are dropped.
        batches.erase(batches.begin() + 1, batches.end());
    } else if (method == "downloadcancel" && !batches.empty()) {
        Cancel();
    }
}

SdkDownloader::Batch SdkDownloader::ReadBatch(const Json& call)
{
    Batch batch{call.Text("downloadid"), call.Text("rootpath"), {}};
    for (const Json& json : call["downfile"].Items()) {
        // Here "last" is the offset after the final byte: first 100 and last 150 give size 50.
        const int64_t first = json.Long("first"), size = json.Find("last") ? json.Long("last") - first : json.Long("size");
        const std::string hash = json.Text("hash");
        batch.waiting.push_back({json.Text("targeturl"), json.Text("filepath"), hash == "NotMD5" ? "" : hash, first, size});
    }
    return batch;
}

void SdkDownloader::Begin()
{
    TellJob("__DOWNLOAD_START__");
    FetchMore();
}

void SdkDownloader::FetchMore()
{
    constexpr size_t MostFiles = 32;          // small ones take no longer than their way to the server and back
    constexpr int64_t MostBytes = 256 << 20;  // each file is held in memory until it is stored
    int64_t bytes = 0;
    for (const Held<Download>& download : downloads) bytes += download->file.size;
    std::deque<File>& waiting = batches.front().waiting;
    // The sum is tested before a file is added, so a file above the limit still starts when
    // nothing else is on its way. Files of unknown size count as 0.
    while (!waiting.empty() && downloads.size() < MostFiles && bytes < MostBytes) {
        bytes += waiting.front().size;
        const Held<Download> download = Make<Download>(std::move(waiting.front()), batches.front().folder);
        waiting.pop_front();
        downloads.push_back(download);
        download->completed.Add(this, &SdkDownloader::OnStored);
        download->Send();
    }
    // With no downloads the loop would have begun any waiting file, so an empty list means that
    // the batch is finished.
    if (!downloads.empty()) {
        if (!std::exchange(isWatching, true)) Watch();
        return;
    }
    TellJob("__DOWNLOAD_END__");
    batches.pop_front();
    if (!batches.empty()) Begin();
}

void SdkDownloader::OnStored(AsyncOperation* operation)
{
    const auto found = std::ranges::find(downloads, operation, &Held<Download>::Get);
    if (found == downloads.end()) return;  // cancelled
    // Keeps the download alive after its entry is erased, as its file and code are still needed.
    const Held<Download> download = *found;
    downloads.erase(found);
    batches.front().received += download->received;
    TellFile(download->file, download->code.get());
    TellProgress();
    FetchMore();
}

void SdkDownloader::Cancel()
{
    // The list is emptied first, so that OnStored finds nothing if an aborted download still
    // completes. The FetchMore at the end then closes the batch and begins the next.
    for (const Held<Download>& download : std::exchange(downloads, {})) {
        download->Abort();
        TellFile(download->file, Cancelled);
    }
    for (const File& file : std::exchange(batches.front().waiting, {})) TellFile(file, Cancelled);
    FetchMore();
}

void SdkDownloader::Watch()
{
    constexpr double Interval = 0.5;  // seconds
    // Clearing the flag when nothing is on its way ends the chain of calls and lets FetchMore
    // start a new one.
    isWatching = !downloads.empty();
    if (!isWatching) return;
    TellProgress();
    PeerClock::After(Interval, Call(this, &SdkDownloader::Watch));
}

void SdkDownloader::TellProgress()
{
    // With 1000 bytes complete and a file of 400 half done, this reports 1200.
    int64_t bytes = batches.front().received;
    for (const Held<Download>& download : downloads)
        bytes += static_cast<int64_t>(download->progress() * static_cast<float>(download->file.size));
    SdkPeer::Answer("DL_OnProgress", 0, Json::Object({{"bytes", bytes}}).Write());
}

void SdkDownloader::TellFile(const File& file, int code)
{
    const Json result =
        Json::Object({{"type", "task"}, {"downloadid", batches.front().id}, {"code", code}, {"filepath", file.path}});
    SdkPeer::Answer("DL_OnFinish", 0, result.Write());
}

void SdkDownloader::TellJob(const char* event)
{
    const Json job = Json::Object({{"type", "job"}, {"code", 0}, {"filename", event}, {"downloadid", batches.front().id}});
    SdkPeer::Answer("DL_OnFinish", 0, job.Write());
}

}
