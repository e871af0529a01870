#pragma once

#include "app/boot/state_machine.h"

namespace Draxen::GameState
{

/// The first state: settings of the process, before any manager exists.
class PluginInit : public Common::StateMachine::State
{
public:
    void TryRemoveInvalidDlls();

    static void Describe(TypeBuilder<PluginInit>& t);

protected:
    void OnEnter() override;

private:
    std::vector<std::string> invalidDlls{"KrHubSdkBase.dll"};
};

}
