/*
 * Sets up the model of a character and chooses its animations. The views are created first, then
 * InitModel() prepares them, and LoadDefaultResources() asks for the model;
 * OnModelSkeletonLoaded() finishes the work once the skeleton is there. StartMoveAnim() picks
 * walking or running from the walk type, combat and speed, and OnChangeSpeed() comes back to it
 * when a walker on foot changes speed. Death and revival start and stop the dissolves kept in
 * Creature.
 */
#include "entities/kinds/creatures/entity_sprite.h"

#include "app/app_facade.h"
#include "character/animation/ik/ilookat_view.h"
#include "character/animation/lookat_manager.h"
#include "character/animation/view/animator_view.h"
#include "character/appearance/character_util.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "entities/managers/entity_utility.h"
#include "entities/records/view_info_entity.h"
#include "host/animation/animator.h"
#include "host/object/describe.h"
#include "host/physics/primitive_colliders.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

using Game::AnimatorView;
using Utility::EntityUtility;

// ---- The model

void EntitySprite::CreateViewComponents()
{
    CreateDefaultMovableComponents();
    EntityUtility::CreateModelRelatedViews(this, modelUsesLowShadow);
}

void EntitySprite::InitializeViewComponents()
{
    InitDefaultMovableComponents();
    InitModel();
}

void EntitySprite::LoadDefaultResources()
{
    ChangeModel(viewInfo.Get());
}

void EntitySprite::InitModel()
{
    InitModelRelatedViews();
    ListenToSkeleton();
    // An entity without a body needs the views, but no detail levels or shader settings.
    if (IsEmptyEntity()) return;

    const LODType localLod = useHDLod ? LODType::HDLod : LODType::NoLod;
    // Only local entities heed useHDLod here; others get the Npc levels whatever it says.
    modelView->SetupLod(isLocalEntity ? localLod : LODType::Npc);
    const auto view = shaderView();
    if (HasUltraHair()) view->SetHairUltraMode();
    view->SetProbeActive(true, true);
    view->SetReciveShadowActive(false);
    view->SetEntityTransform(positionAgent.Get());
}

bool EntitySprite::IsEmptyEntity() const
{
    return viewInfo && EntityUtility::IsEmptyModelId(viewInfo->modelId);
}

bool EntitySprite::HasUltraHair() const
{
    return Game::ShaderView::npcHairUltraModeEnabled && useHDLod && !IsEmptyEntity();
}

bool EntitySprite::CheckCanLookAt() const
{
    // Needs viewInfo to be set, while IsEmptyEntity() also answers without it.
    return Game::CharacterUtil::GetPhsyicMapID(EntityUtility::GetModelId(*viewInfo, false)) > 0;
}

void EntitySprite::OnModelSkeletonLoaded()
{
    // Bosses and followers animate on every frame, even out of sight. The flags are read here, so
    // they have to be set before the skeleton loads.
    if (const auto view = animatorView(); view && (isBoss || isFollowNpc)) {
        view->SetAnimatorSkipFrameMode(SkipFrameMode::NotSkip);
        view->SetAnimatorCullMode(AnimatorCulling::NeverCull);
    }
    OnAnimatorLoaded();
    if (CheckCanLookAt()) {
        if (const auto lookAt = AppFacade::lookatManager->CreateLookatView(modelView.Get())) {
            // The look-at starts without a camera and turned off, until someone asks for it.
            lookAt->SetLookAtCamera(nullptr);
            lookAt->DisableLookat(0);
        }
    }
    OnSkeletonLoaded();
}

void EntitySprite::OnDestroyEntity()
{
    Creature::OnDestroyEntity();
    actionEnterSpecialIdle = nullptr;
    actionExitSpecialIdle = nullptr;
}

// ---- Animation

void EntitySprite::OnNpcStatusChanged(bool npc)
{
    // StartMoveAnim() touches this flag only for walk types 1 and 2, so a walk set by NpcFollow()
    // could otherwise stay.
    if (!npc) SetAnimatorBool(AnimatorView::NPC_WALK_HASH, false);
    isNpc = npc;
}

void EntitySprite::StartMoveAnim()
{
    const auto view = animatorView();
    if (!view) return;
    if (isInRide()) {
        // Riding ends here either way: without horseAnim no walk or run may play instead.
        if (modelView->horseAnim) StartRideMove();
        return;
    }
    if (isFly()) {
        view->SetAnimSpeed(1);
        return StartFlyMove(Vector3::Zero);
    }

    const auto startMove = [&](float clipSpeed) {
        // The rate makes the feet fit the ground: speed 3 with a clip made for 4 at scale 0.5
        // gives 3 / 2 = 1.5. A scale or clip speed of 0 would divide by zero, so it gives 1.
        const float scaled = clipSpeed * modelScale;
        view->StartMove(scaled != 0 ? moveSpeed / scaled : 1);
    };
    const float runSpeed = InCombat() ? combatRunAnimSpeed : normalRunAnimSpeed;
    // Types that don't walk always run, at rate 1 if the animation speed is to be kept.
    if (!MayWalk()) return NeedKeepAnimSpeed() ? view->StartMove(1) : startMove(runSpeed);

    // The walk type has to match the present state, and the limit itself still walks. With type 1
    // and a limit of 4, speed 4 walks and 4.1 runs in peace; in combat type 1 runs at any speed.
    const bool walk = walkStateType == (InCombat() ? WALKS_IN_COMBAT : WALKS_IN_PEACE) && moveSpeed <= walkSpeedLimit;
    const float walkSpeed = InCombat() ? combatWalkAnimSpeed : normalWalkAnimSpeed;
    startMove(walk ? walkSpeed : runSpeed);
    SetAnimatorBool(AnimatorView::NPC_WALK_HASH, walk);
}

void EntitySprite::OnChangeSpeed()
{
    const auto view = animatorView();
    if (MayWalk() && view && view->isRunning && !isInRide() && !isFly() && !isSwimming())
        StartMoveAnim();  // it may have to walk now, or to run
    else
        Creature::OnChangeSpeed();
}

void EntitySprite::SetMaskMoveAnim(float moveAnimType)
{
    SetAnimatorBool(AnimatorView::ANIM_MOVE_HASH, true);
    SetAnimatorBool(AnimatorView::MASK_MOVING_HASH, true);
    // The value flips at 4: 3 gives 1, while 4 and above give 0.
    SetAnimatorFloat(AnimatorView::MASK_MOVE_HASH, moveAnimType >= 4 ? 0 : 1);
}

void EntitySprite::UpdateEntityDeadState(bool state, float delay, float duration)
{
    CombatEntity::UpdateEntityDeadState(state, delay, duration);
    // A revival also ends dissolves that still wait, or the revived body would vanish later.
    if (state)
        StartDissolve(delay, duration);
    else
        StopDissolve();
}

void EntitySprite::EnterState(float animLength)
{
    // The flag alone guards the call, so the callback has to be set before the flag.
    if (hasSpecialIdle) actionEnterSpecialIdle(animLength);
}

void EntitySprite::ExitState()
{
    if (hasSpecialIdle) actionExitSpecialIdle();
}

// ---- Colliders

void EntitySprite::SetColliderSize(float height, float radius)
{
    const auto capsule = positionAgent ? positionAgent->gameObject().GetComponent<CapsuleCollider>() : nullptr;
    if (!capsule) return;
    if (height > 0) capsule->SetHeight(height);
    if (radius > 0) capsule->SetRadius(radius);
}

Vector2 EntitySprite::GetColliderSize() const
{
    const auto capsule = positionAgent ? positionAgent->gameObject().GetComponent<CapsuleCollider>() : nullptr;
    // Zero stands for a missing capsule, and SetColliderSize() would ignore it when given back.
    return capsule ? Vector2{capsule->height(), capsule->radius()} : Vector2::Zero;
}

void EntitySprite::SetBoxColliderSize(Vector3 size)
{
    if (const auto box = positionAgent ? positionAgent->gameObject().GetComponent<BoxCollider>() : nullptr) box->SetSize(size);
}

void EntitySprite::Describe(TypeBuilder<EntitySprite>& t)
{
    // Creature isn't described, so its methods are listed here too.
    t.Name("Draxen.Entites.EntitySprite").Base<CombatEntity>();
    t.Constructor<GameObject*>();
    t.Method("ChangeAnimationClip", &EntitySprite::ChangeAnimationClip);
    t.Method("CheckSwimOnFollowStart", &EntitySprite::CheckSwimOnFollowStart);
    t.Method("GetColliderSize", &EntitySprite::GetColliderSize);
    t.Method("LoadDefaultResources", &EntitySprite::LoadDefaultResources);
    t.Method("NpcFollow", &EntitySprite::NpcFollow);
    t.Method("OnDestroyEntity", &EntitySprite::OnDestroyEntity);
    t.Method("OnNpcStatusChanged", &EntitySprite::OnNpcStatusChanged);
    t.Method("ResetSpecialIdle", &EntitySprite::ResetSpecialIdle);
    t.Method("SetBoxColliderSize", &EntitySprite::SetBoxColliderSize);
    t.Method("SetColliderSize", &EntitySprite::SetColliderSize);
    t.Method("SetMonsterType", &EntitySprite::SetMonsterType);
    t.Method("SetWalkOrRun", &EntitySprite::SetWalkOrRun);
    t.Method("SetWalkStateType", &EntitySprite::SetWalkStateType);
    t.Method("StartMoveAnim", &EntitySprite::StartMoveAnim);
    t.Method("StopNpcFollow", &EntitySprite::StopNpcFollow);
    t.Method("UpdateEntityDeadState", &EntitySprite::UpdateEntityDeadState);
    t.Field<Access::Write>("actionEnterSpecialIdle", &EntitySprite::actionEnterSpecialIdle);
    t.Field<Access::Write>("actionExitSpecialIdle", &EntitySprite::actionExitSpecialIdle);
    t.Field<Access::Write>("clientLocalEntity", &EntitySprite::clientLocalEntity);
    t.Field<Access::Write>("hasSpecialIdle", &EntitySprite::hasSpecialIdle);
    t.Field<Access::Write>("isLocalEntity", &EntitySprite::isLocalEntity);
    t.Field<Access::Write>("useHDLod", &EntitySprite::useHDLod);
    t.Field<Access::Write>("useLowShadow", &EntitySprite::modelUsesLowShadow);
    t.Field<Access::Write>("walkSpeedLimit", &EntitySprite::walkSpeedLimit);
}

static const Registered<EntitySprite> registered;

}
