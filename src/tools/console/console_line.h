#pragma once

#include "core/names.h"
#include "tools/console/address_ranges.h"

#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

namespace Draxen::Manager
{

/// The debug console's port, which stays the same while it is on, and its one developer. The listener's thread only queues what
/// arrives; everything public is for the main thread, and holds the lock no longer than the call.
class ConsoleLine
{
public:
    static constexpr size_t BUFF_SIZE = 10240;

    /// It takes the first free port from `firstPort` on, and lets in `allowedPeers` besides the device itself.
    ConsoleLine(int firstPort, AddressRanges allowedPeers);
    ~ConsoleLine();

    int port() const;  // 0 when none was free
    void Send(std::string_view bytes);

    bool TakeConnected();  // true once for each developer who has connected
    std::optional<std::string> TakeMessage() { return TakeFirst(messages); }
    std::optional<std::string> TakePatch() { return TakeFirst(patches); }
    void DropMessages();

private:
    bool Admits(const std::string& address) const;
    void OnAccepted(const std::shared_ptr<TcpConnection>& connection);
    void OnReceived(const TcpConnection* from, std::string_view bytes);
    std::optional<std::string> TakeFirst(std::deque<std::string>& list);
    void HangUp(const char* why = nullptr);  // under the lock

    const AddressRanges allowedPeers;

    std::mutex lock;
    std::shared_ptr<TcpConnection> developer;
    bool isRead = false;  // a connection that has sent a patch is read no further
    int connections = 0;  // that the scripts haven't heard of
    std::deque<std::string> messages, patches;

    std::unique_ptr<TcpListener> listener;  // last, so that its thread ends first
};

}
