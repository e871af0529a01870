#pragma once

#include "core/names.h"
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

    /// At once, also from inside a state's `OnEnter`: the machine then ends in the innermost state.
    void ChangeState(const Held<State>& state, const Value& data);
    template <class T>
    void ChangeState(const Value& data = {})
    {
        ChangeState(Unique<T>(), data);
    }
    /// At the end of the next `Update`. A later call before that replaces it.
    template <class T>
    void ChangeStateAsync(const Value& data = {})
    {
        nextState = Unique<T>();
        nextStateData = data;
    }

    void Update(float delta) override;

protected:
    void OnExit() override;

private:
    template <class T>
    static const Held<State>& Unique()
    {
        static const Held<State> state = Make<T>();
        return state;
    }

    Held<State> nextState;
    Value nextStateData;
};

}
