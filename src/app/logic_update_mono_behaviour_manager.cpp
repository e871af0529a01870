/*
 * Keeps a list of components and calls one update method on them in order of registration, with
 * CommonUpdate and CommonLateUpdate sharing the same loop through a member pointer.
 */
#include "app/logic_update_mono_behaviour_manager.h"

#include "host/object/describe.h"
#include "host/scene/component.h"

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
        // The flag is tested before each index is used: if the component at 1 unregisters itself,
        // the loop ends instead of skipping the one that moved to 1.
        for (size_t i = 0; i < updateSet.size() && !hasChanged; ++i) {
            // An entry whose reference yields null is skipped but stays in the list.
            if (ICommonUpdateComponent* component = updateSet[i].Get()) (component->*update)();
        }
    } catch (const std::exception&) {}
}

static ICommonUpdateComponent& Updated(Component& component)
{
    // The interface isn't derived from Component, so it takes a cast at run time to find it.
    if (const auto updated = dynamic_cast<ICommonUpdateComponent*>(&component)) return *updated;
    throw std::invalid_argument(std::string(component.Class()->name) + " is not updated with the managers");
}

void LogicUpdateMonoBehaviourManager::Describe(TypeBuilder<LogicUpdateMonoBehaviourManager>& t)
{
    using T = LogicUpdateMonoBehaviourManager;
    t.Name("Draxen.Manager.LogicUpdateMonoBehaviourManager").Base<DZ::Core::BaseManager>();
    t.Method("Register", [](T& manager, Component& component) { manager.Register(&Updated(component)); });
    t.Method("UnRegister", [](T& manager, Component& component) { manager.UnRegister(&Updated(component)); });
}

static const Registered<LogicUpdateMonoBehaviourManager> registered;

}
