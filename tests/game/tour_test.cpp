#include "support/own_process.h"

TEST(Tour, EveryChapterComesThrough)
{
    const OwnProcess::Result result = OwnProcess::RunProgram("game", "--check --quiet --tours 1");
    EXPECT_EQ(result.exitCode, 0) << result.output << "To play one chapter with the whole log: build/test/game --check CHAPTER";
    EXPECT_NE(result.output.find("chapter application"), std::string::npos) << "the last chapter wasn't played";
}
