/*
 * Draws immediate-mode debug windows from OnGui and works them with simulated input, both by the
 * real pointer and by PressDebug, which presses an element by its text. The elements take the
 * current value and return the new one, so the components keep the state between frames and the
 * tests read it there. One test follows a single scaled window through typing, dragging and
 * scrolling, the other checks which of several overlapping windows gets the pointer.
 */
#include "host/ui/debug_gui.h"
#include "host/ui/controls/button.h"
#include "support/ui_test.h"

using namespace host;

namespace
{

/// A window as the developer tools have them.
struct Inspector : Component {
    Rect place{100, 50, 300, 200};
    std::string search = "ab", events;
    Vector2 scroll;
    int rows = 10;
    bool isSorted = false;
    int refreshed = 0;
    float speed = 0;

    void OnGui() override
    {
        // Events are written down before the window is drawn, so this sees keys whether or not the
        // text field uses them.
        const GuiEvent& event = DebugGui::event();
        if (event.type == GuiEvent::KeyDown)
            events += std::to_string(static_cast<int>(event.keyCode)) + (event.control ? "^ " : " ");
        // Twice the size: place and the areas inside count units of two screen pixels. The scale
        // is set back so that what is drawn afterwards keeps its own.
        DebugGui::SetScale(2);
        place = DebugGui::Window(7, place, Call(this, &Inspector::Content), "Inspector");
        DebugGui::SetScale(1);
    }
    void Content(int)
    {
        search = DebugGui::TextField(search);
        DebugGui::BeginRow();
        if (DebugGui::Button("Refresh")) ++refreshed;
        isSorted = DebugGui::Toggle(isSorted, "Sort", 80);
        DebugGui::EndRow();
        speed = DebugGui::Slider({0, 100, 200, 20}, speed, 0, 4);
        scroll = DebugGui::BeginScroll(scroll, 60);
        for (int i = 0; i < rows; ++i) DebugGui::Label("row " + std::to_string(i));
        scroll = DebugGui::EndScroll(scroll);
        // The strip on top by which the window is dragged. It is far wider than any window here,
        // so its height of 20 is what matters.
        DebugGui::DragWindow({0, 0, 10000, 20});
    }
};

// Turns the place of a shown element into one for the input driver: the GUI counts y downwards
// from the top, the pointer upwards from the bottom. A text that isn't shown gives {0, 0}.
Vector2 CentreOf(std::string_view text)
{
    for (const DebugGui::Element& element : DebugGui::shown()) {
        if (element.text == text) return {element.area.center().x, 1080 - element.area.center().y};
    }
    return {};
}

}

TEST_F(UiTest, DebugWindowsArePressedTypedIntoAndMoved)
{
    const Ref<Inspector> inspector = Add("inspector")->AddComponent<Inspector>();
    Step();
    EXPECT_TRUE(DebugGui::Shows("row 9"));
    InputDriver::PressDebug("Refresh");
    InputDriver::Tap(CentreOf("Refresh"));
    EXPECT_EQ(inspector->refreshed, 2);
    InputDriver::PressDebug("Sort");
    EXPECT_TRUE(inspector->isSorted);

    InputDriver::Tap(CentreOf("ab"));
    InputDriver::Type(u"cd");
    Step();
    InputDriver::Key(KeyCode::Backspace, true);
    Step();
    InputDriver::Key(KeyCode::LeftControl, true);
    InputDriver::Key(KeyCode::Z, true);
    Step();
    EXPECT_EQ(inspector->search, "abc");
    // The codes are c, d, Backspace, left control and z. The last two carry the mark of the
    // control key, and a z pressed with it must not end up in the text.
    EXPECT_EQ(inspector->events, "99 100 8 306^ 122^ ");

    // The window's top is at 50 * 2 = 100 pixels, so 110 is within its title. At scale 2 the drag
    // of {40, -20} pixels is 20 units to the right and, with y turned round, 10 down.
    InputDriver::Drag({300, 1080 - 110}, {40, -20}, 2);  // by its title
    EXPECT_EQ(inspector->place, Rect(120, 60, 300, 200));
    // The slider starts at the window's left edge and 100 below its top. 150 of its 200 units are
    // three quarters of the range up to 4, which is 3.
    InputDriver::Tap(Vector2{2 * (120 + 150), 1080 - 2 * (60 + 110)});
    EXPECT_EQ(inspector->speed, 3);
    InputDriver::MouseMove(CentreOf("row 1"));
    InputDriver::Scroll(-1);
    Step();
    EXPECT_EQ(inspector->scroll.y, 20);
    inspector->rows = 2;
    Step();
    EXPECT_EQ(inspector->scroll.y, 0) << "two rows were out of sight in a list that has room for them";
    inspector->rows = 10;
    inspector->place.height = 30;
    Step();
    InputDriver::Tap(CentreOf("Refresh"));
    EXPECT_EQ(inspector->refreshed, 3) << "a window is as high as its elements need";
    EXPECT_EQ(inspector->place.height, 30) << "it is low again once they need less";
    inspector->SetEnabled(false);
    Step();
    EXPECT_FALSE(DebugGui::Shows("Refresh"));
}

namespace
{

/// Two windows, one over the other, with what lies below them.
struct Overlapping : Component {
    std::string pressed;
    int presses = 0;  // that the lower window is told of

    void OnGui() override
    {
        if (DebugGui::Button({0, 0, 200, 200}, "ground")) pressed += "ground ";
        DebugGui::Window(0, {0, 0, 100, 100}, [this](int) {
            // Counts the presses this window is told of, whether or not they hit its button.
            presses += DebugGui::event().type == GuiEvent::PointerDown;
            if (DebugGui::Button({0, 0, 100, 100}, "lower")) pressed += "lower ";
        });
        DebugGui::Window(1, {0, 0, 50, 50}, [this](int) {
            if (DebugGui::Button({0, 0, 50, 50}, "upper")) pressed += "upper ";
            // Thrown after the button was drawn. Neither the other windows nor those of the next
            // component may suffer from it.
            throw std::runtime_error("too early");
        });
    }
};

}

TEST_F(UiTest, TheUppermostDebugWindowGetsThePointer)
{
    const Ref<Overlapping> windows = Add("windows")->AddComponent<Overlapping>();
    const Ref<Inspector> after = Add("inspector")->AddComponent<Inspector>();
    int clicks = 0;
    Add("panel", {1920, 1080})->gameObject().AddComponent<Button>()->onClick.Add([&] { ++clicks; });
    Step();
    // On the diagonal 25 lies in all three squares, 75 outside the upper window and 150 outside
    // both. The ground button belongs to no window, so the last tap also reaches the panel of the
    // canvas and makes the one click.
    for (const float place : {25, 75, 150}) InputDriver::Tap(Vector2{place, 1080 - place});
    EXPECT_EQ(clicks, 1) << "what lies beneath a window hears nothing";
    EXPECT_EQ(windows->pressed, "upper lower ground ");
    EXPECT_EQ(windows->presses, 1);
    EXPECT_TRUE(InputDriver::PressDebug("lower"));
    // PressDebug presses the covered button by its text and sends no pointer event, so the count
    // stays.
    EXPECT_EQ(windows->presses, 1);
    EXPECT_FALSE(InputDriver::PressDebug("missing"));
    EXPECT_TRUE(InputDriver::PressDebug("Refresh"));  // where it would be without the failing one
    InputDriver::Tap(CentreOf("Refresh"));
    EXPECT_EQ(after->refreshed, 2);
    windows->SetEnabled(false), after->SetEnabled(false);
    Step();  // or they would lie over the next test's interface
}
