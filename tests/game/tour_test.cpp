/*
 * Runs the game program in a process of its own and compares the chapters it reports with the list
 * the scripts give, once in their own order and once in reverse. The reversed tour shows that no
 * chapter needs the one before it.
 */
#include "core/text.h"
#include "support/sample_game.h"

#include <algorithm>

/// The scripts of a booted game know the chapters.
class Tour : public SampleGame
{
protected:
    static std::vector<std::string> Chapters() { return host::Split(Lua<std::string>("tour.contents()"), ' '); }

    /// Returns the chapters that came through.
    static std::vector<std::string> Play(const std::string& chapters)
    {
        const OwnProcess::Result result = OwnProcess::RunProgram("game", "--check --quiet --tours 1 " + chapters);
        EXPECT_EQ(result.exitCode, 0) << result.output
                                      << "To play one chapter with the whole log: build/test/game --check CHAPTER";
        constexpr std::string_view Start = "chapter ";
        std::vector<std::string> played;
        for (const std::string& line : host::Split(result.output, '\n')) {
            // Takes the word between the start and the colon: in "chapter inn: ..." the colon is
            // at 11, so 11 - 8 = 3 characters are kept.
            if (line.starts_with(Start)) played.push_back(line.substr(Start.size(), line.find(':') - Start.size()));
        }
        return played;
    }
};

TEST_ALONE(Tour, EveryChapterComesThrough)
{
    // Without names the program has to choose all chapters itself, in the order of the list.
    EXPECT_EQ(Play(""), Chapters());
}

TEST_ALONE(Tour, EveryChapterComesThroughInReverse)
{
    std::vector<std::string> backwards = Chapters();
    std::ranges::reverse(backwards);
    EXPECT_EQ(Play(host::Join(backwards, " ")), backwards);
}
