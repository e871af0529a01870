/*
 * Logs a tagged warning and an exception, and checks that the capture keeps both in order, the
 * exception as its type name followed by its message.
 */
#include "support/captured_log.h"

#include <gtest/gtest.h>
#include <stdexcept>

using namespace host;

TEST(Log, WritesTypeTextAndTag)
{
    const CapturedLog log;
    Log::Write(LogType::Warning, "low", "battery");
    Log::Write(std::runtime_error("broken"));
    ASSERT_EQ(log.lines.size(), 2u);
    EXPECT_EQ(log.lines[0].tag, "battery");
    EXPECT_EQ(log.Count(LogType::Warning, "low"), 1);
    EXPECT_EQ(log.lines[1].text, "std::runtime_error: broken");
    EXPECT_EQ(log.lines[1].type, LogType::Exception);
}
