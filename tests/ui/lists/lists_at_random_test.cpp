/*
 * Random drags, resizes, refills and jumps are played on four kinds of list, with rules checked
 * along the way. A test builds its list, points `content` at the parent of its cells and hands
 * `Play` the moves to draw from. The two recycling tests also set `list` and `held` before they
 * play, because `CheckCells` reads both after a move. The carousel and the arc leave `list` null,
 * so their checks are moves themselves.
 */
#include "host/ui/layout/line_layout_group.h"
#include "ui/lists/list_helpers.h"
#include "ui/lists/lists_fixture.h"
#include "ui/lists/recycling/loop_scroll_rect.h"
#include "ui/lists/recycling/ui_loop_vertical_layout.h"
#include "ui/lists/ui_circular_list.h"
#include "ui/lists/ui_loop_scroll_snap.h"

#include <functional>
#include <random>
#include <set>

namespace
{

/// Plays with lists at random, each time as its seed says. After every move the rules in `CheckCells` hold, after a rest those
/// in `CheckRest`. To find the move that breaks one, let `Play` print them.
struct RandomLists : Lists {
    using Moves = std::vector<std::function<void()>>;

    // The arc's test never seeds it and so runs on the generator's fixed default seed. The others
    // seed it once per round, before the first `Pick`, so a failing round can be replayed from its
    // seed alone.
    std::mt19937 random;
    Ref<ScrollBase> list;
    // In a looping list these may lie below 0 or beyond the count; `CheckCells` wraps them before
    // it compares names.
    std::function<std::pair<int, int>()> held;  // the first entry with a cell, and the one after the last
    bool loops = false;

    // Gives 0 to count - 1. A count of 0 is treated as 1, so `Pick(count())` on an empty list
    // gives 0 rather than dividing by zero.
    int Pick(int count) { return static_cast<int>(random() % static_cast<unsigned>(std::max(count, 1))); }
    void Resize(int entries)
    {
        data.resize(static_cast<size_t>(entries));
        std::iota(data.begin(), data.end(), 0);
    }

    // Finds the cell by its name instead of through `data` as `DropCell` does, so it still works
    // when `data` has already shrunk below the entry.
    void DropCellOf(int entry) { DestroyNow(&content->Find(std::to_string(entry))->gameObject()); }

    void Play(const Moves& moves, int count)
    {
        // `HasFailure` ends the play at the first broken rule, since an ASSERT in `CheckCells`
        // leaves only that function.
        for (int i = 0; i < count && !HasFailure(); ++i) {
            moves[static_cast<size_t>(Pick(static_cast<int>(moves.size())))]();
            Step(), Step();
            if (list) CheckCells();
        }
    }
    /// What fingers, time and the panel do to any list.
    Moves Common()
    {
        const auto drag = [this] {
            if (list->gameObject().activeSelf())
                InputDriver::Drag(InputDriver::CentreOf(list->gameObject()), {0, static_cast<float>(Pick(3000) - 1500)},
                                  2 + Pick(8));
        };
        const auto turn = [this] { list->gameObject().SetActive(!list->gameObject().activeSelf()); };
        // Half the time the list is hidden for a frame first, so that its size changes while it is
        // inactive. A looping view grows to 200 + 7.3 * 39 = 484.7 at most, well below the 800
        // units of its smallest round of 8 entries; other views reach 849.7.
        const auto resize = [this] {
            if (Pick(2) == 0) list->gameObject().SetActive(false), Step();
            list->rectTransform().SetSizeDelta({500, 200 + 7.3f * static_cast<float>(Pick(loops ? 40 : 90))});
            list->gameObject().SetActive(true);
        };
        // The list is shown first because `CheckRest` measures its cells against the view,
        // whatever an earlier `turn` left behind.
        const auto rest = [this] { list->gameObject().SetActive(true), FrameLoop::RunFor(2), CheckRest(); };
        // `drag` stands here twice to be drawn twice as often. The 0.4 step is a single long
        // frame.
        return {drag, drag, turn, resize, rest, [] { FrameLoop::Step(0.4f); }, [] { FrameLoop::RunFor(0.2f); }};
    }
    /// How far the cells reach beyond the view's top and bottom.
    std::pair<float, float> Beyond() const
    {
        // Both values are positive when cells stick out and negative when there is a gap: cells up
        // to 270 in a view up to 250 give 20 above.
        const Bounds cells = content->BoundsIn(list->viewRect());
        const Rect view = list->viewRect().rect();
        return {cells.max().y - view.yMax(), view.y - cells.min().y};
    }
    void CheckCells()
    {
        const auto [first, end] = held();
        ASSERT_EQ(content->childCount(), end - first);
        // In a loop of 20, entry -1 has to be the cell named "19".
        for (int i = first; i < end; ++i)
            ASSERT_EQ(content->Child(i - first)->name(), std::to_string(WrapIndex(i, loops ? count() : 0))) << "in their order";
        // A hidden list must hold the right cells in order, but it isn't asked to fill its view
        // until it is shown.
        if (!list->gameObject().activeSelf()) return;
        const auto [above, below] = Beyond();
        // A gap is allowed only at a true end of the list, or if it is narrower than 10 units, the
        // spacing that `AddLayout` sets.
        if (loops || first > 0) EXPECT_GT(above, -10) << "there is room for the entry before " << first;
        if (loops || end < count()) EXPECT_GT(below, -10) << "there is room for entry " << end;
    }
    void CheckRest()
    {
        const auto [above, below] = Beyond();
        if (loops || count() == 0) return;
        EXPECT_GT(above, -1) << "its first entry hangs down";
        // The sum is the cells' height less the view's. Cells of 620 in a view of 500 give 120, so
        // they must reach the bottom; shorter ones only have to begin at the top.
        if (above + below > 0) EXPECT_GT(below, -1) << "its last entry has left the view's end";
    }
};

}

TEST_F(RandomLists, ARecyclingScrollRectShowsEachEntryOnce)
{
    for (unsigned seed = 1; seed <= 24 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        random.seed(seed);
        // The remainders mix the modes: seed 6 loops and rebinds, seed 9 clamps and rebinds.
        // Looping and clamping never meet, as a seed with remainder 1 by 4 is odd.
        loops = seed % 2 == 0;
        const auto rect = AddScrollRect<LoopVerticalScrollRect>(1, loops ? 8 + Pick(10) : Pick(50), 1);
        list = rect;
        held = [&] { return std::pair(rect->itemTypeStart, rect->itemTypeEnd); };
        rect->loop = loops, rect->forceClampInView = seed % 4 == 1;
        // The entries that have a cell now. Making one twice or returning one that isn't there
        // fails at once, in the callback concerned.
        std::set<int> made;
        rect->instantiateItem = [&](int entry, bool atStart) {
            EXPECT_TRUE(made.insert(entry).second) << entry << " has a cell";
            AddCell(entry)->SetSiblingIndex(atStart ? 0 : content->childCount());
        };
        rect->returnItem = [&](int entry) {
            EXPECT_EQ(made.erase(entry), 1u) << entry << " has no cell";
            DropCellOf(entry);
        };
        if (seed % 3 == 0) {
            rect->moveItem = [&](int from, int to) {
                // Both indices are wrapped because `made` and the cells' names hold wrapped
                // entries only.
                from = WrapIndex(from, count()), to = WrapIndex(to, count());
                EXPECT_TRUE(made.erase(from) == 1 && made.insert(to).second) << from << " becomes " << to;
                if (const Ref<Transform> cell = content->Find(std::to_string(from))) cell->gameObject().name = std::to_string(to);
            };
        }
        Moves moves = Common();
        moves.push_back([&] { rect->RefillCells(Pick(count())); });
        moves.push_back([&] { rect->RefillCellsFromEnd(0); });
        // Entries are added behind the old ones without a refill. The commas make one statement,
        // so a looping list skips all of it.
        moves.push_back([&] {
            if (!loops) Resize(count() + Pick(10)), rect->totalCount = count(), rect->UpdateBounds(true);
        });
        // `data` has to be resized before the refill, which asks `AddCell` for entries, and a loop
        // keeps at least 8 of them.
        moves.push_back([&] { Resize(loops ? 8 + Pick(10) : Pick(50)), rect->totalCount = count(), rect->RefillCells(0); });
        moves.push_back([&] {
            const float place = static_cast<float>(Pick(11)) / 10;
            rect->SetNormalizedPosition(place, 1), FrameLoop::RunFor(0.5f);
            // Only 13 or more entries are checked: their 1300 units surely exceed the tallest view
            // of 849.7, so there is a way to scroll.
            if (!loops && count() > 12) EXPECT_NEAR(rect->normalizedPosition(1), place, 0.01f);
        });
        moves.push_back([&] {
            const int entry = Pick(count());
            rect->gameObject().SetActive(true), Step();
            if (!rect->forceClampInView || !rect->ScrollToContent(entry)) return;
            FrameLoop::RunFor(3);
            const auto [above, below] = Beyond();
            // Either the list's end stopped the scroll, or the entry's top is at the view's top.
            // With `itemTypeStart` 10 and entry 12, the two cells before it must reach 200 units
            // above.
            EXPECT_TRUE(below < 1 || std::abs(above - static_cast<float>(100 * (entry - rect->itemTypeStart))) < 1) << entry;
        });
        rect->RefillCells(0), Play(moves, 100);
        EXPECT_EQ(std::ssize(made), content->childCount()) << "the others were never returned";
        DestroyNow(&rect->gameObject());
    }
}

TEST_F(RandomLists, ARecyclingLayoutFillsItsView)
{
    for (unsigned seed = 1; seed <= 20 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        random.seed(seed);
        const auto layout = AddLayout<UILoopVerticalLayout>(1, Pick(50));
        list = layout;
        // The layout counts from 1, so a `StartIndex` of 1 becomes entry 0, and `EndIndex` is
        // already the one after the last. The maximum keeps a start of 0 from becoming -1.
        held = [&] { return std::pair(std::max(layout->StartIndex() - 1, 0), layout->EndIndex()); };
        // Replaces the fixture's callback, which looks the entry up in `data`, where it may be
        // gone after a shrink.
        layout->onHideItem = [this](int index) { DropCellOf(index - 1); };
        int coming = 0;  // a page that comes when the last entry is seen
        layout->onEnterLast = [&] {
            // `coming` is cleared before `UpdateCount`, so a call that comes back here during the
            // update adds no second page.
            if (coming > 0) Resize(count() + std::exchange(coming, 0)), layout->UpdateCount(count());
        };
        const auto refresh = [&](int entries, bool fromEnd) {
            // Old cells go and `data` takes its new size before the refresh, since `onAddItem`
            // answers from `count()`.
            DropAllCells(), Resize(entries);
            fromEnd ? layout->ReverseRefresh(entries, 0) : layout->ForwardRefresh(entries, 0);
        };
        Moves moves = Common();
        moves.push_back([&] { refresh(Pick(50), false); });
        moves.push_back([&] { refresh(Pick(50), true); });
        moves.push_back([&] { Resize(count() + Pick(10)), layout->AutoScrollToEnd(count()); });
        // Shrinks the list to fewer entries than it has, or leaves an empty one empty.
        moves.push_back([&] { Resize(Pick(count())), layout->UpdateCount(count()); });
        moves.push_back([&] { coming = 20; });
        refresh(count(), false), Play(moves, 100);
        EXPECT_EQ(layout->totalCount, count());
        DestroyNow(&layout->gameObject());
    }
}

TEST_F(RandomLists, ACarouselRestsAtItsValueAndKeepsItsOrder)
{
    constexpr int Cells = 6;
    for (unsigned seed = 1; seed <= 20 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        random.seed(seed);
        const auto snap = Add<UILoopScrollSnap>("snap", {100, 100});
        snap->content = content = AddAtTopLeft("content", {600, 100}, snap.Get());
        const auto row = content->gameObject().AddComponent<HorizontalLayoutGroup>();
        row->SetControlsSize(0, false), row->SetForcesExpand(0, false);
        Resize(Cells);
        for (int i = 0; i < Cells; ++i) AddCell(i);
        // Earlier moves may have changed the order of the children, so `Init` has to bring them
        // back to 0 to 5.
        const auto fillAnew = [&] {
            snap->Init();
            for (int i = 0; i < Cells; ++i) EXPECT_EQ(content->Child(i)->name(), std::to_string(i));
        };
        fillAnew();
        Play({[&] { InputDriver::Drag(ScreenCentre, {static_cast<float>(Pick(800) - 400), 0}); },
              [&] { snap->SetTargetValue(Pick(Cells)); }, [&] { snap->SetValueImmediately(Pick(Cells)); },
              [&] { fillAnew(), snap->SetTargetValue(snap->value); },
              [&] {
                  FrameLoop::RunFor(1);
                  EXPECT_NEAR(content->Find(std::to_string(snap->value))->position().x, ScreenCentre.x, 1);
              }},
             100);
        DestroyNow(&snap->gameObject());
    }
}

TEST_F(RandomLists, AnArcRestsAtItsChoice)
{
    const auto arc = Add<UICircularList>("arc", {800, 800});
    arc->gameObject().AddComponent<Image>();
    arc->content = content = &Add("content", {}, {}, arc.Get())->rectTransform();
    for (int i = 0; i < 20; ++i) Add("item", {}, {}, content.Get());
    arc->minAngleOffset = -30, arc->maxAngleOffset = 30, arc->lockTarget = true;
    arc->Init(), arc->SetValueImmediately(5);
    // Choices run from 3 to 16 of 20, which leaves at least three items on either side.
    Play({[&] { arc->SetTargetValue(3 + Pick(14)); }, [&] { arc->SetValueImmediately(3 + Pick(14)); },
          [&] {
              FrameLoop::RunFor(2);
              const Vector2 chosen = content->Child(arc->targetValue)->localPosition().XY();
              // The chosen item must lie straight to the right of the content's origin, within 1.5
              // degrees.
              EXPECT_NEAR(Vector2::SignedAngle(Vector2::Right, chosen), 0, 1.5f);
          }},
         100);
}
