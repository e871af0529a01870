#pragma once

#include "app/state_machine.h"
#include "host/scene/routine.h"

namespace Draxen::GameState
{

/// Brings the resources up to date behind the launcher.
class ResUpdate : public Common::StateMachine::State
{
public:
    static void Describe(TypeBuilder<ResUpdate>& t);

protected:
    void OnEnter() override;
    void OnExit() override;

private:
    Routine DoResUpdate();
    Routine UpdateRoutine();
    Routine AfterResUpdate();

    bool isResUpdated = false;
    RoutineRef update;
};

}
