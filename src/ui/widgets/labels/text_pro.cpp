#include "ui/widgets/labels/text_pro.h"

#include "host/object/describe.h"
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
    std::vector<int> lines;  // their first characters; those that only the box's width has broken go on below each other
    for (const TextLine& line : generator().lines()) {
        const auto first = static_cast<size_t>(line.firstCharacter);
        if (lines.empty() || ShownText().substr(0, first).ends_with(u'\n')) lines.push_back(line.firstCharacter);
    }
    const auto endOf = [&](size_t line) { return line + 1 == lines.size() ? count : std::min(lines[line + 1] - 1, count); };
    const auto fitting = [&](float room, float step) { return std::min(count, Mathx::ToInt((room + step - size) / step)); };

    const bool truncates = verticalOverflow() == VerticalWrap::Truncate;
    const int allowed = horizontalOverflow() == HorizontalWrap::Wrap ? fitting(box.width, lineSpace) : count;
    const int perColumn = std::max(1, truncates ? fitting(box.height, textSpace) : count);
    int total = 0;
    for (size_t line = 0; line < lines.size(); ++line)
        total += truncates ? (endOf(line) - lines[line] + perColumn - 1) / perColumn : 1;

    const float x = Mathx::Lerp(lineSpace * static_cast<float>(total - 1) + size + box.x, box.xMax(), alignX) - half;
    int column = 0;
    for (size_t line = 0; line < lines.size(); ++line) {
        for (int first = lines[line]; first < endOf(line) && column < allowed; first += perColumn, ++column) {
            const int length = std::min(perColumn, endOf(line) - first);
            const float y = Mathx::Lerp(textSpace * static_cast<float>(length - 1) + size + box.y, box.yMax(), alignY) - half;
            const float place = static_cast<float>(m_isReverse ? total - 1 - column : column);
            for (int i = 0; i < length; ++i)
                CentreGlyph(mesh, first + i, {x - lineSpace * place, y - textSpace * static_cast<float>(i)});
        }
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
