#pragma once

#include "ui/framework/i_clear.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen
{

/// An endless carousel of the cells in a horizontal layout. It comes to rest with one cell's left edge at its origin.
class UILoopScrollSnap : public UiComponent, public IBeginDrag, public IDrag, public IEndDrag, public IClear
{
public:
    Ref<RectTransform> content;
    float speedScale = 0.2f;      // of the content against the pointer
    float offsetThreshold = 150;  // the longest step of a frame
    float curOffset = 0;          // from `offsetThreshold` on, steps of a drag are limited too
    int value = 0, targetValue = 0;
    Callback<void(int)> onValueChanged;

    void Init();  // after the content was filled
    void SetTargetValue(int target);
    void SetValueImmediately(int v);

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnClear() override { onValueChanged = nullptr; }

    static void Describe(TypeBuilder<UILoopScrollSnap>& t);

protected:
    void LateUpdate() override;
    void OnDestroy() override { OnClear(); }

private:
    int totalCount() const { return static_cast<int>(activeChildList.size()); }
    RectTransform& CellAt(int place) const;
    bool IsWhole() const;  // not while scripts fill it anew, until `Init`
    int TargetPlace() const;
    float LeftEdgeOf(const RectTransform& cell) const;
    float AlignmentOffset() const;
    float Limited(float step) const;
    void MoveContent(float by);
    void ChooseNearest();
    void Slide();
    void KeepNeighbours();

    std::vector<Ref<RectTransform>> activeChildList;  // by their entries
    std::vector<Ref<Transform>> authoredOrder;        // of all children, also the hidden ones
    int startIndex = 0;                               // how many places the row has gone round
    FirstFinger finger{this};
    Vector2 lastInputPos;
    bool keepSliding = false;
    float dragStep = 0;  // the last one, until the row rests
};

}
