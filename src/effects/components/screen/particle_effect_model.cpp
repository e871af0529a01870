/*
 * Hands the enabled parts of a skill effect to the ParticleEffectBehaviour on the main camera,
 * naming its own game object as their owner. Callers start it through PlayEffect; outside the
 * game, Update does so by watching the particle system on the same object. Disabling, destroying
 * and shelving all end in StopEffect. The dark world also goes through a static list shared by the
 * instances, which decides when entities lose their light and when the resolution mode goes off.
 */
#include "effects/components/screen/particle_effect_model.h"

#include "app/app_facade.h"
#include "core/engine/game_object_ex.h"
#include "effects/components/screen/particle_effect_behaviour.h"
#include "effects/manager/camera_effect_manager.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/object/describe.h"
#include "host/particles/particle_system.h"
#include "host/render/camera.h"
#include "render/postprocess/dynamic_resolution_manager.h"

#include <algorithm>

namespace Draxen::ParticleEffect
{

using Entites::Entity;
using Entites::EntityMainPlayer;

static void SetDarkWorldMode(bool on)
{
    using namespace PostProcessing;
    DynamicResolutionManager::Instance().EnableEffectMode(DynamicResolutionEffectMode::DarkWorld, on);
}

static bool IsInGame()
{
    return AppFacade::cameraEffectManager && AppFacade::cameraEffectManager->InitView;
}

Ref<ParticleEffectBehaviour> ParticleEffectModel::effectPlayer()
{
    // The camera is looked up only while no player is cached. StopEffect drops the cache, so the
    // next play goes to whichever camera is the main one by then. Without a main camera the result
    // is null.
    if (const Ref<Camera> camera = effectBehaviour ? nullptr : Camera::Main())
        effectBehaviour = ComponentEx::GetOrAddComponent<ParticleEffectBehaviour>(*camera);
    return effectBehaviour;
}

void ParticleEffectModel::PlayEffect(Entity* caster, bool isMainPlayer)
{
    if (!isMainPlayer && !isGlobalEffect) return;
    // This has to precede the new caster, because it reads entity and target to find whom to give
    // back to the darkness.
    StopDarkWorld();  // of the former caster
    entity = caster;
    PlayEffect();
}

void ParticleEffectModel::PlayEffect()
{
    const Ref<ParticleEffectBehaviour> player = effectPlayer();
    if (!player) return;
    GameObject* const owner = &gameObject();
    // The player's switch for special effects governs the darkness and the lookup texture, and
    // only the darkness can be forced past it. Blur, shake and rotation play either way.
    if (isDarkWorldEnabled && (EntityMainPlayer::enableSkillSpecialEff || forceEnableDarkWorld)) {
        StartDarkWorld();
        player->PlayGlobalDarkWorld(owner, darkWorldCurve);
    }
    if (isRadialBlurEnabled)
        player->PlayRadialBlur(owner, radialBlurStrengthCurve, mask, strengthMultiplier, distance, colorImpact,
                               movingCenter.Get());
    if (isCameraShakeEnabled) player->PlayCameraShake(owner, BuildShakeClip().Get());
    if (isLutBlendToEnabled && EntityMainPlayer::enableSkillSpecialEff)
        player->PlayLutBlendTo(owner, lutTex.Get(), lutBlendStrength);
    if (isCameraRotateEnabled) player->PlayCameraRotate(rotateCurveX, rotateCurveY, rotateCurveZ, owner);
}

void ParticleEffectModel::StopEffect()
{
    // Needs entity and target, which are cleared below, and runs before the early return so that
    // the shared list is left in any case.
    StopDarkWorld();
    if (!effectBehaviour) return;  // it never played
    GameObject* const owner = &gameObject();
    effectBehaviour->StopGlobalDarkWorld(owner);
    effectBehaviour->StopRadialBlur(owner);
    effectBehaviour->StopCameraShake(owner);
    effectBehaviour->StopLutBlendTo(owner);
    effectBehaviour->StopCameraRotate(owner);
    entity = target = nullptr;
    effectBehaviour = nullptr;
}

/// The caster stays lit, and so does the main player's target.
void ParticleEffectModel::StartDarkWorld()
{
    const auto me = Entites::Live(entity).As<EntityMainPlayer>();
    // Only the main player's lock counts. For another caster, or one that is gone, the target
    // stays null and is passed over below.
    target = me && AppFacade::entityManager ? AppFacade::entityManager->GetEntity(me->lockedId()) : nullptr;
    for (const Ref<Entity>& lit : {entity, target}) {
        if (Entites::Live(lit)) lit->RestoreDarkWorldAffectedEntityWithSkill();
    }
    darkening.emplace_back(this);
    SetDarkWorldMode(true);
}

void ParticleEffectModel::StopDarkWorld()
{
    // Leaves the list before the checks below, or this effect would itself count as keeping its
    // entities lit. All entries of this effect go at once, so one stop is enough after repeated
    // starts. Without an entry there is nothing to undo.
    if (std::erase(darkening, this) == 0) return;
    for (const Ref<Entity>& lit : {entity, target}) {
        const auto keepsLit = [&](const auto& other) { return other->entity == lit || other->target == lit; };
        if (!Entites::Live(lit) || lit->isMainPlayer()) continue;  // no skill darkens him
        // If two effects of one caster overlap, the first to stop finds him as the other's entity
        // and leaves him lit; the second finds nobody and makes him subject to the darkness again.
        if (std::ranges::none_of(darkening, keepsLit)) lit->SetDarkWorldAffectedEntityWithSkill();
    }
    // The mode is shared as well: with two dark worlds on, the first stop leaves one entry and
    // keeps it enabled.
    SetDarkWorldMode(!darkening.empty());
}

Ref<AnimationClip> ParticleEffectModel::BuildShakeClip()
{
    // One clip serves every play until OnDestroy, but its curves are set anew each time, so
    // changed settings show at the next shake.
    if (!cameraShakeClip) cameraShakeClip = New<AnimationClip>();
    const std::string_view target = IsInGame() ? "ShakeTarget" : "";
    cameraShakeClip->legacy = true;
    cameraShakeClip->name = "ParticleEffectCameraShake";
    cameraShakeClip->SetCurve(target, "Transform", "localPosition.x", XAxisShakeCurve);
    cameraShakeClip->SetCurve(target, "Transform", "localPosition.y", YAxisShakeCurve);
    cameraShakeClip->SetCurve(target, "Transform", "localPosition.z", ZAxisShakeCurve);
    return cameraShakeClip;
}

void ParticleEffectModel::Update()
{
    const auto particles = IsInGame() ? nullptr : gameObject().GetComponent<ParticleSystem>();
    if (!particles) return;
    // isPlayed lets a playing system start the effect once instead of in every frame. Asking for
    // the player here means that without a main camera the flag stays false and the start is tried
    // again in the next frame.
    if (particles->state() == ParticleState::Playing && !isPlayed && effectPlayer()) {
        isPlayed = true;
        PlayEffect();
    } else if (particles->state() == ParticleState::Stopped) {
        isPlayed = false;
        // Runs in each frame while the system is stopped; after the first time it finds no list
        // entry and no cached player, and returns early.
        StopEffect();
    }
}

void ParticleEffectModel::OnDestroy()
{
    StopEffect();  // one that began while it was hidden was never disabled
    DestroyLater(cameraShakeClip.Get());
}

void ParticleEffectModel::Describe(TypeBuilder<ParticleEffectModel>& t)
{
    using T = ParticleEffectModel;
    t.Name("Draxen.ParticleEffect.ParticleEffectModel").Base<Component>();
    // The strings are the names the fields are saved under, so a member can be renamed as long as
    // its string stays.
    t.Saved("isGlobalEffect", &T::isGlobalEffect);
    t.Saved("isDarkWorldEnabled", &T::isDarkWorldEnabled);
    t.Saved("forceEnableDarkWorld", &T::forceEnableDarkWorld);
    t.Saved("darkWorldCurve", &T::darkWorldCurve);
    t.Saved("isRadialBlurEnabled", &T::isRadialBlurEnabled);
    t.Saved("radialBlurStrengthCurve", &T::radialBlurStrengthCurve);
    t.Saved("mask", &T::mask);
    t.Saved("strengthMultiplier", &T::strengthMultiplier);
    t.Saved("distance", &T::distance);
    t.Saved("colorImpact", &T::colorImpact);
    t.Saved("movingCenter", &T::movingCenter);
    t.Saved("isCameraShakeEnabled", &T::isCameraShakeEnabled);
    t.Saved("XAxisShakeCurve", &T::XAxisShakeCurve);
    t.Saved("YAxisShakeCurve", &T::YAxisShakeCurve);
    t.Saved("ZAxisShakeCurve", &T::ZAxisShakeCurve);
    t.Saved("isLutBlendToEnabled", &T::isLutBlendToEnabled);
    t.Saved("lutTex", &T::lutTex);
    t.Saved("lutBlendStrength", &T::lutBlendStrength);
    t.Saved("isCameraRotateEnabled", &T::isCameraRotateEnabled);
    t.Saved("rotateCurveX", &T::rotateCurveX);
    t.Saved("rotateCurveY", &T::rotateCurveY);
    t.Saved("rotateCurveZ", &T::rotateCurveZ);
    t.Method<Access::None>("OnShelved", &T::StopEffect);
}

static const Registered<ParticleEffectModel> registered;

}
