#pragma once

#include "core/names.h"

#include <string_view>

namespace RodADU
{

/// The content-review kit on Android. Reviews block until it answers, and throw `JavaException` before `InitSdk`.
class RodAdu
{
public:
    static constexpr int Passed = 200;
    static inline bool enableReviewWord = true, enableReviewName = true;  // when off, everything passes

    static void InitSdk(std::string_view gameId, std::string_view secretKey);
    static int ReviewNickname(std::string_view name);
    static int ReviewWord(std::string_view word, std::string_view level, std::string_view channel);

    // Only the native library has these.
    static void Clear() {}
    static int getSwitch(std::string_view name) { return -1; }
    static void setSwitch(std::string_view name, bool flag) {}
};

}
