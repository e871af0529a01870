/*
 * Turns SDL's events into calls on `InputDriver`, and starts or stops SDL's text input as the
 * game's own keyboard comes and goes. SDL counts places from the window's upper left; `ToScreen`
 * makes them places on the game's screen, counted from the bottom, with the picture's place in the
 * window taken off. The left mouse button and the fingers share the touch calls and differ by
 * finger number. The last mouse place, the button's state and the table of fingers outlive an
 * event, as moves are handed on as differences and a finger must keep its number until it is
 * lifted.
 */
#include "host/device/window_input.h"

#include "host/device/device_input.h"
#include "host/device/picture_place.h"
#include "host/device/screen_info.h"
#include "host/device/screen_keyboard.h"
#include "host/object/utf16.h"
#include "host/ui/debug_gui.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <span>

namespace host
{

namespace
{

// Scripts that simulate fingers use lower numbers.
constexpr int MouseFinger = 10, FirstFinger = 11;
constexpr int64_t Lifted = -1;

// By their place on the keyboard.
// clang-format off
constexpr KeyCode Middle[] = {
    KeyCode::CapsLock, KeyCode::F1, KeyCode::F2, KeyCode::F3, KeyCode::F4, KeyCode::F5, KeyCode::F6,
    KeyCode::F7, KeyCode::F8, KeyCode::F9, KeyCode::F10, KeyCode::F11, KeyCode::F12,
    KeyCode::Print, KeyCode::ScrollLock, KeyCode::Pause,
    KeyCode::Insert, KeyCode::Home, KeyCode::PageUp, KeyCode::Delete, KeyCode::End, KeyCode::PageDown,
    KeyCode::Right, KeyCode::Left, KeyCode::Down, KeyCode::Up,
    KeyCode::NumLock, KeyCode::KeypadDivide, KeyCode::KeypadMultiply, KeyCode::KeypadMinus, KeyCode::KeypadPlus, KeyCode::KeypadEnter,
    KeyCode::Keypad1, KeyCode::Keypad2, KeyCode::Keypad3, KeyCode::Keypad4, KeyCode::Keypad5,
    KeyCode::Keypad6, KeyCode::Keypad7, KeyCode::Keypad8, KeyCode::Keypad9, KeyCode::Keypad0, KeyCode::KeypadPeriod,
};
// clang-format on
static_assert(SDL_SCANCODE_CAPSLOCK + std::size(Middle) - 1 == SDL_SCANCODE_KP_PERIOD);
// In the order of SDL's scancodes from `SDL_SCANCODE_LCTRL` on, since `KeyOf` takes the distance
// from it as the index: left Shift lies one further and finds the second entry.
constexpr KeyCode Modifiers[] = {KeyCode::LeftControl,  KeyCode::LeftShift,  KeyCode::LeftAlt,  KeyCode::LeftWindows,
                                 KeyCode::RightControl, KeyCode::RightShift, KeyCode::RightAlt, KeyCode::RightWindows};

// Asks for the character first and for the key's place only when that fails, so a letter follows
// the player's layout. `None` means that the game hears nothing of the key.
KeyCode KeyOf(const SDL_Keysym& key)
{
    constexpr int LastPlain = 127;
    // The cast relies on `KeyCode` having the ASCII numbers. Keys without a character, such as F1,
    // have far larger values in SDL and go on to the tables.
    if (key.sym > 0 && key.sym <= LastPlain) return static_cast<KeyCode>(key.sym);
    const auto within = [&](std::span<const KeyCode> keys, int first) {
        const int place = key.scancode - first;
        return place >= 0 && place < static_cast<int>(keys.size()) ? keys[static_cast<size_t>(place)] : KeyCode::None;
    };
    // Stands before the tables, which go by place alone and would report such a key as whatever
    // lies there.
    if (key.sym == SDLK_MODE) return KeyCode::AltGr;
    if (const KeyCode found = within(Modifiers, SDL_SCANCODE_LCTRL); found != KeyCode::None) return found;
    if (const KeyCode found = within(Middle, SDL_SCANCODE_CAPSLOCK); found != KeyCode::None) return found;
    // A letter of another alphabet counts as the Latin one on its key.
    const bool isLetter = key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z;
    // A Cyrillic letter on the key of `SDL_SCANCODE_C` is beyond 127, lies two after A and so
    // becomes 'a' + 2, 'c'.
    return isLetter ? static_cast<KeyCode>('a' + key.scancode - SDL_SCANCODE_A) : KeyCode::None;
}

}

void WindowInput::Handle(const SDL_Event& event)
{
    switch (event.type) {
        case SDL_KEYDOWN:
        case SDL_KEYUP: HandleKey(event); break;
        case SDL_TEXTINPUT: InputDriver::Type(ToUtf16(event.text.text)); break;
        case SDL_MOUSEMOTION: MoveMouse(event.motion.x, event.motion.y); break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            // The move comes first because `PressMouse` has no place of its own: the finger goes
            // down at `mouse`, which this call sets.
            MoveMouse(event.button.x, event.button.y);
            PressMouse(event.button.button, event.type == SDL_MOUSEBUTTONDOWN);
            break;
        case SDL_MOUSEWHEEL: InputDriver::Scroll(event.wheel.preciseY); break;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: HandleTouch(event); break;
        default: break;
    }
}

static Vector2 SizeOfScreen()
{
    return {static_cast<float>(ScreenInfo::width), static_cast<float>(ScreenInfo::height)};
}

// In SDL's window units, the same that mouse events use; on a dense display they can differ from
// pixels.
Vector2 WindowInput::SizeOfWindow() const
{
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    return {static_cast<float>(width), static_cast<float>(height)};
}

// If the screen is 1920 x 1080 and its picture fills a window of 960 x 540, the scale is 2, and
// (0.5, 0.25) becomes (960, 0.75 * 540 * 2 = 810). Nothing is clamped: a point beside the picture
// gives a place outside the screen.
Vector2 WindowInput::ToScreen(float x, float y) const
{
    const Vector2 size = SizeOfWindow();
    const Rect picture = PictureOnWindow(SizeOfScreen(), size);
    const float scale = static_cast<float>(ScreenInfo::width) / picture.width;
    return {(x * size.x - picture.x) * scale, ((1 - y) * size.y - picture.y) * scale};
}

// ---- keys

void WindowInput::HandleKey(const SDL_Event& event) const
{
    const KeyCode key = KeyOf(event.key.keysym);
    if (key == KeyCode::None) return;
    // Outside a text the repeats are dropped, as the game already holds the key down.
    if (event.key.repeat) {
        if (!SDL_IsTextInputActive()) return;
        InputDriver::Key(key, false);  // in a text, a held key counts again and again
    }
    InputDriver::Key(key, event.type == SDL_KEYDOWN);
}

// Compares with SDL's own state and acts only on a change. The field's place is therefore handed
// over once, when typing starts.
void WindowInput::FollowKeyboard() const
{
    const bool isWanted = ScreenKeyboard::isVisible || DebugGui::isEdited();
    if (isWanted == static_cast<bool>(SDL_IsTextInputActive())) return;
    if (!isWanted) return SDL_StopTextInput();
    const Vector2 size = SizeOfWindow();
    const Rect& field = ScreenKeyboard::last.field;
    const Rect picture = PictureOnWindow(SizeOfScreen(), size);
    const float scale = picture.width / static_cast<float>(ScreenInfo::width);
    // Counted from the window's bottom, as the field is, while SDL wants the distance from the
    // top. With a scale of 0.5, no border and a height of 540, a field at 100 with a height of 60
    // gives 80, so the rectangle starts at 460.
    const float top = picture.y + (field.y + field.height) * scale;
    const SDL_Rect place{static_cast<int>(picture.x + field.x * scale), static_cast<int>(size.y - top),
                         static_cast<int>(field.width * scale), static_cast<int>(field.height * scale)};
    SDL_SetTextInputRect(&place);  // an input method shows its choices beside it
    SDL_StartTextInput();
}

// ---- mouse

void WindowInput::MoveMouse(int x, int y)
{
    const Vector2 size = SizeOfWindow();
    const Vector2 place = ToScreen(static_cast<float>(x) / size.x, static_cast<float>(y) / size.y);
    // A pressed mouse is a finger, and fingers report how far they went. `mouse` must keep the
    // former place until this is worked out.
    if (isMouseDown)
        InputDriver::TouchMove(MouseFinger, place - mouse);
    else
        InputDriver::MouseMove(place);
    mouse = place;
}

void WindowInput::PressMouse(int button, bool pressed)
{
    constexpr int Right = 1, Middle = 2;  // as the game counts them
    if (button == SDL_BUTTON_RIGHT) InputDriver::Mouse(Right, pressed);
    if (button == SDL_BUTTON_MIDDLE) InputDriver::Mouse(Middle, pressed);
    if (button != SDL_BUTTON_LEFT) return;
    isMouseDown = pressed;
    if (pressed)
        InputDriver::TouchDown(MouseFinger, mouse);
    else
        InputDriver::TouchUp(MouseFinger);
}

// ---- fingers

void WindowInput::HandleTouch(const SDL_Event& event)
{
    const SDL_TouchFingerEvent& touch = event.tfinger;
    auto place = std::ranges::find(touches, touch.fingerId);
    if (event.type == SDL_FINGERDOWN && place == touches.end()) {
        // A new finger takes the first free place. If fingers 11 and 12 are down and 11 is lifted,
        // the next one is 11 again while 12 keeps its number; the table never shrinks, as that
        // would renumber the others.
        place = std::ranges::find(touches, Lifted);
        if (place == touches.end()) place = touches.insert(place, Lifted);
        *place = touch.fingerId;
        return InputDriver::TouchDown(FirstFinger + static_cast<int>(place - touches.begin()), ToScreen(touch.x, touch.y));
    }
    // Moves and lifts of a finger that never came down here are ignored.
    if (place == touches.end()) return;
    const int finger = FirstFinger + static_cast<int>(place - touches.begin());
    // Both ends are converted, so the picture's offset cancels out and only the scale and the
    // turned y axis remain.
    if (event.type == SDL_FINGERMOTION)
        InputDriver::TouchMove(finger, ToScreen(touch.x, touch.y) - ToScreen(touch.x - touch.dx, touch.y - touch.dy));
    if (event.type != SDL_FINGERUP) return;
    InputDriver::TouchUp(finger);
    *place = Lifted;
}

}
