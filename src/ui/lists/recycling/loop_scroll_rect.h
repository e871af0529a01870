#pragma once

#include "core/names.h"
#include "host/ui/controls/scroll_base.h"
#include "host/ui/layout/line_layout_group.h"
#include "ui/framework/i_clear.h"
#include "ui/lists/list_helpers.h"

#include <array>
#include <optional>

namespace Draxen
{

/// A recycling list whose cells a layout group on the content arranges. The content's children are exactly the cells of the
/// entries from `itemTypeStart` up to `itemTypeEnd`; entries count from 0.
class LoopScrollRect : public ScrollBase, public IClear
{
public:
    using Sides = Callback<void(bool top, bool bottom, bool left, bool right)>;

    int totalCount = 0;  // negative: endless
    int itemTypeStart = 0, itemTypeEnd = 0;
    bool loop = false;              // the entries repeat
    bool reverseDirection = false;  // it grows from its end
    bool ignoreSizeFilled = false;  // a refill makes all cells
    float threshold = 100;          // the margin by which rows come and go; it grows with the largest row
    float thresholdMag = 1.5f;      // in rows
    int delItemMag = 3;             // rows go beyond so many margins
    float rubberScale = 1;
    float flexibleWidth = -1;

    bool inertanceAlign = false;    // after a drag it springs to the edge of a cell
    bool forceClampInView = false;  // which never leaves a gap in the view
    float inertanceThreshold = 1;   // slower than this it takes the nearest edge
    Vector2 inertanceTargetPos;

    Callback<void(int index, bool atStart)> instantiateItem;  // leaves the cell as the first or last child
    Callback<void(int)> scrollCellIndex;                      // after that
    Callback<void(int)> returnItem;                           // takes the cell from the content at once
    Callback<void(int from, int to)> moveItem;                // a cell that was moved to the other end shows another entry
    Callback<void(int)> scrollToIndex;                        // the entry that it springs to
    Callback<void(bool)> onDraggingChanged;
    Sides dragRemind;     // where there is more to see
    Sides onScrollToEnd;  // the edge over which it was let go

    void RefillCells(int offset);
    void RefillCellsFromEnd(int offset);
    bool ScrollToContent(int index);                       // followed only with `inertanceAlign` or `forceClampInView`
    void LockItem(RectTransform* target, float duration);  // keeps it in view for so many seconds, or brings it there once
    void UpdateBounds(bool updateItems);

    using ScrollBase::normalizedPosition;
    using ScrollBase::SetNormalizedPosition;
    float normalizedPosition(int axis) override;  // estimated from the held cells; 0 at the left or the top
    void SetNormalizedPosition(float value, int axis) override;

    void OnBeginDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override;
    void OnClear() override;
    SizeHint sizeHint(int axis) override { return {.flexible = axis == 0 ? flexibleWidth : -1, .priority = -1}; }

    static void Describe(TypeBuilder<LoopScrollRect>& t);

protected:
    explicit LoopScrollRect(int along);

    void Awake() override;
    void LateUpdate() override;
    void OnDestroy() override;

    const ScrollMath& UpdateBounds() override;
    void UpdateContent() override { UpdateBounds(true); }
    Vector2 EdgeOffsetAt(Vector2 position) const override;
    float MoveTo(int axis, float normalized) const override;
    float rubberBandScale() const override { return rubberScale; }
    void ShowBars() override;
    float barSize(int axis, Vector2 offset) const override;
    bool IsBarNeeded(int axis) const override;

private:
    static constexpr int MaxRounds = 1001;

    /// What the layout on the content says, read once for each content.
    struct Arrangement {
        Ref<RectTransform> content;
        Ref<GridLayoutGroup> grid;
        Ref<LineLayoutGroup> line;
        float spacing = 0;
        int cellsPerRow = 1;
    };
    /// A stretch along an axis, in coordinates that grow towards the list's end.
    struct Span {
        float start, end;
        static Span Of(const Bounds& box, int axis);
    };
    using RowStep = float (LoopScrollRect::*)();

    // the rows; each step returns the row's length, 0 when it did nothing, or `Refilled` when the scripts filled the list anew
    static constexpr float Refilled = -1;
    const Arrangement& arrangement();
    float GetSize(const Transform& cell);  // with the spacing
    float SizeOfCell(bool first);
    Vector2 GetVector(float length) const;  // moves the content on by that much
    void KeepInPlace(float length);
    bool InstantiateCell(int index, bool atStart);
    float NewItemAtStart();
    float NewItemAtEnd();
    float DeleteItemAtStart();
    float DeleteItemAtEnd();
    float MoveItemFromStartToEnd();
    float MoveItemFromEndToStart();
    float Step(RowStep step);
    bool holdsAll() const { return loop && totalCount > 0 && itemTypeEnd - itemTypeStart >= totalCount; }
    void FollowView();
    bool UpdateItems(Span view, Span cells);
    bool Grow(RowStep make, RowStep move, float missing, float spare);
    bool Shrink(RowStep drop, float spare);
    void CoverGrownView();
    bool Fill(RowStep onward, RowStep back, float missing);  // false when the scripts filled it anew
    bool ReturnAllCells(int firstIndex);
    void SetScrolled(float length);

    // the motion
    Span WholeList(int axis) const;  // as if all entries had cells
    bool hasEstimate() const { return totalCount > 0 && itemTypeEnd > itemTypeStart; }
    Vector2 ListOffsetAt(Vector2 position) const;
    void RemindOfSides();
    void ChooseAlignment();
    int AlignAlong(int axis);
    void CheckLockTargetLimit();
    void UpdateLockTargetLimit(const RectTransform& target);

    const int along;               // the axis
    bool init = false;             // it was filled
    int filledCount = 0;           // `totalCount` at that time; the scripts may have changed it since
    std::pair<int, int> toldPart;  // `itemTypeStart` and `totalCount` when listeners last heard
    float filledLength = 0;        // of the view, for which the rows suffice
    Arrangement arrangement_;
    std::optional<std::array<bool, 4>> remindedSides;
    Ref<RectTransform> lockedTarget;
    double lockEndTime = 0;
    CellCalls calls;
};

class LoopVerticalScrollRect : public LoopScrollRect
{
public:
    LoopVerticalScrollRect() : LoopScrollRect(1) {}
    static void Describe(TypeBuilder<LoopVerticalScrollRect>& t);
};

class LoopHorizontalScrollRect : public LoopScrollRect
{
public:
    LoopHorizontalScrollRect() : LoopScrollRect(0) {}
    static void Describe(TypeBuilder<LoopHorizontalScrollRect>& t);
};

}
