/*
 * Carries out the transitions between states: the old one exits, then the new one enters.
 * Immediate changes may nest inside `OnEnter`, while deferred ones wait for the end of `Update`. A
 * machine can itself be a state, so its own exit also exits the state inside it.
 */
#include "app/boot/state_machine.h"

#include "core/game_log.h"
#include "host/object/describe.h"

namespace Draxen::Common::StateMachine
{

using DZ::Utils::GameLog;

void State::Enter(StateMachine& stateMachine, const Value& data)
{
    // Both are set before `OnEnter`, which may read the data or change the state again.
    Controller = &stateMachine;
    Data = data;
    GameLog::Debug("State.Enter {0}", TypeOf(this)->name);
    OnEnter();
}

void State::Exit()
{
    Controller = nullptr;
    Data.Clear();
    GameLog::Debug("State.Exit {0}", TypeOf(this)->name);
    OnExit();
}

void State::Describe(TypeBuilder<State>& t)
{
    t.Name("Draxen.Common.StateMachine.State").Base<Shared>();
}

Game::GenericRecyleObjectPool& StateMachine::Pool()
{
    static auto& pool = *new Game::GenericRecyleObjectPool;
    return pool;
}

void StateMachine::ChangeState(const Held<State>& state, Value data)
{
    if (CurrentState) CurrentState->Exit();
    // Set before `Enter`, so that a change made inside `OnEnter` finds this state as the current
    // one and exits it.
    CurrentState = state;
    if (state) state->Enter(*this, data);
}

void StateMachine::Update(float delta)
{
    if (CurrentState) CurrentState->Update(delta);
    if (!nextState) return;
    // Emptied before the change, so that a request made during `OnEnter` is kept for the next
    // `Update`.
    const Held<State> state = std::exchange(nextState, nullptr);
    const Value data = std::exchange(nextStateData, {});
    ChangeState(state, data);
}

void StateMachine::OnExit()
{
    if (CurrentState) CurrentState->Exit();
    CurrentState = nullptr;
}

void StateMachine::Describe(TypeBuilder<StateMachine>& t)
{
    t.Name("Draxen.Common.StateMachine.StateMachine").Base<State>();
}

static const Registered<State, StateMachine> registered;

}
