#include "core/text.h"
#include "support/own_process.h"

static OwnProcess::Result Play(const std::string& chapters)
{
    const OwnProcess::Result result = OwnProcess::RunProgram("game", "--check --quiet --tours 1" + chapters);
    EXPECT_EQ(result.exitCode, 0) << result.output << "To play one chapter with the whole log: build/test/game --check CHAPTER";
    return result;
}

TEST(Tour, EveryChapterComesThroughInEitherOrder)
{
    constexpr std::string_view Start = "chapter ";
    std::string backwards;
    for (const std::string& line : host::Split(Play("").output, '\n')) {
        if (line.starts_with(Start)) backwards = " " + line.substr(Start.size(), line.find(':') - Start.size()) + backwards;
    }
    EXPECT_TRUE(backwards.starts_with(" application")) << "the last chapter wasn't played";
    Play(backwards);
}
