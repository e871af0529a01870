#pragma once

#include "app/base_manager.h"

namespace Draxen::AccKit
{

/// Reads the phone's temperature and performance hints.
class AccKitManager : public DZ::Core::BaseManager
{
public:
    // Phones without such a kit need nothing.
    void OnAppPause(bool paused) {}
    void OnAppBootCompleted() {}

    static void Describe(TypeBuilder<AccKitManager>& t);
};

}
