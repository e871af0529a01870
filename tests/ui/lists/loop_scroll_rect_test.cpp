/*
 * Scroll rects are filled, dragged, wheeled and sent to places, and the resulting cells are
 * measured against the view. A typical test gets its list from the fixture, sets modes and
 * callbacks, calls a refill and lets a frame pass so that layout is done before it measures. World
 * positions are compared with the view's top at 790, bounds within the view with plus or minus
 * half its height. Tests that repeat for several modes destroy the list at the end of a round.
 */
#include "ui/lists/recycling/loop_scroll_rect.h"
#include "core/text.h"
#include "host/ui/controls/scrollbar.h"
#include "host/ui/layout/layout_element.h"
#include "host/ui/layout/line_layout_group.h"
#include "ui/lists/lists_fixture.h"

TEST_F(Lists, AListThatAlignsFollowsTheFingerFirst)
{
    for (const bool clamps : {false, true}) {
        // One flag per round, so that both ways of aligning are tried apart from each other.
        const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 100, 1);
        (clamps ? list->forceClampInView : list->inertanceAlign) = true;
        list->RefillCells(0), Step();
        // Each call moves the finger 41 times: 1517 units forward, then 697 back, which stays
        // clear of the first entry. Any pull towards a row during the drag would show as a step of
        // the wrong size.
        for (const float step : {37.0f, -17.0f}) ExpectCellsFollowDrag(1, step);
        DestroyNow(&list->gameObject());
    }
}

TEST_F(Lists, APinnedCellThatIsInViewStopsNoSpring)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 100, 1);
    // Puts y = 0 at the view's top, which the last check relies on.
    list->rectTransform().SetPivot({0.5f, 1});
    list->inertanceAlign = true;
    list->RefillCells(20), Step();
    // Entry 22 is the third cell and remains in view throughout, so its lock has nothing to
    // correct and must not hold back the spring.
    list->LockItem(content->Child(2)->gameObject().rectTransform(), 9);
    // When the list picks the entry to align with, that entry's cell is locked in turn.
    list->scrollToIndex = [&](int index) {
        list->LockItem(content->Find(std::to_string(index))->gameObject().rectTransform(), 0);
    };
    InputDriver::Drag(InputDriver::CentreOf(list->gameObject()), {0, 30}, 60), FrameLoop::RunFor(2);
    // The list began with 20 and was pushed on a little, so the spring must bring 21 to the top.
    EXPECT_NEAR(content->Find("21")->gameObject().rectTransform()->BoundsIn(list->viewRect()).max().y, 0, 0.1f);
}

TEST_F(Lists, AReversedListThatAlignsCanBeDraggedToItsFirstEntry)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 30, 1);
    // Anchored at the bottom left, the content grows upwards, as `reverseDirection` needs.
    content->SetAnchorMin({0, 0}), content->SetAnchorMax({0, 0}), content->SetPivot({0, 0});
    list->reverseDirection = list->forceClampInView = true;
    list->RefillCells(0), Step();
    // Twelve pulls make 3600 units, more than the 2500 that 30 entries reach beyond the view.
    for (int i = 0; i < 12; ++i) InputDriver::Drag(ScreenCentre, {0, -300}), FrameLoop::RunFor(1);
    EXPECT_EQ(list->itemTypeStart, 0);
    EXPECT_NEAR(content->BoundsIn(list->viewRect()).max().y, 250, 0.1f);
    // Goes far, then to the next row, then back. All three have enough entries after them to be
    // able to stand at the top.
    for (const int entry : {20, 21, 7}) {
        EXPECT_TRUE(list->ScrollToContent(entry));
        FrameLoop::RunFor(3);
        const RectTransform& cell = *content->Find(std::to_string(entry))->gameObject().rectTransform();
        EXPECT_NEAR(cell.BoundsIn(list->viewRect()).max().y, 250, 0.1f) << entry;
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
        // Heights run from 50 to 199: entry 100 gives 3700 % 150 = 100 and so 150, entry 101 gives
        // 187. Neighbours differ, so a rebound cell really changes its size.
        cell.SetSizeDelta({100, static_cast<float>(50 + index * 37 % 150)});
    };
    list->movementType = MovementType::Unrestricted;
    list->totalCount = 300;
    list->instantiateItem = [&](int index, bool atStart) {
        const Ref<RectTransform> cell = AddCell(index);
        show(*cell, index);
        // A new cell is already the last child, so only one for the start has to be moved.
        if (atStart) cell->SetAsFirstSibling();
    };
    int moved = 0;
    // The cell is kept and takes the name and height of its new entry, which must not shift the
    // cells that stay.
    list->moveItem = [&](int from, int to) {
        show(*content->Find(std::to_string(from))->gameObject().rectTransform(), to);
        ++moved;
    };
    // Starts far from both ends: 1517 units are at most some 30 rows of the lowest height.
    list->RefillCells(100);
    Step();
    for (const float step : {37.0f, -37.0f}) ExpectCellsFollowDrag(1, step);
    // Without this the test could pass with no cell ever rebound.
    EXPECT_GT(moved, 10);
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
            // The way expected is 70, 140, 210, 280, then 0 as 60 notches back are cut off, 70,
            // 4500 twice, and 4430.
            for (const int notches : {1, 1, 1, 1, -60, 1, 100, 100, -1}) {
                // The sign is turned: a negative scroll moves on through the list.
                InputDriver::MouseMove(ScreenCentre), InputDriver::Scroll(static_cast<float>(-notches));
                FrameLoop::RunFor(3);
                // Fifty rows of 100 less the view's 500 leave 4500 units to scroll.
                turned = std::clamp(turned + 70 * notches, 0, 4500);
                const float top = content->BoundsIn(list->viewRect()).max().y - 250;
                // Cells above the view may have been returned, so the content's own offset isn't
                // the whole way. With `itemTypeStart` 2 and 80 units still above, 280 have been
                // scrolled.
                EXPECT_NEAR(top + static_cast<float>(100 * list->itemTypeStart), turned, 0.1f) << aligns << notches;
                EXPECT_GE(content->childCount(), 5);
            }
            DestroyNow(&list->gameObject());
        }
    }
}

TEST_F(Lists, AGridThatIsRefilledInPlaceStaysUnderTheFinger)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 300, 3);
    list->RefillCells(0), Step();
    InputDriver::TouchDown(0, ScreenCentre), Step();
    for (int i = 0; i < 20; ++i) InputDriver::TouchMove(0, {0, 30}), Step();
    // The finger rests but stays down, so the refills below happen in the middle of a drag.
    FrameLoop::RunFor(1);
    int told = 0;
    list->onValueChanged.Add([&](Vector2) { ++told; });
    for (const auto refill : {&LoopScrollRect::RefillCells, &LoopScrollRect::RefillCellsFromEnd}) {
        (*list.*refill)(60), Step();
        // Counts only what the second refill tells, not the first one that set the list up.
        told = 0;
        (*list.*refill)(150), Step();
        EXPECT_GT(told, 0);
        EXPECT_EQ(list->velocity.y, 0) << "nor is it flung";
        const Transform& cell = *content->Child(0);
        const float before = cell.position().y;
        InputDriver::TouchMove(0, {0, 1}), Step();
        // One unit of finger is one unit of cell: the drag goes on from the refilled place, not
        // from where the finger first went down.
        EXPECT_NEAR(cell.position().y, before + 1, 0.01f);
    }
}

TEST_F(Lists, AScrolledListWithAScrollbarIsFilledAnewAndToldOnce)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 300, 1);
    // A view of 540 shows 5.4 rows, hence the 6 cells and the 5.4 further down.
    list->rectTransform().SetSizeDelta({500, 540});
    const Ref<Scrollbar> bar = Add<Scrollbar>("bar", {20, 500}, {400, 0});
    list->SetScrollbar(1, bar.Get());
    int told = 0;
    list->onValueChanged.Add([&](Vector2) { ++told; });
    list->RefillCells(0), Step();
    EXPECT_EQ(told, 0) << "as it opens";
    InputDriver::TouchDown(0, ScreenCentre), Step();
    // Scrolls 800 units, so that the refill below really changes the place and has something to
    // tell.
    for (int i = 0; i < 40; ++i) InputDriver::TouchMove(0, {0, 20}), Step();
    FrameLoop::RunFor(1);
    InputDriver::TouchUp(0), FrameLoop::RunFor(1);
    told = 0;
    list->totalCount = 12;
    list->RefillCells(0), FrameLoop::RunFor(1);
    EXPECT_EQ(content->childCount(), 6) << "as many as its view shows";
    EXPECT_GT(std::exchange(told, 0), 0);
    // The same refill again changes nothing, so listeners must hear nothing.
    list->RefillCells(0), FrameLoop::RunFor(1);
    EXPECT_EQ(told, 0);
    for (const auto refill : {&LoopScrollRect::RefillCells, &LoopScrollRect::RefillCellsFromEnd}) {
        // `told` is reset in both rounds, so only the second, which repeats the first, counts in
        // the check.
        for (int i = 0; i < 2; ++i) told = 0, (*list.*refill)(10), FrameLoop::RunFor(1);
        EXPECT_EQ(told, 0);
    }
    for (const int count : {200, 100}) {
        list->totalCount = count, list->RefillCells(0), FrameLoop::RunFor(1);
        // The bar shows the view's share of the list: 540 of 20000 units is 0.027, and 540 of
        // 10000 is 0.054.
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
        // Heights run from 40 to 159; entry 20 gives 740 % 120 = 20 and so 60. The list can't work
        // out its length from a single row.
        cell->SetSizeDelta({100, 40 + static_cast<float>(index * 37 % 120)});
        cell->SetSiblingIndex(atStart ? 0 : content->childCount());
    };
    list->returnItem = [this](int index) { DropCell(index); };
    // The jumps go back and forth, so each refill starts from an unrelated place that must leave
    // no trace.
    for (const int entry : {0, 168, 20, 91, 250, 133, 47, 202, 5, 77}) {
        list->RefillCells(entry), FrameLoop::RunFor(0.2f);
        EXPECT_EQ(content->Child(0)->name(), std::to_string(entry));
        // The entry must start exactly at the view's top; setting the scrollbar must not push the
        // content.
        EXPECT_NEAR(content->anchoredPosition().y, 0, 0.01f);
    }
    for (const float place : {1.0f, 0.0f, 0.7f, 1.0f, 0.3f, 1.0f}) {
        if (place == 0.3f) list->movementType = MovementType::Clamped;  // no spring corrects it
        list->SetNormalizedPosition(place, 1), FrameLoop::RunFor(0.5f);
        EXPECT_NEAR(list->normalizedPosition(1), place, 0.01f);
        const Bounds cells = content->BoundsIn(list->viewRect());
        // The cells have to cover the view from -250 to 250, with one unit to spare.
        EXPECT_TRUE(cells.min().y < -249 && cells.max().y > 249) << place;
        EXPECT_LT(content->childCount(), 20);
    }
    // The last place was 1, so when the view grows by 300 the list must follow with its end to the
    // new bottom at -400.
    list->rectTransform().SetSizeDelta({500, 800}), FrameLoop::RunFor(1);
    EXPECT_NEAR(content->BoundsIn(list->viewRect()).min().y, -400, 0.1f) << "at the end of a view that has grown";
    list->movementType = MovementType::Elastic, list->forceClampInView = true;
    for (const int entry : {0, 299, 9, 0}) {
        list->ScrollToContent(entry), FrameLoop::RunFor(5);
        // The speed must be exactly 0; two corrections that answer each other would keep it alive.
        EXPECT_EQ(list->velocity.y, 0) << "it doesn't tremble";
    }
}

TEST_F(Lists, AScrollRectFillsWrapsAndAligns)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 0, 1);
    // With no entries nothing can be scrolled to, and the position reads 0.5 instead of a division
    // by zero.
    list->RefillCells(0);
    EXPECT_FALSE(list->ScrollToContent(0));
    EXPECT_EQ(list->normalizedPosition(1), 0.5f);

    data = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19};
    list->totalCount = count();
    list->RefillCells(0);
    Step();
    // Five cells of 100 fill the view exactly, and none is made in advance.
    EXPECT_EQ(requested, (std::vector{0, 1, 2, 3, 4}));
    std::array<bool, 4> pulled{};
    list->onScrollToEnd = [&](bool top, bool bottom, bool left, bool right) { pulled = {top, bottom, left, right}; };
    // Pulling down at the first entry goes beyond the top, so only the first flag is set.
    InputDriver::Drag(ScreenCentre, {0, -100});
    EXPECT_EQ(pulled, (std::array{true, false, false, false}));

    list->RefillCellsFromEnd(0);
    Step(), Step();
    // `itemTypeEnd` is the entry after the last, so 20 means that entry 19 has a cell.
    EXPECT_EQ(list->itemTypeEnd, 20);
    EXPECT_NEAR(list->normalizedPosition(1), 1, 0.001f);

    list->RefillCells(0);
    list->loop = true;
    Step();
    InputDriver::Drag(ScreenCentre, {0, -100});
    // Entries before 0 have negative numbers. If `itemTypeStart` is -2, child 0 is "18" and child
    // 1, at -1 + 2, is "19".
    EXPECT_EQ(content->Child(-1 - list->itemTypeStart)->name(), "19");
    list->RefillCells(19);
    // Entry 19 is child 0, and the round goes on with entry 0.
    EXPECT_EQ(content->Child(1)->name(), "0");

    int aligned = -1;
    list->scrollToIndex = [&](int index) { aligned = index; };
    list->inertanceAlign = true;
    InputDriver::Drag(ScreenCentre, {0, 130});
    FrameLoop::RunFor(3);
    EXPECT_NEAR(content->Find(std::to_string(aligned))->position().y, 790, 0.5f) << "the view's top";
}

TEST_F(Lists, AnEndlessRoundDropsItsCellsWhicheverWayItIsDragged)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 20, 1);
    list->loop = true;
    list->RefillCells(0), Step();
    // The second drag undoes the first and the third goes past the start, so cells have to be
    // dropped at both ends.
    for (const float way : {900.0f, -900.0f, -900.0f}) {
        InputDriver::Drag(ScreenCentre, {0, way}, 60), FrameLoop::RunFor(3);
        EXPECT_LT(content->childCount(), 20) << "no entry is there twice";
    }
}

TEST_F(Lists, AScrollRectShowsItsSidesAndKeepsAPinnedCellInView)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 30, 1);
    std::string told;
    const auto note = [&](std::string_view word) {
        return [&told, word](bool top, bool bottom, bool left, bool right) {
            // The flags are written in the order top, bottom, left, right, so "more0100" says
            // there is more below only.
            told += Format("{0}{1}{2}{3}{4} ", word, int{top}, int{bottom}, int{left}, int{right});
        };
    };
    list->dragRemind = note("more");
    list->onScrollToEnd = note("end");
    list->RefillCells(0);
    FrameLoop::RunFor(0.1f);
    EXPECT_EQ(list->normalizedPosition(1), 0);
    InputDriver::Drag(ScreenCentre, {0, -100});
    // Earlier calls may stand before these two, so only the end of the text is compared.
    EXPECT_TRUE(told.ends_with("more0100 end1000 ")) << told;
    FrameLoop::RunFor(1);

    list->SetNormalizedPosition(0.5f, 1);
    FrameLoop::RunFor(0.1f);
    EXPECT_NEAR(list->normalizedPosition(1), 0.5f, 0.05f);
    // From here on the view's top is y = 0 and its bottom -500 in its own space, which
    // `expectStaysInView` uses.
    list->viewRect().SetPivot({0, 1});
    Step();
    const Ref<RectTransform> cell = content->Child(content->childCount() - 1)->gameObject().rectTransform();
    const float bottom = list->viewRect().rect().position().y;
    // The last cell must hang out at the bottom, or the lock would have nothing to do.
    EXPECT_LT(cell->BoundsIn(list->viewRect()).min().y, bottom);
    list->LockItem(cell.Get(), 0.5f);
    Step();
    // The list moves just far enough for the cell's lower edge to meet the view's.
    EXPECT_NEAR(cell->BoundsIn(list->viewRect()).min().y, bottom, 0.1f);
    FrameLoop::RunFor(1);
    const auto expectStaysInView = [&](int place) {
        const Ref<RectTransform> pinned = content->Child(place)->gameObject().rectTransform();
        list->LockItem(pinned.Get(), 0), FrameLoop::RunFor(2);
        const Bounds box = pinned->BoundsIn(list->viewRect());
        EXPECT_TRUE(box.min().y > bottom - 0.1f && box.max().y < 0.1f) << place;
    };
    // The list is flung when the cell is pinned, and the pin must win over the speed.
    list->velocity = {0, 2000};
    expectStaysInView(1);
    list->inertanceAlign = true;
    expectStaysInView(0), expectStaysInView(content->childCount() - 1);
    // The scroll to entry 0 has only just begun when another cell is pinned, which takes over.
    list->ScrollToContent(0), Step();
    expectStaysInView(content->childCount() / 2);
    list->inertanceAlign = false, list->forceClampInView = true;
    for (int i = 0; i < 5; ++i) InputDriver::Drag(ScreenCentre, {0, 900}), FrameLoop::RunFor(2);  // beyond its end
    expectStaysInView(0);
    list->OnClear();
    // Clearing must let go of the callbacks, here one that reports and one that makes cells.
    EXPECT_FALSE(list->dragRemind || list->instantiateItem);
}

TEST_F(Lists, AScrollRectJumpsBothWays)
{
    // One and three per row, each with cells made anew and with cells rebound by `moveItem`.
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
        // Goes to the end, back, on again and to the start, so that both directions of a jump are
        // used.
        for (const float place : {1.0f, 0.3f, 0.5f, 0.0f}) {
            list->SetNormalizedPosition(place, 1);
            Step();
            EXPECT_NEAR(list->normalizedPosition(1), place, 1e-4f);
            // The macro turns a fatal failure inside `ExpectCells` into one that ends this test as
            // well.
            ASSERT_NO_FATAL_FAILURE(ExpectCells(list->itemTypeStart, list->itemTypeEnd));
            // Five or six rows fill the view, so a jump mustn't leave the rows it passed behind.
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
    // An offset of 46 of 48 leaves too few entries on one side to fill the view, so the other side
    // has to help. An offset of 1 doesn't fall on a border of the rows of three.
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
        // Gives how far the entry's top is below the view's. A missing cell gives NAN, which no
        // comparison accepts, so it fails too.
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
        // Entry 99 is alone in the last row. Clamping stops with that row at the view's bottom,
        // 400 below the top; the other mode pulls it up to the top.
        EXPECT_NEAR(topAfterGoingTo(99), clamps ? 400 : 0, 0.1f);
        // A place that was set must stand, though both modes align after a drag; the small second
        // move must not be swallowed either.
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
    // Entry 32 is the third in its row, and the last of the 14 rows holds entry 39 alone. From
    // either start, rows must still be cut so that entry 0 begins one.
    for (const auto [refill, offset] :
         {std::pair<Refill, int>{&LoopScrollRect::RefillCells, 32}, {&LoopScrollRect::RefillCellsFromEnd, 0}}) {
        const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 40, 3);
        (*list.*refill)(offset);
        Step(), Step();
        // Pulls 2000 units, more than the 1400 of all rows together.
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
        // The grid goes first, so that the column alone places the cells.
        DestroyNow(content->gameObject().GetComponent<GridLayoutGroup>().Get());
        const auto column = content->gameObject().AddComponent<VerticalLayoutGroup>();
        // With the spacing, a row takes 106 units, the step that the drags below are measured by.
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
        // The refill must also end whatever the scroll to 20 left over, or the list would drift
        // off entry 0.
        list->RefillCells(0), expectOnTop(0);
        // The nearest row wins: 25 of 106 falls back to 0, 130 passes one row and rests at 1, 25
        // back returns to 1, and 400 back ends at the first.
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
        // 300 is no multiple of 106, so a list that aligned after the wheel would end at 318
        // instead.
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
        // Read while the finger is down, before the spring brings the content back.
        const float moved = content->anchoredPosition().y;
        FrameLoop::RunFor(1);  // held still
        InputDriver::TouchUp(0), FrameLoop::RunFor(2);
        return moved;
    };
    // Beyond the first entry the content resists: a pull of 400 moves it by less than 300.
    EXPECT_GT(pull(-400), -300);
    EXPECT_EQ(chosen, 0);
    // Six pulls make 1800 units, more than the 1100 that bring the last of 12 entries to the top.
    for (int i = 0; i < 6; ++i) pull(300);
    EXPECT_EQ(chosen, 11);
    const float last = content->anchoredPosition().y;
    // The last entry is already at the top, so a further pull meets the same resistance and
    // changes no choice.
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
            // Heights are 180, 300 and 420 in turn. A bubble's cell gets them only through the
            // layout of its part, after the cell was made.
            part->gameObject().AddComponent<LayoutElement>()->SetPreferred({100, 180 + static_cast<float>(index % 3) * 120});
        };
        list->returnItem = [this](int index) { DropCell(index); };
        // `data` keeps its 300 entries, so a smaller count never asks for one that isn't there.
        for (const int count : {1, 50, 300}) {
            list->gameObject().SetActive(false);
            list->totalCount = count;
            list->RefillCellsFromEnd(0);
            // The list was filled while inactive, and one frame must be enough for the end to be
            // in place.
            list->gameObject().SetActive(true), Step();
            const RectTransform& last = *content->Child(content->childCount() - 1)->gameObject().rectTransform();
            EXPECT_EQ(last.name(), std::to_string(count - 1));
            // The padding of 40 keeps the last cell above the view's bottom: -250 + 40 = -210. A
            // single cell of 180 is shorter than the view and has no end to rest at.
            if (count > 1) EXPECT_NEAR(last.BoundsIn(list->viewRect()).min().y, -210, 0.01f) << count << areBubbles;
        }
        // Counts all three fills together. A list that took cells without a known height for empty
        // would make far too many.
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
        // Cleared per place, so the limit below holds for a single jump, however far it goes.
        requested.clear();
        list->gameObject().SetActive(false);
        list->SetNormalizedPosition(place, 1);
        list->gameObject().SetActive(true);
        FrameLoop::RunFor(1);
        EXPECT_NEAR(list->normalizedPosition(1), place, 1e-3f);
        EXPECT_LT(requested.size(), 50u);
    }
}

TEST_F(Lists, AListThatIsHiddenFarBeyondItsEndKeepsItsPlace)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 44, 1);
    list->RefillCells(0), Step();
    // Puts the content's top 1200 below the view's, so no cell is in view when the list is hidden.
    content->SetAnchoredPosition({0, -1200});
    list->gameObject().SetActive(false);
    list->SetNormalizedPosition(0.1f, 1);
    list->gameObject().SetActive(true), Step();
    // The place set while hidden must win over the stray offset.
    EXPECT_NEAR(list->normalizedPosition(1), 0.1f, 0.01f);
}

TEST_F(Lists, AGridThatGrowsFromItsEndMakesOnlyTheRowsInView)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 1000, 3);  // the last row has one cell
    content->SetAnchorMin({0, 0}), content->SetAnchorMax({0, 0}), content->SetPivot({0, 0});
    list->reverseDirection = true;
    list->RefillCells(0), Step();
    EXPECT_GE(content->rect().height, 500);
    // Five rows of three fill the view, so 30 requests leave room for a few more rows but not for
    // the whole list.
    EXPECT_LT(requested.size(), 30u);
}

TEST_F(Lists, AListOfThousandsGoesToBothItsEnds)
{
    const auto list = AddScrollRect<LoopVerticalScrollRect>(1, 5000, 1);
    // Each row takes 106 units, so the list is 5000 * 106 - 6 = 529994 long and small errors per
    // row would add up.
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
        // `position()` is the top left corner, so 100 less is the cell's lower edge, which must
        // meet the view's bottom at 290.
        EXPECT_NEAR(content->Find("4999")->position().y - 100, 290, 1);
        list->SetNormalizedPosition(0, 1), Step();
        EXPECT_EQ(list->itemTypeStart, 0);
        EXPECT_NEAR(content->Child(0)->position().y, 790, 1);
    }
    // A far shorter list must not be filled or placed by what was measured with 5000 entries.
    list->totalCount = 200;
    list->RefillCells(0), Step();
    list->SetNormalizedPosition(1, 1), Step();
    list->RefillCells(0);
    // No frame passes after the refill, so the cells made for 500 units must be added to until
    // they fill 900.
    list->rectTransform().SetSizeDelta({500, 900}), Step();  // in the same frame
    EXPECT_GE(content->rect().height, 900);

    content->SetAnchorMin({0, 0}), content->SetAnchorMax({0, 0}), content->SetPivot({0, 0});
    list->reverseDirection = true;
    list->totalCount = 5000;
    list->RefillCells(0), Step();
    // In a reversed list, offset 0 starts with the last entries.
    EXPECT_EQ(list->itemTypeEnd, 5000);
    // The fills before don't count: the limit at the end is for the three jumps alone.
    requested.clear();
    for (const float place : {0.0f, 0.5f, 1.0f}) {
        list->SetNormalizedPosition(place, 1), Step();
        EXPECT_NEAR(list->normalizedPosition(1), place, 1e-4f);
        const Bounds cells = content->BoundsIn(list->viewRect());
        // The view is 900 high by now, so its edges are at plus and minus 450, with one unit to
        // spare.
        EXPECT_TRUE(cells.min().y <= -449 && cells.max().y >= 449) << place;
    }
    EXPECT_LT(requested.size(), 100u);
}
