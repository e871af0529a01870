#pragma once

#include "app/boot/state_machine.h"

namespace Draxen::GameState
{

/// Starts all managers. The first time it also makes them, and reports the start to the platform.
class ManagerInit : public Common::StateMachine::State
{
public:
    void ReportDeviceCompatiblilty();
    void InitAssetUpload();
    void InitAssetResLevelUpload();
    void InitAssetCollect();  // no part of the start

    static void Describe(TypeBuilder<ManagerInit>& t);

protected:
    void OnEnter() override;
};

}
