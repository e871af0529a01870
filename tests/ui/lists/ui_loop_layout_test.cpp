/*
 * Scrolls lists that hold cells for just a stretch of their entries, and checks which indexes they
 * ask for, how tall the content gets and where it comes to rest. A test changes data first and
 * tells the list afterwards, because the list then fetches cells by index; the list counts entries
 * from 1, data from 0. Step or RunFor lets frames pass before the result is read. Unless a test
 * sets other sizes, rows are 100 high with gaps of 10 in a view of 500.
 */
#include "core/text.h"
#include "host/ui/layout/line_layout_group.h"
#include "ui/lists/lists_fixture.h"
#include "ui/lists/recycling/live_list_loop_layout.h"
#include "ui/lists/recycling/ui_loop_horizontal_layout.h"
#include "ui/lists/recycling/ui_loop_vertical_layout.h"

#include <random>

// The fill stops once the view is covered: five rows and four gaps make 5 * 100 + 4 * 10 = 540. If
// entries run out sooner, the list asks one index too far and then tries the other direction, so
// three entries give 1, 2, 3, 4, 0.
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
    // Offset 97 starts with entry 98. Entries 98 to 100 make 320, 101 doesn't exist, and 97 and 96
    // go in front to reach 540. The reverse fill rests at its lower end, 540 - 500 = 40.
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

// Four rows and their gaps make 4 * 100 + 3 * 25 = 475, and one more gap makes exactly 500, so the
// fill ends with nothing to scroll. The clamped list must add rows while it is dragged, or it
// would be stuck at row 4.
TEST_F(Lists, AClampedListWhoseFirstRowsFitTheViewGoesOn)
{
    const auto list = AddLayout<UILoopVerticalLayout>(1, 50);
    list->movementType = MovementType::Clamped;
    list->spacing = 25;  // which takes up what four rows leave
    Step();
    list->ForwardRefresh(50, 0), FrameLoop::RunFor(1);
    EXPECT_EQ(list->EndIndex(), 4);
    InputDriver::Drag(ScreenCentre, {0, 300}), FrameLoop::RunFor(1);
    EXPECT_GT(list->EndIndex(), 7);

    DropAllCells();
    list->ReverseRefresh(50, 0), FrameLoop::RunFor(1);
    list->UpdateCount(47), FrameLoop::RunFor(1);
    EXPECT_GE(content->rect().height, 500) << "the view is full";
}

// The rows make 30 * 100 + 29 * 0.1 = 3002.9, and fifteen drags of 433.3 make 6499.5, enough to
// reach either end from the other.
TEST_F(Lists, AListThatKeepsOneRowBeyondItsViewReachesBothEnds)
{
    for (const auto movement : {MovementType::Elastic, MovementType::Clamped}) {
        const auto list = AddLayout<UILoopVerticalLayout>(1, 30);
        list->movementType = movement, list->preCacheCount = 1, list->spacing = 0.1f;
        list->ForwardRefresh(30, 0), Step();
        for (const int end : {30, 1, 30}) {
            for (int i = 0; i < 15; ++i) InputDriver::Drag(ScreenCentre, {0, end == 1 ? -433.3f : 433.3f}), FrameLoop::RunFor(2);
            EXPECT_EQ(end == 1 ? list->StartIndex() : list->EndIndex(), end);
            EXPECT_GE(content->rect().height, 500) << "the view is full";
        }
        DestroyNow(&list->gameObject());
    }
}

// Whatever the operation, the total must equal the data's count, the cells must match the held
// range, and no more than 15 rows of cells may pile up. The fixed seed repeats the same operations
// when a round fails.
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
            // Round 0 has to append, so that later operations start with data. Both 3 and 4 lead
            // to the default branch, so a drag is twice as likely as any other operation.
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
                    // The cell goes while index - 1 still names its entry; after the erase that
                    // place belongs to the next one.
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
            // An ASSERT inside a helper leaves just the helper, so the wrapper is needed to end
            // the test as well.
            ASSERT_NO_FATAL_FAILURE(ExpectCells(list->StartIndex() - 1, list->EndIndex())) << round;
            ASSERT_LE(content->childCount(), 15 * perRow);
        }
        DestroyNow(&list->gameObject());
    }
}

// Six rows make 650, so the content scrolls from 0 to 150. At -20 it is 20 past the first end,
// hence first20, and at 180 it is 30 past the last, hence last30. Unrestricted movement leaves it
// at such places.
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

    // The seventh row makes 760 and puts the end at 260, inside row 3, which covers 220 to 320.
    // When the last cell grows by 50, a list resting at its end has to follow to 310.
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

// A notch is worth 110, one row with its gap, so 21 notches make 2310, which is where row 22
// begins.
TEST_F(Lists, ALayoutStaysWhereTheWheelHasTurnedIt)
{
    const auto list = AddLayout<UILoopVerticalLayout>(1, 100);
    list->scrollSensitivity = 110;
    list->ForwardRefresh(100, 0), Step();
    for (const float notches : {1.0f, 20.0f}) InputDriver::MouseMove(ScreenCentre), InputDriver::Scroll(-notches), Step();
    FrameLoop::RunFor(1);
    EXPECT_EQ(list->GetFirstShowItemIndex(), 22);
}

// The offset counts from 0, so first - 1 reopens the list at the row that was on top. The held
// finger must go on from the content's new place; measured from the old one, the list would jump
// and take the jump for speed.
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
    // Ten frames in a row are checked, because a list that sprang back late would pass a single
    // check after a wait.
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

    // AutoScrollToEnd must stop at the end it was given, or each page of 20 would bring on the
    // next. The bound of 50 turns such an endless run into a failed expectation.
    int pages = 0;
    list->onEnterLast = [&] {
        for (int line = 0; line < 20; ++line) data.push_back(count());
        if (++pages < 50) list->UpdateCount(count());
    };
    addLine();
    EXPECT_LE(pages, 1) << "a page that comes at the end isn't scrolled through";
}

// The supplier calls RefreshView while the list still waits for the cell, so a refresh in the
// middle of a fill must not upset it. Heights run from 40 to 129; entry 5 gets 40 + 185 % 90 = 45.
TEST_F(Lists, AChatWhoseCellsSizeThemselvesLeavesItsEnd)
{
    const auto list = AddLayout<UILoopVerticalLayout>(1, 100);
    list->onAddItem = [&](int index) -> Ref<Object> {
        // The list finds its ends by asking beyond them, and null is the answer that there is no
        // such entry.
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

// Without gaps, five rows end exactly on the view's lower edge, where a rounding slip could count
// one row too many or too few.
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

// Seven rows make 760, which would fit the template's 900 but not the panel's 500, so the height
// decides whether there is anything to scroll.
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

// The first cell spans two columns and two rows: 2 * 100 + 5 = 205 wide and 2 * 100 + 10 = 210
// high. Entries 2 and 3 stand beside it, and plain rows of three follow from -220 on.
TEST_F(Lists, TheLiveListFeaturesItsFirstThreeCells)
{
    const auto list = AddLayout<LiveListLoopLayout>(1, 30);
    list->rowCount = 3, list->rowSpace = 5, list->spec = true;
    list->ForwardRefresh(30, 0);
    content->Child(0)->gameObject().rectTransform()->SetSizeDelta({205, 210});
    list->RefreshView();
    const Vector2 expected[] = {{0, 0}, {210, 0}, {210, -110}, {0, -220}, {105, -220}, {210, -220}, {0, -330}};
    for (int i = 0; i < 7; ++i) EXPECT_EQ(content->Child(i)->gameObject().rectTransform()->anchoredPosition(), expected[i]) << i;

    // The old supplier is copied into the capture before the assignment replaces it, so the new
    // one can call it without calling itself.
    list->onAddItem = [&, supply = list->onAddItem](int index) {
        const Ref<Object> cell = supply(index);
        if (index == 1) cell.As<GameObject>()->rectTransform()->SetSizeDelta({205, 210});
        return cell;
    };
    for (int i = 0; i < 12; ++i) content->SetAnchoredPosition(content->anchoredPosition() + Vector2(0, 50)), Step();
    data.insert(data.begin(), 30);
    list->IncreaseDataIndex(1);
    EXPECT_GT(list->StartIndex(), 2);
    while (list->StartIndex() > 1) {
        // The reference is taken before the move, so it stays with its cell even if others are put
        // in front. That cell must sink by exactly 17, or the height of added rows wasn't made up
        // for.
        const Transform& nextRow = *content->Child(3);
        const float before = nextRow.position().y;
        content->SetAnchoredPosition(content->anchoredPosition() - Vector2(0, 17)), Step();
        ASSERT_NEAR(nextRow.position().y, before - 17, 0.01f) << "what is in sight stays there, from " << list->StartIndex();
    }
}

// An Enter status on an edge means that more lies beyond it, a Drag status that the list has come
// to its end there; the long drag therefore swaps the two. Here onDragLast gets a part between 0
// and 1, where the vertical list reports a distance.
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
