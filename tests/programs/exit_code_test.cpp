/*
 * Runs the packing tool and the game as separate processes and judges them by exit code and
 * output. A test edits a private copy of the scripts, Pack builds packages from that copy, and
 * Play runs the game and stores the outcome in result, which the Expect methods read. So edits
 * must come before Pack, and expectations before the next Play replaces result. The tests expect
 * exit code 1 for a run that fails and 2 for arguments that can't be used.
 */
#include "host/device/whole_file.h"
#include "support/own_process.h"
#include "support/run_folder.h"

namespace fs = std::filesystem;

namespace
{

/// Runs the game's program on a copy of the sample that a test changes.
class Program : public testing::Test
{
protected:
    Program()
    {
        const auto recursive = fs::copy_options::recursive;
        fs::copy(sources / "app", application, recursive);
        fs::copy(built / "FMODAssets", application / "FMODAssets", recursive);
        for (const char* name : {"update.json", "builtin"})
            fs::copy(built / name, application, fs::copy_options::overwrite_existing);
        fs::copy(sources / "lua", scripts, recursive);
    }

    void Pack()
    {
        std::string folders = Quoted(built.parent_path() / "bundles") + Quoted(scripts) + Quoted(sources / "AssetsExtra");
        // An ASSERT that fails here leaves just this method: publishing is skipped, but the
        // calling test goes on.
        ASSERT_EQ(OwnProcess::RunProgram("assetpack", "package base" + Quoted(application) + folders).exitCode, 0);
        ASSERT_EQ(OwnProcess::RunProgram("assetpack", "publish" + Quoted(folder.path + "/site") + Quoted(application)).exitCode,
                  0);
    }
    /// Adds a chapter to the tour.
    void WriteChapter(const std::string& name, const std::string& body)
    {
        host::ReplaceFile(scripts / "chapters" / (name + ".lua"), "return {play = function() " + body + " end}");
        // The name goes in front of the last closing brace with a comma behind it, so {'a',}
        // becomes {'a','wrong',}. Lua accepts the final comma, and the next call can add to it.
        // Before the first call the list must be empty or end in a comma.
        std::string list = *host::ReadWholeFile(scripts / "chapters.lua");
        host::ReplaceFile(scripts / "chapters.lua", list.insert(list.rfind('}'), "'" + name + "',"));
    }

    void Play(const std::string& arguments)
    {
        result = OwnProcess::RunProgram("game", "--quiet --application" + Quoted(application) + " " + arguments);
    }
    void ExpectLine(const std::string& part) const
    {
        EXPECT_NE(result.output.find(part), std::string::npos) << part << "\n" << result.output;
    }
    void ExpectEnd(int exitCode, const std::string& part) const
    {
        EXPECT_EQ(result.exitCode, exitCode) << result.output;
        // The search starts before the last character, so the final newline isn't taken for the
        // start of a line: "a\ngame: b\n" gives "game: b\n", newline included. Without an earlier
        // newline, npos + 1 is 0 and the whole output is the last line.
        const std::string lastLine = result.output.substr(result.output.rfind('\n', result.output.size() - 2) + 1);
        EXPECT_TRUE(lastLine.starts_with("game: ") && lastLine.find(part) != std::string::npos) << part << "\n" << result.output;
    }

    // The leading space lets callers join several paths without separators.
    static std::string Quoted(const fs::path& path) { return " '" + path.string() + "'"; }

    // Must stay ahead of the paths below: members are initialised in order of declaration, and
    // those paths are built from it.
    const RunFolder folder;
    const fs::path sources = getenv("GAME_SOURCES"), built = getenv("GAME_APPLICATION");
    const fs::path application = folder.path + "/application", scripts = folder.path + "/lua";
    OwnProcess::Result result;
};

}

TEST_ALONE(Program, NamesTheChaptersThatFailAndPlaysTheOthers)
{
    // The error strikes in a routine of its own after one frame, while the chapter still has
    // frames to play.
    const std::string failElsewhere = "startRoutine(function() tour.frames(1) error('elsewhere') end) tour.frames(3) ";
    // The check fails, yet the function given to afterwards must still run: the last chapter looks
    // at isTidy.
    WriteChapter("wrong", "tour.afterwards(function() isTidy = true end) tour.checkEqual(1, 2, 'sum')");
    WriteChapter("stuck", "tour.await('rain', always(false), 0.1)");
    WriteChapter("noisy", failElsewhere);
    WriteChapter("silent", "tour.expectError('thunder')");
    WriteChapter("excused", "tour.expectError('mine') error('mine')");
    WriteChapter("fine", "tour.expectError('elsewhere') " + failElsewhere + "tour.check(isTidy, 'tidy') return 'all is well'");
    Pack();

    Play("--check wrong stuck noisy silent excused fine");
    ExpectLine("sum: 1, not 2");
    ExpectLine("waited in vain for rain");
    ExpectLine("chapter fine: all is well");
    // The newline closes the list, so "fine" can't have been added to it.
    ExpectEnd(1, "failed chapters: wrong, stuck, noisy, silent, excused\n");
    Play("--check unwritten");
    ExpectEnd(1, "there is no chapter \"unwritten\"");
}

TEST_ALONE(Program, NamesWhatASecondTourLeavesBehind)
{
    // The chapter ends long before its routines do, so a tour leaves one object and three routines
    // behind.
    WriteChapter("litter", "Host.GameObject.Create('Wrapper') for _ = 1, 3 do startRoutine(wait, 1000) end wait(1)");
    Pack();
    Play("--check --tours 2 litter");
    ExpectLine("Wrapper +1");
    ExpectLine("of the scripts +");
    ExpectEnd(1, "tour 2 left more behind than the first");
}

TEST_ALONE(Program, CountsWhatASecondTourIsTheFirstToReferTo)
{
    // The first tour keeps the panel in a global. The second finds it and returns the button's
    // name, which proves that it took the short way. Looking the button up for the first time must
    // not count as leaving it behind.
    WriteChapter("patient",
                 "local manager = Draxen.AppFacade.uiManager "
                 "if panel then return panel.transform:Find('Window/Leave').gameObject.name end "
                 "panel = manager:InstantiateItem('GUI/prefabs/Leave.prefab', manager.uiRootCanvas.transform, true)");
    Pack();
    Play("--check --tours 2 patient");
    ExpectLine("chapter patient: Leave");
    EXPECT_EQ(result.output.find("Leave +"), std::string::npos) << result.output;
}

TEST_ALONE(Program, FailsWhenTheScriptsDontStart)
{
    host::ReplaceFile(scripts / "main.lua", "error('broken')");
    Pack();
    Play("--folder" + Quoted(folder.path + "/phone"));
    ExpectEnd(1, "broken");
}

TEST_ALONE(Program, FailsWithoutItsPackagesOrAFolder)
{
    Play("--check");
    ExpectEnd(1, "res_base_0.dz is missing: the scripts and content. \"assetpack game\" makes it");
    Pack();
    // /dev/null is no directory, so no folder can be made below it, whatever rights the user has.
    Play("--folder /dev/null/phone");
    ExpectEnd(1, "/dev/null/phone");
    // Play puts its own --application in front, so the later one has to win.
    Play("--application /nowhere");
    ExpectEnd(1, "there is no packed game in /nowhere");
    Play("--frames many");
    ExpectEnd(2, "--frames needs a number");
    Play("--check --online");
    ExpectEnd(2, "--check is too fast");
}
