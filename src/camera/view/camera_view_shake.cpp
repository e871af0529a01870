/*
 * Plays camera shakes from two sources, a curve asset and animation clips, and writes them as a
 * local offset of the engine camera. UpdateShake picks one source a frame: a running curve goes
 * before a clip, and once neither runs the camera is put back to rest. Starting either sets the
 * shared cameraShaking flag, and both are scaled by the present camera distance.
 */
#include "camera/view/camera_view.h"

#include "camera/camera_skill_curve.h"
#include "core/engine/transform_ex.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

// Shakes move the engine camera inside the holder, so following and collisions don't notice them.

void CameraView::SetCameraShakeCurve(CameraSkillCurve* curve)
{
    shakeCurve = curve;
}

void CameraView::StartCurveShake(int curveId, float time)
{
    if (!shakeCurve) return;
    shakeCurve->PlaySkillShake(curveId, time);
    cameraShaking = true;
}

void CameraView::StopCurveShake()
{
    if (shakeCurve) shakeCurve->StopSkillShake();
    cameraShaking = shakeAni && shakeAni->IsPlaying();  // a clip goes on
    ResetCameraTransform();
}

void CameraView::PlayCameraShake(std::string_view clip, float speed, float reduction)
{
    // A disabled view, an empty name or an unknown clip gives null, and a shake already running is
    // then left alone.
    ClipState* state = enabled() && !clip.empty() && shakeAni ? shakeAni->State(clip) : nullptr;
    if (!state) return;
    shakeReduction = reduction;
    state->speed = speed;
    // The yaw is taken once at the start, so a player who turns during the clip doesn't bend its
    // swing.
    SetPlayerEuler();
    shakeAni->PlayQueued(clip, QueueMode::PlayNow);
    cameraShaking = true;
}

void CameraView::PlayCameraShake(AnimationClip* shakeClip, float reduction)
{
    if (!enabled() || !shakeAni || !shakeClip) return;
    // Registered under its own name, by which the other overload then finds it.
    shakeAni->AddClip(shakeClip, shakeClip->name);
    PlayCameraShake(shakeClip->name, 1, reduction);
}

void CameraView::StopCameraShake()
{
    if (!shakeAni) return;
    shakeAni->Stop();
    ResetCameraTransform();
    cameraShaking = false;
}

void CameraView::StopShake()
{
    ResetCameraTransform();
    // Only the writing stops: the clip or curve isn't ended, so after ResumeShake whatever still
    // runs shows again.
    forbidShake = true;
}

void CameraView::ResumeShake()
{
    ResetCameraTransform();
    forbidShake = false;
}

void CameraView::SetPlayerEuler()
{
    if (playerBody) playerEuler = playerBody->localEulerAngles().y;
}

void CameraView::ResetCameraTransform()
{
    if (cameraTransform) TransformEx::ResetValue(*cameraTransform);
}

void CameraView::UpdateShake()
{
    if (forbidShake || forbidChangeCamera || !cameraTransform) return;
    if (cameraShaking && shakeCurve && shakeCurve->skillCurveShaking) {
        // A false result means the curve has run out, and StopCurveShake then clears its offset.
        if (!shakeCurve->UpdateSkillShake(cameraTransform.Get(), shakeScaleCurve.Evaluate(currentDistance))) StopCurveShake();
    } else if (shakeAni && shakeAni->IsPlaying()) {
        if (shakeTarget) ApplyClipShake(shakeScaleCurve.Evaluate(currentDistance));
    } else if (cameraShaking) {
        StopCameraShake();
    } else if (cameraTransform->localPosition() != Vector3::Zero) {
        ResetCameraTransform();
    }
}

void CameraView::ApplyClipShake(float strength)
{
    cameraTransform->SetLocalRotation(Quaternion::Lerp(Quaternion::Identity, shakeTarget->localRotation(), strength));
    Vector3 offset = shakeTarget->localPosition() * (shakeReduction * strength);
    if (playerBody) {  // half of the sideways swing goes by the player's facing
        const Vector3 swing = Quaternion::AngleAxis(playerEuler - pose.eulerAngles().y, Vector3::Up) * Vector3{offset.x, 0, 0};
        // The size is the mean of the plain and the turned swing, the sign that of the turned one.
        // An offset of 2 at 60 degrees turns to 1 and gives 1.5; at 180 degrees it gives -2.
        offset.x = swing.x == 0 ? offset.x / 2 : Mathx::Sign(swing.x) * (std::abs(offset.x) + std::abs(swing.x)) / 2;
        offset.z += swing.z;
    }
    cameraTransform->SetLocalPosition(offset);
}

}
