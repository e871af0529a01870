/*
 * Checks which objects hear of a pointer, in what order, and how a gesture ends when its object is
 * disabled, hidden or destroyed midway. Small components write each event with their name or
 * finger into the shared string heard, which the tests take out and empty through Heard() before
 * the next part. The fixture has a panel with a button in its middle, so events that pass from
 * child to parent can be told from those that stay. Further tests cover the conversion of screen
 * positions and the rules by which raycasts hit.
 */
#include "host/render/camera.h"
#include "host/ui/canvas_group.h"
#include "host/ui/masks.h"
#include "host/ui/rect_math.h"
#include "support/ui_test.h"

using namespace host;

namespace
{

std::string heard;

/// Writes down what it is told.
struct Listener : Component,
                  IPointerEnter,
                  IPointerExit,
                  IPointerDown,
                  IPointerUp,
                  IPointerClick,
                  ISelect,
                  IDeselect,
                  IScroll,
                  IDrop {
    // The name in front tells apart the panel and the button, which carry the same component.
    void Note(const char* what) { heard += name() + ':' + what + ' '; }
    void OnPointerEnter(PointerEvent&) override { Note("enter"); }
    void OnPointerExit(PointerEvent&) override { Note("exit"); }
    void OnPointerDown(PointerEvent&) override { Note("down"); }
    void OnPointerUp(PointerEvent&) override { Note("up"); }
    void OnPointerClick(PointerEvent&) override { Note("click"); }
    void OnSelect(PointerEvent&) override { Note("select"); }
    void OnDeselect(PointerEvent&) override { Note("deselect"); }
    void OnScroll(PointerEvent&) override { Note("scroll"); }
    void OnDrop(PointerEvent&) override { Note("drop"); }
};

struct Dragged : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag {
    // Keeps the event of the last gesture so that tests can look at its fields afterwards. Being
    // static it would outlive the test, which is why the fixture lets go of it.
    static inline Held<PointerEvent> kept;
    void Note(const char* what) { heard += name() + ':' + what + ' '; }
    void OnPotentialDrag(PointerEvent& event) override { kept = &event, Note("potential"); }
    void OnBeginDrag(PointerEvent&) override { Note("begin"); }
    void OnDrag(PointerEvent&) override { Note("drag"); }
    // The end counts as proper if it comes with the very event object the gesture began with and
    // that still knows what the pointer is over.
    void OnEndDrag(PointerEvent& event) override { Note(kept == &event && event.entered ? "end" : "lost"); }
};

/// Writes down the ends of its gestures with the finger, in brackets if they are lost.
struct Grip : Component, IPointerDown, IPointerUp, IBeginDrag, IDrag, IEndDrag {
    // Lets a test hide or destroy the object in the middle of a release, between the up and the
    // end of the drag.
    Callback<void()> onUp;
    void Note(const char* what, const PointerEvent& event)
    {
        heard += (event.isLost ? "(" : "") + std::string(what) + std::to_string(event.pointerId) + (event.isLost ? ") " : " ");
    }
    void OnPointerDown(PointerEvent&) override {}
    void OnPointerUp(PointerEvent& event) override { Note("up", event), onUp(); }
    void OnBeginDrag(PointerEvent&) override {}
    void OnDrag(PointerEvent& event) override { Note("drag", event); }
    void OnEndDrag(PointerEvent& event) override { Note("end", event); }
};

class Events : public UiTest
{
protected:
    Events()
    {
        heard.clear();
        panel = Add("panel", {400, 200});
        panel->gameObject().AddComponent<Listener>();
        button = Add("button", {100, 50}, {}, panel.Get());
        button->gameObject().AddComponent<Listener>();
    }
    ~Events() override { Dragged::kept = nullptr; }
    // Returns what was written and leaves the string empty, so each check sees just what came
    // since the last one.
    static std::string Heard() { return std::exchange(heard, {}); }

    Ref<Image> panel, button;
};

}

TEST_F(Events, ATapGoesThroughItsStepsInOrder)
{
    // Selected beforehand so that the press on the button has something to deselect. What this
    // itself causes is thrown away.
    events->Select(&panel->gameObject());
    Heard();
    InputDriver::Tap(button->gameObject());
    // Entering goes from the button out to its parent. The deselection comes before the press is
    // told.
    EXPECT_EQ(Heard(), "button:enter panel:enter panel:deselect button:down button:up button:click button:exit panel:exit ");
    Step();
    EXPECT_EQ(Heard(), "");

    button->gameObject().AddComponent<Dragged>();
    InputDriver::Tap(button->gameObject());
    const int taps = Dragged::kept->clickCount;
    InputDriver::Tap(button->gameObject());
    EXPECT_EQ(Dragged::kept->clickCount, taps + 1) << "in quick succession";

    // Both rounds use finger 3. The touch that vanished in the first is ended when the same finger
    // comes down again in the second: up and exit, but no click.
    for (int finger = 0; finger < 2; ++finger) {
        Heard();
        InputDriver::TouchDown(3, InputDriver::CentreOf(button->gameObject())), Step();
        InputDriver::Reset(), Step();  // it never lifts
    }
    EXPECT_TRUE(Heard().starts_with("button:up button:exit panel:exit button:enter "));
    // Twice, as the second tap would show if the first had left the finger held.
    for (int tap = 0; tap < 2; ++tap) {
        Heard();
        InputDriver::TouchDown(3, InputDriver::CentreOf(button->gameObject()));
        InputDriver::TouchUp(3);
        Step();
        EXPECT_NE(Heard().find("button:click"), std::string::npos) << "down and up in one frame, " << tap;
    }
}

TEST_F(Events, ADragOfTheParentTakesTheClickAway)
{
    panel->gameObject().AddComponent<Dragged>();
    const Vector2 start = InputDriver::CentreOf(button->gameObject());
    InputDriver::TouchDown(3, start);
    Step();
    // The button hears the press, while the drag goes to the nearest parent that handles one.
    EXPECT_EQ(Heard(), "button:enter panel:enter button:down panel:potential ");
    EXPECT_EQ(Dragged::kept->pointerId, 3);
    InputDriver::TouchMove(3, {9, 0});
    Step();
    EXPECT_EQ(Heard(), "");  // still below the threshold
    InputDriver::TouchMove(3, {91, 0});
    Step();
    // In total 100 pixels are past the threshold of 10 and past the button, which ends 50 from its
    // middle, but still on the panel. The button gets its up as the drag begins, and no click
    // follows.
    EXPECT_EQ(Heard(), "button:exit panel:begin button:up panel:drag ");
    InputDriver::TouchMove(3, {2, 0}), InputDriver::TouchUp(3);
    Step();
    EXPECT_EQ(Heard(), "panel:drop panel:end panel:exit ") << "a last trembling is no frame, and no move by which a list snaps";

    // Beside the button but on the panel, so the way back leads over the button within a single
    // frame and ends in a drop on it.
    InputDriver::TouchDown(3, start + Vector2{100, 0}), Step();
    Heard();
    InputDriver::TouchMove(3, {-100, 0}), InputDriver::TouchUp(3);  // within one frame
    Step(), Step();
    EXPECT_EQ(Heard(), "button:enter panel:begin panel:drag panel:up button:drop panel:end button:exit panel:exit ");
    EXPECT_EQ(Dragged::kept->delta.x, -100) << "the lift comes with the last move";

    // Two moves of 4 stay below the threshold. The third makes 12 from the place of the press, and
    // since it comes with the lift, the drag has to begin and end in that frame.
    InputDriver::TouchDown(3, start), InputDriver::TouchMove(3, {4, 0}), Step();
    InputDriver::TouchMove(3, {4, 0}), Step();
    EXPECT_EQ(Dragged::kept->pressPosition, start);
    Heard();
    InputDriver::TouchMove(3, {4, 0}), InputDriver::TouchUp(3), Step();
    EXPECT_EQ(Heard(), "panel:begin button:up panel:drag button:drop panel:end button:exit panel:exit ") << "no click";

    canvas->worldCamera = Add("camera")->AddComponent<Camera>();
    canvas->SetRenderMode(CanvasMode::Camera);
    button->gameObject().AddComponent<Canvas>();  // for an order of its own
    button->gameObject().AddComponent<Raycaster>();
    Step();
    InputDriver::TouchDown(3, InputDriver::CentreOf(button->gameObject())), Step();
    // The pressed object disappears along with its own canvas and raycaster, yet the event still
    // has to know the camera it was pressed with.
    DestroyNow(&button->gameObject());
    EXPECT_EQ(Dragged::kept->pressCamera(), canvas->worldCamera) << "a list is dragged on when the pressed row has left it";
}

TEST_F(Events, ADragOnTheObjectItselfStillClicks)
{
    button->gameObject().AddComponent<Dragged>();
    // 20 pixels start a drag but don't leave the button. As the same object handles both press and
    // drag, the click isn't taken away.
    InputDriver::Drag(InputDriver::CentreOf(button->gameObject()), {20, 0}, 1);
    EXPECT_EQ(Heard(),
              "button:enter panel:enter button:down button:potential button:begin button:drag "
              "button:up button:click button:end button:exit panel:exit ");
}

TEST_F(Events, WhoHasHeardABeginningHearsTheEndOnce)
{
    const Ref<Image> handle = Add("handle", {100, 50}, {0, 300});
    // The move of 20 is past the threshold, so holding leaves a drag under way and "drag" with the
    // finger in the log.
    const auto hold = [&](int finger) {
        InputDriver::TouchDown(finger, InputDriver::CentreOf(handle->gameObject())), Step();
        InputDriver::TouchMove(finger, {0, 20}), Step();
    };
    const auto lift = [](int finger) { InputDriver::TouchUp(finger), Step(); };
    auto grip = handle->gameObject().AddComponent<Grip>();

    hold(1);
    // The move made while disabled isn't heard, the one after enabling is, and the release then
    // counts as proper.
    grip->SetEnabled(false);
    InputDriver::TouchMove(1, {0, 20}), Step();
    grip->SetEnabled(true);
    InputDriver::TouchMove(1, {0, 20}), Step();
    lift(1);
    EXPECT_EQ(Heard(), "drag1 drag1 up1 end1 ") << "disabling ends nothing";
    hold(1);
    grip->SetEnabled(false);
    lift(1);
    grip->SetEnabled(true);
    EXPECT_EQ(Heard(), "drag1 (up1) (end1) ");

    hold(1);
    // Hiding ends the press and the drag at once as lost, even though the object is back before
    // the next frame.
    for (const bool shown : {false, true}) handle->gameObject().SetActive(shown);
    EXPECT_EQ(Heard(), "drag1 (up1) (end1) ");
    InputDriver::TouchMove(1, {0, 20}), Step();
    hold(2);
    lift(1);
    // Finger 1 takes up a new drag but not its lost press, so its lift brings an end without an
    // up.
    EXPECT_EQ(Heard(), "drag1 drag2 end1 ") << "shown again, it is dragged anew";
    lift(2);
    EXPECT_EQ(Heard(), "up2 end2 ");

    // The up itself is still proper. What the handler then does to the object turns the end that
    // follows into a lost one, which has to be told even to a grip that destroys itself.
    grip->onUp = [&] { handle->gameObject().SetActive(false); };
    hold(1), lift(1);
    EXPECT_EQ(Heard(), "drag1 up1 (end1) ");
    handle->gameObject().SetActive(true);
    grip->onUp = [&] { DestroyNow(grip.Get()); };
    hold(1), lift(1);
    EXPECT_EQ(Heard(), "drag1 up1 (end1) ");

    grip = handle->gameObject().AddComponent<Grip>();
    hold(1);
    // Ends all gestures as lost right away. The later lift of the finger must not be told a second
    // time.
    events->LetGo();
    Step(), lift(1);
    EXPECT_EQ(Heard(), "drag1 (up1) (end1) ");
    hold(1);
    for (const bool listens : {false, true}) events->SetEnabled(listens), Step();
    InputDriver::TouchMove(1, {0, 20}), Step();
    lift(1);
    EXPECT_EQ(Heard(), "drag1 (up1) (end1) ") << "nobody takes input for a moment";
    hold(1);
    DestroyNow(&handle->gameObject());
    lift(1);
    EXPECT_EQ(Heard(), "drag1 (up1) (end1) ");
}

TEST_F(Events, WhatIsHiddenInMidDragIsNotDropped)
{
    const Ref<GameObject> dragged = &Add("handle", {100, 50}, {0, 300})->gameObject();
    dragged->AddComponent<Grip>();
    // Hiding ends the drag, so the button below must not hear a drop at the lift, even if the
    // dragged object has been shown again meanwhile.
    for (const bool isShownAgain : {false, true}) {
        InputDriver::TouchDown(1, InputDriver::CentreOf(*dragged)), Step();
        InputDriver::TouchMove(1, {0, -300}), Step();
        dragged->SetActive(false);
        if (isShownAgain) dragged->SetActive(true);
        Heard();
        InputDriver::TouchUp(1), Step();
        EXPECT_EQ(Heard(), "button:exit panel:exit ");
        dragged->SetActive(true);
    }
}

TEST_F(Events, TheMouseHoversAndScrolls)
{
    const Vector2 centre = InputDriver::CentreOf(button->gameObject());
    InputDriver::MouseMove(centre);
    Step();
    InputDriver::MouseMove(centre + Vector2{100, 0});
    InputDriver::Scroll(1);
    Step();
    // 100 to the right is off the button and on the panel, which was entered already and isn't
    // entered again. The wheel goes to what the mouse is over after the move.
    EXPECT_EQ(Heard(), "button:enter panel:enter button:exit panel:scroll ");
    for (int i = 0; i < 2; ++i) {
        InputDriver::Mouse(0, true);
        Step();
        InputDriver::Mouse(0, false);
        Step();
    }
    EXPECT_EQ(Heard(), "panel:down panel:up panel:click panel:down panel:up panel:click ");
    events->gameObject().SetActive(false);
    EXPECT_EQ(Heard(), "panel:exit ");
}

TEST_F(Events, PlacesAreFoundAlsoOnTiltedPartsOfUnevenPanels)
{
    // A mirrored scale, an uneven one and one that is flat in z, which has no inverse matrix. A
    // point sent to the screen and back has to arrive where it was in each case.
    const std::pair<Vector3, Vector3> scalesAndTurns[] = {
        {{-1, 1, 1}, {0, 40, 0}}, {{2, 0.5f, 1}, {30, 0, 0}}, {{1, 1, 0}, {20, 50, 70}}};
    for (const auto& [scale, turn] : scalesAndTurns) {
        panel->transform().SetLocalScale(scale);
        button->transform().SetLocalRotation(Quaternion::Euler(turn));
        const Vector2 seen = RectMath::WorldToScreen(button->transform().TransformPoint({20, 10, 0}), nullptr);
        Vector2 place;
        EXPECT_TRUE(RectMath::ScreenToLocal(button->rectTransform(), seen, nullptr, place));
        EXPECT_NEAR(Vector2::Distance(place, {20, 10}), 0, 0.01f);
    }
}

TEST_F(Events, GroupsMasksAndFlagsDecideWhatIsHit)
{
    // Lists the names of what a raycast finds, the uppermost first.
    const auto hit = [&](Vector2 at) {
        PointerEvent event;
        event.position = at;
        std::vector<PointerHit> hits;
        Raycaster::RaycastAll(event, hits);
        std::string names;
        for (const PointerHit& found : hits) names += found.gameObject->name + ' ';
        return names;
    };
    const Vector2 centre{960, 540}, edge{1000, 540};
    EXPECT_EQ(hit(centre), "button panel ");
    button->raycastTarget = false;
    EXPECT_EQ(hit(centre), "panel ");
    button->raycastTarget = true;

    const Ref<CanvasGroup> group = panel->gameObject().AddComponent<CanvasGroup>();
    // Applies to everything below the panel, until the button gets a group of its own that ignores
    // its parents.
    group->blocksRaycasts = false;
    EXPECT_EQ(hit(centre), "");
    const Ref<CanvasGroup> own = button->gameObject().AddComponent<CanvasGroup>();
    own->SetIgnoreParentGroups(true);
    EXPECT_EQ(hit(centre), "button ");
    group->blocksRaycasts = true;

    // Shrunk to nothing the button has no area, and must not be taken for one that is hit
    // everywhere, as the tap in the corner would show.
    button->transform().SetLocalScale({});
    EXPECT_EQ(hit(centre), "panel ");
    EXPECT_EQ(hit({1, 1}), "");
    button->transform().SetLocalScale(Vector3::One);

    button->transform().SetLocalRotation(Quaternion::Euler({0, 0, 30}));
    panel->transform().SetLocalScale({1, 0, 1});
    for (const float turn : {0.0f, 10.0f, 20.0f, 30.0f, 40.0f}) {
        panel->transform().SetLocalRotation(Quaternion::Euler({0, 0, turn}));
        EXPECT_EQ(hit({1900, 1000}), "") << "what is folded takes no tap";
    }
    panel->transform().SetLocalRotation(Quaternion::Identity);
    button->transform().SetLocalRotation(Quaternion::Euler({0, 40, 0}));
    panel->transform().SetLocalScale({1, 1, 0});
    // Turned by 40 degrees the button's half width is seen as 50 * cos 40° = 38.3, so a place 40
    // from the middle misses it and hits the panel.
    EXPECT_EQ(hit(edge), "panel ");
    button->transform().SetLocalRotation(Quaternion::Identity);
    panel->transform().SetLocalScale(Vector3::One);

    // The panel now ends 30 from the middle and the button 50. At 40 the child is hit outside its
    // parent, until the mask cuts it off there.
    panel->rectTransform().SetSizeDelta({60, 60});
    EXPECT_EQ(hit(edge), "button ");
    panel->gameObject().AddComponent<RectMask>();
    EXPECT_EQ(hit(edge), "");

    // A nested canvas needs a raycaster of its own, and its order counts once it overrides.
    const Ref<Canvas> nested = Add<Canvas>("nested", {50, 50});
    // Behind the panel and the button, so it comes last as long as its order doesn't override.
    nested->transform().SetAsFirstSibling();
    Add("inner", {50, 50}, {}, nested.Get());
    EXPECT_EQ(hit(centre), "button panel ");
    nested->gameObject().AddComponent<Raycaster>();
    EXPECT_EQ(hit(centre), "button panel inner ");
    nested->overrideSorting = true;
    nested->sortingOrder = 1;
    EXPECT_EQ(hit(centre), "inner button panel ");
}
