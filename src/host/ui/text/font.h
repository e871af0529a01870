#pragma once

#include "host/maths/values.h"
#include "host/object/data_asset.h"
#include "host/object/event.h"
#include "host/ui/text/text_options.h"

#include <memory>
#include <string_view>
#include <vector>

namespace host
{

class FontFace;
class Material;
class Texture2D;

/// A character's box around the pen on the baseline, in pixels with y up, and its place in the font's texture.
struct GlyphInfo {
    int16_t advance = 0;
    int16_t minX = 0, maxX = 0, minY = 0, maxY = 0;
    bool isLoaded = false;
    Vector4 uv;  // left, bottom, right, top

    int width() const { return maxX - minX; }
    int height() const { return maxY - minY; }
    Vector2 uvTopLeft() const { return {uv.x, uv.w}; }
    Vector2 uvTopRight() const { return {uv.z, uv.w}; }
    Vector2 uvBottomLeft() const { return {uv.x, uv.y}; }
    Vector2 uvBottomRight() const { return {uv.z, uv.y}; }
};

/// The character that begins at `i`. Those beyond U+FFFF take two units, and their second one stands for itself.
inline char32_t CharacterAt(std::u16string_view text, size_t i)
{
    const char32_t c = text[i], next = i + 1 < text.size() ? text[i + 1] : u'\0';
    return c >> 10 == 0x36 && next >> 10 == 0x37 ? 0x10000 + ((c & 0x3FF) << 10 | (next & 0x3FF)) : c;
}

/// Whether a text can't be cut there, as that would leave half a character.
inline bool IsInCharacter(std::u16string_view text, int at)
{
    return at > 0 && at < std::ssize(text) && CharacterAt(text, static_cast<size_t>(at) - 1) >= 0x10000;
}

/// Characters as pictures in one texture, which takes them up as they are asked for. Content without a file stands for the
/// device's own font. Other fonts without one have fixed metrics: at size s, wide East Asian characters advance s and all others
/// half of it, rounded up.
class Font : public Named, public BlobAsset
{
public:
    Font();
    ~Font() override;

    static int PixelSize(float units, float scale);  // in which texts of that size are drawn; there is a largest one

    /// Sees to it that the texture has these characters.
    void Request(std::u16string_view text, int size, FontStyle style = FontStyle::Normal);
    /// None while the texture lacks it. It stays there until the next request.
    const GlyphInfo* FindGlyph(char32_t character, int size, FontStyle style = FontStyle::Normal) const;

    int LineHeight(int size) const;
    int Ascent(int size) const;  // of a line's top over the baseline
    int ownSize() const { return ownSize_; }
    bool isDynamic() const { return true; }  // it has characters in any size
    Material* material();
    Texture2D* texture();

    /// The texture was filled again: of the characters asked for earlier, it may have none. Raised within `Request`.
    inline static Event<Font&> textureRebuilt;
    uint32_t rebuilds() const { return rebuildCount; }

    static Ref<Font> builtIn();  // with fixed metrics
    static Font& OrBuiltIn(const Ref<Font>& font) { return font ? *font : *builtIn(); }
    void SetBlob(Blob file) override;
    static void Describe(TypeBuilder<Font>& t);

private:
    struct Table;  // the characters in one size and style

    Table* Find(int size, FontStyle style) const;
    GlyphInfo Measure(char32_t character, int size, FontStyle style) const;
    bool Load(Table& table, std::u16string_view text);
    bool Pack(GlyphInfo& glyph);
    void Paint(char32_t character, const Table& table, const GlyphInfo& glyph);
    void StartTexture(int width, int height);

    int ownSize_ = 16;
    std::shared_ptr<FontFace> face;  // none: fixed metrics
    std::vector<std::unique_ptr<Table>> tables;
    Ref<Texture2D> texture_;
    Ref<Material> material_;
    int penX = 0, penY = 0, rowHeight = 0;  // where the next character goes in the texture
    uint32_t rebuildCount = 0;
    bool isRequesting = false;
};

}
