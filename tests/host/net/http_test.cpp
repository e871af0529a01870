/*
 * Checks fetches, the blocking client and address parsing without a network. Tests script the
 * answers by address in a ScriptedTransport, then send requests that HttpTransport routes to it.
 * With the clock running on frames, time passes for a fetch as FrameLoop is stepped, so stalls and
 * timeouts are exact and quick. Transport and clock are global, and the fixture puts both back.
 */
#include "host/device/whole_file.h"
#include "host/net/http_client.h"
#include "host/net/http_fetch.h"
#include "host/net/scripted_transport.h"
#include "host/net/url.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "support/run_folder.h"

using namespace host;

namespace
{

struct HttpTest : testing::Test {
    const std::shared_ptr<ScriptedTransport> network = std::make_shared<ScriptedTransport>();

    HttpTest()
    {
        HttpTransport::Use(network);
        TimeSource::UseFrames(Clock::UnixEpoch);
    }
    ~HttpTest() override
    {
        HttpTransport::Use(nullptr);
        TimeSource::UseMachine();
    }

    static Held<HttpFetch> Fetch(std::string_view url, int timeoutMs = 0)
    {
        const Held<HttpFetch> fetch = Make<HttpFetch>(url);
        fetch->request.timeoutMs = timeoutMs;
        fetch->Send();
        return fetch;
    }
};

}

TEST_F(HttpTest, FetchEndsInAFrame)
{
    network->Set("http://a/list", {.body = "one", .frames = 1});
    network->Set("http://a/gone", {.status = 404, .body = "no"});
    // Never finishes by itself. One fetch of it ends by its timeout of 1000 ms, the other, which
    // has none, by Abort.
    network->Set("http://a/slow", {.stalls = true});
    const auto list = Fetch("http://a/list"), gone = Fetch("http://a/gone"), slow = Fetch("http://a/slow", 1000),
               nowhere = Fetch("http://b"), aborted = Fetch("http://a/slow");
    aborted->Abort();

    // The list is held back for one frame, so it is still open after the first step and done after
    // the second. The third brings the clock to 1.5 seconds, past the timeout of the slow one.
    FrameLoop::Step(0.5f);
    EXPECT_FALSE(list->isDone());
    FrameLoop::Step(0.5f);
    EXPECT_EQ(list->result, HttpFetch::Result::Success);
    EXPECT_EQ(list->data, "one");
    FrameLoop::Step(0.5f);

    using enum HttpFetch::Result;
    EXPECT_EQ(gone->result, ProtocolError);
    EXPECT_EQ(gone->responseCode, 404);
    // A timeout, an address without an answer and an abort all end as ConnectionError, while the
    // 404 above is a ProtocolError, since there the server did reply.
    for (const auto& fetch : {slow, nowhere, aborted}) {
        EXPECT_TRUE(fetch->isDone()) << fetch->request.url;
        EXPECT_EQ(fetch->result, ConnectionError) << fetch->request.url;
        EXPECT_FALSE(fetch->error.empty()) << fetch->request.url;
    }
}

TEST_F(HttpTest, WhatComesBeforeAFailureIsKept)
{
    network->Set("http://a/cut", {.body = "half", .error = "connection reset"});
    network->Set("http://a/stuck", {.body = "half", .stalls = true});
    // The query in the first address doesn't keep it from finding the answer set without one. The
    // second fetch times out after 1 of the 2 seconds below.
    const auto cut = Fetch("http://a/cut?p=1"), stuck = Fetch("http://a/stuck", 1000);
    for (int i = 0; i < 4; ++i) FrameLoop::Step(0.5f);
    for (const auto& fetch : {cut, stuck}) {
        EXPECT_EQ(fetch->result, HttpFetch::Result::ConnectionError);
        EXPECT_EQ(fetch->data, "half");
    }
}

TEST_F(HttpTest, FetchReadsFilesWithoutAFrame)
{
    const RunFolder run;
    ReplaceFile(run.path + "/version", "3");
    const auto file = Fetch(run.path + "/version"), missing = Fetch("file://" + run.path + "/none");
    // FinishNow completes both the plain path and the file address without a step, and neither
    // request reaches the transport.
    for (const auto& fetch : {file, missing}) fetch->FinishNow();
    EXPECT_EQ(file->data, "3");
    EXPECT_EQ(missing->result, HttpFetch::Result::ConnectionError);
    EXPECT_TRUE(network->requests().empty());
}

TEST_F(HttpTest, ClientBlocksAndThrows)
{
    // Held back for five frames, yet no test code steps any: Send has to wait for the answer by
    // itself.
    network->Set("http://a/up", {.body = "done", .frames = 5});
    network->Set("http://a/full", {.status = 507, .body = "no space"});
    network->Set("http://a/slow", {.stalls = true});

    HttpRequest request{.method = "POST", .url = "http://a/up", .body = "bytes", .timeoutMs = 100};
    request.SetHeader("key", "1");
    // Setting a name again replaces its value, so one header with "2" goes out.
    request.SetHeader("key", "2");
    EXPECT_EQ(HttpClient::Send(request).body, "done");
    EXPECT_EQ(network->requests()[0].headers.size(), 1u);
    EXPECT_EQ(network->requests()[0].headers[0].value, "2");

    request.url = "http://a/full";
    try {
        HttpClient::Send(request);
        ADD_FAILURE();
    } catch (const HttpError& error) {
        EXPECT_EQ(error.response.body, "no space");
    }
    // The request still carries its timeout of 100 ms, which is what ends this call.
    request.url = "http://a/slow";
    EXPECT_THROW(HttpClient::Send(request), HttpError);
}

TEST_F(HttpTest, ServersTellWhenAFileChanged)
{
    network->Set("http://a/new", {.headers = {{"last-modified", "Wed, 01 Jan 2020 00:00:01 GMT"}}});
    network->Set("http://a/odd", {.headers = {{"Last-Modified", "today"}}});
    const auto dated = Fetch("http://a/new"), odd = Fetch("http://a/odd");
    FrameLoop::RunFor(0.1f);
    // 1577836800 seconds after 1970 is the start of 2020, and the header says one second later. A
    // date that can't be read gives no value instead of an error.
    EXPECT_EQ(dated->LastModified(), Clock::UnixEpoch + 1577836801 * Clock::TicksPerSecond);
    EXPECT_EQ(odd->LastModified(), std::nullopt);
}

TEST_F(HttpTest, AddressesAreAbsolute)
{
    for (const char* good : {"http://a.com", "https://a.com:8080/b/c%20d?e=f&g#h", "tarn://open/shop?id=1"}) {
        EXPECT_TRUE(Url::IsWellFormed(good)) << good;
    }
    // Not well formed as they stand, but the constructor still takes them and finds the host. The
    // addresses in the next loop are beyond that and make it throw, the last one for a port above
    // 65535.
    for (const char* unescaped : {"http://a.com/b c", "http://a.com/图", "http://a.com/?a=\"b\"", "http://a.com/100%"}) {
        EXPECT_FALSE(Url::IsWellFormed(unescaped)) << unescaped;
        EXPECT_EQ(Url(unescaped).host, "a.com");
    }
    for (const char* bad : {"", "a.com/b", "/b", "http://", "http://a b/", "http://a.com:99999/"}) {
        EXPECT_FALSE(Url::IsWellFormed(bad)) << bad;
        EXPECT_THROW(Url{bad}, std::invalid_argument) << bad;
    }
    // The text keeps its capitals and only has the space escaped, while scheme is given in lower
    // case.
    EXPECT_EQ(Url("HTTPS://a.com/b c").text, "HTTPS://a.com/b%20c");
    EXPECT_EQ(Url("HTTPS://a.com/b c").scheme, "https");
}

TEST_F(HttpTest, AFolderIsServedInRanges)
{
    const RunFolder run;
    ReplaceFile(run.path + "/pack", "0123456789");
    network->Serve("http://a/files/", run.path);
    // Folds status and body, or the error's message, into one string to compare.
    const auto get = [](std::string_view file, std::string range) {
        HttpRequest request{.url = "http://a/files/" + std::string(file)};
        if (!range.empty()) request.SetHeader("Range", range);
        try {
            const HttpResponse response = HttpClient::Send(request);
            return std::to_string(response.status) + " " + response.body;
        } catch (const HttpError& error) {
            return std::string(error.what());
        }
    };
    EXPECT_EQ(get("pack?v=1", ""), "200 0123456789");
    EXPECT_EQ(get("pack", "bytes=7-"), "206 789");
    // Both ends of a range are included, so 2-3 is two bytes. Of the ten bytes the last is number
    // 9, and a range from 10 on can't be met.
    EXPECT_EQ(get("pack", "bytes=2-3"), "206 23");
    EXPECT_EQ(get("pack", "bytes=10-"), "status 416");
    // A name that climbs out of the served folder is answered like a missing file.
    EXPECT_EQ(get("../pack", ""), "status 404");
    // Several ranges come as parts between boundary lines, each with its own range and the full
    // size of 10.
    EXPECT_EQ(get("pack", "bytes=0-1,8-9"),
              "206 \r\n--PART\r\nContent-Type: application/octet-stream\r\nContent-Range: bytes 0-1/10\r\n\r\n01"
              "\r\n--PART\r\nContent-Type: application/octet-stream\r\nContent-Range: bytes 8-9/10\r\n\r\n89\r\n--PART--\r\n");
}

TEST_F(HttpTest, AnswersInMemoryAreBounded)
{
    // Five bytes against a limit of four, and then a stall: the refusal must come as the bytes
    // arrive, since this answer has no end to wait for.
    network->Set("http://a/endless", {.body = "12345", .stalls = true});
    EXPECT_THROW(HttpClient::Send({.url = "http://a/endless", .largestBody = 4}), HttpError);

    const Held<HttpFetch> fetch = Make<HttpFetch>("http://a/endless");
    fetch->request.largestBody = 4;
    fetch->Send();
    FrameLoop::RunFor(0.1f);
    EXPECT_EQ(fetch->error, "the answer is too large");
}
