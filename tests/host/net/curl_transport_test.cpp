/*
 * Runs the curl transport against small servers in the same process, from plain requests to
 * aborted and very large ones. The fixture installs the transport globally and removes it
 * afterwards. A server is a function from the request's text to the raw reply, so a test can look
 * at the bytes sent or break the answer on purpose. HttpClient::Send blocks, HttpClient::Start
 * reports through a callback on a worker thread, and HttpFetch gets on as FrameLoop is stepped.
 */
#include "host/net/curl_transport.h"
#include "host/net/http_client.h"
#include "host/net/http_fetch.h"
#include "host/scene/frame_loop.h"
#include "support/local_server.h"

#include <gtest/gtest.h>
#include <chrono>
#include <condition_variable>

using namespace host;

namespace
{

struct CurlTransportTest : testing::Test {
    CurlTransportTest() { HttpTransport::Use(std::make_shared<CurlTransport>()); }
    ~CurlTransportTest() override { HttpTransport::Use(nullptr); }

    // Gives "" on success and otherwise the message, a bar and the body that came with the error.
    // A failure without a body therefore ends in the bar.
    static std::string FailureOf(const HttpRequest& request)
    {
        try {
            HttpClient::Send(request);
            return "";
        } catch (const HttpError& error) {
            return std::string(error.what()) + "|" + error.response.body;
        }
    }
};

std::string FirstLine(const std::string& request)
{
    return request.substr(0, request.find("\r\n"));
}

}

TEST_F(CurlTransportTest, SendsWhatItIsGivenAndNothingElse)
{
    // Sends the request back as the body, so the checks below read what really went over the wire.
    const LocalServer server(
        [](const std::string& request) { return LocalServer::Reply("200 OK", "Last-Modified: now\r\n", request); });

    // The length is given because the body holds a zero byte, where a plain literal would end.
    HttpRequest request{.method = "POST", .url = server.Url("/a?b=x y"), .body = std::string("a\0b", 3)};
    request.SetHeader("Authorization", "token");
    request.SetHeader("X-Empty", "");
    const HttpResponse response = HttpClient::Send(request);
    EXPECT_EQ(response.status, 200);
    EXPECT_EQ(FirstLine(response.body), "POST /a?b=x%20y HTTP/1.1");
    EXPECT_TRUE(response.body.ends_with(std::string("\r\n\r\na\0b", 7)));
    EXPECT_NE(response.body.find("Authorization: token\r\n"), std::string::npos);
    // Curl takes a header with nothing after the colon as an order to leave it out, so an empty
    // value needs its own treatment to be sent.
    EXPECT_NE(response.body.find("X-Empty:\r\n"), std::string::npos);
    // Curl adds a form content type to posts of its own accord; it must be held back.
    EXPECT_EQ(response.body.find("Content-Type"), std::string::npos);

    // The environment belongs to the whole process, so the variable has to be unset before the
    // next request.
    setenv("http_proxy", "http://127.0.0.1:1", 1);  // where nobody listens
    EXPECT_NE(FailureOf({.url = server.Url("/c")}), "");
    EXPECT_EQ(FailureOf({.url = server.Url("/c"), .usesProxy = false}), "");
    unsetenv("http_proxy");

    EXPECT_EQ(FirstLine(HttpClient::Send({.method = "DELETE", .url = server.Url("/c")}).body), "DELETE /c HTTP/1.1");
    // The length comes from the header although no body follows, and header names are found
    // whatever their case.
    const auto head = Make<HttpFetch>(server.Url("/c"));
    head->request.method = "HEAD";
    head->Send();
    while (!head->isDone()) FrameLoop::Step(0.01f);
    EXPECT_EQ(head->ResponseHeader("last-modified"), "now");
    EXPECT_EQ(head->data, "");
    EXPECT_GT(head->contentLength, 0);

    // A line break in a value would start a header of its own, so the request must fail.
    request.SetHeader("X-Empty", "a\r\nX-Forged: 1");
    EXPECT_NE(FailureOf(request), "");
}

TEST_F(CurlTransportTest, FollowsRedirectionsUpToALimit)
{
    const LocalServer server([](const std::string& request) {
        // The number behind "/step", or 0 without one. Step 3 leads to step 2, step 1 and then to
        // the end, which is three redirections.
        const int step = request.find("/step") == std::string::npos ? 0 : std::stoi(request.substr(request.find("/step") + 5));
        if (step == 0) return LocalServer::Reply("200 OK", "", request);
        return LocalServer::Reply("302 Found", "Location: /" + (step > 1 ? "step" + std::to_string(step - 1) : "end") + "\r\n",
                                  "moved");
    });
    // Exactly as many redirections as allowed, and the POST arrives as a GET, as is usual after a
    // 302. Starting from step 4 would take one more and fails.
    EXPECT_EQ(FirstLine(HttpClient::Send({.method = "POST", .url = server.Url("/step3"), .body = "x", .redirectLimit = 3}).body),
              "GET /end HTTP/1.1");
    EXPECT_NE(FailureOf({.url = server.Url("/step4"), .redirectLimit = 3}), "");
    // With a limit of 0 the redirection itself is the answer and no error.
    const HttpResponse unfollowed = HttpClient::Send({.url = server.Url("/step1"), .redirectLimit = 0});
    EXPECT_EQ(unfollowed.status, 302);
    EXPECT_EQ(unfollowed.body, "moved");
}

TEST_F(CurlTransportTest, TellsWhyThereIsNoAnswer)
{
    const LocalServer server([](const std::string& request) {
        if (request.starts_with("GET /gone")) return LocalServer::Reply("404 Not Found", "", "no such file");
        // Promises 9 bytes and delivers 4, so the answer never becomes complete.
        if (request.starts_with("GET /half")) return std::string("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf");
        return std::string();
    });
    EXPECT_EQ(FailureOf({.url = server.Url("/gone")}), "status 404|no such file");
    for (const std::string& url :
         {server.Url("/slow"), server.Url("/half"), std::string("http://127.0.0.1:1/"), std::string("file:///etc/passwd")}) {
        // In turn no reply, half a reply, a closed port and a scheme other than http. Each needs a
        // message, and none hands over a body, not even the half one.
        const std::string failure = FailureOf({.url = url, .timeoutMs = 200});
        EXPECT_GT(failure.size(), 1u) << url;
        EXPECT_EQ(failure.back(), '|') << url;
    }
}

TEST_F(CurlTransportTest, StartedCallsReportOnAWorkerAndCanBeAborted)
{
    const std::string large(3 << 20, 'x');
    const LocalServer server([&](const std::string& request) {
        if (request.starts_with("POST /half")) return std::string("HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf");
        return request.starts_with("POST /up") ? LocalServer::Reply("200 OK", "", large) : std::string();
    });
    std::mutex lock;
    std::condition_variable changed;
    std::map<std::string, std::string> results;
    // Without a timeout the call uploads 3 MiB, with one it sends an empty body. The callback
    // keeps its own copy of the name because it runs after this function has returned.
    const auto start = [&](std::string name, int timeout = 0) {
        return HttpClient::Start(
            {.method = "POST", .url = server.Url("/" + name), .body = timeout ? "" : large, .timeoutMs = timeout},
            [&, name](const HttpResponse& response, const HttpError* error) {
                const std::lock_guard guard(lock);
                results[name] = !error ? std::to_string(response.body.size()) : error->timedOut ? "late" : error->what();
                changed.notify_all();
            });
    };
    const auto up = start("up"), never = start("never"), half = start("half", 2000), silent = start("silent", 2000);
    never->Abort();
    std::unique_lock guard(lock);
    // The three are up, never and silent; half is still open, though its two seconds began before
    // those of silent.
    ASSERT_TRUE(changed.wait_for(guard, std::chrono::seconds(30), [&] { return results.size() == 3; }));
    // Called with the lock held, so the callback has to come from another thread. Run within
    // Abort, it would wait for this lock forever.
    half->Abort();  // it has begun to answer, and may take its time
    ASSERT_TRUE(changed.wait_for(guard, std::chrono::seconds(30), [&] { return results.size() == 4; }));
    EXPECT_EQ(results["silent"], "late");
    EXPECT_EQ(results["half"], "Aborted.");
    EXPECT_EQ(results["up"], std::to_string(large.size()));
    EXPECT_EQ(up->uploaded(), 100);
    EXPECT_EQ(up->downloaded(), 100);
    EXPECT_EQ(results["never"], "Aborted.");
}

TEST_F(CurlTransportTest, AFetchHandsOverALargeFileInChunks)
{
    std::string large(20 << 20, '\0');  // more than may wait unread
    // Marks the start of each 4096 byte block with its number, so lost or swapped chunks show. The
    // number wraps after 256 blocks, that is after 1 MiB.
    for (size_t i = 0; i < large.size(); i += 4096) large[i] = static_cast<char>(i >> 12);
    const LocalServer server([&](const std::string&) { return LocalServer::Reply("200 OK", "", large); });

    struct Collector : DownloadHandler {
        explicit Collector(HttpFetch* fetch) : DownloadHandler(102400), fetch(fetch) {}
        bool ReceiveData(std::string_view chunk) override
        {
            EXPECT_LE(chunk.size(), largestChunk);
            body += chunk;
            // False breaks off the transfer. With a limit of 1 the first chunk is already too
            // much, and the fetch ends with DataProcessingError.
            return body.size() < limit;
        }
        void CompleteContent() override
        {
            isComplete = true;
            // The result is already set here, but the fetch counts as done only after the handler
            // has finished.
            EXPECT_FALSE(fetch->isDone());
            EXPECT_EQ(fetch->result, HttpFetch::Result::Success);
        }
        HttpFetch* fetch;
        std::string body;
        size_t limit = SIZE_MAX;
        bool isComplete = false;
    };
    const auto whole = Make<HttpFetch>(server.Url("/")), refused = Make<HttpFetch>(server.Url("/"));
    const auto taker = Make<Collector>(whole.Get()), refuser = Make<Collector>(refused.Get());
    refuser->limit = 1;
    whole->handler = taker;
    refused->handler = refuser;
    whole->Send();
    refused->Send();
    // Curl works in real time whatever the frames say, so the loop sleeps between steps and gives
    // up after a minute.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while ((!whole->isDone() || !refused->isDone()) && std::chrono::steady_clock::now() < end) {
        FrameLoop::Step(0.01f);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(taker->isComplete);
    // Compared as a truth value, because EXPECT_EQ would print both 20 MiB strings on failure.
    EXPECT_TRUE(taker->body == large);
    EXPECT_EQ(refused->result, HttpFetch::Result::DataProcessingError);
    EXPECT_FALSE(refuser->isComplete);
}
