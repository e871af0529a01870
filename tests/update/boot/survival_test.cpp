/*
 * Lets a start of the client fail at one disk change or write after another and checks that the
 * next start recovers. Each test prepares a phone folder and gives Sweep a goal. Sweep puts the
 * prepared folder back before each attempt, KillAt or FillDiskAt arms the fault while Strive works
 * toward the goal, and Recover then has to reach that goal without faults. An attempt reports
 * whether its fault was reached, and the first one that wasn't ends the sweep. The last test
 * deploys application files directly instead and tallies what each kill leaves behind.
 */
#include "disk_faults.h"
#include "phone.h"

#include "core/file_util.h"
#include "core/text.h"
#include "host/assets/packed_files.h"
#include "host/device/whole_file.h"
#include "host/object/json.h"
#include "update/dz_util.h"

using namespace Draxen;
namespace fs = std::filesystem;

namespace
{

/// A start is slow under the sanitizers, so there only some of the points are tried, unless EVERY_FAULT is set.
int PointOf(int turn)
{
#ifdef WITH_SANITIZERS
    // Turns 0, 1 and 2 give points 15, 82 and 149. The odd stride alternates even and odd points,
    // which matters because KillAt and FillDiskAt pick their variant by parity.
    if (!getenv("EVERY_FAULT")) return 15 + 67 * turn;
#endif
    // Faults count from 1, so turn 0 strikes at the very first change.
    return 1 + turn;
}

/// Each test prepares a phone, and then has its next start fail at every point in turn.
class Survival : public PhoneTest
{
protected:
    struct Goal {
        // May end in "+", which BuildOf strips, so "1.0.1+" is checked against the build "1.0.1".
        std::string site;
        ResTypes resTypes;
        bool restarts = false;  // it patches the application
        // Runs once the game is reached, in the faulty start and again in the recovery, so it has
        // to bear being repeated on a half-finished result.
        Body inPlay;
    };

    // Tries both kinds of fault at growing points until the start gets through without meeting
    // one. It stops early at a failed expectation, which keeps the phone as that failure left it.
    void Sweep(const Goal& goal)
    {
        const std::string prepared = phone;
        // A share takes the turns first, first + step and so on: with 1 and 3 these are 1, 4, 7.
        Share([&](int first, int step) {
            for (const auto attempt : {&Survival::KillAt, &Survival::FillDiskAt}) {
                int turn = first;
                while (!HasFailure() && (Restore(prepared), (this->*attempt)(goal, PointOf(turn)))) turn += step;
                // A turn that is still 0 means that not even the first fault was reached, so the
                // sweep would have proved nothing. A share that begins at a later turn passes
                // here, as its first point may lie beyond the end of the start.
                EXPECT_TRUE(turn > 0 || HasFailure()) << "the faults don't strike";
            }
        });
    }

    /// Expects that the next start, against `nextSite`, has all that the body left.
    void CutPowerBehind(const std::string& site, const std::string& nextSite, const Body& body)
    {
        Start(site, [&](Session& session) {
            // The body doesn't get to this count and runs undisturbed; the cut that matters is set
            // after it.
            DiskFaults::CutPowerAt(INT32_MAX);
            body(session);
            if (HasFailure()) return;
            // The very next change fails, and that is the replacement of an unrelated file.
            // Whatever the body finished must therefore have reached the disk by itself.
            DiskFaults::CutPowerAt(1);
            ReplaceFile(Sandbox("last"), "change");
        });
        Start(nextSite, [&](Session& session) {
            ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
            session.ExpectCurrent(Build(nextSite), {"base", "ext_0"});
        });
    }

private:
    const Pack::GameBuild& BuildOf(const Goal& goal) const { return Build(Replace(goal.site, "+", "")); }

    void Restore(const std::string& prepared)
    {
        // Copying over the old folder would keep files that the last attempt added, among them the
        // mark of FillDiskAt.
        fs::remove_all(phone);
        fs::copy(prepared, phone, fs::copy_options::recursive);
    }

    // Goes as far toward the goal as the fault allows. Packs are installed and inPlay runs only if
    // the boot reaches the game; any other end is handed back for the caller to judge.
    static End Strive(Session& session, const Goal& goal)
    {
        const End end = session.Boot();
        if (end != End::Game) return end;
        for (const std::string& resType : goal.resTypes) {
            if (!Update::DzManager::IsResPackExists(resType)) session.Play(Session::Packs().StartInstallResPack(resType));
        }
        if (goal.inPlay) goal.inPlay(session);
        return end;
    }

    void Recover(const Goal& goal)
    {
        // Patching the application ends in a quit, so one more start is needed before the update
        // can be checked. Its end isn't checked, because the interrupted start may already have
        // applied the patch.
        if (goal.restarts) Start(goal.site, [](Session& session) { session.Boot(); });
        Start(goal.site, [&](Session& session) {
            Update(session, BuildOf(goal), goal.resTypes);
            if (goal.inPlay) goal.inPlay(session);
        });
        ExpectNothingNew(goal.site, goal.resTypes);
    }

    // Both return whether the start got as far as the fault.
    bool KillAt(const Goal& goal, int n)
    {
        // Even points cut the power and odd ones only kill the process, so neighbouring points
        // cover both.
        const bool losesPower = n % 2 == 0;
        SCOPED_TRACE(Format(losesPower ? "power cut at change {0}" : "killed at change {0}", n));
        const bool isThrough = Start(goal.site, [&](Session& session) {
            losesPower ? DiskFaults::CutPowerAt(n) : DiskFaults::KillAt(n);
            Strive(session, goal);
        });
        Recover(goal);
        return !isThrough;
    }

    bool FillDiskAt(const Goal& goal, int n)
    {
        SCOPED_TRACE(Format("disk full from write {0}", n));
        // The session stands for a process of its own, so its finding comes back as a folder on
        // the disk. Restore removes it before the next attempt.
        const std::string mark = phone + "/was full";
        Start(goal.site, [&](Session& session) {
            DiskFaults::FillAt(n);
            const End end = Strive(session, goal);
            // Heal comes before the expectations: it tells whether the disk did fill up, and the
            // rest of the session needs the space again.
            if (DiskFaults::Heal()) fs::create_directory(mark);
            EXPECT_NE(end, End::StandsStill) << session.Faults();
            ExpectNoVersionAheadOfItsFiles(goal);
            if (end != End::DownloadButton || n % 2 == 0) return;  // every other time a new process takes over
            // With space again, the button must lead the same process to the game, or to the quit
            // that follows a patch to the application.
            EXPECT_EQ(session.PressDownloadButton(), goal.restarts ? End::Quit : End::Game) << session.Faults();
        });
        Recover(goal);
        return fs::exists(mark);
    }

    // A type may lag behind, since the next start then updates it. But once its recorded version
    // is the build's, its files must be right, or nothing would prompt the next start to fetch
    // them.
    void ExpectNoVersionAheadOfItsFiles(const Goal& goal) const
    {
        // With a repair still requested, wrong files are allowed. In written form null has four
        // characters and an empty string two, so a longer text names a pack.
        if (Preference("REPAIR_CLIENT_FAST").Write() == "1" || Preference("BROKEN_RES_PACK").Write().size() > 4) return;
        if (Session::Packs().IsResPackUninstalled("update")) return;  // an update has to follow
        Session::Packs().InitDZ(true);
        for (const std::string& resType : goal.resTypes) {
            if (Session::VersionOf(resType) == BuildOf(goal).info.version)
                EXPECT_EQ(Session::WrongFiles(BuildOf(goal), resType), "");
        }
    }
};

void PreFetch(Session& session)
{
    session.Play(Session::Packs().StartDownloadNextPatch());
}

}

TEST_ALONE(Survival, FirstStartWithAPatch)
{
    // Nothing is prepared, so the faults meet the very first start.
    Sweep({"1.0.1", {"base"}});
}

TEST_ALONE(Survival, PackInstall)
{
    StartAndUpdate("1.0.1");
    Sweep({"1.0.1", {"base", "ext_0"}});
}

TEST_ALONE(Survival, APowerCutBehindAnInstall)
{
    for (const bool takesLooseFiles : {false, true}) {
        SCOPED_TRACE(takesLooseFiles);
        // Without this the second round would find the packs of the first one installed.
        fs::remove_all(Sandbox(""));
        CutPowerBehind("1.0.1", "1.0.1", [&](Session& session) {
            Update(session, Build("1.0.1"), {"base"});
            if (takesLooseFiles) KwolFileUtil::RemoveFileSystemV2(Session::Packs().UpdateDzId);
            session.Play(Session::Packs().StartInstallResPack("ext_0"));
        });
    }
}

TEST_ALONE(Survival, APowerCutBehindAPreFetchThatWasApplied)
{
    for (const double validRatio : {2.0, 0.1}) {  // by files, and by whole data files
        SCOPED_TRACE(validRatio);
        fs::remove_all(Sandbox(""));
        // Both sites need the ratio, because the patch is fetched under one and applied under the
        // other.
        for (const char* site : {"1.0.1+", "1.0.2"}) Configure(site, "fullDataValidRatio", validRatio);
        StartAndUpdate("1.0.1+", {"base", "ext_0"});
        CutPowerBehind("1.0.1+", "1.0.2", [&](Session& session) {
            ASSERT_EQ(session.Boot(), End::Game) << session.Faults();
            PreFetch(session);
            // The server moves on while the client runs, so the restart from the scripts has to
            // apply what was just fetched.
            session.site = "1.0.2";
            ASSERT_EQ(session.RestartFromScripts(), End::Game) << session.Faults();
        });
    }
}

TEST_ALONE(Survival, Uninstall)
{
    StartAndUpdate("1.0.1", {"base", "ext_0", "ext_0_1"});
    // The uninstall itself runs undisturbed. The faults hit the start after it, whose goal no
    // longer includes ext_0.
    Start("1.0.1", [](Session&) { Session::Packs().UninstallResPack("ext_0"); });
    Sweep({"1.0.1", {"base", "ext_0_1"}});
}

TEST_ALONE(Survival, FetchingTheNextPatch)
{
    StartAndUpdate("1.0.1");
    Sweep({.site = "1.0.1+", .resTypes = {"base"}, .inPlay = &PreFetch});
}

TEST_ALONE(Survival, ApplyingTheNextPatch)
{
    Start("1.0.1+", [&](Session& session) {
        Update(session, Build("1.0.1"), {"base", "ext_0"});
        PreFetch(session);
    });
    // The patch was fetched in advance from "1.0.1+"; the faults strike while the start against
    // "1.0.2" applies it.
    Sweep({"1.0.2", {"base", "ext_0"}});
}

TEST_ALONE(Survival, PackRepair)
{
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    FlipByteOf(Sandbox("res_ext_0_0.dz"), "the stall");
    FlipByteOf(Sandbox("res_update_0.dz"), "second a");
    // The damage above is real, and this entry makes the next start repair both packs. The sweep
    // then interrupts that repair.
    SetPreference("BROKEN_RES_PACK", "ext_0|update");
    Sweep({"1.0.1", {"base", "ext_0"}});
}

TEST_ALONE(Survival, FastRepair)
{
    StartAndUpdate("1.0.1", {"base", "ext_0"});
    SetPreference("REPAIR_CLIENT_FAST", 1);
    Sweep({"1.0.1", {"base", "ext_0"}});
}

TEST_ALONE(Survival, PatchToTheApplication)
{
    StartAndUpdate("1.0.2");
    Sweep({.site = "1.1.0", .resTypes = {"base"}, .restarts = true});
}

TEST_ALONE(Survival, TheApplicationsFilesAreReplacedTogether)
{
    const std::string patch = Sandbox("bin_patch/"), names[] = {"lib/engine.so", "lib/sound.so"};
    bool exchangesFolders = true;
    // Deploys both files in a start of its own and returns whether that start got through. The
    // expectation on the result is only reached if no kill comes first.
    const auto deploy = [&](bool succeeds, const std::function<void()>& breakDisk) {
        return Start("1.0.0", [&](Session&) {
            Update::ResIndexes items;
            for (const std::string& name : names) {
                const auto item = items.emplace_back(Make<Update::ResIndex>());
                item->absRelPath = Format("binary_files/{0}.cbin", name);
                item->resType = Update::ResType::COMPRESS_BIN_PATCH;
                item->filePath = Update::DzUtil::GetLoosePatchPath(item->absRelPath);
                // The index names a ".cbin" file, but the unpacked one beside it, without that
                // ending, is what gets deployed.
                Utility::FileUtil::WriteText(Replace(item->filePath, ".cbin", ""), "new");
            }
            DiskFaults::exchangesFolders = exchangesFolders;
            breakDisk();
            EXPECT_EQ(Session::Packs().DeployBinaryPatch(items), succeeds);
        });
    };
    // Sums up the folder by the content of the engine. The second library must match it, so a mix
    // of old and new fails, and the file that isn't part of the patch must have survived.
    const auto deployed = [&]() -> std::string {
        if (!fs::exists(patch + "version.bin")) return "none";  // whatever is left there, the engine starts without it
        const std::string engine = ReadWholeFile(patch + names[0]).value_or("");
        EXPECT_EQ(ReadWholeFile(patch + names[1]), engine);
        EXPECT_EQ(ReadWholeFile(patch + "il2cpp/Managed/metadata"), "unchanged");
        return engine;
    };

    for (const bool exchanges : {true, false}) {
        exchangesFolders = exchanges;
        std::map<std::string, int> outcomes;
        for (bool isThrough = false; !isThrough && !HasFailure();) {
            for (const std::string& name : names) Utility::FileUtil::WriteText(patch + name, "old");
            for (const auto* name : {"il2cpp/Managed/metadata", "version.bin"})
                Utility::FileUtil::WriteText(patch + name, "unchanged");
            // Only the first round tries the full disk: the deployment must report failure and
            // leave the old files in place.
            if (outcomes.empty()) {
                deploy(false, [] { DiskFaults::FillAt(1); });
                EXPECT_EQ(deployed(), "old");
            }
            // Each round adds one outcome, so the sum counts the rounds so far: after two "old"
            // and one "none" the kill comes at change 4.
            const int change = 1 + outcomes["old"] + outcomes["none"] + outcomes["new"];
            isThrough = deploy(true, [&] { DiskFaults::KillAt(change); });
            ++outcomes[deployed()];
        }
        EXPECT_GT(outcomes["old"], 2);
        // If folders can be exchanged in one step, no kill may find the patch missing. Without
        // that there is a gap between the two moves, and the sweep must have hit it.
        EXPECT_EQ(outcomes["none"] > 0, !exchanges);
        EXPECT_GT(outcomes["new"], exchanges ? 2 : 0);
    }
    EXPECT_FALSE(fs::exists(Sandbox("bin_patch_next")));
}
