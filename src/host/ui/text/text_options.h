/*
 * Choices for the look, anchoring and overflow of text.
 */
#pragma once

namespace host
{

enum class FontStyle : int { Normal, Bold, Italic, BoldAndItalic };
/* Row by row from the top: value % 3 gives the column and value / 3 the row. */
enum class TextAnchor : int {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};
enum class HorizontalWrap : int { Wrap, Overflow };
enum class VerticalWrap : int { Truncate, Overflow };

}
