/*
 * Sets the depth of field of the world camera, from given values, from a target or from a tapped
 * pixel. The setters write overrides into one shared settings object, so a later call replaces
 * what an earlier one set. World points become focus distances through DepthOf, so players,
 * targets and ray hits are measured alike. The tap focus combines a collider ray with a voxel ray
 * and changes the player's capsule for the time of the query.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "camera/screen_places.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/collision_scene.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "render/postprocess/effects/depth_of_field.h"
#include "render/postprocess/post_process_quality.h"
#include "script/voxels/voxel_manager.h"

#include <algorithm>
#include <limits>

namespace Draxen
{

constexpr float Farthest = std::numeric_limits<float>::max();

static Ref<Transform> MainPlayerAgent()
{
    const auto me = AppFacade::me();
    return me ? me->positionAgent : nullptr;
}

float CameraEffectManager::DepthOf(Vector3 point) const
{
    // The z of a viewport point is the depth along the view axis, not the straight distance: a
    // point 5 ahead and 3 to the side gives 5.
    return targetCamera->WorldToViewportPoint(point).z;
}

float CameraEffectManager::DepthOfMainPlayer(float missing) const
{
    // Without a player or a camera the caller's `missing` value is returned, so each caller
    // chooses its own fallback.
    const Ref<Transform> agent = MainPlayerAgent();
    return agent && targetCamera ? DepthOf(agent->position()) : missing;
}

void CameraEffectManager::SetDialogDofParams(Entites::Entity* target, float focusDis, float aperture, float focalLength)
{
    if (target) return SetDialogDofParamsWithoutEntity(focusDis, Mathx::ToInt(aperture), focalLength, 2);
    // Only switches the effect off; the other overrides keep their last values.
    if (dofSettings) dofSettings->active = false;
}

void CameraEffectManager::SetDialogDofParamsWithoutEntity(float focusDis, int aperture, float focalLength, float blurStrength)
{
    if (!dofSettings) return;
    dofSettings->active = true;
    dofSettings->focusDistance.Override(focusDis);
    dofSettings->aperture.Override(aperture);
    dofSettings->focalLength.Override(focalLength);
    dofSettings->blurStrength.Override(blurStrength);
    dofSettings->SetBlurDensity(1);
}

void CameraEffectManager::SetCameraDof(const CameraDofParams& params)
{
    // A null target is the way to switch the effect off, and the zeros are not used.
    if (!dofSettings || !params.enabled) return SetDialogDofParams(nullptr, 0, 0, 0);
    SetDialogDofParamsWithoutEntity(params.target ? DepthOf(params.target->position()) : params.distance,
                                    Mathx::ToInt(Mathx::Clamp(params.aperture, 1, 100)), params.focalLength, params.blurStrength);
    // Has to follow the call above, which sets the density to 1. Apertures below 1 thin the blur
    // instead: 0.4 gives aperture 1 with density 0.4, while 3 gives aperture 3 with density 1.
    dofSettings->SetBlurDensity(Mathx::Clamp01(params.aperture));
}

void CameraEffectManager::EnableCameraDOF(bool enabled)
{
    if (!dofSettings) return;
    PostProcessing::PostProcessQuality::DepthOfFieldModel::captureEnable = enabled;
    dofSettings->active = enabled;
    dofSettings->focusDistance.Override(DepthOfMainPlayer(0));
    dofSettings->focalLength.Override(2);
    dofSettings->SetBlurDensity(1);
}

void CameraEffectManager::SetCameraDOFAutoFocus(bool enable, int mode)
{
    if (!dofSettings) return;
    dofSettings->autoFocus.Override(enable);
    dofSettings->autoFocusMode.Override(static_cast<PostProcessing::AutoFocusMode>(mode));
}

void CameraEffectManager::SetCameraDOFAperture(int aperture)
{
    if (dofSettings) dofSettings->aperture.Override(aperture);
}

int CameraEffectManager::GetCameraDOFAperture() const
{
    return dofSettings ? dofSettings->aperture.value : 0;
}

void CameraEffectManager::SetCameraDOFDensity(float density)
{
    if (dofSettings) dofSettings->SetBlurDensity(density);
}

/// That of the nearest collider or voxel under the pixel.
float CameraEffectManager::DepthAt(Vector2 screenPosition) const
{
    constexpr float VoxelReach = 2000;
    const Ray ray = ScreenPlaces::RayThrough(*targetCamera, screenPosition);
    // The mask below has every bit set except this one, so the ray meets all layers but the
    // ignored one, which depends on the camera's IsInFPD state.
    const int ignoredLayer = AppFacade::cameraManager->IsInFPD() ? 20 : 2;
    float depth = Farthest;
    // Uses the depth of the hit point, not the length of the ray, as the two differ away from the
    // middle of the screen.
    if (RayHit hit; CollisionScene::CastRay(ray, hit, Mathx::Infinity, ~(1u << ignoredLayer))) depth = DepthOf(hit.point);
    Vector3 voxel;
    // Voxels need a ray of their own. The nearer hit wins, and with no hit at all the depth stays
    // at `Farthest`.
    if (int customData = 0; AppFacade::voxelManager->Raycast(ray.origin, ray.direction, VoxelReach, voxel, customData))
        depth = std::min(depth, DepthOf(voxel));
    return depth;
}

void CameraEffectManager::SetCameraDOFTapFocus(bool tapFocus, Vector2 screenPosition)
{
    if (!dofSettings || !targetCamera) return;
    // The player's capsule is wider than he looks, and would catch taps beside him.
    const Ref<Transform> agent = MainPlayerAgent();
    const auto capsule = agent ? agent->gameObject().GetComponent<CapsuleCollider>() : nullptr;
    const float radius = capsule ? capsule->radius() : 0;
    // Narrowed only for the query below and restored at the end, so no return may be added in
    // between.
    if (capsule) capsule->SetRadius(0.2f);
    dofSettings->focusDistance.Override(tapFocus ? DepthAt(screenPosition) : DepthOfMainPlayer(Farthest));
    dofSettings->focalLength.Override(8);
    if (capsule) capsule->SetRadius(radius);
}

}
