/*
 * Turns the blended rain model into falling particles, screen drops, wet or snowy ground,
 * lightning flags and shelter state. ApplyValue puts the rain and snow amounts into WeatherContext
 * first, and the particle, splash and ground steps read them from there. The ticks then move the
 * particles and exchange the ripple textures. Reset ends the weather, whereas Stop silences it but
 * keeps the settings for a later apply. Entering or leaving a shelter changes where rain falls,
 * and takes effect at once if anything is falling.
 */
#include "weather/layers/rain_component.h"

#include "host/render/materials/shader_globals.h"
#include "host/render/textures/texture.h"
#include "host/scene/transform.h"
#include "weather/effects/fake_god_ray.h"
#include "weather/effects/lightning_renderer.h"
#include "weather/weather_area_data.h"
#include "weather/weather_const.h"
#include "weather/weather_lua.h"
#include "weather/weather_manager.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

static bool HasSnow(const RainModel& model)
{
    return model.enabled && model.settings.snowOn > 0.5f;
}

static bool IsFalling()
{
    return WeatherContext::isRaining() || WeatherContext::isSnowing();
}

// ---- Applying

void RainComponent::SetFadeTarget(const RainModel& model, HourType hour, int weather)
{
    WeatherComponent::SetFadeTarget(model, hour, weather);
    // Reads `to`, so it has to follow the base call that sets the target.
    WeatherContext::isFadingToRain = to.enabled && to.settings.rainOn > 0.5f;
}

void RainComponent::ApplyValue(float amount)
{
    if (!current.enabled) return Reset();
    // Kept for the mist and for ApplyQuality, which applies again at the same amount. It is stored
    // even under water.
    amount_ = amount;
    const float rain = current.settings.rainOn * amount, snow = current.settings.snowOn * amount;
    // The choice changes just at the two ends. Snow that grows from 0 lags all the way, and if it
    // breaks off at 0.4 it returns along the same curve; once whole, it melts along the other one.
    if (snow < 0.001f || snow > 0.999f) coverLags = snow < 0.5f;
    if (WeatherContext::underWater) return Stop();  // the next apply above water brings the same weather back

    WeatherContext::rainAmount = rain;
    WeatherContext::snowAmount = snow;
    ApplyRainParticles();
    ApplySplashes();
    ApplyGround();
    InvokeStatusChangedEvent();
    UpdateLightningFlags();
}

void RainComponent::PrepareRainParticles()
{
    const bool sheltered = WeatherContext::isInShelter;
    // In a shelter each window gets its own emitter, so a shelter without windows has no rain.
    // Outdoors a single emitter without a fixed position is enough.
    rainParticlesCount = sheltered ? shelterWindows.size() : 1;
    while (rainParticlesList.size() < rainParticlesCount) rainParticlesList.emplace_back().Init(*context);
    // The list doesn't shrink. After a shelter with three windows, the second and third emitters
    // stay for later use but are set to zero here.
    for (size_t i = 0; i < rainParticlesList.size(); ++i) {
        if (i < rainParticlesCount)
            rainParticlesList[i].SetRainPosition(sheltered ? std::optional(shelterWindows[i]) : std::nullopt);
        else
            rainParticlesList[i].Apply(current, 0, 0, 0);
    }
    rainSplashParticles.Init(*context);
    rainScreenParticles.Init(*context);
    snowScreenParticles.Init(*context);
}

void RainComponent::ApplyRainParticles()
{
    PrepareRainParticles();
    const float rain = WeatherContext::rainAmount * quality.rainDropReduce;
    const float snow = SnowParticleAmount(WeatherContext::snowAmount) * quality.snowDropReduce;
    // The mist follows the layer's overall amount, not that of the rain.
    const float mist = amount_ * quality.rainMistReduce;
    for (size_t i = 0; i < rainParticlesCount; ++i) rainParticlesList[i].Apply(current, rain, snow, mist);
}

void RainComponent::ApplySplashes()
{
    const float rain = WeatherContext::rainAmount;
    // A splash or screen effect that is switched off still gets an apply with 0, so that what it
    // showed before goes away.
    rainSplashParticles.Apply(current, rainSplashActive ? rain * quality.rainSplashReduce : 0);
    rainScreenParticles.Apply(current, rainScreenActive ? rain * quality.rainScreenReduce : 0);
    snowScreenParticles.Apply(snowScreenActive ? WeatherContext::snowAmount : 0);
}

void RainComponent::ApplyGround()
{
    const RainSettings& s = current.settings;
    const bool raining = WeatherContext::isRaining(), snowing = WeatherContext::isSnowing(), snowLies = s.snowStrength > 0.001f;
    // The ground uses its own curve, so the cover can differ from the amount of falling flakes.
    const float snow = snowing ? SnowMaterialAmount(WeatherContext::snowAmount) : 0;
    WeatherContext::snowCoverAmount = s.snowStrength * snow;

    if (raining || snow > 0.001f)
        ShaderGlobals::SetVector(Ids::RAIN_SNOW_PARAMS, {WeatherContext::rainAmount, snow, s.albedoFactor, s.snowStrength});
    // The keyword is needed for wet ground or for lying snow; flakes with a `snowStrength` near 0
    // don't turn it on.
    if (raining || (snowLies && snow > 0.001f)) {
        ShaderGlobals::EnableKeyword(WeatherConst::KEYWORD_RAIN_MAP);
        ShaderGlobals::SetFloat(Ids::RAIN_RIPPLE_STRENGTH,
                                WeatherContext::isInShelter ? 0 : s.rippleStrength * WeatherContext::rainAmount);
        ShaderGlobals::SetFloat(Ids::RAIN_RIPPLE_TILING, 0.25f);
    } else {
        ShaderGlobals::DisableKeyword(WeatherConst::KEYWORD_RAIN_MAP);
    }
    // Snow takes the place of the ripples.
    if (snowLies && (raining ? snow > 0.5f : snowing))
        ShaderGlobals::SetTexture(Ids::RAIN_RIPPLE_NORMAL, textures.GetSnowParamsTexture());
}

/// Flakes start or stop at the beginning of a fade instead of thinning.
float RainComponent::SnowParticleAmount(float snow) const
{
    if (HasSnow(from) == HasSnow(to)) return snow;
    // Fading to snow, an amount of 0.01 already gives all flakes. Fading away from it, 0.99 gives
    // none.
    return snow > (HasSnow(to) ? 0.001f : 0.999f) ? 1 : 0;
}

/// The cover lags behind the falling snow until it is whole; snow that is broken off goes the way it came.
float RainComponent::SnowMaterialAmount(float snow) const
{
    return coverLags ? Mathx::Clamp01(WeatherUtils::Curve(snow, 0.6f, -0.12f, -1, 1.48f)) : WeatherUtils::SmoothStep(snow);
}

// Lightning starts when the blend has practically reached it, and goes off as soon as the value
// drops below 0.99.
void RainComponent::UpdateLightningFlags() const
{
    if (current.settings.lightningOn >= 0.99f)
        WeatherContext::isLightning = true;
    else if (WeatherContext::isLightning)
        ResetLightning();
    WeatherContext::isThunderStorm = current.settings.thunderStormOn > 0.99f;
}

void RainComponent::InvokeStatusChangedEvent()
{
    // The cached value flips before the call is made, so listeners hear of real changes alone, and
    // one that leads back here doesn't set off the same event again.
    if (WeatherContext::underRain() != cachedUnderRain)
        WeatherContext::InvokeUnderRainChanged(cachedUnderRain = !cachedUnderRain);
    if (WeatherContext::coverSnow() != cachedCoverSnow)
        WeatherContext::InvokeCoverSnowChanged(cachedCoverSnow = !cachedCoverSnow);
}

// ---- Ticks

void RainComponent::UpdateHigh(float deltaTime)
{
    // Emitters beyond the count were set to zero when the particles were prepared, and need no
    // update.
    for (size_t i = 0; i < rainParticlesCount; ++i) rainParticlesList[i].UpdateRuntime();
    rainSplashParticles.UpdateRuntime();
    rainScreenParticles.Update(deltaTime);
    snowScreenParticles.Update(deltaTime);
}

void RainComponent::UpdateNormal(float deltaTime)
{
    const bool snowLies = current.settings.snowStrength > 0.001f;
    if (WeatherContext::isRaining()) {
        // The snow and ripple textures share one shader slot. Above a snow amount of 0.5
        // ApplyGround has put the snow texture there, and a new ripple frame must not replace it.
        if (textures.Advance(deltaTime) && !(snowLies && WeatherContext::snowAmount > 0.5f))
            ShaderGlobals::SetTexture(Ids::RAIN_RIPPLE_NORMAL, textures.GetRippleNormalTexture());
    } else {
        textures.ReleaseRippleNormalTexture();
        // Lying snow still needs its texture after the rain has ended. Once that is released, the
        // slot is cleared so that it doesn't go on holding it.
        if (!(snowLies && WeatherContext::isSnowing()) && textures.ReleaseSnowParamsTexture())
            ShaderGlobals::SetTexture(Ids::RAIN_RIPPLE_NORMAL, nullptr);
    }
    if (!WeatherContext::isLightning) LightningRenderer::ReduceLightningPool();
}

// ---- Resets

void RainComponent::Reset()
{
    // With `enabled` off, a later ApplyQuality ends here again instead of bringing the rain back.
    current.enabled = false;
    coverLags = true;
    amount_ = 0;
    Stop();
}

// Leaves `current`, `amount_` and `coverLags` alone, which lets ApplyValue use it as a pause under
// water.
void RainComponent::Stop()
{
    // The amounts must be zero first, because ApplySplashes and the status events below read them.
    WeatherContext::rainAmount = WeatherContext::snowAmount = WeatherContext::snowCoverAmount = 0;
    for (RainParticles& particles : rainParticlesList) particles.Apply(current, 0, 0, 0);
    ApplySplashes();
    ShaderGlobals::DisableKeyword(WeatherConst::KEYWORD_RAIN_MAP);
    ShaderGlobals::SetVector(Ids::RAIN_SNOW_PARAMS, {0, 0, 1, 0});
    ShaderGlobals::SetTexture(Ids::RAIN_RIPPLE_NORMAL, nullptr);
    InvokeStatusChangedEvent();
    ResetLightning();
}

void RainComponent::ResetLightning()
{
    WeatherContext::isLightning = false;
}

void RainComponent::OnDestroy()
{
    // The next rain layer wouldn't know this shelter, and it would hold off every interior.
    if (WeatherContext::inDynamicShelter) WeatherContext::inDynamicShelter = WeatherContext::isInShelter = false;
}

// ---- Switches

void RainComponent::ApplyQuality(const QualityModel& model)
{
    quality = model.settings;
    ApplyValue(amount_);
}

// ---- Shelters

void RainComponent::OnEnterShelter(const std::vector<Vector3>& points)
{
    // A dynamic shelter takes precedence: while the player is in one, interiors can neither
    // replace its windows nor end it.
    if (WeatherContext::inDynamicShelter) return;
    // The flag and the windows have to be set before ApplyRainParticles, which places its emitters
    // by them.
    WeatherContext::isInShelter = true;
    shelterWindows = points;
    WeatherLua::OnInShelterChanged(true);
    if (IsFalling()) {
        // Ripples stop at once instead of waiting for the next apply.
        ShaderGlobals::SetFloat(Ids::RAIN_RIPPLE_STRENGTH, 0);
        ApplyRainParticles();
    }
    rainScreenParticles.OnEnterShelter();
    snowScreenParticles.OnEnterShelter();
    InvokeStatusChangedEvent();
    if (context->fakeGodRay) context->fakeGodRay->OnEnterShelter();
}

void RainComponent::OnLeaveShelter()
{
    if (WeatherContext::inDynamicShelter) return;
    WeatherContext::isInShelter = false;
    shelterWindows.clear();
    WeatherLua::OnInShelterChanged(false);
    if (IsFalling()) {
        ApplyRainParticles();
        // The same product as in ApplyGround, so the next apply doesn't change the ripples.
        ShaderGlobals::SetFloat(Ids::RAIN_RIPPLE_STRENGTH, current.settings.rippleStrength * WeatherContext::rainAmount);
    }
    rainScreenParticles.OnLeaveShelter();
    snowScreenParticles.OnLeaveShelter();
    InvokeStatusChangedEvent();
    if (context->fakeGodRay) context->fakeGodRay->OnLeaveShelter();
}

// Without a root the list is empty, and the shelter then lets no rain in.
std::vector<Vector3> RainComponent::DynamicShelterPoints() const
{
    std::vector<Vector3> points;
    if (dynamicShelterRainPointsRoot) {
        for (const Transform* child : dynamicShelterRainPointsRoot->children()) points.push_back(child->position());
    }
    return points;
}

void RainComponent::OnEnterDynamicShelter(Transform* pointsRoot)
{
    // Cleared for the moment, or OnEnterShelter would return at once when the player goes from one
    // dynamic shelter straight to another. It is set again afterwards to hold off interiors.
    WeatherContext::inDynamicShelter = false;
    dynamicShelterRainPointsRoot = pointsRoot;
    OnEnterShelter(DynamicShelterPoints());
    WeatherContext::inDynamicShelter = true;
}

void RainComponent::UpdateDynamicShelterRainPoints()
{
    if (!WeatherContext::inDynamicShelter) return;
    // The positions are read anew on each call, so the rain keeps up with windows that move.
    shelterWindows = DynamicShelterPoints();
    if (IsFalling()) ApplyRainParticles();
}

void RainComponent::OnLeaveDynamicShelter()
{
    // Must come first, since OnLeaveShelter does nothing while this is set.
    WeatherContext::inDynamicShelter = false;
    dynamicShelterRainPointsRoot = nullptr;
    // Interiors had no effect until now, and the player may be inside one.
    const Ref<WeatherManager> manager = WeatherManager::instance;
    if (manager && manager->state.interior)
        manager->state.interior->ApplyValue();
    else
        OnLeaveShelter();
}

}
