/*
 * Runs the camera moves that take over from the follow view: a clip around the player, slow
 * motion, quick-time event shots and mini-game shots. Clips, events and mini-games share one
 * pattern, in which a start call stores a blend between two shots and an update advances it and
 * passes the result to Show. A clip or mini-game then holds its last shot until its reset call
 * blends back to ShotBeforeOthers. Slow motion instead changes Time::timeScale and locks the
 * player's movement until StopTimeScale undoes both.
 */
#include "camera/view/camera_view.h"

#include "app/app_facade.h"
#include "camera/camera_math.h"
#include "camera/view/camera_hit_check.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "resources/resources_manager.h"
#include "script/lua_table.h"

namespace Draxen::Game
{

// ---- A clip, played around the player

void CameraView::LoadCameraShakeClip(std::string_view clipPath, std::string_view clipName)
{
    if (!shakeAni) return;
    const auto clip = AppFacade::resManager->LoadAsset<AnimationClip>(clipPath, clipName, Manager::LoadSessionKey::InvalidKey);
    if (!clip) return GameLog::Warn("Load Camera Shake Failed {0}", clipPath);
    // The handle stays in loadedClips, since the clip player receives just the result of Get().
    loadedClips.push_back(clip);
    shakeAni->AddClip(clip.Get(), clipName);
}

void CameraView::PlayCameraAnim(std::string_view clipName, float enterTime)
{
    // The flag stays set through the way back as well, so a new clip can't start until the last
    // one has blended out. An unknown clip name leaves the view untouched.
    if (isPlayingCameraAnim) return;
    const ClipState* state = shakeAni ? shakeAni->State(clipName) : nullptr;
    playingClip = state ? state->clip : nullptr;
    if (!playingClip) return;

    isPlayingCameraAnim = true;
    resettingCamera = false;
    animTimer = 0;
    // SampleCameraAnim turns its result by playerEuler, so the facing must be set before the first
    // sample.
    SetPlayerEuler();
    const QuaternionShot first = SampleCameraAnim(0);
    animBlend = {CurrentEulerShot(), {first.position, NormalizeRot(first.rotation.EulerAngles()), first.fov}, enterTime};
}

void CameraView::ResetCameraAnim(float exitTime)
{
    // A repeated call must not restart the blend from a shot that is already halfway back.
    if (resettingCamera) return;
    resettingCamera = true;
    animTimer = 0;
    const QuaternionShot back = ShotBeforeOthers();
    // No field of view is given for the end shot, because UpdateCameraAnim writes targetFOV into
    // it on every step back.
    animBlend = {CurrentEulerShot(), {back.position, NormalizeRot(back.rotation.EulerAngles())}, exitTime};
}

void CameraView::UpdateCameraAnim()
{
    if (!playingClip) {
        isPlayingCameraAnim = false;
        return;
    }
    // One timer serves the blend in and the clip. With an enter time of 0.5 and a clip of 2
    // seconds, a timer of 1.2 samples the clip at 0.7. With steps of 0.1, a clip time of 2.05
    // still shows the end at 2, while 2.15 shows nothing new.
    animTimer += Time::deltaTime;
    if (resettingCamera) {
        animBlend.to.fov = targetFOV;
        Show(animBlend.At(animTimer));
        isPlayingCameraAnim = resettingCamera = !animBlend.IsOver(animTimer);
        fovAfterShot = resettingCamera ? targetFOV : 0;  // the player's own view shows again
    } else if (!animBlend.IsOver(animTimer)) {
        animBlend.to.position = SampleCameraAnim(0).position;  // the player may walk on
        Show(animBlend.At(animTimer));
    } else if (const float clipTime = animTimer - animBlend.duration;
               clipTime - Time::deltaTime <= playingClip->length()) {  // its end is shown once, and then held
        Show(SampleCameraAnim(std::min(clipTime, playingClip->length())));
    }
}

// Clips are authored for a player who stands at the origin and faces +z. The holder only lends itself to the clip.
QuaternionShot CameraView::SampleCameraAnim(float time)
{
    // Sampling moves the holder, the camera and the field of view, so the present shot is saved
    // here and put back before returning.
    const QuaternionShot shown = CurrentShot();
    transform().SetPositionAndRotation({}, {});  // what the clip leaves out must not add up
    ResetCameraTransform();
    playingClip->Sample(gameObject(), time);
    const Transform& eye = cameraTransform ? *cameraTransform : transform();  // the clip may move it inside the holder
    const QuaternionShot sampled{eye.position(), eye.rotation(), ShownFov()};
    ResetCameraTransform();
    transform().SetPositionAndRotation(shown.position, shown.rotation);
    ShowFov(shown.fov);

    // The sample is turned about the player and then moved to him. A sampled position of (0, 2,
    // -3) with a facing of 180 and a player at (10, 0, 5) gives (10, 2, 8).
    const Quaternion facing = Quaternion::AngleAxis(playerEuler, Vector3::Up);
    return {facing * sampled.position + (playerBody ? playerBody->position() : Vector3::Zero), facing * sampled.rotation,
            sampled.fov};
}

// ---- Slow motion

void CameraView::SetTimeScale(Vector4 position, float dutation, float timeScale, float angle, bool tween)
{
    // Written as a negation so that NaN is refused too, before any state has changed.
    if (!(timeScale >= 0)) throw std::out_of_range("A time scale can't be negative");
    timeScaleMode = true;
    timeScaleTween = tween;
    timeScaleStartTime = Time::time;
    timeScaleDutation = dutation;
    timeScaleModelTargetMonsterPosition = position.XYZ();
    timeScaleStartY = WantedRotation().EulerAngles().y;
    timeScaleAngle = angle;
    Time::timeScale = tween ? 1 : timeScale;
    if (tween) {
        readTimeScaleStartTime = Time::realtimeSinceStartup();
        targetTimeScale = timeScale;
        // The speed falls evenly from 1 to timeScale and rises again, so its mean is (1 +
        // timeScale) / 2. Two seconds of game time at a lowest speed of 0.5 take 2 / 0.75, about
        // 2.67 real seconds.
        realTimeDuration = 2 * dutation / (timeScale + 1);  // at the mean speed
    }
    if (const auto me = AppFacade::me()) me->LockMove(true);
}

void CameraView::StopTimeScale()
{
    // A second call must not reset a time scale that somebody else has set since, nor unlock the
    // player again.
    if (!std::exchange(timeScaleMode, false)) return;
    Time::timeScale = 1;
    if (const auto me = AppFacade::me()) me->LockMove(false);
    if (inFixCameraMode) return;
    // The slow motion has drawn targetPosition towards the monster, so the follow view is placed
    // on the player anew.
    targetPosition = LookAtPosition();
    PlaceBehindTarget(currentDistance);
}

void CameraView::UpdateTimeScaleModeCamera()
{
    CameraHitCheck::ShowMainPlayer();  // the follow camera may have hidden him
    const float elapsed = Time::time - timeScaleStartTime;
    // The yaw is computed from the start and not added up. From 30 degrees, with an angle of 90
    // and a progress of 0.5, it is -15.
    SetYaw(timeScaleStartY - MoveProgress(elapsed, timeScaleDutation) * timeScaleAngle);
    targetPosition = Vector3::Lerp(targetPosition, timeScaleModelTargetMonsterPosition, cameraSpeed * 15 * Time::deltaTime);
    PlaceBehindTarget(currentDistance);
    // This comes last because it may end the slow motion and place the camera, which the lines
    // above would then override.
    UpdateTimeScale();
}

// The slow motion runs and ends also behind a fixed shot, but waits in a pause that the scripts have begun after it.
void CameraView::UpdateTimeScale()
{
    if (Time::timeScale == 0 && timeScaleDutation > 0) return;
    if (timeScaleTween && realTimeDuration > 0) {
        // This runs from 1 at the start to 0 in the middle and back to 1. With a target of 0.2, a
        // quarter of the way gives 0.5 and thus a scale of 0.6.
        const float fromMiddle =
            std::abs(2 * (Time::realtimeSinceStartup() - readTimeScaleStartTime) - realTimeDuration) / realTimeDuration;
        Time::timeScale = std::max(Mathx::Lerp(targetTimeScale, 1, fromMiddle), 0.001f);  // at most 1, and 0 would be a pause
    }
    if (Time::time - timeScaleStartTime >= timeScaleDutation) StopTimeScale();
}

// ---- Quick-time events

void CameraView::SetQteTimelineCameraMode(bool inMode)
{
    qteTimelineCameraMode = inMode;
    // Leaving the timeline also drops a clip shot that would otherwise stay on.
    if (!inMode) qteClipCameraMode = qteAutoQuitClip = qteLerpCamera = false;
}

void CameraView::InitQteClipParam(bool quit, float fov, float px, float py, float pz, float ax, float ay, float az,
                                  float duration)
{
    qteClipCameraMode = qteLerpCamera = true;
    qteAutoQuitClip = quit;
    qteLerpStartTime = Time::time;
    qteBlend = {CurrentEulerShot(), {{px, py, pz}, NormalizeRot({ax, ay, az}), fov}, duration};
    // Without a duration the shot is shown within this call and doesn't wait for the next update.
    if (duration <= 0) UpdateQteLerpCamera();
}

void CameraView::UpdateQteLerpCamera()
{
    if (!qteClipCameraMode || !qteLerpCamera) return;
    const float elapsed = Time::time - qteLerpStartTime;
    Show(qteBlend.At(elapsed));
    // The check follows Show, so the end of the blend is still shown. Without qteAutoQuitClip the
    // clip mode stays on until SetQteTimelineCameraMode(false).
    if (!qteBlend.IsOver(elapsed)) return;
    qteLerpCamera = false;
    if (qteAutoQuitClip) qteClipCameraMode = false;
}

// ---- Mini-games

static QuaternionShot ReadShot(const LuaTable* config, const QuaternionShot& missing)
{
    // Each missing key falls back on its own, so a table may give just a position.
    if (!config) return missing;
    return {config->Get("position", missing.position), Quaternion::Euler(config->Get("euler", missing.rotation.EulerAngles())),
            config->Get("FOV", missing.fov)};
}

void CameraView::PlayMinigameCameraMove(const LuaTable* fromConfig, const LuaTable* targetConfig, float transferTime)
{
    const QuaternionShot now = CurrentShot();
    // The start falls back to the present shot, but the target falls back to a default shot that
    // has just targetFOV filled in.
    minigameBlend = {ReadShot(fromConfig, now), ReadShot(targetConfig, {.fov = targetFOV}), transferTime};
    minigameTimer = 0;
    isPlayingMinigame = true;
    resettingMinigame = false;
}

void CameraView::ResetMinigameCameraMove(float transferTime)
{
    if (resettingMinigame) return;
    resettingMinigame = true;
    minigameTimer = 0;
    minigameBlend = {CurrentShot(), ShotBeforeOthers(), transferTime};
}

void CameraView::UpdateMinigame()
{
    minigameTimer += Time::deltaTime;
    if (resettingMinigame) minigameBlend.to.fov = targetFOV;
    Show(minigameBlend.At(minigameTimer));
    // On the way out the flags stay set after the blend, which holds the target shot until
    // ResetMinigameCameraMove.
    if (!resettingMinigame) return;
    isPlayingMinigame = resettingMinigame = !minigameBlend.IsOver(minigameTimer);
    fovAfterShot = resettingMinigame ? targetFOV : 0;
}

}
