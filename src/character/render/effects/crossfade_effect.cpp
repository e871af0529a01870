/*
 * Moves a progress value between 0 and 1 and shows it as a dither level on materials. A start
 * method sets the direction, CommonUpdate advances the value, and ApplyToMaterial writes the level
 * and looks after the alpha test keywords. These go on when a fade leaves either end and off again
 * after a complete fade-in, except on materials that had a test of their own.
 */
#include "character/render/effects/crossfade_effect.h"

#include "app/const/shader_const.h"

namespace Draxen::Game
{

static constexpr std::string_view _ALPHATEST_ON = "_ALPHATEST_ON", _ALPHATEST_FADE_ON = "_ALPHATEST_FADE_ON";
static constexpr float HighestLevel = 15;

// With a duration of 2 the speed is 0.5, so a fade-in that starts at 0.4 ends after 1.2 seconds.
void Crossfade::StartFadeIn(float duration)
{
    active = !IsInstant(duration);
    if (active)
        speed = 1 / duration;
    else
        progress = 1;
}

void Crossfade::StartFadeOut(float duration)
{
    active = !IsInstant(duration);
    if (active)
        speed = -1 / duration;
    else
        progress = 0;
}

bool Crossfade::CommonUpdate(float deltaTime)
{
    progress += speed * deltaTime;
    if (speed < 0 ? progress <= 0 : progress >= 1) {
        progress = speed < 0 ? 0 : 1;
        active = false;
    }
    return active;
}

void CrossfadeEffect::ApplyToMaterial(const Materials& materials)
{
    if (speed > 0 && progress >= 1)
        RestoreKeywords(materials);
    else if ((speed > 0 && progress <= 0) || (speed < 0 && progress >= 1))
        EnableKeywords(materials);
    ApplyProperty(materials);
}

void CrossfadeEffect::ApplyProperty(const Materials& materials) const
{
    // Only full progress reaches 15: a progress of 0.5 gives 7.5 and so level 7.
    const float level = std::floor(Mathx::Clamp01(progress) * HighestLevel);
    ForEachMaterial(materials, [&](Material& material) {
        const auto mark = alphaTestOn.find(&material);
        const bool hasOwnTest = mark != alphaTestOn.end() && mark->second;
        material.SetVector(ShaderConst::ID_LOD_CROSSFADE_PARAM, {level, active && !hasOwnTest ? 1.0f : 0.0f, 0, 0});
    });
}

void CrossfadeEffect::EnableKeywords(const Materials& materials)
{
    ForEachMaterial(materials, [&](Material& material) {
        // Keeps the first answer: a fade-in after a complete fade-out comes here again, and by
        // then the keywords are on because of the fade itself.
        alphaTestOn.try_emplace(&material,
                                material.IsKeywordEnabled(_ALPHATEST_ON) || material.IsKeywordEnabled(_ALPHATEST_FADE_ON));
        material.EnableKeyword(_ALPHATEST_FADE_ON);
        material.EnableKeyword(_ALPHATEST_ON);
    });
}

void CrossfadeEffect::RestoreKeywords(const Materials& materials)
{
    ForEachMaterial(materials, [&](Material& material) {
        // Taking the mark out lets the next fade record the material afresh.
        const auto mark = alphaTestOn.extract(&material);
        if (!mark || mark.mapped()) return;
        material.DisableKeyword(_ALPHATEST_FADE_ON);
        material.DisableKeyword(_ALPHATEST_ON);
    });
}

}
