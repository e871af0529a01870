/*
 * Copies an effect layer from a source material onto the model's materials, scaled by the fade.
 * LoadUfxInfo reads the source into a private layer and keeps its unscaled values, UpdateTick
 * rescales the layer from those, and ApplyToMaterial copies the layer to each material whose
 * shader supports it. Loading therefore comes before the first tick.
 */
#include "character/render/effects/ufx_effect.h"

#include "host/render/textures/texture.h"

namespace Draxen::Game
{

namespace
{

constexpr std::string_view _UNIVERSAL_FX_ON = "_UNIVERSAL_FX_ON";
const PropertyId switchId = PropertyKey("_UFX_ON").id;  // only shaders with the layer have it
const PropertyId alphaId = PropertyKey("__UFX_Alpha").id;
const PropertyId colorId = PropertyKey("_UFX_Color").id;
const PropertyId params1Id = PropertyKey("_UFX_Params1").id;

enum class Kind { Float, Vector, ScaledTexture };

// Loading and writing both walk this table, so a layer property missing here would not reach the
// model.
const struct {
    PropertyKey key;
    Kind kind;
} layerProperties[] = {{"__UFX_Color", Kind::Vector},      {alphaId, Kind::Float},
                       {"__UFX_Brightness", Kind::Float},  {colorId, Kind::Vector},
                       {"_UFX_Tex", Kind::ScaledTexture},  {"_UFX_Ramp", Kind::ScaledTexture},
                       {"_UFX_Mask", Kind::ScaledTexture}, {"_UFX_Params0", Kind::Vector},
                       {params1Id, Kind::Vector}};

void CopyLayer(const PropertyValues& from, PropertyValues& to)
{
    for (const auto& [key, kind] : layerProperties) {
        switch (kind) {
            case Kind::Float: to.SetFloat(key, from.GetFloat(key)); break;
            case Kind::Vector: to.SetVector(key, from.GetVector(key)); break;
            case Kind::ScaledTexture:
                to.SetTexture(key, from.GetTexture(key).Get());
                to.SetTextureScale(key, from.GetTextureScale(key));
                break;
        }
    }
}

}

void UfxEffect::LoadUfxInfo(Material& material)
{
    fadeAlpha = material.GetFloat("_FadeAlpha") > 0.5f;
    fadeCutoff = material.GetFloat("_FadeCutoff") > 0.5f;
    fadeInTime = material.GetFloat("_FadeInTime");
    fadeOutTime = material.GetFloat("_FadeOutTime");
    CopyLayer(material, layer);
    // The fade needs the unscaled values: scaling the layer's own 0.8 by 0.5 and then by 0.6 would
    // give 0.24, where 0.48 is meant.
    fullAlpha = layer.GetFloat(alphaId);
    fullColor = layer.GetVector(colorId);
    fullParams1 = layer.GetVector(params1Id);
    source = &material;
}

bool UfxEffect::UpdateTick(float deltaTime)
{
    // After a fade nothing changes until the next one, and an instant fade-in shows the layer just
    // as it was loaded.
    if (!ModelEffect::UpdateTick(deltaTime)) return false;
    // The fade-out has just ended: true lets the write disable the keyword, which needs no layer
    // values.
    if (!active) return true;
    if (fadeAlpha) {
        layer.SetFloat(alphaId, fullAlpha * progress);
        layer.SetVector(colorId, {fullColor.x, fullColor.y, fullColor.z, fullColor.w * progress});
    }
    if (fadeCutoff) layer.SetVector(params1Id, {fullParams1.x, fullParams1.y, fullParams1.z * progress, fullParams1.w});
    return true;
}

void UfxEffect::Destroy()
{
    ModelEffect::Destroy();
    layer.Clear();
    source = nullptr;
}

void UfxEffect::ApplyToMaterial(const Materials& materials) const
{
    ForEachMaterial(materials, [&](Material& material) {
        if (!material.HasProperty(switchId)) return;
        if (!active) return material.DisableKeyword(_UNIVERSAL_FX_ON);
        material.EnableKeyword(_UNIVERSAL_FX_ON);
        material.SetFloat(switchId, 1);
        CopyLayer(layer, material);
    });
}

}
