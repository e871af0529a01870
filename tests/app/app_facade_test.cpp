/*
 * Tests how the facade orders, starts, ticks and ends its managers. Three recorder managers, told
 * apart by a letter, append each call to one shared string, and the tests compare that string with
 * the expected order. What they depend on and whether they fail is static per letter, so it is set
 * before SetupDAG or before the calls concerned, and reset by the fixture. The last test applies
 * the same rule of order to the client's real managers.
 */
#include "app/app_facade.h"

#include "app/tick_manager.h"
#include "host/object/describe.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "support/captured_log.h"

#include <gtest/gtest.h>
#include <set>

using namespace Draxen;
using DZ::Core::BaseManager;
using DZ::Core::ManagerInfo;

namespace
{

std::string calls;  // what the managers below were asked for

/// Writes down what happens to it, and may fail.
template <char Name>
class Recorder : public BaseManager
{
public:
    // A dependency is named by its type, not by an instance, so it can point to a manager that was
    // never added.
    std::vector<const Type*> GetDeps() override { return deps; }
    void Init() override { Note("i"); }
    void Destroy() override { Note("d"); }
    void CommonUpdate() override { Note("u"); }
    void CommonLateUpdate() override { calls += std::string("l") + Name + ' '; }

    // Each letter makes a class of its own, so A::deps and B::deps are separate variables although
    // they are written once.
    static inline std::vector<const Type*> deps;
    static inline bool fails = false;

    static void Describe(TypeBuilder<Recorder>& t)
    {
        // The array is static, so the name stays valid after Describe has returned.
        static constexpr char name[] = {Name, 0};
        t.Name(name).template Base<BaseManager>();
    }

private:
    // The call is written down before the throw, so a failed call shows in the string too.
    // CommonLateUpdate doesn't come through here and therefore never fails.
    void Note(const char* what)
    {
        calls += std::string(what) + Name + ' ';
        if (fails) throw std::runtime_error("out of order");
    }
};
using A = Recorder<'A'>;
using B = Recorder<'B'>;
using C = Recorder<'C'>;
const Registered<A, B, C> registered;

// Returns the calls since the last reading and empties the string, so that each expectation covers
// only its own step.
std::string Taken()
{
    return std::exchange(calls, {});
}

class AppFacadeTest : public testing::Test
{
protected:
    AppFacadeTest() { A::deps = B::deps = C::deps = {}, A::fails = B::fails = false, calls.clear(); }

    // This runs before the facade member is released, so the scenes are gone by then.
    ~AppFacadeTest() override { Scenes::UnloadAll(); }

    const Held<AppFacade> facade = Make<AppFacade>();
};

}

TEST_F(AppFacadeTest, ManagersStartAfterThoseTheyNeed)
{
    // A needs both others and B needs C, so C is the only one that can go first, although it is
    // added last. The end runs in the opposite order.
    A::deps = {&typeOf<C>, &typeOf<B>};
    B::deps = {&typeOf<C>};
    facade->AddManager<A>(0);
    facade->AddManager<B>(0);
    facade->AddManager<C>(0);
    facade->SetupDAG();
    facade->InitAllManager();
    EXPECT_EQ(Taken(), "iC iB iA ");
    facade->DestroyAllManager();
    EXPECT_EQ(Taken(), "dA dB dC ");
}

TEST_F(AppFacadeTest, MissingAndCyclicDependenciesAreLogged)
{
    const CapturedLog log;
    A::deps = {&typeOf<C>};  // not registered
    facade->AddManager<A>(0);
    facade->SetupDAG();
    EXPECT_EQ(log.Count(LogType::Warning, "SetupDAG error, depMgr null C"), 1);
    // A missing dependency is only a warning, and the manager that asked for it starts all the
    // same.
    facade->InitAllManager();
    EXPECT_EQ(Taken(), "iA ");

    const Held<AppFacade> cyclic = Make<AppFacade>();
    A::deps = {&typeOf<B>};
    B::deps = {&typeOf<C>};
    C::deps = {&typeOf<A>};
    cyclic->AddManager<A>(0);
    cyclic->AddManager<B>(0);
    cyclic->AddManager<C>(0);
    cyclic->SetupDAG();
    // The arrows lead from a manager to the one that needs it: C needs A, B needs C and A needs B.
    // None of the three can start, yet the facade counts as started.
    EXPECT_EQ(log.Count(LogType::Warning, "SetupDAG error, has cylce A -> C -> B -> A"), 1);
    cyclic->InitAllManager();
    EXPECT_EQ(Taken(), "");
    EXPECT_TRUE(cyclic->IsInited());
}

TEST_F(AppFacadeTest, EachManagerTicksAtItsInterval)
{
    facade->AddManager<A>(0);
    const Ref<B> slow = facade->AddManager<B>(0.5f);
    facade->AddManager<C>(ManagerInfo::NO_TICK_INTERVAL);
    facade->SetupDAG();

    // One frame of 0.2 seconds. All updates come before the first late update, as in "uA uB lA lB
    // ".
    const auto frame = [&] {
        Time::unscaledTime += 0.2f;
        facade->UpdateAllManager();
        facade->LateUpdateAllManager();
        return Taken();
    };
    Time::unscaledTime += 1;
    EXPECT_EQ(frame(), "");  // not started
    facade->InitAllManager();
    Taken();
    EXPECT_EQ(frame(), "uA uB lA lB ");
    EXPECT_EQ(frame(), "uA lA ");
    EXPECT_EQ(frame(), "uA lA ");
    // B ticked three frames ago. After 0.2 and 0.4 seconds its 0.5 weren't over, at 0.6 they are.
    // Its deltaTime is the time that really passed, 0.6, and not the interval. C asked for no
    // ticks and never appears.
    EXPECT_EQ(frame(), "uA uB lA lB ");
    EXPECT_NEAR(slow->deltaTime(), 0.6f, 1e-4f);

    facade->DestroyAllManager();
    Taken();
    EXPECT_EQ(frame(), "");
}

TEST_F(AppFacadeTest, AFailureStopsNoOtherManager)
{
    const CapturedLog log;
    facade->AddManager<A>(0);
    facade->AddManager<B>(0);
    facade->SetupDAG();
    A::fails = true;
    facade->InitAllManager();
    EXPECT_TRUE(facade->IsInited());
    facade->UpdateAllManager();
    facade->LateUpdateAllManager();
    facade->DestroyAllManager();
    // A throws in Init, in its update and in Destroy, and each time B still has its turn. A failed
    // Init doesn't exclude A from the later calls either.
    EXPECT_EQ(Taken(), "iA iB uA uB lA lB dB dA ");
    EXPECT_EQ(log.Count(LogType::Warning, "InitAllManager Error std::runtime_error: out of order"), 1);
    EXPECT_EQ(log.Count(LogType::Warning, "UpdateAllManager Error "), 1);
    EXPECT_EQ(log.Count(LogType::Warning, "DestroyAllManager Error "), 1);
}

TEST_F(AppFacadeTest, AnIntervalOnlyGrowsOrBecomesEveryFrame)
{
    facade->AddManager<A>(0.5f);
    facade->AddManager<B>(0);
    const ManagerInfo& a = facade->managers()[0];
    const struct {
        int fps;
        float interval;
    } cases[] = {{1, 0.9f}, {30, 0.9f}, {-1, 0}, {1, 0.9f}, {0, INFINITY}};
    // The cases build on each other. From 0.5 the interval grows to 0.9, 30 a second would shorten
    // it and is ignored, -1 means every frame, 1 lengthens it again, and 0 stops the ticks. The
    // second manager was added with 0 and keeps that through all of them.
    for (const auto& [fps, interval] : cases) {
        a.manager()->SetFPS(fps);
        EXPECT_EQ(a.interval, interval) << fps;
        facade->managers()[1].manager()->SetFPS(fps);
        EXPECT_EQ(facade->managers()[1].interval, 0);
    }
    // A manager that no facade has added has no interval to change.
    EXPECT_THROW(Make<C>()->SetFPS(1), MissingObject);
}

TEST_F(AppFacadeTest, EachOfTheClientsManagersStartsAfterThoseItNeeds)
{
    const CapturedLog log;
    EXPECT_TRUE(facade->CreateManagerHolder());
    EXPECT_FALSE(facade->CreateManagerHolder());
    facade->SetupManager();
    EXPECT_EQ(log.Count(LogType::Warning), 0) << "one is missing, or they need each other";

    std::set<const Type*> started;
    // The list holds the managers that need others before the ones they need, so the order of
    // starting is read from its back.
    const auto& order = facade->dependencyOrder();
    for (auto info = order.rbegin(); info != order.rend(); ++info) {
        DZ::Core::IManager* const manager = (*info)->manager();
        for (const Type* needed : manager->GetDeps()) EXPECT_TRUE(started.contains(needed)) << (*info)->managerName();
        started.insert(dynamic_cast<Referable*>(manager)->Class());
    }
    // Equal sizes show that no manager was left out of the order and that no class occurs twice.
    EXPECT_EQ(started.size(), facade->managers().size());
    EXPECT_EQ(AppFacade::tickManager.Get(), facade->GetManager(typeOf<Manager::TickManager>));
}
