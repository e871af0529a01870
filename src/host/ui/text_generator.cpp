/*
 * Turns a text and its settings into vertices, lines, link ranges and quads, and measures the size
 * a text would like to have. `Layout` does the shared work: it takes the tags out, finds the
 * glyphs, breaks the text into lines and answers with their height and width. `Generate` then
 * drops the lines that do not fit and places the rest around the pivot, while the two `Preferred`
 * functions only measure. Finished results are kept and given again while text and settings stay
 * equal. All lengths here are pixels, after the scale factor.
 */
#include "host/ui/text_generator.h"

#include "host/object/describe.h"
#include "host/ui/lent.h"

#include <algorithm>

namespace host
{

namespace
{

// U+3000, the ideographic space, also lies in the first range of `IsIdeograph`. As a blank it
// never causes a break itself, but hangs at the end of its line.
bool IsBlank(char16_t c)
{
    return c == u' ' || c == u'\t' || c == 0x3000;  // no-break spaces are none
}

/// A line may end before and after these.
bool IsIdeograph(char16_t c)
{
    // Wider than the name says: Hangul syllables (U+AC00 to U+D7A3) and full-width forms belong to
    // it too, so Korean text may break between two syllables without a blank.
    return (c >= 0x2E80 && c < 0xA000) || (c >= 0xAC00 && c < 0xD7A4) || (c >= 0xF900 && c < 0xFB00) ||
           (c >= 0xFF00 && c < 0xFFF0);
}

/// Works out the lines of one text.
class Layout
{
public:
    using Kind = TextMarkup::Kind;
    // Characters `first` to `end`, without `end`. Each line begins where the one before ended, so
    // together they cover the whole text, with its newlines and hidden characters.
    struct Line {
        int first = 0, end = 0;
        float width = 0;      // without the blanks at which it was broken
        float fullWidth = 0;  // with them
        int size = 0;         // of its largest character
    };

    std::u16string_view text;
    Font* font = nullptr;
    TextMarkup markup;
    std::vector<const GlyphInfo*> glyphs;
    std::vector<Line> lines;

    // Must come before all other functions, which read what it leaves here. `text` is only a view,
    // so the caller's characters have to live as long as this layout is in use.
    void Take(std::u16string_view wanted, const GenerationSettings& settings, int size, bool wraps)
    {
        text = wanted;
        font = settings.font ? settings.font.Get() : Font::builtIn().Get();
        const TextStyle plain{Color32(settings.color), size, settings.fontStyle};
        if (settings.richText && text.find(u'<') != text.npos) {
            markup.Parse(text, plain, settings.scaleFactor);
        } else {
            // Empty `kinds` and `styleOf` mean that every character is visible and has style 0. A
            // text without tags thus needs no table for each character.
            markup.kinds.clear(), markup.styleOf.clear(), markup.quadWidths.clear(), markup.links.clear();
            markup.styles.assign(1, plain);
        }
        // Glyphs come before the breaking, which needs their advances.
        FindGlyphs();
        Break(settings.generationExtents.x * settings.scaleFactor, wraps);
    }

    Kind KindOf(int i) const { return markup.kinds.empty() ? Kind::Character : markup.kinds[static_cast<size_t>(i)]; }
    const TextStyle& StyleOf(int i) const
    {
        return markup.styles[markup.styleOf.empty() ? 0 : markup.styleOf[static_cast<size_t>(i)]];
    }
    // The first line counts with its full height, the others times the line spacing. Three lines
    // of 20 at a spacing of 1.5 give 20 + 30 + 30 = 80. `Generate` has to follow the same rule
    // when it drops and places lines.
    float Height(const GenerationSettings& settings) const
    {
        float height = 0;
        for (const Line& line : lines) {
            const float own = static_cast<float>(font->LineHeight(line.size));
            height += &line == &lines.front() ? own : own * settings.lineSpacing;
        }
        return height;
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
        // Asking for some characters may throw others out of the font's texture.
        constexpr int Patience = 3;
        // Looks before it asks, so a text whose glyphs are all there requests nothing. The number
        // of rounds is bounded because a text may need more than the texture can hold at once.
        for (int i = 0; i < Patience && !HasAllGlyphs(); ++i) {
            const int count = static_cast<int>(text.size());
            for (int first = 0, end; first < count; first = end) {
                const TextStyle& style = StyleOf(first);
                // Compares addresses: two characters belong to one run when they share an entry of
                // `styles`. Each run is one request with one size and style.
                for (end = first + 1; end < count && &StyleOf(end) == &style;) ++end;
                font->Request(text.substr(static_cast<size_t>(first), static_cast<size_t>(end - first)), style.size, style.style);
            }
        }
    }
    // Fills `glyphs` for the whole text and goes on after a miss. Newlines, hidden characters and
    // quads keep a null entry, which does not count as missing.
    bool HasAllGlyphs()
    {
        bool hasAll = true;
        glyphs.resize(text.size());
        for (size_t i = 0; i < text.size(); ++i) {
            const int at = static_cast<int>(i);
            glyphs[i] = nullptr;
            if (text[i] == u'\n' || KindOf(at) != Kind::Character) continue;
            const TextStyle& style = StyleOf(at);
            glyphs[i] = font->FindGlyph(text[i], style.size, style.style);
            // No glyph is waited for at a size of zero or less.
            hasAll = hasAll && (glyphs[i] || style.size <= 0);
        }
        return hasAll;
    }

    // Goes through the text once and remembers the last place where the line may end. With
    // advances of 10 and a limit of 40, "ab cd" overflows at "d": the line closes before "c" with
    // a width of 20 and a full width of 30, and "c" moves down, so the pen stands at 10 before "d"
    // is added.
    void Break(float limit, bool wraps)
    {
        // Keeps rounding errors in the sum of advances from breaking a line that just fits.
        constexpr float Slack = 0.01f;
        lines.clear();
        const int count = static_cast<int>(text.size());
        Line line;
        // An empty text still gets one line, of the plain size, so it has a height.
        line.size = count ? StyleOf(0).size : markup.styles[0].size;
        float x = 0, inked = 0;  // the pen, and the end of what is no blank
        struct {
            int at = -1;
            float x = 0, inked = 0;
        } chance;  // where the line may end
        char16_t before = 0;
        size_t quad = 0;
        // Resets the line with a size of 0, so a caller that goes on has to set the size anew.
        const auto close = [&](int end, float width) {
            line.end = end, line.width = width, line.fullWidth = std::max(x, width);
            lines.push_back(line);
            line = {end, end};
            chance = {};
        };
        for (int i = 0; i < count; ++i) {
            const char16_t c = text[static_cast<size_t>(i)];
            const Kind kind = KindOf(i);
            if (kind == Kind::Hidden) continue;
            const int size = StyleOf(i).size;
            line.size = std::max(line.size, size);
            if (kind == Kind::Character && c == u'\n') {
                // The newline belongs to the line it ends. A text that ends in one gets a further,
                // empty line, which takes its size from the newline.
                close(i + 1, x);
                x = inked = 0, before = 0;
                line.size = i + 1 < count ? StyleOf(i + 1).size : size;
                continue;
            }
            const GlyphInfo* glyph = glyphs[static_cast<size_t>(i)];
            // Quad widths are stored in order of appearance, so the counter must move on at each
            // quad and nowhere else.
            const float advance = kind == Kind::Quad ? markup.quadWidths[quad++] : glyph ? glyph->advance : 0;
            const bool isBlank = kind == Kind::Character && IsBlank(c);
            // Blanks may run past the limit; only what follows them is wrapped. With the pen at 0
            // nothing is wrapped either, so a character wider than the limit gets a line of its
            // own instead of looping forever.
            if (wraps && !isBlank && x > 0) {
                if (IsBlank(before) || IsIdeograph(c) || IsIdeograph(before)) chance = {i, x, inked};
                // May run twice for one character: first at the remembered chance, then, if what
                // was carried over is still too wide, right before the character itself.
                while (x > 0 && x + advance > limit + Slack) {
                    const auto from = chance.at > line.first ? chance : decltype(chance){i, x, inked};
                    const float after = x - from.x;
                    x = from.x;
                    close(from.at, from.inked);
                    x = inked = after;
                    line.size = size;
                    // The characters carried over count for the height of their new line.
                    for (int k = line.first; k < i; ++k) line.size = std::max(line.size, StyleOf(k).size);
                }
            }
            x += advance;
            if (!isBlank) inked = x;
            // To the next character a quad is neither blank nor ideograph, whatever stands in the
            // text at its place.
            before = kind == Kind::Quad ? u'\xFFFC' : c;
        }
        close(count, x);
    }
};

}

void TextGenerator::Generate(std::u16string_view wanted, const GenerationSettings& how)
{
    const Font* const font = how.font ? how.font.Get() : Font::builtIn().Get();
    // The vertices hold texture coordinates of the font's glyphs, so a rebuild of the font makes
    // them stale even if text and settings are equal.
    if (isDone && trimmed == trimVertices && fontRebuilds == font->rebuilds() && text == wanted && settings == how) return;
    text = wanted, settings = how, trimmed = trimVertices, isDone = true;

    const Lent<Layout> lent;
    Layout& layout = *lent;
    const float scale = how.scaleFactor;
    const bool wraps = how.horizontalOverflow == HorizontalWrap::Wrap;
    const Vector2 room = how.generationExtents * scale;
    usedSize = Mathx::RoundToInt(static_cast<float>(how.fontSize) * scale);
    if (how.bestFit) {
        // Tries sizes from the largest down and stops at the first that fits. If none does, the
        // layout of the smallest stays. The width is tested only without wrapping, as wrapped
        // lines are broken to fit it.
        for (int size = how.maxSize; size >= how.minSize; --size) {
            usedSize = Mathx::RoundToInt(static_cast<float>(size) * scale);
            layout.Take(text, how, usedSize, wraps);
            if (layout.Height(how) <= room.y && (wraps || layout.Width() <= room.x)) break;
        }
    } else {
        layout.Take(text, how, usedSize, wraps);
    }
    // Read after the layout, whose requests may themselves rebuild the font. An earlier count
    // would make the next equal call start over.
    fontRebuilds = font->rebuilds();

    vertices_.clear(), lines_.clear(), links_.clear(), quads_.clear();
    // The pivot is the origin: a room 200 wide with a pivot of 0.5 begins at -100.
    const float left = -how.pivot.x * room.x, bottom = -how.pivot.y * room.y;
    // Shares of the free space, 0, 0.5 or 1. `LowerCenter` is 7: 7 % 3 = 1 gives 0.5 across, 7 / 3
    // = 2 gives 1 down.
    const float across = static_cast<float>(static_cast<int>(how.textAnchor) % 3) / 2;
    const float down = static_cast<float>(static_cast<int>(how.textAnchor) / 3) / 2;
    size_t fitting = layout.lines.size();
    float height = layout.Height(how);
    constexpr float Slack = 0.5f;
    // Drops whole lines from the end. Three lines of 20 in a room of 45 come to 60, then 40, so
    // two stay. Even the first may go, which leaves nothing visible.
    while (how.verticalOverflow == VerticalWrap::Truncate && fitting > 0 && height > room.y + Slack) {
        const float last = static_cast<float>(layout.font->LineHeight(layout.lines[--fitting].size));
        height -= fitting ? last * how.lineSpacing : last;
    }

    visible = fitting ? layout.lines[fitting - 1].end : 0;
    const auto visibleSize = static_cast<size_t>(visible);
    vertices_.reserve((visibleSize + 1) * 4);
    Vector2 pen{left, bottom + room.y};
    // Free space of 60 puts a middle anchor 30 below the upper edge. If the text is higher than
    // the room, the difference is negative and it sticks out above.
    float top = bottom + room.y - (room.y - height) * down;
    size_t quad = 0, link = 0;
    // Four equal vertices at the pen: they draw nothing, but hold a place.
    const auto point = [&](const Color32& color) { vertices_.insert(vertices_.end(), 4, {pen, color, {}}); };
    for (size_t l = 0; l < fitting; ++l) {
        const Layout::Line& line = layout.lines[l];
        const int lineHeight = layout.font->LineHeight(line.size);
        // Only the part of the spacing beyond the line's own height, which is taken off after its
        // characters.
        if (l) top -= static_cast<float>(lineHeight) * (how.lineSpacing - 1);
        lines_.push_back({line.first, top, lineHeight});
        // Aligned by the width without the blanks at a wrap, which would otherwise push centred
        // and right-aligned lines to the left.
        pen = {left + (room.x - line.width) * across, top - static_cast<float>(layout.font->Ascent(line.size))};
        for (int i = line.first; i < line.end; ++i) {
            const TextMarkup::Kind kind = layout.KindOf(i);
            const TextStyle& style = layout.StyleOf(i);
            const auto& links = layout.markup.links;
            const int vertex = static_cast<int>(vertices_.size());
            // Links are expected in the order of their first characters. One that begins after the
            // last visible character is left out.
            if (links_.size() < links.size() && i == links[links_.size()].first)
                links_.push_back({vertex, vertex, links[links_.size()].firstOfArgument, links[links_.size()].endOfArgument});
            // `endVertex` is exclusive. Links that reach the end of the visible text are closed
            // after the loop.
            if (link < links_.size() && i == links[link].end) links_[link++].endVertex = vertex;
            if (kind == TextMarkup::Kind::Quad) {
                const float width = layout.markup.quadWidths[quad++], size = static_cast<float>(style.size);
                const float right = pen.x + width, high = pen.y + size;
                // Unlike those of links, this range includes its last vertex.
                quads_.push_back({vertex, vertex + 3});
                vertices_.insert(vertices_.end(), {{{pen.x, high}, style.color, {}},
                                                   {{right, high}, style.color, {}},
                                                   {{right, pen.y}, style.color, {}},
                                                   {pen, style.color, {}}});
                pen.x = right;
                continue;
            }
            const GlyphInfo* glyph = layout.glyphs[static_cast<size_t>(i)];
            if (!glyph || glyph->width() == 0) {
                // Untrimmed, each character has exactly four vertices, hidden ones and newlines
                // too, so character i begins at vertex 4 * i. Trimmed, that does not hold.
                if (!trimmed) point(style.color);
                if (glyph) pen.x += glyph->advance;
                continue;
            }
            const float x = pen.x + glyph->minX, right = pen.x + glyph->maxX;
            const float low = pen.y + glyph->minY, high = pen.y + glyph->maxY;
            // Clockwise from the upper left. In `uv`, x and y are left and bottom, z and w right
            // and top.
            vertices_.insert(vertices_.end(), {{{x, high}, style.color, {glyph->uv.x, glyph->uv.w}},
                                               {{right, high}, style.color, {glyph->uv.z, glyph->uv.w}},
                                               {{right, low}, style.color, {glyph->uv.z, glyph->uv.y}},
                                               {{x, low}, style.color, {glyph->uv.x, glyph->uv.y}}});
            pen.x += glyph->advance;
        }
        top -= static_cast<float>(lineHeight);
    }
    while (link < links_.size()) links_[link++].endVertex = static_cast<int>(vertices_.size());
    // Four more vertices close the list, also for an empty text. They belong to no character and
    // to no link.
    point(Color32(how.color));
}

// The widest line without wrapping, blanks included. Best fit plays no part: the plain font size
// is measured.
float TextGenerator::PreferredWidth(std::u16string_view wanted, const GenerationSettings& how)
{
    if (!width) width = std::make_unique<Measured>();
    // Only the last measurement is kept, and a negative size would mean that there is none.
    if (width->size >= 0 && width->text == wanted && width->settings == how) return width->size;
    const Lent<Layout> lent;
    Layout& layout = *lent;
    layout.Take(wanted, how, Mathx::RoundToInt(static_cast<float>(how.fontSize) * how.scaleFactor), false);
    *width = {std::u16string(wanted), how, layout.Width()};
    return width->size;
}

// Wraps at the width in `generationExtents` if the settings ask for it, so that must be set first.
// It has its own memory, so asking for width and height in turn displaces neither.
float TextGenerator::PreferredHeight(std::u16string_view wanted, const GenerationSettings& how)
{
    if (!height) height = std::make_unique<Measured>();
    if (height->size >= 0 && height->text == wanted && height->settings == how) return height->size;
    const Lent<Layout> lent;
    Layout& layout = *lent;
    const bool wraps = how.horizontalOverflow == HorizontalWrap::Wrap;
    layout.Take(wanted, how, Mathx::RoundToInt(static_cast<float>(how.fontSize) * how.scaleFactor), wraps);
    *height = {std::u16string(wanted), how, layout.Height(how)};
    return height->size;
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
