/*
 * Checks which servers CurlTransport accepts by their certificates. Read installs a transport for
 * the given authorities, asks once and gives back the body or "refused", then takes the transport
 * out again, as it is global.
 */
#include "host/device/whole_file.h"
#include "host/net/curl_transport.h"
#include "host/net/http_client.h"
#include "support/run_folder.h"
#include "support/self_signed_server.h"

using namespace host;

namespace
{

/// What a client reads that trusts the authorities of a file, or those of the system.
std::string Read(const std::string& url, const std::string& authoritiesFile)
{
    HttpTransport::Use(std::make_shared<CurlTransport>(authoritiesFile));
    std::string result;
    try {
        result = HttpClient::Send({.url = url, .timeoutMs = 10000}).body;
    } catch (const HttpError& error) {
        result = "refused";
        EXPECT_NE(std::string(error.what()).find("certificate"), std::string::npos) << error.what();
    }
    HttpTransport::Use(nullptr);
    return result;
}

}

TEST(CertificatesTest, OnlyTrustedServersOfThatNameAreAsked)
{
    const RunFolder run;
    const SelfSignedServer server("IP:127.0.0.1"), other("IP:127.0.0.2");
    server.WriteCertificate(run.path + "/server.pem");
    other.WriteCertificate(run.path + "/other.pem");
    EXPECT_EQ(Read(server.url(), run.path + "/server.pem"), "secret");
    EXPECT_EQ(Read(server.url(), ""), "refused");
    EXPECT_EQ(Read(other.url(), run.path + "/other.pem"), "refused");
}
