/*
 * Gives the type its registered name and base, and adds no behaviour of its own.
 */
#include "character/animation/behaviours/reserve_game_object.h"

#include "host/object/describe.h"

namespace Draxen
{

void ReserveGameObject::Describe(TypeBuilder<ReserveGameObject>& t)
{
    t.Name("ReserveGameObject").Base<DZBehaviour>();
}

static const Registered<ReserveGameObject> registered;

}
