#include "core/putil.h"
#include "core/text.h"
#include "host/kits/java.h"
#include "support/captured_log.h"
#include "support/run_folder.h"
#include "tool_test.h"
#include "tools/log/client_log.h"
#include "tools/log/network_flow_debug_kit.h"
#include "tools/qa/editor_memory_guard.h"
#include "tools/qa/gdb_util.h"

#include <gtest/gtest.h>

using namespace Draxen;
using namespace NetworkFlow;
using Kit = NetworkFlowDebugKit;

TEST(ClientLogTest, WritesAllButWarningsUntilItIsClosed)
{
    const RunFolder folder;
    const CapturedLog captured;
    const std::string earlier = Game::ClientLog::GetLogPath() + "/2024_05_01_13_45_09.123.log";
    std::filesystem::create_directories(Game::ClientLog::GetLogPath() + "ClientWorld");
    for (const std::string& path : {earlier, earlier + ".dump"}) ReplaceFile(path, "");
    for (int year = 2000; year < 2020; ++year) ReplaceFile(Replace(earlier, "2024", ToText(year)), "");
    const auto log = Make<Game::ClientLog>();
    log->Open();
    EXPECT_EQ(log->GetPreLogFileName(), earlier);
    EXPECT_EQ(std::ranges::distance(std::filesystem::directory_iterator(Game::ClientLog::GetLogPath())), 10 + 2);
    Log::Write(LogType::Warning, "unseen");
    Log::Write(LogType::Error, "  first");
    log->SwitchLogTrace("trunk");
    log->SaveLogToFile(LogType::Message, "\nsecond", "stack");
    log->SaveSkillEditorLogToFile(" as it is");
    log->Close();
    Log::Write(LogType::Error, "too late");

    EXPECT_TRUE(Has(log->GetLogFileName(), "/Log//"));
    std::string text = ReadWholeFile(log->GetLogFileName()).value();
    std::erase_if(text, [](char c) { return c >= '0' && c <= '9'; });
    EXPECT_EQ(text, "\xEF\xBB\xBF:::#(Error) => first\n\n:::#(Log) => second\nstack\n");
    const std::filesystem::directory_iterator sideLog(HostPaths::dataPath() + "/../Log/SkillEditor");
    EXPECT_EQ(ReadWholeFile(sideLog->path()), "\xEF\xBB\xBF as it is\n");
}

TEST(ClientLogTest, KeepsTheTwoSidesOfAFightApart)
{
    const RunFolder folder;
    const CapturedLog captured;
    Utility::PUtil::LogCombatInfo("before the tools ask for it", true);
    Game::ClientLog::Instance().InitCombatWriter();
    Utility::PUtil::LogCombatInfo("strikes", true);
    Utility::PUtil::LogCombatInfo("is struck", false);
    Game::ClientLog::Instance().Close();
    for (const auto& [side, line] : {std::pair{"Active", "strikes\n"}, {"Passive", "is struck\n"}}) {
        const std::filesystem::directory_iterator file(HostPaths::dataPath() + "/../Log/CombatInfo/" + side);
        EXPECT_EQ(ReadWholeFile(file->path()), std::string("\xEF\xBB\xBF") + line);
    }
}

TEST(NetworkFlowTest, KeepsAWindowOfFramesWithItsExtremes)
{
    const auto add = [](const char* name, int frame, double bytes) {
        Kit::Add({.name = name, .frame = frame, .figures = {bytes, bytes, bytes, 2, 2.0 * frame}});
    };
    Kit::SetRecord(true);
    for (int frame = 1; frame <= 70; ++frame) {
        add("c2s_msg_sum", frame, frame == 1 ? INT32_MAX : frame == 65 ? 500 : frame);
        add("s2c_msg_sum", frame, 10);  // at frame 65 it drops frame 1, between the halves of a pair
        if (frame == 1) EXPECT_EQ(Kit::GetCurLen(1), INT32_MAX + 10ll);
    }
    Kit::SetRecord(false);

    EXPECT_EQ(Kit::startFrame, 7);
    EXPECT_EQ(Kit::GetFrameData(6), nullptr);
    EXPECT_EQ(Kit::highest[CurLen].value, 510);
    EXPECT_EQ(Kit::highest[CurLen].frame, 65);
    EXPECT_EQ(Kit::lowest[CurLen].frame, 7);
    EXPECT_EQ(Kit::GetCurLen(71), 0);
    EXPECT_EQ(Kit::GetAllLen(71), 80);
    EXPECT_EQ(Kit::GetAllLen(6), 0);
    EXPECT_FLOAT_EQ(Kit::GetAvgLen(134), 40);
    EXPECT_EQ(Kit::GetCurCount(65), 4);
    EXPECT_EQ(Kit::GetAllCount(71), 280);
    EXPECT_EQ(Kit::captureFrame(), 64);
}

TEST(EditorMemoryGuardTest, ReportsAtItsInterval)
{
    const CapturedLog log;
    EditorMemoryGuard guard(3, 100 * EditorMemoryGuard::GIGA_BYTES);
    for (int i = 0; i < 7; ++i) guard.Check();
    EXPECT_EQ(log.Count(LogType::Message, "UnloadUsed before Total alloc "), 2);
    guard.Dispose();
    EXPECT_EQ(log.Count(LogType::Message, "UnloadUsed before Total alloc "), 3);
    for (const auto& [bytes, text] : {std::pair{1023, "1023 B"}, {1024, "1 KB"}, {1536, "1.5 KB"}, {1048576, "1.00 MB"}})
        EXPECT_EQ(EditorMemoryGuard::FormatByte(bytes), text);
}

TEST(GdbUtilTest, SeeksTheStubInTheCacheUnderItsShortName)
{
    const RunFolder folder;
    const CapturedLog log;
    const std::string cache = HostPaths::temporaryCachePath();
    ReplaceFile(cache + "/gdbserver", "");
    ReplaceFile(cache + "/libgdbstub.so", "");
    std::string server, stub;
    EXPECT_FALSE(GdbUtil::FindBinaries(server, stub));
    ReplaceFile(cache + "/gdbstub", "");
    EXPECT_TRUE(GdbUtil::FindBinaries(server, stub));
    EXPECT_EQ(stub, cache + "/gdbstub");
    GdbUtil::Wait(GdbUtil::SpawnProcess({server}));
    EXPECT_EQ(JavaHost::Count("java.lang.ProcessBuilder", "start"), 1);
}
