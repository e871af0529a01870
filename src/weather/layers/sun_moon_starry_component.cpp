/*
 * Blends sun, moon and stars, then keeps them around the camera. A fade step sets the look through
 * ApplyValue and, during sunrise or sunset, a direction for each disc; UpdateHigh uses these
 * directions afterwards to place the discs every frame. The strength of the stars is shared
 * through WeatherContext, and a countdown for meteor showers runs in UpdateLow.
 */
#include "weather/layers/sun_moon_starry_component.h"

#include "host/render/materials/material.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "weather/weather_const.h"
#include "weather/weather_transition_settings.h"

namespace Draxen::Weather
{

static void PrepareDisc(Backdrop& disc, const char* name, float moonDetails)
{
    if (!disc.Prepare()) return;
    disc.object->name = name;
    if (disc.material) disc.material->SetFloat(Ids::MOON_DETAIL, moonDetails);
}

/// True when it shows and has a material.
static bool ShowBody(Backdrop& body, float weight, const Color& color, float brightness, float size)
{
    body.Show(weight > 0.001f);
    if (!body.isShown() || !body.material) return false;
    body.object->transform().SetLocalScale(Vector3::One * size);
    // The weight scales the color's own alpha: a weight of 0.5 on an alpha of 0.8 gives 0.4.
    body.material->SetColor(Ids::COLOR, color.WithAlpha(weight * color.a));
    body.material->SetFloat(Ids::BRIGHTNESS, brightness);
    return true;
}

void SunMoonStarryComponent::UpdateFade(float t)
{
    // Blends directly instead of through the base, so this layer has no fade amount and ApplyValue
    // gets 1.
    current.Lerp(from, to, t);
    // Cleared at each fade step, so that once a sunrise or sunset is over the discs follow the
    // main light again. A direction set from outside lasts only until the next step.
    customSunDir = customMoonDir = std::nullopt;
    if (const auto isSunrise = WeatherTransitionSettings::IsSunriseAt(t)) {
        const WeatherTransitionSettings& transition = WeatherTransitionSettings::instance();
        transition.UpdateSky(*isSunrise, current, from, to);
        SetCustomSunDir(true, transition.sunCurrentDir().XYZ());
        SetCustomMoonDir(true, transition.moonCurrentDir().XYZ());
    }
    ApplyValue(1);
}

void SunMoonStarryComponent::ApplyValue(float amount)
{
    if (!current.enabled) return Reset();
    const SunMoonStarrySettings& s = current.settings;
    PrepareSkyResources();
    // Uses the same threshold as ShowBody, so the stars are prepared whenever they are to be
    // shown.
    PrepareStarryResources(s.starry > 0.001f);

    ShowBody(stars, s.starry, s.starryColor, s.starryBrightness, WeatherConst::BACKGROUND_DISTANCE);
    ShowBody(sun, s.sun, s.sunColor, s.sunBrightness, s.sunSize);
    if (ShowBody(moon, s.moon, s.moonColor, s.moonBrightness, s.moonSize))
        moon.material->SetTexture(Ids::MIAN_TEX, moonTex.Get(s.moonTex));
    WeatherContext::starry = s.starry;
}

void SunMoonStarryComponent::PrepareSkyResources()
{
    // Both discs come from the moon's prefab. The detail value sets them apart, which is why each
    // needs its own copy of the material.
    PrepareDisc(sun, "sun", 0);
    PrepareDisc(moon, "moon", 1);
}

void SunMoonStarryComponent::PrepareStarryResources(bool on)
{
    if (!on)
        stars.Destroy();
    else if (stars.Prepare())
        stars.object->name = "starry";
}

void SunMoonStarryComponent::UpdateHigh(float deltaTime)
{
    if (deltaTime <= 0.001f) return;
    if (stars.isShown()) stars.object->transform().SetPosition(context->cameraPos);
    PlaceDisc(sun, customSunDir);
    PlaceDisc(moon, customMoonDir);
}

void SunMoonStarryComponent::PlaceDisc(const Backdrop& disc, std::optional<Vector3> customDir) const
{
    if (!disc.isShown()) return;
    Transform& transform = disc.object->transform();
    // The direction points away from the light, so it is subtracted: with (0, -1, 0) the disc
    // stands straight above the camera.
    transform.SetPosition(context->cameraPos - customDir.value_or(context->lightDir) * WeatherConst::BACKGROUND_DISTANCE);
    transform.LookAt(context->cameraPos);
}

void SunMoonStarryComponent::UpdateLow(float deltaTime)
{
    // Stops by itself once it has dropped below 0.
    if (WeatherContext::meteorShower >= 0) WeatherContext::meteorShower -= deltaTime;
}

void SunMoonStarryComponent::Reset()
{
    PrepareStarryResources(false);
    sun.Show(false);
    moon.Show(false);
    WeatherContext::starry = 0;
}

void SunMoonStarryComponent::SetLayer(int layer)
{
    for (Backdrop* body : {&sun, &moon, &stars}) body->SetLayer(layer);
}

}
