/*
 * Chooses, fades and blends the colour look of the camera. StyleOf turns a key into a style, and
 * ApplyStyle writes it into the filter and the lookup settings together. When a style already
 * shows, a timed SetColorFilter only starts a fade-out; UpdateColorFilter carries it through the
 * following frames and then applies `targetMode`. The camera style, the photograph mode and the
 * death look each have a flag, and the filter is active while at least one is set. Mask
 * animations, lookup blends and stencil styles write to the same settings, so the order of calls
 * matters.
 */
#include "app/app_facade.h"
#include "core/text.h"
#include "effects/manager/camera_effect_manager.h"
#include "render/postprocess/dynamic_resolution_manager.h"
#include "render/postprocess/effects/color_effects.h"
#include "render/postprocess/post_process_layer.h"
#include "render/quality/quality_manager.h"
#include "render/utility/stencil_const.h"
#include "resources/resources_manager.h"

#include <algorithm>
#include <limits>

namespace Draxen
{

using Manager::LoadSessionKey;
using PostProcessing::ColorFilterMode;

namespace
{

constexpr std::string_view Normal = "NORMAL", Death = "DEATH";

struct Style {
    std::string_view key;
    ColorFilterMode mode;
    std::optional<float> saturation;  // a style that has one also takes a tint
    std::string_view lut;
};

// NORMAL and DEATH share a filter mode; ApplyStyle tells them apart by key. Keys are compared
// exactly, including their case.
constexpr Style styles[] = {
    {Normal, ColorFilterMode::NORMAL, {}, {}},
    {Death, ColorFilterMode::NORMAL, {}, {}},
    {"GRAY", ColorFilterMode::GRAY, 0, {}},
    {"BRIGHT", ColorFilterMode::BRIGHT, 2, {}},
    {"CLASSIC", ColorFilterMode::CLASSIC, {}, {}},
    {"MEMORIES", ColorFilterMode::LUT, {}, "Memory"},
    {"COLORPENCIL", ColorFilterMode::COLORPENCIL, {}, "COLORPENCIL"},
};

// An unlisted key becomes a lookup style whose texture has the same name: "Foo" gives mode LUT and
// texture "Foo". That result views the caller's characters, so it must not outlive the key.
Style StyleOf(std::string_view key)
{
    const auto* found = std::ranges::find(styles, key, &Style::key);
    return found != std::end(styles) ? *found : Style{key, ColorFilterMode::LUT, {}, key};
}

}

// ---- Styles

void CameraEffectManager::SetColorFilter(std::string_view key, float fadeTime, float mask)
{
    if (!colorFilterSettings) return;
    if (playerDeadColorFilterEnabled) fadeTime = 0;  // the death look stops fades, which would hide it
    const bool isStyleShowing = colorFilterSettings->filterMode.value != ColorFilterMode::NORMAL;
    // Without a style on screen there is nothing to fade out, so the new one is applied at once
    // and fades in by itself. The negated comparison also sends a NaN time this way.
    if (!(fadeTime > 0) || !isStyleShowing) return ApplyStyle(key, fadeTime, mask, Color::Clear);
    cameraColorFilterEnabled = true;
    targetMode = key;
    // A negative speed marks a fade-out. A time of 0.5 gives -2, which takes the strength from 1
    // to 0 in half a second.
    fadeSpeed = -1 / fadeTime;
    UpdateColorFilterState();
}

void CameraEffectManager::SetColorFilter(std::string_view key, Color color)
{
    if (colorFilterSettings) ApplyStyle(key, 0, 0, color);
}

void CameraEffectManager::ApplyStyle(std::string_view key, float fadeTime, float mask, Color color)
{
    PostProcessing::ColorFilter& filter = *colorFilterSettings;
    PostProcessing::Lut& lut = *lutSettings;
    // Drops what the former style left behind, such as the saturation of GRAY, so it must come
    // before the overrides below.
    filter.SetAllOverridesTo(false);
    lut.SetAllOverridesTo(false);
    filter.mask.Override(mask);
    lut.mask.Override(mask);

    const Style style = StyleOf(key);
    // The death look has a flag of its own and must not count as a camera style, or it would take
    // part in the fades.
    cameraColorFilterEnabled = key != Normal && key != Death;
    filter.active = key != Normal || playerDeadColorFilterEnabled || photoColorFilterEnabled;
    filter.filterMode.Override(style.mode);
    if (style.saturation) {
        filter.saturation.Override(*style.saturation);
        filter.color.Override(color);
    }
    // A style without a texture clears the old one. If loading fails the value is null too, and
    // the next line then leaves the lookup inactive.
    lut.userLut.Override(style.lut.empty() ? nullptr : GetLutByName(style.lut));
    lut.active = static_cast<bool>(lut.userLut.value);
    // DEATH is not remembered, so SetPlayerDeadMode can bring back the style from before it. That
    // method may pass `curMode` itself as the key, hence the temporary string instead of an
    // assignment from a view into the same string.
    if (key != Death) curMode = std::string(key);

    const bool fadesIn = fadeTime > 0;
    targetMode = Normal;
    fadeSpeed = fadesIn ? 1 / fadeTime : 0;
    // A fade-in starts from strength 0 and is raised frame by frame; otherwise the style has full
    // strength at once.
    filter.strength.Override(fadesIn ? 0 : 1);
    lut.blend.Override(fadesIn ? 0 : 1);
    if (fadesIn) UpdateColorFilterState();
}

// Resets only the manager's own state and touches no settings, so EndEffects can call it after the
// volume is gone.
void CameraEffectManager::ForgetStyles()
{
    curMode = targetMode = Normal;
    fadeSpeed = 0;
    cameraColorFilterEnabled = photoColorFilterEnabled = playerDeadColorFilterEnabled = false;
    filterMaskAnim = {};
    colorLutBlending = colorLutBlendingToNull = false;
}

void CameraEffectManager::UpdateColorFilterState()
{
    if (!targetCamera || !colorFilterSettings) return;
    colorFilterSettings->active = playerDeadColorFilterEnabled || cameraColorFilterEnabled || photoColorFilterEnabled;
    // A step of zero seconds brings the lookup blend or the death tint in line at once, without
    // moving the fade.
    UpdateColorFilter(0);
}

void CameraEffectManager::UpdateColorFilter(float deltaTime)
{
    constexpr float playerDeadColorFilterFadeSpeed = 1;
    if (!targetCamera || !colorFilterSettings) return;
    PostProcessing::ColorFilter& filter = *colorFilterSettings;
    if (playerDeadColorFilterEnabled) {
        // The tint's alpha rises from 0 to 1 within a second. Returning here holds any style fade
        // still while the death look lasts.
        playerDeadFilterColor.a = std::min(playerDeadFilterColor.a + playerDeadColorFilterFadeSpeed * deltaTime, 1.0f);
        return filter.color.Override(playerDeadFilterColor);
    }
    if (!cameraColorFilterEnabled) return;

    // With strength 1, speed -2 and frames of 0.1 s this runs 0.8, 0.6 and so on down to about 0.
    // Only the upper end is clamped, since falling to 0 or below is what ends a fade-out.
    const float strength = filter.strength;
    if ((strength <= 1 && fadeSpeed > 0) || (strength >= 0 && fadeSpeed < 0))
        filter.strength.Override(std::min(strength + fadeSpeed * deltaTime, 1.0f));
    lutSettings->blend.Override(filter.strength);
    // The test of the speed keeps a fade-in, which also begins at strength 0, from being taken for
    // a finished fade-out.
    if (filter.strength > 0 || fadeSpeed >= 0) return;

    // Copied because ApplyStyle overwrites `targetMode` while it holds a view of the key.
    const std::string next = targetMode;
    // The negative reciprocal recovers the fade time: speed -2 gives 0.5 s, so the new style fades
    // in as long as the old one faded out. NORMAL has nothing to fade in. The new speed is then
    // positive or zero, so the nested update cannot come back here.
    ApplyStyle(next, next == Normal ? 0 : -1 / fadeSpeed, 0, Color::Clear);
}

void CameraEffectManager::SetPlayerDeadMode(bool enable)
{
    if (!colorFilterSettings) return;
    // Must run before ApplyStyle, which resets both `targetMode` and `fadeSpeed`.
    if (fadeSpeed < 0) curMode = targetMode;  // the style that the fade leads to returns afterwards
    playerDeadColorFilterEnabled = enable;
    playerDeadFilterColor = Color::White.WithAlpha(0);
    ApplyStyle(enable ? Death : curMode, 0, 0, Color::Clear);
    // ApplyStyle skips this update when it does not fade, so it is called here to write the
    // transparent starting tint.
    UpdateColorFilterState();
}

Ref<Texture2D> CameraEffectManager::GetLutByName(std::string_view name)
{
    // An entry whose texture has become null is loaded again. Failed loads are not stored, so the
    // next call tries once more.
    if (const auto known = lutTable.find(name); known != lutTable.end() && known->second) return known->second;
    const auto loaded =
        AppFacade::resManager->LoadAsset<Texture2D>(Format("Shader/Textures/Lut/{0}.png", name), LoadSessionKey::InvalidKey);
    if (loaded) lutTable[std::string(name)] = loaded;
    return loaded;
}

// ---- The photograph mode

void CameraEffectManager::EnableColorFilter(bool enabled)
{
    if (!colorFilterSettings) return;
    PostProcessing::ColorFilter& filter = *colorFilterSettings;
    filter.SetAllOverridesTo(false);
    filter.color.Override(Color::Clear);
    filter.filterMode.Override(ColorFilterMode::NORMAL);
    photoColorFilterEnabled = enabled;
    filter.active = enabled || playerDeadColorFilterEnabled || cameraColorFilterEnabled;
    // Entering the mode ends here; the rest is the clean-up on leaving it.
    if (enabled) return filter.mask.Override(0);

    // Takes the texture out of the settings before the loop unloads it, so that the lookup does
    // not keep pointing at an unloaded one.
    ResetColorGrading();
    for (auto& [name, texture] : lutTable) AppFacade::resManager->UnloadAsset(texture, LoadSessionKey::InvalidKey);
    lutTable.clear();
}

void CameraEffectManager::SetBrightness(float brightness)
{
    // ApplyStyle and EnableColorFilter clear this override, so a value has to be set after them to
    // last. The same holds for contrast and saturation.
    if (colorFilterSettings) colorFilterSettings->brightness.Override(brightness);
}

void CameraEffectManager::SetContrast(float contrast)
{
    if (colorFilterSettings) colorFilterSettings->contrast.Override(contrast);
}

void CameraEffectManager::SetSaturation(float saturation)
{
    // GRAY and BRIGHT work through the same parameter, so this replaces their value until the next
    // style.
    if (colorFilterSettings) colorFilterSettings->saturation.Override(saturation);
}

float CameraEffectManager::GetBrightness() const
{
    return colorFilterSettings ? colorFilterSettings->brightness.value : 0;
}

float CameraEffectManager::GetContrast() const
{
    return colorFilterSettings ? colorFilterSettings->contrast.value : 0;
}

float CameraEffectManager::GetSaturation() const
{
    return colorFilterSettings ? colorFilterSettings->saturation.value : 0;
}

void CameraEffectManager::UpdateFilterSpecularColor(Color color)
{
    if (colorFilterSettings) colorFilterSettings->filterSpecularColor.Override(color);
}

// ---- The mask

void CameraEffectManager::PlayColorFilterMaskAnim(std::string_view filterKey, float start, float end, float time)
{
    if (!colorFilterSettings) return;
    // Goes first because it clears the overrides and sets the mode to NORMAL, which would wipe a
    // style applied before it.
    EnableColorFilter(true);
    SetColorFilter(filterKey, 0, start);
    filterMaskAnim = {.start = start, .end = end, .time = time, .isRunning = true};
}

void CameraEffectManager::UpdateColorFilterMaskAnim(float deltaTime)
{
    MaskAnimation& animation = filterMaskAnim;
    if (!animation.isRunning) return;
    // A time of zero or less makes the progress infinite, so the animation ends in this step.
    animation.progress += animation.time > 0 ? deltaTime / animation.time : Mathx::Infinity;
    // The step that ends the animation still writes its mask below.
    animation.isRunning = animation.progress <= 1;
    // The mask is the complement of the animated value: from 0 to 1, a quarter of the way gives
    // 0.75.
    const float mask = 1 - Mathx::Lerp(animation.start, animation.end, animation.progress);
    colorFilterSettings->mask.Override(mask);
    lutSettings->mask.Override(mask);
}

// ---- Blending towards a lookup texture

void CameraEffectManager::ColorBlendTo(Texture2D* lutBlendTexture, float blendTimeInSec)
{
    if (!lutSettings) return;
    if (lutBlendTexture) lutSettings->userLut.Override(lutBlendTexture);
    colorLutBlendingToNull = !lutBlendTexture;
    // A new texture blends in from 0; without one, the present texture stays and blends out from
    // 1.
    lutSettings->blend.Override(lutBlendTexture ? 0 : 1);
    colorLutBlendingSpeed = blendTimeInSec > 0 ? 1 / blendTimeInSec : std::numeric_limits<float>::max();
    // Null with no texture present leaves nothing to blend, so the lookup just goes inactive.
    colorLutBlending = static_cast<bool>(lutSettings->userLut.value);
    lutSettings->active = colorLutBlending;
}

void CameraEffectManager::UpdateColorLut(float deltaTime)
{
    if (!colorLutBlending) return;
    const float target = colorLutBlendingToNull ? 0 : 1;
    lutSettings->blend.Override(Mathx::MoveTowards(lutSettings->blend, target, deltaTime * colorLutBlendingSpeed));
    // The exact comparison works because MoveTowards lands on the target itself instead of passing
    // it.
    colorLutBlending = lutSettings->blend != target;
    // The texture is removed only after it has faded out completely, which avoids a visible jump.
    if (!colorLutBlending && colorLutBlendingToNull) ResetColorGrading();
}

void CameraEffectManager::ResetColorGrading()
{
    if (!lutSettings) return;
    lutSettings->userLut.Override(nullptr);
    lutSettings->active = false;
    colorLutBlending = colorLutBlendingToNull = false;
}

void CameraEffectManager::SetStencilPost(bool enable, std::string_view lutName)
{
    using GraphicUtility::StencilConst;
    using PostProcessing::Antialiasing;
    if (!postProcessLayer) return;
    if (!enable) {
        EndStencilPost();
        EnableColorFilter(false);
        return SetColorFilter(Normal, 0, 0);
    }
    postProcessLayer->AskForStencil(this, {true, StencilConst::CHARACTER_MAJOR, StencilConst::FULL_MASK});
    // Multisampling gives way to FXAA while the stencil is in use; the flag records that
    // EndStencilPost has to restore the quality setting.
    if (const Antialiasing mode = postProcessLayer->antialiasingMode;
        mode == Antialiasing::MSAA_4X || mode == Antialiasing::MSAA_8X) {
        AppFacade::qualityManager->OnApplyAAQuality(Quality::AAQualityLevel::FXAA_100);
        stencilReplacesMsaa = true;
    }
    EnableColorFilter(true);
    SetColorFilter(lutName, 0, 0);

    auto& resolution = PostProcessing::DynamicResolutionManager::Instance();
    // The scale is set to 1 before the lock, so that the full size is what gets held.
    resolution.ForceUpdateScaleBuffer(1);
    resolution.LockResolution(postProcessLayer, true);
}

void CameraEffectManager::EndStencilPost()
{
    // The empty request replaces the one made under the same owner. EndEffects also calls this
    // with no stencil style on, so it has to cope without a layer.
    if (postProcessLayer) postProcessLayer->AskForStencil(this, {});
    // The exchange reads and clears the flag together, so the antialiasing is restored once, and
    // only if it had been replaced.
    if (const auto& quality = AppFacade::qualityManager; std::exchange(stencilReplacesMsaa, false))
        quality->OnApplyAAQuality(quality->settings().aaQuality);
    PostProcessing::DynamicResolutionManager::Instance().LockResolution(postProcessLayer, false);
}

}
