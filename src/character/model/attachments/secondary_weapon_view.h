#pragma once

#include "app/base_manager.h"
#include "character/animation/names.h"
#include "character/model/attachments/follower.h"
#include "entities/names.h"
#include "host/animation/playable.h"

namespace Draxen::Game
{

/// Lets a weapon float beside its owner and trail him, or sit on one of his bones. It may have a controller of its own.
class SecondaryWeaponView : public DZ::Core::DZBehaviour
{
public:
    struct FollwArgs : Follower {
        Vector3 originOffset, attachOffset;  // from the owner, and from his bone while attached
        bool isInAttachStatus = false;

        Vector3 GetOffset() const { return isInAttachStatus ? attachOffset : originOffset; }
    };

    SecondaryWeaponView();
    ~SecondaryWeaponView() override;

    void Init(Entites::Entity* entity, int id, Vector3 offset, std::string_view controllerPath, bool withBody, bool canAttach,
              std::string_view attachBone);
    void Clear();  // forgets the owner and ends the controller
    void SetInAttachStatus(bool attach);
    void RestorePosition(Vector3 position) { restoreOffset = position; }  // where it appears from now on
    void onChangeActive(int id, bool isActive);

    /// Lets any node trail an entity. All callers share one state.
    static void UpdatePosition(Entites::MovableEntity* entity, Transform* node);

    static void Describe(TypeBuilder<SecondaryWeaponView>& t);

    FollwArgs followArgs;

protected:
    void Update() override;
    void OnDestroy() override;

private:
    Ref<Entites::MovableEntity> owner() const;
    void InitFollowArgs(Entites::MovableEntity& entity);
    void OnWeaponActive();
    void LoadAnimController();
    void OnControllerLoaded(Ref<Object> asset);
    void RegisterController();

    Ref<Entites::MovableEntity> wearer;
    int weaponId = -1;
    std::string attachHp;
    Vector3 restoreOffset;
    bool active = false;
    bool isOnBone = false;
    Ref<Transform> freeParent;  // while it is on a bone

    Ref<Animator> anim;
    std::string animatorPath;
    Held<DZ::Animations::PlayableController> playableController;
    PlayableGraph playableGraph;
    int64_t loadTaskId = 0;  // while the controller's data is on its way
    bool fullAnim = false;
};

}
