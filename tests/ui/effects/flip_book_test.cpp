/*
 * Turns the pages of the story book by finger and by call, and checks which pages are left
 * visible, where they lie and how often a turn was reported. Touches are given in the units of the
 * book's panel, in which the right page starts at x = 0, the left one at x = -300 and both at y =
 * -200; OnScreen() turns them into screen points. Shown() puts the result into one string, so a
 * whole spread is compared at once. In between, time has to pass, because turns, covers and
 * falling pages are animated.
 */
#include "ui/effects/book/flip_book.h"
#include "host/device/device_input.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_group.h"
#include "host/ui/image.h"
#include "host/ui/rect_math.h"
#include "support/sample_game.h"
#include "ui/effects/book/book_helpers.h"
#include "ui/effects/book/page_fold.h"
#include "ui/framework/ui_manager.h"

using namespace Draxen;

namespace
{

// Each test starts with an opened book whose first page lies on the right, and with no turns
// counted.
class Book : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        book = AppFacade::uiManager->InstantiateUIView("Story", false, false)->InChildren<FlipBook>();
        book->onFlip = [this] { ++flips; };
        book->OpenBook(7, {});
        Play(FRAME);
    }
    // Goes through the panel and the canvas's own camera, so a point stays on the page also when
    // the book is tilted in space.
    Vector2 OnScreen(float x, float y) const
    {
        return RectMath::WorldToScreen(book->bookPanel->TransformPoint({x, y, 0}),
                                       book->gameObject().InParents<Canvas>()->eventCamera());
    }
    /// By its lower corner.
    void DragRightPage(float x, float y)
    {
        // The press needs a frame of its own before the book is told of the drag. TouchMove()
        // takes the way from the press, not a position. The finger stays down: the caller lifts
        // it.
        const Vector2 from = OnScreen(190, -180);
        InputDriver::TouchDown(0, from);
        Play(FRAME);
        book->OnMouseDragRightPage();
        InputDriver::TouchMove(0, OnScreen(x, y) - from);
    }
    /// Each visible page with its lower left corner.
    std::string Shown() const
    {
        // Papers are walked in order, front before back, which fixes the order of the text.
        // Rounding hides the small errors of the layout. A page with no alpha or an inactive
        // parent doesn't count, even if it still lies there.
        std::string shown;
        for (const Paper& paper : book->papers) {
            for (const Ref<GameObject>& page : {paper.Front, paper.Back}) {
                const Rect area = page->rectTransform()->RectIn(*book->bookPanel);
                if (page->GetComponent<CanvasGroup>()->alpha > 0 && page->activeInHierarchy())
                    shown += page->name + " " + std::to_string(Mathx::RoundToInt(area.x)) + " " +
                             std::to_string(Mathx::RoundToInt(area.y)) + ";";
            }
        }
        return shown;
    }

    Ref<FlipBook> book;
    int flips = 0;
};

TEST_ALONE(Book, EveryTurnLeavesTheRightPagesAndReportsOnlyWhenCompleted)
{
    // The handler, the side of the book (1 is right) and the height of the grip (1 is the top).
    const std::tuple<void (FlipBook::*)(), float, float> grips[] = {
        {&FlipBook::OnMouseDragRightPage, 1, -1},      {&FlipBook::OnMouseDragRightPageTop, 1, 1},
        {&FlipBook::OnMouseDragRightPageMiddle, 1, 0}, {&FlipBook::OnMouseDragLeftPageBottom, -1, -1},
        {&FlipBook::OnMouseDragLeftPageTop, -1, 1},    {&FlipBook::OnMouseDragLeftPageMiddle, -1, 0}};
    // Indexed by the current paper, 0 to 2.
    const char* spreads[] = {"Front0 0 -200;", "Back0 -300 -200;Front1 0 -200;", "Back1 -300 -200;Front2 0 -200;"};
    for (const auto& [drag, side, height] : grips) {
        for (const bool completes : {false, true}) {
            book->SetCurrentPaper(1);
            flips = 0;
            const Vector2 from = OnScreen(190 * side, 180 * height);
            InputDriver::TouchDown(0, from);
            Play(FRAME);
            (book.Get()->*drag)();
            // To complete the turn, the finger crosses to the other side: a grip on the right goes
            // from x = 190 to -150. Otherwise it stops at 150, still on its own half.
            InputDriver::TouchMove(0, OnScreen((completes ? -150 : 150) * side, 150 * height) - from);
            Play(0.5);
            InputDriver::TouchUp(0);
            Play(0.1);
            book->FlipToNextPage();  // refused while the page falls
            Play(0.4);
            // From paper 1 a completed turn on the right leads to 1 + 1 = 2 and one on the left to
            // 1 - 1 = 0. A page that falls back leaves 1 and reports nothing.
            EXPECT_EQ(Shown(), spreads[completes ? 1 + static_cast<int>(side) : 1]) << side << " " << height;
            EXPECT_EQ(flips, completes);
        }
    }

    for (const bool isHeldStill : {true, false}) {
        book->SetCurrentPaper(1);
        InputDriver::TouchDown(0, OnScreen(190, -180));
        Play(FRAME);
        book->OnMouseDragRightPage();
        InputDriver::TouchMove(0, {-40, 0});
        // The way is the same 40 to the left both times. With a second frame the finger rests
        // before it is lifted and the page falls back; lifted at once, it turns, though it is far
        // from the other side.
        Play(isHeldStill ? 2 * FRAME : FRAME);
        InputDriver::TouchUp(0);
        Play(0.5);
        EXPECT_EQ(Shown(), spreads[isHeldStill ? 1 : 2]) << "a flick is enough";
    }
}

TEST(PageFold, LeansAsMuchAsThePageAndStandsUprightOnItsRow)
{
    for (const float side : {-1.0f, 1.0f}) {
        for (const float row : {-200.0f, 200.0f}) {
            // The corner of a page at (300, row), mirrored for the left side, is pulled to the
            // given point; y counts from the row.
            const auto lean = [&](float x, float y) { return PageFold::FoldFor({x * side, row + y}, {300 * side, row}).angle; };
            EXPECT_NEAR(lean(100, 0), 0, 0.01);
            // The corner is held where it lies, so there is no direction to take an angle from;
            // the fold must still be upright.
            EXPECT_NEAR(lean(300, 0), 0, 0.01);
            // The corner moves 200 inwards and 200 up. The fold stands at right angles to that
            // way, so it leans by 45 degrees; pulling down, or the other side, turns the sign.
            EXPECT_NEAR(lean(100, 200), -45 * side, 0.01);
            EXPECT_NEAR(lean(100, -200), 45 * side, 0.01);
        }
    }
}

TEST_ALONE(Book, APageHeldWhileTheBookIsHiddenFallsBack)
{
    DragRightPage(150, -150);
    Play(0.2);
    book->gameObject().SetActive(false);
    // The finger is lifted while the book is inactive. Once shown again, the book must not wait
    // for it any longer.
    InputDriver::TouchUp(0);
    Play(FRAME);
    book->gameObject().SetActive(true);
    Play(0.5);
    EXPECT_EQ(std::pair(Shown(), flips), std::pair(std::string("Front0 0 -200;"), 0));
    EXPECT_EQ(book->Shadow->transform().localScale(), Vector3::One) << "it has grown in the folded window";
}

TEST_ALONE(Book, TurnsByItselfButNotPastItsPapers)
{
    // Far more than there are papers. Of the five turns only three can happen, the last one
    // leaving Back2 alone on the left.
    book->SetLastPaper(99);
    for (int turn = 0; turn < 5; ++turn) {
        book->FlipToNextPage();
        Play(0.6);
    }
    EXPECT_EQ(std::pair(Shown(), flips), std::pair(std::string("Back2 -300 -200;"), 3));
    book->FlipToPrePage();
    Play(0.6);
    EXPECT_EQ(book->currentPaper(), 2);

    book->FlipToNextPage();
    // The whole turn runs at a scale of zero. The paper turned is the third one, so it is turned
    // back afterwards and its front must have its full size again.
    book->transform().SetLocalScale({});  // its window folds
    Play(0.6);
    book->transform().SetLocalScale(Vector3::One);
    book->FlipToPrePage();
    Play(0.2);
    EXPECT_GT(book->papers[2].Front->transform().localScale().x, 0.9f);
}

TEST_ALONE(Book, InSpaceAPageFollowsTheFinger)
{
    // The second argument puts this view in space; it replaces the flat one from SetUp().
    book = AppFacade::uiManager->InstantiateUIView("Story", true, false)->InChildren<FlipBook>();
    book->transform().SetLocalEulerAngles({0, 20, 0});
    book->OpenBook(7, {});
    Play(FRAME);
    DragRightPage(150, -100);
    Play(1);
    const Vector3 corner = book->transformPoint(book->papers[0].Back->transform().position());
    // The page was gripped at (190, -180), yet it must end right at the finger, without keeping
    // the distance between the two.
    EXPECT_LT(Vector3::Distance(corner, {150, -100, 0}), 2);
}

TEST_ALONE(Book, ClipsOfItsPagesTellTheScripts)
{
    const auto page = book->papers[0].Front;
    const auto helper = page->AddComponent<BookAnimHelper>();
    // The scripts get the id of the page's transform, so they can tell which page the clip belongs
    // to.
    const std::string id = std::to_string(helper->transform().Id());
    helper->MoveTopToBackMost();
    helper->NotifyMoveAnimEnd();
    EXPECT_TRUE(Lua<bool>("notedCalls['dz.cmd.onBookMoveTopToBackMost'].page == " + id));
    EXPECT_TRUE(Lua<bool>("notedCalls['dz.cmd.onBookNotifyMoveAnimEnd'].page == " + id));
}

TEST_ALONE(Book, ClosingReportsOnlyAfterACoverHasClosed)
{
    int reports = 0;
    // Counts 100, so a report from here couldn't be mistaken for one of the others. None comes:
    // the next check expects 1.
    book->CloseBook(-1, [&] { reports += 100; });
    Play(1);
    book->OpenBook(0, [&] { ++reports; });
    Play(1.5);
    book->CloseBook(0, [&] { ++reports; });
    // The cover is still closing after half a second; the report has to wait for its end.
    Play(0.5);
    EXPECT_EQ(reports, 1);
    Play(0.3);
    EXPECT_EQ(reports, 2);

    const auto group = book->gameObject().GetComponent<CanvasGroup>();
    // Each request is reversed after one frame. The later one wins: the alpha ends at 0 after
    // closing and at 1 after opening, whatever the first animation still had to do.
    for (const bool opens : {false, true}) {
        opens ? book->CloseBook(0, {}) : book->OpenBook(0, {});
        Play(FRAME);
        opens ? book->OpenBook(0, {}) : book->CloseBook(0, {});
        Play(3);
        EXPECT_EQ(group->alpha, opens);
    }
}

}
