/*
 * Answers questions about what surrounds the camera: whether it is under water, what blocks its
 * sight and which entity lies under a screen point. The water check asks the colliders first and
 * may move the camera off a surface that would cut the picture. Where they give no answer, the
 * voxel data and the player's own state decide. The result goes to the camera effects.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "camera/screen_places.h"
#include "camera/view/raycast_util.h"
#include "core/math_util.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/collider.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/transform.h"
#include "movement/freewalk/free_walk_manager.h"
#include "script/voxels/voxel_manager.h"

namespace Draxen::Game
{

using Utility::MathUtil;

using namespace LayerDefine;

static constexpr int Ground = MaskOf(LAYER_DEFAULT, LAYER_GROUND);
// The lake probe starts this far above the camera and ends slightly below it, so it finds surfaces
// up to 5 above and 0.1 beneath.
static constexpr float LakeProbeHeight = 5, LakeClearance = 0.1f;

/// The height of the first collider straight below a point.
static std::optional<float> ProbeDown(Vector3 from, float length, int layers)
{
    RayHit hit;
    if (!RaycastUtil::Raycast(from, Vector3::Down, hit, length, layers)) return {};
    return hit.point.y;
}

static bool IsInVoxelWater(Vector3 place, const Entites::EntityMainPlayer& me)
{
    const Ref<VoxelManager> voxels = AppFacade::voxelManager;
    // The two heights are used only after GetWaterSurface has returned true.
    float surface = 0, bottom = 0;
    if (voxels->IsInWater(place, false, false) || (voxels->GetWaterSurface(place, surface, bottom) && surface > place.y))
        return true;
    // For a diver outside the known water columns the camera counts as under water. Otherwise the
    // surface above the diver is compared with the camera's height.
    if (me.isInDiving()) return !voxels->GetWaterSurface(me.GetPositionVec3(), surface, bottom) || surface > place.y;
    return me.isSwimming() && me.positionAgent && place.y < me.positionAgent->position().y;
}

void CameraView::CheckCameraUnderWater(bool forceCheck)
{
    if (processByVCam || FreeWalk::FreeWalkManager::FREE_WALK_MODE) return;
    // A camera that hasn't moved keeps its last result, which saves the probes. Callers use
    // forceCheck when the surroundings have changed instead.
    if (!forceCheck && MathUtil::Approximately(pose.position(), lastCheckInWaterPos)) return;
    const auto me = AppFacade::me();
    if (!me) return;

    const bool isForced = me->inUnderWaterScene || AppFacade::cameraManager->forceUnderWaterEffect;
    // A forced effect skips the probes, so the camera isn't moved either.
    const std::optional<bool> probed = isForced ? true : KeepOffWaterSurface(*me);
    // The condition tests whether the colliders gave an answer, not whether that answer is yes.
    const bool isUnderWater = probed ? *probed : IsInVoxelWater(pose.position(), *me);
    // The position is stored after a possible move, so that the move itself doesn't count as a
    // change next time.
    lastCheckInWaterPos = pose.position();
    if (AppFacade::cameraEffectManager) AppFacade::cameraEffectManager->SetUnderWater(isUnderWater);
}

// Moves the camera out of the band in which a surface would cut the picture. Returns whether it is under water then, or
// nothing where the colliders don't tell.
std::optional<bool> CameraView::KeepOffWaterSurface(const Entites::EntityMainPlayer& me)
{
    constexpr float Band = MIN_CAMERA_TO_WATER_Y_DIS, SeaProbe = RAYCAST_UNDERWATER_CHECK_DIS + Band;
    const Vector3 place = pose.position();
    const auto moveTo = [&](float height) { pose.SetPosition({place.x, height, place.z}); };

    if (const auto sea = ProbeDown(place + Vector3::Up * RAYCAST_UNDERWATER_CHECK_DIS, SeaProbe, MaskOf(LAYER_OCEAN_WATER))) {
        if (place.y < *sea - Band) return true;
        if (place.y > *sea + Band) return {};
        const std::optional<float> ground = ProbeDown(place, SeaProbe, Ground);
        // Over shallow ground there is no room below the surface, so the camera goes above it.
        // With a band of 0.3, a sea at 10 and ground at 9.8, it ends at 10.3.
        if (ground && *sea - *ground < Band) {
            moveTo(*sea + Band);
            return false;
        }
        // A diver's camera may stay within the band, while others are pushed below it. Both count
        // as under water.
        if (!me.isInDiving()) moveTo(*sea - Band);
        return true;
    }

    const Vector3 above = place + Vector3::Up * LakeProbeHeight;
    const std::optional<float> lake = ProbeDown(above, LakeProbeHeight + LakeClearance, MaskOf(LAYER_WATER));
    // Ground between the probe's start and the camera means that the camera lies beneath something
    // solid, so it isn't lifted through that.
    if (!lake || place.y - *lake >= LakeClearance || ProbeDown(above, LakeProbeHeight, Ground)) return {};
    moveTo(*lake + cameraRadius);
    return false;
}

bool CameraView::IsAtWaterSurface() const
{
    const Vector3 place = pose.position();
    float surface = 0, bottom = 0;
    // There is no upper bound: with a surface at 10 and an offset of 0.5, any height above 9.5
    // counts.
    return AppFacade::voxelManager->GetWaterSurface(place, surface, bottom) && place.y > surface - divingWaterSurfaceOffset;
}

std::optional<std::string> CameraView::CheckRaycast(Vector3 pos) const
{
    RayHit hit;
    // An empty result means a free line of sight to the point.
    if (!RaycastUtil::Linecast(transform().position(), pos, hit, GetCameraColliderLayer())) return {};
    return hit.collider->name();
}

uint32_t CameraView::CheckScreenRaycastEntity(Vector2 pos) const
{
    const Ray ray = ScreenPointToRayWithScale(pos);
    RayHit hit;
    // The ray tests the monster layer alone, so scenery in front doesn't block it. The result 0
    // stands for no hit as well as for a collider without an entity.
    if (!RaycastUtil::Raycast(ray.origin, ray.direction, hit, Mathx::Infinity, MaskOf(LAYER_MONSTER))) return 0;
    const auto entity = AppFacade::entityManager->GetEntityByInstanceId(Ref<GameObject>(&hit.collider->gameObject()).Id());
    return entity ? entity->id : 0;
}

Ray CameraView::ScreenPointToRayWithScale(Vector2 pos) const
{
    return targetCamera ? ScreenPlaces::RayThrough(*targetCamera, pos) : Ray();
}

Vector2 CameraView::WorldToScreenPositon(Vector3 pos) const
{
    // Without a camera the result is zero, which callers can't tell from the corner of the screen.
    return targetCamera ? ScreenPlaces::FromWorld(*targetCamera, pos).XY() : Vector2::Zero;
}

}
