#pragma once

#include "host/net/http_transport.h"

#include <map>
#include <mutex>

namespace host
{

template <class T>
class TypeBuilder;

/// A network that answers as it was told and records what it was asked. Unknown addresses can't be reached.
class ScriptedTransport : public HttpTransport
{
public:
    struct Answer {
        int status = 200;
        std::string body;
        std::vector<HttpHeader> headers;
        std::string error;    // why the connection fails, after the body if there is one
        int frames = 0;       // that it takes beyond the next one; a blocking request gets it at once
        bool stalls = false;  // no answer comes, or no end after the body
    };

    /// An address without a query stands for all queries that have no answer of their own.
    void Set(std::string_view url, Answer answer);
    /// Addresses that begin with `url` are files of a folder, whole or in one or more ranges of bytes.
    void Serve(std::string_view url, std::string_view folder);
    std::vector<HttpRequest> requests() const;  // in the order of their start

    std::unique_ptr<HttpTransfer> Start(const HttpRequest& request) override;

    /// Scripts get `Serve` for the network in use. It returns false when that is the real one.
    static void Describe(TypeBuilder<ScriptedTransport>& t);

private:
    Answer AnswerFor(const HttpRequest& request) const;

    mutable std::mutex lock;
    std::map<std::string, Answer, std::less<>> answers;
    std::map<std::string, std::string, std::less<>> folders;
    std::vector<HttpRequest> requests_;
};

}
