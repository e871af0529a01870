#pragma once

namespace host
{

// clang-format off

/// The keys of a keyboard. Scripts see the numbers; those of printable keys are the characters' own.
enum class KeyCode : int {
    None = 0, Backspace = 8, Tab, Clear = 12, Return, Pause = 19, Escape = 27, Space = 32,
    Exclaim, DoubleQuote, Hash, Dollar, Percent, Ampersand, Quote, LeftParen, RightParen, Asterisk, Plus, Comma, Minus, Period, Slash,
    Digit0 = '0', Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    Colon, Semicolon, Less, Equals, Greater, Question, At,
    LeftBracket = '[', Backslash, RightBracket, Caret, Underscore, BackQuote,
    A = 'a', B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    LeftBrace, Pipe, RightBrace, Tilde, Delete,

    Keypad0 = 256, Keypad1, Keypad2, Keypad3, Keypad4, Keypad5, Keypad6, Keypad7, Keypad8, Keypad9,
    KeypadPeriod, KeypadDivide, KeypadMultiply, KeypadMinus, KeypadPlus, KeypadEnter, KeypadEquals,
    Up, Down, Right, Left, Insert, Home, End, PageUp, PageDown,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12, F13, F14, F15,
    NumLock = 300, CapsLock, ScrollLock, RightShift, LeftShift, RightControl, LeftControl, RightAlt, LeftAlt,
    RightCommand, LeftCommand, LeftWindows, RightWindows, AltGr, Help = 315, Print, SysReq, Break, Menu,
};

// clang-format on

/// The key that writes a character, with or without shift; none where there is no such key.
constexpr KeyCode KeyOf(char16_t c)
{
    if (c == u'\n') return KeyCode::Return;
    if (c >= u'A' && c <= u'Z') return static_cast<KeyCode>(c - u'A' + u'a');
    return c <= u'~' ? static_cast<KeyCode>(c) : KeyCode::None;
}

}
