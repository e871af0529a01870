#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Takes and keeps screenshots.
class ScreenShotManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<ScreenShotManager>& t);
};

}
