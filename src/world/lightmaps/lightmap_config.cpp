/*
 * Packs pairs of values into single floats, moves light colours to and from a logarithmic scale,
 * and builds the lists of each baked variant. For each renderer a bake calls `BeginObject`, `Add`
 * for each variant and `EndObject`, which together keep a renderer's slot the same in all the
 * lists.
 */
#include "world/lightmaps/lightmap_config.h"

#include "host/object/describe.h"
#include "world/lightmaps/lightmap_utils.h"

#include <algorithm>

namespace Draxen
{

static constexpr float Steps = 32768, Black = 1 / 256.0f, LeastLuminance = 0.000001f;

static float Luminance(Vector3 rgb)
{
    return 0.3f * rgb.x + 0.59f * rgb.y + 0.11f * rgb.z;
}

// With the default `mad`, x = 0.5 and y = 0.25 give 16384 + 0.25. From x = 0.5 upwards a float has
// only steps of 1/512 left for y.
float LightmapConfig::PackHalf2(Vector2 v, Vector2 mad)
{
    return Mathx::Round((v.x * mad.x + mad.y) * Steps) + Mathx::Clamp01(v.y * mad.x + mad.y);
}

// The fraction stays in x, which puts it off by less than one step of 1/32768. `mad.x` must not be
// 0.
Vector2 LightmapConfig::UnpackHalf2(float packed, Vector2 mad)
{
    return {(packed / Steps - mad.y) / mad.x, (std::fmod(packed, 1.0f) - mad.y) / mad.x};
}

// Scales the colour so that its luminance becomes the logarithm and its hue stays. Black gives
// log2(1/256) / 16 + 0.5 = 0, and a luminance of 1 gives about 0.5.
Vector3 LightmapConfig::QuantizeLightSamples(Vector3 rgb)
{
    const float linear = Luminance(rgb);
    return rgb * (std::log2(linear + Black) / 16 + 0.5f) / std::max(linear, LeastLuminance);
}

Vector3 LightmapConfig::UnquantizeLightSamples(Vector3 logRgb)
{
    const float logarithmic = Luminance(logRgb);
    return logRgb * (std::exp2((logarithmic - 0.5f) * 16) - Black) / std::max(logarithmic, LeastLuminance);
}

// The reference holds only until the next new name, which may move the list. A name that matches
// no mode still gets a configuration, with the mode `Unknown`.
LightmapConfig& LightmapConfigEncodeHelper::Named(std::string_view configName)
{
    const auto found = std::ranges::find(names, configName);
    if (found != names.end()) return configs[static_cast<size_t>(found - names.begin())];

    LightmapMode mode = LightmapMode::Unknown;
    for (const LightmapMode known : {LightmapMode::Day, LightmapMode::Night, LightmapMode::Preview}) {
        if (LightmapUtils::ModeToName(known) == configName) mode = known;
    }
    names.emplace_back(configName);
    return configs.emplace_back(LightmapConfig{.lightmapMode = mode});
}

static void Resize(LightmapConfig& config, int slots)
{
    const size_t size = static_cast<size_t>(slots);
    config.lightmapIds.resize(size, LightmapUtils::EMPTY_LIGHTMAP_INDEX);
    config.lightmapOffsets.resize(size, LightmapConfig::NoOffset);
    config.lightmapColorDirs.resize(size, LightmapConfig::NoColorDir);
}

int LightmapConfigEncodeHelper::Add(std::string_view configName, int16_t lightmapId, const Vector4& offset,
                                    const Vector4& colorDir)
{
    LightmapConfig& config = Named(configName);
    if (currentIndex < 0) currentIndex = static_cast<int>(config.lightmapIds.size());
    // This pads a shorter list and cuts a longer one, so a second `Add` of the same name for one
    // renderer replaces the first. With three slots in Day and a new Night, adding to Day and then
    // Night puts both in slot 3, after three empty ones in Night.
    Resize(config, currentIndex);
    config.lightmapIds.push_back(lightmapId);
    config.lightmapOffsets.push_back(offset);
    config.lightmapColorDirs.push_back(colorDir);
    return currentIndex;
}

void LightmapConfigEncodeHelper::EndObject()
{
    // A renderer that was added to no configuration takes up no slot.
    if (currentIndex < 0) return;
    for (LightmapConfig& config : configs) Resize(config, currentIndex + 1);
}

void LightmapConfig::Describe(TypeBuilder<LightmapConfig>& t)
{
    t.Name("Draxen.Stream.LightmapConfig");
    t.Saved("lightmapMode", &LightmapConfig::lightmapMode);
    t.Saved("lightmapIds", &LightmapConfig::lightmapIds);
    t.Saved("lightmapOffsets", &LightmapConfig::lightmapOffsets);
    t.Saved("lightmapColorDirs", &LightmapConfig::lightmapColorDirs);
    t.Saved("defaultMad", &LightmapConfig::defaultMad);
}

static const Registered<LightmapConfig> registered;

}
