#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Records the screen.
class ScreenRecordingManager : public DZ::Core::BaseManager
{
public:
    static void Describe(TypeBuilder<ScreenRecordingManager>& t);
};

}
