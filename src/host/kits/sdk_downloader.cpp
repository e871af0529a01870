#include "host/kits/sdk_downloader.h"

#include "host/codecs/crypto.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "host/kits/java.h"
#include "host/kits/peer_clock.h"
#include "host/kits/sdk_peer.h"
#include "host/object/no_case.h"

#include <filesystem>
#include <system_error>

namespace host
{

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
        batches.erase(batches.begin() + 1, batches.end());
    } else if (method == "downloadcancel" && !batches.empty()) {
        Cancel();
    }
}

SdkDownloader::Batch SdkDownloader::ReadBatch(const Json& call)
{
    Batch batch{call.Text("downloadid"), call.Text("rootpath"), {}};
    for (const Json& json : call["downfile"].Items()) {
        const int64_t first = json.Long("first"), size = json.Find("last") ? json.Long("last") - first : json.Long("size");
        const std::string hash = json.Text("hash");
        batch.waiting.push_back({json.Text("targeturl"), json.Text("filepath"), hash == "NotMD5" ? "" : hash, first, size, {}});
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
    constexpr size_t MostAtOnce = 32;  // small files take no longer than their way to the server and back
    std::deque<File>& waiting = batches.front().waiting;
    while (!waiting.empty() && fetched.size() < MostAtOnce) {
        Fetch(fetched.emplace_back(std::move(waiting.front())));
        waiting.pop_front();
    }
    if (!fetched.empty()) {
        if (!std::exchange(isWatching, true)) Watch();
        return;
    }
    TellJob("__DOWNLOAD_END__");
    batches.pop_front();
    if (!batches.empty()) Begin();
}

void SdkDownloader::Fetch(File& file)
{
    file.fetch = Make<HttpFetch>(file.url);
    if (file.size > 0) {
        const std::string last = std::to_string(file.first + file.size - 1);
        file.fetch->request.SetHeader("Range", "bytes=" + std::to_string(file.first) + "-" + last);
        file.fetch->request.largestBody = static_cast<size_t>(file.size);
    }
    file.fetch->completed.Add(this, &SdkDownloader::OnFetched);
    file.fetch->Send();
}

void SdkDownloader::OnFetched(AsyncOperation* operation)
{
    const auto found = std::ranges::find_if(fetched, [&](const File& file) { return file.fetch.Get() == operation; });
    if (found == fetched.end()) return;  // cancelled
    const File file = std::move(*found);
    fetched.erase(found);
    batches.front().received += static_cast<int64_t>(file.fetch->data.size());
    TellFile(file, Store(file));
    TellProgress();
    FetchMore();
}

int SdkDownloader::Store(const File& file) const
{
    const std::string& data = file.fetch->data;
    if (!HostPaths::StaysBelow(file.path)) return Invalid;
    if (file.fetch->result == HttpFetch::Result::DataProcessingError) return WrongSize;
    if (file.fetch->result != HttpFetch::Result::Success) return NoConnection;
    if (file.size > 0 && static_cast<int64_t>(data.size()) != file.size) return WrongSize;
    if (!file.hash.empty() && !NoCase::Equal(Crypto::ToHex(Md5::Of(data)), file.hash)) return WrongHash;
    try {
        const std::filesystem::path path = std::filesystem::path(batches.front().folder) / file.path;
        std::filesystem::create_directories(path.parent_path());
        ReplaceFile(path.string(), data);
        return Success;
    } catch (const std::system_error& error) {
        constexpr int NoSpace = 5;
        return error.code() == std::errc::no_space_on_device ? NoSpace : WriteError;
    }
}

void SdkDownloader::Cancel()
{
    for (const File& file : std::exchange(fetched, {})) {
        file.fetch->Abort();
        TellFile(file, Cancelled);
    }
    for (const File& file : std::exchange(batches.front().waiting, {})) TellFile(file, Cancelled);
    FetchMore();
}

void SdkDownloader::Watch()
{
    constexpr double Interval = 0.5;  // seconds
    isWatching = !fetched.empty();
    if (!isWatching) return;
    TellProgress();
    PeerClock::After(Interval, Call(this, &SdkDownloader::Watch));
}

void SdkDownloader::TellProgress()
{
    int64_t bytes = batches.front().received;
    for (const File& file : fetched) bytes += static_cast<int64_t>(file.fetch->progress() * static_cast<float>(file.size));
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
