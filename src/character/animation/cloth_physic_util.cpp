/*
 * Loads the cloth settings asset and writes it to the engine, if the update configuration allows
 * it and the resource manager exists. A missing asset ends the call quietly.
 */
#include "character/animation/cloth_physic_util.h"

#include "app/app_facade.h"
#include "character/animation/physics/cloth_setting_data.h"
#include "core/game_log.h"
#include "resources/resources_manager.h"
#include "update/config/update_config.h"

namespace Draxen::Game
{

void ClothPhysicUtil::OverrideClothSetting()
{
    if (!Update::UpdateConfig::Instance().EnableClothSettingOverride() || !AppFacade::resManager) return;
    const auto data = AppFacade::resManager->LoadAsset<ClothPhysic::ClothSettingData>(ClothSettingDataPath, -1);
    if (!data) return;
    // A standard exception from saving is logged and goes no further.
    try {
        data->SaveToEngine();
        GameLog::Debug("OverrideClothSetting");
    } catch (const std::exception& error) {
        GameLog::DevError("OverrideClothSetting error {0}", error.what());
    }
}

}
