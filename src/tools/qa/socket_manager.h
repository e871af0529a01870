#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// The developers' console on the device. It is off until the device proves to be inside their own network.
class SocketManager : public DZ::Core::BaseManager
{
public:
    void Init() override;

    void Enable(bool enabled) { active = enabled; }
    bool IsEnabled() const { return active; }

    static void Describe(TypeBuilder<SocketManager>& t);

private:
    bool active = false;
};

}
