#pragma once

#include "host/maths/values.h"
#include "host/object/ref.h"
#include "host/ui/text/text_options.h"

#include <memory>
#include <span>
#include <string>
#include <vector>

namespace host
{

class Font;

struct GenerationSettings {
    Ref<Font> font;  // none: the built-in one
    int fontSize = 14;
    FontStyle fontStyle = FontStyle::Normal;
    Color color = Color::White;
    float lineSpacing = 1;
    bool richText = true;
    TextAnchor textAnchor = TextAnchor::UpperLeft;
    HorizontalWrap horizontalOverflow = HorizontalWrap::Wrap;
    VerticalWrap verticalOverflow = VerticalWrap::Truncate;
    bool bestFit = false;  // the largest size between the two that fits
    int minSize = 10, maxSize = 40;
    Vector2 generationExtents, pivot;  // the rectangle, in units
    float scaleFactor = 1;             // pixels per unit

    friend bool operator==(const GenerationSettings&, const GenerationSettings&) = default;
    static void Describe(TypeBuilder<GenerationSettings>& t);
};

struct TextLine {
    int firstCharacter = 0, firstVertex = 0;
    float top = 0, left = 0;
    int height = 0;
};

struct GlyphVertex {
    Vector2 position;
    Color32 color;
    Vector2 uv;
};

/// A link of the last text, `<a=argument>text</a>`.
struct LinkRange {
    int startVertex = 0, endVertex = 0;      // the end is the first behind it
    int startArgument = 0, endArgument = 0;  // characters, likewise
};

/// A free place in the last text, `<quad size=20 width=1 />`.
struct QuadRange {
    int startVertex = 0, endVertex = 0;  // the end is its last one
};

/// Turns a text into corners of glyphs, in pixels around the pivot of the rectangle: top left, top right, bottom right,
/// bottom left. Characters count as 16-bit units. Behind the last one stands a further quad without extent.
class TextGenerator
{
public:
    /// While false, character i owns the vertices 4i to 4i + 3: blanks and markup too, as one point at the pen.
    inline static bool trimVertices = true;

    void Generate(std::u16string_view text, const GenerationSettings& settings);  // does nothing for what it did last

    std::span<const GlyphVertex> vertices() const { return vertices_; }
    std::span<const TextLine> lines() const { return lines_; }
    std::span<const LinkRange> links() const { return links_; }
    std::span<const QuadRange> quads() const { return quads_; }
    int visibleCount() const { return visible; }  // characters in the lines that fit

    // in pixels, without limits
    float PreferredWidth(std::u16string_view text, const GenerationSettings& settings);
    float PreferredHeight(std::u16string_view text, const GenerationSettings& settings);  // at the width of the rectangle

private:
    class Layout;
    struct Measured {
        std::u16string text;
        GenerationSettings settings;
        float size = 0;
    };

    template <class F>
    static float Measure(std::unique_ptr<Measured>& last, std::u16string_view text, const GenerationSettings& settings,
                         bool wraps, F&& size);

    void PlaceLines(const Layout& layout);
    void AddCharacter(const Layout& layout, int i, Vector2& pen);
    void AddQuad(Vector2 low, Vector2 high, Color32 color, const Vector4& uv);

    std::u16string text;
    GenerationSettings settings;
    bool trimmed = false, isDone = false;
    uint32_t fontRebuilds = 0;
    std::vector<GlyphVertex> vertices_;
    std::vector<TextLine> lines_;
    std::vector<LinkRange> links_;
    std::vector<QuadRange> quads_;
    int visible = 0;
    std::unique_ptr<Measured> width, height;  // the last answers
};

}
