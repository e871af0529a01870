#pragma once

#include "ui/widgets/ui_button.h"

#include <map>

namespace Draxen
{

/// The hit at `level`, where that of `self` is 1 and those in front of it don't count. Empty if there is none.
PointerHit FindHitBehind(const GameObject& self, std::span<const PointerHit> hits, int level);

/// A button that hands its events on to what lies behind it. It has no long press, double click or tweens.
class UIRaycastFilterButton : public UIButton, public IBeginDrag, public IDrag, public IEndDrag
{
public:
    int level = 2;

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

    static void Describe(TypeBuilder<UIRaycastFilterButton>& t);

private:
    /// Another object than its own, or null. The hit becomes the event's current one.
    template <class Handler>
    Ref<GameObject> FindLevelHitGo(PointerEvent& event);

    std::vector<PointerHit> raycastResultCache;
    std::map<int, Ref<GameObject>> pressGo, dragGo;  // by the finger
};

/// Also recognises a swipe along one axis.
class UISwipeGestureHandler : public UIRaycastFilterButton
{
public:
    enum class Axis : int { Horizontal, Vertical };

    Axis swipeAxis = Axis::Vertical;
    float triggerSwipeThershold = 100;  // pixels
    bool enableSwipeLeftOrDown = true, enableSwipeRightOrUp = true;
    Callback<void(int)> actionSwipe;   // 1 or -1
    Callback<void(float)> actionDrag;  // the travel since the press

    void OnPointerUp(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnClear() override;

    static void Describe(TypeBuilder<UISwipeGestureHandler>& t);

private:
    float Travel(const PointerEvent& event) const;
};

}
