/*
 * Collects the bytes of each connection until a request is whole, passes it to the answer function
 * and sends back the text that this returns. The buffer lives in the connection's own callback, so
 * requests on different connections don't mix.
 */
#pragma once

#include "host/net/tcp_listener.h"

#include <mutex>

/// An HTTP server on this machine. It answers each request, head and body, with what `answer` makes of it.
class LocalServer
{
public:
    using Answer = std::function<std::string(const std::string& request)>;
    explicit LocalServer(Answer answer)
        : answer(std::move(answer)), listener(0, 65536, [this](const auto& connection) { Serve(connection); })
    {}

    std::string Url(std::string_view path) const
    {
        return "http://127.0.0.1:" + std::to_string(listener.port()) + std::string(path);
    }

    // Each line in `headers` must end with its own \r\n, since only the blank line is added after
    // them. They may be empty.
    static std::string Reply(std::string_view status, std::string_view headers, std::string_view body)
    {
        return "HTTP/1.1 " + std::string(status) + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" +
               std::string(headers) + "\r\n" + std::string(body);
    }

private:
    void Serve(const std::shared_ptr<host::TcpConnection>& connection)
    {
        // The callback is stored in the connection, so a shared pointer in it would keep the
        // connection alive for good.
        connection->received = [this, connection = connection.get(), request = std::string()](std::string_view bytes) mutable {
            request += bytes;
            const size_t end = request.find("\r\n\r\n");
            if (end == std::string::npos) return;
            const size_t length = request.find("Content-Length: ");
            // 16 is the length of "Content-Length: ". A header that isn't found gives npos, which
            // is not below `end`, so the body counts as empty.
            const size_t body = length < end ? std::stoul(request.substr(length + 16, 20)) : 0;
            if (request.size() < end + 4 + body) return;
            connection->Send(answer(std::exchange(request, {})));
        };
    }

    // Declared before the listener, so that it is there before the first connection and until the
    // listener is gone.
    const Answer answer;
    host::TcpListener listener;
};
