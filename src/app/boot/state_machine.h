#pragma once

#include "core/containers/keyed_object_pools.h"
#include "host/object/value.h"

namespace Draxen::Common::StateMachine
{

class StateMachine;

/// One phase of something that goes from phase to phase. Each class has a single instance, which keeps its fields between visits.
class State : public Shared
{
public:
    Ref<StateMachine> Controller;  // the machine whose current state it is
    Value Data;                    // what the transition to it brought along

    void Enter(StateMachine& stateMachine, const Value& data);
    void Exit();

    virtual void Update(float delta) {}

    static void Describe(TypeBuilder<State>& t);

protected:
    virtual void OnEnter() {}
    virtual void OnExit() {}  // `Controller` and `Data` are gone already
};

/// Has one state at a time. A machine may be a state of another one.
class StateMachine : public State
{
public:
    Held<State> CurrentState;

    static Game::GenericRecyleObjectPool& Pool();  // keeps the one instance of each class, for all machines

    /// At once, also from inside a state's `OnEnter`: the machine then ends in the innermost state. A state may pass its own
    /// `Data` on: the copy outlives its exit.
    void ChangeState(const Held<State>& state, Value data);
    template <class T>
    void ChangeState(const Value& data = {})
    {
        ChangeState(Pool().GetUnique<T>(), data);
    }
    /// At the end of the next `Update`. A later call before that replaces it.
    template <class T>
    void ChangeStateAsync(const Value& data = {})
    {
        nextState = Pool().GetUnique<T>();
        nextStateData = data;
    }

    void Update(float delta) override;

    static void Describe(TypeBuilder<StateMachine>& t);

protected:
    void OnExit() override;

private:
    Held<State> nextState;
    Value nextStateData;
};

}
