#pragma once

#include "app/base_manager.h"
#include "host/device/screen_info.h"
#include "host/scene/routine.h"

namespace Draxen::Manager
{

/// Turns the screen between portrait and landscape.
class ScreenOriManager : public DZ::Core::BaseManager
{
public:
    void Init() override;
    void Destroy() override;  // back to landscape, where a panel has left it in portrait

    void RotateToPortrait(bool portrait);  // or back to the last landscape
    static bool CheckIsPortraitMode();
    static void ForceOrientationUpdate(bool portrait);  // makes the device apply it again

    static void Describe(TypeBuilder<ScreenOriManager>& t);

private:
    static constexpr int MaxRetry = 3;

    static void RecordLastLandscapeOrientation();
    static Routine DelayedOrientationCheck(bool expectedPortrait, int maxRetry);

    inline static ScreenOrientation lastLandscapeOrientation = ScreenOrientation::LandscapeLeft;
    RoutineRef checking;
};

}
