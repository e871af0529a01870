/*
 * Checks that timers fire in their exact millisecond, from an immediate one to waits of over an
 * hour, and that callbacks may throw, cancel and register others. The fixture notes the firing
 * times relative to its start, because the manager's clock is static and runs on between tests.
 */
#include "app/tick_manager.h"
#include "support/manager_test.h"

using namespace Draxen::Manager;

namespace
{

struct TickManagerTest : testing::Test {
    Managed<TickManager> ticks;
    std::vector<uint64_t> fired;  // when, since the test began
    const uint64_t start = TickManager::now();

    host::Callback<void()> Note()
    {
        return [this] { fired.push_back(TickManager::now() - start); };
    }
    void Run(uint32_t milliseconds)  // in frames of a quarter of a second
    {
        for (; milliseconds >= 250; milliseconds -= 250) ticks.Update(0.25f);
        // The small addition keeps a float that lies just below a whole millisecond from being cut
        // to the one before.
        ticks.Update(static_cast<float>(milliseconds) / 1000 + 1e-5f);
    }
};

using Times = std::vector<uint64_t>;

}

TEST_F(TickManagerTest, OnceFiresInItsOwnMillisecondOnEveryLevel)
{
    // The waits lie on both sides of 4096 and go far beyond it, and they are sorted, so the list
    // of firing times must equal it.
    const Times waits{0, 1, 500, 4095, 4096, 5000, 131072, 4200000};
    for (const uint64_t wait : waits) TickManager::Register(Note(), static_cast<uint32_t>(wait), ETickType::Once);
    Run(4200500);
    EXPECT_EQ(fired, waits);
}

TEST_F(TickManagerTest, LoopsKeepTheirTimes)
{
    const auto cancelLoop = TickManager::Register(Note(), 30, ETickType::Loop);
    Run(100);
    cancelLoop();
    // Cancelling twice must do no harm.
    cancelLoop();
    EXPECT_EQ(fired, (Times{30, 60, 90}));

    fired.clear();
    const auto cancelShort = TickManager::Register(Note(), 0, ETickType::Loop);
    Run(9000);
    cancelShort();
    // The clock stands at 100 here. A loop without a wait fires at once and then after each round
    // of 4096 ms: 100, 4196, 8292.
    EXPECT_EQ(fired, (Times{100, 4196, 8292}));
}

TEST_F(TickManagerTest, CallbacksMayRegisterCancelAndFail)
{
    host::Callback<void()> cancelLast;
    // All three are due at 10 ms. The first throws and must not stop the second, which cancels the
    // third before its turn.
    TickManager::Register([] { throw std::runtime_error("lost"); }, 10, ETickType::Once);
    TickManager::Register(
        [&] {
            TickManager::Register(Note(), 0, ETickType::Once);  // its slot is running, and has to come round again
            cancelLast();
        },
        10, ETickType::Once);
    cancelLast = TickManager::Register(Note(), 10, ETickType::Once);
    Run(4200);
    EXPECT_EQ(fired, Times{10 + 4096});
}

TEST_F(TickManagerTest, FrameCallbacksGetWholeMilliseconds)
{
    std::vector<uint32_t> loop, once;
    const auto cancel = TickManager::RegisterUpdate([&](uint32_t ms) { loop.push_back(ms); }, ETickType::Loop);
    // The callback registers another during the update; that one has to wait for the next update,
    // where it gets 0.
    TickManager::RegisterUpdate(
        [&](uint32_t ms) {
            once.push_back(ms);
            TickManager::RegisterUpdate([&](uint32_t later) { once.push_back(later); }, ETickType::Once);
        },
        ETickType::Once);
    ticks.Update(0.0169f);
    ticks.Update(0.0009f);  // too short: it is lost
    cancel();
    ticks.Update(0.02f);
    EXPECT_EQ(loop, (std::vector<uint32_t>{16, 0}));
    EXPECT_EQ(once, (std::vector<uint32_t>{16, 0}));
    // 16 + 0 + 20: the lost fractions don't count here either.
    EXPECT_EQ(TickManager::now() - start, 36u);
}
