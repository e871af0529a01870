#pragma once

#include "host/ui/text/text_options.h"
#include "ui/hud/extremes.h"
#include "ui/hud/plates/text/head_text_info.h"

#include <span>

namespace Draxen::TopLogos
{

/// How a head text is set. Lengths are pixels.
struct HeadTextLayout {
    int fontSize = 20;
    FontStyle fontStyle = FontStyle::Normal;
    float lineSpcing = 1;
    bool richText = true;
    TextAnchor alignment = TextAnchor::UpperLeft;
    bool autoBreak = false;
    float autoBreakWidth = 100;
    float forceMinWidth = 0, forceMinHeight = 0;
    bool forceExtend = false;  // a sprite is stretched over the rectangle, which keeps its size
    bool perferSize = false;   // sprites keep their size in pixels, in place of the font's

    Vector2 AtLeastMinimum(Vector2 size) const { return Vector2::Max(size, {forceMinWidth, forceMinHeight}); }
};

/// Gives the items their boxes. The font must have been asked for the glyphs; one that it lacks has an empty box.
void MeasureItems(std::span<HeadTextInfo> items, const HeadTextLayout& layout, const Font& font, Vector2 rectSize);
/// Places the items in lines. Without sprites the first baseline is at height 0.
void LayOutLines(std::span<HeadTextInfo> items, const HeadTextLayout& layout);
Hud::Extremes RangeOf(std::span<const HeadTextInfo> items);
/// Moves the items, which cover `range`, into the rectangle.
void AlignItems(std::span<HeadTextInfo> items, const Hud::Extremes& range, TextAnchor alignment, const Rect& rect);

}
