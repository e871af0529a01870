/*
 * Checks which components a pass of the update manager reaches. Registering a component twice
 * still gives it one call per pass, and an exception or a new registration in the middle of a pass
 * leaves out the components after it. The counters run on through the whole test, so each expected
 * number depends on the passes before it.
 */
#include "app/logic_update_mono_behaviour_manager.h"

#include <gtest/gtest.h>
#include <stdexcept>

using namespace Draxen;
using Manager::LogicUpdateMonoBehaviourManager;

namespace
{

struct Updated : Shared, ICommonUpdateComponent {
    int updates = 0, lateUpdates = 0;
    Callback<void()> whenUpdated;

    // Counts before it calls back, so that an update which throws is counted as well.
    void CommonUpdate() override { ++updates, whenUpdated(); }
    void CommonLateUpdate() override { ++lateUpdates; }
};

}

TEST(LogicUpdateTest, AFailureOrAChangeEndsThePass)
{
    const auto manager = Make<LogicUpdateMonoBehaviourManager>();
    const Held<Updated> first = Make<Updated>(), second = Make<Updated>(), third = Make<Updated>();
    manager->Register(first.Get());
    manager->Register(first.Get());
    manager->Register(second.Get());
    manager->CommonUpdate();
    manager->CommonLateUpdate();
    EXPECT_EQ(first->updates, 1);
    EXPECT_EQ(second->lateUpdates, 1);

    first->whenUpdated = [] { throw std::runtime_error("broken"); };
    manager->CommonUpdate();
    EXPECT_EQ(second->updates, 1);

    first->whenUpdated = [&] { manager->Register(third.Get()); };
    manager->CommonUpdate();
    EXPECT_EQ(second->updates, 1);
    manager->CommonUpdate();  // it is registered already
    EXPECT_EQ(second->updates, 2);
    EXPECT_EQ(third->updates, 1);

    manager->UnRegister(first.Get());
    manager->CommonUpdate();
    // Four passes reached it: the plain one, the one that threw and the two that registered. The
    // fifth comes after its removal.
    EXPECT_EQ(first->updates, 4);
}
