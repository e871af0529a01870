#pragma once

#include "app/boot/state_machine.h"
#include "host/scene/routine.h"

namespace Draxen::GameState
{

/// Mounts the resources and starts the scripts and all that needs them.
class GameSetup : public Common::StateMachine::State
{
public:
    Routine WarmupAllShaders();  // no part of the setup

    static void Describe(TypeBuilder<GameSetup>& t);

protected:
    void OnEnter() override;
    void OnExit() override;

private:
    Routine DoGameSetup(bool isResUpdated);
    Routine InitCrashWarden();
    Routine RefreshVulkanWhiteList();
    void SetupShaderBatch();

    RoutineRef setup;
};

}
