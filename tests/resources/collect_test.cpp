/*
 * Tests the collectors that note which assets a run uses, and the serializers that write those
 * notes to files or send them as web forms. A typical test starts a collector with one serializer
 * and one thread, hands it records, waits until the queue is empty, stops it and then reads what
 * was written. The uploader and the collector are process-wide instances, so a test that used one
 * resets it at its end. The serializers are also driven directly, without a collector or its
 * threads.
 */
#include "core/text.h"
#include "host/device/host_paths.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/net/scripted_transport.h"
#include "resources/collect/asset_collector.h"
#include "resources/collect/asset_uploader.h"
#include "resources/collect/collector_util.h"
#include "resources/collect/dz_base_collect.h"
#include "resources/collect/event_serializers.h"
#include "resources/collect/path_serializers.h"
#include "support/captured_log.h"
#include "support/run_folder.h"

#include <algorithm>
#include <thread>

using namespace DZ::AssetCollect;
using namespace Serialize;

namespace
{

struct CollectTest : testing::Test {
    RunFolder folder;
    CapturedLog log;

    /// Waits for the threads to have taken every record.
    static void Drain(const ColletorBase& collector)
    {
        while (collector.PendingCount() > 0) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    // Lists the regular files of one folder, without those of its subfolders. The sort is needed
    // because directory_iterator promises no order. A missing folder throws, which fails the test.
    static std::vector<std::string> Files(const std::string& path)
    {
        std::vector<std::string> files;
        for (const auto& entry : std::filesystem::directory_iterator(path)) {
            if (entry.is_regular_file()) files.push_back(entry.path().string());
        }
        std::ranges::sort(files);
        return files;
    }
};

}

TEST_F(CollectTest, CountsTheUsesOfEachAsset)
{
    AssetUploader& uploader = AssetUploader::Instance();
    uploader.SetEnable(true);  // scripts do so too in a build without an upload service
    uploader.Collect("early.prefab");
    EXPECT_EQ(uploader.PendingCount(), 0) << "nobody would ever take it";
    // Start takes ownership of its serializer, so each attempt is given a new one.
    const auto newSerializer = [] { return std::make_unique<AssetPathFileSerializer>("device"); };
    // Both thread counts must be refused, and so must a missing serializer below. None of these
    // attempts may leave the uploader running, or the proper Start after them would throw as well.
    for (const int count : {0, 17})
        EXPECT_THROW(uploader.Start("qz31", "trunk", "11", newSerializer(), count), std::logic_error) << count;
    EXPECT_THROW(uploader.Start("qz31", "trunk", "11", nullptr, 1), std::logic_error);

    uploader.Start("qz31", "trunk", "11", newSerializer(), 1);  // several might take the two logins in any order
    EXPECT_THROW(uploader.Start("qz31", "trunk", "11", newSerializer(), 1), std::logic_error);
    // Three of the four paths differ in nothing but capital letters and count as one asset:
    // ui/lamp.prefab ends with 3 uses, ui/door.prefab with 1.
    for (const char* path : {"UI/Lamp.prefab", "ui/lamp.prefab", "ui/door.prefab", "ui/lamp.PREFAB"}) uploader.Collect(path);
    uploader.Login("device", "anna", "north", 7);
    Drain(uploader);
    uploader.Stop();

    const std::vector<std::string> files = Files(CollectorUtil::GetSerializeFileFolder());
    ASSERT_EQ(files.size(), 1u);
    EXPECT_TRUE(std::filesystem::path(files[0]).filename().string().starts_with("asset_"));
    EXPECT_TRUE(files[0].ends_with("_device.txt"));
    // The text ends with a line break, so Split yields an empty last piece, which sorting moves to
    // the front. Sorting also keeps the test from depending on the order in which the assets are
    // written. The login line joins the branch and build given to Start with the four values given
    // to Login.
    std::vector<std::string> lines = host::Split(host::ReadWholeFile(files[0]).value(), '\n');
    std::ranges::sort(lines);
    EXPECT_EQ(lines, (std::vector<std::string>{"", "device|trunk|11|anna|north|7", "ui/door.prefab|1", "ui/lamp.prefab|3"}));

    uploader.Start("qz31", "trunk", "11", newSerializer(), 1);
    uploader.Collect("dropped.prefab");
    Drain(uploader);
    // An empty queue says that the record was taken, not that the thread is done with it, hence
    // the short pause. Switching the uploader off before Stop must then discard the count: the
    // folder still holds just the file of the first run.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    uploader.SetEnable(false);
    uploader.Stop();
    EXPECT_EQ(Files(CollectorUtil::GetSerializeFileFolder()).size(), 1u);
    AssetUploader::TryResetInstance();
}

TEST_F(CollectTest, EveryFlushHasItsOwnFile)
{
    AssetPathLevelSerializer serializer("device");
    const std::string records = CollectorUtil::GetAssetResLevelFileFolder();
    // Nothing has been serialized yet, so this flush must not even create the folder.
    serializer.Flush("north", 1);
    EXPECT_FALSE(std::filesystem::exists(records));
    // Of several levels for one path the lowest is kept: 12, 7 and 9 become a|7.
    for (const int level : {12, 7, 9}) serializer.Serialize(AssetPathLevelCollectInfo{"a", level});
    // A plain file in the place of the folder makes the flush fail. The failed flush must keep its
    // records, because Close writes a|7 once the obstacle is gone.
    host::ReplaceFile(CollectorUtil::GetSerializeFileFolder(), "in the way");
    EXPECT_THROW(serializer.Flush("north", 1), std::system_error);
    std::filesystem::remove(CollectorUtil::GetSerializeFileFolder());
    serializer.Close();
    serializer.Serialize(AssetPathLevelCollectInfo{"b", 3});
    serializer.Flush("north", 1);
    std::string texts;
    // Reading the files in the order of their names gives the older record first. Had the second
    // flush reused the first one's file and replaced it, a|7 would be missing here.
    for (const std::string& file : Files(records)) texts += host::ReadWholeFile(file).value();
    EXPECT_EQ(texts, "a|7\nb|3\n");
}

TEST_F(CollectTest, AFailingSerializerLosesOneRecord)
{
    struct Picky : ISerializer {
        std::string& paths;
        explicit Picky(std::string& paths) : paths(paths) {}
        void Serialize(const CollectInfo& info) override
        {
            // For any other kind of record std::get throws std::bad_variant_access, so such a
            // record adds nothing to the paths.
            const std::string& path = std::get<AssetPathCollectInfo>(info).path;  // a login is none
            if (path == "bad") throw std::runtime_error("the disk is full");
            paths += path;
        }
    };
    std::string paths;
    AssetUploader& uploader = AssetUploader::Instance();
    uploader.Start("qz31", "trunk", "11", std::make_unique<Picky>(paths), 1);
    for (const char* path : {"a", "bad", "b"}) uploader.Collect(path);
    Drain(uploader);
    uploader.Stop();
    // The string is filled through a reference held by the serializer, so it is read after Stop.
    // With one thread the order of the paths is that of the Collect calls.
    EXPECT_EQ(paths, "ab");
    EXPECT_EQ(CapturedLog::Count(host::LogType::Exception, "the disk is full"), 1);
    AssetUploader::TryResetInstance();
}

TEST_F(CollectTest, RecordsEachUseOnceInASession)
{
    AssetCollector& collector = AssetCollector::Instance();
    // The prefix names a folder that does not exist, so the file cannot be opened. The failed
    // Start must leave the collector ready for the next one.
    EXPECT_THROW(collector.Start("qz31", "trunk", "android", std::make_unique<AssetFileSerializer>("no/folder"), 1),
                 std::system_error);
    collector.Start("qz31", "trunk", "android", std::make_unique<AssetFileSerializer>("missing_asset_collect_"), 1);
    // An empty first argument is filled from the second, which is why Ui/Lamp stands twice in the
    // first line. The next call differs from this one by letter case alone and adds no line.
    collector.Collect("", "Ui/Lamp", "Prefab", "6", "t");
    collector.Collect("ui/lamp", "ui/lamp", "prefab", "6", "T");
    // The comma in the name is written as it is, so this line has one field more than the other.
    // The file then has the session line, records 0 and 1, and the empty piece after the last line
    // break: 4 in all.
    collector.Collect("a,b", "ui/lamp", "prefab", "6", "");
    Drain(collector);
    const std::string session = collector.Session;
    collector.Stop();
    const std::vector<std::string> files = Files(CollectorUtil::GetSerializeFileFolder());
    ASSERT_EQ(files.size(), 1u);
    const std::vector<std::string> lines = host::Split(host::ReadWholeFile(files[0]).value(), '\n');
    ASSERT_EQ(lines.size(), 4u);
    EXPECT_EQ(lines[0], "qz31,trunk,android," + session + ",1,,");
    EXPECT_TRUE(lines[1].starts_with(session + ",0,") && lines[1].ends_with(",Ui/Lamp,Ui/Lamp,Prefab,6,t,")) << lines[1];
    EXPECT_TRUE(lines[2].starts_with(session + ",1,") && lines[2].ends_with(",a,b,ui/lamp,prefab,6,,")) << lines[2];
    AssetCollector::TryResetInstance();
}

TEST_F(CollectTest, SendsRecordsAsForms)
{
    const auto network = std::make_shared<host::ScriptedTransport>();
    network->Set("http://assets/asset/item", {});
    network->Set("http://assets/session", {});
    host::HttpTransport::Use(network);
    AssetPathWebSerializer("http://assets").Serialize(AssetPathCollectInfo{"a&b=c"});
    AssetWebSerializer("http://assets").Serialize(SessionCollectInfo{"qz31", "trunk", "android", "s", 1, "x y"});
    // The transport is shared by the whole process and is put back before the checks. The requests
    // stay readable because the test still holds its own pointer.
    host::HttpTransport::Use(nullptr);
    ASSERT_EQ(network->requests().size(), 2u);
    EXPECT_EQ(network->requests()[0].body, "path=a%26b%3dc");
    EXPECT_EQ(network->requests()[1].body, "project=qz31&branch=trunk&platform=android&session=s&type=1&tag=x+y");
}

TEST_F(CollectTest, ListsWhatARunLoads)
{
    using Draxen::DZBaseCollect;
    DZBaseCollect::Start();
    // The second name repeats the first in other letters, and the first spelling is the one that
    // is listed.
    for (const char* name : {"Level/Home", "level/home", "level/town"}) DZBaseCollect::AddBundle(name);
    DZBaseCollect::AddStreamLevel("world");
    DZBaseCollect::End();
    EXPECT_FALSE(DZBaseCollect::valid);
    EXPECT_EQ(host::ReadWholeFile(host::HostPaths::dataPath() + "/DZBase.csv"),
              "## bundle\nLevel/Home,\nlevel/town,\n\n## fmod bank\n\n## stream level\nworld,\n\n");
}
