/*
 * Measures items, sets them in lines and moves the block into a rectangle. The steps build on each
 * other: MeasureItems fills the boxes that LayOutLines advances by, RangeOf covers the resulting
 * positions, and AlignItems shifts them all by one offset. Heights rise upwards, so further lines
 * lie lower. LineSetter does the line breaking in one pass, with a pen that restarts at 0 on each
 * line.
 */
#include "ui/hud/plates/text/head_text_layout.h"

#include "host/maths/mathx.h"

namespace Draxen::TopLogos
{

namespace
{

void MeasureGlyph(HeadTextInfo& item, const GlyphInfo& glyph)
{
    item.ch = glyph;
    // The middle of a box from 1 to 9 lies 5 to the right of the pen.
    item.charOffset = Vector2{static_cast<float>(glyph.minX + glyph.maxX), static_cast<float>(glyph.minY + glyph.maxY)} * 0.5f;
    item.size = {static_cast<float>(glyph.width()), static_cast<float>(glyph.height())};
}

void MeasureSprite(HeadTextInfo& item, const HeadTextLayout& layout, Vector2 rectSize)
{
    // A stretched sprite only needs its size; Run doesn't place it either, and alignment brings it
    // into the rectangle.
    if (layout.forceExtend) {
        item.size = layout.AtLeastMinimum(rectSize);
        return;
    }
    const Vector2 pixels = item.sprites.front()->rect.size();
    const auto height = static_cast<float>(layout.fontSize);
    // A sprite without height keeps its size too, which avoids dividing by zero below.
    const bool keepsSize = layout.perferSize || item.isExpression || pixels.y <= 0;
    // At font size 20 a sprite of 64 by 32 pixels becomes 40 by 20, with its middle 7.5 above the
    // baseline and its lower edge 2.5 below it.
    item.size = keepsSize ? pixels : Vector2{pixels.x / pixels.y * height, height};
    item.charOffset = {0.5f * item.size.x, 0.375f * item.size.y};  // an eighth of it hangs below the baseline
}

bool IsLineFeed(const HeadTextInfo& item)
{
    return item.isText() && item.c == u'\n';
}

bool IsSpace(const HeadTextInfo& item)
{
    return item.isText() && (item.c == u' ' || item.c == u'\u00A0');
}

float AdvanceOf(const HeadTextInfo& item)
{
    return item.isText() ? item.ch.advance : item.size.x;
}

float BreakWidthOf(const HeadTextInfo& item)
{
    // For a glyph this adds the middle of its box to the advance, so a line breaks somewhat before
    // the pen itself reaches the limit: with an advance of 10 and a middle of 5, it counts as 15.
    return item.isText() ? item.charOffset.x + item.ch.advance : item.size.x;
}

class LineSetter
{
public:
    LineSetter(std::span<HeadTextInfo> items, const HeadTextLayout& layout)
        : items(items), layout(layout), gap(layout.lineSpcing * static_cast<float>(2 * int64_t(layout.fontSize) / 15)),
          plainHeight(static_cast<float>(layout.fontSize) * layout.lineSpcing + gap)
    {}

    void Run()
    {
        for (size_t n = 0; n < items.size(); ++n) {
            HeadTextInfo& item = items[n];
            // The line feed, or the space before a word that won't fit, ends the line and is
            // itself neither placed nor counted to the next one.
            if (IsLineFeed(item) || (layout.autoBreak && IsSpace(item) && IsWordTooLong(n))) {
                CloseLine(n);
                first = n + 1;
                continue;
            }
            if (layout.autoBreak && Overflows(item)) WrapBefore(n);
            if (!layout.forceExtend) Place(item);
            // Follows the wrap, as closing a line resets the height. A sprite 40 high with a gap
            // of 2 raises a line from 22 to 42.
            if (!item.isText()) height = std::max(height, gap + item.size.y);
        }
        CloseLine(items.size());
    }

private:
    bool IsWordTooLong(size_t space) const
    {
        // Looks ahead from the space, which counts too, up to the next space, line feed or sprite.
        float width = BreakWidthOf(items[space]);
        for (const HeadTextInfo& item : items.subspan(space + 1)) {
            if (!item.isText() || IsSpace(item) || IsLineFeed(item)) break;
            width += BreakWidthOf(item);
            if (penX + width > layout.autoBreakWidth) return true;
        }
        return false;
    }

    bool Overflows(const HeadTextInfo& item) const
    {
        const float width = BreakWidthOf(item);
        // An item wider than a whole line isn't wrapped, since a new line wouldn't hold it either.
        return penX + width > layout.autoBreakWidth && width <= layout.autoBreakWidth;
    }

    /// Punctuation takes the character before it along.
    size_t StartOfNextLine(size_t n) const
    {
        if (items[n].canBeFirstChar) return n;
        for (size_t m = n; m-- > first;) {
            // A sprite may end a line, so the break can fall right behind it.
            if (!items[m].isText()) return m + 1;
            // If "abc," overflows at the comma, "c," moves down. If the only candidate is the
            // line's first character, the break stays at n, as the old line would otherwise be
            // left empty.
            if (items[m].canBeFirstChar) return m == first ? n : m;
        }
        return n;
    }

    void WrapBefore(size_t n)
    {
        CloseLine(StartOfNextLine(n));
        // CloseLine has left first at the new start, so the items taken along are placed again
        // from pen position 0.
        for (size_t m = first; m < n; ++m) Place(items[m]);
    }

    void Place(HeadTextInfo& item)
    {
        // On a plain first line, 22 is added here and taken off again by CloseLine, which puts the
        // baseline at 0; the second one lies at -22. A first line of height 42 has its baseline at
        // -20.
        item.pos = {penX + item.charOffset.x, plainHeight + item.charOffset.y - heightAbove};
        penX += AdvanceOf(item);
    }

    /// Only now is the line's height known, by which its items are lowered.
    void CloseLine(size_t end)
    {
        for (; first < end; ++first) items[first].pos.y -= height;
        heightAbove += height;
        height = plainHeight;
        penX = 0;
    }

    const std::span<HeadTextInfo> items;
    const HeadTextLayout& layout;
    // Members are initialised in this order, and plainHeight needs gap just as height needs
    // plainHeight.
    const float gap, plainHeight;
    float penX = 0, heightAbove = 0, height = plainHeight;
    size_t first = 0;  // of the open line
};

}

void MeasureItems(std::span<HeadTextInfo> items, const HeadTextLayout& layout, const Font& font, Vector2 rectSize)
{
    for (size_t i = 0; i < items.size(); ++i) {
        HeadTextInfo& item = items[i];
        // The next unit goes along because a character can take two UTF-16 units; a sprite has 0
        // there and so completes no pair.
        const char16_t units[] = {item.c, i + 1 < items.size() ? items[i + 1].c : u'\0'};
        if (!item.isText())
            MeasureSprite(item, layout, rectSize);
        else if (const GlyphInfo* glyph = font.FindGlyph(CharacterAt({units, 2}, 0), layout.fontSize, layout.fontStyle))
            MeasureGlyph(item, *glyph);
    }
}

void LayOutLines(std::span<HeadTextInfo> items, const HeadTextLayout& layout)
{
    LineSetter(items, layout).Run();
}

Hud::Extremes RangeOf(std::span<const HeadTextInfo> items)
{
    Hud::Extremes range;
    for (const HeadTextInfo& item : items) {
        if (IsLineFeed(item)) continue;
        range.Include(item.pos - item.size / 2);
        range.Include(item.pos + item.size / 2);
    }
    return range;
}

void AlignItems(std::span<HeadTextInfo> items, const Hud::Extremes& range, TextAnchor alignment, const Rect& rect)
{
    if (range.min.x > range.max.x) return;  // nothing but line feeds
    // The anchors count row by row from the upper left: a value of 5 is column 2, row 1, so the
    // right edges meet and the height is centred.
    const int column = static_cast<int>(alignment) % 3, row = static_cast<int>(alignment) / 3;
    const Vector2 offset{Mathx::Lerp(rect.x - range.min.x, rect.xMax() - range.max.x, static_cast<float>(column) / 2),
                         Mathx::Lerp(rect.y - range.min.y, rect.yMax() - range.max.y, 1 - static_cast<float>(row) / 2)};
    for (HeadTextInfo& item : items) item.pos += offset;
}

}
