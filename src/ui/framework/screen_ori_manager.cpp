/*
 * Turns the screen between portrait and landscape and makes sure that the turn really happens.
 * RotateToPortrait requests the orientation and, if the screen has not followed yet, starts a
 * coroutine that checks again and finally forces it. The landscape side last in use is remembered,
 * so that coming back from portrait restores it; Init records one before the first turn.
 */
#include "ui/framework/screen_ori_manager.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "host/device/device_input.h"
#include "host/object/describe.h"
#include "net/pictures/mobile_camera_manager.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen::Manager
{

void ScreenOriManager::Init()
{
    RecordLastLandscapeOrientation();
}

// Leaves the screen in landscape. It uses the camera and coroutine managers, so it has to run
// while they still exist.
void ScreenOriManager::Destroy()
{
    const bool isTurning = !checking.finished();
    if (!isTurning && !CheckIsPortraitMode()) return;
    RotateToPortrait(false);
    if (!checking) return;
    AppFacade::coroutineManager->EndCoroutine(std::exchange(checking, {}));
    ForceOrientationUpdate(false);  // at once, since the check would come too late
}

void ScreenOriManager::RecordLastLandscapeOrientation()
{
    // In portrait the tilt decides: an acceleration of 0.3 along x gives LandscapeLeft, 0 or less
    // gives LandscapeRight.
    const ScreenOrientation now = ScreenInfo::orientation();
    if (now == ScreenOrientation::LandscapeLeft || now == ScreenOrientation::LandscapeRight)
        lastLandscapeOrientation = now;
    else if (DeviceInput::acceleration.x > 0)
        lastLandscapeOrientation = ScreenOrientation::LandscapeLeft;
    else
        lastLandscapeOrientation = ScreenOrientation::LandscapeRight;
}

bool ScreenOriManager::CheckIsPortraitMode()
{
    const ScreenOrientation now = ScreenInfo::orientation();
    // Either sign is enough, so 1080 x 1920 counts as portrait even while the orientation already
    // says landscape. A turn to landscape is thus done only when both agree.
    return now == ScreenOrientation::Portrait || now == ScreenOrientation::PortraitUpsideDown ||
           ScreenInfo::width < ScreenInfo::height;
}

void ScreenOriManager::ForceOrientationUpdate(bool portrait)
{
    // Going through AutoRotation makes the next call a real change, even if the same orientation
    // was requested before.
    ScreenInfo::SetOrientation(ScreenOrientation::AutoRotation);
    ScreenInfo::SetOrientation(portrait ? ScreenOrientation::Portrait : lastLandscapeOrientation);
}

void ScreenOriManager::RotateToPortrait(bool portrait)
{
    ScreenInfo::toPortrait = portrait;
    ScreenInfo::toLandscapeLeft = ScreenInfo::toLandscapeRight = !portrait;
    ScreenInfo::toPortraitUpsideDown = false;
    // Must come before SetOrientation, while the screen can still tell which landscape side it is
    // on.
    if (portrait) RecordLastLandscapeOrientation();
    ScreenInfo::SetOrientation(portrait ? ScreenOrientation::Portrait : lastLandscapeOrientation);
    AppFacade::mobileCameraManager->SetHorizontal(!portrait);

    // An older check may expect the opposite orientation and would force the screen back.
    if (checking) AppFacade::coroutineManager->EndCoroutine(std::exchange(checking, {}));
    if (CheckIsPortraitMode() == portrait) return;
    checking = AppFacade::coroutineManager->BeginCoroutine(DelayedOrientationCheck(portrait, MaxRetry));
}

// Waits longer each time: three retries wait 0.1, 0.2 and 0.3 seconds, and after the last wait the
// orientation is forced without another look. The window size is announced in either case, but not
// if the coroutine is ended early.
Routine ScreenOriManager::DelayedOrientationCheck(bool expectedPortrait, int maxRetry)
{
    for (int retry = 0; retry < maxRetry;) {
        co_await EndOfFrame{};
        if (CheckIsPortraitMode() == expectedPortrait) break;
        co_await WaitSeconds{static_cast<float>(++retry) * 0.1f};
        if (retry == maxRetry) ForceOrientationUpdate(expectedPortrait);
    }
    AppFacade::winSizeManager->TriggerWindowSizeChanged();
}

void ScreenOriManager::Describe(TypeBuilder<ScreenOriManager>& t)
{
    t.Name("Draxen.Manager.ScreenOriManager").Base<DZ::Core::BaseManager>();
}

static const Registered<ScreenOriManager> registered;

}
