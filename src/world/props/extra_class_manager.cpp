/*
 * Passes a request for a lottery spin on to the one wheel that is registered. The wheel registers
 * itself in Awake and withdraws in OnDestroy.
 */
#include "world/props/extra_class_manager.h"

#include "host/object/describe.h"
#include "world/props/boss_lottery_view.h"

namespace Draxen
{

void ExtraClassManager::RegisterBossLottery(BossLotteryView* view)
{
    // There is one slot, so a later wheel replaces the earlier one.
    bossLottery = view;
}

void ExtraClassManager::UnregisterBossLottery(BossLotteryView*)
{
    bossLottery = nullptr;
}

void ExtraClassManager::StartLottery(int endPos)
{
    // Without a registered wheel the request is dropped silently.
    if (bossLottery) bossLottery->StartLottery(endPos);
}

void ExtraClassManager::Describe(TypeBuilder<ExtraClassManager>& t)
{
    t.Name("ExtraClassManager").Base<DZ::Core::BaseManager>();
    t.Method("RegisterBossLottery", &ExtraClassManager::RegisterBossLottery);
    t.Method("UnregisterBossLottery", &ExtraClassManager::UnregisterBossLottery);
    t.Method("StartLottery", &ExtraClassManager::StartLottery);
}

static const Registered<ExtraClassManager> registered;

}
