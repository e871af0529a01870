#pragma once

#include "app/boot/state_machine.h"

namespace Draxen::GameState
{

/// Where a game without a server ends up. Nothing happens here.
class OfflineGame : public Common::StateMachine::State
{
public:
    static void Describe(TypeBuilder<OfflineGame>& t);

protected:
    void OnEnter() override {}
};

}
