#pragma once

#include "core/names.h"
#include "host/scene/component.h"
#include "host/scene/routine.h"

namespace Draxen::Utility
{

/// Lets an effect fade away instead of vanishing.
class EffectFade : public Component
{
public:
    // seconds; with a negative one it never fades, nor calls back
    float duration = 0;
    float delay = 0;

    void Play(Callback<void()> onFinished);

    static void Describe(TypeBuilder<EffectFade>& t);

private:
    Routine Fade(Callback<void()> onFinished);
};

}
