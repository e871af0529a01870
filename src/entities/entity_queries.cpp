/*
 * Answers questions about where an entity is: points of its body, its place and size on the
 * screen, and the ground beneath it. The body points start from the head bone and the entity's
 * position and fall back to the position when there is no head. The camera checks and screen
 * distances build on those points. Nothing here changes the entity, so the answers hold only for
 * the moment of the call.
 */
#include "app/app_facade.h"
#include "app/const/entities.h"
#include "app/const/layer_define.h"
#include "app/const/physics.h"
#include "camera/camera_manager.h"
#include "camera/screen_places.h"
#include "camera/view/camera_view.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "entities/movable/movable_entity.h"
#include "host/animation/animator.h"
#include "host/device/screen_info.h"
#include "host/render/camera.h"
#include "host/scene/transform.h"
#include "script/voxels/voxel_data.h"
#include "script/voxels/voxel_manager.h"
#include "ui/framework/ui_manager.h"
#include "weather/weather_context.h"

namespace Draxen::Entites
{

using Manager::CameraManager;
using Weather::WeatherContext;

static constexpr float PLAYER_LOCK_RATE = 0.4f;  // from the head down: the chest

// The layers that stop ordinary movement plus both kinds of water, so a flyer collides with water
// surfaces as well.
uint32_t Entity::GetFlyColliderLayer() const
{
    return MOVE_COLLIDER_LAYER | LayerDefine::MaskOf(LayerDefine::LAYER_WATER, LayerDefine::LAYER_OCEAN_WATER);
}

bool Entity::CalculateInRange(float x, float y, float z, float sqrDist) const
{
    // Compares squares to spare a root, so the caller passes the range squared: 25 for a range of
    // 5. The border itself counts as inside.
    return (Vector3{x, y, z} - GetPositionVec3()).SquaredLength() <= sqrDist;
}

// ---- Points of the body

Vector3 Entity::GetCenterPoint() const
{
    const Ref<Transform> head = SkeletonHeadNode();
    return head ? (head->position() + GetPositionVec3()) * 0.5f : GetPositionVec3();
}

// The rate runs from the head at 0 to the feet at 1. With the head at 1.8, the feet at 0 and a
// rate of 0.4 the result is 1.08. It is a world height, not one above the feet.
float Entity::GetCenterHeight(float rate) const
{
    const Ref<Transform> head = SkeletonHeadNode();
    const float feet = GetPositionVec3().y;
    return head ? Mathx::Lerp(head->position().y, feet, rate) : feet;
}

// The first case that applies wins: the model's bounds during a skill if the entity asks for that,
// then the wings of a flyer, then a point between head and feet. Without a model view the result
// is 0, whatever the entity's position.
float Entity::GetLockedCenterHeight() const
{
    if (!modelView) return 0;
    // The model view was checked above, so its bounds can be read here.
    if (CheckCalLockedCenterByBounds()) return modelView->GetBounds().center.y;
    const auto* const movable = dynamic_cast<const MovableEntity*>(this);
    if (movable && movable->isFly() && modelView->wingAnim) return modelView->wingAnim->transform().position().y;
    return isPlayer() ? GetCenterHeight(PLAYER_LOCK_RATE) : GetCenterPoint().y;
}

bool Entity::CheckCalLockedCenterByBounds() const
{
    const auto view = animatorView();
    return view && calLockedCenterByBounds && view->isInSkill;
}

// ---- Camera and screen

bool Entity::CheckCameraDiscern() const
{
    // Without a world camera there is nothing to test against, so the answer is no.
    if (!CameraManager::worldCamera()) return false;
    const auto view = AppFacade::cameraManager->GetCameraView();
    const Vector3 center = GetCenterPoint();
    // The entity passes when nothing blocks the line from its centre to the camera, its distance
    // is within the limits and its centre is on the screen. The distance is measured from its
    // position, not from the centre.
    return view && !view->CheckRaycastToCamera(center) && !view->IsTooFarOrNearAtCameraDiscern(GetPositionVec3()) &&
           view->IsInScreen(center);
}

bool Entity::CheckQuestDiscern() const
{
    if (!CameraManager::worldCamera()) return false;
    const auto view = AppFacade::cameraManager->GetCameraView();
    const Vector3 center = GetCenterPoint();
    // Unlike CheckCameraDiscern, this does no raycast, so an entity hidden behind a wall can still
    // pass, and the distance is taken from the centre.
    return view && !view->IsTooFarOrNearAtQuestDiscern(center) && view->IsInScreen(center);
}

float Entity::GetDistanceToScreenCenter() const
{
    // A real distance is never negative, so -1 marks an entity that does not qualify. Callers that
    // look for the nearest one must leave it out first.
    if (!viewInfo || !CheckCameraDiscern()) return -1;
    const Vector2 middle{static_cast<float>(ScreenInfo::width / 2), static_cast<float>(ScreenInfo::height / 2)};
    return Vector2::Distance(AppFacade::cameraManager->WorldToScreenPositon(GetCenterPoint()), middle);
}

Rect Entity::GetEntityBounds() const
{
    CameraManager& cameras = *AppFacade::cameraManager;
    // Without a model the rectangle has a fixed size around the agent's point on the screen.
    if (!modelView) {
        const Vector2 point = cameras.WorldToScreenPositon(positionAgent->position());
        return {point.x, point.y, GameConst::DEFAULT_PHOTO_BOUNDS_SIZE, GameConst::DEFAULT_PHOTO_BOUNDS_SIZE};
    }

    const auto [center, extents] = modelView->GetBounds();
    // Starts inside out, so the first projected point sets both corners.
    Vector2 min = Vector2::One * Mathx::Infinity, max = -min;
    // Projects the centres of the six faces of the box, turned with the model root, and not its
    // eight corners. The rectangle can therefore be tighter than the whole box on the screen.
    for (const Vector3 half : {modelRoot->up() * extents.y, modelRoot->right() * extents.x, modelRoot->forward() * extents.z}) {
        for (const Vector3 face : {center + half, center - half}) {
            const Vector2 point = cameras.WorldToScreenPositon(face);
            min = Vector2::Min(min, point);
            max = Vector2::Max(max, point);
        }
    }
    // The first two values are the middle and not a corner. Points from 100 to 180 across and 50
    // to 250 up give {140, 150, 80, 200}.
    return {(min.x + max.x) / 2, (min.y + max.y) / 2, max.x - min.x, max.y - min.y};
}

// Needs a world camera, which is not checked here. The offsets run along the camera's own right
// and up axes in world units, so they keep their direction on the screen as the camera turns. The
// depth from the projection is carried over in z.
Vector3 Entity::WorldPos2CanvasPosWithCameraOffset(float xOffset, float yOffset) const
{
    const Ref<Camera> camera = CameraManager::worldCamera();
    Vector3 world = positionAgent->position();
    world.y = GetLockedCenterHeight();
    world += camera->transform().right() * xOffset + camera->transform().up() * yOffset;
    const Vector3 screen = ScreenPlaces::FromWorld(*camera, world);
    return AppFacade::uiManager->ScenePositionToCanvasPosition(screen.XY()).WithZ(screen.z);
}

// ---- Ground

bool Entity::OnWater() const
{
    // Water and ice share one ground material and the snow cover tells them apart, so OnWater and
    // OnIce are never both true under the same weather.
    return materialId == PhysxDef::WATER && !WeatherContext::coverSnow();
}

bool Entity::OnIce() const
{
    return materialId == PhysxDef::WATER && WeatherContext::coverSnow();
}

bool Entity::OnGrass() const
{
    return materialId == PhysxDef::GRASS;
}

bool Entity::OnSand() const
{
    return materialId == PhysxDef::SAND;
}

bool Entity::OnShoal() const
{
    return materialId == PhysxDef::SHOAL;
}

// Reads one state shared by the whole client, so the answer is the same for every entity.
bool Entity::InShelter() const
{
    return WeatherContext::isInShelter;
}

int Entity::GetVoxelLayerId() const
{
    float height = 0;
    int customData = 0;
    // Layer 0 also stands for a place without voxel data.
    if (!AppFacade::voxelManager->GetVoxelHeightAndCustomData(positionAgent->position(), height, customData)) return 0;
    return VoxelRuntime::VoxelCustomDataTools::DecompressDataNoGC(customData).layer;
}

}
