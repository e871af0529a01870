/*
 * Shows an effect in the UI with separate-alpha versions of its materials and puts its own ones
 * back afterwards. SetupRendererTable records both lists for each renderer, and the other methods
 * work from that table, so an effect without one is left alone. ChangeBlendMode switches the
 * separate-alpha materials, keeps what each switch returned in materialBlendTable and mounts them;
 * RestoreBlendMode undoes both steps, and the table stays usable for another change until
 * ReleaseRendererTable gives it up.
 */
#include "app/const/shader_config_data.h"
#include "character/model/model_view.h"
#include "effects/manager/effect_generator.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "resources/caches/effect_cache.h"
#include "ui/avatar/ui_avatar.h"

#include <algorithm>

namespace Draxen::Game
{

using GraphicUtility::SeparateAlphaUtility;

void EffectGenerator::SetupRendererTable(EffectData& effect) const
{
    if (!modelView || !modelView->showInUI || !effect.effectItem || !GUIs::UIAvatar::SupportSeparateAlpha()) return;
    std::vector<Ref<Renderer>> renderers;
    effect.effectItem->targetObj->Collect(renderers, true);
    for (const Ref<Renderer>& renderer : renderers) {
        EffectRendererInfo& info = effect.rendererTable.emplace_back();
        info.renderer = renderer;
        info.sharedMaterials = renderer->materials();  // its own: the world may show the same effect
        // Adds one slot per authored material, so index i means the same material slot in both
        // lists. ReleaseRendererTable relies on this.
        for (const Ref<Material>& authored : info.sharedMaterials)
            SeparateAlphaUtility::SetSeparateAlphaMat(authored.Get(), info.separateAlphaMaterials.emplace_back());
    }
}

void EffectGenerator::ReleaseRendererTable(EffectData& effect)
{
    // The table is emptied before the loop, so a second release finds nothing to destroy twice.
    for (const EffectRendererInfo& info : std::exchange(effect.rendererTable, {})) {
        if (info.renderer) info.renderer->SetSharedMaterials(info.sharedMaterials);
        for (size_t i = 0; i < info.separateAlphaMaterials.size(); ++i) {
            const Ref<Material>& material = info.separateAlphaMaterials[i];
            // A slot may hold the authored material itself, which others still use, so it must not
            // be destroyed here.
            if (material != info.sharedMaterials[i]) DestroyLater(material.Get());
        }
    }
}

static bool Blends(const Material& material)
{
    constexpr int LastOpaqueQueue = 2500;
    const Ref<Shader> shader = material.shader();
    // A queue of 3000 counts as blending by itself; 2500 or below does so only if the shader is
    // listed.
    return material.renderQueue() > LastOpaqueQueue || (shader && ShaderConfigData::IsBlendEnabledOpaqueShader(*shader));
}

void EffectGenerator::ChangeBlendMode(bool useNewBlend, bool useSeparateAlpha)
{
    const auto switchBlending = [&](Material& material, const Renderer* renderer) {
        if (!useNewBlend) return SeparateAlphaUtility::ChangeToSeparateAlphaMode(material);
        return useSeparateAlpha ? SeparateAlphaUtility::ChangeToSeparateAlphaMode2(material, renderer)
                                : SeparateAlphaUtility::ChangeAlphaBlendToOffScreenMode(material, renderer);
    };
    // Renderers can share a material. Switching it twice would save the already switched settings
    // as the ones to restore.
    const auto isSwitched = [&](const Ref<Material>& material) {
        return std::ranges::any_of(materialBlendTable, [&](const auto& entry) { return entry.first == material; });
    };

    // Earlier switches are undone first, so that Blends and the new switch see the unswitched
    // settings.
    RestoreBlendSettings();
    ForEachEffect([&](EffectData& effect) {
        for (const EffectRendererInfo& info : effect.rendererTable) {
            if (!info.renderer) continue;
            for (const Ref<Material>& material : info.separateAlphaMaterials) {
                // The old mode takes just the materials that blend, while the new one takes them
                // all.
                if (material && (useNewBlend || Blends(*material)) && !isSwitched(material))
                    materialBlendTable.emplace_back(material, switchBlending(*material, info.renderer.Get()));
            }
            // Done even if no material was switched, since the renderer must show the
            // separate-alpha list either way.
            info.renderer->SetSharedMaterials(info.separateAlphaMaterials);
        }
    });
}

void EffectGenerator::RestoreBlendSettings()
{
    for (const auto& [material, saved] : materialBlendTable) {
        if (material) SeparateAlphaUtility::RestoreFromSeparateAlphaMode(*material, saved);
    }
    materialBlendTable.clear();
}

void EffectGenerator::RestoreBlendMode()
{
    RestoreBlendSettings();
    ForEachEffect([](EffectData& effect) {
        for (const EffectRendererInfo& info : effect.rendererTable) {
            if (info.renderer) info.renderer->SetSharedMaterials(info.sharedMaterials);
        }
    });
}

void EffectGenerator::DisableDepthAdeonMinus()
{
    ForEachEffect([](EffectData& effect) {
        for (const EffectRendererInfo& info : effect.rendererTable) {
            if (!info.renderer) continue;
            // Reads what the renderer carries now and not the table, so after ChangeBlendMode this
            // reaches the separate-alpha materials, and after RestoreBlendMode the authored ones.
            for (const Ref<Material>& material : info.renderer->sharedMaterials()) {
                if (material) material->DisableKeyword("_DEPTHFADEONEMINUS_ON");
            }
        }
    });
}

}
