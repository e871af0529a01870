/*
 * Drives the updater through its Lua interface and its C++ singletons while a sample game runs,
 * with a scripted transport in place of the network. A test sets answers by URL, runs a script or
 * calls a manager, and plays frames until a noted function has been called; then it compares what
 * that call was given. An answer stays in force until another is set for the same URL, so the
 * order of answers and requests decides what each step sees. Some tests also look at files on
 * disk, or count requests to see what was fetched again and what was not.
 */
#include "app/const/services.h"
#include "core/file_util.h"
#include "core/utils.h"
#include "host/device/whole_file.h"
#include "host/jobs/workers.h"
#include "host/net/scripted_transport.h"
#include "host/object/json.h"
#include "host/scene/time.h"
#include "programs/client/launcher_user.h"
#include "resources/resources_manager.h"
#include "support/sample_game.h"
#include "update/config/update_config.h"
#include "update/config/version_manager.h"
#include "update/database/sqlite_utils.h"
#include "update/dynamic_download_patch_manager.h"
#include "update/dz_manager.h"
#include "update/dz_util.h"

#include <filesystem>

using namespace Draxen;
using namespace Draxen::Update;

namespace
{

/// What scripts ask of the updater while the game runs.
class InPlayTest : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        // The two globals are shortcuts for the scripts of the tests. They live in the Lua state
        // that is running now, so a test that restarts the game has to use the full names
        // afterwards.
        Run("versions, patches = Draxen.Update.VersionInterface, Draxen.AppFacade.dynamicPatchManager");
    }

    /// Runs the script, waits for the call of a noted function, and returns one of its arguments.
    template <class T>
    static T Told(std::string_view script, std::string_view function, std::string_view argument)
    {
        // The count is read in the same chunk, before the script, so a call made at once by the
        // script is noticed too: with 2 calls so far, the wait ends at 3. Both names are globals
        // because the condition and the final read are chunks of their own. After a timeout the
        // test goes on, and what is returned belongs to an earlier call, if there was one.
        Run(Format("told = notedCalls['{0}'] times = told.times {1}", function, script));
        EXPECT_TRUE(PlayUntil("told.times > times")) << script;
        return Lua<T>(Format("told.{0}", argument));
    }
    static void AnswerWith(std::string_view name, ScriptedTransport::Answer answer)
    {
        // The name is appended as it is, so it must be the path below SiteUrl without a leading
        // slash.
        Network().Set(LauncherUser::SiteUrl + std::string(name), std::move(answer));
    }
    static int64_t CountRequests(std::string_view url)
    {
        // Only exactly equal addresses count, and every retry counts as a request of its own.
        return std::ranges::count(Network().requests(), url, &HttpRequest::url);
    }
    // The cast is to a reference, so another kind of transport ends in std::bad_cast here and not
    // in a null pointer later.
    static ScriptedTransport& Network() { return dynamic_cast<ScriptedTransport&>(*HttpTransport::current()); }
};

}

TEST_ALONE(InPlayTest, TheUpdateCheckTellsWhatTheServerHas)
{
    // The expected codes are 0 when the lists match the game, 1 when the server has a newer
    // version, 2 when the version list is refused, and 3 when the update list is refused as well.
    const auto check = [] { return Told<int>("versions.CheckUpdate(true)", "dz.cmd.versionRecheck", "result"); };
    const std::string name = "version_android_trunk.json";
    // The site folder lies beside the application folder that GAME_APPLICATION names. The list the
    // server has now is the base for the changed one below, so that the two differ in the version
    // alone.
    const Json current = Json::Parse(*ReadWholeFile(Format("{0}/../site/{1}", getenv("GAME_APPLICATION"), name)));
    EXPECT_EQ(check(), 0);
    EXPECT_EQ(Told<int>("versions.CheckNextPatchUpdate()", "dz.cmd.nextVersionCheck", "result"), 0);

    AnswerWith(name, {.body = Replace(current.Write(), "1.0.1", "1.0.2")});
    EXPECT_EQ(check(), 1);
    // With the newer version on the server, the forced check must tell that the game does not go
    // on.
    EXPECT_FALSE(Told<bool>("versions.CheckForceUpdate()", "dz.cmd.versionForceUpdate", "goesOn"));

    AnswerWith(name, {.status = 503});
    EXPECT_EQ(check(), 2);
    // The version list still answers 503 from the step before, so from here on both lists fail.
    AnswerWith("update_android_trunk.json", {.status = 503});
    EXPECT_EQ(check(), 3);
    EXPECT_EQ(Told<int>("versions.CheckNextPatchUpdate()", "dz.cmd.nextVersionCheck", "result"), 4);
    // The refusals above were intended, so whatever they have logged is taken out of the log.
    log.Take("");
}

TEST_ALONE(InPlayTest, ChecksOfOneFrameAllGetTheirAnswer)
{
    // No frame is played between this script and the next, so three checks are under way together.
    // Only the last one is waited for; the results of the other two are then read without playing
    // on, so they must have been told by that time.
    Run("versions.CheckForceUpdate() versions.CheckUpdate(true)");
    EXPECT_EQ(Told<int>("versions.CheckNextPatchUpdate()", "dz.cmd.nextVersionCheck", "result"), 0);
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.versionForceUpdate'].result"), 0);
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.versionRecheck'].result"), 0);

    constexpr char fetchesList[] = "Draxen.AppFacade.dynamicPatchManager:TryRefreshPatchList(false)";
    EXPECT_EQ(Told<int>(fetchesList, "clientUtils.onDynamicPatchListRefreshed", "times"), 1);
    DzManager::Instance().OnFuncResMissing(GameConst::FuncType::Pet);
    // This check is given just two frames before the restart, so that the restart may come while
    // it is still busy. The check made afterwards must get its answer all the same.
    Run("versions.CheckUpdate(true)");
    Play(2 * FRAME);
    // The global serves as a mark of the old Lua state. Once it reads as nil a new state has taken
    // over, and the wait then lasts until dz.me is there too.
    Run("old = true Draxen.CommonInterface.ChangeToGameClean()");
    ASSERT_TRUE(PlayUntil("not old and dz and dz.me"));
    EXPECT_EQ(Told<int>("Draxen.Update.VersionInterface.CheckUpdate(true)", "dz.cmd.versionRecheck", "result"), 0);
    EXPECT_TRUE(Lua<bool>("Draxen.AppFacade.dynamicPatchManager:CheckPatchListRecieved()"));
    // The same feature was reported before the restart. The count has started afresh with the new
    // Lua state, so 1 means that the new scripts were told again, although a repeat within one
    // state is kept quiet.
    DzManager::Instance().OnFuncResMissing(GameConst::FuncType::Pet);
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.onFuncResMissing'].times"), 1);
}

TEST_ALONE(InPlayTest, AMissingBundleIsThereOnceItsPatchIs)
{
    // The list has to be there before the task is added, because a bundle that is not listed is
    // refused. The returned count is of no interest; the call is made for its waiting.
    Told<int>("patches:TryRefreshPatchList(true)", "clientUtils.onDynamicPatchListRefreshed", "times");
    // Asked once before and once after the download, to show that the bundle becomes visible in
    // the running game, without a restart.
    const auto isThere = [] { return Manager::ResourcesManager::IsBundleExists("Updates/Poster.prefab"); };
    EXPECT_FALSE(isThere());
    Told<int>("patches:AddPatchTask('Updates/Poster.prefab', 'https://patch.game.example/dynamic/')",
              "clientUtils.onDynamicPatchDownloadFinished", "times");
    EXPECT_TRUE(isThere());
}

TEST_ALONE(InPlayTest, AnInstallGoesOnAfterAnUpdateCheck)
{
    const std::string site = Format("{0}/../site/", getenv("GAME_APPLICATION"));
    // The files of the pack are served from the site folder as usual, but each answer takes 60
    // frames. That keeps the install busy long enough for the check to start in the middle of it.
    for (const auto& file : std::filesystem::directory_iterator(site)) {
        const std::string name = file.path().filename().string();
        if (name.find("ext_0") != name.npos) AnswerWith(name, {.body = *ReadWholeFile(file.path().string()), .frames = 60});
    }
    Run("versions.StartInstallResPack('ext_0')");
    ASSERT_TRUE(PlayUntil("notedCalls['clientUtils.onStartInstallResult'].code == 1000"));
    Play(0.5);
    Time::timeScale = 0;  // a pause of the game holds neither up
    EXPECT_EQ(Told<int>("versions.CheckUpdate(true)", "dz.cmd.versionRecheck", "result"), 0);
    EXPECT_TRUE(PlayUntil("notedCalls['clientUtils.onStartInstallResult'].code == 1007"));
    EXPECT_EQ(Lua<std::string>("versions.GetResVersion('ext_0')"), "1.0.1");
}

TEST_ALONE(InPlayTest, AnUpdateCheckSurvivesTheStartOfAnInstall)
{
    const std::string name = "update_android_trunk.json";
    // Ten frames of delay against the three played below leave the check without its answer when
    // the install begins.
    AnswerWith(name, {.body = *ReadWholeFile(Format("{0}/../site/{1}", getenv("GAME_APPLICATION"), name)), .frames = 10});
    Run("versions.CheckUpdate(true)");
    Play(3 * FRAME);
    // The script starts the install, but the call waited for belongs to the check started before.
    // Had that check been answered already, its call would be in the count and the wait would be
    // for a second one.
    EXPECT_EQ(Told<int>("versions.StartInstallResPack('ext_0')", "dz.cmd.versionRecheck", "result"), 0);
    EXPECT_TRUE(PlayUntil("notedCalls['clientUtils.onStartInstallResult'].code == 1007"));
}

TEST_ALONE(InPlayTest, AStoppedInstallCanBeStartedAgain)
{
    // The condition looks at the code of the latest call, so a state that is passed between two
    // looks would be missed. Lua sees the codes as plain numbers, hence the cast.
    const auto isTold = [](StartInstallResult code) {
        return PlayUntil(Format("notedCalls['clientUtils.onStartInstallResult'].code == {0}", static_cast<int>(code)));
    };
    // These two are refused at once, through the return value: a patch needs its pack installed,
    // and the base pack is already there.
    EXPECT_EQ(Lua<int>("versions.StartInstallPatch('ext_0')"), static_cast<int>(StartInstallResult::ResPackNotInstalled));
    EXPECT_EQ(Lua<int>("versions.StartInstallResPack('base')"), static_cast<int>(StartInstallResult::AlreadyExists));

    Run("versions.StartInstallResPack('ext_0')");
    ASSERT_TRUE(isTold(StartInstallResult::StartDownloadResPack));
    EXPECT_GT(Lua<double>("versions.GetSizeProp(0, 'ext_0')"), 0);
    Run("versions.SetStopFlag(true)");
    ASSERT_TRUE(isTold(StartInstallResult::InstallStop));
    // A stopped install counts as none at all: the version is the one that INVALID_VERSION holds.
    EXPECT_EQ(Lua<std::string>("versions.GetResVersion('ext_0')"), "0.0.0");

    // The stop flag stays up until it is taken down, so this comes before the second start.
    Run("versions.SetStopFlag(false) versions.StartInstallResPack('ext_0')");
    ASSERT_TRUE(isTold(StartInstallResult::FinishDownloadPatch));
    EXPECT_EQ(Lua<std::string>("versions.GetResVersion('ext_0')"), "1.0.1");
}

TEST_ALONE(InPlayTest, ScriptsMarkPacksAndCostumesAndAskForThePackage)
{
    // The lines build on each other's marks, so their order matters. Costume 7 is marked twice but
    // listed once, which gives "7|12" in the order of marking. It then awaits its removal (4), and
    // cancelling brings it back to downloaded (1).
    constexpr char Steps[] = R"(
        local invalid, builtin, downloaded, awaitsUninstall = 16, 17, 1, 4
        assert(versions.UninstallResPack("") == invalid and versions.UninstallFashion("") == invalid)
        assert(versions.MarkInstallResPack("base") == builtin and versions.MarkInstallResPack("ext_0") == 0)
        assert(versions.UninstallResPack("ext_0") == 0 and versions.IsResPackToUninstall("ext_0"))
        assert(versions.CancelResPackUninstall("ext_0") == 0 and not versions.IsResPackUninstalled("ext_0"))
        for _, costume in ipairs {"7", "12", "7"} do assert(versions.UninstallFashion(costume) == 0) end
        assert(versions.GetFashionUninstallCache(false) == "7|12" and versions.GetFashionUninstallCache(true) == "")
        assert(versions.GetFashionState("7") == awaitsUninstall and versions.IsFashionToUninstall("7"))
        assert(versions.CancelFashionUninstall("7") == 0 and versions.GetFashionState("7") == downloaded)
        assert(versions.INVALID_VERSION == "0.0.0" and versions.versionCheckFunc == "dz.cmd.versionRecheck")
        assert(versions.GetVersion(1) == "1.0.1" and versions.GetVersion(7) == "0.0.0" and versions.GetVersion(100) == "false"))";
    Run(Steps);

    const auto package = [](std::string_view argument) {
        return Told<std::string>("versions.GetPackageDownloadUrl('shop')", "dz.cmd.getPackageDownloadUrl", argument);
    };
    // Without an address for the list, the scripts must still get their call, with an empty url,
    // and not wait for ever.
    UpdateConfig::Instance().AppDownloadUrl.clear();
    EXPECT_EQ(package("url"), "");
    UpdateConfig::Instance().AppDownloadUrl = "http://lists.test/packages.json";
    Network().Set(
        "http://lists.test/packages.json",
        {.body = R"({"items": [{"platform": "android", "channel": "shop", "url": "game.apk", "shopUrl": "shop://7"}]})"});
    // C++ leaves open which of the two calls runs first. That does no harm, as each waits for a
    // call of its own.
    EXPECT_EQ(package("url") + " " + package("shopUrl"), "game.apk shop://7");
}

TEST_ALONE(InPlayTest, TheFileIndexIsLoadedOnRequestAndAMissingFeatureToldOnce)
{
    // The index is released first so that there is something to load. The count covers the whole
    // game, so 1 also says that no load was told during the boot.
    EXPECT_EQ(Told<int>("versions.ReleaseIndex() versions.LoadFileIndex(true, true)", "dz.cmd.onFileIndexLoad", "times"), 1);
    EXPECT_TRUE(Lua<bool>("versions.IsFileIndexLoaded()"));
    // The database is switched on for these few lines only. The setting is static, so it has to be
    // switched off again for whatever follows.
    SqliteUtils::disableSqlite = false;
    Run("SqliteController.FlushAllFileIndexToDB({['a.nm'] = '1'}, true) SqliteController.UpdateFileIndexMD5ByFileName('a.nm', "
        "'2')");
    // The row was written with '1' and then updated to '2'. Rows and columns count from 0 here, so
    // this is the second column of the first row.
    EXPECT_EQ(Lua<std::string>("SqliteController.ReadAllFileIndexFromDB()[0][1]"), "2");
    SqliteUtils::disableSqlite = true;

    for (const int feature : {1, 1, 2}) DzManager::Instance().OnFuncResMissing(static_cast<GameConst::FuncType>(feature));
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.onFuncResMissing'].times"), 2);
}

TEST_ALONE(InPlayTest, ADynamicDownloadIsTriedFourTimesAndChecked)
{
    const std::string url = "http://files.test/a", path = folder.path + "/out/a", md5 = DZ::Utils::Utils::GetMD5("12345");
    std::vector<std::string> ends;
    // Finishing the workers after every frame makes the result independent of the machine's speed:
    // a check begun in one frame is done before the next.
    const auto playOn = [] {
        for (int frame = 0; frame < 60; ++frame) {
            Play(FRAME);
            Workers::Finish();  // they check the files
        }
    };
    // Success and failure share one note. Its third argument is the MD5 after a success and the
    // name of the error after a failure, so the list of ends tells both apart.
    const auto fetch = [&](int64_t size) {
        const auto note = [&](std::string, std::string, std::string end) { ends.push_back(end); };
        AppFacade::dynamicPatchManager->AddCustomDownloadTask(url, path, md5, size, note, note);
        playOn();
    };
    Network().Set(url, {.body = "12345"});
    // The body has 5 bytes where 6 are expected, so every attempt fails on its size. The four
    // attempts together give one end, and no file is left.
    fetch(6);
    EXPECT_EQ(CountRequests(url), 4);
    EXPECT_EQ(Lua<std::string>("notedCalls['clientUtils.onDynamicPatchDownloadFailByFilePath'].path"), path);
    EXPECT_EQ(ReadWholeFile(path), std::nullopt);

    fetch(5);
    EXPECT_EQ(ReadWholeFile(path), "12345");
    Network().Set(url, {.body = "login"});
    // The file of the successful download has to go first, or it could be taken for a result of
    // the next one.
    std::filesystem::remove(path);
    // A size of 0 is not compared: the 5 bytes of "login" get past it and fail on their MD5
    // instead.
    fetch(0);
    EXPECT_EQ(ReadWholeFile(path), std::nullopt);
    EXPECT_EQ(ends, (std::vector<std::string>{"ErrorSize", md5, "ErrorMD5"}));

    Network().Set(url, {.error = "no route"});
    const std::string bundle = DzUtil::GetLoosePatchPath("bundles/a.nm");
    Utility::FileUtil::WriteText(bundle, "old");
    const auto noteEnd = [&](std::string, std::string, std::string end) { ends.push_back(end); };
    // Neither an MD5 nor a size is given, so nothing could tell the old file from a new one. The
    // failed request alone must decide the end, and the old content must stay.
    AppFacade::dynamicPatchManager->AddCustomDownloadTaskByBundleName("a.nm", "http://files.test/", "", 0, 1, "", noteEnd,
                                                                      noteEnd);
    playOn();
    EXPECT_EQ(ends.back(), "ErrorNetwork") << "the old file is no answer";
    EXPECT_EQ(ReadWholeFile(bundle), "old");
    fetch(5);
    EXPECT_TRUE(std::filesystem::is_empty(folder.path + "/out")) << "nothing would resume what a failed attempt has left";
    log.Take("");
}

TEST_ALONE(InPlayTest, DynamicBundlesMustBeListedAndStayInTheirFolder)
{
    const auto refused = [](std::string_view script) {
        return Told<std::string>(script, "clientUtils.onDynamicPatchDownloadFail", "bundle");
    };
    // No answer is set for either address, since both are refused for their names. The first comes
    // back in lower case, as bundle names are compared that way.
    EXPECT_EQ(refused("patches:AddPatchTask('Nowhere', 'http://files.test/')"), "nowhere");
    EXPECT_EQ(refused("patches:AddCustomDownloadTaskByBundleName('../up', 'http://files.test/', '', 1, 1, '', nil, nil)"),
              "../up");
    log.Take("is no bundle");

    const std::string url = "http://files.test/twice";
    // The answer takes five frames, so the second task is added while the first is still loading.
    // Two tasks with one address but different paths must lead to a single request.
    Network().Set(url, {.body = "1", .frames = 5});
    AppFacade::dynamicPatchManager->SetSpeed(NormalSpeed);
    for (const char* name : {"/first", "/second"})
        AppFacade::dynamicPatchManager->AddCustomDownloadTask(url, folder.path + name, "", 1, {}, {});
    Play(1);
    EXPECT_EQ(CountRequests(url), 1);

    const auto listed = Make<DownloadTask>();
    listed->fileUrl = "http://files.test/listed";
    listed->filePath = folder.path + "/listed";
    listed->state = DownloadState::Finish;  // as another batch has left it
    Network().Set(listed->fileUrl, {.body = "2"});
    // The state left on the task must not make the manager skip it: the file is fetched although
    // the task says it is finished.
    AppFacade::dynamicPatchManager->AddTaskList({listed});
    Play(1);
    EXPECT_EQ(ReadWholeFile(listed->filePath), "2");
    AppFacade::dynamicPatchManager->Stop();
    // After the stop the same list must cause no further request, so the count stays at the one
    // made before.
    AppFacade::dynamicPatchManager->AddTaskList({listed});
    Play(1);
    EXPECT_EQ(CountRequests(listed->fileUrl), 1);
}
