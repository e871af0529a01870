#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Turns the screen between portrait and landscape.
class ScreenOriManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<ScreenOriManager>& t);
};

}
