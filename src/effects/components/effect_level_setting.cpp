#include "effects/components/effect_level_setting.h"

#include "host/object/describe.h"

namespace Draxen::EffectLevel
{

void EffectLevelSetting::Show(int targetLevelFromLua)
{
    const bool isKnown = targetLevelFromLua >= 0 && targetLevelFromLua <= 2;
    Show(isKnown ? static_cast<EffectLevel>(2 - targetLevelFromLua) : EffectLevel::Func);
}

void EffectLevelSetting::Describe(TypeBuilder<EffectLevelSetting>& t)
{
    t.Name("Draxen.EffectLevel.EffectLevelSetting").Base<Component>();
}

static const Registered<EffectLevelSetting> registered;

}
