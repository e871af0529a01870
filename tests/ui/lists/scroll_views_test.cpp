/*
 * Drives the scrolling widgets with simulated touches, drags and wheel turns, and checks where
 * their content comes to rest and what their callbacks tell. The tests share a fixture that builds
 * top-left anchored content with numbered cells and collects callback values in one vector. The
 * usual path is to build a view, give it content, initialise it, send input, run frames and
 * compare positions. Frames matter, since gliding, springing back and the reordering of carousel
 * cells happen while they pass. Several tests hide, empty or refill a list during a drag or a
 * glide.
 */
#include "app/coroutine_manager.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/layout/grid_layout_group.h"
#include "host/ui/layout/line_layout_group.h"
#include "support/clean_log.h"
#include "support/scoped_manager.h"
#include "support/ui_test.h"
#include "ui/framework/ui_util.h"
#include "ui/lists/center_scroll_rect.h"
#include "ui/lists/nested_scroll_rect.h"
#include "ui/lists/ui_circular_list.h"
#include "ui/lists/ui_loop_scroll_snap.h"
#include "ui/lists/ui_scroll_rect.h"
#include "ui/lists/ui_scroll_snap.h"
#include "ui/widgets/labels/ui_score_increase.h"
#include "ui/widgets/labels/ui_text.h"
#include "ui/widgets/scroll_rect_arrow.h"
#include "ui/widgets/ui_button.h"

using namespace Draxen;

namespace
{

constexpr Vector2 ScreenCentre{960, 540};

struct ScrollViews : UiTest {
    CleanLog log;
    // Values from callbacks in the order they came. Tests compare the whole vector, so a call too
    // many fails just as a missing one does.
    std::vector<int> told;

    // With anchors and pivot at the top left, anchoredPosition is the scrolled distance itself: y
    // grows as a column scrolls down, and x falls below zero as a row scrolls right. The cells are
    // named by their index, which lets tests find them after they have changed places.
    Ref<RectTransform> AddContent(Component* view, Vector2 size, int cells = 0)
    {
        RectTransform& rect = Add("content", size, {}, view)->rectTransform();
        rect.SetAnchorMin({0, 1}), rect.SetAnchorMax({0, 1}), rect.SetPivot({0, 1});
        for (int i = 0; i < cells; ++i) Add(std::to_string(i), {100, 100}, {}, &rect);
        return &rect;
    }
    // The layout neither resizes nor spreads the cells, so they keep their width of 100 and,
    // without spacing, cell i begins at 100 * i. The expected positions below rest on that.
    static void LineUp(RectTransform& content)
    {
        const auto row = content.gameObject().AddComponent<HorizontalLayoutGroup>();
        row->SetControlsSize(0, false), row->SetForcesExpand(0, false);
    }
    // The callback holds a pointer to the fixture, so it may be called only while the test runs.
    Callback<void(int)> Note()
    {
        return [this](int value) { told.push_back(value); };
    }
};

}

TEST_F(ScrollViews, TheThresholdHoldsTheContentAndIdlenessIsToldOnce)
{
    const auto view = Add<UIScrollRect>("view", {500, 500});
    EXPECT_FALSE(view->gameObject().GetComponent<ScrollView>());
    view->content = AddContent(view.Get(), {500, 2000});
    view->scrollDragIgnorePixel = 50, view->inertia = false;
    view->actionDragEnd = [&] { told.push_back(1); }, view->actionSwitchIdle = [&] { told.push_back(2); };
    view->SetCheckSwitchIdleConfig(1), view->StartCheckSwitchIdle();
    FrameLoop::RunFor(0.8f);
    // Three moves of 20: after the one that begins the drag, 40 are left, which is below the
    // threshold of 50.
    InputDriver::Drag(ScreenCentre, {0, 60}, 3);  // the drag begins with the first 20
    EXPECT_EQ(view->content->anchoredPosition().y, 0);
    // Six moves of 20. Counted from the begin of the drag, the third further move reaches 60 and
    // passes the threshold. The content follows from there, so it gets 100 - 60 = 40 and doesn't
    // jump by what was held back.
    InputDriver::Drag(ScreenCentre, {0, 120}, 6);
    EXPECT_NEAR(view->content->anchoredPosition().y, 40, 0.01f);
    // This wait and the one before the drags add up to more than the limit of 1, yet no 2 is told,
    // because the drags start the idle time again.
    FrameLoop::RunFor(0.8f);
    EXPECT_EQ(told, (std::vector{1, 1}));
    FrameLoop::RunFor(3);
    EXPECT_EQ(told, (std::vector{1, 1, 2}));

    view->StartCheckSwitchIdle();
    view->scrollSensitivity = 10;
    FrameLoop::RunFor(0.8f);
    InputDriver::MouseMove(ScreenCentre);
    // Two notches of 10 take the content from 40 to 60. The wheel isn't held back by the drag
    // threshold, though 20 is less than 50. It also starts the idle time again, so nothing is told
    // before the check is stopped.
    InputDriver::Scroll(-2);
    FrameLoop::RunFor(0.8f);
    EXPECT_NEAR(view->content->anchoredPosition().y, 60, 0.01f);
    view->StopCheckSwitchIdle();
    FrameLoop::RunFor(3);
    EXPECT_EQ(told, (std::vector{1, 1, 2}));
}

TEST_F(ScrollViews, TheCarouselNeverRunsOut)
{
    const auto snap = Add<UILoopScrollSnap>("snap", {100, 100});
    snap->content = AddContent(snap.Get(), {500, 100}, 5);
    LineUp(*snap->content);
    // Spacing makes the distance from cell to cell 120 instead of 100, so a carousel that stepped
    // by the cell width alone would miss the centre.
    snap->content->gameObject().GetComponent<HorizontalLayoutGroup>()->SetSpacing(20);
    snap->onValueChanged = Note();
    snap->Init();
    // Values wrap around the five cells: -1 selects 4, while 5, 6 and 7 select 0, 1 and 2.
    for (const int target : {-1, 3, 4, 5, 6, 7}) {
        snap->SetTargetValue(target);
        FrameLoop::RunFor(0.3f);
        const Transform& selected = *snap->content->Find(std::to_string(snap->value));
        // A cell's position is its middle, so 50 less is its left edge. That edge is what rests on
        // the screen centre.
        EXPECT_NEAR(selected.position().x - 50, ScreenCentre.x, 0.01f);
        // The selected cell is neither the first nor the last child, so there is a neighbour on
        // both sides to drag in.
        EXPECT_TRUE(selected.siblingIndex() > 0 && selected.siblingIndex() < 4);
    }
    InputDriver::Drag(ScreenCentre, {-100, 0});
    FrameLoop::RunFor(0.3f);
    // One entry for each of the six targets, already wrapped, and then 3 for the drag to the left,
    // which goes on from 2.
    EXPECT_EQ(told, (std::vector{4, 3, 4, 0, 1, 2, 3}));
    snap->offsetThreshold = 50;
    // The value starts at 3 in both rounds. The glide towards 4 is turned back to 3 the first
    // time, and sent on to 5, which wraps to 0, the second time.
    for (const int last : {3, 5}) {
        snap->SetTargetValue(4), Step(), Step();
        snap->SetTargetValue(last);  // on the way
        FrameLoop::RunFor(0.5f);
        EXPECT_EQ(snap->value, last % 5);
        EXPECT_NEAR(snap->content->Find(std::to_string(last % 5))->position().x - 50, ScreenCentre.x, 0.01f);
    }
    // The last child is chosen because the carousel has to move cells around to give it
    // neighbours. It must stay centred in each of the following frames while that happens and the
    // glide just begun must not carry on.
    const int end = std::stoi(snap->content->Child(4)->name());
    snap->SetTargetValue(snap->value + 1), Step(), Step();
    snap->SetValueImmediately(end);  // on the way, too
    for (int i = 0; i < 4; ++i) {
        Step();
        EXPECT_NEAR(snap->content->Find(std::to_string(end))->position().x - 50, ScreenCentre.x, 0.01f) << i;
    }
    snap->SetValueImmediately(0), Step();
    EXPECT_NE(snap->content->Child(0)->name(), "0");
    // The finger is still down when the last cell goes, so the release is handled with no cells at
    // all. Afterwards values are set while the cells come back one at a time, before Init has seen
    // them.
    InputDriver::TouchDown(0, ScreenCentre), Step();
    InputDriver::TouchMove(0, {-50, 0}), Step();
    while (snap->content->childCount() > 0) DestroyNow(&snap->content->Child(0)->gameObject());  // scripts fill it anew
    InputDriver::TouchUp(0), Step();
    for (int i = 0; i < 5; ++i) {
        Add(std::to_string(i), {100, 100}, {}, snap->content.Get());
        snap->SetValueImmediately(i);
        Step();
    }
    // Init puts the cells back into the order they had before the carousel moved them around, so
    // cell 0 is first again until frames have passed.
    snap->Init();
    EXPECT_EQ(snap->content->Child(0)->name(), "0");
    for (int i = 0; i < 5; ++i) Step();
    EXPECT_NE(snap->content->Child(0)->name(), "0") << "it has gone round";
    // The new cell is appended behind cells that have gone round. Init has to undo the turning and
    // still keep the new one at the end.
    Add("5", {100, 100}, {}, snap->content.Get());
    snap->Init();
    EXPECT_EQ(snap->content->Child(0)->name(), "0");
    EXPECT_EQ(snap->content->Child(5)->name(), "5");
    for (int i = 0; i < 5; ++i) Step();
    // Here the script itself sets a new order, 3 1 4 0 2 5. Init must keep it and not bring back
    // the former one, so it has to tell the script's changes from the carousel's own.
    for (const char* cell : {"3", "1", "4", "0", "2", "5"}) snap->content->Find(cell)->SetAsLastSibling();  // from a pool
    snap->Init();
    EXPECT_EQ(snap->content->Child(0)->name(), "3");
}

TEST_F(ScrollViews, TheCarouselFillsAViewOfSeveralCells)
{
    const auto snap = Add<UILoopScrollSnap>("snap", {300, 100});
    // With the pivot at the left edge, the selected cell rests there and the view shows the cells
    // after it.
    snap->rectTransform().SetPivot({0, 0.5f});
    snap->content = AddContent(snap.Get(), {500, 100}, 5);
    LineUp(*snap->content);
    snap->Init();
    snap->SetValueImmediately(4);
    for (int i = 0; i < 5; ++i) Step();
    // Index 2 is the middle of five children, so the last cell gets two neighbours on either side
    // although nothing followed it in the content.
    EXPECT_EQ(snap->content->Find("4")->siblingIndex(), 2);
}

TEST_F(ScrollViews, AScriptMayChooseTheCarouselsValueAgainInEachFrame)
{
    const auto snap = Add<UILoopScrollSnap>("snap", {100, 100});
    snap->content = AddContent(snap.Get(), {500, 100}, 5);
    LineUp(*snap->content);
    snap->Init();
    // Choosing the current value again in each frame must not keep the cells from being moved
    // around: 4 has to arrive before 0.
    for (int i = 0; i < 5; ++i) snap->SetTargetValue(0), Step();
    EXPECT_EQ(snap->content->Child(0)->name(), "4") << "it has gone round";
    InputDriver::TouchDown(0, ScreenCentre), Step();
    InputDriver::TouchMove(0, {-60, 0}), Step();
    const float held = snap->content->localPosition().x;
    // While the finger holds the row 0 stays the chosen target, but it may not pull the content,
    // which has to keep exactly the same place.
    for (int i = 0; i < 5; ++i) snap->SetTargetValue(0), Step();
    EXPECT_EQ(snap->content->localPosition().x, held);
    InputDriver::TouchUp(0);
}

TEST_F(ScrollViews, ACarouselIsFilledAnewBesideHiddenCellsAndFromAPool)
{
    const auto snap = Add<UILoopScrollSnap>("snap", {100, 100});
    snap->content = AddContent(snap.Get(), {500, 100}, 5);
    LineUp(*snap->content);
    const auto cell = [&](int entry) { return snap->content->Find(std::to_string(entry)); };
    snap->Init(), Step(), Step();
    // First cell 0 is hidden, so Init centres cell 1 as the first one shown. Then cell 0 is back
    // and is centred itself. In both rounds the hidden or shown cell keeps its place among the
    // children.
    for (const bool shown : {false, true}) {
        cell(0)->gameObject().SetActive(shown);
        snap->Init();
        EXPECT_NEAR(cell(shown ? 0 : 1)->position().x - 50, ScreenCentre.x, 0.01f);
        for (int entry = 0; entry < 5; ++entry) EXPECT_EQ(cell(entry)->siblingIndex(), entry);
        Step(), Step();
        EXPECT_NE(cell(1)->siblingIndex(), 1) << "it has gone round";
    }
    // With 3 and 4 gone, fewer cells are left than Init last arranged, and the script then orders
    // them 1 0 2.
    for (const int entry : {3, 4}) DestroyNow(&cell(entry)->gameObject());
    snap->Init(), Step(), Step();
    for (const int entry : {1, 0, 2}) cell(entry)->SetAsLastSibling();  // from a pool
    snap->Init();
    // Cells 1 and 0 have changed places, so their index is 1 - entry: 1 is at 0 and 0 is at 1.
    // Cell 2 stays at 2.
    for (const int entry : {1, 0, 2}) EXPECT_EQ(cell(entry)->siblingIndex(), entry == 2 ? 2 : 1 - entry);
}

TEST_F(ScrollViews, ACellThatWasHiddenWhileTheCarouselWentRoundComesBackToItsPlace)
{
    for (int hidden = 0; hidden < 4; ++hidden) {
        // The shown cells go round the hidden one backwards and forwards, by one cell or several
        // at a time, so that its place can't be told from its neighbours of the moment.
        for (const int way : {-1, 1, 2, 4}) {
            const auto snap = Add<UILoopScrollSnap>("snap", {100, 100});
            snap->content = AddContent(snap.Get(), {400, 100}, 4);
            LineUp(*snap->content);
            GameObject& cell = snap->content->Child(hidden)->gameObject();
            cell.SetActive(false);
            snap->Init();
            for (int i = 0; i < 4; ++i) snap->SetTargetValue(snap->value + way), FrameLoop::RunFor(0.2f);
            cell.SetActive(true);
            snap->Init();
            // Init has to give the order from before the cell was hidden, whatever the turns did
            // to the others.
            for (int i = 0; i < 4; ++i) EXPECT_EQ(snap->content->Child(i)->name(), std::to_string(i)) << hidden << way;
            DestroyNow(&snap->gameObject());
        }
    }
}

TEST_F(ScrollViews, ANewCellStaysWhereItWasAddedToACarousel)
{
    // The carousel is turned by up to four cells before the new one is added, so the children
    // stand in different orders when Init runs.
    for (int steps = 0; steps < 5; ++steps) {
        for (const std::string_view order : {"new 0 1 2 3 4 ", "0 1 new 2 3 4 ", "0 1 2 3 4 new "}) {
            const auto snap = Add<UILoopScrollSnap>("snap", {100, 100});
            RectTransform& content = *(snap->content = AddContent(snap.Get(), {500, 100}, 5));
            LineUp(content);
            snap->Init(), Step(), Step();
            for (int i = 0; i < steps; ++i) snap->SetTargetValue(snap->value + 1), FrameLoop::RunFor(0.2f);
            Transform& added = Add("new", {100, 100}, {}, &content)->transform();
            // First means first in the list, not before whichever cell happens to lead. Children
            // turned to 4 0 1 2 3 become new 4 0 1 2 3, and Init has to make new 0 1 2 3 4 of
            // them.
            if (order.starts_with("new")) added.SetAsFirstSibling();
            // The place is taken from where cell 1 is now, since turning may have moved it away
            // from index 1.
            if (order.starts_with("0 1 new")) added.SetSiblingIndex(content.Find("1")->siblingIndex() + 1);
            snap->Init();
            std::string shown;
            for (const Transform* cell : content.children()) shown += cell->name() + " ";
            EXPECT_EQ(shown, order) << steps;
            DestroyNow(&snap->gameObject());
        }
    }
}

TEST_F(ScrollViews, TheArcSpringsBackIntoItsRange)
{
    const auto list = Add<UICircularList>("arc", {800, 800});
    list->gameObject().AddComponent<Image>();
    list->content = AddContent(list.Get(), {0, 0}, 20);
    list->minAngleOffset = -30, list->maxAngleOffset = 30;
    list->actionDragEnd = Note();
    list->Init();
    // Zero degrees points right from the middle of the arc and positive angles go
    // counterclockwise, so the first item begins at the upper limit of 30.
    const auto angleOf = [&](int item) {
        return Vector2::SignedAngle(Vector2::Right, list->content->Child(item)->localPosition().XY());
    };
    EXPECT_NEAR(angleOf(0), 30, 0.01f);
    Step();
    // The finger goes down on the right side of the arc, which turns it clockwise and takes item 0
    // below 30. Nothing lies before that item, so the arc has to spring back.
    InputDriver::Drag(ScreenCentre + Vector2{200, 0}, {0, -200});
    EXPECT_LT(angleOf(0), 29);
    FrameLoop::RunFor(1);
    EXPECT_NEAR(angleOf(0), 30, 0.01f);
    EXPECT_EQ(told.size(), 1u);

    InputDriver::TouchDown(0, ScreenCentre + Vector2{200, 0}), Step();
    InputDriver::TouchMove(0, {0, -50}), Step();
    // Dragging is switched off while a finger is down. The release must still end that drag, or
    // the moves by script that follow would find the list held.
    list->enableDrag = false;
    InputDriver::TouchUp(0), Step();
    FrameLoop::RunFor(1);
    // Item 15 lies below the range and is brought just to its near limit of -30, not to the
    // middle.
    list->CheckAndMoveItemInRange(15);
    FrameLoop::RunFor(1);
    EXPECT_NEAR(angleOf(15), -30, 2);
    list->lockTarget = true;
    // The items are 0 to 19, so 20 is refused with one message. Taking the message from the log
    // also keeps it from counting as unexpected.
    list->SetTargetValue(20);
    FrameLoop::RunFor(1);
    EXPECT_EQ(log.Take("has no item 20"), 1);
    // An item in the middle comes to 0 degrees, but the ends of the list stop at the limits: item
    // 0 can get no further than 30 and item 19 no further than -30.
    for (const auto [item, angle] : {std::pair{10, 0}, {0, 30}, {10, 0}, {19, -30}}) {
        list->SetTargetValue(item);
        FrameLoop::RunFor(2);
        EXPECT_NEAR(angleOf(item), angle, 1) << item;
    }
    list->enableDrag = true;
    list->SetTargetValue(10), FrameLoop::RunFor(2);
    InputDriver::TouchDown(0, ScreenCentre + Vector2{200, 0}), Step();
    // The locked target would pull item 10 back to 0 degrees, which it may not do before the
    // finger has lifted.
    for (int i = 0; i < 2; ++i) InputDriver::TouchMove(0, {0, 30}), Step();
    const float held = angleOf(10);
    FrameLoop::RunFor(1);
    EXPECT_GT(held, 10);
    EXPECT_EQ(angleOf(10), held) << "it stays under the finger";
    InputDriver::TouchUp(0), Step();

    // The callback sets a value while the list is still ending the drag. The list may not go on to
    // glide to a target it worked out before the call.
    list->actionDragEnd = [&](int item) { list->SetValueImmediately(item); };
    InputDriver::TouchDown(0, ScreenCentre + Vector2{200, 0}), Step();
    for (int i = 0; i < 2; ++i) InputDriver::TouchMove(0, {0, 30}), Step();
    InputDriver::TouchUp(0), FrameLoop::RunFor(1);
    EXPECT_NEAR(angleOf(list->value), 0, 0.01f) << "it rests where its script has put it";

    for (const bool reverse : {false, true}) {
        list->reverse = reverse;
        list->Init();
        list->SetValueImmediately(10);
        EXPECT_NEAR(angleOf(10), 0, 0.01f) << reverse;
    }
}

TEST_F(ScrollViews, AListThatIsHiddenInADragEndsIt)
{
    // The finger lifts while the list is hidden, so the list can't rely on the release to end the
    // drag and has to do it when it is disabled.
    const auto hideInDrag = [&](Component& list, Vector2 at, Vector2 way) {
        InputDriver::TouchDown(0, at), Step();
        InputDriver::TouchMove(0, way), Step();
        list.gameObject().SetActive(false);
        InputDriver::TouchUp(0), Step();
        list.gameObject().SetActive(true);
        FrameLoop::RunFor(0.5f);
    };
    const auto view = Add<UIScrollRect>("view", {300, 300});
    view->gameObject().AddComponent<Image>();
    view->content = AddContent(view.Get(), {900, 900});
    view->actionDragEnd = [&] { told.push_back(-1); };
    hideInDrag(*view, ScreenCentre, {-50, 0});
    // Taking the values out as they are compared shows that there was exactly one end, and leaves
    // the vector empty for the next part.
    EXPECT_EQ(std::exchange(told, {}), std::vector{-1});

    const float before = view->content->anchoredPosition().x;
    InputDriver::TouchDown(0, ScreenCentre), Step();
    // The view is hidden and shown between the second move and the third. Of each pair of moves
    // the first begins a drag and the second scrolls by 20, which makes 40 in all.
    for (int i = 0; i < 4; ++i) {
        if (i == 2) view->gameObject().SetActive(false), view->gameObject().SetActive(true);  // as when it is filled anew
        InputDriver::TouchMove(0, {-20, 0}), Step();
    }
    EXPECT_NEAR(view->content->anchoredPosition().x, before - 40, 0.1f) << "it follows from where it was shown again";
    InputDriver::TouchUp(0), Step();

    // Any speed left from the last release would shift the content while the next positions are
    // compared.
    view->StopMovement();
    const float start = view->content->anchoredPosition().x;
    const auto dragWith = [](int finger) {
        InputDriver::TouchDown(finger, ScreenCentre + Vector2{100.0f * static_cast<float>(finger), 0}), Step();
        InputDriver::TouchMove(finger, {-20, 0}), Step();
    };
    // Both fingers have begun a drag, and the later one leads. The next move of finger 0 therefore
    // scrolls nothing.
    dragWith(0), dragWith(1);
    InputDriver::TouchMove(0, {-20, 0}), Step();
    EXPECT_NEAR(view->content->anchoredPosition().x, start, 0.1f) << "it follows the later of two fingers";
    InputDriver::TouchUp(1), Step();
    // The first move takes the drag over from where finger 0 is now, and the second scrolls by 20.
    // Without the new starting point the content would jump.
    for (int i = 0; i < 2; ++i) InputDriver::TouchMove(0, {-20, 0}), Step();
    EXPECT_NEAR(view->content->anchoredPosition().x, start - 20, 0.1f) << "and then the one that is left";
    // Finger 1 comes down again and leads once more, so lifting finger 0 isn't the end of the
    // drag. The end is told once, when finger 1 lifts too.
    dragWith(1);
    told.clear();
    InputDriver::TouchUp(0), Step();
    EXPECT_TRUE(view->isDragging() && told.empty()) << "the later one holds it yet";
    InputDriver::TouchUp(1), Step();
    EXPECT_EQ(std::exchange(told, {}), std::vector{-1});
    // The view lies at the screen centre like the lists that follow, and would be in the way of
    // their touches.
    view->gameObject().SetActive(false);

    const auto arc = Add<UICircularList>("arc", {800, 800});
    arc->gameObject().AddComponent<Image>();
    arc->content = AddContent(arc.Get(), {0, 0}, 20);
    arc->actionDragEnd = Note();
    arc->Init();
    hideInDrag(*arc, ScreenCentre + Vector2{200, 0}, {0, 200});
    EXPECT_EQ(std::exchange(told, {}).size(), 1u);
    arc->gameObject().SetActive(false);

    const auto snap = Add<UILoopScrollSnap>("snap", {100, 100});
    snap->content = AddContent(snap.Get(), {500, 100}, 5);
    LineUp(*snap->content);
    snap->Init();
    hideInDrag(*snap, ScreenCentre, {-70, 0});
    EXPECT_NEAR(snap->content->Find(std::to_string(snap->value))->position().x - 50, ScreenCentre.x, 0.01f);
}

TEST_F(ScrollViews, ASecondFingerMovesAListOnceTheFirstHasLifted)
{
    const auto arc = Add<UICircularList>("arc", {500, 500});
    arc->content = AddContent(arc.Get(), {0, 0}, 20);
    arc->Init();
    const auto snap = Add<UILoopScrollSnap>("snap", {500, 500});
    snap->content = AddContent(snap.Get(), {500, 100}, 5);
    LineUp(*snap->content);
    snap->Init();
    const auto row = Add<CenterScrollRect>("row", {500, 500});
    row->viewRect = row->gameObject().rectTransform();
    row->contentRect = AddContent(row.Get(), {800, 100}, 8);
    row->axis = CenterScrollRect::Axis::Horizontal, row->childSize = {100, 100};
    LineUp(*row->contentRect);
    // The lists lie on top of each other and the one added last is in front. Going from the last
    // to the first, and hiding each when done, gives every list the touches in turn.
    for (Component* list : std::initializer_list<Component*>{row.Get(), snap.Get(), arc.Get()}) {
        list->gameObject().AddComponent<Image>(), Step();
        const Transform& item = *list->transform().Child(0)->Child(2);
        const Vector3 before = item.position();
        for (const int finger : {0, 1}) InputDriver::TouchDown(finger, ScreenCentre + Vector2{200, 0}), Step();
        // Moves are diagonal because the same loop serves rows, which follow x, and the arc, which
        // turns when its right side is dragged up.
        for (int i = 0; i < 2; ++i) InputDriver::TouchMove(0, {-20, 20}), Step();
        const Vector3 held = item.position();
        EXPECT_NE(held, before) << list->name();
        // The second finger moves and lifts while the first still holds the list, and the item
        // must stay at exactly the same place.
        for (int i = 0; i < 2; ++i) InputDriver::TouchMove(1, {-30, -30}), Step();
        InputDriver::TouchUp(1), FrameLoop::RunFor(0.5f);
        EXPECT_EQ(item.position(), held) << list->name();
        InputDriver::TouchDown(1, ScreenCentre + Vector2{200, 0}), Step();
        InputDriver::TouchMove(1, {-30, 30}), Step();
        // Once finger 0 is up, the list has two seconds to settle. The small move that follows
        // must continue from there and not add the distance between the fingers.
        InputDriver::TouchUp(0), FrameLoop::RunFor(2);
        const Vector3 left = item.position();
        InputDriver::TouchMove(1, {-1, 1}), Step();
        EXPECT_LT(Vector3::Distance(item.position(), left), 5) << list->name() << " jumps to the other finger";
        for (int i = 0; i < 2; ++i) InputDriver::TouchMove(1, {-30, 30}), Step();
        EXPECT_GT(Vector3::Distance(item.position(), left), 5) << list->name() << " follows the finger that is left";
        InputDriver::TouchUp(1), Step();
        list->gameObject().SetActive(false);
    }
}

TEST_F(ScrollViews, ARowComesToRestOnItsNearestItem)
{
    const auto view = Add<Image>("view", {500, 100})->gameObject().AddComponent<CenterScaleScrollRect>();
    view->viewRect = view->gameObject().rectTransform();
    view->contentRect = AddContent(view.Get(), {800, 100}, 8);
    LineUp(*view->contentRect);
    view->axis = CenterScrollRect::Axis::Horizontal, view->childSize = {100, 100}, view->inertia = false;
    view->onIndexChanged = Note();
    Step(), Step();
    Transform& item = *view->contentRect->Child(4);
    // A view of 500 shows items 0 to 4 with 2 in the middle. Scale falls by 0.1 for each item of
    // distance, so item 4 has 1 - 2 * 0.1 = 0.8.
    EXPECT_NEAR(item.localScale().x, 0.8f, 0.001f) << "opened without an index";
    item.SetLocalScale(Vector3::Zero), Step();
    for (const bool isShown : {false, true}) item.gameObject().SetActive(isShown), Step();
    EXPECT_NEAR(item.localScale().x, 0.8f, 0.001f) << "shown again after it has shrunk away";
    view->SetIndex(2);
    Step();
    // Starting from 2, the first drag moves on to 3, the second is too short to leave 3, and the
    // third is longer than the way back to the first item and so stops at 0.
    for (const auto [way, index] : {std::pair{-160.0f, 3}, {20.0f, 3}, {900.0f, 0}}) {
        InputDriver::Drag(ScreenCentre, {way, 0});
        FrameLoop::RunFor(3);
        EXPECT_NEAR(view->contentRect->Child(index)->position().x, ScreenCentre.x, 0.01f);
        EXPECT_NEAR(view->contentRect->Child(index + 2)->localScale().x, 0.8f, 0.001f);
    }
    InputDriver::Drag(ScreenCentre, {-100, 0});
    EXPECT_EQ(view->GetIndex(), 1);
    InputDriver::TouchDown(0, ScreenCentre), Step();
    // The index is asked for in the middle of the drag, because reading it may not disturb where
    // the row comes to rest.
    for (int i = 0; i < 3; ++i) InputDriver::TouchMove(0, {-40, 0}), Step(), view->GetIndex();
    InputDriver::TouchMove(0, {-20, 0}), Step();
    InputDriver::TouchUp(0);
    FrameLoop::RunFor(3);
    EXPECT_NEAR(view->contentRect->Child(view->GetIndex())->position().x, ScreenCentre.x, 0.01f);
    InputDriver::Drag(ScreenCentre, {-160, 0});
    // The chosen index has to win over the item that the released row was about to settle on.
    view->SetIndex(5);  // while it still moves
    FrameLoop::RunFor(3);
    EXPECT_EQ(view->GetIndex(), 5);
    told = {2, 3, 0, 1};
    // The index is 5 already, yet setting it through the routine is told again. One frame is
    // enough for it.
    view->StartRoutine(view->DelaySetIndexImmediately(5));
    Step();
    EXPECT_EQ(told, (std::vector{2, 3, 0, 1, 5}));
    for (int i = 0; i < 8; ++i) DestroyNow(&view->contentRect->Child(0)->gameObject());
    for (int i = 0; i < 8; ++i) Add(std::to_string(i), {100, 100}, {}, view->contentRect.Get());
    // No frame passes between filling and the check, so SetIndex itself has to find the new items
    // and scale them, without holding on to the destroyed ones.
    view->SetIndex(0);
    EXPECT_NEAR(view->contentRect->Child(2)->localScale().x, 0.8f, 0.001f) << "filled anew";
    view->contentRect->Child(0)->gameObject().SetActive(false);  // such as a template
    // The index counts the hidden child but the layout leaves no room for it: child 4 begins at
    // 300, not at 400. The position must be taken from the item and not reckoned from its index.
    view->SetIndex(4), Step();
    EXPECT_NEAR(view->contentRect->Child(4)->position().x, ScreenCentre.x, 0.01f);
}

TEST_F(ScrollViews, ACentredItemStaysThereInAViewOfAnotherSize)
{
    const auto view = Add<Image>("view", {100, 500})->gameObject().AddComponent<CenterScaleScrollRect>();
    view->viewRect = view->gameObject().rectTransform();
    view->contentRect = AddContent(view.Get(), {100, 800}, 8);
    const auto column = view->contentRect->gameObject().AddComponent<VerticalLayoutGroup>();
    column->SetControlsSize(1, false), column->SetForcesExpand(1, false);
    view->childSize = {100, 100};
    Step(), Step();
    EXPECT_EQ(view->contentRect->anchoredPosition().y, 0) << "nobody has chosen one";
    view->SetIndex(3), Step();
    // The middle of item 3 is 350 from the top, so the content has to be moved to 100, -50 and 200
    // for the three lengths. The second value lies before the start of the list and is wanted all
    // the same.
    for (const float length : {500.0f, 800.0f, 300.0f}) {
        view->viewRect->SetSizeDelta({100, length}), Step();
        EXPECT_NEAR(view->contentRect->Child(3)->position().y, ScreenCentre.y, 0.01f);
        // Neighbours stay at 0.9 in each view, so the scale depends on the distance in items and
        // not on the length of the view.
        for (const int item : {2, 4}) EXPECT_NEAR(view->contentRect->Child(item)->localScale().x, 0.9f, 1e-3f);
    }
}

TEST_F(ScrollViews, PagesLoadAsTheyAreReached)
{
    // Two columns of 100 don't quite fit by the bare numbers. Rounding down without a tolerance
    // would give one column, and so two items to a page instead of four.
    const auto view = Add<ScrollView>("view", {199.9999f, 200});  // as long as its cells, but for rounding
    view->vertical = false;
    view->content = AddContent(view.Get(), {200, 200});
    const auto grid = view->content->gameObject().AddComponent<GridLayoutGroup>();
    grid->SetConstraint(GridConstraint::FixedRowCount), grid->SetStartAxis(1);
    // The component is added to an inactive object, so the count is set before it has ever been
    // enabled.
    view->gameObject().SetActive(false);
    const auto snap = view->gameObject().AddComponent<UIScrollSnap>();
    snap->updateItemAtEnd = [&](int) { Add("item", {}, {}, view->content.Get()); };
    snap->onSelectPage = Note();
    Add("template", {}, {}, view->content.Get())->gameObject().SetActive(false);
    snap->SetTotalCount(10);  // before it is first shown
    view->gameObject().SetActive(true);
    // A page holds 2 * 2 items, so 10 items need three pages. Of these only the first is loaded:
    // four items and the hidden template make five children.
    EXPECT_EQ(snap->totalPageCount, 3);
    EXPECT_EQ(view->content->childCount(), 5);
    Step();
    InputDriver::Drag(ScreenCentre, {-80, 0});
    FrameLoop::RunFor(5);
    EXPECT_NEAR(view->content->anchoredPosition().x, -200, 0.1f);
    // Pages count from 0, so 99 is cut down to page 2, which begins at 2 * 200.
    snap->JumpToPage(99);
    EXPECT_EQ(view->content->anchoredPosition().x, -400);
    Step();
    EXPECT_EQ(view->movementType, MovementType::Elastic);

    snap->useInertance = true;
    InputDriver::TouchDown(0, ScreenCentre), Step();
    for (int i = 0; i < 3; ++i) InputDriver::TouchMove(0, {20, 0}), Step();
    // The long frame without a move takes the speed out of the drag. A pull of 60 then turns no
    // page, and the content goes back to -400.
    FrameLoop::Step(0.2f);  // holds still
    InputDriver::TouchUp(0);
    FrameLoop::RunFor(5);
    EXPECT_NEAR(view->content->anchoredPosition().x, -400, 0.1f);
    // 1 for the drag, 2 for the jump to 99, and 2 again when the content returned to its page.
    EXPECT_EQ(told, (std::vector{1, 2, 2}));
    snap->JumpToPreviousPage();
    FrameLoop::RunFor(5);
    EXPECT_NEAR(view->content->anchoredPosition().x, -200, 0.1f);

    InputDriver::TouchDown(0, ScreenCentre), Step();
    for (int i = 0; i < 3; ++i) InputDriver::TouchMove(0, {-30, 0}), Step();
    // Hiding breaks off a drag that was on its way to page 2. The view has to go back to page 1
    // and tell nothing.
    view->gameObject().SetActive(false);
    InputDriver::TouchUp(0), Step();
    view->gameObject().SetActive(true);
    FrameLoop::RunFor(1);
    EXPECT_NEAR(view->content->anchoredPosition().x, -200, 0.1f) << "it rests on a page";
    EXPECT_EQ(told, (std::vector{1, 2, 2, 1})) << "which nobody has chosen";

    snap->JumpToNextPage();
    // With four items to a page, 12 items still have the page being glided to, at -400. With 8
    // items page 1 is the last, at -200, and with none the place is 0. Filling it again afterwards
    // begins at 0, as the former page isn't remembered.
    for (const auto [count, place] : {std::pair{12, -400}, {8, -200}, {0, 0}, {12, 0}}) {  // other goods, while it still glides
        FrameLoop::RunFor(0.1f);
        while (view->content->childCount() > 0) DestroyNow(&view->content->Child(0)->gameObject());
        snap->SetTotalCount(count);
        FrameLoop::RunFor(5);
        EXPECT_NEAR(view->content->anchoredPosition().x, place, 0.1f) << count;
    }
    InputDriver::Drag(ScreenCentre, {-80, 0});
    FrameLoop::RunFor(5);
    EXPECT_NEAR(view->content->anchoredPosition().x, -200, 0.1f);

    while (view->content->childCount() > 0) DestroyNow(&view->content->Child(0)->gameObject());
    snap->SetTotalCount(99);
    snap->JumpToNextPage(), Step();
    // The glide to page 2 has just begun when a page is asked for whose items don't exist yet. The
    // request is dropped, and the glide must still reach its end.
    snap->JumpToPage(20);  // which isn't loaded
    FrameLoop::RunFor(1);
    EXPECT_NEAR(view->content->anchoredPosition().x, -400, 0.1f) << "not between two pages";
}

TEST_F(ScrollViews, AColumnOfPagesRestsOnAPageHoweverItIsSwiped)
{
    for (const bool flings : {false, true}) {
        const auto view = Add<ScrollView>("view", {200, 200});
        view->horizontal = false;
        view->content = AddContent(view.Get(), {200, 200});
        view->content->gameObject().AddComponent<GridLayoutGroup>()->SetConstraint(GridConstraint::FixedColumnCount);
        const auto snap = view->gameObject().AddComponent<UIScrollSnap>();
        snap->isVertical = true, snap->useInertance = flings;
        // The pivot differs from the usual middle, so a page's place may not be reckoned from the
        // raw position of an item.
        snap->updateItemAtEnd = [&](int) { Add("item", {}, {}, view->content.Get())->rectTransform().SetPivot({0, 1}); };
        snap->SetTotalCount(10);
        Step();
        snap->JumpToPage(99);
        // Jumping to the last page loads nothing, so just the four items of page 0 are there.
        EXPECT_EQ(view->content->childCount(), 4) << "only a turned page is loaded";
        snap->JumpToPage(0);
        for (const int page : {2, 0}) {
            // Both jumps are made in the same frame. The second has to count from the page the
            // first is heading for, and load its items, to arrive at page 2.
            for (int i = 0; i < 2; ++i) page ? snap->JumpToNextPage() : snap->JumpToPreviousPage();
            FrameLoop::RunFor(3);
            EXPECT_NEAR(view->content->anchoredPosition().y, 200 * page, 0.1f);
        }
        // Swiping up goes on and swiping down goes back, by one page each. At 400 the third page
        // is the last, so another swipe up stays there.
        for (const auto [way, place] : {std::pair{80.0f, 200}, {80.0f, 400}, {80.0f, 400}, {-80.0f, 200}, {-300.0f, 0}}) {
            InputDriver::Drag(ScreenCentre, {0, way});
            FrameLoop::RunFor(5);
            EXPECT_NEAR(view->content->anchoredPosition().y, place, 0.1f) << flings << way;
        }
        snap->JumpToPage(1);
        // With a threshold of zero the shortest way along the column would turn a page. A swipe
        // across has a length of 0 along it and must not count.
        snap->dragScrollThreshold = 0;
        InputDriver::Drag(ScreenCentre, {80, 0});
        FrameLoop::RunFor(5);
        EXPECT_NEAR(view->content->anchoredPosition().y, 200, 0.1f) << "a swipe across turns no page";
        DestroyNow(&view->gameObject());
    }
}

TEST_F(ScrollViews, AFlingLoadsTheNextPageThoughAClampedViewEndsBeforeIt)
{
    const auto view = Add<ScrollView>("view", {200, 200});
    // A clamped view doesn't let its content be pulled past the end. Whether to turn the page, and
    // load the next one, therefore can't depend on how far the content has moved.
    view->horizontal = false, view->movementType = MovementType::Clamped;
    view->content = AddContent(view.Get(), {200, 200});
    view->content->gameObject().AddComponent<GridLayoutGroup>()->SetConstraint(GridConstraint::FixedColumnCount);
    const auto snap = view->gameObject().AddComponent<UIScrollSnap>();
    snap->isVertical = snap->useInertance = true;
    snap->updateItemAtEnd = [&](int) { Add("item", {}, {}, view->content.Get())->rectTransform().SetPivot({0, 1}); };
    snap->SetTotalCount(10);
    Step();
    for (const auto [way, place] : {std::pair{80.0f, 200}, {80.0f, 400}, {80.0f, 400}, {-80.0f, 200}}) {
        InputDriver::Drag(ScreenCentre, {0, way});
        FrameLoop::RunFor(5);
        EXPECT_NEAR(view->content->anchoredPosition().y, place, 0.1f) << way;
    }
}

TEST_F(ScrollViews, ADragMovesOnlyTheViewOfItsAxis)
{
    const auto pages = Add<ScrollView>("pages", {500, 500});
    pages->content = AddContent(pages.Get(), {2000, 500});
    const auto list = Add<ScrollView>("list", {2000, 500}, {}, pages->content.Get());
    list->content = AddContent(list.Get(), {2000, 2000});
    pages->inertia = list->inertia = pages->vertical = list->horizontal = false;
    list->gameObject().AddComponent<NestedScrollRect>()->childIsUpAndDown = true;
    Step();
    // The longer part of a drag decides who gets it: this one is mostly upward and moves the list,
    // the next is mostly sideways and moves the pages. The first of five moves only begins a drag,
    // so 200 gives 160 and 150 gives 120, and the shorter part is lost.
    InputDriver::Drag(ScreenCentre, {-100, 200});
    InputDriver::Drag(ScreenCentre, {-150, 50});
    EXPECT_NEAR(list->content->anchoredPosition().y, 160, 0.01f);
    EXPECT_NEAR(pages->content->anchoredPosition().x, -120, 0.01f);
    EXPECT_TRUE(pages->enabled() && list->enabled());

    InputDriver::TouchDown(0, ScreenCentre), Step();
    InputDriver::TouchMove(0, {0, 50}), Step();
    EXPECT_FALSE(pages->enabled());
    // The pages are switched off while the list is dragged. If the list vanishes before the finger
    // lifts, it has to switch them on again, or they would stay stuck.
    list->gameObject().SetActive(false);
    EXPECT_TRUE(pages->enabled());
}

TEST_F(ScrollViews, ANewCountReplacesTheRunningOne)
{
    const ScopedManager<Manager::CoroutineManager> routines{AppFacade::coroutineManager};
    const auto text = Add<UIText>("score", {200, 50});
    const auto score = text->gameObject().AddComponent<UIScoreIncrease>();
    score->SetDuration(1);
    score->Play(true, 0, 1000);
    // The first count has 0.3 of its second left when the next begins. If it went on, its numbers
    // up to 1000 would break the steady fall that is checked below.
    FrameLoop::RunFor(0.7f);
    // The way from start to end is -4,000,000,000, which doesn't fit into a 32-bit int, so the
    // steps between have to be worked out in a wider type.
    score->Play(true, 2'000'000'000, -2'000'000'000);
    int before = 2'000'000'000;
    // The 45 frames end before the second is over, so the final number may not be shown yet. It
    // has to be there after another 0.2.
    for (int frame = 0; frame < 45; ++frame, Step()) {
        const int shown = std::stoi(text->text());
        EXPECT_LE(shown, before);
        before = shown;
        EXPECT_GT(shown, -2'000'000'000);
    }
    FrameLoop::RunFor(0.2f);
    EXPECT_EQ(text->text(), "-2000000000");
    score->Play(true, 0, 1000);
    FrameLoop::RunFor(0.5f);
    // The two zeros aren't shown: the text goes to 1000, the end of the count that was running.
    // That count must then write nothing more.
    score->Play(false, 0, 0);  // shows the end at once
    EXPECT_EQ(text->text(), "1000");
    FrameLoop::RunFor(0.5f);
    EXPECT_EQ(text->text(), "1000");
}

TEST_F(ScrollViews, ANewItemComesIntoViewAlsoDuringAFling)
{
    const auto view = Add<ScrollView>("view", {500, 100});
    view->content = AddContent(view.Get(), {1000, 100}, 10);
    LineUp(*view->content);
    Transform& item = *view->content->Child(7);
    // The speed would carry the content to the right, away from the item. Scrolling into view has
    // to end it.
    view->velocity = {3000, 0};
    Utility::UIUtil::ScrollInToView(&item, view.Get());
    FrameLoop::RunFor(1);
    // Item 7 covers 700 to 800 of the content, and its right edge must meet the right edge of the
    // view, 250 from the centre.
    EXPECT_NEAR(item.position().x + 50, ScreenCentre.x + 250, 0.01f);
}

TEST_F(ScrollViews, ArrowsBringTheNextItemIntoView)
{
    for (const int axis : {0, 1}) {
        const bool isRow = axis == 0;  // the column is laid out from the top
        // Lets both rounds use the same numbers: the first argument runs along the list, whichever
        // axis that is.
        const auto along = [=](float length, float across) { return isRow ? Vector2{length, across} : Vector2{across, length}; };
        const auto view = Add<ScrollView>("view", along(250, 100));
        (isRow ? view->vertical : view->horizontal) = false;
        view->content = AddContent(view.Get(), along(500, 100), 5);
        GameObject& content = view->content->gameObject();
        Ref<LineLayoutGroup> line = isRow ? Ref<LineLayoutGroup>(content.AddComponent<HorizontalLayoutGroup>().Get())
                                          : Ref<LineLayoutGroup>(content.AddComponent<VerticalLayoutGroup>().Get());
        line->SetControlsSize(axis, false), line->SetForcesExpand(axis, false);
        Step();
        const Ref<GameObject> holder = &Add("arrows", {10, 10})->gameObject();
        // The holder stays inactive until the view and both arrows are assigned, so the component
        // isn't enabled with empty fields.
        holder->SetActive(false);
        const auto arrows = holder->AddComponent<ScrollRectArrow>();
        arrows->scrollRect = view;
        arrows->minArrow = Add("back", {50, 50}, along(-300, 0))->gameObject().AddComponent<UIButton>();
        arrows->maxArrow = Add("on", {50, 50}, along(300, 0))->gameObject().AddComponent<UIButton>();
        holder->SetActive(true);
        arrows->RefreshArrowShow();
        // A column starts at its top, which is the upper end of its scroll range, so the way
        // onward is the min arrow there and the max arrow in a row.
        const Ref<UIButton> on = isRow ? arrows->maxArrow : arrows->minArrow, back = isRow ? arrows->minArrow : arrows->maxArrow;
        EXPECT_FALSE(back->gameObject().activeSelf());
        const float direction = isRow ? -1 : 1;
        // The view of 250 cuts the third cell, at 200 to 300, in half, so the first click scrolls
        // 50 to show it whole. Later clicks bring one cell of 100 each, up to the end at 500 -
        // 250, where another click changes nothing.
        for (const float scrolled : {50.0f, 150.0f, 250.0f, 250.0f}) {
            on->actionClick();
            FrameLoop::RunFor(0.2f);
            EXPECT_NEAR(view->content->anchoredPosition()[axis], direction * scrolled, 0.1f);
        }
        EXPECT_FALSE(on->gameObject().activeSelf());
        EXPECT_TRUE(back->gameObject().activeSelf());
        InputDriver::Tap(back->gameObject());
        // At 250 the cell that begins at 200 is half hidden, so going back moves only 50.
        EXPECT_NEAR(view->content->anchoredPosition()[axis], direction * 200, 0.1f);
        // A view of 400 leaves just 100 to scroll, so the end is in view without a click. At 150
        // there are cells beyond it again. The arrows have to follow the size of the view and not
        // only its scrolling.
        view->rectTransform().SetSizeDelta(along(400, 100)), FrameLoop::RunFor(1);
        EXPECT_FALSE(on->gameObject().activeSelf()) << "the end is in view";
        view->rectTransform().SetSizeDelta(along(150, 100)), FrameLoop::RunFor(1);
        EXPECT_TRUE(on->gameObject().activeSelf());
    }
}
