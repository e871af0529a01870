#pragma once

#include "host/net/http_transport.h"

namespace host
{

class CurlEngine;

/// The real network. One thread moves all transfers.
class CurlTransport : public HttpTransport
{
public:
    /// Servers prove themselves by certificates of the system's authorities, or of those in a PEM file.
    explicit CurlTransport(std::string authoritiesFile = {});
    ~CurlTransport() override;  // transfers that are under way fail

    std::unique_ptr<HttpTransfer> Start(const HttpRequest& request) override;

private:
    const std::shared_ptr<CurlEngine> engine;
};

}
