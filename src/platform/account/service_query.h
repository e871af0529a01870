#pragma once

#include "core/names.h"
#include "host/net/http_transport.h"
#include "host/scene/routine.h"

#include <functional>

namespace Draxen::Manager
{

/// One GET request to a service of the login screen, with its retries and its log lines.
struct ServiceQuery {
    static constexpr int TimeOut = 5;  // seconds in which nothing arrives

    struct Complaint {
        const char* pattern = "";
        bool isForDevelopers = false;
    };

    std::string url;
    bool defeatsCaches = false;  // each attempt adds the time to the address
    std::vector<HttpHeader> headers;
    int attempts = 1;
    std::function<void(const std::string& text)> read;  // a `JsonError` from it fails the attempt

    const char* urlLabel = "";  // stands before the address in the debug log
    std::string secret;         // a "name=value" of the address whose value no log line shows
    Complaint failed;           // {0} the request's error, {1} the address
    Complaint unreadable;       // {0} the address, {1} the request's error, {2} the reader's
};

inline constexpr char RequestFailed[] = "loader.state is {0}\n 请求失败，url:{1}\n";

/// Ends when an answer has been read or the attempts are used up.
Routine Ask(ServiceQuery query);

/// Keeps an id from ending its parameter or the whole query. The services take all other characters as they stand.
std::string EscapeId(std::string_view id);

}
