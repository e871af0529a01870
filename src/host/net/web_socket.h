#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <thread>

namespace host
{

/// A connection to a server that carries texts both ways.
class WebSocket
{
public:
    using Received = std::function<void(const std::string& text)>;  // on a thread of its own

    /// Blocks until both sides agree. Throws `std::runtime_error` when they don't.
    WebSocket(const std::string& url, Received received);  // ws or wss
    ~WebSocket();                                          // closes it, and waits for a callback that runs, unless it is this one

    bool isOpen() const;
    void Send(std::string_view text);  // from any thread; throws `std::runtime_error` when it isn't open any more

private:
    struct Line;
    const std::shared_ptr<Line> line;
    std::thread thread;
};

}
