/*
 * Spreads a message over a fixed set of text lines and raises their alpha one after the other.
 * SetFadeInText writes the lines transparent, works out the time for each and enables the
 * component. From then on UpdateText derives the alphas from the time since the start alone, so a
 * dropped frame loses nothing, and disables the component when the message is complete.
 */
#include "ui/widgets/labels/screen_center_text.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "host/object/utf16.h"
#include "host/scene/time.h"
#include "host/ui/text/text.h"

namespace Draxen::GUIs
{

void ScreenCenterText::SetFadeInText(std::string_view text, float stepPerCharacter, float stepPerLine)
{
    const std::vector<std::string> lines = Split(text, '\n');
    if (text.empty() || lines.size() > textLines.size()) return;
    // One empty reference refuses the message, even if it stands behind the lines that the message
    // needs.
    if (std::ranges::any_of(textLines, [](const Ref<Text>& line) { return !line; })) return;
    CalcDuration(lines, stepPerCharacter, stepPerLine, textTimeArray);
    for (int i = 0; const std::string& line : lines) SetText(i++, line);
    fadeTimePerLine = stepPerLine;
    startTime = Time::time;
    SetEnabled(true);
}

float ScreenCenterText::CalcDuration(const std::vector<std::string>& lines, float stepPerCharacter, float stepPerLine,
                                     std::vector<float>& textTimeArray)
{
    textTimeArray.clear();
    float total = 0;
    for (const std::string& line : lines) {
        // Ten characters at 0.1 with 0.5 for the line take 1.5 seconds. The length is in UTF-16
        // units, so a character outside the basic plane counts twice.
        const float seconds = line.empty() ? 0 : static_cast<float>(ToUtf16(line).size()) * stepPerCharacter + stepPerLine;
        // The minimum gives an empty line a short turn of its own.
        total += textTimeArray.emplace_back(std::max(seconds, 0.1f));
    }
    return total;
}

void ScreenCenterText::SetText(int index, std::string_view text)
{
    // An index outside the range becomes an empty reference and is ignored.
    const Ref<Text> line = index >= 0 && index < std::ssize(textLines) ? textLines[static_cast<size_t>(index)] : nullptr;
    if (!line) return;
    line->SetText(text);
    SetTextColor(*line, 0);
}

void ScreenCenterText::SetTextColor(Text& line, float alpha)
{
    Color color = line.color();
    color.a = alpha;
    line.SetColor(color);
}

void ScreenCenterText::UpdateText(double now)
{
    float time = now - startTime;
    // `time` is what remains for the current line; once it is negative, the turn of the lines
    // behind hasn't come and they stay as they are.
    for (size_t i = 0; time >= 0 && i < std::min(textTimeArray.size(), textLines.size()); ++i) {
        // With turns of 1.5 and 2 seconds and a fade of 0.5, at 1.75 the first line is opaque and
        // the second, 0.25 into its turn, has alpha 0.5. The test for 0 avoids a division by zero.
        const bool isOpaque = time > textTimeArray[i] || fadeTimePerLine == 0;
        if (textLines[i]) SetTextColor(*textLines[i], isOpaque ? 1 : Mathx::Clamp01(time / fadeTimePerLine));
        time -= textTimeArray[i];
    }
    // Time is left over only when each turn has passed, so the lines are opaque by now. Before the
    // first message there are no turns, and the component turns itself off here.
    if (time > 0) SetEnabled(false);
}

void ScreenCenterText::Update()
{
    UpdateText(Time::time);
}

void ScreenCenterText::Describe(TypeBuilder<ScreenCenterText>& t)
{
    t.Name("Draxen.GUIs.ScreenCenterText").Base<Component>();
    t.Saved("textLines", &ScreenCenterText::textLines);
    t.Method("SetFadeInText", &ScreenCenterText::SetFadeInText);
    t.Method("CalcDuration", [](ScreenCenterText&, const std::vector<std::string>& lines, float perCharacter, float perLine,
                                std::vector<float>& times) { return CalcDuration(lines, perCharacter, perLine, times); });
    t.Method("SetText", &ScreenCenterText::SetText);
    t.Method("SetTextColor", [](ScreenCenterText&, Text& line, float alpha) { SetTextColor(line, alpha); });
    t.Method("UpdateText", &ScreenCenterText::UpdateText);
}

static const Registered<ScreenCenterText> registered;

}
