#pragma once

#include "host/ui/controls/button.h"
#include "ui/framework/i_clear.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen
{

/// Is told when a button's long press fires while the press itself was taken by this component's object.
class IBreakByNextRaycastLongPress
{
public:
    virtual void OnBreakByNextRaycastLongPress() = 0;

protected:
    ~IBreakByNextRaycastLongPress() = default;
};

/// The button of the interface. Any of its callbacks may close its panel.
class UIButton : public Selectable, public IPointerClick, public IClear
{
public:
    Event<> onClick;                        // every click, also after a long press and during the cool-down
    bool autoTween = true;                  // the tweens below play while it is held
    double longPressTime = 1, clickCd = 0;  // seconds
    Callback<void()> actionPress, actionRelease, actionClick, actionDoubleClick, actionEnter, actionExit;
    Callback<void(int)> actionMultiClick;  // from the third release of a series on
    Callback<void()> actionLongPress;      // without it no long press is tracked
    Callback<void()> actionLongPressEnter, actionLongPressBrake, actionLongPressEnd;
    Callback<void(float)> actionLongPressThresholdTick;  // seconds held
    Vector2 clickPos;                                    // of the last accepted click
    Held<PointerEvent> eventData;                        // the last one

    void Press();
    void CopyActionClick(const UIButton& other) { actionClick = other.actionClick; }
    void CopyGuideActions(const UIButton& other, const Callback<void()>& extraAction);
    void PlayTween();
    void PauseTween();
    void SetState(bool value);
    void OnClear() override;

    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;

    static void Describe(TypeBuilder<UIButton>& t);

protected:
    void OnDisable() override;
    void OnDestroy() override;

private:
    Routine TrackLongPress();
    void CountRelease();

    std::vector<ControlAction> actions;  // what the template binds to `onClick`
    bool isPressInside = false, isLongPress = false;
    double prevClickTime = 0;
    // The pointer keeps updating this record, so both limits below pass for any click of one finger.
    Held<PointerEvent> startPointerData;
    float clickValidDistance = 5, clickValidTime = 2;
    bool isValidClick = true;
    int clickCnt = 0;
    double lastClickTime = 0;
    float clickDelay = 0.5f;
};

/// A button that also reports drags, with the pointer's position on the screen.
class UIDragButton : public UIButton, public IBeginDrag, public IDrag, public IEndDrag
{
public:
    Callback<void(Vector2)> onBeginDrag, onDrag, onEndDrag;

    void OnBeginDrag(PointerEvent& event) override { finger.Tell(DragStep::Begin, event, onBeginDrag, event.position); }
    void OnDrag(PointerEvent& event) override { finger.Tell(DragStep::Move, event, onDrag, event.position); }
    void OnEndDrag(PointerEvent& event) override { finger.Tell(DragStep::End, event, onEndDrag, event.position); }
    void OnClear() override;

    static void Describe(TypeBuilder<UIDragButton>& t);

private:
    FirstFinger finger{this};
};

}
