/*
 * Runs a WebSocket client against a TcpListener in the same process, where a lambda plays the
 * server with handwritten bytes. Text and frames reach the test through an Inbox, whose Next
 * blocks until the other side has spoken, and this keeps the steps in order. The tests go through
 * handshake, fragments, ping, close and refused connections, and then use the client as a plain
 * peer of the listener.
 */
#include "host/net/web_socket.h"
#include "host/codecs/crypto.h"
#include "host/net/tcp_listener.h"

#include <gtest/gtest.h>
#include <condition_variable>
#include <mutex>

using namespace host;

namespace
{

/// Texts from other threads, as they come.
class Inbox
{
public:
    // Safe to call from the connection callbacks while the test waits in Next, since both sides
    // touch the texts only under the lock.
    void Add(std::string text)
    {
        const std::lock_guard guard(lock);
        texts.push_back(std::move(text));
        changed.notify_all();
    }
    std::string Next()
    {
        std::unique_lock guard(lock);
        // The ten second limit turns a missing message into a failed comparison instead of a test
        // that hangs.
        if (!changed.wait_for(guard, std::chrono::seconds(10), [this] { return !texts.empty(); })) return "nothing came";
        std::string text = std::move(texts.front());
        texts.erase(texts.begin());
        return text;
    }

private:
    std::mutex lock;
    std::condition_variable changed;
    std::vector<std::string> texts;
};

// Takes a client frame of under 126 bytes of payload: two header bytes, four mask bytes, then the
// payload from byte 6, each byte XORed with mask byte i % 4.
std::string Unmasked(std::string_view frame)
{
    std::string text(frame.substr(6));
    for (size_t i = 0; i < text.size(); ++i) text[i] ^= frame[2 + i % 4];
    return text;
}

}

TEST(WebSocketTest, CarriesTextsBothWays)
{
    Inbox atServer, atClient;
    std::shared_ptr<TcpConnection> client;
    // Port 0 lets the system choose a free port, which port() then tells. The second number is the
    // most bytes that one received call brings.
    const TcpListener server(0, 65536, [&](const std::shared_ptr<TcpConnection>& connection) {
        client = connection;
        // The raw pointer avoids a cycle, as the connection itself holds this lambda.
        connection->received = [&, from = connection.get()](std::string_view bytes) {
            if (!bytes.starts_with("GET ")) return atServer.Add(std::string(bytes));
            // 19 is the length of the header name with its colon and space.
            const size_t key = bytes.find("Sec-WebSocket-Key: ") + 19;
            const std::string accept(bytes.substr(key, bytes.find('\r', key) - key));
            // The greeting and a first text frame go out in one piece, so the client must keep
            // what follows the blank line. The literal is split because a 0 right after \x02 would
            // be read as part of the hex number.
            from->Send("HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: " +
                       Crypto::ToBase64(Crypto::Sha1(accept + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11")) +
                       "\r\n\r\n\x81\x02"
                       "0{");
            atServer.Add(std::string(bytes.substr(0, bytes.find('\r'))));
        };
    });
    const std::string url = "ws://127.0.0.1:" + std::to_string(server.port()) + "/socket.io/?EIO=3";
    WebSocket socket(url, [&](const std::string& text) { atClient.Add(text); });
    EXPECT_EQ(atServer.Next(), "GET /socket.io/?EIO=3 HTTP/1.1");
    EXPECT_EQ(atClient.Next(), "0{");

    socket.Send("42[]");
    const std::string frame = atServer.Next();
    // 0x81 is a final text frame. 0x84 is the mask bit, which clients must set, plus the length 4.
    EXPECT_EQ(frame.substr(0, 2), "\x81\x84");
    EXPECT_EQ(Unmasked(frame), "42[]");

    // Frames: 01 01 starts a text with "a", 89 01 is a ping with "p", and 80 7e ends the text with
    // a 16 bit length, 00 c8 = 200. The count of 10 is needed because the zero byte would
    // otherwise end the literal.
    client->Send(std::string("\x01\x01"
                             "a\x89\x01"
                             "p\x80\x7e\x00\xc8",
                             10) +
                 std::string(200, 'b'));  // a ping between two parts
    EXPECT_EQ(atClient.Next(), "a" + std::string(200, 'b'));
    // The pong has to carry the payload of the ping.
    EXPECT_EQ(Unmasked(atServer.Next()), "p");

    client->Send(std::string("\x88\x00", 2));
    EXPECT_EQ(atServer.Next().substr(0, 2), "\x88\x80");
    while (socket.isOpen()) std::this_thread::yield();
    // The close reply may reach the server before the socket counts as closed, hence the wait
    // before this check.
    EXPECT_THROW(socket.Send("2"), std::runtime_error);
}

TEST(WebSocketTest, FailsWhereNoneAnswers)
{
    const TcpListener server(0, 65536, [](const std::shared_ptr<TcpConnection>& connection) {
        connection->received = [from = connection.get()](std::string_view) { from->Send("HTTP/1.1 404 Not Found\r\n\r\n"); };
    });
    // An answer other than 101, a port where no listener is expected and a scheme that is not ws
    // must each make the constructor throw.
    for (const std::string& url :
         {"ws://127.0.0.1:" + std::to_string(server.port()), std::string("ws://127.0.0.1:1"), std::string("ftp://a")}) {
        EXPECT_THROW(WebSocket(url, {}), std::runtime_error) << url;
    }
}

TEST(WebSocketTest, GivesUpAGreetingWithoutAnEnd)
{
    const TcpListener server(0, 65536, [](const std::shared_ptr<TcpConnection>& connection) {
        // 70000 letters hold no blank line, so the headers would go on for ever.
        connection->received = [from = connection.get()](std::string_view) { from->Send(std::string(70000, 'a')); };
    });
    try {
        const WebSocket socket("ws://127.0.0.1:" + std::to_string(server.port()), {});
        // Reached only if the constructor returns.
        ADD_FAILURE();
    } catch (const std::runtime_error& error) {
        EXPECT_TRUE(std::string_view(error.what()).ends_with("has no end")) << error.what();
    }
}

TEST(TcpListenerTest, ServesUntilItIsEnded)
{
    Inbox inbox;
    auto server = std::make_unique<TcpListener>(0, 4, [&](const std::shared_ptr<TcpConnection>& connection) {
        connection->received = [&](std::string_view bytes) { inbox.Add(std::string(bytes)); };
    });
    // A port that is in use must be refused, not shared.
    EXPECT_THROW(TcpListener(server->port(), 4, {}), std::system_error);
    const std::vector<std::string> addresses = TcpListener::LocalAddresses();
    EXPECT_NE(std::find(addresses.begin(), addresses.end(), "127.0.0.1"), addresses.end());

    // A web socket is a peer like any other: its first words come in chunks.
    std::thread peer(
        [port = server->port()] { EXPECT_THROW(WebSocket("ws://127.0.0.1:" + std::to_string(port), {}), std::runtime_error); });
    // With chunks of 4 bytes, "GET / HTTP/1.1" arrives as "GET ", "/ HT" and so on.
    EXPECT_EQ(inbox.Next(), "GET ");
    EXPECT_EQ(inbox.Next(), "/ HT");
    // The peer still waits for a greeting. Ending the listener must drop its connection, or join
    // would have to wait for the peer to give up by itself.
    server = nullptr;
    peer.join();
}
