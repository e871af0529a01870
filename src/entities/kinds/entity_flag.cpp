/*
 * Once the skeleton is loaded, prepares the animator, marks the entity for free fall and only then
 * calls actionSkeletonLoaded, so that its listener finds the mark set.
 */
#include "entities/kinds/entity_flag.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityFlag::OnModelSkeletonLoaded()
{
    OnAnimatorLoaded();
    Mark(Mode::FreeFall, true);
    actionSkeletonLoaded();
}

void EntityFlag::Describe(TypeBuilder<EntityFlag>& t)
{
    t.Name("Draxen.Entites.EntityFlag").Base<MovableEntity>();
    t.Constructor<GameObject*>();
    t.Method("LoadDefaultResources", &EntityFlag::LoadDefaultResources);
}

static const Registered<EntityFlag> registered;

}
