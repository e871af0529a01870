/*
 * Turns the screen through ScreenOriManager and checks that the turn happens even when the device
 * ignores the first request, and that listeners hear of it once. Time passes only through
 * FrameLoop, so each result is read after a set run of it.
 */
#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "net/pictures/mobile_camera_manager.h"
#include "ui/framework/screen_ori_manager.h"
#include "ui/framework/window_size_manager.h"

using namespace Draxen;
using namespace Draxen::Manager;

TEST(ScreenOrientation, IsForcedOnDevicesThatIgnoreIt)
{
    const Ref<GameObject> holder = GameObject::Create("holder");
    AppFacade::coroutineManager = holder->AddComponent<CoroutineManager>();
    AppFacade::mobileCameraManager = holder->AddComponent<MobileCameraManager>();
    const Ref<WindowSizeManager> window = holder->AddComponent<WindowSizeManager>();
    const Held<ScreenOriManager> orientation = Make<ScreenOriManager>();
    FrameLoop::Step(0.02f);  // a new window tells of its first size
    int changes = 0;
    window->onWindowSizeChanged.Add([&] { ++changes; });

    for (const int ignored : {0, 1}) {
        // Portrait comes first and landscape last, so each turn is a real change and the second
        // round starts from the same side as the first.
        for (const bool portrait : {true, false}) {
            ScreenInfo::ignoredTurns = ignored;
            changes = 0;
            orientation->RotateToPortrait(portrait);
            FrameLoop::RunFor(0.04f);
            // With no turn ignored the screen has turned within 0.04 s; with one ignored it still
            // shows the old side, and only the longer run below finds it turned.
            EXPECT_EQ(ScreenOriManager::CheckIsPortraitMode() == portrait, ignored == 0);
            FrameLoop::RunFor(1);
            EXPECT_EQ(ScreenOriManager::CheckIsPortraitMode(), portrait);
            EXPECT_EQ(changes, 1);
            orientation->RotateToPortrait(portrait);  // nothing to wait for
            FrameLoop::RunFor(1);
            EXPECT_EQ(changes, 1);
        }
    }
    ScreenInfo::ignoredTurns = 0;
    orientation->RotateToPortrait(true);
    FrameLoop::RunFor(1);
    // Destroying the manager turns the portrait screen back, and that turn too must get through
    // after being ignored once.
    ScreenInfo::ignoredTurns = 1;
    orientation->Destroy();
    FrameLoop::RunFor(1);
    EXPECT_FALSE(ScreenOriManager::CheckIsPortraitMode());
    Scenes::UnloadAll();
    FreeEnded();
}
