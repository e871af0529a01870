/*
 * Adjusts an effect instance to what its record asks for when it is mounted, and changes its
 * speed, level of detail, animation and masks later on. ApplyModifiers needs effectTrans and
 * effectInfo to be set. It may leave two things open: silentEmitter, until the sound has an
 * instance, and skipTask, until a later frame brings the scale back. Speed changes go through
 * currentSpeed to an EffectVariableSpeed component, and a frame freeze uses the same path with a
 * speed of 0.
 */
#include "app/app_facade.h"
#include "audio/audio_manager.h"
#include "audio/studio_event_emitter.h"
#include "character/model/lod_view.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/engine/game_object_ex.h"
#include "effects/components/effect_level_setting.h"
#include "effects/components/playback/effect_gradient_color.h"
#include "effects/components/playback/effect_light_param.h"
#include "effects/components/playback/effect_variable_speed.h"
#include "effects/components/screen/particle_effect_model.h"
#include "effects/components/trails/trail_stop_in_idle.h"
#include "effects/manager/effect_generator.h"
#include "entities/entity.h"
#include "entities/records/effect_item_info.h"
#include "host/animation/clip_player.h"
#include "host/particles/line_renderers.h"
#include "host/particles/particle_system.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/time.h"
#include "render/quality/quality_manager.h"
#include "render/utility/textures/dynamic_mask_generator.h"
#include "resources/caches/effect_cache.h"

namespace Draxen::Game
{

using Entites::EffectItemInfo;
using Utility::EffectVariableSpeed;
namespace EffectMemId = Entites::EffectMemId;

static const PropertyKey EFF_DESIGNALHPA("_DesignAlpha");

/// Those on active objects.
template <class T, class F>
static void ForEachBelow(const Transform& instance, F&& visit)
{
    instance.gameObject().Visit(false, [&](GameObject& object) {
        if (const Ref<T> found = object.GetComponent<T>()) visit(*found);
    });
}

// ---- When the instance is mounted

static void ResetTrails(EffectData& effect, Transform* positionRoot)
{
    // A trail remembers the points it passed, so without this it would draw a streak from where
    // the instance was before.
    ForEachBelow<TrailRenderer>(*effect.effectTrans, [](TrailRenderer& trail) { trail.Clear(); });
    if (!effect.effectInfo->Flag(EffectMemId::trailStopInIdle)) return;
    // Get-or-add keeps an instance that is mounted again from gathering a second component.
    ComponentEx::GetOrAddComponent<Utility::TrailStopInIdle>(*effect.effectTrans)->posProvider = positionRoot;
}

static void ReplaceMesh(EffectData& effect, const SkinnedMeshRenderer& source)
{
    const auto renderer = effect.effectTrans->gameObject().InChildren<SkinnedMeshRenderer>();
    if (!renderer) return;
    // Materials are matched to the parts of a mesh by index, so mesh and materials have to change
    // together.
    renderer->sharedMesh = source.sharedMesh;
    renderer->SetSharedMaterials(source.sharedMaterials());
}

/// Also of hidden parts, which a higher level of detail may show.
static void ChangeEffectAlpha(const EffectData& effect)
{
    std::vector<Ref<Renderer>> renderers;
    effect.effectTrans->gameObject().Collect(renderers, true);
    for (const Ref<Renderer>& renderer : renderers) {
        // The alpha goes into the renderer's property block and not into the material, which other
        // instances may share.
        if (renderer->sharedMaterial()) renderer->EditBlock().SetFloat(EFF_DESIGNALHPA, effect.effectAlpha);
    }
}

void EffectGenerator::UpdateEffectAudioParam(EffectData& effect)
{
    // Without an instance there is nothing to set parameters on yet. silentEmitter then stays set,
    // so a later call can try again; the call that succeeds clears it, and the parameters are sent
    // once. The caller must check that silentEmitter is not null.
    if (!effect.silentEmitter->HasInstance()) return;
    Audio::StudioEventEmitter& emitter = *std::exchange(effect.silentEmitter, nullptr);
    const auto pass = [&](const char* name, EffectMemId::Slot slot) {
        const float value = effect.effectInfo->Float(slot);
        // NONE_AUDIO_PARAM_VAL marks a parameter that the record does not give, and the emitter
        // then keeps its own value.
        if (!Mathx::Approximately(value, EffectItemInfo::NONE_AUDIO_PARAM_VAL)) emitter.SetParameter(name, value);
    };
    pass(EffectItemInfo::AUDIO_PARAM_3P_NAME, EffectMemId::audioParam3P);
    pass(EffectItemInfo::AUDIO_PARAM_FOCUS_NAME, EffectMemId::audioParamFocus);
    const auto audio = AppFacade::audioManager;
    if (audio && effect.currentSpeed > audio->skillVolumeDownSpeedValue) emitter.SetVolume(audio->skillVolumeValueInSpeedUp);
}

static void UpdateDefaultAnim(const EffectData& effect)
{
    const auto player = effect.effectTrans->gameObject().GetComponent<ClipPlayer>();
    if (!player) return;
    if (const std::string clip = effect.effectInfo->String(EffectMemId::anim); !clip.empty()) player->Play(clip);
}

/// An animated effect stands in its rest pose until its first sample, so it is too small to see for that frame.
static void UpdateSpecialAnim(EffectData& effect)
{
    // The scale must be read before the next line shrinks it. The frame number tells
    // CheckRevertSpecialAnimScale when that frame is over.
    effect.skipTask = {effect.effectTrans->localScale(), Time::frameCount};
    effect.effectTrans->SetLocalScale(Vector3::One * 0.001f);
}

void EffectGenerator::CheckRevertSpecialAnimScale(EffectData& effect)
{
    // An effect shrunk in frame 100 stays small for calls in frame 100 and gets its scale back
    // with the first call from frame 101 on. skipTask must be set when this is called.
    if (effect.skipTask->frameIndex >= Time::frameCount) return;
    if (effect.effectTrans) effect.effectTrans->SetLocalScale(effect.skipTask->originScale);
    effect.skipTask.reset();
}

void EffectGenerator::SetEffectLight(GameObject& instance)
{
    // The generator holds a single light, so a later effect with needLight takes the field over,
    // even with null if it has no such component.
    effectLightParam = instance.InChildren<EffectLightParam>(true);
    if (effectLightParam) effectLightParam->SetEffectLightEnabled();
}

void EffectGenerator::ApplyModifiers(EffectData& effect)
{
    const EffectItemInfo& info = *effect.effectInfo;
    GameObject& instance = effect.effectTrans->gameObject();
    // The comma puts both steps under the condition: the light's time starts again at 0 only for
    // an effect that needs light.
    if (effect.needLight) effectLightTime = 0, SetEffectLight(instance);
    if (info.Flag(EffectMemId::trail)) ResetTrails(effect, positionRoot.Get());
    if (info.Flag(EffectMemId::hasModelScript)) {
        const Ref<Entites::Entity> entity = owner();
        // Without an owner entity, the record's casterMainPlayer flag alone decides whether this
        // plays as the main player's effect.
        if (const auto model = instance.GetComponent<ParticleEffect::ParticleEffectModel>())
            model->PlayEffect(entity.Get(), (entity && entity->isMainPlayer()) || info.Flag(EffectMemId::casterMainPlayer));
    }
    if (info.Flag(EffectMemId::replaceMesh) && skeletonView && skeletonView->effectReplaceMesh)
        ReplaceMesh(effect, *skeletonView->effectReplaceMesh);

    if (effect.effectAlphaChangeOn && effect.effectAlpha != 1) ChangeEffectAlpha(effect);
    UpdateEffectSpeed(effect);
    // The local copy keeps the emitter at hand for UpdatePosition, because UpdateEffectAudioParam
    // clears the field once the parameters are sent.
    if (const auto emitter = effect.silentEmitter = instance.GetComponent<Audio::StudioEventEmitter>()) {
        UpdateEffectAudioParam(effect);
        emitter->UpdatePosition();
    }
    UpdateDefaultAnim(effect);
    // This saves the scale as it is now and later puts it back, so a scale set on the instance in
    // between would be lost.
    if (effect.skipFirstFrame) UpdateSpecialAnim(effect);
}

// ---- Speed

void EffectGenerator::InnerChangeSingleEffect(EffectData& effect, float speed)
{
    // The new speed is stored in any case, but the component is touched only when it differs from
    // the old one.
    if (std::exchange(effect.currentSpeed, speed) != speed) UpdateEffectSpeed(effect);
}

void EffectGenerator::UpdateEffectSpeed(const EffectData& effect)
{
    if (!effect.effectTrans) return;
    GameObject& instance = effect.effectTrans->gameObject();
    const auto present = instance.GetComponent<EffectVariableSpeed>();
    // A missing component counts as speed 1. At a currentSpeed of 1 such an instance gets no
    // component, while 0.5 adds one. An existing component set to 0.5 is still brought back to 1.
    if (std::abs((present ? present->speed() : 1) - effect.currentSpeed) < 0.001f) return;
    (present ? present : instance.AddComponent<EffectVariableSpeed>())->SetSpeed(effect.currentSpeed);
}

void EffectGenerator::SetEffectSpeedById(int id, float speed)
{
    if (const auto effect = GetEffectDataById(id); effect && !effect->hasEnded()) InnerChangeSingleEffect(*effect, speed);
}

void EffectGenerator::ChangeEffectSpeed(float speed)
{
    // defaultSpeed stays untouched here, which is what lets RestoreEffectSpeed find the way back.
    ForEachEffect([speed](EffectData& effect) { InnerChangeSingleEffect(effect, speed); });
}

void EffectGenerator::RestoreEffectSpeed()
{
    ForEachEffect([](EffectData& effect) { InnerChangeSingleEffect(effect, effect.defaultSpeed); });
}

bool EffectGenerator::FrameFreeze(float duration)
{
    // Overlapping freezes don't add up; the longer one wins. With 0.3 left, a new 0.1 leaves 0.3
    // and a new 0.5 makes it 0.5. Outside a freeze the old remainder means nothing and is
    // overwritten.
    leftFreezeTime = isInFrameFreeze ? std::max(leftFreezeTime, duration) : duration;
    StartFrameFreeze();
    return true;
}

void EffectGenerator::StartFrameFreeze()
{
    isInFrameFreeze = true;
    // Runs again when a freeze is extended: effects already at speed 0 don't change, and those
    // added since are stopped too.
    ForEachEffect([](EffectData& effect) {
        if (effect.freezeWithAnimator) InnerChangeSingleEffect(effect, 0);
    });
}

void EffectGenerator::UpdateFrameFreeze(float deltaTime)
{
    // With 0.1 left and steps of 0.03, the remainder goes 0.07, 0.04, 0.01, -0.02, and the freeze
    // ends on the fourth call.
    leftFreezeTime -= deltaTime;
    if (leftFreezeTime <= 0) StopFrameFreeze();
}

void EffectGenerator::StopFrameFreeze()
{
    // Without a running freeze this must not touch the speeds, which ChangeEffectSpeed may have
    // set meanwhile.
    if (!std::exchange(isInFrameFreeze, false)) return;
    ForEachEffect([](EffectData& effect) {
        // Effects return to defaultSpeed and not to the speed they had when the freeze began.
        if (effect.freezeWithAnimator) InnerChangeSingleEffect(effect, effect.defaultSpeed);
    });
}

void EffectGenerator::PauseEffect(const EffectData& effect)
{
    // Pausing acts on the particle systems and clip players directly and leaves currentSpeed
    // alone, so it is independent of the speed and freeze methods.
    if (!effect.effectTrans) return;
    ForEachBelow<ParticleSystem>(*effect.effectTrans, [](ParticleSystem& particles) { particles.Pause(); });
    ForEachBelow<ClipPlayer>(*effect.effectTrans, [](ClipPlayer& player) { player.SetEnabled(false); });
}

void EffectGenerator::ResumeEffect(const EffectData& effect)
{
    if (!effect.effectTrans) return;
    ForEachBelow<ParticleSystem>(*effect.effectTrans, [](ParticleSystem& particles) {
        // A system that had stopped by itself is not paused, and playing it here would start it
        // anew.
        if (particles.state() == ParticleState::Paused) particles.Play();
    });
    ForEachBelow<ClipPlayer>(*effect.effectTrans, [](ClipPlayer& player) { player.SetEnabled(true); });
}

// ---- Level of detail

static LODLevel LevelOfPart(const LODView& lod, EffectAppearanceLODType type)
{
    using enum LODLevel;
    switch (type) {
        case EffectAppearanceLODType::Body: return lod.lodLevel;
        case EffectAppearanceLODType::RideFly: return lod.rideFlyLodLevel;
        case EffectAppearanceLODType::Weapon:
            // Weapon effects know two steps: levels 1 and 2 both give LODLevel2, and everything
            // else gives LODLevel0.
            return lod.weaponLodLevel == LODLevel1 || lod.weaponLodLevel == LODLevel2 ? LODLevel2 : LODLevel0;
        // A culled decoration counts as the lowest detail used here, whatever its own level says.
        case EffectAppearanceLODType::Decoration: return lod.decorationCulled ? LODLevel2 : lod.decorationLodLevel;
        default: return LODLevel0;
    }
}

LODLevel EffectGenerator::GetAppearanceLodLevel(EffectAppearanceLODType type) const
{
    using enum LODLevel;
    using Quality::EffectLevelLimit;
    const LODView* const lod = modelView ? modelView->lodView.Get() : nullptr;
    // Models without a LOD view and those of these three types show their effects in full detail.
    if (!lod || lod->lodType == LODType::HDLod || lod->lodType == LODType::NoLod || lod->lodType == LODType::UIAvatar)
        return LODLevel0;
    const LODLevel level = LevelOfPart(*lod, type);
    // The quality limit below is for the main player; other characters use the level of the part
    // as it is.
    if (lod->lodType != LODType::MainPlayer) return level;

    const auto quality = AppFacade::qualityManager;
    const EffectLevelLimit limit = quality ? quality->GetMainPlayerEffectLevelLimit() : EffectLevelLimit::LOD0_LOD1;
    if (limit == EffectLevelLimit::LOD0) return LODLevel0;
    // Under LOD0_LOD1, level 2 becomes 1 while 0 and 1 stay. Limits other than the two tested here
    // leave the level as it is.
    return limit == EffectLevelLimit::LOD0_LOD1 && level == LODLevel2 ? LODLevel1 : level;
}

void EffectGenerator::OnLodChanged(EffectAppearanceLODType type)
{
    if (!modelView || !modelView->lodView) return;
    const LODLevel level = GetAppearanceLodLevel(type);
    ForEachEffect([&](EffectData& effect) {
        const auto setting = effect.effectItem ? effect.effectItem->setting : nullptr;
        // The return leaves the lambda, so it skips just this effect and the loop goes on with the
        // next.
        if (!setting || setting->appearanceLodType != type) return;
        setting->appearanceLodLevel = level;
        setting->RefreshLevel();
    });
}

// ---- On request

void EffectGenerator::StartMatAnim(std::string_view bone, std::string_view clip)
{
    const Ref<Transform> node = skeletonView ? skeletonView->GetNode(bone) : nullptr;
    if (const auto player = node ? node->gameObject().GetComponent<ClipPlayer>() : nullptr) player->Play(clip);
}

void EffectGenerator::SetGradientTime(int effectId, float curTime, float duration)
{
    const Ref<Transform> instance = GetEffectTransform(effectId);
    if (const auto gradient = instance ? instance->gameObject().GetComponent<EffectGradientColor>() : nullptr)
        gradient->SetGradientTime(curTime, duration);
}

static bool IsSpecial(const EffectData& effect, int type)
{
    // ApplyModifiers reads the same slot as a flag; here its number is the type to compare.
    // Validity is checked before the record is read.
    return !effect.hasEnded() && effect.IsValid() && effect.effectInfo->Int(EffectMemId::hasModelScript) == type;
}

Ref<Transform> EffectGenerator::GetSpecialEffectByType(int specialEffectType) const
{
    // With several matches, the first in the order of the list wins.
    for (const Held<EffectData>& effect : effects) {
        if (IsSpecial(*effect, specialEffectType)) return effect->effectTrans;
    }
    return nullptr;
}

Ref<RenderTexture> EffectGenerator::SetSpecialEffectDynamicMask(int width, int height, int specialEffectType)
{
    using GraphicUtility::DynamicMaskGenerator;
    for (const Held<EffectData>& effect : effects) {
        // A match without an instance is passed over, so a later one of the same type can still
        // take the mask.
        if (!effect->effectTrans || !IsSpecial(*effect, specialEffectType)) continue;
        const Ref<RenderTexture> mask = DynamicMaskGenerator::CreateMask(width, height, "Dynamic Mask");
        if (!mask) return nullptr;
        ForEachBelow<Renderer>(*effect->effectTrans, [&](Renderer& renderer) {
            if (const auto material = renderer.material())  // others show the same effect
                DynamicMaskGenerator::SetMaskToMaterial(mask.Get(), *material, "_Mask");
        });
        // The generator stores no reference to the mask. The caller gets it, and the materials set
        // above use it.
        return mask;
    }
    return nullptr;
}

}
