#include "app/logic_update_mono_behaviour_manager.h"

#include "host/object/describe.h"

#include <algorithm>

namespace Draxen::Manager
{

void LogicUpdateMonoBehaviourManager::Register(ICommonUpdateComponent* component)
{
    if (std::ranges::find(updateSet, Ref(component)) != updateSet.end()) return;
    updateSet.push_back(component);
    hasChanged = true;
}

void LogicUpdateMonoBehaviourManager::UnRegister(ICommonUpdateComponent* component)
{
    if (std::erase(updateSet, Ref(component))) hasChanged = true;
}

void LogicUpdateMonoBehaviourManager::UpdateAll(void (ICommonUpdateComponent::*update)())
{
    hasChanged = false;
    try {
        for (size_t i = 0; i < updateSet.size() && !hasChanged; ++i) {
            if (ICommonUpdateComponent* component = updateSet[i].Get()) (component->*update)();
        }
    } catch (const std::exception&) {}
}

void LogicUpdateMonoBehaviourManager::Describe(TypeBuilder<LogicUpdateMonoBehaviourManager>& t)
{
    t.Name("Draxen.Manager.LogicUpdateMonoBehaviourManager").Base<DZ::Core::BaseManager>();
}

static const Registered<LogicUpdateMonoBehaviourManager> registered;

}
