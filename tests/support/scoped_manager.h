#pragma once

#include "app/app_facade.h"
#include "host/scene/game_object.h"

/// A new manager, plain or component, that stands in its accessor of `AppFacade` for as long as this lives:
///
///     ScopedManager<Manager::TickManager> ticks{AppFacade::tickManager};
///
/// It is initialised at once and destroyed at the end, so declare those that it depends on first.
template <class T>
class ScopedManager
{
public:
    /// With `initialise` false neither `Init` nor `Destroy` is called.
    explicit ScopedManager(host::Ref<T>& accessor, bool initialise = true)
        : accessor(accessor), before(accessor), isInitialised(initialise)
    {
        Create();
        manager->SetInfo(info.Get());
        accessor = manager;
        if (initialise) manager->Init();
    }
    ~ScopedManager()
    {
        if (isInitialised && manager) manager->Destroy();
        if (holder) host::DestroyNow(holder.Get());
        accessor = before;
        info = nullptr;
        host::FreeEnded();
    }
    ScopedManager(const ScopedManager&) = delete;

    T* operator->() const { return &*manager; }
    T& operator*() const { return *manager; }

    /// One tick of this manager alone. `FrameLoop::Step` doesn't tick it.
    void Update(float seconds)
    {
        info->deltaTime = seconds;
        manager->CommonUpdate();
        manager->CommonLateUpdate();
    }

private:
    void Create()
    {
        if constexpr (std::is_base_of_v<host::Component, T>) {
            holder = host::GameObject::Create("Managers");
            manager = holder->template AddComponent<T>();
            info = host::Make<DZ::Core::ManagerInfo>(manager.Get(), 0.0f);
        } else {
            const host::Held<T> made = host::Make<T>();
            manager = made;
            info = host::Make<DZ::Core::ManagerInfo>(made.Get(), 0.0f);
        }
    }

    host::Ref<T>& accessor;
    const host::Ref<T> before;
    const bool isInitialised;
    host::Ref<T> manager;
    host::Ref<host::GameObject> holder;      // of a component
    host::Held<DZ::Core::ManagerInfo> info;  // keeps a plain manager alive
};
