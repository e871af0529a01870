#include "host/codecs/crypto.h"
#include "host/net/tcp_listener.h"
#include "support/sample_game.h"
#include "tool_test.h"
#include "tools/qa/qa_protocol_manager.h"

#include <mutex>

using namespace Draxen;

namespace
{

/// The QA server's end of the web socket.
class QaServer
{
public:
    std::string url() const { return "ws://127.0.0.1:" + std::to_string(listener.port()); }

    /// Of the greetings and text frames so far.
    int Count(std::string_view part)
    {
        const std::lock_guard guard(lock);
        return static_cast<int>(std::ranges::count_if(texts, [&](const std::string& text) { return Has(text, part); }));
    }

    void Push(std::string_view text)
    {
        std::string frame = "\x81\x7f";
        for (int shift = 56; shift >= 0; shift -= 8) frame += static_cast<char>(text.size() >> shift);
        client()->Send(frame.append(text));
    }

    std::shared_ptr<TcpConnection> client()
    {
        const std::lock_guard guard(lock);
        return client_;
    }

private:
    void Serve(const std::shared_ptr<TcpConnection>& connection)
    {
        connection->received = [this, from = connection.get(), unread = std::string()](std::string_view bytes) mutable {
            const std::lock_guard guard(lock);
            if (bytes.starts_with("GET ")) return Greet(*from, bytes);
            for (unread += bytes; TakeFrame(unread);) {}
        };
        const std::lock_guard guard(lock);
        client_ = connection;
    }

    void Greet(TcpConnection& from, std::string_view greeting)
    {
        texts.emplace_back(greeting);
        const std::string key(greeting.substr(greeting.find("Key: ") + 5, 24));
        from.Send("HTTP/1.1 101 \r\nSec-WebSocket-Accept: " +
                  Crypto::ToBase64(Crypto::Sha1(key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11")) + "\r\n\r\n");
    }

    bool TakeFrame(std::string& unread)
    {
        if (unread.size() < 6) return false;
        const auto byte = [&](size_t i) -> size_t { return static_cast<uint8_t>(unread[i]); };
        const bool isLong = (byte(1) & 127) == 126;
        const size_t mask = isLong ? 4 : 2, length = isLong ? byte(2) << 8 | byte(3) : byte(1) & 127;
        if (unread.size() < mask + 4 + length) return false;
        std::string& text = texts.emplace_back(unread, mask + 4, length);
        for (size_t i = 0; i < length; ++i) text[i] ^= unread[mask + i % 4];
        unread.erase(0, mask + 4 + length);
        return true;
    }

    std::mutex lock;
    std::vector<std::string> texts;
    std::shared_ptr<TcpConnection> client_;
    TcpListener listener{0, 65536, [this](const auto& connection) { Serve(connection); }};
};

class QaChannel : public SampleGame
{
protected:
    void SwitchOn()
    {
        AddSettings({{"QA_WEBSOCKET_URL", server.url()}});
        Run("qa = Draxen.AppFacade.qaProtocolManager  qa:SetEnable(true, '192.0.2.1', '77', '5')");
        const int before = server.Count("/reved/init");
        ASSERT_TRUE(Gets("/reved/init", before + 1));
    }
    bool Gets(std::string_view part, int times = 1)
    {
        return StepUntil([&] { return server.Count(part) == times; });
    }
    static std::string CallOf(std::string_view parameters)
    {
        return R"(42["/back",{"funcName":"f","funcParams":")" + std::string(parameters) + "\"}]";
    }

    QaServer server;
};

}

TEST_ALONE(QaChannel, CarriesCallsBothWaysAndReconnectsOnce)
{
    Run("local qa = Draxen.AppFacade.qaProtocolManager  qa:SetEnable(true, '', '', '') qa:SendProtocol(true, 'a', 'b')"
        "qa:SetEnable(false, '', '', '')");
    EXPECT_EQ(log.Count(LogType::Message, "Init. [url]"), 0);  // there is no setting

    SwitchOn();
    Run("qa:SetEnable(true, '', '', '') qa:SendProtocol(true, 'move', '1,\"2\"')");
    ASSERT_TRUE(Gets(R"(42["/reved/send",{"isClient":true,"funcName":"move","funcParams":"1,\"2\""}])"));
    EXPECT_EQ(server.Count("GET /socket.io/?EIO=3&transport=websocket "), 1);
    EXPECT_EQ(server.Count(R"(42["/reved/init",{"projectId":"qz31","version":"1.0.1","deviceId":")"), 1);
    EXPECT_EQ(server.Count(R"("originalSid":"","serverUrl":"192.0.2.1:77","entityId":"5"}])"), 1);
    ASSERT_TRUE(Gets(R"(42["/reved/heartbeat/send","OK"])"));

    for (const char* frame : {R"(0{"sid":"s1"})", "", "0", "3", "42", "42[", "42[,]", "42[1,2]", R"(42["a",{"funcName":1}])"})
        server.Push(frame);
    for (int i = 0; i < 500; ++i) server.Push(CallOf("flood"));
    server.Push(CallOf(std::string(1 << 20, ',')));
    ASSERT_TRUE(StepUntil([] { return Lua<int>("notedCalls['dz.cmd.onRecvProtocol'].times") == 501; }));
    EXPECT_EQ(Lua<int>("#notedCalls['dz.cmd.onRecvProtocol'].parameters"), 1 << 20);

    server.client()->Close();
    std::this_thread::sleep_for(std::chrono::milliseconds(200));  // the client's end hears of it
    Run("for i = 1, 50 do qa:SendProtocol(false, 'again', tostring(i)) end");
    ASSERT_TRUE(Gets(R"("originalSid":"s1")"));
    EXPECT_TRUE(Gets("again", 50));
    EXPECT_TRUE(Gets("heartbeat", 2));
    Run("qa:SetEnable(false, '', '', '')");
}

TEST_ALONE(QaChannel, StaysOffAfterItsOwnHandlerOrARestartEndedIt)
{
    SwitchOn();
    Run("calls = 0  dz.cmd.onRecvProtocol = function() calls = calls + 1  qa:SetEnable(false, '', '', '') end");
    for (int i = 0; i < 20; ++i) server.Push(CallOf("stop"));
    ASSERT_TRUE(StepUntil([] { return Lua<int>("calls") > 0; }));
    Run("qa:SendProtocol(true, 'late', '')");

    SwitchOn();
    for (int i = 0; i < 20; ++i) server.Push(CallOf("lost"));
    AppFacade::qaProtocolManager->Destroy();
    AppFacade::qaProtocolManager->Init();
    Run("qa:SendProtocol(true, 'late', '')");
    Play(1);
    EXPECT_EQ(Lua<int>("calls"), 1);
    EXPECT_EQ(server.Count("GET "), 2);
    EXPECT_EQ(server.Count("late"), 0);
}
