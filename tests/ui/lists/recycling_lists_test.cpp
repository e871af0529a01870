/*
 * Drags, resizes, rescales and refills lists that keep cells only for some of their rows, and
 * checks which rows have a cell afterwards and whether the content stayed in place. A fixture
 * builds the list and its content, and ExpectCells compares the cells with a range of rows. Rows
 * are supplied through callbacks, so some tests change, refill or destroy the list from inside
 * such a call. Frames are run between a change and its check, because the lists catch up as frames
 * pass.
 */
#include "ui/lists/lists_fixture.h"
#include "ui/lists/recycling/loop_scroll_rect.h"
#include "ui/lists/recycling/ui_loop_vertical_layout.h"

TEST_F(Lists, RowsComeAndGoWithoutMovingTheOthers)
{
    const auto dragBothWays = [&](ScrollBase& list, int axis) {
        Step();
        // Dragging up brings on the later rows of a column and dragging left those of a row, hence
        // the two signs. Two steps onward and one back leave the list one step past its start.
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
            // A moved cell is renamed from its old row to its new one. The cells are looked up by
            // name, so a wrong pair of indices fails here or in the next check of the cells.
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

TEST_F(Lists, AViewThatGrowsIsFilledWithoutAScroll)
{
    // Index 14 was reached with the wheel, and growing the view to 2000 must add rows without
    // changing which one is first.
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

    // Filled from its end, the list has no later rows to add when the view grows, so the new cells
    // must come before the others while the end stays at 30.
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
        // The data grows from 8 to 11 entries while index 8 is still being supplied. Testing the
        // count as well keeps a later request for 8 from adding them twice.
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
    // The handler takes itself off before it refills, so the count of refreshes stays at one.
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
    // RefillCells(10) reaches index 12 and starts RefillCells(30) within itself. Just the cells of
    // the inner call may remain, and fillings keeps it from happening again.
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
    // A scale of zero can't be inverted, so positions measured through it are useless. Neither
    // list may take that for a scroll, whether it shrinks to nothing or comes back.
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
