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

void UIScrollSnap::Awake()
{
    _scroll = gameObject().GetComponent<ScrollView>();
    const GameObject& content = _scroll->content->gameObject();
    _gridLayoutGroup = content.GetComponent<GridLayoutGroup>();
    if (const Ref<SizeFitter> fitter = content.GetComponent<SizeFitter>(); fitter && !loadAll) fitter->SetEnabled(false);
}

// ---- loading

void UIScrollSnap::SetTotalCount(int count)
{
    _totalCount = CheckedListNumber(count, "count", 0);
    Init();
}

void UIScrollSnap::Init()
{
    _scroll->onValueChanged.Remove(this);
    _scroll->onValueChanged.Add(this, &UIScrollSnap::OnScroll);
    RestoreMovementType();
    if (!_gridLayoutGroup) return GameLog::Error("can not find cell size");

    const float cellSize = (_gridLayoutGroup->cellSize() + _gridLayoutGroup->spacing())[axis()];
    const float rows = cellSize > 0 ? std::max(std::floor(_scroll->viewRect().rect().size()[axis()] / cellSize), 1.0f) : 1;
    _cellOffset = _gridLayoutGroup->padding().Before(axis());
    _cellPerPage = std::max(Mathx::ToInt(rows * static_cast<float>(_gridLayoutGroup->constraintCount())), 1);
    _pageSize = cellSize * rows;
    _endIdx = 0;
    LoadPage();
    totalPageCount = PagesFor(_totalCount);
}

int UIScrollSnap::PagesFor(int items) const
{
    return items / _cellPerPage + (items % _cellPerPage != 0 ? 1 : 0);
}

void UIScrollSnap::LoadPage()
{
    for (int wanted = loadAll ? _totalCount : _cellPerPage; wanted > 0 && _endIdx < _totalCount; --wanted)
        updateItemAtEnd(++_endIdx);
    Vector2 size = _scroll->content->sizeDelta();
    const float rest = _scroll->viewRect().rect().size()[axis()] - _pageSize;  // beside a page; the last one needs it too
    size[axis()] = _pageSize * static_cast<float>(PagesFor(_endIdx)) + std::max(rest, 0.0f);
    _scroll->content->SetSizeDelta(size);
}

void UIScrollSnap::OnScroll(Vector2 normalizedPosition)
{
    const float fromStart = isVertical ? 1 - normalizedPosition.y : normalizedPosition.x;
    if (fromStart <= 0 || _endIdx >= _totalCount) return RestoreMovementType();
    if (!_oldMovementType) _oldMovementType = std::exchange(_scroll->movementType, MovementType::Unrestricted);
    LoadPage();
}

void UIScrollSnap::RestoreMovementType()
{
    if (_oldMovementType) _scroll->movementType = *std::exchange(_oldMovementType, std::nullopt);
}

// ---- pages

float UIScrollSnap::position() const
{
    return _scroll->content->anchoredPosition()[axis()];
}

void UIScrollSnap::MoveContentTo(float to)
{
    Vector2 place = _scroll->content->anchoredPosition();
    place[axis()] = to;
    _scroll->content->SetAnchoredPosition(place);
}

float UIScrollSnap::pageNumToPosition(int page) const
{
    const int64_t firstItem = int64_t{_cellPerPage} * page;
    if (firstItem < 0 || firstItem >= _scroll->content->childCount()) return position();
    return _cellOffset - _scroll->content->Child(static_cast<int>(firstItem))->localPosition()[axis()];
}

void UIScrollSnap::ChoosePage(int page)
{
    _scroll->StopMovement();  // a fling would carry it on
    _snapVelocity = 0;
    currentPageNum = std::min(std::max(page, 0), std::max(totalPageCount, 0) - 1);
    const int loaded = _endIdx;
    while (_endIdx < _totalCount && PagesFor(_endIdx) <= currentPageNum) LoadPage();
    if (_endIdx != loaded) CanvasUpdates::RebuildNow(*_scroll->content);
}

void UIScrollSnap::JumpToPage(int page)
{
    ChoosePage(page);
    StopAtPage();
    onSelectPage(currentPageNum);
}

void UIScrollSnap::StopAtPage()
{
    targetPos = pageNumToPosition(currentPageNum);
    _isLerp = false;
    _velocity = 0;
    MoveContentTo(targetPos);
}

/// Hidden during a glide, it would rest between two pages.
void UIScrollSnap::OnDisable()
{
    if (_scroll && _scroll->content && (_isLerp || _snapVelocity > 0)) StopAtPage();
    _snapVelocity = 0;
}

void UIScrollSnap::ScrollToPage(int page)
{
    ChoosePage(page);
    targetPos = pageNumToPosition(currentPageNum);
    _isLerp = true;
    onSelectPage(currentPageNum);
}

void UIScrollSnap::SnapToPage()
{
    ScrollToPage(Mathx::RoundToInt(-ListDirection(axis()) * position() / _pageSize));
}

void UIScrollSnap::OnBeginDrag(PointerEvent& event)
{
    _isLerp = false;
    lastPosition = event.position;
}

void UIScrollSnap::OnEndDrag(PointerEvent& event)
{
    if (event.isLost) {  // nobody has chosen a page
        ChoosePage(currentPageNum);
        return StopAtPage();
    }
    const float swipe = ListDirection(axis()) * (event.position - lastPosition)[axis()];
    if (std::abs(swipe) < dragScrollThreshold)
        ScrollToPage(currentPageNum);
    else if (useInertance && _scroll->velocity[axis()] == 0)
        SnapToPage();  // held still before it was let go
    else if (useInertance)
        _snapVelocity = std::abs(_scroll->velocity[axis()]) * 0.1f;
    else if (swipe < -dragScrollThreshold)
        JumpToNextPage();
    else if (swipe > dragScrollThreshold)
        JumpToPreviousPage();
}

void UIScrollSnap::LateUpdate()
{
    constexpr float Arrived = 0.01f;
    if (_isLerp) {
        MoveContentTo(
            Mathx::SmoothDamp(position(), targetPos, _velocity, _scroll->elasticity, Mathx::Infinity, Time::unscaledDeltaTime));
        const bool hasArrived = std::abs(position() - targetPos) < Arrived;
        if (hasArrived && _scroll->velocity[axis()] == 0) _isLerp = false, _velocity = 0;  // else a fling would carry it on
    }
    if (useInertance && _snapVelocity > 0 && std::abs(_scroll->velocity[axis()]) < _snapVelocity) SnapToPage();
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
