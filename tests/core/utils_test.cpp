/*
 * Checks helpers around files, hashes, signatures, preferences and boot arguments, and the filter
 * for repeated engine errors. The fixture gives each test a log to count lines in and a folder to
 * write to. Much of what is used here is static, such as the platform and the preferences, so a
 * test that changes it has to put it back.
 */
#include "core/utils.h"

#include "core/device/init_args_util.h"
#include "core/device/log_process_util.h"
#include "core/prefs_key.h"
#include "host/codecs/crypto.h"
#include "host/device/preferences.h"
#include "host/device/whole_file.h"
#include "host/scene/application.h"
#include "host/scene/time.h"
#include "support/captured_log.h"
#include "support/run_folder.h"
#include "support/test_key.h"

#include <unistd.h>

using namespace host;
using Draxen::Utility::InitArgsUtil;
using Draxen::Utility::PrefsKey;
using DZ::LogProcessUtil;
using DZ::Utils::Utils;

namespace
{

struct UtilsTest : testing::Test {
    UtilsTest() { TimeSource::UseFrames(Clock::UnixEpoch); }  // no pauses
    // This body runs before the members end, so the preferences have left their file before the
    // folder object is destroyed.
    ~UtilsTest() override
    {
        TimeSource::UseMachine();
        Preferences::UseMemory();
    }

    CapturedLog log;
    RunFolder folder;
};

}

TEST_F(UtilsTest, HashesOfFiles)
{
    const std::string file = folder.path + "/file";
    ReplaceFile(file, "abc");
    EXPECT_EQ(Utils::GetFileMD5(file), Utils::GetMD5("abc"));
    EXPECT_EQ(Utils::GetFileMD5Ex(file), "900150983cd24fb0d6963f7d28e17f72");
    // A missing file gives an empty text and logs nothing, unlike the failures below.
    EXPECT_EQ(Utils::GetFileMD5Ex(folder.path + "/missing"), "");
    EXPECT_EQ(log.lines.size(), 0u);
    // With 0 as the second argument the file is not read at all, though it is fine, and that
    // counts as a failure.
    EXPECT_EQ(Utils::GetFileMD5Ex(file, 0), "");
    EXPECT_EQ(Utils::GetFileMD5Ex(folder.path), "");  // no file
    // Both failures match, because the path of the file begins with that of the folder.
    EXPECT_EQ(log.Count(LogType::Error, "Utils.GetFileMD5Ex error " + folder.path), 2);
    EXPECT_EQ(log.Count(LogType::Message), 3);
}

TEST_F(UtilsTest, TextsForTheNetwork)
{
    // Spaces become plus signs, other characters are written as lower-case hex, and é gives two
    // codes because its UTF-8 bytes are encoded one by one.
    EXPECT_EQ(Utils::UrlEncode("a b&c/é-._~()*"), "a+b%26c%2f%c3%a9-._~()*");
    const std::string key = "0123456789abcdef";
    EXPECT_EQ(Utils::DecryptContent(Utils::EncryptContent("é", key, key), key, key), "é");
    EXPECT_EQ(Utils::streamingAssetsUrl(), HostPaths::streamingAssetsPath());
    Application::platform = "Windows";
    EXPECT_EQ(Utils::streamingAssetsUrl(), "file://" + HostPaths::streamingAssetsPath());
    // Later tests expect this platform again, so it must be put back.
    Application::platform = "Android";
}

TEST_F(UtilsTest, DeletesOrThrows)
{
    std::filesystem::create_directories(folder.path + "/a/b");
    Utils::DeletePathEx(folder.path + "/a");
    EXPECT_FALSE(std::filesystem::exists(folder.path + "/a"));
    // Deleting what is already gone is no error and leaves just a message.
    Utils::DeletePathEx(folder.path + "/a");
    EXPECT_EQ(log.Count(LogType::Message, "/a is not a dir or file"), 1);
    EXPECT_THROW(Utils::DeletePathEx(folder.path, 0), std::runtime_error);
}

TEST_F(UtilsTest, TheUpdateSwitchLeavesItsFlag)
{
    Utils::SetDisableUpdateGame(true);
    EXPECT_TRUE(std::filesystem::exists(Utils::GetFlagPath()));
    EXPECT_EQ(Preferences::GetInt(PrefsKey::DISABLE_UPDATE), 1);
    Utils::SetDisableUpdateGame(false);
    // The flag file stays when the switch is turned off, so its presence does not tell the current
    // state; the preference does.
    EXPECT_TRUE(std::filesystem::exists(Utils::GetFlagPath()));
    EXPECT_EQ(Preferences::GetInt(PrefsKey::DISABLE_UPDATE), 0);
}

TEST_F(UtilsTest, RepeatedEngineErrorsAreReportedOnce)
{
    Preferences::UseFile(folder.path + "/preferences");
    std::string reported;
    // Lines starting "A filesystem error" are compared as a whole, so b passes after a. Failed
    // render textures count as one kind whatever follows. Broken archives count by pack without
    // the trailing number, so music_ext passes once. Other lines pass every time, even an archive
    // whose name lacks "res_".
    for (const char* line :
         {"A filesystem error: a", "A filesystem error: a", "A filesystem error: b", "RenderTexture.Create failed: 1",
          "RenderTexture.Create failed: 2", "anything", "anything",
          "Unable to read header from archive file /x/res_music_ext_12.dz",
          "Unable to read header from archive file /x/res_music_ext_13.dz",
          "Unable to read header from archive file /x/res_base_0.dz", "Unable to read header from archive file /x/other_0.dz",
          "Unable to read header from archive file /x/other_0.dz"}) {
        reported += LogProcessUtil::CheckLogFreq(line, "", LogType::Error) ? '1' : '0';
    }
    EXPECT_EQ(reported, "101101110111");
    Preferences::UseFile(folder.path + "/preferences");  // it has reached the disk
    // The names lose "res_" and the number, and "music_ext" is noted once for its two files.
    EXPECT_EQ(Preferences::GetText(PrefsKey::BROKEN_RES_PACK), "music_ext|base");
}

TEST_F(UtilsTest, BootArguments)
{
    // A line needs exactly one equals sign: the empty one, "none" and "a=b=c" are dropped, and
    // they are gone from the file after the next save.
    ReplaceFile(HostPaths::initArgsPath(), "force-gles=0\n\nnone\na=b=c\nother=x\n");
    InitArgsUtil::LoadArgs();
    InitArgsUtil::Set("force-gles", "1", true);
    EXPECT_EQ(ReadWholeFile(HostPaths::initArgsPath()), "force-gles=1\nother=x\n");
    EXPECT_EQ(InitArgsUtil::Get("a"), "");

    // The long value makes the arguments too large to save. A warning is logged and the file keeps
    // its former content.
    InitArgsUtil::Set("long", std::string(1024, 'x'), true);
    EXPECT_EQ(log.Count(LogType::Warning, "There are too many initArgs"), 1);
    EXPECT_EQ(ReadWholeFile(HostPaths::initArgsPath()), "force-gles=1\nother=x\n");
    InitArgsUtil::Set("long", "", false);
}

TEST_F(UtilsTest, SignsForTheNetwork)
{
    // This is the same digest as the hex text in HashesOfFiles, as 16 raw bytes.
    EXPECT_EQ(Utils::GetMD5Bytes("abc"), Crypto::FromBase64("kAFQmDzST7DWlj99KOF/cg=="));
    EXPECT_EQ(Utils::HMAC_SHA256("key", "The quick brown fox jumps over the lazy dog"),
              "f7bc83f430538424b13298e6aa6fb143ef4d59a14946175997479dbc2d1a3cd8");
    const std::string signature = Crypto::FromBase64(Utils::SHA256WithRsa(TestRsaKey, "text"));
    // The check expects the raw signature right behind the text it covers, so the Base64 is
    // decoded first.
    EXPECT_TRUE(Crypto::EndsWithSignature(TestRsaKey, "text" + signature));
}

TEST_F(UtilsTest, APhoneHasNoDesktopChannel)
{
    EXPECT_FALSE(Utils::Is360PCChannel() || Utils::IsAliYunGame());
    // The list of opened addresses is static and may hold some from earlier tests.
    Application::openedUrls.clear();
    Utils::Launch360Game("https://game");
    EXPECT_EQ(Application::openedUrls, std::vector<std::string>{"https://game"}) << "there is no launcher that could do it";
    const std::string flag = HostPaths::persistentDataPath() + "/aliyun_patch_finish.txt";
    ReplaceFile(flag, "");
    Utils::ClearAliYunGamePatchFlag();
    EXPECT_FALSE(std::filesystem::exists(flag));
}
