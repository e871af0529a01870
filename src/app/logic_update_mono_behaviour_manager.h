#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// A component that is updated with the managers instead of by the engine.
class ICommonUpdateComponent
{
public:
    virtual ~ICommonUpdateComponent() = default;

    virtual void CommonUpdate() = 0;
    virtual void CommonLateUpdate() = 0;
};

}

namespace Draxen::Manager
{

/// Updates the components that register themselves. One that fails, registers or unregisters during a pass ends it: the
/// others wait for the next frame.
class LogicUpdateMonoBehaviourManager : public DZ::Core::BaseManager
{
public:
    void Register(ICommonUpdateComponent* component);
    void UnRegister(ICommonUpdateComponent* component);

    void CommonUpdate() override { UpdateAll(&ICommonUpdateComponent::CommonUpdate); }
    void CommonLateUpdate() override { UpdateAll(&ICommonUpdateComponent::CommonLateUpdate); }

    static void Describe(TypeBuilder<LogicUpdateMonoBehaviourManager>& t);

private:
    void UpdateAll(void (ICommonUpdateComponent::*update)());

    std::vector<Ref<ICommonUpdateComponent>> updateSet;
    bool hasChanged = false;
};

}
