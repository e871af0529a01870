/*
 * Drives the widgets with simulated touches and checks what they report, where they end up and
 * what they draw. The fixture puts a control on the canvas, runs frames and keeps one log string;
 * callbacks made by Note append words to it, and Heard hands it out and empties it. Comparing the
 * whole string checks the order and the number of the reports, and an unexpected word fails the
 * test as well. Touches take effect as frames are stepped, so presses, moves and waits have to
 * stay in the order written. A few tests change global state such as the time scale or vertex
 * trimming and set it back before they end.
 */
#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "core/engine/pooled_copy.h"
#include "host/assets/instantiate.h"
#include "host/render/mesh.h"
#include "host/scene/time.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/controls/toggle.h"
#include "host/ui/events/event_system.h"
#include "host/ui/vertex_stream.h"
#include "support/scoped_manager.h"
#include "support/ui_test.h"
#include "ui/lists/ui_scroll_rect.h"
#include "ui/widgets/drag/card_handlers.h"
#include "ui/widgets/drag/drag_drop.h"
#include "ui/widgets/drag/ui_drag_component.h"
#include "ui/widgets/labels/text_pro.h"
#include "ui/widgets/labels/ui_text.h"
#include "ui/widgets/layout/ui_prefab_in_prefab.h"
#include "ui/widgets/layout/ui_styles.h"
#include "ui/widgets/radar_charts.h"
#include "ui/widgets/tweens/tweens.h"
#include "ui/widgets/ui_button.h"
#include "ui/widgets/ui_dropdown.h"
#include "ui/widgets/ui_tab.h"
#include "ui/widgets/ui_tab_group.h"

using namespace Draxen;

namespace
{

// Base of the tests here. The time source is global, so what the constructor changes is undone in
// the destructor, also when a test fails halfway.
class Controls : public UiTest
{
protected:
    Controls()
    {
        // The frame clock has to be in place before the first step, so that waits counted in
        // frames don't depend on how fast the machine runs.
        TimeSource::UseFrames(Clock::UnixEpoch);
        FrameLoop::Step(1);
    }
    ~Controls() override { TimeSource::UseMachine(); }

    // Adds T to a new 100 by 100 element and runs one frame, so the component has lived through a
    // frame before a test touches it. Without a centre the controls lie on top of each other;
    // tests that touch several side by side pass their own.
    template <class T>
    Ref<T> Control(Vector2 centre = {})
    {
        const Ref<T> control = Add("control", {100, 100}, centre)->gameObject().template AddComponent<T>();
        Step();
        return control;
    }
    // The callback holds a pointer to the fixture and not to a widget, so it still works when it
    // is called from a copy or after its widget has moved. The trailing space separates the words
    // in the log.
    Callback<void()> Note(std::string word)
    {
        return [this, word] { heard += word + " "; };
    }
    // Reading empties the log, so each check covers just what was reported since the one before.
    std::string Heard() { return std::exchange(heard, {}); }
    static void Wait(int frames)
    {
        while (frames-- > 0) Step();
    }

    std::string heard;
};

// Taps that follow each other within clickCd are counted together: the first is a click, the
// second a double click, and the third goes to the multi click callback with its count. That
// callback writes no space, hence the bare 3 at the end.
TEST_F(Controls, ButtonCountsClicksAndCoolsDown)
{
    const auto button = Control<UIButton>();
    button->clickCd = 0.9;
    button->actionClick = Note("click");
    button->actionDoubleClick = Note("double");
    button->actionMultiClick = [&](int count) { heard += std::to_string(count); };
    for (int i = 0; i < 3; ++i) InputDriver::Tap(button->gameObject());
    EXPECT_EQ(Heard(), "click double 3");

    // Lets the cooldown run out, so that the silence after the next tap is due to the disabled
    // state and not to the count of the earlier taps.
    Wait(60);
    button->SetState(false);
    InputDriver::Tap(button->gameObject());
    EXPECT_EQ(Heard(), "");

    button->SetState(true);
    // The waits between these taps run with time standing still. Two plain clicks are expected, so
    // the cooldown has to use unscaled time; with scaled time the second tap would be reported as
    // a double click.
    Time::timeScale = 0;
    for (int i = 0; i < 2; ++i) InputDriver::Tap(button->gameObject()), Wait(60);
    // The scale is global and has to be back at 1 before other tests run.
    Time::timeScale = 1;
    EXPECT_EQ(Heard(), "click click ") << "also in a paused game";
}

// A press held longer than longPressTime replaces actionClick, while the onClick event still fires
// on release. Three rounds show the plain case, a button hidden by its own long press, and a list
// that takes the finger away.
TEST_F(Controls, LongPressTakesThePlaceOfTheClick)
{
    // The manager has to exist before the first press, since the long press needs it.
    ScopedManager<Manager::CoroutineManager> routines(AppFacade::coroutineManager);
    const auto button = Control<UIButton>();
    button->longPressTime = 0.2;
    button->actionPress = Note("press");
    button->actionRelease = Note("release");
    button->actionClick = Note("click");
    button->actionLongPressEnter = Note("enter");
    button->actionLongPress = Note("long");
    button->actionLongPressEnd = Note("end");
    button->onClick.Add(Note("event"));
    InputDriver::TouchDown(0, InputDriver::CentreOf(button->gameObject()));
    Wait(20);
    InputDriver::TouchUp(0);
    Wait(2);
    // There is no "click" here although the finger went up on the button: the long press has used
    // it up. The "event" at the end comes from onClick.
    EXPECT_EQ(Heard(), "enter press long release end event ");

    // Hiding the button from inside its own callback must still release the press and end the long
    // press, each once, and must not lead to a click event.
    button->actionLongPress = [&] { button->gameObject().SetActive(false); };
    InputDriver::TouchDown(0, InputDriver::CentreOf(button->gameObject()));
    Wait(20);
    InputDriver::TouchUp(0);
    Wait(2);
    button->gameObject().SetActive(true);
    // This finger goes down in the corner of the screen, and since moves are given as distances,
    // the next one takes it exactly onto the button. A press that began elsewhere must report
    // nothing.
    InputDriver::TouchDown(0, {}), Step();
    InputDriver::TouchMove(0, InputDriver::CentreOf(button->gameObject())), Step();  // merely passes
    InputDriver::TouchUp(0), Step();
    EXPECT_EQ(Heard(), "enter press release end ");

    // With the button as a child of a drag component, a move after the long press turns the touch
    // into a drag of the parent. The button still gets its release and its end, but no "event", as
    // a dragged touch is no click.
    const auto list = Control<UIDragComponent>();
    button->transform().SetParent(&list->transform());
    button->actionLongPress = Note("long");
    InputDriver::TouchDown(0, InputDriver::CentreOf(button->gameObject()));
    Wait(20);
    InputDriver::TouchMove(0, {20, 0}), Step();  // which the list takes over
    InputDriver::TouchUp(0), Step();
    EXPECT_EQ(Heard(), "enter press long release end ");
}

// A button and a tab side by side, both with a short long press, for rules that the two have to
// share.
struct HeldControls : Controls {
    // Members are constructed in this order, so the manager is there before the controls are, and
    // it is destroyed after their references.
    ScopedManager<Manager::CoroutineManager> routines{AppFacade::coroutineManager};
    Ref<UIButton> button = Control<UIButton>({-200, 0});
    Ref<UITab> tab = Control<UITab>({200, 0});

    HeldControls()
    {
        button->longPressTime = tab->longPressTime = 0.1;
        button->actionLongPress = Note("button"), tab->actionLongPress = Note("tab");
    }
};

TEST_F(HeldControls, ThatAreLockedOrHiddenMeanwhileReportNoLongPress)
{
    // Locking has to come first: it is undone at the end of each pass, while a hidden control
    // stays hidden and could not be pressed again in a second round.
    for (const bool hides : {false, true}) {
        for (const Ref<Selectable>& control : {Ref<Selectable>(button.Get()), Ref<Selectable>(tab.Get())}) {
            InputDriver::TouchDown(0, InputDriver::CentreOf(control->gameObject()));
            Step();
            hides ? control->gameObject().SetActive(false) : control->SetInteractable(false);
            InputDriver::TouchUp(0);
            // The frames after the release are the point of the test. A timer that was still
            // running would report its long press during them.
            Wait(20);
            control->SetInteractable(true);
        }
    }
    EXPECT_EQ(Heard(), "");
}

// The first press ends without a frame in between and the second is held. If the timer of the
// first were still alive, the long press would be reported twice.
TEST_F(HeldControls, RightAfterATapReportOneLongPress)
{
    button->actionLongPressBrake = Note("brake");
    for (const GameObject* pressed : {&button->gameObject(), &tab->gameObject()}) {
        const Vector2 centre = InputDriver::CentreOf(*pressed);
        InputDriver::TouchDown(0, centre), InputDriver::TouchUp(0), Step();
        InputDriver::TouchDown(0, centre), Wait(20);
        InputDriver::TouchUp(0), Step();
    }
    // The "brake" comes once, for the quick tap on the button; the held press that follows reaches
    // its long press and has nothing to break off. The tab has no such callback, so its tap leaves
    // no word.
    EXPECT_EQ(Heard(), "brake button tab ");
}

// Each callback is stored in the very button that it destroys, so the button must not use its own
// members once the callback has returned. Press, release and click are tried in turn, each on a
// fresh button, as a tap would go through all three.
TEST_F(Controls, ButtonMayBeDestroyedByItsCallbacks)
{
    for (const auto action : {&UIButton::actionPress, &UIButton::actionRelease, &UIButton::actionClick}) {
        const auto button = Control<UIButton>();
        *button.*action = [&] { DestroyNow(&button->gameObject()); };
        InputDriver::Tap(button->gameObject());
        // The reference doesn't keep the object alive; it turns false when the button is gone.
        EXPECT_FALSE(button);
    }
}

// Where callbacks with a finger number are set, they take the place of the plain ones. The plain
// ones all write "button", so one that fires by mistake shows in the log.
TEST_F(Controls, BoardCellReportsInPlaceOfTheButton)
{
    const auto cell = Control<UICheckerboardHandler>();
    cell->actionEnter = cell->actionPress = cell->actionRelease = cell->actionExit = Note("button");
    cell->actionPressWithPointId = [&](int) { heard += "press "; };
    cell->actionReleaseWithPointId = [&](int) { heard += "release "; };
    InputDriver::Tap(cell->gameObject());
    EXPECT_EQ(Heard(), "press release ");

    const auto block = Control<UICardBlockHandler>({300, 0});
    // Writes the word together with the finger number, so that the log tells which finger was
    // meant, as in "press4".
    const auto note = [this](std::string word) {
        return [this, word](int finger) { heard += word + std::to_string(finger) + " "; };
    };
    block->actionPress = block->actionRelease = Note("button");
    block->actionEnterWithPointId = note("enter"), block->actionExitWithPointId = note("exit");
    block->actionPressWithPointId = note("press"), block->actionReleaseWithPointId = note("release");
    const Vector2 centre = InputDriver::CentreOf(block->gameObject());
    // Two fingers on one block are tracked apart. They are lifted in the opposite order, so a
    // block that remembered just the last or the first finger would report the wrong number.
    for (const int finger : {4, 7}) InputDriver::TouchDown(finger, centre);
    Step();
    EXPECT_TRUE(CardGameTouchManager::GetEventData(4) && CardGameTouchManager::GetEventData(7));
    for (const int finger : {7, 4}) InputDriver::TouchUp(finger), Wait(2);
    EXPECT_EQ(Heard(), "enter4 press4 enter7 press7 release7 exit7 release4 exit4 ");
    EXPECT_FALSE(CardGameTouchManager::GetEventData(4));

    InputDriver::TouchDown(4, centre);
    Step();
    // Hiding the block releases finger 4 at once, without waiting for the finger to go up. No
    // "exit4" is expected in this case.
    block->gameObject().SetActive(false);
    EXPECT_EQ(Heard(), "enter4 press4 release4 ") << "a hidden block lets go at once";
    block->gameObject().SetActive(true);
    InputDriver::TouchUp(4);
    Wait(2);
    // The late lift must not release the press a second time. Other reports, such as an enter
    // after the block is shown again, are left open here.
    EXPECT_EQ(Heard().find("release"), std::string::npos);
}

// With allowSwitchOff the group starts without a selection, and a tap on the tab that is on turns
// it off in place of reporting it as selected again. That is why "again" must not appear.
TEST_F(Controls, TheLastTabOfAGroupMayBeTurnedOff)
{
    const auto group = Add("group")->AddComponent<UITabGroup>();
    group->allowSwitchOff = true;
    const auto a = Control<UITab>({-200, 0}), b = Control<UITab>({200, 0});
    for (const auto& tab : {a, b}) tab->SetGroup(group.Get());
    group->InitTabs();
    EXPECT_FALSE(group->seleted);
    a->actionClick = Note("on"), a->actionDeselectClick = Note("off"), a->actionSelectedClick = Note("again");
    for (int i = 0; i < 2; ++i) InputDriver::Tap(a->gameObject());
    EXPECT_EQ(Heard(), "on off ");
    EXPECT_FALSE(a->isOn() || group->seleted);

    // The empty entry in the middle must be skipped and must not stop the loop: the third text has
    // to get the new string too.
    b->texts = {Control<UIText>(), nullptr, Control<UIText>()};
    b->SetText("Bag");
    EXPECT_EQ(b->texts[2]->text(), "Bag");
    b->Set(true);
    group->SetAllTabOff();
    EXPECT_FALSE(b->isOn());
    // SetAllTabOff turns the tabs off but leaves the group's selection where it was. Code that
    // asks which tab is on has to ask the tab and not the group.
    EXPECT_EQ(group->seleted, b);
}

// Without allowSwitchOff, InitTabs turns on the first tab, which gives the "a". The tap on b first
// turns a off, whose callback removes a from the group and destroys it, and the group must then go
// on to turn on b.
TEST_F(Controls, TabsExcludeEachOtherAndMayBeRemovedWhileSwitching)
{
    const auto group = Add("group")->AddComponent<UITabGroup>();
    const auto a = Control<UITab>({-200, 0}), b = Control<UITab>({200, 0});
    a->SetGroup(group.Get());
    b->SetGroup(group.Get());
    a->actionClick = Note("a");
    b->actionClick = Note("b");
    b->actionSelectedClick = Note("again");
    group->InitTabs();
    // Set after InitTabs, so that the change of a to on isn't noted and doesn't delete it right
    // away.
    a->onValueChange = [&](bool) { heard += "off ", group->DeleteSubTab(*a); };
    InputDriver::Tap(b->gameObject());
    InputDriver::Tap(b->gameObject());
    EXPECT_EQ(Heard(), "a off b again ");
    EXPECT_EQ(group->seleted, b);
    EXPECT_FALSE(a);
}

// Callbacks may choose a tab while the group is still switching. The choice made last, from inside
// the callback, has to win, and tabs, contents and the group's selection have to agree on it.
TEST_F(Controls, ATabThatGoesOffMayChooseAnother)
{
    const auto group = Add("group")->AddComponent<UITabGroup>();
    const auto a = Control<UITab>({-200, 0}), b = Control<UITab>({200, 0}), c = Control<UITab>();
    for (const auto& tab : {a, b, c}) tab->SetGroup(group.Get()), tab->SetContent(&Control<Image>()->gameObject());
    group->InitTabs();
    // Runs when b is about to replace a. It turns on c in the middle of that change, so b never
    // gets as far as its own report and the log holds only "c ".
    a->onValueChange = [&](bool) { c->Set(true); };
    b->actionClick = Note("b"), c->actionClick = Note("c");
    b->Set(true);
    EXPECT_EQ(Heard(), "c ");
    EXPECT_TRUE(c->isOn() && !b->isOn() && group->seleted == c);
    EXPECT_TRUE(c->content[0]->activeSelf() && !b->content[0]->activeSelf());
    c->actionClick = [&] { b->Set(true); };
    // InitTabs reports the tab that is on, here c, and its callback moves the choice on to b. This
    // covers the same nesting from the start of the group instead of from a switch.
    group->InitTabs();
    EXPECT_TRUE(b->isOn() && !c->isOn() && group->seleted == b);
    EXPECT_TRUE(b->content[0]->activeSelf() && !c->content[0]->activeSelf());

    // Taken before the deletion, because the tab is destroyed with it and could no longer be asked
    // for its page.
    const Ref<GameObject> page = b->content[0];
    // Deleting b makes the group choose a again. With its old callback a would pass the choice
    // straight on to c.
    a->onValueChange = nullptr;
    group->DeleteSubTab(*b);
    EXPECT_TRUE(a->isOn());
    EXPECT_FALSE(page->activeSelf());
}

// A hidden tab misses the switch to another one, so it has to drop its old state when it is shown
// again. Both tabs share a page, which must stay visible: the tab going off may not hide what the
// other one shows.
TEST_F(Controls, ATabThatWasHiddenWhileOnComesBackOff)
{
    const auto group = Add("group")->AddComponent<UITabGroup>();
    const auto a = Control<UITab>({-200, 0}), b = Control<UITab>({200, 0});
    const Ref<GameObject> page = Add("page");  // of both
    for (const auto& tab : {a, b}) tab->SetGroup(group.Get()), tab->SetContent(page.Get());
    group->InitTabs();
    a->gameObject().SetActive(false);
    InputDriver::Tap(b->gameObject());
    a->gameObject().SetActive(true);
    EXPECT_FALSE(a->isOn());
    EXPECT_TRUE(b->isOn() && page->activeSelf());
    Step();
    InputDriver::Tap(a->gameObject());
    EXPECT_TRUE(a->isOn() && !b->isOn());

    for (const auto& tab : {a, b}) tab->gameObject().SetActive(false);
    // The choice is made while both tabs are hidden. InitTabs has to keep it and must not fall
    // back to a, which comes first in the group.
    b->Set(true);  // to open the panel there
    group->InitTabs();
    for (const auto& tab : {a, b}) tab->gameObject().SetActive(true);
    EXPECT_TRUE(b->isOn() && !a->isOn() && page->activeSelf());
}

// The styles run one after the other on the same element. Normal leaves it at 0.9 and the next
// style must still end at 1, so Play has to start from the resting scale and not from the current
// one.
TEST_F(Controls, TweenEndsWhereItsStyleSays)
{
    const auto tween = Control<ScaleTween>();
    for (const auto& [style, end] :
         {std::pair{TweenPlayType::Normal, 0.9f}, {TweenPlayType::Yoyo, 1}, {TweenPlayType::Reset, 1}}) {
        tween->style = style;
        tween->Play();
        Wait(5);
        EXPECT_NEAR(tween->transform().localScale().x, end, 1e-4);
    }
    // The first pass leaves the scale at 0.9. In the second the tween stands still in the pause
    // and 1 is expected, so Play itself has to put the starting scale back at once.
    for (const bool goesOn : {true, false}) {
        tween->style = TweenPlayType::Normal;
        tween->ignoreTimeScale = goesOn;
        Time::timeScale = 0;
        tween->Play();
        Wait(5);
        // No frame runs between this line and the check, so the value checked is the one reached
        // during the pause.
        Time::timeScale = 1;
        EXPECT_NEAR(tween->transform().localScale().x, goesOn ? 0.9f : 1, 1e-4) << "in a pause";
    }
}

TEST_F(Controls, TweenMovesAButtonFromItsEdgeAlsoAfterTheWindowWasTurned)
{
    const auto screen = Add("screen", {1920, 1080});
    const auto tween = Add("button", {100, 100}, {}, screen.Get())->gameObject().AddComponent<MoveTween>();
    RectTransform& button = *tween->gameObject().rectTransform();
    // Both anchors at {1, 0} tie the button to the lower right corner, so its local position
    // changes with the size of the screen while its anchored position stays.
    button.SetAnchorMin({1, 0}), button.SetAnchorMax({1, 0}), button.SetAnchoredPosition({-60, 80});
    tween->add = {0, 100, 0};
    for (const Vector2 size : {Vector2{1920, 1080}, {1080, 1920}}) {
        screen->rectTransform().SetSizeDelta(size);
        tween->Play();
        Wait(5);
        // The start is 80 above the lower edge and the tween adds 100, which gives 180 - height /
        // 2. For 1920 by 1080 that is (900, -360), after the turn (480, -780). The second run must
        // start from 80 again, and from the new place of the edge.
        EXPECT_EQ(button.localPosition(), (Vector3{size.x / 2 - 60, 180 - size.y / 2, 0}));
    }
}

// The piece starts at (50, 50) and would end at (-250, -250). Pivot {0, 0} puts the lower left
// corner of the limit's own rectangle at zero, and the piece stops there; a corner of zero is thus
// a real limit and doesn't mean that none is set.
TEST_F(Controls, LimitedDragStopsAtACornerInTheOrigin)
{
    const auto drag = Control<UILimitDragComponent>({50, 50});
    RectTransform& limit = Add("limit", {100, 100}, {-600, 0})->rectTransform();
    limit.SetPivot({0, 0});
    drag->SetTarget(&drag->transform());
    drag->SetLimitTarget(&limit);
    InputDriver::Drag(InputDriver::CentreOf(drag->gameObject()), {-300, -300});
    EXPECT_EQ(drag->transform().localPosition(), Vector3());
}

// Covers a drag that is cut off, drops that follow it, and a drag whose source is scaled to
// nothing. The surface only reports a swap as "from>to" by markId; the items stay where they are,
// which is why the same drag can be repeated.
TEST_F(Controls, ItemDisabledInMidDragLetsOthersSwap)
{
    const auto surface = Add<DragDropSurface>("surface", {0, 0});
    surface->onDragDropSwap = [&](int from, int to) { heard += std::to_string(from) + ">" + std::to_string(to); };
    std::vector<Ref<DragDropItem>> items;
    for (const int slot : {1, 2}) {
        const auto container = Control<DragDropContainer>({200.0f * static_cast<float>(slot), 0});
        container->markId = slot;
        items.push_back(container->gameObject().AddComponent<DragDropItem>());
        // Stretched to its container and 10 smaller, so the icon measures 90 by 90. Its size
        // depends on its parent, and the copy under the finger has to keep it although it hangs
        // elsewhere.
        RectTransform& icon = Add("icon", {-10, -10}, {}, container.Get())->rectTransform();
        icon.SetAnchorMin({0, 0}), icon.SetAnchorMax({1, 1});
        items.back()->Init(container.Get(), &icon.gameObject(), surface.Get());
    }
    items[0]->transform().SetLocalScale({1.25f, 1.25f, 1});
    InputDriver::TouchDown(5, InputDriver::CentreOf(items[0]->gameObject()));
    Step();
    InputDriver::TouchMove(5, {0, 300});
    Step();
    const Ref<GameObject> copy = surface->curMoveGo;
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->rectTransform()->rect().size(), items[0]->transform().Child(0)->gameObject().rectTransform()->rect().size());
    // The copy doesn't inherit the 1.25 of the item any more, so it has to take it over in its own
    // scale, on top of dragItemScale.
    EXPECT_NEAR(copy->transform().worldScale().x, items[0]->dragItemScale * 1.25f, 1e-4f) << "as in its panel";
    items[0]->SetEnabled(false);
    // Moves are distances, so the 300 upwards from before are taken off again to end exactly on
    // the second item. Dropping there must report nothing, as the dragged item has been disabled.
    InputDriver::TouchMove(
        5, InputDriver::CentreOf(items[1]->gameObject()) - InputDriver::CentreOf(items[0]->gameObject()) - Vector2{0, 300});
    Step();
    InputDriver::TouchUp(5);
    Step();
    EXPECT_EQ(Heard(), "");
    const auto first = items[0]->gameObject().GetComponent<DragDropContainer>();
    first->onDragDropItemEnter = [&](int) { heard += "enter "; };
    first->onDragDropItemLeave = [&](int) { heard += "leave "; };
    // A drop on the container reports an enter but no leave. The leave that is still open is told
    // when the next drag begins, so the second round starts with it.
    for (const std::string_view told : {"enter 2>1", "leave enter 2>1"}) {
        InputDriver::Drag(InputDriver::CentreOf(items[1]->gameObject()), {-200, 0});
        EXPECT_EQ(Heard(), told);
    }
    EXPECT_FALSE(copy);

    InputDriver::TouchDown(6, InputDriver::CentreOf(items[1]->gameObject()));
    Step();
    InputDriver::TouchMove(6, {0, 300});
    Step();
    const Ref<GameObject> lost = surface->curMoveGo;
    ASSERT_TRUE(lost);
    // A scale of zero can't be inverted, so a position worked out through the item's own transform
    // would be lost. The copy still has to follow the finger by its 50 pixels.
    items[1]->transform().SetLocalScale({0, 0, 0});
    const Vector2 before = InputDriver::CentreOf(*lost);
    InputDriver::TouchMove(6, {50, 0});
    Step();
    EXPECT_NEAR(InputDriver::CentreOf(*lost).x, before.x + 50, 0.1f) << "also while a script hides what it was picked from";
    // The drag is broken off from outside and not by lifting the finger. The copy has to be
    // removed in this case too.
    EventSystem::current()->LetGo();
    InputDriver::Reset();
    Step();
    EXPECT_FALSE(lost);
}

// The list to scroll is set on the original, which is then destroyed. The copy has to have taken
// over both that reference and the angle rule, by which a vertical drag lies outside the 30
// degrees around the horizontal and goes to the list.
TEST_F(Controls, ACopiedItemStillScrollsItsList)
{
    const auto list = Add<ScrollView>("list", {500, 500});
    list->content = &Add("content", {500, 2000}, {}, list.Get())->rectTransform();
    const auto item = Control<DragDropItem>();
    item->SetThirdDrag(nullptr, list.Get());
    item->SetNeedHorizontalAngle(true, 30);
    const Ref<GameObject> copy = Instantiate(&item->gameObject(), &canvas->transform(), false);
    DestroyNow(&item->gameObject());
    Step();
    const float before = list->content->anchoredPosition().y;
    InputDriver::Drag(InputDriver::CentreOf(*copy), {0, 100});
    // Asks for only half of the way, so a part of the drag may be lost before scrolling starts.
    EXPECT_GT(list->content->anchoredPosition().y, before + 50);
}

TEST_F(Controls, AListFollowsTheFingerAfterItsDraggedRowHasGone)
{
    const auto list = Add<UIScrollRect>("list", {500, 500});
    list->content = &Add("content", {500, 3000}, {}, list.Get())->rectTransform();
    list->actionDragEnd = Note("end");
    GameObject& row = Add("row", {500, 100}, {}, list->content.Get())->gameObject();
    // The row takes horizontal drags only, so the vertical ones below are passed on to the list.
    row.AddComponent<UIDragComponent>()->dragDirectionType = DragDirectionType::Horizontal;
    Step();
    InputDriver::TouchDown(0, InputDriver::CentreOf(row));
    for (int i = 0; i < 6; ++i) {
        Step();
        if (i == 3) row.SetActive(false);
        // Read after the row may have been hidden, so only the move of the finger is measured.
        // From the second move on, the list has to follow by the full 40 each time, also in the
        // round that hides the row.
        const float before = list->content->anchoredPosition().y;
        InputDriver::TouchMove(0, {0, 40});
        Step();
        if (i > 0) EXPECT_NEAR(list->content->anchoredPosition().y, before + 40, 0.1f) << i;
    }
    // Hiding the row must not end the list's drag. The one "end" comes when the finger goes up.
    EXPECT_EQ(Heard(), "");
    InputDriver::TouchUp(0);
    Step();
    EXPECT_EQ(Heard(), "end ");
}

// First the row is dragged and then switched off, so that the list takes over; in the second pass
// the list has the drag when the row is switched on. Whoever had the drag must be finished after
// the release.
TEST_F(Controls, AListGoesOnFromTheFingerWhenScriptsSwitchItsRowInMidDrag)
{
    const auto list = Add<UIScrollRect>("list", {500, 500});
    list->content = &Add("content", {500, 3000}, {}, list.Get())->rectTransform();
    GameObject& row = Add("row", {500, 100}, {}, list->content.Get())->gameObject();
    const auto drag = row.AddComponent<UIDragComponent>();
    drag->onDragBegin = Note("begin"), drag->onDragEnd = Note("end");
    for (const bool isDragged : {true, false}) {
        const float before = list->content->anchoredPosition().y;
        drag->enableDrag = isDragged;
        InputDriver::TouchDown(0, InputDriver::CentreOf(row)), Step();
        InputDriver::TouchMove(0, {0, 40}), Step();
        drag->enableDrag = !isDragged;
        for (int i = 0; i < 2; ++i) InputDriver::TouchMove(0, {0, 40}), Step();
        // The finger has moved 120 in all, 40 of them with the row. Of the two moves after the
        // switch, the first hands over to the list and the second moves it, so the list shifts by
        // 40 and doesn't jump to catch up.
        if (isDragged) EXPECT_NEAR(list->content->anchoredPosition().y, before + 40, 0.1f);
        InputDriver::TouchUp(0), Step();
        EXPECT_FALSE(list->isDragging());
    }
    // Only the first pass may give a begin and an end. In the second the row is enabled too late
    // to take part.
    EXPECT_EQ(Heard(), "begin end ");
}

TEST_F(Controls, StyleFollowsTheStatesThatItsControllerHas)
{
    const auto controller = Control<UIStyleController>();
    const auto style = controller->gameObject().AddComponent<UIStyleColor>();
    controller->styleItemList.emplace_back(style.Get());
    style->InitConfig(controller.Get());
    // States count from 1 and configs from 0, so this is the colour of state 2. Its last two
    // digits are the alpha: 0x80 is 128 of 255, about 0.5.
    style->configs.at(1).color = "FF000080";
    PooledCopy::Note(controller->gameObject());
    for (const char* const owner : {"first", "second"}) {
        controller->UpdateTargetState(2);
        // There is no state 3, so the request is ignored and state 2 stays in force.
        controller->UpdateTargetState(3);
        EXPECT_EQ(style->curState(), 2);
        EXPECT_NEAR(style->gameObject().GetComponent<Image>()->color().a, 0.5, 0.01) << owner;
        // Puts the object away and brings it back, as a pool does for its next owner. The second
        // round has to work just like the first.
        ASSERT_TRUE(PooledCopy::Shelve(controller->gameObject(), controller->transform().parent(), true));
        controller->gameObject().SetActive(true);
    }
    // State 2 exists but index 2 does not: the argument counts from 0, and past the end it throws.
    EXPECT_THROW(style->RemoveConfig(2), std::out_of_range);
}

// Each character has four vertices, and here the characters stand below each other, starting from
// the right edge. The three parts check the place of a letter, a text that a horizontal line would
// have to wrap, and a column just as wide as the font size.
TEST_F(Controls, VerticalTextRunsDownTheRightEdge)
{
    const auto text = Add<TextPro>("text", {200, 200});
    text->m_Virtical = true;
    text->SetFontSize(20);
    text->SetAlignment(TextAnchor::UpperRight);
    text->SetText("a😀b");
    // Keeps the vertices of characters that draw nothing, so that vertex numbers can be worked out
    // from the text. The setting is global and is set back below.
    TextGenerator::trimVertices = false;
    VertexStream mesh;
    text->BuildMesh(mesh);
    TextGenerator::trimVertices = true;
    // The emoji takes two code units and so eight vertices, which puts b at 12 to 15. The mean of
    // two opposite corners is its centre. The emoji fills only one row of 20, so b is in the
    // third: x = 100 - 10 and y = 100 - 2.5 * 20 = 50.
    const Vector3 third = (mesh.At(12).position + mesh.At(14).position) / 2;  // behind both halves of the second
    EXPECT_NEAR(third.x, 90, 1e-3);
    EXPECT_NEAR(third.y, 50, 1e-3);

    text->rectTransform().SetSizeDelta({100, 400});
    text->SetText("aaaaaaaaaaaaaaa");  // which wraps by itself
    mesh = {};
    text->BuildMesh(mesh);
    // The column has room for 400 / 20 = 20 letters, so all 15 fit below each other. Breaking the
    // text at the width of 100 must not start again at the top and put a letter on the first one.
    for (int i = 1; i < 15; ++i) EXPECT_NE(mesh.At(4 * i).position, mesh.At(0).position) << i;

    text->rectTransform().SetSizeDelta({20, 400});
    text->SetText("abcde");
    mesh = {};
    text->BuildMesh(mesh);
    for (int i = 0; i < 5; ++i) EXPECT_NEAR(mesh.At(4 * i).position.x, -5, 1e-3) << i << ": in one column";
}

TEST_F(Controls, VerticalTextHasAllThatFitsItsColumns)
{
    const auto text = Add<TextPro>("text", {36, 160});
    text->m_Virtical = true;
    text->SetFontSize(30);
    TextGenerator::trimVertices = false;
    for (const char* sign : {"客栈欢迎您", "<color=red>客栈</color>欢迎您"}) {
        text->SetText(sign);
        for (const auto [spacing, shown] : {std::pair{1.0f, 5}, {1.5f, 3}}) {
            text->rowSpacing = spacing;
            VertexStream mesh;
            text->BuildMesh(mesh);
            int seen = 0;
            for (int i = 0; i < mesh.count(); i += 4) {
                // Vertices 3 and 1 are opposite corners. Where they coincide, the character draws
                // nothing, because it belongs to a tag or has found no room, and it must not count
                // as a row.
                const Vector3 low = mesh.At(i + 3).position, high = mesh.At(i + 1).position;
                if (low == high) continue;
                // The first row is centred 15 below the top edge at 80, which gives 65. The next
                // ones follow at 35 and 5 with spacing 1, or at 20 and -25 with 1.5.
                EXPECT_NEAR((low.y + high.y) / 2, 65 - 30 * spacing * static_cast<float>(seen++), 1e-3) << sign;
            }
            EXPECT_EQ(seen, shown) << sign;
        }
    }
    TextGenerator::trimVertices = true;
}

// The four axes are a quarter turn apart. The first value, 1, reaches the full radius of 100 at
// the top, and the second, 0.5, lies at x = 50 on the right, which fixes the direction of the
// turn.
TEST_F(Controls, RadarChartGoesClockwiseFromTheTop)
{
    const auto chart = Add<MultiDimensionalMap>("chart", {200, 200});
    chart->InitConfig(100, 120);
    chart->Refresh({1, 0.5f, 1, 1});
    VertexStream mesh;
    chart->BuildMesh(mesh);
    EXPECT_NEAR(mesh.At(1).position.y, 100, 1e-3);
    EXPECT_NEAR(mesh.At(2).position.x, 50, 1e-3);
}

// When the event system drops its touches, a pressed control has to be released without a finger
// going up. The reset that follows must not release it once more.
TEST_F(Controls, APressLostWithTheFocusIsReleased)
{
    ScopedManager<Manager::CoroutineManager> routines(AppFacade::coroutineManager);
    const auto button = Control<UIButton>({-200, 0});
    const auto tab = Control<UITab>({200, 0});
    button->actionRelease = Note("button");
    button->actionDoubleClick = Note("double");
    tab->actionRelease = Note("tab");
    tab->longPressTime = 0;
    tab->actionLongPress = Note("long");
    // This tap gives the first "button" and makes the press that follows a double click, which is
    // reported before that press is lost.
    InputDriver::Tap(button->gameObject());
    for (const GameObject* pressed : {&button->gameObject(), &tab->gameObject()}) {
        InputDriver::TouchDown(0, InputDriver::CentreOf(*pressed));
        Wait(10);
        EventSystem::current()->LetGo();
        Step();
        InputDriver::Reset();
        Step();
    }
    EXPECT_EQ(Heard(), "button double button long tab ");
}

// Setting a value reports it even if it is the current one, and the callbacks for the blocker come
// in pairs, also if one of them hides the dropdown.
TEST_F(Controls, ADropdownTellsOfItsBlockerAndOfAChoiceMadeAgain)
{
    const auto dropdown = Control<UIDropdown>();
    const Ref<Image> list = Add("Template", {200, 90}, {0, -60}, dropdown.Get());
    Add("Item", {200, 30}, {}, list.Get())->gameObject().AddComponent<Toggle>();
    dropdown->listTemplate = &list->rectTransform();
    list->gameObject().SetActive(false);
    dropdown->onCreateBlocker = Note("open");
    dropdown->onDestroyBlocker = Note("closed");
    dropdown->onValueChanged.Add([&](int value) { heard += std::to_string(value) + " "; });
    for (const char* colour : {"red", "green"}) dropdown->AddOptionByString(colour);
    dropdown->AddOption("blue");
    EXPECT_EQ(dropdown->GetOptionCount(), 3);
    dropdown->SetDefaultTab(0);
    dropdown->ForceSetValue(2);
    InputDriver::Tap(dropdown->gameObject());
    // A tap away from the dropdown hits the blocker and closes the list without a choice, so no
    // number is written.
    InputDriver::Tap(Vector2{100, 100});
    EXPECT_EQ(Heard(), "0 2 open closed ");
    // Hiding the dropdown also closes its list. Since this happens while the list is already
    // closing, "closed" must not be told twice.
    dropdown->onDestroyBlocker = [&] { heard += "closed ", dropdown->gameObject().SetActive(false); };
    InputDriver::Tap(dropdown->gameObject());
    InputDriver::Tap(Vector2{100, 100});
    EXPECT_EQ(Heard(), "open closed ");
    dropdown->gameObject().SetActive(true);
    // The dropdown is hidden at the moment its list opens. The new blocker has to go again at
    // once, as it would otherwise swallow the touches of the whole screen.
    dropdown->onCreateBlocker = [&] { heard += "open ", dropdown->gameObject().SetActive(false); };
    InputDriver::Tap(dropdown->gameObject());
    EXPECT_EQ(Heard(), "open closed ") << "the blocker would cover the screen";
    dropdown->OnClear();
    dropdown->ClearOption();
    dropdown->SetDefaultTab(0);
    EXPECT_EQ(Heard(), "");
}

// One controller drives two kinds of style on different objects: one places its element, the other
// shows or hides it.
TEST_F(Controls, StylesPlaceAndHideTheirElement)
{
    const auto controller = Control<UIStyleController>();
    const auto place = controller->gameObject().AddComponent<UIStylePos>();
    const auto shown = Add("badge", {10, 10})->gameObject().AddComponent<UIStyleActive>();
    for (const Ref<UIStyleBase>& style : {Ref<UIStyleBase>(place.Get()), Ref<UIStyleBase>(shown.Get())}) {
        controller->styleItemList.push_back(style);
        style->InitConfig(controller.Get());
    }
    // This is the config of state 2. The safeOffset is part of the config but isn't added to the
    // position here, which has to come out as (5, 6).
    place->configs[1] = {{.anchoredPosition = {5, 6}, .pivot = {1, 1}, .sizeDelta = {70, 80}, .safeOffset = {9, 9}}};
    shown->configs[1].isActive = false;
    EXPECT_FALSE(UIStylePos::CheckConfigEqual(place->CloneConfigList()[0], place->configs[1]));
    controller->UpdateTargetState(2);
    EXPECT_EQ(place->gameObject().rectTransform()->anchoredPosition(), Vector2(5, 6));
    EXPECT_EQ(place->gameObject().rectTransform()->sizeDelta(), Vector2(70, 80));
    EXPECT_FALSE(shown->gameObject().activeSelf());

    // A style taken off the list no longer follows the controller: it stays at state 2 while the
    // other one goes to state 1 and shows its badge again.
    controller->RemoveStyleItem(place.Get());
    controller->UpdateTargetState(1);
    EXPECT_EQ(place->curState(), 2);
    EXPECT_TRUE(shown->gameObject().activeSelf());
    controller->stateCount = 1;
    // Configs beyond the new stateCount are dropped, so one remains of the two.
    shown->RefreshStateList();
    EXPECT_EQ(shown->GetCurConfigCount(), 1);
}

// Labels stand at the second radius given to InitConfig, 120, and not at the 100 of the chart. The
// other kind of chart takes its axes from child objects instead.
TEST_F(Controls, RadarLabelsStandOutsideAndMarkersGiveTheAxes)
{
    const auto chart = Add<MultiDimensionalMap>("chart", {200, 200});
    std::vector<Ref<RectTransform>> labels;
    for (int i = 0; i < 5; ++i) {
        labels.push_back(&Add("label", {20, 20}, {}, chart.Get())->rectTransform());
        chart->AddNameItem(labels.back().Get());
    }
    // Four of the five labels are left and close up: the third one created is now second and
    // stands on the right. Its pivot is in the middle of its left edge, so the text grows away
    // from the chart.
    chart->RemoveNameItem(labels[0].Get());
    chart->InitConfig(100, 120);
    chart->UpdateNameItemPosition();
    EXPECT_LT(Vector3::Distance(labels[2]->localPosition(), {120, 0, 0}), 1e-3f);
    EXPECT_LT(Vector2::Distance(labels[2]->pivot(), {0, 0.5f}), 1e-3f);

    const Ref<GameObject> object = GameObject::Create("markers");
    object->SetActive(false);  // its page is filled before it is shown
    for (const Vector3 end : {Vector3{0, 50, 0}, {50, 0, 0}, {0, -50, 0}}) {
        Transform& marker = GameObject::Create("marker")->transform();
        marker.SetParent(&object->transform());
        marker.SetLocalPosition(end);
    }
    const auto map = object->AddComponent<DimensionalMap>();
    object->transform().SetLocalPosition({300, 0, 0});
    map->Refresh({1, 0.5f, 0});
    VertexStream mesh;
    map->BuildMesh(mesh);
    EXPECT_EQ(mesh.At(0).position, Vector3());
    // The second marker is at 50 and its value is 0.5, hence 25. Vertices are relative to the
    // object, so its own shift by 300 doesn't show in them.
    EXPECT_EQ(mesh.At(2).position, Vector3(25, 0, 0));
    // There are three axes, so a shorter list of values throws instead of leaving axes without a
    // value.
    EXPECT_THROW(map->Refresh({1}), std::out_of_range);
    // Made with Create and not through the fixture's Add, so the test removes it itself.
    DestroyNow(object.Get());
}

// The settings have to arrive on the other object along with the component, plain values as well
// as callbacks. The callback is called directly, which shows that it was taken over without
// needing a touch.
TEST_F(Controls, ComponentsMoveWithTheirSettings)
{
    const auto button = Control<UIButton>();
    button->clickCd = 3;
    button->actionClick = Note("click");
    GameObject& other = Add("other", {10, 10}, {300, 0})->gameObject();
    PrefabInPrefab::UIPrefabInPrefab::MoveComponents(button->gameObject(), other);
    const auto copy = other.GetComponent<UIButton>();
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->clickCd, 3);
    copy->actionClick();
    EXPECT_EQ(Heard(), "click ");
}

TEST_F(Controls, ATextCopiesItsMesh)
{
    const auto text = Add<UIText>("text", {200, 50});
    text->SetText("abc");
    const auto mesh = New<Mesh>();
    text->CopyMesh(mesh.Get());
    // Three letters with four vertices each.
    EXPECT_EQ(mesh->vertices().size(), 12u);
}

}
