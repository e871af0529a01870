/*
 * Builds phantom copies of materials and tints materials by shader kind. A copy comes from the
 * pool with the ghost shader, takes the queue for its source's kind and a few of its textures, and
 * goes back to the pool through the recycle methods. Materials that keep their look are handed out
 * as themselves, so creation and recycling must apply the same test.
 */
#include "character/render/effects/ghost_effect.h"

#include "app/const/shader_const.h"
#include "character/render/effects/effect_copies.h"
#include "character/render/shader_view.h"
#include "core/game_log.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/cubemap.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

static bool KeepsItsLook(const Material& material)
{
    const ShaderKind kind = KindOf(&material);
    return kind == ShaderKind::Eyelash || kind == ShaderKind::Eyewetness || material.NameContains("_lash");
}

static void CopyTexture(const Material& source, Material& ghost, PropertyId id)
{
    ghost.SetTexture(id, source.GetTexture(id).Get());
}

/// Of a shader about which nothing is known.
static void CopyUsableTextures(const Material& source, Material& ghost)
{
    if (source.HasProperty(ShaderConst::ID_MAINTEX)) {
        const Ref<Texture> main = source.GetTexture(ShaderConst::ID_MAINTEX);
        // A cube map or a missing texture is logged as unsupported instead of copied; the bump map
        // is still tried.
        if (main && !main.As<Cubemap>())
            ghost.SetTexture(ShaderConst::ID_MAINTEX, main.Get());
        else
            GameLog::DevError("[ShaderView] 材质球{0}不支持Ghost模式", source.name);
    }
    if (source.HasProperty(ShaderConst::ID_BUMPMAP)) CopyTexture(source, ghost, ShaderConst::ID_BUMPMAP);
}

// Alpha use is off and the queue is the default one; the overload below changes them where the
// source's kind asks for it.
Ref<Material> GhostEffect::GetGhostMaterial()
{
    const ShaderConfigData& config = ShaderConfig();
    const Ref<Material> ghost = ShaderView::GetMaterial(Manager::ResourcesManager::LoadShader(config.ghostShader).Get());
    ghost->SetFloat(ShaderConst::ID_USEALPHA, 0);
    ghost->SetRenderQueue(config.defaultGhostEffectRenderQueue);
    return ghost;
}

// Null and materials that keep their look come back unchanged, so the result may be the source
// itself and not a copy.
Ref<Material> GhostEffect::GetGhostMaterial(Material* source)
{
    if (!source || KeepsItsLook(*source)) return source;
    const ShaderKind kind = KindOf(source);
    const Ref<Material> ghost = GetGhostMaterial();
    // The table yields a pointer to a config field; a kind without a ghost queue of its own uses
    // the default field.
    ghost->SetRenderQueue(ShaderConfig().*EffectCopies::Of(kind).ghostQueue);
    switch (kind) {
        case ShaderKind::Skin:
        case ShaderKind::Eyeball: CopyTexture(*source, *ghost, ShaderConst::ID_MAINTEX); break;
        case ShaderKind::CharacterPBRTransparent:
            ghost->SetFloat(ShaderConst::ID_USEALPHA, 1);
            CopyTexture(*source, *ghost, ShaderConst::ID_MAINTEX);
            CopyTexture(*source, *ghost, ShaderConst::ID_BUMPMAP);
            break;
        default: CopyUsableTextures(*source, *ghost);
    }
    return ghost;
}

// A kept material is the source's own, and pooling it would hand it to another user while the
// model still wears it.
void GhostEffect::RecycleGhostMaterial(Ref<Material>& material)
{
    if (material && !KeepsItsLook(*material)) ShaderView::RecycleMaterial(material);
}

void GhostEffect::RecycleGhostMaterials(Materials& materials)
{
    for (Ref<Material>& material : materials) RecycleGhostMaterial(material);
    materials.clear();
}

const Color& GhostEffect::ColorOf(ShaderKind kind) const
{
    switch (kind) {
        case ShaderKind::Eyeball: return color.eye;
        case ShaderKind::Eyelash: return color.eyelash;
        case ShaderKind::Skin: return color.skin;
        case ShaderKind::Hair:
        case ShaderKind::HairSimple: return color.hair;
        default: return color.body;
    }
}

void GhostEffect::ApplyToMaterial(const Materials& materials) const
{
    ForEachMaterial(materials, [&](Material& material) { material.SetColor(ShaderConst::ID_COLOR, ColorOf(KindOf(&material))); });
}

}
