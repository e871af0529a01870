/*
 * Pans and zooms a camera over a rectangle by shifting the goal `toState` and letting the base
 * animate towards it. Zooms and drags start from the goal, apply the limits and call MoveTo.
 * FollowPlayer instead writes x and z straight into both the shown pose and the goal. The two
 * cameras differ in the order of following and animating and in whether the rectangle limits the
 * follow. The limits are all 0 until InitCameraConfig has run.
 */
#include "camera/virtual/explore/home_virtual_camera.h"

#include "app/app_facade.h"
#include "camera/virtual/camera_records.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "script/lua_table.h"

namespace Draxen::Game
{

// Replaces the whole config: a missing key gets the default given here, not its earlier value.
void HomeCameraConfig::Init(const LuaTable& cfg)
{
    *this = {.minHeight = cfg.Get("minHeight", 2.0f),
             .maxHeight = cfg.Get("maxHeight", 2.0f),
             .posLeftBottom = cfg.Get("posLeftBottom", Vector2::Zero),
             .posRightTop = cfg.Get("posRightTop", Vector2::Zero),
             .heightZoomSpeed = cfg.Get("heightZoomSpeed", 1.0f),
             .axisXZMoveSpeed = cfg.Get("axisXZMoveSpeed", 0.5f),
             .animSpeed = cfg.Get("animSpeed", 0.2f),
             .isFollowPlayer = cfg.Get("isFollowPlayer", false),
             .height = cfg.Get("height", 5.0f),
             .fov = cfg.Get("fov", 10.0f),
             .angle = cfg.Get("angle", Vector3::Zero)};
}

void HomeVirtualCamera::InitCameraConfig(Held<LuaTable> cfg)
{
    // Clearing `hasQuit` lets the camera follow the player again.
    cameraConfig.Init(*cfg), hasQuit = false;
    SetPause(false);
}

void HomeVirtualCamera::CameraZoom(float delta)
{
    // Counted from the goal, so quick zooms add up: at speed 1, two steps of 1 from height 5 lead
    // to 7, even if the first is still running.
    const float height = toState.position.y + cameraConfig.heightZoomSpeed * delta;
    MoveTo({toState.position.x, std::min(std::max(height, cameraConfig.minHeight), cameraConfig.maxHeight), toState.position.z});
}

void HomeVirtualCamera::CameraZoomToPercent(float percent)
{
    // With limits of 2 and 8, 0.5 gives 5. The result is not clamped, so the caller keeps
    // `percent` within 0 and 1.
    MoveTo(
        {toState.position.x, Mathx::LerpUnclamped(cameraConfig.minHeight, cameraConfig.maxHeight, percent), toState.position.z});
}

void HomeVirtualCamera::CameraDrag(Vector2 delta)
{
    Vector2 place = toState.position.XZ() + delta * cameraConfig.axisXZMoveSpeed;
    // `place` is already back inside the rectangle when the callback runs, but the move has not
    // started.
    if (const int edge = MakePositionInRange(place.x, place.y)) cameraArriveEdgeAction(edge);
    MoveTo({place.x, toState.position.y, place.y});
}

int HomeVirtualCamera::MakePositionInRange(float& newX, float& newZ) const
{
    const Vector2 low = cameraConfig.posLeftBottom, high = cameraConfig.posRightTop;
    // Must be found before the clamping below hides it. In a rectangle from (0, 0) to (10, 10),
    // the place (12, -1) gives Bottom and becomes (10, 0). Standing exactly on an edge gives
    // NoEdge.
    const Edge edge = newZ < low.y ? Bottom : newZ > high.y ? Top : newX < low.x ? Left : newX > high.x ? Right : NoEdge;
    newX = Mathx::Clamp(newX, low.x, high.x);
    newZ = Mathx::Clamp(newZ, low.y, high.y);
    return edge;
}

void HomeVirtualCamera::FollowPlayer(bool everywhere)
{
    const auto me = AppFacade::me();
    // After Quit the follow rests, so that it does not pull the camera away from its way back.
    if (!cameraConfig.isFollowPlayer || hasQuit || !me) return;
    Vector3 place = me->GetPositionVec3();
    if (!everywhere) MakePositionInRange(place.x, place.z);
    pose.position = {place.x, pose.position.y, place.z};
    // Without this, a running move would lead back to the old place. Height is left to zooming.
    toState.position = {place.x, toState.position.y, place.z};
}

void HomeVirtualCamera::ForceTick()
{
    // Animate comes second and rebuilds the pose while a move runs, so the follow then acts
    // through the goal.
    FollowPlayer(true);
    Animate();
}

void SquareRangeCamera::Active()
{
    HomeVirtualCamera::Active();
    // SetIsOrthographic only stores its values, so the projection is renewed here.
    VirtualCameraProcessor::master().RenewProjection();
}

void SquareRangeCamera::ForceTick()
{
    Animate();
    // Comes last, so x and z stay on the player during a move while height and rotation animate.
    FollowPlayer(false);
}

void HomeVirtualCamera::Describe(TypeBuilder<HomeVirtualCamera>& t)
{
    using Self = HomeVirtualCamera;
    t.Name("Draxen.Game.HomeVirtualCamera").Base<ExploreCamera>();
    t.Constructor<>();
    t.Method("InitCameraConfig", &Self::InitCameraConfig);
    t.Method("SetFollowPlayer", &Self::SetFollowPlayer);
    // The record is made from a copy of the pose, so later ticks do not change it.
    t.Method("GetCurrentCameraState", [](const Self& camera) { return Make<CameraStateRecord>(camera.GetCurrentCameraState()); });
    t.Method("CameraZoom", &Self::CameraZoom);
    t.Method("CameraZoomToPercent", &Self::CameraZoomToPercent);
    t.Method("CameraDrag", &Self::CameraDrag);
    t.Method("MakePositionInRange", &Self::MakePositionInRange);
    t.Method("SetCameraArriveEdgeCallback", &Self::SetCameraArriveEdgeCallback);
    t.Method("EnterHomeCamera", &Self::EnterHomeCamera);
    t.Method("QuitHomeCamera", &Self::QuitHomeCamera);
}

void SquareRangeCamera::Describe(TypeBuilder<SquareRangeCamera>& t)
{
    t.Name("Draxen.Game.SquareRangeCamera").Base<HomeVirtualCamera>();
    t.Constructor<>();
    t.Method("SetIsOrthographic", &SquareRangeCamera::SetIsOrthographic);
}

static const Registered<HomeVirtualCamera, SquareRangeCamera> registered;

}
