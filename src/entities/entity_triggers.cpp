/*
 * Creates the trigger volumes of an entity and hands them to the entity manager. The variants with
 * a height build an offset along y and call the variant with a full offset. Ordinary triggers are
 * returned to the caller as well, while platform triggers go to the manager alone. DestroyTriggers
 * has the manager drop them by owner, so an entity that is torn down must add no more.
 */
#include "app/app_facade.h"
#include "entities/entity.h"
#include "entities/managers/entity_manager.h"
#include "entities/triggers.h"
#include "host/physics/primitive_colliders.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace Draxen::Entites
{

using Game::BoxTrigger;
using Game::CapsuleTrigger;
using Game::SphereTrigger;
using Game::TriggerBase;

static constexpr int CAPSULE_PLATFORM = 2;  // all other types of moving platform are boxes

// The height only moves the sphere up: 1.5 becomes the offset (0, 1.5, 0).
Held<SphereTrigger> Entity::CreateSphereTrigger(int triggerType, float radius, float heightOffset)
{
    return CreateSphereTriggerWithOffset(triggerType, radius, {0, heightOffset, 0});
}

Held<SphereTrigger> Entity::CreateSphereTriggerWithOffset(int triggerType, float radius, Vector3 offset)
{
    const auto trigger = Make<SphereTrigger>(*this, positionAgent.Get(), triggerType, radius, offset);
    AddTrigger(trigger.Get());
    // The caller gets the trigger even if AddTrigger has skipped it because the entity is torn
    // down.
    return trigger;
}

Held<CapsuleTrigger> Entity::CreateCapsuleTrigger(int triggerType, float radius, float height, float heightOffset)
{
    return CreateCapsuleTriggerWithOffset(triggerType, radius, height, {0, heightOffset, 0});
}

Held<CapsuleTrigger> Entity::CreateCapsuleTriggerWithOffset(int triggerType, float radius, float height, Vector3 offset)
{
    const auto trigger = Make<CapsuleTrigger>(*this, positionAgent.Get(), triggerType, radius, height, offset);
    AddTrigger(trigger.Get());
    return trigger;
}

Held<BoxTrigger> Entity::CreateBoxTrigger(int triggerType, Transform* posProvider, Vector3 size, float heightOffset)
{
    return CreateBoxTriggerWithOffset(triggerType, posProvider, size, {0, heightOffset, 0});
}

Held<BoxTrigger> Entity::CreateBoxTriggerWithOffset(int triggerType, Transform* posProvider, Vector3 size, Vector3 offset)
{
    // Without a position provider the box follows the position agent, as spheres and capsules do.
    const auto trigger = Make<BoxTrigger>(*this, posProvider ? posProvider : positionAgent.Get(), triggerType, size, offset);
    AddTrigger(trigger.Get());
    return trigger;
}

void Entity::AddTrigger(TriggerBase* trigger)
{
    if (!isTornDown_) AppFacade::entityManager->AddTrigger(trigger);  // afterwards nobody would remove it
}

void Entity::CreateMobileTrigger(int triggerType, Vector3 size, float heightOffset)
{
    CreateMobileTriggerWithOffset(triggerType, size, {0, heightOffset, 0});
}

void Entity::CreateMobileTriggerWithOffset(int triggerType, Vector3 size, Vector3 offset)
{
    // Checked before anything is built, as this path calls the manager directly and not through
    // AddTrigger.
    if (isTornDown_) return;
    Held<TriggerBase> trigger;
    // A capsule takes its radius from x and its height from y, and z is ignored: a size of (2, 5,
    // 9) gives a radius of 2 and a height of 5. A box uses all three.
    if (triggerType == CAPSULE_PLATFORM)
        trigger = Make<CapsuleTrigger>(*this, positionAgent.Get(), triggerType, size.x, size.y, offset);
    else
        trigger = Make<BoxTrigger>(*this, positionAgent.Get(), triggerType, size, offset);
    AppFacade::entityManager->AddMobilePlatformTrigger(trigger.Get());
}

// Removal goes by the id of this entity, so the id must still be the one its triggers were created
// under.
void Entity::DestroyTriggers()
{
    AppFacade::entityManager->RemoveTriggerByEntity(this);
}

void Entity::ResizeTriggerRadius(float radius)
{
    if (!positionAgent) return;
    // Works on the collider found on the agent's object, not on the triggers handed to the
    // manager.
    const Ref<Collider> collider = positionAgent->gameObject().GetComponent<Collider>();
    // Smaller values, zero and negative ones included, are raised to the minimum of the sphere
    // trigger, which holds for capsules here too.
    radius = std::max(SphereTrigger::MIN_RADIUS, radius);
    if (const auto sphere = collider.As<SphereCollider>()) sphere->SetRadius(radius);
    // Only the radius changes and the capsule keeps its height. A box matches neither case and
    // stays as it is.
    if (const auto capsule = collider.As<CapsuleCollider>()) capsule->SetRadius(radius);
}

}
