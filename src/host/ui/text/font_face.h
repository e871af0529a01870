#pragma once

#include "host/object/data_asset.h"
#include "host/ui/text/font.h"

struct FT_FaceRec_;

namespace host
{

/// The outlines of a font file, measured in whole pixels.
class FontFace
{
public:
    explicit FontFace(Blob file);  // throws `std::runtime_error` for what is no font
    ~FontFace();

    GlyphInfo Measure(char16_t character, int size, FontStyle style);
    int LineHeight(int size), Ascent(int size);

private:
    void SetSize(int size);

    Blob file;
    FT_FaceRec_* face = nullptr;
    int size = 0;
};

}
