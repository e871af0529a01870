/*
 * Drives buttons, toggles, sliders, scroll views, dropdowns and input fields with simulated
 * touches, mouse and keys, and checks what they show and report. Callbacks append words to the
 * shared string heard, and comparing it whole checks the order and number of calls as well as
 * their values. Input such as TouchDown or Type takes effect in the next Step, so whatever is
 * given before one Step falls into the same frame, while Tap and Drag run their frames themselves.
 * Two further fixtures start with a ready scroll view and a ready input field.
 */
#include "host/assets/instantiate.h"
#include "host/particles/line_renderers.h"
#include "host/render/mesh.h"
#include "host/render/textures/sprite.h"
#include "host/render/textures/texture.h"
#include "host/ui/canvas_group.h"
#include "host/ui/controls/button.h"
#include "host/ui/controls/dropdown.h"
#include "host/ui/controls/input_field.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/controls/scrollbar.h"
#include "host/ui/controls/toggle.h"
#include "host/ui/text/text.h"
#include "support/ui_test.h"

using namespace host;

namespace
{

// Outlives the single test, so the fixture's constructor has to empty it. Entries end in a blank,
// which the expected strings therefore need too.
std::string heard;
// A template so that &Hear<float> or &Hear<int> can be handed over as a callback. std::to_string
// writes a float with six decimals, so 5 is heard as "5.000000 ".
template <class T>
void Hear(T value)
{
    heard += std::to_string(value) + ' ';
}

class Controls : public UiTest
{
protected:
    Controls() { heard.clear(); }
    // The image comes first on the same object: it gives the control an area to be hit and the
    // graphic that a button takes as its target without being told. The centre is counted from the
    // middle of the parent, so {} on the canvas lies at {960, 540} on the screen.
    template <class T>
    Ref<T> Control(std::string_view name, Vector2 size, Vector2 centre = {}, Component* parent = nullptr)
    {
        return Add<Image>(name, size, centre, parent)->gameObject().AddComponent<T>();
    }
    static void Steps(int count)
    {
        for (int i = 0; i < count; ++i) Step();
    }
    // Down and up get a frame each, so the control sees a complete press before the next one
    // starts.
    static void Press(KeyCode key)
    {
        InputDriver::Key(key, true);
        Step();
        InputDriver::Key(key, false);
        Step();
    }
};

}

TEST_F(Controls, ShowHowTheyAreUsed)
{
    const Ref<Button> button = Control<Button>("button", {100, 50});
    button->onClick.Add([] { heard += "click "; });
    const Ref<Graphic> graphic = button->targetGraphic();
    ASSERT_TRUE(graphic);
    InputDriver::TouchDown(0, {960, 540});
    // The tint fades in: after three frames red has to lie between 1 and the pressed value, and
    // after eight frames in all it has to have arrived.
    Steps(3);
    EXPECT_LT(graphic->drawColor().r, 1);
    EXPECT_GT(graphic->drawColor().r, button->colors().pressedColor.r);
    Steps(5);
    EXPECT_EQ(graphic->drawColor(), button->colors().pressedColor);
    InputDriver::TouchUp(0);
    Steps(8);
    // The touch has left the button selected, so it fades to the selected colour and not back to
    // the normal one.
    EXPECT_EQ(graphic->drawColor(), button->colors().selectedColor);
    EXPECT_EQ(events->selected(), Ref<GameObject>(&button->gameObject()));

    const Ref<CanvasGroup> group = canvas->gameObject().AddComponent<CanvasGroup>();
    group->SetInteractable(false);
    EXPECT_FALSE(button->IsInteractable());
    Steps(8);
    EXPECT_EQ(graphic->drawColor(), button->colors().disabledColor);
    // Neither a tap while the group forbids interaction nor a right click may add to heard, which
    // keeps the one click of the touch above.
    InputDriver::Tap(button->gameObject());
    group->SetInteractable(true);
    PointerEvent right;
    right.button = PointerButton::Right;
    // Sent straight to the object, past the input driver, so that the button itself has to turn
    // down the wrong mouse button.
    EventSystem::Send<IPointerClick>(&button->gameObject(), right);
    EXPECT_EQ(heard, "click ");
}

TEST_F(Controls, TheKeyboardUsesWhatIsSelected)
{
    const Ref<Button> button = Control<Button>("button", {100, 50});
    button->onClick.Add([] { heard += "click "; });
    const Ref<Toggle> toggle = Control<Toggle>("toggle", {100, 50});
    button->Select();
    Press(KeyCode::Return);
    // Selecting the toggle takes the key away from the button: the second Return turns the toggle
    // on and adds no second click.
    toggle->Select();
    Press(KeyCode::Return);
    EXPECT_EQ(heard, "click ");
    EXPECT_TRUE(toggle->isOn());
}

TEST_F(Controls, AnotherSpriteShowsThePress)
{
    const Ref<Texture2D> texture = New<Texture2D>(8, 8);
    const Ref<Sprite> pressed = New<Sprite>(texture.Get(), Rect{0, 0, 8, 8});
    const Ref<Button> button = Control<Button>("button", {100, 50});
    const Ref<Image> image = button->targetGraphic().As<Image>();
    button->SetTransition(Transition::SpriteSwap);
    // Just the pressed state has a sprite. After the lift the button is in a state without one, so
    // the override has to be empty again.
    button->SetSpriteState({.pressedSprite = pressed});
    InputDriver::TouchDown(0, {960, 540});
    Step();
    EXPECT_EQ(image->overrideSprite(), pressed);
    InputDriver::TouchUp(0);
    Step();
    EXPECT_FALSE(image->overrideSprite());
    // The test made these two itself and so destroys them, the sprite before the texture it was
    // cut from.
    DestroyNow(pressed.Get(), true);
    DestroyNow(texture.Get(), true);
}

TEST_F(Controls, ButtonsCallWhatTheirTemplateBinds)
{
    const Ref<GameObject> panel = Add("panel");
    const Ref<TrailRenderer> original = panel->AddComponent<TrailRenderer>();
    // The action names its target object and a method as text. The target is the panel, which is
    // also the root of what gets copied below.
    Control<Button>("button", {100, 50}, {}, &panel->transform())->actions = {{panel, "Clear"}};
    const Ref<GameObject> copy = Instantiate(panel.Get(), &canvas->transform(), false);
    InputDriver::Tap(copy->InChildren<Button>()->gameObject());
    // Inside the copy the action has to point to the copy's own panel. Had it kept the old target,
    // the counts would be 0 here and 1 at the original.
    EXPECT_EQ(copy->GetComponent<TrailRenderer>()->clears, 1);
    EXPECT_EQ(original->clears, 0);
}

TEST_F(Controls, OneToggleOfAGroupIsOn)
{
    const Ref<ToggleGroup> group = Add("group")->AddComponent<ToggleGroup>();
    const Ref<Toggle> first = Control<Toggle>("first", {50, 50}, {-100, 0}), second = Control<Toggle>("second", {50, 50});
    // Switched on before the callbacks are added, so this change isn't heard.
    first->SetIsOn(true);
    for (const Ref<Toggle>& toggle : {first, second}) {
        toggle->SetGroup(group.Get());
        toggle->onValueChanged.Add([name = toggle->name()](bool on) { heard += name + (on ? "+ " : "- "); });
    }
    InputDriver::Tap(second->gameObject());
    // The toggle that has to give way reports before the one that was tapped.
    EXPECT_EQ(heard, "first- second+ ");
    // A tap on the toggle that is on changes nothing as long as the group forbids that none is on,
    // and nothing is heard of it either.
    InputDriver::Tap(second->gameObject());
    EXPECT_TRUE(second->isOn());
    group->allowSwitchOff = true;
    InputDriver::Tap(second->gameObject());
    EXPECT_FALSE(group->AnyOn());
    EXPECT_EQ(heard, "first- second+ second- ");
}

TEST_F(Controls, SlidersFollowThePointerAndTellOnlyChanges)
{
    const Ref<Slider> slider = Control<Slider>("slider", {200, 20});
    // The handle is placed by its anchors within the slider, so its anchor shows the value as a
    // share from 0 to 1.
    slider->handleRect = &Add<Image>("handle", {20, 20}, {}, slider.Get())->rectTransform();
    slider->SetMaxValue(10);
    slider->onValueChanged.Add(&Hear<float>);
    // The press in the middle of 200 pixels gives half of 10, which is 5. The move adds 50 / 200 *
    // 10 = 2.5, which makes 7.5.
    InputDriver::Drag({960, 540}, {50, 0}, 1);
    EXPECT_EQ(heard, "5.000000 7.500000 ");
    // Rounding turns both 7.5 and 8.2 into 8, so these two lines together report it once. The 3 is
    // set silently, 99 is cut to the maximum of 10, and NaN is ignored without a report.
    slider->SetWholeNumbers(true);
    slider->SetValue(8.2f);
    slider->SetValueWithoutNotify(3);
    slider->SetValue(99);
    slider->SetValue(std::nanf(""));
    EXPECT_EQ(heard, "5.000000 7.500000 8.000000 10.000000 ");
    EXPECT_EQ(slider->handleRect->anchorMin().x, 1);
    slider->SetDirection(SlideDirection::RightToLeft);
    // The value stays at 10, but its share is now counted from the right, so the anchor moves from
    // 1 to 0.
    EXPECT_EQ(slider->handleRect->anchorMin().x, 0);
    // The slider ends at 1060, so this is one pixel inside its right end, where the value now
    // starts: 1 / 200 * 10 = 0.05, rounded to 0.
    InputDriver::Tap(Vector2{1059, 540});
    EXPECT_EQ(slider->value(), 0);
    slider->SetWholeNumbers(false);
    InputDriver::TouchDown(0, {960, 540}), Step();
    // Move and lift share a frame, and the move still has to count: 4 pixels to the right take 4 /
    // 200 * 10 = 0.2 from the 5 of the press. The distance is below the threshold of a drag, which
    // a slider doesn't wait for.
    InputDriver::TouchMove(0, {4, 0}), InputDriver::TouchUp(0), Step();
    EXPECT_NEAR(slider->value(), 4.8f, 0.01f) << "it follows the finger until that lifts";
}

namespace
{

class Scrolling : public Controls
{
protected:
    Scrolling()
    {
        view = Control<ScrollView>("view", {100, 500});
        // At twice the height of the view and 250 below its middle, the content has its top edge
        // level with that of the view. It can thus be scrolled by 1000 - 500 = 500, and Top() runs
        // from 0 to 500 by adding those 250 again.
        content = &Add<Image>("content", {100, 1000}, {0, -250}, view.Get())->rectTransform();
        view->content = content;
        view->horizontal = false;
        Step();
    }
    float Top() const { return content->anchoredPosition().y + 250; }  // how far it has been scrolled

    Ref<ScrollView> view;
    Ref<RectTransform> content;
};

}

TEST_F(Scrolling, ContentIsPulledOverTheEdgeAndSpringsBack)
{
    // The share runs from the bottom to the top: 1 is the start of the content and 0 its end.
    EXPECT_EQ(view->normalizedPosition(1), 1);
    InputDriver::TouchDown(0, {960, 540});
    Step();
    // This move reaches the threshold and merely starts the drag. The content follows from the
    // next move on.
    InputDriver::TouchMove(0, {0, -10});
    Step();
    InputDriver::TouchMove(0, {0, -100});
    Step();
    // Beyond the edge the content resists: a pull of 100 pixels shifts it by about half as much.
    EXPECT_NEAR(Top(), -49.5f, 0.1f);
    InputDriver::TouchUp(0);
    Steps(60);
    EXPECT_NEAR(Top(), 0, 0.01f);

    // The same pull at the same edge must not move a clamped content at all.
    view->movementType = MovementType::Clamped;
    InputDriver::Drag({960, 540}, {0, -200});
    EXPECT_NEAR(Top(), 0, 0.01f);
    view->movementType = MovementType::Unrestricted;
    // Without this the content would coast on after the lift and spoil the exact distance.
    view->inertia = false;
    InputDriver::Drag({960, 540}, {0, -200}, 2);  // the threshold of 10 pixels doesn't count
    // Of the two moves of 100 pixels the first starts the drag and the second moves the content.
    EXPECT_NEAR(Top(), -100, 0.01f);
}

TEST_F(Scrolling, AFlungContentSlowsDown)
{
    InputDriver::TouchDown(0, {960, 540}), Step();
    InputDriver::TouchMove(0, {0, 75}), Step();
    // The finger lifts in the frame of its last move, so the content has to keep the speed of the
    // fling and not stop with the touch.
    InputDriver::TouchMove(0, {0, 75}), InputDriver::TouchUp(0), Steps(2);
    const float before = Top(), speed = view->velocity.y;
    EXPECT_GT(speed, 300);
    Step();
    // A frame lasts 0.02 seconds, and the velocity is counted in units per second.
    EXPECT_NEAR(Top() - before, view->velocity.y * 0.02f, 0.01f);
    // With the step above these make 50 frames, one second, after which 0.135 of the speed has to
    // be left.
    Steps(49);
    EXPECT_NEAR(view->velocity.y, speed * 0.135f, speed * 0.01f);
    // The rest of the fling would otherwise go on moving the content and add reports to the ones
    // counted below.
    view->StopMovement();

    view->onValueChanged.Add([](Vector2 position) { Hear(position.y); });
    view->SetNormalizedPosition(0.5f, 1);
    EXPECT_NEAR(Top(), 250, 0.01f);
    Steps(2);
    // Two frames have passed, but a position that was set once is reported once.
    EXPECT_EQ(heard, "0.500000 ");
    view->scrollSensitivity = 20;
    InputDriver::MouseMove({960, 540});
    InputDriver::Scroll(1);
    Step();
    // One notch upwards moves the content by the sensitivity of 20 back towards its start: 250 -
    // 20 = 230.
    EXPECT_NEAR(Top(), 230, 0.01f);
    heard.clear();
    view->gameObject().SetActive(false);
    // The new height changes the share that belongs to the same place. That is a matter of layout,
    // so nothing may be reported when the view is shown again.
    content->SetSizeDelta({100, 2000});
    view->gameObject().SetActive(true);
    Steps(2);
    EXPECT_EQ(heard, "") << "nobody has scrolled";
}

TEST_F(Scrolling, ScrollbarsMirrorAndMoveIt)
{
    const Ref<Scrollbar> bar = Control<Scrollbar>("bar", {20, 500}, {-40, 0}, view.Get());
    // With this direction the bar's 1 is at the top, as it is for the normalized position of the
    // view.
    bar->SetDirection(SlideDirection::BottomToTop);
    bar->handleRect = &Add<Image>("handle", {0, 0}, {}, bar.Get())->rectTransform();
    view->SetScrollbar(1, bar.Get());
    view->SetScrollbarVisibility(1, ScrollbarVisibility::AutoHide);
    Steps(2);
    // The handle's size is the visible share of the content: 500 / 1000.
    EXPECT_EQ(bar->size(), 0.5f);
    EXPECT_EQ(bar->value(), 1);
    // The other way round: the bar moves the content, here to its end.
    bar->SetValue(0);
    EXPECT_NEAR(Top(), 500, 0.01f);
    content->SetSizeDelta({100, 400});
    Steps(2);
    // A content of 400 fits into the view of 500, so there is nothing to scroll and the bar is
    // switched off.
    EXPECT_FALSE(bar->gameObject().activeSelf());
    EXPECT_EQ(view->normalizedPosition(1), 0);
}

TEST_F(Scrolling, HiddenBarsGiveTheirPlaceToTheViewport)
{
    const Ref<ScrollView> frame = Control<ScrollView>("frame", {200, 200});
    const Ref<Image> room = Add<Image>("viewport", {}, {}, frame.Get());
    frame->content = &Add<Image>("content", {}, {}, room.Get())->rectTransform();
    frame->SetViewport(&room->rectTransform());
    Ref<Scrollbar> bars[2];
    for (const int axis : {0, 1}) {
        bars[axis] = Control<Scrollbar>("bar", axis == 0 ? Vector2(200, 20) : Vector2(20, 200), {}, frame.Get());
        frame->SetScrollbar(axis, bars[axis].Get());
        frame->SetScrollbarVisibility(axis, ScrollbarVisibility::AutoHideAndExpandViewport);
    }
    // Each pair holds the size of the content and the size the viewport should get. A bar takes
    // its thickness of 20 and the spacing of 5, so a side shrinks from 200 to 175. In the third
    // case a width of 190 would fit, but the vertical bar leaves just 175 and so brings in the
    // horizontal one. In the last case a height of 90 fits even into 175, so one bar is enough.
    const std::pair<Vector2, Vector2> cases[] = {{{100, 100}, {200, 200}},
                                                 {{100, 400}, {175, 200}},
                                                 {{190, 400}, {175, 175}},
                                                 {{400, 190}, {175, 175}},
                                                 {{400, 90}, {200, 175}}};
    for (const auto& [content, visible] : cases) {
        frame->content->SetSizeDelta(content);
        for (const int axis : {0, 1}) frame->SetScrollbarSpacing(axis, 5);
        Steps(2);
        EXPECT_EQ(room->rectTransform().rect().size(), visible) << content.x << " " << content.y;
        for (const int axis : {0, 1}) {
            // The bar of one axis takes room from the other: the horizontal bar is shown exactly
            // when the height has shrunk.
            EXPECT_EQ(bars[axis]->gameObject().activeSelf(), visible[1 - axis] < 200);
            // A shown bar is as long as the viewport beside it, so two bars leave the corner
            // between them free.
            if (visible[1 - axis] < 200) EXPECT_EQ(bars[axis]->rectTransform().rect().size()[axis], visible[axis]);
        }
    }
}

TEST_F(Controls, ADropdownOpensAndCloses)
{
    const Ref<Dropdown> dropdown = Control<Dropdown>("dropdown", {200, 30});
    dropdown->captionText = Add<Text>("caption", {200, 30}, {}, dropdown.Get());
    const Ref<Image> list = Add<Image>("Template", {200, 90}, {0, -60}, dropdown.Get());
    const Ref<Toggle> item = Control<Toggle>("Item", {200, 30}, {}, list.Get());
    dropdown->itemText = Add<Text>("Label", {200, 30}, {}, item.Get());
    // The label covers its item and would otherwise be hit in its place.
    dropdown->itemText->raycastTarget = false;
    dropdown->listTemplate = &list->rectTransform();
    // The template stays hidden. What opens is an object of its own named "Dropdown List", which
    // has to be gone again after closing.
    list->gameObject().SetActive(false);
    dropdown->options = {{"red", nullptr}, {"green", nullptr}, {"blue", nullptr}};
    // The options are a plain field, so the caption learns of new ones by this call.
    dropdown->RefreshShown();
    dropdown->onValueChanged.Add(&Hear<int>);
    EXPECT_EQ(dropdown->captionText->text(), "red");

    InputDriver::Tap(dropdown->gameObject());
    EXPECT_TRUE(dropdown->isOpen());
    // Items of the open list are named by their index and text, which is how the test finds them.
    InputDriver::Tap(*GameObject::Find("Item 2: blue"));
    Step();
    EXPECT_FALSE(dropdown->isOpen());
    EXPECT_EQ(dropdown->captionText->text(), "blue");
    EXPECT_EQ(heard, "2 ");
    EXPECT_FALSE(GameObject::Find("Dropdown List"));

    InputDriver::Tap(dropdown->gameObject());
    // Closing by a tap outside or by Escape chooses nothing, so heard still holds the one choice
    // when it is compared below.
    InputDriver::Tap(Vector2{100, 100});  // beside it
    EXPECT_FALSE(dropdown->isOpen());
    dropdown->Select();
    Press(KeyCode::Return);
    EXPECT_TRUE(dropdown->isOpen());
    Press(KeyCode::Escape);
    EXPECT_FALSE(dropdown->isOpen());
    EXPECT_EQ(heard, "2 ");

    // The dropdown is now centred 20 pixels above the lower edge. Laid out as in the template its
    // list would reach from 5 down to -85, where no tap gets to it, so it has to open somewhere
    // else.
    dropdown->rectTransform().SetAnchoredPosition({0, -520});  // at the lower edge of the screen
    InputDriver::Tap(dropdown->gameObject());
    InputDriver::Tap(*GameObject::Find("Item 0: red"));
    EXPECT_EQ(heard, "2 0 ");
}

TEST_F(Controls, AnInputFieldFiltersWhatIsTyped)
{
    const Ref<InputField> field = Control<InputField>("field", {200, 30});
    field->textComponent = Add<Text>("text", {200, 30}, {}, field.Get());
    field->textComponent->raycastTarget = false;
    field->characterLimit = 6;
    // A filter can replace a character or drop it by returning zero. Here "a!中c" becomes "b中c".
    field->filters = {[](char16_t c) { return c == u'!' ? u'\0' : c; }, [](char16_t c) { return c == u'a' ? u'b' : c; }};
    field->onValueChanged.Add([](std::string_view text) { heard += std::string(text) + ' '; });
    field->onEndEdit.Add([](std::string_view text) { heard += "end:" + std::string(text) + ' '; });
    // The field isn't focused yet, so this must neither show up in the text nor be heard.
    InputDriver::Type(u"x");
    Step();
    InputDriver::Tap(field->gameObject());
    EXPECT_TRUE(ScreenKeyboard::isVisible);
    InputDriver::Type(u"a!中c");
    Step();
    InputDriver::Key(KeyCode::Backspace, true);
    Step();
    InputDriver::Key(KeyCode::Backspace, false);
    // Two characters are left, so four of the seven digits fit under the limit of 6. It counts
    // characters and not the bytes of UTF-8, of which 中 alone takes three.
    field->Paste(u"1234567");
    EXPECT_EQ(field->textComponent->text(), "b中1234");
    // In a field of one line a line break isn't inserted but ends the editing, which also puts the
    // screen keyboard away.
    InputDriver::Type(u"\n");
    Step();
    EXPECT_EQ(heard, "b中c b中 b中1234 end:b中1234 ");
    EXPECT_FALSE(field->isFocused() || ScreenKeyboard::isVisible);

    heard.clear();
    InputDriver::Tap(field->gameObject());
    InputDriver::Key(KeyCode::Backspace, true);
    Step();
    // Escape brings back the text from before this editing, so the return is heard as a change
    // ahead of the end.
    InputDriver::Key(KeyCode::Escape, true);
    Step();
    EXPECT_EQ(heard, "b中123 b中1234 end:b中1234 ");
}

namespace
{

/// Its text has room for five characters of 7 units.
class Typing : public Controls
{
protected:
    Typing()
    {
        field = Control<InputField>("field", {100, 40});
        field->textComponent = Add<Text>("text", {35, 30}, {}, field.Get());
        field->textComponent->raycastTarget = false;
    }
    // Hides the method of the same name in the base class and adds a count. The release between
    // two presses makes each of them a press of its own.
    static void Press(KeyCode key, int times = 1)
    {
        for (int i = 0; i < times; ++i) {
            InputDriver::Key(key, true);
            Step();
            InputDriver::Key(key, false);
            Step();
        }
    }
    void Type(std::u16string_view text)
    {
        InputDriver::Type(text);
        Step();
    }
    std::string Shown() const { return field->textComponent->text(); }
    // The screen position in front of a visible character: the text box is 35 wide and centred, so
    // it starts at 960 - 17.5. The number counts from the first character shown, not from the
    // start of the text.
    static Vector2 Gap(int number) { return {960 - 17.5f + 7 * static_cast<float>(number), 540}; }

    Ref<InputField> field;
};

}

TEST_F(Typing, ReplacesTheSelection)
{
    InputDriver::Tap(field->gameObject());
    Type(u"abcdefgh");
    // The caret stands behind the eighth character, and the shown part of five moves along to keep
    // it in sight. Home brings it back to the start.
    EXPECT_EQ(Shown(), "defgh");
    Press(KeyCode::Home);
    EXPECT_EQ(Shown(), "abcde");
    // 14 units are two characters, so the drag from gap 1 ends at gap 3 and selects "bc", which
    // the typed X then replaces.
    InputDriver::Drag(Gap(1), {14, 0}, 1);
    EXPECT_EQ(field->selectionAnchor(), 1);
    EXPECT_EQ(field->caretPosition(), 3);
    Type(u"X");
    EXPECT_EQ(field->text(), "aXdefgh");
    InputDriver::Key(KeyCode::LeftShift, true);
    // The caret stands behind the X. Two steps with shift select "de", and a single Backspace
    // removes both.
    Press(KeyCode::Right, 2);
    InputDriver::Key(KeyCode::LeftShift, false);
    Press(KeyCode::Backspace);
    EXPECT_EQ(field->text(), "aXfgh");
    Press(KeyCode::Right);
    // Five characters are left and fit the box, so gap 4 lies between g and h, and Delete takes
    // the h.
    InputDriver::Tap(Gap(4));
    Press(KeyCode::Delete);
    EXPECT_EQ(field->text(), "aXfg");

    InputDriver::Type(u"yz");
    // Typed text and keys must be worked off in the order they came: two characters in, two out,
    // then the h. Handling text and keys apart from each other would give another result.
    for (const bool pressed : {true, false, true, false}) InputDriver::Key(KeyCode::Backspace, pressed);
    Type(u"h");  // all in one slow frame
    EXPECT_EQ(field->text(), "aXfgh");
    Press(KeyCode::Backspace);

    // Left has to step over both halves of the surrogate pair and Delete has to remove both, or
    // half a character would stay behind.
    Type(u"\U0001F600");  // of two units
    Press(KeyCode::Left);
    Press(KeyCode::Delete);
    EXPECT_EQ(field->text(), "aXfg");
    field->characterLimit = 5;
    field->Paste(u"\U0001F600z");
    // The limit also holds for text set by code, which is cut to the first five.
    field->SetText("123456");
    EXPECT_EQ(field->text(), "12345");
}

TEST_F(Typing, ShowsTheCaretAndItsLine)
{
    field->lineType = LineType::MultiLineNewline;
    EXPECT_FALSE(GameObject::Find("Caret"));
    InputDriver::Tap(field->gameObject());
    // The carriage return with its line feed counts as one line break, as the whole text further
    // down shows.
    Type(u"ab\r\ncd\nef");
    // Return adds a line and Backspace removes it again within the frame, provided that their
    // order is kept.
    for (const KeyCode key : {KeyCode::Return, KeyCode::Backspace}) InputDriver::Key(key, true), InputDriver::Key(key, false);
    Step();  // both in one slow frame
    // The box is too low for three lines, so it shows the ones around the caret, which stands at
    // the end.
    EXPECT_EQ(Shown(), "cd\nef");
    const Ref<Graphic> caret = GameObject::Find("Caret")->GetComponent<Graphic>();
    // While the caret is blinked off it has no mesh, and the box is then empty.
    const auto box = [&] { return caret->mesh() ? caret->mesh()->bounds : Bounds(); };
    // The text box begins at -17.5, which is drawn from -18. The caret stands behind two
    // characters of 7 units.
    EXPECT_EQ(box().min().x, -18 + 14);  // the line begins on a whole pixel
    EXPECT_EQ(box().size().x, 1);
    // From the end of the third line the caret goes up two lines and keeps its column, which leads
    // to index 2 behind "ab".
    Press(KeyCode::Up, 2);
    EXPECT_EQ(field->caretPosition(), 2);
    EXPECT_EQ(Shown(), "ab\ncd\nef");
    Steps(30);
    EXPECT_FALSE(caret->mesh());  // it blinks
    // From 1 to 4 are the b, the line break and the c. The object of the caret also draws the
    // selection, as one rectangle of four corners for each line.
    field->SelectText(1, 4);
    Step();
    EXPECT_EQ(caret->mesh()->vertexCount(), 8);  // two lines
    field->SetText(std::string(50, ' '));
    // 50 blanks are 350 units wide in a box of 35, so the caret is held at the right edge.
    field->SetCaretPosition(50);
    Step();
    EXPECT_EQ(box().min().x, field->textComponent->rectTransform().rect().xMax()) << "blanks don't take it out of the box";
    field->Deactivate();
    Step();
    EXPECT_FALSE(GameObject::Find("Caret"));
}
