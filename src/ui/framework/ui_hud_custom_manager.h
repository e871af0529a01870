#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Lets the player arrange the head-up display.
class UIHudCustomManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<UIHudCustomManager>& t);
};

}
