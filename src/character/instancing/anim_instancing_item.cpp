/*
 * Animates one scene object, either through instancing or through its own ClipPlayer. Init looks
 * up the scene data, records the resting pose, collects the renderers and registers with the
 * manager; Unregister takes the item out again. UpdateAnimation turns and floats the transform by
 * the scene data and advances the clip, while OnWindLevelChanged picks the idle clip for the wind.
 * Float works from the recorded pose, so its offsets don't add up, and random amplitudes and
 * phases keep similar items out of step.
 */
#include "character/instancing/anim_instancing_item.h"

#include "app/app_facade.h"
#include "character/instancing/anim_instancing_mgr.h"
#include "host/animation/clip_player.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "weather/weather_context.h"

namespace Draxen::AnimationInstancing
{

static constexpr float FullCycle = 6.2831855f;

void AnimInstancingItem::Init(GameObject& object, const std::string& id, const std::string& bakePath)
{
    const auto manager = AppFacade::animInstancingManager;
    if (!manager) return;
    managerSupportInstancing = manager->IsUseInstancing();
    curSceneData = manager->FindPrefabNameBySceneAnimInstancingID(id);
    goName = object.name;
    SetUpTransformAndRenderData(object);
    InitSceneData();

    if (!IsUsingInstancing()) {
        OnWindLevelChanged(Weather::WeatherContext::windLevel, false);
        if (animation) animation->culling = ClipCulling::BasedOnRenderers;
        manager->AddInstance(*this, {}, {}, true);
        return;
    }
    FinishInit();
    if (curSceneData) {
        manager->AddInstance(*this, curSceneData->prefabName, curSceneData->animPath, false);
        ApplyLegacySpeed();
        OnWindLevelChanged(Weather::WeatherContext::windLevel, false);
    } else {
        manager->AddInstance(*this, {}, bakePath, false);
        PlayAnimation(0);
    }
    // The baked clips take over from the component, and UpdateVisible leaves it alone while there
    // is a bake.
    if (bake && animation) animation->SetEnabled(false);
}

void AnimInstancingItem::RefreshRenderState(const std::string& id)
{
    const auto manager = AppFacade::animInstancingManager;
    if (!manager) return;
    // Removal may drop the last other reference, and the item is still used below.
    const Held<AnimInstancingItem> alive(this);
    curSceneData = manager->FindPrefabNameBySceneAnimInstancingID(id);
    manager->ReleaseInstance(*this);
    manager->RemoveInstance(*this);
    const prefabInstancingData entry = curSceneData.value_or(prefabInstancingData());
    manager->AddInstance(*this, entry.prefabName, entry.animPath, !IsUsingInstancing());
    UpdateAnimation(Time::deltaTime, Weather::WeatherContext::windLevel);
}

void AnimInstancingItem::Unregister()
{
    const auto manager = AppFacade::animInstancingManager;
    if (!manager) return;
    manager->ReleaseInstance(*this);
    // Without entries Turn has nothing left to rotate.
    lodInfo = {};
    manager->RemoveInstance(*this);
}

void AnimInstancingItem::SetUpTransformAndRenderData(GameObject& object)
{
    thisGoTran = &object.transform();
    originPosition = thisGoTran->localPosition();
    oriRotation = thisGoTran->localRotation();
    animation = object.InChildren<ClipPlayer>();

    std::vector<Ref<Renderer>> renderers;
    object.Collect(renderers);
    lodInfo = {};
    for (const auto& renderer : renderers) {
        // Skinned entries come first and share the object's transform; mesh entries follow with
        // their own. With 2 skinned and 3 mesh renderers, skinnedCount is 2 and entries 2 to 4 are
        // meshes.
        if (renderer.As<SkinnedMeshRenderer>()) lodInfo.entries.push_back({renderer, thisGoTran, nullptr});
    }
    lodInfo.skinnedCount = lodInfo.entries.size();
    for (const auto& renderer : renderers) {
        if (renderer.As<MeshRenderer>()) lodInfo.entries.push_back({renderer, &renderer->transform(), nullptr});
    }
}

// Hides the object's own renderers once it is instanced. The entries stay, as Turn still needs
// their transforms.
void AnimInstancingItem::FinishInit()
{
    for (const RenderEntry& entry : lodInfo.entries) {
        if (entry.renderer) entry.renderer->SetEnabled(false);
    }
}

void AnimInstancingItem::InitSceneData()
{
    if (!curSceneData) return;
    const auto within = [](float reach) { return Random::Range(-reach, reach); };
    const auto withinBox = [&](Vector3 reach) { return Vector3{within(reach.x), within(reach.y), within(reach.z)}; };
    // Randomizes the item's own copy, so the scene data stays as configured. A posFrequency of 4
    // with a posFreRandom of 1 ends between 3 and 5 seconds per cycle.
    FloatingControlData& data = floatingCtrData = curSceneData->floatControlData;
    data.positionOffset += withinBox(data.posBeginRandom);
    data.posFrequency += within(data.posFreRandom);
    data.rotationOffset += withinBox(data.rotBeginRandom);
    data.rotFrequency += within(data.rotFreRandom);
    posTick = Random::Range(0.0f, FullCycle);
    rotateTick = Random::Range(0.0f, FullCycle);
}

void AnimInstancingItem::ResetTransform()
{
    if (!thisGoTran) return;
    thisGoTran->SetLocalPosition(originPosition);
    thisGoTran->SetLocalRotation(oriRotation);
}

void AnimInstancingItem::UpdateAnimation(float deltaTime, WindLevel windLevel)
{
    if (!isVisible || !thisGoTran) return;
    if (curSceneData) {
        // Catches a speed that changed with the scene data, as after RefreshRenderState.
        if (preAnimationSpeed != curSceneData->playSpeed) ApplyLegacySpeed();
        Turn(deltaTime, windLevel);
        Float(deltaTime);
    }
    if (GetAnimationCount() > 0 && !IsPause()) AdvanceClip(deltaTime);
}

void AnimInstancingItem::Turn(float deltaTime, WindLevel windLevel)
{
    const auto [type, speed] = curSceneData->rotateControlData;
    if (type == ROTATE_TYPE::ROTATE_BY_WIND && !lodInfo.entries.empty()) {
        const Vector3 wind = Weather::WeatherContext::windDir, against{-wind.x, 0, -wind.z};
        // Wind (3, 2, 4) gives the direction (-0.6, 0, -0.8). Nearly calm air skips the division
        // by a length close to 0.
        thisGoTran->SetForward(against.Length() > 1e-5f ? against / against.Length() : Vector3());
    }
    // This test needs the three axis values to be consecutive in the enum.
    if (type < ROTATE_TYPE::X_AXIS || type > ROTATE_TYPE::Z_AXIS) return;

    const float strength = Weather::WeatherContext::windStrength;
    // In weak wind the extra turn grows with the square of the strength: speed 10 at strength 0.5
    // gives 12.5 a second, and 20 in stronger wind.
    const float gain = windLevel == WindLevel::NoWind || windLevel == WindLevel::Wind1 ? strength : 2;
    const Vector3 axis = type == ROTATE_TYPE::X_AXIS   ? Vector3::Right
                         : type == ROTATE_TYPE::Y_AXIS ? Vector3::Up
                                                       : Vector3::Forward;
    const auto& entries = lodInfo.entries;
    for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
        // Skinned entries share one transform, which would otherwise turn once for each of them.
        const bool isFirst =
            std::ranges::find(entries.begin(), entry, entry->worldTransform, &RenderEntry::worldTransform) == entry;
        if (isFirst && entry->worldTransform) entry->worldTransform->Rotate(axis, (speed + speed * strength * gain) * deltaTime);
    }
}

/// Advances the phase and returns the offset there.
static Vector3 Swing(float& phase, Vector3 amplitude, float cycleSeconds, float deltaTime)
{
    // A full cycle takes cycleSeconds: with 4, one second adds a quarter turn.
    phase += FullCycle * deltaTime / cycleSeconds;
    // A cycle of 0 seconds makes the phase infinite or NaN, and no later step would bring it back,
    // so a new one is drawn.
    if (!std::isfinite(phase)) phase = Random::Range(0.0f, FullCycle);
    return {amplitude.x * std::cos(phase), amplitude.y * std::sin(phase), amplitude.z * std::cos(phase)};
}

void AnimInstancingItem::Float(float deltaTime)
{
    const FloatingControlData& data = floatingCtrData;
    const bool both = data.floatType == FLOAT_TYPE::POSITION_ROTATION;
    if (both || data.floatType == FLOAT_TYPE::POSITION)
        thisGoTran->SetLocalPosition(originPosition + Swing(posTick, data.positionOffset, data.posFrequency, deltaTime));
    // With almost no amplitude this is skipped, as setting oriRotation would undo what Turn did to
    // the same transform.
    if ((both || data.floatType == FLOAT_TYPE::ROTATION) && data.rotationOffset.Length() >= 1e-5f) {
        const Vector3 angles = Swing(rotateTick, data.rotationOffset, data.rotFrequency, deltaTime);
        thisGoTran->SetLocalRotation(oriRotation * Quaternion::Euler(angles));
    }
}

static std::string_view IdleNameOf(WindLevel level)
{
    switch (level) {
        case WindLevel::NoWind: return "_idle01";
        case WindLevel::Wind1: return "_idle02";
        case WindLevel::Wind2: return "_idle03";
        default: return {};
    }
}

void AnimInstancingItem::OnWindLevelChanged(WindLevel level, bool force)
{
    if (!curSceneData) return;
    const std::string_view idleName = IdleNameOf(level);
    if (bake) {
        const auto isIdle = [&](int clip) {
            return !idleName.empty() && Clip(clip).animationName.find(idleName) != idleName.npos;
        };
        // Without a match the loop ends on the last clip: of 3 clips, 0 and 1 are tested and 2 is
        // taken untested. That also covers wind levels without an idle name.
        int clip = 0;
        while (clip < GetAnimationCount() - 1 && !isIdle(clip)) ++clip;
        CrossFade(clip, 0.5f);
    } else if (animation && idleName.empty()) {
        animation->Play();
    } else if (animation) {
        PlayLegacyIdle(idleName, force);
    }
}

void AnimInstancingItem::PlayLegacyIdle(std::string_view idleName, bool force)
{
    std::string chosen, last;
    char highestDigit = '0';
    for (ClipState& state : animation->states()) {
        state.enabled = state.name.find(idleName) != idleName.npos;
        if (state.enabled) {
            // A random start keeps objects with the same clip out of step.
            state.SetNormalizedTime(Random::Range(0.0f, 1.0f));
            if (force) state.weight = 1;
            chosen = state.name;
        }
        last = state.name;
        if (!last.empty() && last.back() > highestDigit && last.back() <= '9') highestDigit = last.back();
    }
    // No name ends in 1 to 9, so there are no numbered variants to choose from.
    if (highestDigit == '0') {
        animation->Play();
        return;
    }
    // When _idle03 is wanted and the states are flag_idle01 and flag_idle02, the last name gets
    // the highest digit and flag_idle02 plays.
    if (chosen.empty() && !last.empty()) chosen = last.substr(0, last.size() - 1) + highestDigit;
    animation->CrossFade(chosen, 1);
}

void AnimInstancingItem::ApplyLegacySpeed()
{
    if (!animation) return;
    // Callers must have checked curSceneData. Remembering the speed stops UpdateAnimation from
    // applying it again.
    preAnimationSpeed = curSceneData->playSpeed;
    for (ClipState& state : animation->states()) state.speed = preAnimationSpeed;
}

void AnimInstancingItem::UpdateVisible()
{
    if (!bake && animation && animation->enabled() != isVisible) animation->SetEnabled(isVisible);
}

void AnimInstancingItem::UpdateAnimationComponent(float deltaTime)
{
    if (!animation) return;
    // The time step is added as it is, whatever the state's speed.
    for (ClipState& state : animation->states()) state.time += deltaTime;
    animation->Sample();
}

void AnimInstancingItem::StopAnimationComponent()
{
    if (!animation) return;
    // Rewinding and sampling come before Stop, so the object is left in the opening pose.
    for (ClipState& state : animation->states()) state.time = 0;
    animation->Sample();
    animation->Stop();
}

}
