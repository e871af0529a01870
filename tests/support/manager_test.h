/*
 * Pairs a manager with a ManagerInfo of its own, so that a test ticks it by hand: Update sets the
 * time step, then runs both update phases.
 */
#pragma once

#include "app/base_manager.h"

#include <gtest/gtest.h>

/// A plain manager with its tick record, outside the registry.
template <class T>
struct Managed {
    const host::Held<T> manager = host::Make<T>();
    const host::Held<DZ::Core::ManagerInfo> info = host::Make<DZ::Core::ManagerInfo>(manager.Get(), 0.0f);

    Managed() { manager->SetInfo(info.Get()); }
    T* operator->() const { return manager.Get(); }

    void Update(float seconds)
    {
        info->deltaTime = seconds;
        manager->CommonUpdate();
        manager->CommonLateUpdate();
    }
};
