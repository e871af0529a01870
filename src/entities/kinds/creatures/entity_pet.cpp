/*
 * Gives a pet its place at once, but its model only when it is asked for.
 * CustomizedLoadResources() makes the model's views on the first call and then changes the model.
 * inBoost links speed and animation: SetMoveSpeed() sets it, and OnAnimatorLoaded() hands it to a
 * new animator.
 */
#include "entities/kinds/creatures/entity_pet.h"

#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "entities/managers/entity_utility.h"
#include "entities/records/view_info_entity.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityPet::PreInitialize()
{
    const Vector4 place = clientWorldData.GetPositionAndRot();
    // Both positions start from the same vector, so there is no gap for the pet to close.
    serverPos = place;
    SetAgentPositionAndRotation(place);
    CreateHeadNode();
}

void EntityPet::CustomizedLoadResources()
{
    if (isTornDown()) return;
    if (!modelView) CustomizedInitializeComponents();
    ChangeModel(viewInfo.Get());
}

void EntityPet::CustomizedInitializeComponents()
{
    // The views have to exist before the set-up below uses modelView and shaderView().
    Utility::EntityUtility::CreateModelRelatedViews(this, true);
    InitModelRelatedViews();
    ListenToSkeleton();
    modelView->SetupLod(LODType::Npc);
    shaderView()->SetProbeActive(true, true);
    shaderView()->SetReciveShadowActive(false);
}

void EntityPet::UpdateEntityDeadState(bool state, float delay, float duration)
{
    CombatEntity::UpdateEntityDeadState(state, delay, duration);
    if (state) StartDissolve(delay, duration);
}

void EntityPet::SetMoveSpeed(float speed)
{
    MovableEntity::SetMoveSpeed(speed);
    // The limit itself counts: at 7 the pet boosts, at 6.9 it doesn't, and the trigger is then
    // taken back.
    inBoost = speed >= BOOST_RUN_SPEED;
    SetAnimatorTrigger(Game::AnimatorView::BOOST_HASH, inBoost);
}

void EntityPet::OnAnimatorLoaded()
{
    if (isInNaving) SetAnimatorTrigger(Game::AnimatorView::BOOST_HASH, inBoost);  // it may run since before it had this body
    CombatEntity::OnAnimatorLoaded();
}

void EntityPet::Describe(TypeBuilder<EntityPet>& t)
{
    // Creature has no description of its own, so CombatEntity is named as the base and Creature's
    // methods are listed here.
    t.Name("Draxen.Entites.EntityPet").Base<CombatEntity>();
    t.Constructor<GameObject*>();
    t.Method("ChangeAnimationClip", &EntityPet::ChangeAnimationClip);
    t.Method("CheckSwimOnFollowStart", &EntityPet::CheckSwimOnFollowStart);
    t.Method("CustomizedLoadResources", &EntityPet::CustomizedLoadResources);
    t.Method("CustomizedUnloadResources", &EntityPet::CustomizedUnloadResources);
    t.Method("LoadDefaultResources", &EntityPet::LoadDefaultResources);
    t.Method("NpcFollow", &EntityPet::NpcFollow);
    t.Method("OnDestroyEntity", &EntityPet::OnDestroyEntity);
    t.Method("PreInitialize", &EntityPet::PreInitialize);
    t.Method("SetFly", &EntityPet::SetFly);
    t.Method("SetMoveSpeed", &EntityPet::SetMoveSpeed);
    t.Method("StopNpcFollow", &EntityPet::StopNpcFollow);
    t.Method("UpdateEntityDeadState", &EntityPet::UpdateEntityDeadState);
}

static const Registered<EntityPet> registered;

}
