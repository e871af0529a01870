/*
 * Runs a stopwatch from four buttons. Start finds the label and buttons below this component and
 * hooks them up, and each click ends in SetStatus, which sets whether Update adds frame time and
 * which buttons can be used.
 */
#include "movement/freewalk/free_walk_timer_counter.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/ui/controls/button.h"
#include "host/ui/text/text.h"
#include "movement/freewalk/panel_parts.h"

namespace Draxen::FreeWalk
{

void FreeWalkTimerCounter::Start()
{
    textTime = ComponentAt<Text>(&transform(), "Time");
    textTime->gameObject().SetActive(true);
    btnBegin = Bind("ButtonList/BeginButton", &FreeWalkTimerCounter::BeginCounter);
    btnPause = Bind("ButtonList/PauseButton", &FreeWalkTimerCounter::PauseCounter);
    btnRecover = Bind("ButtonList/RecoverButton", &FreeWalkTimerCounter::RecoverCounter);
    btnReset = Bind("ButtonList/ResetButton", &FreeWalkTimerCounter::ResetCounter);
    // Comes after the label and all four buttons are bound, because it writes to every one of
    // them.
    ResetCounter();
}

Ref<Button> FreeWalkTimerCounter::Bind(std::string_view path, void (FreeWalkTimerCounter::*action)())
{
    const Ref<Button> button = ComponentAt<Button>(&transform(), path);
    button->onClick.Add(this, action);
    button->gameObject().SetActive(true);
    return button;
}

void FreeWalkTimerCounter::Update()
{
    if (!counting) return;
    passTime += Time::deltaTime;
    RefreshTime();
}

void FreeWalkTimerCounter::ResetCounter()
{
    passTime = 0;
    RefreshTime();
    SetStatus(false, false);
}

// A pause is (false, true): Recover takes the place of Pause, and Reset stays usable. After a
// reset, (false, false), Pause is visible but can't be clicked, and only Begin can.
void FreeWalkTimerCounter::SetStatus(bool isCounting, bool isRunning)
{
    counting = isCounting;
    const bool paused = isRunning && !isCounting;
    btnBegin->SetInteractable(!isCounting && !isRunning);
    btnPause->gameObject().SetActive(!paused);
    btnPause->SetInteractable(isCounting);
    btnRecover->gameObject().SetActive(paused);
    btnRecover->SetInteractable(!isCounting);
    btnReset->SetInteractable(isRunning);
}

void FreeWalkTimerCounter::RefreshTime()
{
    // 3725.9 seconds become 3725 and show as 01:02:05. Hours don't wrap at 24.
    const int seconds = Mathx::FloorToInt(passTime);
    textTime->SetText(Format("{0:D2}:{1:D2}:{2:D2}", seconds / 3600, seconds / 60 % 60, seconds % 60));
}

void FreeWalkTimerCounter::Describe(TypeBuilder<FreeWalkTimerCounter>& t)
{
    t.Name("Draxen.FreeWalk.FreeWalkTimerCounter").Base<DZ::Core::DZBehaviour>();
}

static const Registered<FreeWalkTimerCounter> registered;

}
