#pragma once

#include "core/names.h"
#include "host/maths/color.h"
#include "host/scene/component.h"

namespace Draxen::Game
{

/// A skill's light, which all shaders see. Only one shines at a time.
class EffectLightParam : public Component
{
public:
    void SetEffectLightEnabled();  // in place of the one that shines
    void SetEffectLightDisable();
    void ApplyLight() const;
    void SampleAnimation(float time);

    Color color;
    float intensity = 0, range = 10;
    Ref<AnimationClip> clip;  // animates those three

    static void Describe(TypeBuilder<EffectLightParam>& t);

protected:
    void LateUpdate() override { ApplyLight(); }  // it goes with its effect
    void OnDisable() override { SetEffectLightDisable(); }

private:
    bool effectLightEnabled() const { return lastLightParam.Get() == this; }

    inline static Ref<EffectLightParam> lastLightParam;
};

}
