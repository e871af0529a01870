/*
 * Follows resource packs beyond the base through installs in play, marks that take effect at a
 * later start, removals, and moves between a pack and the application. Most tests bring a session
 * up to a version, change the site, the files or the marks, and then check the packs after another
 * start. Marks and downloaded packs pass from start to start through files in the sandbox, so a
 * test's starts build on each other. In play, `session.Play` runs a routine to its end, while
 * `StepUntil` stops in the middle of one.
 */
#include "phone.h"

#include "app/boot/root.h"
#include "core/device/disk_utils.h"
#include "core/file_util.h"
#include "core/text.h"
#include "core/utils.h"
#include "host/codecs/zip.h"
#include "host/device/system_info.h"
#include "host/device/whole_file.h"
#include "host/kits/java.h"
#include "host/object/json.h"
#include "update/config/version_manager.h"
#include "update/download/download_proxy_request.h"
#include "update/language.h"
#include "update/launcher/init_scene_manager.h"
#include "update/res_update.h"
#include "update/version_interface.h"

using namespace Draxen;
using namespace Draxen::Update;
using InitScene::ButtonEvent;
using Utility::FileUtil;
namespace fs = std::filesystem;

namespace
{

using PacksTest = PhoneTest;

DzManager& Packs()
{
    return Session::Packs();
}

}

// Three installs are accepted at once, "ext_0" twice, and both packs must still arrive whole. The
// second part restarts during a running install, or with the stop flag set: the install must not
// go on into the new launch, which ends with "base" alone, and the flag must not stop that launch.
TEST_ALONE(PacksTest, InstallsOfTheScriptsTakeTurnsAndEndWithTheScripts)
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
                // Waits for a request that is really under way, so that the restart falls into the
                // download and not before it.
                ASSERT_TRUE(session.StepUntil([] { return Packs().currentReq && Packs().currentReq->IsRunning(); }));
            }
            session.site = "1.0.2";
            ASSERT_EQ(session.RestartFromScripts(), End::Game) << session.Faults();
            session.ExpectCurrent(Build("1.0.2"), {"base"});
        });
    }
}

// The install still ends as usual, but the mark set in its middle must not be lost with it: the
// next start has to act on it.
TEST_ALONE(PacksTest, AnUninstallThatIsMarkedDuringTheInstallCounts)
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

TEST_ALONE(PacksTest, AnInstallInPlayFollowsANewVersionOfTheServer)
{
    Start("1.0.1", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base"});
        session.site = "1.0.2";
        session.Play(VersionManager::Instance().GetRemoteVersion());
        session.Play(Packs().StartInstallResPack("ext_0"));
        EXPECT_EQ(Session::VersionOf("ext_0"), "1.0.2") << session.Faults();
    });
}

// The pack is downloaded at 1.0.1, with or without the check that follows, but not installed.
// After the update to 1.0.2 it must install without any request for "ext_0", so its files have to
// survive the update's cleaning.
TEST_ALONE(PacksTest, OfAllThatWasDownloadedOnlyPacksOutlastAnUpdate)
{
    for (const bool isChecked : {false, true}) {
        fs::remove_all(Sandbox(""));
        Start("1.0.1", [&](Session& session) {
            Update(session, Build("1.0.1"), {"base"});
            session.Play(Packs().TryDownloadResPackFilesAsync("ext_0", true, true));
            if (isChecked) session.Play(Packs().TryCheckResPackFilesAsync("ext_0"));
        });
        // One of the three lies outside `temp`, so emptying that folder alone would not be enough.
        const char* const leftBehind[] = {"temp/game.apk", "temp/patch_1.0.0.data_5_70.dztmp",
                                          "patch_android_trunk_1.0.0_0_7.data.dztmp"};
        for (const char* name : leftBehind) ReplaceFile(Sandbox(name), "by an update that was interrupted");
        Start("1.0.2", [&](Session& session) {
            ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
            session.Play(Packs().StartInstallResPack("ext_0"));
            EXPECT_EQ(session.CountRequests("ext_0"), 0);
            session.ExpectCurrent(Build("1.0.2"), {"base", "ext_0"});
        });
        for (const char* name : leftBehind) EXPECT_FALSE(fs::exists(Sandbox(name))) << name;
    }
}

TEST_ALONE(PacksTest, AFileThatHasMovedIntoTheApplicationComesFromThere)
{
    Install("1.0.1");
    for (const bool isSecondAttempt : {false, true}) {
        Start("1.0.1", [&](Session& session) {
            ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
            Packs().InitDZ(true);
            if (isSecondAttempt) {
                // A folder in place of the list makes the first install fail at its end, when the
                // pack is already downloaded. The requests are cleared afterwards so that only
                // those of the second attempt count.
                const std::string list = Sandbox("local_dz_list.json");
                fs::remove(list);
                fs::create_directory(list);  // so the first can't end
                session.Play(Packs().StartInstallResPack("ext_0"));
                EXPECT_FALSE(Packs().IsResPackExists("ext_0"));
                fs::remove(list);
                session.requests.clear();
            }
            session.Play(Packs().StartInstallResPack("ext_0"));  // of 1.0.0, which still has it
            // Compares two truths: the plain round must request `.dz` files, giving false on both
            // sides, and the second attempt must request none, giving true on both.
            EXPECT_EQ(session.CountRequests(".dz") == 0, isSecondAttempt);
            // With "ext_0" added, its older copy of the moved file must not hide the application's
            // own.
            Packs().AddDz("ext_0");
            EXPECT_EQ(Session::WrongFiles(Build("1.0.1"), "base"), "") << session.Faults();
        });
        if (isSecondAttempt) StartAndUpdate("1.0.1", {"base", "ext_0"});
        ExpectNothingNew("1.0.1", {"base", "ext_0"});
        // Marks the pack without booting; the start after it removes the pack, so the next round
        // begins without it.
        Start("1.0.1", [](Session&) { Packs().UninstallResPack("ext_0"); });
        StartAndUpdate("1.0.1");
    }
}

TEST_ALONE(PacksTest, AFileThatHasMovedBackFromTheApplicationIsTheNewestOne)
{
    Install("1.0.1");
    StartAndUpdate("1.0.2", {"base", "ext_0"});
}

// Declining a marked pack doesn't bar the start, but it uses up the mark: the third start shows no
// box. An uninstall also takes back a mark that was not yet acted on, so of "ext_0_1" and "ext_0"
// only the latter arrives at the fourth start.
TEST_ALONE(PacksTest, ThePacksThatScriptsHaveMarkedAreInstalledAtTheNextStart)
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

TEST_ALONE(PacksTest, MarkedPacksAskOnceForMobileData)
{
    StartAndUpdate("1.0.1");
    ReplaceFile(Sandbox("install_res_pack.txt"), "ext_0|ext_0_1");
    Start("1.0.1", [&](Session& session) {
        SystemInfo::current().reachability = Reachability::MobileData;
        session.answer = [] { return ButtonEvent::RightBtnClick; };
        ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
        // Asking about mobile data again for the second pack would raise this count.
        EXPECT_EQ(session.boxes.size(), 2) << Join(session.boxes, "\n");
        session.ExpectCurrent(Build("1.0.1"), {"base", "ext_0", "ext_0_1"});
    });
}

// Unlike a declined pack, one that fails for lack of space or of a reachable server keeps its
// mark, and the last start installs it. The name "unlisted" must not keep "ext_0" behind it from
// being installed.
TEST_ALONE(PacksTest, APackThatCantBeHadBarsNoStartAndStaysMarked)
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
            // The pack's failure must not remain as the error of the start itself.
            EXPECT_EQ(Packs().GetLastError(), DzErrorCode::Ok);
            session.ExpectCurrent(Build("1.0.1"), {"base"});
        });
    }
    Start("1.0.1", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
        session.ExpectCurrent(Build("1.0.1"), {"base", "ext_0"});
    });
}

TEST_ALONE(PacksTest, MarkedPacksAreNoPartOfTheCombinedQuestion)
{
    for (const char* site : {"1.0.1", "1.0.2"}) Configure(site, "combineUpateConfirm", true);
    // Marks packs by writing the file directly and counts the boxes of the start that follows.
    // With "ext_0_1" marked, 2 are expected whether the start stays at 1.0.1 or goes to 1.0.2. The
    // last call builds on the sandbox of the loop's second round, where "ext_0_1" is already
    // installed, and expects 1.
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

TEST_ALONE(PacksTest, APackThatIsAddedWhileItIsPatchedStays)
{
    Start("1.0.1", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
        Packs().InitDZ(true);
        bool isAdded = false;
        session.redirect = [&](const std::string& name) -> std::optional<std::string> {
            // Adds the pack in the middle of its own install, at the first `.data` request.
            // `std::exchange` makes later requests find `isAdded` true, and the download itself
            // isn't redirected.
            if (name.ends_with(".data") && !std::exchange(isAdded, true)) Packs().AddDz("ext_0");
            return std::nullopt;
        };
        session.Play(Packs().StartInstallResPack("ext_0"));
        EXPECT_TRUE(isAdded);
        EXPECT_EQ(session.WrongFiles(Build("1.0.1"), "ext_0"), "") << session.Faults();
    });
}

// A base downloaded for the small application must be cleared away once a large application of a
// later version brings its own. The second half is the opposite case: the large 1.0.1 is older
// than the downloaded 1.0.2, and the phone must still end at 1.0.2.
TEST_ALONE(PacksTest, ADownloadedPackGivesWayToThatOfALaterApplication)
{
    Install("1.0.0", false);
    StartAndUpdate("1.0.1");
    // Enters "film" as a file of the downloaded base. No later pack has it, so it disappears only
    // if the clean-up goes by this list.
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

// A mark made in one start shows in the next, so the order of the three calls matters: the costume
// is there and marked, then it is gone with its coat missing and the mark is cancelled, then it is
// back.
TEST_ALONE(PacksTest, ACostumeGoesAndComesBack)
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

TEST_ALONE(PacksTest, TheLanguagePackOfTheLocaleIsInstalled)
{
    Start("1.0.0", [&](Session& session) {
        // Taken before `Boot`, while the update is still the current state, and held so that its
        // methods can be called after the game has started.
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
        // "base" now belongs to a language other than the one in use, so it is the one pack that
        // must be reported as unwanted.
        ResType::LANGUAGE_BASE_RES.emplace_back("built in", "base");
        state->CheckNeedUninstallBuiltInLanguageResPack(unwanted);
        EXPECT_EQ(unwanted, ResTypes{"base"});
    });
}

TEST_ALONE(PacksTest, PacksComeOutOfAnArchiveInTheDownloadFolder)
{
    // The manifest below repeats the published list of pack files, so the archive's contents can
    // be checked against it.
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
        // There is no archive yet, so the routine must step aside and leave the packs to the usual
        // download.
        session.Play(Packs().ProcessPreDownloadResPack());
        EXPECT_EQ(Packs().currentRoutineState, UpdateRoutineState::Skip);

        const std::string archive =
            Format("{0}/gameresource/{1}/all.zip", Plugin::DiskUtils::GetAndroidPublicDownloadDir(), HostPaths::applicationId());
        FileUtil::CreateParentDirectory(archive);
        WriteZip(archive, contents);
        // Written after the archive, because its size and MD5 are taken from the finished file.
        ReplaceFile(folder.path + "/1.0.0/res_pre_download_manifest_android_trunk.json",
                    Json::Object({{"version", "1.0.0"},
                                  {"file_name", "all.zip"},
                                  {"size", FileUtil::GetFileSize(archive)},
                                  {"md5", DZ::Utils::Utils::GetFileMD5(archive)},
                                  {"res_pack_files", files}})
                        .Write());
        for (const auto& [name, bytes] : contents) {  // an earlier run has cut one
            const bool isCut = name.find("ext_0_1") != name.npos && name.ends_with(".dz");
            // `isCut` serves as the start offset: 0 keeps the bytes whole, while 1 drops the
            // first, so "abcd" would become "bcd". This leaves one `.dz` file of "ext_0_1" damaged
            // among whole ones.
            ReplaceFile(Sandbox("temp/" + name), bytes.substr(isCut));
        }
        // The damaged leftover makes this run end in `Break`. The next one must succeed from the
        // archive alone, without requesting a pack from the site.
        session.Play(Packs().ProcessPreDownloadResPack());
        EXPECT_EQ(Packs().currentRoutineState, UpdateRoutineState::Break);

        session.Play(Packs().ProcessPreDownloadResPack());
        EXPECT_EQ(Packs().currentRoutineState, UpdateRoutineState::Continue) << session.Faults();
        EXPECT_EQ(session.CountRequests("res_android"), 0);
        session.ExpectCurrent(Build("1.0.0"), {"base", "ext_0", "ext_0_1"});
    });
}
