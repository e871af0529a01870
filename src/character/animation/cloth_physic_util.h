#pragma once

#include "core/names.h"

namespace Draxen::Game
{

/// The game's own settings for cloth.
class ClothPhysicUtil
{
public:
    static void OverrideClothSetting() {}  // the host simulates no cloth
};

}
