#pragma once

#include "ui/lists/list_helpers.h"
#include "ui/lists/ui_scroll_rect.h"

#include <vector>

namespace Draxen
{

/// A list that holds cells only for the entries in view and a few rows around them. The scripts own the cells; it asks for
/// them, places them and hands them back. Entries count from 1. Content and cells are anchored at the top left.
class UILoopLayout : public UIScrollRect
{
public:
    int preCacheCount = 3;     // rows beyond each edge of the view
    int rowCount = 1;          // cells in a row
    float spacing = 0;         // between rows
    float rowSpace = 0;        // between the cells of a row
    float errorPrecision = 3;  // an edge this near to the view's counts as flush
    int totalCount = 0;

    Callback<Ref<Object>(int)> onAddItem;  // returns the entry's cell, active and below the content; null without such an entry
    Callback<void(int)> onHideItem;

    int StartIndex() const { return startDataIndex; }
    int EndIndex() const { return endDataIndex; }
    int GetFirstShowItemIndex() const;

    // Both forget the old cells without `onHideItem`.
    void ForwardRefresh(int count, int offset);  // with entry `offset` + 1 at the view's start
    void ReverseRefresh(int count, int offset);  // with entry `count` - `offset` at its end

    void UpdateCount(int newTotalCount);
    void IncreaseDataIndex(int count);  // so many entries were inserted before the held ones
    void RemoveItem(int dataIndex);
    virtual void RefreshView();  // after a cell or the view has changed its size
    void OnClear() override;
    void OnBeginDrag(PointerEvent& event) override { UIScrollRect::OnBeginDrag(event), OnUpdate(); }  // it may end here yet
    void OnScroll(PointerEvent& event) override { UIScrollRect::OnScroll(event), OnUpdate(); }        // or it would spring back

    static void Describe(TypeBuilder<UILoopLayout>& t);

protected:
    /// Where a cell goes.
    struct Slot {
        int after;  // the cell one row back; negative in the first row
        int column;
    };
    /// How far the first fill has come.
    struct Fill {
        float contentLength = 0, totalLength = 0;
    };

    void LateUpdate() override;
    void OnDestroy() override;

    virtual Slot SlotOf(int place) const;
    virtual void InitItemWithForward(Fill& fill);
    virtual void TellContentStatus() {}
    virtual int runawayLogLevel() const;

    int axis() const { return vertical ? 1 : 0; }
    int cellsPerRow() const;  // throws when there are none
    int heldCount() const { return static_cast<int>(itemList.size()); }
    Vector2 GetChildSize(int place) const;
    bool AppendCell();  // false when the scripts have none
    void OnUpdate();    // adds and drops cells at both ends
    void UpdateContentStatus();
    void ContentPositionReverseCorrection();

    CellCalls calls;

private:
    static constexpr int maxLoop = 50;

    // the cells
    RectTransform* CellAt(int place) const;
    Vector2 GetChildPosition(int place) const;  // of its centre
    void ForwardSetChildPosition(int place);
    void PartSortChild(int first);
    void ContentSizeFit();
    void AddContentPosition(float towardsEnd);

    // the window
    RectTransform* CreateItem(int dataIndex);
    bool PrependCell();
    void InitItemWithReverse(Fill& fill);
    void CountFilled(Fill& fill, int place) const;
    void ClearAll();
    bool Refill(int count, int offset, bool fromEnd);  // false when a callback began another one
    void RemoveItemByDataIndex(int dataIndex);
    void RememberPlace();
    void Repeat(bool (UILoopLayout::*step)(), const char* stepName);
    int CountRows(float edge, auto isPast) const;  // by an edge of their cells: -0.5 is the start, 0.5 the end
    int RowsPastStart() const;
    int RowsPastEnd() const;
    bool CheckStartSub();
    bool CheckStartAdd();
    bool CheckEndSub();
    bool CheckEndAdd();

    std::vector<Ref<RectTransform>> itemList;  // the cells of the entries from the start to the end index
    int startDataIndex = 0, endDataIndex = 0;
    Vector2 lastPosition;  // of the content at the last update
    Vector2 filledView;    // the view's size then

    bool isTellingStatus = false, isUpdateDue = false;
};

}
