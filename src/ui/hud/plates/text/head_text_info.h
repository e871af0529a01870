#pragma once

#include "core/names.h"
#include "host/maths/color.h"
#include "host/render/textures/sprite.h"
#include "host/ui/text/font.h"

#include <optional>
#include <vector>

namespace Draxen::TopLogos
{

/// One item of a head text: a glyph, or a sprite with one or more frames.
struct HeadTextInfo {
    static constexpr int OWN_MESH = -1;

    // of a glyph
    char16_t c = 0;
    GlyphInfo ch;
    std::optional<Color> color;  // from a tag
    bool canBeFirstChar = true;  // of a wrapped line

    // of a sprite
    std::vector<Ref<Sprite>> sprites;
    bool isExpression = false;  // an emoji, which keeps its size in pixels
    int meshIndex = OWN_MESH;   // else the image mesh that draws it

    Vector2 size;
    Vector2 charOffset;  // from the pen on the baseline to the middle of its box
    Vector2 pos;         // the middle of its box, once laid out

    bool isText() const { return sprites.empty(); }
};

inline bool CheckSpriteSliced(const Sprite& sprite)
{
    return sprite.border.x > 0 || sprite.border.y > 0 || sprite.border.z > 0 || sprite.border.w > 0;
}

}
