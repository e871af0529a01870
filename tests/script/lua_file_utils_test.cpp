/*
 * Checks where LuaFileUtils finds scripts and which ones it accepts. A name is put into each
 * search path and looked up among the patches on disk first, then in the packages; what is found
 * must be deciphered with the keys from the build settings. Every test works in its own run
 * folder, but the file utils, the packages and the settings are global, so the fixture sets them
 * up and clears them again.
 */
#include "script/lua_file_utils.h"

#include "app/app_facade.h"
#include "app/build_settings.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "host/assets/packed_files.h"
#include "host/device/whole_file.h"
#include "host/logic/script_codec.h"
#include "script/logic/core_manager.h"
#include "script/lua_utils.h"
#include "support/captured_log.h"
#include "support/run_folder.h"
#include "update/dz_manager.h"

using namespace Draxen;
using Utility::PrefsKey;
using Utility::PrefsUtil;

class ScriptFilesTest : public testing::Test
{
protected:
    ScriptFilesTest()
    {
        // UseKeys writes into this folder, so it must exist first.
        std::filesystem::create_directories(HostPaths::streamingAssetsPath());
        package = KwolFileUtil::AddFileSystemV2(folder.path + "/scripts", PackageMode::READ_WRITE);
        UseKeys("0123456789abcdef", "fedcba9876543210");
        // The order of adding is the order of the search: "?.lua" is tried before "share/?.lua".
        files.AddSearchPath("?.lua");
        files.AddSearchPath("share/?.lua");
    }
    ~ScriptFilesTest() override
    {
        files.Dispose();
        KwolFileUtil::ClearFileSystem();
        UseKeys("", "");
    }
    void UseKeys(const std::string& key, const std::string& iv)
    {
        ReplaceFile(HostPaths::streamingAssetsPath() + "/build_settings.json",
                    R"({"AES_LUA_KEY": ")" + key + R"(", "AES_LUA_IV": ")" + iv + "\"}");
        // The keys are held in memory, so a new file has no effect until it is read again.
        Const::BuildSetting::ReadFile();
    }
    void Pack(std::string_view path, std::string_view content)
    {
        // The same source file is overwritten for each call; the package keeps its own copy of the
        // content.
        ReplaceFile(folder.path + "/source", content);
        KwolFileUtil::AddFile(package, path, CompressType::NONE, folder.path + "/source");
    }
    void Patch(const std::string& path, std::string_view content)
    {
        const std::string full = HostPaths::persistentDataPath() + "/patch_res/lua/" + path;
        std::filesystem::create_directories(std::filesystem::path(full).parent_path());
        ReplaceFile(full, content);
    }
    static std::string Cipher(std::string_view plain)
    {
        // Uses the fixture's first keys, whatever UseKeys has set since.
        return *ScriptCodec::Pack(plain, "0123456789abcdef", "fedcba9876543210");
    }

    RunFolder folder;
    int package;
    LuaFileUtils& files = LuaFileUtils::Instance();
};

TEST_F(ScriptFilesTest, PatchesComeBeforePackages)
{
    Pack("lua/a.lua", Cipher("return 'package'"));
    Pack("lua/share/b.lua", Cipher("return 'shared'"));
    EXPECT_EQ(files.ReadFile("a"), "return 'package'");
    Patch("a.lua", Cipher("return 'patch'"));
    // The patch wins although "a" was already read from the package, so an earlier result must not
    // be kept. The name works with or without its ending.
    EXPECT_EQ(files.ReadFile("a.lua"), "return 'patch'");
    EXPECT_EQ(files.ReadFile("b"), "return 'shared'");

    std::string path;
    EXPECT_EQ(files.FindFile("b", path), LoadMethod::Dz);
    EXPECT_EQ(path, "lua/share/b.lua");
    EXPECT_EQ(files.FindFile("c", path), LoadMethod::None);
    EXPECT_EQ(files.FindFileError("c"), "\n\tno file 'c.lua'\n\tno file 'share/c.lua'");
    EXPECT_FALSE(files.AddSearchPath("?.lua", true));

    Pack("lua/d/d.lua", Cipher("return 'folder'"));
    // Each question mark is replaced, so "d" becomes "d/d.lua".
    files.AddSearchPath("?/?.lua");
    EXPECT_EQ(files.ReadFile("d"), "return 'folder'");
}

TEST_F(ScriptFilesTest, NothingOutsideTheRootsIsFound)
{
    // Two levels above the patch root, patch_res/lua, and properly enciphered: only its path can
    // be the reason for refusing it.
    ReplaceFile(HostPaths::persistentDataPath() + "/secret.lua", Cipher("return 1"));
    Patch("a.lua", Cipher("return 1"));
    std::string path;
    CapturedLog log;
    EXPECT_EQ(files.FindFile("../../secret", path), LoadMethod::None);
    // Refused even though it would resolve to the existing patch a.lua.
    EXPECT_EQ(files.FindFile("x/../a", path), LoadMethod::None);
    EXPECT_EQ(files.FindFile(HostPaths::persistentDataPath() + "/secret", path), LoadMethod::None);
    EXPECT_EQ(log.Count(LogType::Warning, "FindFile abs path /"), 1);
}

TEST_F(ScriptFilesTest, PatchesNeedTheKeys)
{
    Patch("a.lua", Cipher("return 1"));
    CapturedLog log;
    EXPECT_TRUE(files.ReadFile("a"));
    // The patch is still there but can't be read now, and FindFileError gives that reason instead
    // of listing the paths tried.
    UseKeys("", "");
    EXPECT_FALSE(files.ReadFile("a"));
    EXPECT_EQ(log.Count(LogType::Error, "can't be deciphered"), 1);
    EXPECT_TRUE(files.FindFileError("a").ends_with("a.lua' can't be deciphered"));
}

TEST_F(ScriptFilesTest, PlainScriptsFromOutsideGiveWayToTheApplicationsOwn)
{
    Pack("lua/a.lua", Cipher("return 'own'"));
    Pack("lua/tolua/b.lua", Cipher("return 'own'"));
    Pack("lua/plain.lua", "return 'packed in plain'");
    // The first package comes back read-only, as the application's own. `package` then becomes the
    // update package, so the later calls of Pack write there.
    KwolFileUtil::RemoveFileSystemV2(package);
    KwolFileUtil::AddFileSystemV2(folder.path + "/scripts", PackageMode::READ_ONLY);
    package = KwolFileUtil::AddFileSystemV2(folder.path + "/update", PackageMode::READ_WRITE);
    Update::DzManager::Instance().UpdateDzId = package;
    Pack("lua/a.lua", "return 'anything'");
    Patch("a.lua", "return 'anything'");
    Pack("lua/tolua/b.lua", "return 'anything'");
    Patch("tolua/b.lua", "return 'anything'");

    CapturedLog log;
    // Both the patch and the update hold a plain a.lua; the search passes over them to the
    // enciphered one.
    EXPECT_EQ(files.ReadFile("a"), "return 'own'");
    EXPECT_EQ(files.ReadFile("tolua/b"), "return 'own'");
    EXPECT_EQ(log.Count(LogType::Error, "a.lua is not enciphered"), 1);
    // The plain copy is also removed from the update package.
    EXPECT_FALSE(KwolFileUtil::ExistV2(package, "lua/a.lua"));
    EXPECT_TRUE(PrefsUtil::GetBool(PrefsKey::REPAIR_CLIENT_FAST, false)) << "the next start looks for what else has come";
    // Being in the application's own package doesn't help a plain script: ReadFile refuses it, and
    // only ReadRawFile hands out its bytes.
    EXPECT_FALSE(files.ReadFile("plain"));
    EXPECT_EQ(files.ReadRawFile("plain"), "return 'packed in plain'");
    // The manager is a singleton and would carry this package's id into later tests.
    Update::DzManager::Instance().UpdateDzId = -1;
}

TEST_F(ScriptFilesTest, TheProtocolKeyComesFromThePackages)
{
    const auto core = Make<Core::CoreManager>();
    AppFacade::coreManager = core;
    Pack("lua/protocol_key_release.pub", "key");
    CapturedLog log;
    LuaUtils::SetProtocolKey(1);
    // 1 picks the release key, which is packed; 0 picks the dev key, which is not, and that is
    // logged as an error.
    EXPECT_TRUE(log.lines.empty());
    LuaUtils::SetProtocolKey(0);
    EXPECT_EQ(log.Count(LogType::Error, "Protocol Key Not Exists lua/protocol_key_dev.pub"), 1);
    AppFacade::coreManager = nullptr;
}
