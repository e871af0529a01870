#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::Game
{

/// Marks the part of an effect that dies out after a stop without reclaim.
class EffectVanish : public Component
{
public:
    float vanishTime = 0;  // seconds

    static void Describe(TypeBuilder<EffectVanish>& t);
};

}
