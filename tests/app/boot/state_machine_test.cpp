/*
 * Sends a state machine through two small states that append their calls to one shared string, so
 * the order can be compared as text. First queues Last from its own OnEnter, but only when it is
 * entered without data. One test thus covers both the change that happens at once and the one that
 * waits for an update.
 */
#include "app/boot/state_machine.h"

#include "host/object/describe.h"
#include "support/captured_log.h"

#include <gtest/gtest.h>

using namespace Draxen;
using Common::StateMachine::State;
using Common::StateMachine::StateMachine;

namespace
{

std::string calls;

class Last : public State
{
public:
    void Update(float) override { calls += "last "; }
    static void Describe(TypeBuilder<Last>& t) { t.Name("Tests.Last").Base<State>(); }
};

class First : public State
{
public:
    int visits = 0;

    void Update(float) override { calls += "update "; }
    static void Describe(TypeBuilder<First>& t) { t.Name("Tests.First").Base<State>(); }

protected:
    void OnEnter() override
    {
        calls += Data.kind == Kind::Bool ? "enter with data " : "enter ";
        ++visits;
        if (Data.kind == Kind::None) Controller->ChangeStateAsync<Last>();
    }
    // Controller and Data must already be cleared when this runs; if not, the text gives it away.
    void OnExit() override { calls += Controller || Data.kind != Kind::None ? "too early " : "exit "; }
};

const Registered<First, Last> registered;

}

TEST(StateMachineTest, ChangesAtOnceOrAfterAnUpdate)
{
    const CapturedLog log;
    StateMachine machine;
    machine.ChangeState<First>(Value::Of(true));
    machine.ChangeState<First>(machine.CurrentState->Data);  // the same one again, with what it got
    machine.ChangeState<First>();
    EXPECT_EQ(calls, "enter with data exit enter with data exit enter ");
    // One pooled instance serves all three entries, so its count survives the exits.
    EXPECT_EQ(StateMachine::Pool().GetUnique<First>()->visits, 3);
    EXPECT_EQ(log.Count(LogType::Message, "State.Enter Tests.First"), 3);

    calls.clear();
    machine.Update(0.1f);
    machine.Update(0.1f);
    // The first update still goes to First and then switches; Last has its turn in the second.
    EXPECT_EQ(calls, "update exit last ");

    calls.clear();
    machine.ChangeState(nullptr, {});
    machine.Update(0.1f);
    EXPECT_EQ(calls, "");
}
