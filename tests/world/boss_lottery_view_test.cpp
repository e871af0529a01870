/*
 * Sends lottery places through the manager held in AppFacade, runs frames and reads the angle at
 * which the wheel comes to rest, also after an interrupted spin and after a view is gone.
 */
#include "world/props/boss_lottery_view.h"

#include "app/app_facade.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "world/props/extra_class_manager.h"

#include <gtest/gtest.h>

using namespace Draxen;

TEST(BossLotteryViewTest, SpinsToThePlaceThatTheScriptsChoose)
{
    const Held<ExtraClassManager> manager = Make<ExtraClassManager>();
    AppFacade::extraClassManager = manager;
    manager->StartLottery(3);  // there is none

    const Ref<GameObject> wall = GameObject::Create("wall"), wheel = GameObject::Create("wheel");
    wall->AddComponent<BossLotteryView>()->rotateRoot = &wheel->transform();
    // The resting angle is (8 - 3) / 8 of a full turn, 225 degrees; place 2 below gives 270.
    manager->StartLottery(3);  // five eighths on
    FrameLoop::RunFor(2.5f);
    EXPECT_GT(wheel->transform().localEulerAngles().y, 1);
    FrameLoop::RunFor(3);
    EXPECT_NEAR(wheel->transform().localEulerAngles().y, 225, 0.01f);

    manager->StartLottery(7);
    FrameLoop::RunFor(2);
    manager->StartLottery(2);  // before it has come to rest
    FrameLoop::RunFor(6);
    EXPECT_NEAR(wheel->transform().localEulerAngles().y, 270, 0.01f);

    const Ref<GameObject> nextWall = GameObject::Create("next wall");
    nextWall->AddComponent<BossLotteryView>()->rotateRoot = &wheel->transform();
    // The older view takes the newer one's link with it, so place 3 leaves the wheel at 270.
    DestroyNow(wall.Get());
    manager->StartLottery(3);
    FrameLoop::RunFor(6);
    EXPECT_NEAR(wheel->transform().localEulerAngles().y, 270, 0.01f) << "whichever goes, none is left";
    DestroyNow(nextWall.Get());
    manager->StartLottery(1);
    DestroyNow(wheel.Get());
    // The facade is static and would carry the manager into later tests.
    AppFacade::extraClassManager = nullptr;
}
