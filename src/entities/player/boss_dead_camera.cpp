/*
 * Runs the camera shot as one routine: it saves the camera's placement, glides to the monster,
 * plays a clip while the world darkens and brightens, and puts everything back. `Show` goes
 * through these steps in order, and `Abort` can cut in at any wait, with `End` shared by both. The
 * steps measure real time because the shot itself changes the time scale. The monster may vanish
 * meanwhile, so it is checked again before use.
 */
#include "entities/player/boss_dead_camera.h"

#include "app/app_facade.h"
#include "app/const/assets.h"
#include "camera/camera_manager.h"
#include "character/render/shader_view.h"
#include "core/engine/transform_ex.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "core/putil.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/entity.h"
#include "host/animation/clip_player.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "script/lua_jit_arr_access.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::Entites
{

using Game::ShaderView;
using Manager::CameraManager;

namespace
{

// The numbering starts at 1 and the two vectors take three slots each: position 4 to 6, rotation 7
// to 9, clip name 10. `FADE_OUT_TIME` is the last, 15, so the constructor's read of it covers the
// length of the whole array. A new slot in between shifts all those after it.
enum Slot {
    FIELD_OF_VIEW = 1,
    APPROACH_TIME,
    APPROACH_TIME_SCALE,
    POSITION,  // three slots each, in the monster's space
    ROTATION = POSITION + 3,
    CLIP_NAME = ROTATION + 3,
    CLIP_SPEED,  // and the time scale meanwhile
    DARK_VALUE,  // the brightness that is left
    FADE_IN_TIME,
    HOLD_TIME,
    FADE_OUT_TIME,
};

float RealSecondsSince(double start)
{
    return static_cast<float>(Time::realtimeSinceStartup() - start);
}

}

BossDeadCamera::BossDeadCamera(Entity* monster, LuaJitArrAccess* params) : monster(monster), params(params)
{
    // A bad array must throw now, while nothing is changed yet.
    this->params->GetFloat(FADE_OUT_TIME);
    this->params->GetString(CLIP_NAME);
}

BossDeadCamera::~BossDeadCamera() = default;

bool BossDeadCamera::HasMonster() const
{
    return Live(monster) && monster->positionAgent;
}

Routine BossDeadCamera::Show()
{
    Begin();
    if (!running) co_return;  // a script has destroyed the player
    co_await Approach();

    const float speed = params->GetFloat(CLIP_SPEED);
    const float clipTime = PlayClip(params->GetString(CLIP_NAME), speed);
    // What the clip still needs after the darkening: a clip of 6 seconds with 1 + 2 + 1 for the
    // fades and the hold leaves 2. Without a clip it is zero or negative, and the shot ends right
    // after the darkening.
    const float rest = clipTime - params->GetFloat(FADE_IN_TIME) - params->GetFloat(HOLD_TIME) - params->GetFloat(FADE_OUT_TIME);
    Time::timeScale = speed;
    co_await Darken();
    if (rest > 0) co_await WaitRealSeconds{rest};
    End();
}

void BossDeadCamera::Begin()
{
    // The placement must be saved before the first change, since `End` writes these values back.
    rig = AppFacade::cameraManager->GetCameraParentTrans();
    rigPosition = rig->localPosition();
    rigRotation = rig->localRotation();
    fieldOfView = CameraManager::worldCamera()->fieldOfView;

    // Set before anything is switched off, so that an `Abort` from here on restores it.
    running = true;
    AppFacade::cameraManager->SetCameraViewEnable(false);
    DynamicBoneSetting::enabled = false;
    AppFacade::uiManager->HideTopLogo();
    Guarded("BossDeadCamera.HideAllUI: ", [] { AppFacade::uiManager->HideAllUI(); });
}

Routine BossDeadCamera::Approach()
{
    // Without a monster the camera stays where it is and the time scale isn't slowed; `Show` still
    // goes on to the clip.
    if (!HasMonster()) co_return;
    const float targetFov = params->GetFloat(FIELD_OF_VIEW), duration = params->GetFloat(APPROACH_TIME);
    // The goal is worked out once, so the camera doesn't follow a monster that still moves.
    const Vector3 position = monster->positionAgent->TransformPoint(params->GetVector3(POSITION));
    const Quaternion rotation = monster->positionAgent->localRotation() * Quaternion::Euler(params->GetVector3(ROTATION));
    const double start = Time::realtimeSinceStartup();
    Time::timeScale = params->GetFloat(APPROACH_TIME_SCALE);
    co_await EndOfFrame{};

    for (float progress = 0; HasMonster() && progress < 1;) {
        // The last round writes the exact goal, because progress is capped at 1 and the loop ends
        // only afterwards. A duration of zero gets there in the first round without a division.
        progress = duration > 0 ? std::min(RealSecondsSince(start) / duration, 1.f) : 1;
        rig->SetLocalPosition(Vector3::Lerp(rigPosition, position, progress));
        rig->SetLocalRotation(Quaternion::Lerp(rigRotation, rotation, progress));
        CameraManager::worldCamera()->fieldOfView = Mathx::Lerp(fieldOfView, targetFov, progress);
        co_await EndOfFrame{};
    }
}

float BossDeadCamera::PlayClip(const std::string& name, float speed)
{
    const Ref<Camera> camera = CameraManager::worldCamera();
    const Ref<ClipPlayer> clips = camera ? camera->gameObject().GetComponent<ClipPlayer>() : nullptr;
    // Zero means that nothing plays, and the caller then has no clip to wait for.
    if (name.empty() || !clips) return 0;
    if (!clips->State(name)) {
        GameLog::DevError("boss死亡镜头动画片丢失: {0}", name);
        const std::string folder = name.substr(0, name.find('_'));
        AppFacade::cameraEffectManager->LoadCameraClip(Format(GameConst::CLIP_DEFAULT_PATH_FMT, folder, name), name);
    }
    // Looked up again, because loading may have added the clip since the first look.
    const ClipState* const state = clips->State(name);
    if (!state || !state->clip || !(speed > 0)) return 0;

    // A clip of 3 seconds at speed 0.5 takes 6 real ones, as `Show` sets the time scale to the
    // same speed.
    const float duration = state->length() / speed;  // it plays by the game's time
    player = clips;
    player->PlayQueued(name, QueueMode::PlayNow);
    if (!HasMonster()) return duration;
    rig->SetLocalPosition(monster->positionAgent->position());  // from there the clip moves the camera
    rig->SetLocalRotation(monster->positionAgent->localRotation());
    return duration;
}

Routine BossDeadCamera::Darken()
{
    const float dark = params->GetFloat(DARK_VALUE), fadeIn = params->GetFloat(FADE_IN_TIME);
    const float fadeOutStart = fadeIn + params->GetFloat(HOLD_TIME), fadeOut = params->GetFloat(FADE_OUT_TIME);
    const double start = Time::realtimeSinceStartup();
    if (const Ref<Camera> camera = CameraManager::worldCamera()) camera->fieldOfView = params->GetFloat(FIELD_OF_VIEW);
    Utility::PUtil::EnableGlobalDarkWorld(true, false);
    co_await EndOfFrame{};

    for (float t; (t = RealSecondsSince(start)) < fadeOutStart + fadeOut;) {
        // With fades of 1 second, a hold of 2 and a dark value of 0.2, brightness is 0.6 at 0.5
        // seconds, 0.2 from 1 to 3 and 0.6 again at 3.5. A fade of zero length is never divided
        // by: its branch, or the loop itself, is skipped.
        const float brightness = t < fadeIn         ? Mathx::Lerp(1, dark, t / fadeIn)
                                 : t < fadeOutStart ? dark
                                                    : Mathx::Lerp(dark, 1, (t - fadeOutStart) / fadeOut);
        ShaderView::ChangeGlobalDarkWorldValue(brightness, ShaderView::BLINDNESS);
        co_await EndOfFrame{};
    }
    Utility::PUtil::EnableGlobalDarkWorld(false, false);
}

void BossDeadCamera::Abort()
{
    // A shot that hasn't begun or is already over has nothing to give back, and a second call must
    // not reset what others have set since.
    if (!running) return;
    Utility::PUtil::EnableGlobalDarkWorld(false, false);
    End();
}

void BossDeadCamera::End()
{
    // Cleared first, so that an `Abort` from within one of the calls below returns at once.
    running = false;
    DynamicBoneSetting::enabled = true;
    AppFacade::cameraManager->ResetCameraFov();
    if (player) player->Stop();  // or it would write its last pose again
    // The clip has moved the camera itself, apart from its parent, so both are put back.
    if (const Ref<Camera> camera = CameraManager::worldCamera()) TransformEx::ResetValue(camera->transform());
    Time::timeScale = 1;
    AppFacade::cameraManager->SetCameraViewEnable(true);
    if (rig) {
        rig->SetLocalPosition(rigPosition);
        rig->SetLocalRotation(rigRotation);
    }
    Guarded("BossDeadCamera.RestoreAllUI: ", [] { AppFacade::uiManager->RestoreAllUI(); });
    AppFacade::uiManager->RestoreTopLogo();
}

}
