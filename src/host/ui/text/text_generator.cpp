/*
 * Lays out text in two stages. `Layout` parses the markup, looks up glyphs in the font and breaks
 * the text into lines; `PlaceLines` then drops lines without room, aligns the rest and writes four
 * corners per quad. `Generate` runs both and keeps its input, so that a repeated call costs
 * nothing; the preferred sizes need the first stage only and keep their own last answers. Inside,
 * all lengths are pixels: settings in units are multiplied by `scaleFactor` first.
 */
#include "host/ui/text/text_generator.h"

#include "host/object/describe.h"
#include "host/object/lent.h"
#include "host/ui/text/font.h"
#include "host/ui/text/text_markup.h"

#include <algorithm>

namespace host
{

static bool IsBlank(char16_t c)
{
    return c == u' ' || c == u'\t' || c == 0x3000;  // no-break spaces are none
}

/// A line may end before and after these. Those beyond U+FFFF, emoji among them, are seen by their halves.
static bool IsIdeograph(char16_t c)
{
    return (c >= 0x2E80 && c < 0xA000) || (c >= 0xAC00 && c < 0xE000) || (c >= 0xF900 && c < 0xFB00) ||
           (c >= 0xFF00 && c < 0xFFF0);
}

/// Works out the lines of one text.
class TextGenerator::Layout
{
public:
    using Kind = TextMarkup::Kind;
    struct Line {
        int first = 0, end = 0;
        float width = 0;      // without the blanks at which it was broken
        float fullWidth = 0;  // with them
        int size = 0;         // of its largest character
    };

    // Only a view: the characters must outlive the use of this layout.
    std::u16string_view text;
    Font* font = nullptr;
    TextMarkup markup;
    // One for each character; null for line breaks, markup and what the font did not give.
    std::vector<const GlyphInfo*> glyphs;
    std::vector<Line> lines;

    // Replaces the whole state, so one layout can try several sizes in turn. The order matters:
    // markup decides the styles, styles decide the glyphs, and their advances decide the lines.
    void SetText(std::u16string_view wanted, const GenerationSettings& settings, int fontSize, bool wraps)
    {
        text = wanted;
        font = &Font::OrBuiltIn(settings.font);
        const int size = Font::PixelSize(static_cast<float>(fontSize), settings.scaleFactor);
        const TextStyle plain{Color32(settings.color), size, settings.fontStyle};
        if (settings.richText)
            markup.Parse(text, plain, settings.scaleFactor);
        else
            markup.Clear(plain);
        FindGlyphs();
        Break(settings.generationExtents.x * settings.scaleFactor, wraps);
    }

    // Without valid markup the lists are empty, and every character is an ordinary one in style 0.
    Kind KindOf(int i) const { return markup.kinds.empty() ? Kind::Character : markup.kinds[static_cast<size_t>(i)]; }
    const TextStyle& StyleOf(int i) const
    {
        return markup.styles[markup.styleOf.empty() ? 0 : markup.styleOf[static_cast<size_t>(i)]];
    }
    float Height(const GenerationSettings& settings) const
    {
        float height = 0;
        for (size_t i = 0; i < lines.size(); ++i) height += StepOf(i, settings);
        return height;
    }
    /// From the line before it, or from the top.
    float StepOf(size_t i, const GenerationSettings& settings) const
    {
        // The spacing stretches only the steps between lines: three lines of 20 pixels at a
        // spacing of 1.5 are 20 + 30 + 30 = 80 high.
        return static_cast<float>(font->LineHeight(lines[i].size)) * (i ? settings.lineSpacing : 1);
    }
    float Width() const
    {
        float width = 0;
        for (const Line& line : lines) width = std::max(width, line.fullWidth);
        return width;
    }

private:
    void FindGlyphs()
    {
        // Asking for some characters may throw others out of the font's texture, so all are looked up again after each round.
        constexpr int Patience = 3;
        // The lookup stands before the count in the condition, so it also runs after the last
        // round and leaves no pointer from before a request. What is still missing then stays null
        // and takes no room.
        for (int i = 0; !HasAllGlyphs() && i < Patience; ++i) {
            const int count = static_cast<int>(text.size());
            for (int first = 0, end; first < count; first = end) {
                const TextStyle& style = StyleOf(first);
                // Characters that share a style entry are requested in one go. Comparing addresses
                // is enough, as the styles do not move meanwhile.
                for (end = first + 1; end < count && &StyleOf(end) == &style;) ++end;
                font->Request(text.substr(static_cast<size_t>(first), static_cast<size_t>(end - first)), style.size, style.style);
            }
        }
    }
    bool HasAllGlyphs()
    {
        // A miss does not end the loop, because all pointers have to be renewed. A size of 0 or
        // less has no glyph to wait for.
        bool hasAll = true;
        glyphs.resize(text.size());
        for (size_t i = 0; i < text.size(); ++i) {
            const int at = static_cast<int>(i);
            glyphs[i] = nullptr;
            if (text[i] == u'\n' || KindOf(at) != Kind::Character) continue;
            const TextStyle& style = StyleOf(at);
            glyphs[i] = font->FindGlyph(CharacterAt(text, i), style.size, style.style);
            hasAll = hasAll && (glyphs[i] || style.size <= 0);
        }
        return hasAll;
    }

    void Break(float limit, bool wraps)
    {
        const int count = static_cast<int>(text.size());
        lines.clear();
        line = {}, chance = {};
        x = inked = 0;
        char16_t before = 0;
        size_t quad = 0;
        // Blanks at the end count only up to the edge of the box. With a limit of 100, ink up to
        // 90 and the pen at 105, the width is 100; without wrapping it is 105.
        const auto width = [&] { return wraps ? std::max(inked, std::min(x, limit)) : x; };  // blanks beyond the box move nothing
        for (int i = 0; i < count; ++i) {
            const Kind kind = KindOf(i);
            if (kind == Kind::Hidden) continue;
            const char16_t c = kind == Kind::Quad ? u'\xFFFC' : text[static_cast<size_t>(i)];
            if (c == u'\n') {
                Close(i + 1, width());
                x = inked = 0, before = 0;
                continue;
            }
            const GlyphInfo* glyph = glyphs[static_cast<size_t>(i)];
            // Quad widths are taken in text order, the order in which the markup stored them.
            const float advance = kind == Kind::Quad ? markup.quadWidths[quad++] : glyph ? glyph->advance : 0;
            if (wraps && advance > 0 && !IsBlank(c)) {
                // The place before this character becomes the latest chance, with the pen and ink
                // as they are there. Characters without advance are left out, so no line is broken
                // right before one.
                if (IsBlank(before) || IsIdeograph(c) || IsIdeograph(before)) chance = {i, x, inked};
                WrapBefore(i, advance, limit);
            }
            x += advance;
            if (advance > 0 && !IsBlank(c)) inked = x;
            before = c;
        }
        // Closes the rest, so even an empty text has one line.
        Close(count, width());
    }

    void Close(int end, float width)
    {
        line.end = end, line.width = width, line.fullWidth = std::max(x, width);
        // The largest visible character sets the height. A line with nothing visible takes the
        // style of its first character, and one without characters the plain size.
        for (int i = line.first; i < end; ++i) {
            if (KindOf(i) != Kind::Hidden && text[static_cast<size_t>(i)] != u'\n')
                line.size = std::max(line.size, StyleOf(i).size);
        }
        if (!line.size) line.size = line.first < end ? StyleOf(line.first).size : markup.styles[0].size;  // nothing is in it
        lines.push_back(line);
        line = {end, end};
        // The old chance lies in the line just closed.
        chance = {};
    }

    /// When character `i` has no room, the line ends at the last chance, or else right before it.
    void WrapBefore(int i, float advance, float limit)
    {
        constexpr float Slack = 0.01f;
        // `x > 0` keeps a character wider than the box on a line of its own, instead of closing
        // empty lines forever. The slack absorbs rounding in the sums of advances.
        while (x > 0 && x + advance > limit + Slack) {
            // Say all advances are 10 and the limit is 50. In "aaa bbb" the chance before the
            // first b is {4, 40, 30}; the second b would reach 60, so the line closes at 4 with
            // width 30, and the 10 already taken by the first b begin the next line.
            const Chance end = chance.at > line.first ? chance : Chance{i, x, inked};
            const float taken = x - end.x;  // goes to the next line
            // Must come before `Close`, which reads the full width from the pen.
            x = end.x;
            Close(end.at, end.inked);
            x = inked = taken;
        }
    }

    struct Chance {
        int at = -1;
        float x = 0, inked = 0;
    };

    // while lines are broken
    Line line;
    float x = 0, inked = 0;  // the pen, and the end of what is no blank
    Chance chance;           // where the line may end
};

void TextGenerator::Generate(std::u16string_view wanted, const GenerationSettings& how)
{
    const Font& font = Font::OrBuiltIn(how.font);
    // The count of rebuilds belongs to the key, since a rebuilt texture makes the stored uv
    // coordinates stale even for the same text.
    if (isDone && trimmed == trimVertices && fontRebuilds == font.rebuilds() && text == wanted && settings == how) return;
    text = wanted, settings = how, trimmed = trimVertices, isDone = true;

    const Lent<Layout> layout;
    const bool wraps = how.horizontalOverflow == HorizontalWrap::Wrap;
    const Vector2 room = how.generationExtents * how.scaleFactor;
    // Leaves the layout at the size it tried. When wrapping, only the height is tested, as the
    // lines are already broken to the width.
    const auto fitsIn = [&](int size) {
        layout->SetText(text, how, size, wraps);
        return layout->Height(how) <= room.y && (wraps || layout->Width() <= room.x);
    };
    // When best fit succeeds with `maxSize` at once, neither branch runs: the layout is ready.
    if (!how.bestFit) {
        layout->SetText(text, how, how.fontSize, wraps);
    } else if (!fitsIn(how.maxSize)) {
        // Halves the range between a size taken as fitting and one too large. From 10 and 40, with
        // 27 the largest that fits, it tries 25, 32, 28, 26 and 27. The minimum itself is not
        // tried; it is used when nothing larger fits.
        int fitting = std::max(how.minSize, 0);
        for (int tooLarge = std::max(how.maxSize, 0); tooLarge - fitting > 1;) {
            const int size = fitting + (tooLarge - fitting) / 2;
            (fitsIn(size) ? fitting : tooLarge) = size;
        }
        // The last size tried may have been too large, so the layout is made once more.
        layout->SetText(text, how, fitting, wraps);
    }
    // Read after the layout, whose requests may themselves have rebuilt the texture.
    fontRebuilds = font.rebuilds();
    PlaceLines(*layout);
}

void TextGenerator::PlaceLines(const Layout& layout)
{
    vertices_.clear(), lines_.clear(), links_.clear(), quads_.clear();
    // `corner` is the lower left of the box as seen from the pivot: a box of 200 by 100 with its
    // pivot in the middle gives -100, -50.
    const Vector2 room = settings.generationExtents * settings.scaleFactor, corner = -Vector2::Scale(settings.pivot, room);
    // The anchors count across and then down in rows of three; 4 becomes 0.5 and 0.5, the middle.
    const float across = static_cast<float>(static_cast<int>(settings.textAnchor) % 3) / 2;
    const float down = static_cast<float>(static_cast<int>(settings.textAnchor) / 3) / 2;

    // The last lines may have no room.
    size_t count = layout.lines.size();
    float height = layout.Height(settings);
    const float slack = settings.scaleFactor < 1 ? 1.5f : 0.5f;  // by which rounding to whole pixels makes them higher
    // Takes lines off the end: three of 20 pixels in a room of 50 exceed 50.5, so two stay. Even
    // the first can go.
    while (settings.verticalOverflow == VerticalWrap::Truncate && count > 0 && height > room.y + slack)
        height -= layout.StepOf(--count, settings);
    visible = count ? layout.lines[count - 1].end : 0;
    vertices_.reserve((static_cast<size_t>(visible) + 1) * 4);

    // Where the closing quad stands if no line has room.
    Vector2 pen = corner + Vector2{0, room.y};
    // Starts at the upper edge of the text block; each line then moves it down by its step.
    float bottom = corner.y + room.y - (room.y - height) * down;
    for (size_t i = 0; i < count; ++i) {
        const Layout::Line& line = layout.lines[i];
        const int lineHeight = layout.font->LineHeight(line.size);
        bottom -= layout.StepOf(i, settings);
        // Measured without the spacing, so extra spacing lies above a line.
        const float top = bottom + static_cast<float>(lineHeight);
        pen = {std::round(corner.x + (room.x - line.width) * across), top - static_cast<float>(layout.font->Ascent(line.size))};
        lines_.push_back({line.first, static_cast<int>(vertices_.size()), top, pen.x, lineHeight});
        for (int c = line.first; c < line.end; ++c) AddCharacter(layout, c, pen);
    }
    const int end = static_cast<int>(vertices_.size());
    // A link whose closing tag lies in a dropped line still has -1 and ends with the visible text.
    for (LinkRange& link : links_) {
        if (link.endVertex < 0) link.endVertex = end;
    }
    AddQuad(pen, pen, Color32(settings.color), {});
}

void TextGenerator::AddCharacter(const Layout& layout, int i, Vector2& pen)
{
    const TextStyle& style = layout.StyleOf(i);
    const auto& links = layout.markup.links;
    const int vertex = static_cast<int>(vertices_.size());
    // Links are sorted by their first character, so the number already opened is the index of the
    // next one. Opening comes before closing because an empty link, `<a=x></a>`, does both at the
    // same character.
    if (links_.size() < links.size() && i == links[links_.size()].first)
        links_.push_back({vertex, -1, links[links_.size()].firstOfArgument, links[links_.size()].endOfArgument});
    for (size_t k = 0; k < links_.size(); ++k) {
        if (i == links[k].end) links_[k].endVertex = vertex;
    }

    if (layout.KindOf(i) == TextMarkup::Kind::Quad) {
        // The number of quads placed so far is the index of this one's width.
        const Vector2 size{layout.markup.quadWidths[quads_.size()], static_cast<float>(style.size)};
        quads_.push_back({vertex, vertex + 3});
        AddQuad(pen, pen + size, style.color, {});
        pen.x += size.x;
        return;
    }
    const GlyphInfo* glyph = layout.glyphs[static_cast<size_t>(i)];
    if (glyph && glyph->width() > 0) {
        const Vector2 low{static_cast<float>(glyph->minX), static_cast<float>(glyph->minY)};
        const Vector2 high{static_cast<float>(glyph->maxX), static_cast<float>(glyph->maxY)};
        AddQuad(pen + low, pen + high, style.color, glyph->uv);
    } else if (!trimmed) {
        AddQuad(pen, pen, style.color, {});
    }
    if (glyph) pen.x += glyph->advance;
}

void TextGenerator::AddQuad(Vector2 low, Vector2 high, Color32 color, const Vector4& uv)
{
    // In `uv`, x and y belong to the lower left corner, z and w to the upper right.
    const size_t first = vertices_.size();
    vertices_.resize(first + 4);
    const auto set = [color](GlyphVertex& corner, float x, float y, float u, float v) {
        corner.position.x = x, corner.position.y = y, corner.color = color, corner.uv.x = u, corner.uv.y = v;
    };
    GlyphVertex* const corners = &vertices_[first];
    set(corners[0], low.x, high.y, uv.x, uv.w);
    set(corners[1], high.x, high.y, uv.z, uv.w);
    set(corners[2], high.x, low.y, uv.z, uv.y);
    set(corners[3], low.x, low.y, uv.x, uv.y);
}

template <class F>
float TextGenerator::Measure(std::unique_ptr<Measured>& last, std::u16string_view wanted, const GenerationSettings& how,
                             bool wraps, F&& size)
{
    // One answer is kept for each direction, as the caller passes its own `last`.
    if (last && last->text == wanted && last->settings == how) return last->size;
    if (!last) last = std::make_unique<Measured>();
    const Lent<Layout> layout;
    // Best fit plays no part: the measured size is `fontSize`.
    layout->SetText(wanted, how, how.fontSize, wraps);
    last->text = wanted, last->settings = how;
    return last->size = size(*layout);
}

float TextGenerator::PreferredWidth(std::u16string_view wanted, const GenerationSettings& how)
{
    return Measure(width, wanted, how, false, [](const Layout& layout) { return layout.Width(); });
}

float TextGenerator::PreferredHeight(std::u16string_view wanted, const GenerationSettings& how)
{
    // Without wrapping, only line breaks in the text add to the height.
    const bool wraps = how.horizontalOverflow == HorizontalWrap::Wrap;
    return Measure(height, wanted, how, wraps, [&how](const Layout& layout) { return layout.Height(how); });
}

void GenerationSettings::Describe(TypeBuilder<GenerationSettings>& t)
{
    t.Name("Host.UI.GenerationSettings");
    t.Field("font", &GenerationSettings::font);
    t.Field("fontSize", &GenerationSettings::fontSize);
    t.Field("generationExtents", &GenerationSettings::generationExtents);
    t.Field("lineSpacing", &GenerationSettings::lineSpacing);
    t.Field("richText", &GenerationSettings::richText);
}

static const Registered<GenerationSettings> registered;

}
