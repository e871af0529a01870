/*
 * Measures how many grid cells fill the view, calls them a page and asks `updateItemAtEnd` for
 * items page by page. Init sets this up and can run again; scrolling and JumpToNextPage then load
 * more. Every change of page goes through ChoosePage, which clamps the number and works out the
 * target. StopAtPage then moves there at once, while ScrollToPage leaves the way to LateUpdate.
 * The end of a drag either chooses a page or lets a fling run until it is slow enough to snap.
 */
#include "ui/lists/ui_scroll_snap.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/layout/grid_layout_group.h"
#include "host/ui/layout/size_fitter.h"
#include "ui/lists/list_helpers.h"

namespace Draxen
{

static constexpr float Arrived = 0.01f;  // so close to its page

void UIScrollSnap::Awake()
{
    scroll = gameObject().GetComponent<ScrollView>();
    const GameObject& content = scroll->content->gameObject();
    grid = content.GetComponent<GridLayoutGroup>();
    // LoadPage sets the content's size itself, and an enabled fitter would compete with it.
    if (const Ref<SizeFitter> fitter = content.GetComponent<SizeFitter>(); fitter && !loadAll) fitter->SetEnabled(false);
}

// ---- loading

void UIScrollSnap::SetTotalCount(int count)
{
    totalCount_ = CheckedListNumber(count, "count", 0);
    Init();
}

void UIScrollSnap::Init()
{
    if (!scroll) Awake();  // it hasn't been shown yet
    // Removed before it is added, so that repeated loading keeps a single subscription.
    scroll->onValueChanged.Remove(this);
    scroll->onValueChanged.Add(this, &UIScrollSnap::OnScroll);
    RestoreMovementType();
    if (!grid) return GameLog::Error("can not find cell size");

    const float cellSize = (grid->cellSize() + grid->spacing())[axis()];
    constexpr float Rounding = 0.001f;  // a view that grows with its panel may be a little shorter than its cells
    const float length = scroll->viewRect().rect().size()[axis()];
    // With cells of 100 and a spacing of 10, a view of 330 holds 3 rows, and so does one of
    // 329.95, since 2.9995 is lifted past 3. With 2 cells in a row that makes 6 per page and a
    // page size of 330. A view smaller than one cell still gets one row.
    const float rows = cellSize > 0 ? std::max(std::floor(length / cellSize + Rounding), 1.0f) : 1;
    cellOffset = grid->padding().Before(axis());
    cellsPerPage = std::max(Mathx::ToInt(rows * static_cast<float>(grid->constraintCount())), 1);
    pageSize = cellSize * rows;
    loadedCount = 0;
    LoadPage();
    // A reload keeps the current page, so everything up to it has to be loaded again.
    LoadUpTo(currentPageNum);
    totalPageCount = PagesFor(totalCount_);
    // The page may lie past a shortened list, or be -1 after an empty one; StopAtPage clamps it
    // without telling `onSelectPage`.
    if (currentPageNum < 0 || currentPageNum >= totalPageCount) StopAtPage(currentPageNum);
}

int UIScrollSnap::PagesFor(int items) const
{
    // Rounds up: 13 items at 6 per page make 3 pages.
    return items / cellsPerPage + (items % cellsPerPage != 0 ? 1 : 0);
}

void UIScrollSnap::LoadPage()
{
    // The count is raised before the call, so the first item is number 1 and is already counted
    // while it is being made.
    for (int wanted = loadAll ? totalCount_ : cellsPerPage; wanted > 0 && loadedCount < totalCount_; --wanted)
        updateItemAtEnd(++loadedCount);
    Vector2 size = scroll->content->sizeDelta();
    const float rest = scroll->viewRect().rect().size()[axis()] - pageSize;  // beside a page; the last one needs it too
    // With a page of 330 in a view of 350 the rest is 20. Two pages then give 680, which leaves
    // exactly 330 to scroll, one page.
    size[axis()] = pageSize * static_cast<float>(PagesFor(loadedCount)) + std::max(rest, 0.0f);
    scroll->content->SetSizeDelta(size);
}

void UIScrollSnap::LoadUpTo(int page)
{
    while (loadedCount < totalCount_ && PagesFor(loadedCount) <= page) LoadPage();
}

void UIScrollSnap::OnScroll(Vector2 normalizedPosition)
{
    // A vertical position is 1 at the top, so it is turned round to grow from the start like the
    // horizontal one.
    const float fromStart = isVertical ? 1 - normalizedPosition.y : normalizedPosition.x;
    if (fromStart <= 0 || loadedCount >= totalCount_) return RestoreMovementType();
    // Saved only the first time; a second save would store Unrestricted as the type to go back to.
    if (!oldMovementType) oldMovementType = std::exchange(scroll->movementType, MovementType::Unrestricted);
    LoadPage();
}

void UIScrollSnap::RestoreMovementType()
{
    if (oldMovementType) scroll->movementType = *std::exchange(oldMovementType, std::nullopt);
}

// ---- pages

float UIScrollSnap::position() const
{
    return scroll->content->anchoredPosition()[axis()];
}

void UIScrollSnap::MoveContentTo(float to)
{
    Vector2 place = scroll->content->anchoredPosition();
    place[axis()] = to;
    scroll->content->SetAnchoredPosition(place);
}

float UIScrollSnap::PositionOf(int page) const
{
    const std::vector<Ref<RectTransform>> items = ActiveChildrenOf(*scroll->content);
    const int64_t firstItem = int64_t{cellsPerPage} * page;
    // A page without loaded items can't be measured. The content then keeps its goal during a
    // glide, or stays where it is.
    if (firstItem < 0 || firstItem >= std::ssize(items)) return isGliding ? targetPos : position();
    const RectTransform& item = *items[static_cast<size_t>(firstItem)];
    const float edge = isVertical ? item.rect().yMax() : item.rect().x;
    // Brings the item's leading edge to the padding. Horizontally, with a direction of 1, a
    // padding of 5 and a left edge at 335, the content goes to 5 - 335 = -330.
    return ListDirection(axis()) * cellOffset - item.localPosition()[axis()] - edge;
}

void UIScrollSnap::ChoosePage(int page)
{
    scroll->StopMovement();  // a fling would carry it on
    snapVelocity = 0;
    // Without any page the result is -1, which PositionOf answers with the present place or goal.
    currentPageNum = std::min(std::max(page, 0), std::max(totalPageCount, 0) - 1);
    CanvasUpdates::RebuildNow(*scroll->content);  // new items have no place yet
    targetPos = PositionOf(currentPageNum);
}

void UIScrollSnap::JumpToPage(int page)
{
    StopAtPage(page);
    onSelectPage(currentPageNum);
}

void UIScrollSnap::StopAtPage(int page)
{
    // Comes before the glide is ended, because PositionOf falls back on the old target only while
    // gliding.
    ChoosePage(page);
    isGliding = false;
    velocity = 0;
    MoveContentTo(targetPos);
}

/// Hidden during a glide, it would rest between two pages.
void UIScrollSnap::OnDisable()
{
    // A fling that hasn't snapped yet counts too. It has chosen no page, so the content returns to
    // the current one.
    if (scroll && scroll->content && (isGliding || snapVelocity > 0)) StopAtPage(currentPageNum);
}

void UIScrollSnap::ScrollToPage(int page)
{
    ChoosePage(page);
    isGliding = true;
    // Told when the glide starts, not on arrival, and even if clamping has kept the same page.
    onSelectPage(currentPageNum);
}

void UIScrollSnap::JumpToNextPage()
{
    // The items must exist before ScrollToPage measures where their page begins.
    LoadUpTo(currentPageNum + 1);
    ScrollToPage(currentPageNum + 1);
}

void UIScrollSnap::SnapToPage()
{
    // At -500 with a direction of 1 and a page size of 330 this is 1.52, so page 2 is chosen.
    ScrollToPage(Mathx::RoundToInt(-ListDirection(axis()) * position() / pageSize));
}

void UIScrollSnap::OnBeginDrag(PointerEvent& event)
{
    isGliding = false;
    lastPosition = event.position;
}

void UIScrollSnap::OnEndDrag(PointerEvent& event)
{
    if (event.isLost) return StopAtPage(currentPageNum);  // nobody has chosen another
    // The direction makes a swipe towards later pages negative on both axes.
    const float swipe = ListDirection(axis()) * (event.position - lastPosition)[axis()];
    if (swipe == 0 || std::abs(swipe) < dragScrollThreshold)
        ScrollToPage(currentPageNum);
    else if (!useInertance || std::abs(position() - PositionOf(currentPageNum)) < Arrived)  // clamped, it couldn't follow
        swipe < 0 ? JumpToNextPage() : JumpToPreviousPage();
    else if (scroll->velocity[axis()] == 0)
        SnapToPage();  // held still before it was let go
    else
        snapVelocity = std::abs(scroll->velocity[axis()]) * 0.1f;
}

void UIScrollSnap::LateUpdate()
{
    if (isGliding) {
        // The view's elasticity serves as the smoothing time. Unscaled time keeps the glide going
        // while game time is slowed or stopped.
        MoveContentTo(
            Mathx::SmoothDamp(position(), targetPos, velocity, scroll->elasticity, Mathx::Infinity, Time::unscaledDeltaTime));
        const bool hasArrived = std::abs(position() - targetPos) < Arrived;
        if (hasArrived && scroll->velocity[axis()] == 0) isGliding = false, velocity = 0;  // else a fling would carry it on
    }
    // A fling that began at 2000 snaps once it drops below 200. ChoosePage resets `snapVelocity`,
    // so this happens once per fling.
    if (useInertance && snapVelocity > 0 && std::abs(scroll->velocity[axis()]) < snapVelocity) SnapToPage();
}

void UIScrollSnap::Describe(TypeBuilder<UIScrollSnap>& t)
{
    t.Name("Host.UI.UIScrollSnap").Base<Component>();
    t.Property("totalCount", &UIScrollSnap::totalCount, &UIScrollSnap::SetTotalCount);
    t.Saved("dragScrollThreshold", &UIScrollSnap::dragScrollThreshold);
    t.Saved("totalPageCount", &UIScrollSnap::totalPageCount);
    t.Saved("isVertical", &UIScrollSnap::isVertical);
    t.Saved("loadAll", &UIScrollSnap::loadAll);
    t.Saved("useInertance", &UIScrollSnap::useInertance);
    t.Field("updateItemAtEnd", &UIScrollSnap::updateItemAtEnd);
    t.Field("onSelectPage", &UIScrollSnap::onSelectPage);
    t.Method("JumpToPage", &UIScrollSnap::JumpToPage);
    t.Method("JumpToNextPage", &UIScrollSnap::JumpToNextPage);
    t.Method("JumpToPreviousPage", &UIScrollSnap::JumpToPreviousPage);
}

static const Registered<UIScrollSnap> registered;

}
