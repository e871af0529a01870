/*
 * Runs the manager of resource packs over a sandbox folder and checks what it leaves there: the
 * index of MD5 sums by path, kept in a file or in SQLite, the pack lists and the install marks.
 * Tests prepare files with IndexOf and Install, run routines with Play, or with Start and Finish
 * where something must happen midway, and compare the results. TryResetInstance plays a restart,
 * after which the manager has to load its index anew. Versions, configuration, file systems and
 * preferences are shared by the process, so the constructor sets some and the destructor clears
 * those that would reach the next test.
 */
#include "core/prefs_util.h"
#include "core/utils.h"
#include "host/assets/packed_files.h"
#include "host/device/whole_file.h"
#include "host/kits/native_libraries.h"
#include "support/own_process.h"
#include "support/update_test.h"
#include "update/database/sqlite_controller.h"
#include "update/database/sqlite_utils.h"
#include "update/language.h"

#include <filesystem>

using namespace Draxen;
using namespace Draxen::Update;
using DZ::Utils::Utils;

namespace
{

class PackStateTest : public UpdateTest
{
protected:
    PackStateTest()
    {
        versions.AppVersion = versions.LocalVersion = Version::Create("1.0.0");
        versions.LocalBranchName = "trunk";
        UpdateConfig::Instance().config.emplace().patchListUrl = "http://lists.test/";
    }
    ~PackStateTest() override
    {
        KwolFileUtil::ClearFileSystem();
        SqliteUtils::disableSqlite = true;
        Utility::PrefsUtil::DeleteKey("REPAIR_CLIENT_FAST");
        Utility::PrefsUtil::DeleteKey("CurrentResCategory");
    }

    static DzManager& Packs() { return DzManager::Instance(); }
    // Gives the bytes that an index file with these entries must have. Empty sums are kept, so
    // that an expected index can show entries whose sum was cleared.
    static std::string IndexOf(const Md5ByPath& sums)
    {
        const auto index = Make<Md5Index>();
        index->entries = sums;
        return index->ToBytes(Md5Index::EmptySums::Keep);
    }

    /// An installed pack whose files hold their own paths.
    void Install(const std::string& resType, const std::vector<std::string>& paths)
    {
        // The file system is removed again once it is flushed, which leaves the pack on disk as an
        // earlier run would. Tests that need it mounted call LoadRWFileSystem.
        const int id = KwolFileUtil::AddFileSystemV2(DzUtil::GetDzBasePath(resType), PackageMode::READ_WRITE);
        Md5ByPath sums;
        for (const std::string& path : paths) {
            Write(Sandbox("source"), path);
            KwolFileUtil::AddFile(id, path, CompressType::NONE, Sandbox("source"));
            sums.Set(path, Utils::GetMD5(path));
        }
        KwolFileUtil::Flush(id);
        KwolFileUtil::RemoveFileSystemV2(id);
        Write(DzUtil::GetResTypeIndexPath(resType, "file_index"), IndexOf(sums));
        versions.UpdateResVersion(resType, Version::Create("1.0.0"));
    }

    VersionManager& versions = VersionManager::Instance();
    const std::string indexFile = Sandbox("file_index.txt");
};

// Changes an entry as soon as its load ends, while another caller may still wait for the index.
// The path is taken by value because the coroutine outlives the temporary text passed to it.
Routine LoadIndexAndUpdate(std::string path)
{
    co_await DzManager::Instance().LoadLocalFileIndex(true, true);
    DzManager::Instance().UpdateFileIndex(path, "new", false);
}

}

TEST_F(PackStateTest, ALargeIndexIsReadOnceAndWhole)
{
    Md5ByPath sums;
    // Twice the entries of one frame spread the load over frames, so that the second load and
    // ReleaseIndex can fall into it.
    for (int i = 0; i < 2 * Md5Index::EntriesPerFrame; ++i) sums.Set(ToText(i), "old");
    Write(indexFile, IndexOf(sums));
    // Count() - 1 names the last entry, whose sum ends the file. If the second load read the file
    // again, "old" would replace "new".
    Start(LoadIndexAndUpdate(ToText(sums.Count() - 1)));
    const RoutineRef second = Start(Packs().LoadLocalFileIndex(true, true));
    Step();
    Packs().ReleaseIndex();
    Finish(second);
    EXPECT_EQ(Packs().GetFileIndexCount(), sums.Count());
    EXPECT_TRUE(Packs().FlushFileIndex());
    EXPECT_TRUE(ReadWholeFile(indexFile)->ends_with("new"));
}

TEST_F(PackStateTest, TheFirstIndexComesFromTheApplicationAndSurvivesARestart)
{
    // Only lua/A is to be taken over. The entry without a sum is dropped, and so are the paths
    // with a . or .. step.
    Write(App("index/base_file_index.txt"), IndexOf({{"lua/A", "1"}, {"gone", ""}, {"../out", "2"}, {"a/..", "3"}, {".", "4"}}));
    Play(Packs().CopyBuiltinFilesFromAppToSandbox());
    Play(Packs().InitLocalFileIndex(true));
    // The path and the sum each follow their length: 5 and lua/A, then 1 and the digit 1. The size
    // 13 is given because the text holds zero bytes, at which a plain literal would end.
    EXPECT_EQ(ReadWholeFile(indexFile), std::string("\1\0\0\0\5\0lua/A\0011", 13));

    // Case does not matter in paths, so LUA/a replaces lua/A and the count is 2 with é. An empty
    // sum recorded here is kept, unlike the one in the application's index.
    Packs().UpdateMultiFileIndex({{"LUA/a", "5"}, {"é", ""}});
    EXPECT_TRUE(Packs().FlushFileIndex());
    DzManager::TryResetInstance();
    Play(Packs().LoadLocalFileIndex(true, true));
    EXPECT_EQ(Packs().GetFileIndexCount(), 2);
    EXPECT_EQ(Packs().GetFileMd5ByFilePath("lua/a"), "5");
    EXPECT_EQ(Packs().GetFileMd5ByFilePath("é"), "");
}

/// Repairs quit the game.
struct PackRepairTest : PackStateTest {};

TEST_ALONE(PackRepairTest, BeginsWhenAnIndexIsCutAnywhere)
{
    const std::string whole = IndexOf({{"a", "12"}, {"b", "34"}});
    // Tries every length from no bytes to all but the last. The manager is renewed and its error
    // cleared each time, so that one length cannot answer for the next.
    for (size_t size = 0; size < whole.size(); ++size) {
        DzManager::TryResetInstance();
        Packs().ClearLastError();
        Write(indexFile, whole.substr(0, size));
        Play(Packs().LoadLocalFileIndex(true, true));
        EXPECT_EQ(Packs().GetLastError(), DzErrorCode::LocalFileIndexNotFound) << size;
        EXPECT_FALSE(Packs().FileIndexLoaded()) << size;
    }
    // The file still lacks its last byte from the loop. With false as the first argument the load
    // asks the player, so it is started rather than played and ends after the click, which leaves
    // the repair mark in the preferences.
    const auto load = Start(Packs().LoadLocalFileIndex(false, true));
    EXPECT_EQ(Answer(ButtonEvent::LeftBtnClick), std::string_view(Language::LOCAL_DZ_CHECK_FAILURE));
    Finish(load);
    EXPECT_TRUE(Utility::PrefsUtil::GetBool("REPAIR_CLIENT_FAST", false));
}

TEST_F(PackStateTest, AFailedWriteIsReportedAndRepeated)
{
    Write(indexFile, IndexOf({}));
    Play(Packs().LoadLocalFileIndex(true, true));
    Packs().UpdateFileIndex("a", "1", false);
    std::filesystem::remove(indexFile);
    // A folder in the file's place makes the write fail whatever the user's rights. The change
    // must stay pending, as the second flush has to write it without a new update.
    std::filesystem::create_directory(indexFile);
    EXPECT_FALSE(Packs().FlushFileIndex());
    std::filesystem::remove(indexFile);
    EXPECT_TRUE(Packs().FlushFileIndex());
    EXPECT_EQ(ReadWholeFile(indexFile), IndexOf({{"a", "1"}}));
}

TEST_F(PackStateTest, WhatIsRecordedBeforeTheIndexIsLoadedLasts)
{
    Write(indexFile, IndexOf({{"a", "1"}, {"b", "1"}}));
    // With no index loaded, the flush has to merge the record into the file: a changes, b stays,
    // and the index remains unloaded.
    Packs().UpdateFileIndex("a", "2", true);
    EXPECT_TRUE(Packs().FlushFileIndex());
    EXPECT_FALSE(Packs().FileIndexLoaded());
    EXPECT_EQ(ReadWholeFile(indexFile), IndexOf({{"a", "2"}, {"b", "1"}}));

    // Now a load follows instead of a flush. The 1 that the file held for b must not win over the
    // recorded 2, in memory or on disk.
    Packs().UpdateFileIndex("b", "2", true);
    Play(Packs().LoadLocalFileIndex(true, true));
    EXPECT_EQ(Packs().GetFileMd5ByFilePath("b"), "2");
    EXPECT_EQ(ReadWholeFile(indexFile), IndexOf({{"a", "2"}, {"b", "2"}}));
}

TEST_F(PackStateTest, TheIndexMovesIntoTheDatabaseAndBack)
{
    SqliteUtils::disableSqlite = false;
    UpdateConfig::Instance().config->sqliteOpenMode = "production";
    Write(indexFile, IndexOf({}));  // of an application without a pack
    Play(Packs().LoadLocalFileIndex(true, true));
    Packs().UpdateFileIndex("first", "1", false);
    Packs().FlushFileIndex();
    EXPECT_FALSE(std::filesystem::exists(indexFile)) << "it would count at the next start";
    Packs().ReleaseIndex();

    // Leaves an emptied database beside an index file. The load must move the file's entries into
    // the database and remove the file. With false as the second argument they stay out of memory,
    // yet a lookup finds them.
    SqliteController::FlushAllFileIndexToDB({}, true);  // as a kill leaves it
    Write(indexFile, IndexOf({{"a", "1"}}));
    Play(Packs().LoadLocalFileIndex(true, false));
    EXPECT_FALSE(Packs().FileIndexLoaded() || std::filesystem::exists(indexFile));
    EXPECT_EQ(Packs().GetFileMd5ByFilePath("a"), "1");

    for (int i = 0; i < 2500; ++i) Packs().UpdateFileIndex(ToText(i), "2", false);
    Play(Packs().FlushToUpdateFileIndexToDBFrameByFrame());
    Play(Packs().LoadLocalFileIndex(true, true));
    EXPECT_EQ(Packs().GetFileMd5ByFilePath("A"), "1");

    UpdateConfig::Instance().config->sqliteOpenMode = "off";
    // Switching the mode off brings the entries back from the database and removes it, so the new
    // instance below has to find them all without it.
    Packs().UpdateFileIndexWhenUpdateConfigRecv();
    EXPECT_FALSE(SqliteController::CheckFileIndexDBFileExist());
    DzManager::TryResetInstance();
    Play(Packs().LoadLocalFileIndex(true, true));
    // The 2500 numbered entries and a. The entry named first is gone since the database was
    // emptied.
    EXPECT_EQ(Packs().GetFileIndexCount(), 2501);
}

TEST_F(PackStateTest, APacksFilesAreRecordedAndForgottenButForPatchedOnes)
{
    Install("ext_0", {"bundles/new", "bundles/stale", "bundles/patched"});
    // One pack file has an outdated sum to correct and one has no entry yet. The third also lies
    // in patch_res, so its recorded sum must win over the pack's.
    Write(indexFile, IndexOf({{"bundles/stale", "1"}, {"bundles/patched", "2"}}));
    Write(Sandbox("res_pack_file_index.txt"), IndexOf({}));
    Write(Sandbox("patch_res/bundles/patched"), "patch");
    Packs().LoadRWFileSystem();
    Play(Packs().UpdateResTypeFileIndex("ext_0", true));
    EXPECT_EQ(ReadWholeFile(indexFile), IndexOf({{"bundles/stale", Utils::GetMD5("bundles/stale")},
                                                 {"bundles/patched", "2"},
                                                 {"bundles/new", Utils::GetMD5("bundles/new")}}));

    // Forgetting a file empties its sum but keeps its entry.
    Play(Packs().ClearResPackFileIndex("ext_0"));
    EXPECT_EQ(ReadWholeFile(indexFile), IndexOf({{"bundles/stale", ""}, {"bundles/patched", "2"}, {"bundles/new", ""}}));

    Write(Sandbox("res/loose"), "x");
    // Lines may end in \r\n. The second line names the folder itself and the third leads out of it
    // to the main index, so neither may be deleted.
    Write(DzUtil::GetResTypeIndexPath("ext_0", "file_list"), "loose\r\n.\n../file_index.txt\n");
    Packs().ClearResPackFileRes("ext_0");
    EXPECT_FALSE(std::filesystem::exists(Sandbox("res/loose")));
    EXPECT_TRUE(std::filesystem::exists(Sandbox("res/index")) && std::filesystem::exists(indexFile));
}

TEST_F(PackStateTest, AnUninstallLeavesTheLooseFilesOfOtherPacks)
{
    Install("ext_0", {"bundles/a"});
    // Replaces the index that Install wrote. The main index has the same sum for own, which
    // therefore goes. For moved it has 3 against 2 here, so the file is no longer this pack's and
    // stays. The file unindexed has no sum to compare and goes too.
    Write(DzUtil::GetResTypeIndexPath("ext_0", "file_index"), IndexOf({{"AssetsExtra/own", "1"}, {"AssetsExtra/moved", "2"}}));
    Write(DzUtil::GetResTypeIndexPath("ext_0", "file_list"), "own\nmoved\nunindexed\n");
    Write(indexFile, IndexOf({{"AssetsExtra/own", "1"}, {"AssetsExtra/moved", "3"}}));
    Write(Sandbox("res_pack_file_index.txt"), IndexOf({}));
    for (const char* name : {"res/own", "res/moved", "res/unindexed"}) Write(Sandbox(name), "x");
    Packs().LoadRWFileSystem();
    Packs().UninstallResPack("ext_0");
    Play(Packs().ProcessResPackUninstall(false));
    EXPECT_FALSE(std::filesystem::exists(Sandbox("res/own")) || std::filesystem::exists(Sandbox("res/unindexed")));
    EXPECT_TRUE(std::filesystem::exists(Sandbox("res/moved")));
}

TEST_F(PackStateTest, AnOldApplicationsIndexBeginsThatOfItsOldPacks)
{
    Play(Packs().TryReGenerateResPackFileIndex());
    EXPECT_TRUE(Packs().IsBroken()) << "an old application has an index";

    Write(App("file_index.txt"), IndexOf({{"app", "1"}}));
    for (const char* resType : {"ext_0", "ext_1"}) Install(resType, {resType});
    // Only ext_0 gets the old package version. ext_1 keeps the one Install gave it and must be
    // missing from the result.
    std::string package = *ReadWholeFile(Sandbox("res_ext_0_0.dz"));
    package[4] = 1;  // its version
    Write(Sandbox("res_ext_0_0.dz"), package);
    // Lets the manager go on after the failure above. The second of the two runs must leave the
    // result of the first as it is.
    Packs().currentRoutineState = UpdateRoutineState::Continue;
    for (int start = 0; start < 2; ++start) Play(Packs().TryReGenerateResPackFileIndex());
    EXPECT_EQ(ReadWholeFile(Sandbox("res_pack_file_index.txt")), IndexOf({{"app", "1"}, {"ext_0", Utils::GetMD5("ext_0")}}));
}

TEST_F(PackStateTest, PacksStayOnTheirVersionWhileTheServerListsIt)
{
    versions.RemoteVersion = versions.RemoteResPackVersion = Version::Create("1.2.0");
    versions.RemoteReviewResPackVersion = Version();
    Write(folder.path + "/site/res_list_android_trunk.json", R"({"version_list": [
        {"version": "1.0.0", "res_pack_files": [{"res_type": "base", "size": 1}, {"res_type": "ext_0", "size": 2}]},
        {"version": "1.2.0", "res_pack_files": [{"res_type": "ext_1", "size": 4}, {"res_type": "ext_9", "size": 8}]}],
        "res_type_mapping": [{"res_type": "ext_9", "mapping_res_type": "ext_0"}]})");
    network->Serve("http://lists.test/", folder.path + "/site");
    Packs().SaveResTypeVersion("1.0.0");
    DzManager::TryResetInstance();
    const auto refresh = Start(Packs().TryRefreshResPackListAsync(true));
    Finish(refresh);

    EXPECT_EQ(Packs().GetValidResTypes(false), DzManager::ResTypes{"ext_0"});
    EXPECT_EQ(Packs().IsResTypeValid("ext_1"), ResTypeValidState::Valid);
    EXPECT_EQ(Packs().IsResTypeValid("ext_9"), ResTypeValidState::Invalid);
    // 4 + 8, the packs of the remote version 1.2.0, although the saved version is still 1.0.0.
    EXPECT_EQ(Packs().GetResPackSize("main"), 12);
    Packs().TryUpgradeResVersions();
    // This version lies below the remote 1.2.0, so the next check names ext_9 as due for an
    // update.
    EXPECT_EQ(TextOf(versions.GetResVersion("ext_9")), "0.0.1");
    EXPECT_EQ(Packs().CheckResUpdate("ext_9", ""), "ext_9");

    // The patch list's 1.3.0 must not become the pack's version, which goes to the remote 1.2.0.
    Packs().CurrentPatchListInfo.emplace().latest_version_info.version = "1.3.0";
    Packs().UpdateResTypeVersionToLatest("");
    EXPECT_EQ(TextOf(versions.GetResVersion("ext_9")), "1.2.0");

    // Unlike 1.0.0, this version is not in the server's list, so the refresh moves on to 1.2.0.
    Packs().SaveResTypeVersion("0.9.0");
    EXPECT_TRUE(Packs().RefreshResPackVersionInfo());
    EXPECT_EQ(Packs().GetCachedResTypeVersion(), "1.2.0");

    EXPECT_EQ(DzUtil::FormatPatchDataFileName("1.2.0", 3, 77), "patch_android_trunk_1.2.0_3_77.data");
    Write(folder.path + "/site/res_list_android_trunk.json",
          R"({"version_list": [{"version": "1.2.0", "res_pack_files": [{"file_type": "dz"}]}]})");
    Play(Packs().TryRefreshResPackListAsync(true));
    EXPECT_TRUE(Packs().CurrentResPackListInfo) << "an entry of no pack concerns only itself";

    versions.RemoteResPackVersion = Version::Create("1.3.0");
    // The list lacks 1.3.0 at the start and gains it half a second later, so the routine has to
    // ask again instead of giving up.
    const auto early = Start(Packs().TryRefreshResPackListAsync(true));
    FrameLoop::RunFor(0.5);
    Write(folder.path + "/site/res_list_android_trunk.json", R"({"version_list": [{"version": "1.3.0"}]})");
    Finish(early);
    EXPECT_FALSE(Packs().IsBroken()) << "the server's list comes to have the version";
    versions.RemoteResPackVersion = versions.RemoteVersion;

    DzUtil::SetResCategory("lite");
    EXPECT_TRUE(DzUtil::IsLiteVersion());
    EXPECT_EQ(DzUtil::FormatPatchDataFileName("1.2.0", 3, 77), "patch_android_trunk_1.2.0_lite_3_77.data");
}

TEST_F(PackStateTest, TheLocalListReplacesAPartAndNoticesAMissingOne)
{
    const DownloadResFileItem first{"1.0.0", "a", 1, "ext_0", "dz", 0}, newer{"1.1.0", "b", 2, "ext_0", "dz", 0};
    const DownloadResFileItem archive{"1.0.0", "c", 3, "ext_1", "zip", 0};
    Packs().SaveLocalDzList({first, archive}, false);
    // Has the type and number of first and so takes its place, while archive stays.
    Packs().SaveLocalDzList({newer}, false);
    EXPECT_EQ(Packs().LoadLocalDzList(), (PackFiles{newer, archive}));
    EXPECT_FALSE(Packs().CheckLocalDzSize());
    Write(Sandbox(DzUtil::FormatLocalResPackFileName("ext_0", 0, "dz")), std::string(100, '\0'));
    EXPECT_FALSE(Packs().CheckLocalDzSize()) << "it begins with a lost block";
    Packs().RemoveLocalDzListItem("ext_0");
    // The zip archive is still listed and has no file either, but the check passes over it.
    EXPECT_TRUE(Packs().CheckLocalDzSize());
}

TEST_F(PackStateTest, MarksAddUpOverStarts)
{
    // Spaces and the empty entry between the bars must vanish when the marks are written again.
    // The built-in base is refused and leaves no mark.
    Write(Sandbox("install_res_pack.txt"), " ext_1 || ext_2");  // by an earlier start
    EXPECT_EQ(Packs().MarkInstallResPack("ext_3"), DzErrorCode::Ok);
    EXPECT_EQ(Packs().MarkInstallResPack("base"), DzErrorCode::BuiltinResPack);
    EXPECT_EQ(ReadWholeFile(Sandbox("install_res_pack.txt")), "ext_1|ext_2|ext_3");
    EXPECT_TRUE(Packs().RespackInstallCache.Remove("ext_1"));
    EXPECT_EQ(Packs().RespackInstallCache.ToText(), "ext_2|ext_3");
}

TEST_F(PackStateTest, AnUnzipLeavesOnlyItsFilesAndTheNativeLibraryAppliesDifferences)
{
    for (const char* name : {"res/a/b.tmp", "res/c.PendingOverwrite", "res/kept.txt"}) Write(Sandbox(name), "x");
    DzUtil::CleanupUnzipCache(Sandbox("res"));
    // The iterator does not descend, so the two entries are the folder a, now empty, and kept.txt.
    EXPECT_EQ(std::ranges::distance(std::filesystem::directory_iterator(Sandbox("res"))), 2);
    EXPECT_TRUE(std::filesystem::is_empty(Sandbox("res/a")) && ReadWholeFile(Sandbox("res/kept.txt")));

    EXPECT_THROW(DzUtil::ApplyPatch("packs", "difference", "1.0.1"), MissingLibrary);
    NativeLibraries::Define("patchutil")
        .Function("ProcessPatchEx", [](const char*, const char*, const char*, const char* prefix) {
            return std::string_view(prefix) == "res_base_" ? int{DzUtil::SUCCESS} : int{DzUtil::MAGIC_CODE};
        });
    EXPECT_EQ(DzUtil::ApplyPatchEx("packs", "difference", "1.0.1", "res_base_"), DzUtil::SUCCESS);
    NativeLibraries::Reset();
}
