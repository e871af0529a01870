/*
 * Registers CombatEntity by its full name with the type system, based on MovableEntity.
 */
#include "entities/combat_entity.h"

#include "host/object/describe.h"

namespace Draxen::Entites
{

void CombatEntity::Describe(TypeBuilder<CombatEntity>& t)
{
    t.Name("Draxen.Entites.CombatEntity").Base<MovableEntity>();
}

static const Registered<CombatEntity> registered;

}
