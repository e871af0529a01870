/*
 * Runs the model's transparency, ghost look, rim glow, ufx and extra passes. Transparency, ufx and
 * glow each keep a set of effects by part: a change calls UpdateEffects with a mask, and each
 * renderer inside it shows the effect that governs its part. Transparency and ghost draw with
 * copies of the materials, which are made and given back here, while glow and ufx write into lists
 * that already exist. The asset caches are shared by all views.
 */
#include "character/render/shader_view.h"

#include "character/appearance/character_data.h"
#include "character/appearance/character_util.h"
#include "character/render/effects/extra_draw_effect.h"
#include "render/shared_assets.h"

namespace Draxen::Game
{

namespace
{

/// The assets of one bundle that stay loaded until `UnloadAll`. A name that fails to load is tried again each time.
template <class T>
class BundleCache
{
public:
    /// An asset's name in the bundle is `prefix` + name + `suffix`.
    BundleCache(std::string_view bundle, std::string_view prefix, std::string_view suffix)
        : bundle(bundle), prefix(prefix), suffix(suffix)
    {}

    Ref<T> Get(std::string_view name)
    {
        if (name.empty()) return nullptr;
        if (const auto known = assets.find(name); known != assets.end() && known->second) return known->second;
        const Ref<T> asset = SharedAssets::Load(bundle, TypeOf<T>(), prefix + std::string(name) + suffix).template As<T>();
        if (asset) assets[std::string(name)] = asset;
        return asset;
    }
    bool IsEmpty() const
    {
        return std::none_of(assets.begin(), assets.end(), [](const auto& entry) { return static_cast<bool>(entry.second); });
    }
    void UnloadAll()
    {
        for (const auto& [name, asset] : assets) SharedAssets::Unload(asset);
        assets.clear();
    }

private:
    const std::string bundle, prefix, suffix;
    NameMap<Ref<T>> assets;
};

BundleCache<RimConfig> rimConfigCache("Effect/rim.nm", "", ".asset");
// A request for "burn" loads ufx_burn.mat, whereas the rim cache adds only the ending.
BundleCache<Material> ufxCache("Effect/ufx.nm", "ufx_", ".mat");

}

void ShaderView::UnloadEffectAssets()
{
    rimConfigCache.UnloadAll();
    ufxCache.UnloadAll();
}

// ---- What transparency, ufx and glow share

/// Each renderer within the mask takes on the effect that governs its part.
template <class T>
void ShaderView::UpdateEffects(const ModelEffectSet<T>& effects, ModelPart mask)
{
    // An empty mask from UpdateTick ends here, before any renderer is visited.
    if (mask == ModelPart::None) return;
    ForEachRenderer([&](Renderer& renderer, RendererInfo& info) {
        if (Covers(mask, info.part)) ShowEffect(effects.DispatchEffect(info.part), renderer, info);
    });
}

void ShaderView::UpdateModelEffects(float deltaTime)
{
    if (!transparentEffects.isIdle()) UpdateEffects(transparentEffects, transparentEffects.UpdateTick(deltaTime));
    if (!ufxEffects.isIdle()) UpdateEffects(ufxEffects, ufxEffects.UpdateTick(deltaTime));
    if (!rimEffects.isIdle()) UpdateEffects(rimEffects, rimEffects.UpdateTick(deltaTime));
}

// Serves glow and ufx; transparency has its own overload below. Four lists get the values, so the
// look holds whichever of them is on show, but the ghost copies are left out.
void ShaderView::ShowEffect(const ModelEffect& effect, Renderer&, RendererInfo& info)
{
    effect.ApplyToMaterial(info.materials);
    effect.ApplyToMaterial(info.coverMaterials);
    effect.ApplyToMaterial(info.ultraHairCopies);
    effect.ApplyToMaterial(info.transparentMaterials);
}

// ---- Transparency

/// Of the head only the first slot is drawn.
static Materials TransparentCopies(const Materials& materials, ModelPart part)
{
    Materials copies;
    for (const Ref<Material>& material : materials) {
        copies.push_back(TransparentEffect::GetTransparentMaterial(material.Get()));
        if (part == ModelPart::Head) break;
    }
    return copies;
}

void ShaderView::ShowEffect(const TransparentEffect& effect, Renderer& renderer, RendererInfo& info)
{
    const bool isTransparent = !info.transparentMaterials.empty();
    // Copies are made or released only when the state flips. Further steps of a running fade just
    // write new values at the end.
    if (effect.active != isTransparent) {
        if (effect.active)
            info.transparentMaterials = TransparentCopies(info.uppermost(), info.part);
        else
            TransparentEffect::ReleaseMaterials(info.transparentMaterials);
        ShowCurrentMaterials(renderer, info);
        // SetHairUltraMode turns away renderers that have see-through copies, so it gets another
        // go now that they are gone.
        if (!effect.active && hairUltraMode) SetHairUltraMode(renderer, info);
    }
    // What is see-through by itself fades with the rest of the model.
    TransparentEffect shown = effect;
    const TransparentEffect& whole = transparentEffects.DispatchEffect(ModelPart::All);
    // Comparing addresses keeps the whole-model effect from being combined with itself when it is
    // also the one that governs this part.
    if (&whole != &effect && whole.active) {
        // What is left visible multiplies: a progress of 0.5 here and 0.2 for the whole model give
        // 1 - 0.5 * 0.8 = 0.6. This happens on a local copy, so the stored effect keeps its own
        // progress.
        shown.progress = 1 - (1 - effect.progress) * (1 - whole.progress);
        shown.color.a *= 1 - whole.progress;
    }
    shown.ApplyToMaterial(info.transparentMaterials);
}

void ShaderView::SetTransparentAlpha(float alpha, ModelPart part)
{
    // Progress counts what is missing, so an alpha of 0.4 becomes 0.6. From 0.999 on the part
    // counts as opaque and its effect is destroyed; if there was none, no renderer is touched.
    if (alpha < 0.999f) {
        TransparentEffect& effect = transparentEffects.CreateEffect(part);
        effect.active = true;
        effect.isFading = false;
        effect.progress = 1 - alpha;
    } else if (!transparentEffects.DestroyEffect(part)) {
        return;
    }
    UpdateEffects(transparentEffects, part);
}

void ShaderView::PlayerTransparentFade0To1(float time)
{
    TransparentEffect& effect = transparentEffects.CreateEffect(ModelPart::All);
    // Set before UpdateEffects, which makes see-through copies only for an active effect, so they
    // are in place from the first step.
    effect.active = true;
    effect.StartFadeOut(time);
    UpdateEffects(transparentEffects, ModelPart::All);
}

void ShaderView::PlayerTransparentFade1To0(float time)
{
    transparentEffects.CreateEffect(ModelPart::All).StartFadeIn(time);
    UpdateEffects(transparentEffects, ModelPart::All);
}

void ShaderView::SetInstrumentTransparent(bool on, const Color& mainColor)
{
    if (on) {
        TransparentEffect& effect = transparentEffects.CreateEffect(ModelPart::Instrument);
        effect.active = effect.colorTint = true;
        effect.isFading = false;
        effect.color = mainColor;
        // The alpha of the tint also sets how far the instrument has faded: 0.25 gives a progress
        // of 0.75.
        effect.progress = 1 - mainColor.a;
    } else if (!transparentEffects.DestroyEffect(ModelPart::Instrument)) {
        return;
    }
    UpdateEffects(transparentEffects, ModelPart::Instrument);
    if (!on) RefreshTransparentMaterials();  // while the whole model is see-through, its copies still have the tint
}

/// Makes the copies anew, with the colours and textures that the model has by now.
void ShaderView::RefreshTransparentMaterials()
{
    // True only if no renderer is showing its ghost copies. It must be settled before the loop
    // below recycles them, since it compares them with what is being drawn.
    bool isReplaced = ghostEffect.active && replacementMaterial;  // since it became a ghost, or it would be seen
    ForEachRenderer([&](Renderer& renderer, RendererInfo& info) {
        isReplaced &= info.ghostMaterials.empty() || renderer.sharedMaterials() != info.ghostMaterials;
    });
    ForEachRenderer([&](Renderer& renderer, RendererInfo& info) {
        // RefreshGhost appends to this list, so the old copies have to go first.
        GhostEffect::RecycleGhostMaterials(info.ghostMaterials);
        RefreshGhost(renderer, info);
        // RefreshGhost has just put the ghost on show, so the replacement is laid over it again.
        if (isReplaced) RefreshReplacementMaterial(renderer, info, false);
        const TransparentEffect& effect = transparentEffects.DispatchEffect(info.part);
        if (!effect.active) return;
        // With the list empty, ShowEffect sees a change from opaque to see-through and builds new
        // copies.
        TransparentEffect::ReleaseMaterials(info.transparentMaterials);
        ShowEffect(effect, renderer, info);
    });
    if (ghostEffect.active && dissolve.isOn()) ShowDissolve();
}

const Materials& ShaderView::GetTransparentMaterials(Renderer* renderer) const
{
    return ListOf(renderer, &RendererInfo::transparentMaterials);
}

// ---- Ghost

void ShaderView::SetGhostMode(bool on, const Color& color)
{
    SwitchGhost(on, {color, color, color, color, color});
}

void ShaderView::SetGhostMode(bool on, const Color& eyeColor, const Color& eyelashColor, const Color& skinColor,
                              const Color& bodyColor, const Color& hairColor)
{
    SwitchGhost(on, {.eye = eyeColor, .eyelash = eyelashColor, .skin = skinColor, .body = bodyColor, .hair = hairColor});
}

void ShaderView::SwitchGhost(bool on, const GhostEffect::Colors& colors)
{
    // The former state selects the path: a ghost that was on is only recoloured, a new one gets
    // copies, and one that ends gives them back. Going from off to off does nothing.
    const bool wasOn = std::exchange(ghostEffect.active, on);
    ghostEffect.color = colors;
    ForEachRenderer([&](Renderer& renderer, RendererInfo& info) {
        if (on && wasOn)
            ghostEffect.ApplyToMaterial(info.ghostMaterials);
        else if (on)
            RefreshGhost(renderer, info);
        else if (wasOn)
            ClearGhost(renderer, info);
    });
    // The copies made just now have not been through ShowDissolve, so a burn in progress has to be
    // put on them too.
    if (on && !wasOn && dissolve.isOn()) ShowDissolve();
}

void ShaderView::RefreshGhost(Renderer& renderer, RendererInfo& info)
{
    if (!ghostEffect.active) return;
    for (const Ref<Material>& material : info.uppermost())
        info.ghostMaterials.push_back(GhostEffect::GetGhostMaterial(material.Get()));
    ghostEffect.ApplyToMaterial(info.ghostMaterials);
    ShowCurrentMaterials(renderer, info);
}

void ShaderView::ClearGhost(Renderer& renderer, RendererInfo& info)
{
    GhostEffect::RecycleGhostMaterials(info.ghostMaterials);
    ShowCurrentMaterials(renderer, info);
    // Ultra hair is not built while ghost copies exist, so it is made up for here.
    if (hairUltraMode) SetHairUltraMode(renderer, info);
}

const Materials& ShaderView::GetGhostMaterials(Renderer* renderer) const
{
    return ListOf(renderer, &RendererInfo::ghostMaterials);
}

// ---- Glow

void ShaderView::InitGlow()
{
    // One cached config is enough to skip the preload, even if PlayGlow brought it in. Others are
    // then loaded when they are first played.
    if (!rimConfigCache.IsEmpty()) return;
    if (const Ref<CharacterData> data = CharacterUtil::GetCharacterData()) {
        for (const std::string& name : data->rimConfigs) rimConfigCache.Get(name);
    }
}

void ShaderView::PlayGlow(std::string_view configName, int targetOption)
{
    // A name that is empty or fails to load ends the glow on that part, so the same call can
    // switch it off.
    if (const Ref<RimConfig> config = rimConfigCache.Get(configName))
        PlayGlow(*config, TargetOptionToModelPart(targetOption));
    else
        StopGlow(targetOption);
}

void ShaderView::PlayGlow(RimConfig& config, ModelPart part)
{
    RimEffect& effect = rimEffects.CreateEffect(part);
    effect.rimConfig = &config;
    effect.StartFadeIn(config.fadeIn);
    UpdateEffects(rimEffects, part);
}

void ShaderView::StopGlow(ModelPart part)
{
    RimEffect* effect = rimEffects.GetEffect(part);
    // The fade-out time comes from the config, so an effect that never got one has nothing to
    // fade.
    if (!effect || !effect->rimConfig) return;
    effect->StartFadeOut(effect->rimConfig->fadeOut);
    UpdateEffects(rimEffects, part);
}

// ---- Ufx

Ref<Material> ShaderView::GetUfx(std::string_view ufxName)
{
    return ufxCache.Get(ufxName);
}

void ShaderView::PlayUfx(std::string_view ufxName, int targetOption)
{
    SwitchUfx(ufxName, std::nullopt, TargetOptionToModelPart(targetOption));
}

void ShaderView::PlayUfx(std::string_view ufxName, float duration, int targetOption)
{
    SwitchUfx(ufxName, duration, TargetOptionToModelPart(targetOption));
}

void ShaderView::SwitchUfx(std::string_view ufxName, std::optional<float> duration, ModelPart part)
{
    // A ufx that loads starts or replaces the effect on this part. An empty or unknown name fades
    // out the one that is running, and without one nothing happens. A given duration overrides the
    // effect's own time in both directions.
    if (const Ref<Material> ufx = GetUfx(ufxName)) {
        UfxEffect& effect = ufxEffects.CreateEffect(part);
        effect.LoadUfxInfo(*ufx);
        // Read after LoadUfxInfo, so that the default time can come from this ufx.
        effect.StartFadeIn(duration.value_or(effect.fadeInTime));
    } else if (UfxEffect* running = ufxEffects.GetEffect(part); running && running->active) {
        running->StartFadeOut(duration.value_or(running->fadeOutTime));
    } else {
        return;
    }
    UpdateEffects(ufxEffects, part);
}

// ---- Extra passes

bool ShaderView::AddMaterialToRenderer(Renderer* renderer, std::string_view materialPath, int submeshId, float fadeIn)
{
    // A renderer that this view does not know is refused before the effect object is created.
    if (!FindRenderer(renderer)) return false;
    if (!extraDrawEffect) extraDrawEffect = std::make_unique<ExtraDrawEffect>();
    extraDrawEffect->AddMaterial(renderer, materialPath, submeshId, fadeIn);
    return true;
}

bool ShaderView::RemoveMaterialFromRenderer(Renderer* renderer, std::string_view materialPath, int submeshId, float fadeOut)
{
    if (extraDrawEffect) extraDrawEffect->RemoveMaterial(renderer, materialPath, submeshId, fadeOut);
    // Tells that an extra-draw effect exists, not that this material was found on the renderer.
    return extraDrawEffect != nullptr;
}

}
