#include "entities/entity_base.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "host/object/describe.h"

namespace Draxen::Entites
{

void EntityBase::OnDestroy()
{
    // Routines are filed under the object's own `Id()`: another entity may have taken over its `id`.
    if (AppFacade::coroutineManager) AppFacade::coroutineManager->OnDestroyEntity(Id());
}

void EntityBase::Describe(TypeBuilder<EntityBase>& t)
{
    t.Name("Draxen.Entites.EntityBase").Base<Shared>();
    t.Field<Access::Read>("id", &EntityBase::id);
}

static const Registered<EntityBase> registered;

}
