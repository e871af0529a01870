/*
 * Keeps the tick record of a manager and describes the manager base classes to the type system.
 */
#include "app/base_manager.h"

#include "host/object/describe.h"

namespace DZ::Core
{

// Both casts go sideways from the interface and give null where the manager lacks that base, so
// only a Shared manager is kept alive.
ManagerInfo::ManagerInfo(IManager* mgr, float intervalInSec)
    : interval(intervalInSec), fixedInterval(intervalInSec), mgr(mgr), object(dynamic_cast<Referable*>(mgr)),
      held(dynamic_cast<Shared*>(mgr))
{}

std::string_view ManagerInfo::managerName() const
{
    return object.TypeOf()->ShortName();
}

// With a fixed interval of 0.1, SetFPS(5) asks for 0.18 and gets it, SetFPS(30) asks for 0.03 and
// changes nothing, and a negative rate means every frame.
void ManagerInfo::UpdateInterval(float intervalInSec)
{
    if (fixedInterval <= 0) return;
    if (intervalInSec > fixedInterval)
        interval = intervalInSec;
    else if (intervalInSec < 0)
        interval = 0;
}

void BaseManager::Describe(TypeBuilder<BaseManager>& t)
{
    t.Name("DZ.Core.BaseManager").Base<Shared>();
    t.Method("SetFPS", &BaseManager::SetFPS);
}

void DZBehaviour::Describe(TypeBuilder<DZBehaviour>& t)
{
    t.Name("DZ.Core.DZBehaviour").Base<Component>();
}

void BaseMonoManager::Describe(TypeBuilder<BaseMonoManager>& t)
{
    t.Name("DZ.Core.BaseMonoManager").Base<DZBehaviour>();
    t.Method("SetFPS", &BaseMonoManager::SetFPS);
}

static const Registered<BaseManager, DZBehaviour, BaseMonoManager> registered;

}
