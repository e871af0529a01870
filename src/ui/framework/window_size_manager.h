#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Stands on the root of the interface and tells of changes of the window's size.
class WindowSizeManager : public DZ::Core::DZBehaviour
{
public:
    Callback<void()> onWindowSizeChanged;
    bool isWindowSizeChanged = false;  // the scripts read and clear it
    void TriggerWindowSizeChanged();   // nothing while the game ends

    static void SetWindowTitle(std::string_view title) {}  // phones have none

    static void Describe(TypeBuilder<WindowSizeManager>& t);

protected:
    void Awake() override;
};

}
