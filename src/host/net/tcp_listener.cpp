/*
 * Accepts IPv4 connections and reads from them on one thread, which sleeps in poll and runs the
 * callbacks itself. Other threads talk to it through atomic flags and by shutting sockets down,
 * which wakes the poll. The thread shares ownership of the Loop, so a callback may destroy the
 * listener while the loop is still running.
 */
#include "host/net/tcp_listener.h"

#include "host/device/log.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>
#include <system_error>

namespace host
{

static std::string Dotted(const sockaddr_in& address)
{
    char text[INET_ADDRSTRLEN];
    return inet_ntop(AF_INET, &address.sin_addr, text, sizeof text);
}

TcpConnection::~TcpConnection()
{
    // Closed only here, when the last holder lets go, so the system can't give the number to
    // another socket while someone still uses this one.
    close(socket);
}

bool TcpConnection::Send(std::string_view bytes)
{
    while (!bytes.empty() && !isClosed) {
        // Without MSG_NOSIGNAL, a peer that has gone would raise SIGPIPE. The call itself doesn't
        // block; waiting is left to poll, which has a limit.
        const ssize_t count = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL | MSG_DONTWAIT);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0 && errno == EAGAIN) {
            pollfd ready{socket, POLLOUT, 0};
            // The limit holds for each wait, not for the whole text. On false, a part may already
            // have been sent.
            if (poll(&ready, 1, sendTimeout) == 0) return false;
            continue;
        }
        if (count < 0) return false;  // the thread that receives finds out too
        bytes.remove_prefix(static_cast<size_t>(count));
    }
    return bytes.empty();
}

void TcpConnection::Close()
{
    // Set before the shutdown, so that the woken thread finds the flag and drops the connection.
    isClosed = true;
    shutdown(socket, SHUT_RDWR);  // wakes the listener's thread
}

/// Outlives the listener when that is ended from a callback.
struct TcpListener::Loop {
    const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const size_t largestChunk;
    const Accepted accepted;
    std::atomic<bool> isStopped = false;
    std::vector<std::shared_ptr<TcpConnection>> connections;  // of the thread

    Loop(int port, size_t largestChunk, Accepted accepted) : largestChunk(largestChunk), accepted(std::move(accepted))
    {
        constexpr int Backlog = 10, Yes = 1;
        // No address is named, so it listens on all interfaces. Port 0 lets the system choose one,
        // which port() can tell.
        sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(static_cast<uint16_t>(port))};
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &Yes, sizeof Yes);
        if (socket >= 0 && bind(socket, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 &&
            listen(socket, Backlog) == 0) {
            return;
        }
        // Kept because close may change errno. The destructor doesn't run when a constructor
        // throws, so the socket is closed here.
        const int error = errno;
        close(socket);
        throw std::system_error(error, std::generic_category(), "port " + std::to_string(port));
    }
    ~Loop() { close(socket); }

    void Run()
    {
        std::string buffer(largestChunk, '\0');
        std::vector<pollfd> ready;
        while (!isStopped) {
            // Done before the poll list is built, so that entry i belongs to connection i - 1;
            // entry 0 is the listening socket.
            std::erase_if(connections, [](const auto& connection) { return connection->isClosed.load(); });
            ready.assign(1, {socket, POLLIN, 0});
            for (const auto& connection : connections) ready.push_back({connection->socket, POLLIN, 0});
            if (poll(ready.data(), ready.size(), -1) < 0) continue;
            // isStopped is read again after each callback, because that may have ended the
            // listener.
            for (size_t i = 1; i < ready.size() && !isStopped; ++i) {
                if (ready[i].revents) Receive(*connections[i - 1], buffer);
            }
            if (ready[0].revents && !isStopped) Accept();
        }
        for (const auto& connection : connections) connection->Close();
    }

    void Accept()
    {
        sockaddr_in peer{};
        socklen_t size = sizeof peer;
        const int accepting = accept4(socket, reinterpret_cast<sockaddr*>(&peer), &size, SOCK_CLOEXEC);
        if (accepting < 0) return;
        const auto connection = std::make_shared<TcpConnection>(accepting, Dotted(peer));
        connections.push_back(connection);
        // Reading happens on this same thread, so a `received` that the callback sets is in place
        // before the first bytes are read.
        Log::Guard([&] { accepted(connection); });
    }

    static void Receive(TcpConnection& connection, std::string& buffer)
    {
        // A callback earlier in the same pass may have closed it.
        if (connection.isClosed) return;
        const ssize_t count = recv(connection.socket, buffer.data(), buffer.size(), 0);
        if (count < 0 && errno == EINTR) return;
        // 0 means that the peer has finished, less than 0 that the connection failed. Either way
        // the callback gets an empty text as the sign of the end.
        if (count <= 0) connection.Close();
        if (!connection.received) return;
        Log::Guard([&] { connection.received({buffer.data(), static_cast<size_t>(std::max<ssize_t>(count, 0))}); });
    }
};

// The Loop is built first; if the port can't be had, it throws and no thread starts.
TcpListener::TcpListener(int port, size_t largestChunk, Accepted accepted)
    : loop(std::make_shared<Loop>(port, largestChunk, std::move(accepted))), thread([loop = loop] { loop->Run(); })
{}

TcpListener::~TcpListener()
{
    loop->isStopped = true;
    shutdown(loop->socket, SHUT_RDWR);  // wakes the thread
    // When a callback destroys the listener, this is its own thread, which can't join itself.
    // Detached, it returns to Run, sees the flag and ends.
    if (thread.get_id() == std::this_thread::get_id())
        thread.detach();
    else
        thread.join();
}

int TcpListener::port() const
{
    sockaddr_in address{};
    socklen_t size = sizeof address;
    getsockname(loop->socket, reinterpret_cast<sockaddr*>(&address), &size);
    return ntohs(address.sin_port);
}

std::vector<std::string> TcpListener::LocalAddresses()
{
    std::vector<std::string> addresses;
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return addresses;
    for (const ifaddrs* each = first; each; each = each->ifa_next) {
        // An interface can have no address at all, and other families wouldn't fit the cast below.
        if (!each->ifa_addr || each->ifa_addr->sa_family != AF_INET) continue;
        addresses.push_back(Dotted(*reinterpret_cast<const sockaddr_in*>(each->ifa_addr)));
    }
    freeifaddrs(first);
    return addresses;
}

}
