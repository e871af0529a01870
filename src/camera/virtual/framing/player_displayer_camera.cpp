/*
 * Shows the main player close up, in a list of framings that zooming steps through and drags turn.
 * Configure has to run first, as it finds the target and the framings for the body type;
 * SetCameraIndex then starts from the view on screen. Input only changes wanted, apart from whole
 * turns added to current.yaw, and Tick moves current towards it and places the pose. While
 * haveChange is set, distance, offset and field of view ease too; afterwards only pitch and yaw
 * do.
 */
#include "camera/virtual/framing/player_displayer_camera.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "camera/camera_math.h"
#include "camera/virtual/camera_solver_utility.h"
#include "core/game_log.h"
#include "core/math_util.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "ui/framework/input_manager.h"

namespace Draxen::Game
{

using Utility::MathUtil;

static constexpr float changeTotalTime = 1;      // the place on the curve that says how closely drags are followed
static constexpr float sensitivityScale = 0.4f;  // a zoom must exceed it
static constexpr float dragDelayTime = 0.1f;
static constexpr float yawSensitivity = 0.26f, pitchSensitivity = 0.28f;  // degrees per pixel
// Bounds for drags alone. A framing may have a pitch outside them, which the next drag then brings
// inside.
static constexpr float minPitch = -60, maxPitch = 30;

void PlayerDisplayerCamera::Configure(int physiqueID, Transform* lookAtTrans, Vector3 lookAtOffset, Transform* cameraSetting)
{
    this->lookAtTrans = lookAtTrans;
    this->lookAtOffset = lookAtOffset;
    const auto me = AppFacade::me();
    target = me ? me->positionAgent : nullptr;
    // The framings are read once; later calls only choose among them. curCameraData points into
    // this dictionary, so changing its entries later could leave that pointer dangling.
    if (cameraDataDic.empty() && cameraSetting) InitCameraData(*cameraSetting);
    InitCurCameraData(physiqueID);
}

void PlayerDisplayerCamera::InitCameraData(Transform& cameraSetting)
{
    SetCurCamIndex(0);
    if (const auto setting = cameraSetting.gameObject().GetComponent<NearModeSetting>())
        cameraLerpCurve = setting->cameraLerpCurve;
    for (const Transform* body : cameraSetting.children()) {
        Framings framings;
        for (const Transform* node : body->children()) {
            // A framing's index is its place in this list, so nodes without the component leave no
            // gap.
            if (const auto framing = node->gameObject().GetComponent<NearModeDisplayCameraSetting>()) framings.push_back(framing);
        }
        body->gameObject().SetActive(false);
        // Bodies whose name isn't a number are left out, and of two with the same number the first
        // one stays.
        if (const auto physiqueID = ParseInt(body->name())) cameraDataDic.try_emplace(*physiqueID, std::move(framings));
    }
}

void PlayerDisplayerCamera::InitCurCameraData(int physiqueID)
{
    const auto found = cameraDataDic.find(physiqueID);
    // Without framings for this body CanFrame turns false, and Tick leaves the pose as it is.
    curCameraData = found != cameraDataDic.end() ? &found->second : nullptr;
    if (curCameraData)
        maxCamIndex = static_cast<int>(curCameraData->size()) - 1;
    else
        GameLog::Error("Body type {0} has no close-range camera parameters configured on the camera-body asset", physiqueID);
}

Vector3 PlayerDisplayerCamera::lookatPosition() const
{
    // Follows the target across the ground but takes its height from lookAtTrans, whose sideways
    // movement therefore doesn't show. Both must exist, so callers ask CanFrame first.
    return {target->position().x, lookAtTrans->position().y, target->position().z};
}

bool PlayerDisplayerCamera::CanFrame() const
{
    return curCameraData && !curCameraData->empty() && target && lookAtTrans;
}

void PlayerDisplayerCamera::SetCurCamIndex(int index)
{
    // The index may still be out of range here. With a maxCamIndex of 2, asking for 5 reports 5 to
    // OnCamIndexChanged, and then 2 once ClampCamIndex has run.
    curCamIndex_ = index;
    OnCamIndexChanged(index);
}

void PlayerDisplayerCamera::ClampCamIndex()
{
    SetCurCamIndex(curCamIndex_ < 0 ? 0 : std::min(curCamIndex_, maxCamIndex));
}

void PlayerDisplayerCamera::SetCameraIndex(int index)
{
    SetCurCamIndex(index);
    ClampCamIndex();
    // Takes over the view on screen, so that the change starts from there without a jump.
    if (syncCurrentState) pose = syncCurrentState();
    if (!CanFrame()) return;
    const Vector3 polar = CameraSolverUtility::GetPolarPosition(lookatPosition(), pose.position);
    // The polar position holds pitch, yaw and distance in x, y and z. These become the starting
    // point, and the call below then replaces wanted with the framing's values.
    current = wanted = {{}, polar.z, polar.x, polar.y};
    SetTargetValueWithCamIndex();
}

void PlayerDisplayerCamera::ScaleCamera(float delta)
{
    const int before = curCamIndex_;
    if (std::abs(delta) > sensitivityScale) SetCurCamIndex(curCamIndex_ + (delta < 0 ? -1 : 1));
    // Must be read before the clamp pulls the index back. At the last framing, 2, one more step
    // gives 3, which means leaving the close-up.
    const bool leaves = curCamIndex_ > maxCamIndex;
    ClampCamIndex();
    if (curCamIndex_ != before && CanFrame()) SetTargetValueWithCamIndex();
    if (leaves && AppFacade::cameraManager) AppFacade::cameraManager->OutNearMode();  // the scripts may let go of this camera
}

/// Starts easing towards the current framing.
void PlayerDisplayerCamera::SetTargetValueWithCamIndex()
{
    if (curCamIndex_ < 0 || curCamIndex_ >= std::ssize(*curCameraData)) return;
    const auto& framing = (*curCameraData)[static_cast<size_t>(curCamIndex_)];
    if (!framing) return;

    // The side is the player's forward plus posDelta in his own frame: a posDelta of (1, 0, 0)
    // looks from halfway between his front and his right. If the two cancel out, his front is
    // used.
    const Vector3 side = (target->forward() + target->TransformDirection(framing->posDelta)).Normalized();
    const Vector3 polar =
        CameraSolverUtility::GetPolarPosition(Vector3::Zero, (side == Vector3::Zero ? target->forward() : side) * framing->dis);
    wanted = {framing->lookAtOffset + lookAtOffset, framing->dis, polar.x, SignedDegrees(polar.y)};
    targetFov = framing->fov;

    current.yaw = SignedDegrees(current.yaw);
    // From 170 to -170 the plain difference is 340, so current becomes -190 and turns by only 20
    // degrees.
    if (std::abs(wanted.yaw - current.yaw) > 180) current.yaw += wanted.yaw > current.yaw ? 360 : -360;  // the short way
    haveChange = true;
    cameraMoveTimer = 0;
}

void PlayerDisplayerCamera::OnDragCameraStart()
{
    lastDragStartTime = Time::realtimeSinceStartup();
}

void PlayerDisplayerCamera::OnDragCamera(Vector2 delta)
{
    // Movement in the first 0.1 seconds of a drag is dropped. Real time keeps this independent of
    // the game's time scale.
    if (Time::realtimeSinceStartup() - lastDragStartTime > dragDelayTime) DragCamera(delta);
}

void PlayerDisplayerCamera::DragCamera(Vector2 delta)
{
    const float yaw = delta.x * yawSensitivity + wanted.yaw;
    // Decided before rounding, while the sign still tells the direction. With current at 175 and
    // wanted at 178, a drag of 5 degrees gives 183, which rounds to -177; current then becomes
    // -185 and goes on turning right by 8 degrees.
    const bool turnsRight = yaw >= current.yaw;
    wanted.yaw = SignedDegrees(yaw);
    current.yaw = SignedDegrees(current.yaw);
    // Across the seam at 180 degrees it goes on turning the way of the finger.
    if (turnsRight && current.yaw > wanted.yaw + 0.001f) current.yaw -= 360;
    if (!turnsRight && current.yaw < wanted.yaw - 0.001f) current.yaw += 360;
    wanted.pitch = Mathx::Clamp(delta.y * pitchSensitivity + wanted.pitch, minPitch, maxPitch);
}

void PlayerDisplayerCamera::Active()
{
    Manager::InputManager* const input = AppFacade::inputManager.Get();
    if (!input) return;
    input->eventInGameCameraZoom.Add(this, &PlayerDisplayerCamera::ScaleCamera);
    input->eventInGameCameraDragStart.Add(this, &PlayerDisplayerCamera::OnDragCameraStart);
    input->eventInGameCameraDrag.Add(this, &PlayerDisplayerCamera::OnDragCamera);
    input->eventInGameCameraDragEnd.Add(this, &PlayerDisplayerCamera::OnDragCameraEnd);
}

void PlayerDisplayerCamera::Disactive()
{
    Manager::InputManager* const input = AppFacade::inputManager.Get();
    if (!input) return;
    // Each Remove names the same object and method as its Add in Active; a handler added there
    // needs its counterpart here.
    input->eventInGameCameraZoom.Remove(Call(this, &PlayerDisplayerCamera::ScaleCamera));
    input->eventInGameCameraDragStart.Remove(Call(this, &PlayerDisplayerCamera::OnDragCameraStart));
    input->eventInGameCameraDrag.Remove(Call(this, &PlayerDisplayerCamera::OnDragCamera));
    input->eventInGameCameraDragEnd.Remove(Call(this, &PlayerDisplayerCamera::OnDragCameraEnd));
}

void PlayerDisplayerCamera::Tick()
{
    if (!CanFrame()) return;
    if (haveChange) {
        cameraMoveTimer += Time::deltaTime;
        // The curve gives a share of the gap that is left, not of the whole way: at 0.5, a gap of
        // 10 shrinks to 5 and then to 2.5.
        haveChange = UpdateCameraPosition(cameraLerpCurve.Evaluate(cameraMoveTimer));
        return;
    }
    // Once the change is over, drags are followed with one fixed share, read from the curve at
    // changeTotalTime.
    const float share = cameraLerpCurve.Evaluate(changeTotalTime);
    current.pitch = Mathx::Lerp(current.pitch, wanted.pitch, share);
    current.yaw = Mathx::Lerp(current.yaw, wanted.yaw, share);
    Place(wanted.lookAtOffset);
}

bool PlayerDisplayerCamera::UpdateCameraPosition(float speedInCurve)
{
    // Compared before the step, unlike the other values, so the change runs one more tick after
    // the field of view has arrived.
    const bool hadFov = MathUtil::Approximately(pose.fov, targetFov);
    pose.fov = Mathx::Lerp(pose.fov, targetFov, speedInCurve);
    current = {Vector3::Lerp(current.lookAtOffset, wanted.lookAtOffset, speedInCurve),
               Mathx::Lerp(current.dis, wanted.dis, speedInCurve), Mathx::Lerp(current.pitch, wanted.pitch, speedInCurve),
               Mathx::Lerp(current.yaw, wanted.yaw, speedInCurve)};
    Place(current.lookAtOffset);
    // True while anything is still on its way; Tick stores it in haveChange.
    return !(hadFov && MathUtil::Approximately(current.lookAtOffset, wanted.lookAtOffset) &&
             MathUtil::Approximately(current.dis, wanted.dis) && MathUtil::Approximately(current.pitch, wanted.pitch) &&
             MathUtil::Approximately(current.yaw, wanted.yaw));
}

void PlayerDisplayerCamera::Place(Vector3 offset)
{
    // Yaw is measured from the world's forward axis. The camera follows the player's position at
    // each call, but his turning only counts when SetTargetValueWithCamIndex picks a framing.
    const CameraState solved =
        CameraSolverUtility::Lookat(lookatPosition() + offset, Vector3::Forward, current.dis, current.yaw, current.pitch);
    pose.position = solved.position;
    pose.rotation = solved.rotation;
}

void PlayerDisplayerCamera::Describe(TypeBuilder<PlayerDisplayerCamera>& t)
{
    t.Name("Draxen.Game.PlayerDisplayerCamera").Base<IVirtualCamera>();
    t.Constructor<>();
    t.Method("Configure", &PlayerDisplayerCamera::Configure);
    t.Method("SetCameraIndex", &PlayerDisplayerCamera::SetCameraIndex);
    t.Method("RotateCamera", &PlayerDisplayerCamera::RotateCamera);
}

static const Registered<PlayerDisplayerCamera> registered;

}
