#include "ui/widgets/labels/text_pro.h"

#include "host/object/describe.h"
#include "host/ui/text/font.h"
#include "host/ui/vertex_stream.h"

namespace Draxen
{

static void CentreGlyph(VertexStream& mesh, int glyph, Vector2 centre)
{
    const int first = glyph * 4;
    if (first + 4 > mesh.count()) return;
    const Vector3 by = centre.WithZ() - (mesh.At(first).position + mesh.At(first + 2).position) / 2;
    for (int i = first; i < first + 4; ++i) mesh.At(i).position += by;
}

void TextPro::BuildMesh(VertexStream& mesh)
{
    Text::BuildMesh(mesh);
    if (m_Virtical && IsActive()) ArrangeInColumns(mesh);
}

void TextPro::ArrangeInColumns(VertexStream& mesh)
{
    const float size = static_cast<float>(fontSize()), half = static_cast<float>(fontSize() / 2);
    const float lineSpace = lineSpacing() * size, textSpace = rowSpacing * size;
    const Rect box = rectTransform().rect();
    const int anchor = static_cast<int>(alignment());
    const float alignX = static_cast<float>(anchor % 3) / 2, alignY = 1 - static_cast<float>(anchor / 3) / 2;
    const int count = generator().visibleCount();
    const auto fitting = [&](float room, float step) { return std::min(count, Mathx::ToInt((room + step - size) / step)); };
    const bool truncates = verticalOverflow() == VerticalWrap::Truncate;
    const int allowed = horizontalOverflow() == HorizontalWrap::Wrap ? fitting(box.width, lineSpace) : count;
    const int perColumn = std::max(1, truncates ? fitting(box.height, textSpace) : count);

    std::vector<std::vector<int>> columns;  // their characters; the box's width breaks no line
    int lines = 1;
    bool isFull = true;
    for (int i = 0; i < count; ++i) {
        const char16_t c = ShownText()[static_cast<size_t>(i)];
        if (c == u'\n') ++lines, isFull = true;
        if (c == u'\n' || GoesWithLast(c)) continue;
        if (isFull) columns.emplace_back();
        columns.back().push_back(i);
        isFull = std::ssize(columns.back()) == perColumn;
    }

    const int shown = static_cast<int>(columns.size()), total = truncates ? shown : lines;
    const float x = Mathx::Lerp(lineSpace * static_cast<float>(total - 1) + size + box.x, box.xMax(), alignX) - half;
    for (int column = 0; column < std::min(shown, allowed); ++column) {
        const std::vector<int>& characters = columns[static_cast<size_t>(column)];
        const float length = textSpace * static_cast<float>(characters.size() - 1) + size;
        const float place = static_cast<float>(m_isReverse ? total - 1 - column : column);
        const float y = Mathx::Lerp(length + box.y, box.yMax(), alignY) - half;
        for (size_t i = 0; i < characters.size(); ++i)
            CentreGlyph(mesh, characters[i], {x - lineSpace * place, y - textSpace * static_cast<float>(i)});
    }
}

void TextPro::Describe(TypeBuilder<TextPro>& t)
{
    t.Name("Host.UI.TextPro").Base<Text>();
    t.Saved("m_Virtical", &TextPro::m_Virtical);
    t.Saved("m_isReverse", &TextPro::m_isReverse);
    t.Saved("rowSpacing", &TextPro::rowSpacing);
}

static const Registered<TextPro> registered;

}
