#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace Draxen::Game::AvatarCapture
{

struct AvatarCaptureUtils {
    static void ClearRenderTexture(RenderTexture& rt);  // to transparent black; the active target stays
    /// The middle of a picture that fills a surface without being stretched, in texture coordinates.
    static Rect Crop(Vector2 pictureSize, Vector2 surfaceSize);
    static void FitTexture(Material& material, const char* property, const RenderTexture* rt, Vector2 displayObjectSize);
};

}
