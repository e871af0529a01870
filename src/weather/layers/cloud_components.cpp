/*
 * Draws the weather's clouds in two ways: a single dome whose map scrolls, and a pair of domes
 * that rotate and cross-fade between two maps. ApplyValue writes the blended settings to materials
 * and shader globals, and UpdateNormal moves the clouds between applies. The domes are prepared
 * inside ApplyValue, so the ticks have to cope with a material that isn't there yet. In the pair,
 * `index`, `weight` and `begun` together say which dome shows the target map and how strongly.
 */
#include "weather/layers/cloud_components.h"

#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/textures/texture.h"
#include "weather/weather_const.h"

namespace Draxen::Weather
{

// The sine comes first, so 0 degrees points along y and 90 degrees along x.
static Vector2 SineAndCosine(float degrees)
{
    return {std::sin(degrees * Mathx::DegreesToRadians), std::cos(degrees * Mathx::DegreesToRadians)};
}

CloudComponent::CloudComponent()
    : dome(ResSceneConst::WEATHER_CLOUD_LEGACY_PREFAB_PATH, Backdrop::MaterialUse::Shared, WeatherConst::CLOUD_RENDERQUEUE)
{}

void CloudComponent::ApplyValue(float amount)
{
    if (!current.enabled) return Reset();
    PrepareCloudResources();
    dome.Show(true);
    Material* material = dome.material.Get();
    if (!material) return;

    const CloudSettings& s = current.settings;
    material->SetColor(Ids::CLOUD_COLOR_BASE, s.color);
    material->SetColor(Ids::CLOUD_COLOR_SHADOW, s.shadowColor);
    material->SetColor(Ids::CLOUD_SUN_COLOR, s.sunColor);
    material->SetFloat(Ids::CLOUD_SUN_BRIGHTNESS, s.sunBrightness);
    material->SetVector(Ids::CLOUD_SUN_RANGE, {s.sunRange, s.sunBase, s.sunRange1, s.sunRange2});
    material->SetTextureScale(Ids::CLOUD_MAP_TEXTURE, {s.tiling, s.tiling});
    // `amount` scales the cutout alone; the colours above are written at full strength.
    material->SetVector(Ids::CLOUD_PARAMS0, {s.cutout * amount, 0.5f, 0.02f, 1});
    material->SetVector(Ids::CLOUD_PARAMS1, {s.thick, s.soft.x, s.soft.y, 1});
}

void CloudComponent::UpdateNormal(float deltaTime)
{
    if (!dome.material) return;
    constexpr float skew = 0.37f;  // of the second layer's drift
    const Vector2 step = SineAndCosine(current.settings.moveDir) * (current.settings.moveSpeed * deltaTime * 10);
    // x and y move the first layer, z and w the second. A step of (1, 0) moves the second by (1,
    // 0.37), so the layers drift apart instead of sliding as one.
    cloudCoord += {step.x, step.y, step.x + skew * step.y, step.y + skew * step.x};
    dome.material->SetVector(Ids::CLOUD_COORD, cloudCoord);
}

void CloudComponent::Reset()
{
    cloudCoord = Vector4::Zero;
    dome.Show(false);
}

// Each slot asks for its own copy of the material, because during a cross-fade the two carry
// different maps and amounts.
CloudV2Component::Cloud::Cloud()
    : dome(ResSceneConst::WEATHER_CLOUD_PREFAB_PATH, Backdrop::MaterialUse::OwnCopy, WeatherConst::CLOUD_RENDERQUEUE)
{}

void CloudV2Component::Cloud::GetTex(std::string_view path)
{
    Texture2D* map = texCache.Get(path);
    if (dome.material) dome.material->SetTexture(Ids::CLOUD_MAP_TEXTURE, map);
}

// Needs a material: ApplyValue checks both domes before it calls this.
void CloudV2Component::Cloud::Show(float weight)
{
    dome.Show(true);
    dome.material->SetFloat(Ids::CLOUD_AMOUNT, weight);
}

void CloudV2Component::SetFadeTarget(const CloudV2Model& model, HourType hour, int weather)
{
    WeatherComponent::SetFadeTarget(model, hour, weather);
    // If the map stays the same, the weight goes on from here instead of starting again at 0.
    begun = weight;
}

void CloudV2Component::ApplyValue(float amount)
{
    if (!current.enabled) {
        if (!to.enabled) Reset();  // else a fade-in has just begun, and needs its maps
        return;
    }
    PrepareCloudResources();
    if (!cloud[0].dome.material || !cloud[1].dome.material) return;

    // A target without clouds counts as one with the default map.
    const bool isDefault = !to.enabled || to.settings.cloudMap == ResSceneConst::WEATHER_CLOUD_DEFAULT_TEX;
    const std::string_view map = isDefault ? std::string_view() : to.settings.cloudMap;
    if (cloud[index].texCache.path() != map) {
        const bool goesBack = cloud[1 - index].texCache.path() == map;
        if (goesBack || weight >= 0.5f) index = 1 - index;  // a third map takes the place of the fainter one
        // If map B has reached 0.3 when the weather returns to A, A's dome becomes the target and
        // goes on from 0.7. If a third map comes instead, B's slot takes it, and it starts from 0.
        begun = goesBack ? 1 - weight : 0;
    }
    Cloud &target = cloud[index], &previous = cloud[1 - index];
    target.GetTex(map);
    weight = Mathx::Lerp(begun, 1, WeatherUtils::SmoothStep(WeatherContext::weatherChangeAmount));
    if (1 - weight >= 0.001f) {
        previous.Show(1 - weight);
    } else {
        previous.dome.Show(false);
        // The weight can be 1 long before the fade ends, so the old map is kept until the whole
        // change is over.
        if (WeatherContext::weatherChangeAmount > 0.999f) previous.GetTex("");
    }
    target.Show(weight);

    const CloudV2Settings& s = current.settings;
    // These are globals, so both domes share the colours and scattering; just the map, the weight
    // and the rotation are set on each material.
    ShaderGlobals::SetColor(Ids::CLOUD_AMBIENT_COLOR, s.ambientColor);
    ShaderGlobals::SetColor(Ids::CLOUD_LIGHT_COLOR, s.lightColor);
    ShaderGlobals::SetFloat(Ids::CLOUD_ATTENUATION, s.attenuation);
    ShaderGlobals::SetFloat(Ids::CLOUD_STEP_SIZE, s.scatterStep);
    ShaderGlobals::SetFloat(Ids::CLOUD_ALPHA_SATURATION, s.cloudAlpha);
    ShaderGlobals::SetFloat(Ids::CLOUD_MASK, s.cloudMask * amount);
    ShaderGlobals::SetFloat(Ids::CLOUD_SCATTER, s.scatterMultiplier);
}

void CloudV2Component::UpdateNormal(float deltaTime)
{
    // A full turn brings back the same sine and cosine, so the wrap doesn't show.
    time = Mathx::Repeat(time + current.settings.rotateSpeed * deltaTime, 360);
    const Vector2 turn = SineAndCosine(time);
    for (const Cloud& slot : cloud) {
        if (slot.dome.material) slot.dome.material->SetVector(Ids::CLOUD_ROTATE, {turn.x, turn.y, 0, 0});
    }
}

void CloudV2Component::Reset()
{
    for (Cloud& slot : cloud) {
        slot.dome.Show(false);
        slot.GetTex("");
    }
    weight = 1;
}

void CloudV2Component::PrepareCloudResources()
{
    for (Cloud& slot : cloud) {
        // When Prepare reports true, the slot's map is set on the material again.
        if (slot.dome.Prepare()) slot.GetTex(slot.texCache.path());
    }
}

void CloudV2Component::SetLayer(int layer)
{
    for (Cloud& slot : cloud) slot.dome.SetLayer(layer);
}

}
