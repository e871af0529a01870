#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// The scripts' switches, the session and the state of the device.
class GameManager : public DZ::Core::BaseMonoManager
{
public:
    static void Describe(TypeBuilder<GameManager>& t);
};

}
