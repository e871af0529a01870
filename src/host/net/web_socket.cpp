#include "host/net/web_socket.h"

#include "host/codecs/crypto.h"
#include "host/device/log.h"
#include "host/net/url.h"
#include "host/object/no_case.h"

#include <curl/curl.h>
#include <poll.h>
#include <sys/socket.h>
#include <atomic>
#include <chrono>
#include <mutex>

namespace host
{

namespace
{

enum Kind : uint8_t { Continued = 0, Text = 1, Binary = 2, Close = 8, Ping = 9, Pong = 10 };

constexpr size_t LargestMessage = 64 << 20, LargestGreeting = 64 << 10;
constexpr int Patience = 10000;  // milliseconds that a server may take to agree

struct Frame {
    uint8_t kind = 0;
    bool isLast = false;
    std::string_view data;
    size_t size = 0;  // with its head; 0 while bytes are missing
};

Frame ReadFrame(std::string_view bytes)
{
    const auto byte = [&](size_t i) { return static_cast<uint8_t>(bytes[i]); };
    if (bytes.size() < 2) return {};
    uint64_t length = byte(1) & 0x7f;
    const size_t more = length == 126 ? 2 : length == 127 ? 8 : 0;
    if (bytes.size() < 2 + more) return {};
    if (more > 0) length = 0;
    for (size_t i = 0; i < more; ++i) length = length << 8 | byte(2 + i);
    if (length > LargestMessage || byte(1) & 0x80) throw std::runtime_error("a frame that no server may send");
    if (bytes.size() < 2 + more + length) return {};
    return {static_cast<uint8_t>(byte(0) & 15), (byte(0) & 0x80) != 0, bytes.substr(2 + more, length), 2 + more + length};
}

/// What clients send is masked, so that nothing on the way takes it for something else.
std::string MakeFrame(Kind kind, std::string_view data)
{
    const uint64_t length = data.size();
    const int more = length < 126 ? 0 : length < 65536 ? 2 : 8;
    std::string frame{static_cast<char>(0x80 | kind), static_cast<char>(0x80 | (more == 0 ? length : more == 2 ? 126 : 127))};
    for (int shift = (more - 1) * 8; shift >= 0; shift -= 8) frame += static_cast<char>(length >> shift);
    const std::string mask = Crypto::Random(4);
    frame += mask;
    for (size_t i = 0; i < data.size(); ++i) frame += static_cast<char>(data[i] ^ mask[i % 4]);
    return frame;
}

Url Address(const std::string& url)
{
    try {
        const Url address(url);
        if (address.scheme == "ws" || address.scheme == "wss") return address;
    } catch (const std::invalid_argument&) {}
    throw std::runtime_error("no address of a web socket: " + url);
}

/// Asks a server to go on as a web socket.
std::string Greeting(const Url& address, const std::string& key)
{
    return "GET " + address.path + (address.query.empty() ? "" : "?" + address.query) + " HTTP/1.1\r\nHost: " + address.host +
           (address.port.empty() ? "" : ":" + address.port) +
           "\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Key: " + key + "\r\n\r\n";
}

}

/// Outlives the socket when that is ended from a callback.
struct WebSocket::Line {
    CURL* const handle = curl_easy_init();
    curl_socket_t socket = CURL_SOCKET_BAD;
    std::mutex handleLock, sendLock;
    std::atomic<bool> isOpen = false;
    std::string unread;
    const Received received;

    explicit Line(Received received) : received(std::move(received)) {}
    ~Line() { curl_easy_cleanup(handle); }

    void Connect(const std::string& url)
    {
        const Url address = Address(url);
        char error[CURL_ERROR_SIZE] = {};
        curl_easy_setopt(handle, CURLOPT_URL, ("http" + address.text.substr(2)).c_str());
        curl_easy_setopt(handle, CURLOPT_CONNECT_ONLY, 1L);
        curl_easy_setopt(handle, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
        curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(Patience));
        curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, error);
        const CURLcode result = curl_easy_perform(handle);
        curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, nullptr);
        if (result != CURLE_OK) throw std::runtime_error(error[0] ? error : curl_easy_strerror(result));
        curl_easy_getinfo(handle, CURLINFO_ACTIVESOCKET, &socket);

        const std::string key = Crypto::ToBase64(Crypto::Random(16));
        Write(Greeting(address, key));
        ReadGreeting(url);
        const size_t end = unread.find("\r\n\r\n") + 4;
        const std::string head = NoCase::Lower(unread.substr(0, end));
        const std::string accepted = Crypto::ToBase64(Crypto::Sha1(key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11"));
        if (!head.starts_with("http/1.1 101") ||
            head.find("\r\nsec-websocket-accept: " + NoCase::Lower(accepted)) == std::string::npos) {
            throw std::runtime_error(url + " is no web socket: " + unread.substr(0, unread.find('\r')));
        }
        unread.erase(0, end);
        isOpen = true;
    }

    void ReadGreeting(const std::string& url)
    {
        using namespace std::chrono;
        const auto latest = steady_clock::now() + milliseconds(Patience);
        while (unread.find("\r\n\r\n") == std::string::npos) {
            if (unread.size() > LargestGreeting) throw std::runtime_error("the answer from " + url + " has no end");
            const auto left = static_cast<int>(duration_cast<milliseconds>(latest - steady_clock::now()).count());
            if (left <= 0 || !Read(left)) throw std::runtime_error("no answer from " + url);
        }
    }

    void Write(std::string_view bytes)
    {
        const std::lock_guard guard(sendLock);
        while (!bytes.empty()) {
            size_t count = 0;
            CURLcode result;
            {
                const std::lock_guard handleGuard(handleLock);
                result = curl_easy_send(handle, bytes.data(), bytes.size(), &count);
            }
            if (result == CURLE_AGAIN) {
                pollfd ready{socket, POLLOUT, 0};
                if (poll(&ready, 1, Patience) == 0) throw std::runtime_error("the server takes nothing more");
            } else if (result != CURLE_OK) {
                throw std::runtime_error(curl_easy_strerror(result));
            }
            bytes.remove_prefix(count);
        }
    }

    /// Waits for more bytes. False when there will be none, or none came in time.
    bool Read(int milliseconds)
    {
        for (;;) {
            char buffer[16384];
            size_t count = 0;
            CURLcode result;
            {
                const std::lock_guard guard(handleLock);
                result = curl_easy_recv(handle, buffer, sizeof buffer, &count);
            }
            unread.append(buffer, count);
            if (result != CURLE_AGAIN) return result == CURLE_OK && count > 0;
            pollfd ready{socket, POLLIN, 0};
            if (poll(&ready, 1, milliseconds) == 0) return false;
        }
    }

    void Run()
    {
        Log::Guard([this] {
            std::string message;
            do {
                while (isOpen && TakeFrame(message)) {}
            } while (isOpen && Read(-1));
        });
        isOpen = false;
    }

    bool TakeFrame(std::string& message)
    {
        const Frame frame = ReadFrame(unread);
        if (frame.size == 0) return false;
        if (frame.kind == Close) {
            isOpen = false;
            Write(MakeFrame(Close, frame.data));
        } else if (frame.kind == Ping) {
            Write(MakeFrame(Pong, frame.data));
        } else if (frame.kind <= Binary) {
            if (message.size() + frame.data.size() > LargestMessage) throw std::runtime_error("a message without an end");
            message += frame.data;
            if (frame.isLast) Log::Guard([&] { received(std::exchange(message, {})); });
        }
        unread.erase(0, frame.size);
        return true;
    }
};

WebSocket::WebSocket(const std::string& url, Received received) : line(std::make_shared<Line>(std::move(received)))
{
    line->Connect(url);
    thread = std::thread([line = line] { line->Run(); });
}

WebSocket::~WebSocket()
{
    if (line->isOpen.exchange(false)) Log::Guard([this] { line->Write(MakeFrame(Close, "")); });
    shutdown(line->socket, SHUT_RDWR);  // wakes the thread
    if (thread.get_id() == std::this_thread::get_id())
        thread.detach();
    else
        thread.join();
}

bool WebSocket::isOpen() const
{
    return line->isOpen;
}

void WebSocket::Send(std::string_view text)
{
    if (!line->isOpen) throw std::runtime_error("the web socket is closed");
    line->Write(MakeFrame(Text, text));
}

}
