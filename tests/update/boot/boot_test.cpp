/*
 * Runs starts of the launcher against prepared sites and checks where they end, which stages and
 * boxes they pass, what they request and which packs are then current. `Install` puts an
 * application on the phone, `Start` hands a `Session` to the test's body, and `Boot` or
 * `RestartFromScripts` drives that session to an `End`. What a start leaves in the sandbox is what
 * the next one in the same test finds, so the order of starts matters.
 */
#include "phone.h"

#include "core/file_util.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/device/device_input.h"
#include "host/device/system_info.h"
#include "host/device/whole_file.h"
#include "host/object/json.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "update/config/version_manager.h"
#include "update/dz_util.h"
#include "update/language.h"
#include "update/launcher/init_scene_manager.h"
#include "update/publish/site_builder.h"
#include "update/res_update.h"

using namespace Draxen;
using namespace Draxen::Update;
using InitScene::ButtonEvent;
using Texts = std::vector<std::string>;
namespace fs = std::filesystem;

namespace
{

using BootTest = PhoneTest;

bool Has(const Texts& texts, std::string_view text)
{
    return std::ranges::count(texts, text) > 0;
}

DzManager& Packs()
{
    return Session::Packs();
}

}

// Each row gets a fresh phone with application 1.0.0, updated to 1.0.1 with "ext_0" and then
// changed by `prepare`. In the "patch" row, for example, 1.0.1 meets site 1.0.2, passes
// STAGE_RES_UPDATING and asks for exactly one `.data` file.
TEST_ALONE(BootTest, EveryKindOfStartEndsCurrent)
{
    const auto nothing = [] {};
    // `resTypes` are the packs that must be left afterwards, so a row without "ext_0" expects its
    // removal. The list in the "uninstall" row mixes a padded "ext_0" with an empty entry, a path
    // that leads out of the folder and the word "update"; only "ext_0" may go, and no error may be
    // logged.
    const struct {
        const char* name;
        std::function<void()> prepare;
        std::string site;
        ResTypes resTypes;
        std::string_view stage;
        int dataRequests;
    } starts[] = {
        {"first start", [&] { fs::remove_all(Sandbox("")); }, "1.0.0", {"base"}, Language::STAGE_FINISHED, 0},
        {"nothing new", nothing, "1.0.1", {"base", "ext_0"}, Language::STAGE_FINISHED, 0},
        {"patch", nothing, "1.0.2", {"base", "ext_0"}, Language::STAGE_RES_UPDATING, 1},
        {"other build", [&] { Install("1.1.0"); }, "1.1.0", {"base", "ext_0"}, Language::STAGE_OVERWRITE_INSTALL, 1},
        {"older major version", [&] { Install("2.0.0"); }, "2.0.0", {"base"}, Language::STAGE_REPAIR_CLIENT, 0},
        {"fast repair",
         [&] { SetPreference("REPAIR_CLIENT_FAST", 1); },
         "1.0.1",
         {"base", "ext_0"},
         Language::STAGE_REPAIR_CLIENT,
         0},
        {"full repair", [&] { SetPreference("REPAIR_CLIENT_FULL", 1); }, "1.0.1", {"base"}, Language::STAGE_REPAIR_CLIENT, 0},
        {"uninstall",
         [&] { ReplaceFile(Sandbox("uninstall_res_pack.txt"), " ext_0 ||../x|update"); },
         "1.0.1",
         {"base"},
         Language::STAGE_RES_PACK_UNINSTALL,
         0},
    };
    for (const auto& start : starts) {
        SCOPED_TRACE(start.name);
        fs::remove_all(phone);
        Install("1.0.0");
        StartAndUpdate("1.0.1", {"base", "ext_0"});
        start.prepare();
        Start(start.site, [&](Session& session) {
            ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
            EXPECT_TRUE(Has(session.stages, start.stage)) << Join(session.stages, "\n");
            EXPECT_EQ(session.CountRequests(".data"), start.dataRequests) << "old patches are taken back";
            EXPECT_EQ(CapturedLog::Count(LogType::Error) + CapturedLog::Count(LogType::Exception), 0) << session.Faults();
            session.ExpectCurrent(Build(start.site), start.resTypes);
        });
        ExpectNothingNew(start.site, start.resTypes);
        // The pack has to be gone from the disk too, not just from the versions; rows that keep it
        // fail if either file is missing.
        EXPECT_EQ(fs::exists(Sandbox("res_ext_0_0.dz")), Has(start.resTypes, "ext_0"));
        EXPECT_EQ(fs::exists(Sandbox("res/fair/tune")), Has(start.resTypes, "ext_0"));
    }
}

// Declining leaves the session waiting, not ended, so the same session can go on from the button
// to the game.
TEST_ALONE(BootTest, ADeclinedDownloadWaitsForTheButton)
{
    Start("1.0.1", [&](Session& session) {
        session.confirmsDownloads = false;
        ASSERT_EQ(session.Boot(), End::DownloadButton);
        EXPECT_EQ(session.stages.back(), std::string_view(Language::STAGE_WAIT_DOWNLOAD));
        EXPECT_EQ(session.CountRequests(".data"), 0);
        session.confirmsDownloads = true;
        ASSERT_EQ(session.PressDownloadButton(), End::Game);
        session.ExpectCurrent(Build("1.0.1"), {"base"});
    });
}

TEST_ALONE(BootTest, AnExceptionOffersTheButton)
{
    StartAndUpdate("1.0.0");
    // A folder where a file is expected makes the launcher's access throw; the button then works
    // only because the folder is removed before it is pressed.
    fs::create_directory(Sandbox("uninstall_res_pack.txt"));
    Start("1.0.1", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::DownloadButton);
        EXPECT_EQ(Packs().GetLastError(), DzErrorCode::UnknownDownloadError);
        fs::remove(Sandbox("uninstall_res_pack.txt"));
        EXPECT_EQ(session.PressDownloadButton(), End::Game);
    });
}

TEST_ALONE(BootTest, WithoutANetworkThePlayerRetriesOrQuits)
{
    Start("1.0.1", [&](Session& session) {
        SystemInfo::current().reachability = Reachability::None;
        EXPECT_EQ(session.Boot(), End::Quit);
        EXPECT_EQ(session.boxes, Texts{std::string(Language::NETWORK_UNREACHABLE)});
        EXPECT_EQ(session.Faults(), "");
    });
    Start("1.0.1", [&](Session& session) {
        SystemInfo::current().reachability = Reachability::None;
        // At the first box the network is still gone, so the right button only leads to a second
        // box. There the network comes back before the click, and the retry gets through.
        session.answer = [&] {
            if (session.boxes.size() == 2) SystemInfo::current().reachability = Reachability::LocalNetwork;
            return ButtonEvent::RightBtnClick;
        };
        Update(session, Build("1.0.1"), {"base"});
    });
}

// Opens a repair box on top of the network one and presses the back key once. If the key closed
// both boxes, `below` would stay empty; if it closed neither, it would hold the repair text.
TEST_ALONE(BootTest, TheBackKeyAnswersOnlyTheTopBox)
{
    Start("1.0.0", [&](Session& session) {
        SystemInfo::current().reachability = Reachability::None;
        std::string below;
        session.answer = [&] {
            auto& boxes = InitScene::MessageBoxProxy::Instance();
            boxes.ShowRepairMessageBox();
            InputDriver::Key(KeyCode::Escape, true);
            FrameLoop::Step(0.02f);
            if (boxes.CheckShow()) below = boxes.CurrentContext()->content;
            return ButtonEvent::LeftBtnClick;
        };
        EXPECT_EQ(session.Boot(), End::Quit);
        EXPECT_EQ(below, std::string_view(Language::NETWORK_UNREACHABLE));
    });
}

// The game starts with the application's 1.0.0 although the site offers 1.0.1. Packs still come
// and go: the first start installs "ext_0" and marks it for removal, the second finds it gone and
// installs it again.
TEST_ALONE(BootTest, WithUpdatesOffTheGameStartsAsItIs)
{
    Configure("1.0.1", "enableUpdater", false);
    Start("1.0.1", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game);
        EXPECT_FALSE(Has(session.stages, Language::STAGE_FINISHED));
        session.ExpectCurrent(Build("1.0.0"), {"base"});
        session.Play(Packs().StartInstallResPack("ext_0"));
        Packs().UninstallResPack("ext_0");
    });
    Start("1.0.1", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game);
        EXPECT_FALSE(DzManager::IsResPackExists("ext_0"));
        session.Play(Packs().StartInstallResPack("ext_0"));
    });
    // A mark that outlived the removal would take the newly installed pack away here.
    Start("1.0.1", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game);
        EXPECT_TRUE(DzManager::IsResPackExists("ext_0"));
    });
}

TEST_ALONE(BootTest, ARestartFromTheScriptsPatchesAndRepairsInTheSameProcess)
{
    Start("1.0.1", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base", "ext_0"});
        InitScene::InitSceneManager& launcher = InitScene::InitSceneManager::Instance();
        launcher.ShowInitUI();  // as while the scripts start
        const Ref<InitScene::InitUIView> view = launcher.InitUI;
        session.site = "1.0.2";
        // Loses a single request. The first name that starts with "version" finds `isLost` false,
        // sets it and is sent to "nowhere"; from the second on `std::exchange` returns true and
        // nothing is redirected. Other names leave before the exchange and don't use up the loss.
        session.redirect = [isLost = false](const std::string& name) mutable -> std::optional<std::string> {
            if (!name.starts_with("version") || std::exchange(isLost, true)) return std::nullopt;
            return "nowhere";  // so the launcher waits for a second
        };
        // Scaled time stands still from here on, so a retry that waited by it would never come and
        // the restart would hang.
        Time::timeScale = 0;  // in a pause
        ASSERT_EQ(session.RestartFromScripts(), End::Game) << session.Faults();
        EXPECT_FALSE(view);
        session.ExpectCurrent(Build("1.0.2"), {"base", "ext_0"});
        DzUtil::StartRepairClient(true);
        ASSERT_EQ(session.RestartFromScripts(), End::Game) << session.Faults();
        session.ExpectCurrent(Build("1.0.2"), {"base"});
        EXPECT_TRUE(fs::exists(Sandbox("res_pack_file_index.txt")));
    });
}

// The update to 1.0.1 and the restarts at 1.0.1 and 1.0.2 may together show one box. The last of
// them has something new to fetch, so a confirmation that ended with its launch would raise the
// count.
TEST_ALONE(BootTest, ACombinedConfirmationHoldsForTheProcess)
{
    for (const char* site : {"1.0.1", "1.0.2"}) Configure(site, "combineUpateConfirm", true);
    Start("1.0.1", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base"});
        for (const char* site : {"1.0.1", "1.0.2"}) {
            session.site = site;
            ASSERT_EQ(session.RestartFromScripts(), End::Game) << session.Faults();
            session.ExpectCurrent(Build(site), {"base"});
        }
        EXPECT_EQ(session.boxes.size(), 1);
    });
}

// The installed application is 1.0.0, below the minimum of 1.1.0 written here, so no patch may be
// fetched and neither button may lead into the game.
TEST_ALONE(BootTest, AnApplicationBelowTheMinimumIsSentToItsPackage)
{
    const std::string versionFile = folder.path + "/1.1.0/version_android_trunk.json";
    ReplaceFile(versionFile, Json::Parse(*ReadWholeFile(versionFile)).Set("min_version", "1.1.0").Write());
    ReplaceFile(folder.path + "/1.1.0/packages.json",
                R"({"items": [{"platform": "android", "channel": "fallback_other", "shopUrl": "shop://game"}]})");
    Configure("1.1.0", "pkgDownloadURL", "https://patch.game.example/packages.json");
    Start("1.1.0", [&](Session& session) {
        session.answer = [] { return ButtonEvent::RightBtnClick; };
        EXPECT_EQ(session.Boot(), End::Quit);
        EXPECT_TRUE(Has(session.stages, Language::STAGE_ABORTBYPACKAGEUPDATE));
        EXPECT_EQ(session.CountRequests(".data"), 0);
    });
    Start("1.1.0", [&](Session& session) {
        session.answer = [&] { return session.boxes.size() == 1 ? ButtonEvent::LeftBtnClick : ButtonEvent::RightBtnClick; };
        EXPECT_EQ(session.Boot(), End::Quit) << "the shop's page alone lets nobody into the game";
        EXPECT_EQ(session.stages.back(), std::string_view(Language::STAGE_ABORTBYPACKAGEUPDATE));
        EXPECT_EQ(Application::openedUrls, (Texts{"shop://game", "shop://game"}));
    });
}

// The first `Publish` takes an unaltered copy of 1.0.1 and must succeed, which shows that the
// exception of the second comes from the changed setting alone.
TEST_ALONE(BootTest, AVersionThatInstalledApplicationsCantReadIsntPublished)
{
    const std::string next = folder.path + "/next", site = folder.path + "/new";
    fs::copy(Build("1.0.1").folder, next, fs::copy_options::recursive);
    Pack::SiteBuilder::Publish(site, {Build("1.0.0").folder, next});
    ReplaceFile(next + "/build_settings.json", R"({"AES_LUA_KEY": "another"})");
    EXPECT_THROW(Pack::SiteBuilder::Publish(site, {Build("1.0.0").folder, next}), std::runtime_error);
}

TEST_ALONE(BootTest, TheSmallApplicationFetchesItsBaseAfterOneCombinedQuestion)
{
    Install("1.0.0", false);
    Configure("1.0.1", "combineUpateConfirm", true);
    Start("1.0.1", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base"});
        ASSERT_EQ(session.boxes.size(), 1);
        EXPECT_NE(session.boxes[0].find(DzUtil::FormatCombineUpdateSize(1, 0, 1500, 0)), std::string::npos) << session.boxes[0];
    });
    Start("1.0.1", [&](Session& session) {  // "ext_0" is still to come
        // Declining the combined question quits, unlike the plain one, which waits at the download
        // button.
        session.confirmsDownloads = false;
        EXPECT_EQ(session.Boot(), End::Quit);
    });
}

// Swaps the two kinds of application over data that updates have left: first small over large,
// then, from an empty sandbox, large over small.
TEST_ALONE(BootTest, TheSmallApplicationMayReplaceTheLargeOneOfItsVersion)
{
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    fs::remove(Sandbox("res/index/base_file_index.txt"));  // an application of the old layout has none
    Install("1.0.0", false);
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    ExpectNothingNew("1.0.1", {"base", "ext_0"});

    fs::remove_all(Sandbox(""));
    Install("1.0.1", false);
    StartAndUpdate("1.0.2");
    Install("1.0.1");  // and the other way round
    StartAndUpdate("1.0.2");
}

TEST_ALONE(BootTest, ATypeWhoseFilesCameAsAPatchIsNoOtherApplication)
{
    StartAndUpdate("1.0.1");
    const std::string path = Sandbox("version.json"), text = *ReadWholeFile(path), base = R"({"res_type":"base")";
    // Puts an entry in front of that of "base": `{"res_type":"base"` becomes
    // `{"res_type":"mapped","version":"1.0.1"},{"res_type":"base"`. This relies on `res_type`
    // being the first key of an entry.
    ReplaceFile(path, Replace(text, base, R"({"res_type":"mapped","version":"1.0.1"},)" + base));
    ExpectNothingNew("1.0.1");
}

TEST_ALONE(BootTest, AFileThatWasRemovedCanComeBack)
{
    Install("1.0.0", false);
    StartAndUpdate("1.0.1");
    EXPECT_EQ(ReadWholeFile(Sandbox("res_base_0.dz"))->find("bridge"), std::string::npos) << "it would stay for good";
    StartAndUpdate("1.0.2");
}

// The patch is fetched in play at 1.0.2 and used by the next start, which still ends in Quit with
// `RebootFlag` set, because the application's new files take a restart. Only the start after that
// finds nothing new.
TEST_ALONE(BootTest, APreFetchedPatchIsNotDownloadedAgain)
{
    for (const double wholeFileRatio : {0.5, 2.0}) {
        fs::remove_all(Sandbox(""));
        for (const char* site : {"1.0.2+", "1.1.0"}) Configure(site, "fullDataValidRatio", wholeFileRatio);
        Start("1.0.2+", [&](Session& session) {
            Update(session, Build("1.0.2"), {"base"});
            session.Play(Packs().StartDownloadNextPatch());
            EXPECT_TRUE(DzManager::IsNextPatchDownload());
        });
        Start("1.1.0", [&](Session& session) {
            EXPECT_EQ(session.Boot(), End::Quit) << "for the application's new files";
            EXPECT_TRUE(Utility::PUtil::RebootFlag);
            EXPECT_EQ(session.CountRequests(".data"), 0);
        });
        ExpectNothingNew("1.1.0");
        EXPECT_EQ(ReadWholeFile(Sandbox("bin_patch/lib/engine.so")), "fourth engine");
    }
}

// `IsNextPatchDownload` has to follow the announced version: true after the first round, it must
// turn false once the site has changed and the remote version is read again, until the second
// fetch is done.
TEST_ALONE(BootTest, ASecondAnnouncedVersionIsFetchedInTheSameProcess)
{
    Start("1.0.1+", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base"});
        for (const char* site : {"1.0.1+", "1.0.2+"}) {
            session.site = site;
            session.Play(VersionManager::Instance().GetRemoteVersion());
            EXPECT_FALSE(DzManager::IsNextPatchDownload());
            session.Play(Packs().StartDownloadNextPatch());
            EXPECT_TRUE(DzManager::IsNextPatchDownload());
        }
    });
}

TEST_ALONE(BootTest, AVersionAnnouncedDuringAPreFetchDoesntCountAsFetched)
{
    Start("1.0.1+", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base"});
        // Serves as a hook, not to redirect: the announced version changes just as a patch is
        // requested, and `nullopt` lets the download go on. What arrives then belongs to the
        // former version.
        session.redirect = [](const std::string& name) -> std::optional<std::string> {
            if (name.ends_with(".data")) VersionManager::Instance().RemoteNextVersion = Version::Create("1.1.0");
            return std::nullopt;
        };
        session.Play(Packs().StartDownloadNextPatch());
        EXPECT_GT(session.CountRequests(".data"), 0);
        EXPECT_FALSE(DzManager::IsNextPatchDownload());
    });
}

TEST_ALONE(BootTest, AnApplicationPatchThatTheEngineHasGivenUpIsFetchedAnew)
{
    StartAndUpdate("1.0.2");
    Start("1.1.0", [](Session& session) { EXPECT_EQ(session.Boot(), End::Quit); });
    ExpectNothingNew("1.1.0");
    // Without `version.bin` the patch counts as given up, though its other files are still there.
    // Taking the broken `engine.so` as current would lead on to the game instead of another
    // restart.
    fs::remove(Sandbox("bin_patch/version.bin"));
    ReplaceFile(Sandbox("bin_patch/lib/engine.so"), "an engine that crashes");
    Start("1.1.0", [](Session& session) { EXPECT_EQ(session.Boot(), End::Quit) << "for the application's new files"; });
    ExpectNothingNew("1.1.0");
}
