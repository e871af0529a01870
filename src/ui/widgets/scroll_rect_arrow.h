#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

class UIButton;

/// Two arrows for a scroll view of one row or column. Each shows while there is more beyond its end, and brings the next
/// item into view.
class ScrollRectArrow : public Component
{
public:
    Ref<UIButton> minArrow, maxArrow;
    float distance = 10;  // what may stick out of the view and still count as seen
    Ref<ScrollView> scrollRect;
    Ref<LayoutGroup> layoutGroup;

    /// Among the active items, which count from the left or from below, the first that isn't cut off at the view's start (their
    /// number where all are), or without `isMin` the last that isn't cut off at its end (else 0).
    int GetVisibleIndex(bool isMin, bool horizontal) const;
    void HandleArrowClick(bool isMin);
    void RefreshArrowShow();

    static void Describe(TypeBuilder<ScrollRectArrow>& t);

protected:
    void Awake() override;

private:
    void OnScrolled(Vector2);
    std::vector<Ref<RectTransform>> Items(bool horizontal) const;
    bool SticksOut(const RectTransform& rect, bool isMin, bool horizontal) const;
};

}
