/*
 * Checks where a log line goes: into the log itself, and to the receivers on the main thread.
 * CapturedLog collects the lines, while a receiver added by a test notes what reaches it.
 * Receivers capture local variables by reference, so they are removed before the test ends.
 */
#include "host/object/event.h"
#include "host/scene/frame_loop.h"
#include "support/captured_log.h"

#include <gtest/gtest.h>
#include <stdexcept>
#include <thread>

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

TEST(Log, ReceiversGetEachLineOfTheMainThreadOnce)
{
    const CapturedLog log;
    std::vector<std::string> texts;
    const int id = Log::received().Add([&](std::string_view text, std::string_view, LogType) {
        texts.emplace_back(text);
        // A receiver that writes isn't called for its own line, otherwise this would never end.
        Log::Write(LogType::Message, "from a receiver");
    });
    Log::Write(LogType::Error, "one");
    std::thread([] {
        // A line written directly on a worker is logged but reaches no receiver. WriteOnMainThread
        // hands its line over, and it arrives with the next step, after "two".
        Log::Write(LogType::Error, "from a worker");
        Log::WriteOnMainThread(LogType::Error, "for all");
    }).join();
    Log::Write(LogType::Message, "two");
    FrameLoop::Step(0);
    Log::received().Remove(id);
    EXPECT_EQ(texts, (std::vector<std::string>{"one", "two", "for all"}));
    // Four lines written by the test and three answers, to "one", "two" and "for all".
    EXPECT_EQ(log.lines.size(), 7u);
}

TEST(Log, TracesAreCapturedWhenAskedFor)
{
    const CapturedLog log;
    std::string stack;
    const int id = Log::received().Add([&](std::string_view, std::string_view trace, LogType) { stack = trace; });
    Log::Write(LogType::Error, "none");
    EXPECT_EQ(stack, "");
    Log::SetTrace(LogType::Error, Log::Trace::Full);
    // Traces are set for each type, and an exception has a type of its own, so the setting for
    // errors doesn't touch it.
    Log::Write(std::runtime_error("not an error line"));
    EXPECT_EQ(stack, "");
    Log::Write(LogType::Error, "full");
    EXPECT_NE(stack, "");
    // The setting would outlast this test.
    Log::SetTrace(LogType::Error, Log::Trace::None);
    Log::received().Remove(id);
}
