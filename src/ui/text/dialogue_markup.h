#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

// The marks of a dialogue line: `[ruby@base:annotation]` sets a reading aid over its base, and "/stop" makes the typewriter
// pause. All indices count 16-bit units.

namespace Draxen
{

/// A run of the text that is laid out: plain, or a base with its annotation right behind it.
struct RubyInfo {
    bool isRuby = false;
    std::u16string str, rtStr;
    int strIndex = 0, rtStrIndex = 0;
    int mark = 0;  // which of the line's ruby marks it is

    int end() const { return strIndex + static_cast<int>(str.size() + rtStr.size()); }
};

std::vector<RubyInfo> CollectRuns(std::u16string_view text);
size_t FindRubyMark(std::u16string_view text, int mark);  // `npos` when there are fewer

/// One beat of the typewriter.
struct TypingStep {
    std::u16string appended;   // a letter in its tags, or a picture; of a ruby unit nothing, and at last all
    bool isFirstLine = false;  // before the stop mark
};

inline constexpr std::u16string_view StopMark = u"/stop";

/// Labels know pictures only by name: `<#smile^20^1>` becomes `<#smile>`.
std::u16string WithoutPictureSizes(std::u16string_view line);
void AddTypingSteps(std::u16string_view part, bool isFirstLine, std::vector<TypingStep>& steps);
/// What the first `typed` steps show, followed by the rest of the line made transparent, so that no letter moves later.
std::u16string TypedText(std::span<const TypingStep> steps, size_t typed);

}
