/*
 * Lays other materials over a renderer's runtime materials and takes them off again, writes
 * colours into them, and builds a separate alpha set for models in the interface. Reference
 * material and single slot replacement are kept as fields of the renderer's info; a change to
 * either is followed by RefreshCover, which rebuilds the cover from both, and then by handing the
 * renderer its new list. For the interface, SetSeparateAlphaMaterials has to build the set before
 * ChangeBlendMode can show it, and RestoreBlendMode undoes the blend changes and shows the
 * ordinary materials again.
 */
#include "character/render/shader_view.h"

#include "app/const/shader_config_data.h"
#include "app/const/shader_const.h"
#include "character/appearance/character_shader_util.h"
#include "character/model/model_view.h"
#include "character/render/drawers/hair_depth_drawer.h"
#include "host/render/materials/shader.h"
#include "render/shared_assets.h"
#include "ui/avatar/ui_avatar.h"

namespace Draxen::Game
{

using GraphicUtility::SeparateAlphaUtility;

static const PropertyId skinSpecularId = PropertyKey("_SSSSpecParam").id;  // y is the intensity

/// Lays what covers its runtime materials over them: one material for every slot, and above it one for a single slot.
void ShaderView::RefreshCover(RendererInfo& info)
{
    info.coverMaterials.clear();
    // Copying the runtime list gives the cover one entry per slot; with neither layer present it
    // stays empty, which means that nothing is covered.
    if (info.refMaterial || info.directReplacement) info.coverMaterials = info.materials;
    if (info.refMaterial) std::ranges::fill(info.coverMaterials, *info.refMaterial);
    if (const auto& slot = info.directReplacement) info.coverMaterials[slot->submesh] = slot->instance;
    if (info.hairDepthDrawer) info.hairDepthDrawer->RefreshMaterials();
}

// ---- One material for every slot

bool ShaderView::SetReplacementMaterial(std::string_view materialPath)
{
    // The field is emptied before the new load, so an empty path leaves it null and the pass below
    // takes the replacement off the renderers.
    SharedAssets::Unload(std::exchange(replacementMaterial, nullptr));
    if (!materialPath.empty()) replacementMaterial = SharedAssets::Load<Material>(materialPath);
    ForEachRenderer([&](Renderer& renderer, RendererInfo& info) { RefreshReplacementMaterial(renderer, info, true); });
    // An empty path counts as success; a path that fails to load returns false, and by then the
    // renderers have gone back to their current materials.
    return materialPath.empty() || replacementMaterial;
}

// Without force, a renderer is left untouched when there is no replacement to show; force also
// clears the old list and restores what lies beneath.
void ShaderView::RefreshReplacementMaterial(Renderer& renderer, RendererInfo& info, bool force)
{
    if (replacementMaterial) {
        info.replacementMaterials.assign(info.materials.size(), replacementMaterial);
        renderer.SetSharedMaterials(info.replacementMaterials);
        if (info.hairDepthDrawer) info.hairDepthDrawer->RefreshMaterials();
    } else if (force) {
        info.replacementMaterials.clear();
        ShowCurrentMaterials(renderer, info);
    }
}

/// Stops at the first renderer that has a replacement of either kind.
void ShaderView::SetRefMaterial(Material* material, bool needRecover)
{
    Materials displaced;  // unloaded once each, however many slots show them
    for (auto& [renderer, info] : rendererTable) {
        if (!renderer) continue;
        if (info.directReplacement || !info.replacementMaterials.empty()) break;
        for (const Ref<Material>& shown : renderer->sharedMaterials()) {
            if (!needRecover && std::ranges::find(displaced, shown) == displaced.end()) displaced.push_back(shown);
        }
        // A recoverable material goes into refMaterial and leaves the runtime list intact for
        // RecoverMaterial. Otherwise the runtime list itself is overwritten, unless a reference is
        // already in place: then that one is swapped and the runtime list stays.
        if (needRecover || info.refMaterial)
            info.refMaterial = material;
        else
            std::ranges::fill(info.materials, Ref<Material>(material));
        RefreshCover(info);
        renderer->SetSharedMaterials(info.uppermost());
    }
    // Unloading waits for the end of the loop, because two renderers can show the same material
    // and the second is still read after the first has changed.
    for (const Ref<Material>& material : displaced) SharedAssets::Unload(material);
}

/// Stops at the first renderer that has nothing to recover.
bool ShaderView::RecoverMaterial()
{
    bool isWhole = true;
    for (auto& [renderer, info] : rendererTable) {
        if (!renderer) continue;
        // The result is that of the last renderer looked at, and stays true when the table holds
        // no live renderer.
        isWhole = info.refMaterial.has_value();
        if (!isWhole) break;
        if (!rimEffects.isIdle()) RimEffect().ApplyToMaterial({*info.refMaterial});  // others may wear it next
        if (!ufxEffects.isIdle()) UfxEffect().ApplyToMaterial({*info.refMaterial});
        // Has to be reset before RefreshCover, which would otherwise lay the reference over the
        // slots again.
        info.refMaterial.reset();
        RefreshCover(info);
        ShowCurrentMaterials(*renderer, info);
        if (hairUltraMode) SetHairUltraMode(*renderer, info);
    }
    RefreshTransparentMaterials();  // they may show what has gone
    return isWhole;
}

// ---- Another material for one slot

bool ShaderView::DirectReplaceMaterial(Renderer* renderer, std::string_view materialPath, int submesh)
{
    RendererInfo* info = rendererTable.Find(renderer);
    const auto slot = static_cast<size_t>(submesh);
    // With three materials, submesh 0 to 2 is accepted; anything else, an empty path or an
    // unregistered renderer changes nothing.
    if (materialPath.empty() || !info || submesh < 0 || slot >= info->materials.size()) return false;
    const Ref<Material> loaded = SharedAssets::Load<Material>(materialPath);
    if (!loaded) return false;
    info->loadedMaterials.push_back(loaded);
    // A renderer holds one replacement at a time: while one is in place it stays, whichever slot
    // this call names.
    if (info->directReplacement) return true;

    // The renderer shows a copy, so colours written for this model do not reach the shared asset.
    const Ref<Material> instance = GetMaterial(*loaded);
    info->directReplacement = {slot, AddInstance(instance, instance)};
    RefreshCover(*info);
    if (dissolve.isOn()) ShowDissolve();
    renderer->SetSharedMaterials(info->coverMaterials);
    return true;
}

bool ShaderView::RecoverDirectReplaceMaterial(Renderer* renderer, int submesh)
{
    RendererInfo* info = rendererTable.Find(renderer);
    // The slot has to match the one replaced: with a replacement on slot 1, asking for slot 0
    // returns false and changes nothing.
    if (!info || !info->directReplacement || static_cast<int>(info->directReplacement->submesh) != submesh) return false;
    if (!info->materials[info->directReplacement->submesh]) return false;

    EndDirectReplacement(*info);
    ShowCurrentMaterials(*renderer, *info);
    if (hairUltraMode) SetHairUltraMode(*renderer, *info);  // its copies may be of what has gone
    RefreshTransparentMaterials();
    return true;
}

/// The instance goes back to the pool, so it also leaves the lists that were built while it was in place.
void ShaderView::EndDirectReplacement(RendererInfo& info)
{
    if (!info.directReplacement) return;
    // The field is emptied first, so RefreshCover leaves the instance out and the entry read next
    // is what lies beneath it: the reference material if there is one, else the runtime material.
    auto [slot, instance] = *std::exchange(info.directReplacement, std::nullopt);
    RefreshCover(info);
    const Ref<Material> below = info.uppermost()[slot];
    std::ranges::replace(info.ultraHairMaterials, instance, below);
    std::ranges::replace(info.separateAlphaMaterials, instance, below);
    if (!info.ghostMaterials.empty() && info.ghostMaterials[slot] == instance) {
        // The ghost list gets a ghost material made from the one beneath, and the effect is
        // applied again because this entry is new to it.
        info.ghostMaterials[slot] = GhostEffect::GetGhostMaterial(below.Get());
        ghostEffect.ApplyToMaterial(info.ghostMaterials);
    }
    // Released last, once the lists above have let go of it.
    ReleaseInstance(instance);
}

// ---- Colours

void ShaderView::SetMainColor(const Color& color)
{
    ForEachInstance([&](Material& material) { material.SetColor(ShaderConst::ID_MAINCOLOR, color); });
}

void ShaderView::SetSkinColor(Renderer* face, Renderer* body, Color color, float specIntensity)
{
    skinColor = color;
    skinSpecIntensity = specIntensity;
    SetSkinColorStatic(GetRuntimeMaterials(face), GetRuntimeMaterials(body), color, specIntensity);
    for (Renderer* renderer : {face, body}) {
        const RendererInfo* info = FindRenderer(renderer);
        // The instance lives in the cover and not in the runtime list, so it is painted on its
        // own. It can go in as a face material even on the body, since both lists get the same
        // paint.
        if (info && info->directReplacement) SetSkinColorStatic({info->directReplacement->instance}, {}, color, specIntensity);
    }
}

void ShaderView::SetSkinColorStatic(const Materials& face, const Materials& body, const Color& color, float specIntensity)
{
    const auto paint = [&](Material& material) {
        if (KindOf(&material) != ShaderKind::Skin) return;
        CharacterShaderUtil::SetBlockMainColor(material, 0);
        material.SetColor(ShaderConst::ID_MAINCOLOR, color);
        // An intensity of 0 or less keeps the authored one. Otherwise y alone changes: (1, 0.5, 2,
        // 0) with 0.8 becomes (1, 0.8, 2, 0).
        if (specIntensity > 0 && material.HasProperty(skinSpecularId)) {
            Vector4 specular = material.GetVector(skinSpecularId);
            specular.y = specIntensity;
            material.SetVector(skinSpecularId, specular);
        }
    };
    ForEachMaterial(face, paint);
    ForEachMaterial(body, paint);
}

void ShaderView::DisableEyeballZWrite(bool disable)
{
    ForEachRenderer([&](Renderer&, const RendererInfo& info) {
        if (info.part != ModelPart::Eye) return;
        ForEachMaterial(info.materials, [&](Material& material) { material.SetFloat(ShaderConst::ID_ZWRITE, disable ? 0 : 1); });
    });
}

// ---- Separate alpha, for models in the interface

static const Materials& HairOrRuntimeMaterials(const ShaderView::RendererInfo& info)
{
    // Ultra hair copies take precedence over the cover and the runtime materials whenever they
    // exist.
    return info.ultraHairMaterials.empty() ? info.uppermost() : info.ultraHairMaterials;
}

static bool Blends(const Material& material)
{
    // Queue 2500 itself does not count as blending, 2501 does; below that, a shader has to be
    // listed as an opaque one with blending.
    return material.renderQueue() > 2500 ||
           (material.shader() && ShaderConfigData::IsBlendEnabledOpaqueShader(*material.shader()));
}

void ShaderView::SetSeparateAlphaMaterials(RendererInfo& info)
{
    ReleaseSeparateAlphaMaterials(info);
    // Leaving here keeps the list empty, and ChangeBlendMode skips a renderer whose list is empty.
    if (!modelView || !modelView->showInUI || !GUIs::UIAvatar::SupportSeparateAlpha()) return;
    for (const Ref<Material>& source : HairOrRuntimeMaterials(info)) {
        // An entry is added for each source, even if it stays null, so that the index still equals
        // the slot.
        Ref<Material>& material = info.separateAlphaMaterials.emplace_back();
        SeparateAlphaUtility::SetSeparateAlphaMat(source.Get(), material);
        // A source that was passed through unchanged belongs to another list; recycling it as a
        // copy would take it away from there.
        if (material && material != source) info.separateAlphaCopies.push_back(material);
    }
}

void ShaderView::ReleaseSeparateAlphaMaterials(RendererInfo& info)
{
    for (Ref<Material>& copy : info.separateAlphaCopies) RecycleOwnMaterial(copy);
    info.separateAlphaCopies.clear();
    info.separateAlphaMaterials.clear();
}

void ShaderView::ChangeBlendMode(bool useNewBlend, bool useSeparateAlpha)
{
    materialBlendTable.clear();
    ForEachRenderer([&](Renderer& renderer, const RendererInfo& info) {
        if (info.separateAlphaMaterials.empty()) return;
        ForEachMaterial(info.separateAlphaMaterials, [&](Material& material) {
            // A material shared by several slots or renderers is changed once; a second change
            // would overwrite the blend that RestoreBlendMode needs.
            if (materialBlendTable.contains(&material)) return;
            // useSeparateAlpha matters only together with useNewBlend. With the new blend the
            // whole list is changed, without it just the materials that blend.
            if (useNewBlend && useSeparateAlpha)
                materialBlendTable[&material] = SeparateAlphaUtility::ChangeToSeparateAlphaMode2(material, &renderer);
            else if (useNewBlend)
                materialBlendTable[&material] = SeparateAlphaUtility::ChangeAlphaBlendToOffScreenMode(material, &renderer);
            else if (Blends(material))
                materialBlendTable[&material] = SeparateAlphaUtility::ChangeToSeparateAlphaMode(material);
        });
        renderer.SetSharedMaterials(info.separateAlphaMaterials);
    });
}

void ShaderView::RestoreBlendMode()
{
    for (const auto& [material, blend] : materialBlendTable) {
        // The key can be empty by now if its material was destroyed in the meantime.
        if (material) SeparateAlphaUtility::RestoreFromSeparateAlphaMode(*material, blend);
    }
    materialBlendTable.clear();
    ForEachRenderer(
        [](Renderer& renderer, const RendererInfo& info) { renderer.SetSharedMaterials(HairOrRuntimeMaterials(info)); });
}

}
