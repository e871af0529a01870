/*
 * Checks reading, writing, moving, encrypting and copying files, and the questions put to the
 * phone through Java. Each test works in a folder of its own that also stands in for the app's
 * storage and the sdcard, and it captures the log, because several failures are reported there and
 * not by an exception. The last test runs routines frame by frame, as the game does during an
 * update.
 */
#include "core/file_util.h"

#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "core/device/disk_utils.h"
#include "core/device/native_interface.h"
#include "host/device/whole_file.h"
#include "host/kits/java.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "platform/hub_sdk_manager.h"
#include "support/captured_log.h"
#include "support/run_folder.h"

using namespace host;
using Draxen::Utility::FileUtil;
using Draxen::Utility::NativeInterface;

namespace
{

struct Files : testing::Test {
    Files() { TimeSource::UseFrames(Clock::UnixEpoch); }  // no pauses
    // The clock is shared by the whole process, so it goes back to real time for the tests that
    // follow.
    ~Files() override { TimeSource::UseMachine(); }

    std::string Path(const std::string& name) const { return folder.path + "/" + name; }

    // Declared before the folder and so destroyed after it.
    CapturedLog log;
    RunFolder folder;
};

}

TEST_F(Files, ReadAndWriteWhole)
{
    // The length is given because the text begins with a zero byte, at which a plain literal would
    // end. The folders a and b are made on the way.
    EXPECT_TRUE(FileUtil::WriteFile(Path("a/b/c"), std::string("\0x", 2)));
    EXPECT_EQ(FileUtil::ReadFile(Path("a/b/c")), std::string("\0x", 2));
    EXPECT_TRUE(FileUtil::WriteText(Path("empty"), ""));
    // An empty file has no bytes to give, so ReadFile answers as if there were nothing, while
    // ReadText tells an empty file from a missing one.
    EXPECT_EQ(FileUtil::ReadFile(Path("empty")), std::nullopt);
    EXPECT_EQ(FileUtil::ReadText(Path("empty")), "");
    EXPECT_EQ(FileUtil::ReadText(Path("missing")), std::nullopt);
    // A path without a folder is refused, and nothing appears in the working directory.
    EXPECT_FALSE(FileUtil::WriteFile("bare", "x"));
    EXPECT_FALSE(std::filesystem::exists("bare"));
    FileUtil::WriteText(Path("a/d"), "123");
    // Counts through subfolders: two bytes in a/b/c and three in a/d.
    EXPECT_EQ(FileUtil::GetDirectoryLength(Path("a")), 5);
    EXPECT_EQ(FileUtil::GetDirectoryLength(Path("missing")), 0);
    EXPECT_EQ(log.lines.size(), 0u);
}

TEST_F(Files, AFailedWriteKeepsTheOldContent)
{
    std::filesystem::create_directories(Path("target/inside"));  // a folder can't be replaced by a file
    // The write fails at its target, and what was there must survive it.
    EXPECT_FALSE(FileUtil::WriteFile(Path("target"), "x"));
    EXPECT_TRUE(std::filesystem::exists(Path("target/inside")));
    EXPECT_EQ(log.Count(LogType::Error, "Write File " + Path("target") + " Error! Exception = "), 1);

    // File systems commonly allow 255 bytes for a name, so 300 make even the question whether it
    // exists fail. The answer must be false and not an exception.
    EXPECT_FALSE(FileUtil::CreateDirectory(Path(std::string(300, 'n'))));  // not even its state can be asked
    FileUtil::WriteText(Path("file"), "x");
    EXPECT_FALSE(FileUtil::CreateDirectory(Path("file/below")));
    EXPECT_EQ(log.Count(LogType::Error, "Create Directory " + Path("file/below") + " Error! Exception = "), 1);
    // Two folders come from the fixture, and target and file from this test. A fifth entry would
    // be a leftover of the failed write.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path), {}), 4);  // nothing left beside: app, sdcard, these
}

TEST_F(Files, MoveReplacesOnlyWhenAsked)
{
    FileUtil::WriteText(Path("from"), "new");
    FileUtil::WriteText(Path("to"), "old");
    FileUtil::MoveFile(Path("from"), Path("to"), false);
    EXPECT_EQ(ReadWholeFile(Path("to")), "old");
    // The same file under another spelling. Comparing the texts of the paths would miss this, and
    // removing the target first would lose the content.
    FileUtil::MoveFile(Path("to"), folder.path + "/./to", true);
    EXPECT_EQ(ReadWholeFile(Path("to")), "old");
    FileUtil::MoveFile(Path("from"), Path("to"), true);
    EXPECT_EQ(ReadWholeFile(Path("to")), "new");
    EXPECT_FALSE(std::filesystem::exists(Path("from")));
    // A missing source must not cost the target its content.
    FileUtil::MoveFile(Path("missing"), Path("to"), true);
    EXPECT_EQ(ReadWholeFile(Path("to")), "new");
    // Unlike WriteFile, a move doesn't create the target's folder; it throws, and the source stays
    // for the next step.
    EXPECT_THROW(FileUtil::MoveFile(Path("to"), Path("none/to"), true), std::exception);
    std::filesystem::create_directories(Path("folder/inside"));
    // When asked to replace, it even replaces a folder that isn't empty.
    FileUtil::MoveFile(Path("to"), Path("folder"), true);
    EXPECT_EQ(ReadWholeFile(Path("folder")), "new");
}

TEST_F(Files, CiphersNameTheMissingArgument)
{
    const std::string key = "0123456789abcdef";
    EXPECT_EQ(FileUtil::AESDecrypt(FileUtil::AESEncrypt("text", key, key), key, key), "text");
    // The arguments are checked in the order data, key, IV, and the exception's whole text is the
    // name of the first one missing.
    for (const auto& [bytes, useKey, iv, name] :
         std::vector<std::array<std::string, 4>>{{"", "", "", "RawBytes"}, {"x", "", "", "Key"}, {"x", key, "", "IV"}}) {
        try {
            FileUtil::AESEncrypt(bytes, useKey, iv);
            FAIL() << name;
        } catch (const std::invalid_argument& error) {
            EXPECT_EQ(error.what(), name);
        }
    }
}

TEST_F(Files, ThePhoneAnswers)
{
    EXPECT_EQ(Draxen::Plugin::DiskUtils::GetAndroidPublicDownloadDir(), folder.path + "/sdcard/Download");
    EXPECT_GT(Draxen::Plugin::DiskUtils::CheckTotalSpace(false), 0);
    FileUtil::WriteText(HostPaths::streamingAssetsPath() + "/version.json", "{}");
    EXPECT_TRUE(NativeInterface::IsStreamingAssetsExists("version.json"));
    EXPECT_EQ(NativeInterface::CopyFile("version.json", Path("copy")), NativeInterface::FileCopyErrorCode::Success);

    // Takes the place of the real answer to show that an exception from the Java side becomes
    // false and one logged error.
    JavaHost::Define("com.draxen.qz31.util.NativeInterface").Method("isAssetExists", [](const std::string&) -> bool {
        throw std::runtime_error("x");
    });
    EXPECT_FALSE(NativeInterface::IsStreamingAssetsExists("version.json"));
    EXPECT_EQ(log.Count(LogType::Error, "IsStreamingAssetsExists"), 1);
    JavaHost::Reset();
}

TEST_F(Files, CopiesAndClearsWhatUpdatesWrite)
{
    using Draxen::AppFacade;
    const auto requests = Make<Draxen::Manager::AsyncRequestManager>();
    const Ref<GameObject> holder = GameObject::Create("GameManager");
    AppFacade::asyncManager = requests;
    AppFacade::hubSdkManager = holder->AddComponent<Draxen::HubSdkManager>();
    // Drives a routine to its end. The manager is updated by hand after each frame because nothing
    // else calls it here, and a routine waiting for a request would not get on. After 20 frames it
    // gives up, so a stuck routine fails the test instead of hanging it.
    const auto run = [&](Routine routine) {
        const RoutineRef running = Routines::Start(nullptr, std::move(routine));
        for (int frame = 0; frame < 20 && !running.finished(); ++frame) {
            FrameLoop::Step(0.02f);
            requests->CommonUpdate();
            requests->CommonLateUpdate();
        }
        EXPECT_TRUE(running.finished());
    };

    const std::string sandbox = HostPaths::persistentDataPath() + "/";
    // The text starts with a UTF-8 byte order mark. The copy to version.json arrives without it,
    // the one to patch_res/a/b keeps every byte.
    ReplaceFile(HostPaths::streamingAssetsPath() + "/text", "\xEF\xBB\xBFtext");
    run(FileUtil::CopyBuiltinFile(HostPaths::streamingAssetsPath() + "/text", sandbox + "version.json"));
    EXPECT_EQ(ReadWholeFile(sandbox + "version.json"), "text");
    std::string answers;
    const auto answer = [&](bool copied) { answers += copied ? '1' : '0'; };
    run(FileUtil::CopyBuiltinFile(HostPaths::streamingAssetsPath() + "/text", sandbox + "patch_res/a/b", answer));
    EXPECT_EQ(ReadWholeFile(sandbox + "patch_res/a/b"), "\xEF\xBB\xBFtext");
    run(FileUtil::CopyBuiltinFile(HostPaths::streamingAssetsPath() + "/missing", sandbox + "x", answer));
    run(FileUtil::CopyBuiltinFile(HostPaths::streamingAssetsPath() + "/text", sandbox + "patch_res", answer));  // a folder
    // One digit for each copy with a callback: the good one, the missing source, and the target
    // that is a folder since the first copy made patch_res/a. Both failures are logged as well.
    EXPECT_EQ(answers, "100");
    EXPECT_EQ(log.Count(LogType::Error, "InitSceneEntry.CopyFilesFromAppToSandbox Error, "), 2);

    for (const char* name : {"res_update_0.dz", "res_ext_0.dz", "temp"}) ReplaceFile(sandbox + name, "x");
    // The mild form: version.json goes, patch_res is set aside as patch_res_old together with the
    // res_update file, and the res_ext file stays.
    run(FileUtil::ClearAllLocalData(false, false));
    EXPECT_TRUE(std::any_of(JavaHost::calls().begin(), JavaHost::calls().end(), [](const JavaHost::Call& call) {
        // Calls without arguments are among those recorded, so the first one may be read only
        // after this check.
        return !call.args.empty() && call.args[0].AsText().find("CleanupSandbox") != std::string_view::npos;
    }));
    EXPECT_FALSE(std::filesystem::exists(sandbox + "version.json"));
    EXPECT_FALSE(std::filesystem::exists(sandbox + "patch_res"));
    EXPECT_TRUE(std::filesystem::exists(sandbox + "patch_res_old/a/b"));
    EXPECT_TRUE(std::filesystem::exists(sandbox + "patch_res_old/res_update_0.dz"));
    EXPECT_TRUE(std::filesystem::exists(sandbox + "res_ext_0.dz"));
    // With both flags set, the res_ext file and temp go too. They are tried together here, so the
    // test doesn't tell which flag removes which.
    run(FileUtil::ClearAllLocalData(true, true));
    EXPECT_FALSE(std::filesystem::exists(sandbox + "res_ext_0.dz"));
    EXPECT_FALSE(std::filesystem::exists(sandbox + "temp"));
    DestroyNow(holder.Get());
    JavaHost::Reset();
}
