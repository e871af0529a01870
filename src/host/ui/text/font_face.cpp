/*
 * Measures and draws single characters through FreeType, from a font in memory or the device's
 * font file. Measure gives the box in whole pixels, and Paint later renders the same outline into
 * a picture of that box. Both go through Load, which leaves the styled outline in the face's one
 * glyph slot, so each call replaces the result of the one before. The current size is likewise
 * state of the face and is set before each use.
 */
#include "host/ui/text/font_face.h"

#include "host/device/log.h"
#include "host/render/textures/pixel_image.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_SYNTHESIS_H

#include <stdexcept>

namespace host
{

namespace
{

constexpr char DeviceFont[] = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";

FT_Library Library()
{
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

// FreeType counts in 64ths of a pixel.
int Down(FT_Pos value)
{
    // The shift rounds towards minus infinity, also below zero: 70 gives 1 here and 2 in Up, -70
    // gives -2 and -1. A box with its low edges through Down and its high ones through Up thus
    // encloses the outline.
    return static_cast<int>(value >> 6);
}
int Up(FT_Pos value)
{
    return static_cast<int>((value + 63) >> 6);
}

/// So much of it, in 65536ths, that `size` has room.
FT_Fixed Squeeze(FT_Pos size, FT_Pos room)
{
    // Size 1280 in room 640 gives 0x8000, one half. What fits keeps 0x10000, factor one, so
    // nothing is enlarged.
    return size > room ? FT_DivFix(room, size) : 0x10000;
}

}

FontFace::FontFace(Blob blob) : file(std::move(blob))
{
    const auto* bytes = reinterpret_cast<const FT_Byte*>(file.bytes.data());
    // FreeType reads from these bytes for as long as the face is open, so `file` has to keep them
    // until the destructor has closed it.
    if (FT_New_Memory_Face(Library(), bytes, static_cast<FT_Long>(file.bytes.size()), 0, &face))
        throw std::runtime_error("no font file");
}

FontFace::~FontFace()
{
    FT_Done_Face(face);
}

std::shared_ptr<FontFace> FontFace::ofDevice()
{
    // Opened on the first call and kept for good. A failure is kept too, so the warning is written
    // once.
    static const auto& shared = *new std::shared_ptr<FontFace>([]() -> FontFace* {
        FT_Face opened = nullptr;
        if (FT_New_Face(Library(), DeviceFont, 0, &opened)) {
            Log::Write(LogType::Warning, std::string("Texts can't be seen without the font ") + DeviceFont);
            return nullptr;
        }
        FontFace* const face = new FontFace;
        face->face = opened;
        return face;
    }());
    return shared;
}

void FontFace::SetSize(int pixels)
{
    if (std::exchange(size, pixels) != pixels) FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(pixels));
}

bool FontFace::Load(char32_t character, int pixels, FontStyle style)
{
    SetSize(pixels);
    if (FT_Load_Char(face, character, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) {
        // Clears what the previous character left in the slot, so that Measure reports an advance
        // of 0.
        face->glyph->metrics = {};
        return false;
    }
    FT_GlyphSlot loaded = face->glyph;
    if (style == FontStyle::Bold || style == FontStyle::BoldAndItalic) FT_GlyphSlot_Embolden(loaded);
    if (style == FontStyle::Italic || style == FontStyle::BoldAndItalic) FT_GlyphSlot_Oblique(loaded);
    return loaded->outline.n_points > 0;
}

GlyphInfo FontFace::Measure(char32_t character, int pixels, FontStyle style)
{
    GlyphInfo glyph;
    const bool hasOutline = Load(character, pixels, style);
    // Adding 32, half a pixel, rounds to the nearest: 672, or 10.5 pixels, becomes 11.
    glyph.advance = static_cast<int16_t>(Down(face->glyph->metrics.horiAdvance + 32));
    if (!hasOutline) return glyph;
    FT_BBox box;
    FT_Outline_Get_CBox(&face->glyph->outline, &box);
    glyph.minX = static_cast<int16_t>(Down(box.xMin));
    glyph.maxX = static_cast<int16_t>(Up(box.xMax));
    glyph.minY = static_cast<int16_t>(Down(box.yMin));
    glyph.maxY = static_cast<int16_t>(Up(box.yMax));
    return glyph;
}

void FontFace::Paint(char32_t character, int pixels, FontStyle style, const GlyphInfo& glyph, PixelImage& picture)
{
    if (Load(character, pixels, style)) Draw(glyph, picture);
}

void FontFace::PaintInside(char32_t character, int pixels, FontStyle style, const GlyphInfo& box, PixelImage& picture)
{
    if (!Load(character, pixels, style)) return;
    FT_Outline& outline = face->glyph->outline;
    const FT_Pos width = box.width() * 64, height = box.height() * 64, low = box.minY * 64, high = box.maxY * 64;
    const FT_Pos advance = face->glyph->metrics.horiAdvance;
    FT_BBox ink;
    FT_Outline_Get_CBox(&outline, &ink);
    // The larger of advance and ink width sets the horizontal factor, so a narrow glyph with a
    // wide advance shrinks like its neighbours.
    const FT_Matrix fit{Squeeze(std::max(advance, ink.xMax - ink.xMin), width), 0, 0, Squeeze(ink.yMax - ink.yMin, height)};
    FT_Outline_Transform(&outline, &fit);
    FT_Outline_Get_CBox(&outline, &ink);
    // Centres the ink across: with a width of 640 and ink from 100 to 400 the shift is 70, which
    // leaves 170 on both sides. Upwards it moves only as far as it sticks out of the box, so the
    // baseline is otherwise kept.
    FT_Outline_Translate(&outline, box.minX * 64 + (width - ink.xMax - ink.xMin) / 2,
                         std::max(low - ink.yMin, FT_Pos()) + std::min(high - ink.yMax, FT_Pos()));
    Draw(box, picture);
}

void FontFace::Draw(const GlyphInfo& box, PixelImage& picture) const
{
    FT_Outline& outline = face->glyph->outline;
    // The bitmap begins at the origin, so the box's lower left corner is moved there.
    FT_Outline_Translate(&outline, -box.minX * 64, -box.minY * 64);
    FT_Bitmap rows{};
    rows.width = static_cast<unsigned>(picture.width), rows.rows = static_cast<unsigned>(picture.height);
    rows.pitch = -picture.width;  // the bottom row first
    rows.buffer = reinterpret_cast<unsigned char*>(picture.bytes.data());
    rows.num_grays = 256, rows.pixel_mode = FT_PIXEL_MODE_GRAY;
    FT_Outline_Get_Bitmap(Library(), &outline, &rows);
}

int FontFace::LineHeight(int pixels)
{
    SetSize(pixels);
    // The descender is negative, so subtracting adds it: 970 and -260 give 16 + 5 = 21.
    return Up(face->size->metrics.ascender) - Down(face->size->metrics.descender);
}

int FontFace::Ascent(int pixels)
{
    SetSize(pixels);
    return Up(face->size->metrics.ascender);
}

}
