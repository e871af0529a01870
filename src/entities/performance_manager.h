#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Measures frame times and hides what costs too much.
class PerformanceManager : public DZ::Core::BaseManager
{
public:
    // It measures only while the game is in front.
    void OnPause(bool pause) { SetFrameCapture(!pause); }
    void OnFocus(bool focus) { SetFrameCapture(focus); }

    void SetHideAnimFlag(bool flag) { isAnimHiding = flag; }
    bool GetAnimFlag() const { return isAnimHiding; }  // animation controllers stand still

    static void Describe(TypeBuilder<PerformanceManager>& t);

private:
    void SetFrameCapture(bool enable);

    std::vector<float> frameList;  // when the latest frames were
    bool startFrameCapture = false;
    bool isAnimHiding = false;
};

}
