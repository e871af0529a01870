/*
 * Lets scripts equip an object with triggers and colliders, send it to a position and play actions
 * on it. NaviToPosition prepares the agent, sets the speed and asks the motor view for a path.
 * OnNaviStateChanged keeps whether a trip is under way and tells the scripts through one of two
 * callbacks how it ended. Colliders and triggers hang on the position agent, so they don't depend
 * on a model.
 */
#include "entities/kinds/entity_mini_game_object.h"

#include "app/const/entities.h"
#include "character/animation/view/animator_view.h"
#include "core/engine/game_object_ex.h"
#include "entities/records/view_info_entity.h"
#include "host/object/describe.h"
#include "host/physics/primitive_colliders.h"
#include "host/scene/game_object.h"
#include "movement/motor/motor_view.h"

namespace Draxen::Entites
{

void EntityMiniGameObject::InitializeViewComponents()
{
    InitModelRelatedViews();
    InitDefaultMovableComponents();
    ListenToSkeleton();
}

void EntityMiniGameObject::OnDestroyEntity()
{
    MovableEntity::OnDestroyEntity();
    // Cleared after the base teardown, so that the callbacks are still there if it ends a trip.
    actionNaviFailed = actionNaviStopped = nullptr;
}

void EntityMiniGameObject::UpdateModelScale(Vector3 scale)
{
    if (viewInfo->modelId != 0) return MovableEntity::UpdateModelScale(scale);
    SetAgentLocalScale(scale);
}

void EntityMiniGameObject::CreateTriggerCollider(Vector3 size)
{
    CreateBoxTrigger(GameConst::TRIGGER_MINIGAME_OBJECTS, positionAgent.Get(), size, 0);
}

void EntityMiniGameObject::ModifyTriggerSize(Vector3 size)
{
    // The trigger is made anew, not resized. The old one has to go first, or the new one would be
    // destroyed with it.
    DestroyTriggers();
    CreateTriggerCollider(size);
}

void EntityMiniGameObject::CreateSphereCollider(float radius)
{
    // An existing collider is reused, so a second call changes the radius instead of adding
    // another sphere.
    GameObjectEx::GetOrAddComponent<SphereCollider>(positionAgent->gameObject())->SetRadius(radius);
}

void EntityMiniGameObject::CreateBoxCollider(Vector3 size)
{
    GameObjectEx::GetOrAddComponent<BoxCollider>(positionAgent->gameObject())->SetSize(size);
}

void EntityMiniGameObject::NaviToPosition(Vector3 pos, float speed)
{
    motorView()->InitNaviAgent();
    SetMoveSpeed(speed);
    // A refused request is reported as failed at once, within this call.
    if (!motorView()->NaviToPosition(pos, false, false)) actionNaviFailed();
}

void EntityMiniGameObject::StopNavi()
{
    motorView()->StopNavigation(true, true, true);
}

void EntityMiniGameObject::OnNaviStateChanged(bool inNaving)
{
    // The previous state tells the two endings apart: from true to false a trip has stopped, from
    // false to false it never got going. A change to true calls neither.
    const bool wasNaving = std::exchange(isInNaving, inNaving);
    if (!inNaving) (wasNaving ? actionNaviStopped : actionNaviFailed)();
}

void EntityMiniGameObject::SetMoveSpeed(float speed)
{
    MovableEntity::SetMoveSpeed(speed);
    // The trigger is decided afresh with each speed, also the one given to NaviToPosition. A speed
    // equal to BOOST_RUN_SPEED already counts as a boost.
    SetAnimatorTrigger(Game::AnimatorView::BOOST_HASH, speed >= BOOST_RUN_SPEED);
}

void EntityMiniGameObject::PlayOuterAction(std::string_view path, std::string_view actionName, bool quitLoop, bool forceLoop,
                                           float fadeInTime)
{
    // Without an animator view the request is dropped, not kept for later.
    if (const auto view = animatorView()) view->PlayOuterAction(path, actionName, quitLoop, forceLoop, fadeInTime, false);
}

void EntityMiniGameObject::StopOuterAction()
{
    if (const auto view = animatorView()) view->StopOuterAction();
}

void EntityMiniGameObject::Describe(TypeBuilder<EntityMiniGameObject>& t)
{
    t.Name("Draxen.Entites.EntityMiniGameObject").Base<MovableEntity>();
    t.Constructor<GameObject*>();
    t.Method("CreateBoxCollider", &EntityMiniGameObject::CreateBoxCollider);
    t.Method("CreateSphereCollider", &EntityMiniGameObject::CreateSphereCollider);
    t.Method("CreateTriggerCollider", &EntityMiniGameObject::CreateTriggerCollider);
    t.Method("LoadDefaultResources", &EntityMiniGameObject::LoadDefaultResources);
    t.Method("ModifyTriggerSize", &EntityMiniGameObject::ModifyTriggerSize);
    t.Method("NaviToPosition", &EntityMiniGameObject::NaviToPosition);
    t.Method("PlayOuterAction", &EntityMiniGameObject::PlayOuterAction);
    t.Method("SetMoveSpeed", &EntityMiniGameObject::SetMoveSpeed);
    t.Method("StopNavi", &EntityMiniGameObject::StopNavi);
    t.Method("StopOuterAction", &EntityMiniGameObject::StopOuterAction);
    t.Method("UpdateModelScale", &EntityMiniGameObject::UpdateModelScale);
    // Both callbacks are registered with write access, so that scripts can put their own functions
    // in.
    t.Field<Access::Write>("actionNaviFailed", &EntityMiniGameObject::actionNaviFailed);
    t.Field<Access::Write>("actionNaviStopped", &EntityMiniGameObject::actionNaviStopped);
}

static const Registered<EntityMiniGameObject> registered;

}
