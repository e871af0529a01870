/*
 * Controls the animators of wings and mounts and plays the sounds that go with them. The vehicle
 * calls translate a number into the kind of animator and pass the rest to the model view. Flight
 * and ride sounds each follow a small state of none, normal or boost: playing compares the wanted
 * state with the current one and replaces the sound only if they differ, and stopping returns to
 * none.
 */
#include "entities/combat/combat_entity.h"

#include "app/app_facade.h"
#include "audio/audio_manager.h"
#include "character/animation/controller/playable_controller.h"
#include "character/model/model_view.h"

namespace Draxen::Entites
{

using Audio::AudioManager;
using Game::ANIM_TYPE;

// 0 is the horse; any other number, negative ones included, means the wing.
static ANIM_TYPE AnimTypeOf(int vehicleType)
{
    return vehicleType == 0 ? ANIM_TYPE::HORSE : ANIM_TYPE::WING;
}

// ---- Animators

void CombatEntity::PlayVehicleAnim(std::string_view wingAnim)
{
    if (modelView) modelView->PlayVehicleAnim(wingAnim, ANIM_TYPE::WING);
}

void CombatEntity::LuaSetVehicleTrigger(int trigger, bool value, int vehicleType)
{
    if (modelView) modelView->SetVehicleAnimTrigger(trigger, value, AnimTypeOf(vehicleType));
}

void CombatEntity::LuaSetVehicleFloat(int nameHash, float value, int vehicleType)
{
    if (modelView) modelView->SetVehicleAnimFloat(nameHash, value, AnimTypeOf(vehicleType));
}

void CombatEntity::LuaSetVehicleInteger(int nameHash, int value, int vehicleType)
{
    if (modelView) modelView->SetVehicleAnimInteger(nameHash, value, AnimTypeOf(vehicleType));
}

void CombatEntity::LuaSetVehicleBool(int nameHash, bool value, int vehicleType)
{
    if (modelView) modelView->SetVehicleAnimBool(nameHash, value, AnimTypeOf(vehicleType));
}

void CombatEntity::LuaPlayVehcleAnim(std::string_view state, int vehicleType)
{
    if (modelView) modelView->PlayVehicleAnim(state, AnimTypeOf(vehicleType));
}

bool CombatEntity::CheckVehicleAnimControllerReady(int vehicleType) const
{
    return modelView && modelView->GetVehicleController(AnimTypeOf(vehicleType));
}

bool CombatEntity::LuaPlayVehicleOuterAnim(std::string_view path, std::string_view clip, int vehicleType, bool quitLoop,
                                           bool forceLoop, float fadeInTime)
{
    // A true answer also proves that modelView is set, so the next line can use it unchecked.
    if (!CheckVehicleAnimControllerReady(vehicleType)) return false;
    const auto controller = modelView->GetVehicleController(AnimTypeOf(vehicleType));
    controller->PlayOuterClip(path, clip, quitLoop, forceLoop, fadeInTime);
    return true;
}

void CombatEntity::LuaStopVehicleOuterAnim(int vehicleType)
{
    if (CheckVehicleAnimControllerReady(vehicleType)) modelView->GetVehicleController(AnimTypeOf(vehicleType))->StopOuterClip();
}

// ---- Sounds

// The ids count only while their state isn't `None`: a sound may have the id 0.

static void StopSound(int soundId)
{
    if (soundId != AudioManager::INVALID_AUDIO_ID) AppFacade::audioManager->StopAudio(soundId);
}

void CombatEntity::PlayFlySound()
{
    const auto wanted = isFlyBoost ? FlyRideSoundSt::Boost : FlyRideSoundSt::Normal;
    // Makes repeated calls harmless: the sound starts over only when boosting begins or ends.
    if (flySoundState == wanted) return;
    StopFlySound();
    flySoundState = wanted;
    // StopFlySound leaves the old numbers in place. Without this reset, an empty sound name would
    // keep the former id and the next stop would go to a sound that isn't ours any more.
    flySoundId = flySnapshotId = AudioManager::INVALID_AUDIO_ID;
    if (const std::string& sound = isFlyBoost ? boostFlySound : flySound; !sound.empty()) flySoundId = PlayAudioBind(sound);
    if (isFlyBoost && !boostFlySnapshot.empty()) flySnapshotId = PlayAudioBind(boostFlySnapshot);
}

void CombatEntity::StopFlySound()
{
    // Leaves the state first and acts only if there was one, so a second stop in a row does
    // nothing.
    if (std::exchange(flySoundState, FlyRideSoundSt::None) == FlyRideSoundSt::None) return;
    StopSound(flySoundId);
    StopSound(flySnapshotId);
}

void CombatEntity::PlayRideSound()
{
    const auto wanted = isRideBoost ? FlyRideSoundSt::Boost : FlyRideSoundSt::Normal;
    if (rideSoundState == wanted) return;
    StopRideSound();
    // Set even if no sound is configured, so later calls return early instead of trying again.
    rideSoundState = wanted;
    rideSoundId = AudioManager::INVALID_AUDIO_ID;
    if (const std::string& sound = isRideBoost ? boostRideSound : rideSound; !sound.empty()) rideSoundId = PlayAudioBind(sound);
}

void CombatEntity::StopRideSound()
{
    if (std::exchange(rideSoundState, FlyRideSoundSt::None) != FlyRideSoundSt::None) StopSound(rideSoundId);
}

void CombatEntity::PlayMountAudio(int audioId)
{
    if (!audioIndexDict.contains(audioId) || !modelView || modelView->mountAssetName.empty()) return;
    if (const auto mount = prefabAnimAudioDict.find(modelView->mountAssetName); mount != prefabAnimAudioDict.end()) {
        const auto replacement = mount->second.find(audioId);
        // The mount's own sound replaces the general one only if it is known itself. If 12 is
        // mapped to 40 and 40 has no entry, 12 is played. Either way the id has an entry, so the
        // lookup below can't throw.
        if (replacement != mount->second.end() && audioIndexDict.contains(replacement->second)) audioId = replacement->second;
    }
    PlayAudioBind(audioIndexDict.at(audioId));
}

}
