#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::EffectLevel
{

/// Shows an effect in more or less detail.
class EffectLevelSetting : public Component
{
public:
    enum class EffectLevel : int { OnlyFunc = -2, Func, Low, Mid, High };

    EffectLevel currentEffectLevel = EffectLevel::High;  // the one applied last

    void Show(EffectLevel target) { currentEffectLevel = target; }
    void Show(int targetLevelFromLua);  // 0 is the highest, 2 the lowest, any other shows only what the effect needs

    static void Describe(TypeBuilder<EffectLevelSetting>& t);
};

}
