/*
 * Checks a value that several owners may ask for: the latest standing request wins, and the
 * default of 1 returns when none is left. Asking again changes an owner's number but not its place
 * in the order.
 */
#include "core/containers/requests.h"

#include "host/object/object.h"

#include <gtest/gtest.h>

using namespace Draxen;

TEST(Requests, TheLastOneThatStandsCounts)
{
    Requests<float> speed(1);
    const auto scripts = Make<Shared>();
    auto effect = Make<Shared>();
    EXPECT_EQ(speed.value(), 1);

    speed.Ask(effect.Get(), 0.5f);
    speed.Ask(scripts.Get(), 0);
    speed.Ask(effect.Get(), 0.7f);  // it goes on, but the pause came later
    EXPECT_EQ(speed.value(), 0);
    speed.Withdraw(scripts.Get());
    EXPECT_EQ(speed.value(), 0.7f);

    speed.Ask(scripts.Get(), 2);
    // Withdrawing gives up the place, so the next request of effect comes last and wins over the
    // 2.
    speed.Withdraw(effect.Get());
    speed.Ask(effect.Get(), 0.2f);
    EXPECT_EQ(speed.value(), 0.2f);
    effect = nullptr;
    EXPECT_EQ(speed.value(), 2) << "whoever has ended asks for nothing";
    speed.Ask(nullptr, 5);
    EXPECT_EQ(speed.value(), 2);
    speed.Clear();
    EXPECT_EQ(speed.value(), 1);
}
