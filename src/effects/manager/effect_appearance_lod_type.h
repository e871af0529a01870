#pragma once

namespace Draxen::Game
{

/// Which of its model's levels of detail an effect follows.
enum class EffectAppearanceLODType : int { NONE = 0, Body = 1, RideFly = 10, Weapon = 20, Decoration = 25 };

}
