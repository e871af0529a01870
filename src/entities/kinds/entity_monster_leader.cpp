/*
 * Describes the leader type with its base, its constructor and PreInitialize, a method it takes
 * over unchanged from its base class.
 */
#include "entities/kinds/entity_monster_leader.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityMonsterLeader::Describe(TypeBuilder<EntityMonsterLeader>& t)
{
    t.Name("Draxen.Entites.EntityMonsterLeader").Base<MovableEntity>();
    t.Constructor<GameObject*>();
    t.Method("PreInitialize", &EntityMonsterLeader::PreInitialize);
}

static const Registered<EntityMonsterLeader> registered;

}
