#include "app/global_updater.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/scene/scenes.h"

namespace Draxen
{

void GlobalUpdater::Start()
{
    Scenes::KeepAcrossLoads(&gameObject());
}

void GlobalUpdater::Update()
{
    AppFacade::instance().UpdateAllManager();
}

void GlobalUpdater::LateUpdate()
{
    AppFacade::instance().LateUpdateAllManager();
}

void GlobalUpdater::Describe(TypeBuilder<GlobalUpdater>& t)
{
    t.Name("Draxen.GlobalUpdater").Base<Component>();
}

static const Registered<GlobalUpdater> registered;

}
