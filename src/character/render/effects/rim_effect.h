#pragma once

#include "character/render/effects/model_effect.h"
#include "host/maths/curve.h"
#include "host/object/data_asset.h"

namespace Draxen::Game
{

/// The look of one rim glow.
class RimConfig : public DataAsset
{
public:
    enum class HighlightOption : int { ALL, MAIN_WEAPON, SECONDARY_WEAPON, BODY };

    Color rimColorBlend = Color::White;
    float rimClipBlend = 1, rimContrastBlend = 1;
    Color rimColorAdd = Color::White;
    float rimClipAdd = 1, rimContrastAdd = 1;
    float rimNormalIntensity = 1;
    AnimationCurve breathCurve = AnimationCurve::Linear(0, 1, 1, 1);  // both over the seconds since the glow began
    AnimationCurve flowCurve = AnimationCurve::Linear(0, 0, 1, 0);
    HighlightOption highlightOption = HighlightOption::ALL;  // only stored: the caller chooses the target
    float fadeIn = 0, fadeOut = 0;                           // seconds

    static void Describe(TypeBuilder<RimConfig>& t);
};

/// Lights the edges of a model's parts.
class RimEffect final : public ModelEffect
{
public:
    Ref<RimConfig> rimConfig;

    bool UpdateTick(float deltaTime) override;
    void Destroy() override;
    void ApplyToMaterial(const Materials& materials) const override;

private:
    Vector4 compositeParamsA, compositeParamsB;  // as of the last tick
};

}
