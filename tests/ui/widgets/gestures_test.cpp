/*
 * Plays gestures on the drag, turn, scale, swipe and scroll widgets and checks where things end up
 * and what the callbacks tell. Some tests send touches through the input driver, so that hit tests
 * and the event system take part; others call a widget's drag handlers directly through
 * DragThrough, which gives exact points without a drag threshold. As in a log book, callbacks add
 * words to one string, and Heard returns it and clears it, so a check also covers the order of the
 * reports and any that should not have come.
 */
#include "core/text.h"
#include "host/physics/colliders_2d.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/controls/dropdown.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/image.h"
#include "host/ui/vertex_stream.h"
#include "support/clean_log.h"
#include "support/scoped_manager.h"
#include "support/ui_test.h"
#include "ui/framework/ui_manager.h"
#include "ui/lists/gradual_roll.h"
#include "ui/lists/scroll_out_border.h"
#include "ui/lists/ui_scrollbar.h"
#include "ui/widgets/drag/ring_slider.h"
#include "ui/widgets/drag/rotate_and_scale.h"
#include "ui/widgets/drag/ui_drag_component.h"
#include "ui/widgets/puzzle_mesh_modifier.h"
#include "ui/widgets/touch/mouse_event_listen.h"
#include "ui/widgets/touch/polygon_hot_area.h"
#include "ui/widgets/touch/ui_raycast_filter_button.h"
#include "ui/widgets/tweens/ui_shrink_to_target.h"
#include "ui/widgets/ui_slider.h"
#include "ui/widgets/ui_toggle.h"

using namespace Draxen;

namespace
{

// The middle of the 1920 by 1080 screen, where elements without a given position stand.
constexpr Vector2 ScreenCentre{960, 540};

// Base of the gesture tests. One frame runs first, so the canvas is set up before elements are
// added.
class Gestures : public UiTest
{
protected:
    Gestures() { FrameLoop::Step(1); }

    Callback<void()> Note(std::string word)
    {
        return [this, word] { heard += word + " "; };
    }
    std::string Heard() { return std::exchange(heard, {}); }

    /// A drag through these points, given from the middle of the screen.
    template <class T>
    static void DragThrough(T& widget, std::initializer_list<Vector2> points)
    {
        // Plays begin, a drag for each further point, and end. At least two points are needed,
        // because the begin event already carries the delta to the second one; widgets that judge
        // the direction at the start read it there.
        const auto event = Make<PointerEvent>();
        event->delta = points.begin()[1] - points.begin()[0];
        event->position = ScreenCentre + points.begin()[0];
        widget.OnBeginDrag(*event);
        for (const Vector2& point : std::span(points).subspan(1)) {
            // Has to be worked out before the position is overwritten, as it is the way from the
            // last point to this one.
            event->delta = ScreenCentre + point - event->position;
            event->position = ScreenCentre + point;
            widget.OnDrag(*event);
        }
        widget.OnEndDrag(*event);
    }

    std::string heard;
};

// Angles jump from 180 to -180 on the left side. The ring has to take the short way between two
// points, so that turns add up over several rounds and several drags.
TEST_F(Gestures, ARingCountsTurnsAcrossItsSeam)
{
    const auto ring = Add("ring", {400, 400})->gameObject().AddComponent<RingSlider>();
    ring->background = ring->gameObject().GetComponent<Image>();
    ring->handle = &Add("knob", {20, 20}, {}, ring.Get())->rectTransform();
    ring->startPoint = RingSliderStartPoint::Top;
    ring->actionBeginChange = Note("begin");
    ring->actionEndChange = Note("end");
    // Comes before the ring's first frame, which must not put the handle back to its start.
    // Counted from the top, 90 degrees against the clock is the left side.
    ring->UpdateHandlePosition(90);
    Step();
    EXPECT_LT(Vector2::Distance(ring->handle->anchoredPosition(), {-100, 0}), 1e-3f) << "as a script has placed it";
    ring->ResetRotation();
    EXPECT_LT(Vector2::Distance(ring->handle->anchoredPosition(), {0, 100}), 1e-3f);

    // A point 150 away from the middle, with the angle counted from the right and against the
    // clock.
    const auto at = [](float degrees) {
        const float angle = degrees * Mathx::DegreesToRadians;
        return Vector2{std::cos(angle), std::sin(angle)} * 150;
    };
    // From 170 to -170 is 20 degrees forward across the seam and not 340 back.
    DragThrough(*ring, {at(170), at(-170)});
    EXPECT_NEAR(ring->GetTotalRotation(), 20, 1e-3);
    // Six steps of 120 degrees make two full turns. Added to the 20 from before this gives 740,
    // and without the full turns 20 again. Steps of 180 or more would leave the direction open.
    DragThrough(*ring, {at(0), at(120), at(240), at(0), at(120), at(240), at(0)});
    EXPECT_NEAR(ring->GetTotalRotation(), 740, 1e-2);
    EXPECT_NEAR(ring->GetNormalizedRotation(), 20, 1e-2);
    EXPECT_EQ(Heard(), "begin end begin end ");
    // With needReset a new drag counts from zero, so the 740 are gone: -90 at a sensitivity of 0.5
    // gives -45.
    ring->needReset = true;
    ring->sensitivity = 0.5f;
    DragThrough(*ring, {at(0), at(-90)});
    EXPECT_NEAR(ring->GetTotalRotation(), -45, 1e-3);

    Heard();
    const auto turner = ring->gameObject().AddComponent<UIRotateByDragComponent>();
    const auto scaler = ring->gameObject().AddComponent<UIScalerByDragComponent>();
    turner->actionEndChange = Note("turned");
    scaler->actionEndChange = Note("scaled");
    InputDriver::TouchDown(0, ScreenCentre + at(0)), Step();
    InputDriver::TouchMove(0, {0, 50}), Step();
    const float rotation = ring->GetTotalRotation();
    // The ring follows the finger that took it. Since needReset is still on, a second begin would
    // also show as a total that starts again.
    InputDriver::TouchDown(1, ScreenCentre + at(180)), Step();
    InputDriver::TouchMove(1, {0, 50}), Step();
    InputDriver::TouchUp(1), Step();
    EXPECT_EQ(ring->GetTotalRotation(), rotation) << "the second finger doesn't count";
    // Finger 0 is still down, so hiding the object has to end the drag of all three components on
    // it, once each.
    ring->gameObject().SetActive(false);
    EXPECT_EQ(Heard(), "begin end turned scaled ");
}

// The turn is reported as a part of a full circle that starts on the left: a finger on the right
// gives 0.5, one at the top 0.75, and one on the left 0 again.
TEST_F(Gestures, APictureTurnsAndGrowsWithTheFinger)
{
    const auto picture = Add("picture", {200, 100});
    const auto handle = Add("handle", {20, 20});
    const auto turner = handle->gameObject().AddComponent<UIRotateByDragComponent>();
    const auto scaler = handle->gameObject().AddComponent<UIScalerByDragComponent>();
    std::vector<float> turns, scales;
    turner->onRotateChanged = [&](float part) { turns.push_back(part); };
    scaler->onScaleChanged = [&](Vector2 scale) { scales.push_back(scale.x); };
    Step();
    turner->SetTarget(&picture->transform());
    scaler->SetTarget(&picture->transform(), 3, 0.5f);
    for (const Vector2 point : {Vector2{100, 0}, {0, 100}, {-1000, 0}}) {
        DragThrough(*turner, {{}, point});
        DragThrough(*scaler, {{}, point});
    }
    EXPECT_EQ(turns, (std::vector{0.5f, 0.75f, 0.0f}));
    // The scale puts the picture's corner at the finger's distance. Half the diagonal of 200 by
    // 100 is about 111.8, and a finger 100 away gives 100 / 111.8 = 0.894. The last point would
    // give almost 9 and is held at the maximum of 3.
    EXPECT_NEAR(scales[0], 0.894f, 1e-3);
    EXPECT_EQ(scales[2], 3);

    handle->rectTransform().SetAnchoredPosition({-100, 0});
    for (const float panelTurn : {90.0f, 0.0f}) {
        canvas->transform().SetLocalEulerAngles({0, 0, panelTurn});
        picture->transform().SetLocalEulerAngles({0, 0, 30});
        // Set again after the picture was turned by hand, so that the turner takes the new angle
        // as its start. The finger then moves only outwards along the same line, so the picture
        // has to stay at 30, also if the whole canvas is turned.
        turner->SetTarget(&picture->transform());
        const Vector2 finger = handle->transform().position().XY() - ScreenCentre;
        DragThrough(*turner, {finger, finger * 1.01f});
        EXPECT_NEAR(picture->transform().localEulerAngles().z, 30, 1) << "it goes on from where it was turned to";
    }

    const auto pinch = handle->gameObject().AddComponent<UIScalerByFingerComponent>();
    Step();
    pinch->SetTarget(&picture->transform());
    pinch->SetScale(2, 0.5f);
    InputDriver::TouchDown(0, ScreenCentre);
    Step();
    // One finger alone changes nothing: the scale is still 3 from the drags above, although the
    // pinch allows only 2.
    EXPECT_EQ(picture->transform().localScale().x, 3);
    InputDriver::TouchDown(1, ScreenCentre + Vector2{-100, 0});
    Step();
    EXPECT_NEAR(picture->transform().localScale().x, 0.894f, 1e-3);
    // While the handle is hidden, finger 1 is lifted and put down nearer. If the pinch took these
    // fingers up when it is shown again, the scale would become 60 / 111.8, about 0.54.
    handle->gameObject().SetActive(false);
    InputDriver::TouchUp(1), Step(), Step();
    InputDriver::TouchDown(1, ScreenCentre + Vector2{-60, 0}), Step(), Step();
    handle->gameObject().SetActive(true);
    Step();
    EXPECT_NEAR(picture->transform().localScale().x, 0.894f, 1e-3) << "these fingers came for something else";
}

// Distances on the screen and in the panel differ by the factor 1.5. The piece has to move by the
// way of the finger on the screen, whatever its parent's scale.
TEST_F(Gestures, APieceFollowsTheFingerInAnyPanel)
{
    const auto panel = Add("panel", {400, 400}, {500, 150});
    panel->transform().SetLocalScale({1.5f, 1.5f, 1});
    const auto piece = Add("piece", {100, 100}, {-60, 0}, panel.Get());
    const auto drag = piece->gameObject().AddComponent<UIDragComponent>();
    drag->onDragBegin = Note("begin");
    drag->SetTarget(&piece->transform());
    Step();
    for (const auto type : {DragPostionUpdateType::OFFSET, DragPostionUpdateType::FOLLOW}) {
        drag->updateType = type;
        const Vector2 before = piece->transform().position().XY();
        // The drag starts in the centre of the piece, so keeping the offset and following the
        // finger have to end at the same place.
        InputDriver::Drag(before, {70, -40});
        EXPECT_LT(Vector2::Distance(piece->transform().position().XY(), before + Vector2{70, -40}), 0.01f);
        EXPECT_LT(Vector2::Distance(drag->GetScreenPosition(), before + Vector2{70, -40}), 0.01f);
    }
    drag->SetScreenPosition({1400, 600});
    EXPECT_LT(Vector2::Distance(piece->transform().position().XY(), {1400, 600}), 0.01f);

    const auto handle = Add("handle", {20, 20}, {50, 50}, piece.Get());  // at its upper right corner
    const auto turner = handle->gameObject().AddComponent<UIRotateByDragComponent>();
    const auto scaler = handle->gameObject().AddComponent<UIScalerByDragComponent>();
    // At scale zero nothing can be measured on the screen, so the turner has to cope with a target
    // that it gets in this state and still find the right angle later.
    panel->transform().SetLocalScale({});  // it is about to pop up
    turner->SetTarget(&piece->transform());
    Step();
    panel->transform().SetLocalScale({1.5f, 1.5f, 1});
    scaler->SetTarget(&piece->transform(), 3, 0.1f);
    // Turning sets the direction of the corner and scaling its distance, so both together bring
    // the handle under the finger. The handle is read anew each time, so the ways add up and
    // errors would too.
    for (const Vector2 way : {Vector2{0, 0}, {60, 20}, {-30, 40}}) {
        const Vector2 finger = handle->transform().position().XY() + way;
        DragThrough(*turner, {{}, finger - ScreenCentre});
        DragThrough(*scaler, {{}, finger - ScreenCentre});
        EXPECT_LT(Vector2::Distance(handle->transform().position().XY(), finger), 0.1f);
    }
}

// Positions are given in screen pixels while the icon lies in the canvas, whose origin is the
// middle of the screen.
TEST_F(Gestures, ADraggedIconKnowsItsPlaceOnTheScreen)
{
    const auto icon = Add("icon", {100, 100});
    const auto drag = icon->gameObject().AddComponent<UIDragComponent>();
    drag->onDragBegin = Note("begin");
    drag->onDragEnd = Note("end");
    drag->onClick = Note("click");
    drag->SetTarget(&icon->transform());
    drag->SetNeedDirectionAndAngle(true, false, 0);
    // Works before the icon's first frame, and the middle of the screen has to become local zero.
    drag->SetScreenPosition(ScreenCentre);
    EXPECT_EQ(icon->transform().localPosition(), Vector3());
    Step();
    // Held inside the screen: x goes up to 0 and y down to 1080, which is (-960, 540) from the
    // middle.
    drag->SetScreenPosition({-10, 5000});
    EXPECT_EQ(icon->transform().localPosition(), (Vector3{-960, 540, 0}));
    drag->SetScreenPosition(ScreenCentre);
    DragThrough(*drag, {{0, 50}, {0, 100}});  // upwards: not its direction
    EXPECT_EQ(drag->GetScreenPosition(), ScreenCentre);
    drag->updateType = DragPostionUpdateType::FOLLOW;
    InputDriver::Drag(ScreenCentre, {100, 0});
    EXPECT_EQ(drag->GetScreenPosition(), ScreenCentre + Vector2(100, 0));
    InputDriver::Tap(icon->gameObject());
    // The upward drag left no word, so it never began. In the horizontal one the finger goes up on
    // the icon that moved along with it, so a click is reported too, and before the end.
    EXPECT_EQ(Heard(), "begin click end click ");
}

// The front button lies on top and gets the touch first, then passes it on to what is behind it.
// How far it does so depends on its level: with 3 nothing arrives behind.
TEST_F(Gestures, AButtonInFrontHandsItsEventsOn)
{
    const ScopedManager<Manager::UIManager> ui{AppFacade::uiManager};
    const auto behind = Add<UIButton>("behind", {400, 400});
    behind->gameObject().AddComponent<Image>();
    behind->actionClick = Note("behind");
    const auto front = Add("front", {400, 400})->gameObject().AddComponent<UISwipeGestureHandler>();
    front->actionClick = Note("front");
    front->actionSwipe = [&](int way) { heard += std::to_string(way) + " "; };
    Step();
    InputDriver::Tap(ScreenCentre);
    EXPECT_EQ(Heard(), "front behind ");
    front->actionClick = behind->actionClick = nullptr;
    front->enableSwipeLeftOrDown = false;
    // Up by 80 is too short for a swipe, up by 120 counts, and down by 150 is long enough but
    // switched off. One report remains.
    for (const float way : {80.0f, 120.0f, -150.0f}) InputDriver::Drag(ScreenCentre, {0, way});
    EXPECT_EQ(Heard(), "1 ");
    behind->actionClick = Note("behind");
    front->level = 3;
    InputDriver::Tap(ScreenCentre);
    EXPECT_EQ(Heard(), "");

    front->level = 2;
    const auto part = Add<UIButton>("part", {100, 100}, {-150, 0}, behind.Get());
    part->gameObject().AddComponent<Image>();
    part->actionRelease = Note("part");
    // This finger presses the small part and the other one the large button around it, both
    // through the front. Each release has to go to the element that its own finger pressed.
    InputDriver::TouchDown(0, InputDriver::CentreOf(part->gameObject()));
    InputDriver::TouchDown(1, ScreenCentre);
    Step();
    for (const int finger : {0, 1}) InputDriver::TouchUp(finger), Step();
    EXPECT_EQ(Heard(), "part behind ") << "each finger lets go of what it has pressed";
    behind->actionClick = nullptr;

    behind->actionPress = Note("press");
    behind->actionRelease = Note("release");
    // The front hides itself while it handles the press. The button behind has been pressed
    // already and would stay so if its release didn't follow.
    front->actionPress = [&] { front->gameObject().SetActive(false); };
    InputDriver::TouchDown(0, ScreenCentre);
    Step();
    EXPECT_EQ(Heard(), "press release ");
}

// A drag through the front button has to reach the list, and the row under the finger must not
// take the release as a click. The tap afterwards shows that the row still works.
TEST_F(Gestures, AListScrollsBehindAButtonWithoutAClickOnItsRow)
{
    const ScopedManager<Manager::UIManager> ui{AppFacade::uiManager};
    const auto list = Add<ScrollView>("list", {500, 500});
    list->content = &Add("content", {500, 3000}, {}, list.Get())->rectTransform();
    const auto row = Add("row", {500, 300}, {}, list->content.Get())->gameObject().AddComponent<UIButton>();
    row->actionClick = Note("row");
    Add("front", {600, 600})->gameObject().AddComponent<UIRaycastFilterButton>();
    Step();
    InputDriver::Drag(ScreenCentre, {0, 80});
    EXPECT_GT(list->content->anchoredPosition().y, 50);
    EXPECT_EQ(Heard(), "");
    InputDriver::Tap(ScreenCentre);
    EXPECT_EQ(Heard(), "row ");
}

// A change made by the player is told, while one that is refused or made silently by a script is
// not.
TEST_F(Gestures, SwitchesTellWhatThePlayerDid)
{
    const auto toggle = Add("toggle", {100, 100})->gameObject().AddComponent<UIToggle>();
    const auto shown = Add("shown", {10, 10}, {}, toggle.Get());
    toggle->SetBrightObject(&shown->gameObject());
    toggle->NotifyObject(false);
    toggle->actionChange = [&](bool on) { heard += on ? "on " : "off "; };
    Step();
    InputDriver::Tap(toggle->gameObject());
    EXPECT_TRUE(shown->gameObject().activeSelf());
    // The validator refuses the second tap, so the toggle stays on and no "off" is written.
    toggle->onValidateChange = [](bool) { return false; };
    InputDriver::Tap(toggle->gameObject());
    // After OnClear the callback is gone, but the bright object still follows the state and is
    // hidden.
    toggle->OnClear();
    toggle->SetIsOn(false, true);
    EXPECT_EQ(Heard(), "on ");
    EXPECT_FALSE(shown->gameObject().activeSelf());

    const auto slider = Add("slider", {100, 100}, {300, 0})->gameObject().AddComponent<UISlider>();
    slider->actionBeginChange = Note("taken");
    slider->actionEndChange = Note("let go");
    slider->onValueChanged.Add([&](float value) { heard += Format("{0} ", value); });
    // The flag decides whether listeners are told: the 1 is silent and the 0 is reported. The tap
    // in the middle then sets 0.5 between taking the slider and letting it go.
    slider->SetValue(1, false);
    slider->SetValue(0, true);
    InputDriver::Tap(slider->gameObject());
    EXPECT_EQ(Heard(), "0 taken 0.5 let go ");
    InputDriver::TouchDown(0, InputDriver::CentreOf(slider->gameObject()));
    Step();
    // Locking the slider while it is held lets it go at once. Neither lifting the finger nor the
    // tap afterwards may add a word. No value is told either, as the finger came down where the
    // slider already stood.
    slider->SetState(false);
    InputDriver::TouchUp(0);
    Step();
    InputDriver::Tap(slider->gameObject());
    EXPECT_EQ(Heard(), "taken let go ");

    const auto bar = Add("bar", {100, 20}, {-300, 0})->gameObject().AddComponent<UIScrollbar>();
    bar->actionRelease = Note("released");
    // The listener hears the mouse wherever it is clicked, also when the click is on the bar, and
    // after the bar has been released.
    Add("mouse")->AddComponent<MouseEventListen>()->actionClick = Note("anywhere");
    Step();
    InputDriver::MouseMove(InputDriver::CentreOf(bar->gameObject()));
    for (const bool pressed : {true, false}) {
        InputDriver::Mouse(0, pressed);
        Step();
    }
    EXPECT_EQ(Heard(), "released anywhere ");
}

// The corners form the lower left half of the square. The point (50, 50) is inside the rectangle
// but beyond the slanted edge, while (-50, -50) is within the triangle.
TEST_F(Gestures, TouchesCountOnlyInsideThePolygon)
{
    const auto area = Add<PolygonHotArea>("area", {200, 200});
    area->gameObject().AddComponent<PolygonCollider2D>()->points = {{-100, -100}, {-100, 100}, {100, -100}};
    const auto button = area->gameObject().AddComponent<UIButton>();
    button->actionClick = Note("hit");
    Step();
    InputDriver::Tap(ScreenCentre + Vector2{50, 50});
    EXPECT_EQ(Heard(), "");
    InputDriver::Tap(ScreenCentre + Vector2{-50, -50});
    EXPECT_EQ(Heard(), "hit ");
    // With a camera the screen point has to be turned into a point on the canvas plane before it
    // is compared with the polygon, so the same two taps are repeated.
    canvas->worldCamera = Add("camera")->AddComponent<Camera>();
    canvas->SetRenderMode(CanvasMode::Camera);
    Step();
    InputDriver::Tap(ScreenCentre + Vector2{50, 50});
    EXPECT_EQ(Heard(), "");
    InputDriver::Tap(ScreenCentre + Vector2{-50, -50});
    EXPECT_EQ(Heard(), "hit ") << "also seen in perspective";

    VertexStream mesh;
    mesh.AddRect({0, 0, 10, 20}, {}, {});
    const auto picture = Add<Image>("piece", {10, 20});
    const auto piece = picture->gameObject().AddComponent<PuzzleMeshModifier>();
    piece->floor = 0.25f, piece->ceil = 0.5f;
    piece->ModifyMesh(mesh);
    // The values travel in the second set of texture coordinates, which the canvas has to be told
    // to carry. Floor goes into x and ceil into y.
    EXPECT_TRUE(picture->canvas()->extraChannels & TexCoord1);
    EXPECT_EQ((Vector2{mesh.At(3).uv1.x, mesh.At(3).uv1.y}), (Vector2{0.25f, 0.5f}));
}

// Shrinking and showing take 0.3 seconds and are inverse to each other. The panel has to remember
// its home place and scale and must not take values from halfway for them.
TEST_F(Gestures, APanelFliesIntoItsIconAndBack)
{
    const auto panel = Add("panel", {500, 500})->gameObject().AddComponent<UIShrinkToTarget>();
    const GameObject& icon = Add("icon", {50, 50}, {300, 200})->gameObject();
    Step();
    const Vector3 home = panel->transform().position();
    EXPECT_EQ(panel->ShrinkToTarget(icon), 0.3f);
    // While the panel is already shrinking, a second call starts nothing and returns 0.
    EXPECT_EQ(panel->ShrinkToTarget(icon), 0);
    FrameLoop::RunFor(0.15f);
    EXPECT_NEAR(panel->transform().localScale().x, 0.5f, 0.1f);
    FrameLoop::RunFor(0.3f);
    EXPECT_EQ(panel->transform().localScale(), Vector3());
    EXPECT_EQ(panel->transform().position(), icon.transform().position());
    panel->ShowFromTarget(icon);
    FrameLoop::RunFor(0.4f);
    EXPECT_EQ(panel->transform().position(), home);
    EXPECT_EQ(panel->transform().localScale().x, 1);

    panel->ShrinkToTarget(icon);
    FrameLoop::RunFor(0.25f);
    // Hidden after 0.25 of 0.3 seconds, the panel has to come back as fully shrunk and not remain
    // stuck on its way. Showing it then still has to end at scale 1.
    for (const bool shown : {false, true}) panel->gameObject().SetActive(shown);
    EXPECT_EQ(panel->transform().localScale().x, 0);
    panel->ShowFromTarget(icon);
    FrameLoop::RunFor(0.4f);
    EXPECT_EQ(panel->transform().localScale().x, 1);

    const auto screen = Add("screen", {1920, 1080});
    const auto chat = Add("chat", {300, 200}, {200, 150}, screen.Get())->gameObject().AddComponent<UIShrinkToTarget>();
    // Both anchors go to the lower left corner, so the place of the chat depends on the size of
    // the screen.
    for (const auto set : {&RectTransform::SetAnchorMin, &RectTransform::SetAnchorMax}) (chat->rectTransform().*set)({0, 0});
    chat->rectTransform().SetAnchoredPosition({200, 150}), Step();
    chat->ShrinkToTarget(icon), FrameLoop::RunFor(0.4f);
    screen->rectTransform().SetSizeDelta({1080, 1920}), Step();  // it is turned
    chat->ShowFromTarget(icon), FrameLoop::RunFor(0.4f);
    // The home is kept relative to the anchor: 200 and 150 from the corner of a screen of 1080 by
    // 1920 is (-340, -810) from its middle.
    EXPECT_EQ(chat->transform().localPosition(), (Vector3{200 - 540, 150 - 960, 0}));

    const auto hidden = Add("hidden", {500, 500}, {40, 30});
    hidden->gameObject().SetActive(false);
    hidden->gameObject().AddComponent<UIShrinkToTarget>()->ShowFromTarget(icon);
    hidden->gameObject().SetActive(true), FrameLoop::RunFor(0.4f);
    EXPECT_EQ(hidden->transform().localPosition(), (Vector3{40, 30, 0}));
    EXPECT_EQ(hidden->transform().localScale().x, 1) << "it was told before it was first active";
}

// The far layer moves against the content at 0.95 of its way, starting from its own 7. The border
// reports a pull beyond the end of the content when the finger lets go.
TEST_F(Gestures, AScrollViewMovesItsFarLayerAndTellsOfLongPulls)
{
    const auto view = Add("view", {500, 500})->gameObject().AddComponent<ScrollView>();
    view->content = &Add("content", {500, 1000}, {}, view.Get())->rectTransform();
    view->horizontal = false;
    const auto layer = Add("layer", {100, 100}, {7, 7}, view.Get())->gameObject().AddComponent<GradualRoll>();
    const auto border = view->gameObject().AddComponent<ScrollOutBorder>();
    border->rect = view;
    border->offsetThreshold = 50;
    border->onOutBorderMin = Note("min");
    border->onOutBorderMax = Note("max");
    Step();
    const Vector2 before = view->content->anchoredPosition();
    InputDriver::Drag(ScreenCentre, {0, 200});
    // The wide tolerance allows for movement that is still going on after the drag.
    EXPECT_NEAR(layer->rectTransform().anchoredPosition().y, 7 - 0.95f * view->content->anchoredPosition().y, 20);
    EXPECT_NE(view->content->anchoredPosition(), before);
    EXPECT_EQ(Heard(), "");
    // The scroll position changes while everything is hidden, so the layer has to catch up when it
    // is shown. Nothing moves now, so the check can be exact.
    view->gameObject().SetActive(false);
    view->SetNormalizedPosition(1, 1);
    view->gameObject().SetActive(true);
    Step();
    EXPECT_NEAR(layer->rectTransform().anchoredPosition().y, 7 - 0.95f * view->content->anchoredPosition().y, 0.01f);
    InputDriver::Drag(ScreenCentre, {0, -400});
    EXPECT_EQ(Heard(), "max ");
    view->horizontal = true, view->vertical = false;
    // Content shorter than the view, as long as it, and much longer. The first two have no way to
    // scroll, yet a pull to either side has to be told from the right end.
    for (const float length : {300.0f, 500.0f, 5000.0f}) {
        view->content->SetSizeDelta({length, 500});
        for (const auto [place, way, word] : {std::tuple{0.0f, 400.0f, "min "}, {1.0f, -400.0f, "max "}}) {
            view->SetNormalizedPosition(place, 0), FrameLoop::RunFor(1);
            InputDriver::Drag(ScreenCentre, {way, 0});
            EXPECT_EQ(Heard(), word) << length;
        }
    }
    // A second of frames lets the content come to rest, so that the pull starts right at the end.
    view->SetNormalizedPosition(0, 0), FrameLoop::RunFor(1);
    InputDriver::TouchDown(0, ScreenCentre), Step();
    // This pulls as far as the drags above that were reported, but the touch is dropped by the
    // event system and not ended by the player.
    for (int i = 0; i < 2; ++i) InputDriver::TouchMove(0, {200, 0}), Step();
    events->LetGo(), Step();  // at a phone call
    EXPECT_EQ(Heard(), "") << "the player hasn't let go";

    const CleanLog log;
    // The border sits on the object that its own callback destroys, so it must not touch itself
    // after the report.
    border->onOutBorderMax = [&] { DestroyNow(&view->gameObject()); };
    view->SetNormalizedPosition(1, 0), FrameLoop::RunFor(1);
    InputDriver::Drag(ScreenCentre, {-400, 0});
    EXPECT_FALSE(view);
}

}
