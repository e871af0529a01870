#pragma once

#include "ui/widgets/labels/localized_text.h"

namespace Draxen
{

/// A text that can stand in columns, which follow each other from right to left.
class TextPro : public LocalizedText
{
public:
    bool m_Virtical = false;
    bool m_isReverse = false;  // from left to right
    float rowSpacing = 1;      // between the characters of a column, in font sizes

    void BuildMesh(VertexStream& mesh) override;

    static void Describe(TypeBuilder<TextPro>& t);

private:
    void BuildColumns(VertexStream& mesh);
};

}
