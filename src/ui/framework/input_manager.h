#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Turns keys and touches into the interface's and the game's input.
class InputManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<InputManager>& t);
};

}
