#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

namespace host
{

/// A connection that somebody else has opened to a `TcpListener`.
class TcpConnection
{
public:
    TcpConnection(int socket, std::string peerAddress) : peerAddress(std::move(peerAddress)), socket(socket) {}
    ~TcpConnection();
    TcpConnection(const TcpConnection&) = delete;

    /// Called on the listener's thread with what has arrived, and with nothing when the other side has hung up.
    std::function<void(std::string_view)> received;

    const std::string peerAddress;  // IPv4, dotted
    int sendTimeout = -1;           // milliseconds that the other side may take nothing; -1 is for ever

    /// From any thread; blocks until all is on its way. False once it is closed or broken, and after the time-out.
    bool Send(std::string_view bytes);
    void Close();  // nothing more is received

private:
    friend class TcpListener;
    const int socket;
    std::atomic<bool> isClosed = false;
};

/// Lets others connect to a port of this device. Its end closes all their connections.
class TcpListener
{
public:
    using Accepted = std::function<void(const std::shared_ptr<TcpConnection>&)>;  // on a thread of its own

    /// At most `largestChunk` bytes are received at once. Port 0 is any free one; one that is taken throws `std::system_error`.
    TcpListener(int port, size_t largestChunk, Accepted accepted);
    ~TcpListener();  // waits for callbacks that run, unless it is one of them

    int port() const;

    static std::vector<std::string> LocalAddresses();  // IPv4

private:
    struct Loop;
    const std::shared_ptr<Loop> loop;
    std::thread thread;
};

}
