/*
 * Times fetching the same set of files from a local server in two ways: through the download
 * proxy, driven frame by frame, and with one curl handle that takes the files in turn. Site writes
 * the files, serves them and lists them as tasks with address, length and hash. Both benchmarks
 * empty the output folder outside the measured time, so an iteration starts without the files of
 * the one before. The ratio at the end holds the proxy to twice the time of bare curl.
 */
#include "../tests/support/file_server/file_server.h"
#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "host/codecs/crypto.h"
#include "host/device/whole_file.h"
#include "host/net/curl_transport.h"
#include "host/scene/frame_loop.h"
#include "ratio.h"
#include "update/download/download_proxy.h"

#include <benchmark/benchmark.h>
#include <curl/curl.h>
#include <filesystem>

using namespace Draxen;
using namespace Draxen::Update;
namespace fs = std::filesystem;

namespace
{

/// 2,000 small files and one of 200 MB on a server of this machine.
struct Site {
    const std::string folder = MakeFolder();
    // Its initializer reads folder, so it must stay declared after it. The directory itself is
    // created only in the constructor body.
    FileServer server{folder + "/site"};
    DownloadTasks tasks;

    Site()
    {
        fs::create_directories(folder + "/site");
        for (int i = 0; i < 2000; ++i) Add(std::to_string(i), 4096);
        Add("large", 200'000'000);
    }
    ~Site() { fs::remove_all(folder); }

    static std::string MakeFolder()
    {
        // mkdtemp replaces the six X in place, so it needs a writable buffer.
        std::string pattern = (fs::temp_directory_path() / "download-XXXXXX").string();
        return mkdtemp(pattern.data());
    }
    void Add(const std::string& name, size_t size)
    {
        // The name opens the content, so the files differ in their hashes. A name must not be
        // longer than size, or the unsigned subtraction wraps around.
        const std::string bytes = name + std::string(size - name.size(), '.');
        ReplaceFile(folder + "/site/" + name, bytes);
        DownloadTask& task = *tasks.emplace_back(Make<DownloadTask>());
        task.fileUrl = server.Url(name);
        task.filePath = folder + "/out/" + name;
        task.md5 = Crypto::ToHex(Md5::Of(bytes));
        task.size = std::ssize(bytes);
    }
    void EmptyOutput(benchmark::State& state) const
    {
        state.PauseTiming();
        fs::remove_all(folder + "/out");
        fs::create_directories(folder + "/out");
        state.ResumeTiming();
    }
};

void DownloadByProxy(benchmark::State& state)
{
    const Site site;
    // Kept so that the shared transport can be put back at the end, since other benchmarks run in
    // the same process.
    const auto before = HttpTransport::current();
    HttpTransport::Use(std::make_shared<CurlTransport>());
    const auto requests = Make<Manager::AsyncRequestManager>();
    AppFacade::asyncManager = requests;
    for (auto _ : state) {
        site.EmptyOutput(state);
        const auto request = DownloadProxy::Instance().StartDownloadAsync(DownloadType::ResPack, site.tasks, NormalSpeed,
                                                                          DownloadNetwork::EnableWifi, nullptr);
        requests->StartRequest(request);
        // The request is advanced by hand here, in place of the game's own loop, and without
        // sleeping between rounds.
        while (!request->isDone()) {
            FrameLoop::Step(0);
            requests->CommonUpdate();
            requests->CommonLateUpdate();
        }
        if (request->resultCode != DownloadResult::Success) state.SkipWithError("the download failed");
    }
    HttpTransport::Use(before);
}

struct Sink {
    std::FILE* file;
    Md5 md5;

    // The unnamed argument is curl's element size, which is 1, so size is the number of bytes.
    // Returning fewer than that makes curl end the transfer with an error.
    static size_t Take(const char* bytes, size_t, size_t size, Sink* sink)
    {
        sink->md5.Add({bytes, size});
        return std::fwrite(bytes, 1, size, sink->file);
    }
};

void DownloadByBareCurl(benchmark::State& state)
{
    const Site site;
    CURL* curl = curl_easy_init();
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, &Sink::Take);
    for (auto _ : state) {
        site.EmptyOutput(state);
        for (const Held<DownloadTask>& task : site.tasks) {
            Sink sink{std::fopen(task->filePath.c_str(), "wb")};
            curl_easy_setopt(curl, CURLOPT_URL, task->fileUrl.c_str());
            curl_easy_setopt(curl, CURLOPT_WRITEDATA, &sink);
            curl_easy_perform(curl);
            std::fclose(sink.file);
            // The hash is of the bytes as they were received, so a file that arrived cut short
            // differs here.
            if (Crypto::ToHex(sink.md5.Finish()) != task->md5) state.SkipWithError("a file is damaged");
        }
    }
    curl_easy_cleanup(curl);
}

}

// An iteration moves 2,000 * 4,096 + 200,000,000 = 208,192,000 bytes. Waiting for them costs no
// processor time, so the clock is what counts, and the reporter follows that choice for the ratio.
BENCHMARK(DownloadByProxy)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(DownloadByBareCurl)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);
static const Ratio downloading("DownloadByProxy", "DownloadByBareCurl", 2);
