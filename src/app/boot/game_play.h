#pragma once

#include "app/boot/state_machine.h"
#include "host/scene/routine.h"

namespace Draxen::GameState
{

/// The scripts drive the game from here on.
class GamePlay : public Common::StateMachine::State
{
public:
    Routine UnloadInitSceneBankAsync();

    static void Describe(TypeBuilder<GamePlay>& t);

protected:
    void OnEnter() override;
};

}
