/*
 * Packs the sprites, positions, rotations and visibility of the minimap's icons into shader
 * arrays, and uploads the changed arrays once per `CommonUpdate`. An icon's slot leads to the
 * rectangle slot of its sprite, which icons with the same sprite share; rectangle 0 hides the
 * icon. The manager also hands out the slots, and keeps a material for each icon texture and one
 * for all maps. When a texture is unloaded, its sprites must be forgotten here, which frees their
 * rectangles for others.
 */
#include "ui/hud/minimap/ui_mini_map_manager.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/scene/application.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "render/shared_assets.h"
#include "script/lua_jit_arr_access.h"
#include "ui/hud/extremes.h"

namespace Draxen::UIMiniMap
{

using namespace UIMiniMapConst;
using LuaCSMemory::LuaJitArrAccess;

static constexpr int LAST_QUAD = QUAD_MAX_SIZE - 1;
// Must be set through `SetMiniMapArgAccess` before an icon reads its arguments, since `access`
// dereferences it.
static Held<LuaJitArrAccess> argAccess;

int UIMiniMapManager::Slots::Take()
{
    // Returned slots are reused first, the longest returned before the others.
    if (!returned.empty()) {
        const int slot = returned.front();
        returned.pop_front();
        return slot;
    }
    if (next < limit) return next++;
    // The increment moves `next` past the limit, so the message appears once; later calls just
    // return 0.
    if (next == limit) GameLog::Error(fullMessage, ++next);
    return 0;
}

void UIMiniMapManager::Slots::Return(int& slot)
{
    // Zeroes the caller's copy, so returning twice is harmless. Slot 0 is shared and must not
    // enter the queue.
    if (slot != 0) returned.push_back(std::exchange(slot, 0));
}

// The sizes count vectors of four floats. A position takes two floats, so 240 icons need 120
// vectors; rectangle indices go two to a float, eight to a vector, so they need 30.
UIMiniMapManager::UIMiniMapManager()
    : uvArray("QuadUvArray", QUAD_MAX_SIZE), sizeArray("QuadSizeArray", QUAD_MAX_SIZE / 4),
      posArray("ItemPosArray", ITEM_MAX_SIZE / 2), rotArray("ItemRotArray", ITEM_ROT_MAX_SIZE / 4),
      uvIndexArray("ItemUvIndexArray", ITEM_MAX_SIZE / 8)
{}

void UIMiniMapManager::Init()
{
    for (Hud::ShaderVectorArray* array : {&uvArray, &posArray, &rotArray, &sizeArray, &uvIndexArray}) array->Fill(0);
    // A plain 0 would unpack to a sine and cosine of -1. Icons without a rotation slot read this
    // one, so it must hold a real angle of zero.
    rotArray.Set(OVERLOAD_ITEM_ROT_INDEX, PackRot(0));
    cacheUvIndexArray = spriteUvIndexArray = {};
    sprite2UvIndex.clear();
}

void UIMiniMapManager::Destroy()
{
    ClearAllAssets();
    DestroyOwned(rawImageMaterial);  // its shader doesn't outlast a restart
}

void UIMiniMapManager::CommonUpdate()
{
    for (Hud::ShaderVectorArray* array : {&uvArray, &posArray, &rotArray, &sizeArray, &uvIndexArray}) array->UploadIfDirty();
}

Ref<UIMiniMapManager> UIMiniMapManager::IfEnabled()
{
    const auto manager = AppFacade::uiMiniMapManager;
    return Application::playing && manager && manager->enable ? manager : nullptr;
}

void UIMiniMapManager::SetMiniMapArgAccess(LuaJitArrAccess* access)
{
    argAccess = access;
}

const LuaJitArrAccess& UIMiniMapManager::access()
{
    return *argAccess;
}

// ---- Icons

void UIMiniMapManager::SetPosition(int item, Vector2 centre)
{
    // Item 5 uses floats 10 and 11. Positions are stored relative to the map offset at the time of
    // writing; a later `SetMapOffset` doesn't rewrite them.
    posArray.Set(2 * item, centre.x - mapOffset.x);
    posArray.Set(2 * item + 1, centre.y - mapOffset.y);
}

/// The whole part, 0 to 1000, carries the cosine; the fraction, 0 to 2/3, the sine.
float UIMiniMapManager::PackRot(float radians)
{
    // 90 degrees gives 500 for the cosine and 2/3 for the sine, about 500.667. The cosine must be
    // rounded, or its own fraction would mix with the sine.
    return Mathx::Round((std::cos(radians) + 1) * 500) + (std::sin(radians) + 1) / 3;
}

void UIMiniMapManager::SetRotation(int rotationSlot, float radians)
{
    // Slot 0 is shared by all icons that don't turn, so it must keep its angle of zero.
    if (rotationSlot != OVERLOAD_ITEM_ROT_INDEX) rotArray.SetIfChanged(rotationSlot, PackRot(radians));
}

void UIMiniMapManager::SetSprite(int item, const Sprite& sprite, bool showing)
{
    // Remembered even while the icon is hidden, so that showing it later needs no sprite.
    spriteUvIndexArray.at(static_cast<size_t>(item)) = AddSprite(sprite);
    SetItemShowing(item, showing);
}

void UIMiniMapManager::SetItemShowing(int item, bool showing)
{
    if (item != OVERLOAD_ITEM_INDEX)
        SetUvIndex(item, showing ? spriteUvIndexArray.at(static_cast<size_t>(item)) : HIDE_ITEM_UV_INDEX);
}

void UIMiniMapManager::SetUvIndex(int item, int quad)
{
    if (std::exchange(cacheUvIndexArray.at(static_cast<size_t>(item)), quad) == quad) return;
    const auto even = static_cast<size_t>(item & ~1);
    // Both icons of a pair are written together. If items 6 and 7 use rectangles 3 and 12, float 3
    // becomes 3 + 12 * 100 = 1203. This works while rectangle slots stay below 100.
    uvIndexArray.Set(item / 2, static_cast<float>(cacheUvIndexArray[even] + cacheUvIndexArray[even + 1] * UV_INDEX_VALUE_STEP));
}

/// Returns its rectangle slot. Once all are taken, each new sprite overwrites the last one.
int UIMiniMapManager::AddSprite(const Sprite& sprite)
{
    // Sprites are told apart by name alone, so one with a known name gets the existing rectangle.
    if (const auto known = sprite2UvIndex.find(sprite.name); known != sprite2UvIndex.end()) return known->second.quad;
    const int quad = FreeQuad();
    sprite2UvIndex.emplace(sprite.name, KnownSprite{quad, sprite.texture.Id()});

    const Hud::Extremes uv = Hud::UvExtremes(sprite);
    uvArray.SetVectorIfChanged(quad, {uv.min.x, uv.min.y, uv.max.x, uv.max.y});
    // A sprite of 64.5 by 32 becomes 64032. The height must stay below 1000 to leave the width
    // intact.
    sizeArray.SetIfChanged(quad, std::trunc(sprite.rect.width) * SIZE_VALUE_STEP + std::trunc(sprite.rect.height));
    if (quad == LAST_QUAD && !std::exchange(quadMaxCountErrorFlag, true)) GameLog::Error("小地图Quad数量达到最大数量{0}", quad);
    return quad;
}

int UIMiniMapManager::FreeQuad() const
{
    std::array<bool, QUAD_MAX_SIZE> isTaken{};
    for (const auto& [name, sprite] : sprite2UvIndex) isTaken[static_cast<size_t>(sprite.quad)] = true;
    // Starts after the map's own rectangle. With 1, 2 and 4 taken it finds 3; with all taken it
    // stops at the last slot and returns it regardless.
    int quad = MAP_UV_RECT_INDEX + 1;
    while (quad < LAST_QUAD && isTaken[static_cast<size_t>(quad)]) ++quad;
    return quad;
}

Ref<Material> UIMiniMapManager::GetImageMaterial(const Sprite& sprite)
{
    // Keyed by texture, so all icons from one atlas share a material.
    if (const auto known = matDic.find(sprite.texture.Id()); known != matDic.end()) return known->second;
    SharedAssets::LoadOnce(imageMaterial, IMAGE_MATERIAL_PATH);
    if (!imageMaterial) return nullptr;
    const Ref<Material> material = New<Material>(*imageMaterial);
    material->SetMainTexture(sprite.texture.Get());
    return matDic[sprite.texture.Id()] = material;
}

// ---- The map

void UIMiniMapManager::SetMapOffset(float x, float y)
{
    mapOffset = {x, y};
    ShaderGlobals::SetFloat("MapOffsetX"_id, x);
    ShaderGlobals::SetFloat("MapOffsetY"_id, y);
}

void UIMiniMapManager::SetMapUvRect(const Rect& rect)
{
    // Stored as two corners, like the sprites' rectangles: a width of 0.2 from x 0.25 is kept as
    // 0.25 and 0.45.
    uvArray.SetVectorIfChanged(MAP_UV_RECT_INDEX, {rect.x, rect.y, rect.xMax(), rect.yMax()});
}

void UIMiniMapManager::SetMapFadeOutRatio(float ratio)
{
    ShaderGlobals::SetFloat("sqrFadeOutRatio"_id, ratio * ratio);
}

Ref<Material> UIMiniMapManager::GetRawImageMaterial()
{
    SharedAssets::LoadOnce(rawImageMaterialAsset, RAW_IMAGE_MATERIAL_PATH);
    // Made again if the last map has given it up; the asset it is copied from stays loaded until
    // `ClearAllAssets`.
    if (!rawImageMaterial && rawImageMaterialAsset) rawImageMaterial = New<Material>(*rawImageMaterialAsset);
    return rawImageMaterial;
}

void UIMiniMapManager::SubRawImageMaterialRefCount()
{
    if (--rawImageMaterialRefCount <= 0) DestroyOwned(rawImageMaterial);
}

// ---- Assets

void UIMiniMapManager::OnTextureUnloaded(const Ref<Texture>& texture)
{
    std::erase_if(sprite2UvIndex, [&](const auto& known) { return known.second.texture == texture.Id(); });
    // The material refers to the texture, so it goes too; a later sprite of a reloaded texture
    // gets a new one.
    if (auto entry = matDic.extract(texture.Id())) DestroyOwned(entry.mapped());
}

void UIMiniMapManager::ClearAllAssets()
{
    // The copies go before the asset they were made from. The known rectangles stay, as only
    // `Init` and `OnTextureUnloaded` drop them.
    for (auto& [texture, material] : matDic) DestroyOwned(material);
    matDic.clear();
    SharedAssets::Unload(std::exchange(imageMaterial, nullptr));
    SharedAssets::Unload(std::exchange(rawImageMaterialAsset, nullptr));
}

void UIMiniMapManager::Describe(TypeBuilder<UIMiniMapManager>& t)
{
    t.Name("Draxen.UIMiniMap.UIMiniMapManager").Base<DZ::Core::BaseManager>();
    t.Method("SetEnable", &UIMiniMapManager::SetEnable);
    t.Method("SetMiniMapArgAccess", &UIMiniMapManager::SetMiniMapArgAccess);
    t.Method("SetMapOffset", &UIMiniMapManager::SetMapOffset);
}

static const Registered<UIMiniMapManager> registered;

}
