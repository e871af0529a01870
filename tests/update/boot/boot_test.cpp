#include "phone.h"

#include "app/app_facade.h"
#include "app/boot/root.h"
#include "core/device/disk_utils.h"
#include "core/file_util.h"
#include "core/putil.h"
#include "core/text.h"
#include "core/utils.h"
#include "host/codecs/zip.h"
#include "host/device/device_input.h"
#include "host/device/system_info.h"
#include "host/device/whole_file.h"
#include "host/kits/java.h"
#include "host/object/json.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "update/config/version_manager.h"
#include "update/download/download_proxy_request.h"
#include "update/dz_util.h"
#include "update/language.h"
#include "update/launcher/init_scene_manager.h"
#include "update/publish/site_builder.h"
#include "update/res_update.h"
#include "update/version_interface.h"

using namespace Draxen;
using namespace Draxen::Update;
using InitScene::ButtonEvent;
using Utility::FileUtil;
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

TEST_ALONE(BootTest, EveryKindOfStartEndsCurrent)
{
    const auto nothing = [] {};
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
        EXPECT_EQ(fs::exists(Sandbox("res_ext_0_0.dz")), Has(start.resTypes, "ext_0"));
        EXPECT_EQ(fs::exists(Sandbox("res/fair/tune")), Has(start.resTypes, "ext_0"));
    }
}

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

TEST_ALONE(BootTest, ARepairRemovesFoldersThatStandWhereFilesBelong)
{
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    for (const auto& entry : fs::directory_iterator(Sandbox(""))) {
        if (entry.is_regular_file() && entry.path().extension() != ".dz") fs::remove(entry.path());
    }
    for (const char* name : {"uninstall_res_pack.txt", "install_res_pack.txt", "uninstall_fashion.txt",
                             "uninstall_fashion_save.txt", "update.json", "local_dz_list.json", "res_type_version_cache.json",
                             "version.json", "file_index.txt", "package_res_index.txt", "file_index.db"})
        fs::create_directories(Sandbox(name) + "/in the way");
    SetPreference("REPAIR_CLIENT_FAST", 1);
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    ExpectNothingNew("1.0.1", {"base", "ext_0"});
}

TEST_ALONE(BootTest, AnExceptionOffersTheButton)
{
    StartAndUpdate("1.0.0");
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
        session.answer = [&] {
            if (session.boxes.size() == 2) SystemInfo::current().reachability = Reachability::LocalNetwork;
            return ButtonEvent::RightBtnClick;
        };
        Update(session, Build("1.0.1"), {"base"});
    });
}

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
        session.redirect = [isLost = false](const std::string& name) mutable -> std::optional<std::string> {
            if (!name.starts_with("version") || std::exchange(isLost, true)) return std::nullopt;
            return "nowhere";  // so the launcher waits for a second
        };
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

TEST_ALONE(BootTest, InstallsOfTheScriptsTakeTurnsAndEndWithTheScripts)
{
    Start("1.0.1", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base"});
        for (const char* resType : {"ext_0", "ext_0_1", "ext_0"})
            EXPECT_EQ(VersionInterface::StartInstallResPack(resType), StartInstallResult::Success);
        session.StepUntil([] { return Session::VersionOf("ext_0") == "1.0.1" && Session::VersionOf("ext_0_1") == "1.0.1"; });
        session.ExpectCurrent(Build("1.0.1"), {"base", "ext_0", "ext_0_1"});
    });

    for (const bool stops : {false, true}) {
        SCOPED_TRACE(stops);
        fs::remove_all(Sandbox(""));
        Start("1.0.1", [&](Session& session) {
            Update(session, Build("1.0.1"), {"base"});
            if (stops) {
                Packs().SetStopFlag(true);
            } else {
                VersionInterface::StartInstallResPack("ext_0");
                ASSERT_TRUE(session.StepUntil([] { return Packs().currentReq && Packs().currentReq->IsRunning(); }));
            }
            session.site = "1.0.2";
            ASSERT_EQ(session.RestartFromScripts(), End::Game) << session.Faults();
            session.ExpectCurrent(Build("1.0.2"), {"base"});
        });
    }
}

TEST_ALONE(BootTest, AnUninstallThatIsMarkedDuringTheInstallCounts)
{
    Start("1.0.1", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base"});
        VersionInterface::StartInstallResPack("ext_0");
        ASSERT_TRUE(session.StepUntil([] { return Packs().currentReq && Packs().currentReq->IsRunning(); }));
        Packs().UninstallResPack("ext_0");
        ASSERT_TRUE(session.StepUntil([] { return Session::VersionOf("ext_0") == "1.0.1"; }));
    });
    StartAndUpdate("1.0.1");
}

TEST_ALONE(BootTest, AnInstallInPlayFollowsANewVersionOfTheServer)
{
    Start("1.0.1", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base"});
        session.site = "1.0.2";
        session.Play(VersionManager::Instance().GetRemoteVersion());
        session.Play(Packs().StartInstallResPack("ext_0"));
        EXPECT_EQ(Session::VersionOf("ext_0"), "1.0.2") << session.Faults();
    });
}

TEST_ALONE(BootTest, ACheckedPackOutlastsAnUpdate)
{
    Start("1.0.1", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base"});
        session.Play(Packs().TryDownloadResPackFilesAsync("ext_0", true, true));
        session.Play(Packs().TryCheckResPackFilesAsync("ext_0"));
    });
    Start("1.0.2", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
        session.Play(Packs().StartInstallResPack("ext_0"));
        EXPECT_EQ(session.CountRequests("ext_0"), 0);
        session.ExpectCurrent(Build("1.0.2"), {"base", "ext_0"});
    });
}

TEST_ALONE(BootTest, ThePacksThatScriptsHaveMarkedAreInstalledAtTheNextStart)
{
    Start("1.0.1", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base"});
        EXPECT_EQ(Packs().MarkInstallResPack("ext_0"), DzErrorCode::Ok);
    });
    Start("1.0.1", [&](Session& session) {
        session.confirmsDownloads = false;
        ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
        EXPECT_EQ(session.boxes.size(), 1);
        session.ExpectCurrent(Build("1.0.1"), {"base"});
    });
    Start("1.0.1", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base"});
        EXPECT_TRUE(session.boxes.empty()) << "a pack that was declined isn't offered again";
        Packs().MarkInstallResPack("ext_0_1");
        Packs().UninstallResPack("ext_0_1");  // the player has thought again
        EXPECT_EQ(Packs().MarkInstallResPack("ext_0"), DzErrorCode::Ok);
    });
    Start("1.0.2", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
        session.ExpectCurrent(Build("1.0.2"), {"base", "ext_0"});
    });
    ExpectNothingNew("1.0.2", {"base", "ext_0"});
}

TEST_ALONE(BootTest, MarkedPacksAskOnceForMobileData)
{
    StartAndUpdate("1.0.1");
    ReplaceFile(Sandbox("install_res_pack.txt"), "ext_0|ext_0_1");
    Start("1.0.1", [&](Session& session) {
        SystemInfo::current().reachability = Reachability::MobileData;
        session.answer = [] { return ButtonEvent::RightBtnClick; };
        ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
        EXPECT_EQ(session.boxes.size(), 2) << Join(session.boxes, "\n");
        session.ExpectCurrent(Build("1.0.1"), {"base", "ext_0", "ext_0_1"});
    });
}

TEST_ALONE(BootTest, APackThatCantBeHadBarsNoStartAndStaysMarked)
{
    StartAndUpdate("1.0.1");
    ReplaceFile(Sandbox("install_res_pack.txt"), "unlisted|ext_0");
    const std::function<void(Session&)> troubles[] = {
        [](Session&) { JavaHost::Define("com.draxen.plugin.DiskUtils").Method("availableSpace", [](bool) { return 0; }); },
        [](Session& session) {
            session.redirect = [](const std::string& name) {
                return name.ends_with(".dz") ? std::optional<std::string>("nowhere") : std::nullopt;
            };
        },
    };
    for (const auto& trouble : troubles) {
        SCOPED_TRACE(&trouble - troubles);
        Start("1.0.1", [&](Session& session) {
            trouble(session);
            ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
            EXPECT_EQ(Packs().GetLastError(), DzErrorCode::Ok);
            session.ExpectCurrent(Build("1.0.1"), {"base"});
        });
    }
    Start("1.0.1", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
        session.ExpectCurrent(Build("1.0.1"), {"base", "ext_0"});
    });
}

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

TEST_ALONE(BootTest, MarkedPacksAreNoPartOfTheCombinedQuestion)
{
    for (const char* site : {"1.0.1", "1.0.2"}) Configure(site, "combineUpateConfirm", true);
    const auto startMarked = [&](const char* site, const char* marked, const ResTypes& resTypes, size_t questions) {
        ReplaceFile(Sandbox("install_res_pack.txt"), marked);
        Start(site, [&](Session& session) {
            ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
            EXPECT_EQ(session.boxes.size(), questions) << Join(session.boxes, "\n");
            session.ExpectCurrent(Build(site), resTypes);
        });
    };
    for (const char* site : {"1.0.1", "1.0.2"}) {
        fs::remove_all(Sandbox(""));
        StartAndUpdate("1.0.1");
        startMarked(site, "ext_0_1", {"base", "ext_0_1"}, 2);
    }
    startMarked("1.0.2", "ext_0", {"base", "ext_0", "ext_0_1"}, 1);
}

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
        EXPECT_NE(session.boxes[0].find(DzUtil::FormatCombineUpdateSize(1, 0, 1, 0)), std::string::npos) << session.boxes[0];
    });
    Start("1.0.1", [&](Session& session) {  // "ext_0" is still to come
        session.confirmsDownloads = false;
        EXPECT_EQ(session.Boot(), End::Quit);
    });
}

TEST_ALONE(BootTest, TheSmallApplicationMayReplaceTheLargeOneOfItsVersion)
{
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    Install("1.0.0", false);
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    ExpectNothingNew("1.0.1", {"base", "ext_0"});

    fs::remove_all(Sandbox(""));
    Install("1.0.1", false);
    StartAndUpdate("1.0.2");
    Install("1.0.1");  // and the other way round
    StartAndUpdate("1.0.2");
}

TEST_ALONE(BootTest, AFileThatWasRemovedCanComeBack)
{
    Install("1.0.0", false);
    StartAndUpdate("1.0.1");
    EXPECT_EQ(ReadWholeFile(Sandbox("res_base_0.dz"))->find("bridge"), std::string::npos) << "it would stay for good";
    StartAndUpdate("1.0.2");
}

TEST_ALONE(BootTest, APackThatIsAddedWhileItIsPatchedStays)
{
    Start("1.0.1", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
        Packs().InitDZ(true);
        bool isAdded = false;
        session.redirect = [&](const std::string& name) -> std::optional<std::string> {
            if (name.ends_with(".data") && !std::exchange(isAdded, true)) Packs().AddDz("ext_0");
            return std::nullopt;
        };
        session.Play(Packs().StartInstallResPack("ext_0"));
        EXPECT_TRUE(isAdded);
        EXPECT_EQ(session.WrongFiles(Build("1.0.1"), "ext_0"), "") << session.Faults();
    });
}

TEST_ALONE(BootTest, ADownloadedPackGivesWayToThatOfALaterApplication)
{
    Install("1.0.0", false);
    StartAndUpdate("1.0.1");
    ReplaceFile(Sandbox("res/index/base_file_list.txt"), "map\nfilm\n");
    ReplaceFile(Sandbox("res/film"), "only in the downloaded one");
    Install("1.0.2");
    StartAndUpdate("1.0.2");
    for (const char* old : {"res_base_0.dz", "res/film", "res/map"}) EXPECT_FALSE(fs::exists(Sandbox(old))) << old;

    Install("1.0.0", false);
    StartAndUpdate("1.0.2");
    Install("1.0.1");  // brings an older one along
    StartAndUpdate("1.0.2");
}

TEST_ALONE(BootTest, AfterADamagedBasePackTheButtonFetchesAnother)
{
    Install("1.0.0", false);
    Start("1.0.1", [&](Session& session) {
        session.redirect = [&, isDamaged = false](const std::string& name) mutable -> std::optional<std::string> {
            if (!name.ends_with(".dz") || std::exchange(isDamaged, true)) return std::nullopt;
            std::string bytes = *ReadWholeFile(folder.path + "/1.0.1/" + name);
            bytes[1] ^= 1;
            ReplaceFile(folder.path + "/damaged", bytes);
            return "damaged";
        };
        ASSERT_EQ(session.Boot(), End::DownloadButton);
        ASSERT_EQ(session.PressDownloadButton(), End::Game);
        session.ExpectCurrent(Build("1.0.1"), {"base"});
    });
}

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
    fs::remove(Sandbox("bin_patch/version.bin"));
    ReplaceFile(Sandbox("bin_patch/lib/engine.so"), "an engine that crashes");
    Start("1.1.0", [](Session& session) { EXPECT_EQ(session.Boot(), End::Quit) << "for the application's new files"; });
    ExpectNothingNew("1.1.0");
}

TEST_ALONE(BootTest, ARepairPutsTheApplicationsOwnFilesBackInForce)
{
    StartAndUpdate("1.0.2");
    Start("1.1.0", [](Session& session) { EXPECT_EQ(session.Boot(), End::Quit); });
    SetPreference("REPAIR_CLIENT_FAST", 1);
    Start("1.1.0", [&](Session& session) {
        session.confirmsDownloads = false;
        EXPECT_EQ(session.Boot(), End::DownloadButton);
        EXPECT_FALSE(fs::exists(Sandbox("bin_patch/lib/engine.so"))) << "beside data of another version";
    });
    Start("1.1.0", [](Session& session) { EXPECT_EQ(session.Boot(), End::Quit); });
    ExpectNothingNew("1.1.0");
    EXPECT_FALSE(fs::exists(Sandbox("patch_res_old"))) << "the repair ended in another start than the update";
}

TEST_ALONE(BootTest, APackWithADamagedFileIndexCanBeUninstalled)
{
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    fs::resize_file(Sandbox("res/index/ext_0_file_index.txt"), 10);
    ReplaceFile(Sandbox("uninstall_res_pack.txt"), "ext_0");
    StartAndUpdate("1.0.1");
    ExpectNothingNew("1.0.1");
}

TEST_ALONE(BootTest, ACutUpdatePackageIsRepairedByTheNextStart)
{
    StartAndUpdate("1.0.1");
    const std::string package = Sandbox("res_update_0.dz");
    for (const uintmax_t size : {uintmax_t{0}, uintmax_t{10}, fs::file_size(package) / 2}) {
        SCOPED_TRACE(size);
        fs::resize_file(package, size);
        Start("1.0.1", [&](Session& session) {
            EXPECT_EQ(session.Boot(), End::Quit);
            EXPECT_EQ(session.boxes, Texts{std::string(Language::LOCAL_DZ_CHECK_FAILURE)});
        });
        StartAndUpdate("1.0.1");
    }
}

TEST_ALONE(BootTest, APackWithALostIndexIsUninstalledAndALostUpdatePackageRepaired)
{
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    FlipByteOf(Sandbox("res_ext_0_0.dz"), "bundles/character");
    Start("1.0.1", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game);
        session.ExpectCurrent(Build("1.0.1"), {"base"});
    });
    EXPECT_EQ(Preference("REPAIR_CLIENT_FAST").AsInt(), 0);

    for (const char* place : {"where it arrived", "at the end, where the repair has put it"}) {
        SCOPED_TRACE(place);
        FlipByteOf(Sandbox("res_update_0.dz"), "bundles/a");
        Start("1.0.1", [&](Session& session) { EXPECT_EQ(session.Boot(), End::Quit); });
        StartAndUpdate("1.0.1");
    }
}

TEST_ALONE(BootTest, WhatAPackRepairDropsComesWithTheNextUpdate)
{
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    FlipByteOf(Sandbox("res_ext_0_0.dz"), "the stall");
    SetPreference("BROKEN_RES_PACK", "ext_0");
    Start("1.0.1", [&](Session& session) {
        session.confirmsDownloads = false;
        EXPECT_EQ(session.Boot(), End::DownloadButton);
        EXPECT_EQ(session.PressDownloadButton(), End::DownloadButton);
        EXPECT_FALSE(Has(session.stages, Language::STAGE_REPAIR_CLIENT));
        EXPECT_EQ(Session::VersionOf("base"), "1.0.1") << "which decides on the rewards";
    });
    Start("1.0.1", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game);
        EXPECT_FALSE(Has(session.stages, Language::STAGE_REPAIR_CLIENT));
        session.ExpectCurrent(Build("1.0.1"), {"base", "ext_0"});
    });
}

TEST_ALONE(BootTest, TheRepairCheckKeepsWhatIsIntact)
{
    StartAndUpdate("1.0.0", {"base", "ext_0", "ext_0_1"});
    ReplaceFile(Sandbox("res/fair/tune"), "noise");
    fs::remove(Sandbox("res_ext_0_1_0.dz"));
    SetPreference("REPAIR_CLIENT_FAST", 1);
    Start("1.0.0", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game);
        EXPECT_EQ(session.CountRequests(".data"), 1);
        session.ExpectCurrent(Build("1.0.0"), {"base", "ext_0"});
    });
}

TEST_ALONE(BootTest, AVersionOnePackageIsCheckedWhole)
{
    StartAndUpdate("1.0.0", {"base", "ext_0"});
    std::string package = *ReadWholeFile(Sandbox("res_ext_0_0.dz"));
    const std::string listedMd5 = DZ::Utils::Utils::GetMD5(package), list = Sandbox("local_dz_list.json");
    package[4] = 1;
    ReplaceFile(Sandbox("res_ext_0_0.dz"), package);
    ReplaceFile(list, Replace(*ReadWholeFile(list), listedMd5, DZ::Utils::Utils::GetMD5(package)));
    for (const ResTypes& kept : {ResTypes{"base", "ext_0"}, ResTypes{"base"}}) {
        SetPreference("REPAIR_CLIENT_FAST", 1);
        Start("1.0.0", [&](Session& session) {
            ASSERT_EQ(session.Boot(), End::Game);
            session.ExpectCurrent(Build("1.0.0"), kept);
        });
        FlipByteOf(Sandbox("res_ext_0_0.dz"), kept.size() == 2 ? "the stall" : "coat");
    }
}

TEST_ALONE(BootTest, AMissingOrOverwrittenPackageClearsTheLocalDataOnceThePlayerAgrees)
{
    const std::string package = Sandbox("res_ext_0_0.dz");
    for (const bool isThere : {false, true}) {
        SCOPED_TRACE(isThere);
        StartAndUpdate("1.0.1", {"base", "ext_0"});
        fs::remove(package);
        if (isThere) ReplaceFile(package, std::string(4096, '\0'));  // a lost block
        Start("1.0.1", [&](Session& session) {
            session.answer = [] { return ButtonEvent::RightBtnClick; };
            Update(session, Build("1.0.1"), {"base"});
            EXPECT_EQ(session.boxes.front(), std::string_view(Language::LOCAL_DZ_CHECK_FAILURE));
        });
    }
}

TEST_ALONE(BootTest, ACostumeGoesAndComesBack)
{
    const auto startWith = [&](DzManager::FashionState state, const std::string& missing, auto thenMark) {
        Start("1.0.1", [&](Session& session) {
            ASSERT_EQ(session.Boot(), End::Game);
            EXPECT_EQ(Packs().GetFashionState("7"), state);
            EXPECT_EQ(Session::WrongFiles(Build("1.0.1"), "ext_0"), missing);
            (Packs().*thenMark)("7");
        });
    };
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    startWith(DzManager::FashionState::Downloaded, "", &DzManager::UninstallFashion);
    startWith(DzManager::FashionState::Undownloaded, "bundles/character/10004/models/body/7/coat\n",
              &DzManager::CancelFashionUninstall);
    startWith(DzManager::FashionState::Downloaded, "", &DzManager::CancelFashionUninstall);
}

TEST_ALONE(BootTest, TheLanguagePackOfTheLocaleIsInstalled)
{
    Start("1.0.0", [&](Session& session) {
        const auto state = Held<Shared>(GameState::Root::Instance().GetCurrentState()).As<GameState::ResUpdate>();
        ASSERT_EQ(session.Boot(), End::Game);
        ResType::LANGUAGE_BASE_RES = {{"elsewhere", "ext_0"}};
        session.Play(state->DoLanguageResPackInstall());
        session.ExpectCurrent(Build("1.0.0"), {"base"});

        ResType::LANGUAGE_BASE_RES.emplace_back("hmt", "ext_0_1");
        session.Play(state->DoLanguageResPackInstall());
        session.ExpectCurrent(Build("1.0.0"), {"base", "ext_0_1"});
        EXPECT_EQ(session.boxes.size(), 1);

        ResTypes unwanted;
        ResType::LANGUAGE_BASE_RES.emplace_back("built in", "base");
        state->CheckNeedUninstallBuiltInLanguageResPack(unwanted);
        EXPECT_EQ(unwanted, ResTypes{"base"});
    });
}

TEST_ALONE(BootTest, PacksComeOutOfAnArchiveInTheDownloadFolder)
{
    const Json files =
        Json::Parse(*ReadWholeFile(folder.path + "/1.0.0/res_list_android_trunk.json"))["version_list"][0]["res_pack_files"];
    std::map<std::string, std::string> contents;
    for (const auto& entry : fs::directory_iterator(folder.path + "/1.0.0")) {
        const std::string name = entry.path().filename();
        if (name.starts_with("res_android")) contents[name] = *ReadWholeFile(entry.path());
    }
    Start("1.0.0", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game);
        session.answer = [] { return ButtonEvent::RightBtnClick; };
        session.Play(Packs().ProcessPreDownloadResPack());
        EXPECT_EQ(Packs().currentRoutineState, UpdateRoutineState::Skip);

        const std::string archive =
            Format("{0}/gameresource/{1}/all.zip", Plugin::DiskUtils::GetAndroidPublicDownloadDir(), HostPaths::applicationId());
        FileUtil::CreateParentDirectory(archive);
        WriteZip(archive, contents);
        ReplaceFile(folder.path + "/1.0.0/res_pre_download_manifest_android_trunk.json",
                    Json::Object({{"version", "1.0.0"},
                                  {"file_name", "all.zip"},
                                  {"size", FileUtil::GetFileSize(archive)},
                                  {"md5", DZ::Utils::Utils::GetFileMD5(archive)},
                                  {"res_pack_files", files}})
                        .Write());
        for (const auto& [name, bytes] : contents) {  // an earlier run has cut one
            const bool isCut = name.find("ext_0_1") != name.npos && name.ends_with(".dz");
            ReplaceFile(Sandbox("temp/" + name), bytes.substr(isCut));
        }
        session.Play(Packs().ProcessPreDownloadResPack());
        EXPECT_EQ(Packs().currentRoutineState, UpdateRoutineState::Break);

        session.Play(Packs().ProcessPreDownloadResPack());
        EXPECT_EQ(Packs().currentRoutineState, UpdateRoutineState::Continue) << session.Faults();
        EXPECT_EQ(session.CountRequests("res_android"), 0);
        session.ExpectCurrent(Build("1.0.0"), {"base", "ext_0", "ext_0_1"});
    });
}

TEST_ALONE(BootTest, DamagedDownloadsAreFetchedAgainAndNeverCount)
{
    const struct {
        const char* part;  // of the file's name
        bool canFlip;      // a list has no sum
        std::string_view box;
        DzErrorCode ofInstall = DzErrorCode::Ok;  // when a flipped one comes in play
    } kinds[] = {
        {"update_android", false, Language::UPDATE_LOST_CONNECTION},
        {"version_android", false, Language::UPDATE_LOST_CONNECTION},
        {"patch_list", false, Language::PATCH_LIST_DOWNLOAD_ERROR},
        {"res_list", false, Language::DZ_LIST_DOWNLOAD_ERROR},
        {"binary_index", true, Language::PATCH_LIST_DOWNLOAD_ERROR},
        {"res_index_android", true, Language::PATCH_LIST_DOWNLOAD_ERROR},
        {"res_index_v3", true, Language::PATCH_LIST_DOWNLOAD_ERROR},
        {".data", true, Language::DZ_DOWNLOAD_ERROR},
        {".dz", true, "", DzErrorCode::ErrorMD5},
        {".zip", true, "", DzErrorCode::ErrorMD5},
    };
    Share([&](int first, int step) {
        const std::string damaged = Format("damaged{0}", first);
        for (size_t i = first; i < 2 * std::size(kinds); i += step) {
            const auto& kind = kinds[i / 2];
            const bool flips = i % 2 != 0;
            if (flips && !kind.canFlip) continue;
            SCOPED_TRACE(Format("{0} {1}", kind.part, flips ? "flipped" : "cut"));
            const auto damage = [&](Session& session, int times) {
                session.redirect = [&, times](const std::string& name) mutable -> std::optional<std::string> {
                    if (name.find(kind.part) == name.npos || times-- <= 0) return std::nullopt;
                    std::string bytes = *ReadWholeFile(folder.path + "/1.0.1/" + name);
                    flips ? void(bytes[1] ^= 1) : bytes.resize(bytes.size() / 8);
                    ReplaceFile(folder.path + "/" + damaged, bytes);
                    return damaged;
                };
            };
            fs::remove_all(Sandbox(""));
            fs::remove_all(phone + "/app/patch");
            Start("1.0.1", [&](Session& session) {
                damage(session, 1000);
                if (!kind.box.empty()) {
                    EXPECT_EQ(session.Boot(), End::Quit);
                    const bool hangsUp = !flips && kind.part == std::string_view(".data");  // in a range that it doesn't have
                    EXPECT_EQ(session.boxes.back(), hangsUp ? Language::NETWORK_LOST_CONNECTION : kind.box);
                    EXPECT_EQ(Session::VersionOf("base"), "1.0.0");
                    return;
                }
                ASSERT_EQ(session.Boot(), End::Game);
                session.Play(Packs().StartInstallResPack("ext_0"));
                EXPECT_EQ(Packs().GetLastError(), flips ? kind.ofInstall : DzErrorCode::ErrorSize);
                EXPECT_EQ(Session::VersionOf("ext_0"), "");
            });
            fs::remove_all(Sandbox(""));
            Start("1.0.1", [&](Session& session) {
                damage(session, 1);
                session.answer = [] { return ButtonEvent::RightBtnClick; };
                ASSERT_EQ(session.Boot(), End::Game);
                session.Play(Packs().StartInstallResPack("ext_0"));
                if (flips && kind.box.empty()) session.Play(Packs().StartInstallResPack("ext_0"));  // after the failed check
                session.ExpectCurrent(Build("1.0.1"), {"base", "ext_0"});
            });
        }
    });
}
