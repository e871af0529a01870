#pragma once

#include "core/names.h"

namespace Draxen::Game
{

/// The game's own settings for cloth.
class ClothPhysicUtil
{
public:
    static void OverrideClothSetting() {}  // TODO(character/animation): load the cloth settings and hand them to the host
};

}
