/*
 * Checks where bundles and the extra configuration are found. The first test puts one bundle into
 * a packed file system and one on disk, asks LoadUtils about both, then reads packed and plain
 * files through the shared FileIO interface. The second writes and removes configuration files in
 * two folders and initialises the loader again after each change. Both work on static state, so
 * they end by putting it back.
 */
#include "resources/bundles/load_utils.h"

#include "host/assets/packed_files.h"
#include "host/device/whole_file.h"
#include "resources/bundles/dz_file_io.h"
#include "resources/extra_config.h"
#include "support/captured_log.h"
#include "support/run_folder.h"

using namespace host;
using Draxen::Load::ExtraConfigLoader;
using Draxen::Load::LoadUtils;

TEST(LoadUtils, LooseBundlesGoBeforePackedOnes)
{
    const RunFolder folder;
    LoadUtils::InitBundleRootPath();
    KwolFileUtil::SetAssetBundleRootPath(LoadUtils::DzBundleRootPath);
    ReplaceFile(folder.path + "/source", "packed");
    const int id = KwolFileUtil::AddFileSystemV2(folder.path + "/res_base_", PackageMode::READ_WRITE);
    KwolFileUtil::AddFile(id, "bundles/ui/common.ab", CompressType::NONE, folder.path + "/source");

    std::string path;
    EXPECT_TRUE(LoadUtils::GetBundleLoadPath("UI/Common.AB", path));
    EXPECT_EQ(path, "ui/common.ab");
    EXPECT_TRUE(LoadUtils::IsBundleExists("UI/Common.AB"));
    EXPECT_FALSE(LoadUtils::IsBundleExists("ui/other.ab"));

    std::filesystem::create_directories(LoadUtils::PatchBundleRootPath + "/ui");
    ReplaceFile(LoadUtils::FileBundleRootPath + "ui/other.ab", "loose");
    ReplaceFile(HostPaths::persistentDataPath() + "/secret", "x");
    // The result tells the two sources apart: true for the packed common.ab, false for this one,
    // although IsBundleExists finds both.
    EXPECT_FALSE(LoadUtils::GetBundleLoadPath("ui/OTHER.ab", path));
    EXPECT_TRUE(LoadUtils::IsBundleExists("ui/other.ab"));
    EXPECT_FALSE(LoadUtils::IsBundleExists("../../secret"));
    EXPECT_FALSE(LoadUtils::IsBundleExists(HostPaths::persistentDataPath() + "/secret"));

    Draxen::Load::DZFileIO files;
    EXPECT_EQ(files.ReadAllText("bundles/ui/common.ab"), "packed");
    EXPECT_EQ(files.GetFileSize("missing"), 0);
    Draxen::VirtualFileSystem::UniversalFileIO plainFiles;
    const std::string target = folder.path + "/target";
    // The pairs hold references to the base class, so one loop runs both readers without copying
    // them.
    const std::pair<Draxen::VirtualFileSystem::FileIO&, std::string> readers[] = {{files, "bundles/ui/common.ab"},
                                                                                  {plainFiles, folder.path + "/source"}};
    for (const auto& [reader, source] : readers) {
        EXPECT_TRUE(reader.Exists(source) && !reader.Exists("missing"));
        EXPECT_EQ(reader.ReadAllBytes(source), "packed");
        ReplaceFile(target, "0123456789");
        // Source offset 2, target offset 5, length 3: "cke" of "packed" lands on positions 5 to 7,
        // giving "01234cke89". The next copy asks for 99 bytes from offset 4, gets only "ed" and
        // overwrites positions 0 and 1.
        EXPECT_EQ(reader.CopyFile(source, 2, target, 5, 3), 3);
        EXPECT_EQ(reader.CopyFile(source, 4, target, 0, 99), 2);  // to the end
        EXPECT_EQ(ReadWholeFile(target), "ed234cke89");
        EXPECT_EQ(reader.CopyFile("missing", 0, target, 0, 1), 0);
    }
    KwolFileUtil::ClearFileSystem();
}

TEST(ExtraConfig, ComesFromTheFirstFileThatExists)
{
    const RunFolder folder;
    const CapturedLog log;
    // The configuration is static, so each call initialises it again to see the files as they are
    // now.
    const auto luaFolder = [] {
        ExtraConfigLoader::Initialize();
        return ExtraConfigLoader::config().luaScriptFolder;
    };
    EXPECT_EQ(luaFolder(), "");
    ReplaceFile(HostPaths::streamingAssetsPath() + "/extraConfigs.json", R"({"luaScriptFolder":"packaged"})");
    EXPECT_EQ(luaFolder(), "packaged");
    ReplaceFile(HostPaths::persistentDataPath() + "/extraConfigs.json", R"({"luaScriptFolder":"own"})");
    EXPECT_EQ(luaFolder(), "own");
    // A broken file of one's own still counts as the first that exists: neither "packaged" nor the
    // earlier "own" comes back.
    ReplaceFile(HostPaths::persistentDataPath() + "/extraConfigs.json", "{");
    EXPECT_EQ(luaFolder(), "");
    EXPECT_EQ(log.Count(LogType::Warning, "can't be read"), 1);
    std::filesystem::remove(HostPaths::persistentDataPath() + "/extraConfigs.json");
    std::filesystem::remove(HostPaths::streamingAssetsPath() + "/extraConfigs.json");
    // With both files gone this leaves an empty configuration for later tests.
    luaFolder();
}
