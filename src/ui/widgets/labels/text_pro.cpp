/*
 * Stands text in columns by letting the normal generator make the glyph quads and then moving each
 * quad to its place. BuildColumns works out how much fits, sorts the character indices into
 * columns, adds the quads to the mesh and only then centres them. That order matters, because
 * CentreGlyph finds a quad in the mesh by its character's index.
 */
#include "ui/widgets/labels/text_pro.h"

#include "host/ui/add_look.h"
#include "host/ui/vertex_stream.h"

namespace Draxen
{

static void CentreGlyph(VertexStream& mesh, int glyph, Vector2 centre)
{
    // Character n owns the vertices 4n to 4n + 3, so the mesh must hold nothing before this text's
    // quads.
    const int first = glyph * 4;
    // Corners 0 and 2 are opposite, so their mean is the centre of the glyph.
    const Vector3 by = centre.WithZ() - (mesh.At(first).position + mesh.At(first + 2).position) / 2;
    for (int i = first; i < first + 4; ++i) mesh.At(i).position += by;
}

void TextPro::BuildMesh(VertexStream& mesh)
{
    if (!m_Virtical || !IsActive()) return Text::BuildMesh(mesh);
    BuildColumns(mesh);
}

void TextPro::BuildColumns(VertexStream& mesh)
{
    const float size = static_cast<float>(fontSize()), half = static_cast<float>(fontSize() / 2);
    const float lineSpace = lineSpacing() * size, textSpace = rowSpacing * size;
    const Rect box = rectTransform().rect();
    const int anchor = static_cast<int>(alignment());
    // The anchors run in rows of three from the top left: 5 gives alignX 1 and alignY 0.5, which
    // is right and middle.
    const float alignX = static_cast<float>(anchor % 3) / 2, alignY = 1 - static_cast<float>(anchor / 3) / 2;
    GenerationSettings settings = SettingsFor(box.size());
    settings.verticalOverflow = VerticalWrap::Overflow;  // the columns decide what has room
    settings.bestFit = false;                            // for lines, not for columns
    generator().Generate(ShownText(), settings);
    const std::span<const GlyphVertex> corners = generator().vertices();
    const int count = static_cast<int>(corners.size()) / 4 - 1;  // behind them stands a further quad
    // n items take size + (n - 1) * step. A room of 100 with size 20 and step 30 gives 3.67, so 3;
    // the minimum of one lets a box that is too small still show something.
    const auto fitting = [size](float room, float step) { return std::max(1, Mathx::ToInt((room + step - size) / step)); };
    const bool truncates = verticalOverflow() == VerticalWrap::Truncate;
    const int allowed = horizontalOverflow() == HorizontalWrap::Wrap ? fitting(box.width, lineSpace) : count;
    const int perColumn = truncates ? fitting(box.height, textSpace) : count;

    std::vector<std::vector<int>> columns;  // their characters; the box's width breaks no line
    int lines = 1, end = 0;
    bool isFull = true;
    for (; end < count; ++end) {
        const char16_t c = ShownText()[static_cast<size_t>(end)];
        const GlyphVertex* const quad = &corners[static_cast<size_t>(end) * 4];
        // A newline only marks the column as full. The next character that takes a place opens the
        // new one, so repeated newlines leave no empty column.
        if (c == u'\n') ++lines, isFull = true;
        // Blanks have no visible quad either, but they must keep their place in the column, so the
        // next test spares them.
        const bool isBlank = c == u' ' || c == u'\u00A0' || c == u'\u3000';
        if (!isBlank && quad[0].position == quad[2].position) continue;  // a line's end, markup or half a character
        if (isFull && std::ssize(columns) == allowed) break;
        if (isFull) columns.emplace_back();
        columns.back().push_back(end);
        isFull = std::ssize(columns.back()) == perColumn;
    }
    // Leaves out the further quad and the characters from `end` on: with 10 characters and a stop
    // at 7, that is 4 quads.
    AddGlyphs(mesh, generator(), 1 / pixelsPerUnit(), count + 1 - end);

    const int total = truncates ? static_cast<int>(columns.size()) : std::min(lines, allowed);
    const float across = lineSpace * static_cast<float>(total - 1);
    // The centre of the first column. In a box from 0 to 200 with size 20, lineSpace 30 and three
    // columns, right alignment gives 190, 160, 130 and left alignment 70, 40, 10; reversed, the
    // left one starts at 10 and goes up.
    float x = Mathx::Lerp(across + size + box.x, box.xMax(), alignX) - half - (m_isReverse ? across : 0);
    for (const std::vector<int>& characters : columns) {
        const float length = textSpace * static_cast<float>(characters.size() - 1) + size;
        // Uses the column's own length, so columns of different lengths are each aligned by
        // themselves.
        const float y = Mathx::Lerp(length + box.y, box.yMax(), alignY) - half;
        for (size_t i = 0; i < characters.size(); ++i)
            CentreGlyph(mesh, characters[i], {x, y - textSpace * static_cast<float>(i)});
        x += m_isReverse ? lineSpace : -lineSpace;
    }
}

void TextPro::Describe(TypeBuilder<TextPro>& t)
{
    t.Name("Host.UI.TextPro").Base<Text>();
    AddLook<&TextPro::m_Virtical>(t, "m_Virtical");
    AddLook<&TextPro::m_isReverse>(t, "m_isReverse");
    AddLook<&TextPro::rowSpacing>(t, "rowSpacing");
}

static const Registered<TextPro> registered;

}
