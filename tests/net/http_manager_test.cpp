/*
 * Drives the HTTP manager through C++ and Lua calls and checks results, errors, ids and the number
 * of requests that really went out. Some tests use the scripted network installed by the fixture;
 * others replace it with curl and talk to a server on this machine. A request's result lands in an
 * optional through Into, and Settle plays frames until no task is left, so results are read after
 * it. The last test mixes sending, breaking, expiry and a restart at random and checks that each
 * request ends once.
 */
#include "app/const/game_config.h"
#include "app/coroutine_manager.h"
#include "app/game_manager.h"
#include "core/guarded.h"
#include "core/text.h"
#include "host/device/whole_file.h"
#include "host/net/curl_transport.h"
#include "host/object/no_case.h"
#include "host/scene/time.h"
#include "net/http_helper.h"
#include "net_test.h"
#include "support/local_server.h"
#include "support/random_seed.h"
#include "support/self_signed_server.h"

#include <atomic>
#include <deque>

using namespace Draxen;

namespace
{

// Chooses the way taken by requests that are sent afterwards without the sync flag, so it has to
// be called before sending.
void UseEngineRequests(bool on)
{
    constexpr int key = GameConfig::CONFIG_ENABLE_HTTP_MANAGER_USE_ENGINE_WEB_REQUEST;
    AppFacade::gameManager->GetGameConfig(key);
    AppFacade::gameManager->UpdateGameConfig(key, on);
}

}

TEST_ALONE(NetTest, EachKindOfRequestFailsInItsOwnWay)
{
    // Replaces the scripted network from SetUp, so that real sockets, time limits and broken
    // replies are tested.
    HttpTransport::Use(std::make_shared<CurlTransport>());
    // Atomic, because the server's handler need not run on the thread that reads the count.
    std::atomic<int> seen = 0;
    const LocalServer server([&](const std::string& request) -> std::string {
        ++seen;
        // Takes the three characters after the first slash: "POST /200/late?token=secret" gives
        // "200".
        const std::string path = request.substr(request.find('/') + 1, 3);
        // Only the first request for this path gets nonsense, so a second attempt succeeds. The
        // count has already been raised, hence the comparison with 1.
        const bool isLate = seen == 1 && request.find("/200/late") != request.npos;
        if (path == "bad" || isLate) return "nonsense\r\n\r\n";
        return path == "nap" ? "" : LocalServer::Reply(path + " Status", path == "303" ? "Location: /bad\r\n" : "", "body");
    });
    enum Kind { Sync, Async, Engine };
    // One row holds a request and its expected outcome. The last number counts attempts: a sync
    // request is repeated after a 404, a broken reply or silence but not after a 201, an async one
    // only after silence, and an engine one not at all. The async 303 counts two because the
    // redirection to /bad is followed. The server sends "Status" as its reason, so "Created" and
    // "NotFound" must come from the code number.
    const struct {
        Kind kind;
        const char* path;
        bool isSuccess;
        int status;
        const char *json, *error;  // null: any error
        int requests;
    } cases[] = {
        {Sync, "/200", true, 200, "body", "", 1},        {Async, "/200", true, 200, "body", "", 1},
        {Engine, "/200", true, 200, "body", "", 1},      {Sync, "/201", false, 201, "body", "Created", 1},
        {Async, "/201", false, 201, "", "Created", 1},   {Engine, "/201", true, 201, "body", "", 1},
        {Sync, "/404", false, 404, "", "status 404", 2}, {Async, "/404", false, 404, "", "NotFound", 1},
        {Engine, "/404", false, 404, "", nullptr, 1},    {Sync, "/bad", false, 0, "", nullptr, 2},
        {Async, "/bad", false, 0, "", nullptr, 1},       {Engine, "/bad", false, 0, "", nullptr, 1},
        {Sync, "/nap", false, 0, "", nullptr, 2},        {Async, "/nap", false, 0, "", "The request was canceled.", 2},
        {Engine, "/nap", false, 0, "", "timed out", 1},  {Sync, "/200/late", true, 200, "body", "", 2},
        {Async, "/303", false, 0, "", nullptr, 2},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(Format("{0} {1}", static_cast<int>(c.kind), c.path));
        UseEngineRequests(c.kind == Engine);
        seen = 0;
        std::optional<Result> result;
        const int timeout = c.kind == Engine ? 60 : 500;
        // The token in the query is there for the log check at the end: warnings about failures
        // must not repeat it.
        const int id =
            http().SendPostRequest(server.Url(c.path) + "?token=secret", "x", Into(result), c.kind == Sync, false, timeout);
        Settle();
        // A failed assertion inside Settle only leaves Settle, so the result is checked again
        // before it is used.
        ASSERT_TRUE(result);
        EXPECT_EQ(result->taskId, id);
        EXPECT_EQ(result->isSuccess, c.isSuccess);
        EXPECT_EQ(result->httpStatusCode, c.status);
        EXPECT_EQ(result->json.value_or(""), c.json);
        if (c.error)
            EXPECT_EQ(result->errorMessage.value_or(""), c.error);
        else
            EXPECT_NE(result->errorMessage.value_or(""), "");
        EXPECT_EQ(seen, c.requests);
    }
    EXPECT_GT(log.Count(LogType::Warning, "HTTP EXCEPTION"), 0);
    EXPECT_EQ(log.Count(LogType::Warning, "secret"), 0);
}

TEST_ALONE(NetTest, UploadsArriveWholeAndOnlyAtTrustedServers)
{
    HttpTransport::Use(std::make_shared<CurlTransport>());
    // Sends the whole request back as the reply's body, so the result shows what the server
    // received.
    const LocalServer echo([](const std::string& request) { return LocalServer::Reply("200 OK", "", request); });
    for (const std::string token : {"first", "second"}) {
        // The explicit length 4 keeps the zero byte, which would otherwise end the literal. Zero,
        // 0xff and a line break must all survive the upload.
        const std::string bytes = token + std::string("\0\xff\r\n", 4);
        std::optional<Result> result;
        http().AsyncUploadDate(echo.Url("/"), token, bytes, Into(result));
        Settle();
        // The blank line ends the headers, so this proves that the body is exactly these bytes,
        // with nothing before or after them.
        EXPECT_TRUE(result->json->ends_with("\r\n\r\n" + bytes));
        // The second round would find the first token here if the header were kept between
        // uploads.
        EXPECT_NE(result->json->find("Authorization: " + token + "\r\n"), std::string::npos);
    }

    const SelfSignedServer stranger("IP:127.0.0.1");
    std::optional<Result> result;
    http().AsyncDownloadData(stranger.url(), Into(result));
    Settle();
    EXPECT_FALSE(result->isSuccess);
    EXPECT_NE(result->errorMessage->find("certificate"), std::string::npos);
}

TEST_ALONE(NetTest, ScriptsSendParametersAndHeaders)
{
    network->Set("http://a.example/", {.body = "hello"});
    // The second callback raises an error on purpose; it is taken from the log below, and the
    // requests after it must still work.
    Run(R"(http = Draxen.AppFacade.httpManager
           first = http:SendGetRequest("http://a.example/", {b = "x"}, function(r) kept, text = r, r.json end, true)
           second = http:SendPostRequestWithHeaders("http://a.example/", {Key = "v"}, "{}", function() error("mine") end, true))");
    Settle();
    Run(R"(http:SendPostRequestWithHeaders("http://a.example/", {["content-type"] = "text/xml"}, "<a/>", nil, true))");
    Settle();
    std::string types;
    const HttpRequest sent = network->requests().back();
    // Joins the values of all headers of this name in any case. A default added beside the
    // script's own lowercase header would make the text longer.
    for (const auto& [name, value] : sent.headers) types += NoCase::Equal(name, "Content-Type") ? value : "";
    EXPECT_EQ(types, "text/xml");
    Run(R"(http:SendGetRequestWithHeaders("http://a.example/", {Key = "w"}, nil, true)
           http:SendPostParamsRequest("http://a.example/", {c = "y"}, nil, true))");
    Settle();
    log.Take("mine");
    // The text copied during the callback stays, but the result object itself is emptied
    // afterwards, so a script must copy what it wants to keep.
    EXPECT_TRUE(Lua<bool>("first == 100 and second == 101 and text == 'hello' and kept.json == '' and kept.url == nil"));
    const auto requests = network->requests();
    ASSERT_EQ(requests.size(), 5u);
    EXPECT_EQ(requests[0].url, "http://a.example/?b=x");
    EXPECT_EQ(requests[3].headers[0].value, "w");
    EXPECT_EQ(requests[4].method + requests[4].url, "POSThttp://a.example/?c=y");
    std::string headers;
    // Four characters of each value are enough to recognise it without tying the test to the rest,
    // such as what follows "zvk/".
    for (const auto& [name, value] : requests[1].headers) headers += name + "=" + value.substr(0, 4) + " ";
    EXPECT_EQ(headers, "Key=v Content-Type=appl User-Agent=zvk/ Connection=clos ");

    // These addresses are turned down at once with the id -1, while an empty one throws.
    for (const char* url : {"http://host/a", "http://a.example:80/", "ftp://a.example", "http://a..example", "http://a.b/#"})
        EXPECT_EQ(http().AsyncDownloadText(url, {}), -1) << url;
    EXPECT_THROW(http().SendGetRequest("", {}, false), std::invalid_argument);
}

TEST_ALONE(NetTest, BrokenRequestsGiveUpTheirPlaceAndLostOnesExpire)
{
    UseEngineRequests(true);
    network->Set("http://a.example/", {.stalls = true});
    std::optional<Result> results[6];
    // Five of the six go out at once and the last waits for a place. Ids start at 100, so 100 to
    // 104 are the ones under way.
    for (auto& result : results) http().SendGetRequest("http://a.example/", Into(result), false);
    Play(1);
    EXPECT_EQ(network->requests().size(), 5u);
    for (int id = 100; id < 105; ++id) http().BreakRequest(id);
    Play(1);
    EXPECT_EQ(network->requests().size(), 6u);
    EXPECT_EQ(http().taskCount(), 1u);
    TimeSource::Advance(180);
    Play(1);
    // Only the sixth, which expired after 180 seconds, gets a result; broken requests end
    // silently.
    EXPECT_EQ(std::ranges::count_if(results, [](auto& result) { return result.has_value(); }), 1);
    EXPECT_FALSE(results[5].value().isSuccess);
}

TEST_ALONE(NetTest, ACallbackThatFailsHarmsNobodyElse)
{
    HttpTransport::Use(std::make_shared<CurlTransport>());
    const LocalServer server([](const std::string& request) {
        return request.starts_with("GET /nap") ? "" : LocalServer::Reply("200 OK", "", "body");
    });
    int reports = 0;
    // This callback takes a number and throws whenever it is called, while its request stays open
    // because /nap gets no answer.
    const int stalled = http().AsyncDownloadData(server.Url("/nap"), {}, [&](int) {
        ++reports;
        throw std::runtime_error("on purpose");
    });
    std::optional<Result> result;
    http().AsyncDownloadData(server.Url("/"), Into(result));
    // Settle can't be used here, since the stalled request keeps the task count above zero. The
    // pauses give the real connection time.
    for (int frame = 0; frame < 1000 && !result; ++frame) {
        FrameLoop::Step(FRAME);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(result);
    EXPECT_GT(reports, 0);
    http().BreakRequest(stalled);

    const auto fail = [](Held<Result>) { throw std::runtime_error("on purpose"); };
    for (int frame = 0; frame < 100; ++frame) {
        // Each round sends while earlier callbacks may have failed, and none of their errors may
        // come out of this call.
        EXPECT_NO_THROW(http().SendGetRequest(server.Url("/"), fail, false)) << "an earlier request's error";
        FrameLoop::Step(FRAME);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

TEST_ALONE(NetTest, ADownloadThatCannotBeSavedIsAFailure)
{
    network->Set("http://a.example/", {.body = "bytes"});
    std::optional<Result> saved, lost;
    http().AsyncDownloadDataAndSave("http://a.example/", folder.path + "/new/file", Into(saved));
    Settle();
    // The first download made "file" a plain file, so nothing can be saved below it. The bytes
    // still reach the caller, only marked as a failure.
    http().AsyncDownloadDataAndSave("http://a.example/", folder.path + "/new/file/below", Into(lost));
    Settle();
    log.Take("");
    EXPECT_TRUE(saved->isSuccess);
    EXPECT_EQ(ReadWholeFile(folder.path + "/new/file"), "bytes");
    EXPECT_FALSE(lost->isSuccess);
    EXPECT_EQ(lost->result, "bytes");
}

TEST_ALONE(NetTest, AHeadRequestTellsSizeAndAge)
{
    network->Set("http://a.example/", {.body = "12345", .headers = {{"Last-Modified", "Wed, 01 Jan 2020 00:00:00 GMT"}}});
    const auto head = Make<Common::HTTPHeadRequest>("http://a.example/");
    AppFacade::coroutineManager->BeginCoroutine(head->DoRequest());
    Workers::Finish();
    Play(0.1);
    EXPECT_TRUE(head->isResponseCompleted);
    EXPECT_EQ(head->contentLength, 5);
    // Counted in steps of 100 nanoseconds since 1601: 13,222,310,400 seconds up to the start of
    // 2020, times ten million.
    EXPECT_EQ(head->lastModifiedUtcTime, 132'223'104'000'000'000);
}

TEST_ALONE(NetTest, NoResultComesTwiceOrAfterItsEnd)
{
    std::mt19937 random(RandomSeed());
    // One answer after three frames, one error, one that never comes and one address the network
    // wasn't told about.
    const char* urls[] = {"http://a.example/ok", "http://a.example/404", "http://a.example/stall", "http://a.example/none"};
    network->Set(urls[0], {.body = "ok", .frames = 3});
    network->Set(urls[1], {.status = 404});
    network->Set(urls[2], {.stalls = true});

    // isOver becomes true when the callback comes, the request is broken or the game restarts; a
    // callback after that is an error.
    struct Use {
        int id = 0;
        bool isOver = false;
    };
    // A deque keeps references to its elements valid while it grows at the end. The callbacks hold
    // such references, so a vector wouldn't do.
    std::deque<Use> uses;
    int delivered = 0;
    const std::function<void()> send = [&] {
        Use& use = uses.emplace_back();
        const auto callback = [&](Held<Result> result) {
            EXPECT_FALSE(std::exchange(use.isOver, true));
            ++delivered;
            // Sending from inside a callback changes the manager's queues while it is delivering.
            if (random() % 4 == 0) send();
            EXPECT_TRUE(result->url);
            if (random() % 8 == 0) throw std::runtime_error("on purpose");
        };
        UseEngineRequests(random() % 2);
        const char* url = urls[random() % 4];
        Guarded("", [&] {
            // The id stays 0 if sending throws, and such a use is not broken below.
            use.id = random() % 3 ? http().SendGetRequest(url, callback, random() % 2) : http().AsyncDownloadData(url, callback);
        });
    };
    for (int step = 1; step <= 3000; ++step) {
        if (random() % 5 == 0) send();
        if (!uses.empty() && random() % 12 == 0) {
            // Picks one of the last ten, which are the likeliest to be still under way: with 40
            // uses, an index from 30 to 39.
            Use& use = uses[uses.size() - 1 - random() % std::min<size_t>(uses.size(), 10)];
            // Marked before it is broken, so that a callback caused by the breaking itself would
            // be noticed too.
            if (use.id && !std::exchange(use.isOver, true)) http().BreakRequest(use.id);
        }
        if (random() % 60 == 0) TimeSource::Advance(181);
        if (step == 1500) {
            // Restarts the game halfway. The manager may vanish while its tasks run out, hence the
            // null check, and the global "old" is gone once the new scripts run.
            Run("old = true Draxen.CommonInterface.ChangeToGameClean()");
            while (AppFacade::httpManager && http().taskCount()) FrameLoop::Step(FRAME);
            // Nothing sent before the restart may call back from here on.
            for (Use& use : uses) use.isOver = true;
            ASSERT_TRUE(PlayUntil("not old and dz and dz.me"));
        }
        FrameLoop::Step(FRAME);
    }
    // Each round moves the clock beyond the 180 seconds after which stalled requests expire.
    for (int round = 0; round < 1000 && http().taskCount(); ++round) {
        Workers::Finish();
        TimeSource::Advance(181);
        Play(0.5);
    }
    log.Take("on purpose");
    EXPECT_EQ(http().taskCount(), 0u);
    // Makes sure that the random run has really exercised deliveries.
    EXPECT_GT(delivered, 100);
    for (const Use& use : uses) EXPECT_TRUE(use.isOver) << use.id;
}
