#pragma once

#include "core/names.h"
#include "host/maths/color.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen::Game
{

/// Lets an effect that joins late begin with the colour that it would have by now, and end on time.
class EffectGradientColor : public Component
{
public:
    struct NodeInfo {
        Ref<ParticleSystem> target;
        Color startColor, endColor;

        static void Describe(TypeBuilder<NodeInfo>& t);
    };

    void SetGradientTime(float curTime, float duration);

    std::vector<NodeInfo> nodeList;

    static void Describe(TypeBuilder<EffectGradientColor>& t);
};

}
