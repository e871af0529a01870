/*
 * Draws the minimap's icons and its picture from values in the manager's shader arrays. An icon
 * takes its slots in `Awake`, its setters write to them, and its mesh holds just the slot numbers,
 * so a move needs no new mesh. Maps share one material, which the manager counts. Whether an
 * object takes part is settled in `Awake`; otherwise, or while the manager is off, sprites, map
 * rectangles and meshes are left to the base class.
 */
#include "ui/hud/minimap/ui_mini_map_images.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/textures/sprite.h"
#include "host/ui/vertex_stream.h"
#include "script/lua_jit_arr_access.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/minimap/ui_mini_map_manager.h"

namespace Draxen::UIMiniMap
{

using namespace UIMiniMapConst;
using Utility::MathUtil;

// ---- Icons

void UIMiniMapImage::Awake()
{
    Image::Awake();
    // Settled once: enabling the manager later doesn't give slots to an icon that woke without
    // them.
    usesSlots = static_cast<bool>(UIMiniMapManager::IfEnabled());
    if (usesSlots) quadIndex = AppFacade::uiMiniMapManager->itemSlots.Take();
    if (usesSlots && enableRotation) rotIndex = AppFacade::uiMiniMapManager->rotationSlots.Take();
}

Ref<UIMiniMapManager> UIMiniMapImage::Manager() const
{
    return usesSlots ? UIMiniMapManager::IfEnabled() : nullptr;
}

void UIMiniMapImage::Start()
{
    // Setters may have run before this. Only what they haven't set is taken from the template, so
    // that their values aren't overwritten.
    if (!Manager() || (spriteChanged && positionChanged && rotationChanged)) return;
    if (!spriteChanged) SetSprite(sprite().Get());
    if (!positionChanged) SetPosition(transform().position().x, transform().position().y);
    if (!rotationChanged) SetRotation(transform().eulerAngles().z);
    ForceUpdateItem();
}

void UIMiniMapImage::OnDestroy()
{
    if (const auto manager = AppFacade::uiMiniMapManager) {
        // Slot 0 is ignored by `Return`, so an icon that took no slots gives none back.
        manager->itemSlots.Return(quadIndex);
        manager->rotationSlots.Return(rotIndex);
    }
    Image::OnDestroy();
}

void UIMiniMapImage::SetSprite(Sprite* sprite)
{
    const auto manager = Manager();
    if (!manager) return Image::SetSprite(sprite);
    // Comes before the null check: even a call with null keeps `Start` from applying the
    // template's sprite.
    spriteChanged = true;
    if (!sprite || sprite == curSprite.Get()) return;
    curSprite = sprite;
    manager->SetSprite(quadIndex, *sprite, showing);
    SetMaterial(manager->GetImageMaterial(*sprite).Get());
    // The offset from pivot to centre depends on the sprite's size, so the position is written
    // again.
    ForceUpdateItem();
}

void UIMiniMapImage::SetPosition(float x, float y)
{
    // The first call must go through even if the position equals the initial one, since
    // `canvasPos` hasn't been worked out yet.
    const bool isFirst = !std::exchange(positionChanged, true);
    if (!isFirst && MathUtil::Approximately(cacheWorldPos, {x, y})) return;
    cacheWorldPos = {x, y};
    AppFacade::uiManager->WorldPositionToCanvasPositionCenter(cacheWorldPos, canvasPos.x, canvasPos.y);
    ForceUpdateItem();
}

void UIMiniMapImage::SetRotation(float degrees)
{
    rotationChanged = true;
    if (MathUtil::Approximately(rot, degrees)) return;
    rot = degrees;
    ForceUpdateItem();
}

void UIMiniMapImage::SetEnableRotation(bool enable)
{
    // Before `Awake` this only stores the flag, and `Awake` then takes the slot.
    if (std::exchange(enableRotation, enable) == enable || !usesSlots) return;  // one that never wakes returns nothing
    UIMiniMapManager::Slots& slots = AppFacade::uiMiniMapManager->rotationSlots;
    if (enable)
        rotIndex = slots.Take();
    else
        slots.Return(rotIndex);
    ForceUpdateItem();
    // The mesh contains the rotation slot's number, so unlike a turn or a move this needs new
    // vertices.
    MarkVertices();
}

void UIMiniMapImage::SetShowing(bool show)
{
    if (std::exchange(showing, show) != show) AppFacade::uiMiniMapManager->SetItemShowing(quadIndex, show);
}

// Writes the centre of the icon, not its pivot, turned along with it. A sprite of 20 by 10 with
// its pivot at (0, 0) has its centre at (10, 5); turned by 90 degrees, that becomes (-5, 10).
// Without a sprite there is no size to work from, so nothing is written.
void UIMiniMapImage::ForceUpdateItem() const
{
    if (!curSprite) return;
    const float angle = enableRotation ? rot * Mathx::DegreesToRadians : 0, cos = std::cos(angle), sin = std::sin(angle);
    const Vector2 toCentre = Vector2::Scale(curSprite->rect.size(), Vector2{0.5f, 0.5f} - rectTransform().pivot());
    const Vector2 turned{cos * toCentre.x - sin * toCentre.y, cos * toCentre.y + sin * toCentre.x};
    AppFacade::uiMiniMapManager->SetPosition(quadIndex, canvasPos + turned);
    AppFacade::uiMiniMapManager->SetRotation(rotIndex, angle);
}

void UIMiniMapImage::OnVisibleChanged()
{
    // The arguments start at index 1. A value of 1 shows the icon, any other hides it.
    SetShowing(UIMiniMapManager::access().GetInt(1) == 1);
}

void UIMiniMapImage::OnPositionChanged()
{
    const auto [x, y] = UIMiniMapManager::access().GetVector2(1);
    SetPosition(x, y);
}

void UIMiniMapImage::OnRotationChanged()
{
    SetRotation(UIMiniMapManager::access().GetFloat(1));
}

Texture* UIMiniMapImage::mainTexture() const
{
    // With slots, `SetSprite` doesn't pass the sprite on to the base class, which would still name
    // the template's texture.
    return curSprite && curSprite->texture ? curSprite->texture.Get() : Image::mainTexture();
}

void UIMiniMapImage::BuildMesh(VertexStream& mesh)
{
    if (!Manager()) return Image::BuildMesh(mesh);
    // Slots 12 and 3 give 12030 on the left edge and 12031 on the right, so the last digit tells
    // the corners apart. Even slots 239 and 39 give 239390, which a float holds exactly.
    const auto code = static_cast<float>((quadIndex * VERT_QUAD_INDEX_VALUE_STEP + rotIndex) * VERT_VALUE_STEP);
    mesh.Clear();
    mesh.AddRect({0, 0, 1, 1}, {code, 0, code + 1, 1}, Color32(color()));
}

void UIMiniMapImage::Describe(TypeBuilder<UIMiniMapImage>& t)
{
    t.Name("Draxen.UIMiniMap.UIMiniMapImage").Base<Image>();
    t.Method("SetSprite", &UIMiniMapImage::SetSprite);
    t.Method("SetPosition", &UIMiniMapImage::SetPosition);
    t.Method("SetRotation", &UIMiniMapImage::SetRotation);
    t.Method("SetEnableRotation", &UIMiniMapImage::SetEnableRotation);
    t.Method("ForceUpdateItem", &UIMiniMapImage::ForceUpdateItem);
    t.Method("OnVisibleChanged", &UIMiniMapImage::OnVisibleChanged);
    t.Method("OnPositionChanged", &UIMiniMapImage::OnPositionChanged);
    t.Method("OnRotationChanged", &UIMiniMapImage::OnRotationChanged);
}

// ---- The map

void UIMiniMapRawImage::Awake()
{
    RawImage::Awake();
    const auto manager = UIMiniMapManager::IfEnabled();
    SetMaterial(manager ? manager->GetRawImageMaterial().Get() : nullptr);
    // Remembered so that `OnDestroy` lowers the count only if this map raised it.
    sharesMaterial = static_cast<bool>(manager);
    if (!manager) return;
    manager->AddRawImageMaterialRefCount();
    manager->SetMapFadeOutRatio(fadeOutRatio);
}

void UIMiniMapRawImage::OnDestroy()
{
    if (sharesMaterial && AppFacade::uiMiniMapManager) AppFacade::uiMiniMapManager->SubRawImageMaterialRefCount();
    RawImage::OnDestroy();
}

Ref<UIMiniMapManager> UIMiniMapRawImage::Manager() const
{
    return sharesMaterial ? UIMiniMapManager::IfEnabled() : nullptr;
}

/// All maps share the shader's values, so each call sets them again: another map may have been shown meanwhile.
void UIMiniMapRawImage::SetUvRect(float x, float y, float width, float height)
{
    const auto manager = Manager();
    if (!manager) return RawImage::SetUvRect({x, y, width, height});
    manager->SetMapUvRect({x, y, width, height});
    UIMiniMapManager::SetMapFadeOutRatio(fadeOutRatio);
}

void UIMiniMapRawImage::BuildMesh(VertexStream& mesh)
{
    if (!Manager()) return RawImage::BuildMesh(mesh);
    mesh.Clear();
    // Covers the whole texture, as the visible part comes from the manager's rectangle slot 0.
    // Without a texture the mesh stays empty.
    if (texture()) mesh.AddRect(rectTransform().rect(), {0, 0, 1, 1}, Color32(color()));
}

void UIMiniMapRawImage::Describe(TypeBuilder<UIMiniMapRawImage>& t)
{
    t.Name("Draxen.UIMiniMap.UIMiniMapRawImage").Base<RawImage>();
    t.Saved<Access::None>("fadeOutRatio", &UIMiniMapRawImage::fadeOutRatio);
    t.Method("SetUvRect", &UIMiniMapRawImage::SetUvRect);
}

static const Registered<UIMiniMapImage, UIMiniMapRawImage> registered;

}
