/*
 * Runs the same double tour in two processes at once and demands equal results. Within one run,
 * the chapters of the second tour must report the same as those of the first; between the runs,
 * the chapter lines, the counts after each tour and the recorded draws must agree. Each run writes
 * its draws to a file of its own, and these are compared last.
 */
#include "core/text.h"
#include "support/own_process.h"
#include "support/run_folder.h"

#include <fstream>
#include <future>

namespace
{

/// Two tours in one process, with the restart of the last chapter between them.
OwnProcess::Result PlayTwoTours(const std::string& drawsFile)
{
    return OwnProcess::RunProgram("game", "--check --quiet --draws '" + drawsFile + "'");
}

std::vector<std::string> LinesStarting(const std::string& output, std::string_view start)
{
    std::vector<std::string> lines = host::Split(output, '\n');
    std::erase_if(lines, [&](const std::string& line) { return !line.starts_with(start); });
    return lines;
}

/// The second tour finds the downloads of the first, so its chapters may take other times.
void ExpectSameReportsInBothTours(std::vector<std::string> chapters)
{
    // Cuts off the end from the last bracket on, where the time stands. Each line must have a
    // bracket, as erase throws when rfind finds none.
    for (std::string& line : chapters) line.erase(line.rfind('('));
    // An odd number of lines can't pass: 7 would be split into 3 and 4.
    const auto middle = chapters.begin() + std::ssize(chapters) / 2;
    EXPECT_EQ(std::vector(chapters.begin(), middle), std::vector(middle, chapters.end()));
}

/// Line by line: the files are large.
void ExpectSameDraws(const std::string& onePath, const std::string& otherPath)
{
    std::ifstream one(onePath), other(otherPath);
    std::string line, otherLine, frame;
    int draws = 0;
    while (std::getline(one, line)) {
        ASSERT_TRUE(std::getline(other, otherLine)) << "one run ends in " << frame;
        ASSERT_EQ(line, otherLine) << "in " << frame;
        // Set only after the lines were found equal, so a failure names the last frame that both
        // files share.
        if (line.starts_with("frame ")) frame = line;
        if (line.starts_with("draw")) ++draws;
    }
    EXPECT_FALSE(std::getline(other, otherLine)) << "one run ends in " << frame;
    // Two empty or unreadable files would be equal too.
    EXPECT_GT(draws, 0);
}

}

TEST(TwoTours, LeaveEqualCountsAndAreTheSameInEveryRun)
{
    const RunFolder folder;
    const std::string oneFile = folder.path + "/one.txt", otherFile = folder.path + "/other.txt";
    std::future<OwnProcess::Result> beside = std::async(std::launch::async, PlayTwoTours, otherFile);
    // The first run is played here before get() waits for the other one, so the two overlap.
    const OwnProcess::Result one = PlayTwoTours(oneFile), other = beside.get();

    ASSERT_EQ(one.exitCode, 0) << one.output << "To find the chapter: build/test/game --check --tours 2 CHAPTER application";
    ASSERT_EQ(other.exitCode, 0) << other.output;
    EXPECT_EQ(LinesStarting(one.output, "after tour").size(), 2u);
    EXPECT_EQ(LinesStarting(one.output, "after tour"), LinesStarting(other.output, "after tour"));
    EXPECT_EQ(LinesStarting(one.output, "chapter"), LinesStarting(other.output, "chapter"));
    ExpectSameReportsInBothTours(LinesStarting(one.output, "chapter"));
    ExpectSameDraws(oneFile, otherFile);
}
