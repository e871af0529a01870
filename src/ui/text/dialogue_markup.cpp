/*
 * Turns marked-up dialogue into steps for a typewriter effect and into runs that tell ruby text
 * from plain text. StepBuilder splits a part by ruby, colour, picture, italic and size, in that
 * order, and wraps each letter in its own tags, so that the text can be cut after any step.
 * TypedText joins such steps again and hides those still to come. CollectRuns and FindRubyMark
 * work on the text itself and share one numbering of the ruby marks.
 */
#include "ui/text/dialogue_markup.h"

#include "ui/text/text_pattern.h"

#include <utility>

namespace Draxen
{

namespace
{

using View = std::u16string_view;
using Match = TextPattern::Match;

constexpr size_t Nowhere = View::npos;
constexpr View Transparent = u"<color=#00000000>", ColorTail = u"</color>";

// Callers rely on the order of the groups: colour and size give their value first and the enclosed
// text second, a picture its name first. An optional star before a closing mark stays outside the
// group, so ruby content ab:xy* is read as ab:xy.
struct Patterns {
    TextPattern ruby{uR"((?s)\[ruby\@(.*?)\*?\])"};
    TextPattern stop{StopMark};
    TextPattern color{uR"((?s)<color=#([a-zA-Z0-9]*)>(.*?)</color>)"};
    TextPattern colorHead{uR"(<color=#([a-zA-Z0-9]*)>)"};
    TextPattern sprite{uR"((*UCP)<#([_/\w]+)\^?([\d]*)\^?([\d*\.?\d+]*)>)"};
    TextPattern italic{uR"((?s)<i>(.*?)\*?</i>)"};
    TextPattern size{uR"((?s)<size=([0-9]*)>(.*?)\*?</size>)"};
};

const Patterns& patterns()
{
    // Compiled on the first call and shared from then on.
    static const Patterns compiled;
    return compiled;
}

template <class... Parts>
std::u16string Joined(const Parts&... parts)
{
    std::u16string text;
    ((text += parts), ...);
    return text;
}

std::u16string Replaced(const TextPattern& pattern, View text, View by)
{
    std::u16string result;
    pattern.Split(text, [&](View between) { result += between; }, [&](const Match&) { result += by; });
    return result;
}

std::u16string Colored(View color, View text)
{
    return Joined(u"<color=#", color, u">", text, ColorTail);
}

std::u16string PictureTag(View name)
{
    return Joined(u"<#", name, u">");
}

/// A pair of surrogates is one letter: a tag between its halves would break it.
template <class F>
void ForEachLetter(View text, F&& visit)
{
    for (size_t at = 0, length; at < text.size(); at += length) {
        // The mask keeps the bits that mark a half: D83D gives D800 and DE00 gives DC00, so these
        // two form a pair. A half without its partner is visited alone.
        const bool isPair = at + 1 < text.size() && (text[at] & 0xFC00) == 0xD800 && (text[at + 1] & 0xFC00) == 0xDC00;
        length = isPair ? 2 : 1;
        visit(text.substr(at, length));
    }
}

/// Takes a line apart layer by layer. Tags that are nested in another order are typed as text.
class StepBuilder
{
public:
    StepBuilder(bool isFirstLine, std::vector<TypingStep>& steps) : isFirstLine(isFirstLine), steps(steps) {}

    void Build(View text)
    {
        patterns().ruby.Split(text, [&](View plain) { AddColored(plain); }, [&](const Match& mark) { AddRuby(mark.groups[0]); });
        // Ruby units left at the end join the last step, which may come from an earlier call. With
        // no step at all they are dropped.
        if (!steps.empty()) steps.back().appended += carried;
    }

private:
    struct Style {
        View color, size;
        bool isItalic = false;
    };

    void AddRuby(View content)
    {
        const size_t colon = content.find(u':');
        if (colon == Nowhere) return;
        // Takes the carried units before the base is typed; otherwise its first step would take
        // them and lose them when it is cleared.
        std::u16string unit = Joined(std::exchange(carried, {}), u"[ruby@", content, u"]");
        const size_t first = steps.size();
        AddColored(content.substr(0, colon));
        // The base only sets how long typing takes. For content ab:xy there are two steps, the
        // first empty and the second with the whole unit, so the ruby never appears in part.
        // Without a base the unit is carried on.
        for (size_t i = first; i < steps.size(); ++i) steps[i].appended.clear();
        (steps.size() > first ? steps.back().appended : carried) = std::move(unit);
    }
    void AddColored(View text)
    {
        patterns().color.Split(
            text, [&](View plain) { AddSprites(plain, {}); },
            [&](const Match& tag) { AddSprites(tag.groups[1], {tag.groups[0], {}}); });
    }
    void AddSprites(View text, Style style)
    {
        patterns().sprite.Split(
            text, [&](View plain) { AddItalic(plain, style); }, [&](const Match& tag) { AddStep(PictureTag(tag.groups[0])); });
    }
    void AddItalic(View text, Style style)
    {
        patterns().italic.Split(
            text, [&](View plain) { AddSized(plain, style); },
            [&](const Match& tag) { AddSized(tag.groups[0], {style.color, {}, true}); });
    }
    void AddSized(View text, Style style)
    {
        patterns().size.Split(
            text, [&](View plain) { AddLetters(plain, style); },
            [&](const Match& tag) { AddLetters(tag.groups[1], {style.color, tag.groups[0], style.isItalic}); });
    }
    void AddLetters(View text, Style style)
    {
        ForEachLetter(text, [&](View letter) {
            // The first of the two steps is empty, so a pair appears whole on the second.
            if (letter.size() == 2) AddStep({});  // each unit takes its time
            std::u16string tagged(letter);
            // Italics go innermost, then size, then colour. TypingStep texts are complete in
            // themselves, with every tag closed.
            if (style.isItalic) tagged = Joined(u"<i>", tagged, u"</i>");
            if (!style.size.empty()) tagged = Joined(u"<size=", style.size, u">", tagged, u"</size>");
            AddStep(style.color.empty() ? tagged : Colored(style.color, tagged));
        });
    }
    void AddStep(View appended) { steps.push_back({Joined(std::exchange(carried, {}), appended), isFirstLine}); }

    const bool isFirstLine;
    std::vector<TypingStep>& steps;
    std::u16string carried;  // ruby units without a base, which appear with the next step
};

}

std::vector<RubyInfo> CollectRuns(View text)
{
    std::vector<RubyInfo> runs;
    int mark = 0;
    const auto add = [&](bool isRuby, View str, View annotation) {
        const int start = runs.empty() ? 0 : runs.back().end();
        // Annotations are placed right after their base: for ab followed by a ruby of cd:xy, the
        // ruby run starts at 2 and its annotation at 4.
        const int annotationStart = isRuby ? start + static_cast<int>(str.size()) : 0;
        runs.push_back({isRuby, std::u16string(str), std::u16string(annotation), start, annotationStart, mark});
    };
    const auto addUnit = [&](const Match& match) {
        const View content = match.groups[0];
        if (const size_t colon = content.find(u':'); colon != Nowhere)
            add(true, content.substr(0, colon), content.substr(colon + 1));
        // A mark without a colon makes no run but is still counted, as FindRubyMark counts it too.
        ++mark;
    };
    // Stop marks are taken out first, so they don't shift the starts.
    patterns().ruby.Split(Replaced(patterns().stop, text, {}), [&](View plain) { add(false, plain, {}); }, addUnit);
    return runs;
}

size_t FindRubyMark(View text, int mark)
{
    auto match = patterns().ruby.Find(text);
    // Marks count from 0, and each search goes on from the end of the last match. With too few
    // marks the result is Nowhere.
    for (; match && mark > 0; --mark) match = patterns().ruby.Find(text, match->end);
    return match ? match->start : Nowhere;
}

std::u16string WithoutPictureSizes(View line)
{
    std::u16string result;
    patterns().sprite.Split(
        line, [&](View between) { result += between; }, [&](const Match& tag) { result += PictureTag(tag.groups[0]); });
    return result;
}

void AddTypingSteps(View part, bool isFirstLine, std::vector<TypingStep>& steps)
{
    StepBuilder(isFirstLine, steps).Build(part);
}

std::u16string TypedText(std::span<const TypingStep> steps, size_t typed)
{
    std::u16string visible, rest;
    // A `typed` beyond the last step simply makes everything visible.
    for (size_t i = 0; i < steps.size(); ++i) (i < typed ? visible : rest) += steps[i].appended;
    if (visible.empty()) return visible;
    // The remaining text stays in the result, transparent, so that it keeps its room in the
    // layout. Its own colours would show through and are replaced; pictures become a space. With
    // steps a and b and one typed, a is visible and b is hidden behind it.
    rest = Replaced(patterns().colorHead, Replaced(patterns().sprite, rest, u" "), Transparent);
    return Joined(visible, Transparent, rest, ColorTail);
}

}
