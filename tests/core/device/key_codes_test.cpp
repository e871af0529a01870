/*
 * Checks the way from the engine's key codes to virtual key numbers, one pair at a time.
 */
#include "core/device/key_codes_utils.h"
#include "host/device/key_code.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

TEST(KeyCodesUtils, FindsTheFirstVirtualKey)
{
    struct Case {
        KeyCode key;
        int vk;
    };
    // Keys without a virtual key give 0, such as KeypadEnter or a number outside the enum like
    // 9999. None isn't one of them: it gives 252.
    for (const auto& [key, vk] :
         {Case{KeyCode::Digit9, 57}, Case{KeyCode::Z, 90}, Case{KeyCode::Keypad3, 99}, Case{KeyCode::F15, 126},
          Case{KeyCode::Plus, 107}, Case{KeyCode::Clear, 12}, Case{KeyCode::Help, 227}, Case{KeyCode::None, 252},
          Case{KeyCode::NumLock, 110}, Case{KeyCode::LeftShift, 160}, Case{KeyCode::Up, 38}, Case{KeyCode::KeypadEnter, 0},
          Case{KeyCode(9999), 0}}) {
        EXPECT_EQ(Draxen::Utility::KeyCodesUtils::ConvertKeyCodeToVK(key), vk) << static_cast<int>(key);
    }
    // Scripts use the bare number, so renumbering the enum would break them.
    EXPECT_EQ(static_cast<int>(KeyCode::LeftShift), 304);  // known to the scripts
}

}
