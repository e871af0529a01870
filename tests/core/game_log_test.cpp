/*
 * Checks which of the four levels let a line through and what then reaches the captured system
 * log. Level and mute are static and outlive a test, so the first test ends with all four levels
 * on again and the second unmutes what it muted.
 */
#include "core/game_log.h"

#include "support/captured_log.h"

#include <gtest/gtest.h>

using namespace host;
using DZ::Utils::GameLog;

namespace
{

std::string EnabledLevels()
{
    std::string levels;
    for (int lv = 1; lv <= 4; ++lv) {
        if (GameLog::EnableLog(lv)) levels += std::to_string(lv);
    }
    return levels;
}

}

TEST(GameLog, MutingReturnsToTheLastLevel)
{
    EXPECT_EQ(EnabledLevels(), "1234");
    GameLog::UpdateLogLevel(false);
    EXPECT_EQ(EnabledLevels(), "34");
    GameLog::MuteLog(true);
    EXPECT_EQ(EnabledLevels(), "4");
    GameLog::MuteLog(false);
    EXPECT_EQ(EnabledLevels(), "34");
    // The level is updated while still muted. That alone brings back 1234, with no MuteLog(false)
    // in between.
    GameLog::MuteLog(true);
    GameLog::UpdateLogLevel(true);
    EXPECT_EQ(EnabledLevels(), "1234");
}

TEST(GameLog, WritesTheSystemsTypes)
{
    const CapturedLog log;
    GameLog::MuteLog(true);
    GameLog::Error("tested {0}", 1);
    GameLog::LogDevError("untested");
    GameLog::MuteLog(false);
    GameLog::DLog({"a", nullptr, 3});
    GameLog::RLog("{0}");
    GameLog::DevError("{0} lost", 2);
    GameLog::Log("tag", "text");
    // Error is written in spite of the mute and LogDevError is not; the four calls after unmuting
    // make it five.
    ASSERT_EQ(log.lines.size(), 5u);
    EXPECT_EQ(log.Count(LogType::Warning), 2);
    EXPECT_EQ(log.lines[1].text, "a    null    3");
    EXPECT_EQ(log.lines[2].text, "<color=#ff0000>{0}</color>");
    EXPECT_EQ(log.lines[3].text, "2 lost");
    EXPECT_EQ(log.lines[4].tag, "tag");
}
