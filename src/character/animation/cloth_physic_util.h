#pragma once

#include "core/names.h"

#include <string_view>

namespace Draxen::Game
{

/// The game's own settings for cloth.
class ClothPhysicUtil
{
public:
    static constexpr std::string_view CLOTH_MAT_NAME = "clothSimMatetrial";
    static constexpr std::string_view CLOTH_SIM_BODY_NAME = "_clothsimbody";  // ends the name of a simulation body
    static constexpr std::string_view ClothSettingDataPath = "Adapter/Prefabs/Character/cloth_setting_data.asset";

    static void OverrideClothSetting();  // at start-up, unless the update configuration forbids it
};

}
