#include "host/ui/text/font_face.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_SYNTHESIS_H

#include <stdexcept>

namespace host
{

namespace
{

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
    return static_cast<int>(value >> 6);
}
int Up(FT_Pos value)
{
    return static_cast<int>((value + 63) >> 6);
}

}

FontFace::FontFace(Blob blob) : file(std::move(blob))
{
    const auto* bytes = reinterpret_cast<const FT_Byte*>(file.bytes.data());
    if (FT_New_Memory_Face(Library(), bytes, static_cast<FT_Long>(file.bytes.size()), 0, &face))
        throw std::runtime_error("no font file");
}

FontFace::~FontFace()
{
    FT_Done_Face(face);
}

void FontFace::SetSize(int pixels)
{
    if (std::exchange(size, pixels) != pixels) FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(pixels));
}

GlyphInfo FontFace::Measure(char16_t character, int pixels, FontStyle style)
{
    SetSize(pixels);
    GlyphInfo glyph;
    if (FT_Load_Char(face, character, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return glyph;
    FT_GlyphSlot drawn = face->glyph;
    if (style == FontStyle::Bold || style == FontStyle::BoldAndItalic) FT_GlyphSlot_Embolden(drawn);
    if (style == FontStyle::Italic || style == FontStyle::BoldAndItalic) FT_GlyphSlot_Oblique(drawn);
    glyph.advance = static_cast<int16_t>(Down(drawn->metrics.horiAdvance + 32));
    if (drawn->outline.n_points == 0) return glyph;
    FT_BBox box;
    FT_Outline_Get_CBox(&drawn->outline, &box);
    glyph.minX = static_cast<int16_t>(Down(box.xMin));
    glyph.maxX = static_cast<int16_t>(Up(box.xMax));
    glyph.minY = static_cast<int16_t>(Down(box.yMin));
    glyph.maxY = static_cast<int16_t>(Up(box.yMax));
    return glyph;
}

int FontFace::LineHeight(int pixels)
{
    SetSize(pixels);
    return Up(face->size->metrics.ascender) - Down(face->size->metrics.descender);
}

int FontFace::Ascent(int pixels)
{
    SetSize(pixels);
    return Up(face->size->metrics.ascender);
}

}
