/*
 * Keeps the characters of a font as pictures in one Alpha8 texture that fills up on demand.
 * Request looks up the table for a size and style, and Load measures, packs and paints what that
 * table lacks. When the texture is full, it is enlarged or emptied, the tables forget their
 * glyphs, and `textureRebuilt` tells listeners to ask again. Glyph places are therefore good only
 * until the next refill, which `rebuildCount` lets others detect. Without a face, metrics are
 * computed from the size alone.
 */
#include "host/ui/text/font.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/object/utf16.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/texture.h"
#include "host/ui/text/font_face.h"

#include <array>

namespace host
{

namespace
{

constexpr int SmallestTexture = 256, LargestTexture = 4096;
constexpr int Padding = 3;        // shaders draw outlines around the characters
constexpr int LargestSize = 500;  // a single word fills the texture

bool IsWide(char32_t c)
{
    return c >= 0x10000 || (c >= 0x1100 && c < 0x1160) || (c >= 0x2E80 && c < 0xA4D0) || (c >= 0xAC00 && c < 0xD7A4) ||
           (c >= 0xF900 && c < 0xFB00) || (c >= 0xFE30 && c < 0xFE70) || (c >= 0xFF00 && c < 0xFF61) ||
           (c >= 0xFFE0 && c < 0xFFE7);
}

/// Whether this unit has no room of its own: a control character, or one that belongs to the character before it, as its second
/// unit or as a choice of its look.
bool TakesNoRoom(char32_t c)
{
    // Shifting by 10 leaves 0x37 for DC00 to DFFF, the second units of pairs; shifting by 4 leaves
    // 0xFE0 for the variation selectors FE00 to FE0F.
    return (c < u' ' && c != u'\t') || c >> 10 == 0x37 || c >> 4 == 0xFE0;
}

bool HasPicture(char32_t c)
{
    return c > u' ' && c != 0xA0 && c != 0x3000;
}

GlyphInfo MeasureFixed(char32_t character, int size)
{
    GlyphInfo glyph;
    // At size 15 a wide character advances 15 and others 8; the box then reaches from -3 to 12, so
    // its height is the size again.
    glyph.advance = static_cast<int16_t>(IsWide(character) ? size : (size + 1) / 2);
    if (!HasPicture(character)) return glyph;
    glyph.maxX = glyph.advance;
    glyph.minY = static_cast<int16_t>(-(size / 5));
    glyph.maxY = static_cast<int16_t>(size + glyph.minY);
    return glyph;
}

}

struct Font::Table {
    static constexpr int PageSize = 64;
    using Page = std::array<GlyphInfo, PageSize>;
    using Pages = std::vector<std::unique_ptr<Page>>;

    int size;
    FontStyle style;
    Pages pages;  // up to that of the highest character

    const GlyphInfo* Find(char32_t c) const
    {
        // U+4E2D is 20013, so it lies on page 312 at place 45. Pages without a loaded character
        // stay null and cost one pointer.
        const Page* page = c / PageSize < pages.size() ? pages[c / PageSize].get() : nullptr;
        return page && (*page)[c % PageSize].isLoaded ? &(*page)[c % PageSize] : nullptr;
    }
    GlyphInfo& At(char32_t c)
    {
        if (c / PageSize >= pages.size()) pages.resize(c / PageSize + 1);
        std::unique_ptr<Page>& page = pages[c / PageSize];
        if (!page) page = std::make_unique<Page>();
        return (*page)[c % PageSize];
    }
};

Font::Font() = default;

Font::~Font()
{
    if (texture_) DestroyNow(texture_.Get(), true);
    if (material_) DestroyNow(material_.Get(), true);
}

Ref<Font> Font::builtIn()
{
    static Ref<Font>& font = *new Ref<Font>;
    if (!font) {
        font = New<Font>();
        font->name = "Built-in";
        font->isAsset = true;
    }
    return font;
}

int Font::PixelSize(float units, float scale)
{
    return std::clamp(Mathx::RoundToInt(units * scale), 0, LargestSize);
}

void Font::SetBlob(Blob file)
{
    // An empty blob takes the face shared by the whole process, which is null where the device
    // font can't be opened; metrics are then the fixed ones.
    face = file.bytes.empty() ? FontFace::ofDevice() : std::make_shared<FontFace>(std::move(file));
}

Font::Table* Font::Find(int size, FontStyle style) const
{
    for (const auto& table : tables) {
        if (table->size == size && table->style == style) return table.get();
    }
    return nullptr;
}

const GlyphInfo* Font::FindGlyph(char32_t character, int size, FontStyle style) const
{
    const Table* table = Find(size, style);
    return table ? table->Find(character) : nullptr;
}

void Font::Request(std::u16string_view text, int size, FontStyle style)
{
    if (size <= 0) return;
    if (size > LargestSize) throw std::out_of_range("a font can't have the size " + std::to_string(size));
    Table* table = Find(size, style);
    if (!table) {
        // Tables are held by pointer, so `table` stays valid when a listener further down requests
        // another size and the vector grows.
        table = tables.emplace_back(std::make_unique<Table>()).get();
        table->size = size, table->style = style;
    }
    if (!texture_) StartTexture(SmallestTexture, SmallestTexture);
    if (Load(*table, text)) return;

    // The texture is full: it grows, if it can, and starts again with these.
    bool fits = false;
    // The sides double in turn: 256x256, 512x256, 512x512 and so on. The height reaches 4096 last,
    // so it alone tells that the limit is reached; from there the texture is only emptied, and the
    // loop ends even if the text doesn't fit.
    while (!fits) {
        const int width = texture_->width(), height = texture_->height();
        const bool isLargest = height == LargestTexture;
        if (isLargest)
            StartTexture(width, height);
        else
            StartTexture(width > height ? width : width * 2, width > height ? height * 2 : height);
        fits = Load(*table, text) || isLargest;
    }
    ++rebuildCount;
    if (isRequesting) return;  // by a listener of the event below: it is raised again
    isRequesting = true;
    constexpr int Patience = 8;  // all texts together may need more than the largest texture holds
    // Listeners request their own characters here and may cause another refill, which drops those
    // of this text. A round settles it when this text is loaded and the count hasn't moved;
    // otherwise the event is raised again, up to eight times.
    for (int i = 0; i < Patience; ++i) {
        const uint32_t before = rebuildCount;
        Log::Raise(textureRebuilt, *this);
        if (Load(*table, text) && before == rebuildCount) break;
    }
    isRequesting = false;
}

/// False when the texture has no more room.
bool Font::Load(Table& table, std::u16string_view text)
{
    for (size_t i = 0; i < text.size(); ++i) {
        const char32_t c = CharacterAt(text, i);
        // Characters already present, also repeated ones in this text, cost only the lookup. The
        // second unit of a pair comes by on its own and gets an empty glyph.
        if (table.Find(c)) continue;
        GlyphInfo glyph = Measure(c, table.size, table.style);
        // Glyphs loaded before this one stay in the table, though the text as a whole has failed.
        if (!Pack(glyph)) return false;
        Paint(c, table, glyph);
        glyph.isLoaded = true;
        table.At(c) = glyph;
    }
    return true;
}

GlyphInfo Font::Measure(char32_t character, int size, FontStyle style) const
{
    if (TakesNoRoom(character)) return {};
    const char32_t shown = character == u'\t' ? u' ' : character;  // fonts have a box for a tab
    return face ? face->Measure(shown, size, style) : MeasureFixed(shown, size);
}

bool Font::Pack(GlyphInfo& glyph)
{
    const int width = glyph.width(), height = glyph.height();
    // Blank characters count as packed but take no space, and their uv stays at its default.
    if (width <= 0 || height <= 0) return true;
    const int across = texture_->width(), up = texture_->height();
    // Rows fill from left to right, each as high as its highest glyph plus padding. With 256
    // across, a pen at 240 and a width of 14, 240 + 14 + 3 is 257, so a new row begins. The second
    // check catches a glyph wider than the texture and a lack of height.
    if (penX + width + Padding > across) penX = 0, penY += rowHeight, rowHeight = 0;
    if (penX + width + Padding > across || penY + height + Padding > up) return false;
    const float u = 1 / static_cast<float>(across), v = 1 / static_cast<float>(up);
    glyph.uv = {static_cast<float>(penX) * u, static_cast<float>(penY) * v, static_cast<float>(penX + width) * u,
                static_cast<float>(penY + height) * v};
    penX += width + Padding;
    rowHeight = std::max(rowHeight, height + Padding);
    return true;
}

void Font::Paint(char32_t character, const Table& table, const GlyphInfo& glyph)
{
    if (glyph.width() <= 0 || glyph.height() <= 0) return;
    static PixelImage& picture = *new PixelImage;
    picture.format = TextureFormat::Alpha8, picture.width = glyph.width(), picture.height = glyph.height();
    // The picture is reused from call to call, so it has to be cleared of the previous character.
    picture.bytes.assign(ImageSize(picture.format, picture.width, picture.height), {});
    // With fixed metrics the shapes are borrowed from the device font and squeezed into the
    // computed box. If there is none either, the cleared picture is uploaded and the character
    // stays blank.
    if (face)
        face->Paint(character, table.size, table.style, glyph, picture);
    else if (const auto lent = FontFace::ofDevice())
        lent->PaintInside(character, table.size, table.style, glyph, picture);
    // Undoes the division in Pack; rounding brings back the exact pen position in spite of float
    // errors.
    const int left = Mathx::RoundToInt(glyph.uv.x * static_cast<float>(texture_->width()));
    const int bottom = Mathx::RoundToInt(glyph.uv.y * static_cast<float>(texture_->height()));
    texture_->LoadRawData(left, bottom, picture.width, picture.height, picture.bytes);
}

void Font::StartTexture(int width, int height)
{
    if (!texture_)
        texture_ = New<Texture2D>(width, height, TextureFormat::Alpha8, false);
    else
        texture_->Resize(width, height);
    texture_->name = "Font Texture";
    texture_->wrapMode = TextureWrap::Clamp;
    // Old uvs would point at places that are about to be given to other characters. The tables
    // themselves stay, as Request still holds one.
    for (const auto& table : tables) table->pages = Table::Pages();  // also their memory
    penX = penY = rowHeight = 0;
}

int Font::LineHeight(int size) const
{
    return face ? face->LineHeight(size) : size;
}

int Font::Ascent(int size) const
{
    // The same top as in MeasureFixed: 12 at size 15.
    return face ? face->Ascent(size) : size - size / 5;
}

Texture2D* Font::texture()
{
    if (!texture_) StartTexture(SmallestTexture, SmallestTexture);
    return texture_.Get();
}

Material* Font::material()
{
    if (!material_) {
        material_ = New<Material>(Shader::Find("UI/Default").Get());
        material_->name = "Font Material";
        material_->SetMainTexture(texture());
    }
    return material_.Get();
}

void Font::Describe(TypeBuilder<Font>& t)
{
    t.Name("Host.Font").Base<Named>();
    t.Saved<Access::None>("fontSize", &Font::ownSize_);
    t.Property("fontSize", &Font::ownSize, nullptr);
    t.Property("material", &Font::material, nullptr);
    t.Property("dynamic", &Font::isDynamic, nullptr);
    t.Method("RequestCharactersInTexture",
             [](Font& font, std::string_view text, int size, FontStyle style) { font.Request(ToUtf16(text), size, style); },
             {Value::Of(FontStyle::Normal)});
}

static const Registered<Font> registered;

}
