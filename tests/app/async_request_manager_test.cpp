/*
 * Tests the manager that starts queued requests and updates them until they are done. The requests
 * are counters that finish after a set number of updates or fail at each one, so a test can tell
 * how often each had its turn. Frames are played by calling Update by hand.
 */
#include "app/async_request_manager.h"
#include "app/app_facade.h"
#include "resources/requests/async_request.h"
#include "support/captured_log.h"
#include "support/manager_test.h"

using namespace Draxen;
using Manager::AsyncRequestManager;

namespace
{

struct Work : Load::AsyncRequest {
    int left = 1, updates = 0;
    bool fails = false;

    bool isDone() const override { return left <= 0; }
    void OnStart() override {}
    void OnUpdate() override
    {
        ++updates;
        // The throw comes before the countdown, so a failing request is never done and is updated
        // again in each frame.
        if (fails) throw std::runtime_error("broken");
        --left;
    }
};

struct AsyncRequestManagerTest : testing::Test {
    Managed<AsyncRequestManager> requests;
    const CapturedLog log;

    // Requests can also be started by their own Start, which is given no manager, so the facade's
    // static slot has to hold this one. It is cleared again before the manager goes.
    AsyncRequestManagerTest() { AppFacade::asyncManager = requests.manager; }
    ~AsyncRequestManagerTest() override { AppFacade::asyncManager = nullptr; }
};

}

TEST_F(AsyncRequestManagerTest, StartsThreeInAFrame)
{
    std::vector<Held<Work>> works;
    for (int i = 0; i < 5; ++i) {
        works.push_back(Make<Work>());
        requests->StartRequest(works.back());
    }
    const auto started = [&] { return std::count_if(works.begin(), works.end(), [](auto& work) { return work->Started(); }); };

    EXPECT_EQ(started(), 3);
    requests.Update(0.02f);  // five were asked for in this frame: none of the queue starts
    EXPECT_EQ(started(), 3);

    // A request that somebody waits for isn't given up. Only once the action is removed does the
    // second StopRequest take it out of the queue, so the next update starts works[3] alone.
    const int waiter = works[4]->AddAction([] {});
    requests->StopRequest(works[4]);  // still waited for
    works[4]->RemoveAction(waiter);
    requests->StopRequest(works[4]);
    requests.Update(0.02f);
    EXPECT_TRUE(works[3]->Started());
    EXPECT_FALSE(works[4]->Started());
}

TEST_F(AsyncRequestManagerTest, CompletesOnceWhateverTheOthersDo)
{
    const auto broken = Make<Work>(), second = Make<Work>(), third = Make<Work>();
    broken->fails = true;
    third->left = 3;
    int completed = 0;
    // An action that throws must not keep the next one from running.
    second->AddAction([] { throw std::runtime_error("deaf"); });
    second->AddAction([&] {
        ++completed;
        third->left = 0;  // done before its own turn: its actions still run
    });
    third->AddAction([&] { ++completed; });
    for (const auto& work : {broken, second, third}) requests->StartRequest(work);
    for (int i = 0; i < 3; ++i) requests.Update(0.02f);

    // One completion each for second and third, although there were three updates. third would
    // have needed three turns to count down, but got only one.
    EXPECT_EQ(completed, 2);
    EXPECT_EQ(broken->updates, 3);
    EXPECT_EQ(second->updates, 1);
    EXPECT_EQ(third->updates, 1);

    third->AddAction([&] { ++completed; });
    third->Start();  // again: it is done, but the new action hears of it
    requests.Update(0.02f);
    // The count rises by one and not by two: actions that have already run aren't repeated when
    // the request starts again.
    EXPECT_EQ(completed, 3);
    EXPECT_THROW(requests->HoldRequest(nullptr), std::invalid_argument);
}
