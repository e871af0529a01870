#include "core/game_log.h"
#include "host/codecs/crypto.h"
#include "host/net/tcp_listener.h"
#include "support/sample_game.h"
#include "support/test_key.h"
#include "tool_test.h"
#include "tools/console/address_ranges.h"
#include "tools/console/console_line.h"
#include "tools/console/socket_manager.h"
#include "tools/console/state_conflict_const.h"
#include "tools/console/state_conflict_model.h"
#include "update/code_patches.h"

#include <arpa/inet.h>
#include <unistd.h>

using namespace Draxen;
using namespace Draxen::Tools::StateConflict;

namespace
{

/// A developer's terminal.
class Terminal
{
public:
    explicit Terminal(int port = AppFacade::socketManager->port(), const char* from = "127.0.0.1")
    {
        const sockaddr_in own{AF_INET, 0, {inet_addr(from)}};
        const sockaddr_in console{AF_INET, htons(static_cast<uint16_t>(port)), {inet_addr("127.0.0.1")}};
        EXPECT_EQ(bind(descriptor, reinterpret_cast<const sockaddr*>(&own), sizeof own), 0);
        isClosed = connect(descriptor, reinterpret_cast<const sockaddr*>(&console), sizeof console) != 0;
    }
    ~Terminal() { close(descriptor); }

    void Send(std::string_view bytes) { send(descriptor, bytes.data(), bytes.size(), MSG_NOSIGNAL); }

    /// What comes up to and with `end`, or until the line is closed.
    std::string Read(std::string_view end = ">")
    {
        EXPECT_TRUE(StepUntil([&] { return Receive(), isClosed || Has(unread, end); })) << "waiting for " << end;
        const std::string text = unread.substr(0, Has(unread, end) ? unread.find(end) + end.size() : unread.npos);
        unread.erase(0, text.size());
        return text;
    }
    std::string Ask(std::string_view command, std::string_view end = ">") { return Send(command), Read(end); }

    bool isClosed = false;

private:
    void Receive()
    {
        char buffer[65536];
        const ssize_t count = recv(descriptor, buffer, sizeof buffer, MSG_DONTWAIT);
        if (count > 0) unread.append(buffer, static_cast<size_t>(count));
        if (count == 0 || (count < 0 && errno != EAGAIN)) isClosed = true;
    }

    const int descriptor = socket(AF_INET, SOCK_STREAM, 0);
    std::string unread;
};

constexpr char Banner[] = "QZ31 debug socket\r\n>";
using Console = SampleGame;

}

TEST_ALONE(Console, AnswersCommandsMirrorsTheLogAndDumpsIt)
{
    Terminal developer;
    EXPECT_EQ(developer.Read(), Banner);
    EXPECT_EQ(developer.Ask("6 * 7\r\n"), "42\r\n>");
    EXPECT_EQ(developer.Ask("84 / 2"), "42\r\n>");
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.onSocketConnected'].times"), 1);
    EXPECT_EQ(developer.Ask("\n"), ">");

    EXPECT_TRUE(Has(developer.Ask("dz.global.socketMgr:GetIPAddress()"), "127.0.0.1\n"));

    developer.Ask("log on");
    Log::Write(LogType::Message, "\n  two\nlines");
    EXPECT_TRUE(developer.Read("lines\r\n").ends_with("\r\n  two\r\nlines\r\n"));
    const std::string dump = developer.Ask("dump", "=> two\r\nlines\r\n");
    EXPECT_TRUE(Has(dump, "#(Log) => two\r\nlines\r\n"));
    EXPECT_FALSE(Has(dump, "\xEF\xBB\xBF"));
    EXPECT_FALSE(AppFacade::socketManager->logTrace);

    Run("dz.cmd.onSocketData = function(text) received = text end");
    developer.Send("abc\ndef");
    ASSERT_TRUE(StepUntil([] { return Lua<bool>("received ~= nil"); }));
    EXPECT_EQ(Lua<std::string>("received"), "abc\ndef" + std::string(10233, '\0'));
}

/// A page chooses nearly all of what its browser sends, and so where the console's buffer ends.
TEST_ALONE(Console, RunsNothingForAWebPage)
{
    const std::string code = "ran = true --", path = "/ran=true--" + std::string(15000, 'a');
    const std::string beginnings[] = {
        "PUT " + path + " HTTP/1.1\r\nHost: 127.0.0.1:8890\r\nContent-Type: text/plain\r\n\r\n",
        "x " + path.substr(0, 5000),  // any method, and only a piece of it
        "\x16\x03\x01\x40\x05\x01" + std::string(Manager::ConsoleLine::BUFF_SIZE - 6, 'a') + code,  // TLS with a long ticket
        std::string(Manager::ConsoleLine::BUFF_SIZE, '-') + code,
    };
    for (const std::string& beginning : beginnings) {
        SCOPED_TRACE(beginning.substr(0, 20));
        Terminal browser;
        browser.Read();
        browser.Send(beginning);
        Play(0.2);
        browser.Send(code);
        browser.Read("never");
        EXPECT_TRUE(browser.isClosed);
        Play(0.1);  // the main thread logs it
        EXPECT_EQ(log.Take("dropped a peer that"), 1);
    }
    EXPECT_EQ(Terminal().Read(), Banner);
    Play(0.2);
    EXPECT_FALSE(Lua<bool>("ran"));
}

TEST_ALONE(Console, ServesOneAllowedPeerAtATime)
{
    Terminal first;
    first.Read();
    Terminal stranger(AppFacade::socketManager->port(), "127.0.0.2");
    EXPECT_EQ(stranger.Read(), "");
    EXPECT_EQ(first.Ask("1"), "1\r\n>");
    EXPECT_EQ(log.Take("refused a connection from 127.0.0.2"), 1);

    Terminal second;
    EXPECT_EQ(second.Read(), Banner);
    EXPECT_EQ(first.Read(), "");
    EXPECT_EQ(second.Ask("2"), "2\r\n>");  // the end of the first has not closed it

    AddSettings({{"CODE_PATCH_PUBLIC_KEY", TestRsaKey}});
    const std::string patch = std::string(Update::CodePatches::Magic) + "code";
    second.Send(patch + Crypto::SignSha256(TestRsaKey, patch));
    ASSERT_TRUE(StepUntil([] { return Update::CodePatches::noted().size() == 1; }));

    AddSettings({{"DEBUG_CONSOLE_PEERS", "10.0.0.0/8, 127.0.0.2/31"}});
    Run("dz.global.socketMgr:Enable(false) dz.global.socketMgr:Enable(true)");
    EXPECT_EQ(Terminal(AppFacade::socketManager->port(), "127.0.0.3").Read(), Banner);
}

TEST_ALONE(Console, KeepsItsPortFromOneDeveloperToTheNext)
{
    const int usual = AppFacade::socketManager->port();
    AppFacade::socketManager->Enable(false);
    std::unique_ptr<TcpListener> other;
    try {
        other = std::make_unique<TcpListener>(usual, 1, [](const auto&) {});
    } catch (const std::system_error&) {}  // another test's game was faster
    AppFacade::socketManager->Enable(true);
    const int printed = AppFacade::socketManager->port();
    EXPECT_NE(printed, usual);
    other.reset();
    EXPECT_EQ(Terminal().Read(), Banner);
    Play(0.2);
    EXPECT_EQ(AppFacade::socketManager->port(), printed);
}

TEST_ALONE(Console, ComesThroughBadPeersAndStaysOff)
{
    Terminal().Send("vanished = true");
    ASSERT_TRUE(StepUntil([] { return Lua<bool>("vanished"); }));
    Play(0.2);

    Terminal flooder;
    flooder.Read();
    for (int i = 0; i < 6000; ++i) flooder.Send(std::string(10240, '-'));
    flooder.Read("never");
    Play(0.2);
    EXPECT_EQ(log.Take("dropped a peer that sends"), 1);

    Terminal deaf;
    deaf.Read();
    AppFacade::socketManager->SendString(std::string(64 << 20, 'x'));  // returns after five seconds
    Play(0.2);

    Terminal developer;
    EXPECT_EQ(developer.Read(), Banner);
    EXPECT_EQ(developer.Ask("quit"), "");
    EXPECT_TRUE(developer.isClosed);

    Terminal last;
    EXPECT_EQ(last.Read(), Banner);
    last.Send("tooLate = true");
    AppFacade::socketManager->Destroy();  // a restart
    AppFacade::socketManager->Init();
    Play(1);
    EXPECT_EQ(last.Read(), "");
    EXPECT_EQ(AppFacade::socketManager->port(), 0);
    EXPECT_FALSE(Lua<bool>("tooLate"));
}

TEST_ALONE(Console, ARestartByItsOwnCommandHangsUp)
{
    Terminal developer;
    developer.Read();
    developer.Ask("log on");
    developer.Ask("old = true  Draxen.CommonInterface.ChangeToGameClean()", "never");
    EXPECT_TRUE(developer.isClosed);
    ASSERT_TRUE(StepUntil([] { return AppFacade::socketManager->IsEnabled(); }));  // by the new scripts
    Terminal next;
    EXPECT_TRUE(next.Read().starts_with(Banner));
    AppFacade::socketManager->logTrace = false;
    EXPECT_TRUE(next.Ask("old", "nil\r\n>").ends_with("nil\r\n>"));
}

TEST_ALONE(Console, RecordsTheConflictsOfThePlayersStates)
{
    const auto model = GameObject::Create("Viewer")->AddComponent<StateConflictModel>();
    model->InitData();
    model->stateTable = {{"isFlying", "飞行", true}, {"isDiving", "潜水", true}};
    model->commandTable = {{"EVENT_FLY", "起飞", true}, {"EVENT_DIVE", "下潜", true}};
    Terminal viewer;
    viewer.Read();
    const auto message = [&](std::string_view tag) {
        viewer.Read(tag);
        const std::string text = viewer.Read(StateConflictConst::END);
        return text.substr(0, text.size() - StateConflictConst::END.size());
    };

    Run("original = dz.me.checkStatus_check  dz.me:onSetFlyState(true)");
    EXPECT_EQ(viewer.Ask(StateConflictConst::RECORD_END), ">");
    EXPECT_EQ(viewer.Ask(StateConflictConst::GET_ACTIVE_STATE), R"([CHANGE]{"isDiving":0,"isFlying":1}[END]>)");
    EXPECT_EQ(viewer.Ask(StateConflictConst::GET_ACTIVE_STATE), "[CHANGE]{}[END]>");
    for (int i = 0; i < 2; ++i) EXPECT_EQ(viewer.Ask(StateConflictConst::RECORD_START), ">");

    Run("dz.me:enterDiving()");
    model->AddCancelRecord(message(StateConflictConst::CANCEL_COMMAND));
    EXPECT_FALSE(Lua<bool>("dz.me:checkStatus_check('EVENT_FLY', true) or dz.me:checkStatus_check('EVENT_FLY', true)"));
    model->AddBlockRecord(message(StateConflictConst::BLOCK_COMMAND));
    EXPECT_EQ(Lua<int>("notedCalls['facade:SendMessageCommand'].times"), 2);
    EXPECT_EQ(viewer.Ask(StateConflictConst::RECORD_END), ">");  // and no second block before it
    EXPECT_TRUE(Lua<bool>("dz.me.checkStatus_check == original"));

    const std::string file = ReadWholeFile(HostPaths::desktopPath() + "/StateChangeRecordLog.txt").value();
    EXPECT_TRUE(file.starts_with("记录002\n阻止时间: "));
    EXPECT_TRUE(Has(file, "原始状态: 潜水 (isDiving)\n阻止指令: 起飞 (EVENT_FLY)\n当前状态: 潜水 (isDiving)\n"));
    EXPECT_TRUE(Has(file, "原始状态: 飞行 (isFlying)\n变化指令: 下潜 (EVENT_DIVE)\n当前状态:  ()\n"));
    EXPECT_THROW(model->AddBlockRecord(R"({"state": "isFlying"})"), JsonError);
}

TEST(StateConflictTest, RelatesACommandToTheVisibleStates)
{
    std::vector<State> states{{"FLY", "飞", true}, {"hidden", "藏", true}, {"FLOAT", "浮", true}, {"FLEE", "逃", true}};
    states[0].isActive = true;
    for (State& state : states) state.CheckVisible("fl", false, false);
    Command ride("RIDE", "骑", true);
    ride.blockSet = {"FLY"};
    ride.cancelSet = {"FLOAT"};
    ride.CheckExecutable(states);
    EXPECT_FALSE(ride.isExecutable);
    EXPECT_EQ(ride.relationTable, (std::vector<std::string>{"0\t(指令无效)", "1\t(打断状态)", "\t(两者共存)"}));
    for (const bool showsExecutable : {false, true}) {
        ride.CheckVisible("骑", showsExecutable, false);
        EXPECT_EQ(ride.isVisible, !showsExecutable);
    }
}

TEST(StateConflictTest, SortsAsADictionaryAndKnowsItsOwnPreferencesOnly)
{
    std::vector<State> states{{"fly", "", true}, {"SWIM", "", true}, {"Fly", "", true}, {"dive", "", true}};
    std::ranges::sort(states, [](const State& a, const State& b) { return a.CompareTo(b) < 0; });
    std::string order;
    for (const State& state : states) order += state.nameEng + ' ';
    EXPECT_EQ(order, "dive fly Fly SWIM ");
    EXPECT_TRUE(StateConflictConst::GetStoreKey(StateConflictConst::IP_STORE_KEY).ends_with(".INJECT_IP_KEY"));
    EXPECT_THROW(StateConflictConst::GetStoreKey("PASSWORD"), std::out_of_range);
}

TEST(AddressRangesTest, ABrokenEntryAdmitsNobody)
{
    const CleanLog log;
    const AddressRanges ranges("10.0.0.0/8, 192.168.1.17, 172.16.0.0/, 1.2.3/0");
    EXPECT_EQ(log.Take("is no range"), 2);
    for (const char* inside : {"10.255.0.1", "192.168.1.17"}) EXPECT_TRUE(ranges.Contains(inside));
    for (const char* outside : {"11.0.0.1", "192.168.1.18", "172.16.0.0"}) EXPECT_FALSE(ranges.Contains(outside));
}
