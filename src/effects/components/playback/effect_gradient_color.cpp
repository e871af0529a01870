/*
 * Restarts a set of particle systems so that they cover only the time that is left, beginning with
 * a colour between start and end that matches the time already passed.
 */
#include "effects/components/playback/effect_gradient_color.h"

#include "host/object/describe.h"
#include "host/particles/particle_system.h"

namespace Draxen::Game
{

void EffectGradientColor::SetGradientTime(float curTime, float duration)
{
    // Stopping a system takes its children along, so a separate pass keeps it from halting one
    // that was already restarted.
    for (const NodeInfo& node : nodeList) {
        if (node.target) node.target->Stop(true, true);
    }
    // At 3 s of 10 this is 0.3: the remaining 7 s begin 30% of the way to the end colour. A
    // duration of 0 counts as fully passed.
    const float passed = duration != 0 ? curTime / duration : 1;
    for (const auto& [target, startColor, endColor] : nodeList) {
        if (!target) continue;
        target->main.duration = duration - curTime;
        target->main.startLifetime = duration - curTime;
        target->colorOverLifetime.enabled = true;
        target->colorOverLifetime.color =
            Gradient{{{Color::Lerp(startColor, endColor, passed), 0}, {endColor, 1}}, {{1, 0}, {1, 1}}};
        target->Play();
    }
}

void EffectGradientColor::NodeInfo::Describe(TypeBuilder<NodeInfo>& t)
{
    t.Name("Draxen.Game.EffectGradientColor.NodeInfo");
    t.Saved("target", &NodeInfo::target);
    t.Saved("startColor", &NodeInfo::startColor);
    t.Saved("endColor", &NodeInfo::endColor);
}

void EffectGradientColor::Describe(TypeBuilder<EffectGradientColor>& t)
{
    t.Name("Draxen.Game.EffectGradientColor").Base<Component>();
    t.Saved("nodeList", &EffectGradientColor::nodeList);
}

static const Registered<EffectGradientColor::NodeInfo, EffectGradientColor> registered;

}
