/*
 * Runs the extras of a plate that aren't attached nodes: the photograph badge, the lifetime effect
 * and the social widget. The badge is built on demand, hidden by scale when its value changes and
 * given back a while after the value went to 0. For a lifetime effect, OnPrevPlayLifetime makes
 * the object, OnAfterPlayLifetime starts it and OnStopLifetime undoes both. The widget's object is
 * passed in, and its text meshes are remembered until OnEndSocial.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/text.h"
#include "entities/entity.h"
#include "entities/managers/entity_manager.h"
#include "host/animation/clip_player.h"
#include "host/particles/particle_renderer.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/scene/time.h"
#include "render/owned_resources.h"
#include "resources/caches/instance_pools.h"
#include "ui/effects/pelto_sorting_object.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/ui_util.h"
#include "ui/hud/hud_parts.h"
#include "ui/hud/plates/text/head_text_mesh.h"
#include "ui/hud/plates/top_logo.h"
#include "ui/hud/plates/top_logo_manager.h"
#include "ui/hud/world_to_ui.h"

namespace Draxen::TopLogos
{

using namespace TopLogoConst;

// Brings the text meshes below an object into the plates' sorting order. An alpha index of 0, as
// the badge uses, leaves them in no alpha group.
static TextMeshList AdoptTexts(const GameObject& root, bool topmost, int alphaIndex)
{
    TextMeshList meshes;
    root.Collect(meshes, true);
    SetOnAll(meshes, &HeadTextMesh::SetTopmost, topmost);
    SetOnAll(meshes, &HeadTextMesh::SetSortingOrder, SORTING_ORDER_NORMAL);
    SetOnAll(meshes, &HeadTextMesh::SetAlphaIndex, alphaIndex);
    return meshes;
}

// ---- The photograph badge

void TopLogo::SetPhotographValue(int value)
{
    if (std::exchange(photograph.value, value) == value) return;
    // A change to 0 starts the wait in UpdatePhotograph: a badge cleared at 105 s is given back in
    // the first update after 115 s.
    photograph.prevUesTime = Time::time;
    if (value != 0) InitPhotograph();
    // Items of earlier values stay in the map, so going from 2 to 3 and back to 2 needs no new
    // instance. For 0 no key matches, and what is there gets hidden.
    for (const auto& [itemValue, item] : photograph.itemDic) Hud::ShowByScale(item->target, itemValue == value);
}

void TopLogo::InitPhotograph()
{
    if (!photograph.root) {
        photograph.root = AddChildOnLayer(PHOTOGRAPH_ROOT_NAME);
        UpdatePhotographPosition();
    }
    if (photograph.itemDic.contains(photograph.value)) return;
    const auto item = TopLogoManager::GetInstance(Format(PHOTOGRAPH_ITEM_PATH, photograph.value), true);
    // Without an instance the map stays as it was; SetPhotographValue then hides the other items,
    // so no badge shows.
    if (!item) return;
    photograph.itemDic[photograph.value] = item;
    item->target->SetParent(photograph.root.Get(), false);
    AdoptTexts(*item->targetObj, topmost, 0);
}

void TopLogo::UpdatePhotograph()
{
    if (!photograph.root) return;
    if (photograph.value == 0) {
        if (Time::time > photograph.prevUesTime + PHOTOGRAPH_REMOVE_TIME) RemovePhotograph();
        return;
    }
    UpdatePhotographPosition();
    // The test for a positive scale also keeps the division below from a zero. At a plate scale of
    // 0.5 the root gets 2, and the badge keeps its size.
    const bool isShown = placement.scale > 0 && TopLogoManager::visibleInPhotographCapture;
    photograph.root->SetLocalScale(isShown ? Vector3::One / placement.scale : Vector3::Zero);  // it doesn't shrink with the plate
}

void TopLogo::UpdatePhotographPosition() const
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    if (photograph.ignoreOffset || !camera) return;
    const float distance = Vector3::Distance(camera->transform().position(), GetCalPosition());
    // This is the cotangent of the field of view, so it grows as the camera zooms in: 60 degrees
    // give tan 30, about 0.58, and 45 degrees give 1.
    const float zoom = std::tan((90 - camera->fieldOfView) * Mathx::DegreesToRadians);
    const Vector2 offset = TopLogoManager::photographBaseOffset + TopLogoManager::photographDistanceScale * distance +
                           TopLogoManager::photographFovScale * zoom;
    photograph.root->SetLocalPosition(offset.WithZ());
}

// Gives the items back but keeps the root for a later badge. While the value stays 0,
// UpdatePhotograph comes here again and finds the map empty.
void TopLogo::RemovePhotograph()
{
    for (const auto& [value, item] : photograph.itemDic) TopLogoManager::ReturnInstance(item);
    photograph.itemDic.clear();
    photograph.value = 0;
}

// ---- The lifetime number

void TopLogo::OnPlayLifetime(int type, int num, float offsetX, float offsetY, float offsetZ)
{
    if (!OnPrevPlayLifetime(Format(LIFETIME_ITEM_PATH, type))) return;
    std::vector<Ref<PeltoSortingObject>> sorted;
    lifetime.go->Collect(sorted, true);
    for (const auto& part : sorted) part->SetSortingOrder(SORTING_ORDER_NORMAL);

    lifetime.number = {type, num};
    lifetime.material = TopLogoManager::lifetimeTextures.GetLifetimeMaterial(*lifetime.number);
    // OnStopLifetime drops this reference by way of `lifetime.number`. An effect played by path
    // has no number, so it takes and drops none.
    TopLogoManager::lifetimeTextures.AddLifetimeTexRef(*lifetime.number);
    for (const std::string_view path : LIFETIME_ITEM_NUM_PARTICLE_PATHS) {
        const auto particles = ComponentAt<ParticleRenderer>(&lifetime.go->transform(), path);
        if (!particles || !lifetime.material) continue;
        particles->SetSharedMaterial(lifetime.material.Get());
        particles->trailMaterial = lifetime.material;
    }
    OnAfterPlayLifetime({offsetX, offsetY, offsetZ});
}

void TopLogo::OnPlayLifetimeByPath(std::string_view path, float offsetX, float offsetY, float offsetZ)
{
    if (OnPrevPlayLifetime(path)) OnAfterPlayLifetime({offsetX, offsetY, offsetZ});
}

/// Replaces the effect. False when its template is missing.
bool TopLogo::OnPrevPlayLifetime(std::string_view path)
{
    // The running effect has to go first: its object, material and texture reference are found
    // through the fields that the new one overwrites.
    if (lifetime.isPlaying) OnStopLifetime();
    if (!lifetime.root) lifetime.root = AddChildOnLayer(LIFETIME_ROOT_NAME);
    lifetime.go = AppFacade::uiManager->InstantiateItem(path, lifetime.root.Get(), true);
    AppFacade::uiManager->AddAssetRef(path, transform().Id());
    return static_cast<bool>(lifetime.go);
}

void TopLogo::OnAfterPlayLifetime(Vector3 offset)
{
    lifetime.offset = offset;
    // The flag is set before RefreshNodeVisible below, which can then take it into account.
    lifetime.isPlaying = placement.forceUpdate = true;
    Transform& effect = lifetime.go->transform();
    Hud::SetAnchoredPosition(effect, Vector2::Zero);
    effect.SetLocalRotation(Quaternion::Identity);
    effect.SetLocalScale(Vector3::One);
    if (const auto animation = lifetime.go->GetComponent<ClipPlayer>()) animation->Play();
    RefreshNodeVisible();
}

void TopLogo::OnStopLifetime()
{
    // Taking the number out of the field keeps a second stop from dropping the reference twice.
    if (const auto number = std::exchange(lifetime.number, std::nullopt))
        TopLogoManager::lifetimeTextures.RemoveLifetimeTexRef(*number);
    DestroyOwned(lifetime.go);
    DestroyOwned(lifetime.material);
    lifetime.isPlaying = false;
    RefreshNodeVisible();
}

// Puts the effect at its own point in the world, with its offset turned to where the entity faces
// on the ground. It needs a playing effect, as the root and the object are used without a test.
// Without an entity or its position agent the effect stays where it is.
void TopLogo::UpdateLifetimePosAndScale(const Matrix4& worldToUi, float scale) const
{
    const auto entity = AppFacade::entityManager->GetEntity(entityId_);
    if (!entity || !entity->positionAgent) return;
    const Vector3 ahead = entity->positionAgent->forward();
    const Quaternion facing = Quaternion::FromTo(lifetime.root->forward(), {ahead.x, 0, ahead.z});  // he may fly or dive tilted
    const Vector3 world = facing * lifetime.offset + TopLogoManager::lifetimeOffsetHeight + anchor.Position();
    const Vector3 wayOfPlate = placement.tgtUIPos - placement.cachedUIPos;  // which will take it along
    // If the plate is at x 10 and glides to 16 while the effect belongs at 20, it is put at 14 now
    // and arrives at 20 with the plate.
    lifetime.go->transform().SetPosition(Hud::UiPoint(worldToUi, world).position - wayOfPlate);
    lifetime.go->transform().SetLocalScale(Vector3::One * scale);
}

// ---- The social widget

void TopLogo::OnStartSocial(GameObject& go)
{
    // A second start before the end keeps the index, and its meshes join those already listed.
    if (social.alphaIndex == 0) social.alphaIndex = AlphaIndex::NewMember(alphaIndex_);
    const TextMeshList meshes = AdoptTexts(go, false, social.alphaIndex);
    social.textMeshs.insert(social.textMeshs.end(), meshes.begin(), meshes.end());
    social.isActive = true;
    RefreshNodeVisible();
}

void TopLogo::OnEndSocial()
{
    Utility::UIUtil::DestroyChildren(socialNode.Get());
    // This has to come before the reset, which empties the list of meshes and gives up the index
    // they use.
    SetOnAll(social.textMeshs, &HeadTextMesh::SetAlphaIndex, 0);
    social = {};
    RefreshNodeVisible();
}

}
