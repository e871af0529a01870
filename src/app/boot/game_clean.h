#pragma once

#include "app/boot/state_machine.h"
#include "host/scene/routine.h"

namespace Draxen::GameState
{

/// The restart: back to the first scene, without managers.
class GameClean : public Common::StateMachine::State
{
public:
    static void NoteSettings();  // once, before the first scripts run: every restart goes back to them

    static void Describe(TypeBuilder<GameClean>& t);

protected:
    void OnEnter() override;
    void OnExit() override;

private:
    Routine StartGameClean();
    Routine DoGameClean();
    void ResetSingleton();

    RoutineRef cleaning;
};

}
