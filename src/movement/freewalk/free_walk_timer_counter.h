/*
 * Holds a stopwatch's elapsed time and its state, which the button handlers change through
 * SetStatus.
 */
#pragma once

#include "app/base_manager.h"

namespace Draxen::FreeWalk
{

/// The stopwatch of the free walk's HUD.
class FreeWalkTimerCounter : public DZ::Core::DZBehaviour
{
public:
    // Same state as RecoverCounter. Neither touches passTime, so counting goes on from the time
    // already there.
    void BeginCounter() { SetStatus(true, true); }
    void PauseCounter() { SetStatus(false, true); }
    void RecoverCounter() { SetStatus(true, true); }
    void ResetCounter();

    static void Describe(TypeBuilder<FreeWalkTimerCounter>& t);

    float passTime = 0;  // seconds

protected:
    void Start() override;
    void Update() override;

private:
    Ref<Button> Bind(std::string_view path, void (FreeWalkTimerCounter::*action)());
    void SetStatus(bool isCounting, bool isRunning);  // running and not counting is a pause
    void RefreshTime();

    Ref<Text> textTime;
    // Filled in Start, which must have run before any handler is called.
    Ref<Button> btnBegin, btnPause, btnRecover, btnReset;
    bool counting = false;
};

}
