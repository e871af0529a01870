/*
 * Packs four light values and a tint into one vector and hands it to the renderers collected from
 * the object. Pack stores each tint channel as a whole number of steps and adds a light value as
 * the fraction, which Unpack takes apart again. ApplyShadow fills the property block of the first
 * renderer and copies it to the others.
 */
#include "effects/components/scene/bake_grass_shadow.h"

#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "weather/weather_context.h"

namespace Draxen
{

// A float has 24 significant bits. A channel of 1 gives a whole part of 32768, which leaves steps
// of 1/256 for the fraction.
constexpr float ChannelSteps = 32768;

Vector4 BakeGrassShadow::Pack(float shadowDay, float shadowNight, float giDay, float giNight, Color tint)
{
    const auto pack = [](float channel, float value) {
        // The clamp keeps the sum below the next whole number, where it would alter the tint and
        // lose the fraction. A channel of 0.5 with a value of 0.25 gives 16384.25.
        return Mathx::Round(channel * ChannelSteps) + Mathx::Clamp(value, 0, 0.99f);
    };
    return {pack(tint.r, shadowDay), pack(tint.g, shadowNight), pack(tint.b, giDay), pack(tint.a, giNight)};
}

void BakeGrassShadow::Unpack(Vector4 value, float& shadowDay, float& shadowNight, float& giDay, float& giNight, Color& tint)
{
    // The fraction isn't removed first, which shifts a channel by less than 1/32768.
    tint = Color(value.x, value.y, value.z, value.w) * (1 / ChannelSteps);
    shadowDay = std::fmod(value.x, 1.0f);
    shadowNight = std::fmod(value.y, 1.0f);
    giDay = std::fmod(value.z, 1.0f);
    giNight = std::fmod(value.w, 1.0f);
}

Vector4 BakeGrassShadow::packed() const
{
    return Pack(attachShadowMaskDay, attachShadowMaskNight, attachGILuminanceDay, attachGILuminanceNight, tintColor);
}

void BakeGrassShadow::SetPacked(Vector4 value)
{
    Unpack(value, attachShadowMaskDay, attachShadowMaskNight, attachGILuminanceDay, attachGILuminanceNight, tintColor);
}

void BakeGrassShadow::ApplyShadow()
{
    static const PropertyKey Shadow("_Shadow"), LightmapConfig("draxen_LightmapConfig"), Trail("_FlowmapTrailBrightness");
    std::vector<Ref<Renderer>> renderers;
    gameObject().Collect(renderers);
    if (renderers.empty()) return;
    PropertyValues& props = renderers[0]->EditBlock();
    props.SetVector(Shadow, packed());
    props.SetInt(LightmapConfig, Weather::WeatherContext::nightLightmap >= 0.5f ? 1 : 0);
    props.SetFloat(Trail, 0);
    // Assigns the whole block, so other values set on these renderers give way to those of the
    // first one.
    for (size_t i = 1; i < renderers.size(); ++i) renderers[i]->EditBlock() = props;
}

void BakeGrassShadow::Describe(TypeBuilder<BakeGrassShadow>& t)
{
    t.Name("BakeGrassShadow").Base<Component>();
    t.Saved("attachShadowMaskDay", &BakeGrassShadow::attachShadowMaskDay);
    t.Saved("attachShadowMaskNight", &BakeGrassShadow::attachShadowMaskNight);
    t.Saved("attachGILuminanceDay", &BakeGrassShadow::attachGILuminanceDay);
    t.Saved("attachGILuminanceNight", &BakeGrassShadow::attachGILuminanceNight);
    t.Saved("tintColor", &BakeGrassShadow::tintColor);
}

static const Registered<BakeGrassShadow> registered;

}
