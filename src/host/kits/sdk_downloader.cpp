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
        batch.files.push_back({json.Text("targeturl"), json.Text("filepath"), hash == "NotMD5" ? "" : hash, first, size});
    }
    return batch;
}

void SdkDownloader::Begin()
{
    TellJob("__DOWNLOAD_START__");
    FetchNext();
}

void SdkDownloader::FetchNext()
{
    const Batch& batch = batches.front();
    if (batch.next == batch.files.size()) {
        TellJob("__DOWNLOAD_END__");
        batches.pop_front();
        if (!batches.empty()) Begin();
        return;
    }
    const File& file = batch.files[batch.next];
    fetch = Make<HttpFetch>(file.url);
    if (file.size > 0) {
        const std::string last = std::to_string(file.first + file.size - 1);
        fetch->request.SetHeader("Range", "bytes=" + std::to_string(file.first) + "-" + last);
    }
    fetch->completed.Add(this, &SdkDownloader::OnFetched);
    fetch->Send();
    if (!std::exchange(isWatching, true)) Watch();
}

void SdkDownloader::OnFetched(AsyncOperation* operation)
{
    if (operation != fetch.Get()) return;  // cancelled
    Batch& batch = batches.front();
    batch.received += static_cast<int64_t>(fetch->data.size());
    TellFile(Store(batch, batch.files[batch.next], *std::exchange(fetch, nullptr)));
    TellProgress();
    FetchNext();
}

int SdkDownloader::Store(const Batch& batch, const File& file, const HttpFetch& fetched)
{
    if (!HostPaths::StaysBelow(file.path)) return Invalid;
    if (fetched.result != HttpFetch::Result::Success) return NoConnection;
    if (file.size > 0 && static_cast<int64_t>(fetched.data.size()) != file.size) return WrongSize;
    if (!file.hash.empty() && !NoCase::Equal(Crypto::ToHex(Md5::Of(fetched.data)), file.hash)) return WrongHash;
    try {
        const std::filesystem::path path = std::filesystem::path(batch.folder) / file.path;
        std::filesystem::create_directories(path.parent_path());
        ReplaceFile(path.string(), fetched.data);
        return Success;
    } catch (const std::system_error& error) {
        constexpr int NoSpace = 5;
        return error.code() == std::errc::no_space_on_device ? NoSpace : WriteError;
    }
}

void SdkDownloader::Cancel()
{
    if (fetch) std::exchange(fetch, nullptr)->Abort();
    while (batches.front().next < batches.front().files.size()) TellFile(Cancelled);
    FetchNext();
}

void SdkDownloader::Watch()
{
    constexpr double Interval = 0.5;  // seconds
    isWatching = static_cast<bool>(fetch);
    if (!isWatching) return;
    TellProgress();
    PeerClock::After(Interval, Call(this, &SdkDownloader::Watch));
}

void SdkDownloader::TellProgress()
{
    int64_t bytes = batches.front().received;
    if (fetch)
        bytes += static_cast<int64_t>(fetch->progress() * static_cast<float>(batches.front().files[batches.front().next].size));
    SdkPeer::Answer("DL_OnProgress", 0, Json::Object({{"bytes", bytes}}).Write());
}

void SdkDownloader::TellFile(int code)
{
    Batch& batch = batches.front();
    const std::string& path = batch.files[batch.next++].path;
    const Json result = Json::Object({{"type", "task"}, {"downloadid", batch.id}, {"code", code}, {"filepath", path}});
    SdkPeer::Answer("DL_OnFinish", 0, result.Write());
}

void SdkDownloader::TellJob(const char* event)
{
    const Json job = Json::Object({{"type", "job"}, {"code", 0}, {"filename", event}, {"downloadid", batches.front().id}});
    SdkPeer::Answer("DL_OnFinish", 0, job.Write());
}

}
