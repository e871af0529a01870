#pragma once

#include "app/base_manager.h"

namespace Draxen
{

class BossLotteryView;

/// Holds the lottery wheel of the scene for the scripts.
class ExtraClassManager : public DZ::Core::BaseManager
{
public:
    void RegisterBossLottery(BossLotteryView* view);
    void UnregisterBossLottery(BossLotteryView* view);  // forgets whichever is registered
    void StartLottery(int endPos);

    static void Describe(TypeBuilder<ExtraClassManager>& t);

private:
    Ref<BossLotteryView> bossLottery;
};

}
