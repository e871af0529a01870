#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/scene/component.h"

#include <vector>

namespace DZ::Core
{

class ManagerInfo;

/// The contract between a manager and the registry `AppFacade`. `Init` sets up all that `Destroy` released: both may run
/// more than once on the same instance.
class IManager
{
public:
    virtual ~IManager() = default;

    virtual std::vector<const Type*> GetDeps() = 0;  // classes of the managers that are initialised before this one
    virtual void Init() = 0;
    virtual void Destroy() = 0;
    virtual void CommonUpdate() = 0;
    virtual void CommonLateUpdate() = 0;
    virtual void SetInfo(ManagerInfo* info) = 0;
    virtual void SetFPS(int fps) = 0;
};

/// The registry's record of one manager. It keeps a plain manager alive; a component manager may end before it.
class ManagerInfo : public Shared
{
public:
    static constexpr float NO_TICK_INTERVAL = 2147483648;  // seconds: the manager never ticks

    ManagerInfo(IManager* mgr, float intervalInSec);

    IManager* manager() const { return object ? mgr : nullptr; }
    std::string_view managerName() const;
    void UpdateInterval(float intervalInSec);

    float interval;  // seconds, 0 for every frame
    double lastTick = 0;
    float deltaTime = 0;  // between the last two ticks, unscaled
    bool active = false;  // ticks in this frame
    const float fixedInterval;

private:
    IManager* const mgr;
    const Ref<Referable> object;
    const Held<Shared> held;
};

/// What plain managers and components have in common: empty operations and the tick record.
template <class Base>
class ManagerOn : public Base, public IManager
{
public:
    std::vector<const Type*> GetDeps() override { return {}; }
    void Init() override {}
    void Destroy() override {}
    void CommonUpdate() override {}
    void CommonLateUpdate() override {}
    void SetInfo(ManagerInfo* info) override { mgrInfo = info; }
    void SetFPS(int fps) override { mgrInfo->UpdateInterval(0.9f / static_cast<float>(fps)); }

    float deltaTime() const { return mgrInfo->deltaTime; }

protected:
    Ref<ManagerInfo> mgrInfo;
};

/// The base of the plain managers.
class BaseManager : public ManagerOn<Shared>
{
public:
    static void Describe(TypeBuilder<BaseManager>& t);
};

/// The base of nearly all components of the client.
class DZBehaviour : public Component
{
public:
    Callback<void(DZBehaviour*)> destroyAction;  // stops the routines that others run for this component

    static void Describe(TypeBuilder<DZBehaviour>& t);

protected:
    void OnDestroy() override { destroyAction(this); }
};

/// The base of the managers that are components.
class BaseMonoManager : public ManagerOn<DZBehaviour>
{
public:
    static void Describe(TypeBuilder<BaseMonoManager>& t);
};

}
