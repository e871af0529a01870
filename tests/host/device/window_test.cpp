/*
 * Plays a user by pushing SDL events and checks what the game sees of them. Frame first lets
 * Window::Poll fetch the events from SDL's queue, then steps the frame loop, which makes them
 * visible in DeviceInput and ScreenInfo. SDL counts y downwards from the top and the game upwards
 * from the bottom, so a y of 150 in a window 600 high becomes 450. Mouse events carry pixels,
 * finger events fractions of the window.
 */
#include "host/device/window.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/device/screen_keyboard.h"
#include "host/scene/application.h"
#include "host/scene/frame_loop.h"
#include "support/own_process.h"

#include <SDL2/SDL.h>

// Being weak, both functions have a null address when no leak detector is linked, so they are
// tested before they are called.
extern "C" void __lsan_disable() __attribute__((weak));  // of the leak detector, where there is one
extern "C" void __lsan_enable() __attribute__((weak));

using namespace host;

namespace
{

/// A window that nobody sees, 800 by 600, with a player who is played by events.
class WindowTest : public testing::Test
{
protected:
    WindowTest()
    {
        // SDL reads this when its video starts, so it has to be set before the window is made.
        setenv("SDL_VIDEODRIVER", "offscreen", true);
        if (__lsan_disable) __lsan_disable();  // the video driver never frees what it begins with
        window.emplace("test", 800, 600);
        Frame();
        if (__lsan_enable) __lsan_enable();
    }

    void Frame()
    {
        // The order matters: events fetched after the step would be seen one frame late.
        window->Poll();
        FrameLoop::Step(0.02f);
    }
    static SDL_Event Of(SDL_EventType type)
    {
        // The braces set the whole event to zero, so fields that a test doesn't fill in have a
        // known value.
        SDL_Event event{};
        event.type = type;
        return event;
    }
    static void Button(SDL_EventType type, int x, int y)
    {
        SDL_Event event = Of(type);
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = x, event.button.y = y;
        SDL_PushEvent(&event);
    }
    static void Move(int x, int y)
    {
        SDL_Event event = Of(SDL_MOUSEMOTION);
        event.motion.x = x, event.motion.y = y;
        SDL_PushEvent(&event);
    }
    static void Finger(SDL_EventType type, int64_t id, float x, float y, float dx = 0, float dy = 0)
    {
        SDL_Event event = Of(type);
        event.tfinger.fingerId = id;
        event.tfinger.x = x, event.tfinger.y = y, event.tfinger.dx = dx, event.tfinger.dy = dy;
        SDL_PushEvent(&event);
    }
    static void Key(SDL_EventType type, SDL_Keycode key, SDL_Scancode place, bool repeats = false)
    {
        // The symbol is what the keyboard layout puts on the key, the scancode is its place on the
        // keyboard. Tests can let the two disagree.
        SDL_Event event = Of(type);
        event.key.keysym.sym = key, event.key.keysym.scancode = place;
        event.key.repeat = repeats;
        SDL_PushEvent(&event);
    }
    static void Own(SDL_WindowEventID what)
    {
        SDL_Event event = Of(SDL_WINDOWEVENT);
        event.window.event = what;
        SDL_PushEvent(&event);
    }

    // Empty at first, so that the constructor can choose the video driver before it makes the
    // window.
    std::optional<Window> window;
};

}

TEST_ALONE(WindowTest, TheMouseIsAFingerAndItsWheelScrollsWhereItIs)
{
    Move(200, 150);
    SDL_Event wheel = Of(SDL_MOUSEWHEEL);
    wheel.wheel.preciseY = 2;
    SDL_PushEvent(&wheel);
    Frame();
    EXPECT_EQ(DeviceInput::mousePosition(), Vector2(200, 450));
    EXPECT_EQ(DeviceInput::scrollDelta(), Vector2(0, 2));
    // A mouse that moves without a pressed button touches nothing.
    EXPECT_TRUE(DeviceInput::touches().empty());

    Button(SDL_MOUSEBUTTONDOWN, 200, 150);
    Frame();
    Move(230, 140);
    Frame();
    ASSERT_EQ(DeviceInput::touches().size(), 1u);
    EXPECT_EQ(DeviceInput::touches()[0].position, Vector2(230, 460));
    // From 150 up to 140 in SDL's count is 10 upwards in the game's, hence a positive y.
    EXPECT_EQ(DeviceInput::touches()[0].delta, Vector2(30, 10));
    Button(SDL_MOUSEBUTTONUP, 230, 140);
    Frame();
    // The first frame shows the touch as ended, the second no longer has it.
    Frame();
    EXPECT_TRUE(DeviceInput::touches().empty());
}

TEST_ALONE(WindowTest, FingersKeepApart)
{
    Finger(SDL_FINGERDOWN, 7000, 0.25f, 0.25f);
    Finger(SDL_FINGERDOWN, 7001, 0.5f, 0.5f);
    Frame();
    ASSERT_EQ(DeviceInput::touches().size(), 2u);
    // The game's number for the finger needn't be SDL's 7001, so it is remembered here and
    // compared after the other finger has gone.
    const int second = DeviceInput::touches()[1].fingerId;
    Finger(SDL_FINGERUP, 7000, 0.25f, 0.25f);
    Finger(SDL_FINGERMOTION, 7001, 0.5f, 0.75f, 0, 0.25f);
    Frame();
    Frame();
    ASSERT_EQ(DeviceInput::touches().size(), 1u);
    EXPECT_EQ(DeviceInput::touches()[0].fingerId, second);
    // 0.5 * 800 = 400 across, and (1 - 0.75) * 600 = 150 from the bottom.
    EXPECT_EQ(DeviceInput::touches()[0].position, Vector2(400, 150));
}

TEST_ALONE(WindowTest, KeysWalkAndTypeOnlyWhereTheGameWantsText)
{
    constexpr SDL_Keycode CyrillicTse = 0x446;  // on the key of W
    // The letter is Cyrillic, yet KeyCode::W is expected below: this key is known by its place, so
    // walking works with another layout.
    Key(SDL_KEYDOWN, CyrillicTse, SDL_SCANCODE_W);
    Key(SDL_KEYDOWN, SDLK_UP, SDL_SCANCODE_UP);
    Key(SDL_KEYDOWN, SDLK_LSHIFT, SDL_SCANCODE_LSHIFT);
    Key(SDL_KEYDOWN, SDLK_BACKSPACE, SDL_SCANCODE_BACKSPACE);
    Frame();
    for (const KeyCode key : {KeyCode::W, KeyCode::Up, KeyCode::LeftShift, KeyCode::Backspace})
        EXPECT_TRUE(DeviceInput::keyDown(key)) << static_cast<int>(key);
    EXPECT_FALSE(SDL_IsTextInputActive());
    // Without a text field, the repeat of a held key is no new press.
    Key(SDL_KEYDOWN, SDLK_BACKSPACE, SDL_SCANCODE_BACKSPACE, true);
    Frame();
    EXPECT_FALSE(DeviceInput::keyDown(KeyCode::Backspace));

    ScreenKeyboard::Open({});
    Frame();
    EXPECT_TRUE(SDL_IsTextInputActive());
    SDL_Event text = Of(SDL_TEXTINPUT);
    // The event has a fixed array for UTF-8 text; the copy is bounded by its size and ends with a
    // zero.
    SDL_strlcpy(text.text.text, "草a", sizeof text.text.text);
    SDL_PushEvent(&text);
    Key(SDL_KEYDOWN, SDLK_BACKSPACE, SDL_SCANCODE_BACKSPACE, true);
    Frame();
    // The typed text is UTF-16, in the order of the events. While text is wanted, a repeated
    // backspace deletes once more and counts as pressed again.
    EXPECT_EQ(DeviceInput::typed(), u"草a\b");
    EXPECT_TRUE(DeviceInput::keyDown(KeyCode::Backspace));
    ScreenKeyboard::Close();
    Frame();
    EXPECT_FALSE(SDL_IsTextInputActive());
}

TEST_ALONE(WindowTest, ScreenAndWindowFollowEachOther)
{
    EXPECT_EQ(Vector2(ScreenInfo::width, ScreenInfo::height), Vector2(800, 600));
    // First the window leads and the screen follows, then a turn of the screen has to change the
    // window.
    SDL_SetWindowSize(window->handle(), 1000, 500);
    Frame();
    EXPECT_EQ(Vector2(ScreenInfo::width, ScreenInfo::height), Vector2(1000, 500));

    ScreenInfo::SetOrientation(ScreenOrientation::Portrait);
    Frame();
    // The turn happens in a step, after that frame's Poll, so the window is given a second frame
    // to follow.
    Frame();
    int width = 0, height = 0;
    SDL_GetWindowSize(window->handle(), &width, &height);
    EXPECT_EQ(Vector2(width, height), Vector2(500, 1000));
    EXPECT_EQ(Vector2(ScreenInfo::width, ScreenInfo::height), Vector2(500, 1000));
}

TEST_ALONE(WindowTest, APictureOfAnotherShapeStandsInTheMiddle)
{
    ScreenInfo::width = 300, ScreenInfo::height = 300;  // on 800 by 600: twice as large, 100 from the left
    Move(250, 150);
    Frame();
    // The picture covers 600 of the 800 pixels, with 100 free on each side: (250 - 100) / 2 = 75
    // across and (600 - 150) / 2 = 225 from the bottom.
    EXPECT_EQ(DeviceInput::mousePosition(), Vector2(75, 225));
    // 0.125 * 800 = 100 is exactly the left edge of the picture, and a y of 1 is its bottom, so
    // the finger is at the origin.
    Finger(SDL_FINGERDOWN, 7, 0.125f, 1);
    Frame();
    EXPECT_EQ(DeviceInput::touches()[0].position, Vector2(0, 0));
}

TEST_ALONE(WindowTest, TellsTheGameOfItsFocusItsPauseAndItsEnd)
{
    std::string heard;
    Application::focusChanged.Add([&](bool focused) { heard += focused ? "focus " : "no focus "; });
    Application::pauseChanged.Add([&](bool paused) { heard += paused ? "pause " : "no pause "; });
    // Both events are fetched by one Poll, and the game must hear of both in their order.
    for (const SDL_WindowEventID what : {SDL_WINDOWEVENT_FOCUS_LOST, SDL_WINDOWEVENT_MINIMIZED}) Own(what);
    Frame();
    EXPECT_TRUE(window->isAsleep());
    for (const SDL_WindowEventID what : {SDL_WINDOWEVENT_RESTORED, SDL_WINDOWEVENT_FOCUS_GAINED}) Own(what);
    Frame();
    EXPECT_EQ(heard, "no focus pause no pause focus ");
    EXPECT_FALSE(window->isAsleep());

    // A sleeping window that is told to quit has to wake up, otherwise the game wouldn't come to
    // the step in which it ends.
    Own(SDL_WINDOWEVENT_MINIMIZED);
    Frame();
    SDL_Event close = Of(SDL_QUIT);
    SDL_PushEvent(&close);
    // Poll is called alone here, to see that the window wakes before the step.
    window->Poll();
    EXPECT_FALSE(window->isAsleep());
    FrameLoop::Step(0.02f);
    EXPECT_TRUE(Application::hasQuit());
}
