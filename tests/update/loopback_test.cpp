/*
 * Downloads from the fixture's own HTTP file server and checks the files on disk, the ranges the
 * server was asked for and the result code. The fixture serves two files of pseudo-random bytes,
 * and Task describes a range of one with the MD5 it must have. Begin starts a request and keeps it
 * in last, Result runs it to its end, and Download does both. Many tests spoil the server,
 * download, heal it and download the same tasks again, so partial files carry over, while
 * StartOver clears them between cases. Taking the request log empties it, so it is taken before a
 * download whose ranges are checked.
 */
#include "core/utils.h"
#include "host/device/whole_file.h"
#include "host/kits/java.h"
#include "host/kits/sdk_peer.h"
#include "host/net/curl_transport.h"
#include "platform/kit/rer_e3d_callback_message.h"
#include "support/file_server/file_server.h"
#include "support/own_process.h"
#include "support/update_test.h"
#include "update/download/web_file_request_manager.h"

#include <random>

using namespace Draxen;
using namespace Draxen::Update;
namespace fs = std::filesystem;
using Fault = FileServer::Fault;

namespace
{

// Begin hands the same instance to every request, so a test that sets isSet must clear it before
// its next download.
struct StopFlag : Shared, DownloadStopHandler {
    bool isSet = false;
    bool NeedStop() override { return isSet; }
};

/// Downloads from a real server with two data files.
class LoopbackTest : public UpdateTest
{
protected:
    static constexpr int DataSize = 300'000;

    LoopbackTest()
    {
        // The default seed gives the same bytes in every run. The second process of
        // ANewProcessResumesTheDownload needs this: it computes the expected MD5 from its own
        // data, while the bytes come from the first process's server.
        std::mt19937 random;
        for (const char* name : {"0.dat", "1.dat"}) {
            for (int i = 0; i < DataSize; ++i) data[name] += static_cast<char>(random());
            Write(folder.path + "/site/" + name, data[name]);
        }
        HttpTransport::Use(std::make_shared<CurlTransport>());
        kit->AddComponent<KrHubSdk::RerE3dCallbackMessage>();
        JavaClass(SdkPeer::ClassName).Call("setCallbackModule", "Kit");
    }
    ~LoopbackTest() override
    {
        // All request tokens must be back after each test, however its downloads ended.
        EXPECT_EQ(WebFileRequestManager::tokens.tokenCount, RequestTokens::NormalRequestToken);
        HttpTransport::Use(network);
        DestroyNow(kit.Get());
    }

    /// A range of a data file, or all of it.
    Held<DownloadTask> Task(const std::string& name, int offset = -1, int size = DataSize)
    {
        const auto task = Make<DownloadTask>();
        task->fileUrl = server.Url(name);
        // The offset keeps ranges of one file apart: 0.dat from 100 goes to patch/0.dat.100. Two
        // tasks with the same name and offset share a target, whatever their sizes.
        task->filePath = Sandbox(Format("patch/{0}.{1}", name, offset));
        // The sum covers the asked range alone. Offset -1 stands for the whole file and counts as
        // 0 here.
        task->md5 =
            DZ::Utils::Utils::GetMD5(data[name].substr(static_cast<size_t>(std::max(offset, 0)), static_cast<size_t>(size)));
        task->offset = offset;
        task->size = size;
        task->isRenew = false;
        return task;
    }
    // Four ranges of 0.dat and two of 1.dat, not in order of position. Tests rely on the places:
    // tasks[1] covers bytes 5 to 70'004 of 1.dat, and so the spoiled byte 60'000, while the last
    // task begins after it.
    DownloadTasks Patch()
    {
        return {Task("0.dat", 200'000, 100'000), Task("1.dat", 5, 70'000),  Task("0.dat", 0, 100),
                Task("0.dat", 100, 1),           Task("0.dat", 5000, 3000), Task("1.dat", 80'000, 9)};
    }
    static bool IsIntact(const Held<DownloadTask>& task) { return DZ::Utils::Utils::GetFileMD5(task->filePath) == task->md5; }
    static int64_t PartialSize(const Held<DownloadTask>& task)
    {
        return Utility::FileUtil::GetFileSize(task->filePath + ".dztmp");
    }

    // Returns while the request still runs, so that a test can add listeners or interrupt it
    // before calling Result.
    Held<DownloadProxyRequest> Begin(const DownloadTasks& tasks, DownloadType type = DownloadType::Patch)
    {
        last = DownloadProxy::Instance().StartDownloadAsync(type, tasks, NormalSpeed, DownloadNetwork::EnableWifi, stop.Get());
        requests->StartRequest(last);
        return last;
    }
    // Needs a Begin before it. The code is read after Dispose, and tests go on to read the success
    // tasks from last as well.
    std::string_view Result()
    {
        WaitUntil([&] { return last->isDone(); });
        last->Dispose();
        return NameOf(last->resultCode);
    }
    std::string_view Download(const DownloadTasks& tasks, DownloadType type = DownloadType::Patch)
    {
        Begin(tasks, type);
        return Result();
    }
    // Sorted, so that the order in which requests reach the server does not matter.
    std::vector<std::string> TakeRanges()
    {
        std::vector<std::string> ranges;
        for (const auto& [path, range] : server.TakeRequests()) ranges.push_back(path + " " + range);
        std::ranges::sort(ranges);
        return ranges;
    }
    void StartOver()
    {
        fs::remove_all(Sandbox("patch"));
        server.Heal();
        server.TakeRequests();
    }

    using Ranges = std::vector<std::string>;
    std::map<std::string, std::string> data;
    FileServer server{folder.path + "/site"};
    const Held<StopFlag> stop = Make<StopFlag>();
    const Ref<GameObject> kit = GameObject::Create("Kit");
    Held<DownloadProxyRequest> last;
};

}

TEST_F(LoopbackTest, ThePatchArrivesIntactByEveryRoad)
{
    const struct {
        bool byWeb;
        TaskMergeMode mode;
        bool asWholeFiles;
        size_t requests;
    } roads[] = {{true, TaskMergeMode::None, false, 6},       {true, TaskMergeMode::Block, false, 3},
                 {true, TaskMergeMode::MultiRange, false, 2}, {true, TaskMergeMode::Block, true, 2},
                 {false, TaskMergeMode::None, false, 6},      {false, TaskMergeMode::None, true, 2}};
    DownloadProxy& proxy = DownloadProxy::Instance();
    // The three requests expected of Block fit 0 to 7'999 and 200'000 to 299'999 of 0.dat and 5 to
    // 80'008 of 1.dat. MultiRange needs one request for each file, so two.
    proxy.WebRequestMergeLimit = 100'000;
    for (const auto& road : roads) {
        SCOPED_TRACE(&road - roads);
        StartOver();
        proxy.UseWebRequest = road.byWeb;
        proxy.WebRequestMegeMode = road.mode;
        const DownloadTasks tasks = road.asWholeFiles ? DownloadTasks{Task("0.dat"), Task("1.dat")} : Patch();
        // Counts a task only if its file is already intact at the target when the listener is
        // called. The listener is added after the start, so the count is full only if no task ends
        // inside Begin.
        size_t told = 0;
        Begin(tasks, road.asWholeFiles ? DownloadType::ResPack : DownloadType::Patch)
            ->OnDownloadTaskFinish.Add([&](bool, Held<DownloadTask> task) { told += IsIntact(task); });

        EXPECT_EQ(Result(), "Success");
        EXPECT_EQ(told, tasks.size());
        EXPECT_TRUE(std::ranges::is_permutation(last->GetSuccessTasks(), tasks));
        EXPECT_EQ(last->GetDownloadSize(), last->TotalFileSize);
        EXPECT_EQ(server.TakeRequests().size(), road.requests);
        EXPECT_TRUE(!fs::exists(Sandbox("temp")) || fs::is_empty(Sandbox("temp")));
        EXPECT_FALSE(proxy.CurrentRequest);
    }
}

TEST_F(LoopbackTest, ACutDownloadResumesAtItsByteAndNoErrorPageGetsIn)
{
    // The cut is at a position of the file, not of the answer: the whole file leaves 123'456
    // bytes, the range from 100'000 leaves 23'456. Both resume at 123'456. The range ends at
    // 100'000 + 50'000 - 1 = 149'999, while a whole file is asked for with an open end.
    for (const auto& [task, resumed] :
         {std::pair{Task("0.dat"), "0.dat bytes=123456-"}, {Task("0.dat", 100'000, 50'000), "0.dat bytes=123456-149999"}}) {
        server.Spoil("0.dat", Fault::Cut, 123'456);
        EXPECT_EQ(Download({task}), "NetworkLost");
        const int64_t present = PartialSize(task);
        // A partial file exists now, and the body of the error answer must not be appended to it.
        server.Spoil("0.dat", Fault::Unavailable);
        EXPECT_EQ(Download({task}), "Error");
        EXPECT_EQ(PartialSize(task), present);
        EXPECT_FALSE(fs::exists(task->filePath));

        server.Heal();
        server.TakeRequests();
        EXPECT_EQ(Download({task}), "Success");
        EXPECT_EQ(TakeRanges(), Ranges{resumed});
        EXPECT_TRUE(IsIntact(task));
    }
}

/// The test runs itself as the second process, which is told the first one's address and path.
TEST_F(LoopbackTest, ANewProcessResumesTheDownload)
{
    const auto task = Task("0.dat");
    // Set only for the second process, which fetches from the first one's server to the first
    // one's path. The remaining checks are made by the first.
    if (const char* url = getenv("RESUMED_URL")) {
        task->fileUrl = url;
        task->filePath = getenv("RESUMED_PATH");
        EXPECT_EQ(Download({task}), "Success");
        return;
    }
    server.Spoil("0.dat", Fault::Cut, 123'456);
    EXPECT_EQ(Download({task}), "NetworkLost");
    server.Heal();

    setenv("RESUMED_URL", task->fileUrl.c_str(), true);
    setenv("RESUMED_PATH", task->filePath.c_str(), true);
    const auto second = OwnProcess::RunProgram("test_update", "--gtest_filter=*.ANewProcessResumesTheDownload");
    unsetenv("RESUMED_URL");
    EXPECT_EQ(second.exitCode, 0) << second.output;
    EXPECT_EQ(TakeRanges(), (Ranges{"0.dat bytes=0-", "0.dat bytes=123456-"}));
    EXPECT_TRUE(IsIntact(task));
}

TEST_F(LoopbackTest, ABadFileNeverReachesItsTargetAndARetryHealsIt)
{
    using enum TaskMergeMode;
    // Of the six tasks, a flipped byte 60'000 spoils only tasks[1], so five arrive. The other
    // faults cost both tasks of 1.dat and leave the four of 0.dat.
    const struct {
        TaskMergeMode mode;
        Fault fault;
        const char* result;
        size_t arrived;
    } cases[] = {{None, Fault::FlipByte, "ErrorMD5", 5},       {Block, Fault::FlipByte, "ErrorMD5", 5},
                 {MultiRange, Fault::FlipByte, "ErrorMD5", 5}, {None, Fault::IgnoreRange, "ErrorSize", 4},
                 {Block, Fault::IgnoreRange, "ErrorSize", 4},  {MultiRange, Fault::IgnoreRange, "ErrorMD5", 4},
                 {MultiRange, Fault::Unavailable, "Error", 4}, {MultiRange, Fault::Cut, "NetworkLost", 4}};
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        StartOver();
        DownloadProxy::Instance().WebRequestMegeMode = c.mode;
        const DownloadTasks tasks = Patch();
        server.Spoil("1.dat", c.fault, 60'000);
        EXPECT_EQ(Download(tasks), c.result);
        EXPECT_EQ(last->GetSuccessTasks().size(), c.arrived);
        EXPECT_FALSE(fs::exists(tasks[1]->filePath));
        EXPECT_TRUE(std::ranges::all_of(last->GetSuccessTasks(), IsIntact));

        // No StartOver here: whatever the failure left on disk must not keep the retry from
        // succeeding.
        server.Heal();
        EXPECT_EQ(Download(tasks), "Success");
        EXPECT_TRUE(std::ranges::all_of(tasks, IsIntact));
    }

    // Without web requests a wrong sum is told as a plain Error, but the other five files still
    // arrive.
    StartOver();
    DownloadProxy::Instance().UseWebRequest = false;
    server.Spoil("1.dat", Fault::FlipByte, 60'000);
    EXPECT_EQ(Download(Patch()), "Error");
    EXPECT_EQ(last->GetSuccessTasks().size(), 5u);
}

TEST_F(LoopbackTest, AnInterruptedBatchEndsWithItsReasonAndFetchesNothingTwice)
{
    const auto stayAway = [] {
        DownloadProxy::Instance().OnAppPause(true);
        TimeSource::Advance(3.1);
        DownloadProxy::Instance().OnAppPause(false);
    };
    const std::pair<const char*, std::function<void()>> interruptions[] = {
        {"Error", [] { TimeSource::Advance(31); }},
        {"Restart", stayAway},
        {"NetworkChanged", [] { SystemInfo::current().reachability = Reachability::MobileData; }},
        {"Stop", [&] { stop->isSet = true; }},
    };
    for (const auto& [result, interrupt] : interruptions) {
        SCOPED_TRACE(result);
        StartOver();
        const DownloadTasks tasks{Task("0.dat"), Task("1.dat")};
        server.Spoil("1.dat", Fault::Stall, 70'000);
        Begin(tasks, DownloadType::ResPack);
        // 1.dat stalls at byte 70'000, so the size settles at 300'000 + 70'000 once 0.dat is
        // complete. An earlier interruption would make the resumed range below vary.
        ASSERT_TRUE(
            WaitUntil([&] { return last->GetSuccessTasks().size() == 1 && last->GetDownloadSize() == DataSize + 70'000; }));
        interrupt();
        EXPECT_EQ(Result(), result);
        EXPECT_EQ(WebFileRequestManager::tokens.tokenCount, RequestTokens::NormalRequestToken);
        // A finished request must keep its first reason through a later pause.
        stayAway();
        EXPECT_EQ(NameOf(last->resultCode), result);

        // The reachability and the stop flag outlast the request and would disturb the next
        // download.
        SystemInfo::current() = {};
        stop->isSet = false;
        server.Heal();
        server.TakeRequests();
        EXPECT_EQ(Download(tasks, DownloadType::ResPack), "Success");
        EXPECT_EQ(TakeRanges(), Ranges{"1.dat bytes=70000-"});
        EXPECT_TRUE(std::ranges::all_of(tasks, IsIntact));
    }
}

TEST_F(LoopbackTest, ARequestForSeveralRangesKeepsThoseThatCameWhole)
{
    DownloadProxy::Instance().WebRequestMegeMode = TaskMergeMode::MultiRange;
    for (const Fault fault : {Fault::Stall, Fault::Cut}) {
        StartOver();
        const DownloadTasks tasks{Task("0.dat", 0, 100), Task("0.dat", 100'000, 50'000), Task("0.dat", 200'000, 50'000)};
        server.Spoil("0.dat", fault, 220'000);
        Begin(tasks);
        // Two whole ranges of 100 and 50'000 bytes and 20'000 bytes of the third, up to byte
        // 220'000, make 70'100. More than 70'000 thus means that the third is under way. A cut may
        // end the request before this is seen, hence isDone.
        ASSERT_TRUE(WaitUntil([&] { return last->isDone() || last->GetDownloadSize() > 70'000; }));
        stop->isSet = fault == Fault::Stall;
        EXPECT_EQ(Result(), fault == Fault::Stall ? "Stop" : "NetworkLost");
        EXPECT_EQ(last->GetSuccessTasks(), (DownloadTasks{tasks[0], tasks[1]}));
        EXPECT_TRUE(IsIntact(tasks[0]) && IsIntact(tasks[1]) && !fs::exists(tasks[2]->filePath));
        stop->isSet = false;
    }
}

TEST_F(LoopbackTest, AFullDiskIsToldAsSuchAlsoWhenOnlyClosingFails)
{
    for (const TaskMergeMode mode : {TaskMergeMode::None, TaskMergeMode::Block, TaskMergeMode::MultiRange}) {
        for (const int size : {100, 100'000}) {  // the few bytes wait in a buffer until the file is closed
            StartOver();
            DownloadProxy::Instance().WebRequestMegeMode = mode;
            const DownloadTasks tasks{Task("0.dat", 0, 10), Task("0.dat", 1000, size)};
            fs::create_directories(Sandbox("patch"));
            // Writes to /dev/full fail as on a full disk. The link stands where the second task's
            // partial file goes, so the first task does not meet it.
            fs::create_symlink("/dev/full", tasks[1]->filePath + ".dztmp");
            EXPECT_EQ(Download(tasks), "SpaceNotEnough") << size;
            EXPECT_FALSE(fs::exists(tasks[1]->filePath));
        }
    }
}
