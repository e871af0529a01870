/*
 * Drives the patch updater end to end against a fake site. Publish writes an index, a data file
 * and a patch list; RunUpdate refreshes the index and installs from it; the tests then read the
 * files, the recorded version and the last error. The managers outlive a test, so Restart drops
 * their memory and reloads what the sandbox holds, which also stands for a new start of the game.
 * Versions must therefore be saved before a Restart or set after it. Play runs a routine to its
 * end, while Start and StepUntil hold it halfway so that a test can interfere.
 */
#include "core/binary.h"
#include "core/prefs_util.h"
#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "host/device/whole_file.h"
#include "support/update_test.h"
#include "update/language.h"

#include <filesystem>

using namespace Draxen;
using namespace Draxen::Update;
using DZ::Utils::Utils;

namespace
{

// One file of the published version. offsetError shifts only the offset stated in the index; the
// data itself stays whole.
struct Published {
    std::string path, content;
    uint8_t op = ResOpItem::Normal;
    int offsetError = 0;
};

/// A client on 1.0.0, and a site whose 1.0.1 changes some files.
class PatchTest : public UpdateTest
{
protected:
    PatchTest()
    {
        network->Serve("http://site.test/", site);
        SystemInfo::current().reachability = Reachability::LocalNetwork;
        // Restart reloads the saved version, so it has to come before 1.0.0 is recorded. Saving
        // that lets a later Restart find it.
        Restart();
        Versions().UpdateResVersion("base", Version::Create("1.0.0"));
        Versions().SaveVersion();
        Write(Sandbox("file_index.txt"), std::string(4, '\0'));
        Write(Sandbox("res_pack_file_index.txt"), std::string(4, '\0'));
    }
    ~PatchTest() override
    {
        // The file system and the preference belong to the process and would reach into the next
        // test.
        KwolFileUtil::ClearFileSystem();
        Utility::PrefsUtil::DeleteKey("RES_OP_VERSION");
    }

    static DzManager& Packs() { return DzManager::Instance(); }
    static VersionManager& Versions() { return VersionManager::Instance(); }

    // Drops what is in memory and keeps the sandbox. The ratio chooses how data is fetched: at 0.8
    // the tests expect the whole data file to be taken, while 2 lies above any share of a file and
    // leaves the files to be requested by their ranges.
    void Restart(double wholeFileRatio = 0.8)
    {
        KwolFileUtil::ClearFileSystem();
        ForgetEverything();
        Versions().LoadSandBoxVersion();
        Versions().AppVersion = Versions().LocalVersion = Version::Create("1.0.0");
        Versions().LocalBranchName = "trunk";
        Versions().RemoteVersion = Version::Create("1.0.1");
        UpdateConfig& config = UpdateConfig::Instance();
        config.PatchRootUrl = config.config.emplace().patchListUrl = "http://site.test/";
        config.config->fullDataValidRatio = wholeFileRatio;
        config.InitDzPatchWriteBack();
        Packs().LoadRWFileSystem();
    }

    // Lays the contents end to end in one data file and records path, MD5, offset and size of each
    // in the index. The patch list then carries MD5s of the index and of the data file, so a test
    // can plant damage at either level. A second call overwrites the first.
    void Publish(const std::vector<Published>& files)
    {
        BinaryWriter body, index;
        std::string data;
        body.Write(static_cast<int32_t>(files.size()));
        for (const Published& file : files) {
            body.Write(file.op);
            body.WriteString("1.0.1");
            body.Write(static_cast<uint16_t>(file.path.size()));
            body.Write(std::string_view(file.path));
            body.WriteString(Utils::GetMD5(file.content));
            body.WriteString("base");
            // The size before appending is where the file starts: "first", "second", "third" and
            // "" get 0, 5, 11 and 16. With an offsetError of -1 the second would be looked for at
            // 4.
            const int offset = static_cast<int>(data.size()) + file.offsetError;
            for (const int number : {0, offset, static_cast<int>(file.content.size())}) body.Write(int32_t{number});
            data += file.content;
        }
        const std::string packed = Utility::PUtil::BytesCompress(body.bytes), empty(4, '\0');
        index.Write(uint16_t{3});
        index.Write(static_cast<int32_t>(packed.size()));
        index.Write(std::string_view(packed));
        Write(site + "/res_index_android_trunk_1.0.0_1.txt", empty);
        Write(site + "/res_index_v3_android_trunk_1.0.1_2.dat", index.bytes);
        Write(dataFile, data);
        // The sums are fixed here, so a test that rewrites dataFile later serves data that doesn't
        // match: "worst" is as long as "first" but has another MD5.
        Write(site + "/patch_list_android_trunk.json",
              Format(R"({{"latest_version_info": {{"version": "1.0.1"}}, "version_list": [
                  {{"version": "1.0.0", "base_version": "1.0.0", "timestamp": 1, "md5": "{0}", "size": 4}},
                  {{"version": "1.0.1", "base_version": "1.0.0", "timestamp": 2, "md5_v3": "{1}", "size_v3": {2},
                    "patch_datas": [{{"index": 0, "file_md5": "{3}", "file_size": {4}}} ]}} ]}})",
                     Utils::GetMD5(empty), Utils::GetMD5(index.bytes), index.bytes.size(), Utils::GetMD5(data), data.size()));
    }

    /// Returns the version that the next start will find.
    std::string RunUpdate()
    {
        // The last true keeps the flow from asking the player. Tests that pass false to DoResPatch
        // have to answer a dialog or turn on silent mode.
        Play(Packs().RefreshResIndex(false, "", true));
        if (Packs().currentRoutineState == UpdateRoutineState::Continue) Play(Packs().DoResPatch(false, "", true));
        // Reads the version back from disk, so one that was raised only in memory doesn't count.
        Versions().LoadSandBoxVersion();
        return TextOf(Versions().GetResVersion("base"));
    }

    // Installs once, then starts again with the data gone from the site. A download size of 0 and
    // no error show that the first run recorded its files.
    void PatchesAndStaysCurrent(double wholeFileRatio)
    {
        Publish({{"bundles/a", "first"}, {"lua/b.lua", "second"}, {"AssetsExtra/c", "third"}, {"empty", ""}});
        Restart(wholeFileRatio);
        EXPECT_EQ(RunUpdate(), "1.0.1");

        std::filesystem::remove(dataFile);
        Restart(wholeFileRatio);
        EXPECT_EQ(KwolFileUtil::ReadAllBytes("bundles/a"), "first");
        EXPECT_EQ(KwolFileUtil::ReadAllBytes("lua/b.lua"), "second");
        EXPECT_EQ(ReadWholeFile(Sandbox("patch_res/AssetsExtra/c")), "third");
        EXPECT_EQ(ReadWholeFile(Sandbox("patch_res/empty")), "");
        // The file was readable through the file system above and yet has no loose copy, unlike
        // the AssetsExtra file and the empty one.
        EXPECT_FALSE(std::filesystem::exists(Sandbox("patch_res/bundles/a")));
        EXPECT_FALSE(std::filesystem::exists(Sandbox("patch_android_trunk_1.0.1_0_2.data")));
        RunUpdate();
        EXPECT_EQ(Packs().GetLastError(), DzErrorCode::Ok);
        EXPECT_EQ(Packs().totalDownloadSize, 0);
    }

    /// A pack of one file, "ext_0".
    static DownloadResFileItem ListPack()
    {
        const ResItem part{.size = 4, .res_type = "ext_0", .file_type = "dz"};
        Packs().CurrentResPackVersionItem = {.version = "1.0.1", .res_pack_files = {part}};
        return DownloadResFileItem::Of(part, "1.0.1");
    }

    // dataFile is built from site and has to be declared after it; folder comes from the base
    // class and exists before both.
    const std::string site = folder.path + "/site", dataFile = site + "/patch_android_trunk_1.0.1_0_2.data";
};

}

TEST_F(PatchTest, AWholeDataFileIsCutIntoItsFiles)
{
    PatchesAndStaysCurrent(0.8);
}

TEST_F(PatchTest, FilesArriveByTheirRanges)
{
    PatchesAndStaysCurrent(2);
}

// Covers two states that a kill can leave: a partial .dztmp file, and a complete data file that
// wasn't installed yet.
TEST_F(PatchTest, AnInterruptedDataFileGoesOnWhereItWas)
{
    Publish({{"bundles/a", "first"}});
    const std::string name = "patch_android_trunk_1.0.1_0_2.data";
    Write(Sandbox(name + ".dztmp"), "fi");
    EXPECT_EQ(RunUpdate(), "1.0.1");
    // Two of the five bytes are there, so the request asks for the rest, 2 to 4 with both ends
    // included.
    const HttpRequest last = network->requests().back();
    EXPECT_EQ(std::ranges::find(last.headers, "Range", &HttpHeader::name)->value, "bytes=2-4");

    Publish({{"bundles/a", "other"}});
    Restart();
    // Restart has just reloaded the 1.0.1 of the first half. Without going back to 1.0.0 there
    // would be nothing to update.
    Versions().UpdateResVersion("base", Version::Create("1.0.0"));
    Versions().SaveVersion();
    Write(Sandbox(name), "other");  // whole, but a kill came before its files were taken
    std::filesystem::remove(dataFile);
    EXPECT_EQ(RunUpdate(), "1.0.1");
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("bundles/a"), "other");
}

// The data "firstsecond" matches its own MD5, so the error shows only when a file is cut out: six
// bytes from offset 4 give "tsecon", not "second". The other file is kept, but the version stays
// at 1.0.0 because the patch isn't complete.
TEST_F(PatchTest, AnIndexThatPointsBesideAFileDeploysNothingOfIt)
{
    Publish({{"lua/a.lua", "first"}, {"lua/b.lua", "second", ResOpItem::Normal, -1}});
    EXPECT_EQ(RunUpdate(), "1.0.0");
    EXPECT_EQ(Packs().GetLastError(), DzErrorCode::ErrorMD5);
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("lua/a.lua"), "first");
    EXPECT_FALSE(KwolFileUtil::Exist("lua/b.lua"));
}

TEST_F(PatchTest, ACheckMeanwhileLeavesTheInstallOfTheDataAlone)
{
    Publish({{"bundles/a", "first"}});
    Versions().UpdateResVersion("ext_2", Version::Create("1.0.0"));
    Play(Packs().RefreshResIndex(false, "ext_2", true));
    // Falls between the two halves of an update and uses the same manager, yet must not disturb
    // what the refresh has prepared.
    Packs().CheckResUpdate("", "");
    Play(Packs().DoResPatch(false, "ext_2", true));
    EXPECT_EQ(TextOf(Versions().GetResVersion("ext_2")), "1.0.1");
}

TEST_F(PatchTest, ACheckMeanwhileDoesntChangeTheVersionOfAnInstall)
{
    Publish({{"bundles/a", "first"}});
    const RoutineRef refresh = Start(Packs().RefreshResIndex(false, "", true));
    // Holds the refresh once the list has arrived. The newest version is then moved to 1.0.2 in
    // both places, and the install must still end with the 1.0.1 it began with.
    ASSERT_TRUE(StepUntil([] { return Packs().CurrentPatchListInfo.has_value(); }));
    Versions().RemoteVersion = Version::Create("1.0.2");
    Packs().CurrentPatchListInfo->latest_version_info.version = "1.0.2";
    Finish(refresh);
    Play(Packs().DoResPatch(false, "", true));
    EXPECT_EQ(TextOf(Versions().GetResVersion("base")), "1.0.1");
}

// The version may rise only if the data is sound and the file index can be written. Each failure
// is tried on its own, and the patch succeeds once both are mended.
TEST_F(PatchTest, NoVersionRisesOverADamagedFileOrAnUnwrittenIndex)
{
    Publish({{"bundles/a", "first"}});
    Write(dataFile, "worst");
    EXPECT_EQ(RunUpdate(), "1.0.0");
    Play(Packs().RefreshResIndex(false, "", true));
    Packs().SetSilentMode(true);
    Play(Packs().DoResPatch(false, "", false));  // it would ask whether to retry
    Packs().SetSilentMode(false);
    EXPECT_EQ(Packs().GetLastError(), DzErrorCode::ErrorMD5);

    Write(dataFile, "first");
    std::filesystem::remove(Sandbox("file_index.txt"));
    // A folder under the index's name makes writing the index fail.
    std::filesystem::create_directory(Sandbox("file_index.txt"));
    Play(Packs().RefreshResIndex(false, "", true));
    const auto update = Start(Packs().DoResPatch(false, "", false));
    const std::string size = Utility::PUtil::FormatByteSize(Packs().totalDownloadSize);
    EXPECT_EQ(Answer(ButtonEvent::MaskBtnClick), Format(Language::INSUFFICIENT_DISK_SPACE, size));
    Routines::Stop(update);  // its button would quit the game
    EXPECT_EQ(RunUpdate(), "1.0.0");
    EXPECT_EQ(Packs().GetLastError(), DzErrorCode::SpaceNotEnough);

    std::filesystem::remove(Sandbox("file_index.txt"));
    EXPECT_EQ(RunUpdate(), "1.0.1");
}

// These paths leave the patch folder or, like "." and "a/..", name the folder itself. The index
// counts as damaged and the version must not rise.
TEST_F(PatchTest, AnIndexWithAPathOutsideItsFolderIsDamaged)
{
    for (const char* path : {"../version.json", "/etc/x", ".", "a/.."}) {
        Publish({{path, "x"}});
        Restart();
        EXPECT_EQ(RunUpdate(), "1.0.0") << path;
        EXPECT_EQ(Packs().GetLastError(), DzErrorCode::PackageResIndexError) << path;
    }
}

TEST_F(PatchTest, AnIndexIsReadWholeThoughTheIndexesAreReleasedMeanwhile)
{
    // The literal is split because "\11" would be read as one octal escape. The length is given
    // because the text contains zero bytes, at which it would otherwise end.
    const std::string entry(
        "\1"
        "1\1\0a\1m\4base\0\0\0\0\0\0\0\0\1\0\0\0",
        24);
    Publish({});
    // The published index is empty, so the expected size of 2 can come only from these two
    // entries, 1 each.
    Write(Sandbox("package_res_index.txt"), std::string("\2\0\0\0", 4) + entry + Replace(entry, "a\1m", "b\1m"));
    Write(Sandbox("package_res_index_version.txt"), "1.0.0");
    const RoutineRef refresh = Start(Packs().RefreshResIndex(false, "base", true));
    ASSERT_TRUE(StepUntil([&] {
        const bool isRead = !network->requests().empty() && network->requests().back().url.ends_with(".dat");  // the next index
        // Releases the indexes on each step until the next one is requested, so that a release
        // hits the reading of the package's index wherever it pauses.
        if (!isRead) Packs().ReleaseIndex();
        return isRead;
    }));
    Finish(refresh);
    EXPECT_EQ(Packs().GetPatchDownloadSize("base"), 2);
}

TEST_F(PatchTest, TheNextVersionsDeletionsWaitForItAndUnlistedFilesGo)
{
    Publish({{"bundles/a", "first"}, {"doomed", "", ResOpItem::Delete}});
    Write(Sandbox("patch_res/doomed"), "x");
    // Makes 1.0.1 the next version and 1.0.0 the current one: exchange stores the new value and
    // returns the old.
    Versions().RemoteNextVersion = std::exchange(Versions().RemoteVersion, Version::Create("1.0.0"));
    Play(Packs().RefreshResIndex(true, "", true));
    Play(Packs().DoResOp());
    EXPECT_TRUE(std::filesystem::exists(Sandbox("patch_res/doomed")));

    Versions().RemoteVersion = Versions().RemoteNextVersion;
    EXPECT_EQ(RunUpdate(), "1.0.1");
    Play(Packs().DoResOp());
    EXPECT_FALSE(std::filesystem::exists(Sandbox("patch_res/doomed")));

    Write(Sandbox("patch_res/unlisted"), "x");
    // The file is now on disk and in the file index but in no published index, which makes it
    // count as unused.
    Packs().UpdateFileIndex("unlisted", "1", false);
    EXPECT_EQ(Packs().GenerateUnusedFileCount(), 1);
    Play(Packs().RemoveUnusedFiles());
    EXPECT_FALSE(std::filesystem::exists(Sandbox("patch_res/unlisted")) || Packs().GetFileMd5ByFilePath("unlisted"));
}

TEST_F(PatchTest, ThePlayerDecidesOnMobileDataAndRetriesADamagedDownload)
{
    Publish({{"bundles/a", "first"}});
    Write(dataFile, "worst");
    SystemInfo::current().reachability = Reachability::MobileData;
    Play(Packs().RefreshResIndex(false, "", false));
    const auto refused = Start(Packs().DoResPatch(false, "", false));
    EXPECT_EQ(Answer(ButtonEvent::LeftBtnClick), std::string_view(Language::NEW_RES_VER_CARRIER));
    Finish(refused);
    EXPECT_EQ(Packs().GetLastError(), DzErrorCode::DisableCellarDownload);

    Play(Packs().RefreshResIndex(false, "", false));
    const auto accepted = Start(Packs().DoResPatch(false, "", false));
    // Accepts mobile data. The damaged bytes then bring up the error dialog, whose right button
    // retries.
    Answer(ButtonEvent::RightBtnClick);
    EXPECT_EQ(Answer(ButtonEvent::RightBtnClick), std::string_view(Language::DZ_DOWNLOAD_ERROR));
    Write(dataFile, "first");
    Finish(accepted);
    EXPECT_EQ(TextOf(Versions().GetResVersion("base")), "1.0.1");
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("bundles/a"), "first");
}

TEST_F(PatchTest, APackWhoseNetworkIsLostGoesOnOverMobileData)
{
    const DownloadResFileItem file = ListPack();
    const std::string url = DzUtil::GetPatchUrl(file.RemoteName());
    network->Set(url, {.error = "no route"});
    const auto download = Start(Packs().TryDownloadResPackFilesAsync("ext_0", false, false));
    EXPECT_EQ(Answer(ButtonEvent::RightBtnClick), std::string_view(Language::NETWORK_LOST_CONNECTION));
    EXPECT_EQ(network->requests().size(), 1) << "a patch is requested three times";

    // The connection changes while the dialog is open, so going on leads to the question about
    // mobile data first.
    SystemInfo::current().reachability = Reachability::MobileData;
    EXPECT_EQ(Answer(ButtonEvent::RightBtnClick), std::string_view(Language::NEW_RES_VER_CARRIER));
    network->Set(url, {.body = "pack"});
    Finish(download);
    EXPECT_EQ(Packs().GetLastError(), DzErrorCode::Ok);
    EXPECT_EQ(ReadWholeFile(file.DownloadedPath()), "pack");
}

TEST_F(PatchTest, APackGoesOnAfterAnyNumberOfListsAndARestart)
{
    const DownloadResFileItem file = ListPack();
    const ResItem earlier{.size = 6, .res_type = "ext_0", .file_type = "zip"};
    // Of the two packs, this one's 6 bytes are already on disk and the other's 4 are to come,
    // hence the 6 of 10 below.
    Packs().CurrentResPackVersionItem->res_pack_files.push_back(earlier);
    Write(DownloadResFileItem::Of(earlier, "1.0.1").DownloadedPath(), "images");
    const std::string url = DzUtil::GetPatchUrl(file.RemoteName());
    network->Set(url, {.stalls = true});
    const auto download = Start(Packs().TryDownloadResPackFilesAsync("ext_0", true, false));
    const auto isRunning = [&] { return Packs().currentReq && Packs().currentReq->IsRunning(); };
    for (int list = 0; list < 102; ++list) {
        // Waits until the pack is running again after the previous list.
        ASSERT_TRUE(StepUntil(isRunning)) << list;
        DownloadProxy::Instance().FetchAnew(DownloadType::List, "http://site.test/list", Sandbox("list"));
    }
    ASSERT_TRUE(StepUntil(isRunning));
    InitScene::UpdaterModel shown;
    Packs().OnUpdateUI(shown);
    EXPECT_EQ(std::pair(shown.currentDownloadedSize, shown.totalDownloadSize), std::pair(int64_t(6), int64_t(10)))
        << "the launcher goes on where the last start has ended";
    SystemInfo::current().reachability = Reachability::None;  // for a moment: the player has just come back
    Packs().currentReq->Stop(DownloadResult::Restart);
    network->Set(url, {.body = "pack"});
    Finish(download);
    EXPECT_EQ(Packs().GetLastError(), DzErrorCode::Ok);
    EXPECT_EQ(ReadWholeFile(file.DownloadedPath()), "pack");
}

TEST_F(PatchTest, QuittingKeepsNothingOfAnAbandonedDownload)
{
    Publish({{"bundles/a", "1"}, {"bundles/b", "2"}, {"bundles/c", "3"}, {"bundles/d", "4"}});
    // By ranges the files finish one at a time, so the routine can be stopped when at least one is
    // done.
    Restart(2);
    // The abandoned round comes first: once a normal quit has recorded bundles/a, its absence
    // could no longer be shown.
    for (const bool isAbandoned : {true, false}) {
        Play(Packs().RefreshResIndex(false, "", true));
        const RoutineRef patch = Start(Packs().DoResPatch(false, "", true));
        ASSERT_TRUE(StepUntil([&] { return Packs().currentReq && !Packs().currentReq->GetSuccessTasks().empty(); }));
        Routines::Stop(patch);
        if (isAbandoned) {
            Packs().AbandonFlow();
            std::filesystem::remove_all(Sandbox("patch_res"));  // as a repair does
        }
        Packs().OnQuit();
        EXPECT_EQ(Packs().GetFileMd5ByFilePath("bundles/a").has_value(), !isAbandoned);
    }
}

TEST_F(PatchTest, APreFetchCommitsNothingAndIsNotRepeated)
{
    Publish({{"bundles/a", "first"}});
    Restart(2);
    Versions().RemoteNextVersion = std::exchange(Versions().RemoteVersion, Version::Create("1.0.0"));
    Play(Packs().RefreshResIndex(true, "", true));
    Play(Packs().DoResPatch(true, "", true));
    // A pre-fetch puts its files under patch instead of patch_res, where the file system doesn't
    // find them, and leaves the file index alone.
    EXPECT_EQ(ReadWholeFile(Sandbox("patch/bundles/a")), "first");
    EXPECT_FALSE(KwolFileUtil::Exist("bundles/a") || Packs().GetFileMd5ByFilePath("bundles/a"));

    Play(Packs().RefreshResIndex(true, "", true));
    EXPECT_EQ(Packs().GetPatchDownloadSize(""), 0);
}

TEST_F(PatchTest, OnlyAWholePatchRaisesTheApplicationsVersion)
{
    Publish({{"bundles/a", "first"}});
    Versions().RemotePackageVersion = Version::Create("1.1.0");
    // Updating "base" alone installs the files but leaves the application's version. The run with
    // no type named raises it to 1.1.0.
    Play(Packs().RefreshResIndex(false, "base", true));
    Play(Packs().DoResPatch(false, "base", true));
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("bundles/a"), "first");
    EXPECT_EQ(Versions().GetLocalBinaryVersion(), "1.0.0");
    RunUpdate();
    EXPECT_EQ(Versions().GetLocalBinaryVersion(), "1.1.0");
}
