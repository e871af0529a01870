#pragma once

#include "host/maths/values.h"

namespace host
{

/// Where a picture lies on a window of another shape: as large as fits, in the middle.
inline Rect PictureOnWindow(Vector2 picture, Vector2 window)
{
    const float scale = std::min(window.x / picture.x, window.y / picture.y);
    const Vector2 size{picture.x * scale, picture.y * scale};
    return {(window.x - size.x) / 2, (window.y - size.y) / 2, size.x, size.y};
}

}
