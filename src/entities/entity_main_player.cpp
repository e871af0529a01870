#include "entities/entity_main_player.h"

namespace Draxen::Entites
{

void EntityMainPlayer::OnDestroyEntity()
{
    EntityPlayer::OnDestroyEntity();

    // A script's closure holds the entity, so these would keep both alive for good.
    actionTriggerEnter = nullptr;
    actionTriggerExit = nullptr;
    actionNearWaterArea = nullptr;
    actionKeyDown = nullptr;
    actionPanelKeyDown = nullptr;
    actionPanelKeyUp = nullptr;
    actionPosReset = nullptr;
    actionGMBridgeFunc1 = nullptr;
    actionGMBridgeFunc2 = nullptr;
}

}
