/*
 * Checks where layout groups and size fitters put their children, and how the queue of canvas
 * updates serves them. A test changes a property, lets one or more frames pass, and compares the
 * children's places as a string of whole numbers. Changes made while layouts are being updated
 * wait for the next frame, so nested cases take several steps. Several tests end by asking that
 * nothing is pending, since a layout that keeps queueing itself would never come to rest.
 */
#include "host/ui/canvas_updates.h"
#include "host/ui/layout/grid_layout_group.h"
#include "host/ui/layout/layout_element.h"
#include "host/ui/layout/line_layout_group.h"
#include "host/ui/layout/size_fitter.h"
#include "host/ui/text/text.h"
#include "support/ui_test.h"

using namespace host;

namespace
{

// Logs its name and the number of the step at each call, and queues itself again from within the
// update, which is the case the queue must not serve in the same frame. The log is static and
// outlives a test, so another test that reads it has to clear it first.
struct Element : UiComponent {
    static inline std::string log;
    void Rebuild(CanvasStep step) override
    {
        log += name() + std::to_string(static_cast<int>(step)) + ' ';
        if (step == CanvasStep::Layout) CanvasUpdates::QueueLayout(*this), CanvasUpdates::QueueGraphic(*this);
        if (step == CanvasStep::Graphic) CanvasUpdates::QueueGraphic(*this);
    }
};

class Layouts : public UiTest
{
protected:
    // A -1 leaves the wish for that axis unset. The item starts at 10 by 10, which counts wherever
    // the group doesn't control its size.
    Ref<LayoutElement> Item(Component* group, Vector2 preferred, Vector2 flexible = {-1, -1}, Vector2 minimum = {-1, -1})
    {
        const Ref<LayoutElement> item = Add<LayoutElement>("item", {10, 10}, {}, group);
        item->SetPreferred(preferred), item->SetFlexible(flexible), item->SetMinimum(minimum);
        return item;
    }
    /// Left, top, width and height of each child, from the upper left corner.
    static std::string Places(const Component& group)
    {
        std::string places;
        const RectTransform& rect = *group.gameObject().rectTransform();
        for (const Transform* child : rect.children()) {
            if (!child->gameObject().activeSelf()) continue;
            // Heights grow upwards, so the top is the parent's upper edge minus the child's. Both
            // rects are in the parent's space, and subtracting the parent's own corner takes its
            // pivot out of the result.
            const Rect area = child->gameObject().rectTransform()->RectIn(rect), around = rect.rect();
            for (const float number : {area.x - around.x, around.yMax() - area.yMax(), area.width, area.height})
                places += std::to_string(Mathx::RoundToInt(number)) + ' ';
            places += "| ";
        }
        return places;
    }
};

}

TEST_F(Layouts, ARowSharesItsRoom)
{
    const Ref<HorizontalLayoutGroup> row = Add<HorizontalLayoutGroup>("row", {200, 50});
    row->SetPadding({10, 10, 5, 5});
    row->SetSpacing(10);
    row->SetForcesExpand(0, false);
    // Of 200, the padding and one gap leave 170. The wishes take 40 and 30, and the spare 100 goes
    // to the second, the only flexible one: 130. The hidden item below takes neither room nor a
    // gap.
    const Ref<LayoutElement> first = Item(row.Get(), {40, 20}), second = Item(row.Get(), {30, 60}, {1, -1}, {10, -1});
    Item(row.Get(), {50, 50})->gameObject().SetActive(false);
    Step();
    EXPECT_EQ(Places(*row.Get()), "10 5 40 40 | 60 5 130 40 | ");
    second->SetFlexible({-1, -1});
    // Now nothing stretches, so 40 + 10 + 30 end at the right padding, 190, and begin at 110.
    row->SetChildAlignment(TextAnchor::LowerRight);
    Step();
    EXPECT_EQ(Places(*row.Get()), "110 5 40 40 | 160 5 30 40 | ");
    // 40 remain for the two. The minimum of 10 is granted first; the other 30 cover half of the 60
    // still wished for, so the first gets 20 and the second 10 + 10.
    row->rectTransform().SetSizeDelta({70, 50});  // what each can do without goes first
    Step();
    EXPECT_EQ(Places(*row.Get()), "10 5 20 40 | 40 5 20 40 | ");
    // The row now leaves widths alone: the first keeps the 20 it was last given, the second has
    // the 20 set below. Heights are still the row's to set.
    row->SetControlsSize(0, false);
    row->rectTransform().SetSizeDelta({200, 50});
    first->transform().SetAsLastSibling();
    second->rectTransform().SetSizeDelta({20, 20});
    Step();
    EXPECT_EQ(Places(*row.Get()), "140 5 20 40 | 170 5 20 40 | ");
}

TEST_F(Layouts, GridsWrapTheirCells)
{
    const Ref<GridLayoutGroup> grid = Add<GridLayoutGroup>("grid", {100, 100});
    grid->SetCellSize({30, 20});
    grid->SetSpacing({5, 5});
    // Three cells and two gaps fill the 100 exactly, so the fourth wraps to 20 + 5 below.
    for (int i = 0; i < 4; ++i) Item(grid.Get(), {1, 1});
    Step();
    EXPECT_EQ(Places(*grid.Get()), "0 0 30 20 | 35 0 30 20 | 70 0 30 20 | 0 25 30 20 | ");
    grid->SetConstraint(GridConstraint::FixedColumnCount);
    grid->SetStartCorner(GridCorner::LowerRight);
    Step();
    EXPECT_EQ(Places(*grid.Get()), "35 25 30 20 | 0 25 30 20 | 35 0 30 20 | 0 0 30 20 | ");
    // Two columns of 30 and a gap of 5.
    EXPECT_EQ(HintOf(grid->rectTransform(), 0).preferred, 65);
    grid->SetConstraint(GridConstraint::FixedRowCount);
    grid->SetStartCorner(GridCorner::UpperLeft);
    grid->SetStartAxis(1);
    // It keeps the place it had before, while the other three fill the first column and begin the
    // second.
    grid->transform().Child(3)->gameObject().GetComponent<LayoutElement>()->SetIgnoreLayout(true);
    // Lays out at once, without waiting for a frame.
    CanvasUpdates::RebuildNow(grid->rectTransform());
    EXPECT_EQ(Places(*grid.Get()).substr(0, 45), "0 0 30 20 | 0 25 30 20 | 35 0 30 20 | 0 0 30 ");

    const auto row = Add<HorizontalLayoutGroup>("row", {10, 10}, {}, grid.Get());
    Item(row.Get(), {1, 1});
    Step();
    EXPECT_EQ(Places(*row.Get()), "0 0 30 20 | ") << "a row in a cell fills it";
}

TEST_F(Layouts, ABubbleFollowsItsText)
{
    const Ref<VerticalLayoutGroup> bubble = Add<VerticalLayoutGroup>("bubble", {0, 0});
    bubble->SetPadding({5, 5, 5, 5});
    const Ref<SizeFitter> fitter = bubble->gameObject().AddComponent<SizeFitter>();
    fitter->SetHorizontalFit(FitMode::PreferredSize);
    fitter->SetVerticalFit(FitMode::PreferredSize);
    const Ref<Text> name = Add<Text>("name", {0, 0}, {}, bubble.Get()), line = Add<Text>("line", {0, 0}, {}, bubble.Get());
    name->SetFontSize(20), line->SetFontSize(10);
    name->SetText("Ann");
    line->SetText("Good morning");
    Step();
    // At size 10 the line's twelve characters are 60 wide, and at 20 the name is 30 wide. The
    // wider one and the padding make 70; 20 + 10 + 10 make 40.
    EXPECT_EQ(bubble->rectTransform().rect().size(), Vector2(70, 40));
    EXPECT_EQ(Places(*bubble.Get()), "5 5 60 20 | 5 25 60 10 | ");
    line->SetText("Hi");
    EXPECT_EQ(bubble->rectTransform().rect().size(), Vector2(70, 40));  // not before the frame's updates
    Step();
    // Now the name is the wider one: 30 + 10.
    EXPECT_EQ(bubble->rectTransform().rect().size(), Vector2(40, 40));
    DestroyNow(&line->gameObject());
    Step();
    EXPECT_EQ(bubble->rectTransform().rect().size(), Vector2(40, 30));
    EXPECT_TRUE(CanvasUpdates::pendingLayout().empty());
}

TEST_F(Layouts, AListMakesRoomForABubbleThatGrows)
{
    const Ref<VerticalLayoutGroup> list = Add<VerticalLayoutGroup>("list", {100, 200});
    // The list sets widths only. The bubble's fitter decides its height, and the list has to read
    // it to place what follows.
    list->SetControlsSize(1, false), list->SetForcesExpand(1, false);
    const Ref<VerticalLayoutGroup> bubble = Add<VerticalLayoutGroup>("bubble", {100, 10}, {}, list.Get());
    bubble->gameObject().AddComponent<SizeFitter>()->SetVerticalFit(FitMode::PreferredSize);
    const Ref<LayoutElement> words = Item(bubble.Get(), {10, 10});
    Item(list.Get(), {10, 10});
    Step(), Step();
    words->SetPreferred({10, 40});
    // The bubble grows during one frame's update, so the list can answer only in a later one.
    Step(), Step(), Step();
    EXPECT_EQ(Places(*list.Get()), "0 0 100 40 | 0 40 100 10 | ");
    bubble->rectTransform().SetSizeDelta({100, 90});
    Step(), Step(), Step();
    EXPECT_EQ(Places(*list.Get()), "0 0 100 40 | 0 40 100 10 | ") << "it fits its words again";
    EXPECT_TRUE(CanvasUpdates::pendingLayout().empty());
}

TEST_F(Layouts, AnItemThatFitsItselfInACellRests)
{
    const Ref<GridLayoutGroup> grid = Add<GridLayoutGroup>("grid", {100, 100});
    const Ref<LayoutElement> item = Item(grid.Get(), {30, 10});
    // The grid and the fitter both set this height. The fitter's 10 must win without the two
    // waking each other in every frame.
    item->gameObject().AddComponent<SizeFitter>()->SetVerticalFit(FitMode::PreferredSize);
    Step(), Step(), Step();
    EXPECT_EQ(item->rectTransform().rect().height, 10);
    EXPECT_TRUE(CanvasUpdates::pendingLayout().empty());
}

TEST_F(Layouts, ALayoutInsideAPictureIsOneOfItsOwn)
{
    const Ref<HorizontalLayoutGroup> outer = Add<HorizontalLayoutGroup>("outer", {100, 20});
    const Ref<Image> picture = Add<Image>("picture", {10, 10}, {}, outer.Get());
    const Ref<HorizontalLayoutGroup> inner = Add<HorizontalLayoutGroup>("inner", {0, 0}, {}, picture.Get());
    // The inner row stretches with the picture, which is no layout group, so a change has to reach
    // it through its size alone.
    inner->rectTransform().SetAnchorMin({0, 0}), inner->rectTransform().SetAnchorMax({1, 1});
    Item(inner.Get(), {10, 10}), Item(inner.Get(), {10, 10});
    for (const float width : {100.0f, 60.0f}) {
        outer->rectTransform().SetSizeDelta({width, 20});
        Step();
        Step();  // its size changed while layouts were updated
        EXPECT_EQ(inner->transform().Child(1)->gameObject().rectTransform()->rect().width, width / 2);
    }
    Step();
    EXPECT_TRUE(CanvasUpdates::pendingLayout().empty());
}

TEST_F(Layouts, EachIsServedOnceAndWhatComesLateWaits)
{
    const Ref<Element> outer = Add<Element>("a", {1, 1}), inner = Add<Element>("b", {1, 1}, {}, outer.Get());
    // The child is queued first and twice, yet the log shows the parent first and each of them
    // once in each step.
    CanvasUpdates::QueueLayout(*inner);
    CanvasUpdates::QueueLayout(*outer);
    CanvasUpdates::QueueLayout(*inner);
    Step();
    EXPECT_EQ(Element::log, "a0 b0 a1 b1 a2 b2 a3 b3 ");
    // What Rebuild queued during the frame is still waiting, both elements in both queues.
    EXPECT_EQ(CanvasUpdates::pendingLayout().size(), 2u);
    EXPECT_EQ(CanvasUpdates::pendingGraphics().size(), 2u);
    Element::log.clear();
    // A destroyed element and an inactive one are both still queued; neither may be called.
    DestroyNow(inner.Get());
    outer->gameObject().SetActive(false);
    Step();
    EXPECT_EQ(Element::log, "");
}
