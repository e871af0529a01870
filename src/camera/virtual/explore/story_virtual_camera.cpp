/*
 * Lets zooms and drags move a story shot within limits around the view it had when InitExplore
 * ran. That call sets the pivot and the ranges, so it has to come before CameraZoom and
 * CameraDrag. Both work out a new goal from toState and hand it to SetAnimTo, and leave pose
 * alone. Angles are limited as offsets from the pivot, once AngleRound has brought them within
 * half a turn.
 */
#include "camera/virtual/explore/story_virtual_camera.h"

#include "host/object/describe.h"
#include "script/lua_table.h"

namespace Draxen::Game
{

void StoryExploreConfig::Init(const LuaTable& cfg)
{
    *this = {.distance = cfg.Get("distance", 2.0f),
             .angle = cfg.Get("angle", Vector2::Zero),
             .fov = cfg.Get("fov", 10.0f),
             .fovZoomSpeed = cfg.Get("fovZoomSpeed", 1.0f),
             .angleSpeed = cfg.Get("angleSpeed", 0.5f),
             .animSpeed = cfg.Get("animSpeed", 0.2f)};
}

void StoryVirtualCamera::InitExplore(Held<LuaTable> cfg)
{
    // Comes first, since the pivot lies at the new distance along the view.
    exploreConfig.Init(*cfg);
    explorePivot = {pose.position + pose.forward() * exploreConfig.distance, pose.rotation, pose.fov};
    SetPause(false);
}

void StoryVirtualCamera::CameraZoom(float delta)
{
    const float wanted = toState.fov + exploreConfig.fovZoomSpeed * delta;
    // The limits hang on the pivot's field of view, not the present one: a pivot of 40 with a
    // range of 10 allows 30 to 50.
    const float fov = std::min(std::max(wanted, explorePivot.fov - exploreConfig.fov), explorePivot.fov + exploreConfig.fov);
    SetAnimTo(toState.position, toState.rotation, fov, exploreConfig.animSpeed);
}

void StoryVirtualCamera::CameraDrag(Vector2 delta)
{
    const Vector3 now = toState.eulerAngles(), pivot = explorePivot.eulerAngles();
    // Measured from the pivot, for a camera that faces south turns past 180 degrees. It never turns over its head.
    float pitch = Mathx::Clamp(AngleRound(now.x) - delta.y * exploreConfig.angleSpeed, -90, 90) - pivot.x;
    float yaw = now.y - pivot.y + delta.x * exploreConfig.angleSpeed;
    // Both calls write the stopped offset back, so the rotation below keeps to the limits; the
    // results only choose the callbacks.
    const int pitchStop = MakeAngleInRange(pitch, 0, exploreConfig.angle.x);
    const int yawStop = MakeAngleInRange(yaw, 0, exploreConfig.angle.y);

    const Quaternion rotation = Quaternion::Euler(pivot.x + pitch, pivot.y + yaw, 0);
    // Stepping back from the pivot along the new direction keeps the camera on a circle around it.
    SetAnimTo(explorePivot.position - rotation * Vector3::Forward * exploreConfig.distance, rotation, toState.fov,
              exploreConfig.animSpeed);
    if (pitchStop) maxAngleAction(pitchStop < 0 ? LowestPitch : HighestPitch);
    if (yawStop) maxAngleAction(yawStop < 0 ? LowestYaw : HighestYaw);
}

int StoryVirtualCamera::MakeAngleInRange(float& nowAngle, float pivotAngle, float range) const
{
    // With a pivot of 0 and a range of 30, 350 becomes -10 and returns 0, while 45 becomes 30 and
    // returns 1.
    nowAngle = AngleRound(nowAngle);
    const float pivot = AngleRound(pivotAngle);
    if (std::abs(nowAngle - pivot) <= range + 0.001f) return 0;  // also where it rests at its limit
    const bool isAbove = nowAngle > pivot;
    nowAngle = isAbove ? pivot + range : pivot - range;
    return isAbove ? 1 : -1;
}

float StoryVirtualCamera::AngleRound(float angle) const
{
    // 190 gives -170, and -190 gives 170.
    const float turn = std::fmod(angle, 360.0f);
    return turn > 180 ? turn - 360 : turn < -180 ? turn + 360 : turn;
}

void StoryVirtualCamera::Describe(TypeBuilder<StoryVirtualCamera>& t)
{
    t.Name("Draxen.Game.StoryVirtualCamera").Base<ExploreCamera>();
    t.Constructor<>();
    t.Method("InitExplore", &StoryVirtualCamera::InitExplore);
    t.Method("CameraZoom", &StoryVirtualCamera::CameraZoom);
    t.Method("CameraDrag", &StoryVirtualCamera::CameraDrag);
    t.Method("MakeAngleInRange", &StoryVirtualCamera::MakeAngleInRange);
    t.Method("AngleRound", &StoryVirtualCamera::AngleRound);
    t.Method("SetMaxAngleCallback", &StoryVirtualCamera::SetMaxAngleCallback);
    t.Method("EnterExploreCamera", &StoryVirtualCamera::EnterExploreCamera);
    t.Method("QuitExploreCamera", &StoryVirtualCamera::QuitExploreCamera);
}

static const Registered<StoryVirtualCamera> registered;

}
