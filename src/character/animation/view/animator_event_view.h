#pragma once

#include "app/base_manager.h"
#include "entities/names.h"

namespace Draxen::Game
{

/// Sits beside a model's animator and turns the events of its clips into actions of its entity. Clips name the receivers.
class AnimatorEventView : public DZ::Core::DZBehaviour
{
public:
    void SetEntityId(uint32_t id) { entityId = id; }
    void OnDestroyView();

    // ---- Sound
    void PlayFootsteps(int right);
    void PlayJumpSound();
    void PlayFallSound();
    void PlayMountAudio(int audioId);
    void PlayAudio(std::string_view audio);
    void PlayAudioBind(std::string_view audio);  // the sound follows the entity

    // ---- Camera
    void CameraShake(std::string_view anim);  // only for the main player
    void GlobalCameraShake(std::string_view anim);

    // ---- Weapons, out of combat only, and skills
    void WithdrawWeapon(int weaponId);
    void ChangeWeaponNode(std::string_view idAndNode);  // "1@back"; the id 2001 means weapons 200 and 1
    void OnSkillEnd();

    // ---- The main player's flying show
    void FlyShowModelVisible(int visible);
    void FlyShowWingVisible(int visible);
    void FlyShowWhaleEffect(int effectId);

    // Clips carry these, and nothing follows from them.
    void PlayThrowFishRod() {}
    void OnJumpBegin() {}
    void OnJumpEnd() {}

    static void Describe(TypeBuilder<AnimatorEventView>& t);

    uint32_t entityId = 0;
    Ref<ModelView> modelView;  // hears the footsteps of a model in the interface
    bool enablePlayAudio = true;

private:
    template <class T = Entites::Entity>
    Ref<T> Owner() const;
    Ref<Entites::CombatEntity> OwnerOutOfCombat() const;
};

}
