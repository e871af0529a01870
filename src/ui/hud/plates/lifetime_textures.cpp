#include "ui/hud/plates/lifetime_textures.h"

#include "core/text.h"
#include "host/render/material.h"
#include "host/render/texture.h"
#include "render/property_id.h"
#include "ui/hud/hud_assets.h"
#include "ui/hud/plates/top_logo_const.h"

namespace Draxen::TopLogos
{

using namespace TopLogoConst;

Ref<Texture> LifetimeTextures::GetLifetimeTex(Number number)
{
    const int64_t key = GetLifetimeTextKey(number);
    if (const auto known = lifetimeTexDic.find(key); known != lifetimeTexDic.end()) return known->second;
    const std::string name = Format(LIFETIME_TEX_NAME_BUNDLE, number.type, number.num);
    return lifetimeTexDic[key] = Hud::LoadAsset<Texture2D>(LIFETIME_TEX_PATH_BUNDLE, name);
}

Ref<Material> LifetimeTextures::GetLifetimeMaterial(Number number)
{
    const Ref<Texture> texture = GetLifetimeTex(number);
    if (!texture) return nullptr;
    if (!lifetimeMaterialAsset)
        lifetimeMaterialAsset = Hud::LoadAsset<Material>(LIFETIME_MAT_PATH_BUNDLE, LIFETIME_MAT_NAME_BUNDLE);
    if (!lifetimeMaterialAsset) return nullptr;

    const Ref<Material> material = New<Material>(*lifetimeMaterialAsset);
    material->SetTexture("_Maintex"_id, texture.Get());
    return material;
}

void LifetimeTextures::RemoveLifetimeTexRef(Number number)
{
    const int64_t key = GetLifetimeTextKey(number);
    const auto count = lifetimeTexRefCountDic.find(key);
    if (count == lifetimeTexRefCountDic.end() || --count->second > 0) return;
    lifetimeTexRefCountDic.erase(count);

    const auto texture = lifetimeTexDic.find(key);
    if (texture == lifetimeTexDic.end() || !texture->second) return;
    Hud::ReleaseAsset(texture->second);
    lifetimeTexDic.erase(texture);
}

void LifetimeTextures::ClearAllAssets()
{
    Hud::ReleaseAsset(lifetimeMaterialAsset);
    for (auto& [key, texture] : lifetimeTexDic) Hud::ReleaseAsset(texture);
    lifetimeTexDic.clear();
    lifetimeTexRefCountDic.clear();
}

}
