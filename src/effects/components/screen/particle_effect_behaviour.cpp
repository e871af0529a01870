/*
 * Plays curve-driven effects on a camera's picture for the game objects that ask for them. A Play
 * call stores the curve, its owner and the start time, and Update samples what is running in every
 * frame. The results go to a post-process volume made in OnEnable and destroyed in OnDisable, to
 * the global dark-world value, or to the player's camera view. A new Play call takes its effect
 * over from the former owner, whose later Stop call then changes nothing.
 */
#include "effects/components/screen/particle_effect_behaviour.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "character/render/shader_view.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/postprocess/effects/color_effects.h"
#include "render/postprocess/effects/distortion_effects.h"
#include "render/postprocess/post_process_manager.h"
#include "render/postprocess/post_process_profile.h"
#include "render/postprocess/post_process_volume.h"
#include "render/postprocess/runtime_utilities.h"

#include <algorithm>

namespace Draxen::ParticleEffect
{

using namespace PostProcessing;
using Game::ShaderView;

// A slot counts as running when its curve has keys, so starting one with an empty curve gives it
// an owner but leaves Update nothing to sample.
void ParticleEffectBehaviour::Accompaniment::Start(GameObject* starter, const AnimationCurve& shape)
{
    *this = {starter, shape, Time::time};
}

bool ParticleEffectBehaviour::Accompaniment::Stop(GameObject* stopper)
{
    // The result tells the caller whether to reset the picture: an owner that was replaced must
    // not switch off its successor's effect.
    if (owner.Get() != stopper) return false;
    *this = {};
    return true;
}

float ParticleEffectBehaviour::Accompaniment::elapsed() const
{
    return Time::time - startTime;
}

void ParticleEffectBehaviour::OnEnable()
{
    isOffline = true;
    ppv = PostProcessManager::instance().QuickVolume(PostProcessPriority::PARTICLE_EFFECT);
    radialBlur = ppv->profile()->GetOrAddSettings<RadialBlur>();
    lut = ppv->profile()->GetOrAddSettings<Lut>();
    // Both settings stay out of the picture until a strength or blend above zero is set.
    radialBlur->active = lut->active = false;
}

void ParticleEffectBehaviour::OnDisable()
{
    Darken(0);
    RuntimeUtilities::DestroyVolume(std::exchange(ppv, nullptr), true, true);
}

void ParticleEffectBehaviour::Update()
{
    // A slot doesn't end with its curve: it is sampled until its owner stops it. The rotation, by
    // contrast, ends itself.
    if (darkWorld.isRunning()) Darken(darkWorld.value());
    // The mask runs on the blur's clock, so both curves start together.
    if (blur.isRunning()) SetRadialBlur(blur.value() * radialBlurStrengthMultiplier, maskCurve.Evaluate(blur.elapsed()));
    if (lutBlend.isRunning()) SetLutBlend(lutBlend.value());
    if (rotation) UpdateRotation();
}

// ---- The dark world

void ParticleEffectBehaviour::PlayGlobalDarkWorld(GameObject* owner, const AnimationCurve& curve)
{
    darkWorld.Start(owner, curve);
}

void ParticleEffectBehaviour::StopGlobalDarkWorld(GameObject* owner)
{
    if (darkWorld.Stop(owner)) Darken(0);
}

/// While it doesn't darken the world, another effect may.
void ParticleEffectBehaviour::Darken(float darkness)
{
    // The value is sent while this component darkens and once more when it ceases to. A darkness
    // of 0.3 sends 0.7, the first 0 after it sends 1, and a second 0 sends nothing.
    const bool darkened = std::exchange(darkens, darkness > 0);
    if (darkens || darkened) ShaderView::ChangeGlobalDarkWorldValue(1 - darkness, ShaderView::SKILL);
}

// ---- Radial blur

void ParticleEffectBehaviour::PlayRadialBlur(GameObject* owner, const AnimationCurve& strength, const AnimationCurve& mask,
                                             float multiplier, float distance, float colorImpact, Transform* movingCenter)
{
    // Under this limit the whole request is dropped, so a blur that is already running keeps its
    // owner and curves.
    if (!radialBlur || (AppFacade::cameraManager && AppFacade::cameraManager->shakeLimitFovAndBlur)) return;
    blur.Start(owner, strength);
    maskCurve = mask;
    radialBlurStrengthMultiplier = multiplier;
    radialBlurMovingCenter = movingCenter;
    radialBlur->sampleDistance.Override(distance);
    radialBlur->colorImpact.Override(colorImpact);
    SetRadialBlur(0, 0);
}

void ParticleEffectBehaviour::StopRadialBlur(GameObject* owner)
{
    if (blur.Stop(owner)) SetRadialBlur(0, 0);
}

void ParticleEffectBehaviour::SetRadialBlur(float strength, float mask)
{
    if (!radialBlur) return;
    // In viewport coordinates this is the middle of the screen. It stays the centre when there is
    // no transform to follow or no camera on this object.
    Vector2 center{0.5f, 0.5f};
    if (const auto camera = radialBlurMovingCenter ? gameObject().GetComponent<Camera>() : nullptr)
        center = camera->WorldToViewportPoint(radialBlurMovingCenter->position()).XY();
    radialBlur->blurStrength.Override(strength);
    radialBlur->movingCenter.Override(center);
    radialBlur->radiusMask.Override(mask);
    radialBlur->active = strength > 0;
    radialBlur->enabled.Override(strength > 0);
}

// ---- The lookup texture

void ParticleEffectBehaviour::PlayLutBlendTo(GameObject* owner, Texture2D* texture, const AnimationCurve& curve)
{
    if (!lut) return;
    lutBlend.Start(owner, curve);
    // The new texture begins without weight and gets it from the curve at the next Update, not
    // from the blend of the texture before it.
    lut->blend.Override(0);
    lut->userLut.Override(texture);
}

void ParticleEffectBehaviour::StopLutBlendTo(GameObject* owner)
{
    if (lutBlend.Stop(owner)) SetLutBlend(0);
}

void ParticleEffectBehaviour::SetLutBlend(float blend)
{
    if (!lut) return;
    lut->blend.Override(blend);
    lut->active = blend > 0;
    lut->enabled.Override(blend > 0);
}

// ---- The camera

void ParticleEffectBehaviour::PlayCameraShake(GameObject* owner, AnimationClip* clip)
{
    cameraShakeOwner = owner;
    // The camera manager plays the clip, so Update has nothing to sample here; only the last owner
    // is remembered, to check the stop against.
    if (AppFacade::cameraManager) AppFacade::cameraManager->PlayCameraShake(clip);
}

void ParticleEffectBehaviour::StopCameraShake(GameObject* owner)
{
    if (cameraShakeOwner.Get() == owner && AppFacade::cameraManager) AppFacade::cameraManager->StopCameraShake();
}

static Ref<Game::CameraView> PlayersView()
{
    return AppFacade::cameraManager ? AppFacade::cameraManager->GetCameraView() : nullptr;
}

static float EndOf(const AnimationCurve& curve)
{
    // The length check comes first because an empty key list has no back().
    return curve.length() > 0 ? curve.keys().back().time : 0;
}

void ParticleEffectBehaviour::PlayCameraRotate(const AnimationCurve& x, const AnimationCurve& y, const AnimationCurve& z,
                                               GameObject* owner)
{
    const auto view = PlayersView();
    if (!view) return;
    const Vector3 startAngle = rotation ? rotation->startAngle : view->targetRotation.EulerAngles();
    // The rotation lasts as long as its longest axis: curves that end at 0.4 and 0.8 beside an
    // empty one give 0.8.
    rotation = {{x, y, z}, startAngle, Time::time, std::max({EndOf(x), EndOf(y), EndOf(z)}), owner};
    view->forbidDragTime = Time::unscaledTime + rotation->totalTime;
}

void ParticleEffectBehaviour::UpdateRotation()
{
    const auto view = PlayersView();
    const float elapsed = Time::time - rotation->startTime;
    if (elapsed > rotation->totalTime || !view) return StopCameraRotate();
    // With a total of 0.5, an elapsed 0.25 becomes 0.5, so the curves are through at half time and
    // hold their ends for the rest. From one second up the divisor is 1. The check for zero also
    // avoids 0 / 0 when all curves are empty.
    const float time =
        elapsed > 0 ? elapsed / std::min(rotation->totalTime, 1.0f) : 0;  // those below a second hurry, and then wait
    const auto angle = [&](size_t axis) {
        const AnimationCurve& curve = rotation->curves[axis];
        // Each axis stops at its own last key, so a shorter curve holds its end value while the
        // longest one finishes.
        return curve.Evaluate(std::min(EndOf(curve), time));
    };
    view->SetEffectTargetRotation(rotation->startAngle + Vector3{angle(0), angle(1), 0}, angle(2));
}

void ParticleEffectBehaviour::StopCameraRotate()
{
    // The rotation is cleared before the view is looked up, so it ends even when there is no view.
    // If none was running, the view's angle and drag lock stay as they are.
    const std::optional<Rotation> stopped = std::exchange(rotation, std::nullopt);
    const auto view = PlayersView();
    if (!stopped || !view) return;
    view->SetEffectTargetRotation(stopped->startAngle, 0);
    view->forbidDragTime = 0;
}

void ParticleEffectBehaviour::StopCameraRotate(GameObject* owner)
{
    if (rotation && rotation->owner.Get() == owner) StopCameraRotate();
}

void ParticleEffectBehaviour::Describe(TypeBuilder<ParticleEffectBehaviour>& t)
{
    t.Name("Draxen.ParticleEffect.ParticleEffectBehaviour").Base<Component>();
}

static const Registered<ParticleEffectBehaviour> registered;

}
