/*
 * Spins a wheel by a computed angle and opens its doors for the duration. StartLottery fixes the
 * angle and the new position, Update turns the wheel frame by frame, and Rest sets the exact final
 * angle before the doors close. currentAngle changes only in Rest, so each spin builds on the
 * previous resting place.
 */
#include "world/props/boss_lottery_view.h"

#include "app/app_facade.h"
#include "audio/audio_manager.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "world/props/extra_class_manager.h"

#include <cmath>

namespace Draxen
{

void BossLotteryView::Awake()
{
    AppFacade::extraClassManager->RegisterBossLottery(this);
}

void BossLotteryView::Start()
{
    if (doorRoot) doorRoot->gameObject().Collect(doors);
    for (const Ref<ClipPlayer>& door : doors) {  // closed, at the first frame of opening
        door->Play(OPEN_DOOR_ANI);
        door->Sample();
        door->Stop();
    }
}

void BossLotteryView::OnDestroy()
{
    DZBehaviour::OnDestroy();
    AppFacade::extraClassManager->UnregisterBossLottery(this);
}

void BossLotteryView::StartLottery(int endPos)
{
    if (totalPos == 0) return GameLog::Error("the wheel {0} has no positions", name());
    // A spin still under way is finished at once. This must come before rotateAngle is
    // overwritten, because Rest adds the old angle to currentAngle.
    if (inRotate) Rest();
    const int64_t steps =
        int64_t{currentPos} - endPos + (currentPos > endPos ? 0 : totalPos);  // a full turn to where it is already
    // The wheel turns towards lower positions. From 2 to 5 of 8 that is 2 - 5 + 8 = 5 steps, or
    // 225 degrees; with the minimum of 360 the spin covers 585.
    rotateAngle = minRotateAngle + static_cast<float>(steps * 360 / totalPos);
    rotateCurrentTime = 0;
    inRotate = true;
    currentPos = endPos;
    SetDoorStatus(true);
}

void BossLotteryView::SetDoorStatus(bool open)
{
    for (const Ref<ClipPlayer>& door : doors) {
        if (door) door->Play(open ? OPEN_DOOR_ANI : CLOSE_DOOR_ANI);
    }
    // The sound belongs to closing only and is placed at the player, so without a player it is
    // left out.
    if (const auto me = AppFacade::me(); me && !open)
        AppFacade::audioManager->PlayAudioAt(closeDoorAudio, me->positionAgent->position(), 0, nullptr, 0);
}

void BossLotteryView::Rest()
{
    // Uses the planned angle, not the sum of the frames, so frame times don't shift the result.
    // From rest at 0, a spin of 585 ends at 225.
    currentAngle = std::fmod(currentAngle + rotateAngle, 360.0f);
    rotateRoot->SetLocalEulerAngles({0, currentAngle, 0});
    inRotate = false;
}

void BossLotteryView::Update()
{
    if (!inRotate) return;
    if (rotateCurrentTime >= rotateTime) {
        Rest();
        return SetDoorStatus(false);
    }
    rotateCurrentTime += Time::deltaTime;
    // Speed rises evenly to the middle and falls evenly after it, so the mean is half the peak.
    // For 585 degrees in 5 seconds the peak is 234 degrees per second, at 2.5 seconds.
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
    t.Saved<Access::None>("doorRoot", &BossLotteryView::doorRoot);
}

static const Registered<BossLotteryView> registered;

}
