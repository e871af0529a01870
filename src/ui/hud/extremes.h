#pragma once

#include "core/names.h"
#include "host/render/textures/sprite.h"

#include <limits>

namespace Draxen::Hud
{

/// The smallest box around some points; inside out while it has none.
struct Extremes {
    static constexpr float LARGEST = std::numeric_limits<float>::max();

    Vector2 min{LARGEST, LARGEST}, max{-LARGEST, -LARGEST};

    void Include(Vector2 point) { min = Vector2::Min(min, point), max = Vector2::Max(max, point); }
    Vector2 size() const { return max - min; }
};

/// The part of its texture that a sprite of any shape covers.
inline Extremes UvExtremes(const Sprite& sprite)
{
    Extremes extremes;
    for (const Vector2 uv : sprite.uv()) extremes.Include(uv);
    return extremes;
}

}
