/*
 * Supplies transparent copies of materials and writes a fade to them. GetTransparentMaterial
 * chooses shader, blending and queue by the kind of the source's shader, ApplyToMaterial derives
 * the alpha from the progress, and ReleaseMaterials gives the copies back to the pool.
 */
#include "character/render/effects/transparent_effect.h"

#include "app/const/shader_const.h"
#include "character/render/effects/effect_copies.h"
#include "character/render/shader_view.h"
#include "host/render/materials/shader.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

static constexpr float BlendSourceAlpha = 5, BlendOneMinusSourceAlpha = 10;

Ref<Material> TransparentEffect::GetTransparentMaterial(const Material* material)
{
    if (!material) return nullptr;
    const ShaderKind kind = KindOf(material);
    const EffectCopies& row = EffectCopies::Of(kind);
    // A kind without a queue for this still gets a copy, so callers can write to the result and
    // release it like the others.
    if (!row.transparentQueue) return ShaderView::GetMaterial(*material);

    const ShaderConfigData& config = ShaderConfig();
    const Ref<Shader> shader =
        row.transparentShader ? Manager::ResourcesManager::LoadShader(config.*row.transparentShader) : material->shader();
    const Ref<Material> copy = ShaderView::GetMaterial(shader.Get(), *material);
    copy->SetFloat(ShaderConst::ID_SRC_BLEND, BlendSourceAlpha);
    copy->SetFloat(ShaderConst::ID_DST_BLEND, BlendOneMinusSourceAlpha);
    if (kind == ShaderKind::ScenePBR) copy->SetFloat(ShaderConst::ID_ZWRITE, 0);
    if (kind == ShaderKind::Hair || kind == ShaderKind::HairSimple)
        copy->SetFloat(ShaderConst::ID_HAIR_CUTOFF, config.lod1HairCutoff);
    copy->SetRenderQueue(config.*row.transparentQueue);
    return copy;
}

void TransparentEffect::ReleaseMaterials(Materials& materials)
{
    for (Ref<Material>& material : materials) ShaderView::RecycleMaterial(material);
    materials.clear();
}

void TransparentEffect::Destroy()
{
    ModelEffect::Destroy();
    // The default effect is reused, not erased, so a tint left on would colour its next fade.
    colorTint = false;
}

void TransparentEffect::ApplyToMaterial(const Materials& materials) const
{
    // Progress 0.25 leaves an alpha of 0.75.
    const float alpha = 1 - progress;
    ForEachMaterial(materials, [&](Material& material) {
        const auto fadeColor = [&](PropertyId id) {
            // The alpha is replaced, not multiplied, so writing twice changes nothing more; a tint
            // is written with its own alpha.
            material.SetColor(id, colorTint ? color : material.GetColor(id).WithAlpha(alpha));
        };
        if (material.HasProperty(ShaderConst::ID_ALPHA)) {
            material.SetFloat(ShaderConst::ID_ALPHA, alpha);
            // Opaque, because the separate alpha property already carries the fade.
            if (colorTint) material.SetColor(ShaderConst::ID_MAINCOLOR, color.WithAlpha(1));
        } else if (material.HasProperty(ShaderConst::ID_MAINCOLOR)) {
            fadeColor(ShaderConst::ID_MAINCOLOR);
        } else if (material.HasProperty(ShaderConst::ID_COLOR)) {
            fadeColor(ShaderConst::ID_COLOR);
        }
        if (material.HasProperty(ShaderConst::ID_FUR_ALPHA)) material.SetFloat(ShaderConst::ID_FUR_ALPHA, alpha);
    });
}

}
