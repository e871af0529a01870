/*
 * Turns a rim configuration into shader values for a model's parts. Each tick samples the two
 * curves at the elapsed time and packs the result into two vectors, which ApplyToMaterial later
 * writes along with the colours, so a tick has to come before the first write. The effect goes
 * dark when its fade-out ends or its configuration is gone.
 */
#include "character/render/effects/rim_effect.h"

#include "host/object/describe.h"

namespace Draxen::Game
{

static constexpr std::string_view _RIMEFFECT_ON = "_RIMEFFECT_ON";
static const PropertyId colorBlendId = PropertyKey("_RimColorBlend").id;
static const PropertyId colorAddId = PropertyKey("_RimColorAdd").id;
static const PropertyId paramsAId = PropertyKey("_RimCompositeParamsA").id;
static const PropertyId paramsBId = PropertyKey("_RimCompositeParamsB").id;

bool RimEffect::UpdateTick(float deltaTime)
{
    // Taken before the base tick, which may end the effect: the result is then true once more, and
    // that last write switches the keyword off.
    const bool wasActive = active;
    // Its result is not used, because the curves go on changing after the fade is complete.
    ModelEffect::UpdateTick(deltaTime);
    const RimConfig* config = rimConfig.Get();
    if (!config) active = false;  // it was unloaded under the glow
    if (!active) return wasActive;

    compositeParamsA = {config->rimClipBlend, config->rimContrastBlend, config->rimClipAdd, config->rimContrastAdd};
    compositeParamsB = {config->rimNormalIntensity, config->breathCurve.Evaluate(elapsed), config->flowCurve.Evaluate(elapsed),
                        progress};
    return true;
}

void RimEffect::Destroy()
{
    ModelEffect::Destroy();
    rimConfig = nullptr;
}

void RimEffect::ApplyToMaterial(const Materials& materials) const
{
    const RimConfig* config = active ? rimConfig.Get() : nullptr;
    ForEachMaterial(materials, [&](Material& material) {
        // An inactive effect is still written, since a keyword stays on until it is disabled.
        if (!config) return material.DisableKeyword(_RIMEFFECT_ON);
        material.EnableKeyword(_RIMEFFECT_ON);
        material.SetColor(colorBlendId, config->rimColorBlend);
        material.SetColor(colorAddId, config->rimColorAdd);
        material.SetVector(paramsAId, compositeParamsA);
        material.SetVector(paramsBId, compositeParamsB);
    });
}

void RimConfig::Describe(TypeBuilder<RimConfig>& t)
{
    t.Name("Draxen.Game.RimConfig").Base<DataAsset>();
    t.Saved("rimColorBlend", &RimConfig::rimColorBlend);
    t.Saved("rimClipBlend", &RimConfig::rimClipBlend);
    t.Saved("rimContrastBlend", &RimConfig::rimContrastBlend);
    t.Saved("rimColorAdd", &RimConfig::rimColorAdd);
    t.Saved("rimClipAdd", &RimConfig::rimClipAdd);
    t.Saved("rimContrastAdd", &RimConfig::rimContrastAdd);
    t.Saved("rimNormalIntensity", &RimConfig::rimNormalIntensity);
    t.Saved("breathCurve", &RimConfig::breathCurve);
    t.Saved("flowCurve", &RimConfig::flowCurve);
    t.Saved("highlightOption", &RimConfig::highlightOption);
    t.Saved("fadeIn", &RimConfig::fadeIn);
    t.Saved("fadeOut", &RimConfig::fadeOut);
}

static const Registered<RimConfig> registered;

}
