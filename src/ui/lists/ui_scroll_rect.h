#pragma once

#include "core/names.h"
#include "host/ui/controls/scroll_base.h"
#include "ui/framework/i_clear.h"

namespace Draxen
{

/// The interface's scroll view. It can ignore the first part of a drag, and tells when one ends and when it is left alone.
class UIScrollRect : public ScrollBase, public IClear
{
public:
    float scrollDragIgnorePixel = 0;  // units of the viewport
    Callback<void()> actionDragEnd, actionSwitchIdle;

    Bounds GetBounds() const;  // of the content in the viewport, as large as it really is

    // `actionSwitchIdle` comes once for each start, after that many seconds of game time without input.
    void SetCheckSwitchIdleConfig(float duration) { checkSwitchIdleDuration = duration; }
    void StartCheckSwitchIdle();
    void StopCheckSwitchIdle() { enableCheckSwitchIdle = false; }

    void OnPotentialDrag(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override;
    void OnClear() override;

    static void Describe(TypeBuilder<UIScrollRect>& t);

protected:
    void LateUpdate() override;
    void OnDestroy() override;

private:
    void RestartIdleTimer();

    bool isDragLongEnough = false;  // this drag has gone far enough
    bool enableCheckSwitchIdle = false;
    double checkSwitchIdleStartTime = 0;
    float checkSwitchIdleDuration = 0;
};

}
