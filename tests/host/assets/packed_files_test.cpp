/*
 * Exercises the packed file store: adding, reading, overlaying, damaging, repairing and
 * defragmenting packages that are split into numbered parts. Mounted packages and the part size
 * are global, so the fixture shrinks the parts first and clears both afterwards. Many tests follow
 * one pattern: mount and add, call ClearFileSystem to let go of the files, change the parts on
 * disk, then mount again and see what was noticed. Changes on disk are made only while nothing is
 * mounted.
 */
#include "host/assets/packed_files.h"

#include "host/assets/asset_bundle.h"
#include "host/codecs/crypto.h"
#include "host/device/whole_file.h"
#include "support/captured_log.h"
#include "support/run_folder.h"

#include <thread>

using namespace host;

namespace
{

// Stands in place of a package id and addresses all mounted packages at once.
constexpr int All = VFSConst::FS_ALL_PKG;

class PackedFiles : public testing::Test
{
protected:
    // With parts of 1000 bytes, contents of 1500 bytes already spill into a second part. The
    // destructor sets 104857600, which is 100 * 1024 * 1024.
    PackedFiles() { KwolFileUtil::SetSizePerPackage(1000); }
    ~PackedFiles() override
    {
        KwolFileUtil::ClearFileSystem();
        KwolFileUtil::SetSizePerPackage(104857600);
    }

    // Common start of a package's part names: the number and .dz follow, as in res_base_0.dz.
    std::string Base(const std::string& type) { return folder.path + "/res_" + type + "_"; }
    int Mount(const std::string& type, PackageMode mode = PackageMode::READ_WRITE)
    {
        return KwolFileUtil::AddFileSystemV2(Base(type), mode);
    }
    int Add(int id, const std::string& path, const std::string& content)
    {
        ReplaceFile(folder.path + "/source", content);
        return KwolFileUtil::AddFile(id, path, CompressType::NONE, folder.path + "/source");
    }
    // Overwrites bytes in place and keeps the length, so only the content is wrong and not the
    // layout. The position usually comes from a find; if that found nothing, replace would throw
    // std::out_of_range.
    void Damage(const std::string& file, size_t at, const std::string& by)
    {
        std::string bytes = *ReadWholeFile(file);
        bytes.replace(at, by.size(), by);
        ReplaceFile(file, bytes);
    }
    // The 16 raw bytes of an MD5, not its hex form. The repair test uses it for contents as well
    // as for paths.
    static std::string PathId(const std::string& path)
    {
        const Md5Digest digest = Md5::Of(path);
        return {digest.begin(), digest.end()};
    }

    RunFolder folder;
};

}

TEST_F(PackedFiles, KeepFilesOfAnySizeInPartsOfLimitedSize)
{
    const std::string large(5000, 'x'), path = "bundles/UI/Common.ab";
    int id = Mount("base");
    EXPECT_EQ(Add(id, "lua/main.lua", "print(1)"), VFSConst::E_OK);
    EXPECT_EQ(Add(id, path, large), VFSConst::E_OK);
    EXPECT_EQ(Add(id, "empty", ""), VFSConst::E_OK);
    // The first round reads through the package that wrote the files, the second from a fresh
    // mount. That mount is read-only, which is why the Add after the loop is refused.
    for (int round = 0; round < 2; ++round) {  // as written, and as read again
        EXPECT_EQ(KwolFileUtil::ReadAllBytes("BUNDLES/ui/common.AB"), large);
        EXPECT_EQ(KwolFileUtil::ReadAllText("lua/main.lua"), "print(1)");
        EXPECT_EQ(KwolFileUtil::GetFileSize("empty"), 0);
        EXPECT_EQ(KwolFileUtil::ReadAllBytes("missing"), std::nullopt);
        EXPECT_EQ(KwolFileUtil::GetIndexCount(id), 3);
        EXPECT_EQ(KwolFileUtil::RemoveFileSystemV2(id), VFSConst::E_OK);
        EXPECT_FALSE(KwolFileUtil::Exist(path));
        id = Mount("base", PackageMode::READ_ONLY);
    }
    // The contents alone exceed 5000 bytes, so parts of at most 1000 must number six or more. A
    // missing part would make file_size throw.
    for (int part = 0; part < 6; ++part) {
        EXPECT_LE(std::filesystem::file_size(Base("base") + std::to_string(part) + ".dz"), 1000u);
    }
    EXPECT_EQ(Add(id, "more", "x"), VFSConst::E_ERROR);
    // Only 10 of the 5000 bytes lie behind offset 4990, so 10 are copied although 100 were asked
    // for. They go to offset 2 of the target, and the gap before them reads as zeros.
    EXPECT_EQ(KwolFileUtil::DoFileCopy(path, 4990, folder.path + "/copy", 2, 100), 10);
    EXPECT_EQ(ReadWholeFile(folder.path + "/copy"), std::string(2, '\0') + std::string(10, 'x'));
}

TEST_F(PackedFiles, TheLastMountedPackageWins)
{
    const int base = Mount("base"), update = Mount("update");
    Add(base, "a", "old");
    Add(update, "a", "new");
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("a"), "new");
    EXPECT_EQ(KwolFileUtil::ReadAllBytesV2(base, "a"), "old");
    KwolFileUtil::PromotePriorityV2(base);
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("a"), "old");
    // Removing the file from the winning package uncovers the one below it instead of hiding the
    // path everywhere.
    KwolFileUtil::RemoveFile(base, "A");
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("a"), "new");
    EXPECT_EQ(KwolFileUtil::CopyFile(update, base, "a", "b", CompressType::NONE), VFSConst::E_OK);
    KwolFileUtil::RemoveFile(All, "a");
    EXPECT_FALSE(KwolFileUtil::Exist("a"));

    KwolFileUtil::ClearFileSystem();
    // Only base comes back, so a and b show what was stored in that package itself.
    Mount("base");
    EXPECT_FALSE(KwolFileUtil::Exist("a"));  // removals last
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("b"), "new");
}

TEST_F(PackedFiles, VersionsAndFolders)
{
    EXPECT_EQ(KwolFileUtil::CheckFileSystemVersion(Base("old")), 0);
    // A read-only mount creates nothing, so it fails where no package exists; the read-write mount
    // below makes one.
    EXPECT_EQ(Mount("old", PackageMode::READ_ONLY), VFSConst::E_FS_MOUNT_ERROR);
    Add(Mount("old"), "a", "x");
    EXPECT_EQ(KwolFileUtil::CheckFileSystemVersion(Base("old")), VFSConst::FS_PKG_V2);
    KwolFileUtil::ClearFileSystem();
    Damage(Base("old") + "0.dz", 4, "\1");
    EXPECT_EQ(KwolFileUtil::CheckFileSystemVersion(Base("old")), VFSConst::FS_PKG_V1);
    EXPECT_TRUE(KwolFileUtil::AddFileSystem(Base("old")));
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("a"), "x");

    std::filesystem::create_directories(folder.path + "/loose/Lua");
    ReplaceFile(folder.path + "/loose/Lua/main.lua", "print(1)");
    // A first part with this text redirects the package to a plain folder beside it. Its files are
    // found without regard to case, but nothing can be added.
    ReplaceFile(Base("dev") + "0.dz", "KWDIR loose\n");
    const int dev = Mount("dev");
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("lua/main.lua"), "print(1)");
    EXPECT_EQ(Add(dev, "b", "x"), VFSConst::E_ERROR);
}

TEST_F(PackedFiles, ATornEndIsCutOff)
{
    const CapturedLog log;
    const int id = Mount("update");
    Add(id, "a", "kept");
    KwolFileUtil::Flush(id);
    // Added after the last Flush, so a damaged end here counts as a write that was broken off: b
    // vanishes without an error, and c can be added after what remains.
    Add(id, "b", std::string(1500, 'x'));  // reaches into the next part
    KwolFileUtil::ClearFileSystem();
    std::filesystem::resize_file(Base("update") + "1.dz", 300);

    const int again = Mount("update");
    EXPECT_FALSE(KwolFileUtil::Exist("b"));
    EXPECT_EQ(Add(again, "c", "next"), VFSConst::E_OK);
    KwolFileUtil::ClearFileSystem();
    Mount("update");
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("a"), "kept");
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("c"), "next");
    EXPECT_EQ(log.Count(LogType::Error), 0);
}

TEST_F(PackedFiles, AFlushedEndThatIsLostAsksForRepair)
{
    const auto part = [&](int number) { return Base("update") + std::to_string(number) + ".dz"; };
    // Position of the path text of the last entry within the second part. The contents of 1400
    // bytes before it don't fit into one part, which is what pushes this entry there.
    const auto lastPath = [&] { return ReadWholeFile(part(1))->find("last"); };
    const std::pair<const char*, std::function<void()>> damages[] = {
        {"cut in a file", [&] { std::filesystem::resize_file(part(1), 300); }},
        {"cut between two files", [&] { std::filesystem::resize_file(part(1), lastPath() - 40); }},
        {"last part gone", [&] { std::filesystem::remove(part(1)); }},
        {"last entry unreadable", [&] { Damage(part(1), lastPath(), "?"); }},
    };
    const std::string longPath(100, 'p');
    for (const auto& [name, damage] : damages) {
        SCOPED_TRACE(name);
        const CapturedLog log;
        int id = Mount("update");
        Add(id, longPath, "removed later");
        Add(id, "large", std::string(1400, 'x'));
        Add(id, "last", "lost");
        KwolFileUtil::Flush(id);
        KwolFileUtil::ClearFileSystem();
        damage();

        // The removal is flushed into the damaged package before anything is repaired. The loss
        // has to be reported even so.
        KwolFileUtil::RemoveFile(Mount("update"), longPath);  // what is done before the repair hides nothing
        KwolFileUtil::Flush(All);
        KwolFileUtil::ClearFileSystem();
        int code = -1;
        KwolFileUtil::Repair(Mount("update"), false, code);
        EXPECT_EQ(code, VFSConst::E_PKG_REPAIR_INDEX_ERROR);
        KwolFileUtil::ClearFileSystem();
        Mount("update");
        // One message for each of the two mounts before the repair took effect. The third mount
        // adds none.
        EXPECT_EQ(log.Count(LogType::Error, "Unable to read header from archive file"), 2) << "and not after the repair";
        KwolFileUtil::ClearFileSystem();
        for (const int number : {0, 1}) std::filesystem::remove(part(number));
    }
}

TEST_F(PackedFiles, AnInterruptedReplacementIsCompleted)
{
    Add(Mount("update"), "a", std::string(1500, 'o'));
    Add(Mount("compact"), "a", "new");
    KwolFileUtil::ClearFileSystem();
    // Builds by hand the state of a replacement that stopped halfway: the new part is complete
    // under its interim name, and the marker file says that the move has begun. Mounting has to
    // finish the job, which includes deleting the second part of the old content.
    std::filesystem::rename(Base("compact") + "0.dz", Base("update") + "0.new.dz");
    ReplaceFile(Base("update") + "move.dz", "1");

    Mount("update");
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("a"), "new");
    EXPECT_FALSE(std::filesystem::exists(Base("update") + "1.dz"));
    EXPECT_FALSE(std::filesystem::exists(Base("update") + "move.dz"));
}

TEST_F(PackedFiles, RepairDropsDamagedFiles)
{
    const std::string part = Base("base") + "0.dz";
    int id = Mount("base");
    Add(id, "first", "11111111");
    Add(id, "Second", "22222222");
    Add(id, "third", "33333333");
    KwolFileUtil::ClearFileSystem();
    // Changes a byte of the content, not of the index, so the entry stays readable and only its
    // checksum fails.
    Damage(part, ReadWholeFile(part)->find("22222222"), "?");

    id = Mount("base");
    int code = -1;
    EXPECT_EQ(KwolFileUtil::CheckFileV2(id, "second"), VFSConst::E_ERROR);
    // The list starts with its length as four little-endian bytes, here 1, then gives the path's
    // MD5. The file was added as Second, so the digest is that of the lower-case path.
    const std::string expected = std::string("\1\0\0\0", 4) + PathId("second");
    // With true the damage is only listed and the file stays; the second call, with false, drops
    // it.
    EXPECT_EQ(KwolFileUtil::Repair(id, true, code), expected);
    EXPECT_TRUE(KwolFileUtil::Exist("second"));
    EXPECT_EQ(KwolFileUtil::Repair(id, false, code), expected);
    EXPECT_EQ(code, VFSConst::E_OK);
    EXPECT_FALSE(KwolFileUtil::Exist("second"));
    // After the count each file has two digests, path and content, so two files make 4 + 2 * 32 =
    // 68 bytes.
    EXPECT_EQ(KwolFileUtil::GetIdHashBytes(id),
              std::string("\2\0\0\0", 4) + PathId("first") + PathId("11111111") + PathId("third") + PathId("33333333"));
}

TEST_F(PackedFiles, ADamagedIndexIsReportedAndTheRestServesOn)
{
    const CapturedLog log;
    const std::string part = Base("base") + "0.dz";
    int id = Mount("base");
    Add(id, "first", "11111111");
    Add(id, "second", "22222222");
    Add(id, "third", "33333333");
    KwolFileUtil::ClearFileSystem();
    // Hits the path inside the index this time. Entries behind it must still be found, but writing
    // is refused until a repair.
    Damage(part, ReadWholeFile(part)->find("second"), "?");

    id = Mount("base");
    EXPECT_EQ(log.Count(LogType::Error, "Unable to read header from archive file " + part), 1);
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("third"), "33333333");
    EXPECT_EQ(Add(id, "more", "x"), VFSConst::E_ERROR);
    int code = -1;
    // The count is zero since no damaged file can be named; the code alone tells of the broken
    // index.
    EXPECT_EQ(KwolFileUtil::Repair(id, false, code), std::string(4, '\0'));
    EXPECT_EQ(code, VFSConst::E_PKG_REPAIR_INDEX_ERROR);
    EXPECT_EQ(Add(id, "more", "x"), VFSConst::E_OK);
    KwolFileUtil::ClearFileSystem();
    Mount("base");
    EXPECT_EQ(log.Count(LogType::Error), 1);
    EXPECT_EQ(KwolFileUtil::ReadAllBytes("more"), "x");
}

TEST_F(PackedFiles, ABundleThatIsDamagedAsksForRepair)
{
    const std::string part = Base("ext") + "0.dz";
    const int id = Mount("ext");
    Add(id, "bundles/damaged", "{\"assets\": []}");
    Add(id, "bundles/other", "no bundle at all");
    KwolFileUtil::ClearFileSystem();
    // The two characters before assets are the opening brace and the quote, so this replaces the
    // brace.
    Damage(part, ReadWholeFile(part)->find("assets") - 2, "?");

    Mount("ext");
    const CapturedLog log;
    EXPECT_FALSE(AssetBundle::LoadFromFileDZCompressed("missing"));
    // This entry is stored intact and merely isn't a bundle, so it must not ask for a repair as
    // the damaged one does.
    EXPECT_FALSE(AssetBundle::LoadFromFileDZCompressed("other"));
    EXPECT_EQ(log.Count(LogType::Error, "Unable to read header"), 0);
    EXPECT_FALSE(AssetBundle::LoadFromFileDZCompressed("damaged"));
    EXPECT_EQ(log.Count(LogType::Error, "Unable to read header from archive file " + part), 1);
}

TEST_F(PackedFiles, DefragmentWhileOthersRead)
{
    const int id = Mount("update");
    // Writes each of the 50 files three times, so 100 of the 150 stored versions are out of date.
    // Their content is the same in each round, so the reader can compare without knowing the
    // progress.
    for (int round = 0; round < 3; ++round) {
        for (int i = 0; i < 50; ++i) Add(id, "file" + std::to_string(i), std::string(100, static_cast<char>('a' + i % 26)));
    }
    // Static, so that the callback can use it without a capture.
    static float last = 0;
    KwolFileUtil::actionProgress = [](int, int action, float fraction) {
        EXPECT_EQ(action, 2);
        EXPECT_GE(fraction, last);
        last = fraction;
    };
    KwolFileUtil::EnableActionProgressCallback(true);

    std::atomic<bool> done = false;
    std::atomic<int> wrong = 0, reads = 0;
    std::thread reader([&] {
        // At least 100 reads take place even if defragmenting ends at once, so each file is read
        // twice or more. Mistakes are counted here and checked after the join.
        while (!done || reads < 100) {
            const int i = reads++ % 50;
            wrong += KwolFileUtil::ReadAllBytes("file" + std::to_string(i)) != std::string(100, static_cast<char>('a' + i % 26));
        }
    });
    EXPECT_EQ(KwolFileUtil::Defragment(id), VFSConst::E_OK);
    done = true;
    reader.join();
    // The callback is global and would otherwise stay set for later tests.
    KwolFileUtil::actionProgress = nullptr;
    EXPECT_EQ(wrong, 0);
    EXPECT_EQ(last, 1);

    EXPECT_EQ(Add(id, "more", "x"), VFSConst::E_OK);
    KwolFileUtil::ClearFileSystem();
    uintmax_t size = 0;
    for (const auto& file : std::filesystem::directory_iterator(folder.path)) {
        if (file.path().extension() == ".dz") size += file.file_size();
    }
    // The 150 versions held 15000 bytes of content and the 50 current ones hold 5000, so this
    // bound can't be met unless the old versions are gone.
    EXPECT_LT(size, 9000u);
    EXPECT_EQ(KwolFileUtil::GetIndexCount(Mount("update")), 51);
}
