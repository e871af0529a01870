/*
 * Loads the pictures of number effects on demand, caches them by key and makes materials that show
 * them. Loading doesn't count as use: callers report each use with AddLifetimeTexRef and its end
 * with RemoveLifetimeTexRef, and the last removal unloads the picture. ClearAllAssets drops
 * everything, whatever the counts.
 */
#include "ui/hud/plates/lifetime_textures.h"

#include "core/text.h"
#include "host/render/materials/material.h"
#include "host/render/textures/texture.h"
#include "render/property_id.h"
#include "render/shared_assets.h"
#include "ui/hud/plates/top_logo_const.h"

namespace Draxen::TopLogos
{

using namespace TopLogoConst;

Ref<Texture> LifetimeTextures::GetLifetimeTex(Number number)
{
    // Type 2 with number 7 gives 207. Numbers have to stay below 100, or they would run into the
    // next type.
    const int64_t key = GetLifetimeTextKey(number);
    if (const auto known = lifetimeTexDic.find(key); known != lifetimeTexDic.end()) return known->second;
    const std::string name = Format(LIFETIME_TEX_NAME_BUNDLE, number.type, number.num);
    return lifetimeTexDic[key] = SharedAssets::Load(LIFETIME_TEX_PATH_BUNDLE, TypeOf<Texture2D>(), name).As<Texture2D>();
}

Ref<Material> LifetimeTextures::GetLifetimeMaterial(Number number)
{
    const Ref<Texture> texture = GetLifetimeTex(number);
    if (!texture) return nullptr;
    if (!lifetimeMaterialAsset) {
        lifetimeMaterialAsset =
            SharedAssets::Load(LIFETIME_MAT_PATH_BUNDLE, TypeOf<Material>(), LIFETIME_MAT_NAME_BUNDLE).As<Material>();
    }
    if (!lifetimeMaterialAsset) return nullptr;

    // A copy for each call, so the texture isn't set on the shared asset.
    const Ref<Material> material = New<Material>(*lifetimeMaterialAsset);
    material->SetTexture("_Maintex"_id, texture.Get());
    return material;
}

void LifetimeTextures::RemoveLifetimeTexRef(Number number)
{
    const int64_t key = GetLifetimeTextKey(number);
    const auto count = lifetimeTexRefCountDic.find(key);
    // With two uses the first removal leaves 1 and returns; the second reaches 0 and goes on to
    // unload.
    if (count == lifetimeTexRefCountDic.end() || --count->second > 0) return;
    lifetimeTexRefCountDic.erase(count);

    const auto texture = lifetimeTexDic.find(key);
    // A null entry stays, so a missing picture is still known to be missing.
    if (texture == lifetimeTexDic.end() || !texture->second) return;
    SharedAssets::Unload(texture->second);
    lifetimeTexDic.erase(texture);
}

void LifetimeTextures::ClearAllAssets()
{
    SharedAssets::Unload(std::exchange(lifetimeMaterialAsset, nullptr));
    for (auto& [key, texture] : lifetimeTexDic) SharedAssets::Unload(texture);
    lifetimeTexDic.clear();
    lifetimeTexRefCountDic.clear();
}

}
