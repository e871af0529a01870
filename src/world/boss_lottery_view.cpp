/*
 * Turns a wheel by at least `minRotateAngle` and on to a chosen position, speeding up for half the
 * time and slowing down for the other half. `StartLottery` only works out the angle and sets the
 * flag; `Update` does the turning frame by frame and ends with the exact angle. The view is known
 * to the extra class manager from `Awake` to `OnDestroy`.
 */
#include "world/boss_lottery_view.h"

#include "app/app_facade.h"
#include "app/extra_class_manager.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

#include <cmath>

namespace Draxen
{

void BossLotteryView::Awake()
{
    AppFacade::extraClassManager->RegisterBossLottery(this);
}

void BossLotteryView::OnDestroy()
{
    DZBehaviour::OnDestroy();
    AppFacade::extraClassManager->UnregisterBossLottery(this);
}

void BossLotteryView::StartLottery(int endPos)
{
    // Angles grow as positions fall: from 2 to 5 of 8 is 2 - 5 + 8 = 5 steps, so 225 degrees on
    // top of the least angle.
    const int steps = currentPos - endPos + (currentPos > endPos ? 0 : totalPos);  // a full turn to where it is already
    rotateAngle = minRotateAngle + static_cast<float>(steps * 360 / totalPos);
    rotateCurrentTime = 0;
    inRotate = true;
    currentPos = endPos;
}

void BossLotteryView::Update()
{
    if (!inRotate) return;
    // The end angle comes from the last rest angle and not from the summed frames, so frame time
    // errors don't add up from spin to spin.
    if (rotateCurrentTime >= rotateTime) {
        currentAngle = std::fmod(currentAngle + rotateAngle, 360.0f);
        rotateRoot->SetLocalEulerAngles({0, currentAngle, 0});
        inRotate = false;
        return;
    }
    rotateCurrentTime += Time::deltaTime;
    // The speed over time is a triangle whose area is the whole angle: 585 degrees in 5 seconds
    // need a peak of 234 degrees per second.
    const float maxSpeed = 2 * rotateAngle / rotateTime;  // reached half-way
    const float way = std::min(rotateCurrentTime, rotateTime - rotateCurrentTime);
    const float speed = maxSpeed * way * 2 / rotateTime;
    rotateRoot->SetLocalEulerAngles({0, rotateRoot->localEulerAngles().y + speed * Time::deltaTime, 0});
}

void BossLotteryView::Describe(TypeBuilder<BossLotteryView>& t)
{
    t.Name("BossLotteryView").Base<DZBehaviour>();
    t.Saved<Access::None>("minRotateAngle", &BossLotteryView::minRotateAngle);
    t.Saved<Access::None>("rotateTime", &BossLotteryView::rotateTime);
    t.Saved<Access::None>("totalPos", &BossLotteryView::totalPos);
    t.Saved<Access::None>("rotateRoot", &BossLotteryView::rotateRoot);
}

static const Registered<BossLotteryView> registered;

}
