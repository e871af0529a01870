/*
 * Makes each shared material on first request as a copy of a loaded asset and keeps it for later
 * calls. A new font or image texture is pushed into the glyph materials that exist, and those made
 * later pick it up on creation. Dropping the glyph materials also marks the texts dirty, so that
 * they ask for new ones.
 */
#include "ui/hud/plates/text/head_text_assets.h"

#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/textures/texture.h"
#include "host/scene/application.h"
#include "host/ui/text/font.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/shared_assets.h"
#include "ui/hud/plates/top_logo_manager.h"

namespace Draxen::TopLogos
{

HeadTextAssets& HeadTextAssets::Instance()
{
    static HeadTextAssets assets;
    return assets;
}

Ref<Font> HeadTextAssets::font()
{
    // Outside play nothing is loaded here, so the result is null unless SetFont has set a font.
    if (Application::playing) SharedAssets::LoadOnce(font_, "GUI/fonts/default.ttf");
    return font_;
}

bool HeadTextAssets::SetFont(Font* font)
{
    if (!font || CheckFont(*font)) return false;
    // Must come before the loop, since ShowFontOn reads font_ and not the argument.
    font_ = font;
    for (const Variant& variant : variants) {
        if (variant.fontMaterial) ShowFontOn(*variant.fontMaterial);
    }
    return true;
}

void HeadTextAssets::ShowFontOn(Material& material)
{
    material.SetMainTexture(font_->texture());
    UpdateTextTextureSize(*font_->texture());
}

void HeadTextAssets::UpdateTextTextureSize(const Texture& texture)
{
    const auto width = static_cast<float>(texture.width()), height = static_cast<float>(texture.height());
    // A texture of 512 by 256 gives (1/512, 1/256, 512, 256), so the shader has the size of a
    // texel without dividing.
    ShaderGlobals::SetVector("toplogoTextTextureSize"_id, {1 / width, 1 / height, width, height});
}

Ref<Material> HeadTextAssets::fontMaterial(bool topmost)
{
    Variant& variant = variants[topmost];
    if (variant.fontMaterial) return variant.fontMaterial;
    if (!variant.fontMaterialAsset) variant.fontMaterialAsset = TopLogoManager::LoadMaterial(variant.fontMaterialPath);
    // A failure stores no material, so the next call tries again.
    if (!variant.fontMaterialAsset || !font()) return nullptr;

    variant.fontMaterial = New<Material>(*variant.fontMaterialAsset);
    ShowFontOn(*variant.fontMaterial);
    // Covers an image texture that was set before this material existed.
    if (imgTexture) variant.fontMaterial->SetTexture("_ImgTex"_id, imgTexture.Get());
    return variant.fontMaterial;
}

Ref<Material> HeadTextAssets::GetOrAddImageMaterial(Texture* texture, bool topmost)
{
    if (!texture) return nullptr;
    Variant& variant = variants[topmost];
    // This enters an empty reference for a new id; it stays empty if the asset can't be loaded,
    // and a later call fills it.
    Ref<Material>& material = variant.materialDic[texture->Id()];
    if (material) return material;
    if (!variant.imageMaterial) variant.imageMaterial = TopLogoManager::LoadMaterial(variant.imageMaterialPath);
    if (!variant.imageMaterial) return nullptr;

    material = New<Material>(*variant.imageMaterial);
    material->SetMainTexture(texture);
    return material;
}

void HeadTextAssets::SetImgTexture(Texture* texture)
{
    // Null passes even if none is set, so the slot is cleared on both variants.
    if (texture && imgTexture.Get() == texture) return;
    imgTexture = texture;
    for (const Variant& variant : variants) {
        if (variant.fontMaterial) variant.fontMaterial->SetTexture("_ImgTex"_id, texture);
    }
}

void HeadTextAssets::DropFontMaterials()
{
    for (Variant& variant : variants) DestroyOwned(variant.fontMaterial);
    imgTexture = nullptr;
    TopLogoManager::textMeshSet.MarkAllDirty();  // texts that are still shown need the next ones
}

void HeadTextAssets::OnTextureUnloaded(const Ref<Texture>& texture)
{
    for (Variant& variant : variants) {
        // The entry leaves the map together with its material, so the id can't lead to a destroyed
        // one.
        if (auto entry = variant.materialDic.extract(texture.Id())) DestroyOwned(entry.mapped());
    }
    if (texture.Id() != 0 && texture == imgTexture) DropFontMaterials();
}

void HeadTextAssets::ClearAllAssets()
{
    DropFontMaterials();
    for (Variant& variant : variants) {
        for (auto& [texture, material] : variant.materialDic) DestroyOwned(material);
        variant.materialDic.clear();
        // The copies are gone by now, and the emptied fields make the next request load the assets
        // again.
        SharedAssets::Unload(std::exchange(variant.imageMaterial, nullptr));
        SharedAssets::Unload(std::exchange(variant.fontMaterialAsset, nullptr));
    }
}

}
