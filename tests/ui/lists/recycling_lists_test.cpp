#include "core/text.h"
#include "host/ui/controls/scrollbar.h"
#include "host/ui/layout/grid_layout_group.h"
#include "host/ui/layout/layout_element.h"
#include "host/ui/layout/line_layout_group.h"
#include "host/ui/layout/size_fitter.h"
#include "support/clean_log.h"
#include "support/ui_test.h"
#include "ui/lists/recycling/live_list_loop_layout.h"
#include "ui/lists/recycling/loop_scroll_rect.h"
#include "ui/lists/recycling/ui_loop_horizontal_layout.h"
#include "ui/lists/recycling/ui_loop_vertical_layout.h"

#include <numeric>
#include <random>

using namespace Draxen;

namespace
{

constexpr Vector2 ScreenCentre{960, 540};

/// A view of 500 to 500 units with cells of 100, each named after its entry in `data`.
struct Lists : UiTest {
    CleanLog log;
    Ref<RectTransform> content;
    std::vector<int> data, requested;

    Ref<RectTransform> AddAtTopLeft(std::string_view name, Vector2 size, Component* parent)
    {
        RectTransform& rect = Add(name, size, {}, parent)->rectTransform();
        rect.SetAnchorMin({0, 1}), rect.SetAnchorMax({0, 1}), rect.SetPivot({0, 1});
        return &rect;
    }
    template <class T>
    Ref<T> AddView(int axis, int entries)
    {
        const Ref<T> view = Add<T>("list", {500, 500});
        view->gameObject().template AddComponent<Image>();
        view->horizontal = axis == 0, view->vertical = axis == 1;
        view->content = content = AddAtTopLeft("content", {500, 500}, view.Get());
        data.resize(static_cast<size_t>(entries));
        std::iota(data.begin(), data.end(), 0);
        return view;
    }
    Ref<RectTransform> AddCell(int place)
    {
        return AddAtTopLeft(std::to_string(data.at(static_cast<size_t>(place))), {100, 100}, content.Get());
    }
    void DropCell(int place) { DestroyNow(&content->Find(std::to_string(data.at(static_cast<size_t>(place))))->gameObject()); }
    void DropAllCells()
    {
        while (content->childCount() > 0) DestroyNow(&content->Child(0)->gameObject());
    }
    int count() const { return static_cast<int>(data.size()); }

    template <class T>
    Ref<T> AddLayout(int axis, int entries)
    {
        const Ref<T> list = AddView<T>(axis, entries);
        list->spacing = 10;
        list->onAddItem = [this](int index) -> Ref<Object> {
            requested.push_back(index);
            return index >= 1 && index <= count() ? &AddCell(index - 1)->gameObject() : nullptr;
        };
        list->onHideItem = [this](int index) {
            if (!std::exchange(isRemoving, false)) DropCell(index - 1);
        };
        return list;
    }
    bool isRemoving = false;  // the next cell to hide has gone with its entry

    template <class T>
    Ref<T> AddScrollRect(int axis, int entries, int perRow)
    {
        const Ref<T> list = AddView<T>(axis, entries);
        const Ref<GridLayoutGroup> grid = content->gameObject().AddComponent<GridLayoutGroup>();
        grid->SetConstraint(axis == 1 ? GridConstraint::FixedColumnCount : GridConstraint::FixedRowCount);
        grid->SetConstraintCount(perRow);
        grid->SetStartAxis(1 - axis);
        const Ref<SizeFitter> fitter = content->gameObject().AddComponent<SizeFitter>();
        fitter->SetHorizontalFit(FitMode::PreferredSize), fitter->SetVerticalFit(FitMode::PreferredSize);
        list->totalCount = entries;
        list->instantiateItem = [this](int index, bool atStart) {
            requested.push_back(index);
            AddCell(index)->SetSiblingIndex(atStart ? 0 : content->childCount());
        };
        list->returnItem = [this](int index) { DropCell(index); };
        return list;
    }

    void ExpectCells(int first, int end)
    {
        ASSERT_EQ(content->childCount(), end - first);
        for (int i = first; i < end; ++i)
            ASSERT_EQ(content->Child(i - first)->name(), std::to_string(data.at(static_cast<size_t>(i))));
    }
    /// Cells that were there before keep their distance from the finger, whatever comes and goes at the ends.
    void ExpectCellsFollowDrag(int axis, float step)
    {
        Vector2 move;
        move[axis] = step;
        InputDriver::TouchDown(0, ScreenCentre), Step();
        InputDriver::TouchMove(0, move), Step();
        for (int frame = 0; frame < 40; ++frame) {
            const Transform& middle = *content->Child(content->childCount() / 2);
            const std::string entry = middle.name();
            const Vector3 before = middle.position();
            InputDriver::TouchMove(0, move), Step();
            ASSERT_NEAR(content->Find(entry)->position()[axis] - before[axis], step, 0.01f) << frame;
        }
        InputDriver::TouchUp(0), Step();
    }
};

}

TEST_F(Lists, TheFirstFillAsksForNoMoreThanTheViewShows)
{
    const auto list = AddLayout<UILoopVerticalLayout>(1, 0);
    const struct {
        int count, offset;
        bool reverse;
        std::vector<int> requested;
        float height, scrolled;
    } cases[] = {{0, 0, false, {1, -1}, 500, 0},
                 {100, 0, false, {1, 2, 3, 4, 5}, 540, 0},
                 {3, 0, false, {1, 2, 3, 4, 0}, 320, 0},
                 {100, 97, false, {98, 99, 100, 101, 97, 96}, 540, 0},
                 {100, 0, true, {100, 99, 98, 97, 96}, 540, 40}};
    for (const auto& c : cases) {
        DropAllCells();
        data.resize(static_cast<size_t>(c.count));
        requested.clear();
        c.reverse ? list->ReverseRefresh(c.count, c.offset) : list->ForwardRefresh(c.count, c.offset);
        Step();
        EXPECT_EQ(requested, c.requested);
        EXPECT_EQ(content->rect().height, c.height);
        EXPECT_EQ(content->anchoredPosition().y, c.scrolled);
    }
    list->ForwardRefresh(-1, 0);
    EXPECT_EQ(list->totalCount, 0);
    list->rowCount = 0;
    EXPECT_THROW(list->ForwardRefresh(1, 0), std::out_of_range);
}

TEST_F(Lists, ALayoutHoldsItsRangeThroughAnyMixOfChanges)
{
    for (const auto [axis, perRow] : {std::pair{1, 1}, {1, 3}, {0, 1}, {0, 2}}) {
        const Ref<UILoopLayout> list = AddLayout<UILoopLayout>(axis, 0);
        list->rowCount = perRow;
        list->ForwardRefresh(0, 0);
        std::mt19937 random(7);
        const auto upTo = [&](int most) { return static_cast<int>(random() % static_cast<unsigned>(most + 1)); };
        int nextEntry = 0;
        for (int round = 0; round < 200; ++round) {
            switch (round == 0 ? 0 : upTo(4)) {
                case 0:
                    for (int i = upTo(20); i >= 0; --i) data.push_back(nextEntry++);
                    list->UpdateCount(count());
                    break;
                case 1:
                    for (int i = 0; i < 4; ++i) data.insert(data.begin(), nextEntry++);
                    list->IncreaseDataIndex(4);
                    break;
                case 2: {
                    const int index = std::clamp(list->StartIndex() - 2 + upTo(12), 1, count());
                    isRemoving = index >= list->StartIndex() && index <= list->EndIndex();
                    if (isRemoving) DropCell(index - 1);
                    data.erase(data.begin() + index - 1);
                    list->RemoveItem(index);
                    break;
                }
                default:
                    const float way = static_cast<float>(upTo(800) - 400);
                    InputDriver::Drag(ScreenCentre, {way, way});
                    for (int i = upTo(10); i > 0; --i) Step();
            }
            ASSERT_EQ(list->totalCount, count());
            ASSERT_NO_FATAL_FAILURE(ExpectCells(list->StartIndex() - 1, list->EndIndex())) << round;
            ASSERT_LE(content->childCount(), 15 * perRow);
        }
        DestroyNow(&list->gameObject());
    }
}

TEST_F(Lists, RowsComeAndGoWithoutMovingTheOthers)
{
    const auto dragBothWays = [&](ScrollBase& list, int axis) {
        Step();
        const float onward = axis == 1 ? 37 : -37;
        for (const float step : {onward, onward, -onward}) ExpectCellsFollowDrag(axis, step);
        EXPECT_NE(content->Child(0)->name(), "0");
    };
    for (const int axis : {0, 1}) {
        const auto layout = AddLayout<UILoopLayout>(axis, 300);
        layout->rowCount = 2;
        layout->ForwardRefresh(300, 0);
        dragBothWays(*layout, axis);
        DestroyNow(&layout->gameObject());

        for (const bool rebinds : {false, true}) {
            Ref<LoopScrollRect> list;
            if (axis == 1) list = AddScrollRect<LoopVerticalScrollRect>(1, 300, 2);
            if (axis == 0) list = AddScrollRect<LoopHorizontalScrollRect>(0, 300, 2);
            int moved = 0;
            const auto rebind = [&](int from, int to) {
                content->Find(std::to_string(from))->gameObject().name = std::to_string(to);
                ++moved;
            };
            if (rebinds) list->moveItem = rebind;
            list->RefillCells(0);
            dragBothWays(*list, axis);
            for (int i = 0; i < 200; ++i, Step()) ASSERT_NO_FATAL_FAILURE(ExpectCells(list->itemTypeStart, list->itemTypeEnd));
            EXPECT_LT(content->childCount(), 32);
            EXPECT_EQ(moved > 0, rebinds);
            DestroyNow(&list->gameObject());
        }
    }
}

TEST_F(Lists, AListThatAlignsFollowsTheFingerFirst)
{
    for (const bool clamps : {false, true}) {
        const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 100, 1);
        (clamps ? list->forceClampInView : list->inertanceAlign) = true;
        list->RefillCells(0), Step();
        for (const float step : {37.0f, -17.0f}) ExpectCellsFollowDrag(1, step);
        DestroyNow(&list->gameObject());
    }
}

TEST_F(Lists, ReboundCellsMayChangeTheirHeight)
{
    const auto list = AddView<LoopVerticalScrollRect>(1, 300);
    const auto column = content->gameObject().AddComponent<VerticalLayoutGroup>();
    for (const int axis : {0, 1}) column->SetControlsSize(axis, false), column->SetForcesExpand(axis, false);
    content->gameObject().AddComponent<SizeFitter>()->SetVerticalFit(FitMode::PreferredSize);
    const auto show = [](RectTransform& cell, int index) {
        cell.gameObject().name = std::to_string(index);
        cell.SetSizeDelta({100, static_cast<float>(50 + index * 37 % 150)});
    };
    list->movementType = MovementType::Unrestricted;
    list->totalCount = 300;
    list->instantiateItem = [&](int index, bool atStart) {
        const Ref<RectTransform> cell = AddCell(index);
        show(*cell, index);
        if (atStart) cell->SetAsFirstSibling();
    };
    int moved = 0;
    list->moveItem = [&](int from, int to) {
        show(*content->Find(std::to_string(from))->gameObject().rectTransform(), to);
        ++moved;
    };
    list->RefillCells(100);
    Step();
    for (const float step : {37.0f, -37.0f}) ExpectCellsFollowDrag(1, step);
    EXPECT_GT(moved, 10);
}

TEST_F(Lists, TheEndsOfAVerticalListAreToldInOrder)
{
    const auto list = AddLayout<UILoopVerticalLayout>(1, 6);
    std::string told;
    list->onEnterFirst = [&] { told += "enterFirst "; }, list->onExitFirst = [&] { told += "exitFirst "; };
    list->onEnterLast = [&] { told += "enterLast "; }, list->onExitLast = [&] { told += "exitLast "; };
    list->onDragFirstEnd = [&] { told += "firstBack "; }, list->onDragLastEnd = [&] { told += "lastBack "; };
    list->onDragFirst = [&](float by) { told += Format("first{0} ", by); };
    list->onDragLast = [&](float by) { told += Format("last{0} ", by); };
    list->movementType = MovementType::Unrestricted;
    list->ForwardRefresh(6, 0);
    for (const float y : {-20.0f, 0.0f, 50.0f, 180.0f, 150.0f, 0.0f, 150.0f}) content->SetAnchoredPosition({0, y}), Step();
    EXPECT_EQ(told, "exitLast first20 firstBack exitFirst enterLast last30 lastBack enterFirst exitLast exitFirst enterLast ");

    data.push_back(6);
    list->AutoScrollToEnd(7);
    EXPECT_EQ(content->anchoredPosition().y, 260);
    EXPECT_EQ(list->GetFirstShowItemIndex(), 3);
    content->Child(content->childCount() - 1)->gameObject().rectTransform()->SetSizeDelta({100, 150});
    list->RefreshView();
    EXPECT_EQ(content->anchoredPosition().y, 310);

    content->SetAnchoredPosition(content->anchoredPosition() + Vector2(0, 30)), Step();  // a finger pulls at the end
    for (int entry = 7; entry < 30; ++entry) data.push_back(entry);
    list->AutoScrollToEnd(30);
    EXPECT_EQ(list->EndIndex(), 30);
    EXPECT_NEAR(content->anchoredPosition().y, content->rect().height - 500, 0.01f);
}

TEST_F(Lists, ALayoutStaysWhereTheWheelHasTurnedIt)
{
    const auto list = AddLayout<UILoopVerticalLayout>(1, 100);
    list->scrollSensitivity = 110;
    list->ForwardRefresh(100, 0), Step();
    for (const float notches : {1.0f, 20.0f}) InputDriver::MouseMove(ScreenCentre), InputDriver::Scroll(-notches), Step();
    FrameLoop::RunFor(1);
    EXPECT_EQ(list->GetFirstShowItemIndex(), 22);
}

TEST_F(Lists, TheWheelTurnsAScrollRectByItsNotchesUpToItsEnds)
{
    for (const auto movement : {MovementType::Clamped, MovementType::Elastic}) {
        for (const bool aligns : {false, true}) {
            const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 50, 1);
            list->movementType = movement, list->inertanceAlign = aligns;
            list->scrollSensitivity = 70;
            list->RefillCells(0), Step();
            int turned = 0;
            for (const int notches : {1, 1, 1, 1, -60, 1, 100, 100, -1}) {
                InputDriver::MouseMove(ScreenCentre), InputDriver::Scroll(static_cast<float>(-notches));
                FrameLoop::RunFor(3);
                turned = std::clamp(turned + 70 * notches, 0, 4500);
                const float top = content->BoundsIn(list->viewRect()).max().y - 250;
                EXPECT_NEAR(top + static_cast<float>(100 * list->itemTypeStart), turned, 0.1f) << aligns << notches;
                EXPECT_GE(content->childCount(), 5);
            }
            DestroyNow(&list->gameObject());
        }
    }
}

TEST_F(Lists, AListThatIsRefreshedInPlaceStaysUnderTheFinger)
{
    const auto list = AddLayout<UILoopVerticalLayout>(1, 100);
    list->ForwardRefresh(100, 0), Step();
    InputDriver::TouchDown(0, ScreenCentre), Step();
    for (int i = 0; i < 20; ++i) InputDriver::TouchMove(0, {0, 30}), Step();
    const int first = list->GetFirstShowItemIndex();
    EXPECT_GT(first, 3);
    DropAllCells();
    list->ForwardRefresh(100, first - 1);
    InputDriver::TouchMove(0, {0, 1}), Step();
    EXPECT_EQ(list->GetFirstShowItemIndex(), first);
    EXPECT_LT(std::abs(list->velocity.y), 100) << "nor is it flung";
}

TEST_F(Lists, AGridThatIsRefilledInPlaceStaysUnderTheFinger)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 300, 3);
    list->RefillCells(0), Step();
    InputDriver::TouchDown(0, ScreenCentre), Step();
    for (int i = 0; i < 20; ++i) InputDriver::TouchMove(0, {0, 30}), Step();
    FrameLoop::RunFor(1);
    int told = 0;
    list->onValueChanged.Add([&](Vector2) { ++told; });
    for (const auto refill : {&LoopScrollRect::RefillCells, &LoopScrollRect::RefillCellsFromEnd}) {
        (*list.*refill)(60), Step();
        told = 0;
        (*list.*refill)(150), Step();
        EXPECT_GT(told, 0);
        EXPECT_EQ(list->velocity.y, 0) << "nor is it flung";
        const Transform& cell = *content->Child(0);
        const float before = cell.position().y;
        InputDriver::TouchMove(0, {0, 1}), Step();
        EXPECT_NEAR(cell.position().y, before + 1, 0.01f);
    }
}

TEST_F(Lists, AScrolledListWithAScrollbarIsFilledAnewAndToldOnce)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 300, 1);
    list->rectTransform().SetSizeDelta({500, 540});
    const Ref<Scrollbar> bar = Add<Scrollbar>("bar", {20, 500}, {400, 0});
    list->SetScrollbar(1, bar.Get());
    int told = 0;
    list->onValueChanged.Add([&](Vector2) { ++told; });
    list->RefillCells(0), Step();
    EXPECT_EQ(told, 0) << "as it opens";
    InputDriver::TouchDown(0, ScreenCentre), Step();
    for (int i = 0; i < 40; ++i) InputDriver::TouchMove(0, {0, 20}), Step();
    FrameLoop::RunFor(1);
    InputDriver::TouchUp(0), FrameLoop::RunFor(1);
    told = 0;
    list->totalCount = 12;
    list->RefillCells(0), FrameLoop::RunFor(1);
    EXPECT_EQ(content->childCount(), 6) << "as many as its view shows";
    EXPECT_GT(std::exchange(told, 0), 0);
    list->RefillCells(0), FrameLoop::RunFor(1);
    EXPECT_EQ(told, 0);
    for (const auto refill : {&LoopScrollRect::RefillCells, &LoopScrollRect::RefillCellsFromEnd}) {
        for (int i = 0; i < 2; ++i) told = 0, (*list.*refill)(10), FrameLoop::RunFor(1);
        EXPECT_EQ(told, 0);
    }
    for (const int count : {200, 100}) {
        list->totalCount = count, list->RefillCells(0), FrameLoop::RunFor(1);
        EXPECT_NEAR(bar->size(), 5.4f / static_cast<float>(count), 1e-4f);
    }
}

TEST_F(Lists, ARefillBeginsWithItsEntryThoughAScrollbarFollowsRowsOfManyHeights)
{
    const auto list = AddView<LoopVerticalScrollRect>(1, 300);
    list->SetScrollbar(1, Add<Scrollbar>("bar", {20, 500}, {400, 0}).Get());
    const Ref<VerticalLayoutGroup> column = content->gameObject().AddComponent<VerticalLayoutGroup>();
    column->SetControlsSize(1, false), column->SetForcesExpand(1, false);
    content->gameObject().AddComponent<SizeFitter>()->SetVerticalFit(FitMode::PreferredSize);
    list->totalCount = count();
    list->instantiateItem = [this](int index, bool atStart) {
        const Ref<RectTransform> cell = AddCell(index);
        cell->SetSizeDelta({100, 40 + static_cast<float>(index * 37 % 120)});
        cell->SetSiblingIndex(atStart ? 0 : content->childCount());
    };
    list->returnItem = [this](int index) { DropCell(index); };
    for (const int entry : {0, 168, 20, 91, 250, 133, 47, 202, 5, 77}) {
        list->RefillCells(entry), FrameLoop::RunFor(0.2f);
        EXPECT_EQ(content->Child(0)->name(), std::to_string(entry));
        EXPECT_NEAR(content->anchoredPosition().y, 0, 0.01f);
    }
    for (const float place : {1.0f, 0.0f, 0.7f, 1.0f}) {
        list->SetNormalizedPosition(place, 1), FrameLoop::RunFor(0.5f);
        EXPECT_NEAR(list->normalizedPosition(1), place, 0.01f);
        const Bounds cells = content->BoundsIn(list->viewRect());
        EXPECT_TRUE(cells.min().y < -249 && cells.max().y > 249) << place;
        EXPECT_LT(content->childCount(), 20);
    }
}

TEST_F(Lists, AChatFollowsItsEndThoughAFingerPullsThere)
{
    const auto list = AddLayout<UILoopVerticalLayout>(1, 20);
    list->autoScroll = true;
    list->ReverseRefresh(20, 0), Step();
    InputDriver::TouchDown(0, ScreenCentre), Step();
    for (int line = 20; line < 23; ++line) {
        for (int i = 0; i < 3; ++i) InputDriver::TouchMove(0, {0, 20}), Step();
        data.push_back(line);
        list->AutoScrollToEnd(line + 1);
        InputDriver::TouchMove(0, {0, 1}), Step();
    }
    InputDriver::TouchUp(0);
    FrameLoop::RunFor(2);
    EXPECT_EQ(list->EndIndex(), 23);
    EXPECT_NEAR(content->anchoredPosition().y, content->rect().height - 500, 1);

    InputDriver::TouchDown(0, ScreenCentre), Step();
    InputDriver::TouchMove(0, {0, 20}), Step();
    FrameLoop::RunFor(1);  // it rests there
    data.push_back(23);
    list->AutoScrollToEnd(24), Step();
    InputDriver::TouchUp(0);
    for (int i = 0; i < 10; ++i) {
        Step();
        EXPECT_NEAR(content->anchoredPosition().y, content->rect().height - 500, 1);
    }
}

TEST_F(Lists, AChatFollowsItsEndInALowerViewAndInAShorterChannel)
{
    const auto list = AddLayout<UILoopVerticalLayout>(1, 20);
    list->ReverseRefresh(20, 0), Step();
    list->rectTransform().SetSizeDelta({500, 300}), Step();
    EXPECT_NEAR(content->anchoredPosition().y, content->rect().height - 300, 1);

    content->SetAnchoredPosition({0, 300}), Step();  // back among older lines
    DropAllCells(), data.resize(1);
    list->ReverseRefresh(1, 0), Step();
    const auto addLine = [&] { data.push_back(count()), list->AutoScrollToEnd(count()); };
    for (int line = 1; line < 6; ++line) addLine(), Step();
    EXPECT_NEAR(content->anchoredPosition().y, content->rect().height - 300, 1);

    int pages = 0;
    list->onEnterLast = [&] {
        for (int line = 0; line < 20; ++line) data.push_back(count());
        if (++pages < 50) list->UpdateCount(count());
    };
    addLine();
    EXPECT_LE(pages, 1) << "a page that comes at the end isn't scrolled through";
}

TEST_F(Lists, AChatWhoseCellsSizeThemselvesLeavesItsEnd)
{
    const auto list = AddLayout<UILoopVerticalLayout>(1, 100);
    list->onAddItem = [&](int index) -> Ref<Object> {
        if (index < 1 || index > count()) return nullptr;
        const auto cell = AddCell(index - 1);
        cell->SetSizeDelta({100, 40.0f + static_cast<float>(index * 37 % 90)});
        list->RefreshView();
        return &cell->gameObject();
    };
    list->ReverseRefresh(100, 0), Step();
    for (int drag = 0; drag < 3; ++drag) InputDriver::Drag(ScreenCentre, {0, -300}), FrameLoop::RunFor(1);
    EXPECT_LT(list->GetFirstShowItemIndex(), 90);
}

TEST_F(Lists, AListWhoseViewEndsWithACellStaysAtItsTop)
{
    const auto list = AddLayout<UILoopVerticalLayout>(1, 100);
    list->spacing = 0;
    list->ForwardRefresh(100, 0);
    list->RefreshView(), Step();
    EXPECT_EQ(list->GetFirstShowItemIndex(), 1);
    data.push_back(100);
    list->AutoScrollToEnd(101), Step();
    EXPECT_EQ(list->GetFirstShowItemIndex(), 1);
    for (int place = 0; place < content->childCount(); ++place)
        content->Child(place)->gameObject().rectTransform()->SetSizeDelta({100, 20});
    list->RefreshView(), Step();
    EXPECT_EQ(list->GetFirstShowItemIndex(), 1);
    EXPECT_GE(content->rect().height, 500) << "lower cells leave room for more";
    list->rectTransform().SetSizeDelta({500, 900}), Step();
    EXPECT_EQ(list->GetFirstShowItemIndex(), 1);
}

TEST_F(Lists, AListStartsWithItsFirstEntryInAPanelThatIsLowerThanItsTemplate)
{
    const auto panel = Add("panel", {500, 500});
    panel->gameObject().AddComponent<VerticalLayoutGroup>();
    const auto list = AddLayout<UILoopVerticalLayout>(1, 7);
    list->rectTransform().SetSizeDelta({500, 900});
    list->transform().SetParent(&panel->transform());
    list->ForwardRefresh(7, 0), Step();
    EXPECT_EQ(list->viewRect().rect().height, 500);
    EXPECT_EQ(list->GetFirstShowItemIndex(), 1);
}

TEST_F(Lists, AViewThatGrowsIsFilledWithoutAScroll)
{
    const auto layout = AddLayout<UILoopLayout>(1, 100);
    layout->ForwardRefresh(100, 10), Step();
    layout->scrollSensitivity = 330;
    InputDriver::MouseMove(ScreenCentre), InputDriver::Scroll(-1), Step();
    EXPECT_EQ(layout->GetFirstShowItemIndex(), 14);
    layout->rectTransform().SetSizeDelta({500, 2000}), Step();
    EXPECT_GE(content->rect().height, 2000);
    FrameLoop::RunFor(1);
    EXPECT_EQ(layout->GetFirstShowItemIndex(), 14);

    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 30, 1);
    list->RefillCells(0), Step();
    list->rectTransform().SetSizeDelta({500, 1000}), Step();
    EXPECT_GE(content->rect().height, 1000);

    list->RefillCellsFromEnd(0), Step(), Step();
    list->rectTransform().SetSizeDelta({500, 2000}), Step();
    EXPECT_GE(content->rect().height, 2000);
    FrameLoop::RunFor(2);
    EXPECT_EQ(list->itemTypeEnd, 30);
    EXPECT_NEAR(list->normalizedPosition(1), 1, 0.001f);

    list->ignoreSizeFilled = true;
    list->RefillCells(0);
    list->rectTransform().SetSizeDelta({500, 500}), Step();
    list->rectTransform().SetSizeDelta({500, 600}), Step();
    EXPECT_EQ(content->childCount(), 30) << "a refill made them all";
}

TEST_F(Lists, CallbacksMayChangeOrCloseTheirList)
{
    const auto list = AddLayout<UILoopVerticalLayout>(1, 8);
    const auto supply = list->onAddItem;
    list->onAddItem = [&](int index) {
        if (index == 8 && count() == 8) data.insert(data.end(), {8, 9, 10}), list->UpdateCount(11);
        return supply(index);
    };
    list->ForwardRefresh(8, 0);
    Step();
    InputDriver::Drag(ScreenCentre, {0, 400});
    FrameLoop::RunFor(2);
    EXPECT_EQ(std::ranges::count(requested, 8), 1);
    EXPECT_EQ(list->EndIndex(), 11);
    ExpectCells(list->StartIndex() - 1, 11);

    int refreshes = 0;
    list->onDragLast = [&](float) { ++refreshes, list->onDragLast = nullptr, DropAllCells(), list->ForwardRefresh(11, 0); };
    InputDriver::Drag(ScreenCentre, {0, 500});
    EXPECT_EQ(refreshes, 1);
    ExpectCells(list->StartIndex() - 1, list->EndIndex());

    list->onHideItem = [&](int) { list->OnClear(), DestroyLater(&list->gameObject()); };
    InputDriver::Drag(ScreenCentre, {0, -3000});
    InputDriver::Drag(ScreenCentre, {0, 3000});
    EXPECT_FALSE(list);

    const auto grid = AddScrollRect<LoopVerticalScrollRect>(1, 50, 1);
    int fillings = 0;
    grid->scrollCellIndex = [&](int index) {
        if (index == 12 && fillings++ == 0) grid->RefillCells(30);
    };
    grid->RefillCells(10), Step();
    ExpectCells(30, 35);
    EXPECT_EQ(content->anchoredPosition().y, 0);
}

TEST_F(Lists, AListStaysWhereItIsInAPanelThatIsScaledToNothing)
{
    const auto chat = AddLayout<UILoopVerticalLayout>(1, 200);
    chat->ForwardRefresh(200, 50), Step();
    const auto bag = AddScrollRect<LoopVerticalScrollRect>(1, 200, 3);
    const Ref<RectTransform> cells = bag->content;
    bag->RefillCells(60), Step();
    for (const float scale : {0.0f, 0.5f, 0.0f, 1.0f}) {
        for (Component* list : std::initializer_list<Component*>{chat.Get(), bag.Get()}) {
            list->transform().SetLocalScale(Vector3::One * scale);
        }
        FrameLoop::RunFor(0.3f);
        EXPECT_EQ(chat->GetFirstShowItemIndex(), 51);
        EXPECT_EQ(bag->itemTypeStart, 60);
        EXPECT_EQ(cells->anchoredPosition().y, 0);
    }
}

TEST_F(Lists, TheLiveListFeaturesItsFirstThreeCells)
{
    const auto list = AddLayout<LiveListLoopLayout>(1, 30);
    list->rowCount = 3, list->rowSpace = 5, list->spec = true;
    list->ForwardRefresh(30, 0);
    content->Child(0)->gameObject().rectTransform()->SetSizeDelta({205, 210});
    list->RefreshView();
    const Vector2 expected[] = {{0, 0}, {210, 0}, {210, -110}, {0, -220}, {105, -220}, {210, -220}, {0, -330}};
    for (int i = 0; i < 7; ++i) EXPECT_EQ(content->Child(i)->gameObject().rectTransform()->anchoredPosition(), expected[i]) << i;
}

TEST_F(Lists, AScrollRectFillsWrapsAndAligns)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 0, 1);
    list->RefillCells(0);
    EXPECT_FALSE(list->ScrollToContent(0));
    EXPECT_EQ(list->normalizedPosition(1), 0.5f);

    data = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19};
    list->totalCount = count();
    list->RefillCells(0);
    Step();
    EXPECT_EQ(requested, (std::vector{0, 1, 2, 3, 4}));
    std::array<bool, 4> pulled{};
    list->onScrollToEnd = [&](bool top, bool bottom, bool left, bool right) { pulled = {top, bottom, left, right}; };
    InputDriver::Drag(ScreenCentre, {0, -100});
    EXPECT_EQ(pulled, (std::array{true, false, false, false}));

    list->RefillCellsFromEnd(0);
    Step(), Step();
    EXPECT_EQ(list->itemTypeEnd, 20);
    EXPECT_NEAR(list->normalizedPosition(1), 1, 0.001f);

    list->RefillCells(0);
    list->loop = true;
    Step();
    InputDriver::Drag(ScreenCentre, {0, -100});
    EXPECT_EQ(content->Child(-1 - list->itemTypeStart)->name(), "19");
    list->RefillCells(19);
    EXPECT_EQ(content->Child(1)->name(), "0");

    int aligned = -1;
    list->scrollToIndex = [&](int index) { aligned = index; };
    list->inertanceAlign = true;
    InputDriver::Drag(ScreenCentre, {0, 130});
    FrameLoop::RunFor(3);
    EXPECT_NEAR(content->Find(std::to_string(aligned))->position().y, 790, 0.5f) << "the view's top";
}

TEST_F(Lists, AHorizontalListTellsItsEndsAtTheOppositeEdges)
{
    const auto list = AddLayout<UILoopHorizontalLayout>(0, 20);
    std::string told;
    list->onExitFirst = [&] { told += "exit first "; };
    list->onEnterFirst = [&] { told += "enter first "; };
    list->onEnterLast = [&] { told += "enter last "; };
    list->onDragLast = [&](float part) { told += part > 0 && part < 1 ? "drag last " : "? "; };
    list->ForwardRefresh(20, 0);
    EXPECT_EQ(list->RightStatus, ContentStatus::EnterLast);
    EXPECT_EQ(list->LeftStatus, ContentStatus::DragFirst);  // there is more beyond the right edge
    told.clear();
    Step();
    InputDriver::Drag(ScreenCentre, {-3000, 0}, 30);
    FrameLoop::RunFor(2);
    EXPECT_EQ(list->EndIndex(), 20);
    EXPECT_EQ(list->LeftStatus, ContentStatus::EnterFirst);
    EXPECT_EQ(list->RightStatus, ContentStatus::DragLast);
    EXPECT_TRUE(told.starts_with("drag last ")) << told;
    list->OnClear();
    EXPECT_FALSE(list->onDragLast);
}

TEST_F(Lists, AScrollRectShowsItsSidesAndKeepsAPinnedCellInView)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 30, 1);
    std::string told;
    const auto note = [&](std::string_view word) {
        return [&told, word](bool top, bool bottom, bool left, bool right) {
            told += Format("{0}{1}{2}{3}{4} ", word, int{top}, int{bottom}, int{left}, int{right});
        };
    };
    list->dragRemind = note("more");
    list->onScrollToEnd = note("end");
    list->RefillCells(0);
    FrameLoop::RunFor(0.1f);
    EXPECT_EQ(list->normalizedPosition(1), 0);
    InputDriver::Drag(ScreenCentre, {0, -100});
    EXPECT_TRUE(told.ends_with("more0100 end1000 ")) << told;
    FrameLoop::RunFor(1);

    list->SetNormalizedPosition(0.5f, 1);
    FrameLoop::RunFor(0.1f);
    EXPECT_NEAR(list->normalizedPosition(1), 0.5f, 0.05f);
    list->viewRect().SetPivot({0, 1});
    Step();
    const Ref<RectTransform> cell = content->Child(content->childCount() - 1)->gameObject().rectTransform();
    const float bottom = list->viewRect().rect().position().y;
    EXPECT_LT(cell->BoundsIn(list->viewRect()).min().y, bottom);
    list->LockItem(cell.Get(), 0.5f);
    Step();
    EXPECT_NEAR(cell->BoundsIn(list->viewRect()).min().y, bottom, 0.1f);
    list->OnClear();
    EXPECT_FALSE(list->dragRemind || list->instantiateItem);
}

TEST_F(Lists, AScrollRectJumpsBothWays)
{
    for (const auto [perRow, rebinds] : {std::pair{1, false}, {1, true}, {3, false}, {3, true}}) {
        const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 100, perRow);
        list->movementType = MovementType::Clamped;
        if (rebinds) {
            list->moveItem = [&](int from, int to) {
                content->Find(std::to_string(from))->gameObject().name = std::to_string(to);
            };
        }
        list->RefillCells(0);
        Step();
        for (const float place : {1.0f, 0.3f, 0.5f, 0.0f}) {
            list->SetNormalizedPosition(place, 1);
            Step();
            EXPECT_NEAR(list->normalizedPosition(1), place, 1e-4f);
            ASSERT_NO_FATAL_FAILURE(ExpectCells(list->itemTypeStart, list->itemTypeEnd));
            EXPECT_LT(content->childCount(), 14 * perRow);
        }
        DestroyNow(&list->gameObject());
    }
}

TEST_F(Lists, AGridThatGrowsFromItsEndFillsItsView)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 48, 3);
    content->SetAnchorMin({0, 0}), content->SetAnchorMax({0, 0}), content->SetPivot({0, 0});
    list->reverseDirection = true;
    list->movementType = MovementType::Clamped;
    for (const auto refill : {&LoopScrollRect::RefillCells, &LoopScrollRect::RefillCellsFromEnd}) {
        (*list.*refill)(refill == &LoopScrollRect::RefillCells ? 46 : 1);
        Step(), Step();
        const Bounds cells = content->BoundsIn(list->viewRect());
        EXPECT_LE(cells.min().y, -250);
        EXPECT_GE(cells.max().y, 250);
    }
}

TEST_F(Lists, AScrollRectGoesToAnyEntry)
{
    for (const bool clamps : {false, true}) {
        const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 100, 3);
        (clamps ? list->forceClampInView : list->inertanceAlign) = true;
        list->RefillCells(0);
        Step();
        const auto topAfterGoingTo = [&](int entry) {
            EXPECT_TRUE(list->ScrollToContent(entry));
            FrameLoop::RunFor(3);
            const Ref<Transform> cell = content->Find(std::to_string(entry));
            return cell ? 790 - cell->position().y : NAN;
        };
        for (const int entry : {45, 6, 60, 0}) EXPECT_NEAR(topAfterGoingTo(entry), 0, 0.1f) << entry;
        InputDriver::Drag(ScreenCentre, {0, -150});  // past the first row
        FrameLoop::RunFor(3);
        EXPECT_NEAR(topAfterGoingTo(45), 0, 0.1f);
        EXPECT_NEAR(topAfterGoingTo(99), clamps ? 400 : 0, 0.1f);
        for (const float place : {0.5f, 0.49f}) {
            list->SetNormalizedPosition(place, 1);
            FrameLoop::RunFor(1);
            EXPECT_NEAR(list->normalizedPosition(1), place, 1e-4f);
        }
        DestroyNow(&list->gameObject());
    }
}

TEST_F(Lists, AGridReachesItsFirstEntryFromAnywhere)
{
    using Refill = void (LoopScrollRect::*)(int);
    for (const auto [refill, offset] :
         {std::pair<Refill, int>{&LoopScrollRect::RefillCells, 32}, {&LoopScrollRect::RefillCellsFromEnd, 0}}) {
        const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 40, 3);
        (*list.*refill)(offset);
        Step(), Step();
        InputDriver::Drag(ScreenCentre, {0, -2000});
        FrameLoop::RunFor(2);
        ExpectCells(0, list->itemTypeEnd);
        DestroyNow(&list->gameObject());
    }
}

TEST_F(Lists, AColumnOfRowsAlignsThemAndStaysWhereItWasFilled)
{
    for (const bool clamps : {false, true}) {
        const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 50, 1);
        DestroyNow(content->gameObject().GetComponent<GridLayoutGroup>().Get());
        const auto column = content->gameObject().AddComponent<VerticalLayoutGroup>();
        column->SetSpacing(6), column->SetControlsSize(1, false), column->SetForcesExpand(1, false);
        (clamps ? list->forceClampInView : list->inertanceAlign) = true;
        int told = -1;
        list->scrollToIndex = [&](int index) { told = index; };
        const auto expectOnTop = [&](int entry) {
            FrameLoop::RunFor(3);
            const Ref<Transform> cell = content->Find(std::to_string(entry));
            ASSERT_TRUE(cell) << entry;
            EXPECT_NEAR(cell->position().y, 790, 0.1f) << entry << clamps;
        };
        list->RefillCells(0), Step();
        EXPECT_TRUE(list->ScrollToContent(20));
        expectOnTop(20);
        list->RefillCells(0), expectOnTop(0);
        for (const auto [way, entry] : {std::pair{25.0f, 0}, {130.0f, 1}, {-25.0f, 1}, {-400.0f, 0}}) {
            InputDriver::TouchDown(0, ScreenCentre), Step();
            for (int i = 0; i < 5; ++i) InputDriver::TouchMove(0, {0, way / 5}), Step();
            FrameLoop::RunFor(2);  // held still
            InputDriver::TouchUp(0), expectOnTop(entry);
            EXPECT_EQ(told, entry);
        }
        InputDriver::Drag(ScreenCentre, {0, -300}), expectOnTop(0);
        list->scrollSensitivity = 300;
        InputDriver::MouseMove(ScreenCentre), InputDriver::Scroll(-1), FrameLoop::RunFor(3);
        EXPECT_NEAR(content->anchoredPosition().y, 300, 0.1f) << "the wheel's way stays";
        DestroyNow(&list->gameObject());
    }
}

TEST_F(Lists, APickerIsPulledToItsLastEntryAndHeldBackAtItsFirst)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 12, 1);
    list->inertanceAlign = true;
    int chosen = -1;
    list->scrollToIndex = [&](int index) { chosen = index; };
    list->RefillCells(0), Step();
    const auto pull = [&](float way) {
        InputDriver::TouchDown(0, ScreenCentre), Step();
        for (int i = 0; i < 10; ++i) InputDriver::TouchMove(0, {0, way / 10}), Step();
        const float moved = content->anchoredPosition().y;
        FrameLoop::RunFor(1);  // held still
        InputDriver::TouchUp(0), FrameLoop::RunFor(2);
        return moved;
    };
    EXPECT_GT(pull(-400), -300);
    EXPECT_EQ(chosen, 0);
    for (int i = 0; i < 6; ++i) pull(300);
    EXPECT_EQ(chosen, 11);
    const float last = content->anchoredPosition().y;
    EXPECT_LT(pull(400), last + 300);
    EXPECT_EQ(chosen, 11);
}

/// Rows that say their height themselves, and bubbles that get it from their parts.
TEST_F(Lists, AListThatIsFilledFromItsEndWhileHiddenRestsThere)
{
    for (const bool areBubbles : {false, true}) {
        const auto list = AddView<LoopVerticalScrollRect>(1, 300);
        const Ref<VerticalLayoutGroup> column = content->gameObject().AddComponent<VerticalLayoutGroup>();
        column->SetSpacing(10), column->SetForcesExpand(1, false), column->SetPadding({.top = 40, .bottom = 40});
        content->gameObject().AddComponent<SizeFitter>()->SetVerticalFit(FitMode::PreferredSize);
        int made = 0;
        list->instantiateItem = [&](int index, bool atStart) {
            const Ref<RectTransform> cell = AddCell(index);
            cell->SetSiblingIndex(atStart ? 0 : content->childCount()), ++made;
            if (areBubbles) cell->gameObject().AddComponent<VerticalLayoutGroup>()->SetForcesExpand(1, false);
            const Ref<RectTransform> part = areBubbles ? AddAtTopLeft("words", {100, 10}, cell.Get()) : cell;
            part->gameObject().AddComponent<LayoutElement>()->SetPreferred({100, 180 + static_cast<float>(index % 3) * 120});
        };
        list->returnItem = [this](int index) { DropCell(index); };
        for (const int count : {1, 50, 300}) {
            list->gameObject().SetActive(false);
            list->totalCount = count;
            list->RefillCellsFromEnd(0);
            list->gameObject().SetActive(true), Step();
            const RectTransform& last = *content->Child(content->childCount() - 1)->gameObject().rectTransform();
            EXPECT_EQ(last.name(), std::to_string(count - 1));
            if (count > 1) EXPECT_NEAR(last.BoundsIn(list->viewRect()).min().y, -210, 0.01f) << count << areBubbles;
        }
        EXPECT_LT(made, 20);
        list->movementType = MovementType::Unrestricted;
        ExpectCellsFollowDrag(1, -30);
        DestroyNow(&list->gameObject());
    }
}

TEST_F(Lists, AHiddenListStaysWhereItIsSet)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 100, 3);
    list->RefillCells(0), Step();
    for (const float place : {1.0f, 0.5f, 0.4f, 0.02f}) {
        requested.clear();
        list->gameObject().SetActive(false);
        list->SetNormalizedPosition(place, 1);
        list->gameObject().SetActive(true);
        FrameLoop::RunFor(1);
        EXPECT_NEAR(list->normalizedPosition(1), place, 1e-3f);
        EXPECT_LT(requested.size(), 50u);
    }
}

TEST_F(Lists, AGridThatGrowsFromItsEndMakesOnlyTheRowsInView)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 1000, 3);  // the last row has one cell
    content->SetAnchorMin({0, 0}), content->SetAnchorMax({0, 0}), content->SetPivot({0, 0});
    list->reverseDirection = true;
    list->RefillCells(0), Step();
    EXPECT_GE(content->rect().height, 500);
    EXPECT_LT(requested.size(), 30u);
}

TEST_F(Lists, AListOfThousandsGoesToBothItsEnds)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 5000, 1);
    content->gameObject().GetComponent<GridLayoutGroup>()->SetSpacing({0, 6});
    for (const bool rebinds : {false, true}) {
        if (rebinds) {
            list->moveItem = [&](int from, int to) {
                content->Find(std::to_string(from))->gameObject().name = std::to_string(to);
            };
        }
        list->RefillCells(0), Step();
        list->SetNormalizedPosition(1, 1), Step();
        EXPECT_EQ(list->itemTypeEnd, 5000);
        EXPECT_NEAR(content->Find("4999")->position().y - 100, 290, 1);
        list->SetNormalizedPosition(0, 1), Step();
        EXPECT_EQ(list->itemTypeStart, 0);
        EXPECT_NEAR(content->Child(0)->position().y, 790, 1);
    }
    list->totalCount = 200;
    list->RefillCells(0), Step();
    list->SetNormalizedPosition(1, 1), Step();
    list->RefillCells(0);
    list->rectTransform().SetSizeDelta({500, 900}), Step();  // in the same frame
    EXPECT_GE(content->rect().height, 900);

    content->SetAnchorMin({0, 0}), content->SetAnchorMax({0, 0}), content->SetPivot({0, 0});
    list->reverseDirection = true;
    list->totalCount = 5000;
    list->RefillCells(0), Step();
    EXPECT_EQ(list->itemTypeEnd, 5000);
    requested.clear();
    for (const float place : {0.0f, 0.5f, 1.0f}) {
        list->SetNormalizedPosition(place, 1), Step();
        EXPECT_NEAR(list->normalizedPosition(1), place, 1e-4f);
        const Bounds cells = content->BoundsIn(list->viewRect());
        EXPECT_TRUE(cells.min().y <= -449 && cells.max().y >= 449) << place;
    }
    EXPECT_LT(requested.size(), 100u);
}
