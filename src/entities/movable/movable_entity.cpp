/*
 * Ties a moving entity to its motor, to the skeleton of its model and to the hooks that scripts
 * set on it. The motor is created first and initialised second, and CommonUpdate then advances it
 * ahead of the shake, vehicle and navigation steps. The skeleton's event leads through
 * OnModelSkeletonLoaded to OnAnimatorLoaded, which applies the entity's current settings to the
 * new body. Destruction ends by emptying the hooks, the motor's included.
 */
#include "entities/movable/movable_entity.h"

#include "app/app_facade.h"
#include "app/const/entities.h"
#include "camera/camera_manager.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/putil.h"
#include "entities/kinds/creatures/entity_vehicle.h"
#include "entities/managers/entity_manager.h"
#include "entities/movable/space_navigation.h"
#include "host/animation/animator.h"
#include "host/render/camera.h"
#include "movement/motor/player_motor_view.h"

namespace Draxen::Entites
{

MovableEntity::MovableEntity(GameObject* go) : Entity(go) {}

MovableEntity::~MovableEntity() = default;

// ---- Life

void MovableEntity::CreateDefaultMovableComponents()
{
    if (isMainPlayer())
        SetMotorView(Make<Game::PlayerMotorView>().Get());
    else
        SetMotorView(Make<Game::MotorView>().Get());
}

void MovableEntity::InitDefaultMovableComponents()
{
    // There is no check for a missing motor here, so CreateDefaultMovableComponents or
    // SetMotorView must have run before.
    motorView()->Init(this);
    ChangeState(ENTITY_STATE::INIT);
}

Ref<Game::MotorView> MovableEntity::motorView() const
{
    return motorView_;
}

void MovableEntity::SetMotorView(Game::MotorView* view)
{
    motorView_ = view;
}

void MovableEntity::OnAnimatorLoaded()
{
    if (const auto view = animatorView()) {
        if (!isMainPlayer()) view->SetAnimatorCullMode(AnimatorCulling::CullUpdateTransforms);
        // The body may have been loaded in the middle of a walk, and its new animator has to be
        // told of the movement that is already going on.
        if (isInNaving) StartMoveAnim();
    }
    // The heights for the seat or for swimming are applied again to the new body. The shared horse
    // is asked first, so a rider never gets the swimming offset on top.
    if (onMultiplayerHorse) {
        SetMultiplayerHorseToplogo(true, seatHeadHeight);
        SetMultiplayerHorseFootBottom(true, seatFootHeight);
    } else if (isSwimming()) {
        AddHeadNodeY(-swimOffset);
    }
    Entity::OnAnimatorLoaded();
}

/// Only the main player floats on in another body, and only players keep the height of a body's head node.
void MovableEntity::OnBodyUnloaded()
{
    if (!isMainPlayer()) Mark(Mode::Float, false);
    if (!isPlayer() && SkeletonHeadNode()) backupToplogoY = 0;
}

void MovableEntity::ListenToSkeleton()
{
    modelView->eventSkeletonLoaded.Add(this, &MovableEntity::OnSkeletonEvent);
}

void MovableEntity::OnSkeletonEvent()
{
    const Held<MovableEntity> self = this;  // scripts may destroy it from their callback
    if (SkeletonRoot()) OnModelSkeletonLoaded();
}

void MovableEntity::OnModelSkeletonLoaded()
{
    OnAnimatorLoaded();
    OnSkeletonLoaded();
}

Ref<Transform> MovableEntity::SkeletonRoot() const
{
    const auto skeleton = skeletonView();
    return skeleton ? skeleton->skeletonRoot : nullptr;
}

void MovableEntity::CommonUpdate()
{
    // The motor and the space navigation call the scripts, which may destroy the entity.
    if (isTornDown()) return;
    if (const auto motor = motorView()) motor->CommonUpdate();
    // Asked again because the motor's update may just have torn the entity down, and the steps
    // below would then work on what is gone.
    if (isTornDown()) return;
    UpdateDamageShake();
    UpdateKnockFlyEuler();
    UpdateAttachActor();
    CheckStaticVehicleAction();
    UpdateStaticVehiclePos();
    OnUpdateSpaceNav();
    UpdateAsyncSearching();
}

void MovableEntity::OnDestroyEntity()
{
    Entity::OnDestroyEntity();
    // The hooks go last, so they are still set while the base class tears the entity down.
    ClearHooks();
}

/// A script's closure holds the entity, so these would keep both alive for good.
void MovableEntity::ClearHooks()
{
    actionChangeFlyMode = actionChangeRideMode = eventVehicleTaskFinished = nullptr;
    actionSpaceNaviFailed = nullptr;
    actionSecondWeaponChanged = nullptr;
    canSpaceNavMove = nullptr;
    getFootStepInfo = nullptr;
    getWeaponFollowArgs = nullptr;
    getRideToplogoOffset = getRideFootBottomOffset = nullptr;
    if (const auto motor = motorView()) motor->ClearHooks();
}

// ---- Speed

void MovableEntity::SetMoveSpeed(float speed)
{
    const auto motor = motorView();
    // Without a motor the call has no effect at all: moveSpeed keeps its old value too, so the two
    // can't differ through this method.
    if (!motor) return;
    moveSpeed = speed;
    motor->SetSpeed(speed);
    // Called after both values are set, so that whatever reacts to the change finds the new speed.
    OnChangeSpeed();
}

void MovableEntity::SetRunAnimSpeed(float normalSpeed, float combatSpeed, float normalWalk, float combatWalk, float scale)
{
    normalRunAnimSpeed = normalSpeed;
    combatRunAnimSpeed = combatSpeed;
    normalWalkAnimSpeed = normalWalk;
    combatWalkAnimSpeed = combatWalk;
    modelScale = scale;
}

// ---- What others ask

Ref<EntityVehicle> MovableEntity::GetVehicleEntity() const
{
    // An id of 0 means that there is no vehicle and spares the lookup.
    return vehicleEntityId ? AppFacade::entityManager->GetEntity(vehicleEntityId).As<EntityVehicle>() : nullptr;
}

bool MovableEntity::InVisualField() const
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    const auto isSeen = [&](const Ref<Transform>& node) {
        return node && Utility::PUtil::InVisualField(node->position(), camera.Get());
    };
    // One of the two points is enough, so an entity whose position is out of view still counts
    // while its head is seen. A missing node counts as unseen; without a skeleton the position
    // alone decides.
    return isSeen(positionAgent) || isSeen(SkeletonHeadNode());
}

Vector3 MovableEntity::GetHitBonePos() const
{
    const auto skeleton = skeletonView();
    // The answer falls back in steps: the hit bone if the skeleton gives one, then the entity's
    // position, then the origin. A caller can't tell the last from a real position at zero.
    if (const Ref<Transform> bone = skeleton ? skeleton->GetNearestHitPosition() : nullptr) return bone->position();
    return positionAgent ? positionAgent->position() : Vector3::Zero;
}

bool MovableEntity::IsFlyRunDoingType() const
{
    return clientWorldData.doing_type == GameConst::DOING_FLY;
}

}
