/*
 * Checks downloads from the merging of ranges to the files on the disk, over two transports: the
 * client's own web requests against a fake network, and the platform's downloader, whose part the
 * test plays. Begin has the proxy create a request and then starts it, and ResultOf steps frames
 * until it is done. The kit's tests record the JSON calls sent to the platform and feed its
 * reports back through the proxy's notifications.
 */
#include "core/utils.h"
#include "host/device/whole_file.h"
#include "host/kits/java.h"
#include "host/kits/sdk_downloader.h"
#include "host/kits/sdk_peer.h"
#include "support/update_test.h"
#include "update/download/async_md5_checker.h"
#include "update/download/md5_checker_request.h"
#include "update/download/merged_tasks.h"
#include "update/download/web_file_request_manager.h"
#include "update/version_interface.h"

using namespace Draxen;
using namespace Draxen::Update;
using namespace Draxen::Request;
using DZ::Utils::Utils;

namespace
{

class DownloadTest : public UpdateTest
{
protected:
    // An offset of 0 or more asks for a range of the file; the default of -1 asks for the whole
    // file.
    static Held<DownloadTask> Task(const std::string& name, int64_t size, int offset = -1)
    {
        const auto task = Make<DownloadTask>();
        task->fileUrl = "http://site.test/" + name;
        task->filePath = Sandbox(name);
        task->size = size;
        task->offset = offset;
        return task;
    }
    // The proxy only creates or shares the request; it needs StartRequest to run.
    Held<DownloadProxyRequest> Begin(DownloadTasks tasks, int speedType = NormalSpeed, DownloadType type = DownloadType::ResPack)
    {
        const auto request = proxy.StartDownloadAsync(type, std::move(tasks), speedType, DownloadNetwork::EnableWifi, nullptr);
        requests->StartRequest(request);
        return request;
    }
    std::string_view ResultOf(const Held<DownloadProxyRequest>& request)
    {
        StepUntil([&] { return request->isDone(); });
        return NameOf(request->resultCode);
    }

    DownloadProxy& proxy = DownloadProxy::Instance();
};

/// The test plays the platform's downloader.
class KitDownloadTest : public DownloadTest
{
protected:
    KitDownloadTest()
    {
        // Sends the downloads to the platform's kit instead of the web requests.
        proxy.UseWebRequest = false;
        JavaHost::Define(SdkPeer::ClassName).Method("extendFuncDL", [this](const std::string& text) {
            calls.push_back(Json::Parse(text));
        });
    }
    // The Java method was replaced for the whole process, so the usual downloader has to be put
    // back.
    ~KitDownloadTest() override { SdkDownloader::Define(); }

    // Reports an event of a whole batch. The batch's own id goes back with it, so that the proxy
    // can match it to the request.
    void Job(const Json& batch, const char* event, int code = 0)
    {
        proxy.OnNotifyZentroFinish(
            Json::Object({{"type", "job"}, {"filename", event}, {"code", code}, {"downloadid", batch["downloadid"]}}).Write());
    }
    // Reports the outcome of a single file, with 0 for success.
    void File(const Json& batch, const char* path, int code)
    {
        const Json files = Json::List({Json::Object({{"filepath", path}, {"code", code}})});
        proxy.OnNotifyZentroFinish(
            Json::Object({{"type", "task"}, {"downloadid", batch["downloadid"]}, {"tasks", files}}).Write());
    }

    std::vector<Json> calls;
};

}

TEST_F(DownloadTest, NeighbouringRangesOfOneFileMerge)
{
    // Writes each merged task as its file, size and ranges, so that one string shows the grouping
    // as well as the order.
    const auto shapes = [](const DownloadTasks& tasks, TaskMergeMode mode) {
        std::string text;
        for (const auto& task : GetMergeTasks(tasks, mode, 2097152)) {
            const auto ranges = task.As<MultiRangeDownloadTask>();
            text += Format("[{0} {1} {2}]", task->LocalFilePath(), task->size, ranges ? ranges->mulitRange : "");
        }
        return text;
    };
    const DownloadTasks tasks{Task("b", 5, 0), Task("a", 10, 3000000), Task("a", 50, 150), Task("a", 150, 0)};
    // Blocks join only ranges that touch: 0-149 and 150-199 become 200 bytes, while the range at
    // 3000000 stays apart. Multi-range takes all three into one request of 150 + 50 + 10 = 210
    // bytes. The input order doesn't matter.
    EXPECT_EQ(shapes(tasks, TaskMergeMode::Block), "[temp/a_0_200 200 ][a 10 ][b 5 ]");
    EXPECT_EQ(shapes(tasks, TaskMergeMode::MultiRange), "[temp/a_0_210 210 0-149,150-199,3000000-3000009][b 5 ]");

    // The second range lies within the first, so a block of 100 bytes covers both. Multi-range
    // leaves them as separate requests.
    const DownloadTasks overlapping{Task("a", 100, 0), Task("a", 10, 50)};
    EXPECT_EQ(shapes(overlapping, TaskMergeMode::Block), "[temp/a_0_100 100 ]");
    EXPECT_EQ(shapes(overlapping, TaskMergeMode::MultiRange), "[a 100 ][a 10 ]");

    DownloadTasks many;
    for (int i = 0; i < 300; ++i) many.push_back(Task("a", 1, 100'000 + i));
    // The length of the range list is limited: 214 entries such as "100000-100000," take 2996
    // characters, and one more would pass 3000.
    EXPECT_EQ(GetMergeTasks(many, TaskMergeMode::MultiRange, 0).at(0)->size, 214);  // 14 characters each
}

TEST_F(DownloadTest, TokensLimitTheRequestsAndALostNetworkStartsNoMore)
{
    DownloadTasks tasks;
    for (const char* name : {"a", "b", "c", "d", "e"}) {
        tasks.push_back(Task(name, 1));
        network->Set(tasks.back()->fileUrl, {.body = name, .frames = 3});
    }
    const auto slow = Begin(tasks, LowSpeed);
    // At low speed one request runs at a time, although five files wait.
    EXPECT_EQ(network->requests().size(), 1u);
    EXPECT_EQ(ResultOf(slow), "Success");

    network->Set(tasks[0]->fileUrl, {.error = "no route"});
    network->Set(tasks[1]->fileUrl, {.body = "too long", .frames = 3});
    const auto lost = Begin(tasks);
    EXPECT_EQ(ResultOf(lost), "NetworkLost");
    // Five requests came from the first download. Of the second only a, b and c were started; once
    // a has lost the network, d and e aren't tried. The answer for c was already on its way and
    // still counts.
    EXPECT_EQ(network->requests().size(), 5u + 3);
    EXPECT_EQ(lost->GetSuccessTasks(), DownloadTasks{tasks[2]});
}

TEST_F(DownloadTest, ASecondStartSharesTheRequestOnlyForTheSameFiles)
{
    network->Set("http://site.test/b", {.body = "b"});
    const auto first = Begin({Task("a", 1)});
    EXPECT_EQ(Begin({Task("a", 1)}), first);

    const auto second = Begin({Task("b", 1)});
    // Other files need a new request, and that stops the first one.
    EXPECT_NE(second->downloadID, first->downloadID);
    EXPECT_EQ(ResultOf(second), "Success");
    EXPECT_EQ(ResultOf(first), "Stop");
    EXPECT_EQ(ReadWholeFile(Sandbox("b")), "b");
}

TEST_F(DownloadTest, WhatLiesOnTheDiskDecidesWhatIsAsked)
{
    // Each row gives the file found on the disk, the flags, the expected result, the number of
    // requests and the final content, with no value where no file may be left. "evil" is as long
    // as "good", so only the checksum tells them apart. A complete temporary file is taken without
    // asking, while one that is too long or too short costs one request.
    const struct {
        const char *file, *content;
        bool isRenew, isDynamic;
        WebFileRequest::RequestResult result;
        size_t requests;
        std::optional<std::string> target;
    } cases[] = {
        {"a", "good", false, false, WebFileRequest::RequestResult::Ok, 0, "good"},
        {"a", "evil", false, false, WebFileRequest::RequestResult::ErrorMD5, 0, {}},
        {"a", "evil", true, false, WebFileRequest::RequestResult::Ok, 1, "good"},
        {"a.dztmp", "good", false, false, WebFileRequest::RequestResult::Ok, 0, "good"},
        {"a.dztmp", "too long", false, false, WebFileRequest::RequestResult::Ok, 1, "good"},
        {"a", "good", false, true, WebFileRequest::RequestResult::Ok, 0, "good"},
        {"a", "evil", false, true, WebFileRequest::RequestResult::Ok, 1, "good"},
        {"a.dztmp", "go", false, true, WebFileRequest::RequestResult::Ok, 1, "good"},
    };
    const auto task = Task("a", 4);
    task->md5 = Utils::GetMD5("good");
    network->Set(task->fileUrl, {.body = "good"});
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        // The row before may have left its result here, and it would decide the next row.
        std::filesystem::remove(task->filePath);
        Write(Sandbox(c.file), c.content);
        const size_t before = network->requests().size();
        task->isRenew = c.isRenew;

        const auto request = Make<WebFileRequest>();
        request->isDynamicPatch = c.isDynamic;
        request->Setup(*task, 10);
        requests->StartRequest(request);
        // The checksum may run on a worker thread, so this waits in real time.
        WaitUntil([&] { return request->isDone(); });
        request->Dispose();
        EXPECT_EQ(request->Result, c.result);
        EXPECT_EQ(network->requests().size() - before, c.requests);
        EXPECT_EQ(ReadWholeFile(task->filePath), c.target);
    }
}

TEST_F(DownloadTest, AServerThatSendsMoreThanAnnouncedIsCutShort)
{
    // The server keeps the connection open after nine bytes. Ending within a second shows that the
    // excess over the announced four ended the download, not a timeout.
    network->Set("http://site.test/a", {.body = "and so on", .stalls = true});
    const double start = Time::realtimeSinceStartup();
    EXPECT_EQ(ResultOf(Begin({Task("a", 4)})), "ErrorSize");
    EXPECT_LT(Time::realtimeSinceStartup() - start, 1);
    EXPECT_FALSE(std::filesystem::exists(Sandbox("a.dztmp")));
}

TEST_F(DownloadTest, AFileOfUnknownSizeMayBeLargeButNotEndless)
{
    // Size 0 means unknown. One byte over the limit fails if the server still holds the connection
    // open, but a body that ends there is accepted.
    std::string large(WebFileRequest::LargestUnannounced + 1, 'x');
    for (const bool isEndless : {true, false}) {
        network->Set("http://site.test/a", {.body = large, .stalls = isEndless});
        EXPECT_EQ(ResultOf(Begin({Task("a", 0)})), isEndless ? "ErrorSize" : "Success");
    }
}

TEST_F(DownloadTest, AFileInUseStaysUntilAGoodOneHasCome)
{
    const auto task = Task("a", 4);
    task->md5 = Utils::GetMD5("good");
    // The empty body stands for a lost network. "evil" arrives with the right size and fails only
    // at the checksum. In both cases the old file must stay, even when a renewal was asked for.
    for (const char* body : {"", "evil"}) {
        for (const bool isRenew : {false, true}) {
            Write(task->filePath, "old!");
            network->Set(task->fileUrl, {.body = body, .error = *body ? "" : "no route"});
            task->isRenew = isRenew;
            const auto request = Make<WebFileRequest>();
            request->isDynamicPatch = true;
            request->Setup(*task, 10);
            requests->StartRequest(request);
            const auto isDone = [&] { return request->isDone(); };
            EXPECT_TRUE(StepUntil(isDone) || WaitUntil(isDone));  // first the retries' time, then the checksum's thread
            request->Dispose();
            EXPECT_NE(request->Result, WebFileRequest::RequestResult::Ok);
            EXPECT_EQ(ReadWholeFile(task->filePath), "old!");
        }
    }
}

TEST_F(DownloadTest, ServersMayJoinRangesThatTouch)
{
    // Bytes 0-3 arrive as one part for the two tasks at 0 and 2, so parts can't be matched to
    // tasks one to one. The header names differ in case, which HTTP allows.
    constexpr char joined[] =
        "\r\n--P\r\nContent-range: bytes 0-3/20\r\n\r\nabcd\r\n--P\r\nContent-Range: bytes 8-9/20\r\n\r\nij";
    const struct {
        const char* body;
        std::vector<std::pair<int, const char*>> parts;
    } cases[] = {{joined, {{0, "ab"}, {2, "cd"}, {8, "ij"}}}, {"abcd", {{0, "ab"}, {2, "cd"}}}};
    // The second case has no multipart framing at all: its two ranges touch, so the server may
    // send them as one plain range.
    proxy.WebRequestMegeMode = TaskMergeMode::MultiRange;
    std::filesystem::create_directories(Sandbox("temp"));
    for (const auto& [body, parts] : cases) {
        network->Set("http://site.test/data", {.status = 206, .body = body});
        DownloadTasks tasks;
        for (const auto& [offset, content] : parts) {
            tasks.push_back(Task("data", 2, offset));
            tasks.back()->filePath = Sandbox(content);
            tasks.back()->md5 = Utils::GetMD5(content);
        }
        EXPECT_EQ(ResultOf(Begin(tasks, NormalSpeed, DownloadType::Patch)), "Success");
        for (const auto& [offset, content] : parts) EXPECT_EQ(ReadWholeFile(Sandbox(content)), content);
    }
}

TEST_F(DownloadTest, LargeFilesAreCheckedOnAWorkerOrABlockEachFrame)
{
    // One byte above the minimum, so that the check goes to a worker.
    const std::string path = Sandbox("large"), bytes(AsyncMD5Checker::AsyncCheckMinSize + 1, 'x'), md5 = Utils::GetMD5(bytes);
    Write(path, bytes);
    AsyncMD5Checker::StartCheck(path, md5);
    // Stopping right after a start must not disturb the checks that follow, though they read the
    // same file.
    AsyncMD5Checker::StopCheck();
    const auto right = AsyncMD5Checker::StartCheck(path, md5), wrong = AsyncMD5Checker::StartCheck(path, Utils::GetMD5(""));
    EXPECT_TRUE(WaitUntil([&] { return right->IsDone() && wrong->IsDone(); }));
    EXPECT_TRUE(right->IsEqual() && !wrong->IsEqual());

    const auto checker = Make<MD5CheckerRequest>();
    Start(checker->StartCheck(path, md5));
    // The first block is already read when the routine starts; two more frames finish the file.
    EXPECT_NEAR(checker->Progress, 0.4f, 0.001f);
    Step();
    EXPECT_FALSE(checker->IsDone);
    Step();
    EXPECT_TRUE(checker->IsDone && checker->IsEqual);

    Start(checker->StartCheck(path, md5));
    checker->Stop();
    Step();
    // A stopped check ends as done but not equal, even though the sum was right, so nobody waits
    // for it or takes the file as verified.
    EXPECT_TRUE(checker->IsDone && !checker->IsEqual);
}

TEST_F(KitDownloadTest, FilesGoOutInBatchesOfFiveHundred)
{
    DownloadTasks tasks;
    for (int i = 0; i < 1200; ++i) tasks.push_back(Task("f" + std::to_string(i), 10, 100));
    const auto request = Begin(tasks, NormalSpeed, DownloadType::Patch);
    // 1200 files make batches of 500, 500 and 200. Their ids count from 0, so the third ends in
    // "_2" and begins with f1000.
    ASSERT_EQ(calls.size(), 3u);
    EXPECT_EQ(calls[2].Text("downloadid"), request->downloadID + "_2");
    EXPECT_EQ(calls[2]["downfile"].size(), 200u);
    EXPECT_EQ(calls[2]["downfile"].Items()[0].Write(),
              R"({"targeturl":"http://site.test/f1000","filepath":"f1000","first":100,"last":110,"hash":""})");

    proxy.StopDownload();
    EXPECT_EQ(calls.at(3).Text("methodId") + " " + calls.at(4).Text("methodId"), "downloadqueueclear downloadcancel");

    DzManager::Instance().SetDownloadSpeed("ext_0", LowSpeed);
    VersionInterface::EnableBackgroundDownload(true);
    EXPECT_EQ(calls.at(5)["options"].Text("mode"), "low");
    EXPECT_EQ(calls.at(6)["options"].Write(), R"({"backgroundalive":true})");
}

TEST_F(KitDownloadTest, TheFilesCodesDecideTheResult)
{
    // Each row lists the reports, the result and the number of files that arrived. Neither "A" nor
    // a second report for "a" counts as another file, so in the second row b is missing and the
    // batch ends in an error. In the last two rows the code of the failed file picks the result,
    // and the other file still counts.
    const struct {
        std::vector<std::pair<const char*, int>> reports;
        const char* result;
        size_t arrived;
    } cases[] = {{{{"a", 0}, {"A", 0}, {"b", 0}}, "Success", 2},
                 {{{"a", 0}, {"a", 0}}, "Error", 1},
                 {{{"a", 5}, {"b", 0}}, "SpaceNotEnough", 1},
                 {{{"a", 0}, {"b", 12}}, "Stop", 1}};
    for (const auto& c : cases) {
        const auto request = Begin({Task("a", 10), Task("b", 10)});
        const Json batch = calls.back();
        proxy.OnNotifyZentroProgress(R"({"bytes": 15})");  // of the download before
        Job(batch, "__DOWNLOAD_START__");
        // Neither this event with code 0 nor the damaged message below may end the request; the
        // files' reports decide.
        Job(batch, "__DOWNLOAD_NETWORK_LOST__", 0);
        proxy.OnNotifyZentroFinish("{ damaged");
        for (const auto& [path, code] : c.reports) File(batch, path, code);
        EXPECT_EQ(request->GetDownloadSize(), static_cast<int64_t>(c.arrived) * 10);
        Job(batch, "__DOWNLOAD_END__");
        EXPECT_EQ(ResultOf(request), c.result);
        // A stop after the end must not change the result.
        request->Stop(DownloadResult::NetworkChanged);
        EXPECT_EQ(NameOf(request->resultCode), c.result);
        EXPECT_EQ(request->GetSuccessTasks().size(), c.arrived);
    }
}

TEST_F(KitDownloadTest, TheSpeedRisesGentlyAndAMinuteWithoutBytesRestarts)
{
    const auto request = Begin({Task("a", 11'000)});
    Step();
    // Only the first report counts: 10 would be a step back, and 99999 is more than the whole
    // file.
    for (const char* report : {R"({"bytes": 1000})", R"({"bytes": 10})", R"({"bytes": 99999})"})
        proxy.OnNotifyZentroProgress(report);
    TimeSource::Advance(0.98);
    Step();
    // About a second has brought 1000 bytes, but the shown speed rises only to a tenth of that.
    // The 10,000 bytes left at 100 a second give 100 seconds.
    EXPECT_NEAR(request->downloadSpeed, 100, 1);
    EXPECT_NEAR(request->remainTime, 100, 1);

    proxy.OnAppPause(true);  // the kit works on in the background
    TimeSource::Advance(100);
    proxy.OnAppPause(false);
    const double resumed = Time::realtimeSinceStartup();
    EXPECT_EQ(ResultOf(request), "Restart");
    // The 100 seconds in the background don't count toward the minute without bytes; it begins
    // anew on return.
    EXPECT_NEAR(Time::realtimeSinceStartup() - resumed, 60, 0.2);
    EXPECT_EQ(request->remainTime, -1);
}
