#include "movement/freewalk/free_walk_manager.h"

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "host/object/describe.h"

namespace Draxen::FreeWalk
{

void FreeWalkManager::EnterFreeWalk()
{
    FREE_WALK_MODE = true;
    AppFacade::luaManager->FreeWalkMode(true);
}

void FreeWalkManager::LeaveFreeWalk()
{
    FREE_WALK_MODE = false;
    AppFacade::luaManager->FreeWalkMode(false);
}

void FreeWalkManager::Describe(TypeBuilder<FreeWalkManager>& t)
{
    t.Name("Draxen.FreeWalk.FreeWalkManager").Base<DZ::Core::BaseManager>();
    t.Field("fullShadow", &FreeWalkManager::fullShadow);
}

static const Registered<FreeWalkManager> registered;

}
