#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/scene/component.h"
#include "host/ui/controls/scroll_math.h"
#include "host/ui/events/event_handlers.h"
#include "ui/framework/i_clear.h"

#include <optional>

namespace Draxen
{

/// Turns the scroll view on its object, with a grid as its content, into pages whose items are loaded as they are reached.
/// Pages count from 0, items from 1.
class UIScrollSnap : public Component, public IBeginDrag, public IEndDrag, public IClear
{
public:
    Callback<void(int)> updateItemAtEnd;  // makes that item
    Callback<void(int)> onSelectPage;
    float dragScrollThreshold = 0.5f;  // pixels; a shorter swipe stays on its page
    int totalPageCount = 1;
    bool isVertical = false;
    bool loadAll = false;
    bool useInertance = false;  // a swipe flings, and may pass several pages

    int totalCount() const { return totalCount_; }
    void SetTotalCount(int count);  // loads again

    void JumpToPage(int page);  // at once, if it is loaded
    void ScrollToPage(int page);
    void JumpToNextPage();
    void JumpToPreviousPage() { ScrollToPage(currentPageNum - 1); }

    void OnBeginDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnClear() override { updateItemAtEnd = onSelectPage = nullptr; }

    static void Describe(TypeBuilder<UIScrollSnap>& t);

protected:
    void Awake() override;
    void LateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override { OnClear(); }

private:
    int axis() const { return isVertical ? 1 : 0; }
    void Init();
    void LoadPage();
    void LoadUpTo(int page);
    int PagesFor(int items) const;
    void OnScroll(Vector2 normalizedPosition);
    void RestoreMovementType();
    float PositionOf(int page) const;
    void ChoosePage(int page);
    void StopAtPage(int page);
    float position() const;  // of the content along the axis
    void MoveContentTo(float to);
    void SnapToPage();

    Ref<ScrollView> scroll;
    Ref<GridLayoutGroup> grid;
    std::optional<MovementType> oldMovementType;  // while loading has lifted the edges
    int totalCount_ = 0, loadedCount = 0;         // the last item that is loaded
    int currentPageNum = 0, cellsPerPage = 1;
    float pageSize = 0, cellOffset = 0;

    Vector2 lastPosition;  // of the pointer when the drag began
    bool isGliding = false;
    float targetPos = 0, velocity = 0;
    float snapVelocity = 0;  // a fling ends below this speed
};

}
