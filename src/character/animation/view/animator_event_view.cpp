/*
 * Receives the events of animation clips and passes them to the entity whose id it holds. Describe
 * ties event names to methods, and each method looks its owner up anew as the kind of entity it
 * needs. Most events are dropped when there is no such owner. Sounds are the exception: without an
 * entity they play at this object's own transform. SetEntityId has to come before events can reach
 * an entity, and OnDestroyView breaks the tie again.
 */
#include "character/animation/view/animator_event_view.h"

#include "app/app_facade.h"
#include "audio/audio_manager.h"
#include "camera/camera_manager.h"
#include "character/model/model_view.h"
#include "core/text.h"
#include "entities/combat/combat_entity.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

using Audio::AudioManager;
using namespace Entites;

// Returns the fields to their initial values, so an event that still arrives no longer reaches the
// former entity.
void AnimatorEventView::OnDestroyView()
{
    modelView = nullptr;
    entityId = 0;
    enablePlayAudio = true;
}

template <class T>
Ref<T> AnimatorEventView::Owner() const
{
    // Looking up by id each time avoids holding on to an entity that has been removed. The result
    // is null without a manager, without the entity, or when it is of another kind.
    return AppFacade::entityManager ? AppFacade::entityManager->GetEntity(entityId).As<T>() : nullptr;
}

Ref<CombatEntity> AnimatorEventView::OwnerOutOfCombat() const
{
    const auto entity = Owner<CombatEntity>();
    // Missing and in combat both give null, so callers need a single test.
    return entity && !entity->InCombat() ? entity : nullptr;
}

// ---- Sound

void AnimatorEventView::PlayFootsteps(int right)
{
    // The branch for the interface is also reached when an entity exists but needs no footsteps.
    if (const auto entity = Owner<MovableEntity>(); entity && entity->NeedPlayFootstep())
        entity->PlayFootsteps(right);
    else if (modelView && modelView->receiveAnimEventInUI)
        modelView->eventPlayFootstepsInUI(right);
}

void AnimatorEventView::PlayJumpSound()
{
    if (const auto entity = Owner()) entity->PlayJump();
}

void AnimatorEventView::PlayFallSound()
{
    if (const auto entity = Owner()) entity->PlayFall();
}

void AnimatorEventView::PlayMountAudio(int audioId)
{
    if (const auto entity = Owner()) entity->PlayMountAudio(audioId);
}

/// The main player hears his own variant of a sound, unless he is in another shape.
static std::string SoundOf(const Ref<Entity>& entity, std::string_view audio)
{
    // A main player in his own shape turns "step" into "step_1P"; everyone else, and a view
    // without an entity, gets "step".
    const auto me = entity.As<EntityMainPlayer>();
    return std::string(audio) + (me && !me->deformed ? "_1P" : "");
}

// A change of shape makes no difference here, unlike in SoundOf: the main player keeps his own
// sound type.
static int SoundTypeOf(const Ref<Entity>& entity)
{
    return entity.As<EntityMainPlayer>() ? AudioManager::SE_TYPE_MAIN_PLAYER : AudioManager::SE_TYPE_NORMAL;
}

void AnimatorEventView::PlayAudio(std::string_view audio)
{
    if (!enablePlayAudio) return;
    const auto entity = Owner();
    // An entity is heard only while its model is present and visible. Without an entity there is
    // nothing to check, and the sound plays.
    if (entity && !(entity->modelView && entity->modelView->IsVisible(false))) return;
    const Vector3 position = (entity ? *entity->positionAgent : transform()).position();
    AppFacade::audioManager->PlayAudioAt(SoundOf(entity, audio), position, 0, nullptr, SoundTypeOf(entity));
}

void AnimatorEventView::PlayAudioBind(std::string_view audio)
{
    if (!enablePlayAudio) return;
    const auto entity = Owner();
    // Visibility isn't asked here, unlike in PlayAudio, so a hidden entity still gets its bound
    // sound.
    Transform* const followed = entity ? entity->positionAgent.Get() : &transform();
    AppFacade::audioManager->PlayAudioBind(SoundOf(entity, audio), followed, 0, nullptr, SoundTypeOf(entity));
}

// ---- Camera

void AnimatorEventView::CameraShake(std::string_view anim)
{
    // Other entities play the same clips, and their events must not shake this player's camera.
    if (Owner<EntityMainPlayer>()) GlobalCameraShake(anim);
}

void AnimatorEventView::GlobalCameraShake(std::string_view anim)
{
    AppFacade::cameraManager->PlayCameraShake(anim, 1, 1);
}

// ---- Weapons and skills

void AnimatorEventView::WithdrawWeapon(int weaponId)
{
    const auto entity = OwnerOutOfCombat();
    if (!entity) return;
    entity->ChangeWeaponState(weaponId, false);
    entity->HideWeaponVisibleByMask(weaponId);
}

void AnimatorEventView::ChangeWeaponNode(std::string_view idAndNode)
{
    const auto entity = OwnerOutOfCombat();
    const std::vector<std::string> parts = Split(idAndNode, '@');
    // Text that doesn't split into exactly two parts, such as "1@back@left", yields no id, and
    // nothing is changed.
    const std::optional<int> id = parts.size() == 2 ? ParseInt(parts[0]) : std::nullopt;
    if (!entity || !id) return;
    // Ids up to 999 mean one weapon. Above that the thousands give the first weapon and the rest
    // the second: 3012 moves 3 * 100 = 300 and then 12 to the same node.
    const bool namesTwo = *id > 999;
    if (namesTwo) entity->ChangeWeaponNode(*id / 1000 * 100, parts[1]);
    entity->ChangeWeaponNode(namesTwo ? *id % 1000 : *id, parts[1]);
}

void AnimatorEventView::OnSkillEnd()
{
    // Unlike the weapon events this one also counts in combat, so it asks for the plain owner.
    if (const auto entity = Owner<CombatEntity>()) entity->OnSkillAnimEnd();
}

// ---- The flying show

void AnimatorEventView::FlyShowModelVisible(int visible)
{
    // Only 1 shows the model; every other number hides it. The wings follow the same rule.
    if (const auto me = Owner<EntityMainPlayer>()) me->actionFlyShowModelVisible(visible == 1);
}

void AnimatorEventView::FlyShowWingVisible(int visible)
{
    if (const auto me = Owner<EntityMainPlayer>()) me->actionFlyShowWingVisible(visible == 1);
}

void AnimatorEventView::FlyShowWhaleEffect(int effectId)
{
    const auto me = Owner<EntityMainPlayer>();
    // The main player supplies the name of the camera clip, and without one the effect isn't
    // started.
    const std::string cameraClip = me ? me->getFlyShowWhaleClipName() : "";
    if (!cameraClip.empty()) AppFacade::cameraManager->FlyShowWhaleEffect(cameraClip, effectId);
}

void AnimatorEventView::Describe(TypeBuilder<AnimatorEventView>& t)
{
    // Clips find their receivers by these strings. A method can be renamed in the code, but its
    // string has to stay as the clips have it.
    t.Name("Draxen.Game.AnimatorEventView").Base<DZBehaviour>();
    t.Method<Access::None>("PlayFootsteps", &AnimatorEventView::PlayFootsteps);
    t.Method<Access::None>("PlayJumpSound", &AnimatorEventView::PlayJumpSound);
    t.Method<Access::None>("PlayFallSound", &AnimatorEventView::PlayFallSound);
    t.Method<Access::None>("PlayMountAudio", &AnimatorEventView::PlayMountAudio);
    t.Method<Access::None>("PlayAudio", &AnimatorEventView::PlayAudio);
    t.Method<Access::None>("PlayAudioBind", &AnimatorEventView::PlayAudioBind);
    t.Method<Access::None>("CameraShake", &AnimatorEventView::CameraShake);
    t.Method<Access::None>("GlobalCameraShake", &AnimatorEventView::GlobalCameraShake);
    t.Method<Access::None>("WithdrawWeapon", &AnimatorEventView::WithdrawWeapon);
    t.Method<Access::None>("ChangeWeaponNode", &AnimatorEventView::ChangeWeaponNode);
    t.Method<Access::None>("OnSkillEnd", &AnimatorEventView::OnSkillEnd);
    t.Method<Access::None>("FlyShowModelVisible", &AnimatorEventView::FlyShowModelVisible);
    t.Method<Access::None>("FlyShowWingVisible", &AnimatorEventView::FlyShowWingVisible);
    t.Method<Access::None>("FlyShowWhaleEffect", &AnimatorEventView::FlyShowWhaleEffect);
    // These three do nothing, yet are listed so that clips carrying their events find a receiver.
    t.Method<Access::None>("PlayThrowFishRod", &AnimatorEventView::PlayThrowFishRod);
    t.Method<Access::None>("OnJumpBegin", &AnimatorEventView::OnJumpBegin);
    t.Method<Access::None>("OnJumpEnd", &AnimatorEventView::OnJumpEnd);
}

static const Registered<AnimatorEventView> registered;

}
