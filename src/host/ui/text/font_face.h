#pragma once

#include "host/object/data_asset.h"
#include "host/ui/text/font.h"

struct FT_FaceRec_;

namespace host
{

struct PixelImage;

/// The outlines of a font file, measured in whole pixels.
class FontFace
{
public:
    explicit FontFace(Blob file);  // throws `std::runtime_error` for what is no font
    ~FontFace();
    static std::shared_ptr<FontFace> ofDevice();  // none where the device has no fonts

    GlyphInfo Measure(char32_t character, int size, FontStyle style);
    int LineHeight(int size), Ascent(int size);

    /// Fills `picture` with the part of the character that lies in the box of `glyph`.
    void Paint(char32_t character, int size, FontStyle style, const GlyphInfo& glyph, PixelImage& picture);
    /// The same for a box of fixed size: what is larger than the box is squeezed into it.
    void PaintInside(char32_t character, int size, FontStyle style, const GlyphInfo& box, PixelImage& picture);

private:
    FontFace() = default;
    bool Load(char32_t character, int size, FontStyle style);  // false when it has no outline
    void SetSize(int size);
    void Draw(const GlyphInfo& box, PixelImage& picture) const;

    Blob file;
    FT_FaceRec_* face = nullptr;
    int size = 0;
};

}
