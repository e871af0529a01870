/*
 * Damages an installed game between two starts and checks how the next ones recover. A test
 * usually brings the phone up to date with StartAndUpdate, then cuts, flips, removes or replaces
 * files in the sandbox, and may set REPAIR_CLIENT_FAST to ask for a repair. The following Start
 * checks how the boot ends, which boxes and stages it showed and what it requested. ExpectCurrent
 * compares the files with the build, and ExpectNothingNew shows that a further start has nothing
 * left to fetch. Damage to downloads is made through the session's redirect instead, which serves
 * a changed copy from the server's folder.
 */
#include "phone.h"

#include "core/file_util.h"
#include "core/text.h"
#include "core/utils.h"
#include "host/codecs/zip.h"
#include "host/device/whole_file.h"
#include "host/object/json.h"
#include "update/language.h"
#include "update/launcher/init_scene_manager.h"
#include "update/res_update.h"

using namespace Draxen;
using namespace Draxen::Update;
using InitScene::ButtonEvent;
using Texts = std::vector<std::string>;
namespace fs = std::filesystem;

namespace
{

using RepairTest = PhoneTest;

bool Has(const Texts& texts, std::string_view text)
{
    // Compares whole texts; a part of one doesn't count.
    return std::ranges::count(texts, text) > 0;
}

DzManager& Packs()
{
    return Session::Packs();
}

}

TEST_ALONE(RepairTest, ARepairRemovesFoldersThatStandWhereFilesBelong)
{
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    // Clears the loose files at the top of the sandbox but leaves the packages, so the repair has
    // something to keep and the names below are free for folders.
    for (const auto& entry : fs::directory_iterator(Sandbox(""))) {
        if (entry.is_regular_file() && entry.path().extension() != ".dz") fs::remove(entry.path());
    }
    for (const char* name : {"uninstall_res_pack.txt", "install_res_pack.txt", "uninstall_fashion.txt",
                             "uninstall_fashion_save.txt", "update.json", "local_dz_list.json", "res_type_version_cache.json",
                             "version.json", "file_index.txt", "package_res_index.txt", "file_index.db"})
        fs::create_directories(Sandbox(name) + "/in the way");
    SetPreference("REPAIR_CLIENT_FAST", 1);
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    // Shows that the repair has ended, and that none of the folders leads to another download.
    ExpectNothingNew("1.0.1", {"base", "ext_0"});
}

TEST_ALONE(RepairTest, AfterADamagedBasePackTheButtonFetchesAnother)
{
    // Without the built-in base the phone has to download the whole base package, which the first
    // start then gets damaged.
    Install("1.0.0", false);
    Start("1.0.1", [&](Session& session) {
        session.redirect = [&, isDamaged = false](const std::string& name) mutable -> std::optional<std::string> {
            // The flag is touched only once the name ends in ".dz", so requests before the package
            // don't use up the damage. The first package finds it false and sets it; the second is
            // served as it is.
            if (!name.ends_with(".dz") || std::exchange(isDamaged, true)) return std::nullopt;
            std::string bytes = *ReadWholeFile(folder.path + "/1.0.1/" + name);
            // Keeps the size, so the length alone can't give the damage away.
            bytes[1] ^= 1;
            ReplaceFile(folder.path + "/damaged", bytes);
            // A path from the server's root, not from the site's folder.
            return "damaged";
        };
        ASSERT_EQ(session.Boot(), End::DownloadButton);
        ASSERT_EQ(session.PressDownloadButton(), End::Game);
        session.ExpectCurrent(Build("1.0.1"), {"base"});
    });
}

TEST_ALONE(RepairTest, ARepairPutsTheApplicationsOwnFilesBackInForce)
{
    StartAndUpdate("1.0.2");
    // Version 1.1.0 brings a new engine, and the boot that fetches it ends by quitting the
    // application.
    Start("1.1.0", [](Session& session) { EXPECT_EQ(session.Boot(), End::Quit); });
    SetPreference("REPAIR_CLIENT_FAST", 1);
    Start("1.1.0", [&](Session& session) {
        // Refusing the download stops the start between the repair and the update, where the check
        // below can see what the repair alone has done.
        session.confirmsDownloads = false;
        EXPECT_EQ(session.Boot(), End::DownloadButton);
        EXPECT_FALSE(fs::exists(Sandbox("bin_patch/lib/engine.so"))) << "beside data of another version";
    });
    // Quits once more, because the engine that the repair took away is fetched again.
    Start("1.1.0", [](Session& session) { EXPECT_EQ(session.Boot(), End::Quit); });
    ExpectNothingNew("1.1.0");
    EXPECT_FALSE(fs::exists(Sandbox("patch_res_old"))) << "the repair ended in another start than the update";
}

TEST_ALONE(RepairTest, APackWithADamagedFileIndexCanBeUninstalled)
{
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    fs::resize_file(Sandbox("res/index/ext_0_file_index.txt"), 10);
    // Asks for the pack's removal at the next start, whose index is by then cut to 10 bytes. The
    // checks below expect "ext_0" to have no version any more.
    ReplaceFile(Sandbox("uninstall_res_pack.txt"), "ext_0");
    StartAndUpdate("1.0.1");
    ExpectNothingNew("1.0.1");
}

TEST_ALONE(RepairTest, ACutUpdatePackageIsRepairedByTheNextStart)
{
    StartAndUpdate("1.0.1");
    const std::string package = Sandbox("res_update_0.dz");
    // The list is evaluated before the first cut, so the last size is half of the intact package,
    // whatever the earlier rounds leave behind.
    for (const uintmax_t size : {uintmax_t{0}, uintmax_t{10}, fs::file_size(package) / 2}) {
        SCOPED_TRACE(size);
        fs::resize_file(package, size);
        Start("1.0.1", [&](Session& session) {
            // The start that finds the cut only reports it and quits; the one after it has to
            // bring the files back.
            EXPECT_EQ(session.Boot(), End::Quit);
            EXPECT_EQ(session.boxes, Texts{std::string(Language::LOCAL_DZ_CHECK_FAILURE)});
        });
        StartAndUpdate("1.0.1");
    }
}

TEST_ALONE(RepairTest, WhatWentWithTheUpdatePackageIsFetchedAgain)
{
    Start("1.0.1", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base", "ext_0"});
        EXPECT_FALSE(Has(session.stages, Language::STAGE_REPAIR_CLIENT)) << "a first start has none to lose";
    });
    // Unlike a cut package, a missing one doesn't end the start: it has to reach the game with the
    // right files.
    fs::remove(Sandbox("res_update_0.dz"));
    Start("1.0.1", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
        EXPECT_EQ(session.CountRequests(".dz"), 0) << "the pack stays";
        session.ExpectCurrent(Build("1.0.1"), {"base", "ext_0"});
    });
    ExpectNothingNew("1.0.1", {"base", "ext_0"});

    // With a pack gone as well, the start has to ask first and ends with the default answer.
    for (const char* package : {"res_update_0.dz", "res_ext_0_0.dz"}) fs::remove(Sandbox(package));
    Start("1.0.1", [&](Session& session) {
        EXPECT_EQ(session.Boot(), End::Quit);
        EXPECT_EQ(session.boxes, Texts{std::string(Language::LOCAL_DZ_CHECK_FAILURE)}) << "asked before the pack goes, too";
    });
}

TEST_ALONE(RepairTest, APackWithALostIndexIsUninstalledAndALostUpdatePackageRepaired)
{
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    // This hits a path, not content, as no file's content has this text.
    FlipByteOf(Sandbox("res_ext_0_0.dz"), "bundles/character");
    Start("1.0.1", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game);
        // The pack is given up and not fetched again, so only "base" may have a version.
        session.ExpectCurrent(Build("1.0.1"), {"base"});
    });
    // Losing a pack must not ask for a repair of the whole client.
    EXPECT_EQ(Preference("REPAIR_CLIENT_FAST").AsInt(), 0);

    // Two rounds, because the first repair writes the package anew and its entries can then lie
    // elsewhere. The second damages what the first has put there.
    for (const char* place : {"where it arrived", "at the end, where the repair has put it"}) {
        SCOPED_TRACE(place);
        FlipByteOf(Sandbox("res_update_0.dz"), "bundles/a");
        Start("1.0.1", [&](Session& session) { EXPECT_EQ(session.Boot(), End::Quit); });
        StartAndUpdate("1.0.1");
    }
}

TEST_ALONE(RepairTest, WhatAPackRepairDropsComesWithTheNextUpdate)
{
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    // This file is the same in all versions, so its bytes come from the pack itself and not from
    // an update.
    FlipByteOf(Sandbox("res_ext_0_0.dz"), "the stall");
    SetPreference("BROKEN_RES_PACK", "ext_0");
    Start("1.0.1", [&](Session& session) {
        session.confirmsDownloads = false;
        EXPECT_EQ(session.Boot(), End::DownloadButton);
        // The download is still refused, so pressing the button leads back to it.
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

TEST_ALONE(RepairTest, TheRepairCheckKeepsWhatIsIntact)
{
    StartAndUpdate("1.0.0", {"base", "ext_0", "ext_0_1"});
    // One damaged loose file and one missing package. The repair should fetch just the first,
    // hence a single ".data" request below, and give up "ext_0_1" while "ext_0" stays.
    ReplaceFile(Sandbox("res/fair/tune"), "noise");
    fs::remove(Sandbox("res_ext_0_1_0.dz"));
    SetPreference("REPAIR_CLIENT_FAST", 1);
    Start("1.0.0", [&](Session& session) {
        ASSERT_EQ(session.Boot(), End::Game);
        EXPECT_EQ(session.CountRequests(".data"), 1);
        session.ExpectCurrent(Build("1.0.0"), {"base", "ext_0"});
    });
}

TEST_ALONE(RepairTest, AVersionOnePackageIsCheckedWhole)
{
    StartAndUpdate("1.0.0", {"base", "ext_0"});
    std::string package = *ReadWholeFile(Sandbox("res_ext_0_0.dz"));
    // Taken before the byte is changed, as this is the sum to look for in the list.
    const std::string listedMd5 = DZ::Utils::Utils::GetMD5(package), list = Sandbox("local_dz_list.json");
    package[4] = 1;
    ReplaceFile(Sandbox("res_ext_0_0.dz"), package);
    // The list gets the sum of the changed package, so that the changed byte itself doesn't pass
    // for damage.
    ReplaceFile(list, Replace(*ReadWholeFile(list), listedMd5, DZ::Utils::Utils::GetMD5(package)));
    // The first round finds the package in order and keeps "ext_0". The byte flipped after it
    // makes the second round drop the pack.
    for (const ResTypes& kept : {ResTypes{"base", "ext_0"}, ResTypes{"base"}}) {
        SetPreference("REPAIR_CLIENT_FAST", 1);
        Start("1.0.0", [&](Session& session) {
            ASSERT_EQ(session.Boot(), End::Game);
            session.ExpectCurrent(Build("1.0.0"), kept);
        });
        FlipByteOf(Sandbox("res_ext_0_0.dz"), kept.size() == 2 ? "the stall" : "coat");
    }
}

TEST_ALONE(RepairTest, AMissingOrOverwrittenPackageClearsTheLocalDataOnceThePlayerAgrees)
{
    const std::string package = Sandbox("res_ext_0_0.dz");
    // Each round starts from a full installation, since the one before has lost "ext_0".
    for (const bool isThere : {false, true}) {
        SCOPED_TRACE(isThere);
        StartAndUpdate("1.0.1", {"base", "ext_0"});
        fs::remove(package);
        if (isThere) ReplaceFile(package, std::string(4096, '\0'));  // a lost block
        Start("1.0.1", [&](Session& session) {
            // The right button agrees to clearing the data. The same start then goes on to the
            // game, with "base" current and the pack gone.
            session.answer = [] { return ButtonEvent::RightBtnClick; };
            Update(session, Build("1.0.1"), {"base"});
            EXPECT_EQ(session.boxes.front(), std::string_view(Language::LOCAL_DZ_CHECK_FAILURE));
        });
    }
}

TEST_ALONE(RepairTest, DamagedDownloadsAreFetchedAgainAndNeverCount)
{
    const struct {
        const char* part;  // of the file's name
        bool canFlip;      // a list has no sum
        // Empty for a file that the boot doesn't need, only the installation of a pack.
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
        // The workers share the server's folder, so each writes its damaged file under its own
        // name.
        const std::string damaged = Format("damaged{0}", first);
        // Each kind has two cases, the even one cut and the odd one flipped: 14 is ".data" cut, 15
        // is ".data" flipped. Of the 20 cases, the four flipped lists are skipped, such as 7 for
        // "res_list".
        for (size_t i = first; i < 2 * std::size(kinds); i += step) {
            const auto& kind = kinds[i / 2];
            const bool flips = i % 2 != 0;
            if (flips && !kind.canFlip) continue;
            SCOPED_TRACE(Format("{0} {1}", kind.part, flips ? "flipped" : "cut"));
            const auto damage = [&](Session& session, int times) {
                // Holds its own copy of times, which goes down only for names that match. So 1000
                // damages practically all of them, and 1 just the first.
                session.redirect = [&, times](const std::string& name) mutable -> std::optional<std::string> {
                    if (name.find(kind.part) == name.npos || times-- <= 0) return std::nullopt;
                    std::string bytes = *ReadWholeFile(folder.path + "/1.0.1/" + name);
                    // A cut file shows by its size, a flipped one keeps its size and shows only by
                    // its sum. This is why installing ends in ErrorSize or ErrorMD5.
                    flips ? void(bytes[1] ^= 1) : bytes.resize(bytes.size() / 8);
                    ReplaceFile(folder.path + "/" + damaged, bytes);
                    return damaged;
                };
            };
            // Takes back what the case before has written, so each one begins with version 1.0.0
            // as installed.
            fs::remove_all(Sandbox(""));
            fs::remove_all(phone + "/app/patch");
            Start("1.0.1", [&](Session& session) {
                damage(session, 1000);
                if (!kind.box.empty()) {
                    EXPECT_EQ(session.Boot(), End::Quit);
                    const bool hangsUp = !flips && kind.part == std::string_view(".data");  // in a range that it doesn't have
                    EXPECT_EQ(session.boxes.back(), hangsUp ? Language::NETWORK_LOST_CONNECTION : kind.box);
                    // A failed update must not have raised the version.
                    EXPECT_EQ(Session::VersionOf("base"), "1.0.0");
                    return;
                }
                ASSERT_EQ(session.Boot(), End::Game);
                session.Play(Packs().StartInstallResPack("ext_0"));
                EXPECT_EQ(Packs().GetLastError(), flips ? kind.ofInstall : DzErrorCode::ErrorSize);
                EXPECT_EQ(Session::VersionOf("ext_0"), "");
            });
            fs::remove_all(Sandbox(""));
            // Now only the first matching file is damaged, and the right button answers the boxes,
            // so this start has to recover by itself.
            Start("1.0.1", [&](Session& session) {
                damage(session, 1);
                session.answer = [] { return ButtonEvent::RightBtnClick; };
                ASSERT_EQ(session.Boot(), End::Game);
                session.Play(Packs().StartInstallResPack("ext_0"));
                // A cut package is fetched again within the same installation, but a wrong sum
                // ends it, and the player has to begin another.
                if (flips && kind.box.empty()) session.Play(Packs().StartInstallResPack("ext_0"));  // after the failed check
                session.ExpectCurrent(Build("1.0.1"), {"base", "ext_0"});
            });
        }
    });
}
