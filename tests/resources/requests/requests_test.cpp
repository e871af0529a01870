/*
 * Drives requests frame by frame and checks how they end, what they received and what they sent.
 * The fixture puts a request manager and a frame-driven clock into global places, the web tests
 * add a transport of their own, and the destructor takes all three out again. FramesUntilDone
 * starts a request, then steps the frame loop before the manager, so time has already moved when
 * the manager looks at the request.
 */
#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "host/device/whole_file.h"
#include "host/net/scripted_transport.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "resources/requests/build_in_file_loader.h"
#include "resources/requests/message_box_request.h"
#include "resources/requests/web_request.h"
#include "support/manager_test.h"
#include "support/run_folder.h"

using namespace Draxen;
using namespace Draxen::Load;
using State = WebRequest::RequestState;

namespace
{

constexpr float FrameTime = 0.5f;

/// Sends one of `length` bytes every `pause` frames.
struct SlowTransport : HttpTransport {
    int pause = 1, length = 1;

    struct Transfer : HttpTransfer {
        int pause, frame = 0;
        // The pause is copied, so a later change of the transport doesn't reach a transfer that
        // runs. The length belongs to the base class and can't stand in the initializer list.
        explicit Transfer(const SlowTransport& from) : pause(from.pause) { length = from.length, status = 200; }
        bool Receive(std::string& bytes) override
        {
            if (++frame % pause == 0) bytes += '.';
            // True means that more is to come. The answer is judged by the size of the caller's
            // string, so the caller has to pass the same growing one each time.
            return static_cast<int64_t>(bytes.size()) < length;
        }
        void Wait() override {}
    };
    std::unique_ptr<HttpTransfer> Start(const HttpRequest&) override { return std::make_unique<Transfer>(*this); }
};

struct RequestsTest : testing::Test {
    Managed<Manager::AsyncRequestManager> requests;

    RequestsTest()
    {
        TimeSource::UseFrames(Clock::UnixEpoch);
        AppFacade::asyncManager = requests.manager;
    }
    ~RequestsTest() override
    {
        AppFacade::asyncManager = nullptr;
        HttpTransport::Use(nullptr);
        TimeSource::UseMachine();
    }
    // Gives up after 100 frames, so a request that never ends fails the checks that follow instead
    // of hanging the run.
    int FramesUntilDone(const Held<AsyncRequest>& request)
    {
        requests->StartRequest(request);
        int frames = 0;
        for (; !request->isDone() && frames < 100; ++frames) {
            FrameLoop::Step(FrameTime);
            requests.Update(FrameTime);
        }
        return frames;
    }
};

}

TEST_F(RequestsTest, AWebRequestLastsAsLongAsItMoves)
{
    const auto transport = std::make_shared<SlowTransport>();
    HttpTransport::Use(transport);
    // The limit of 2.5 s is five frames of 0.5 s and measures silence, not the whole duration: ten
    // bytes at one in three frames take 30 frames, or 15 s, and still succeed. A byte every eighth
    // frame leaves 4 s of silence and fails.
    const struct {
        int pause, length;
        State state;
        std::string error;
    } cases[] = {
        {3, 10, State::Success, ""},
        {8, 10, State::Error, "Request is timeout! http://slow"},
        {6, 1, State::Success, ""},  // comes in the very frame that ends the patience
    };
    for (const auto& each : cases) {
        transport->pause = each.pause;
        transport->length = each.length;
        const auto request = Make<WebRequest>("http://slow", 2.5f);
        EXPECT_EQ(request->state(), State::NotStart);
        FramesUntilDone(request);
        EXPECT_EQ(request->state(), each.state) << each.pause;
        EXPECT_EQ(request->error, each.error);
        request->Dispose();
        EXPECT_TRUE(request->isDone());
        EXPECT_EQ(request->data(), "");
    }
}

TEST_F(RequestsTest, WebRequestsSayWhatTheySend)
{
    const auto server = std::make_shared<ScriptedTransport>();
    HttpTransport::Use(server);
    server->Set("http://list", {.body = "\xEF\xBB\xBF{}"});
    server->Set("http://away", {.status = 404});
    const auto json = Make<WebRequest>("http://list", "{\"a\":1}", 5.0f);
    const auto form = Make<WebRequest>("http://away", std::vector<WebRequest::FormField>{{"name", "a&b"}, {"x", "1"}}, 5.0f);
    FramesUntilDone(json);
    FramesUntilDone(form);

    EXPECT_EQ(json->text(), "{}");
    // The data keep the byte order mark, three bytes before the two of "{}", while the text drops
    // it.
    EXPECT_EQ(json->data().size(), 5);
    EXPECT_EQ(form->state(), State::Error);
    EXPECT_EQ(form->error, "status 404");
    // The first request was run to its end before the second began, so the order of the records is
    // certain.
    const auto sent = server->requests();
    EXPECT_EQ(sent[0].method + sent[0].headers[0].value + sent[0].body, "POSTapplication/json{\"a\":1}");
    // The ampersand inside the value is escaped, or it would read as the start of another field.
    EXPECT_EQ(sent[1].body, "name=a%26b&x=1");
}

TEST_F(RequestsTest, FilesOfTheApplicationAreRead)
{
    const RunFolder folder;
    ReplaceFile(folder.path + "/file", "\xEF\xBB\xBFtext");
    const auto loader = Make<BuildInFileLoader>(folder.path + "/file"), missing = Make<BuildInFileLoader>(folder.path + "/none");
    FramesUntilDone(loader);
    FramesUntilDone(missing);
    EXPECT_EQ(loader->text(), "text");
    EXPECT_EQ(loader->data().size(), 7);
    EXPECT_EQ(missing->state(), BuildInFileLoader::RequestState::Error);
    EXPECT_NE(missing->error, "");
}

TEST_F(RequestsTest, WaitsEndByWordOrByTime)
{
    const auto box = Make<MessageBoxRequest>();
    // Set before the start on purpose: starting has to clear a click left over from earlier use.
    box->isLeftButtonClicked = true;
    requests->StartRequest(box);
    // A click alone doesn't end the wait; Resume does, and it keeps the click.
    box->isRightButtonClicked = true;
    EXPECT_FALSE(box->isDone() || box->isLeftButtonClicked);
    box->Resume();
    EXPECT_TRUE(box->isDone() && box->isRightButtonClicked);

    const auto wait = Make<SimpleRequestEnumeratorWithTimeout>(1.0f);
    wait->done = true;
    EXPECT_TRUE(wait->isDone() && !wait->isTimeout);
    // Reset takes back the word given above and starts a new second.
    wait->Reset(1);
    FrameLoop::Step(1);  // the very moment still belongs to it
    EXPECT_FALSE(wait->isDone());
    FrameLoop::Step(FrameTime);
    EXPECT_TRUE(wait->isDone() && wait->isTimeout);
}
