/*
 * Calls back once the delay and then the duration have passed.
 */
#include "effects/components/effect_fade.h"

#include "host/object/describe.h"

namespace Draxen::Utility
{

void EffectFade::Play(Callback<void()> onFinished)
{
    if (delay < 0 || duration < 0) return;
    // A second Play replaces the first, whose callback is then dropped. The check above comes
    // first, so a refused call leaves a running fade alone.
    StopAllRoutines();
    StartRoutine(Fade(std::move(onFinished)));
}

Routine EffectFade::Fade(Callback<void()> onFinished)
{
    co_await WaitSeconds{delay};
    co_await WaitSeconds{duration};
    onFinished();
}

void EffectFade::Describe(TypeBuilder<EffectFade>& t)
{
    t.Name("Draxen.Utility.EffectFade").Base<Component>();
    t.Saved<Access::None>("duration", &EffectFade::duration);
    t.Saved<Access::None>("delay", &EffectFade::delay);
}

static const Registered<EffectFade> registered;

}
