/*
 * Puts a box or a blob on the ground under each character model to receive its shadow.
 * UpdateShadowGlobal turns a changed light direction into the flat direction and rotation that
 * PlaceBox reads, and UpdateShadowReceiver then walks the models. Both placements return early
 * while the model has hardly moved; otherwise they cast a ray down to the ground and show or hide
 * the receivers by its result.
 */
#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "character/lighting/light_manager.h"
#include "core/math_util.h"
#include "entities/managers/instance_sort_manager.h"
#include "host/physics/collision_scene.h"
#include "host/render/light.h"
#include "host/render/renderer.h"
#include "host/scene/transform.h"
#include "render/shadows/shadow_manager.h"

namespace Draxen::Manager
{

namespace
{

constexpr float LOW_SHADOW_HEIGHT = 0.07f, DECAL_LOW_SHADOW_HEIGHT = -0.15f;  // above the ground
constexpr float LOW_SHADOW_RAYCAST_LENGTH = 5;

bool FindGround(Vector3 from, float length, RayHit& hit)
{
    return CollisionScene::CastRay({from, Vector3::Down}, hit, length, LayerDefine::MaskOf(LayerDefine::LAYER_GROUND),
                                   TriggerRule::Ignore);
}

/// The bounds of the renderers that some camera sees.
std::optional<Bounds> VisibleBounds(std::vector<Ref<Renderer>>& renderers)
{
    // Erases from the model's own list, so the loop can dereference each entry and later passes no
    // longer meet the dead ones.
    std::erase(renderers, nullptr);
    std::optional<Bounds> all;
    for (const Ref<Renderer>& renderer : renderers) {
        if (!renderer->isVisible()) continue;
        if (all)
            all->Merge(renderer->bounds());
        else
            all = renderer->bounds();
    }
    return all;
}

}

void ShadowManager::UpdateShadowGlobal()
{
    if (!mainLight && AppFacade::lightManager) mainLight = AppFacade::lightManager->target;
    if (!mainLight || Utility::MathUtil::Approximately(mainLight->customShadowDirection, shadowDir)) return;
    shadowDir = mainLight->customShadowDirection;
    // Only the heading counts on the ground: (0.6, -0.8, 0) becomes (1, 0, 0).
    projectShadowDir = Vector3{shadowDir.x, 0, shadowDir.z}.Normalized();
    boxRotation = Quaternion::LookRotation(projectShadowDir);
    for (auto& [id, model] : models) model.ResetRootMove();  // their boxes lie along the old light
}

void ShadowManager::UpdateShadowReceiver()
{
    const Ref<InstanceSortManager> sorter = AppFacade::instanceSortManager;
    if (!sorter) return;
    for (auto& [id, model] : models) {
        if (!mainLight) {
            model.DisableShadowReceiver();
        } else if (model.shadowParent) {
            ++model.updateCount;
            // The box is tried on every pass, the blob only on each LOW_SHADOW_UPDATE_INTERVAL-th
            // one.
            if (model.box) PlaceBox(model, model.forceRealTimeShadow || sorter->IsMainPlayerInstanceId(id));
            if (model.blob && model.updateCount % LOW_SHADOW_UPDATE_INTERVAL == 0) PlaceBlob(model);
        }
    }
}

/// How far the corners of a footprint reach along the shadow.
float ShadowManager::GetMaxExtendLengthByDir(Vector3 extents) const
{
    // The absolute values pick the farthest corner for any heading: extents of 0.5 and 0.25 along
    // (0.6, 0, 0.8) reach 0.3 + 0.2 = 0.5.
    return std::abs(extents.x * projectShadowDir.x) + std::abs(extents.z * projectShadowDir.z);
}

/// The box begins at the model's hindmost corner and runs along the shadow, from 1 m below the ground to 1 m above the model.
void ShadowManager::PlaceBox(ShadowReceiverData& model, bool hasLongShadow)
{
    const std::optional<Bounds> bounds = VisibleBounds(model.rendererList);
    if (!bounds) {
        model.DisableShadowReceiver();
        return model.UpdateModelValid();
    }
    const auto [center, extents] = *bounds;
    // The threshold is squared, so 0.01 means 10 cm. A hidden box skips the move test and is
    // placed anew.
    if (model.box.IsActive() && !model.HaveRootMove(center, 0.01f)) {
        if (model.isHitGround) model.ActiveShadowReceiver();  // its parent never moves, so it lies where it was put
        return;
    }

    RayHit hit;
    const Vector3 top{center.x, center.y + extents.y, center.z};
    // The ray crosses the whole model and goes at most 10 m on below it: a height of 1.8 m gives
    // up to 11.8 m.
    model.isHitGround = FindGround(top, 2 * extents.y + std::min(shadowDistance, 10.0f), hit);
    if (!model.isHitGround) return model.DisableShadowReceiver();

    // The width is the footprint's full diagonal, so the model fits whichever way the box is
    // turned.
    const float width = 2 * extents.XZ().Length(), modelHeight = top.y - hit.point.y;
    const float length = std::max(modelHeight, width) * (hasLongShadow ? entityLengthMul : entityLengthOtherMul);
    const float height = std::max(modelHeight + 1, 0.2f) + 1;
    // The box is placed by its centre. With a length of 4 and a reach of 0.5 that lies 1.5 along
    // the shadow, covering -0.5 to 3.5; a height of 3.8 puts it 0.9 up, covering -1 to 2.8.
    const Vector3 position =
        hit.point + projectShadowDir * (length / 2 - GetMaxExtendLengthByDir(extents)) + Vector3::Up * (height / 2 - 1);
    model.box.Place(position, boxRotation, {width, height, length});
    model.ActiveShadowReceiver();
}

void ShadowManager::PlaceBlob(ShadowReceiverData& model)
{
    const Vector3 root = model.shadowParent->position(), along = model.blob.renderer->transform().forward();
    // True beyond about 6 degrees from the world's z, or when facing backwards.
    const bool hasTurned = along.z < 10 * std::abs(along.x);  // with its owner: it is placed along the world's z
    if (model.blob.IsActive() && !model.HaveRootMove(root, 1) && !hasTurned) return;
    RayHit hit;
    // The ray starts 1 m above the root, so ground down to 4 m below it is found.
    if (!FindGround(root + Vector3::Up, LOW_SHADOW_RAYCAST_LENGTH, hit)) return model.DisableShadowReceiver();

    // The side grows at half the radius and meets the fixed size at 1: a radius of 3 gives 2.
    const float side = model.entityRadius > 1 ? 0.5f * model.entityRadius + 0.5f : 1;
    // This cross product has no x part and its z is the normal's y, so on upward-facing ground a
    // blob just placed does not count as turned.
    model.blob.Place({root.x, hit.point.y + (isDepthDecal ? DECAL_LOW_SHADOW_HEIGHT : LOW_SHADOW_HEIGHT), root.z},
                     Quaternion::LookRotation(Vector3::Cross(hit.normal, Vector3::Left), hit.normal), {side, 0.75f, side});
    model.ActiveShadowReceiver();
}

}
