/*
 * Finds the Windows virtual-key code of an engine key by searching a table of runs from top to
 * bottom. A run pairs the first code on either side with a length, so one entry covers all the
 * letters or all the digits. The table is written from virtual key to engine key but read the
 * other way, so its order decides where several virtual keys share an engine key.
 */
#include "core/device/key_codes_utils.h"

#include "host/device/key_code.h"

namespace Draxen::Utility
{

namespace
{

using K = KeyCodesUtils;

/// Keys whose codes follow each other on both sides.
struct KeyRun {
    // The code of the run's first key; the others follow by their offset.
    int vk;
    KeyCode key;
    // The numbers must be consecutive on both sides for this many keys.
    int count = 1;
};

// The first virtual key of an engine key counts.
constexpr KeyRun vkToKeyCodeMap[] = {
    {K::VK_ADD, KeyCode::Plus},
    {K::VK_BACK, KeyCode::Backspace},
    {K::VK_CANCEL, KeyCode::Break},
    {K::VK_CLEAR, KeyCode::Clear},
    {K::VK_DECIMAL, KeyCode::NumLock},
    {K::VK_DIVIDE, KeyCode::KeypadDivide},
    {K::VK_ESCAPE, KeyCode::Escape},
    {K::VK_ICO_HELP, KeyCode::Help},
    {K::VK_KEY_0, KeyCode::Digit0, 10},
    {K::VK_KEY_A, KeyCode::A, 26},
    {K::VK_MULTIPLY, KeyCode::KeypadMultiply},
    {K::VK_NONAME, KeyCode::None},
    {K::VK_NUMPAD0, KeyCode::Keypad0, 10},
    {K::VK_OEM_1, KeyCode::Colon},
    {K::VK_OEM_102, KeyCode::Greater},
    {K::VK_OEM_2, KeyCode::Question},
    {K::VK_OEM_3, KeyCode::BackQuote},
    {K::VK_OEM_4, KeyCode::LeftBracket},
    {K::VK_OEM_5, KeyCode::Backslash},
    {K::VK_OEM_6, KeyCode::RightBracket},
    {K::VK_OEM_7, KeyCode::DoubleQuote},
    {K::VK_OEM_8, KeyCode::Exclaim},
    {K::VK_OEM_ATTN, KeyCode::At},
    {K::VK_OEM_CLEAR, KeyCode::Clear},
    {K::VK_OEM_COMMA, KeyCode::Comma},
    {K::VK_OEM_MINUS, KeyCode::Minus},
    {K::VK_OEM_PERIOD, KeyCode::Period},
    {K::VK_OEM_PLUS, KeyCode::Plus},
    {K::VK_RETURN, KeyCode::Return},
    {K::VK_SPACE, KeyCode::Space},
    {K::VK_SUBTRACT, KeyCode::KeypadMinus},
    {K::VK_TAB, KeyCode::Tab},
    {K::VK__none_, KeyCode::None},
    {K::VK_CAPITAL, KeyCode::CapsLock},
    {K::VK_DELETE, KeyCode::Delete},
    {K::VK_DOWN, KeyCode::Down},
    {K::VK_END, KeyCode::End},
    {K::VK_F1, KeyCode::F1, 15},
    {K::VK_HELP, KeyCode::Help},
    {K::VK_HOME, KeyCode::Home},
    {K::VK_INSERT, KeyCode::Insert},
    {K::VK_LCONTROL, KeyCode::LeftControl},
    {K::VK_LEFT, KeyCode::Left},
    {K::VK_LMENU, KeyCode::LeftAlt},
    {K::VK_LSHIFT, KeyCode::LeftShift},
    {K::VK_LWIN, KeyCode::LeftWindows},
    {K::VK_NEXT, KeyCode::PageDown},
    {K::VK_NUMLOCK, KeyCode::NumLock},
    {K::VK_PAUSE, KeyCode::Pause},
    {K::VK_PRINT, KeyCode::Print},
    {K::VK_PRIOR, KeyCode::PageUp},
    {K::VK_RCONTROL, KeyCode::RightControl},
    {K::VK_RIGHT, KeyCode::Right},
    {K::VK_RMENU, KeyCode::RightAlt},
    {K::VK_RSHIFT, KeyCode::RightShift},
    {K::VK_RWIN, KeyCode::RightWindows},
    {K::VK_SCROLL, KeyCode::ScrollLock},
    {K::VK_SNAPSHOT, KeyCode::SysReq},
    {K::VK_UP, KeyCode::Up},
};

}

int KeyCodesUtils::ConvertKeyCodeToVK(KeyCode key)
{
    for (const KeyRun& run : vkToKeyCodeMap) {
        // `KeyCode::C` is 2 after `KeyCode::A`, so the letter run gives 65 + 2 = 67. A key before
        // the run has a negative offset, and one past its end fails the test against `count`.
        const int offset = static_cast<int>(key) - static_cast<int>(run.key);
        // The first hit ends the search: `KeyCode::Plus` gives `VK_ADD`, 107, and not
        // `VK_OEM_PLUS`, 187. Sorting the table or adding a key above another can therefore change
        // results.
        if (offset >= 0 && offset < run.count) return run.vk + offset;
    }
    return 0;
}

}
