#pragma once

#include "app/base_manager.h"

namespace Draxen::Quality
{

/// A debug panel with the figures of the current quality, and switches for them.
class ShowQualityInfo : public DZ::Core::DZBehaviour
{
public:
    bool openQualityInfo = false;

    // TODO(render/quality): draw the panel, and change the settings
    void OpenHighFPS() {}
    void CloseHighFPS() {}
    void SwitchAA() {}
    void SwitchSharpen() {}
    void DPIUp() {}
    void DPIDown() {}
    void FPSUp() {}
    void FPSDown() {}
};

}
