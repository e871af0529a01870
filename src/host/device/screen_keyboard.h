#pragma once

#include "host/maths/values.h"

#include <string>

namespace host
{

enum class KeyboardType : int {
    Default,
    ASCIICapable,
    NumbersAndPunctuation,
    URL,
    NumberPad,
    PhonePad,
    NamePhonePad,
    EmailAddress,
};

/// What a text field wants of the keyboard.
struct KeyboardRequest {
    std::string text;
    KeyboardType type = KeyboardType::Default;
    bool autocorrection = true, multiline = false, secure = false, alert = false;
    std::string placeholder;
    Rect field;  // its place on the screen, in pixels
};

/// The keyboard on the screen. It opens, but covers nothing: what is typed comes as from any other.
class ScreenKeyboard
{
public:
    static void Open(KeyboardRequest request) { last = std::move(request), isVisible = true; }
    static void Close() { isVisible = false; }

    inline static KeyboardRequest last;  // recorded
    inline static bool isVisible = false;
    inline static Rect area;  // what it covers of the screen, in pixels
};

}
