#include "tools/console/console_line.h"

#include "core/game_log.h"
#include "host/device/log.h"
#include "host/net/tcp_listener.h"
#include "update/inject_fix_telnet.h"

#include <system_error>

namespace Draxen::Manager
{

namespace
{

constexpr std::string_view Banner = "QZ31 debug socket\r\n>";
constexpr int LastPort = 65535;
constexpr int SendTimeout = 5000;     // milliseconds
constexpr size_t MostWaiting = 4096;  // messages; the scripts get one in a frame

/// Any web page may have the browser send Lua to this port, but never at the beginning: that is the line of a request, with any
/// word before its path, or the binary greeting of a cipher or a call.
bool IsOfBrowser(std::string_view message)
{
    constexpr std::string_view BeginText("\0\t\n\r\x1b", 5);
    if (static_cast<unsigned char>(message[0]) < ' ' && BeginText.find(message[0]) == BeginText.npos) return true;
    const size_t end = message.find_first_of("\r\n"), path = message.find(' ') + 1;
    if (end != message.npos) return message.substr(0, end).ends_with(" HTTP/1.1");
    return path > 1 && message.substr(path).starts_with('/') && !message.substr(path).starts_with("/ ");  // the line goes on
}

}

ConsoleLine::ConsoleLine(int firstPort, AddressRanges allowedPeers) : allowedPeers(std::move(allowedPeers))
{
    for (int candidate = firstPort; !listener && candidate <= LastPort; ++candidate) {
        try {
            listener = std::make_unique<TcpListener>(candidate, BUFF_SIZE + 1, [this](const auto& peer) { OnAccepted(peer); });
        } catch (const std::system_error&) {}  // it is taken
    }
    if (!listener) GameLog::Error("SocketManager: no port from {0} to {1} is free", firstPort, LastPort);
}

ConsoleLine::~ConsoleLine() = default;

int ConsoleLine::port() const
{
    return listener ? listener->port() : 0;
}

bool ConsoleLine::Admits(const std::string& address) const
{
    const std::vector<std::string> own = TcpListener::LocalAddresses();
    return address == "127.0.0.1" || std::ranges::find(own, address) != own.end() || allowedPeers.Contains(address);
}

void ConsoleLine::OnAccepted(const std::shared_ptr<TcpConnection>& connection)
{
    if (!Admits(connection->peerAddress)) {
        Log::WriteOnMainThread(LogType::Error, "SocketManager: refused a connection from " + connection->peerAddress);
        return connection->Close();
    }
    connection->sendTimeout = SendTimeout;
    connection->received = [this, from = connection.get()](std::string_view bytes) { OnReceived(from, bytes); };

    const std::lock_guard guard(lock);
    if (developer) developer->Close();
    developer = connection;
    isRead = true;
    ++connections;
    connection->Send(Banner);  // under the lock, so that nothing overtakes it
}

void ConsoleLine::OnReceived(const TcpConnection* from, std::string_view bytes)
{
    const std::lock_guard guard(lock);
    if (from != developer.get() || !isRead) return;
    if (bytes.empty()) return HangUp();
    if (messages.size() + patches.size() >= MostWaiting) return HangUp("sends more than the scripts can take");
    const bool isPatch = Update::InjectFixTelnet::CheckPatch(bytes);
    if (!isPatch && IsOfBrowser(bytes)) return HangUp("is a web browser");
    if (bytes.size() > BUFF_SIZE) return HangUp("sends a longer message than there may be");  // its rest would count as another
    if (isPatch) {
        patches.emplace_back(bytes);
        isRead = false;
    } else {
        messages.emplace_back(bytes);
    }
}

void ConsoleLine::HangUp(const char* why)
{
    if (why) {
        Log::WriteOnMainThread(LogType::Error, std::string("SocketManager: dropped a peer that ") + why);
        messages.clear();  // the next developer would get their answers
    }
    std::exchange(developer, nullptr)->Close();
}

void ConsoleLine::Send(std::string_view bytes)
{
    std::unique_lock guard(lock);
    const std::shared_ptr<TcpConnection> receiver = developer;
    guard.unlock();
    if (!receiver || receiver->Send(bytes)) return;
    guard.lock();
    if (receiver == developer) HangUp();
}

bool ConsoleLine::TakeConnected()
{
    const std::lock_guard guard(lock);
    if (connections == 0) return false;
    --connections;
    return true;
}

std::optional<std::string> ConsoleLine::TakeFirst(std::deque<std::string>& list)
{
    const std::lock_guard guard(lock);
    if (list.empty()) return std::nullopt;
    std::string first = std::move(list.front());
    list.pop_front();
    return first;
}

void ConsoleLine::DropMessages()
{
    const std::lock_guard guard(lock);
    messages.clear();
}

}
